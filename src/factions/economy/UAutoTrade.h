// What a buyer can still ask for on a market.
#pragma once

class TFaction;
struct TTradeAvail;

/// Others want a part of the rest. Where nothing is free, `TFaction::AddNewTrades` asks for nothing.
int CountFree(const TTradeAvail& market);
/// What a nation with capital enough orders anew of a good that it lacks, in one turn.
int CountLacking(const TFaction& faction, int merchUID);
/// Great powers see to their trade in every turn, the others only now and then.
bool TradesInTurn(const TFaction& faction, int turn);
