// How a crisis went: the cards of both sides, round by round, and what came of it.
#pragma once

#include "factions/diplomacy/UCrisisRounds.h"
#include "windows/ledger/ULedgerPage.h"

class TDiploObject;

class TGUICrisisReport final : public TLedgerPage {
public:
    TGUICrisisReport() : TLedgerPage("GUICrisisReport") {}

    void Reset() override;

protected:
    /// From the message that was opened last.
    void Init() override;
    void Fill() override;

private:
    /// Of the stake: of the side whose figures come first, and of the other.
    struct TShares {
        int First = 0, Second = 0;
    };

    /// What the moves of a round did to each figure, seen by the side whose figures come first.
    struct TReasons {
        std::string Dominance, JustCause, Intensity, Control;
    };

    TCrisisRoundSave ReadRoundBefore(int round) const;
    TReasons FindReasons(int round) const;
    std::string TellStopped(const std::string& card, const std::string& change, int stoppedBy) const;
    void PutOurSideFirst() const;
    void LayOutRounds() const;
    void PlaceResult() const;
    TShares GetShares(const TCrisisRoundSave& played) const;
    void ShowShares(const std::string& name, const TShares& shares) const;
    std::string TellRound() const;
    void ShowSide(const char* portrait, const char* name, const TFaction& nation) const;
    void ShowRound(int round);
    void ShowPlace(std::string_view side, int round);
    void ShowCard(const std::string& place, int card, const TFaction* laidBy);
    void TellWhy() const;
    Lines ListReasons(int round) const;
    std::string TellControl(int side, int change) const;
    const TFaction& GetNation(int side) const;
    std::string TellBeginning() const;
    std::string TellEnd() const;
    std::string TellReason() const;
    std::string TellLossOfControl(int round, const TCrisisRoundSave& last) const;
    std::string TellConsequence() const;
    void Step(int rounds);

    const TDiploObject* Crisis = nullptr; ///< while the window is open; nothing when there is none to report
    int Side = CrisisSide::Initiator;     ///< whose figures come first: ours, if we have a part in it
    int Round = 1;
};
