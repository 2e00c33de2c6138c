// Towns are placed first, then railways, then each name on the roomiest line, then all else on the roomiest spots left.
#include "makegame/map/Places.h"

#include <algorithm>
#include <cstdlib>
#include <queue>
#include <span>

namespace makegame {

namespace {

/// Everything stands on a lattice of spots.
constexpr int Step = 10;
constexpr int NameLinePoints = 11;

/// How the data places a region's own counters beside its town: from the slot to the middle of the counter.
constexpr TPixel CounterShift{0, -94};
constexpr int TownRadius = 56, CounterRadius = 38;

TSpot SpotOf(TPixel pixel) {
    return {pixel.X, pixel.Y};
}

TPixel PixelOf(TSpot spot) {
    return {spot.X.Rounded(), spot.Y.Rounded()};
}

TPixel operator+(TPixel a, TPixel b) {
    return {a.X + b.X, a.Y + b.Y};
}

TPixel operator-(TPixel a, TPixel b) {
    return {a.X - b.X, a.Y - b.Y};
}

std::int64_t SquaredDistance(TPixel a, TPixel b) {
    return std::int64_t(a.X - b.X) * (a.X - b.X) + std::int64_t(a.Y - b.Y) * (a.Y - b.Y);
}

/// From the nearest of the points.
TFixed Distance(TPixel from, const std::vector<TPixel>& points) {
    std::int64_t least = std::int64_t(1) << 28;
    for (const TPixel point : points) least = std::min(least, SquaredDistance(from, point));
    return Sqrt(TFixed(least));
}

TFixed Distance(TPixel a, TPixel b) {
    return Sqrt(TFixed(SquaredDistance(a, b)));
}

std::vector<TPixel> PixelsOf(const TSpots& line, std::size_t step = 1) {
    std::vector<TPixel> pixels;
    for (std::size_t i = 0; i < line.size(); i += step) pixels.push_back(PixelOf(line[i]));
    return pixels;
}

/// Cuts the corners off, time and again.
TSpots Rounded(TSpots line, int times) {
    for (; times > 0; --times) {
        TSpots next{line.front()};
        for (std::size_t i = 0; i + 1 < line.size(); ++i) {
            next.push_back(line[i] * .75 + line[i + 1] * .25);
            next.push_back(line[i] * .25 + line[i + 1] * .75);
        }
        next.push_back(line.back());
        line = std::move(next);
    }
    return line;
}

/// The same way with points at equal distances, as near to `gap` as the length allows.
TSpots WithEvenSteps(const TSpots& line, int gap) {
    TFixed length;
    for (std::size_t i = 0; i + 1 < line.size(); ++i) length += Length(line[i + 1] - line[i]);
    const int steps = std::max((length / gap).Rounded(), 1);
    TSpots result{line.front()};
    TFixed passed;
    for (std::size_t i = 0; i + 1 < line.size(); ++i) {
        const TFixed side = Length(line[i + 1] - line[i]);
        for (TFixed next = length * std::ssize(result) / steps; std::ssize(result) < steps && next <= passed + side;
             next = length * std::ssize(result) / steps)
            result.push_back(line[i] + (line[i + 1] - line[i]) * ((next - passed) / side));
        passed += side;
    }
    result.push_back(line.back());
    return result;
}

class TPlacer {
public:
    TPlacer(const TMapPlan& plan, const TOutlines& outlines)
        : Plan(plan), Outlines(outlines), Columns(plan.Grid.Width * plan.Grid.CellSize / Step + 1),
          Rows(plan.Grid.Height * plan.Grid.CellSize / Step + 1), Owners(Columns * Rows, -1), Rooms(Owners.size(), -20),
          Grounds(plan.Regions.size()) {
        Places.Regions.resize(plan.Regions.size());
        for (int region = 0; region < std::ssize(Plan.Regions); ++region) Measure(region);
        for (int region = 0; region < std::ssize(Plan.Regions); ++region)
            if (IsLand(region)) PlaceTown(region);
        LayRailways();
        MeasureOffing();
        for (int region = 0; region < std::ssize(Plan.Regions); ++region) {
            ClearTown(region);
            PlaceName(region);
            PlaceSlots(region);
        }
        LayShippingLanes();
    }

