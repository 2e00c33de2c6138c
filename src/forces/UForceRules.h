// What the rules of elements, units and groups all ask of the world, and the rules that they share.
// A UID that is no region gets the neutral answer.
#pragma once

#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "forces/definitions/UModel.h"
#include "forces/definitions/UUnitDef.h"
#include "forces/groups/UGroup.h"
#include "foundation/UDates.h"
#include "foundation/UGuard.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/maths/UDice.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UText.h"
#include "rules/UModifiers.h"
#include "rules/UTerrainDef.h"
#include "settings/USettings.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"
#include "world/weather/UWeather.h"

int TerrainOfRegion(int region);
int WeatherOfRegion(int region);
int HarshnessOfRegion(int region);
bool TurnIsBeingHosted();

/// With that rulActivationLevel players only learn during the turn which of their generals hesitate.
inline constexpr int HiddenActivation = 3;

/// For doubtful data that only whoever debugs needs to be stopped for.
inline LogLevel ErrorWhenDebugging(LogLevel otherwise = Reporting) {
    return FullDebug ? Error : otherwise;
}

/// One of the two values in weather of that Harshness, else 0.
inline int ByHarshness(int harshness, int harsh, int veryHarsh) {
    return harshness == Harshness::Harsh ? harsh : harshness == Harshness::VeryHarsh ? veryHarsh : 0;
}

/// They can sail together, but are no unit. Leaders go with either. In forces/units/UUnit_Combine.cpp.
bool HoldShipsAndTroops(std::span<const TUnit* const> units);

/// What an element eats in a turn of its usual ration, when its force needs so many percent. Chance rounds it:
/// forces/units/UUnit_Supply.cpp
double GetMeal(int ration, int percent);

/// From 0 to 100.
int PercentOfMaximum(int value, int maximum);

/// One point to each in turn, round after round, as long as anybody has room: `give` hands an item so many. Says what
/// is left.
template <class Items, class Room, class Give>
int DealInTurn(Items&& items, int points, Room roomFor, Give give) {
    const int count = std::max(1, static_cast<int>(std::size(items)));
    for (int before = 0; points > 0 && points != before;) {
        before = points;
        // Whole rounds at once: nobody gets more in them than he would point by point.
        const int rounds = std::max(1, points / count);
        for (auto&& item : items) {
            const int share = static_cast<int>(std::clamp<std::int64_t>(roomFor(item), 0, std::min(rounds, points)));
            give(item, share);
            points -= share;
        }
    }
    return std::max(0, points);
}

/// The weight in a draw of a unit or element that carries so many of the attributes asked for.
int WeightByAttribute(int hits, int matches, WeighByHits byHits, WeighByMatches byMatches);

/// What abilities of hardiness add, in percent, to the losses in weather of that Harshness.
int WeatherLossChange(const TAbilityList& hardiness, int harshness);
TDecayProtection DecayProtectionOf(const TAbilityList& hardiness);

/// By the setting HardAttrition.
bool SuffersHardAttrition(const TFaction& faction);
