// The boxes and widgets of one window, with all repeats, blocks and styles resolved.
#pragma once

#include "makegame/forms/Design.h"

namespace makegame {

struct TRect {
    int X = 0, Y = 0, Width = 0, Height = 0;

    int Right() const { return X + Width; }
    int Bottom() const { return Y + Height; }
    bool Overlaps(const TRect& other) const {
        return X < other.Right() && other.X < Right() && Y < other.Bottom() && other.Y < Bottom();
    }
    bool Holds(const TRect& other) const {
        return other.X >= X && other.Y >= Y && other.Right() <= Right() && other.Bottom() <= Bottom();
    }
};

struct TLength {
    enum { Own, Fixed, Fill } Kind = Own; ///< as its content needs, given, or what is left
    int Pixels = 0;
};

struct TElement {
    std::string Kind, Name;
    TOptions Options;
    std::vector<TElement> Children;
    TPlace Place;

    bool IsClipped = false; ///< a repeat that shows as many as fit into what is left
    TLength Width, Height;
    TRect Box; ///< within the window, once it is laid out

    bool IsBox() const;
    bool IsWidget() const;
    bool Has(const std::string& key) const { return Options.contains(key); }
    std::string Text(const std::string& key, const std::string& otherwise = "") const;
    int Number(const std::string& key, int otherwise = 0) const;
};

enum class TUse { Box, Widget, PanelPart };

/// What a line of the sources may say.
struct TElementKind {
    std::string_view Name;
    TUse Use;
    std::string_view Switches; ///< words that stand alone
    std::string_view Keys;     ///< words with a value
};
const TElementKind* FindKind(std::string_view name);

/// The window itself, as a column.
TElement BuildWindow(const TNode& window, const TDesign& design);

} // namespace makegame
