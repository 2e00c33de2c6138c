// What the button of a special order says, and whether the order can be given now.
#pragma once

#include <string>
#include <string_view>
#include <vector>

class TGroup;

struct TSpecOrderHint {
    std::string Text;       ///< empty when there is nothing to say of the order
    bool Possible = false;  ///< the order is not given yet, and can be
    bool AsksFirst = false; ///< it is done at once and angers somebody, at the price that the text tells
};
TSpecOrderHint GetSpecOrderHint(const TGroup& group, int order);

struct TOrderButton {
    static constexpr int NoOrder = -1;
    int Order;
    std::string_view Picture; ///< between "SO_" and the ending for its state
    int PageOf = NoOrder;     ///< the order whose page it shares, since one takes the other's place
};
/// In the order in which the classic panel shows them: presentation/classic/USpecOrderButtons.cpp
std::vector<TOrderButton> GetOrderButtons(const TGroup& group);