    TPlaces Places;

private:
    /// The spots of a region, and how far each is from all that stands there.
    struct TGround {
        std::vector<TPixel> Spots;
        std::vector<TFixed> Free;
        TPixel Middle; ///< the mean of all spots
        TPixel Town, Harbour;
        bool HasCoast = false;
    };

    bool IsLand(int region) const { return Plan.GroundOf(region).Kind == GroundKind::Land; }
    bool IsInside(TPixel at) const { return at.X >= 0 && at.Y >= 0 && at.X / Step < Columns && at.Y / Step < Rows; }
    int IndexOf(TPixel at) const { return at.Y / Step * Columns + at.X / Step; }
    int OwnerOf(TPixel at) const { return IsInside(at) ? Owners[IndexOf(at)] : -1; }

    void Measure(int region) {
        TGround& ground = Grounds[region];
        const auto& corners = Outlines.Corners[region];
        int top = corners[0].Point.Y, bottom = top;
        for (const auto& [point, beyond] : corners) {
            top = std::min(top, point.Y);
            bottom = std::max(bottom, point.Y);
        }
        for (int y = (top + Step - 1) / Step * Step; y <= bottom; y += Step) {
            std::vector<TFixed> crossings;
            TPixel from = corners.back().Point;
            for (const auto& [to, beyond] : corners) {
                if ((from.Y > y) != (to.Y > y))
                    crossings.push_back(from.X + TFixed(to.X - from.X) * (y - from.Y) / (to.Y - from.Y));
                from = to;
            }
            std::sort(crossings.begin(), crossings.end());
            for (std::size_t i = 0; i + 1 < crossings.size(); i += 2)
                for (int x = (crossings[i].Floor() / Step + 1) * Step; x < crossings[i + 1]; x += Step)
                    ground.Spots.push_back({x, y});
        }

        const std::vector<TPixel> border = PixelsOf(Outlines.Rings[region], 6);
        TSpot sum;
        for (const TPixel spot : ground.Spots) {
            ground.Free.push_back(Distance(spot, border));
            Owners[IndexOf(spot)] = region;
            Rooms[IndexOf(spot)] = ground.Free.back();
            sum += SpotOf(spot);
        }
        ground.Middle = ground.Spots.empty() ? corners[0].Point : PixelOf(sum / static_cast<int>(ground.Spots.size()));
    }

    /// How far a point is from the border of the region, or a little below nothing when it lies elsewhere.
    TFixed RoomAt(int region, TPixel at) const { return OwnerOf(at) == region ? Rooms[IndexOf(at)] : TFixed(-20); }

    /// The spot with the highest score; the first of equals.
    TPixel BestSpot(int region, auto&& score) const {
        const TGround& ground = Grounds[region];
        TPixel best = ground.Middle;
        TFixed most = -1000000;
        for (std::size_t i = 0; i < ground.Spots.size(); ++i)
            if (const TFixed value = score(ground.Spots[i], ground.Free[i]); value > most) {
                most = value;
                best = ground.Spots[i];
            }
        return best;
    }

    // --- Towns
    std::vector<TPixel> CoastOf(int region) const {
        std::vector<TPixel> coast;
        for (const auto& [a, b, line] : Outlines.Borders)
            if ((a == region || b == region) && IsLand(a) != IsLand(b))
                for (const TSpot spot : line) coast.push_back(PixelOf(spot));
        return coast;
    }

