// Turns the staircase of the grid into coasts and borders: relaxing, rivers, capes and bays, and then many small
// pushes.
#include "makegame/map/Outlines.h"

#include "makegame/map/FixedMaths.h"
#include "makegame/pictures/kit/Random.h"

#include <algorithm>
#include <array>
#include <map>
#include <span>

namespace makegame {

namespace {

constexpr int StepsPerSide = 40;

class TNet {
public:
    /// The more rounds of relaxing, the less is left of the staircase, and of what is narrow.
    TNet(const TMapPlan& plan, int seed, int rounds)
        : Plan(plan), Seed(seed), Width(plan.Grid.Width * plan.Grid.CellSize),
          Height(plan.Grid.Height * plan.Grid.CellSize) {
        Trace();
        Relax(rounds);
        Calm.assign(Points.size(), 1);
        for (const TRiver& river : FindRivers(plan)) DigRiver(river);
        DragCapes();
        Warp();
    }

    TOutlines Outlines() const {
        TOutlines outlines;
        outlines.Rings.resize(Plan.Regions.size());
        outlines.Corners.resize(Plan.Regions.size());
        std::vector<bool> isKept(Points.size());
        for (const int region : Order) {
            const std::vector<int> ring = RingOf(region);
            for (const int point : ring) outlines.Rings[region].push_back(Points[point]);
            for (const std::vector<int>& run : RunsOf(ring)) {
                const int other = StepFrom(region, run.front()).Beyond;
                if (other >= 0 && other < region) continue;
                Thin(run, isKept);
                if (other >= 0) outlines.Borders.push_back({region, other, SpotsOf(run)});
            }
        }
        for (const int region : Order)
            for (const int point : RingOf(region))
                if (isKept[point])
                    outlines.Corners[region].push_back(
                        {{Points[point].X.Rounded(), Points[point].Y.Rounded()}, StepFrom(region, point).Beyond});
        for (const auto& [region, line] : MiddleLines) outlines.Rivers.push_back({region, SpotsOf(line)});
        return outlines;
    }

private:
    struct TStep {
        int From, To, Beyond; ///< Beyond is the region on the other side, or -1
    };
    /// The points that a point is tied to.
    struct TTies {
        int Count = 0;
        std::array<int, 4> Points{};

        void Add(int point) {
            if (std::find(Points.begin(), Points.begin() + Count, point) == Points.begin() + Count)
                Points[Count++] = point;
        }
    };

    bool IsLand(int region) const { return Plan.GroundOf(region).Kind == GroundKind::Land; }

    // --- The net
    void Trace() {
        const TGrid& grid = Plan.Grid;
        std::map<std::pair<int, int>, int> index;
        const auto pointAt = [&](int x, int y) {
            const auto [entry, isNew] = index.try_emplace({x, y}, static_cast<int>(Points.size()));
            if (isNew) Points.push_back(TSpot{x, y} * grid.CellSize / StepsPerSide);
            return entry->second;
        };
        Steps.resize(Plan.Regions.size());
        for (int y = 0; y < grid.Height; ++y)
            for (int x = 0; x < grid.Width; ++x) {
                const int region = grid.At(x, y);
                const struct {
                    int X, Y, AlongX, AlongY;
                } sides[] = {{x, y, 1, 0}, {x + 1, y, 0, 1}, {x + 1, y + 1, -1, 0}, {x, y + 1, 0, -1}};
                for (const auto& side : sides) {
                    const int beyond = grid.At(x + side.AlongY, y - side.AlongX);
                    if (beyond == region) continue;
                    const auto stepPoint = [&](int step) {
                        return pointAt(side.X * StepsPerSide + side.AlongX * step,
                                       side.Y * StepsPerSide + side.AlongY * step);
                    };
                    if (Steps[region].empty()) Order.push_back(region);
                    for (int step = 0; step < StepsPerSide; ++step)
                        Steps[region].push_back({stepPoint(step), stepPoint(step + 1), beyond});
                }
            }
        Tie();
    }

    void Tie() {
        Ties.resize(Points.size());
        CoastTies.resize(Points.size());
        NextStep.resize(Plan.Regions.size());
        for (const int region : Order)
            for (const TStep& step : Steps[region]) {
                NextStep[region][step.From] = &step - Steps[region].data();
                Ties[step.From].Add(step.To);
                Ties[step.To].Add(step.From);
                if (step.Beyond >= 0 && IsLand(region) != IsLand(step.Beyond)) CoastTies[step.From].Add(step.To);
            }
    }

