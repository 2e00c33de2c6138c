// Dropping forces, or some of their units, on the map: who goes, and what the player reads of it.
#include "commands/UDrops.h"

#include "commands/UBars.h"
#include "commands/UCorpsInStep.h"
#include "commands/UGroupDrop.h"
#include "commands/ULandings.h"
#include "commands/UMapClicks.h"
#include "commands/UMapForces.h"
#include "commands/UMarchRefusals.h"
#include "commands/UMarchWarnings.h"
#include "commands/UNotice.h"
#include "commands/UOrdersBefore.h"
#include "commands/USelection.h"
#include "commands/USpecialOrders.h"
#include "forces/UDelays.h"
#include "forces/UWorks.h"
#include "forces/groups/UPassengers.h"
#include "forces/marching/UArrival.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/texts/UScreenTexts.h"
#include "game/UCounterSize.h"
#include "settings/UInterfaceSettings.h"

namespace {

/// To what the player reads of the order that he has just given, if anything.
void AddToNotice(const std::string& text) {
    ShowNotice(Screen.Status.Text.empty() ? text : Concat(Screen.Status.Text, " ", text));
}

// --- Before and after

/// The selected units, as a group of their own. They are only updated when the order is taken.
TGroup* SplitOffSelected(TGroup& source) {
    const int region = source.StartSubSpace;
    TGroup* group = source.GetFaction()->CreateGroupFrom(region, region, source,
                                                         {source.StartX, source.StartY, source.StartX, source.StartY});
    if (!group) return nullptr;
    ShareStartOfTurn(*group, source);
    group->Path.clear();
    group->ClearInterceptTarget();
    for (TUnit* unit : Screen.Selection.Units) group->AddUnit(*unit, UpdateLevel::None);
    for (TGroup* part : {group, &source}) part->Update(UpdateLevel::Composition);
    group->UpdateName();
    return group;
}

void Reunite(TGroup& group, TGroup& source) {
    for (TUnit* unit : group.Units.Snapshot()) source.AddUnit(*unit, UpdateLevel::None);
    source.GetFaction()->KillGroup(group);
    source.Update(UpdateLevel::Values);
}

/// Trains and boats go to those who asked for them last, as far as they last.
void ShareTransport(TFaction& faction, TGroup& group) {
    faction.CalcTransportUse();
    if (faction.GetRailPool() < faction.GetRailInUse()) group.SetSpecOrder(SpecialOrder::RailMove, false);
    if (faction.GetTransportPool() < faction.GetTransportInUse())
        group.SetSpecOrder(SpecialOrder::RiverTransport, false);
    faction.CalcTransportUse();
}

/// Units that have gone elsewhere are no longer selected.
void Select(TGroup* leading) {
    std::vector<TUnit*>& units = Screen.Selection.Units;
    std::erase_if(units, [&](const TUnit* unit) { return unit->GetParentGroup() != leading; });
    if (leading && leading == GetSelGroup() && units.empty()) SelectSingleUnit(*leading->GetUnit(0));
    SetSelGroup(leading);
}

/// What follows for the whole faction, and what the player sees afterwards.
void Settle(TFaction& faction, std::initializer_list<TGroup*> groups, TGroup* leading) {
    for (TGroup* group : groups) {
        if (!group || group->Killed) continue;
        if (group->IsEmpty())
            faction.KillGroup(*group);
        else
            group->RevalidateSpecOrders();
    }
    if (leading) {
        leading->CalcStrength(); // in a town it goes over to the defensive, and is fresher
        leading->CalcPathCosts();
        ShareTransport(faction, *leading);
        LetServeOn(*leading);
    }
    for (TGroup* group : faction.Groups) group->ClearSpecOrderCache();
    ForecastMarches(); // also of those whom a leader has left
    TGameSim::StoreSummaries(faction);
    faction.Economy.PowerUse = faction.GetAllPowerUsage();
    faction.UpdateBalance();
    Select(leading);
    ShowWhatIsLeft();
    Display().RefreshWindow("TGUIArmyOutliner");
}

std::string DescribeNewForce(const TGroup& group, const TGroup& source) {
    std::string text = GetLostGeneralText(source, group);
    if (text.empty()) text = GetLostGeneralText(group, source);
    return text.empty() ? FormatLocal(strNewGroupCreated, {group.GetName()}) : text;
}

/// Those of its own nation that were to join it, and have no way to where it is going: troops that a fleet leaves
/// behind.
Lines ListThoseLeftBehind(const TGroup& group) {
    Lines warnings;
    if (!group.IsMoving()) return warnings;
    const TFaction& faction = *group.GetFaction();
    for (TGroup* other : faction.Groups) {
        const bool joinsFriend = other != &group && other->InterceptFactionUID == faction.UID;
        const TUnit* aim = joinsFriend ? faction.GetUnitByUID(other->InterceptUnitUID) : nullptr;
        if (aim && aim->GetParentGroup() == &group && !CanEnter(*other, FindMeetingPlace(*other, group)))
            warnings.push_back(FormatLocal(GetLocalString("strLeftBehind"), {other->GetName(), group.GetName()}));
    }
    return warnings;
}

/// Of the way before it, and of those whom it leaves.
Lines ListWarnings(TGroup& group) {
    Lines warnings = ListWarningsOfMarch(group);
    std::ranges::copy(ListThoseLeftBehind(group), std::back_inserter(warnings));
    warnings.push_back(GetLandingInPortText(group));
    std::ranges::copy(ListWarningsInStep(group), std::back_inserter(warnings));
    std::erase(warnings, "");
    return warnings;
}

/// `corps` are those of the whole force. False when the order is refused.
bool GiveOrder(const TCorpsInStep& corps, TGroup& group, TGroup* source, TPoint place, const TGameElt* on, int region) {
    TFaction& faction = *group.GetFaction();
    const int from = group.StartSubSpace;
    const bool wasMoving = group.IsMoving();
    Screen.Status.Text.clear();
    const TOrdersBefore before(group);
    const bool takesLeader = source && AnyWhere(group.Units, [](const TUnit& unit) { return unit.HasLeader(); });
    TGroupDrop drop(group, source, place);
    if (!drop.Give(on, region)) {
        before.PutBack(group);
        if (source) Reunite(group, *source);
        return false;
    }
    Lines notices = source ? corps.StayUnlessLed() : corps.Follow();
    if (drop.FormsForce() && group.IsLand() && source->IsNaval()) group.RecallForceName();
    if (source)
        for (TGroup* part : {&group, source}) part->Update(UpdateLevel::Full);
    // An update may have given it another name.
    const std::string notice = drop.FormsForce() ? DescribeNewForce(group, *source) : drop.GetNotice();
    if (!group.Killed && (wasMoving || group.IsMoving())) group.ForgetMissedLanding();
    for (const int changed : {from, drop.GetDestination()}) GameSim->Regions->Update(changed);
    if (source)
        for (TGroup* part : {&group, source})
            if (!part->Killed && !part->IsEmpty())
                std::ranges::copy(TakeBackLostWorks(*part, from), std::back_inserter(notices));
    Settle(faction, {&group, source}, drop.GetLeading());
    if (takesLeader && !drop.FormsForce() && !source->Killed && !source->IsEmpty()) {
        const TGroup& others = group.Killed || group.IsEmpty() ? *drop.GetTarget() : group;
        if (const std::string loss = GetLostGeneralText(*source, others); !loss.empty()) notices.push_back(loss);
    }
    if (!group.Killed && !group.IsEmpty()) std::ranges::copy(ListWarnings(group), std::back_inserter(notices));
    if (!notice.empty()) notices.insert(notices.begin(), notice);
    if (!notices.empty()) ShowNotice(Join(notices, " "));
    return true;
}

bool OrderForce(TGroup& force, TPoint place, const TGameElt* on, int region) {
    return GiveOrder(TCorpsInStep(force), force, nullptr, place, on, region);
}

void OrderSelected(TGroup& source, TPoint place, const TGameElt* on, int region) {
    const TCorpsInStep corps(source);
    if (TGroup* group = SplitOffSelected(source)) GiveOrder(corps, *group, &source, place, on, region);
}

int GetRegionUnderMouse(const TGroup& group) {
    return Screen.Mouse.HoveredRegion == NoUID ? group.StartSubSpace : Screen.Mouse.HoveredRegion;
}

/// Where the corner of a counter comes to lie that is held at its middle.
TPoint PlaceUnderMouse(TSize counter, TPoint shift) {
    return TGameSim::SnapToGrid(RenderInfos.MapMouseX - counter.Width / 2 - 25 + shift.X,
                                RenderInfos.MapMouseY - 2 * counter.Height + 15 + shift.Y);
}

TPoint GetDropShift(const TGroup& group) {
    if (group.IsLand())
        return Use3D ? TPoint{ino3DArmyDropShiftX, ino3DArmyDropShiftY}
                     : TPoint{ino2DArmyDropShiftX, ino2DArmyDropShiftY};
    return Use3D ? TPoint{ino3DFleetDropShiftX, ino3DFleetDropShiftY}
                 : TPoint{ino2DFleetDropShiftX, ino2DFleetDropShiftY};
}

void SendToCounter(const TGroup& group) {
    ShowNotice(FormatLocal(GetLocalString("strDragsWholeForce"), {group.GetName()}));
}

/// Ships that are dropped on troops in their harbour take them aboard.
TGroup* FindTroopsToBoard(const TGroup& fleet, const TGameElt* on) {
    TGroup* troops = on && on->EltType == EltType::Group ? GetGroupFromGME(*on) : nullptr;
    const bool isThere = troops && fleet.IsInHarbor() && troops->GetFaction() == fleet.GetFaction() &&
                         troops->StartSubSpace == fleet.StartSubSpace;
    return isThere && !troops->IsTabOpen() && !troops->IsMoving() && !WouldStayTogether(fleet, *troops) ? troops
                                                                                                        : nullptr;
}

void DropUnits(TUnit& unit, const TGameElt* on) {
    TGroup& source = *unit.GetParentGroup();
    if (CountOf(Screen.Selection.Units) >= source.Count()) return SendToCounter(source);
    const auto isShip = [](const TUnit* chosen) {
        return chosen->GetKind() == ForceKind::Naval && !chosen->IsLeaderOnly();
    };
    // They would sail off with the name of the troops.
    if (const TGroup* troops = AllWhere(Screen.Selection.Units, isShip) ? FindTroopsToBoard(source, on) : nullptr)
        return ShowNotice(FormatLocal(GetLocalString("strShipsJoinNoTroops"), {troops->GetName()}));
    const TSize picture = Display().ImageSize(unit.GetGenericName()).value_or(TSize{});
    const TPoint place = TGameSim::SnapToGrid(RenderInfos.MapMouseX - picture.Width / 2 - 15 + ino2DUnitDropShiftX,
                                              RenderInfos.MapMouseY - picture.Height / 2 + 15 + ino2DUnitDropShiftY);
    OrderSelected(source, place, on, GetRegionUnderMouse(source));
}

/// It sails to the water beside the shore, and puts them ashore from there.
bool SailToLand(TGroup& fleet, int shore, const std::vector<TUnit*>& troops) {
    if (!AllWhere(troops, [shore](const TUnit* unit) { return unit->CanEnterRegion(shore); })) return false;
    const int water = FindLandingWater(fleet, shore);
    if (water == NoUID) {
        const std::string ice = GetIceText(fleet.StartSubSpace, shore);
        if (!ice.empty()) ShowNotice(ice);
        return !ice.empty();
    }
    // Troops that were to land elsewhere don't sail there first.
    const TIntList drawn = fleet.GetLandingShore() == NoUID ? TIntList() : std::exchange(fleet.Path, {});
    const bool sails = OrderForce(fleet, {}, nullptr, water);
    if (!sails && !drawn.empty()) fleet.Path = drawn;
    if (!sails || fleet.EndSubSpace != water) return true; // and the player knows why
    LandFromAfar(fleet, shore, troops);
    return true;
}

/// An enemy's canal is open only while our army stands there, so it is a way and no harbour.
bool CanLieThere(const TGroup& fleet, int region) {
    const TFaction* owner = GameSim->Regions->GetOwner(region);
    return CanEnter(fleet, region) && !(owner && fleet.GetFaction()->IsEnemyOf(*owner));
}

/// A fleet with troops aboard that is dropped on a shore where it can't lie puts them all ashore.
bool LandAllTroops(TGroup& fleet, int region, const TGameElt* on) {
    if (!fleet.IsNaval() || !RegionDefs.IsLandRegion(region) || region == fleet.StartSubSpace ||
        CanLieThere(fleet, region))
        return false;
    const std::vector<TUnit*> troops = ListPassengers(fleet);
    if (troops.empty()) return false;
    const bool isBeside = !RegionDefs.IsLandRegion(fleet.StartSubSpace) &&
                          Contains(RegionDefs.GetAdjLandRegionsList(fleet.StartSubSpace), region);
    if (!isBeside && SailToLand(fleet, region, troops)) return true;
    if (RegionDefs.IsLandRegion(fleet.StartSubSpace)) return false;
    Screen.Selection.Units = troops;
    DropUnits(*troops.front(), on);
    return true;
}

void DropWholeForce(TGroup& group, const TGameElt& dropped, const TGameElt* on) {
    const int region = GetRegionUnderMouse(group);
    if (LandAllTroops(group, region, on)) return;
    if (TGroup* troops = FindTroopsToBoard(group, on)) {
        if (group.IsTabOpen()) return ShowNotice(GetLockedText(group));
        OrderForce(*troops, {}, &dropped, group.StartSubSpace);
        return;
    }
    // A force in a town is dragged by its badge, and yet dropped like the others.
    OrderForce(group, PlaceUnderMouse(GetCounterSize(group.GetKind()), GetDropShift(group)), on, region);
}

/// Whether a force that others join becomes too large for its general. Those without one are only gathering.
class TCommandBefore {
public:
    TCommandBefore(const TGameElt* on, const TGroup& joining)
        : Host(on && on->EltType == EltType::Group ? GetGroupFromGME(*on) : nullptr) {
        if (!Host || Host == &joining || Host->IsNaval() != joining.IsNaval()) return;
        Count = Host->Count();
        for (const TGroup* force : {Host, &joining}) // a general alone needs none
            if (force->GetCommandNeed() > 0) Penalty = std::min(Penalty, force->GetStackCmdPenaltyDefault());
    }