    void PlaceTown(int region) {
        TGround& ground = Grounds[region];
        const std::vector<TPixel> coast = CoastOf(region);
        ground.HasCoast = !coast.empty();
        const auto counterRoom = [&](TPixel spot) {
            return std::min<TFixed>(RoomAt(region, spot + CounterShift), CounterRadius);
        };
        if (Plan.Regions[region].HasHarbour && ground.HasCoast) {
            ground.Town = BestSpot(region, [&](TPixel spot, TFixed room) {
                return std::min<TFixed>(room, TownRadius) * 2 - Distance(spot, coast) + counterRoom(spot) * 2 +
                       TFixed(spot.Y) * .03;
            });
        } else {
            std::vector<TPixel> partners;
            for (const TMapPlan::TLane& lane : Plan.Lanes)
                for (std::size_t i = 0; lane.IsRailway && i + 1 < lane.Regions.size(); ++i) {
                    if (lane.Regions[i] == region) partners.push_back(Grounds[lane.Regions[i + 1]].Middle);
                    if (lane.Regions[i + 1] == region) partners.push_back(Grounds[lane.Regions[i]].Middle);
                }
            ground.Town = BestSpot(region, [&](TPixel spot, TFixed room) {
                TFixed score = std::min<TFixed>(room, 78) + counterRoom(spot) + TFixed(spot.Y) * .04;
                for (const TPixel partner : partners) score -= Distance(spot, partner) * .06;
                return score;
            });
        }
        ground.Harbour = ground.Town;
        if (ground.HasCoast) PlaceHarbour(region, coast);
    }

    /// In the water, just off the point of the coast that is nearest to the town.
    void PlaceHarbour(int region, std::vector<TPixel> coast) {
        constexpr int offshore = 14;
        TGround& ground = Grounds[region];
        std::sort(coast.begin(), coast.end(), [&](TPixel a, TPixel b) {
            return std::pair(SquaredDistance(a, ground.Town), a) < std::pair(SquaredDistance(b, ground.Town), b);
        });
        for (const TPixel quay : coast) {
            const TSpot away = SpotOf(quay - ground.Town);
            const TFixed length = Length(away);
            const TPixel harbour = length > 0 ? quay + PixelOf(away * (offshore / length)) : quay;
            const bool isAfloat = std::any_of(Outlines.Borders.begin(), Outlines.Borders.end(), [&](const auto& line) {
                const int other = line.Region == region ? line.Other : line.Other == region ? line.Region : region;
                return !IsLand(other) && Contains(other, harbour);
            });
            if (!isAfloat || IsUnderPlate(harbour - ground.Town)) continue;
            ground.Harbour = harbour;
            Places.Regions[region].HarbourFacing = FacingOf(quay - ground.Town);
            return;
        }
        ground.HasCoast = false;
    }

    /// Whether the plate with the town's name would cover a harbour there.
    static bool IsUnderPlate(TPixel way) {
        constexpr int reach = 105, top = 30, foot = 118;
        return std::abs(way.X) < reach && way.Y > top && way.Y < foot;
    }

    /// As the game asks it.
    bool Contains(int region, TPixel at) const {
        const auto& corners = Outlines.Corners[region];
        bool isInside = false;
        TPixel from = corners.back().Point;
        for (const auto& [to, beyond] : corners) {
            const std::int64_t side = std::int64_t(to.X - from.X) * (at.Y - from.Y) - //
                                      std::int64_t(to.Y - from.Y) * (at.X - from.X);
            if ((from.Y > at.Y) != (to.Y > at.Y) && (side > 0) == (to.Y > from.Y)) isInside = !isInside;
            from = to;
        }
        return isInside;
    }

    static int FacingOf(TPixel way) {
        const int x = std::abs(way.X), y = std::abs(way.Y);
        const bool isLevel = 5 * y < 2 * x, isSteep = 5 * x < 2 * y; // within a sixteenth of a turn
        if (isLevel) return way.X >= 0 ? 0 : 4;
        if (isSteep) return way.Y <= 0 ? 2 : 6;
        if (way.Y < 0) return way.X > 0 ? 1 : 3;
        return way.X > 0 ? 7 : 5;
    }

    // --- Lanes
    void LayRailways() {
        constexpr int railLength = 36; // of its picture
        for (const TMapPlan::TLane& lane : Plan.Lanes) {
            TSpots& line = Places.Lanes.emplace_back();
            for (std::size_t i = 0; lane.IsRailway && i + 1 < lane.Regions.size(); ++i) {
                const TSpots part = WithEvenSteps(TrackBetween(lane.Regions[i], lane.Regions[i + 1]), railLength);
                line.insert(line.end(), part.begin() + (i > 0), part.end());
            }
            for (const TPixel point : PixelsOf(line)) Tracks.push_back(point);
        }
    }

