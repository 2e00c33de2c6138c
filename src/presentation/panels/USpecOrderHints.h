// What the button of a special order says, and whether the order can be given now.
#pragma once

#include <string>

class TGroup;

struct TSpecOrderHint {
    std::string Text;      ///< empty when there is nothing to say of the order
    bool Possible = false; ///< the order is not given yet, and can be
};
TSpecOrderHint GetSpecOrderHint(const TGroup& group, int order);
