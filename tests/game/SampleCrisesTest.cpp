// The balance of the sample's crisis cards, by some thousand crises between hands that are drawn by the strategies.
#include "factions/diplomacy/UCrisisHands.h"
#include "factions/diplomacy/UCrisisRounds.h"
#include "factions/diplomacy/UDiplomacyDef.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/lists/URandomBag.h"
#include "support/world/World.h"

namespace {

using namespace CrisisSide;

/// What became of many crises, seen from one side.
struct TTally {
    int Won = 0, Lost = 0, Wars = 0, Played = 0;
    void Add(const TCrisisRounds& rounds, int side) {
        const bool isWar = rounds.GetAttacker() != Neither;
        ++Played;
        Wars += isWar;
        Won += !isWar && rounds.GetWinner() == side;
        Lost += !isWar && rounds.GetWinner() == OtherSide(side);
    }
    int GetPercentWon() const { return 100 * Won / Played; }
};

class SampleCrises : public World {
protected:
    /// Fleets, armies, treaties and bold rulers are not at hand in every crisis.
    static TCrisisHand ListPlayable() {
        TCrisisHand cards;
        const bool hasShips = Dice(100) <= 50, hasTroops = Dice(100) <= 35, hasTreaty = Dice(100) <= 40,
                   isBold = Dice(100) <= 60;
        for (const TDiplomacyDef* card : DiplomacyDefs)
            if (card->Kind == DiploKind::MainCrisisCard && (hasShips || !card->CrisisMustHaveShips) &&
                (hasTroops || !card->CrisisMustHaveTroops) && (hasTreaty || !card->CrisisBreakCommercial) &&
                (isBold || !card->CrisisDOWOnOOC))
                cards.push_back(card);
        return cards;
    }

    static TCrisisHand Draw(int strategy) {
        TRandomBag bag;
        for (const TDiplomacyDef* card : ListPlayable())
            bag.Add(card->UID, 100 - 45 * std::abs(card->CrisisType - strategy));
        TCrisisHand hand;
        while (!bag.IsEmpty() && CountOf(hand) < CrisisMainAgendaSize)
            hand.push_back(DiplomacyDefs.Get(bag.DrawOnce()));
        return hand;
    }

    static TCrisisRounds PlayOut(const std::array<TCrisisHand, 2>& hands) {
        TCrisisRounds rounds({.PrestigeStash = 30 + Dice(50),
                              .Intensity = 10 + Dice(60),
                              .StartDominance = Dice(3) - 2,
                              .JustCause = -1},
                             CountCrisisRounds(hands[Initiator], hands[Target]));
        while (!rounds.IsOver()) {
            std::vector<TLaidCard> laid;
            for (int side : {Initiator, Target})
                if (IsIndexOf(rounds.CountPlayed(), hands[side]))
                    laid.push_back({hands[side][rounds.CountPlayed()], side});
            rounds.Play(laid);
        }
        return rounds;
    }
};

TEST_F(SampleCrises, NoStrategyAndNoCardWinsTooOften) {
    std::array<TTally, CrisisCardTypes> byStrategy;
    std::map<std::string, TTally> byCard;
    TTally all;
    for (int game = 0; game < 6000; ++game) {
        const std::array strategies{Dice(CrisisCardTypes) - 1, Dice(CrisisCardTypes) - 1};
        const std::array hands{Draw(strategies[Initiator]), Draw(strategies[Target])};
        const TCrisisRounds rounds = PlayOut(hands);
        all.Add(rounds, Initiator);
        for (int side : {Initiator, Target}) {
            byStrategy.at(strategies[side]).Add(rounds, side);
            for (const TDiplomacyDef* card : hands[side]) byCard[card->Name].Add(rounds, side);
        }
    }
    for (int strategy = 0; strategy < CrisisCardTypes; ++strategy)
        EXPECT_LE(byStrategy[strategy].GetPercentWon(), 60) << "strategy " << strategy;
    for (const auto& [card, tally] : byCard) EXPECT_LE(tally.GetPercentWon(), 60) << card;
    const int wars = 100 * all.Wars / all.Played;
    EXPECT_THAT(wars, testing::AllOf(testing::Ge(10), testing::Le(17))) << "percent of crises that end in war";
    EXPECT_NEAR(all.Won, all.Lost, all.Played / 10) << "the side that began, and the other";
}

} // namespace
