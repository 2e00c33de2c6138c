// Placing boxes and widgets: first how much each needs, then where it stands.
#include "makegame/forms/Layout.h"

#include <algorithm>
#include <numeric>

namespace makegame {

namespace {

/// The same steps serve both directions, so a row and a column are one thing.
enum Axis { Across, Down };

const TLength& LengthOf(const TElement& element, Axis axis) {
    return axis == Across ? element.Width : element.Height;
}

int PadAlong(const TElement& box, Axis axis) {
    const TPad pad = PadOf(box);
    return axis == Across ? pad.Left + pad.Right : pad.Top + pad.Bottom;
}

/// Elements "at x,y" stand where they want.
bool IsInFlow(const TElement& element) {
    return element.Kind != "at";
}

std::vector<TElement*> Flow(TElement& box) {
    std::vector<TElement*> flow;
    for (TElement& child : box.Children)
        if (IsInFlow(child)) flow.push_back(&child);
    return flow;
}

struct TPosition {
    int X = 0, Y = 0;
};

TPosition PositionOf(const TElement& at) {
    const std::vector<std::string> parts = Split(at.Name, ',');
    if (parts.size() != 2) throw TSlip(at.Place, "expected \"at x,y\"");
    return {ToNumber(parts[0], at.Place), ToNumber(parts[1], at.Place)};
}

int ColumnCount(const TElement& grid) {
    const int columns = grid.Name.empty() ? 0 : ToNumber(grid.Name, grid.Place);
    if (columns < 1) throw TSlip(grid.Place, "expected \"grid columns\"");
    return columns;
}

bool IsAlong(const TElement& box, Axis axis) {
    return (box.Kind == "row") == (axis == Across);
}

int Need(TElement& element, Axis axis);

/// The widths of a grid's columns, or the heights of its rows.
std::vector<int> Tracks(TElement& grid, Axis axis) {
    const int columns = ColumnCount(grid);
    const std::vector<TElement*> cells = Flow(grid);
    const int rows = (static_cast<int>(cells.size()) + columns - 1) / columns;
    std::vector<int> tracks(axis == Across ? columns : rows);
    for (std::size_t i = 0; i < cells.size(); ++i) {
        int& track = tracks[axis == Across ? i % columns : i / columns];
        track = std::max(track, Need(*cells[i], axis));
    }
    return tracks;
}

int SumWithGaps(const std::vector<int>& lengths, int gap) {
    return std::accumulate(lengths.begin(), lengths.end(), 0) + gap * std::max(0, static_cast<int>(lengths.size()) - 1);
}

int NeedOfContent(TElement& box, Axis axis) {
    std::vector<int> needs;
    if (box.Kind == "grid")
        needs = {SumWithGaps(Tracks(box, axis), box.Number("gap"))};
    else
        for (TElement* child : Flow(box)) needs.push_back(Need(*child, axis));
    const bool addsUp = box.Kind != "grid" && box.Kind != "over" && IsAlong(box, axis);
    int need = addsUp ? SumWithGaps(needs, box.Number("gap")) : (needs.empty() ? 0 : *std::ranges::max_element(needs));
    for (TElement& child : box.Children)
        if (!IsInFlow(child)) {
            const TPosition position = PositionOf(child);
            need = std::max(need, std::max(0, axis == Across ? position.X : position.Y) + Need(child, axis));
        }
    return need + PadAlong(box, axis);
}

int Need(TElement& element, Axis axis) {
    const TLength& length = LengthOf(element, axis);
    if (length.Kind == TLength::Fixed) return length.Pixels;
    if (element.IsClipped && axis == Across) return 0;
    if (element.Kind == "space" && !element.Name.empty() && element.Name != "*")
        return ToNumber(element.Name, element.Place);
    return element.Children.empty() ? PadAlong(element, axis) : NeedOfContent(element, axis);
}

/// Whether the element takes what is left. A box does when something in it does; but what is just as high as its row,
/// or as large as what it lies on, does not make the box grow.
bool Fills(const TElement& element, Axis axis) {
    if (element.Kind == "space" && element.Name == "*") return true;
    const TLength& length = LengthOf(element, axis);
    if (length.Kind != TLength::Own) return length.Kind == TLength::Fill;
    const bool needsAll = element.Kind == "over" || (element.Kind == "row" && axis == Down);
    int fillers = 0, others = 0;
    for (const TElement& child : element.Children) {
        if (!IsInFlow(child) || (needsAll && child.Kind == "space")) continue;
        (Fills(child, axis) ? fillers : others) += 1;
    }
    return fillers > 0 && (!needsAll || others == 0);
}

int Aligned(const std::string& align, int room) {
    if (align == "center") return room / 2;
    return align == "right" || align == "bottom" ? room : 0;
}

class TArranger {
public:
    void Arrange(TElement& element, const TRect& box) {
        element.Box = box;
        if (element.Children.empty()) return;
        const TPad pad = PadOf(element);
        const TRect inner{box.X + pad.Left, box.Y + pad.Top, box.Width - pad.Left - pad.Right,
                          box.Height - pad.Top - pad.Bottom};
        if (element.Kind == "grid")
            ArrangeGrid(element, inner);
        else if (element.Kind == "over")
            for (TElement* child : Flow(element))
                ArrangeWithin(*child, inner, element.Text("align"), element.Text("align"));
        else
            ArrangeLine(element, inner, element.Kind == "row" ? Across : Down);
        for (TElement& child : element.Children)
            if (!IsInFlow(child)) ArrangeAt(child, inner);
    }

private:
    void ArrangeLine(TElement& box, const TRect& inner, Axis axis) {
        const std::vector<TElement*> flow = Flow(box);
        const int gap = box.Number("gap");
        std::vector<int> lengths;
        int fillers = 0;
        for (TElement* child : flow) {
            lengths.push_back(Need(*child, axis));
            fillers += Fills(*child, axis);
        }
        int left = std::max(0, (axis == Across ? inner.Width : inner.Height) - SumWithGaps(lengths, gap));
        int place = axis == Across ? inner.X : inner.Y;
        for (std::size_t i = 0; i < flow.size(); ++i) {
            if (Fills(*flow[i], axis)) {
                const int share = left / fillers--;
                lengths[i] += share;
                left -= share;
            }
            TRect track = inner;
            (axis == Across ? track.X : track.Y) = place;
            (axis == Across ? track.Width : track.Height) = lengths[i];
            const std::string align = box.Text("align", axis == Across ? "center" : "left");
            ArrangeWithin(*flow[i], track, align, align);
            place += lengths[i] + gap;
        }
    }

