// Who buys on the markets, when, and how much: factions/economy/UFaction_AutoTrade.cpp
#pragma once

class TFaction;
struct TTradeAvail;

/// Tribes do not, nor does a nation without its capital.
bool TakesPartInTrade(const TFaction& faction);
/// Others want a part of the rest. Where nothing is free, `TFaction::AddNewTrades` asks for nothing.
int CountFree(const TTradeAvail& market);
/// What a nation with capital enough orders anew of a good that it lacks, in one turn.
int CountLacking(const TFaction& faction, int merchUID);
/// Great powers see to their trade in every turn, the others only now and then.
bool TradesInTurn(const TFaction& faction, int turn);
/// The computer founds new works now and then, and pays for them before the markets open.
bool FoundsWorksInTurn(const TFaction& faction, int turn);
