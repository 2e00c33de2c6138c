// The orders that hold until their giver changes them.
#pragma once

#include "factions/economy/UEcoResources.h"

class TFaction;

/// Those of a player who misses a month: the computer gives others in his place, and he gets his own back. What it has
/// begun goes on: marches, works, decisions, treaties, and the options that are in force.
class TLastingOrders {
public:
    explicit TLastingOrders(const TFaction& faction);
    void PutBack(TFaction& faction) const;

private:
    TDoubleList TaxLevels, ReleasedGoods, Conversions;
    TMixedDoubleList Options;
    TEcoResources SellOffers, BuyRequests;
};