    const TStep& StepFrom(int region, int point) const { return Steps[region][NextStep[region].at(point)]; }
    bool IsJunction(int point) const { return Ties[point].Count > 2; }

    /// What moves a point leaves it on the edge of the map.
    void Move(int point, TSpot way) {
        TSpot& spot = Points[point];
        if (spot.X > 0 && spot.X < Width) spot.X += way.X;
        if (spot.Y > 0 && spot.Y < Height) spot.Y += way.Y;
    }

    /// Each point goes towards the middle of its neighbours; one on a coast heeds only the coast.
    void Relax(int rounds) {
        for (TSpots before; rounds > 0; --rounds) {
            before = Points;
            for (int point = 0; point < std::ssize(before); ++point) {
                const TTies& ties = CoastTies[point].Count ? CoastTies[point] : Ties[point];
                TSpot sum;
                for (int tie = 0; tie < ties.Count; ++tie) sum += before[ties.Points[tie]];
                Move(point, (sum / ties.Count - before[point]) * .9);
            }
        }
    }

    // --- Rivers
    /// Squeezes the plane towards the river's axis and swings it from side to side.
    void DigRiver(const TRiver& river) {
        const TFixed mouth = LengthOf(river.Line);
        const TFixed half = TFixed(Plan.Grid.CellSize) / 2, reach = 330;
        AddMiddleLine(river);
        for (int point = 0; point < std::ssize(Points); ++point) {
            const TBeside place = Beside(Points[point], river.Line);
            const TFixed along = place.Along;
            const TFixed pull =
                Interpolated(along, {{-170, 0}, {0, .86}, {200, .68}, {mouth - 130, .52}, {mouth + 70, 0}});
            const TFixed swing = Interpolated(along, {{-150, 0}, {60, 30}, {mouth - 80, 30}, {mouth + 80, 0}});
            const TFixed near = place.Across / 200;
            const TFixed squeeze = Interpolated(place.Across, {{-reach, 0}, {-half, half}, {half, -half}, {reach, 0}});
            Move(point, place.Right * (squeeze * pull + swing * Sine(along / 50) * Decay(near * near)));

            const TFixed beyondEnds = along - std::clamp<TFixed>(along, 0, mouth - 60);
            const TFixed distance = Length({place.Across, beyondEnds});
            Calm[point] = std::min(Calm[point], std::clamp<TFixed>(distance / 70 - .8, .3, 1));
        }
    }

    /// The points of this line belong to no border, but go with the river wherever it is pushed.
    void AddMiddleLine(const TRiver& river) {
        constexpr int gap = 8;
        std::vector<int> line;
        for (const TSpot spot : WithEvenSteps(river.Line, gap)) {
            line.push_back(static_cast<int>(Points.size()));
            Points.push_back(spot);
        }
        Calm.resize(Points.size(), 1);
        MiddleLines.push_back({river.Region, line});
    }

    // --- Coasts
    /// Every so often a spot of coast is dragged in or out, and the plane around it follows.
    void DragCapes() {
        constexpr int gap = 150, drag = 9;
        std::vector<int> coast;
        for (int point = 0; point < std::ssize(CoastTies); ++point)
            if (CoastTies[point].Count == 2) coast.push_back(point);
        paint::TRandom random(Seed);
        TSpots dragged;
        for (const int cape : random.Shuffled(coast)) {
            const TSpot start = Points[cape];
            const auto isNear = [&](TSpot other) { return Squared(start - other) < gap * gap; };
            if (Calm[cape] < 1 || std::any_of(dragged.begin(), dragged.end(), isNear)) continue;
            dragged.push_back(start);

            const auto [low, high] = std::minmax(CoastTies[cape].Points[0], CoastTies[cape].Points[1]);
            const TSpot along = Points[low] - Points[high];
            const int side = random.Below(2) ? 1 : -1;
            TSpot way = TSpot{-along.Y, along.X} * side / Length(along);
            const TFixed radius = TFixed::Of(random.Between(36, 70));
            const TTurn curl = SmallTurn(TFixed::Of(random.Between(-.2, .2)));
            for (int pull = random.Range(3, 8); pull > 0; --pull) {
                Drag(Points[cape], radius, way * drag);
                way = curl(way);
            }
        }
    }