    /// From town to town by the shortest way through the middle half of the shared border.
    TSpots TrackBetween(int from, int to) const {
        const TSpot start = SpotOf(Grounds[from].Town), end = SpotOf(Grounds[to].Town);
        const auto border = std::find_if(Outlines.Borders.begin(), Outlines.Borders.end(), [&](const auto& line) {
            return line.Region == std::min(from, to) && line.Other == std::max(from, to);
        });
        if (border == Outlines.Borders.end()) return {start, end};
        const std::size_t quarter = border->Line.size() / 4;
        const TSpot gate =
            *std::min_element(border->Line.begin() + quarter, border->Line.end() - quarter, [&](TSpot a, TSpot b) {
                return Length(a - start) + Length(a - end) < Length(b - start) + Length(b - end);
            });
        const TSpot lead = (end - start) * .16;
        return Rounded({start, gate - lead, gate + lead, end}, 4);
    }

    void LayShippingLanes() {
        constexpr int legLength = 60;
        for (std::size_t i = 0; i < Plan.Lanes.size(); ++i) {
            const TMapPlan::TLane& lane = Plan.Lanes[i];
            if (!lane.IsRailway) Places.Lanes[i] = WithEvenSteps(RouteOf(lane), legLength);
        }
    }

    /// From port to port by the shortest way that keeps off the coast, through the waters that the lane names.
    TSpots RouteOf(const TMapPlan::TLane& lane) const {
        constexpr int far = 1 << 30, keptOff = 45;
        constexpr TPixel ways[] = {{Step, 0},    {0, Step},     {-Step, 0},     {0, -Step},
                                   {Step, Step}, {-Step, Step}, {-Step, -Step}, {Step, -Step}};
        const TGround &from = Grounds[lane.Regions.front()], &to = Grounds[lane.Regions.back()];
        std::vector<int> costs(Owners.size(), far);
        std::vector<TPixel> before(Owners.size());
        using TStop = std::pair<int, int>; // the cost so far, and the index of the spot
        std::priority_queue<TStop, std::vector<TStop>, std::greater<>> open;
        const auto reach = [&](TPixel at, TPixel previous, int cost) {
            if (cost >= costs[IndexOf(at)]) return;
            costs[IndexOf(at)] = cost;
            before[IndexOf(at)] = previous;
            open.push({cost, IndexOf(at)});
        };
        const TPixel start = NearestWater(from.Harbour), end = NearestWater(to.Harbour);
        reach(start, start, 0);
        while (!open.empty()) {
            const auto [cost, index] = open.top();
            open.pop();
            if (cost > costs[index]) continue;
            const TPixel at{index % Columns * Step, index / Columns * Step};
            if (at == end) break;
            for (const TPixel way : ways) {
                const TPixel next = at + way;
                const int owner = OwnerOf(next);
                if (owner < 0 || IsLand(owner)) continue;
                const bool isNamed = std::find(lane.Regions.begin(), lane.Regions.end(), owner) != lane.Regions.end();
                const int shore = std::max(keptOff - Offing[IndexOf(next)], 0);
                reach(next, at, cost + (way.X && way.Y ? 14 : 10) * (isNamed ? 10 + shore : 100));
            }
        }
        if (costs[IndexOf(end)] == far) return {SpotOf(from.Town), SpotOf(to.Town)};

        // A few of its spots are enough for a smooth line.
        constexpr int kept = 6;
        TSpots route{SpotOf(to.Harbour)};
        int passed = 0;
        for (TPixel at = end; at != start; at = before[IndexOf(at)])
            if (++passed % kept == 0) route.push_back(SpotOf(at));
        route.push_back(SpotOf(from.Harbour));
        std::reverse(route.begin(), route.end());
        route = Rounded(std::move(route), 3);
        // A lane belongs to the regions in which it begins and ends.
        route.insert(route.begin(), SpotOf(from.Town));
        route.push_back(SpotOf(to.Town));
        return route;
    }

