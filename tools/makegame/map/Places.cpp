// Towns are placed first, then railways, then each name on the roomiest line, then all else on the roomiest spots left.
#include "makegame/map/Places.h"

#include "makegame/map/Lanes.h"

#include <algorithm>
#include <cstdlib>
#include <numeric>

namespace makegame {

namespace {

/// How the data places a region's own counters beside its town: from the slot to the middle of the counter.
constexpr TPixel CounterShift{0, -94};
constexpr int TownRadius = 56, CounterRadius = 38;
/// Of the sign of a siege or a battle, whose slot is its corner.
constexpr TPixel HalfSign{17, 17};

class TPlacer {
public:
    TPlacer(const TMapPlan& plan, const TOutlines& outlines)
        : Plan(plan), Outlines(outlines), Lattice(plan, outlines), Stops(plan.Regions.size()) {
        Places.Regions.resize(plan.Regions.size());
        std::vector<int> land, water;
        for (int region = 0; region < std::ssize(Plan.Regions); ++region)
            (Lattice.IsLand(region) ? land : water).push_back(region);
        for (const int region : land) PlaceTown(region);
        LayLanes();
        for (const int region : land) ClearTown(region);
        // The names of some islands lie in the water, so the waters come last.
        for (const std::vector<int>& regions : {land, water})
            for (const int region : regions) WriteName(region);
        for (const int region : land) PlaceSlots(region);
        for (const int region : water) PlaceSlotsAtSea(region);
    }

    TPlaces Places;

private:
    // --- Towns
    TPixels CoastOf(int region) const {
        TPixels coast;
        for (const auto& [a, b, line] : Outlines.Borders)
            if ((a == region || b == region) && Lattice.IsLand(a) != Lattice.IsLand(b))
                for (const TSpot spot : line) coast.push_back(PixelOf(spot));
        return coast;
    }

    void PlaceTown(int region) {
        const TPixels coast = CoastOf(region);
        const auto counterRoom = [&](TPixel spot) {
            return std::min<TFixed>(Lattice.RoomAt(region, spot + CounterShift), CounterRadius);
        };
        TPixel town;
        if (Plan.Regions[region].HasHarbour && !coast.empty()) {
            town = Lattice.BestSpot(region, [&](TPixel spot, TFixed room) {
                return std::min<TFixed>(room, TownRadius) * 2 - Distance(spot, coast) + counterRoom(spot) * 2 +
                       TFixed(spot.Y) * .03;
            });
        } else {
            const TPixels partners = RailPartnersOf(region);
            town = Lattice.BestSpot(region, [&](TPixel spot, TFixed room) {
                constexpr int enough = 78;
                TFixed score = std::min<TFixed>(room, enough) + counterRoom(spot) + TFixed(spot.Y) * .04;
                for (const TPixel partner : partners) score -= Distance(spot, partner) * .06;
                return score;
            });
        }
        Stops[region] = {region, town, town};
        PlaceHarbour(region, coast);
    }

    TPixels RailPartnersOf(int region) const {
        TPixels partners;
        for (const TMapPlan::TLane& lane : Plan.Lanes)
            for (std::size_t i = 0; lane.IsRailway && !lane.IsLater && i + 1 < lane.Regions.size(); ++i) {
                if (lane.Regions[i] == region) partners.push_back(Lattice.MiddleOf(lane.Regions[i + 1]));
                if (lane.Regions[i + 1] == region) partners.push_back(Lattice.MiddleOf(lane.Regions[i]));
            }
        return partners;
    }

    /// In the water, just off the point of the coast that is nearest to the town.
    void PlaceHarbour(int region, TPixels coast) {
        constexpr int offshore = 14;
        const TPixel town = Stops[region].Town;
        std::sort(coast.begin(), coast.end(), [&](TPixel a, TPixel b) {
            return std::pair(SquaredDistance(a, town), a) < std::pair(SquaredDistance(b, town), b);
        });
        for (const TPixel quay : coast) {
            const TSpot away = SpotOf(quay - town);
            const TFixed length = Length(away);
            const TPixel harbour = length > 0 ? quay + PixelOf(away * (offshore / length)) : quay;
            if (!LiesInWaterOf(region, harbour) || IsUnderPlate(harbour - town)) continue;
            Stops[region].Harbour = harbour;
            Places.Regions[region].HarbourFacing = FacingOf(quay - town);
            return;
        }
    }

