// Straits that ships close to the enemy's troops.
#include "factions/military/UStraits.h"

#include "factions/UFaction.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/maths/UDice.h"
#include "game/UGameSim.h"
#include "rules/UTerrainTypes.h"
#include "settings/USettings.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"

namespace {

/// The crossings, by terrain UID, that ships can close, and the waters from which they can.
constexpr int CuttableCrossings[] = {
    Terrain::MajorRiverCrossing, Terrain::BarredCrossing, 22, Terrain::StraitCrossing, 27, 28, 42};
constexpr int NarrowWaters[] = {Terrain::FreezingShallow, Terrain::Shallow, Terrain::CoastalWaters};

/// 0 to 99, and the same all turn long and both ways, so that every path search agrees with the moves that follow it.
int RollOfTheTurn(int fromUID, int toUID, int waterUID) {
    const auto [first, second] = std::minmax(fromUID, toUID);
    return RollFor({GameSim->CurrentTurn, first, second, waterUID}, 100);
}

/// Of the squadrons that close a strait.
int GetBlockadeMask() {
    return UnitMask::NoLeaders | UnitMask::NoSupport |
           (rulAllowStaticFire ? UnitMask::Offensive : UnitMask::NotPassive);
}

int ToCutChance(int squadrons) {
    return std::min(squadrons * bloValueBySU_LinkCut, bloMaxPerc_LinkCut);
}

int CutChance(int factionUID, int waterUID) {
    return ToCutChance(
        GameSim->Regions->GetEnemyGroupsNb(ForceKind::Naval, factionUID, Tally::Wholes, GetBlockadeMask(), waterUID));
}

bool CanBeCut(int fromUID, int toUID) {
    return Contains(CuttableCrossings, RegionDefs.GetCrossingType(fromUID, toUID));
}

} // namespace

bool IsCrossedByTroops(int waterUID) {
    if (!Contains(NarrowWaters, RegionDefs.Get(waterUID)->GetTerrainType())) return false;
    const auto& shores = RegionDefs.GetAdjLandRegionsList(waterUID);
    return std::ranges::any_of(shores, [&](int from) {
        return std::ranges::any_of(shores, [&](int to) { return from != to && CanBeCut(from, to); });
    });
}

int GetChanceToCloseStrait(const TFaction& faction, int waterUID) {
    return ToCutChance(GameSim->Regions->GetFriendlyGroupsNb(ForceKind::Naval, faction.UID, Tally::Wholes,
                                                             GetBlockadeMask(), waterUID));
}

int GetChancePerSquadron() {
    return ToCutChance(1);
}

bool TFaction::IsLinkCut(int fromUID, int toUID) const {
    if (!CanBeCut(fromUID, toUID)) return false;
    const bool overLand = RegionDefs.IsLandRegion(fromUID);
    if (RegionDefs.IsLandRegion(toUID) != overLand) return false;

    for (int between : RegionDefs.GetCommonRegion(fromUID, toUID)) {
        if (RegionDefs.IsLandRegion(between) == overLand) continue;
        if (!Contains(NarrowWaters, RegionDefs.Get(between)->GetTerrainType())) continue;
        if (CutChance(UID, between) > RollOfTheTurn(fromUID, toUID, between)) return true;
    }
    return false;
}
