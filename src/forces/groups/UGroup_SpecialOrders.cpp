// Special orders: which a group holds and may use, and their chances.
#include "forces/UDelays.h"
#include "forces/UFoundWay.h"
#include "forces/UWorks.h"
#include "forces/groups/UGroup_Common.h"
#include "forces/groups/ULostTransport.h"
#include "foundation/UDates.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "world/UGroupTests.h"
#include "world/map/UArea.h"

using namespace SpecialOrder;

namespace {

constexpr std::array MultiDayOrders{Entrench, BuildFort, BuildDepot, DestroyFort, DestroyDepot, Delayed, RebuildRail};
constexpr std::array FixedUnitExceptions{EnterStructure, Bombard, RebuildRail};
constexpr std::array PlayerOrders{EnterStructure, Entrench,      BuildFort,     BuildDepot,     Sortie,
                                  Delayed,        SynchMove,     DistantUnload, CreateGHQ,      DismissGHQ,
                                  AttachToGHQ,    DetachFromGHQ, RailMove,      RiverTransport, RebuildRail,
                                  CombineUnits,   PromoteLeader, DestroyRail,   Recruit,        StrategicRedeploy};

/// Codes without a rule of their own, whose buttons a game's panels may still show.
constexpr int FreeOrder = 25, PanelOnlyOrder = 28;

constexpr std::array<int, 28> LandPanel{
    EnterStructure, BuildFort,      BuildDepot,     Sortie,        ForcedMarch,       Ambush,     DestroyFort,
    DestroyDepot,   Bombard,        SynchMove,      NoAirMissions, CreateGHQ,         DismissGHQ, AttachToGHQ,
    DetachFromGHQ,  RailMove,       RiverTransport, RebuildRail,   CombineUnits,      SplitUnit,  PromoteLeader,
    DestroyRail,    PanelOnlyOrder, EvadeCombat,    Recruit,       StrategicRedeploy, Destruct,   Surrender};
constexpr std::array<int, 13> NavalPanel{
    BuildDepot,     Bombard,     DistantUnload,     NoAirMissions,  CombineUnits, SplitUnit,  PromoteLeader,
    PanelOnlyOrder, EvadeCombat, StrategicRedeploy, NavalIntercept, Destruct,     ShuttleMove};

bool IsHarsh(int regionUID) {
    return HarshnessOfRegion(regionUID) != Harshness::None;
}

/// The days start again unless an order of several days remains, which is the result.
bool SettleOrderDays(TGroup& group) {
    if (group.HasMultiDayOrder()) return true;
    group.SpecOrderDays = 0;
    return false;
}

/// How it travels has changed.
void ForgetMoveCosts(const TGroup& group) {
    for (TUnit* unit : group.Units) unit->ClearMoveCostCache();
    group.CalcTransportLoads();
}

/// After it has got on or off trains or boats.
void ChangeMeansOfTransport(TGroup& group) {
    TFaction* faction = group.GetFaction();
    if (!faction || faction->Loading) return;
    faction->CalcTransportUse();
    faction->Economy.PowerUse = faction->GetAllPowerUsage();
    group.CalcPathCosts();
    if (group.GetPathCost() > Impassable / 2) group.CancelMove();
}

/// Whether the besiegers would spare a garrison that gives itself up.
bool TakePrisoners(const TGroup& group) {
    const TRegionCmns& regions = *GameSim->Regions;
    const TSubUnit* victor = FindPrevailingLeader(
        regions.GetSiegeParties(group.StartSubSpace).Besiegers, ForceKind::Land, [](const TGroup& besieger) {
            TSubUnit* commander = besieger.GetCommander();
            const bool leads = commander && commander->CanCommandKind(ForceKind::Land);
            return leads ? commander : nullptr;
        });
    if (victor) return !victor->HasAttribute("*pillage*") && !victor->HasAttribute("*fullpillage*");

    const auto countEnemies = [&](int mask) {
        return regions.GetEnemyGroupsNb(ForceKind::Land, group.FactionUID, Tally::Wholes, mask, group.StartSubSpace);
    };
    return 2 * countEnemies(UnitMask::Fighting | UnitMask::AbleToCapture) >= countEnemies(UnitMask::Fighting);
}

bool MeetsLandCondition(const TGroup& group, int order) {
    const TFaction& faction = OwnerOf(group);
    const TRegionCmn& region = GameSim->Regions->GetItem(group.StartSubSpace);
    const TRegion& own = HomeOf(group);
    const bool unlinked = group.LinkedGroupUID == NoUID;
    switch (order) {
    case EnterStructure: return true;
    case SynchMove: return CanKeepStep(group);
    case Entrench: return HasArtillery(group);
    case Sortie: return group.IsSheltered();
    case ForcedMarch: return group.GetSpecOrderChance() > 0;
    case Ambush: return group.GetAmbushChance() > 0;
    case DestroyFort: {
        const TStructure* fort = own.FindFort();
        return fort && fort->IsBelowNoRazeLevel() && group.CountLineUnits() > 0 && !group.IsBesieged();
    }
    case DestroyDepot: return group.CountLineUnits() > 0 && own.Structures.FindRazeableDepot();
    case Bombard: return group.CanBombard() && !group.IsInFort();
    case CreateGHQ: return !faction.Military.FreeHQNames.empty() && group.CanCreateGHQ();
    case DismissGHQ: return group.IsGHQStack() && !group.IsToBeUnloaded();
    case AttachToGHQ:
        return group.CanCreateHQ(AllowCombined::No) &&
               faction.FindNearestGHQ(group.StartSubSpace, group.GetCommander()->GetNationTag(), WithinGHQRange::Yes);
    case DetachFromGHQ: return group.IsHQStack();
    case RailMove:
        return rulRailMove && unlinked &&
               faction.GetFreeRail(RawCapacity::Yes) >= (group.HasSpecOrder(RailMove) ? 0 : group.GetShippingWeight());
    case RiverTransport:
        return rulRiverMove && unlinked &&
               faction.GetFreeTransport(RawCapacity::Yes) >=
                   (group.HasSpecOrder(RiverTransport) ? 0 : group.GetWeight());
    case RebuildRail:
        return !group.IsBesieged() && group.CanBuildRail() && faction.GetWSU() >= Works::RailRepairWSU &&
               region.HasBrokenRailway();
    case DestroyRail: return !group.IsBesieged() && group.CanDestroyRail() && region.HasRailway();
    default: return false;
    }
}

/// What inactive forces and those with fixed units are left.
bool MayTakeOrder(const TGroup& group, int order) {
    return (group.IsActivated() || TGroup::IsPlayerOrder(order)) &&
           (!group.HasFixedUnit() || TGroup::IsFixedUnitException(order));
}

bool IsUsable(const TGroup& group, int order) {
    if (order == CombineUnits || order == SplitUnit || order == FreeOrder || order == Recruit) return true;
    if (Contains(Works::Buildings, order)) return group.CanBuildStruc(order);

    if (!MayTakeOrder(group, order)) return false;
    if (order == Bombard && group.IsNaval()) return group.GetMaxRange() >= bmbRange;
    switch (order) {
    case Assault:
    case EvadeCombat: return true;
    case DistantUnload: return group.IsNaval();
    case PromoteLeader: return group.GetCommander() && group.GetCommander()->IsPromotable();
    case StrategicRedeploy: return OwnerOf(group).CanRedeployGroup(group);
    case NavalIntercept: return group.CanChase();
    case Destruct:
        return group.IsPlainStack() && !group.HasLandAndNavalUnits() && !group.IsCarrierWithMovableCargo() &&
               !group.IsBesieged();
    case Surrender: return group.FindSurrenderBar() == SurrenderBar::None;
    default: return group.IsLand() && MeetsLandCondition(group, order);
    }
}

/// `purpose` is a SurpriseParam.
int GetSurpriseBonus(const TGroup& group, int purpose) {
    const TAbiSubU* ability = group.GetBestCommanderAbility(AbilityKind::Surprise);
    return ability && ability->Def->GetParam(purpose) == 1 ? 10 * ability->Value : 0;
}

} // namespace

