// Cutting stacks into pieces of a useful size, and putting their surplus guns and supply into reserve.
#include "ai/UAIFactionGuide.h"
#include "ai/UAIGroups.h"
#include "ai/UAIStep.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/lists/URandomBag.h"
#include "game/UGameSim.h"
#include "rules/UAIAgentDef.h"

namespace {

using AI = TAIEngine;

TUnit* PickOfSubType(const TGroup& group, int subType, int criterion) {
    return group.PickUnitOfSubTypes({subType}, SkipLoneLeaders::Yes, criterion);
}

void LogSegment(const char* sort, const TGroup& segment) {
    AI::LogAI({"_SPG_", sort, segment.GetDebugText(), "created"});
}

bool MayBeSplit(const TGroup& group, int maxLock) {
    if (group.CountLineUnits() == 0 || group.IsBesieged() || LockOf(group) > maxLock) return false;
    if (HasGoneHungry(group)) return false; // together they share what there is
    if (!aiUsesFronts && group.GetStrength() < HomeOf(group).AI.AIThreat) return false;
    const TAIAgentDef* def = AgentDefOf(group);
    return !def || def->HighHits >= group.GetTotalHits();
}

// --- Small forces, where there are more places to hold than groups

struct TSurroundings {
    int GroupsLacking = 0;
    int AverageThreat = 0; ///< to the places of value
};

TSurroundings Survey(const TFaction& faction, int centreUID) {
    constexpr int Radius = 4;
    const TRegionCmns& regions = *GameSim->Regions;
    int lacking = 0, threats = 0, places = 0;
    for (int regionUID : RegionDefs.GetRegionsList(centreUID, Radius)) {
        const TRegion& region = faction.Regions->At(regionUID);
        if (regions.GetStrategicValue(faction, regionUID, ValueFor::Faction) > 0) {
            ++places;
            threats += region.AI.AIThreat;
        } else if (regions.HasHostileTroops(faction.UID, regionUID)) {
            ++lacking;
        }
        lacking -= CountWhere(region.Groups, [](const TGroup& group) { return group.CountLineUnits() > 0; });
    }
    return {lacking + places, threats / std::max(1, places)};
}

/// False when the group has no more to give.
bool DetachSmallForce(TGroup& group) {
    constexpr int ThreatKeptPercent = 75;
    if (group.CountLineUnits() == 0 || group.Count() < 2) return false;
    const int threat = HomeOf(group).AI.AIThreat, strength = group.GetStrength();
    const int perLineUnit = strength / group.CountLineUnits();
    if (strength - perLineUnit < threat) return false;
    const TSurroundings around = Survey(OwnerOf(group), group.StartSubSpace);
    if (around.GroupsLacking <= 0) return false;

    TUnit* unit = nullptr;
    for (int subType : {SubType::Militia, SubType::Cavalry, SubType::Irregular, SubType::Regular})
        if (!unit) unit = PickOfSubType(group, subType, PickCriterion::Strength);
    if (!unit) return true;
    if (unit->IsLineUnit() && unit->GetPower() >= around.AverageThreat &&
        unit->GetPower() <= strength - PercentOf(threat, ThreatKeptPercent)) {
        LogSegment("Small Force Segment I", DetachUnit(*unit, unit->GetDisplayName()));
    } else if (ldrCommandMaximaRank1 * perLineUnit > around.AverageThreat) {
        if (const TGroup* segment = group.Split({.LineCount = ldrCommandMaximaRank1,
                                                 .LineKeep = 1,
                                                 .ArtilleryCount = 1,
                                                 .ArtilleryKeep = AI::GetNeededSupport(group, SubType::Artillery),
                                                 .SupplyCount = 1,
                                                 .SupplyKeep = AI::GetNeededSupport(group, SubType::Supply)}))
            LogSegment("Small Force Segment II", *segment);
    }
    RefreshRegionOf(group);
    return true;
}

// --- Large forces, which their commanders cannot handle

bool IsUnwieldy(const TGroup& group) {
    return group.GetStackCmdPenaltyDefault() >= (aiUsesFronts ? 1 : OwnerOf(group).GetAILimit());
}

/// False when the group has no more to give.
bool DetachLargeForce(TGroup& group) {
    constexpr int PenaltyPerUnit = 3, TooWeak = 25;
    const int count = std::max(1, group.GetStackCmdPenaltyDefault() / PenaltyPerUnit);
    TGroup* segment = group.Split({.LineCount = count,
                                   .ArtilleryCount = std::max(1, count / 2),
                                   .ArtilleryKeep = AI::GetNeededSupport(group, SubType::Artillery),
                                   .SupplyCount = std::max(1, count / 3),
                                   .SupplyKeep = AI::GetNeededSupport(group, SubType::Supply)});
    if (!segment) return IsUnwieldy(group);
    if (segment->CountLineUnits() > 0 && segment->GetStrength() > TooWeak)
        LogSegment("Large Force Segment", *segment);
    else
        group.AddGroup(*segment, FreeEmpty::Yes);
    RefreshRegionOf(group);
    return IsUnwieldy(group);
}

/// Each group gets as many turns as its weight, in an order drawn by lot.
void DetachInTurn(TRandomPntBag<TGroup>& bag, bool (*detach)(TGroup&)) {
    while (TGroup* group = bag.Draw(RemoveDrawn::Yes))
        if (group->Killed || !detach(*group)) bag.Remove(group, RemoveAll::Yes);
}

// --- Reserves

int CountSupport(const TGroup& group, int subType) {
    return subType == SubType::Supply ? group.CountSupplySources() : group.CountUnitsOfSubTypes({subType});
}

bool MayGiveReserves(const TGroup& group) {
    const bool loneStaff = group.Count() == 1 && group.CountElementsOfFamilies({Family::GHQ, Family::HQDiv}) > 0;
    return RegionDefs.IsLandRegion(group.StartSubSpace) && LockOf(group) < LockLevel::Weak && !loneStaff &&
           LocalRatioAt(group) > 1;
}

bool IsSmallEnoughForReserve(const TGroup& group, int subType) {
    constexpr int MostLineSize = 3, MostSupport = 2;
    return group.IsPlainStack() && group.GetCommandCapacity() <= ldrCommandMaximaRank1 + 1 &&
           group.CountLineUnits(CountUnitsBy::Size) <= MostLineSize && CountSupport(group, subType) <= MostSupport;
}

TUnit* PickSurplusUnit(const TGroup& group, int subType) {
    constexpr int Draws = 2;
    for (int draw = 0; draw < Draws; ++draw)
        if (TUnit* unit = PickOfSubType(group, subType, PickCriterion::Equal);
            !unit || subType != SubType::Supply || unit->IsSupplySource())
            return unit;
    return nullptr;
}

TUnit* PickEscort(const TGroup& group) {
    constexpr double SafeAlone = 2.5, RegularsToSpare = 1.5;
    constexpr int MostSize = 3;
    const double ratio = LocalRatioAt(group);
    if (ratio > SafeAlone || group.Count() < 2) return nullptr;
    if (TUnit* militia = PickOfSubType(group, SubType::Militia, PickCriterion::Equal)) return militia;
    TUnit* regular = PickOfSubType(group, SubType::Regular, PickCriterion::Need);
    return regular && regular->GetSize() <= MostSize && ratio > RegularsToSpare ? regular : nullptr;
}

void FormReserve(TGroup& group, int subType, const char* sort) {
    if (group.GetAgendas().HasKindIn({Goal::ReserveArty, Goal::ReserveSupply}) ||
        CountSupport(group, subType) <= AI::GetNeededSupport(group, subType))
        return;
    const bool whole = IsSmallEnoughForReserve(group, subType);
    TUnit* unit = !whole && group.Count() >= 2 ? PickSurplusUnit(group, subType) : nullptr;
    if (!whole && !unit) return;
    TGroup& reserve = whole ? group : DetachUnit(*unit, unit->GetDisplayName());
    if (TUnit* escort = whole ? nullptr : PickEscort(group)) reserve.AddUnit(*escort, UpdateLevel::Full);
    AI::AddReserveAgenda(reserve);
    AI::LogAI({"_SSP_", Concat("Created ", sort, " Reserve", whole ? " (whole group): " : ": "), Named(reserve), "in",
               Named(HomeOf(reserve))});
}

} // namespace

