// Turns the staircase of the grid into coasts and borders: relaxing, rivers, capes and bays, and then many small
// pushes.
#include "makegame/map/Outlines.h"

#include "makegame/pictures/kit/Random.h"

#include <algorithm>
#include <array>
#include <map>
#include <optional>
#include <span>

namespace makegame {

namespace {

constexpr int StepsPerSide = 40;

constexpr TFixed Held(TFixed value, TFixed least, TFixed most) {
    return std::clamp(value, least, most);
}

/// The cosine and the sine of an angle.
struct TTurn {
    TFixed Along = 1, Across = 0;

    friend constexpr TTurn operator*(TTurn a, TTurn b) {
        return {a.Along * b.Along - a.Across * b.Across, a.Along * b.Across + a.Across * b.Along};
    }
    constexpr TSpot operator()(TSpot way) const {
        return {way.X * Along - way.Y * Across, way.X * Across + way.Y * Along};
    }
};

/// Of an angle in radians, small enough for the first terms of the series.
constexpr TTurn SmallTurn(TFixed angle) {
    const TFixed square = angle * angle;
    return {1 - square / 2 + square * square / 24, angle - angle * square / 6 + angle * square * square / 120};
}

/// A wave that begins at 0 and repeats after 2 pi.
constexpr TFixed Sine(TFixed angle) {
    constexpr TFixed pi = 3.14159265358979, circle = 6.28318530717959;
    TFixed rest = angle - circle * (angle / circle).Floor();
    const bool isBelow = rest > pi;
    if (isBelow) rest -= pi;
    if (rest > pi / 2) rest = pi - rest;
    const TFixed half = SmallTurn(rest / 2).Across, cosine = SmallTurn(rest / 2).Along;
    return (isBelow ? -2 : 2) * half * cosine;
}

/// e to the power of -x.
TFixed Decay(TFixed x) {
    constexpr TFixed perEighth = .882496902584595;
    constexpr int gone = 16;
    if (x >= gone) return 0;
    const int eighths = (x * 8).Floor();
    const TFixed rest = x - TFixed(eighths) / 8;
    TFixed value = 1 - rest + rest * rest / 2 - rest * rest * rest / 6 + rest * rest * rest * rest / 24;
    for (int i = 0; i < eighths; ++i) value *= perEighth;
    return value;
}

/// Smooth chance from -1 to 1. Each seed turns the lattice, so that no axis shows.
class TFixedNoise {
public:
    TFixedNoise(TFixed wave, int seed) : Wave(wave), Shift{seed * TFixed(17.3), seed * TFixed(5.7)} {
        constexpr TTurn perSeed{-.737393715541246, .675463180551151};
        for (int i = 0; i < seed; ++i) Turn = Turn * perSeed;
    }

    TFixed At(TSpot spot) const {
        const TSpot place = Turn(spot) / Wave + Shift;
        const int i = place.X.Floor(), j = place.Y.Floor();
        const TFixed u = Smooth(place.X.Fraction()), v = Smooth(place.Y.Fraction());
        const auto row = [&](int y) { return Lattice(i, y) * (1 - u) + Lattice(i + 1, y) * u; };
        return row(j) * (1 - v) + row(j + 1) * v;
    }

private:
    static constexpr int Side = 256;

    static constexpr TFixed Smooth(TFixed share) { return share * share * (3 - 2 * share); }
    static TFixed Lattice(int column, int row) {
        static const std::vector<TFixed> lattice = [] {
            std::vector<TFixed> values(Side * Side);
            paint::TRandom random = paint::TRandom::Plain(7);
            for (TFixed& value : values) value = TFixed::Of(random.Between(-1, 1));
            return values;
        }();
        return lattice[(column & (Side - 1)) * Side + (row & (Side - 1))];
    }

