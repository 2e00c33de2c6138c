// The drop of a force on the map, on a town or on another force: what it means is decided, then done, then told.
#pragma once

#include "forces/groups/UGroup.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/maths/UGeometry.h"

#include <array>
#include <string>
#include <vector>

class TStructure;

enum class DropDeed { EndsShipping, Stays, Marches, Joins, Boards, Meets, Follows };

/// They are given for one march, and fall with it.
inline constexpr std::array OrdersOfMarch{SpecialOrder::EnterStructure, SpecialOrder::ForcedMarch,
                                          SpecialOrder::SynchMove, SpecialOrder::RailMove,
                                          SpecialOrder::RiverTransport};

/// Two forces as they were before they became one.
struct TBeforeJoining {
    std::string Name, Joined;
    std::string Held;      ///< what keeps only one of them in place
    int Days = 0;          ///< that the march of the second would have taken
    int Penalty = 100;     ///< for lack of command: the lower of theirs, in percent
    int GathersIn = NoUID; ///< where the first was to go when its recruits were ready
    bool Ambush = false;   ///< one of them lay in wait
    Lines GivenUp;
    std::vector<const TGroup*> Armies; ///< to which they belonged; both may be one
};

/// What lies where the mouse lets go of a force.
struct TDropAim {
    int Region = NoUID;
    TGroup* Force = nullptr; ///< whose counter or tab it is
    bool IsTab = false;      ///< it means that force alone, and none that shares its counter
    const TStructure* Building = nullptr;
};

struct TGroupDrop {
    // Who is sent, and how
    TGroup* Group = nullptr;
    TGroup* Source = nullptr; ///< from which it has just been split off
    TPoint Place{};           ///< of its counter
    TDropAim Aim;
    ReplacePath Replace = ReplacePath::No;
    FullSearch Search{!RenderInfos.Ctrl};
    bool MayReturn = RenderInfos.Shift; ///< on a march that ends where it began

    // Where he was dropped
    int From = NoUID, To = NoUID;
    TGroup* Target = nullptr;  ///< the force there, if any
    bool Enters = false;       ///< the town on which it was dropped
    bool AtUsualPlace = false; ///< it ends up there, and not where it would hide the anchor of a harbour
    std::string Remark;        ///< why that is no order, or not the one that he may have meant

    // What comes of it
    std::string Refusal; ///< otherwise empty
    DropDeed Deed = DropDeed::Stays;
    TIntList Way;
    TGroup* Fleet = nullptr;        ///< that it boards or leaves
    const TGroup* Quarry = nullptr; ///< whom it follows or waits for
    bool PartInPort = false;        ///< ships and troops meet in a harbour, and stay together only at sea
    bool EndsShelling = false;
    TBeforeJoining Before;

    bool FormsForce() const { return Source && !Target; }
    bool IsOnFriend() const { return Target && Target->FactionUID == Group->FactionUID; }
    bool IsThere() const { return To == From; }
    /// A fleet of its own nation, at once or when it gets there.
    bool JoinsFleet() const { return Deed == DropDeed::Boards || (Deed == DropDeed::Joins && Target->IsNaval()); }
};

/// Fills in the rest of a drop that says who is sent, how, and where to. No force changes. Hints ask this as well.
void DecideDrop(TGroupDrop& drop);
/// For hints: the drop of some units of a force, which are tried as a copy beside one of the others, or of all of it.
struct TForeseenDrop {
    std::unique_ptr<TGroup> Part, Rest;
    TGroupDrop Drop;
};
TForeseenDrop ForeseeDrop(TGroup& force, const std::vector<TUnit*>& units, const TDropAim& aim);
/// Of those of its units that the mouse holds, or else of all of it.
TForeseenDrop ForeseeDrop(TGroup& force, const TDropAim& aim);
/// Unless it is refused.
void CarryOutDrop(const TGroupDrop& drop);

// --- Its sentences: UGroupDrop_Tell.cpp

/// The text with that key, which names these forces.
std::string TellOf(std::string_view key, std::initializer_list<const TGroup*> forces);
std::string TellOfEmptyHarbour(int region);
std::string TellOfForeigners(const TGroup& group, const TGroup& target);
/// Of two forces that stay apart because one of them can never leave.
std::string TellWhoWouldStay(const TGroup& group, const TGroup& other);
TBeforeJoining NoteBeforeJoining(const TGroupDrop& drop);
/// What the player reads of a drop right after it has been carried out. Most are seen on the map.
std::string TellDrop(const TGroupDrop& drop);