    bool HasHarbourPlace(int region) const { return Stops[region].Harbour != Stops[region].Town; }

    /// Whether it lies in a water that adjoins the region.
    bool LiesInWaterOf(int region, TPixel at) const {
        return std::any_of(Outlines.Borders.begin(), Outlines.Borders.end(), [&](const auto& line) {
            const int other = line.Region == region ? line.Other : line.Other == region ? line.Region : region;
            return !Lattice.IsLand(other) && Lattice.Contains(other, at);
        });
    }

    /// Whether the plate with the town's name would cover a harbour there.
    static bool IsUnderPlate(TPixel way) {
        constexpr int reach = 105, top = 30, foot = 118;
        return std::abs(way.X) < reach && way.Y > top && way.Y < foot;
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
    void LayLanes() {
        for (const TMapPlan::TLane& lane : Plan.Lanes) {
            TSpots& line = Places.Lanes.emplace_back();
            if (!lane.IsRailway) {
                line = FindRoute(Lattice, Stops[lane.Regions.front()], Stops[lane.Regions.back()], lane.Regions);
                continue;
            }
            for (std::size_t i = 0; i + 1 < lane.Regions.size(); ++i) {
                const TSpots part = LayTrack(Outlines, Stops[lane.Regions[i]], Stops[lane.Regions[i + 1]]);
                line.insert(line.end(), part.begin() + (i > 0), part.end());
            }
            if (!lane.HasTrains) continue; // names need not give way to rails that nobody has laid
            for (const TPixel point : PixelsOf(line)) Tracks.push_back(point);
        }
    }

    // --- Names
    void ClearTown(int region) {
        constexpr int closer = 10, besideTrack = 4; // names may come close to a counter, but not under the trains
        constexpr TPixel stars{0, -10};             // of the leader, on the top of his counter
        const TPixel town = Stops[region].Town;
        for (const TPixel middle : {town + CounterShift, town + CounterShift + stars})
            Lattice.KeepClear(region, middle, CounterRadius - closer);
        if (!Plan.Regions[region].HasTown) return;
        const TPixel between{town.X + CounterShift.X / 2, town.Y + CounterShift.Y / 2};
        Lattice.KeepClear(region, town + TownShift, TownRadius);
        Lattice.KeepClear(region, between, CounterRadius);
        Lattice.KeepClear(region, Tracks, besideTrack);
    }

    void WriteName(int region) {
        constexpr int letterHeight = 8, letterRoom = 24, fleetRadius = 34;
        const TNamePlace& name = Places.Regions[region].Name = PlaceName(Plan, Lattice, region, Stops[region].Harbour);
        const TPixels line = PixelsOf(name.Line);
        Lattice.KeepClear(region, line, letterHeight + (Lattice.IsLand(region) ? 0 : fleetRadius));
        for (int sea = 0; name.IsBeside && sea < std::ssize(Plan.Regions); ++sea)
            if (!Lattice.IsLand(sea)) Lattice.KeepClear(sea, line, letterRoom);
    }

    // --- Slots
    TPixel& SlotOf(int region, Slot which) { return Places.Regions[region].Slots[static_cast<int>(which)]; }

    /// Of what is drawn round that middle, if the region reaches so far.
    TPixel CornerOf(int region, TPixel middle, TPixel half) const {
        return Lattice.Contains(region, middle - half) ? middle - half : middle;
    }

    void PlaceSlots(int region) {
        const TPixel town = Stops[region].Town;
        Places.Regions[region].Slots.assign(static_cast<int>(Slot::Count), town);
        const auto slot = [&](Slot which) -> TPixel& { return SlotOf(region, which); };

        // A region without a town still has a place for one.
        Lattice.KeepClear(region, town + CounterShift, CounterRadius);
        slot(Slot::Enemies) =
            Lattice.BestSpot(region, [&](TPixel spot, TFixed) { return Lattice.FreeAt(region, spot + CounterShift); });
        Lattice.KeepClear(region, slot(Slot::Enemies) + CounterShift, CounterRadius);

        // As near to the region's own forces as there is room.
        slot(Slot::Waypoint) = Lattice.BestSpot(region, [&](TPixel spot, TFixed free) {
            constexpr int radius = 40; // and for the badges beside them
            return free < radius ? free - TFixed(1000) : TFixed(0) - Distance(spot, town + CounterShift);
        });
        Lattice.KeepClear(region, slot(Slot::Waypoint), 24);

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
            const TPixel best = Lattice.FreestSpot(region);
            Lattice.KeepClear(region, best, radius);
            slot(which) = CornerOf(region, best, middle);
        }
        slot(Slot::Siege) = PlaceSiege(region, town);
        slot(Slot::Harbour) = HasHarbourPlace(region) ? Stops[region].Harbour : slot(Slot::Spare);
    }

