// Room for marks on a small map, clear of the names that are painted on it and of each other.
#pragma once

#include "foundation/maths/UGeometry.h"

#include <functional>
#include <string>
#include <vector>

class TClearGround {
public:
    /// `names`: a picture that covers the map and shows nothing else.
    TClearGround(std::string names, TPoint size);

    /// The place nearest to `wanted` (both upper left corners) where what can be seen of the picture covers nothing;
    /// `wanted` itself when there is none near by, or none that is allowed. What stands there is taken from then on.
    /// Where it is too crowded, another place may do.
    using TTest = std::function<bool(TPoint middle)>;
    TPoint Settle(const std::string& picture, TPoint wanted, const TTest& isAllowed, const TTest& mayDo = {});

private:
    /// Whether an earlier mark lies there, or a name no farther away than that.
    bool IsTaken(const TRect& place, int besideNames) const;

    std::string Names;
    TPoint Size;
    std::vector<TRect> Marks;
};
