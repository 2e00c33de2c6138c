// In which turns the computer sees to a nation's trade, treaties and other matters of policy.
#pragma once

#include <string_view>

class TFaction;

/// Lesser nations see to a matter once in so many turns.
inline constexpr int PolicyPeriod = 4;

/// Each matter has turns of its own, and so has each nation.
bool IsKeyTurnFor(const TFaction& faction, int period, std::string_view matter, int turn);
/// Great powers see to it in every turn.
bool IsPolicyTurn(const TFaction& faction, std::string_view matter, int turn);
