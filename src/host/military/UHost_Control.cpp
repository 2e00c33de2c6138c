// What the day's fighting leaves on the map: control of regions, captured and razed structures, trench networks.
#include "factions/messages/UBattleNews.h"
#include "host/military/UMilitaryPhase.h"

namespace {

constexpr int DaysBetweenControlChecks = 3;
/// Each so many points of patrol move control by one roll of the die.
constexpr int PatrolPerRoll = 100, ControlDie = 3;
constexpr int OverrunOdds = 5, MaxOverrun = 15;
constexpr int PillagedStockKeptPercent = 10;
constexpr int ControlForTrenchNetwork = 50;

// --- Control

void GiveToWhoeverIsThere(const TRegionCmn& region) {
    LogMsg({"THost.CheckControl", "This region is controlled by no one, trying to fix...", region.UID});
    TFaction* holder = GameSim->Regions->GetStrongestEnemyFaction(ForceKind::Land, region.UID, PassiveGroups::Counted,
                                                                  nullptr, WallSide::Any);
    for (std::string_view tag : {FactionTag::Rebels, FactionTag::Neutral})
        if (!holder) holder = GameSim->Factions->GetFactionByTag(tag);
    if (!holder) return;
    holder->Regions->At(region.UID).SetControl(100);
    GameSim->Regions->Update(region.UID);
    LogMsg({"...Fixed", "Using faction", holder->UID, holder->GetName()});
}

int PatrolIn(const TRegion& view, TRegionCmns::OfEnemies enemies) {
    return GameSim->Regions->GetPatrolValue(view.UID, view.GetFaction().UID, enemies);
}

/// The view of the enemy who takes what this faction loses.
TRegion* DrawGainer(const TRegion& view, BareLeaders leaders = BareLeaders::Ignored) {
    const TUnit* unit = GameSim->Regions->DrawEnemyUnit(ForceKind::Land, view.UID, leaders, PassiveGroups::Ignored,
                                                        view.GetFaction().UID);
    return unit ? &Need(unit->GetFaction(), "faction of the unit").Regions->At(view.UID) : nullptr;
}

/// False when nobody is there to take it.
bool LoseControl(TRegion& view) {
    const int before = view.Control;
    for (int patrol = PatrolIn(view, TRegionCmns::OfEnemies::Yes) * ctlChgControlCoeff; patrol > 0;
         patrol -= PatrolPerRoll)
        view.SetControl(view.Control - Dice(ControlDie));
    const int lost = before - view.Control;
    if (lost <= 0) return true;

    const TFaction& faction = view.GetFaction();
    TRegion* gainer = DrawGainer(view);
    // The patrols may all be those of units that count as supply, which the first draw passes over.
    if (!gainer) gainer = DrawGainer(view, BareLeaders::Counted);
    if (!gainer) {
        THost::Log(
            {"Region", view.UID, view.Name, "No enemy unit found but some expected", faction.GetName(), faction.UID},
            Error);
        return false;
    }
    gainer->SetControl(gainer->Control + lost);
    THost::Log({"Region", view.UID, view.Name, faction.GetName(), "lost", lost, "Control, gained by",
                gainer->GetFaction().GetName()});
    return true;
}

bool HoldsFieldAlone(const TRegion& view) {
    constexpr int Opposing = UnitMask::Fighting | UnitMask::Outside | UnitMask::AbleToCapture;
    return view.HasLandGroup() && view.GetOwnerControl() < 100 &&
           GameSim->Regions->GetEnemyGroupsNb(ForceKind::Land, view.GetFaction().UID, Tally::Wholes, Opposing,
                                              view.UID) == 0;
}

void GainControl(TRegion& view) {
    const int before = view.Control;
    for (int patrol = PatrolIn(view, TRegionCmns::OfEnemies::No) * ctlChgControlCoeff; patrol > 0;
         patrol -= PatrolPerRoll)
        view.SetControl(std::max(view.Control + Dice(ControlDie), ctlContested));
    if (const int gained = view.Control - before; gained > 0)
        THost::Log({"Region", view.UID, view.Name, view.GetFaction().GetName(), "gained", gained, "Control"});
}

/// False when nobody is there to take it.
bool SufferOverrun(TRegion& view) {
    const int own = std::max(1, PatrolIn(view, TRegionCmns::OfEnemies::No));
    const int enemy = PatrolIn(view, TRegionCmns::OfEnemies::Yes);
    if (enemy < OverrunOdds * own) return true;
    TRegion* gainer = DrawGainer(view);
    if (!gainer) return false;

    const int points = std::min({RandomRound(static_cast<double>(enemy) / own), view.Control, MaxOverrun});
    view.SetControl(view.Control - points);
    gainer->SetControl(gainer->Control + points);
    TFaction &loser = view.GetFaction(), &winner = gainer->GetFaction();
    THost::Log({"Patrol overrun - Region", view.UID, view.Name, loser.GetName(), "% lost", points, "gained by",
                winner.GetName()});
    const std::string amount = Concat(points);
    loser.Events->AddMessage(News::ControlLostToPatrol, view.UID, {amount, view.Name});
    winner.Events->AddMessage(News::ControlGainedByPatrol, view.UID, {amount, view.Name});
    return true;
}

void ShiftControl(TRegion& view, bool lastDay) {
    if (view.Control > 0 && view.IsContested()) {
        if (!LoseControl(view)) return;
    } else if (HoldsFieldAlone(view)) {
        GainControl(view);
    } else if (lastDay && view.Control > 0 && !SufferOverrun(view)) {
        return;
    }
    if (view.Control < ctlContested && view.PickRandomGroup(0)) view.SetControl(ctlContested);
}

/// In war the news tell of land that is won or lost whole. In peace nobody expects it to change hands.
void TellOfPeacefulGain(const TRegionCmn& region, const TFaction* before) {
    if (before && region.Owner && region.Owner->IsAtPeaceWith(before) &&
        !GameSim->Regions->GetStructureOwner(region.UID))
        region.TellOfNewOwner(before);
}

void ContestControl(TRegionCmn& region, bool lastDay) {
    const TFactionShares holders = GameSim->Regions->GetControlList(region.UID);
    if (holders.Factions.empty()) return GiveToWhoeverIsThere(region);
    const TFaction* ownerBefore = region.Owner;
    std::vector<TRegion*> views;
    for (const TFaction* faction : GameSim->Regions->GetFactionsInRegion(region.UID))
        if (TRegion* view = faction->Regions->Find(region.UID)) {
            const bool isFirst = view->ControlBefore == -1;
            if (isFirst && view->HasWonWhole()) view->ControlGained = 0; // by a treaty, which was told
            // The lowest of the month: what is told of a gain begins there, however slowly the rest was won before.
            view->ControlBefore = isFirst ? view->Control : std::min(view->ControlBefore, view->Control);
            view->ControlHeld = view->Control;
            views.push_back(view);
        }

    for (const TFaction* faction : holders.Factions)
        if (TRegion* view = faction->Regions->Find(region.UID)) ShiftControl(*view, lastDay);
    // Also when it is not the one whose turn it was: he may have lost a point and got it back, and another has it too.
    if (std::ranges::any_of(views, [](const TRegion* view) { return view->Control != view->ControlHeld; }))
        region.Update(Refresh::Structures);
    TellOfPeacefulGain(region, ownerBefore);
    if (!lastDay) // when the month is over, the shares are added up first
        for (TRegion* view : views) TellOfControl(*view);
}

// --- Capture

/// Raiders can take a town only where its people have no will to shut the gates.
bool NeedsRegularsToFall(const TStructure& structure, const TRegion& ownersView) {
    return !structure.GetDef().PillagerCanCapture &&
           (!GameSim->LoyaltyRule || ownersView.GetCurrentLoyalty() >= popLoyaltyStratControl);
}

/// Why the town is not theirs.
void TellOtherBesiegers(const TRegionCmn& region, const TFaction& owner, const TFaction& taker, std::string_view town) {
    for (const TFaction* other :
         GameSim->Regions->GetFactionsWithUnits(ForceKind::Land, region.UID, PassiveGroups::Ignored, WallSide::Outside))
        if (other != &taker && owner.IsEnemyOf(other))
            other->Events->AddMessage(News::BesiegedForAlly, region.UID, {town, taker.GetName()});
}

/// By its owner or a friend of his.
bool IsDefended(const TFaction& owner, int regionUID) {
    const auto friends = [&](int mask) {
        return GameSim->Regions->GetFriendlyGroupsNb(ForceKind::Land, owner.UID, Tally::Wholes,
                                                     UnitMask::NoLeaders | mask, regionUID);
    };
    return friends(UnitMask::NotPassive) > 0 || friends(UnitMask::Inside) > 0;
}

void CaptureIfUndefended(TRegionCmn& region, int day) {
    TRegionCmns& regions = *GameSim->Regions;
    const auto strongest = [&](const TFaction* against) {
        return regions.GetStrongestEnemyFaction(ForceKind::Land, region.UID, PassiveGroups::Ignored, against,
                                                WallSide::Outside);
    };
    const TFaction* master = strongest(nullptr);
    const TStructure* prize = master ? regions.FindEnemyStructure(master->UID, region.UID) : nullptr;
    const TRegion* view = prize && prize->Faction ? prize->Faction->Regions->Find(region.UID) : nullptr;
    if (!view) return;

    const TFaction& owner = *prize->Faction;
    const auto enemies = [&](int mask) {
        return regions.GetEnemyGroupsNb(ForceKind::Land, owner.UID, Tally::Wholes, mask, region.UID);
    };
    int attackers = UnitMask::Fighting;
    if (NeedsRegularsToFall(*prize, *view)) {
        if (enemies(attackers) > 0) region.GarrisonLost = true;
        attackers |= UnitMask::AbleToCapture;
    }
    if (enemies(attackers) == 0 || IsDefended(owner, region.UID)) return;

    TFaction* taker = strongest(&owner);
    if (!taker) {
        THost::Log({"Region", region.UID, region.Name, "While retrieving gaining faction: erroneous logic"}, Error);
        return;
    }
    const std::string town = prize->Name;
    if (regions.TransfertStruc(*taker, region.UID, {.EnemiesOnly = true, .Day = day, .WithMessages = true}))
        TellOtherBesiegers(region, owner, *taker, town);
}

// --- Pillage

bool WillPillage(const TGroup& group) {
    if (group.Posture == Posture::Passive || !AnyWhere(group.Units, [](TUnit* unit) { return unit->CanPillage(); }))
        return false;
    const TSubUnit* commander = group.GetCommander();
    return !commander || commander->GetModel().AIRole_Raider != 0 || commander->GetModel().AIRole_Skirmisher != 0;
}

bool LiesOpenTo(const TStructure& structure, const TFaction& pillager, int regionUID) {
    return structure.IsBelowNoRazeLevel() && structure.Faction && pillager.IsEnemyOf(structure.Faction) &&
           GameSim->Regions->CountGroups(ForceKind::Land, structure.Faction, Tally::Wholes, GroupMask::NotOnlyLeaders,
                                         WallSide::Any, Relation::Self, regionUID) == 0 &&
           !IsDefended(*structure.Faction, regionUID);
}

/// False when the region has no place where stocks are kept.
bool BurnStocks(TRegionCmn& region, TFaction& pillager) {
    const TStructure* store = GameSim->Regions->GetMainStructure(region.UID);
    if (!store) return false;
    constexpr int Burned = 100 - PillagedStockKeptPercent;
    pillager.Events->MakeSupplyBurnedEvent(store->Name, region.UID, PercentOf(region.SupplyStock, Burned),
                                           PercentOf(region.AmmoStock, Burned));
    for (int type = 0; type < SupplyType::Count; ++type)
        region.SetStock(type, PercentOf(region.GetStock(type), PillagedStockKeptPercent));
    return true;
}

void Pillage(TRegionCmn& region, const TGroup& group, int day) {
    TFaction& pillager = FactionOf(group);
    for (TStructure* structure : LastToFirst(region.Structures)) {
        if (!LiesOpenTo(*structure, pillager, region.UID) || !WillPillage(group)) continue;
        if (rulSupply == SupplyMode::Stocks && !BurnStocks(region, pillager)) continue;
        for (TFaction* faction : {&pillager, structure->Faction})
            faction->Events->MakeStructureOrderEvent(structure->Name, group.GetName(), region.UID, day);
        structure->Faction->Regions->At(region.UID).RemoveStructure(*structure);
    }
}

// --- Trench networks

void ShareTrenches(const TRegion& view) {
    TRegionCmn& region = view.GetCmn();
    TFaction& faction = view.GetFaction();
    int level = view.Control < ControlForTrenchNetwork ? 0 : region.MaxTrench;
    THost::Log({region.Name, region.UID, faction.GetName(), "Prev Max Trench starts at ", level});
    for (const TGroup* group : view.Groups) {
        if (group->Entrenchment <= level) continue;
        level = group->Entrenchment;
        region.MaxTrench = std::max(region.MaxTrench, level);
        THost::Log({"Max Trench now at", level, "thanks to", group->GetName()});
    }
    for (TGroup* group : view.Groups) {
        const int reach = std::min(level, group->GetMaxEntrenchment());
        if (!group->IsLand() || group->Entrenchment >= reach) continue;
        group->SetEntrenchment(reach);
        if (group->GetCommanderRank() > 1)
            faction.Events->AddMessage(News::TrenchesExtended, region.UID, {region.Name, group->GetName()});
        THost::Log({"Group Trench now at", level, group->GetName()});
    }
}

} // namespace

