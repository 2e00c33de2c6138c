// Where the small things of the sheet stand: marks of the land, brooks, waves and rocks.
#include "makegame/map/sheet/Scatter.h"

#include "makegame/pictures/kit/Parallel.h"

#include <cmath>

namespace paint {

using makegame::GroundKind, makegame::MarkKind, makegame::TGround;

namespace {

bool IsClear(TPoint point, const TPoints& others, double radius) {
    return std::none_of(others.begin(), others.end(), [&](TPoint other) {
        const TPoint way = point - other;
        return way.X * way.X + way.Y * way.Y < radius * radius;
    });
}

TPoints NamesAtSea(const TAtlas& atlas) {
    TPoints names;
    for (const TAtlas::TRegion& region : atlas.Regions)
        if (!region.IsLand || region.Place.IsBeside)
            names.insert(names.end(), region.NameLine.begin(), region.NameLine.end());
    return names;
}

// --- Brooks
constexpr double BrookStep = 4;

TPoints RunDown(const TWashes& washes, TPoint spring, int number) {
    static const TFractal bends(34, 70, 2);
    constexpr std::size_t longest = 260;
    TPoints line;
    double heading = 0;
    for (TPoint at = spring; line.size() < longest && washes.Shore(at) > .2;) {
        const TPoint slope = washes.Slope(at);
        const double wanted = std::atan2(slope.Y, slope.X);
        heading = line.empty() ? wanted : heading + .08 * std::sin(wanted - heading);
        const double way = heading + 1.15 * bends.At(line.size() * BrookStep, number * 99.);
        line.push_back(at);
        at = at + TPoint{std::cos(way), std::sin(way)} * BrookStep;
    }
    return line.size() < longest ? line : TPoints{};
}

/// The mountains from which a river comes: the nearest of the highest ground.
const TAtlas::TRegion* MountainsNear(const TAtlas& atlas, TPoint head) {
    const TAtlas::TRegion* best = nullptr;
    for (const TAtlas::TRegion& region : atlas.Regions) {
        if (!region.IsLand || region.Ground->Relief < 50) continue;
        const auto effort = [&](const TAtlas::TRegion& r) { return Length(r.Middle - head) - r.Ground->Relief * 5.; };
        if (!best || effort(region) < effort(*best)) best = &region;
    }
    return best;
}

TBrook HeadwaterOf(const TAtlas& atlas, const TAtlas::TRiver& river) {
    constexpr int steps = 110;
    const TAtlas::TRegion* const mountains = MountainsNear(atlas, river.Line.front());
    if (!mountains || river.Line.size() < 8) return {};
    const TPoint head = river.Line[3], below = river.Line[6], spring = mountains->Middle + TPoint{-30, 40};
    const TPoint ahead = head + (head - below) * 4;
    const TFractal across(60, 71, 2), down(60, 75, 2);
    TBrook brook{{}, 12};
    for (int step = 0; step < steps; ++step) {
        const double t = 1 - double(step) / (steps - 1);
        const TPoint sway{across.At(t * 400, 0), down.At(t * 400, 0)};
        brook.Line.push_back(head * ((1 - t) * (1 - t)) + ahead * (2 * t * (1 - t)) + spring * (t * t) +
                             sway * (20 * std::clamp(t * 4 - .6, 0., 1.)));
    }
    return brook;
}

// --- Marks
bool IsPeak(MarkKind kind) {
    return kind == MarkKind::Peak || kind == MarkKind::SnowPeak;
}

/// What marks keep clear of, beside names and towns.
TPoints WetAndTracks(const TAtlas& atlas, const std::vector<TBrook>& brooks) {
    TPoints points;
    for (const TBrook& brook : brooks) points.insert(points.end(), brook.Line.begin(), brook.Line.end());
    for (const TPoints& track : atlas.Tracks)
        for (std::size_t i = 0; i + 1 < track.size(); ++i)
            for (const double share : {0., .33, .66}) points.push_back(track[i] + (track[i + 1] - track[i]) * share);
    return points;
}

/// The value that `share` of the others do not exceed.
float Quantile(std::vector<float> values, double share) {
    if (values.empty()) return 0;
    const auto place = values.begin() + static_cast<std::ptrdiff_t>(share * (values.size() - 1));
    std::nth_element(values.begin(), place, values.end());
    return *place;
}

class TScatter {
public:
    TScatter(const TAtlas& atlas, const TWashes& washes, const TPoints& obstacles, int region)
        : Washes(washes), Region(atlas.Regions[region]), Index(region), Random(region) {
        constexpr int margin = 30;
        for (const TPoint point : obstacles)
            if (point.X > Region.Min.X - margin && point.X < Region.Max.X + margin && point.Y > Region.Min.Y - margin &&
                point.Y < Region.Max.Y + margin)
                Obstacles.push_back(point);
        for (std::size_t i = 0; i < Region.Ground->Marks.size(); ++i) Add(Region.Ground->Marks[i], static_cast<int>(i));
    }

