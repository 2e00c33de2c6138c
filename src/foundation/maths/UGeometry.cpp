// Reading, moving and testing outlines.
#include "foundation/maths/UGeometry.h"

#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UText.h"

#include <algorithm>

namespace {

TCoo Scaled(const TCoo& coo, int percent) {
    return {PercentOf(coo.X, percent), PercentOf(coo.Y, percent), PercentOf(coo.Z, percent)};
}

TVertex VertexOf(const TCoo& coo) {
    return {static_cast<float>(coo.X), static_cast<float>(coo.Y), static_cast<float>(coo.Z)};
}

void MoveAndScale(TVertex& vertex, double dx, double dy, int percent) {
    const double factor = percent / 100.0;
    vertex.X = static_cast<float>(factor * (vertex.X + dx));
    vertex.Y = static_cast<float>(factor * (vertex.Y + dy));
}

/// The source is a copy, since it may be the list itself.
template <class List>
void AssignItems(List& list, List source, ClearFirst clearFirst) {
    if (clearFirst == ClearFirst::Yes) list.clear();
    list.insert(list.end(), source.begin(), source.end());
}

int StepToward(int from, int centre, int step) {
    return from == centre ? 0 : from < centre ? step : -step;
}

} // namespace

TCoo TCoo::CreateFromStr(std::string_view text) {
    Fields fields(text);
    return {fields.NextInt(), fields.NextInt(), fields.NextInt()};
}

std::string TCoo::ToStr() const {
    return Concat(X, "|", Y, "|", Z, "|");
}

void TTriangles::Assign(const TTriangles& source, ClearFirst clearFirst) {
    AssignItems(*this, source, clearFirst);
}

void TTriangles::Transform(int dx, int dy, int percent) {
    for (TTriangle& triangle : *this)
        for (TVertex& corner : triangle) MoveAndScale(corner, dx, dy, percent);
}

TSegment TSegment::CreateFromCoo(const TCoo& a, const TCoo& b) {
    return {VertexOf(a), VertexOf(b)};
}

void TSegments::Assign(const TSegments& source, TSeenSegments* seen, ClearFirst clearFirst, RemoveDuplicates remove) {
    TSegments copies;
    if (remove == RemoveDuplicates::No) {
        copies = source;
    } else if (seen) {
        for (const TSegment& segment : source)
            if (seen->insert(std::minmax(segment.A, segment.B)).second) copies.push_back(segment);
    } else {
        LogMsg({"TSegments.Assign", "An external stringlist must be provided when removing duplicates"}, Critical);
    }
    AssignItems(*this, std::move(copies), clearFirst);
}

void TSegments::Transform(int dx, int dy, int percent) {
    for (TSegment& segment : *this) {
        MoveAndScale(segment.A, dx, dy, percent);
        MoveAndScale(segment.B, dx, dy, percent);
    }
}

void TListCoo::Assign(const TListCoo& source, ClearFirst clearFirst) {
    AssignItems(*this, source, clearFirst);
}

void TListCoo::FromText(std::string_view text, int percent) {
    clear();
    for (Fields fields(text);;) {
        const std::string_view x = fields.Next(), y = fields.Next(), z = fields.Next();
        if (z.empty()) return;
        push_back(Scaled({SafeStrToInt(x), SafeStrToInt(y), SafeStrToInt(z)}, percent));
    }
}

TSegments TListCoo::ToSegments(ClosedOutline closed) const {
    TSegments segments;
    for (int index = 1; index < Count(); ++index) segments.push_back(TSegment::CreateFromCoo(at(index - 1), at(index)));
    if (closed == ClosedOutline::Yes && Count() >= 2) segments.push_back(TSegment::CreateFromCoo(back(), front()));
    return segments;
}

TPointArray TListCoo::ToPointArray() const {
    return CooListToPoints(*this, {}, {}, 0, 100);
}

void ReadListCoo(std::string_view text, TListCoo& list, int percent, ClearFirst clearFirst) {
    if (clearFirst == ClearFirst::Yes) list.clear();
    Fields pieces(text, '&');
    for (int count = 0; count < MaxSplitFields && !pieces.AtEnd(); ++count)
        list.push_back(Scaled(TCoo::CreateFromStr(pieces.Next()), percent));
}

TPointArray CooListToPoints(const TListCoo& list, TPoint offset, TPoint centre, int inset, int zoom) {
    TPointArray points;
    points.reserve(list.size());
    for (const TCoo& coo : list)
        points.push_back({MulDiv(coo.X + offset.X, zoom, 100) + StepToward(coo.X, centre.X, inset),
                          MulDiv(coo.Y + offset.Y, zoom, 100) + StepToward(coo.Y, centre.Y, inset)});
    return points;
}

bool PointInPolygon(std::span<const TPoint> points, TPoint point) {
    if (points.size() < 3) return false;
    bool inside = false;
    TPoint previous = points.back();
    for (const TPoint& current : points) {
        if ((current.Y <= point.Y) != (previous.Y <= point.Y)) {
            const long double x = current.X, y = current.Y;
            const long double crossing = (previous.X - x) * (point.Y - y) / (previous.Y - y) + x;
            if (point.X < crossing) inside = !inside;
        }
        previous = current;
    }
    return inside;
}

TPoint PointAlongSegment(TPoint from, TPoint to, int numerator, int denominator) {
    if (denominator == 0) return from;
    const double dx = static_cast<double>(to.X) - from.X, dy = static_cast<double>(to.Y) - from.Y;
    if (dy == 0) return {Round(from.X + dx * numerator / denominator), from.Y};
    // x follows the rounded y, so that the point stays on the line.
    const int y = Round(from.Y + dy * numerator / denominator);
    return {Round(from.X + (static_cast<double>(y) - from.Y) * dx / dy), y};
}
