// Where a window lies clear of what else is to be seen.
#include "gui/UClearPlace.h"

#include <algorithm>
#include <cstdlib>
#include <tuple>

namespace {

/// In percent of what could be covered of each.
int SumCovered(const TRect& window, const std::vector<TRect>& others) {
    int percent = 0;
    for (const TRect& other : others) {
        const int covered = GetSharedArea(window, other);
        if (covered > 0)
            percent += std::max(1, static_cast<int>(100LL * covered / std::min(GetArea(other), GetArea(window))));
    }
    return percent;
}

/// A window that is moved as little as can be touches the edge of another, or stays within its row or column.
struct TSide {
    int TRect::*Near, TRect::*Far;

    std::vector<int> ListStarts(const TRect& wanted, const TRect& bounds, const std::vector<TRect>& others) const {
        const int length = wanted.*Far - wanted.*Near, last = std::max(bounds.*Near, bounds.*Far - length);
        std::vector<int> starts{wanted.*Near, bounds.*Near, last};
        for (const TRect& other : others)
            for (const int start : {other.*Far, other.*Near - length})
                if (start >= bounds.*Near && start <= last) starts.push_back(start);
        return starts;
    }
};

} // namespace

bool DoMeet(const TRect& first, const TRect& second) {
    return first.Left < second.Right && second.Left < first.Right && first.Top < second.Bottom &&
           second.Top < first.Bottom;
}

int GetArea(const TRect& rect) {
    return std::max(rect.Right - rect.Left, 0) * std::max(rect.Bottom - rect.Top, 0);
}

int GetSharedArea(const TRect& first, const TRect& second) {
    return GetArea({std::max(first.Left, second.Left), std::max(first.Top, second.Top),
                    std::min(first.Right, second.Right), std::min(first.Bottom, second.Bottom)});
}

TRect FindClearPlace(const TRect& wanted, const TRect& bounds, const std::vector<TRect>& others) {
    const int width = wanted.Right - wanted.Left, height = wanted.Bottom - wanted.Top;
    const auto rate = [&](const TRect& place) {
        const int way = std::abs(place.Left - wanted.Left) + std::abs(place.Top - wanted.Top);
        return std::tuple(SumCovered(place, others), way, place.Top, place.Left);
    };
    TRect best = wanted;
    constexpr TSide across{&TRect::Left, &TRect::Right}, down{&TRect::Top, &TRect::Bottom};
    for (const int left : across.ListStarts(wanted, bounds, others))
        for (const int top : down.ListStarts(wanted, bounds, others))
            if (const TRect place{left, top, left + width, top + height}; rate(place) < rate(best)) best = place;
    return best;
}
