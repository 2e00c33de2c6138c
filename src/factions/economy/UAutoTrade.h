// What a buyer can still ask for on a market.
#pragma once

struct TTradeAvail;

/// Others want a part of the rest. Where nothing is free, `TFaction::AddNewTrades` asks for nothing.
int CountFree(const TTradeAvail& market);
