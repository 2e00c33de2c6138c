// How a force takes the order of a drop: it marches, boards, lands, pursues or joins others, or enters a town.
#include "commands/UGroupDrop.h"

#include "commands/UCarriers.h"
#include "commands/UClickSounds.h"
#include "commands/UForceTexts.h"
#include "commands/ULandings.h"
#include "commands/UMapClicks.h"
#include "commands/UMapForces.h"
#include "commands/UMarchRefusals.h"
#include "commands/UMarchWarnings.h"
#include "commands/UNotice.h"
#include "commands/UScreen.h"
#include "commands/USpecialOrders.h"
#include "drawing/UMediaLibrarian.h"
#include "drawing/UThing.h"
#include "forces/UDelays.h"
#include "forces/UWorks.h"
#include "forces/groups/UPassengers.h"
#include "forces/marching/UArrival.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/texts/UScreenTexts.h"

namespace {

/// False, for whoever refuses with it.
bool Refuse(std::string_view reason) {
    ShowNotice(reason);
    return false;
}

void PlayMoveSound(const TGroup& group, int region) {
    if (!group.IsNaval()) return Display().PlaySoundIndex(group.GetMoveSound());
    if (!Media) return;
    const bool steam = group.HasSteamShips(), atSea = !RegionDefs.IsSpecialTerrain(region);
    Display().PlaySoundIndex(RegionDefs.IsLandRegion(region) ? Media->HarborSound(steam)
                                                             : Media->SeaSound(steam, atSea));
}

/// To follow another sentence, or none. Empty when nothing is given up.
std::string TellGivenUp(const Lines& works, const std::string& before) {
    if (works.empty()) return "";
    return Concat(before.empty() ? "" : " ", FormatLocal(GetLocalString("strWorksGivenUp"), {Join(works, ", ")}));
}

/// Of two forces that become one, only the second keeps its works, its trenches, and the place where it is to gather.
/// The works of a part that was split off before are left to the others.
Lines ListGivenUp(const TGroup& joining, const TGroup& force, bool isPart) {
    Lines works;
    const auto list = [&](int order) {
        if (!isPart && joining.HasSpecOrder(order) && !force.HasSpecOrder(order)) works.push_back(NameWork(order));
    };
    std::ranges::for_each(Works::Buildings, list);
    std::ranges::for_each(Works::Lasting, list);
    list(SpecialOrder::DestroyRail);
    if (!isPart && LeadsInStep(joining) && !LeadsInStep(force))
        works.push_back(GetLocalString(Concat("strOrderName", SpecialOrder::SynchMove)));
    if (joining.IsLand() && !force.IsSheltered() && joining.Entrenchment > force.Entrenchment)
        works.push_back(GetLocalString("strTrenchesAsWork"));
    if (const int place = joining.DelayedMoveTarget; place > 0 && place != force.DelayedMoveTarget)
        works.push_back(FormatLocal(GetLocalString("strGatheringAsWork"), {RegionDefs.Get(place)->Name}));
    return works;
}

/// The armies whose headquarters no longer lead those who are with the force now, such as troops aboard a fleet.
Lines ListArmiesLeft(const std::set<const TGroup*>& armies, const TGroup& force) {
    Lines left;
    for (const TGroup* army : armies)
        if (army && army != &force && army != force.GetGHQGroup() && !army->IsEmpty())
            left.push_back(FormatLocal(GetLocalString("strPlaceInArmyAsWork"), {army->GetName()}));
    return left;
}

/// Of a fleet and troops of its own nation that meet in a harbour. Empty for one that lands troops, which is told of
/// whatever brings it there.
std::string TellMeetingInPort(const TGroup& group, const TGroup& other) {
    if (group.IsNaval() && !ListPassengers(group).empty()) return "";
    return FormatLocal(GetLocalString(group.IsNaval() ? "strWillMeetTroops" : "strWillMeetFleet"),
                       {group.GetName(), other.GetStartRegionName(), other.GetName()});
}

/// Of two forces that stay apart because one of them can never leave.
std::string TellWhoWouldStay(const TGroup& group, const TGroup& other) {
    const bool isFree = group.MayEverMarch();
    const TGroup &held = isFree ? other : group, &free = isFree ? group : other;
    return FormatLocal(GetLocalString("strStaysApart"), {held.GetName(), free.GetName()});
}

} // namespace

bool IsOnTab(const TGameElt* on) {
    return on && (Screen.Mouse.HoveredRegion == NoUID || IsGroupTab(RenderInfos.HoveredName));
}

// --- What lies under it