    /// How far each spot is from the land, about.
    void MeasureOffing() {
        constexpr int far = 1 << 20, straight = Step, slanting = Step * 7 / 5;
        Offing.assign(Owners.size(), far);
        const auto draw = [&](int column, int row, int side) {
            int& offing = Offing[row * Columns + column];
            if (const int owner = Owners[row * Columns + column]; owner >= 0 && IsLand(owner)) offing = 0;
            const auto from = [&](int x, int y, int step) {
                if (x >= 0 && y >= 0 && x < Columns && y < Rows)
                    offing = std::min(offing, Offing[y * Columns + x] + step);
            };
            from(column - side, row, straight);
            from(column, row - side, straight);
            from(column - side, row - side, slanting);
            from(column + side, row - side, slanting);
        };
        for (int row = 0; row < Rows; ++row)
            for (int column = 0; column < Columns; ++column) draw(column, row, 1);
        for (int row = Rows - 1; row >= 0; --row)
            for (int column = Columns - 1; column >= 0; --column) draw(column, row, -1);
    }

    TPixel NearestWater(TPixel point) const {
        TPixel best = point;
        std::int64_t least = std::int64_t(1) << 40;
        for (int row = 0; row < Rows; ++row)
            for (int column = 0; column < Columns; ++column) {
                const int owner = Owners[row * Columns + column];
                const TPixel at{column * Step, row * Step};
                if (owner < 0 || IsLand(owner) || SquaredDistance(at, point) >= least) continue;
                least = SquaredDistance(at, point);
                best = at;
            }
        return best;
    }

    // --- Names
    void ClearTown(int region) {
        if (!IsLand(region)) return;
        const TPixel town = Grounds[region].Town;
        KeepClear(region, town + CounterShift, CounterRadius - Step); // names may come close
        if (!Plan.Regions[region].HasTown) return;
        KeepClear(region, town + TownShift, TownRadius);
        KeepClear(region, town + TPixel{CounterShift.X / 2, CounterShift.Y / 2}, CounterRadius); // no name between them
        KeepClear(region, Tracks, -Step);
    }

    /// What comes later keeps off the points by the radius and its own size.
    void KeepClear(int region, const std::vector<TPixel>& points, int radius) {
        if (points.empty()) return;
        TGround& ground = Grounds[region];
        for (std::size_t i = 0; i < ground.Spots.size(); ++i)
            ground.Free[i] = std::min(ground.Free[i], Distance(ground.Spots[i], points) - radius);
    }
    void KeepClear(int region, TPixel point, int radius) { KeepClear(region, std::vector{point}, radius); }

    /// Where the sheet has its frame.
    bool IsInFrame(TPixel at) const {
        constexpr int width = 50;
        return at.X < width || at.Y < width || at.X > (Columns - 1) * Step - width || at.Y > (Rows - 1) * Step - width;
    }

