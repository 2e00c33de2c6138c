// Sending forces, or some of their units: who goes, what follows for the others, and what the player reads of it.
#include "commands/forces/USendingForces.h"

#include "commands/UAfterOrder.h"
#include "commands/UMapForces.h"
#include "commands/UNotice.h"
#include "commands/UPanelSlots.h"
#include "commands/USelection.h"
#include "commands/forces/UCorpsInStep.h"
#include "commands/forces/UGroupDrop.h"
#include "commands/forces/ULandings.h"
#include "commands/forces/UMarchRefusals.h"
#include "commands/forces/UMarchWarnings.h"
#include "commands/forces/USpecialOrders.h"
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

// --- Before and after

/// The units, as a group of their own. They are only updated when the order is taken.
TGroup* SplitOff(TGroup& source, const std::vector<TUnit*>& units) {
    const int region = source.StartSubSpace;
    TGroup* group = source.GetFaction()->CreateGroupFrom(region, region, source,
                                                         {source.StartX, source.StartY, source.StartX, source.StartY});
    if (!group) return nullptr;
    ShareStartOfTurn(*group, source);
    group->Path.clear();
    group->ClearInterceptTarget();
    for (TUnit* unit : units) group->AddUnit(*unit, UpdateLevel::None);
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
void Settle(const TGroupDrop& drop) {
    TFaction& faction = *drop.Group->GetFaction();
    TGroup* leading = !IsGone(*drop.Group) ? drop.Group : drop.Source ? drop.Source : drop.Target;
    for (TGroup* group : {drop.Group, drop.Source}) {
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
    Select(leading);
    UpdateAfterOrder();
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
        if (aim && aim->GetParentGroup() == &group && IsLeftBehind(*other, group))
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
    return warnings;
}

/// Both parts of a force that was divided.
void UpdateParts(const TGroupDrop& drop) {
    if (drop.FormsForce() && drop.Group->IsLand() && drop.Source->IsNaval()) drop.Group->RecallForceName();
    for (TGroup* part : {drop.Group, drop.Source}) part->Update(UpdateLevel::Full);
}

/// Of a general who has left for another force; a new one is told of otherwise.
std::string TellOfGeneralLost(const TGroupDrop& drop) {
    if (!drop.Source || drop.FormsForce() || IsGone(*drop.Source)) return "";
    return GetLostGeneralText(*drop.Source, IsGone(*drop.Group) ? *drop.Target : *drop.Group);
}

/// A part may no longer have the means for what both were to build.
Lines TakeBackWorksOfParts(const TGroupDrop& drop) {
    Lines told;
    for (TGroup* part : {drop.Group, drop.Source})
        if (!IsGone(*part)) told.push_back(TakeBackLostWorks(*part, drop.From));
    return told;
}

/// `corps` are those of the whole force. Gives what the player reads.
std::string GiveOrder(const TCorpsInStep& corps, TGroupDrop& drop) {
    TGroup& group = *drop.Group;
    const bool takesLeader = AnyWhere(group.Units, [](const TUnit& unit) { return unit.HasLeader(); });
    const bool wasMoving = group.IsMoving();
    DecideDrop(drop);
    if (!drop.Refusal.empty()) return drop.Refusal;
    CarryOutDrop(drop);
    Lines told{TellDrop(drop)}; // an update may give a force another name
    std::ranges::copy(drop.Source ? corps.StayUnlessLed() : corps.Follow(), std::back_inserter(told));
    if (drop.Source) UpdateParts(drop);
    if (drop.FormsForce()) told[0] = DescribeNewForce(group, *drop.Source);
    if (!group.Killed && (wasMoving || group.IsMoving())) group.ForgetMissedLanding();
    for (const int changed : {drop.From, drop.To}) GameSim->Regions->Update(changed);
    if (drop.Source) std::ranges::copy(TakeBackWorksOfParts(drop), std::back_inserter(told));
    Settle(drop);
    if (takesLeader) told.push_back(TellOfGeneralLost(drop));
    if (!IsGone(group)) std::ranges::copy(ListWarnings(group), std::back_inserter(told));
    return JoinSentences(told);
}

std::string OrderForce(TGroup& force, TPoint place, const TDropAim& aim) {
    TGroupDrop drop{.Group = &force, .Place = place, .Aim = aim};
    return GiveOrder(TCorpsInStep(force), drop);
}

std::string OrderUnits(TGroup& source, const std::vector<TUnit*>& units, TPoint place, const TDropAim& aim) {
    const TCorpsInStep corps(source);
    TGroupDrop drop{.Group = SplitOff(source, units), .Source = &source, .Place = place, .Aim = aim};
    if (!drop.Group) return "";
    std::string text = GiveOrder(corps, drop);
    if (!drop.Refusal.empty()) Reunite(*drop.Group, source);
    return text;
}

/// Off the map a force stays where it is.
TDropAim AimAtRegion(const TGroup& group) {
    return {Screen.Mouse.HoveredRegion == NoUID ? group.StartSubSpace : Screen.Mouse.HoveredRegion};
}

/// The mouse has chosen one force of several.
bool IsOnTab(const TGameElt* on) {
    return on && (Screen.Mouse.HoveredRegion == NoUID || IsGroupTab(RenderInfos.HoveredName));
}

TDropAim FindAim(const TGroup& group, const TGameElt* on) {
    TDropAim aim = AimAtRegion(group);
    if (!on) return aim;
    if (on->EltType == EltType::Group || on->EltType == EltType::GroupMM) {
        const TFaction* faction = GameSim->Factions->GetFactionByUID(on->Parent);
        aim.Force = faction ? faction->GetGroupByUID(on->UID) : nullptr;
        aim.IsTab = IsOnTab(on);
    } else if (on->EltType == EltType::Structure && RegionDefs.IsRegion(on->Parent)) {
        aim.Building = GameSim->Regions->GetItem(on->Parent).Structures.FindByUID(on->UID);
    }
    return aim;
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

std::string TellToDragCounter(const TGroup& group) {
    return FormatLocal(GetLocalString("strDragsWholeForce"), {group.GetName()});
}

/// Ships that are dropped on troops in their harbour take them aboard.
TGroup* FindTroopsToBoard(const TGroup& fleet, TGroup* troops) {
    const bool isThere = troops && fleet.IsInHarbor() && troops->GetFaction() == fleet.GetFaction() &&
                         troops->StartSubSpace == fleet.StartSubSpace;
    return isThere && !troops->IsTabOpen() && !troops->IsMoving() && !WouldStayTogether(fleet, *troops) ? troops
                                                                                                        : nullptr;
}

/// They are held by the card of one.
std::string DropUnits(const TUnit& held, const std::vector<TUnit*>& units, const TDropAim& aim) {
    TGroup& source = *held.GetParentGroup();
    if (CountOf(units) >= source.Count()) return TellToDragCounter(source);
    const auto isShip = [](const TUnit* chosen) {
        return chosen->GetKind() == ForceKind::Naval && !chosen->IsLeaderOnly();
    };
    // They would sail off with the name of the troops.
    if (const TGroup* troops = AllWhere(units, isShip) ? FindTroopsToBoard(source, aim.Force) : nullptr)
        return FormatLocal(GetLocalString("strShipsJoinNoTroops"), {troops->GetName()});
    const TSize picture = Display().ImageSize(held.GetGenericName()).value_or(TSize{});
    const TPoint place = TGameSim::SnapToGrid(RenderInfos.MapMouseX - picture.Width / 2 - 15 + ino2DUnitDropShiftX,
                                              RenderInfos.MapMouseY - picture.Height / 2 + 15 + ino2DUnitDropShiftY);
    return OrderUnits(source, units, place, aim);
}

std::string LandAllTroops(TGroup& fleet, const TLanding& landing, const TDropAim& shore) {
    if (!landing.Refusal.empty()) return landing.Refusal;
    if (landing.Water == NoUID) return DropUnits(*landing.Troops.front(), landing.Troops, shore);
    // Troops that were to land elsewhere don't sail there first.
    TGroupDrop voyage{
        .Group = &fleet, .Aim = {landing.Water}, .Replace = ReplacePath{fleet.GetLandingShore() != NoUID}};
    const std::string text = GiveOrder(TCorpsInStep(fleet), voyage);
    const bool sails = voyage.Refusal.empty() && fleet.EndSubSpace == landing.Water;
    return sails ? LandFromAfar(fleet, shore.Region, landing.Troops) : text;
}

/// Of its own nation, and not locked.
const TGroup* FindArmyToJoin(const TGroup& group, const TGroup* force) {
    return force && force->IsLand() && force->FactionUID == group.FactionUID && !force->IsTabOpen() ? force : nullptr;
}

std::string DropWholeForce(TGroup& group, TDropAim aim) {
    const TGroup* army = FindArmyToJoin(group, aim.Force);
    // Its counter may reach over the water, and so does the sign of a harbour.
    if (army) aim.Region = army->StartSubSpace;
    const int shore = aim.Building ? aim.Building->GetRegionUID() : aim.Region;
    if (const auto landing = DecideLanding(group, shore, army)) {
        aim.Region = shore;
        return LandAllTroops(group, *landing, aim);
    }
    if (TGroup* troops = FindTroopsToBoard(group, aim.Force))
        return group.IsTabOpen() ? GetLockedText(group)
                                 : OrderForce(*troops, {}, {group.StartSubSpace, &group, aim.IsTab});
    // A force in a town is dragged by its badge, and yet dropped like the others.
    const TPoint place = PlaceUnderMouse(GetCounterSize(group.GetKind()), GetDropShift(group));
    return OrderForce(group, place, aim);
}

/// A group, or that of a unit.
TGroup* GetForceOf(const TGameElt& elt) {
    if (elt.EltType != EltType::Unit) return GetGroupFromGME(elt);
    const TUnit* unit = GetUnitFromGME(elt);
    return unit ? unit->GetParentGroup() : nullptr;
}

/// Over a panel or a window, where no region is under the mouse; also over the cards there.
bool IsOffMap(const TThing& target, const TGameElt* on) {
    const auto* panel = dynamic_cast<const TFrontEndElt*>(&target);
    const bool isOverWindow =
        Screen.Mouse.HoveredRegion == NoUID && (!on || on->EltType == EltType::None || on->EltType == EltType::Unit);
    return isOverWindow || (panel && panel->UID != MainMapUID);
}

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

std::string TakeBackLostWorks(TGroup& group, int givenIn) {
    Lines notices;
    for (const int order : Works::All) {
        const bool goesOn = group.StartSubSpace == givenIn && group.CanUseSpecOrder(order);
        if (!group.HasSpecOrder(order) || goesOn) continue;
        group.SetSpecOrder(order, false);
        notices.push_back(FormatLocal(GetLocalString("strWorkTakenBack"), {group.GetName(), NameWork(order)}));
    }
    return JoinSentences(notices);
}

void ExplainWhyItStays(const TGameElt& held) {
    const bool isOut = Screen.Mouse.HoveredRegion != NoUID || IsGroupTab(RenderInfos.HoveredName);
    if (held.EltType != EltType::Unit || !isOut) return;
    const TGroup* group = GetForceOf(held);
    if (group && group == GetCommandedGroup() && group->Count() == 1) ShowNotice(TellToDragCounter(*group));
}

void DropForce(const TGameElt& dropped, const TThing& target) {
    const auto* on = dynamic_cast<const TGameElt*>(&target);
    if (IsOffMap(target, on)) return ShowNotice(strDropOnMapOnly);
    const bool isUnit = dropped.EltType == EltType::Unit;
    if (IsOnTab(on)) {
        // On its own tab it was let go without an order.
        if (!isUnit && on->UID == dropped.UID && on->Parent == dropped.Parent) return;
        const TGroup* other = on->EltType == EltType::Group ? GetGroupFromGME(*on) : nullptr;
        if (other && other->IsTabOpen()) return ShowNotice(GetLockedText(*other));
    }
    TGroup* group = GetForceOf(dropped);
    if (!TakesOrders(group)) return;
    const TDropAim aim = FindAim(*group, on);
    ShowNotice(isUnit ? DropUnits(*GetUnitFromGME(dropped), Screen.Selection.Units, aim) : DropWholeForce(*group, aim));
}

void SendSelGroup() {
    TGroup* group = GetCommandedGroup();
    if (!TakesOrders(group)) return;
    const TPoint place = PlaceUnderMouse({ino2DArmyDropOnClickX, ino2DArmyDropOnClickY}, GetDropShift(*group));
    ShowNotice(OrderForce(*group, place, AimAtRegion(*group)));
}

void DetachSelected() {
    TGroup* source = GetCommandedGroup();
    const std::vector<TUnit*>& units = Screen.Selection.Units;
    if (!source || units.empty() || CountOf(units) >= source->Count()) return;
    const TPoint place =
        TGameSim::SnapToGrid(source->StartX + ino2DUnitDropShiftX, source->StartY + ino2DUnitDropShiftY);
    ShowNotice(OrderUnits(*source, units, place, AimAtRegion(*source)));
}
