// Late in each day: troops at rest regain their cohesion, and once a turn the planes go scouting.
#include "combat/air/UAirModule.h"
#include "foundation/display/UDisplay.h"
#include "foundation/texts/ULocalize.h"
#include "host/military/UMilitaryPhase.h"

namespace {

constexpr int PlanesPerSortie = 3, InterceptionRange = 2;
constexpr int ReconRanges[] = {3, 1};
constexpr int NoRecon = 0, ReconSuccess = 1, ReconMajorSuccess = 2;

// --- Cohesion

void Rest(const TUnit& unit, const TGroup& group, bool lastDay) {
    for (TSubUnit* element : unit.Elements) {
        // One that is being raised gets the whole turn's worth at its end.
        const int days = element->Refit != 1 ? 1 : lastDay ? DaysPerTurn : 0;
        if (days == 0) continue;
        const int cohesion = element->GetEffectiveCohesion(), maximum = element->MaxCohesion();
        if (cohesion >= maximum) continue;
        const double regained = element->ForecastDailyRecovery(group, group.StartSubSpace) * days;
        element->SetCohesion(std::min(maximum, cohesion + RandomRound(regained)));
    }
}

void TurnIntoReplacements(TUnit& unit, TGroup& group) {
    TFaction& faction = FactionOf(group);
    for (const TSubUnit* element : unit.Elements)
        faction.ChangeRemplNumber(element->GetModel().NationTag, element->GetFamily(), ReplacementList::Current, 1);
    faction.Events->AddMessage(GetLocalString("strUnitConvertRPL"), group.StartSubSpace, MessageCategory::Forces,
                               {Concat(unit.Count()), group.GetStartRegionName(), unit.GetDisplayName()});
    DismissUnit(unit);
}

void Commission(TUnit& unit, TGroup& group) {
    if (unit.GetUnitDef().HasAttribute("*RPLWhenBuilt*")) return TurnIntoReplacements(unit, group);
    TGameEvents& events = *FactionOf(group).Events;
    if (unit.GetSubType() == SubType::Ship)
        events.MakeUnitBuiltEvent(unit.GetDisplayName(), group.StartSubSpace);
    else
        events.MakeUnitTrainedEvent(unit.GetDisplayName(), group.StartSubSpace);
    group.SetPosture(Posture::Defensive);
}

void SpendDayInCamp(TGroup& group, bool lastDay) {
    if (rulCohesion) {
        if (group.IsMoving() || group.GetSupplyState() == SupplyState::Unsupplied) return;
        for (const TUnit* unit : group.Units)
            if (unit->IsSupplied() && !unit->IsNewRecruit()) Rest(*unit, group, lastDay);
    }
    if (!group.HasMarkedUnit()) return;
    for (TUnit* unit : LastToFirst(group.Units))
        if (!unit->IsNewRecruit() && unit->EndRefit()) Commission(*unit, group); // nobody forms who is not paid
}

// --- Air reconnaissance

void ShowPlanesOver(const TRegion& region) {
    Display().ShowPlanes(region.GetDef().XC, region.GetDef().YC);
}

struct TSortie {
    TRegion* Target = nullptr;
    TSubUnits Planes;
};

TSortie PlanSortie(TRegion& base) {
    TSortie sortie;
    for (int range : ReconRanges) {
        sortie.Target = base.PickAirTarget(GameSim->CurrentTurn, range);
        if (!sortie.Target) continue;
        TAirModule::Trace({"Target:", sortie.Target->UID, sortie.Target->Name, "picked."});
        sortie.Planes = base.PickAirMissionElements(sortie.Target->UID, TRegion::WithEscort::Yes);
        if (!sortie.Planes.empty()) {
            TAirModule::Trace({"Planes Picked:", sortie.Planes.size(), "available at this range", range});
            break;
        }
        TAirModule::Trace({"Planes Picked:", "None available at this range", range});
    }
    return sortie;
}

TSubUnits Scramble(const TSortie& sortie, const TFaction& intruder) {
    const int threat = SumOver(sortie.Planes, [](TSubUnit* plane) { return plane->AirCombat(); });
    TSubUnits fighters;
    int strength = 0;
    for (int region : RegionDefs.GetRegionsList(sortie.Target->UID, InterceptionRange)) {
        if (strength > 2 * threat) break;
        for (const TFaction* faction : GameSim->Regions->GetItem(region).AirFactions)
            if (faction->IsEnemyOf(intruder))
                faction->Regions->At(region).PickAirCombatElements(fighters, strength, threat);
    }
    return fighters;
}

bool IsAnEnemySeenIn(const TRegion& region) {
    return GameSim->Regions->GetEnemyPower(region.GetFaction(), region.UID, CountTrenches::No, OnlySeen::Yes, AnyKind) >
           0;
}

void Observe(const TSortie& sortie, const TRegion& base, int day) {
    TRegion& target = *sortie.Target;
    const int fatigue = airCohCostPerMissionCost * base.GetAirRangeClass(target.UID);
    int points = 0;
    for (TSubUnit* plane : sortie.Planes) {
        plane->ChangeCohesion(-fatigue);
        TAirModule::SpendMissions(*plane, target.UID);
        points += plane->AirRecon();
    }
    const int roll = Dice(airReconFirstThreshold);
    TAirModule::Trace({"Recon points in region", points, "Rolled:", roll, "(Thresolds are:", airReconFirstThreshold,
                       "and", airReconModSecThreshold, ")"});

    const int level = points < roll                             ? NoRecon
                      : points < roll + airReconModSecThreshold ? ReconSuccess
                                                                : ReconMajorSuccess;
    if (level != NoRecon) {
        target.SetAirRecoMod(level);
        target.LastAirReconTurn = GameSim->CurrentTurn;
        ShowPlanesOver(target);
    }
    // Else there is no news, in peace least of all. That they flew there would only betray who hides from them.
    if (!IsAnEnemySeenIn(target)) return;
    constexpr const TNewsKind *abroad[] = {&News::ScoutsSawNothing, &News::ScoutsSawSome, &News::ScoutsSawAll},
                              *atHome[] = {&News::ScoutsSawNothingAtHome, &News::ScoutsSawSomeAtHome,
                                           &News::ScoutsSawAllAtHome};
    TGameEvents& events = *base.GetFaction().Events;
    if (target.UID == base.UID)
        events.AddMessage(*atHome[level], target.UID, {Concat(day), target.Name});
    else
        events.AddMessage(*abroad[level], target.UID, {Concat(day), target.Name, base.Name});
}

void Scout(TRegion& base, int day) {
    const TFaction& faction = base.GetFaction();
    TAirModule::Trace({"Faction Pick:", "in region", base.UID, base.Name, faction.UID, faction.GetName(), "picked."});
    TSortie sortie = PlanSortie(base);
    if (!sortie.Target) return;
    TAirModule::Trace({"Planes Pick:", sortie.Planes.size(), "available."});

    TSubUnits fighters = Scramble(sortie, faction);
    TAirModule::Trace({"Counters Pick:", fighters.size(), "countering."});
    if (!fighters.empty()) {
        ShowPlanesOver(*sortie.Target);
        GameSim->Air->MakeAirBattle(sortie.Target->UID, GameSim->CurrentTurn, day, sortie.Planes, fighters,
                                    TAirBattleKind::Reconnaissance);
    }
    TAirModule::Trace({"End tally", "Mission Planes:", sortie.Planes.size(), "Counter Planes", fighters.size()});
    if (!sortie.Planes.empty()) Observe(sortie, base, day);
}

/// Each airfield lies in it once for every sortie that it flies.
TRandomPntBag<TRegionCmn> ListSorties() {
    TCodeSet planes;
    for (int family = Family::AirRecon; family <= Family::AirTransport; ++family) planes.Add(family);
    TRandomPntBag<TRegionCmn> sorties;
    for (TRegionCmn* region : *GameSim->Regions)
        if (!region->AirFactions.empty())
            sorties.Add(region,
                        std::max(1, GameSim->Regions->SumGroupStat(planes, region->UID, Relation::Any, nullptr) /
                                        PlanesPerSortie));
    return sorties;
}

} // namespace

bool THost::UpdateDailyCohesion() {
    return Phase("UpdateDailyCohesion", [&] {
        ForEachGroup([&](TGroup& group) {
            SpendDayInCamp(group, Day == DaysPerTurn);
            // Rest and marches have changed its strength, and whoever came or left has changed who holds up whom.
            group.ResetCaches();
            group.CalcStrength();
        });
    });
}

bool THost::CheckAirRecons() {
    if (rulAirRules <= 0 || Day != AirReconDay) return true;
    TAirModule::Trace({"THost.CheckAirRecons", "Starting Air Recons at day", Day});
    return Phase("CheckAirRecons", [&] {
        GameSim->Air->CalcAirFactionsList();
        for (const TFaction* faction : *GameSim->Factions)
            for (TRegion* view : *faction->Regions) view->SetAirRecoMod(NoRecon);

        TRandomPntBag<TRegionCmn> sorties = ListSorties();
        while (const TRegionCmn* airfield = sorties.Draw(RemoveDrawn::Yes)) {
            TRandomPntBag<TFaction> factions;
            for (TFaction* faction : airfield->AirFactions) factions.Add(faction);
            while (const TFaction* faction = factions.DrawOnce()) Scout(faction->Regions->At(airfield->UID), Day);
        }
    });
}
