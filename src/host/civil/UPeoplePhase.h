// What the phases that work on the regions and their people have in common.
#pragma once

#include "foundation/texts/ULabels.h"
#include "host/military/UMilitaryPhase.h"
#include "rules/UModifiers.h"
#include "world/map/URegionDefs.h"

/// A failure is passed on with the step and the region in its text, so that the log tells where to look.
template <class Visit>
void ForEachLandRegion(std::string_view step, Visit visit) {
    for (TRegionCmn* region : *GameSim->Regions) {
        if (RegionDefs.IsWaterRegion(region->UID)) continue;
        try {
            visit(*region);
        } catch (const std::exception& failure) {
            throw TFault(Concat(failure.what(), ' ', step, region->UID, ' ', region->Name));
        }
    }
}

/// Calls `visit(region, controller)`.
template <class Visit>
void ForEachControlledRegion(std::string_view step, Visit visit) {
    ForEachLandRegion(step, [&](TRegionCmn& region) {
        if (region.Owner) visit(region, *region.Owner);
    });
}

/// For loops that run scripts, which may bring new factions into the game.
inline std::vector<TFaction*> SnapshotOf(const TFactions& factions) {
    return {factions.begin(), factions.end()};
}

// --- The nations as a turn ends: host/civil/UMorale.cpp, UHost_Development.cpp

void SettleMorale(TFaction& faction);
/// Foreign powers lean to the side that seems to be winning.
void SwayForeignEntry(TFaction& faction);

/// The maps of one nation, mostly the same, become known to all; they take longer to reach the backward.
void ShareExploration();
