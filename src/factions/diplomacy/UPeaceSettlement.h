// The terms of a peace, bought one by one out of the war score.
#pragma once

#include "factions/diplomacy/UDiploObject.h"
#include "factions/diplomacy/UDiplomacyDef.h"

#include <optional>

/// What each region, colony and nation in the terms costs, in the order of its term; 0 for one that the game lacks.
struct TLandPrices {
    std::vector<int> Claims, Colonies, FreeNations;

    static TLandPrices Of(const TDiploObject& peace, const TFaction& loser, OwnerHoldsLand holdsLand);
};

/// The capital, with which a nation is freed. NoUID for an unknown nation, or one without.
int KeyRegionOf(const TFaction* nation);
/// What its master leaves to a freed nation: the capital, and its national land around that.
std::vector<int> GetHeartland(const TFaction& nation);

/// In percent, of the army and of the fleet.
constexpr int MostDisarmament = 90;
/// How many yearly payments fall due before the treaty ends that the proposal brings about, or the game.
int MostReparationPayments(const TDiplomacyDef& proposal);

/// The war score that all the terms count together, with the land at those prices.
std::int64_t PriceTerms(const TDiploObject& peace, const TFaction& loser, const TLandPrices& land);

/// The war score that the loser's region counts for when he gets it back; 0 unless the winner holds it.
int PriceConquest(int region, const TFaction& winner, const TFaction& loser);
/// What a plea for peace is short of the war score and of the conquests that the winner would give back. He can ask for
/// no more land than he has a claim to.
int GetPriceLacking(const TDiploObject& plea);

/// What the payments of this turn will bring the faction; negative when it pays more than it gets.
int GetReparationsDue(const TFaction& faction);

class TPeaceSettlement {
public:
    /// A region's value depends on who holds it, and the parties agree on the prices of the war.
    static TLandPrices PriceLand(const TDiploObject& treaty);

    TPeaceSettlement(TDiploObject& treaty, const TDiploObject& war);

    /// False when a term does not fit the outcome of the war; the terms after it are not carried out.
    bool PayAndCede();
    /// Frees nations, once no army of either side is left in their land.
    void Conclude();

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
    /// Tells both parties of it.
    bool IsHeldByOthers(const TParties& parties, int region) const;
    void CedeRegions();
    void CedeColonies();
    void FreeNations();
    bool Liberate(TFaction& nation, int keyRegion, const TParties& parties);

    TDiploObject& Treaty;
    TFaction& First;
    TFaction& Second;
    const int StartScore; ///< of the war, in favour of the first party
    int Score;            ///< what is left of it
    const bool FirstWon;
    TFaction& Loser;
    const TLandPrices Prices;
};
