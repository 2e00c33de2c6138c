// A day's battle round by round: who fights, what happens before the first shot, and what after the last.
#include "combat/UDayBattle.h"

#include "combat/air/UAirModule.h"
#include "combat/records/UBattleRecords.h"
#include "factions/UFaction.h"
#include "factions/messages/UGameEvent.h"
#include "forces/groups/UGroup.h"
#include "foundation/display/UDisplay.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/maths/UDice.h"
#include "game/UGameSim.h"
#include "rules/UTerrainDef.h"
#include "settings/USettings.h"
#include "world/UGroupTests.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"
#include "world/weather/UWeather.h"

TDayBattle::TDayBattle(TBattleEngine& engine, int regionUID, int day)
    : Engine(engine), Region(GameSim->Regions->GetItem(regionUID)), RegionUID(regionUID), Day(day),
      Weather(GameSim->Weather->GetWeather(regionUID)), OnLand(RegionDefs.IsLandRegion(regionUID)),
      Navigable(RegionDefs.IsNavigableWater(regionUID, Weather)) {}

void TDayBattle::Fight() {
    PrepareGroups();
    for (Round = 0; Round < cbtNbRoundsPerDay; ++Round)
        if (!FightRound()) break;
}

/// False when nobody is left to fight it.
bool TDayBattle::FightRound() {
    TRegionCmns& regions = *GameSim->Regions;
    const bool first = Round == 0;

    FindTargets();
    Engaged = Engine.GetEngagedGroups(Region);
    if (first && PlayerWillFight()) Engine.CallBattlePlanner(RegionUID);
    Terrain = &Engine.GetBattleTerrain(Region, Engaged);
    TSubUnits elements = Engine.CollectSubUnits(Engaged, Round);
    if (elements.empty()) return false;

    regions.CheckOperationnalReserve(Day, Round, RegionUID);
    for (TGroup* group : LastToFirst(Engaged)) group->Alert();
    if (first) {
        regions.ResetGroupsBattleVals(RegionUID, Weather); // the summaries tell of surprise and wind
        RenewRecords();
        CallAirSupport(elements); // what its bombs destroy belongs to the battle's losses
    }
    GarrisonStrength = regions.GetGarrisonStrength(RegionUID);
    Engine.Battle.SkipFirstAssault = Engine.HasSkipAssaultFirstRound(Engaged);
    TrainTroopsAndTrampleFields(elements);
    AnnounceRound();

    CommitElements(elements);
    FightAllRanges();
    EndRound();
    return true;
}

void TDayBattle::End() {
    TRegionCmns& regions = *GameSim->Regions;
    Display().CloseState(ScreenState::HostScale);
    if (Engine.Battle.Fought) Engine.ConcludeBattle(RegionUID, Weather, Day, Involved);
    for (TFaction* faction : *GameSim->Factions) faction->Battle.CohesionMod = 0; // it ends with the battle

    regions.Update(RegionUID);
    Engine.GiveBackStances();
    Engine.TellOfCalledOffAttacks(RegionUID);
    if (Engine.Battle.Fought) regions.ResetSurprise(RegionUID); // an ambush waits for a day with a fight
    for (TGroup* group : TListGroups(Region.Groups)) {
        group->Update(UpdateLevel::Full);
        group->ShareSupply();
    }
    regions.ReturnOperationnalReserves(RegionUID);
    RemoveRazedStructures();
}

// --- Before the fighting

void TDayBattle::PrepareGroups() {
    for (TGroup* group : TListGroups(Region.Groups)) {
        // Whoever did not get away yesterday is still here to be fought, and may try again.
        if (group->GetDisengageState() == DisengageState::FailedToRetreat) group->Battle.RetreatChecked = false;
        group->Battle.Routed = false; // or its side would run again before the first shot
        group->ResetTarget();
        if (TFaction* faction = group->GetFaction()) faction->Battle.Routed = false;
        Engine.RefreshElements(*group); // also of those who join in later

        // Troops aboard a fleet in port go ashore to fight, unless it is about to sail.
        if (OnLand && group->HasLandAndNavalUnits() && !group->IsMoving() &&
            !group->HasSpecOrder(SpecialOrder::EvadeCombat) &&
            GameSim->Regions->HasHostileGroups(RegionUID, PassiveGroups::Ignored)) {
            group->SplitLandFromNav(BattleLog);
            GameSim->Regions->Update(RegionUID);
        }
    }
}

