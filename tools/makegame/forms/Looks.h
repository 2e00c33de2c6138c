// The pictures of the widgets, each ordered at the size at which it is shown.
#pragma once

#include "makegame/forms/Elements.h"
#include "makegame/pictures/PictureList.h"

#include <array>

namespace makegame {

class TLooks {
public:
    explicit TLooks(TPictureList& pictures) : Pictures(pictures) {}

    /// "Style_sign_120x32_suffix.png", painted as the element's "paint" says, with these words added.
    std::string Order(const TElement& element, const std::string& suffix, const std::vector<std::string>& words);
    /// Those of a button: as it is, under the mouse, pressed and disabled. "looks=off|over|down|disabled" are words for
    /// the painter.
    std::array<std::string, 4> OrderStates(const TElement& element);
    /// A picture of a part: its own painting function, named after the element's style.
    std::string OrderPart(const TElement& element, const std::string& part, int width, int height,
                          const std::vector<std::string>& words);

    /// Everything that the boxes of a window paint, one over the other.
    std::string OrderBack(const std::string& name, const TElement& window);

private:
    TPictureList& Pictures;
};

/// For what has no picture.
inline constexpr std::string_view NoPicture = "NothingBitmap.bmp";

} // namespace makegame
