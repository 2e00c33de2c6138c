// What a region has of something, and the bounds that a decision sets to it.
#pragma once

#include "factions/economy/UEconomyTypes.h"

#include <climits>

class TFaction;
class TRgnDecisionDef;

struct TDecisionLevel {
    int Value = 0, Lowest = INT_MIN, Highest = INT_MAX;

    bool IsTooLow() const { return Value < Lowest; }
    bool IsTooHigh() const { return Value > Highest; }
};

/// The level that the refusal speaks of. It has no bounds where it speaks of none.
TDecisionLevel GetDecisionLevel(const TFaction& faction, int region, const TRgnDecisionDef& def, DecisionCode refusal);
