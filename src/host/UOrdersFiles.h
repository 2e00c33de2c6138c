// What orders files hold, and what keeps the host from beginning: those that are missing, or that he can't take over.
#pragma once

#include <string>
#include <string_view>

class TFaction;
struct TOrders;

// --- host/UHost_OrdersFiles.cpp

/// The nation's block, as its player hands it in.
std::string OrdersText(TFaction& faction);

/// As ReadOrders, and read on trial: good ones can be taken over whole.
TOrders ReadWholeOrders(std::string_view path, const TFaction& faction);

/// Who has just ended his turn in the window must not find that the computer has played it. False, and the reason
/// noted, when his orders don't fit the whole game.
bool CanUseOrdersOfPlayer();

/// Why the turn can't be hosted yet, with the nation, in one line; empty when all orders are there.
struct TLateOrders {
    std::string Reason;
    bool Unusable = false; ///< handed in, so the computer must not play in their place
};
TLateOrders FindLateOrders();
