// Choosing one region or one group by criteria. Travel time is dear to find, so only the few best are charged with it.
#include "ai/UAIEngine.h"
#include "ai/UAIFactionGuide.h"
#include "ai/UAIGroups.h"
#include "ai/survey/UAITheaters.h"
#include "factions/UFaction.h"
#include "forces/UForceRules.h"
#include "foundation/lists/URandomBag.h"
#include "game/UGameSim.h"
#include "world/map/UArea.h"

#include <cmath>
#include <optional>

namespace {

template <class Item>
class TCandidates {
public:
    void Add(Item& item, std::int64_t value) { Entries.push_back({&item, value}); }

    /// `change` takes a candidate and its value, and gives the new value.
    template <class Change>
    void Weigh(Change change) {
        for (TEntry& entry : Entries) entry.Value = change(*entry.Object, entry.Value);
    }

    /// `replace` gives what takes a candidate's place; nothing drops it.
    template <class Replace>
    void Exchange(Replace replace) {
        for (TEntry& entry : Entries) entry.Object = replace(*entry.Object);
        std::erase_if(Entries, [](const TEntry& entry) { return !entry.Object; });
    }

    void ScaleTo100() {
        std::int64_t largest = 1;
        for (const TEntry& entry : Entries) largest = std::max(largest, entry.Value);
        for (TEntry& entry : Entries) entry.Value = entry.Value * 100 / largest;
    }

    /// A list of the best few.
    TCandidates Finalists() {
        Sort();
        TCandidates finalists;
        finalists.Entries.assign(Entries.begin(), Entries.begin() + std::min(CountOf(Entries), MostFinalists()));
        return finalists;
    }

    void Remove(const Item& item) {
        std::erase_if(Entries, [&](const TEntry& entry) { return entry.Object == &item; });
    }

    /// Keeps only the best, and halves their values for each turn of the way.
    template <class Days>
    void ChargeTravelTime(Days daysFor) {
        constexpr int LossPerTurn = 50;
        Sort();
        Entries.resize(std::min(CountOf(Entries), MostFinalists()));
        Weigh([&](Item& item, std::int64_t value) {
            const int days = daysFor(item);
            return days >= Impassable ? 0 : Trunc(TAIEngine::ApplyTimePenalty(days, LossPerTurn, value));
        });
    }

    Item* Best() {
        Sort();
        return !Entries.empty() && Entries.front().Value > 0 ? Entries.front().Object : nullptr;
    }

private:
    struct TEntry {
        Item* Object = nullptr;
        std::int64_t Value = 0;
    };

    static int MostFinalists() { return AIExtendTime ? 8 : 6; }

    void Sort() {
        const auto isBetter = [](const TEntry& a, const TEntry& b) { return a.Value > b.Value; };
        if (!std::is_sorted(Entries.begin(), Entries.end(), isBetter))
            std::stable_sort(Entries.begin(), Entries.end(), isBetter);
    }

