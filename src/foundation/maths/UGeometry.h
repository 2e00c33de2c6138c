// Points, outlines, segments and triangles of the map.
#pragma once

#include "foundation/display/UColors.h"
#include "foundation/texts/UFields.h"

#include <array>
#include <set>

struct TPoint {
    int X = 0, Y = 0;
    bool operator==(const TPoint&) const = default;
};
using TPointArray = std::vector<TPoint>;

struct TRect {
    int Left = 0, Top = 0, Right = 0, Bottom = 0;
    bool operator==(const TRect&) const = default;
};

/// A coordinate, with the text form "12|-5|0|".
struct TCoo {
    int X = 0, Y = 0, Z = 0;

    static TCoo CreateFromStr(std::string_view text);
    void FromStr(std::string_view text) { *this = CreateFromStr(text); }
    std::string ToStr() const;
    void SetValues(int x, int y, int z) { *this = {x, y, z}; }
    bool operator==(const TCoo&) const = default;
};

struct TVertex {
    float X = 0, Y = 0, Z = 0;
    auto operator<=>(const TVertex&) const = default;
};

using TTriangle = std::array<TVertex, 3>;

class TTriangles : public std::vector<TTriangle> {
public:
    using vector::vector;

    void Assign(const TTriangles& source, ClearFirst clearFirst);
    /// Moves, then scales.
    void Transform(int dx, int dy, int percent);
};

struct TSegment {
    TVertex A, B;
    std::string Text{};
    TColor Color = MakeRGBA(255, 255, 255, 255);

    static TSegment CreateFromCoo(const TCoo& a, const TCoo& b);
};

/// The segments met so far, whichever way they ran.
using TSeenSegments = std::set<std::pair<TVertex, TVertex>>;
enum class RemoveDuplicates : bool { No, Yes };

class TSegments : public std::vector<TSegment> {
public:
    using vector::vector;

    /// Removing duplicates needs `seen`, which may be carried from call to call.
    void Assign(const TSegments& source, TSeenSegments* seen, ClearFirst clearFirst, RemoveDuplicates remove);
    /// Moves, then scales.
    void Transform(int dx, int dy, int percent);
};

enum class ClosedOutline : bool { No, Yes };

/// The corners of an outline or the points of a path, in order.
class TListCoo : public std::vector<TCoo> {
public:
    using vector::vector;

    int Count() const { return CountOf(*this); }
    const TCoo& Get(int index) const { return at(index); }
    void AddValues(int x, int y, int z) { push_back({x, y, z}); }
    void Assign(const TListCoo& source, ClearFirst clearFirst);

    /// Replaces the contents from "x|y|z|x|y|z|", scaled.
    void FromText(std::string_view text, int percent = 100);
    TSegments ToSegments(ClosedOutline closed) const;
    TPointArray ToPointArray() const;
};
using TCooCollection = std::vector<TListCoo>;

/// Reads "x|y|z&x|y|z", scaled.
void ReadListCoo(std::string_view text, TListCoo& list, int percent = 100, ClearFirst clearFirst = ClearFirst::Yes);

/// Screen points: moved by the offset, zoomed, then drawn in by `inset` toward the centre.
TPointArray CooListToPoints(const TListCoo& list, TPoint offset, TPoint centre, int inset, int zoom);

/// The left and top edges are inside, the right and bottom ones outside.
bool PointInPolygon(std::span<const TPoint> points, TPoint point);

/// The point at numerator / denominator of the way.
TPoint PointAlongSegment(TPoint from, TPoint to, int numerator, int denominator);
