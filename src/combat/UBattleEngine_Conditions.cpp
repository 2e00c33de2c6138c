// The ground that a battle is fought on, and the small conditions that its rounds and exchanges ask about.
#include "combat/UBattleEngine.h"
#include "combat/records/UBattleRecords.h"
#include "factions/UFaction.h"
#include "factions/UFactionHistory.h"
#include "forces/groups/UGroup.h"
#include "foundation/UGuard.h"
#include "foundation/display/UDisplay.h"
#include "game/UGameSim.h"
#include "rules/UTerrainDef.h"
#include "settings/UInterfaceSettings.h"
#include "settings/USettings.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

int RiverCrossedBy(const TGroup& group) {
    const TRegionCmn* origin = GameSim->Regions->Fetch(group.PrevSubSpace);
    if (!origin) return NoUID;
    const bool bridgehead =
        Contains(origin->NoCrossing, group.StartSubSpace) && GameSim->Regions->GetMainStructure(origin->UID);
    return bridgehead ? NoUID : RegionDefs.GetCrossingType(origin->UID, group.StartSubSpace);
}

/// Nothing for a group that fights in the field.
const TTerrainDef* BattlegroundOf(TGroup& group, int regionUID) {
    if (group.GetArrivalStatus() == ArrivalStatus::Landing) return TerrainDefs.Beach;
    const TGroup* target = group.IsSheltered() ? nullptr : group.GetTargetGroup();
    if (!group.IsSheltered() && !(target && target->IsSheltered())) return nullptr;
    if (GameSim->Regions->GetFortStructure(regionUID)) return TerrainDefs.Fort;
    return GameSim->Regions->GetCityStructure(regionUID) ? TerrainDefs.City : nullptr;
}

} // namespace

const TTerrainDef& TBattleEngine::GetBattleTerrain(const TRegionCmn& region, const TListGroups& engaged) {
    const TTerrainDef& field = Need(RegionDefs.GetTerrainDef(region.UID), "terrain");
    // Also for those who are only shot at, lest they keep the ground of an earlier battle.
    for (TGroup* group : region.Groups) {
        group->Battle.Terrain = field.UID;
        group->Battle.CrossingTerrain = NoUID;
    }

    std::vector<const TTerrainDef*> battlegrounds;
    for (TGroup* group : engaged) {
        if (group->GetArrivalStatus() == ArrivalStatus::OverCrossing)
            group->Battle.CrossingTerrain = RiverCrossedBy(*group);
        battlegrounds.push_back(BattlegroundOf(*group, region.UID));
        if (battlegrounds.back()) group->Battle.Terrain = battlegrounds.back()->UID;
    }

    if (Contains(battlegrounds, nullptr)) return field;
    for (const TTerrainDef* battleground : {TerrainDefs.Beach, TerrainDefs.Fort, TerrainDefs.City})
        if (Contains(battlegrounds, battleground)) return *battleground;
    return field;
}

const TTerrainDef& TBattleEngine::GetExchangeTerrain(const TGroup& acting, const TGroup& target) {
    for (const TTerrainDef* battleground : {TerrainDefs.Fort, TerrainDefs.City, TerrainDefs.Beach})
        if (battleground && (acting.Battle.Terrain == battleground->UID || target.Battle.Terrain == battleground->UID))
            return *battleground;
    // A reserve that has only just marched in has no ground of its own yet.
    const TTerrainDef* ground = TerrainDefs.TryGet(target.Battle.Terrain);
    return Need(ground ? ground : RegionDefs.GetTerrainDef(target.StartSubSpace), "terrain");
}

bool TBattleEngine::IsBattleVisible(int regionUID, const TListGroups* groups) {
    const TFaction* player = GameSim->PlayerFaction;
    if (!Display().IsPresent() || HostScaleDelay == 0 || !player || GameSim->IsRegionFogged(regionUID)) return false;
    if (groups)
        return std::any_of(groups->begin(), groups->end(),
                           [&](const TGroup* group) { return group->FactionUID == player->UID; });
    const TRegion* view = player->Regions->Find(regionUID);
    return view && !view->Groups.empty();
}

bool TBattleEngine::HasSkipAssaultFirstRound(const TListGroups& engaged) {
    return std::any_of(engaged.begin(), engaged.end(), [](const TGroup* group) {
        return group->GetCommander() && group->GetCommander()->HasAttribute("*SkipAssaultFirstRound*");
    });
}

bool TBattleEngine::PaysForEachShot(const TModel& model) {
    return model.Kind == ForceKind::Naval || (rulArtAmmoEachRound && IsArtilleryFamily(model.Family));
}

bool TBattleEngine::CanActThisRound(const TSubUnit& element, int range) {
    // Soldiers always find a few rounds.
    if (IsAssault(range) || element.Battle.AmmoSpent || !PaysForEachShot(element.GetModel())) return true;
    const int need = element.GetAmmoUsageRounded();
    return need == 0 || need <= element.SupplyAmmo;
}

void TBattleEngine::ChangeFactionValue(TFaction& faction, int value) {
    const int before = faction.GetVP();
    faction.SetVP(before + value);
    faction.History->Record(Stat::VPBattles, faction.GetVP() - before);
}

void TBattleEngine::StoreHistoryStat(TFaction& faction, int moraleChange) {
    faction.History->Record(Stat::MoraleBattles, moraleChange);
}
