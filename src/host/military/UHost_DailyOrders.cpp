// Special orders that are carried out during the days: digging in, building, demolishing, disbanding, landing.
#include "forces/UDisbanding.h"
#include "forces/UWorks.h"
#include "host/military/UMilitaryPhase.h"

namespace {

/// Drops an order that it may no longer use. True when the order stands.
bool HoldsUsable(TGroup& group, int order) {
    if (!group.HasSpecOrder(order)) return false;
    if (group.CanUseSpecOrder(order)) return true;
    group.SetSpecOrder(order, false);
    return false;
}

// --- Orders that take days

bool HasWorkOrder(const TGroup& group) {
    const auto isHeld = [&](int order) { return group.HasSpecOrder(order); };
    return std::ranges::any_of(Works::Buildings, isHeld) || std::ranges::any_of(Works::Lasting, isHeld);
}

/// The means for it may have gone elsewhere since it was ordered, or the place may no longer allow it.
void GiveUpWork(TGroup& group, int order, bool isAffordable) {
    group.SetSpecOrder(order, false);
    const std::string reason = isAffordable && Contains(Works::Buildings, order) ? group.TellStrucRefusal(order) : "";
    const TNewsKind& news = !isAffordable    ? News::WorkGivenUp
                            : reason.empty() ? News::WorkNotPossible
                                             : News::WorkBarred;
    FactionOf(group).Events->AddMessage(news, group.StartSubSpace,
                                        {group.GetName(), group.GetStartRegionName(), NameWork(order), reason});
}

/// Others may have been quicker, or have taken the place: that has been told.
bool IsLeftToDo(const TGroup& group, int order) {
    const TRegion& region = ViewOf(group);
    switch (order) {
    case SpecialOrder::DestroyFort: return region.FindFort();
    case SpecialOrder::DestroyDepot: return region.Structures.FindRazeableDepot();
    default: return region.GetCmn().HasBrokenRailway();
    }
}

/// Drops one of the lasting works that it can no longer carry out. True when the order stands.
bool HoldsWork(TGroup& group, int order) {
    if (!group.HasSpecOrder(order)) return false;
    if (group.CanUseSpecOrder(order)) return true;
    if (IsLeftToDo(group, order))
        GiveUpWork(group, order,
                   order != SpecialOrder::RebuildRail || FactionOf(group).GetWSU() >= Works::RailRepairWSU);
    else
        group.SetSpecOrder(order, false);
    return false;
}

void DropOutdatedOrders(TGroup& group) {
    using namespace SpecialOrder;
    for (const int order : Works::Buildings)
        if (group.HasSpecOrder(order) && !group.CanBuildStruc(order))
            GiveUpWork(group, order, group.CanPayStruc(order));
    if (group.HasSpecOrder(RebuildRail)) group.ClearSpecOrderCache();
    HoldsWork(group, RebuildRail);
    if (group.IsMoving()) {
        group.SetSpecOrder(Entrench, false);
        group.SetSpecOrder(Ambush, false);
        group.SetSentry(0);
    }
    // Trenches that are far from finished give way to work that was asked for.
    if (GetDaysOfDigging(group) == 0 && HasWorkOrder(group)) group.SetSpecOrder(Entrench, false);
}

bool StartStructure(TGroup& group, int order, const TNewsKind& news) {
    if (!group.HasSpecOrder(order) || !group.CanBuildStruc(order)) return false;
    TRegion& region = ViewOf(group);
    const TStrucDef& def = Need(StrucDefs.GetSpecOpStruc(order), "structure of the order");
    const TStructure* enlarged = region.FindStructureOfDef(def.UID);
    group.MarkUnitsReserved();
    group.BuildStructure(order);
    group.SetSpecOrder(order, false);
    group.Turn.SkipMove = true; // it is only begun, and nobody has to stay for it
    TGameEvents& events = *region.GetFaction().Events;
    if (enlarged)
        events.AddMessage(News::WorksEnlarged, region.UID, {LowerCase(def.Name), region.Name, Concat(enlarged->Level)});
    else
        events.AddMessage(news, region.UID, {region.Name});
    RemoveIfEmpty(group);
    return true;
}

void StartWork(TGroup& group, int order) {
    group.MarkUnitsReserved();
    group.PutOrderFirst(order); // it is under way
    group.SpecOrderDays = GetDaysOfWork(group, order);
}

bool DigsIn(const TGroup& group) {
    return group.IsLand() && !group.IsMoving() && !group.HasInterceptTarget() &&
           group.Entrenchment < group.GetMaxEntrenchment() && RegionDefs.IsLandRegion(group.StartSubSpace) &&
           group.CountLeaderOnlyUnits() != group.Count();
}

void StartNextOrder(TGroup& group) {
    if (StartStructure(group, SpecialOrder::BuildFort, News::FortBegun) || group.IsEmpty() ||
        StartStructure(group, SpecialOrder::BuildDepot, News::DepotBegun))
        return;

    for (const int order : Works::Lasting)
        if (HoldsWork(group, order)) return StartWork(group, order);
    if (DigsIn(group)) {
        group.SetSpecOrder(SpecialOrder::Entrench, true);
        group.SpecOrderDays = group.GetEntrenchTime();
    }
}

void FinishRailRepair(const TGroup& group) {
    if (!RepairRailway(RecordOf(group))) return;
    const TRegion& region = ViewOf(group);
    TFaction& faction = region.GetFaction();
    faction.Events->AddMessage(News::RailsRepaired, region.UID, {region.Name});
    faction.SetWSU(faction.GetWSU() - Works::RailRepairWSU);
}

bool Demolish(const TGroup& group, TStructure* structure, int day) {
    if (!structure || !structure->IsBelowNoRazeLevel()) return false;
    FactionOf(group).Events->MakeStructureOrderEvent(structure->Name, group.GetName(), group.StartSubSpace, day);
    ViewOf(group).RemoveStructure(*structure);
    GameSim->Regions->UnshelterIfNoCityScape(group.StartSubSpace);
    return true;
}

void FinishFortDemolition(const TGroup& group, int day) {
    if (!Demolish(group, ViewOf(group).FindFort(), day)) return;
    TFaction& faction = FactionOf(group);
    faction.SetVP(faction.GetVP() - Works::FortDemolitionVP);
    faction.History->Record(Stat::VPStructureProduction, -Works::FortDemolitionVP);
}

void FinishDepotDemolition(const TGroup& group, int day) {
    const TRegion& region = ViewOf(group);
    if (!Demolish(group, region.Structures.FindRazeableDepot(), day) || rulSupply < SupplyMode::Stocks) return;
    TRegionCmn& record = region.GetCmn();
    for (int type = 0; type < SupplyType::Count; ++type)
        record.SetStock(type, std::min(record.GetStock(type), region.SumGroupsSupplyUsage(type)));
}

/// The one that is under way, which may be no more than a delay.
void FinishOrder(TGroup& group, int day) {
    using namespace SpecialOrder;
    const int order = GetOrderUnderWay(group);
    if (order == RebuildRail && !group.CanUseSpecOrder(RebuildRail)) return;
    group.SetSpecOrder(order, false);
    switch (order) {
    case Entrench: return group.SetEntrenchment(std::min(group.Entrenchment + 1, group.GetMaxEntrenchment()));
    case DestroyFort: return FinishFortDemolition(group, day);
    case DestroyDepot: return FinishDepotDemolition(group, day);
    case RebuildRail: return FinishRailRepair(group);
    default: return;
    }
}

void WorkForADay(TGroup& group, int day) {
    group.Turn.SkipMove = false;
    JoinSortie(group);
    DropOutdatedOrders(group);
    if (group.SpecOrderDays <= 0) StartNextOrder(group);
    if (group.Killed || group.SpecOrderDays <= 0) return;

    const int daysLeft = group.HasMultiDayOrder() ? group.SpecOrderDays - 1 : 0;
    if (group.SpecOrderDays == 1) FinishOrder(group, day);
    group.SpecOrderDays = daysLeft;
    group.Turn.SkipMove = daysLeft == 0;
}

// --- Disbanding, surrender and landing

/// An enemy who has come or gone, or a quarantine, may have kept it since it was told to.
bool MayEndService(TGroup& group, int order, const TNewsKind& refusal) {
    if (!group.HasSpecOrder(order)) return false;
    if (HoldsUsable(group, order)) return true;
    FactionOf(group).Events->AddMessage(refusal, group.StartSubSpace, {group.GetName(), group.GetStartRegionName()});
    return false;
}

void TellOfDisbanding(const TUnit& unit, TGameEvents& events, int regionUID) {
    const std::string name = unit.GetDisplayName();
    if (unit.GetKind() == ForceKind::Naval)
        events.MakeShipsScuttledEvent(name, regionUID);
    else if (unit.HasLeader())
        events.MakeGeneralDismissedEvent(name, regionUID);
    else if (unit.CountElementsOfSubTypes({SubType::Artillery}) == 0)
        events.MakeUnitDisbandedEvent(name, regionUID);
    else
        events.MakeGunsSpikedEvent(name, regionUID);
}

void Disband(TGroup& group) {
    TFaction& faction = FactionOf(group);
    const TCosts loss = GetPriceOfDisbanding(group);
    ChangeStanding(faction, -loss.VP, Stat::VPSurrenders, -loss.Morale, Stat::MoraleSurrenders);
    group.SetSpecOrder(SpecialOrder::Destruct, false);
    for (const TUnit* unit : group.Units) {
        TellOfDisbanding(*unit, *faction.Events, group.StartSubSpace);
        faction.NoteModelSeen(*unit); // who is dismissed does not come back as a new man
    }

    if (IsRefunded(group)) {
        const TCosts refund = GetRefundOfDisbanding(group);
        faction.SetWSU(faction.GetWSU() + refund.WSU);
        faction.SetConscripts(faction.GetConscripts() + refund.Conscripts);
        faction.SetMoney(faction.GetMoney() + refund.Money);
    }
    faction.KillGroup(group, KillWhen::Always);
}

void Capitulate(TGroup& group) {
    TFaction& faction = FactionOf(group);
    const int region = group.StartSubSpace;
    const TCosts worth = group.GetVPWorth();
    std::vector<TFaction*> victors;
    for (const TGroup* besieger : GameSim->Regions->GetSiegeParties(region).Besiegers)
        if (!Contains(victors, &FactionOf(*besieger))) victors.push_back(&FactionOf(*besieger));

    for (const TUnit* unit : group.Units) {
        faction.Events->MakeSurrenderEvent(unit->GetDisplayName(), region);
        for (TFaction* victor : victors) victor->Events->MakeAcceptSurrenderEvent(unit->GetDisplayName(), region);
        faction.NoteModelSeen(*unit);
    }
    for (TFaction* victor : victors) {
        ChangeStanding(*victor, worth.VP, Stat::VPSurrenders, worth.Morale, Stat::MoraleSurrenders);
        victor->Events->MakeTechKnownRegionEvent(region, worth.VP, worth.Morale);
    }
    faction.KillGroup(group, KillWhen::Always);
}

void TellOfStoppedLanding(const TGroup& fleet) {
    FactionOf(fleet).Events->AddMessage(News::LandingStopped, fleet.StartSubSpace, {fleet.GetName()});
}

/// A fleet in quarantine keeps its way, but not its landing.
bool HoldsLanding(TGroup& fleet) {
    if (!fleet.HasSpecOrder(SpecialOrder::DistantUnload)) return false;
    if (HoldsUsable(fleet, SpecialOrder::DistantUnload)) return true;
    fleet.StratRedeployTarget = NoUID;
    TellOfStoppedLanding(fleet);
    return false;
}

bool IsShoreOpen(const TGroup& fleet, int shore) {
    return AllWhere(fleet.Units, [&](const TUnit& unit) {
        if (unit.GetKind() != ForceKind::Land) return true;
        const Traveller traveller = unit.IsLeaderOnly() ? Traveller::FleetOrLeader : Traveller::Troops;
        return FactionOf(fleet).GetEntryRestriction(shore, traveller) == 0 && unit.CanEnterRegion(shore);
    });
}

void LandTroops(TGroup& fleet) {
    const int shore = fleet.StratRedeployTarget;
    // From a canal or a harbour on the way they would have to march there.
    const bool isPassing = fleet.IsMoving() && RegionDefs.IsLandRegion(fleet.StartSubSpace);
    if (isPassing || !Contains(RegionDefs.GetAdjLandRegionsList(fleet.StartSubSpace), shore)) return;
    fleet.ForgetLanding();
    if (!IsShoreOpen(fleet, shore)) return TellOfStoppedLanding(fleet);
    TGroup* troops = fleet.SplitLandFromNav();
    if (!troops) return;

    fleet.MakeLinking(*troops);
    troops->EndGameSpace = troops->StartGameSpace;
    troops->SetDestination(shore);
    troops->ResetEndPosition();
}

} // namespace

bool THost::CheckTimeUsingSpecOrders() {
    return Phase("CheckTimeUsingSpecOrders", [&] { ForEachGroup([&](TGroup& group) { WorkForADay(group, Day); }); });
}

bool THost::CheckSpecOrdersByStep() {
    return NamedPhase({"CheckSpecOrdersByStep", "CheckSpecOrdersByStep", "CheckSpecOrders"}, [&] {
        ForEachGroup([&](TGroup& group) {
            if (MayEndService(group, SpecialOrder::Destruct, News::NotDisbanded) && Day >= Dice(DaysPerTurn))
                Disband(group);
            else if (MayEndService(group, SpecialOrder::Surrender, News::NotSurrendered))
                Capitulate(group);
            else if (HoldsLanding(group))
                LandTroops(group);
        });
    });
}