/// The counter of a force that stands before an enemy's town can be laid upon it, which orders nothing.
void TGroupDrop::TellHowToStorm(int region) {
    const TFaction* owner = GameSim->Regions->GetStructureOwner(region);
    if (!Group->IsLand() || region != From || !owner || !Group->GetFaction()->IsAtWarWith(owner)) return;
    Notice = FormatLocal(GetLocalString("strStormsTown"), {Group->GetName()});
}

/// A locked force takes nobody in.
void TGroupDrop::AimAt(TGroup& group) {
    if (!group.IsTabOpen())
        Target = &group;
    else if (group.FactionUID == Group->FactionUID)
        Notice = GetLockedText(group);
}

std::string TGroupDrop::TellWhereItIs() const {
    return FormatLocal(GetLocalString("strIsInsideAlready"), {Group->GetName()});
}

void TGroupDrop::ChooseInStructure(const TGameElt& on) {
    const TRegionCmns& regions = *GameSim->Regions;
    const TFaction& faction = *Group->GetFaction();
    if (!RegionDefs.IsRegion(on.Parent) || !regions.GetMainStructure(on.Parent)) return;
    if (!regions.HasPassageRight(faction, on.Parent)) return TellHowToStorm(on.Parent);
    To = on.Parent;
    const TStructure* harbor = regions.GetHarborStructure(To);
    if (!harbor || harbor->UID != on.UID) {
        Enters = Group->IsLand() && (To == From || Group->FindsShelterIn(To));
        if (Group->IsNaval() && To == From) Notice = TellWhereItIs();
        return;
    }
    OnAnchor = true;
    if (Group->IsNaval() && To != From) return; // it enters the harbour, and stays by itself
    if (TGroup* fleet = FindFleetToJoin(*Group, To)) return AimAt(*fleet);
    if (To == From)
        Notice = Group->IsNaval() ? TellWhereItIs()
                                  : FormatLocal(GetLocalString("strNobodyInHarbour"), {RegionDefs.Get(To)->Name});
}

void TGroupDrop::FindTarget(const TGameElt& on) {
    if (on.EltType == EltType::Structure) return ChooseInStructure(on);
    if (on.EltType != EltType::Group && on.EltType != EltType::GroupMM) return;
    const TFaction* faction = GameSim->Factions->GetFactionByUID(on.Parent);
    TGroup* group = faction ? faction->GetGroupByUID(on.UID) : nullptr;
    if (!group || group == Group) return;
    if (!IsOnTab(&on)) group = &ChooseFleet(*Group, *group);
    AimAt(*group);
    if (Target) To = group->StartSubSpace;
}

// --- What may stand in its way

/// A force and a fleet can have only one partner at a time.
bool TGroupDrop::CheckLinks() const {
    const int partner = Group->LinkedGroupUID;
    if (!Target) return !Source || Source->LinkedGroupUID == NoUID || Refuse(strOnlyOneNavGrpOp);
    if (partner != NoUID && partner != Target->UID) return Refuse(strOnlyOneLandGrpOp);
    if (Target->IsNaval() && Group->HasSpecOrder(SpecialOrder::RiverTransport))
        return Refuse(GetLocalString("strGUI_BoardsNoFleet"));
    const bool isOther = Target->LinkedGroupUID != NoUID && Target->LinkedGroupUID != Group->UID &&
                         !(Source && Target->LinkedGroupUID == Source->UID);
    if (isOther && (To != From || (Source && Target->IsNaval()))) return Refuse(strOnlyOneNavGrpOp);
    const bool isBound = Source && Source->LinkedGroupUID != NoUID && Source->LinkedGroupUID != Target->UID;
    return !isBound || Refuse(strOnlyOneNavGrpOp);
}

/// A drop on a group that boards or lands first ends that.
bool TGroupDrop::EndShipping() {
    if (Group->IsToBeUnloaded() && To == From) {
        Target = Group->GetLinkingGroup();
        Group->ClearBothLinking(MergeLinked::Yes);
        Notice = strAbortingDisembark;
        return true;
    }
    if (!Group->IsBeingLoaded() || To == From) return false;
    Group->CancelMove();
    Notice = strLoadingGrpNewOp;
    return true;
}