    /// As near to the town as its walls and flag allow, though it comes close to other things on a small island.
    TPixel PlaceSiege(int region, TPixel town) const {
        constexpr int radius = HalfSign.X + 12, unwanted = 1000;
        const TPixel middle = Lattice.BestSpot(region, [&](TPixel spot, TFixed free) {
            const TFixed score = std::min<TFixed>(free, radius) * 4 - Distance(spot, town + TownShift);
            return IsUnderPlate(spot - town) || !Lattice.Contains(region, spot - HalfSign) ? score - unwanted : score;
        });
        return middle - HalfSign;
    }

    /// Fleets lie apart from each other, those on a river along its middle.
    void PlaceSlotsAtSea(int region) {
        const auto river = std::find_if(Outlines.Rivers.begin(), Outlines.Rivers.end(),
                                        [&](const TRiver& line) { return line.Region == region; });
        if (river != Outlines.Rivers.end()) {
            TPixels spots = PixelsOf(river->Line);
            std::erase_if(spots, [&](TPixel spot) { return !Lattice.Contains(region, spot); });
            Lattice.Narrow(region, std::move(spots));
        }
        // The border crowds a fleet from one side only.
        Lattice.DoubleRoom(region);
        std::vector<int> order(static_cast<int>(Slot::Siege));
        std::iota(order.begin(), order.end(), 0);
        // The sign of a market comes after three berths: a narrow sea has room for no more beside it.
        constexpr int berths = 3, sign = static_cast<int>(Slot::SeaTrade);
        std::rotate(order.begin() + berths, order.begin() + sign, order.begin() + sign + 1);
        Places.Regions[region].Slots.resize(order.size());
        for (const int slot : order) {
            const TPixel best = Lattice.BestSpot(region, [&](TPixel spot, TFixed free) {
                constexpr int unwanted = 1000;
                return Lattice.IsInFrame(spot) ? free - unwanted : free;
            });
            Places.Regions[region].Slots[slot] = best;
            Lattice.KeepClear(region, best, 0);
        }
        // Near to the first berth: on a long coast a way by its far end would lead over land.
        TPixels& slots = Places.Regions[region].Slots;
        const auto nearest = std::ranges::min_element(slots.begin() + 1, slots.end(), {},
                                                      [&](TPixel spot) { return Distance(spot, slots.front()); });
        std::swap(*nearest, SlotOf(region, Slot::Waypoint));
        slots.push_back(CornerOf(region, SlotOf(region, Slot::Marks), HalfSign));
    }

    const TMapPlan& Plan;
    const TOutlines& Outlines;
    TLattice Lattice;
    std::vector<TStop> Stops; ///< the town and the harbour of each land
    TPixels Tracks;           ///< of all railways
};

} // namespace

TPlaces MakePlaces(const TMapPlan& plan, const TOutlines& outlines) {
    return TPlacer(plan, outlines).Places;
}

} // namespace makegame