/// Targets are given twice: a side decides on its retreat by who threatens it, and those who stay need new ones.
void TDayBattle::FindTargets() {
    using FirstCall = TRegionCmns::FirstCall;
    TRegionCmns& regions = *GameSim->Regions;
    const bool first = Round == 0;

    if (first) GameSim->BattleTextEvents.Clear(); // a rout ends a battle between two rounds, and leaves its own
    Engine.Log({"Battle in", RegionUID, Region.Name, "Day:", Day, "Round:", Round});
    if (Day >= 1 || !first) regions.CheckAbortPositions(RegionUID);
    regions.AssignBattlePlanOutcomes(Round, Engine.Plans, RegionUID);

    regions.GiveGroupsTargets(RegionUID, Weather, Day, Round, first ? FirstCall::Yes : FirstCall::No);
    if (first) {
        Involved = regions.GetFactionsWithTargets(RegionUID);
        Recorded = Engine.ResetBattleSummaries(RegionUID);
        for (const TFaction* faction : *GameSim->Factions)
            Engine.Battle.NewsBefore.emplace_back(faction, faction->Events->Count());
        for (TFaction* faction : Involved)
            if (!AnyWhere(GroupsOf(*faction, RegionUID), IsOffensive)) faction->TriggerRulesOnAttack(RegionUID);
    } else {
        AdmitLatecomers();
    }
    Engine.CheckRetreats(RegionUID, Weather, Round, Day, std::max(0, Range));

    const int targetsGiven = regions.GiveGroupsTargets(RegionUID, Weather, Day, Round, FirstCall::No);
    if (!first) return AdmitLatecomers();
    Involved = regions.GetFactionsWithTargets(RegionUID);
    if (targetsGiven >= 1) Engine.Trace({"A battle has started in", Region.Name});
}

/// Others may fight beside his camp, and a lone general or a train of wagons is taken without a battle.
bool TDayBattle::PlayerWillFight() const {
    const auto isHis = [](const TGroup& group) { return group.GetFaction() == GameSim->PlayerFaction; };
    return AnyWhere(Engaged, [&](TGroup& group) {
        const TGroup* target = group.GetTargetGroup();
        return target && (isHis(group) || isHis(*target)) && group.GetStrength() > 0 && target->GetStrength() > 0;
    });
}

void TDayBattle::AdmitLatecomers() {
    for (TFaction* faction : GameSim->Regions->GetFactionsWithTargets(RegionUID)) {
        if (Contains(Involved, faction)) continue;
        Involved.push_back(faction);
        if (Contains(Recorded, faction)) continue;
        Recorded.push_back(faction);
        Engine.OpenRecord(*faction, RegionUID);
    }
}

/// What the armies are once some have left; but the retreats tried until then belong to this battle, and so does the
/// order of whoever has called off his attack.
void TDayBattle::RenewRecords() {
    std::vector<TBattleSummary> before;
    for (const TFaction* faction : Recorded) before.push_back(*faction->Battle.Summary);
    const std::vector<TFaction*> opened = std::exchange(Recorded, Engine.ResetBattleSummaries(RegionUID));
    for (int index = 0; index < CountOf(opened); ++index) {
        TBattleSummary& summary = *opened[index]->Battle.Summary;
        for (auto side : {&TBattleSummary::Own, &TBattleSummary::Enemy}) {
            for (auto count : {&TSideSummary::RetreatDecisions, &TSideSummary::GroupsCornered})
                summary.*side.*count = before[index].*side.*count;
            int& posture = (summary.*side).LowestPosture;
            posture = std::min(posture, (before[index].*side).LowestPosture);
        }
    }
}