bool TAIEngine::SplitGroups(TFaction& faction, TArea& theater) {
    constexpr TAIStep Step{"SplitGroups", "Entering SplitGroups (_SPG_)", "Ended SplitGroups", Gate::Troops};
    constexpr int PenaltyPerTry = 5;
    return RunStep(Step, Pass, &theater, [&] {
        TRandomPntBag<TGroup> bag;
        for (TGroup* group : MobileLandGroupsIn(faction, theater))
            if (MayBeSplit(*group, LockLevel::Weak)) bag.Add(group, group->CountLineUnits());
        DetachInTurn(bag, DetachSmallForce);

        for (TGroup* group : MobileLandGroupsIn(faction, theater))
            if (MayBeSplit(*group, LockLevel::Normal) && IsUnwieldy(*group))
                bag.Add(group, std::max(1, group->GetStackCmdPenaltyDefault() / PenaltyPerTry));
        DetachInTurn(bag, DetachLargeForce);
    });
}

bool TAIEngine::SplitSupports(TFaction& faction, TArea& theater) {
    constexpr TAIStep Step{"SplitSupports", " ", "Ended Split Supports", Gate::Troops, Timed::No};
    constexpr int Passes = 2;
    if (Pass.AtPeace) return true;
    return RunStep(Step, Pass, &theater, [&] {
        LogAI({"Start of AI Split Supports (_SSP_)"});
        for (TGroup* group : LastToFirst(MobileLandGroupsIn(faction, theater))) {
            if (!MayGiveReserves(*group)) continue;
            for (int pass = 0; pass < Passes; ++pass) FormReserve(*group, SubType::Artillery, "Arty");
            for (int pass = 0; pass < Passes; ++pass) FormReserve(*group, SubType::Supply, "Supply");
        }
    });
}

int TAIEngine::GetNeededSupport(const TGroup& group, int subType) {
    constexpr int LeastTroops = 2;
    constexpr double TroopsPerUnit = 4;
    if (subType != SubType::Artillery && subType != SubType::Supply) {
        LogMsg({"TAIEngine.GetNeededSupport", "Unsupported (!) support type"}, Warning, HostLog);
        return 0;
    }
    const int troops = subType == SubType::Artillery ? group.CountLineUnits(CountUnitsBy::Size)
                                                     : group.Count() - group.CountLeaderOnlyUnits();
    return troops < LeastTroops ? 0 : Round((troops - LeastTroops) / TroopsPerUnit) + 1;
}

void TAIEngine::AddReserveAgenda(TGroup& group) {
    int kind = Goal::None;
    if (CountSupport(group, SubType::Artillery) > 0)
        kind = Goal::ReserveArty;
    else if (CountSupport(group, SubType::Supply) > 0)
        kind = Goal::ReserveSupply;
    else
        LogAI({"_SSP_", "Group", Named(group), "in", Named(HomeOf(group)), "must be either an artillery or a supply"});
    AddAgenda(group, {.Kind = kind, .Region = group.StartSubSpace, .Lock = LockLevel::Weak});
}
