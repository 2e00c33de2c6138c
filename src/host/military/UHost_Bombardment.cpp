// Fire that is exchanged without a battle: fleets against the shore, and raiders against commerce. Who runs past guns
// on the shore is fired at in forces/marching/UGroup_ShoreGuns.cpp.
#include "forces/marching/UShoreGuns.h"
#include "foundation/display/UDisplay.h"
#include "host/military/UMilitaryPhase.h"

#include <cmath>

namespace {

constexpr int BombardmentHitsPerPick = 10;
/// Troops ashore are not shelled below this percentage of their hits.
constexpr int BombardmentFloorPercent = 50;
constexpr int DaysBetweenRaids = 3;
constexpr int ShadowingFactor = 20;

void ShowExchange(int firstRegion, int secondRegion) {
    const TRegionDef &first = *RegionDefs.Get(firstRegion), &second = *RegionDefs.Get(secondRegion);
    Display().ShowBombardment((first.XC + second.XC) / 2, (first.YC + second.YC) / 2);
}

/// Gives the hits that the group lost; a destroyed one is removed.
int Strike(TGroup& group, TDamageRecord order) {
    TLossScope losses(FactionOf(group), LossCause::Bombardment);
    if (group.MakeDamage(order)) RemoveIfEmpty(group);
    GameSim->Regions->Update(group.StartSubSpace);
    return order.Losses;
}

// --- Bombardment

bool IsBombarder(const TGroup& group) {
    return group.HasSpecOrder(SpecialOrder::Bombard) && group.IsNaval() && !group.Battle.HasBombarded &&
           !group.IsInHarbor() && group.CanAllUnitsMove(group.StartSubSpace, WithPartner::No) &&
           group.GetMaxRange() >= bmbRange;
}

bool IsFairTarget(const TGroup& target, const TRegion& sea, const TRegion& shore) {
    if (bmbAllowFreeFireAnyCoastal) return true;
    const bool fightsAshore = shore.HasFieldLandGroup(Posture::Offensive) ||
                              shore.HasFieldLandGroup(Posture::Defensive) || sea.HasGroupMovingTo(shore.UID);
    if (fightsAshore)
        return bmbAllowSupportAnyCoastal ||
               (target.IsLand() && target.IsSheltered() &&
                GameSim->Regions->GetEnemyHarborLevel(sea.GetFaction().UID, shore.UID) > 0);
    return rulExtFortFiring && target.CanBombard() &&
           (target.HasSpecOrder(SpecialOrder::Bombard) || target.IsSheltered());
}

TRandomPntBag<TGroup> FindTargets(const TGroup& fleet) {
    const TRegion& sea = ViewOf(fleet);
    const TFaction& faction = sea.GetFaction();
    TRandomPntBag<TGroup> targets;
    for (const int region : GameSim->Regions->GetRegionsInGunRange(sea.UID)) {
        const TRegion& shore = faction.Regions->At(region);
        ForEachGroupOf(shore.GetCmn().Groups, [&](TGroup& group) {
            if (faction.IsEnemyOfUID(group.FactionUID) && group.IsSeenBy(faction, group.GetWeather()) &&
                IsFairTarget(group, sea, shore))
                targets.Add(&group, group.Count());
        });
    }
    return targets;
}

void Shell(TGroup& fleet, TGroup& target, int hits) {
    const std::string fleetName = fleet.GetName(), targetName = target.GetName();
    int returnFire = 0;
    for (TGroup* battery : ViewOf(target).Groups) returnFire += FireGuns(*battery, bmbRange, ForceKind::Naval);
    ShowExchange(fleet.StartSubSpace, target.StartSubSpace);

    TDamageRecord order{.HitsPerPick = BombardmentHitsPerPick, .Bombardment = true};
    target.UnfixUnits();
    order.Hits = hits;
    order.UnitDamageParam = BombardmentFloorPercent;
    const int targetLosses = Strike(target, order);

    fleet.UnfixUnits();
    order.Hits = returnFire;
    order.UnitDamageParam = 0;
    const int fleetLosses = returnFire > 0 ? Strike(fleet, order) : 0;

    const int region = fleet.Killed ? fleet.StartSubSpace : target.StartSubSpace;
    FactionOf(fleet).Events->MakeBombardingEvent(fleetName, targetName, region, fleetLosses, targetLosses);
    FactionOf(target).Events->MakeBombardedEvent(fleetName, targetName, region, fleetLosses, targetLosses);
}

void Bombard(TGroup& fleet) {
    TRandomPntBag<TGroup> targets = FindTargets(fleet);
    if (targets.IsEmpty()) return;
    const int hits = FireGuns(fleet, bmbRange, ForceKind::Land);
    fleet.Battle.HasBombarded = true;
    while (hits > 0 && !fleet.Killed && !targets.IsEmpty())
        if (TGroup* target = targets.DrawOnce(); !target->Killed) Shell(fleet, *target, hits);
}

// --- Commerce warfare

bool Finds(const TGroup& hunter, const TGroup& target) {
    const int reach = Round(std::pow(std::max(0, hunter.GetPatrolValue()), omwNavChanceToEngagePower / 100.0));
    const double evasion = std::max(target.GetEvasionValue() * omwNavChangeToEvadeCoeff / 100.0, 1.0);
    const int chance = RandomRound(PercentOf(reach, OMBHandlingPercent()) / evasion);
    return chance >= Dice(100);
}

bool ShiesAway(const TGroup& hunter, const TGroup& target) {
    constexpr int CautionByPosture[] = {100, 150, 250};
    if (!IsIndexOf(hunter.Posture, CautionByPosture) ||
        target.GetStrength() * (CautionByPosture[hunter.Posture] / 100.0) <= hunter.GetStrength())
        return false;
    return hunter.GetEvasionValue() - ShadowingFactor * target.GetEvasionValue() >= Dice(100);
}

/// A crowd cannot all fire at a few.
int HitsOn(const TGroup& receiver, TGroup& firer, int kind) {
    const auto troops = [](const TGroup& group) { return group.CountTroopUnits(); };
    const int hits = FireGuns(firer, bmbOMBWarRange, kind);
    return std::min(hits, Round(hits * (omwMaxUnitsRatio / 100.0) * troops(receiver) / std::max(1, troops(firer))));
}

void RewardRaid(TFaction& raider, TFaction& victim, int regionUID, int unitsLost, int elementsLost) {
    if (rulEngagementPts <= 0) return;
    const int points = RandomRound(elementsLost * eptEngagementPtsOMBW / 100.0);
    if (points == 0) return;
    raider.SetEP(raider.GetEP() + points);
    const int before = victim.GetEP();
    victim.SetEP(before - points);
    raider.Events->MakeEPtsGainCorsairsEvent(regionUID, unitsLost, points);
    if (const int lost = before - victim.GetEP(); lost > 0)
        victim.Events->MakeEPtsLossCorsairsEvent(regionUID, unitsLost, lost);
}

/// Fleets of two nations may bear the same name.
std::string NameFor(const TFaction& reader, const TFaction& owner, const std::string& name) {
    return &reader == &owner ? name : Concat(name, " (", owner.GetShortName(), ")");
}

void Engage(TGroup& hunter, TGroup& target, int kind) {
    TFaction &raider = FactionOf(hunter), &victim = FactionOf(target);
    const TRegionCmn& region = RecordOf(hunter);
    const std::string hunterName = hunter.GetName(), targetName = target.GetName();
    if (GameSim->PlayerFaction == &raider || GameSim->PlayerFaction == &victim) ShowExchange(region.UID, region.UID);

    const int hitsOnTarget = HitsOn(target, hunter, kind);
    const int hitsOnHunter = HitsOn(hunter, target, kind);
    THost::Log({"CheckOMBWarfare", hunterName, "vs.", targetName, region.UID, region.Name,
                "will try to inflict respectively", hitsOnTarget, "and", hitsOnHunter, "damages"});
    if (OMBHandling == 0)
        for (const TGroup* group : {&hunter, &target})
            for (TSubUnit* element : group->Elements()) element->ChangeCohesion(-Dice(omwCohesionLossOnExchange));

    const int merchantUnits = target.CountUnitsWithAttribute(CommerceShipTag);
    const int merchantElements = target.CountElementsWithAttribute(CommerceShipTag);
    const int targetLosses = Strike(target, {.Hits = hitsOnTarget});
    const int hunterLosses = Strike(hunter, {.Hits = hitsOnHunter});
    RewardRaid(raider, victim, region.UID, merchantUnits - target.CountUnitsWithAttribute(CommerceShipTag),
               merchantElements - target.CountElementsWithAttribute(CommerceShipTag));
    for (TFaction* faction : {&raider, &victim})
        faction->Events->MakeSeaExchangeEvent(NameFor(*faction, raider, hunterName),
                                              NameFor(*faction, victim, targetName), region.UID, hunterLosses,
                                              targetLosses);
}

void Hunt(const TRegion& box) {
    const TFaction& faction = box.GetFaction();
    const TRegionCmns& regions = *GameSim->Regions;
    const int kind = RegionDefs.GetForceKind(box.UID);
    if (box.IsBlockadeZone() && regions.GetAlliedPower(faction, box.UID, kind) <
                                    regions.GetEnemyPower(faction, box.UID, CountTrenches::No, OnlySeen::No, kind))
        return;

    ForEachGroupOf(box.Groups, [&](TGroup& hunter) {
        if (hunter.GetKind() != kind || !hunter.CanChase()) return;
        TGroup* target = regions.DrawGroupInRegion(faction.UID, box.UID, kind);
        if (target && Finds(hunter, *target) && !ShiesAway(hunter, *target)) Engage(hunter, *target, kind);
    });
}

} // namespace

bool THost::CheckBombardment() {
    return Phase("CheckBombardment", [] {
        for (const TRegionCmn* region : *GameSim->Regions)
            ForEachGroupOf(region->Groups, [](TGroup& group) {
                if (IsBombarder(group)) Bombard(group);
            });
    });
}

bool THost::CheckOMBWarfare() {
    if (Day % DaysBetweenRaids != 0) {
        LogPhaseStart("CheckOMBWarfare");
        return true;
    }
    // A raid that fails is not worth the turn.
    Phase("CheckOMBWarfare", [&] {
        for (int region : OMBRegions)
            for (const TFaction* faction : *GameSim->Factions)
                if (const TRegion* box = faction->Regions->Find(region); box && !box->Groups.empty()) Hunt(*box);
    });
    return true;
}