bool TellOfControl(TRegion& view) {
    const bool isLost = view.Control == 0 && view.ControlHeld > 0;
    if (!isLost && (!view.HasWonWhole() || view.ControlBefore >= view.Control)) return false;
    TGameEvents& events = *view.GetFaction().Events;
    const int day = GameSim->Host->Day;
    if (isLost)
        events.MakeControlReducedEvent(view.UID, view.Control, day);
    else
        events.MakeControlIncreasedEvent(view.UID, view.ControlBefore, view.Control, day);
    view.ControlBefore = view.ControlHeld = view.Control; // once is enough
    view.ControlGained = 0;
    return true;
}

bool THost::ChangeControl() {
    if (Day % Clamp(DaysBetweenControlChecks, 1, DaysPerTurn) != 0) return true;
    return NamedPhase({"ChangeControl", "CheckControl"}, [&] {
        for (TRegionCmn* region : *GameSim->Regions)
            if (!region->Groups.empty() && RegionDefs.IsLandRegion(region->UID))
                ContestControl(*region, Day == DaysPerTurn);
    });
}

bool THost::ChangeStrucOwner() {
    return NamedPhase({"ChangeStrucOwner", "Check Structure Owner"}, [&] {
        for (TRegionCmn* region : *GameSim->Regions)
            if (!region->Groups.empty() && !region->Structures.IsEmpty()) CaptureIfUndefended(*region, Day);
        ReviewVictories(Day);
    });
}

bool THost::CheckPillagers() {
    return Phase("CheckPillagers", [&] {
        for (TRegionCmn* region : *GameSim->Regions)
            if (!region->Structures.IsEmpty())
                for (const TGroup* group : TListGroups(region->Groups)) Pillage(*region, *group, Day);
    });
}

bool THost::CheckFleets() {
    return Phase("CheckFleets", [] {
        for (const TFaction* faction : *GameSim->Factions)
            for (TRegion* view : faction->Regions->Snapshot())
                if (!view->Groups.empty()) view->CheckEjectFleets(TRegion::AllowCapture::Yes);
    });
}

bool THost::UpdateEntrenchments() {
    if (!rulMutualTrenches) return true;
    return Phase("UpdateEntrenchments", [] {
        for (const TRegionCmn* region : *GameSim->Regions) {
            if (!RegionDefs.IsLandRegion(region->UID)) continue;
            TIntList factions;
            for (const TGroup* group : region->Groups)
                if (factions.AddUnique(group->FactionUID)) ShareTrenches(ViewOf(*group));
        }
    });
}