    std::vector<TEntry> Entries;
};

/// Nothing for what is no candidate.
using TWorth = std::optional<int>;

TWorth IfPositive(int value) {
    return value > 0 ? TWorth(value) : std::nullopt;
}

// --- Regions

const char* ObjectionTo(unsigned criteria) {
    constexpr unsigned Selections = rpcAddAllLand | rpcAddAllWater | rpcSupply | rpcOwnHarbor | rpcOppHarbor |
                                    rpcAnyOwnHarbor | rpcFriendlyStruc | rpcEnemyStruc;
    const auto both = [&](unsigned first, unsigned second) { return (criteria & first) && (criteria & second); };
    if (both(rpcAddAllLand, rpcSupply)) return "Pick Region, can't combine rpcAddAllLand & rpcSupply";
    if (both(rpcAddAllWater, rpcOwnHarbor)) return "Pick Region, can't combine rpcAddAllWater & rpcOwnHarbor";
    if (both(rpcAddAllWater, rpcOppHarbor)) return "Pick Region, can't combine rpcAddAllWater & rpcOppHarbor";
    return criteria & Selections ? nullptr : "Pick Region, Need a selection criteria";
}

TWorth WorthAsOwnHarbor(const TFaction& faction, const TRegion& region, const TGroup* group, unsigned criteria,
                        TIntList* excluded) {
    if (group && !faction.AI.Guide->Agents.IsRegionAllowedFor(*group, region.UID)) {
        if (excluded) excluded->push_back(region.UID);
        return std::nullopt;
    }
    if (region.AI.AIOwnHarbor <= 0) return std::nullopt;
    const int value = criteria & rpcAnyOwnHarbor ? 100 : region.AI.AIOwnHarbor;
    const TArea* theater = FindAITheaterOfRegion(faction, region.UID);
    return theater && theater->AI.Staging && theater->AI.StagingRegion == &region ? 2 * value : value;
}

TWorth WorthAsSupplySource(const TFaction& faction, int regionUID) {
    const TFaction* owner = GameSim->Regions->GetOwner(regionUID);
    if (!owner || (owner != &faction && !faction.HasSupplyFrom(*owner))) return std::nullopt;
    const int supply = owner->Regions->At(regionUID).GetAvailableSupply();
    return supply > 0 ? TWorth(Round(std::sqrt(supply))) : std::nullopt;
}

TWorth WorthOf(const TFaction& faction, const TRegion& region, const TGroup* group, unsigned criteria,
               TIntList* excluded) {
    const TRegionCmns& regions = *GameSim->Regions;
    constexpr auto AnyStructure = TRegionCmns::JudgeBy::AnyStructure;
    const auto fullIf = [](bool qualifies) { return IfPositive(qualifies ? 100 : 0); };
    if (criteria & rpcAddAllLand) return fullIf(RegionDefs.IsLandRegion(region.UID));
    if (criteria & rpcFriendlyStruc)
        return fullIf(regions.IsAlliedStructureRegion(faction.UID, region.UID, AnyStructure));
    if (criteria & rpcEnemyStruc) return fullIf(regions.IsEnemyStructureRegion(faction.UID, region.UID, AnyStructure));
    if (criteria & rpcAddAllWater) return fullIf(!RegionDefs.IsLandRegion(region.UID));
    if (criteria & (rpcOwnHarbor | rpcAnyOwnHarbor))
        return WorthAsOwnHarbor(faction, region, group, criteria, excluded);
    if (criteria & rpcOppHarbor) return IfPositive(region.AI.AIOppHarbor);
    return WorthAsSupplySource(faction, region.UID);
}

void WeighRegions(TCandidates<TRegion>& candidates, unsigned criteria) {
    constexpr struct {
        RegionCriterion Criterion;
        int TRegionAIValues::* Figure;
    } Weightings[] = {
        {rpcThreat, &TRegionAIValues::AIThreat},   {rpcLowThreat, &TRegionAIValues::AIThreat},
        {rpcNeed, &TRegionAIValues::AINeed},       {rpcSelfVal, &TRegionAIValues::AISelfVal},
        {rpcOwnerVal, &TRegionAIValues::AIOwnVal}, {rpcOwnPower, &TRegionAIValues::AIOwnPower},
    };
    candidates.ScaleTo100();
    for (const auto& weighting : Weightings) {
        if (!(criteria & weighting.Criterion)) continue;
        candidates.Weigh([&](const TRegion& region, std::int64_t value) {
            const double root = std::sqrt(std::max(1, region.AI.*weighting.Figure));
            return weighting.Criterion == rpcLowThreat ? Round64(value * 1000 / root) : value * Round(root);
        });
        candidates.ScaleTo100();
    }
}

TRegion* DrawWaterBeside(const TRegion& region, const TGroup& group) {
    TRandomBag waters;
    for (int water : RegionDefs.GetAdjWaterRegionsList(region.UID)) waters.Add(water);
    while (!waters.IsEmpty())
        if (const int water = waters.DrawOnce(); group.CanAllUnitsMove(water, WithPartner::Yes))
            return region.GetFaction().Regions->Fetch(water);
    return nullptr;
}

// --- Groups

bool HasCommandEnough(const TGroup& group) {
    const int promised = group.AI.PlannedCommandBonus;
    return group.GetLeadersCommandSurplus() + promised > 0 ||
           (!group.IsGHQStack() && group.IsOverCommandCap() && promised > 0);
}

/// The excluded groups must be sorted.
bool Qualifies(const TGroup& group, const TGroupSearch& search) {
    const unsigned criteria = search.Criteria;
    if (&group == search.Reference || group.GetKind() != search.Kind ||
        std::ranges::binary_search(search.Excluded, group.UID))
        return false;
    const TAIAgendas& agendas = group.GetAgendas();
    if (agendas.MaxLock() > search.MaxLock) return false;
    if (!search.Goals.IsEmpty() && !agendas.HasKindIn(search.Goals)) return false;
    if (!IsMobile(group)) return false;
    if ((criteria & pgcActivated) && rulActivationLevel != 0 && !group.IsActivated()) return false;
    if (criteria & (group.IsPlainStack() ? pgcNoPlainStack : pgcPlainStackOnly)) return false;
    return !(criteria & (pgcCmdPenalty | pgcCommandFit)) || !HasCommandEnough(group);
}

TWorth WorthOf(const TGroup& group, unsigned criteria) {
    if (criteria & pgcLineUnits)
        return group.CountLineUnits() > 0 ? TWorth(group.CountLineUnits(CountUnitsBy::Size) * 100) : std::nullopt;
    if (criteria & pgcSubTypeUnits) return IfPositive(group.CountUnitsOfSubTypes({SubType::Artillery}) * 100);
    if (criteria & pgcSupplySources) return IfPositive(group.CountSupplySources() * 100);
    if (criteria & pgcStrength) return group.GetStrength();
    if (criteria & pgcRootStrength) return Round(std::sqrt(group.GetStrength()));
    if (criteria & pgcGHQStrength)
        return group.IsGHQStack() ? TWorth(group.GetStrengthWithChildHQs(CorpsAtHandRadius)) : std::nullopt;
    if (criteria & pgcAnyGroup) return 1;
    LogMsg({"TAIEngine.PickGroup: Group", group.UID, group.GetName(), "no weighting criteria"});
    return std::nullopt;
}

std::int64_t WeighByThreat(const TGroup& group, std::int64_t value, const TGroupSearch& search) {
    const int threat = Need(group.pStartRegion(), "region of a group").AI.AIThreat;
    if (!(search.Criteria & pgcThreatCap)) return Round64(double(value) * threat / 100);
    const int strength = group.GetStrength() + (search.Reference ? search.Reference->GetStrength() : 0);
    return strength < threat ? Round64(double(value) * strength / threat) : value;
}

/// An army in all but the general.
bool AwaitsGeneral(const TGroup& group) {
    constexpr int LeastSize = 8;
    return group.IsPlainStack() && group.HasElementOfFamily(Family::GHQ) &&
           group.CountLeaderUnits(TSubUnit::MaxLeaderRank) == 0 && TroopSizeOf(group) >= LeastSize;
}

std::int64_t WeighByCommandFit(const TGroup& group, std::int64_t value, const TGroup& leaders) {
    constexpr int FitFactor = 4, LeaderlessFactor = 3;
    if (!leaders.HasCommandNationTag(group.GetUnitNationTags())) value /= FitFactor;
    if (AwaitsGeneral(group) && leaders.CountLeaderUnits(TSubUnit::MaxLeaderRank) > 0) value *= FitFactor;
    if (group.HasUncommandedNationTag(leaders.GetCommandNationTags())) return value * FitFactor;
    return leaders.GetCommander() && !group.GetCommander() ? value * LeaderlessFactor : value;
}

TCandidates<TGroup> CollectGroups(const TFaction& faction, TGroupSearch search) {
    // Who tries one group after the other soon excludes a hundred.
    std::vector<int> excluded(search.Excluded.begin(), search.Excluded.end());
    std::ranges::sort(excluded);
    search.Excluded = excluded;

    TCandidates<TGroup> candidates;
    for (int regionUID : RegionDefs.GetRegionsList(search.Centre, search.Depth)) {
        const TRegion* region = faction.Regions->Find(regionUID);
        if (!region || region->Groups.empty()) continue;
        if (search.Kind == ForceKind::Land && !RegionDefs.IsLandRegion(regionUID)) continue;
        for (TGroup* group : region->Groups)
            if (const TWorth worth = Qualifies(*group, search) ? WorthOf(*group, search.Criteria) : std::nullopt)
                candidates.Add(*group, *worth);
    }
    return candidates;
}

} // namespace

