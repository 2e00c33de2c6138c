// Painting pie charts with smooth edges.
#include "drawing/UPieChart.h"

#include "drawing/UMediaLibrarian.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

/// They are painted so many times larger, and reduced.
constexpr int Fineness = 4;
constexpr std::size_t KeptCharts = 24;
/// The last slice takes what rounded percentages leave over.
constexpr double RoundingGap = 0.02;

/// The rim of the polygon that the triangles make, in that direction from its centre.
double RimAt(double turn, double radius, int triangles) {
    const double half = std::numbers::pi / triangles;
    return radius * std::cos(half) / std::cos(std::fmod(turn * 2 * std::numbers::pi, 2 * half) - half);
}

TColor ColorAt(const TDrawPie& pie, double share) {
    for (const TPieSlice& slice : pie.Slices) {
        if (share < slice.Share) return slice.Color;
        share -= slice.Share;
    }
    return share < RoundingGap && !pie.Slices.empty() ? pie.Slices.back().Color : colTransparent;
}

} // namespace

platform::Picture PaintPie(const TDrawPie& pie) {
    const int size = 2 * pie.Radius * Fineness;
    const double radius = size / 2.0, edge = pie.EdgeWidth * Fineness;
    platform::Picture large(size, size);
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) {
            const double toCentreX = radius - x - 0.5, toCentreY = radius - y - 0.5;
            const double angle = std::atan2(toCentreY, toCentreX) / (2 * std::numbers::pi);
            const double turn = angle < 0 ? angle + 1 : angle;
            const double toRim = RimAt(turn, radius, std::max(pie.Triangles, 3)) - std::hypot(toCentreX, toCentreY);
            if (toRim >= 0) large.At(x, y) = toRim < edge ? pie.Edge : ColorAt(pie, turn);
        }
    return large.Reduced({0, 0, size, size}, {2 * pie.Radius, 2 * pie.Radius});
}

void TPieCharts::Draw(platform::Canvas& canvas, TPoint centre, const TDrawPie& pie, int brightness) {
    if (pie.Radius <= 0) return;
    auto found = std::ranges::find(Recent, pie, &Painted::Pie);
    if (found == Recent.end()) {
        if (Recent.size() == KeptCharts) Recent.pop_front();
        Recent.push_back({pie, canvas.MakeTexture(PaintPie(pie))});
        found = Recent.end() - 1;
    }
    const int size = 2 * pie.Radius;
    if (found->Picture)
        canvas.Draw(*found->Picture, {0, 0, size, size}, {centre.X - pie.Radius, centre.Y - pie.Radius, size, size},
                    {.Tint = ShadeColor(colWhite, brightness)});
}
