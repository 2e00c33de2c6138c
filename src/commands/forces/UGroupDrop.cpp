// What the drop of a force means and whether it can be done, which changes nothing, and doing it.
#include "commands/forces/UGroupDrop.h"

#include "commands/UClickSounds.h"
#include "commands/UScreen.h"
#include "commands/forces/UCarriers.h"
#include "commands/forces/UCorpsInStep.h"
#include "commands/forces/UForceTexts.h"
#include "commands/forces/UMarchRefusals.h"
#include "commands/forces/USpecialOrders.h"
#include "drawing/UMediaLibrarian.h"
#include "forces/UDelays.h"
#include "forces/UFoundWay.h"
#include "forces/UWorks.h"
#include "forces/groups/UPassengers.h"
#include "forces/marching/UArrival.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/texts/UScreenTexts.h"

namespace {

// --- What lies under it

/// A locked force takes nobody in.
void AimAtForce(TGroupDrop& drop, TGroup& group) {
    if (!group.IsTabOpen())
        drop.Target = &group;
    else if (group.FactionUID == drop.Group->FactionUID)
        drop.Remark = GetLockedText(group);
}

void AimAtTown(TGroupDrop& drop) {
    const TGroup& group = *drop.Group;
    drop.Enters = group.IsLand() && (drop.IsThere() || group.FindsShelterIn(drop.To));
    if (drop.IsThere() && group.IsNaval()) drop.Remark = TellOf("strIsInsideAlready", {&group});
}

/// A fleet that enters the harbour stays by itself.
void AimAtHarbour(TGroupDrop& drop) {
    const TGroup& group = *drop.Group;
    drop.AtUsualPlace = true;
    if (group.IsNaval() && !drop.IsThere()) return;
    if (TGroup* fleet = FindFleetToJoin(group, drop.To)) return AimAtForce(drop, *fleet);
    if (drop.IsThere())
        drop.Remark = group.IsNaval() ? TellOf("strIsInsideAlready", {&group}) : TellOfEmptyHarbour(drop.To);
}

void AimAtBuilding(TGroupDrop& drop, const TStructure& building) {
    const TRegionCmns& regions = *GameSim->Regions;
    const TFaction& faction = *drop.Group->GetFaction();
    const int region = building.GetRegionUID();
    if (!regions.GetMainStructure(region)) return;
    const bool isHarbour = &building == regions.GetHarborStructure(region);
    if (drop.Group->IsLand() || CanEnter(*drop.Group, region)) { // its sign may lie over the water
        drop.AtUsualPlace = isHarbour || drop.To != region;
        drop.To = region;
    }
    if (!regions.HasPassageRight(faction, region)) {
        // The counter of a force that stands before an enemy's town can be laid upon it, which orders nothing.
        const TFaction* owner = regions.GetStructureOwner(region);
        const bool besieges = drop.Group->IsLand() && region == drop.From && owner && faction.IsAtWarWith(owner);
        if (besieges) drop.Remark = TellOf("strStormsTown", {drop.Group});
        return;
    }
    drop.To = region;
    isHarbour ? AimAtHarbour(drop) : AimAtTown(drop);
}

void AimAtCounter(TGroupDrop& drop, TGroup& shown) {
    if (&shown == drop.Group) return;
    AimAtForce(drop, drop.Aim.IsTab ? shown : ChooseFleet(*drop.Group, shown));
    if (drop.Target) drop.To = drop.Target->StartSubSpace;
}

// --- What stands in the way of any order. Gives the refusal, which is empty when nothing does.

std::string CheckStay(const TGroupDrop& drop) {
    const bool staysInside = drop.IsThere() && (drop.Target || drop.Enters || !drop.Group->IsSheltered());
    if (drop.Group->HasFixedUnit() && !staysInside) return strFixedGroupNoMove;
    return !drop.IsThere() && IsSpentOnWorks(*drop.Group) ? TellOf("strSpentOnWorks", {drop.Group}) : "";
}

/// A force and a fleet can have only one partner at a time.
bool IsFreeFor(const TGroup* force, const TGroup* partner) {
    return !force || force->LinkedGroupUID == NoUID || (partner && force->LinkedGroupUID == partner->UID);
}

std::string CheckPartners(const TGroupDrop& drop) {
    const TGroup &group = *drop.Group, *source = drop.Source, *target = drop.Target;
    if (target && !IsFreeFor(&group, target)) return strOnlyOneLandGrpOp;
    const bool boards = target && target->IsNaval();
    if (boards && group.HasSpecOrder(SpecialOrder::RiverTransport)) return GetLocalString("strGUI_BoardsNoFleet");
    const bool staysBeside = drop.IsThere() && !(source && boards);
    const bool isTargetFree = staysBeside || IsFreeFor(target, &group) || IsFreeFor(target, source);
    return isTargetFree && IsFreeFor(source, target) ? "" : strOnlyOneNavGrpOp;
}

/// Whether it has no more room than it needs itself.
bool IsFull(const TGroup& force) {
    return (force.GetLocalTransportLoad() > 0 && force.GetTransportCapacity() == 0) ||
           (force.GetFaction()->GetKind() == FactionKind::Major && force.GetFreeTransportCapacity() < 0);
}

bool HasRoomInPort(const TGroup& carrier, const TGroup& cargo) {
    return !cargo.IsLand() || !carrier.IsInHarbor() || HasRoomOffshore(carrier, cargo);
}

std::string CheckRoom(const TGroupDrop& drop) {
    // Nobody is left to drown.
    if (drop.Source && !drop.Source->IsNaval() && !CanEnter(*drop.Source, drop.From)) return strExcludingTransport;
    if (!drop.IsOnFriend()) return "";
    const TGroup &group = *drop.Group, &target = *drop.Target;
    if (group.IsNaval() && target.IsLand() && target.IsMoving()) return TellOf("strMarchesInland", {&target});
    if (IsFull(target)) return strExcludingTransport;
    if (!HasRoomInPort(target, group)) return TellLackOfShips(target, group);
    return drop.IsThere() && !HasRoomInPort(group, target) ? TellLackOfShips(group, target) : "";
}

// --- What it does, and what stands in the way of that

/// Adds the legs to those that it has.
bool FindWay(TGroupDrop& drop, const TGroup& group) {
    if (group.HasMarkedUnit()) return false; // recruits in its ranks, also those who don't set its pace
    const TUnit& first = *group.GetUnit(0);
    // Who asks for a way into a closed region is taken to stay.
    if (first.IsRegionClosed(drop.From) || first.IsRegionClosed(drop.To)) return true;
    const TIntList drawn = drop.Replace == ReplacePath::No ? drop.Group->Path : TIntList();
    const std::optional<TIntList> way = FindOrderedWay(group, drop.To, drawn, drop.Search);
    if (way) drop.Way = *way;
    return way.has_value();
}

std::string DecideStay(TGroupDrop& drop) {
    const TGroup& group = *drop.Group;
    if (drop.Enters && group.IsSheltered()) drop.Remark = TellOf("strIsInsideAlready", {&group});
    return drop.Source && !CanEnter(group, drop.From) ? GetBarText(group, drop.From) : "";
}

/// Of the region that it can't enter.
std::string TellWhyItStaysOut(const TGroupDrop& drop) {
    const bool isAboard = !RegionDefs.IsLandRegion(drop.From) || (drop.Source && drop.Source->IsNaval());
    const bool needsShips = isAboard && drop.Group->IsLand() && !RegionDefs.IsLandRegion(drop.To);
    if (needsShips) return strExcludingTransport;
    const bool isFleetLocked = drop.Group->IsLand() && !drop.Remark.empty();
    return isFleetLocked ? drop.Remark : GetBarText(*drop.Group, drop.To);
}

std::string DecideMarch(TGroupDrop& drop) {
    const TGroup& group = *drop.Group;
    drop.Deed = DropDeed::Marches;
    if (!CanEnter(group, drop.To)) return TellWhyItStaysOut(drop);
    TGroup* carrier = drop.Source ? drop.Source : group.GetLinkingGroup();
    if (group.IsLand() && carrier && carrier->IsNaval() && carrier->IsMoving()) return strNoLandMoveAfterFleet;
    return FindWay(drop, group) ? "" : GetNoWayText(group, drop.To);
}

/// It is to meet others, or has troops aboard, who would go ashore again if it didn't sail.
bool TravelsWithOthers(const TGroup& force) {
    return force.IsMoving() &&
           (force.LinkedGroupUID != NoUID || force.HasInterceptTarget() || force.HasLandAndNavalUnits());
}

std::string DecideJoining(TGroupDrop& drop) {
    const TGroup &group = *drop.Group, &target = *drop.Target;
    drop.Deed = DropDeed::Joins;
    if (!drop.IsOnFriend()) return TellOfForeigners(group, target);
    if (!CanEnter(group, drop.To, WithPartner::Yes) && !target.CanTransportInto(drop.To, nullptr, &group))
        return TellLackOfShips(target, group);
    if (const std::string overload = GetOverloadText(target, group); !overload.empty()) return overload;
    drop.PartInPort = group.IsLand() && target.IsInHarbor() && !ListPassengers(group).empty();
    // Recruits and a town's militia hold the others in place.
    const std::string fixed = GetFixedText(group);
    if ((drop.PartInPort || TravelsWithOthers(target)) && !fixed.empty()) return fixed;
    if (group.WouldTieDown(target)) return TellWhoWouldStay(group, target);
    drop.Before = NoteBeforeJoining(drop);
    return "";
}

/// The fleet waits offshore until it has come. It doesn't wait for a part of those who board it already.
std::string DecideBoarding(TGroupDrop& drop) {
    const TGroup& group = *drop.Group;
    drop.Deed = DropDeed::Boards;
    drop.Fleet = drop.Target;
    if (!drop.Fleet->IsNaval() || !drop.IsOnFriend()) return GetBarText(group, drop.To);
    if (!IsFreeFor(drop.Fleet, &group)) return strOnlyOneNavGrpOp;
    if (!drop.Fleet->CanTransportInto(drop.To, nullptr, &group)) return TellLackOfShips(*drop.Fleet, group);
    drop.Place = {drop.Fleet->StartX, drop.Fleet->StartY};
    // Only those who are to board a fleet have a way to it.
    const std::unique_ptr<TGroup> copy = CopyForce(group);
    copy->LinkedGroupUID = drop.Fleet->UID;
    copy->SetDestination(drop.To);
    const bool hasWay = FindWay(drop, *copy);
    const int stops = drop.Way.Count();
    return hasWay && (stops <= 2 || CanEnter(group, drop.Way[stops - 2])) ? "" : GetNoWayText(group, drop.To);
}

/// It meets a friend on his way, and may only have to wait for him.
std::string DecideMeeting(TGroupDrop& drop) {
    const TGroup &group = *drop.Group, &target = *drop.Target;
    drop.Deed = DropDeed::Meets;
    drop.Quarry = &target;
    drop.To = FindMeetingPlace(group, target);
    if (drop.IsThere()) return drop.To == target.EndSubSpace ? "" : GetFixedText(group); // he goes on without it
    if (drop.To != target.StartSubSpace) drop.AtUsualPlace = true;
    if (FindWay(drop, group)) return "";
    const bool isAtSea = group.IsLand() && target.IsNaval() && !RegionDefs.IsLandRegion(drop.To);
    return isAtSea ? TellOf("strSailsWithoutUs", {&target, &group}) : GetNoWayText(group, drop.To);
}

std::string DecidePursuit(TGroupDrop& drop) {
    const TGroup &group = *drop.Group, &target = *drop.Target;
    drop.Deed = DropDeed::Follows;
    drop.PartInPort = drop.IsOnFriend() && !WouldStayTogether(group, target);
    // It stays free, or could not follow them inland.
    const bool staysApart = (drop.IsOnFriend() && group.WouldTieDown(target)) || (drop.PartInPort && group.IsNaval());
    if (!staysApart) drop.Quarry = &target;
    return FindWay(drop, group) ? "" : GetNoWayText(group, drop.To);
}

std::string DecideDeed(TGroupDrop& drop) {
    const bool marchesBack = drop.MayReturn && drop.Group->IsMoving();
    if (!drop.Target) return drop.IsThere() && !marchesBack ? DecideStay(drop) : DecideMarch(drop);
    if (drop.IsThere()) return DecideJoining(drop);
    if (!CanEnter(*drop.Group, drop.To, WithPartner::Yes)) return DecideBoarding(drop);
    return drop.IsOnFriend() && drop.Target->IsMoving() ? DecideMeeting(drop) : DecidePursuit(drop);
}

/// Troops who leave a fleet at sea are tied to it until they are ashore.
std::string DecideLeavingShips(TGroupDrop& drop) {
    const TGroup &group = *drop.Group, *fleet = drop.Source;
    const bool leavesFleet = fleet && fleet->IsNaval() && group.IsLand() && drop.Deed != DropDeed::Joins;
    if (!leavesFleet || CanEnter(group, drop.From)) return "";
    const bool mayNotSetFoot = drop.Way.empty(); // on the banks of a foreign canal
    if (mayNotSetFoot || !CanEnter(group, drop.To)) return strExcludingTransport;
    if (fleet->IsMoving()) return strNoLandMoveAfterFleet;
    drop.Fleet = drop.Source;
    return "";
}

std::string Decide(TGroupDrop& drop) {
    for (const auto check : {CheckStay, CheckPartners})
        if (const std::string refusal = check(drop); !refusal.empty()) return refusal;
    // A drop of a force that boards or lands first ends that.
    if (drop.IsThere() ? drop.Group->IsToBeUnloaded() : drop.Group->IsBeingLoaded()) {
        drop.Deed = DropDeed::EndsShipping;
        drop.Enters = false;
        if (drop.IsThere()) drop.Target = drop.Group->GetLinkingGroup();
        return "";
    }
    std::string refusal = CheckRoom(drop);
    if (refusal.empty()) refusal = DecideDeed(drop);
    return refusal.empty() ? DecideLeavingShips(drop) : refusal;
}

// --- Doing it

void PlayMoveSound(const TGroup& group, int region) {
    if (!group.IsNaval()) return Display().PlaySoundIndex(group.GetMoveSound());
    if (!Media) return;
    const bool steam = group.HasSteamShips(), atSea = !RegionDefs.IsSpecialTerrain(region);
    Display().PlaySoundIndex(RegionDefs.IsLandRegion(region) ? Media->HarborSound(steam)
                                                             : Media->SeaSound(steam, atSea));
}

/// Out of a besieged place it fights its way, when its commander is ready to attack.
void LeaveShelter(const TGroupDrop& drop) {
    TGroup& group = *drop.Group;
    if (!group.IsSheltered()) return;
    const bool wasBesieged = group.IsBesieged();
    const auto& start = (drop.Source ? drop.Source : drop.Group)->Turn;
    group.SetInStructure(false);
    if (wasBesieged && GetAttackRefusal(group).empty()) group.SetPosture(Posture::Offensive);
    group.SetEntrenchment(start.InStructureAtStart || IsRedeployed(group) ? 0 : start.EntrenchmentAtStart);
}

void KeepInSight(TGroup& group, const TGroup& quarry) {
    const TUnit* unit = quarry.PickRandomUnit();
    group.InterceptFactionUID = unit ? quarry.FactionUID : NoUID;
    group.InterceptUnitUID = unit ? unit->UID : NoUID;
}

void EnterTown(TGroup& group) {
    if (group.Posture == Posture::Offensive) group.SetPosture(Posture::Defensive);
    group.SetInStructure(true);
    group.SetEntrenchment(GetTrenchesInside(group));
    group.SetOrderList({SpecialOrder::Delayed});
}

/// Its counter lies where it was dropped, unless it waits for others or would hide a harbour.
void Stay(const TGroupDrop& drop) {
    TGroup& group = *drop.Group;
    if (group.IsMoving() && group.EndMarch()) return;
    group.ClearInterceptTarget();
    if (drop.Quarry) {
        KeepInSight(group, *drop.Quarry);
    } else {
        if (drop.Enters)
            EnterTown(group);
        else if (drop.Remark.empty()) // which tells why it has no order
            LeaveShelter(drop);
        if (drop.AtUsualPlace) {
            group.ResetCounterPositions();
        } else if (!group.IsInHarbor()) {
            group.StartX = group.EndX = drop.Place.X;
            group.StartY = group.EndY = drop.Place.Y;
        }
    }
    PlayTick();
}

void Join(TGroup& group, TGroup& target) {
    PlayMoveSound(group, target.StartSubSpace);
    if (IsRedeployed(target)) ShareStartOfTurn(target, group); // who may have been here before
    const bool wasMoving = target.IsMoving();
    const TCorpsInStep corps(target);
    if (!target.AddGroup(group, FreeEmpty::No))
        LogMsg({"TGameSim.UnifiedDrop", "Unable to complete the merge order", group.UID, group.GetName(), ">",
                target.UID, target.GetName()},
               Error);
    target.Update(UpdateLevel::Full);
    target.EndVainAmbush();
    if (!wasMoving) return;
    if (target.HasFixedUnit()) target.CancelMove(); // recruits have ended its march already
    if (target.IsMoving()) return;
    for (const int order : OrdersOfMarch) target.SetSpecOrder(order, false);
    target.ReturnToShelter();
    corps.StayUnlessLed();
}

void SetOut(const TGroupDrop& drop) {
    TGroup& group = *drop.Group;
    const bool hadMarch = group.IsMoving();
    LeaveShelter(drop);
    if (drop.Way.empty())
        group.CancelMove();
    else
        group.Path = drop.Way;
    group.ClearInterceptTarget();
    group.DelayedMoveTarget = NoUID; // or it would be sent on there in the end
    if (drop.Fleet) group.MakeLinking(*drop.Fleet);
    if (drop.Quarry) KeepInSight(group, *drop.Quarry);
    group.EndGameSpace = MainMapUID;
    group.SetDestination(drop.To);
    if (drop.AtUsualPlace || (group.IsNaval() && RegionDefs.IsLandRegion(drop.To))) {
        group.ResetEndPosition();
    } else {
        group.SetEndX(drop.Place.X);
        group.SetEndY(drop.Place.Y);
    }
    if (drop.EndsShelling) group.SetSpecOrder(SpecialOrder::Bombard, false);
    // It digs on if the march is taken back, and ends that only when it leaves.
    group.SetSpecOrder(SpecialOrder::Ambush, false);
    PlayMoveSound(group, drop.To);
    // Whoever was told to enter a town before he set out does so wherever that march ends.
    if (!drop.Target && (drop.Enters || hadMarch)) group.SetSpecOrder(SpecialOrder::EnterStructure, drop.Enters);
}

// --- Trying it

/// The others stay. It is what SplitOff makes of those who go (commands/forces/USendingForces.cpp).
std::unique_ptr<TGroup> CopyPart(const TGroup& force, const std::set<const TUnit*>& others) {
    std::unique_ptr<TGroup> part = CopyForce(force, others);
    part->LinkedGroupUID = NoUID;
    part->Path.clear();
    part->SetOrderList({SpecialOrder::Delayed});
    part->Chain = {};
    part->DebugName.clear();
    part->CustomName.clear();
    part->UpdateName();
    return part;
}

} // namespace

