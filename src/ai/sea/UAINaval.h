// What the naval steps of the computer opponent all ask of fleets and coasts. For their .cpp files.
#pragma once

#include "ai/UAIFactionGuide.h"
#include "ai/UAIGroups.h"
#include "ai/UAIStep.h"
#include "ai/survey/UAITheaters.h"
#include "forces/UForceRules.h"
#include "game/UGameSim.h"
#include "world/map/UArea.h"

namespace Navy {

/// At or below this condition, in percent, ships go home.
inline constexpr int DamagedCondition = 33;
/// With supplies for fewer turns, they do too.
inline constexpr int LeastSupplyTurns = 2;
/// How long a force may take to gather for a landing.
inline constexpr int StagingTurns = 8;
/// The strength of a landing force, in multiples of the need.
inline constexpr int Sufficient = 2, Ample = 4, Overwhelming = 6;

/// An agenda without worth does not count.
inline bool HasGoal(const TGroup& group, TGoalSet goals) {
    return group.GetAgendas().BestOfKinds(goals) != nullptr;
}

inline bool AgentAllows(const TGroup& group, const TRegion& region) {
    return region.GetFaction().AI.Guide->Agents.IsRegionAllowedFor(group, region.UID);
}

/// `estimate` is what the landing is taken to need while nobody has seen the beach.
inline int GetLandingNeed(const TRegion& beach, int estimate) {
    if (beach.HasNoNeighbourhoodValue(ForceKind::Land)) return estimate;
    return std::max(estimate / 2, beach.AI.AIOppPower);
}

inline int GetLaunchNeed(const TRegion& beach) {
    return GetLandingNeed(beach, Round(beach.AI.AINeed / 2.0));
}

inline int FitnessForVoyage(int days, int bonus = 0) {
    return Clamp(100 + bonus - days, 10, 100);
}

/// The region that takes the fleet the fewest days; nothing when it can reach none.
inline TRegion* FindNearest(TAIEngine& engine, TGroup& fleet, const std::vector<int>& regionUIDs) {
    int nearest = NoUID, fewestDays = Impassable;
    for (int regionUID : regionUIDs)
        if (const int days = engine.GetPathCost(fleet, regionUID); days < fewestDays)
            nearest = regionUID, fewestDays = days;
    return HomeOf(fleet).GetFaction().Regions->Fetch(nearest);
}

/// The highest score first; equals stay in the order added.
template <class Item>
class TShortlist {
public:
    void Add(Item& item, int score) { Entries.emplace_back(&item, score); }

    std::vector<Item*> Best(int count) {
        std::stable_sort(Entries.begin(), Entries.end(),
                         [](const auto& a, const auto& b) { return a.second > b.second; });
        std::vector<Item*> best;
        for (int index = 0; index < std::min(count, CountOf(Entries)); ++index) best.push_back(Entries[index].first);
        return best;
    }
    std::vector<Item*> All() { return Best(CountOf(Entries)); }

private:
    std::vector<std::pair<Item*, int>> Entries;
};

/// Ships that leave a fleet. Their own fleet is made when the first of them goes.
class TDetachment {
public:
    explicit TDetachment(TGroup& source) : Source(source) {}

    void Take(TUnit& unit) {
        if (!Fleet)
            Fleet =
                Need(Source.GetFaction(), "faction of a fleet")
                    .CreateGroup(HomeOf(Source), NewUID, Posture::Defensive, Shelter::No, 0, ForceKind::Naval, GenName);
        Need(Fleet, "new fleet").AddUnit(unit, UpdateLevel::Full);
    }

    void Rejoin() {
        if (Fleet) Source.AddGroup(*std::exchange(Fleet, nullptr), FreeEmpty::Yes);
    }

    TGroup& Source;
    TGroup* Fleet = nullptr;
};

} // namespace Navy
