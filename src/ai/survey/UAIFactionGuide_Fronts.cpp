// Drawing a faction's fronts. Each grows from a city next to the enemy, its primary anchor, to the strong points around
// it and from the two outermost of these along the border.
#include "ai/UAIFactionGuide.h"
#include "factions/UFaction.h"
#include "forces/UForceRules.h"
#include "game/UGameSim.h"

namespace {

using Strict = TAIFactionGuide::Strict;
using RequireWar = TAIFactionGuide::RequireWar;

bool IsEnemyLand(const TFaction& faction, int regionUID) {
    return faction.IsAtWarWith(GameSim->Regions->GetOwner(regionUID));
}

int Distance(int firstUID, int secondUID) {
    return RegionDefs.GetDistance(firstUID, secondUID);
}

const std::string& NameOf(int regionUID) {
    return RegionDefs.Get(regionUID)->Name;
}

int SiteScore(const TFaction& faction, const TRegion& region) {
    const TStructure* fort = region.FindFort();
    return region.Structures.Count() + 3 * faction.GetObjectiveValue(region.UID) +
           2 * GameSim->Regions->GetOwnedVP(faction, region.UID) + (fort ? 5 * fort->Level : 0);
}

/// The best border city, then those of at least a third of its worth that lie far from it and from the one before.
std::vector<int> FindPrimaryAnchors(const TFaction& faction) {
    constexpr int LeastDistance = 500;
    TDoubleList cities;
    for (const TRegion* region : *faction.Regions) {
        if (!region->FindCity()) continue;
        const std::vector<int> around = RegionDefs.GetAdjLandRegionsList(region->UID);
        if (std::any_of(around.begin(), around.end(), [&](int next) { return IsEnemyLand(faction, next); }))
            cities.Add(region->UID, faction.AI.Guide->GetAnchorValue(*region));
    }
    if (cities.IsEmpty()) return {};
    const auto best = *std::max_element(cities.begin(), cities.end(), [](auto a, auto b) { return a.Value < b.Value; });
    std::vector<int> anchors{best.Key};
    for (const auto& [city, value] : cities)
        if (3 * value > best.Value && Distance(city, best.Key) > LeastDistance &&
            Distance(city, anchors.back()) > LeastDistance)
            anchors.push_back(city);
    return anchors;
}

class TFrontLine {
public:
    TFrontLine(const TFaction& faction, int anchorUID) : Faction(faction), Anchor(anchorUID), Line{anchorUID} {}

    /// Without two strong points apart, the front is its anchor alone and marks nothing.
    std::vector<int> Draw() {
        const auto [first, second] = FarthestPair(FindSecondaryAnchors());
        if (first == NoUID) return Line;
        LogMsg({"<Farther Apart> Anchor Region 1", first, NameOf(first)});
        LogMsg({"<Farther Apart> Secondary Anchor Region 2", second, NameOf(second)});
        Line.insert(Line.end(), {first, second});
        Tail = first;
        Extend(first, "Extending First secondary chain:");
        Extend(second, "Extending Second secondary chain:");
        PutInOrder();
        FillGaps();
        std::erase_if(Line, [&](int regionUID) {
            return ValueOf(regionUID, Strict::No, RequireWar::No) <= 0 ||
                   GameSim->Regions->GetItem(regionUID).IsBlocked();
        });
        Mark();
        return Line;
    }

private:
    int ValueOf(int regionUID, Strict strict, RequireWar requireWar) const {
        return Faction.AI.Guide->GetSecondaryAnchorValue(Faction.Regions->At(regionUID), strict, requireWar);
    }

    std::vector<int> FindSecondaryAnchors() const {
        std::vector<int> anchors = RegionDefs.GetRegionsList(Anchor, 4);
        for (int index = CountOf(anchors) - 1; index >= 0; --index) {
            if (const int value = ValueOf(anchors[index], Strict::Yes, RequireWar::No); value > 0)
                LogMsg({"Secondary Anchor Region", anchors[index], NameOf(anchors[index]), value});
            else
                anchors.erase(anchors.begin() + index);
        }
        return anchors;
    }

    static std::pair<int, int> FarthestPair(const std::vector<int>& regionUIDs) {
        std::pair pair{NoUID, NoUID};
        int farthest = 0;
        for (int first = 0; first < CountOf(regionUIDs); ++first)
            for (int second = first + 1; second < CountOf(regionUIDs); ++second)
                if (const int distance = Distance(regionUIDs[first], regionUIDs[second]); distance > farthest) {
                    pair = {regionUIDs[first], regionUIDs[second]};
                    farthest = distance;
                }
        return pair;
    }

    /// The farthest border region within two links that leads no nearer to the anchor.
    int NextOutwards(int endUID, Strict strict) const {
        int found = NoUID, farthest = 0;
        for (int near : RegionDefs.GetRegionsList(endUID, 2)) {
            if (Distance(near, endUID) <= farthest || Distance(near, Anchor) < Distance(endUID, Anchor)) continue;
            if (ValueOf(near, strict, RequireWar::Yes) <= 0) continue;
            found = near;
            farthest = Distance(near, endUID);
        }
        return found;
    }

    void Extend(int endUID, const char* label) {
        for (;;) {
            int next = NextOutwards(endUID, Strict::Yes);
            if (next == NoUID) next = NextOutwards(endUID, Strict::No);
            if (next == NoUID || Line.Contains(next)) return;
            Line.push_back(next);
            Tail = std::exchange(endUID, next);
            LogMsg({label, "New tertiary found", next, NameOf(next)});
        }
    }

