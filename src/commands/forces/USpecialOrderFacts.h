// What a special order means for a force now: the facts, and the sentences that are made of them.
#pragma once

#include "foundation/UAssets.h"

#include <string>
#include <string_view>

class TGroup;
class TSubUnit;
class TUnit;

struct TOrderFacts {
    const TGroup& Group;
    int Order;
    enum TState { Refused, Offered, Given } State = Refused;

    /// Why it is refused.
    struct TReason {
        std::string_view Key; ///< of a text
        std::string Name;     ///< whom or what that names
        std::string Text;     ///< what the rule itself tells of it
    } Reason;
    int Days = 0;                       ///< until it is done
    int Chance = 0;                     ///< of success, in percent
    TCosts Price;                       ///< or what the enemy gains
    const TGroup* Army = nullptr;       ///< that the force joins or leaves
    const TSubUnit* Leader = nullptr;   ///< who gets a rank or an army,
    const TSubUnit* Slighted = nullptr; ///< and who resents that, or loses his

    bool IsOffered() const { return State == Offered; }
    bool IsGiven() const { return State == Given; }
};

/// Of an order that has a button or a key for such a force. No force changes.
TOrderFacts DecideOrder(const TGroup& group, int order);
/// Of the promotion of this unit's leader, who need not be selected.
TOrderFacts DecidePromotion(const TUnit& unit);
/// Such an order is never held by a force.
bool IsDoneAtOnce(int order);
/// Of a few orders it is the selected unit that holds them.
bool IsSpecOrderGiven(const TGroup& group, int order);

/// The order as it runs, the offer to give it, or why it can't be. Empty when there is nothing to say of it:
/// commands/forces/USpecialOrderFacts_Tell.cpp
std::string TellOrder(const TOrderFacts& facts);
/// The same with another first line, which is the order itself.
std::string TellOrder(const TOrderFacts& facts, std::string_view order);
