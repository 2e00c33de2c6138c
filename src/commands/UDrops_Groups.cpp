// Dropping a force, or some of its units, on the map: it marches, boards, lands, pursues or joins others, or enters a
// town.
#include "commands/UDrops.h"

#include "commands/UBars.h"
#include "commands/UClickSounds.h"
#include "commands/UCompanions.h"
#include "commands/UCorpsInStep.h"
#include "commands/UForceTexts.h"
#include "commands/ULandings.h"
#include "commands/UMapClicks.h"
#include "commands/UMapForces.h"
#include "commands/UMarchWarnings.h"
#include "commands/UNotice.h"
#include "commands/UOrdersBefore.h"
#include "commands/USelection.h"
#include "commands/USpecialOrders.h"
#include "commands/UWayBySea.h"
#include "drawing/UMediaLibrarian.h"
#include "factions/diplomacy/UDiploObject.h"
#include "factions/diplomacy/UDiplomacyDef.h"
#include "forces/UDelays.h"
#include "forces/UWorks.h"
#include "forces/groups/UPassengers.h"
#include "forces/marching/UArrival.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/texts/UScreenTexts.h"
#include "game/UCounterSize.h"
#include "rules/UStrucDef.h"
#include "settings/UInterfaceSettings.h"
#include "world/weather/UWeather.h"

