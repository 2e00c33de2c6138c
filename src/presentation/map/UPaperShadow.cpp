// Layers of shade, each of which reaches a little farther from where the drawing ends.
#include "presentation/map/UPaperShadow.h"

#include "foundation/maths/UNumbers.h"

#include <algorithm>
#include <cmath>
#include <map>

namespace {

constexpr int Square = 4, Reach = 40; ///< in points of the map

float GetDistance(TVertex point, const TSegment& line) {
    const float across = line.B.X - line.A.X, down = line.B.Y - line.A.Y, square = across * across + down * down;
    const float share =
        square > 0 ? std::clamp(((point.X - line.A.X) * across + (point.Y - line.A.Y) * down) / square, 0.F, 1.F) : 0;
    return std::hypot(point.X - line.A.X - share * across, point.Y - line.A.Y - share * down);
}

/// From the corners of the squares, by row and column.
using TDistances = std::map<std::pair<int, int>, float>;

void AddCornersNear(const TSegment& edge, TDistances& distances) {
    const auto cellOf = [](float place) { return int(std::floor(place / Square)); };
    const auto [left, right] = std::minmax(edge.A.X, edge.B.X);
    const auto [top, bottom] = std::minmax(edge.A.Y, edge.B.Y);
    for (int row = cellOf(top - Reach); row <= cellOf(bottom + Reach) + 1; ++row)
        for (int column = cellOf(left - Reach); column <= cellOf(right + Reach) + 1; ++column) {
            const float distance = GetDistance({float(column * Square), float(row * Square)}, edge);
            if (distance >= Reach + Square) continue;
            const auto [place, isNew] = distances.try_emplace({row, column}, distance);
            if (!isNew) place->second = std::min(place->second, distance);
        }
}

struct TCorner {
    TVertex Place;
    float Distance;
};
using TCorners = std::array<TCorner, 4>; ///< clockwise

void AddBox(TTriangles& triangles, int row, int from, int to) {
    const float left = float(from * Square), right = float(to * Square), top = float(row * Square),
                bottom = top + Square;
    triangles.push_back({{{left, top}, {right, top}, {right, bottom}}});
    triangles.push_back({{{left, top}, {right, bottom}, {left, bottom}}});
}

/// The part of a square that is nearer than that.
void AddPart(TTriangles& triangles, const TCorners& corners, float limit) {
    std::vector<TVertex> outline;
    for (std::size_t index = 0; index < corners.size(); ++index) {
        const TCorner &from = corners[index], &to = corners[(index + 1) % corners.size()];
        if (from.Distance < limit) outline.push_back(from.Place);
        if ((from.Distance < limit) == (to.Distance < limit)) continue;
        const float share = (limit - from.Distance) / (to.Distance - from.Distance);
        outline.push_back(
            {from.Place.X + share * (to.Place.X - from.Place.X), from.Place.Y + share * (to.Place.Y - from.Place.Y)});
    }
    for (std::size_t index = 2; index < outline.size(); ++index)
        triangles.push_back({{outline[0], outline[index - 1], outline[index]}});
}

struct TSquare {
    int Row, Column;
    TCorners Corners;
};

/// By row and column.
std::vector<TSquare> ListSquares(const TDistances& distances) {
    const auto at = [&](int row, int column) {
        const auto found = distances.find({row, column});
        return TCorner{{float(column * Square), float(row * Square)},
                       found == distances.end() ? float(Reach + Square) : found->second};
    };
    std::vector<TSquare> squares;
    for (const auto& [place, distance] : distances) {
        const auto [row, column] = place;
        squares.push_back(
            {row, column, {at(row, column), at(row, column + 1), at(row + 1, column + 1), at(row + 1, column)}});
    }
    return squares;
}

/// All that is nearer to the edges than that. Whole squares beside each other are one box.
void AddLayer(TTriangles& triangles, const std::vector<TSquare>& squares, float limit) {
    int boxRow = 0, boxStart = 0, boxEnd = 0;
    const auto finishBox = [&] {
        if (boxEnd > boxStart) AddBox(triangles, boxRow, boxStart, boxEnd);
        boxStart = boxEnd = 0;
    };
    for (const auto& [row, column, corners] : squares) {
        if (!std::ranges::all_of(corners, [&](const TCorner& corner) { return corner.Distance < limit; })) {
            AddPart(triangles, corners, limit);
            continue;
        }
        if (boxEnd == boxStart || boxRow != row || boxEnd != column) {
            finishBox();
            boxRow = row;
            boxStart = column;
        }
        boxEnd = column + 1;
    }
    finishBox();
}

} // namespace

void TPaperShadow::Rebuild(const TSegments& edges) {
    TDistances distances;
    for (const TSegment& edge : edges) AddCornersNear(edge, distances);
    const std::vector<TSquare> squares = ListSquares(distances);
    constexpr float nearest = 1.5F * Square; // so that a square which the edge crosses lies in all layers
    for (int layer = 0; layer < Steps; ++layer) {
        Layers[layer].clear();
        AddLayer(Layers[layer], squares, nearest + (Reach - nearest) * float(layer) / (Steps - 1));
    }
}

/// Each layer lies on the wider ones, and together they are as dark as the shadow is there.
void TPaperShadow::Add(TThing& map) const {
    constexpr double darkest = 120 / 255.0;
    const auto depthAt = [](int layer) { return darkest * (Steps - layer) * (Steps - layer) / (Steps * Steps); };
    for (int layer = Steps - 1; layer >= 0; --layer) {
        const double below = layer + 1 < Steps ? depthAt(layer + 1) : 0;
        const int alpha = Round(255 * (1 - (1 - depthAt(layer)) / (1 - below)));
        map.AddTexture({.Triangles = &Layers[layer], .Color = MakeRGBA(91, 69, 45, alpha)});
    }
}