    std::vector<TMark> Marks;

private:
    /// On a grid that is turned and shaken, clumped by noise.
    void Add(const TGround::TMark& mark, int number) {
        const bool isField = mark.Kind == MarkKind::Field;
        const double turn = Random.Between(.2, 1.3), reach = Length(Region.Max - Region.Min) / 2;
        const double shake = mark.Spacing * (isField ? .04 : .36);
        const TPoint middle = (Region.Min + Region.Max) * .5;
        const TFractal clumps(85, 60 + number * 3, 2);
        TPoints places;
        std::vector<float> clump;
        for (double u = -reach; u < reach; u += mark.Spacing)
            for (double v = -reach; v < reach; v += mark.Spacing * (isField ? 1 : .85)) {
                const TPoint sway{Random.Between(-shake, shake), Random.Between(-shake, shake)};
                const TPoint place = middle + sway +
                                     TPoint{u * std::cos(turn) - v * std::sin(turn), //
                                            u * std::sin(turn) + v * std::cos(turn)};
                if (Washes.RegionAt(place) != Index || Washes.Shore(place) <= .97) continue;
                places.push_back(place);
                clump.push_back(clumps.At(place.X, place.Y));
            }
        const float most = Quantile(clump, mark.Share / 100.);
        for (std::size_t i = 0; i < places.size(); ++i)
            if (clump[i] <= most) Place(mark.Kind, places[i], turn);
    }

    void Place(MarkKind kind, TPoint place, double turn) {
        const bool isPeak = IsPeak(kind), isField = kind == MarkKind::Field;
        const bool isBig = isPeak || isField || kind == MarkKind::Hill;
        const double edge = Distance(place, Region.Outline);
        const double size = std::min(edge * .8 + 10, 54.) * Random.Between(.75, 1.1);
        const double lift = isPeak ? size * .45 : isField ? 0 : 7;
        const double nameRoom = isPeak ? size * .55 + 12 : isBig ? 27 : 20;
        if (edge < (isBig ? 23 : 11) || !IsClear(place - TPoint{0, lift}, Region.NameLine, nameRoom) ||
            !IsClear(place - TPoint{0, 4}, Obstacles, isBig ? 20 : 8) ||
            (Region.HasTown && Length(place - Region.Town) < (isField ? 38 : 56)))
            return;
        Marks.push_back({kind, place, size, turn, Rgb(Region.Ground->Colour), Random.Next()});
    }