namespace {

/// False, for whoever refuses with it.
bool Refuse(std::string_view reason) {
    ShowNotice(reason);
    return false;
}

/// To what the player reads of the order that he has just given, if anything.
void AddToNotice(const std::string& text) {
    ShowNotice(Screen.Status.Text.empty() ? text : Concat(Screen.Status.Text, " ", text));
}

std::string GetLockedText(const TGroup& group) {
    return FormatLocal(GetLocalString("strForceIsLocked"), {group.GetName()});
}

/// For a fleet that finds no way. Empty unless ice closes where it would set out or arrive, or all sea beside that.
std::string GetIceText(int from, int to) {
    const auto isIced = [](int water) { return GameSim->Weather->IsIcedUp(water); };
    for (const int end : {from, to}) {
        std::vector<int> waters{end};
        if (RegionDefs.GetAdjWaterRegionsList(end, Ships::OceanGoing).empty())
            for (const TRegionLink& link : RegionDefs.Get(end)->Links) waters.push_back(link.UID);
        const auto iced = std::ranges::find_if(waters, isIced);
        if (iced != waters.end()) return FormatLocal(GetLocalString("strIceBarsTheWay"), {RegionDefs.Get(*iced)->Name});
    }
    return "";
}

/// Troops in training find no way anywhere, and those aboard only from the water beside the shore.
std::string GetNoWayText(const TGroup& group, int region, const TGroup* carrier) {
    if (const std::string reason = GetFixedText(group); !reason.empty()) return reason;
    if (group.IsNaval()) {
        const std::string ice = GetIceText(group.StartSubSpace, region);
        return ice.empty() ? strNoPathFoundFleet : ice;
    }
    if (!group.IsLand()) return strNoPathFoundGeneric;
    if (RegionDefs.IsLandRegion(group.StartSubSpace)) {
        const std::string closed = GetClosedWayText(group, region);
        return closed.empty() ? Concat(strNoPathFoundArmy, " ", TellWayBySea(group)) : closed;
    }
    if (!carrier || !RegionDefs.IsLandRegion(region)) return strNoPathFoundGeneric;
    if (RegionDefs.GetAdjWaterRegionsList(region).empty()) return GetLocalString("strLandsOnCoastFirst");
    const int water = FindLandingWater(*carrier, region);
    return water == NoUID ? strNoPathFoundGeneric
                          : FormatLocal(GetLocalString("strLandsFromBeside"), {RegionDefs.Get(water)->Name});
}

void PlayMoveSound(const TGroup& group, int region) {
    if (!group.IsNaval()) return Display().PlaySoundIndex(group.GetMoveSound());
    if (!Media) return;
    const bool steam = group.HasSteamShips(), atSea = !RegionDefs.IsSpecialTerrain(region);
    Display().PlaySoundIndex(RegionDefs.IsLandRegion(region) ? Media->HarborSound(steam)
                                                             : Media->SeaSound(steam, atSea));
}

/// How much they weigh stands there, unless something else than their number keeps them off the ships.
std::string TellLackOfShips(const TGroup& fleet, int load) {
    const int room = fleet.GetFreeTransportCapacity();
    return load > room ? WithWeightAndRoom(strNotEnoughTransport, load, room) : strNotEnoughTransport;
}

std::string TellLackOfShips(const TGroup& fleet, const TGroup& troops) {
    return TellLackOfShips(fleet, troops.GetTransportLoad(RegionDefs.Get(fleet.StartSubSpace)->GetTerrainType()));
}

/// Why the force could no longer travel as ordered if the others came with it. Empty when it can.
std::string GetOverloadText(const TGroup& force, const TGroup& others) {
    const TFaction& faction = *force.GetFaction();
    const struct {
        int Order, Weight, Room;
        const std::string& Refusal;
    } journeys[] = {
        {SpecialOrder::RailMove, others.GetShippingWeight(), faction.GetFreeRail(RawCapacity::Yes), strSpecRailMoveNo},
        {SpecialOrder::RiverTransport, others.GetWeight(), faction.GetFreeTransport(RawCapacity::Yes),
         strSpecRiverMoveNo}};
    for (const auto& [order, weight, room, refusal] : journeys)
        if (force.HasSpecOrder(order) && !others.HasSpecOrder(order) && weight > room)
            return WithWeightAndRoom(refusal, weight, room);
    if (!force.IsBeingLoaded()) return {};
    const TGroup& fleet = *force.GetLinkingGroup();
    const int terrain = RegionDefs.Get(fleet.StartSubSpace)->GetTerrainType();
    const int load = force.GetTransportLoad(terrain) + others.GetTransportLoad(terrain);
    return load > fleet.GetFreeTransportCapacity() ? TellLackOfShips(fleet, load) : std::string();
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

/// The mouse has chosen one force of several.
bool IsOnTab(const TGameElt* on) {
    return on && (Screen.Mouse.HoveredRegion == NoUID || IsGroupTab(RenderInfos.HoveredName));
}

/// Of a fleet and troops of its own nation that meet in a harbour. Empty for one that lands troops, which is told of
/// whatever brings it there.
std::string TellMeetingInPort(const TGroup& group, const TGroup& other) {
    if (group.IsNaval() && !ListPassengers(group).empty()) return "";
    return FormatLocal(GetLocalString(group.IsNaval() ? "strWillMeetTroops" : "strWillMeetFleet"),
                       {group.GetName(), other.GetStartRegionName(), other.GetName()});
}

/// One order that a drop gives.
class TGroupDrop {
public:
    /// `source` is the force from which the group has just been split off. `place` is that of its counter.
    TGroupDrop(TGroup& group, TGroup* source, TPoint place)
        : Group(&group), Source(source), Place(place), From(group.StartSubSpace), To(From),
          WasBesieged(group.IsBesieged()) {}

    /// False when the order is refused; the player has been told why.
    bool Give(const TGameElt* on, int region);

    /// What the player has before him afterwards.
    TGroup* GetLeading() const { return !Group->Killed && !Group->IsEmpty() ? Group : Source ? Source : Target; }
    /// The force that it was dropped on, if any.
    const TGroup* GetTarget() const { return Target; }
    int GetDestination() const { return To; }
    bool FormsForce() const { return Source && !Target; }
    /// What the player reads of an order that was taken; most are seen on the map.
    const std::string& GetNotice() const { return Notice; }

private:
    void FindTarget(const TGameElt& on);
    void AimAt(TGroup& group);
    void TellHowToStorm(int region);
    std::string TellWhereItIs() const { return FormatLocal(GetLocalString("strIsInsideAlready"), {Group->GetName()}); }
    void ChooseInStructure(const TGameElt& on);

    bool CheckLinks() const;
    bool CheckRoom() const;
    std::string GetNoWayText() const { return ::GetNoWayText(*Group, To, Source ? Source : Group->GetLinkingGroup()); }
    std::string TellWhyItStaysOut() const;
    bool CheckWay(const std::string& refusal = {}) const;
    bool EndShipping();

    void ChooseSideOfWalls(bool hadMarch);
    bool Go();
    bool Put();
    bool RefuseToJoinForeigners() const;
    bool Join();
    bool Board();
    void Follow() const;
    bool Meet();
    std::string TellWhomItJoins() const;
    bool Pursue();
    void LeaveShelter() const;
    void EndShelling();
    void SetOut();

    TGroup *Group, *Source;
    TPoint Place;
    int From, To;
    bool WasBesieged;
    TGroup* Target = nullptr;
    bool Enters = false;   ///< the town on which it was dropped
    bool OnAnchor = false; ///< of a harbour: a counter that stays there would hide it
    std::string Notice;
};

// --- What lies under it

/// The counter of a force that stands before an enemy's town can be laid upon it, which orders nothing.
void TGroupDrop::TellHowToStorm(int region) {
    const TFaction* owner = GameSim->Regions->GetStructureOwner(region);
    if (!Group->IsLand() || region != From || !owner || !Group->GetFaction()->IsAtWarWith(owner)) return;
    const bool storms = Group->HasSpecOrder(SpecialOrder::Assault);
    Notice = FormatLocal(GetLocalString(storms ? "strStormsAlready" : "strStormsIfTold"), {Group->GetName()});
}

/// A locked force takes nobody in.
void TGroupDrop::AimAt(TGroup& group) {
    if (!group.IsTabOpen())
        Target = &group;
    else if (group.FactionUID == Group->FactionUID)
        Notice = GetLockedText(group);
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
        Notice = Group->IsNaval()
                     ? TellWhereItIs()
                     : Concat(FormatLocal(GetLocalString("strNobodyInHarbour"), {RegionDefs.Get(To)->Name}), " ",
                              TellWayBySea(*Group));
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
    if (!Group->IsLand() || RegionDefs.IsLandRegion(To)) return GetBarText(*Group, To);
    const bool isAboard = !RegionDefs.IsLandRegion(From) || (Source && Source->IsNaval());
    return isAboard ? strExcludingTransport : TellWayBySea(*Group);
}

/// Adds the legs to those that it has. With Shift they may lead back home. An empty refusal says why there is no way.
bool TGroupDrop::CheckWay(const std::string& refusal) const {
    return Group->PathExists(To, ReplacePath::No, FullSearch{!RenderInfos.Ctrl}, ForceAction{RenderInfos.Shift}) ||
           Refuse(refusal.empty() ? GetNoWayText() : refusal);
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

/// Whoever was told to enter a town before he set out does so wherever that march ends.
void TGroupDrop::ChooseSideOfWalls(bool hadMarch) {
    const bool wouldEnter = Group->HasSpecOrder(SpecialOrder::EnterStructure);
    if (Enters || hadMarch) Group->SetSpecOrder(SpecialOrder::EnterStructure, Enters);
    if (wouldEnter && hadMarch && !Enters && Group->FindsShelterIn(To))
        Notice = FormatLocal(GetLocalString("strWillStayOutside"), {Group->GetName(), NameOfTown(To)});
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
    ChooseSideOfWalls(hadMarch);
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
    const char* text = !Group->GetFaction()->IsAtWarWith(Target->GetFaction()) ? "strJoinsNoForeigners"
                       : Group->Posture == Posture::Offensive                  ? "strAttacksHereAlready"
                                                                               : "strAttacksHereIfTold";
    return Refuse(FormatLocal(GetLocalString(text), {Group->GetName(), GetKnownName(*Target)}));
}

/// Of two forces that stay apart because one of them can never leave.
std::string TellWhoWouldStay(const TGroup& group, const TGroup& other) {
    const bool isFree = group.MayEverMarch();
    const TGroup &held = isFree ? other : group, &free = isFree ? group : other;
    return FormatLocal(GetLocalString("strStaysApart"), {held.GetName(), free.GetName()});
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
    const std::string noWay = GetNoWayText();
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
    if (!Target->IsMoving()) Notice += Concat(" ", GetLocalString("strFleetWaitsForThem"));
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
        Notice += Concat(" ", GetLocalString("strSailOnOrLand"));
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
    if (text.empty()) text = FormatLocal(strNewGroupCreated, {group.GetName()});
    if (source.IsSheltered() && !group.IsSheltered() && !group.IsMoving())
        text += " " + FormatLocal(GetLocalString("strStandsOutside"), {group.GetName()});
    return group.IsLand() && source.IsNaval()
               ? WithPostureAshore(text, source, {group.Units.begin(), group.Units.end()}, group.EndSubSpace)
               : text;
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

/// Empty for a force that will stand in the field.
std::string TellGarrison(const TGroup& group) {
    const int region = group.EndSubSpace;
    const bool enters = group.IsLand() && group.IsMoving() && !group.IsBeingLoaded() &&
                        group.HasSpecOrder(SpecialOrder::EnterStructure) && group.FindsShelterIn(region);
    return enters ? FormatLocal(GetLocalString("strWillGoInside"), {group.GetName(), NameOfTown(region)}) : "";
}

/// Of the way before it, and of those whom it leaves.
Lines ListWarnings(TGroup& group) {
    Lines warnings{TellGarrison(group)};
    std::ranges::copy(ListWarningsOfMarch(group), std::back_inserter(warnings));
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

/// Whoever sends several away one by one, by their tabs, reads how those whom this one has left can go together.
void TellOfCompanions(const TGroup& force, const std::vector<TGroup*>& companions, bool areInside) {
    constexpr int fewest = 2;
    const bool hasLeft = force.Killed || force.IsEmpty() || ListCompanions(force).empty();
    if (!hasLeft || CountOf(companions) < fewest) return;
    const std::string advice = FormatLocal(GetLocalString(areInside ? "strNumberSendsOthers" : "strCounterSendsOthers"),
                                           {CountOf(companions)});
    AddToNotice(advice);
}

/// After the notice of the force itself, if there is one. Many others are only counted, and beside that more than two.
void TellWhoWent(const TGroup& force, const std::string& notice, Lines others, const Lines& refusals) {
    constexpr int mostNamed = 2, mostTogether = 3;
    Lines texts;
    if (!notice.empty()) texts.push_back(notice);
    if (!others.empty() && notice.empty()) {
        others.insert(others.begin(), force.GetName());
        texts.push_back(CountOf(others) > mostTogether
                            ? FormatLocal(GetLocalString("strManySentTogether"), {CountOf(others)})
                            : FormatLocal(GetLocalString("strSentTogether"), {Join(others, ", ")}));
    } else if (CountOf(others) > mostNamed) {
        texts.push_back(FormatLocal(GetLocalString("strManySentAlong"), {CountOf(others)}));
    } else if (!others.empty()) {
        texts.push_back(FormatLocal(GetLocalString("strSentAlong"), {Join(others, ", ")}));
    }
    std::ranges::copy(refusals, std::back_inserter(texts));
    ShowNotice(Join(texts, " "));
}

/// Of forces that are sent together, and may meet the enemy one after the other. Empty when they arrive on one day.
std::string TellOfPaces(TGroup& force, const std::vector<TGroup*>& others) {
    const int first = GetDaysLeft(force);
    int least = first, most = first;
    for (TGroup* other : others) {
        if (other->Killed || !other->IsMoving() || other->EndSubSpace != force.EndSubSpace) continue;
        const int days = GetDaysLeft(*other);
        least = std::min(least, days);
        most = std::max(most, days);
    }
    return force.Killed || first == 0 || least == most ? ""
                                                       : FormatLocal(GetLocalString("strArriveApart"), {least, most});
}

/// The others that the mouse has carried get the order that the force has taken. One fleet at sea takes only one force
/// aboard, which they join first.
void SendAlong(const std::vector<TGroup*>& others, TGroup& force, const TGameElt& dropped, TPoint place,
               const TGameElt* on, int region) {
    const std::string notice = Screen.Status.Text;
    TGroup* leading = GetSelGroup();
    const bool boards = !force.Killed && force.IsBeingLoaded();
    const int from = force.StartSubSpace;
    Lines sent, refusals;
    for (TGroup* other : others) {
        if (on && on->EltType == EltType::Group && on->UID == other->UID) continue; // it takes in the rest
        const std::string name = other->GetName();
        if (OrderForce(*other, place, boards ? &dropped : on, boards ? from : region))
            sent.push_back(name);
        else
            refusals.push_back(Concat(name, ": ", Screen.Status.Text));
    }
    SetSelGroup(leading);
    TellWhoWent(force, notice, sent, refusals);
    if (const std::string text = TellOfPaces(force, others); !text.empty()) AddToNotice(text);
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
    if (const TGroup* troops = AllWhere(Screen.Selection.Units, isShip) ? FindTroopsToBoard(source, on) : nullptr) {
        const std::string held = GetFixedText(*troops);
        return ShowNotice(held.empty() ? FormatLocal(GetLocalString("strBoardsWhenDropped"), {troops->GetName()})
                                       : held);
    }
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

/// Taken by the number of those in a town, none of whom may leave it yet. A force that took them in could not march.
bool WouldHoldInPlace(const TGroup& inside, const TGameElt* on) {
    const TGroup* host = on && on->EltType == EltType::Group ? GetGroupFromGME(*on) : nullptr;
    return Screen.Drag.WithOthers && IsGroupInside(inside) && inside.HasFixedUnit(0) && host && host != &inside &&
           host->GetFaction() == inside.GetFaction() && !host->HasFixedUnit(0) && !inside.WouldTieDown(*host);
}

void DropWholeForce(TGroup& group, const TGameElt& dropped, const TGameElt* on) {
    if (WouldHoldInPlace(group, on))
        return ShowNotice(FormatLocal(GetLocalString("strNobodyMayLeave"), {GetGroupFromGME(*on)->GetName()}));
    const int region = GetRegionUnderMouse(group);
    if (LandAllTroops(group, region, on)) return;
    if (TGroup* troops = FindTroopsToBoard(group, on)) {
        if (group.IsTabOpen()) return ShowNotice(GetLockedText(group));
        OrderForce(*troops, {}, &dropped, group.StartSubSpace);
        return;
    }
    // A force in a town is dragged by its badge, and yet dropped like the others.
    const TPoint place = PlaceUnderMouse(GetCounterSize(group.GetKind()), GetDropShift(group));
    const bool isInside = IsGroupInside(group), isByTab = IsCarriedByTab(group);
    const std::vector<TGroup*> companions = ListCompanions(group), carried = ListCarriedWith(group);
    const TLeavingOthers leaving(group);
    if (!OrderForce(group, place, on, region)) return;
    if (!carried.empty())
        SendAlong(carried, group, dropped, place, on, region);
    else if (isByTab)
        TellOfCompanions(group, companions, isInside);
    if (const std::string text = leaving.TellWhoStays(); !text.empty()) AddToNotice(text);
}

/// By its tab it can be dropped on the counter that it shares with others. Empty when only one of them takes it in.
std::string AskWhomToJoin(const TGroup& group, const TGameElt& on) {
    std::vector<TGroup*> hosts = ListNeighbours(group);
    if (!IsCarriedByTab(group) || on.EltType != EltType::Group || !Contains(hosts, GetGroupFromGME(on))) return "";
    std::erase_if(hosts, [](const TGroup* host) { return host->IsTabOpen(); });
    if (hosts.size() < 2) return "";
    Lines names;
    for (const TGroup* host : hosts) names.push_back(host->GetName());
    return FormatLocal(GetLocalString("strAskWhomToJoin"), {group.GetName(), Join(names, ", ")});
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

bool CanEnter(const TGroup& group, int region, WithPartner partner) {
    // A closed border gives no reason, and an older one would be told in its place.
    group.Move.MoveBlockReason = MoveBlock::None;
    return group.CanAllUnitsMove(region, partner);
}

const std::string& NameOfTown(int region) {
    return GameSim->Regions->GetMainStructure(region)->Name;
}

std::string GetBarText(const TGroup& group, int region) {
    if (group.IsLand() && !RegionDefs.IsLandRegion(region)) return GetLocalString("strTroopsNeedShips");
    if (group.IsNaval() && GameSim->Weather->IsIcedUp(region)) return GetIceText(region, region);
    const bool isBorder =
        group.Move.MoveBlockReason == MoveBlock::None && group.GetFaction()->GetEntryRestriction(region) != 0;
    // An enemy's harbour or canal has no reason of its own.
    const bool isForeignPort =
        group.IsNaval() && RegionDefs.IsLandRegion(region) && group.Move.MoveBlockReason == MoveBlock::None;
    if (!isBorder) return isForeignPort ? std::string(strImpShipsOnLand) : group.GetMoveRefusalText();
    const bool isWarDeclared = group.GetFaction()->IsDeclaringWarOn(GameSim->Regions->GetOwner(region));
    return GetLocalString(isWarDeclared ? "strWarNotBegunYet" : "strNoRightOfPassage");
}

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
    if (const std::string question = on && !isOnTab ? AskWhomToJoin(*group, *on) : ""; !question.empty())
        return ShowNotice(question);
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
