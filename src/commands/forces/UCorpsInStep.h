// What a headquarters that marches in step means for the corps beside it.
#pragma once

#include "forces/groups/UGroup.h"

/// A force that has joined another is empty first.
bool IsGone(const TGroup& group);

/// The corps that a headquarters has taken along. Made before its orders change, this passes the change on to them.
class TCorpsInStep {
public:
    explicit TCorpsInStep(TGroup& headquarters);
    /// All that stand beside it, and can go where it goes, come along. The others stay. Both tell of those who do so
    /// since nobody leads them any more.
    Lines Follow() const;
    /// Those stay that it does not lead any more. It may have joined another force, or have left its own.
    Lines StayUnlessLed() const;
    /// `leg` 0: they stay.
    void EndMarchAt(int leg) const;

private:
    TGroup& GetLeader() const;

    TGroup& Headquarters;
    int HeadUID; ///< the unit that makes it a headquarters
    TListGroups Corps;
};

/// They fight as it does, if they are ready to: those that it has taken along, and while it stands all beside it.
void ShareHeadquartersPosture(const TGroup& headquarters);
/// Which of them hesitate, while it means to attack.
Lines ListWhoCannotAttackInStep(const TGroup& headquarters);
/// Who leaves a town to follow it on its march, who can't follow, and who can't attack with it.
Lines ListWarningsInStep(const TGroup& headquarters);