TRegion* TAIEngine::PickRegion(TFaction& faction, std::span<const int> regionUIDs, TGroup* group, unsigned criteria,
                               TIntList* excluded) {
    if (const char* objection = ObjectionTo(criteria)) {
        LogAI({objection}, Error);
        return nullptr;
    }
    TCandidates<TRegion> candidates;
    for (int regionUID : regionUIDs) {
        if (excluded && excluded->Contains(regionUID)) continue;
        TRegion& region = faction.Regions->At(regionUID);
        if (const TWorth worth = WorthOf(faction, region, group, criteria, excluded)) candidates.Add(region, *worth);
    }
    WeighRegions(candidates, criteria);

    if (!(criteria & (rpcAdjWater | rpcTravelTime))) return candidates.Best();
    TGroup& traveller = Need(group, "group to pick a region for");
    if (criteria & rpcAdjWater)
        candidates.Exchange([&](const TRegion& region) { return DrawWaterBeside(region, traveller); });
    if (criteria & rpcTravelTime) {
        const TAIAgents& agents = faction.AI.Guide->Agents;
        candidates.Exchange(
            [&](TRegion& region) { return agents.IsRegionAllowedFor(traveller, region.UID) ? &region : nullptr; });
        candidates.ChargeTravelTime([&](const TRegion& region) { return GetPathCost(traveller, region.UID); });
    }
    return candidates.Best();
}