bool TGroupDrop::CheckRoom() const {
    // Nobody is left to drown.
    if (Source && !Source->IsNaval() && !CanEnter(*Source, From)) return Refuse(strExcludingTransport);
    if (!Target || Target->GetFaction() != Group->GetFaction()) return true;
    // With ships it could not go on.
    if (Group->IsNaval() && Target->IsLand() && Target->IsMoving())
        return Refuse(FormatLocal(GetLocalString("strMarchesInland"), {Target->GetName()}));
    const bool isStranded = Target->GetLocalTransportLoad() > 0 && Target->GetTransportCapacity() == 0;
    const bool isOverloaded =
        Group->GetFaction()->GetKind() == FactionKind::Major && Target->GetFreeTransportCapacity() < 0;
    if (isStranded || isOverloaded) return Refuse(strExcludingTransport);
    const bool fits = (!Group->IsLand() || !Target->IsInHarbor() || HasRoomOffshore(*Target, *Group)) &&
                      (!Target->IsLand() || !Group->IsInHarbor() || To != From || HasRoomOffshore(*Group, *Target));
    return fits || Refuse(strNotEnoughTransport);
}

/// Of the region that it can't enter.
std::string TGroupDrop::TellWhyItStaysOut() const {
    const bool isAboard = !RegionDefs.IsLandRegion(From) || (Source && Source->IsNaval());
    return isAboard && Group->IsLand() && !RegionDefs.IsLandRegion(To) ? strExcludingTransport : GetBarText(*Group, To);
}

/// Adds the legs to those that it has. With Shift they may lead back home. An empty refusal says why there is no way.
bool TGroupDrop::CheckWay(const std::string& refusal) const {
    return Group->PathExists(To, ReplacePath::No, FullSearch{!RenderInfos.Ctrl}, ForceAction{RenderInfos.Shift}) ||
           Refuse(refusal.empty() ? GetNoWayText(*Group, To) : refusal);
}

// --- The orders

/// Out of a besieged place it fights its way, when its commander is ready to attack.
void TGroupDrop::LeaveShelter() const {
    if (!Group->IsSheltered()) return;
    const auto& start = (Source ? Source : Group)->Turn;
    Group->SetInStructure(false);
    if (WasBesieged && GetAttackRefusal(*Group).empty()) Group->SetPosture(Posture::Offensive);
    Group->SetEntrenchment(start.InStructureAtStart || IsRedeployed(*Group) ? 0 : start.EntrenchmentAtStart);
}

/// It would fire, and be fired at, before it sails home.
void TGroupDrop::EndShelling() {
    if (!Group->HasSpecOrder(SpecialOrder::Bombard)) return;
    Group->SetSpecOrder(SpecialOrder::Bombard, false);
    Notice += TellGivenUp({GetLocalString("strShellingAsWork")}, Notice);
}

void TGroupDrop::SetOut() {
    Group->EndGameSpace = MainMapUID;
    Group->SetDestination(To);
    const bool entersPort = Group->IsNaval() && RegionDefs.IsLandRegion(To);
    if (entersPort) EndShelling();
    if (entersPort || OnAnchor) {
        Group->ResetEndPosition();
    } else {
        Group->SetEndX(Place.X);
        Group->SetEndY(Place.Y);
    }
    // It digs on if the march is taken back, and ends that only when it leaves.
    Group->SetSpecOrder(SpecialOrder::Ambush, false);
    PlayMoveSound(*Group, To);
}

bool TGroupDrop::Go() {
    if (!CanEnter(*Group, To)) return Refuse(TellWhyItStaysOut());
    const bool hadMarch = Group->IsMoving();
    const TGroup* carrier = Source ? Source : Group->GetLinkingGroup();
    if (Group->IsLand() && carrier && carrier->IsNaval() && carrier->IsMoving()) return Refuse(strNoLandMoveAfterFleet);
    const bool lands = Source && !CanEnter(*Group, From);
    LeaveShelter();
    if (!CheckWay()) return false;
    Group->ClearInterceptTarget();
    if (lands) Group->MakeLinking(*Source);
    SetOut();
    // Whoever was told to enter a town before he set out does so wherever that march ends.
    if (Enters || hadMarch) Group->SetSpecOrder(SpecialOrder::EnterStructure, Enters);
    return true;
}

/// It stays in its region, and its counter lies where it was dropped.
bool TGroupDrop::Put() {
    if (Source && !CanEnter(*Group, From)) return Refuse(GetBarText(*Group, From));
    if (Group->IsMoving() && Group->CancelMove()) return true;
    Group->ClearInterceptTarget(); // it may have waited for others
    if (Enters) {
        if (Group->IsSheltered()) Notice = TellWhereItIs();
        if (Group->Posture == Posture::Offensive) Group->SetPosture(Posture::Defensive);
        Group->SetInStructure(true);
        Group->SetEntrenchment(GetTrenchesInside(*Group));
        Group->SetOrderList({SpecialOrder::Delayed});
    } else {
        LeaveShelter();
    }
    if (!Group->IsInHarbor()) {
        Group->StartX = Group->EndX = Place.X;
        Group->StartY = Group->EndY = Place.Y;
    }
    PlayTick();
    return true;
}