    void Drag(TSpot middle, TFixed radius, TSpot way) {
        for (int point = 0; point < std::ssize(Points); ++point) {
            const TSpot away = Points[point] - middle;
            if (Abs(away.X) > 3 * radius || Abs(away.Y) > 3 * radius) continue;
            const TFixed part = Squared(away) / (radius * radius);
            Move(point, way * Decay(part * Sqrt(part)));
        }
    }

    /// Many small pushes, none of them steep enough to fold the plane. The open sea is spared the fine ones.
    void Warp() {
        const struct {
            int Wave;
            TFixed Push;
            int Times;
        } pushes[] = {{520, 46, 3}, {190, 20, 3}, {64, 10, 4}, {27, 5, 5}, {12, 2.2, 4}};
        constexpr int longestFineWave = 100;

        const std::vector<TFixed> ashore = NearnessOfLand();
        const TFixedNoise roughness(330, 90);
        int seed = Seed;
        for (const auto& [wave, push, times] : pushes) {
            for (int time = 0; time < times; ++time) {
                const TFixedNoise across(wave, seed + 2 * time), down(wave, seed + 2 * time + 1);
                for (int point = 0; point < std::ssize(Points); ++point) {
                    TSpot& spot = Points[point];
                    const TFixed rim = std::min({spot.X, spot.Y, Width - spot.X, Height - spot.Y});
                    TFixed strength = push * std::clamp<TFixed>(rim / 300, 0, 1);
                    if (wave < longestFineWave)
                        strength *= Calm[point] * ashore[point] * (.9 + roughness.At(spot) * .3);
                    spot += TSpot{across.At(spot), down.At(spot)} * strength;
                }
            }
            seed += 8;
        }
    }

    /// For each point, 1 on land and by the coast, and 0 from 84 pixels on.
    std::vector<TFixed> NearnessOfLand() const {
        constexpr int reach = 84;
        std::vector<bool> isLand(Points.size());
        for (const int region : Order)
            if (IsLand(region))
                for (const TStep& step : Steps[region]) isLand[step.From] = true;
        std::map<std::pair<int, int>, TSpots> land; // by squares of the map
        int count = 0;
        for (std::size_t point = 0; point < Points.size(); ++point)
            if (isLand[point] && count++ % 3 == 0)
                land[{Points[point].X.Floor() / reach, Points[point].Y.Floor() / reach}].push_back(Points[point]);

        std::vector<TFixed> nearness;
        for (const TSpot spot : Points) {
            TFixed least = reach * reach;
            const int column = spot.X.Floor() / reach, row = spot.Y.Floor() / reach;
            for (int x = column - 1; x <= column + 1; ++x)
                for (int y = row - 1; y <= row + 1; ++y)
                    if (const auto square = land.find({x, y}); square != land.end())
                        for (const TSpot other : square->second) least = std::min(least, Squared(spot - other));
            nearness.push_back(std::clamp<TFixed>(TFixed(1.2) - Sqrt(least) / 70, 0, 1));
        }
        return nearness;
    }

    // --- What comes of it
    std::vector<int> RingOf(int region) const {
        const std::vector<TStep>& steps = Steps[region];
        const auto start = std::find_if(steps.begin(), steps.end(), [&](const TStep& s) { return IsJunction(s.From); });
        std::vector<int> ring{start == steps.end() ? steps.front().From : start->From};
        for (int next = StepFrom(region, ring[0]).To; next != ring[0]; next = StepFrom(region, next).To)
            ring.push_back(next);
        return ring;
    }

    /// The stretches from junction to junction.
    std::vector<std::vector<int>> RunsOf(const std::vector<int>& ring) const {
        std::vector<std::vector<int>> runs{{ring[0]}};
        for (std::size_t i = 1; i <= ring.size(); ++i) {
            const int point = ring[i % ring.size()];
            runs.back().push_back(point);
            if (i < ring.size() && IsJunction(point)) runs.push_back({point});
        }
        return runs;
    }

    TSpots SpotsOf(const std::vector<int>& line) const {
        TSpots spots;
        for (const int point : line) spots.push_back(Points[point]);
        return spots;
    }

