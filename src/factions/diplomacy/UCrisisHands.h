// Who takes part in a crisis, and the cards that each of them will lay.
#pragma once

#include "factions/diplomacy/UCrisisRounds.h"

#include <functional>

class TDiploObject;
class TDiplomacyDef;
class TFaction;

using TCrisisHand = std::vector<const TDiplomacyDef*>;

struct TCrisisSeat {
    TFaction* Nation = nullptr;
    int Side = CrisisSide::Neither; ///< a CrisisSide; that of a third party is chosen card by card
    TCrisisHand Cards{};            ///< in the order of play
    int Applause = 0;               ///< the victory points that its cards win besides the stake

    /// Rounds count from 1. Nothing while the nation waits and sees.
    const TDiplomacyDef* GetCard(int round) const;
    int GetSideOf(const TDiplomacyDef& card) const;
};

/// False for what goes further than the strategy that was asked for: who pleads his case threatens nobody.
bool SuitsStrategy(const TDiplomacyDef& card, int strategy);

/// There are more than the least number while both sides have cards left.
int CountCrisisRounds(const TCrisisHand& first, const TCrisisHand& second);

/// The initiator, the target, and the third parties. Whoever has given no orders waits, but the computer decides now.
std::vector<TCrisisSeat> SeatCrisis(const TDiploObject& crisis);

/// All its rounds, without what they lead to. The initiator and the target come first, as in SeatCrisis.
TCrisisRounds PlayOut(const TDiploObject& crisis, std::span<const TCrisisSeat> seats);

/// Many games with these cards of the nation, against what the computer would lay for all others. They are played with
/// dice of their own, always the same, so that looking ahead changes nothing.
std::vector<TCrisisRounds> ForeseeCrisis(const TDiploObject& crisis, const TFaction& nation, const TCrisisHand& cards);

/// Two games out of three end between the least and the most.
struct TForeseenFigure {
    int Least, Middle, Most;
};
TForeseenFigure FindLikely(std::span<const TCrisisRounds> games, const std::function<int(const TCrisisRounds&)>& read);
