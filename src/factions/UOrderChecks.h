// The national part of an orders file, held to what a player could have ordered.
#pragma once

#include "foundation/lists/ULists.h"

class TFaction;

/// What the game itself held before a faction took over its orders. Only changes to this are a player's doing.
struct TStandingOrders {
    explicit TStandingOrders(const TFaction& faction);

    TDoubleList TaxLevels;
    TMixedDoubleList BuiltActors, TakenDecisions;
};

/// For a faction whose lists are now those of its orders file.
void VetNationalOrders(TFaction& faction, const TStandingOrders& standing);
