// Which goods reach a faction's stocks in a turn, and when.
#pragma once

#include "foundation/UGuard.h"
#include "foundation/lists/ULists.h"

class TFaction;
struct TEcoResourceInfos;

/// What is material needs a way home; without one it is lost where it was produced.
bool ReachesStocks(const TFaction& faction, const TEcoResourceInfos& produced);

/// For a forecast: until the scope ends, the stocks hold what the land will give too. The works take their materials
/// after that.
ScopedValue<TDoubleList> WithYieldOfLand(TFaction& faction);
