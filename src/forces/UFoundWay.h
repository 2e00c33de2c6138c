// The way of a force that the player has only told where to go: forces/marching/UGroup_Path.cpp
#pragma once

#include "forces/groups/UGroup.h"

/// The way on which an order sends the group, after the legs that are drawn already. Nothing without one.
std::optional<TIntList> FindOrderedWay(const TGroup& group, int toUID, const TIntList& drawn = {},
                                       FullSearch search = FullSearch::Yes);

/// Trains and boats know shorter ways than the roads: made before a force gets on or off them, this finds its way anew.
class TFoundWay {
public:
    explicit TFoundWay(TGroup& group);
    /// A way over other places stays as it was drawn.
    void FindAgain() const;

private:
    TGroup& Group;
    int Target = NoUID; ///< of a way that nobody has chosen
};
