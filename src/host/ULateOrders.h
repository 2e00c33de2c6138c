// What keeps the host from beginning: orders that are missing, or that he can't take over as they are.
#pragma once

#include <string>

/// Why the turn can't be hosted yet, with the nation and what to do, in one line; empty when all orders are there.
struct TLateOrders {
    std::string Reason;
    bool Unusable = false; ///< handed in, so the computer must not play in their place
};
TLateOrders FindLateOrders();
