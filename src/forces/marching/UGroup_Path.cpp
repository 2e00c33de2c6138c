// A group's move order: finding its path, what that costs, and cancelling or shortening it.
#include "forces/UFoundWay.h"
#include "forces/UWorks.h"
#include "forces/groups/UGroup_Common.h"
#include "forces/marching/UArrival.h"
#include "foundation/files/UFileParser.h"
#include "foundation/texts/ULocalize.h"
#include "game/UGameSim.h"

namespace {

bool IsShip(const TUnit& unit) {
    return unit.GetKind() == ForceKind::Naval;
}

enum class Among : bool { Troops, LoneLeaders };

int GetPrevailingMoveType(const TGroup& group, Among among) {
    int kept = MoveType::Skirmisher;
    for (const TUnit* unit : group.Units)
        if (unit->Count() > 0 && unit->IsLeaderOnly() == (among == Among::LoneLeaders) &&
            MoveTypePriority(unit->GetMoveType()) > MoveTypePriority(kept))
            kept = unit->GetMoveType();
    return kept;
}

/// The slowest unit of each move type that has a say in the way: all those of a fleet's ships, else one.
std::vector<const TUnit*> ChoosePathfinders(const TGroup& group, int landMoveType) {
    std::array<const TUnit*, MoveType::Count> slowest{};
    for (const TUnit* unit : group.Units) {
        if (unit->Count() == 0 || unit->IsLeaderOnly()) continue;
        const int type = unit->GetMoveType();
        if (!IsIndexOf(type, slowest) || (group.IsNaval() ? !IsShip(*unit) : type != landMoveType)) continue;
        if (!slowest[type] || unit->GetMinMoveRatio() < slowest[type]->GetMinMoveRatio()) slowest[type] = unit;
    }
    std::vector<const TUnit*> chosen;
    std::copy_if(slowest.begin(), slowest.end(), std::back_inserter(chosen), [](const TUnit* unit) { return unit; });
    if (chosen.empty()) chosen.push_back(group.Units[0]);
    return chosen;
}

/// A fleet takes the way of the ships that are most bound to the shore: the lowest rank.
int PathRankOf(const TUnit& unit) {
    if (!IsShip(unit)) return 4;
    switch (unit.GetMoveType()) {
    case MoveType::Shallow: return 0;
    case MoveType::CoastalWater: return 1;
    case MoveType::Ocean: return 2;
    default: return 3;
    }
}

/// Nothing unless each of the units finds a way.
std::optional<TIntList> FindPath(const std::vector<const TUnit*>& units, int fromUID, int toUID, FullSearch search) {
    TIntList best;
    int bestRank = std::numeric_limits<int>::max();
    for (const TUnit* unit : units) {
        TIntList candidate;
        if (!unit->PathExists(fromUID, toUID, search, &candidate)) return std::nullopt;
        if (const int rank = PathRankOf(*unit); rank <= bestRank) {
            bestRank = rank;
            best = std::move(candidate);
        }
    }
    return best;
}

/// The legs that are drawn already, and those that lead on from there.
std::optional<TIntList> FindWayAfter(const TIntList& drawn, const TGroup& group, int landMoveType, int toUID,
                                     FullSearch search) {
    if (!drawn.empty() && drawn.back() == toUID) return drawn;
    const int from = drawn.empty() ? group.StartSubSpace : drawn.back();
    std::optional<TIntList> found = FindPath(ChoosePathfinders(group, landMoveType), from, toUID, search);
    if (found && !drawn.empty()) found->insert(found->begin(), drawn.begin(), drawn.end() - 1);
    return found;
}

bool IsRegionToCost(int regionUID, const char* complaint) {
    if (!RegionDefs.IsRegion(regionUID)) LogMsg({"TGroup.GetMoveCost", complaint}, Critical);
    return RegionDefs.IsRegion(regionUID);
}

constexpr const char* NoSource = "Source region not found, check is really a region";
constexpr const char* NoTarget = "Target region not found, check is really a region";

enum class ShipsOnly : bool { No, Yes };

int GetHighestUnitCost(const TGroup& group, int fromUID, int toUID, WithCrossing crossing, ShipsOnly ships) {
    int highest = 0;
    for (const TUnit* unit : group.Units) {
        if (unit->Count() == 0 || (ships == ShipsOnly::Yes && !IsShip(*unit))) continue;
        highest = std::max(highest, unit->GetMoveCost(fromUID, toUID, crossing));
        if (highest >= Impassable) return Impassable;
    }
    return highest;
}

void DropLastWaypoint(TGroup& group) {
    const bool lastLeg = group.Path.Count() == 2;
    if (group.IsBeingLoaded()) group.ClearBothLinking(MergeLinked::Yes);
    if (lastLeg && group.IsToBeUnloaded()) {
        group.SetSpecOrder(SpecialOrder::RiverTransport, false);
        if (!group.Killed && group.LinkedGroupUID != NoUID) group.ClearBothLinking(MergeLinked::Yes);
    } else if (lastLeg) {
        group.EndMarch();
    } else {
        group.Path.pop_back();
        group.SetDestination(group.Path.back());
        group.ResetEndPosition();
    }
}

const char* ChooseMoveSound(const TGroup& group) {
    const int units = group.Count(), led = group.CountLeaderUnits();
    if (led == units) return "$sndMoveOnlyLeaders";
    if (group.HasSpecOrder(SpecialOrder::RailMove) &&
        OwnerOf(group).AreRegionsConnected(group.StartSubSpace, group.EndSubSpace, UsableRail::Yes))
        return "$sndRailFew";

    const auto abound = [&](const TCodeSet& families, int percent) {
        const int elements = group.CountElementsOfFamilies(families);
        return elements > 0 && 100 * (led + elements) >= percent * units;
    };
    if (abound({Family::ArmoredTrain}, 60)) return "$sndRailLot";
    if (abound({Family::LightVehicle}, 40)) return "$sndMoveTruck";
    if (abound({Family::HeavyVehicle, Family::SuperHeavyVehicle}, 40)) return "$sndMoveArmoredHeavy";
    if (abound({Family::MediumVehicle, Family::HeavyVehicle, Family::SuperHeavyVehicle}, 40)) return "$sndMoveArmored";

    const auto makeHalf = [&](const TCodeSet& subTypes) { return 2 * group.CountUnitsOfSubTypes(subTypes) >= units; };
    if (makeHalf({SubType::Artillery, SubType::Supply})) return "$sndMoveBig";
    if (makeHalf({SubType::Cavalry})) return "$sndMoveCav";
    if (makeHalf({SubType::Irregular})) return "$sndMoveIrreg";
    return units >= 8 ? "$sndMoveBig" : "$sndMoveInf";
}

} // namespace