    void ArrangeGrid(TElement& grid, const TRect& inner) {
        const int columns = ColumnCount(grid), gap = grid.Number("gap");
        const std::vector<int> widths = Tracks(grid, Across), heights = Tracks(grid, Down);
        const std::vector<TElement*> cells = Flow(grid);
        TRect cell = inner;
        for (std::size_t i = 0; i < cells.size(); ++i) {
            cell.Width = widths[i % columns];
            cell.Height = heights[i / columns];
            ArrangeWithin(*cells[i], cell, grid.Text("align", "left"), "center");
            const bool endsRow = (i + 1) % columns == 0;
            cell.X = endsRow ? inner.X : cell.X + cell.Width + gap;
            if (endsRow) cell.Y += cell.Height + gap;
        }
    }

    /// As large as it needs to be, or as there is room.
    void ArrangeWithin(TElement& element, const TRect& room, const std::string& alignAcross,
                       const std::string& alignDown) {
        TRect box = room;
        if (!Fills(element, Across)) {
            box.Width = Need(element, Across);
            box.X += Aligned(alignAcross, room.Width - box.Width);
        }
        if (!Fills(element, Down)) {
            box.Height = Need(element, Down);
            box.Y += Aligned(alignDown, room.Height - box.Height);
        }
        Arrange(element, box);
    }

    /// A negative place counts from the right or the bottom.
    void ArrangeAt(TElement& element, const TRect& inner) {
        const TPosition position = PositionOf(element);
        TRect box{inner.X + position.X, inner.Y + position.Y, Need(element, Across), Need(element, Down)};
        if (Fills(element, Across)) box.Width = inner.Width - position.X;
        if (Fills(element, Down)) box.Height = inner.Height - position.Y;
        if (position.X < 0) box.X += inner.Width - box.Width;
        if (position.Y < 0) box.Y += inner.Height - box.Height;
        Arrange(element, box);
    }
};

} // namespace

TPad PadOf(const TElement& box) {
    if (!box.Has("pad")) return {};
    std::vector<int> parts;
    for (const std::string& part : Split(box.Text("pad"), ',')) parts.push_back(ToNumber(part, box.Place));
    switch (parts.size()) {
    case 1: return {parts[0], parts[0], parts[0], parts[0]};
    case 2: return {parts[0], parts[1], parts[0], parts[1]};
    case 4: return {parts[0], parts[1], parts[2], parts[3]};
    default:
        throw TSlip(box.Place, "a pad has one number, two (sides, top and bottom) or four (left, top, right, bottom)");
    }
}

void LayOut(TElement& window, int width) {
    const int own = Need(window, Across);
    TArranger().Arrange(window, {0, 0, width > 0 ? width : own, Need(window, Down)});
}

} // namespace makegame
