// Painting the boxes of a bar.
#include "gui/UShareBar.h"

#include "drawing/UPalette.h"
#include "foundation/maths/UNumbers.h"

std::vector<TPaintedBox> PaintShares(TSize bar, int whole, const std::vector<TShareOfBar>& shares) {
    constexpr int rim = 1;
    constexpr TColor empty = MakeRGBA(214, 196, 158, 255);
    const int width = bar.Width - 2 * rim, height = bar.Height - 2 * rim;
    std::vector<TPaintedBox> boxes{{0, 0, bar.Width, bar.Height, InkColor}, {rim, rim, width, height, empty}};
    int begin = 0, taken = 0;
    for (const auto& [size, color] : shares) {
        taken = std::clamp(taken + std::max(size, 0), 0, whole);
        const int end = MulDiv(width, taken, std::max(whole, 1));
        if (begin > 0 && end > begin) boxes.push_back({rim + begin++, rim, 1, height, InkColor});
        if (end > begin) boxes.push_back({rim + begin, rim, end - begin, height, color});
        begin = end;
    }
    return boxes;
}

std::vector<TPaintedBox> PaintProgress(TSize bar, int reached, int needed) {
    constexpr TColor part = MakeRGBA(176, 128, 52, 255), complete = MakeRGBA(86, 122, 58, 255);
    return PaintShares(bar, needed, {{reached, reached < needed ? part : complete}});
}
