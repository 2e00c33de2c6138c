// Who buys on the markets, when, and how much: factions/economy/UFaction_AutoTrade.cpp
#pragma once

#include "factions/economy/UEconomyTypes.h"

#include <map>

class TFaction;

/// Tribes do not, nor does a nation without its capital.
bool TakesPartInTrade(const TFaction& faction);
/// Others want a part of the rest. Where nothing is free, `TFaction::AddNewTrades` asks for nothing.
int CountFree(const TTradeAvail& market);
/// Great powers see to their trade in every turn, the others only now and then.
bool TradesInTurn(const TFaction& faction, int turn);
/// The computer founds new works now and then, and pays for them before the markets open.
bool FoundsWorksInTurn(const TFaction& faction, int turn);

// --- What the computer spends for a nation: ai/policy/UAIEngine_Finances.cpp, and UAIEngine_Commerce.cpp beside it

struct TBudget {
    TDoubleList Military, Civil; ///< merchandise UID -> what may be spent of it this turn
};
TBudget PlanBudget(TFaction& faction, EcoLog log);

/// Of its capital, and what it buys with that.
struct TCapitalPlan {
    int ForTrade = 0;  ///< the most that it orders for
    int ForWorks = 0;  ///< of new ones, in the best places that it knows
    TDoubleList Needs; ///< merchandise UID -> how many it would order anew, the scarcest good first
};
using TCapitalPlans = std::map<const TFaction*, TCapitalPlan>;
/// As they would be made now, for each other nation that takes part in trade. Which of it happens in a turn is told
/// above. Changes nothing that is saved.
TCapitalPlans ForecastCapitalPlans(const TFaction& seller);