    const TWashes& Washes;
    const TAtlas::TRegion& Region;
    int Index;
    TRandom Random;
    TPoints Obstacles;
};

} // namespace

double Distance(TPoint from, const TPoints& points) {
    double least = 1e18;
    for (const TPoint point : points) {
        const TPoint way = from - point;
        least = std::min(least, way.X * way.X + way.Y * way.Y);
    }
    return std::sqrt(least);
}

std::vector<TBrook> FindBrooks(const TAtlas& atlas, const TWashes& washes) {
    constexpr std::size_t shortest = 22;
    constexpr double apart = 34, nameRoom = 16, brookWidth = 3.6;
    constexpr int hilly = 14;
    TPoints taken, names;
    for (const TAtlas::TRegion& region : atlas.Regions) {
        if (region.HasTown) taken.push_back(region.Town);
        if (region.IsLand) names.insert(names.end(), region.NameLine.begin(), region.NameLine.end());
    }

    std::vector<TBrook> brooks;
    int number = 0;
    const auto fits = [&](const TPoints& line) {
        return line.size() > shortest && std::all_of(line.begin(), line.end(), [&](TPoint point) {
                   return IsClear(point, taken, apart) && IsClear(point, names, nameRoom);
               });
    };
    for (const TAtlas::TRegion& region : atlas.Regions) {
        if (!region.IsLand) continue;
        std::vector<TPoints> lines;
        for (const TPoint spring : region.Springs) lines.push_back(RunDown(washes, spring, number++));
        std::stable_sort(lines.begin(), lines.end(),
                         [](const TPoints& a, const TPoints& b) { return a.size() > b.size(); });
        // Level country has one brook at most, and none beside a town.
        int wanted = region.Ground->Relief > hilly ? 2 : region.HasTown ? 0 : 1;
        for (TPoints& line : lines) {
            if (wanted == 0 || !fits(line)) continue;
            --wanted;
            taken.insert(taken.end(), line.begin(), line.end());
            brooks.push_back({std::move(line), brookWidth});
        }
    }
    for (const TAtlas::TRiver& river : atlas.Rivers)
        if (TBrook brook = HeadwaterOf(atlas, river); !brook.Line.empty()) brooks.push_back(std::move(brook));
    return brooks;
}

std::vector<TMark> ScatterMarks(const TAtlas& atlas, const TWashes& washes, const std::vector<TBrook>& brooks) {
    const TPoints obstacles = WetAndTracks(atlas, brooks);
    std::vector<std::vector<TMark>> parts(atlas.Regions.size());
    InParallel(static_cast<int>(parts.size()), [&](int region) {
        if (atlas.Regions[region].IsLand) parts[region] = TScatter(atlas, washes, obstacles, region).Marks;
    });
    std::vector<TMark> marks;
    for (const std::vector<TMark>& part : parts) marks.insert(marks.end(), part.begin(), part.end());
    // Fields lie below all else, which stands before what is north of it.
    std::stable_sort(marks.begin(), marks.end(), [](const TMark& a, const TMark& b) {
        return std::pair(a.Kind != MarkKind::Field, a.Place.Y) < std::pair(b.Kind != MarkKind::Field, b.Place.Y);
    });
    return marks;
}

std::vector<TPoints> ScatterWaves(const TAtlas& atlas, const TWashes& washes) {
    constexpr int tries = 520, crestPoints = 7;
    constexpr double rim = 60, nameRoom = 70;
    const TPoints names = NamesAtSea(atlas);
    TRandom random(9);
    std::vector<TPoints> waves;
    for (int i = 0; i < tries; ++i) {
        const double x = random.Between(rim, atlas.Width - rim), y = random.Between(rim, atlas.Height - rim);
        if (washes.Shelf({x, y}) >= .02 || !IsClear({x, y}, names, nameRoom)) continue;
        const int rows = random.Range(1, 4);
        for (int row = 0; row < rows; ++row)
            for (int k = 0; k < 3 - row; ++k) {
                TPoints& crest = waves.emplace_back();
                for (int point = 0; point < crestPoints; ++point) {
                    const double t = point / (crestPoints - 1.);
                    crest.push_back({x + k * 15 + row * 8 + t * 15, y + row * 6 + std::sin(t * 3.14159265) * 3.4});
                }
            }
    }
    return waves;
}

std::vector<TRock> ScatterRocks(const TAtlas& atlas, const TWashes& washes) {
    constexpr std::size_t gap = 45;
    constexpr double sway = 38, nameRoom = 50;
    const TPoints names = NamesAtSea(atlas);
    TRandom random(9);
    std::vector<TRock> rocks;
    for (const TAtlas::TBorder& border : atlas.Borders) {
        const TAtlas::TRegion& water = border.A->IsLand ? *border.B : *border.A;
        if (!border.IsCoast() || water.Ground->Kind != GroundKind::Coast) continue;
        for (std::size_t i = 0; i < border.Line.size(); i += gap) {
            TPoint at = border.Line[i] + TPoint{random.Between(-sway, sway), random.Between(-sway, sway)};
            for (const double size : {9., 5.5, 3.4}) {
                if (washes.Shore(at) >= .004 || !IsClear(at, names, nameRoom)) continue;
                TRock& rock = rocks.emplace_back();
                rock.Middle = at;
                rock.Size = size;
                for (int k = 0; k < 9; ++k) {
                    const double across = random.Between(.8, 1.4), down = random.Between(.6, 1);
                    rock.Outline.push_back(at + TPoint{std::cos(k * .7) * across, std::sin(k * .7) * down} * size);
                }
                at = at + TPoint{(random.Below(2) ? 1 : -1) * (size + 8), random.Between(-12, 12)};
            }
        }
    }
    return rocks;
}

} // namespace paint
