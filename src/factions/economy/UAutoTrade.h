// What a buyer can still ask for on a market.
#pragma once

class TFaction;
class TTradeAreaInfo;
struct TTradeAvail;

/// Others want a part of the rest. Where nothing is free, `TFaction::AddNewTrades` asks for nothing.
int CountFree(const TTradeAvail& market);
/// What a nation with capital enough orders anew of a good that it lacks, in one turn.
int CountLacking(const TFaction& faction, int merchUID);
/// How much of a good the others lack, can pay for and may buy from the seller in a market, were it offered alone.
int CountWantedByOthers(const TFaction& seller, const TTradeAreaInfo& market, int merchUID);
