// Where battles are fought each day, and the fleets that sally into neighbouring waters for them.
#include "combat/UBattleEngine.h"
#include "combat/records/UBattleSummary.h"
#include "foundation/display/UDisplay.h"
#include "host/military/UMilitaryPhase.h"
#include "platform/Clock.h"

#include <cmath>

namespace {

constexpr int MaxInterceptorWeight = 255;
constexpr double InterceptionExponent = 0.8;
constexpr int ReportFrameMs = 40;

// --- Interception

bool WithInterception() {
    return rulAutoInterceptLand || rulAutoInterceptNav || rulAutoInterceptAir;
}

bool HoldsShipping(const TRegionCmn& region) {
    return !region.Groups.empty() && RegionDefs.IsNavigableWater(region.UID, WeatherOfRegion(region.UID));
}

/// There commerce is raided, and no battles are fought.
bool IsBox(int regionUID) {
    return Contains(GameSim->Host->OMBRegions, regionUID);
}

bool SeesEnemyFleet(const TGroup& fleet) {
    return GameSim->Regions->CountGroupsSeen(ForceKind::Naval, FactionOf(fleet), {.UnderFog = true}, Relation::Enemy,
                                             fleet.StartSubSpace) > 0;
}

TRandomPntBag<TGroup> FindInterceptors() {
    TRandomPntBag<TGroup> interceptors;
    for (const TRegionCmn* region : *GameSim->Regions) {
        if (!HoldsShipping(*region)) continue;
        ForEachGroupOf(region->Groups, [&](TGroup& fleet) {
            if (fleet.MayIntercept() && !SeesEnemyFleet(fleet))
                interceptors.Add(&fleet, Clamp(MulDiv(fleet.GetLowestMoveRatio(), fleet.GetPatrolValue(), 100), 1,
                                               MaxInterceptorWeight));
        });
    }
    return interceptors;
}

TGroup* DrawPrey(const TGroup& fleet) {
    const TFaction& faction = FactionOf(fleet);
    TRandomPntBag<TGroup> prey;
    for (const TRegionLink& link : RecordOf(fleet).GetDef().Links) {
        const TRegionCmn* waters = GameSim->Regions->Fetch(link.UID);
        if (!waters || !HoldsShipping(*waters) || IsBox(link.UID) ||
            fleet.HasStraitBlockers(fleet.StartSubSpace, link.UID))
            continue;
        ForEachGroupOf(waters->Groups, [&](TGroup& other) {
            if (other.IsNaval() && faction.IsEnemyOfUID(other.FactionUID) && other.IsSeenBy(faction))
                prey.Add(&other, THost::GetGroupsStrengthRatio(fleet, other));
        });
    }
    return prey.Draw();
}

bool Catches(const TGroup& fleet, const TGroup& prey) {
    int chance = 100;
    if (!prey.HasSpecOrder(SpecialOrder::NavalIntercept)) {
        const double ratio = static_cast<double>(fleet.GetPatrolValue()) / std::max(1, prey.GetEvasionValue());
        chance = RandomRound(std::pow(std::max(0.0, ratio), InterceptionExponent));
    }
    return chance >= Dice(100);
}

void Sally(TGroup& fleet, int regionUID) {
    FactionOf(fleet).Events->AddMessage(
        News::SailsToIntercept, regionUID,
        {fleet.GetName(), fleet.GetStartRegionName(), GameSim->Regions->GetItem(regionUID).Name});
    auto& home = fleet.Reserve;
    home.OriginRegion = fleet.StartSubSpace;
    home.InStructure = home.Entrenchment = 0;
    home.Posture = fleet.Posture;
    home.Path = fleet.Path;
    home.EndX = fleet.EndX;
    home.EndY = fleet.EndY;
    fleet.SaveUnitsMoveProgress();
    FactionOf(fleet).Regions->At(regionUID).MoveGroupInto(fleet);
    fleet.ResetTarget();
}

void ReturnFromSally(TGroup& fleet) {
    auto& home = fleet.Reserve;
    FactionOf(fleet).Regions->At(home.OriginRegion).MoveGroupInto(fleet);
    home.OriginRegion = NoUID;
    fleet.ResetTarget();
    fleet.Battle.RetreatChecked = false;
    fleet.SetInStructure(home.InStructure);
    fleet.SetEntrenchment(home.Entrenchment);
    fleet.SetPosture(home.Posture);
    fleet.SetEndX(home.EndX);
    fleet.SetEndY(home.EndY);
    fleet.RestoreUnitsMoveProgress();
    fleet.Path = home.Path;
    if (fleet.Path.Count() > 1) fleet.SetDestination(fleet.Path.back());
    fleet.SetSpecOrder(SpecialOrder::NavalIntercept, false);
}

// --- Battles

bool IsReportWindowOpen() {
    return Display().IsStateOpen(ScreenState::BattleSummary) || Display().IsStateOpen(ScreenState::BattleDetails);
}

bool MayHaveBattle(const TRegionCmn& region) {
    if (region.Groups.size() < 2 || region.IsBlocked() || IsBox(region.UID)) return false;
    // A garrison of recruits is passive until the walls are stormed.
    if (GameSim->Regions->CanBattleStart(region.UID)) return true;
    // The planner is only opened for a battle that will take place.
    const bool planned = rulUseBattlePlanner && RegionDefs.IsLandRegion(region.UID) && !IsReportWindowOpen();
    return !planned && GameSim->Regions->HasHostileGroups(region.UID, PassiveGroups::Ignored);
}

void ReviewOrders(const TRegionCmn& region) {
    const TListGroups groups = region.Groups;
    for (TGroup* group : groups)
        if (!group->HasFixedUnit()) JoinSortie(*group);
    const TFaction* owner = GameSim->Regions->GetStructureOwner(region.UID);
    if (!owner) return;

    for (TGroup* group : groups) {
        const AssaultCheck check = group->CheckAssaultOrder(region.UID);
        if (check == AssaultCheck::GoesOn || !owner->IsEnemyOfUID(group->FactionUID) || group->IsLeadersOnly())
            continue;
        const TNewsKind& reason = check == AssaultCheck::NoBreach      ? News::AssaultLacksBreach
                                  : check == AssaultCheck::LowCohesion ? News::AssaultLacksCohesion
                                                                       : News::AssaultLacksInfantry;
        FactionOf(*group).Events->AddMessage(reason, region.UID, {region.Name, group->GetName()});
    }
}

void WaitForReport(THost& host) {
    ScopedValue busy(host.BusyDepth, host.BusyDepth + 1);
    host.UpdateDisplay();
    while (!Display().TerminationRequested &&
           (Display().IsStateOpen(ScreenState::BattleReport) || IsReportWindowOpen())) {
        host.UpdateDisplay(ReportFrameMs);
        platform::Sleep(1);
        Display().ProcessMessages();
    }
}

bool Fight(TRegionCmn& region, THost& host) {
    ReviewOrders(region);
    TBattleEngine& engine = *host.BattleEngine;
    std::vector<TFaction*> involved;
    engine.Plans.Clear();
    const bool succeeded = engine.CheckBattles(region.UID, host.Day, involved);

    region.BattleItems.clear();
    if (inoReplay)
        for (const TFaction* faction : involved)
            region.BattleItems.push_back({.FactionUID = faction->UID, .Text = faction->Battle.Summary->GetText()});
    engine.Plans.Clear();
    if (!involved.empty()) WaitForReport(host);
    return succeeded;
}

} // namespace

