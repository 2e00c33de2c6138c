// What others will buy of a nation's goods: what they lack, and can pay for beside all else that they buy. And what
// they will leave of the goods that it has ordered itself.
#pragma once

#include "factions/economy/UAutoTrade.h"

class TEcoResources;
class TTradeAreaInfo;

/// Lowers each offer of the seller to what is likely to be sold of it in the coming turn.
void LowerToForecastSales(const TFaction& seller, TEcoResources& offers, const TCapitalPlans& plans);
/// Lowers each request of the buyer to what he is likely to get of it in the coming turn.
void LowerToForecastPurchases(const TFaction& buyer, TEcoResources& requests, const TCapitalPlans& plans);
/// How much of a good the others would buy in a market beside what the seller offers already, once they see it there.
int CountWantedByOthers(const TFaction& seller, const TTradeAreaInfo& market, int merchUID, const TCapitalPlans& plans);
/// Whether they would buy any, if the seller offered nothing else.
bool IsWantedByOthers(const TFaction& seller, const TTradeAreaInfo& market, int merchUID, const TCapitalPlans& plans);