void DecideDrop(TGroupDrop& drop) {
    drop.From = drop.Group->StartSubSpace;
    drop.To = drop.Aim.Region;
    if (drop.Aim.Building) AimAtBuilding(drop, *drop.Aim.Building);
    if (drop.Aim.Force) AimAtCounter(drop, *drop.Aim.Force);
    drop.Refusal = Decide(drop);
    // It would fire, and be fired at, before it sails home.
    drop.EndsShelling = !drop.Way.empty() && drop.Group->IsNaval() && RegionDefs.IsLandRegion(drop.To) &&
                        drop.Group->HasSpecOrder(SpecialOrder::Bombard);
}

TForeseenDrop ForeseeDrop(TGroup& force, const std::vector<TUnit*>& units, const TDropAim& aim) {
    const std::set<const TUnit*> sent(units.begin(), units.end());
    std::set<const TUnit*> others(force.Units.begin(), force.Units.end());
    for (const TUnit* unit : sent) others.erase(unit);
    TForeseenDrop foreseen{.Drop{.Group = &force, .Aim = aim}};
    if (!others.empty()) {
        foreseen.Part = CopyPart(force, others);
        foreseen.Rest = CopyForce(force, sent);
        foreseen.Drop.Group = foreseen.Part.get();
        foreseen.Drop.Source = foreseen.Rest.get();
    }
    DecideDrop(foreseen.Drop);
    return foreseen;
}

TForeseenDrop ForeseeDrop(TGroup& force, const TDropAim& aim) {
    const bool isPart = force.GetUnitByUID(Screen.Drag.EltUID);
    return ForeseeDrop(
        force, isPart ? Screen.Selection.Units : std::vector<TUnit*>(force.Units.begin(), force.Units.end()), aim);
}

void CarryOutDrop(const TGroupDrop& drop) {
    switch (drop.Deed) {
    case DropDeed::EndsShipping: drop.Group->CancelMove(); return;
    case DropDeed::Joins: return Join(*drop.Group, *drop.Target);
    case DropDeed::Marches: return SetOut(drop);
    default: return drop.IsThere() ? Stay(drop) : SetOut(drop);
    }
}
