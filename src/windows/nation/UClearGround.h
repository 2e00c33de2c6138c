// Room for marks on a small map, clear of the names that are painted on it and of each other.
#pragma once

#include "foundation/maths/UGeometry.h"

#include <functional>
#include <string>
#include <vector>

/// Whether all corners pass, also when the place is so much larger on each side.
bool DoCornersPass(const TRect& place, int margin, const std::function<bool(TPoint corner)>& test);

class TClearGround {
public:
    /// `names`: a picture that covers the map and shows nothing else.
    TClearGround(std::string names, TPoint size);

    /// Told where that would stand which can be seen of a picture.
    using TTest = std::function<bool(const TRect& place)>;
    /// The place nearest to `wanted` (both upper left corners) where what can be seen of the picture covers nothing;
    /// `wanted` itself when there is none near by, or none that is allowed. What stands there is taken from then on.
    /// Where the first test leaves no room, the next one is asked.
    TPoint Settle(const std::string& picture, TPoint wanted, std::initializer_list<TTest> tests);

private:
    /// Whether an earlier mark or the frame lies there, or a name no farther away than that.
    bool IsTaken(const TRect& place, int besideNames) const;

    std::string Names;
    TPoint Size;
    std::vector<TRect> Marks;
};