// --- Finding the way

bool TGroup::IsMoving() const {
    return StartGameSpace != EndGameSpace || StartSubSpace != EndSubSpace || Path.Count() > 1;
}

int TGroup::GetMoveType() const {
    if (IsNaval()) {
        if (FullDebug) LogMsg({"TGroup.GetMoveType", "the function should only be called for land groups."}, Error);
        return MoveType::Skirmisher;
    }
    const int ofTroops = GetPrevailingMoveType(*this, Among::Troops);
    return ofTroops != MoveType::Skirmisher ? ofTroops : GetPrevailingMoveType(*this, Among::LoneLeaders);
}

bool TGroup::PathExists(int targetUID, ReplacePath replace, FullSearch search, ForceAction force) {
    if (IsEmpty()) return true;
    try {
        const bool isClosed = Units[0]->IsRegionClosed(StartSubSpace) || Units[0]->IsRegionClosed(targetUID);
        if (isClosed || (force == ForceAction::No && targetUID == StartSubSpace)) {
            // It was open when the order was given.
            if (isClosed && TurnIsBeingHosted() && IsMoving() && targetUID == EndSubSpace)
                TellOfClosedWay(*this, targetUID);
            EndMarch();
            return true;
        }
        const TIntList drawn = replace == ReplacePath::No ? Path : TIntList();
        if (drawn.Count() == 1)
            LogMsg({"TGroup.PathExists", "Erroneous logic, path with only one region listed"}, Critical);
        if (IsLand() && Caches.MoveType == NotComputed) Caches.MoveType = GetMoveType();
        std::optional<TIntList> found = FindWayAfter(drawn, *this, Caches.MoveType, targetUID, search);
        if (!found) {
            if (replace == ReplacePath::Yes) Path.clear();
            return false;
        }
        Path = std::move(*found);
        return true;
    } catch (const std::exception& failure) {
        LogMsg({"TGroup.PathExists", "Exception caught:", UID, GetName(), failure.what()}, Critical);
        return false;
    }
}