    void PlaceName(int region) {
        static constexpr struct {
            double Angle;
            TFixed Along, Across, Steepness;
        } turns[] = {
            {0, 1, 0, 0},
            {-.25, .968912, -.247404, .25},
            {.25, .968912, .247404, .25},
            {-.55, .852525, -.522687, .55},
            {.55, .852525, .522687, .55},
            {-.9, .621610, -.783327, .9},
            {.9, .621610, .783327, .9},
            {-1.45, .120503, -.992713, 1.45},
        };
        const TGround& ground = Grounds[region];
        const GroundKind kind = Plan.GroundOf(region).Kind;
        const int enough = kind == GroundKind::Land ? 38 : 110;
        // The marks of the land stand before what is north of them, so a name lies best in the south.
        const TPixel middle = ground.Middle + TPixel{0, kind == GroundKind::Land ? 40 : 0};
        std::vector<TFixed> free(Owners.size(), -20);
        for (std::size_t i = 0; i < ground.Spots.size(); ++i)
            if (!IsInFrame(ground.Spots[i])) free[IndexOf(ground.Spots[i])] = ground.Free[i];

        TPlaces::TName& name = Places.Regions[region].Name;
        TFixed most = -1000000;
        const auto tryLines = [&](int size) {
            const TFixed half = TFixed(static_cast<int>(Plan.Regions[region].Name.size())) * size *
                                (kind == GroundKind::Land ? TFixed(.46) : TFixed(.36));
            for (const auto& [angle, along, across, steepness] : turns) {
                const TFixed liking =
                    std::max<TFixed>(1 - steepness * (kind == GroundKind::Land ? TFixed(.8) : TFixed(.42)), .12);
                TSpots line;
                for (int i = 0; i < NameLinePoints; ++i)
                    line.push_back(TSpot{along, across} * (half * (2 * i - NameLinePoints + 1) / (NameLinePoints - 1)));
                for (const TPixel spot : ground.Spots) {
                    TFixed room = enough;
                    for (const TSpot way : line) {
                        const TPixel at = spot + PixelOf(way);
                        room = std::min(room, IsInside(at) ? free[IndexOf(at)] : TFixed(-20));
                    }
                    const TFixed score = (room > 0 ? room * liking : room) - Distance(spot, middle) * .02;
                    if (score <= most) continue;
                    most = score;
                    name = {SpotOf(spot), angle, size, {}};
                    for (const TSpot way : line) name.Line.push_back(SpotOf(spot) + way);
                }
            }
        };
        // The largest writing that has room.
        static constexpr struct {
            int Size, Room;
        } onLand[] = {{20, 8}, {17, 6}, {15, -1000}}, onWater[] = {{40, 60}, {25, 10}, {20, 8}, {17, -1000}};
        const bool isOcean = kind == GroundKind::Ocean;
        for (const auto& [size, room] :
             kind == GroundKind::Land ? std::span(onLand) : std::span(onWater).subspan(!isOcean)) {
            most = -1000000;
            tryLines(size);
            if (most >= room) break;
        }
        if (kind == GroundKind::Land && most < 5) WriteBeside(region);
    }

    /// The name of a small island stands in the water next to it.
    void WriteBeside(int region) {
        constexpr int size = 20, far = 400, letterRoom = 24;
        constexpr TFixed halfLetter = .46;
        const TGround& ground = Grounds[region];
        const int half = (halfLetter * size * std::ssize(Plan.Regions[region].Name)).Rounded();
        const auto isFree = [&](TPixel at) {
            for (int x = -half - Step; x <= half + Step; x += Step)
                if (const TPixel letter = at + TPixel{x, 0}; !IsInside(letter) || IsInFrame(letter) ||
                                                             Offing[IndexOf(letter)] < letterRoom ||
                                                             SquaredDistance(letter, ground.Harbour) < 40 * 40)
                    return false;
            return true;
        };
        std::int64_t least = far * far;
        for (int y = ground.Middle.Y - far; y < ground.Middle.Y + far; y += Step)
            for (int x = ground.Middle.X - far; x < ground.Middle.X + far; x += Step) {
                // The middle of the island is farther up and down than to the sides of it.
                const std::int64_t distance =
                    SquaredDistance({x, ground.Middle.Y + (y - ground.Middle.Y) * 2}, ground.Middle);
                if (distance >= least || !isFree({x, y})) continue;
                least = distance;
                TPlaces::TName& name = Places.Regions[region].Name;
                name = {{x, y}, 0, size, {}, true};
                for (int i = 0; i < NameLinePoints; ++i)
                    name.Line.push_back({x + half * (2 * i - NameLinePoints + 1) / (NameLinePoints - 1), y});
            }
        if (Places.Regions[region].Name.IsBeside)
            for (std::size_t sea = 0; sea < Grounds.size(); ++sea)
                if (!IsLand(sea)) KeepClear(sea, PixelsOf(Places.Regions[region].Name.Line), letterRoom);
    }

