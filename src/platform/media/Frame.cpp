// Comparing frames, so that a train on the map costs no more than its own place.
#include "platform/media/Frame.h"

#include <algorithm>
#include <utility>

namespace platform {

namespace {

PixelRect Union(const PixelRect& first, const PixelRect& second) {
    const int left = std::min(first.X, second.X), top = std::min(first.Y, second.Y);
    return {left, top, std::max(first.X + first.Width, second.X + second.Width) - left,
            std::max(first.Y + first.Height, second.Y + second.Height) - top};
}

bool Contains(const PixelRect& outer, const PixelRect& inner) {
    return Union(outer, inner) == outer;
}

/// Those that overlap become one.
class Areas {
public:
    explicit Areas(PixelSize window) : Window{0, 0, window.Width, window.Height} {}

    void Add(PixelRect place) {
        if (!Overlap(place, Window)) return;
        for (auto touched = Items.begin(); touched != Items.end();)
            if (Overlap(*touched, place)) {
                place = Union(*touched, place);
                Items.erase(touched);
                touched = Items.begin();
            } else {
                ++touched;
            }
        Items.push_back(place);
    }
    /// True when it reached over an edge.
    bool TakeInWhole(const PixelRect& place) {
        const auto cut = [&](const PixelRect& area) { return Overlap(area, place) && !Contains(area, place); };
        if (std::ranges::none_of(Items, cut)) return false;
        Add(place);
        return true;
    }
    /// Then it costs less to paint all of it at once.
    bool AreMostOfWindow() const {
        constexpr std::size_t most = 30;
        std::int64_t sum = 0;
        for (const PixelRect& area : Items) sum += std::int64_t{area.Width} * area.Height;
        return Items.size() > most || 2 * sum > std::int64_t{Window.Width} * Window.Height;
    }
    std::vector<PixelRect> TakeAll() { return std::move(Items); }
    std::vector<PixelRect> WholeWindow() const { return {Window}; }

private:
    PixelRect Window;
    std::vector<PixelRect> Items;
};

/// The pixels of a part would depend on where that begins.
bool IsIndivisible(const Step& step) {
    const bool stretched = step.Part.Width != step.Place.Width || step.Part.Height != step.Place.Height;
    return step.What == Draws::Copy ? stretched && !step.IsReduced()
                                    : step.What == Draws::Line && step.Place.Width != 0 && step.Place.Height != 0;
}

} // namespace

bool Overlap(const PixelRect& first, const PixelRect& second) {
    return first.X < second.X + second.Width && second.X < first.X + first.Width &&
           first.Y < second.Y + second.Height && second.Y < first.Y + first.Height;
}

PixelRect Step::GetBounds() const {
    if (What != Draws::Line) return Place;
    return Union({Place.X, Place.Y, 1, 1}, {Place.X + Place.Width, Place.Y + Place.Height, 1, 1});
}

bool Step::IsReduced() const {
    return Looks.Filtered && Place.Width <= Part.Width && Place.Height <= Part.Height &&
           (Place.Width < Part.Width || Place.Height < Part.Height);
}

void Frame::Empty() {
    Steps.clear();
    Corners.clear();
}

std::vector<PixelRect> FindChanges(const Frame& before, const Frame& after, PixelSize window) {
    Areas areas(window);
    if (before.Background != after.Background) return areas.WholeWindow();
    const auto isSame = [&](std::size_t old, std::size_t now) {
        if (old >= before.Steps.size() || now >= after.Steps.size()) return false;
        const Step &a = before.Steps[old], &b = after.Steps[now];
        return a.What == b.What && a.Source == b.Source && a.TextureNumber == b.TextureNumber && a.Part == b.Part &&
               a.Place == b.Place && a.Looks == b.Looks && std::ranges::equal(before.CornersOf(a), after.CornersOf(b));
    };
    // Steps that both have in the same order leave the same pixels, but for the places of all others.
    constexpr std::size_t mostInserted = 8;
    std::size_t old = 0, now = 0;
    while (old < before.Steps.size() || now < after.Steps.size()) {
        if (isSame(old, now)) {
            ++old, ++now;
            continue;
        }
        std::size_t gone = 1, added = 1;
        for (std::size_t ahead = 1; ahead <= mostInserted; ++ahead)
            if (isSame(old + ahead, now)) {
                gone = ahead, added = 0;
                break;
            } else if (isSame(old, now + ahead)) {
                gone = 0, added = ahead;
                break;
            }
        for (; gone > 0 && old < before.Steps.size(); --gone) areas.Add(before.Steps[old++].GetBounds());
        for (; added > 0 && now < after.Steps.size(); --added) areas.Add(after.Steps[now++].GetBounds());
        if (areas.AreMostOfWindow()) return areas.WholeWindow();
    }
    for (bool grew = true; std::exchange(grew, false);)
        for (const Step& step : after.Steps)
            if (IsIndivisible(step) && areas.TakeInWhole(step.GetBounds())) {
                if (areas.AreMostOfWindow()) return areas.WholeWindow();
                grew = true;
            }
    return areas.TakeAll();
}

} // namespace platform