    void TellLoss() const {
        const bool hasGrown = Count > 0 && !Host->Killed && Host->Count() > Count;
        const int penalty = hasGrown && Host->GetCommander() ? Host->GetStackCmdPenaltyDefault() : 0;
        if (penalty <= Penalty) return;
        AddToNotice(FormatLocal(GetLocalString("strFightsBeyondCommand"),
                                {Host->GetName(), penalty, Host->GetCommandNeed(), Host->GetCommandCapacity()}));
    }

private:
    const TGroup* Host;
    int Count = 0, Penalty = 100;
};

/// Says so where the player sends it into the unknown.
bool TakesOrders(const TGroup* group) {
    if (!group || IsHosting() || group->GetFaction() != GameSim->PlayerFaction) return false;
    const int region = Screen.Mouse.HoveredRegion;
    if (region == group->StartSubSpace || GameSim->PlayerFaction->IsRegionKnown(region)) return true;
    ShowNotice(GetLocalString("strNobodyKnowsTheWay"));
    return false;
}

} // namespace

std::string GetLostGeneralText(const TGroup& troops, const TGroup& others) {
    const int penalty = troops.GetStackCmdPenaltyDefault();
    const bool isLed = troops.GetCommander(), leavesArmy = others.GetGHQGroup() && !troops.GetGHQGroup();
    if (!troops.IsLand() || penalty <= 0 || !others.GetCommander() || (isLed && !leavesArmy)) return "";
    return FormatLocal(GetLocalString(isLed ? "strFightsOutsideArmy" : "strFightsWithoutGeneral"),
                       {troops.GetName(), penalty});
}