/// Enemies in one region fight by their postures.
bool TGroupDrop::RefuseToJoinForeigners() const {
    const char* text =
        Group->GetFaction()->IsAtWarWith(Target->GetFaction()) ? "strAttacksHere" : "strJoinsNoForeigners";
    return Refuse(FormatLocal(GetLocalString(text), {Group->GetName(), GetKnownName(*Target)}));
}

bool TGroupDrop::Join() {
    if (Target->GetFaction() != Group->GetFaction()) return RefuseToJoinForeigners();
    if (!CanEnter(*Group, To, WithPartner::Yes) && !Target->CanTransportInto(To, nullptr, Group))
        return Refuse(TellLackOfShips(*Target, *Group));
    if (const std::string overload = GetOverloadText(*Target, *Group); !overload.empty()) return Refuse(overload);
    const bool boards = Group->IsLand() && Target->IsInHarbor() && !ListPassengers(*Group).empty();
    // Recruits and a town's militia hold the others in place.
    const std::string fixed = GetFixedText(*Group), held = GetFixedText(*Target);
    if (boards && !fixed.empty()) return Refuse(fixed);
    if (Group->WouldTieDown(*Target)) return Refuse(TellWhoWouldStay(*Group, *Target));
    PlayMoveSound(*Group, To);
    std::string name = Group->GetName(), joined = Target->GetName();
    const int daysBefore = GetDaysLeft(*Target);
    Lines givenUp = ListGivenUp(*Group, *Target, Source != nullptr);
    const int gathersIn = Target->DelayedMoveTarget == Group->DelayedMoveTarget ? NoUID : Target->DelayedMoveTarget;
    const std::set<const TGroup*> armies{Group->GetGHQGroup(), Target->GetGHQGroup()};
    if (IsRedeployed(*Target)) ShareStartOfTurn(*Target, *Group); // who may have been here before
    if (!Target->AddGroup(*Group, FreeEmpty::No))
        LogMsg({"TGameSim.UnifiedDrop", "Unable to complete the merge order", Group->UID, Group->GetName(), ">",
                Target->UID, Target->GetName()},
               Error);
    Target->Update(UpdateLevel::Full);
    const std::string newName = Target->GetName();
    if (!boards && newName == name) std::swap(name, joined); // the larger has given its name
    Notice =
        FormatLocal(boards ? strHasBoardedFleet : strGroupsMergedNoDay, {name, joined, Target->GetStartRegionName()});
    // Whoever has not marched with it yet has the whole way to the next region before him.
    const int days = daysBefore > 0 ? GetDaysLeft(*Target) : 0;
    if (days > daysBefore && days < Impassable)
        Notice = FormatLocal(GetLocalString("strJoinedMarch"), {name, joined, days, daysBefore});
    if (!boards && newName != joined) Notice += Concat(" ", FormatLocal(GetLocalString("strNowCalled"), {newName}));
    std::ranges::copy(ListArmiesLeft(armies, *Target), std::back_inserter(givenUp));
    Notice += TellGivenUp(givenUp, Notice);
    if (fixed.empty() != held.empty()) Notice += Concat(" ", fixed, held);
    if (gathersIn > 0)
        Notice += Concat(" ", FormatLocal(GetLocalString("strAllGoOnTo"), {RegionDefs.Get(gathersIn)->Name}));
    return true;
}

/// The fleet waits offshore until it has come.
bool TGroupDrop::Board() {
    if (!Target->IsNaval() || Target->GetFaction() != Group->GetFaction()) return Refuse(GetBarText(*Group, To));
    if (!Target->CanTransportInto(To, nullptr, Group)) return Refuse(TellLackOfShips(*Target, *Group));
    const bool wasLinked = Group->LinkedGroupUID != NoUID;
    const std::string noWay = GetNoWayText(*Group, To);
    LeaveShelter();
    Group->MakeLinking(*Target);
    Group->SetDestination(To);
    const auto canEmbark = [&] {
        const TIntList& path = Group->Path;
        return path.Count() <= 2 || CanEnter(*Group, path[path.Count() - 2]) || Refuse(noWay);
    };
    if (!CheckWay(noWay) || !canEmbark()) {
        if (!wasLinked) Group->ClearBothLinking(MergeLinked::No);
        return false;
    }
    Group->ClearInterceptTarget();
    Notice = FormatLocal(strWillBoardFleet, {Group->GetName(), Target->GetName()});
    Notice += TellGivenUp(ListArmiesLeft({Group->GetGHQGroup()}, *Target), Notice);
    Place = {Target->StartX, Target->StartY};
    SetOut();
    return true;
}