std::optional<TIntList> FindOrderedWay(const TGroup& group, int toUID, const TIntList& drawn, FullSearch search) {
    return FindWayAfter(drawn, group, group.IsLand() ? group.GetMoveType() : NotComputed, toUID, search);
}

TFoundWay::TFoundWay(TGroup& group) : Group(group) {
    if (group.StartSubSpace == group.EndSubSpace || group.GetLinkingGroup()) return;
    // Who asks for a way into a closed region is taken to stay.
    const TUnit& first = *group.GetUnit(0);
    if (first.IsRegionClosed(group.StartSubSpace) || first.IsRegionClosed(group.EndSubSpace)) return;
    const TIntList drawn = group.Path;
    if (group.PathExists(group.EndSubSpace) && group.Path == drawn) Target = group.EndSubSpace;
    group.Path = drawn;
}

void TFoundWay::FindAgain() const {
    if (Target != NoUID && Group.EndSubSpace == Target) Group.PathExists(Target);
}

int TGroup::GetNextSubSpaceUID() {
    if (!IsMoving() || EndSubSpace == NoUID) {
        SetDestination(StartSubSpace);
        Path.clear();
        LogMsg({"TGroup.GetNextSubSpaceUID", "Call while the group is not moving"}, Error);
        return StartSubSpace;
    }
    if (Path.empty() || Path.front() != StartSubSpace || Path.back() != EndSubSpace) {
        if (!PathExists(EndSubSpace)) SetDestination(Path.empty() ? StartSubSpace : Path.back());
    } else if (Path.Count() == 1) {
        LogMsg({"TGroup.GetNextSubSpaceUID", "Erroneous logic, current position not found in the path"}, Error);
        Path.clear();
    }
    return Path.Count() > 1 && Path.front() == StartSubSpace ? Path[1] : StartSubSpace;
}

bool TGroup::CanAllUnitsMove(int regionUID, WithPartner partner) const {
    if (AllWhere(Units, [&](const TUnit& unit) { return unit.CanEnterRegion(regionUID); })) return true;
    const TGroup* linked = partner == WithPartner::Yes ? GetLinkingGroup() : nullptr;
    // No ships carry anybody from afar.
    const bool isAtHand = linked && (linked->StartSubSpace == regionUID || linked->StartSubSpace == StartSubSpace);
    return isAtHand && CanTransportInto(regionUID, nullptr, linked);
}

// --- Costs

int TGroup::GetMoveCost(int fromUID, int toUID, WithCrossing crossing) const {
    Move.MoveBlockReason = MoveBlock::None;
    if (!IsRegionToCost(toUID, NoTarget)) return Impassable;
    return GetHighestUnitCost(*this, fromUID, toUID, crossing, IsNaval() ? ShipsOnly::Yes : ShipsOnly::No);
}

int TGroup::GetMoveCost(int gameSpace, int fromUID, int toUID) const {
    if (gameSpace != MainMapUID) {
        LogMsg({"TGroup.GetMoveCost", "Can only handle main map as of now, GameSpace UID:", gameSpace}, Critical);
        return Impassable;
    }
    if (!IsRegionToCost(fromUID, NoSource) || !IsRegionToCost(toUID, NoTarget)) return Impassable;
    return GetHighestUnitCost(*this, fromUID, toUID, WithCrossing::Yes, ShipsOnly::No);
}

int TGroup::GetPathCost(int legs, const TIntList* path) const {
    const TIntList& regions = path ? *path : Path;
    if (legs == WholePath || legs >= regions.Count()) legs = regions.Count() - 1;
    if (legs < 1) return 0;
    if (regions[0] != StartSubSpace) {
        LogMsg({"TGroup.GetPathCost",
                "The start region is not listed as the first region in the path, for group (UID/Name)", UID, GetName()},
               Critical);
        return 0;
    }

    const int landing = GetRgnToBeUnloaded(), boarding = GetRgnToBeLoaded();
    const auto costOf = [&](int leg) {
        if (regions[leg] == landing) return GetUnloadingDays();
        if (regions[leg] == boarding) return GetLoadingDays();
        return GetMoveCost(StartGameSpace, regions[leg - 1], regions[leg]);
    };
    const bool underWay = AllWhere(Units, [&](const TUnit& unit) { return unit.NextSubSpace == regions[1]; });
    const int first = costOf(1);
    int days = std::max(1, first - (underWay && first < Impassable ? GetMaxUnitDaysSpent() : 0));
    for (int leg = 2; leg <= legs; ++leg) days += costOf(leg);
    return days;
}

