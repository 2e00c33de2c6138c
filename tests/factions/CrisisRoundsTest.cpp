// The rounds of a crisis, with the sample's cards but without nations.
#include "Nations.h"

#include "factions/diplomacy/UCrisisRounds.h"

namespace {

using namespace CrisisSide;
using testing::ElementsAre;

class CrisisRounds : public Nations {
protected:
    /// "OldCharters" for the initiator, "-Ultimatum" for the target, "~Mediate" for neither.
    static void Lay(TCrisisRounds& rounds, std::initializer_list<std::string_view> cards) {
        std::vector<TLaidCard> laid;
        for (std::string_view card : cards) {
            const int side = card.front() == '-' ? Target : card.front() == '~' ? Neither : Initiator;
            laid.push_back({&Option(Concat("Card", side == Initiator ? card : card.substr(1))), side});
        }
        rounds.Play(laid);
    }
    static std::vector<int> Figures(const TCrisisRounds& rounds) {
        return {rounds.GetShare(Initiator), rounds.GetShare(Target), rounds.GetDominance(), rounds.GetJustCause(),
                rounds.GetIntensity()};
    }
};

TEST_F(CrisisRounds, MoveTheStakeByDominanceAndCause) {
    TCrisisRounds rounds({.PrestigeStash = 40, .Intensity = 30, .StartDominance = 1, .JustCause = -1}, 3);
    Lay(rounds, {"OldCharters", "-NavalReview"});
    EXPECT_THAT(Figures(rounds), ElementsAre(18, 22, -6, 5, 40));
    Lay(rounds, {"PressCampaign", "-Conference"});
    EXPECT_THAT(Figures(rounds), ElementsAre(20, 20, -6, 6, 25)) << "the campaign's bonus of dominance is blocked";
    EXPECT_FALSE(rounds.IsOver());
    Lay(rounds, {"StandFirm", "-Ultimatum"});
    EXPECT_THAT(Figures(rounds), ElementsAre(32, 8, -4, 10, 45)) << "a shield holds for its round only";
    EXPECT_TRUE(rounds.IsOver());
    EXPECT_EQ(rounds.GetWinner(), Initiator);
    EXPECT_EQ(rounds.GetAttacker(), Neither) << "nothing boiled over";
}

TEST_F(CrisisRounds, EndInWarWhenAThreatMeetsHotTempers) {
    TCrisisRounds rounds({.PrestigeStash = 40, .Intensity = 65, .StartDominance = 1, .JustCause = -1}, 6);
    Lay(rounds, {"OldCharters", "-NavalReview"});
    Lay(rounds, {"PressCampaign", "-Manoeuvres"});
    Lay(rounds, {"StandFirm", "-Ultimatum"});
    EXPECT_EQ(rounds.GetIntensity(), 110);
    EXPECT_TRUE(rounds.IsOver() && rounds.IsOutOfControl());
    EXPECT_EQ(rounds.GetAttacker(), Target);
}

TEST_F(CrisisRounds, AreLostByWhoHasLessControl) {
    TCrisisRounds rounds({.PrestigeStash = 40, .Intensity = 90, .StartDominance = 0, .JustCause = -1}, 3);
    Lay(rounds, {"NavalReview", "-StandFirm"});
    EXPECT_TRUE(rounds.IsOutOfControl());
    EXPECT_EQ(rounds.GetAttacker(), Neither);
    EXPECT_EQ(rounds.GetWinner(), Target);
    EXPECT_GT(rounds.GetShare(Target), rounds.GetShare(Initiator)) << "though the review had gained the most";
}

TEST_F(CrisisRounds, AreCooledByAMediatorAndEndWhenOneSideHasLostAll) {
    TCrisisRounds rounds({.PrestigeStash = 41, .Intensity = 95, .StartDominance = 0, .JustCause = -1}, 3);
    Lay(rounds, {"NavalReview", "~Mediate"});
    EXPECT_THAT(Figures(rounds), ElementsAre(34, 6, 7, -1, 90)) << "an odd point is lost";
    Lay(rounds, {"Embargo", "~Mediate"});
    EXPECT_THAT(Figures(rounds), ElementsAre(40, 0, 12, -1, 80)) << "nobody loses more than he has";
    EXPECT_TRUE(rounds.IsOver());
    EXPECT_FALSE(rounds.IsOutOfControl());
}

TEST_F(CrisisRounds, MayGetOutOfControlByAForgery) {
    const TCrisisValues calm{.PrestigeStash = 40, .Intensity = 10, .StartDominance = 0, .JustCause = -1};
    for (const bool lucky : {true, false}) {
        lucky ? RollHigh() : RollLow();
        TCrisisRounds rounds(calm, 3);
        Lay(rounds, {"ForgedDispatch"});
        EXPECT_EQ(rounds.IsOutOfControl(), !lucky);
        if (!lucky) EXPECT_EQ(rounds.GetWinner(), Target) << "the forger has lost control";
    }
}

} // namespace
