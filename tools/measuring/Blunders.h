// What no sensible commander does: tools/measure-campaign counts how often the computer does it.
#pragma once

#include <map>
#include <set>
#include <string>

/// Hosting makes the world anew, so nothing in here may point into it.
class TBlunders {
public:
    /// When all have given their orders and nobody has marched yet.
    void JudgeOrders(int turn);
    /// When the turn is over.
    void JudgeLandings(int turn);

private:
    struct TCoast {
        int OwnerUID;
        int Defence; ///< the troops that stand there or are on their way
    };

    std::map<int, int> IdleTurns;            ///< by the UID of a group that lets a chance go by
    std::map<int, std::set<int>> SeenAboard; ///< by the UID of a unit on a ship, the factions that see it
    std::map<int, TCoast> Coasts;            ///< by region UID
};
