// Small squares of the paper, sorted by how far they are from where the drawing ends.
#include "presentation/map/UPaperShadow.h"

#include "foundation/maths/UNumbers.h"

#include <algorithm>
#include <cmath>
#include <map>

namespace {

constexpr int Square = 3, Reach = 40; ///< in points of the map

float GetDistance(TVertex point, const TSegment& line) {
    const float across = line.B.X - line.A.X, down = line.B.Y - line.A.Y, square = across * across + down * down;
    const float share =
        square > 0 ? std::clamp(((point.X - line.A.X) * across + (point.Y - line.A.Y) * down) / square, 0.F, 1.F) : 0;
    return std::hypot(point.X - line.A.X - share * across, point.Y - line.A.Y - share * down);
}

/// By row and column.
using TSquares = std::map<std::pair<int, int>, float>;

void AddSquaresNear(const TSegment& edge, TSquares& distances) {
    const auto cellOf = [](float place) { return int(std::floor(place / Square)); };
    const auto [left, right] = std::minmax(edge.A.X, edge.B.X);
    const auto [top, bottom] = std::minmax(edge.A.Y, edge.B.Y);
    for (int row = cellOf(top - Reach); row <= cellOf(bottom + Reach); ++row)
        for (int column = cellOf(left - Reach); column <= cellOf(right + Reach); ++column) {
            const float middle = Square / 2.F;
            const float distance = GetDistance({column * Square + middle, row * Square + middle}, edge);
            if (distance >= Reach) continue;
            const auto [place, isNew] = distances.try_emplace({row, column}, distance);
            if (!isNew) place->second = std::min(place->second, distance);
        }
}

void AddBox(TTriangles& triangles, int row, int from, int to) {
    const float left = float(from * Square), right = float(to * Square), top = float(row * Square),
                bottom = top + Square;
    triangles.push_back({{{left, top}, {right, top}, {right, bottom}}});
    triangles.push_back({{{left, top}, {right, bottom}, {left, bottom}}});
}

} // namespace

void TPaperShadow::Rebuild(const TSegments& edges) {
    for (TTriangles& ring : Rings) ring.clear();
    TSquares distances;
    for (const TSegment& edge : edges) AddSquaresNear(edge, distances);
    const auto ringOf = [](float distance) { return std::min(int(distance * Steps / Reach), Steps - 1); };
    for (auto square = distances.begin(); square != distances.end();) {
        const auto [row, first] = square->first;
        const int ring = ringOf(square->second);
        int end = first; // neighbours of one shade are one box
        while (square != distances.end() && square->first == std::pair(row, end) && ringOf(square->second) == ring) {
            ++square;
            ++end;
        }
        AddBox(Rings[ring], row, first, end);
    }
}

void TPaperShadow::Add(TThing& map) const {
    constexpr int darkest = 120;
    for (int ring = 0; ring < Steps; ++ring) {
        const int share = Steps - ring;
        map.AddTexture(
            {.Triangles = &Rings[ring], .Color = MakeRGBA(91, 69, 45, darkest * share * share / (Steps * Steps))});
    }
}
