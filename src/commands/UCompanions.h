// Forces without a general that are sent all at once: by the counter that stands for them, or by the number beside the
// town or harbour in which they are.
#pragma once

#include <string>
#include <vector>

class TGroup;

/// Of the player's forces in that town or harbour, whom he takes hold of by their number: the first one that is free to
/// leave.
TGroup* FindFirstToLeave(TGroup& inside);
/// The others of its nation on the same spot, or in the same town or harbour.
std::vector<TGroup*> ListNeighbours(const TGroup& group);
/// Those of them that go where the force is sent. None when it has a general, or they have other orders.
std::vector<TGroup*> ListCompanions(const TGroup& group);
/// The mouse carries the force without the others.
bool IsCarriedByTab(const TGroup& group);
/// Those that it carries along.
std::vector<TGroup*> ListCarriedWith(const TGroup& group);

/// Made before a force is sent by the counter that it shares.
class TLeavingOthers {
public:
    explicit TLeavingOthers(const TGroup& group);
    /// Who does not go, and why; empty when all do, or have orders of their own.
    std::string TellWhoStays() const;

private:
    const TGroup& Group;
    std::string WhyAlone;
    std::vector<TGroup*> Others; ///< who can't come along
};
