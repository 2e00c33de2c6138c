// The spots of the map on which things are placed: ten pixels apart, each with its region and the room round it.
#pragma once

#include "makegame/map/Outlines.h"

namespace makegame {

using TPixels = std::vector<TPixel>;

constexpr TPixel operator+(TPixel a, TPixel b) {
    return {a.X + b.X, a.Y + b.Y};
}
constexpr TPixel operator-(TPixel a, TPixel b) {
    return {a.X - b.X, a.Y - b.Y};
}
constexpr std::int64_t SquaredDistance(TPixel a, TPixel b) {
    return std::int64_t(a.X - b.X) * (a.X - b.X) + std::int64_t(a.Y - b.Y) * (a.Y - b.Y);
}
inline TFixed Distance(TPixel a, TPixel b) {
    return Sqrt(TFixed(SquaredDistance(a, b)));
}
/// From the nearest of the points.
TFixed Distance(TPixel from, const TPixels& points);

inline TSpot SpotOf(TPixel pixel) {
    return {pixel.X, pixel.Y};
}
inline TPixel PixelOf(TSpot spot) {
    return {spot.X.Rounded(), spot.Y.Rounded()};
}
/// Every point of the line, or one in `step`.
TPixels PixelsOf(const TSpots& line, std::size_t step = 1);

class TLattice {
public:
    static constexpr int Step = 10;
    static constexpr int Blocked = -20; ///< the room where a region has none

    TLattice(const TMapPlan& plan, const TOutlines& outlines);

    bool IsLand(int region) const { return Plan.GroundOf(region).Kind == GroundKind::Land; }
    /// As the game asks it.
    bool Contains(int region, TPixel at) const;

    // --- The whole map
    int Columns() const { return ColumnCount; }
    int Rows() const { return RowCount; }
    int SpotCount() const { return ColumnCount * RowCount; }
    bool IsInside(TPixel at) const {
        return at.X >= 0 && at.Y >= 0 && at.X / Step < ColumnCount && at.Y / Step < RowCount;
    }
    int IndexOf(TPixel at) const { return at.Y / Step * ColumnCount + at.X / Step; }
    TPixel SpotAt(int index) const { return {index % ColumnCount * Step, index / ColumnCount * Step}; }
    /// The region there, or -1.
    int OwnerOf(TPixel at) const { return IsInside(at) ? Owners[IndexOf(at)] : -1; }
    bool IsWater(TPixel at) const { return OwnerOf(at) >= 0 && !IsLand(OwnerOf(at)); }
    /// How far it is from the land, about.
    int OffingAt(TPixel at) const { return Offing[IndexOf(at)]; }
    /// Where the painted sheet has its frame.
    bool IsInFrame(TPixel at) const;

    // --- One region
    const TPixels& SpotsOf(int region) const { return Grounds[region].Spots; }
    TPixel MiddleOf(int region) const { return Grounds[region].Middle; }
    /// How far a point is from the border.
    TFixed RoomAt(int region, TPixel at) const { return OwnerOf(at) == region ? Rooms[IndexOf(at)] : TFixed(Blocked); }
    /// How far it is from the border and from all that stands in the region.
    TFixed FreeAt(int region, TPixel at) const;
    /// For each spot of the map.
    std::vector<TFixed> FreeSpotsOf(int region) const;

    /// What comes later keeps off the points by the radius and its own size.
    void KeepClear(int region, const TPixels& points, int radius);
    void KeepClear(int region, TPixel point, int radius) { KeepClear(region, TPixels{point}, radius); }
    void DoubleRoom(int region);
    /// From now on only these spots count, and all of them are free.
    void Narrow(int region, TPixels spots);

    /// The spot with the highest score(spot, free); the first of equals.
    template <class Function>
    TPixel BestSpot(int region, const Function& score) const {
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
    TPixel FreestSpot(int region) const {
        return BestSpot(region, [](TPixel, TFixed free) { return free; });
    }

private:
    struct TGround {
        TPixels Spots; ///< row by row
        std::vector<TFixed> Free;
        TPixel Middle; ///< the mean of all spots
    };

    void Measure(int region);
    void MeasureOffing();

    const TMapPlan& Plan;
    const TOutlines& Outlines;
    int ColumnCount, RowCount;
    std::vector<int> Owners;
    std::vector<TFixed> Rooms;
    std::vector<int> Offing;
    std::vector<TGround> Grounds;
};

} // namespace makegame