void TDayBattle::CallAirSupport(TSubUnits& elements) {
    if (GameSim->Air->PerformTacSupport(RegionUID, GameSim->CurrentTurn, Day, Involved))
        Engine.ShowAirSupport(RegionUID);

    // Bombs and dogfights may have destroyed elements, even whole groups.
    std::erase_if(Engaged, [](const TGroup* group) { return group->Killed; });
    elements = Engine.CollectSubUnits(Engaged, Round);
}

void TDayBattle::TrainTroopsAndTrampleFields(const TSubUnits& elements) {
    constexpr double ExperienceOfTroops = 0.25, ExperienceOfLeaders = 0.05;
    for (TSubUnit* element : elements) {
        if (element->IsLeader())
            element->Turn.MeritPoints += RandomRound(ExperienceOfLeaders);
        else
            element->AddExperience(RandomRound(ExperienceOfTroops));
    }

    Engine.Battle.ElementCount = CountOf(elements);
    if (OnLand && !Region.IsPillaged() && Dice(1000) < CountOf(elements)) Region.SetForage(1);
}

void TDayBattle::AnnounceRound() {
    if (Round > 0) {
        Engine.Log({" "}, Reporting, ForceFlush::Yes);
        Engine.Log({"Round #", Round, "starting"}, Reporting, ForceFlush::Yes);
        return;
    }
    Engine.ShowBattleStart(RegionUID);
    Engine.Log({"<<<-----START----->>>"});
    Engine.Log({"Starting CheckBattles, a battle occurs in region", Region.Name, "at day", Day}, Reporting,
               ForceFlush::Yes);
    LogWrite({"A battle occurs in region", Region.Name, "at day", Day}, Critical, PadFirst::No, ForceFlush::No,
             HostLog);
    Engine.Trace({"Outside terrain only (used only for range and Abies):", Terrain->Name,
                  " effects on Max Range:", Terrain->GetMaxRange(Weather), "Range Mod:", Terrain->GetRangeMod(Weather),
                  "Weather:", Terrain->GetWeatherName(Weather)});
}

void TDayBattle::CommitElements(const TSubUnits& elements) {
    MaxRange = Terrain->GetMaxRange(Weather);
    RangeMod = Terrain->GetRangeMod(Weather);
    Range = std::max(0, std::min(GetMaxLongRange(elements) + RangeMod, MaxRange));

    for (TGroup* group : Region.Groups) group->CollectBattleAbilities(BattleLog);
    Committed = Engine.GetRoundSubList(Involved, elements, *Terrain, RegionUID, Round, Weather, Range);
    if (Round > 0) Range = std::min(1, Range); // the lines have met: only a day's first round opens at long range
}

// --- After it

void TDayBattle::EndRound() {
    // First, since the troops of a leader who falls below are formed into new units.
    for (TFaction* faction : Involved) faction->Battle.Summary->Log.CloseRound(Round);
    for (TGroup* place : LastToFirst(Region.Groups)) {
        TGroup& group = *place;
        TFaction* faction = group.GetFaction();
        if (group.Killed || !faction || group.TargetGroupUID == NoUID) continue;
        for (int modelUID : group.CheckLeaderLosses()) faction->Battle.Summary->AddOwnLoss(modelUID, TLossKind::Fire);
        if (group.IsEmpty()) Engine.KillGroup(group);
    }

    for (TGroup* group : TListGroups(Region.Groups)) group->Update(UpdateLevel::Full);
    GameSim->BattleTextEvents.Clear();
}

/// A structure can fall with its garrison.
void TDayBattle::RemoveRazedStructures() {
    for (TStructure* place : LastToFirst(Region.Structures)) {
        TStructure& structure = *place;
        TRegion* view = structure.DestroyMark ? structure.GetRegion() : nullptr;
        if (!view) continue;
        TFaction& owner = view->GetFaction();
        owner.Events->MakeStructureOrderEvent(structure.Name, owner.GetName(), RegionUID, Day);
        structure.OnLost(nullptr);
        view->RemoveStructure(structure);
    }
}