    TFixed Wave;
    TTurn Turn;
    TSpot Shift;
};

/// Where a point lies beside a line.
struct TBeside {
    TFixed Along, Across; ///< from the start of the line, and to the right of it
    TSpot Right;          ///< the way to the right
    TFixed Distance() const { return Abs(Across); }
};

class TNet {
public:
    /// The more rounds of relaxing, the less is left of the staircase, and of what is narrow.
    TNet(const TMapPlan& plan, int seed, int rounds)
        : Plan(plan), Seed(seed), Width(plan.Grid.Width * plan.Grid.CellSize),
          Height(plan.Grid.Height * plan.Grid.CellSize) {
        Trace();
        Relax(rounds);
        for (const TAxis& axis : FindRivers()) DigRiver(axis);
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
    struct TAxis {
        int Region;
        TSpots Line; ///< from the head to the mouth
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
        for (; rounds > 0; --rounds) {
            const TSpots before = Points;
            for (int point = 0; point < std::ssize(before); ++point) {
                const TTies& ties = CoastTies[point].Count ? CoastTies[point] : Ties[point];
                TSpot sum;
                for (int tie = 0; tie < ties.Count; ++tie) sum += before[ties.Points[tie]];
                Move(point, (sum / ties.Count - before[point]) * .9);
            }
        }
    }

    // --- Rivers
    /// A river is one cell wide and has two ends. Its mouth is the end that more water adjoins.
    std::vector<TAxis> FindRivers() const {
        std::vector<TAxis> rivers;
        for (const int region : Order)
            if (Plan.GroundOf(region).Kind == GroundKind::River)
                if (std::optional<TAxis> axis = AxisOf(region)) rivers.push_back(std::move(*axis));
        return rivers;
    }

    std::optional<TAxis> AxisOf(int region) const {
        using TCell = std::pair<int, int>;
        constexpr TCell ways[] = {{0, -1}, {1, 0}, {0, 1}, {-1, 0}};
        const TGrid& grid = Plan.Grid;
        const auto neighbours = [&](TCell cell, auto&& isWanted) {
            std::vector<TCell> found;
            for (const auto& [x, y] : ways)
                if (const int other = grid.At(cell.first + x, cell.second + y); other >= 0 && isWanted(other))
                    found.push_back({cell.first + x, cell.second + y});
            return found;
        };
        const auto isRiver = [&](int other) { return other == region; };
        const auto isOtherWater = [&](int other) { return other != region && !IsLand(other); };

        std::vector<TCell> ends;
        int cells = 0;
        for (int y = 0; y < grid.Height; ++y)
            for (int x = 0; x < grid.Width; ++x)
                if (grid.At(x, y) == region) {
                    ++cells;
                    if (neighbours({x, y}, isRiver).size() < 2) ends.push_back({x, y});
                }
        if (ends.size() != 2) return std::nullopt;
        if (neighbours(ends[0], isOtherWater).size() > neighbours(ends[1], isOtherWater).size())
            std::swap(ends[0], ends[1]);

        std::vector<TCell> way{ends[0]};
        while (way.back() != ends[1] && std::ssize(way) <= cells) {
            const std::vector<TCell> next = neighbours(way.back(), isRiver);
            way.push_back(way.size() > 1 && next[0] == way[way.size() - 2] ? next.back() : next[0]);
        }
        if (std::ssize(way) != cells) return std::nullopt;

        TAxis axis{region, {}};
        const auto centre = [&](TCell cell) {
            return TSpot{2 * cell.first + 1, 2 * cell.second + 1} * grid.CellSize / 2;
        };
        for (const TCell& cell : way) axis.Line.push_back(centre(cell));
        // To the outer sides of the first and the last cell.
        axis.Line.front() += (axis.Line[0] - axis.Line[1]) / 2;
        axis.Line.back() += (axis.Line.back() - axis.Line[axis.Line.size() - 2]) / 2;
        return axis;
    }

    static TBeside Beside(TSpot spot, const TSpots& line) {
        TBeside best;
        TFixed start = 0, least = 0;
        for (std::size_t i = 0; i + 1 < line.size(); ++i) {
            const TSpot side = line[i + 1] - line[i], away = spot - line[i];
            const TFixed length = Length(side);
            const TSpot ahead = side / length, right{ahead.Y, -ahead.X};
            TFixed along = away.X * ahead.X + away.Y * ahead.Y;
            if (i > 0) along = std::max<TFixed>(along, 0);
            if (i + 2 < line.size()) along = std::min(along, length);
            const TSpot across = away - ahead * along;
            const TFixed distance = Length(across);
            if (i == 0 || distance < least) {
                const bool isRight = across.X * right.X + across.Y * right.Y > 0;
                const TSpot way = distance > 0 ? across / distance * (isRight ? 1 : -1) : right;
                best = {start + along, isRight ? distance : -distance, way};
                least = distance;
            }
            start += length;
        }
        return best;
    }

    static TFixed LengthOf(const TSpots& line) {
        TFixed length;
        for (std::size_t i = 0; i + 1 < line.size(); ++i) length += Length(line[i + 1] - line[i]);
        return length;
    }

    /// Squeezes the plane towards the river's axis and swings it from side to side.
    void DigRiver(const TAxis& axis) {
        const TFixed mouth = LengthOf(axis.Line);
        const TFixed half = TFixed(Plan.Grid.CellSize) / 2, reach = 330;
        AddMiddleLine(axis);
        Calm.resize(Points.size(), 1);
        for (int point = 0; point < std::ssize(Points); ++point) {
            const TBeside place = Beside(Points[point], axis.Line);
            const TFixed along = place.Along;
            const TFixed pull =
                Interpolated(along, {{-170, 0}, {0, .86}, {200, .68}, {mouth - 130, .52}, {mouth + 70, 0}});
            const TFixed swing = Interpolated(along, {{-150, 0}, {60, 30}, {mouth - 80, 30}, {mouth + 80, 0}});
            const TFixed near = place.Across / 200;
            const TFixed squeeze = Interpolated(place.Across, {{-reach, 0}, {-half, half}, {half, -half}, {reach, 0}});
            Move(point, place.Right * (squeeze * pull + swing * Sine(along / 50) * Decay(near * near)));

            const TFixed beyondEnds = along - Held(along, 0, mouth - 60);
            const TFixed distance = Length({place.Across, beyondEnds});
            Calm[point] = std::min(Calm[point], Held(distance / 70 - .8, .3, 1));
        }
    }

    /// The points of this line belong to no border, but go with the river wherever it is pushed.
    void AddMiddleLine(const TAxis& axis) {
        constexpr int gap = 8;
        std::vector<int> line;
        for (std::size_t i = 0; i + 1 < axis.Line.size(); ++i) {
            const TSpot side = axis.Line[i + 1] - axis.Line[i];
            const TFixed sideLength = Length(side);
            for (TFixed at = 0; at < sideLength; at += gap) {
                line.push_back(static_cast<int>(Points.size()));
                Points.push_back(axis.Line[i] + side * (at / sideLength));
            }
        }
        MiddleLines.push_back({axis.Region, line});
    }

    // --- Coasts
    /// Every so often a spot of coast is dragged in or out, and the plane around it follows.
    void DragCapes() {
        constexpr int gap = 150, drag = 9;
        Calm.resize(Points.size(), 1);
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
                    TFixed strength = push * Held(rim / 300, 0, 1);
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
            nearness.push_back(Held(TFixed(1.2) - Sqrt(least) / 70, 0, 1));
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
            const TFixed along = length > 0 ? Held((away.X * side.X + away.Y * side.Y) / length, 0, length) : 0;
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