// --- The orders that it holds

int GetOrderUnderWay(const TGroup& group) {
    const auto takesDays = [](int order) {
        return Contains(MultiDayOrders, order) && !Contains(Works::Buildings, order);
    };
    const auto first = std::ranges::find_if(group.SpecOrders, takesDays);
    return group.SpecOrderDays > 0 && first != group.SpecOrders.end() ? *first : -1;
}

SurrenderBar TGroup::FindSurrenderBar() const {
    if (!IsBesieged()) return SurrenderBar::NotBesieged;
    if (!MayTakeOrder(*this, Surrender) || !IsPlainStack() || HasLandAndNavalUnits()) return SurrenderBar::Unable;
    return TakePrisoners(*this) ? SurrenderBar::None : SurrenderBar::NoQuarter;
}

bool TGroup::HasSpecOrder(int order) const {
    return Contains(SpecOrders, order) || (order == RailMove && HasImplicitRailMove());
}

bool TGroup::HasAnySpecOrder() const {
    return !SpecOrders.empty() || HasImplicitRailMove();
}

bool TGroup::HasMultiDayOrder() const {
    return std::any_of(SpecOrders.begin(), SpecOrders.end(), [](int order) { return Contains(MultiDayOrders, order); });
}

bool TGroup::HasImplicitRailMove() const {
    if (!rulRailMove || !IsLand()) return false;
    const TSubUnit* commander = GetCommander();
    const TFaction* faction = commander ? GetFaction() : nullptr;
    return faction && faction->IsComputerPlayer() &&
           (commander->GetLeaderRank() == TSubUnit::MaxLeaderRank || commander->GetLeaderRatingSum() >= 9) &&
           !HasFixedUnit(0);
}