    /// From the tail always on to the nearest; the last one goes to the nearer end.
    void PutInOrder() {
        TIntList left = std::exchange(Line, {Tail});
        while (left.Count() > 1) {
            const auto nearest = std::min_element(left.begin(), left.end(), [&](int a, int b) {
                return Distance(a, Line.back()) < Distance(b, Line.back());
            });
            Line.AddUnique(*nearest);
            left.erase(nearest);
        }
        const int last = left.front();
        Line.insert(Distance(last, Line.back()) < Distance(last, Line.front()) ? Line.end() : Line.begin(), last);
    }

    /// A region next to `fromUID` on the way to `toUID` that the front lacks, or NoUID.
    int FindGap(int fromUID, int toUID) const {
        constexpr int TooFar = 9999;
        int closest = NoUID, second = NoUID;
        int closestDistance = TooFar, secondDistance = TooFar;
        for (int near : RegionDefs.GetRegionsList(fromUID, 1)) {
            if (!RegionDefs.IsLandRegion(near)) continue;
            if (const int distance = Distance(near, toUID); distance < closestDistance) {
                closest = near;
                closestDistance = distance;
            } else if (distance < secondDistance) {
                second = near;
                secondDistance = distance;
            }
        }
        if (second != NoUID &&
            ValueOf(closest, Strict::No, RequireWar::Yes) < ValueOf(second, Strict::No, RequireWar::Yes))
            closest = second;
        if (!Line.Contains(closest)) return closest;
        return Line.Contains(second) ? NoUID : second;
    }

    void FillGaps() {
        constexpr int MostIterations = 4;
        for (int iteration = 1; iteration <= MostIterations; ++iteration) {
            LogMsg({"Filling gaps - ITERATION", iteration, "/", MostIterations, "(abs. max)"});
            const TIntList before = Line;
            for (int index = before.Count() - 1; index > 0; --index) {
                const int current = before[index], previous = before[index - 1];
                LogMsg({"Checking", current, NameOf(current), ">", previous, NameOf(previous)});
                const int gap = FindGap(current, previous);
                if (gap == NoUID) continue;
                Line.InsertInt(std::max(0, Line.IndexOf(current) - 1), gap);
                LogMsg({"Adding fill-gap region", gap, NameOf(gap)});
            }
            if (Line.Count() == before.Count()) return;
        }
    }

    void Mark() const {
        for (int regionUID : Line) {
            TRegionAIValues& values = Faction.Regions->At(regionUID).AI;
            values.IsFront = values.IsFrontZone = true;
            for (int next : RegionDefs.GetAdjLandRegionsList(regionUID))
                Faction.Regions->At(next).AI.IsFrontZone = true;
        }
    }

    const TFaction& Faction;
    const int Anchor;
    TIntList Line;
    int Tail = NoUID; ///< near one end of the line
};

} // namespace

int TAIFactionGuide::GetAnchorValue(const TRegion& region) const {
    const TStructure* city = region.FindCity();
    return city ? city->Level - 1 + SiteScore(*Faction, region) : -1;
}

int TAIFactionGuide::GetSecondaryAnchorValue(const TRegion& region, Strict strict, RequireWar requireWar) const {
    constexpr int EnemyBorder = 100, NaturalBorder = 25, OpenCountry = 2;
    if (IsEnemyLand(*Faction, region.UID) || RegionDefs.IsWaterRegion(region.UID)) return -1;
    int border = 0;
    bool touchesEnemy = false, touchesOwn = false;
    for (const TRegionLink& link : region.GetDef().Links) {
        const TRegionCmn& next = GameSim->Regions->GetItem(link.UID);
        if (IsEnemyLand(*Faction, link.UID)) {
            border += EnemyBorder;
            touchesEnemy = true;
        } else if (next.BlockState == Block::ByEvent || RegionDefs.IsWaterRegion(link.UID)) {
            border += NaturalBorder;
        }
        touchesOwn |= next.Owner == Faction;
    }
    if (!touchesOwn || border == 0 || (requireWar == RequireWar::Yes && !touchesEnemy)) return -1;
    return PercentOf(SiteScore(*Faction, region) + (strict == Strict::Yes ? 0 : OpenCountry), border);
}

std::vector<std::vector<int>> TAIFactionGuide::CreateFrontsLists() const {
    std::vector<std::vector<int>> fronts;
    const char* phase = "Preparing lists";
    try {
        for (TRegion* region : *Faction->Regions) region->AI.IsFront = region->AI.IsFrontZone = false;
        phase = "Determining Best Primary Anchor";
        const std::vector<int> anchors = FindPrimaryAnchors(*Faction);
        phase = "Determining others Primary Anchors (additional fronts)";
        for (int anchor : anchors) {
            LogMsg({"Front #", fronts.size() + 1, "/", anchors.size(), "calculations:", "Primary Anchor Region", anchor,
                    NameOf(anchor)});
            fronts.push_back(TFrontLine(*Faction, anchor).Draw());
        }
    } catch (const std::exception& failure) {
        LogMsg({"TAIFactionGuide.CreateFrontsLists", "Exception caught:", failure.what(), phase, Faction->GetName()},
               Error);
    }
    return fronts;
}