    // --- Slots
    void PlaceSlots(int region) {
        TGround& ground = Grounds[region];
        std::vector<TPixel>& slots = Places.Regions[region].Slots;
        slots.assign(static_cast<int>(Slot::Count), ground.Town);
        const auto slot = [&](Slot which) -> TPixel& { return slots[static_cast<int>(which)]; };
        KeepClear(region, PixelsOf(Places.Regions[region].Name.Line), 8);
        if (!IsLand(region)) return PlaceSlotsAtSea(region);

        // A region without a town still has a place for one.
        KeepClear(region, ground.Town + CounterShift, CounterRadius);

        slot(Slot::Enemies) = BestSpot(region, [&](TPixel spot, TFixed) {
            const TPixel counter = spot + CounterShift;
            return OwnerOf(counter) == region ? FreeAt(region, counter) : TFixed(-1000);
        });
        KeepClear(region, slot(Slot::Enemies) + CounterShift, CounterRadius);

        // As near to the region's own forces as there is room.
        slot(Slot::Waypoint) = BestSpot(region, [&](TPixel spot, TFixed free) {
            constexpr int radius = 24;
            return free < radius ? free - TFixed(1000) : TFixed(0) - Distance(spot, ground.Town + CounterShift);
        });
        KeepClear(region, slot(Slot::Waypoint), 24);

        static constexpr struct {
            Slot Which;
            int Radius;
            TPixel Middle; ///< of what is drawn, from the slot
        } rest[] = {
            {Slot::Marks, 30, {36, 16}}, {Slot::Countryside, 40, {}}, {Slot::Decisions, 24, {18, 16}},
            {Slot::Resources, 30, {}},   {Slot::Airfield, 24, {}},    {Slot::MiniFlag, 20, {11, 7}},
            {Slot::Hazard, 24, {}},      {Slot::SeaTrade, 20, {}},    {Slot::Spare, 20, {}},
        };
        for (const auto& [which, radius, middle] : rest) {
            const TPixel best = BestSpot(region, [](TPixel, TFixed free) { return free; });
            KeepClear(region, best, radius);
            slot(which) = Contains(region, best - middle) ? best - middle : best;
        }
        slot(Slot::Harbour) = ground.HasCoast ? ground.Harbour : slot(Slot::Spare);
    }

    TFixed FreeAt(int region, TPixel at) const {
        at = {at.X / Step * Step, at.Y / Step * Step};
        const TGround& ground = Grounds[region];
        const auto spot = std::lower_bound(ground.Spots.begin(), ground.Spots.end(), at, [](TPixel a, TPixel b) {
            return std::pair(a.Y, a.X) < std::pair(b.Y, b.X);
        });
        return spot != ground.Spots.end() && *spot == at ? ground.Free[spot - ground.Spots.begin()] : TFixed(-1000);
    }

    /// Fleets lie apart from each other, those on a river along its middle.
    void PlaceSlotsAtSea(int region) {
        const auto river = std::find_if(Outlines.Rivers.begin(), Outlines.Rivers.end(),
                                        [&](const TOutlines::TRiver& line) { return line.Region == region; });
        if (river != Outlines.Rivers.end()) {
            TGround& ground = Grounds[region];
            ground.Spots.clear();
            for (const TPixel point : PixelsOf(river->MiddleLine))
                if (Contains(region, point)) ground.Spots.push_back(point);
            ground.Free.assign(ground.Spots.size(), 1000);
        }
        // The border crowds a fleet from one side only.
        for (TFixed& free : Grounds[region].Free) free *= 2;
        for (TPixel& slot : Places.Regions[region].Slots) {
            slot = BestSpot(region, [](TPixel, TFixed free) { return free; });
            KeepClear(region, slot, 0);
        }
    }

    const TMapPlan& Plan;
    const TOutlines& Outlines;
    int Columns, Rows;
    std::vector<int> Owners;   ///< the region of each spot of the map, or -1
    std::vector<TFixed> Rooms; ///< how far it is from the border
    std::vector<int> Offing;   ///< how far it is from the land
    std::vector<TGround> Grounds;
    std::vector<TPixel> Tracks; ///< of all railways
};

} // namespace

TPlaces MakePlaces(const TMapPlan& plan, const TOutlines& outlines) {
    return TPlacer(plan, outlines).Places;
}

} // namespace makegame