TRegion* TAIEngine::PickRegionNear(TFaction& faction, int centreUID, int depth, TGroup* group, unsigned criteria,
                                   TIntList* excluded) {
    return PickRegion(faction, RegionDefs.GetRegionsList(centreUID, depth), group, criteria, excluded);
}

TGroup* TAIEngine::PickGroup(TFaction& faction, const TGroupSearch& search, const TGroupTest& suits) {
    TCandidates<TGroup> candidates = CollectGroups(faction, search);
    const unsigned criteria = search.Criteria;
    candidates.Weigh([&](const TGroup& group, std::int64_t value) {
        if (criteria & (pgcThreatCap | pgcThreatScale)) value = WeighByThreat(group, value, search);
        if (criteria & pgcCmdPenalty)
            value = Round64(double(value) * group.GetStackCmdPenalty(IncludePlanned::Yes) / 10);
        if (criteria & pgcCommandFit)
            value = WeighByCommandFit(group, value, Need(search.Reference, "reference group"));
        return value;
    });
    while (true) {
        TCandidates<TGroup> finalists = candidates.Finalists();
        if ((criteria & pgcTimeFromRef) && search.Reference)
            finalists.ChargeTravelTime(
                [&](const TGroup& group) { return GetPathCost(*search.Reference, group.StartSubSpace); });
        if (criteria & pgcTimeToCenter)
            finalists.ChargeTravelTime([&](TGroup& group) { return GetPathCost(group, search.Centre); });
        TGroup* best = finalists.Best();
        if (!best || best->IsEmpty()) return nullptr;
        if (!suits || suits(*best)) return best;
        candidates.Remove(*best);
    }
}