void TGroupDrop::Follow() const {
    const TUnit* quarry = Target->PickRandomUnit();
    Group->InterceptFactionUID = quarry ? Target->FactionUID : NoUID;
    Group->InterceptUnitUID = quarry ? quarry->UID : NoUID;
}

/// It meets a friend on his way, and may only have to wait for him.
bool TGroupDrop::Meet() {
    To = FindMeetingPlace(*Group, *Target);
    const bool waits = To == From;
    const std::string held = GetFixedText(*Group);
    if (waits && !held.empty() && To != Target->EndSubSpace) return Refuse(held); // the march goes on without it
    if (waits) {
        if (Group->IsMoving()) Group->CancelMove();
    } else {
        LeaveShelter();
        const bool isMissed = Group->IsLand() && Target->IsNaval() && !RegionDefs.IsLandRegion(To);
        const std::string missed =
            FormatLocal(GetLocalString("strSailsWithoutUs"), {Target->GetName(), Group->GetName()});
        if (!CheckWay(isMissed ? missed : "")) return false;
    }
    Follow();
    const char* joins = To == Target->EndSubSpace ? "strWillJoinAtGoal" : "strWillJoinMarch";
    Notice = FormatLocal(GetLocalString(waits ? "strWaitsForMarch" : joins),
                         {Group->GetName(), Target->GetName(), RegionDefs.Get(To)->Name});
    // In a harbour nobody boards a fleet that stays there.
    if (Group->IsLand() && Target->IsNaval() && To == Target->EndSubSpace && RegionDefs.IsLandRegion(To))
        Notice += Concat(" ", GetLocalString("strBoardsIfItSailsOn"));
    if (!held.empty()) Notice += Concat(" ", held);
    if (waits) {
        PlayTick();
    } else {
        SetOut();
        if (To != Target->StartSubSpace) Group->ResetEndPosition();
    }
    return true;
}

/// Whoever joins a force that is besieged or held in place shares its lot.
std::string TGroupDrop::TellWhomItJoins() const {
    std::string text = FormatLocal(GetLocalString("strWillJoinForce"), {Group->GetName(), Target->GetName()});
    if (const std::string held = GetFixedText(*Target); !held.empty()) text += Concat(" ", held);
    return Group->IsLand() && Target->IsBesieged() ? Concat(text, " ", TellSiege(To)) : text;
}

bool TGroupDrop::Pursue() {
    if (Target->FactionUID == Group->FactionUID && Target->IsMoving()) return Meet();
    LeaveShelter();
    if (!CheckWay()) return false;
    const bool isFriend = Target->FactionUID == Group->FactionUID, isTied = isFriend && Group->WouldTieDown(*Target),
               isParted = isFriend && !WouldStayTogether(*Group, *Target),
               canFight = Group->CanChase() && Group->IsNaval() == Target->IsNaval() &&
                          Group->GetFaction()->IsAtWarWith(Target->GetFaction());
    if (isTied || (isParted && Group->IsNaval()))
        Group->ClearInterceptTarget(); // it stays free, or could not follow them inland
    else
        Follow();
    if (isParted)
        Notice = TellMeetingInPort(*Group, *Target);
    else if (isTied)
        Notice = TellWhoWouldStay(*Group, *Target);
    else if (isFriend)
        Notice = TellWhomItJoins();
    else if (canFight && Group->Posture == Posture::Offensive)
        Notice = FormatLocal(StrIntercept, {GetKnownName(*Target), Group->GetName()});
    else {
        const bool shadows = canFight && GetForcedAttackOnWayText(*Group).empty();
        Notice = FormatLocal(GetLocalString(shadows ? "strWillShadowForce" : "strWillFollowForce"),
                             {Group->GetName(), GetKnownName(*Target)});
    }
    SetOut();
    return true;
}

bool TGroupDrop::Give(const TGameElt* on, int region) {
    To = region;
    if (on) FindTarget(*on);
    const bool staysInside = To == From && (Target || Enters || !Group->IsSheltered());
    if (Group->HasFixedUnit() && !staysInside) return Refuse(strFixedGroupNoMove);
    if (To != From && IsSpentOnWorks(*Group))
        return Refuse(FormatLocal(GetLocalString("strSpentOnWorks"), {Group->GetName()}));
    if (!CheckLinks()) return false;
    if (EndShipping()) return true;
    if (!CheckRoom()) return false;
    if (Target) return To == From ? Join() : CanEnter(*Group, To, WithPartner::Yes) ? Pursue() : Board();
    return To == From && !(RenderInfos.Shift && Group->IsMoving()) ? Put() : Go();
}