Lines TakeBackLostWorks(TGroup& group, int givenIn) {
    Lines notices;
    const auto check = [&](int order) {
        const bool goesOn = group.StartSubSpace == givenIn && group.CanUseSpecOrder(order);
        if (!group.HasSpecOrder(order) || goesOn) return;
        group.SetSpecOrder(order, false);
        notices.push_back(FormatLocal(GetLocalString("strWorkTakenBack"), {group.GetName(), NameWork(order)}));
    };
    std::ranges::for_each(Works::Buildings, check);
    std::ranges::for_each(Works::Lasting, check);
    check(SpecialOrder::DestroyRail);
    return notices;
}

void ExplainWhyItStays(const TGameElt& held) {
    const bool isOut = Screen.Mouse.HoveredRegion != NoUID || IsGroupTab(RenderInfos.HoveredName);
    if (held.EltType != EltType::Unit || !isOut) return;
    const TUnit* unit = GetUnitFromGME(held);
    const TGroup* group = unit ? unit->GetParentGroup() : nullptr;
    if (group && group == GetCommandedGroup() && group->Count() == 1) SendToCounter(*group);
}

void DropForce(const TGameElt& dropped, const TThing& target) {
    const auto* panel = dynamic_cast<const TFrontEndElt*>(&target);
    const auto* on = dynamic_cast<const TGameElt*>(&target);
    const bool isOverWindow = Screen.Mouse.HoveredRegion == NoUID && (!on || on->EltType == EltType::None);
    if (isOverWindow || (panel && panel->UID != MainMapUID)) return ShowNotice(strDropOnMapOnly);
    const bool isOnTab = IsOnTab(on);
    // On its own tab it was let go without an order.
    if (isOnTab && dropped.EltType != EltType::Unit && on->UID == dropped.UID && on->Parent == dropped.Parent) return;
    if (const TGroup* other = isOnTab && on->EltType == EltType::Group ? GetGroupFromGME(*on) : nullptr;
        other && other->IsTabOpen())
        return ShowNotice(GetLockedText(*other));
    const bool isUnit = dropped.EltType == EltType::Unit;
    TUnit* unit = isUnit ? GetUnitFromGME(dropped) : nullptr;
    TGroup* group = !isUnit ? GetGroupFromGME(dropped) : unit ? unit->GetParentGroup() : nullptr;
    if (!TakesOrders(group)) return;
    const TCommandBefore before(on, *group);
    unit ? DropUnits(*unit, on) : DropWholeForce(*group, dropped, on);
    before.TellLoss();
}

void SendSelGroup() {
    TGroup* group = GetCommandedGroup();
    if (!TakesOrders(group)) return;
    OrderForce(*group, PlaceUnderMouse({ino2DArmyDropOnClickX, ino2DArmyDropOnClickY}, GetDropShift(*group)), nullptr,
               GetRegionUnderMouse(*group));
}

void DetachSelected() {
    TGroup* source = GetCommandedGroup();
    const int count = CountOf(Screen.Selection.Units);
    if (!source || count == 0 || count >= source->Count()) return;
    const TPoint place =
        TGameSim::SnapToGrid(source->StartX + ino2DUnitDropShiftX, source->StartY + ino2DUnitDropShiftY);
    OrderSelected(*source, place, nullptr, GetRegionUnderMouse(*source));
}