bool TGroup::SetSpecOrder(int order, bool on, SideEffects effects) {
    if (on) {
        if (HasSpecOrder(order)) return true;
        SpecOrders.push_back(order);
    } else {
        if (GetOrderUnderWay(*this) == order) SpecOrderDays = 0; // else they would pass to its next work
        if (!SpecOrders.RemoveInt(order)) return false;
    }
    const bool changesMeans = order == RailMove || order == RiverTransport;
    if (changesMeans || order == ForcedMarch) ForgetMoveCosts(*this);
    if (changesMeans && effects == SideEffects::Yes) ChangeMeansOfTransport(*this);
    return SettleOrderDays(*this);
}

bool TGroup::PutOrderFirst(int order) {
    if (!SpecOrders.RemoveInt(order)) return false;
    SpecOrders.InsertInt(0, order);
    return true;
}

bool TGroup::SetOrderList(const TCodeSet& keep) {
    if (!keep.Has(GetOrderUnderWay(*this))) SpecOrderDays = 0;
    if (std::erase_if(SpecOrders, [&](int order) { return !keep.Has(order); }) > 0) ForgetMoveCosts(*this);
    return SettleOrderDays(*this);
}

void LoseTransport(TGroup& group, int specialOrder, SideEffects effects) {
    const bool rides =
        TurnIsBeingHosted() && !group.Killed && group.IsMoving() && group.SpecOrders.Contains(specialOrder);
    if (!rides) {
        group.SetSpecOrder(specialOrder, false, effects);
        return;
    }
    const TFoundWay way(group);
    group.SetSpecOrder(specialOrder, false, effects);
    if (!group.IsMoving()) return;
    way.FindAgain();
    group.CalcPathCosts();
    const int days = group.Path.empty() ? Impassable : GetDaysOnWay(group, group.Path.Count() - 1);
    const TNewsKind& news = days >= Impassable         ? News::NoTransportOnward
                            : specialOrder == RailMove ? News::NoMoreTrains
                                                       : News::NoMoreBoats;
    OwnerOf(group).Events->AddMessage(
        news, group.StartSubSpace,
        {group.GetName(), Concat(std::max(1, GameSim->Host->Day)), group.GetEndRegionName(), Concat(days)});
}

// --- The orders that it may use

