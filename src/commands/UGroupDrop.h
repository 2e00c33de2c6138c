// One order that the player gives to a force by a drop on the map.
#pragma once

#include "forces/groups/UGroup.h"
#include "foundation/maths/UGeometry.h"

#include <string>

class TGameElt;

/// The mouse has chosen one force of several.
bool IsOnTab(const TGameElt* on);

class TGroupDrop {
public:
    /// `source` is the force from which the group has just been split off. `place` is that of its counter.
    TGroupDrop(TGroup& group, TGroup* source, TPoint place)
        : Group(&group), Source(source), Place(place), From(group.StartSubSpace), To(From),
          WasBesieged(group.IsBesieged()) {}

    /// False when the order is refused; the player has been told why.
    bool Give(const TGameElt* on, int region);

    /// What the player has before him afterwards.
    TGroup* GetLeading() const { return !Group->Killed && !Group->IsEmpty() ? Group : Source ? Source : Target; }
    /// The force that it was dropped on, if any.
    const TGroup* GetTarget() const { return Target; }
    int GetDestination() const { return To; }
    bool FormsForce() const { return Source && !Target; }
    /// What the player reads of an order that was taken; most are seen on the map.
    const std::string& GetNotice() const { return Notice; }

private:
    void FindTarget(const TGameElt& on);
    void AimAt(TGroup& group);
    void TellHowToStorm(int region);
    std::string TellWhereItIs() const;
    void ChooseInStructure(const TGameElt& on);

    bool CheckLinks() const;
    bool CheckRoom() const;
    std::string TellWhyItStaysOut() const;
    bool CheckWay(const std::string& refusal = {}) const;
    bool EndShipping();

    bool Go();
    bool Put();
    bool RefuseToJoinForeigners() const;
    bool Join();
    bool Board();
    void Follow() const;
    bool Meet();
    std::string TellWhomItJoins() const;
    bool Pursue();
    void LeaveShelter() const;
    void EndShelling();
    void SetOut();

    TGroup *Group, *Source;
    TPoint Place;
    int From, To;
    bool WasBesieged;
    TGroup* Target = nullptr;
    bool Enters = false;   ///< the town on which it was dropped
    bool OnAnchor = false; ///< of a harbour: a counter that stays there would hide it
    std::string Notice;
};
