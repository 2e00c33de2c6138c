// The rounds of a crisis: what the cards of both sides do to its figures, and who wins. It knows no nations.
#pragma once

#include "factions/diplomacy/UDiplomacyTypes.h"

#include <array>
#include <span>
#include <vector>

class TDiplomacyDef;

namespace CrisisSide {
enum : int { Initiator, Target, Neither };
}

constexpr int OtherSide(int side) {
    return side == CrisisSide::Initiator ? CrisisSide::Target : CrisisSide::Initiator;
}

/// Whether a card that may get out of hand can do so. What is sure to come does not count on it.
enum class CrisisRisk : bool { LeftOut, Rolled };

/// A card, and the side that it is laid for.
struct TLaidCard {
    const TDiplomacyDef* Card;
    int Side;
};

/// What a card gains for its side, and what the other side's shields stop of that.
struct TCardGains {
    int Dominance = 0, JustCause = 0, DominanceStopped = 0, JustCauseStopped = 0;
};
/// In the order of the cards, by the figures before their round.
std::vector<TCardGains> WeighCards(std::span<const TLaidCard> laid, int dominance, int justCause);

/// An odd point is nobody's.
int GetHalfOfStake(const TCrisisValues& start);
/// The victory points that each side held after a round that was saved, the initiator first.
std::array<int, 2> GetSharesAfter(const TCrisisValues& start, const TCrisisRoundSave& played);

/// Each side begins with half of the stake, and each point of dominance or just cause that a card gains moves a
/// twentieth of it. Dominance and just cause are seen from the initiator: above 0 they favour him.
///
///     TCrisisRounds rounds(crisis.GetCrisisValues(), lastRound);
///     while (!rounds.IsOver()) rounds.Play(cards);
class TCrisisRounds {
public:
    static constexpr int Least = 3;          ///< fewer only when it gets out of control, or one side has lost all
    static constexpr int BoilingPoint = 100; ///< the intensity at which it gets out of control

    TCrisisRounds(const TCrisisValues& start, int lastRound, CrisisRisk risk = CrisisRisk::Rolled);

    /// All cards of a round, those of the initiator first and those of third parties last.
    void Play(std::span<const TLaidCard> laid);

    bool IsOver() const { return HasEnded; }
    bool IsOutOfControl() const { return LostControl != CrisisSide::Neither; }
    int CountPlayed() const { return Played; }

    int GetDominance() const { return Dominance; }
    int GetJustCause() const { return JustCause; }
    int GetIntensity() const { return Intensity; }
    int GetControl(int side) const { return Control.at(side); }
    /// The victory points that the side holds.
    int GetShare(int side) const { return Share.at(side); }
    void NoteFigures(TCrisisRoundSave& saved) const;

    /// Who has threatened war, and must wage it when the crisis gets out of control. Neither without a threat.
    int GetAttacker() const;
    /// Neither unless it got out of control.
    int GetLoserOfControl() const { return LostControl; }
    /// As long as there is no war. Neither side when both hold as much.
    int GetWinner() const;

private:
    using TSides = std::array<int, 2>;

    void AddPressure(std::span<const TLaidCard> laid);
    void AddGains(std::span<const TLaidCard> laid);
    void ShareOut();
    void LoseControl();

    const int Stake, StartFavour, LastRound;
    const CrisisRisk Risk;
    int Dominance, JustCause, Intensity;
    int Taken = 0; ///< the victory points that cards have taken for the initiator
    int Played = 0;
    TSides Share{}, Control{};
    std::array<bool, 2> Threatens{};
    int LostControl = CrisisSide::Neither;
    bool HasEnded = false;
};