int THost::GetGroupsStrengthRatio(const TGroup& interceptor, const TGroup& target) {
    const double own = interceptor.GetStrength(), other = target.GetStrength();
    const double worthIt = (other + target.Count()) / (std::max(1.0, own) + interceptor.Count());
    const double safe = own / (std::max(1.0, other) + target.Count());
    return std::max(1, Round(std::min(worthIt, safe) * 100));
}

void THost::CheckAutoIntercept() {
    if (!WithInterception()) return;
    LogPhaseStart("CheckAutoIntercept");
    QuietPhase("CheckAutoIntercept", [] {
        TRandomPntBag<TGroup> interceptors = FindInterceptors();
        while (TGroup* fleet = interceptors.DrawOnce()) {
            if (SeesEnemyFleet(*fleet)) continue;
            if (const TGroup* prey = DrawPrey(*fleet); prey && Catches(*fleet, *prey))
                Sally(*fleet, prey->StartSubSpace);
        }
    });
}

void THost::RestoreAutoIntercept() {
    if (!WithInterception()) return;
    LogPhaseStart("RestoreAutoIntercept");
    QuietPhase("RestoreAutoIntercept", [] {
        TListGroups away;
        for (const TRegionCmn* region : *GameSim->Regions)
            for (auto group = region->Groups.rbegin(); group != region->Groups.rend(); ++group)
                if ((*group)->Reserve.OriginRegion != NoUID) away.push_back(*group);
        for (TGroup* fleet : away) ReturnFromSally(*fleet);
    });
}

bool THost::CheckBattle() {
    bool fought = true;
    const bool ran = NamedPhase({"CheckBattle", "CheckBattles"}, [&] {
        GameSim->Regions->ResetNonOffensiveTargets();
        CheckAutoIntercept();
        for (TRegionCmn* region : *GameSim->Regions)
            if (fought && MayHaveBattle(*region)) fought = Fight(*region, *this);
        RestoreAutoIntercept();
    });
    return ran && fought;
}
