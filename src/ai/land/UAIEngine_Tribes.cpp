// The turn of a tribe: its bands roam the land of their people, and fall on whoever comes there.
#include "ai/UAIStep.h"

#include "factions/UFaction.h"
#include "forces/groups/UGroup.h"
#include "foundation/lists/URandomBag.h"
#include "game/UGameSim.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

int HostilePower(const TFaction& tribe, int regionUID) {
    return GameSim->Regions->GetEnemyPower(tribe, regionUID, CountTrenches::No, OnlySeen::No, ForceKind::Land);
}

void FaceIntruders(TGroup& band, const TRegion& region) {
    band.SetPosture(Dice(100) <= region.GetLoyalty() / 10 ? Posture::Offensive : Posture::Defensive);
    if (!band.CanSeizeEnemyStructures() || GameSim->Regions->GetSiegeState(region.UID) != SiegeState::Breached ||
        Dice(100) > band.GetStrength())
        return;
    band.SetSpecOrder(SpecialOrder::Assault, true);
    band.SetPosture(Posture::Offensive);
}

/// A neighbour where its people live and that it dares to enter; nothing when there is none.
const TRegion* PickGrounds(const TFaction& tribe, const TGroup& band) {
    TRandomPntBag<const TRegion> grounds;
    for (int uid : RegionDefs.GetAdjLandRegionsList(band.StartSubSpace)) {
        const TRegion* region = tribe.Regions->Find(uid);
        if (!region || region->GetLoyalty() == 0) continue;
        const int courage =
            GameSim->Regions->GetAlliedPower(tribe, uid, ForceKind::Land) + band.GetStrength() + Dice(100);
        if (courage >= HostilePower(tribe, uid) + Dice(100)) grounds.Add(region, region->GetLoyalty());
    }
    return grounds.Draw();
}

void Roam(const TFaction& tribe, TGroup& band, const TRegion& home) {
    band.SetPosture(Posture::Defensive);
    const TRegion* goal = PickGrounds(tribe, band);
    if (!goal || !band.PathExists(goal->UID)) return;
    band.SetPosture(Posture::Offensive);
    band.SetDestination(goal->UID);
    const TPoint start = GameSim->GetCoo(&tribe, home.UID, band.GetKind());
    band.SetStartX(start.X);
    band.SetStartY(start.Y);
    band.ResetEndPosition();
    TAIEngine::LogAI({"_CTB_ CalcTribalBehavior", band.UID, band.GetName(), "in", home.UID, home.Name,
                      "is moving toward", goal->UID, goal->Name});
}

} // namespace

bool TAIEngine::CalcTribalBehavior(TFaction& faction) {
    constexpr TAIStep Step{"CalcTribalBehavior", "Entering CalcTribalBehavior (_CTB_)", "Ended CalcTribalBehavior"};
    return RunStep(Step, Pass, nullptr, [&] {
        HandleAdvancedDiplomacy(faction);
        for (TGroup* band : faction.Groups.Snapshot()) {
            if (band->HasFixedUnit()) continue;
            const TRegion& region = faction.Regions->At(band->StartSubSpace);
            if (Dice(100) >= region.GetLoyalty()) continue;
            if (HostilePower(faction, region.UID) > 0)
                FaceIntruders(*band, region);
            else
                Roam(faction, *band, region);
        }
    });
}
