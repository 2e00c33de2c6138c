// What players read of a refused decision: factions/politics/UFaction_DecisionChecks.cpp
#pragma once

#include "factions/economy/UEconomyTypes.h"

#include <array>
#include <string>

class TFaction;
class TRgnDecisionDef;

/// The key of a text whose first placeholder is the decision's name, and what fills the others.
struct TRefusalText {
    std::string Key;
    std::array<std::string, 2> Details;
};

/// It names the bound that the region misses, the price, or what speaks against the decision's structure.
TRefusalText GetRefusalText(const TFaction& faction, int region, const TRgnDecisionDef& def, DecisionCode refusal);