    /// Keeps the ends and whatever lies more than two pixels beside the line through those kept.
    void Thin(std::span<const int> run, std::vector<bool>& isKept) const {
        constexpr int tolerance = 2;
        isKept[run.front()] = isKept[run.back()] = true;
        const TSpot from = Points[run.front()], to = Points[run.back()], side = to - from;
        const TFixed length = Length(side);
        std::size_t farthest = 0;
        TFixed most = tolerance;
        for (std::size_t i = 1; i + 1 < run.size(); ++i) {
            const TSpot away = Points[run[i]] - from;
            const TFixed along =
                length > 0 ? std::clamp<TFixed>((away.X * side.X + away.Y * side.Y) / length, 0, length) : 0;
            const TFixed distance = Length(length > 0 ? away - side * (along / length) : away);
            if (distance > most) {
                most = distance;
                farthest = i;
            }
        }
        if (farthest == 0) return;
        Thin(run.first(farthest + 1), isKept);
        Thin(run.subspan(farthest), isKept);
    }

    const TMapPlan& Plan;
    int Seed;
    TFixed Width, Height;
    TSpots Points;
    std::vector<TFixed> Calm; ///< how much of the finer pushes a point gets
    std::vector<TTies> Ties, CoastTies;
    std::vector<int> Order; ///< the regions, as the grid names them row by row
    std::vector<std::vector<TStep>> Steps;
    std::vector<std::map<int, int>> NextStep;
    std::vector<std::pair<int, std::vector<int>>> MiddleLines;
};

using TCorners = std::vector<std::vector<TOutlines::TCorner>>;

struct TEdge {
    TPixel From, To; ///< From is not to the right of To
};

/// Above 0 when c lies to the right of the way from a to b.
std::int64_t Side(TPixel a, TPixel b, TPixel c) {
    return std::int64_t(b.X - a.X) * (c.Y - a.Y) - std::int64_t(b.Y - a.Y) * (c.X - a.X);
}

/// Whether they share more than an end.
bool DoCross(const TEdge& a, const TEdge& b) {
    const auto isOn = [](TPixel point, const TEdge& edge) {
        return Side(edge.From, edge.To, point) == 0 && point != edge.From && point != edge.To &&
               std::min(edge.From, edge.To) < point && point < std::max(edge.From, edge.To);
    };
    if (isOn(a.From, b) || isOn(a.To, b) || isOn(b.From, a) || isOn(b.To, a)) return true;
    const auto part = [](const TEdge& line, const TEdge& other) {
        const std::int64_t from = Side(line.From, line.To, other.From), to = Side(line.From, line.To, other.To);
        return (from < 0 && to > 0) || (from > 0 && to < 0);
    };
    return part(a, b) && part(b, a);
}

/// Whether every region keeps all its corners, and no border meets another but at their ends.
bool AreSound(const TCorners& regions) {
    std::vector<TEdge> edges;
    for (int region = 0; region < std::ssize(regions); ++region) {
        const auto& corners = regions[region];
        if (corners.size() < 3) return false;
        for (std::size_t i = 0; i < corners.size(); ++i) {
            const TPixel from = corners[i].Point, to = corners[(i + 1) % corners.size()].Point;
            if (from == to) return false;
            if (corners[i].Beyond < region) edges.push_back({std::min(from, to), std::max(from, to)});
        }
    }
    std::sort(edges.begin(), edges.end(), [](const TEdge& a, const TEdge& b) { return a.From < b.From; });
    for (auto edge = edges.begin(); edge != edges.end(); ++edge)
        for (auto other = edge + 1; other != edges.end() && other->From.X <= edge->To.X; ++other)
            if (DoCross(*edge, *other)) return false;
    return true;
}

} // namespace

TOutlines MakeOutlines(const TMapPlan& plan) {
    // Another seed gives other coasts. The first outlines that fit the map are taken, on every machine the same.
    constexpr int seeds = 4;
    for (const int rounds : {625, 150, 40})
        for (int seed = 1; seed <= seeds; ++seed)
            if (TOutlines outlines = TNet(plan, seed, rounds).Outlines(); AreSound(outlines.Corners)) return outlines;
    throw TSlip(plan.Place, "no natural outlines can be made from this grid: widen its narrowest lands and waters");
}

} // namespace makegame
