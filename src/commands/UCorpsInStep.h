// What a headquarters that marches in step means for the corps beside it.
#pragma once

#include "forces/groups/UGroup.h"

/// The corps that a headquarters has taken along. Made before its orders change, this passes the change on to them.
class TCorpsInStep {
public:
    explicit TCorpsInStep(TGroup& headquarters);
    /// All that stand beside it come along. If it does not lead them any more, those that it has taken along stay.
    void Follow() const;
    /// They fight as it does, if they are ready to.
    void TakePosture() const;

private:
    TGroup& Headquarters;
    TListGroups Corps;
};
