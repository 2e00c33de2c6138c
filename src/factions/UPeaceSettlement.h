// The terms of a peace, bought one by one out of the war score.
#pragma once

#include "factions/UDiploObject.h"
#include "factions/UDiplomacyDef.h"

#include <optional>

class TPeaceSettlement {
public:
    /// `secondHeldLand` is how the treaty's second party stood before the armies went home.
    TPeaceSettlement(TDiploObject& treaty, const TDiploObject& war, OwnerHoldsLand secondHeldLand);

    /// False when a term does not fit the outcome of the war; the terms after it are not carried out.
    bool Apply();

private:
    /// Who gets and who gives under one term.
    struct TParties {
        TermSide Side;
        TFaction& Receiver;
        TFaction& Giver;
    };

    /// Nothing unless the treaty carries the term and its option allows it.
    std::optional<TParties> FindTerm(const TTermTags& tags) const;
    bool FitsOutcome(TermSide side, std::string_view term) const;
    bool MayTake(const TParties& parties) const;
    /// A winner pays from the score, and fails when it is short; what a loser gives brings the score back up.
    bool Buy(int cost);

    bool SettleReparations();
    bool SettleDemobilization();
    void CedeRegions();
    void CedeColonies();
    void FreeNations();
    bool Liberate(TFaction& nation, int keyRegion, const TParties& parties);

    TDiploObject& Treaty;
    TFaction& First;
    TFaction& Second;
    int Score; ///< what is left, in favour of the first party
    const bool FirstWon;
    TFaction& Loser;
    const OwnerHoldsLand HoldsLand;
};