void TGroup::CalcPathCosts() {
    if (IsMoving()) GetNextSubSpaceUID(); // mends the path
    Move.PathCosts = ForecastStops(*GetForceAfterWorks(*this), Path);
}

int TGroup::GetLowestMoveRatio() const {
    constexpr int WithoutElements = 100, None = std::numeric_limits<int>::max();
    int lowest = None;
    for (const TSubUnit* element : Elements()) {
        if (element->Refit == 1) return 0;
        lowest = std::min(lowest, element->GetModel().MoveRatio);
    }
    return lowest == None ? WithoutElements : std::max(0, lowest);
}

// --- Cancelling and shortening

bool TGroup::CancelMove(Unlink unlink) {
    if (unlink == Unlink::Yes && LinkedGroupUID != NoUID && ClearBothLinking(MergeLinked::Yes)) return true;
    EndGameSpace = StartGameSpace;
    SetDestination(StartSubSpace);
    EndX = StartX;
    EndY = StartY;
    Path.clear();
    ClearInterceptTarget();
    if (Disengage == NoUID) Battle.RetreatChecked = false; // who stays after a retreat can be attacked again
    return false;
}

void TGroup::ReturnToShelter() {
    if (IsRedeployed(*this)) return;
    if (Turn.InStructureAtStart && GameSim->Regions->HasSpecialStructure(StartSubSpace)) {
        SetInStructure(true);
        ApplyPostureRules(); // from within its walls it attacks nobody
        CalcStrength();      // and is fresher
    }
    if (Turn.EntrenchmentAtStart > 0) Entrenchment = Turn.EntrenchmentAtStart;
}

bool TGroup::RemoveLastWaypoint() {
    const bool removable = Path.Count() >= 2;
    if (removable) DropLastWaypoint(*this);
    if (Killed) return removable;

    if (!IsMoving()) ReturnToShelter();
    ClearInterceptTarget();
    CalcPathCosts();
    if (removable) ForgetMissedLanding();
    return removable;
}

int TGroup::RemoveWaypointsAfter(int leg) {
    int removed = 0;
    while (!Killed && Path.Count() > leg + 1 && RemoveLastWaypoint()) ++removed;
    return removed;
}

int TGroup::GetLandingShore() const {
    return HasSpecOrder(SpecialOrder::DistantUnload) ? StratRedeployTarget : NoUID;
}

void TGroup::ForgetLanding() {
    SetSpecOrder(SpecialOrder::DistantUnload, false);
    StratRedeployTarget = NoUID;
}

void TGroup::ForgetMissedLanding() {
    const int shore = GetLandingShore();
    if (shore == NoUID) return;
    const std::vector<int> waters = RegionDefs.GetAdjWaterRegionsList(shore);
    const auto isBeside = [&](int region) { return Contains(waters, region); };
    if (!isBeside(StartSubSpace) && std::ranges::none_of(Path, isBeside)) ForgetLanding();
}

void TGroup::TrimPath() {
    Path.erase(Path.begin(), std::find(Path.begin(), Path.end(), StartSubSpace));
    // A way may pass its destination, and come back to it.
    const bool comesBack = Path.Count() > 1 && Path.back() == EndSubSpace;
    if (Path.Count() == 1 || (StartSubSpace == EndSubSpace && !comesBack)) Path.clear();
}

// --- What the player hears of an order

std::string TGroup::GetMoveRefusalText() const {
    switch (Move.MoveBlockReason) {
    case MoveBlock::AreaBound: return strImpAreaBound;
    case MoveBlock::StraitBlock: return strImpStraitBlock;
    case MoveBlock::WrongWater: return strImpWrongWater;
    case MoveBlock::WrongLand: return IsNaval() ? strImpShipsOnLand : strImpWrongLand;
    case MoveBlock::Surrounded: return strImpSurrounded;
    case MoveBlock::RegionBlocked: return strImpBlockState;
    default: return strImpossibleCost;
    }
}

int TGroup::GetMoveSound() const {
    return SoundIndexOf(ChooseMoveSound(*this));
}
