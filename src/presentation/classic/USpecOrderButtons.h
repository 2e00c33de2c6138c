// The buttons of the special orders on the classic panel of a force.
#pragma once

#include <string_view>
#include <vector>

class TGroup;

struct TOrderButton {
    static constexpr int NoOrder = -1;
    int Order;
    std::string_view Picture; ///< between "SO_" and the ending for its state
    int PageOf = NoOrder;     ///< the order whose page it shares, since one takes the other's place
};
/// In the order in which they are shown.
std::vector<TOrderButton> GetOrderButtons(const TGroup& group);
