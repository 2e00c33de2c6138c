// What an option that the scenario makes up costs, as the player has answered it.
#pragma once

#include "foundation/UActorRecords.h"

class TFaction;

/// Their price, and that of the answer. A negative amount is what it brings.
TCosts GetPriceOfOption(const TFaction& faction, int ministry, const TComplexActor& order);