bool TGroup::CanUseSpecOrder(int order) const {
    if (order < 0 || order >= SpecialOrder::Count) return false;
    const std::uint64_t bit = std::uint64_t{1} << order;
    if (Caches.SpecOrdersKnown & bit) return Caches.SpecOrdersUsable & bit;
    try {
        const bool usable = IsUsable(*this, order);
        Caches.SpecOrdersKnown |= bit;
        if (usable) Caches.SpecOrdersUsable |= bit;
        return usable;
    } catch (const std::exception& failure) {
        LogMsg({"TGroup.CanUseSpecOrder", UID, GetName(), "Exception caught:", failure.what(), "Order:", order}, Error);
        return false;
    }
}

bool TGroup::IsFixedUnitException(int order) {
    return Contains(FixedUnitExceptions, order);
}

bool TGroup::IsPlayerOrder(int order) {
    return Contains(PlayerOrders, order);
}

TCodeSet TGroup::GetPlayerOrderSet() {
    TCodeSet orders;
    for (int order : PlayerOrders) orders.Add(order);
    return orders;
}

bool TGroup::IsHiddenWhenUnusable(int order) {
    return order == DismissGHQ || order == SpecialOrder::DetachFromGHQ;
}

TCodeSet TGroup::GetPanelOrderSet(int kind) {
    TCodeSet orders;
    for (int order = 0; order < CountOf(SpecOrder); ++order) {
        const bool onPanel = (kind == ForceKind::Land && Contains(LandPanel, order)) ||
                             (kind == ForceKind::Naval && Contains(NavalPanel, order));
        if (onPanel && SpecOrder[order] >= 0) orders.Add(order);
    }
    return orders;
}

// --- Promotions

void TGroup::SetPromotionRequests(std::span<TUnit* const> units, bool on) {
    bool requested = false;
    for (TUnit* unit : units) {
        unit->PromotionRequest = on && unit->HasLeader() && unit->GetLeader()->IsPromotable();
        requested |= unit->PromotionRequest == 1;
    }
    if (TUnit* commanding = GetCommanderUnit(); on && !requested && commanding) commanding->PromotionRequest = 1;
}

bool TGroup::SyncPromotionOrder() {
    return SetSpecOrder(PromoteLeader, AnyWhere(Units, [](const TUnit& unit) { return unit.PromotionRequest == 1; }));
}

// --- Chances

int TGroup::GetSpecOrderChance() const {
    const TArea* theater = GetGrandArea();
    const TFaction* faction = GetFaction();
    if (IsLeadersOnly() || Units[0]->Count() == 0 || !theater || !faction) return 0;

    int chance = 5 * GetAverageTQ() + 5 * StrategicRatingOf(*this);
    const SupplyState supply = GetSupplyState();
    if (supply == SupplyState::PartlySupplied) chance -= 15;
    if (supply == SupplyState::Unsupplied) chance -= 45;
    if (IsHarsh(StartSubSpace)) chance -= 15;
    if (IsHarsh(EndSubSpace)) chance -= 15;
    chance += faction->GetOneTurnMod(Units[0]->GetSubUnit(0)->GetNationTag(), theater->UID);
    return Clamp(chance, 0, 100);
}

int TGroup::GetAmbushChance() const {
    if (IsMoving() || IsLeadersOnly() || CountUnitsOfSubTypes({SubType::Irregular}) + CountLeaderOnlyUnits() < Count())
        return 0;
    const TTerrainDef* terrain = RegionDefs.GetTerrainDef(StartSubSpace);
    if (!terrain || terrain->IsOpenTerrain() || IsSheltered() || HasFixedUnit(0)) return 0;

    const int daysLeft = DaysPerTurn - GetMoveCost(StartSubSpace, StartSubSpace, WithCrossing::Yes);
    const int chance =
        25 + 150 * daysLeft / 100 + 3 * StrategicRatingOf(*this) + GetSurpriseBonus(*this, SurpriseParam::HelpsAmbush);
    return Clamp(chance + (IsHarsh(StartSubSpace) ? 15 : 0), 0, 100);
}

bool TGroup::EndVainAmbush() {
    if (!HasSpecOrder(Ambush) || GetAmbushChance() > 0) return false;
    SetSpecOrder(Ambush, false);
    return true;
}

int TGroup::GetSurpriseChance() const {
    return Clamp(GetSurpriseBonus(*this, SurpriseParam::HelpsSurprise), 0, 100);
}
