// The widgets of a window in their places, on screens of all widths.
#pragma once

#include "makegame/forms/Looks.h"

namespace makegame {

/// A window that is wider on wider screens has a width for each of these. Narrower screens take the first.
/// The stored values know no class for 1366: it counts as 1280 there.
inline constexpr int ScreenWidths[] = {1024, 1280, 1366, 1440, 1600, 1920};
inline constexpr int WidthWithoutClass = 1366;
inline constexpr int StorageValues = 16;

struct TPlacedWidget {
    const TElement* Element = nullptr;
    std::vector<const TElement*> Owners; ///< from the window inwards
    TRect Box;                           ///< on the widest screen
    std::vector<TRect> Boxes;            ///< for each width of the window
    int LevelOffset = 0;                 ///< above its window
    int DrawLevel = 0;                   ///< where it shows, which for texts is higher
    bool FromRight = false;              ///< it stays with the right edge

    bool IsLabel() const { return Element->Kind == "label"; }
};

/// Lays the window out, orders its backgrounds, and stops at what the game would pass over in silence.
class TPlacement {
public:
    TPlacement(TElement& window, TLooks& looks);

    std::vector<TPlacedWidget> Widgets;
    std::vector<std::string> Backs;       ///< one, or one for each width of the screen
    std::map<int, std::string> FitCounts; ///< by the number of the storage value

private:
    void CollectWidgets(const TElement& element, std::vector<const TElement*> owners);
    void LayOutForAllWidths(TLooks& looks);
    void CountWhatFits();
    void Follow(TPlacedWidget& widget) const;
    void CheckNames() const;
    void CheckPlace(std::size_t index);

    TElement& Window;
    std::vector<int> Widths; ///< 0 alone: the window's own
};

} // namespace makegame
