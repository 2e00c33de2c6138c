// What a force has been told to do, kept so that it can be put back.
#pragma once

#include "forces/UForceTypes.h"
#include "foundation/lists/ULists.h"

#include <utility>
#include <vector>

class TGroup;

/// Taken before an order that may be taken back.
class TOrdersBefore {
public:
    explicit TOrdersBefore(const TGroup& group);
    void PutBack(TGroup& group) const;
    const TStance& GetStance() const { return Stance; }

private:
    TIntList Path, SpecOrders;
    TStance Stance;
    std::vector<std::pair<int TGroup::*, int>> Values; ///< of the group's plain fields
};
