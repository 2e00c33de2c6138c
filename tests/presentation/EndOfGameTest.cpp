// What has decided a game, as its last window tells it.
#include "factions/UFaction.h"
#include "game/UGameSim.h"
#include "presentation/parts/UObjectiveTexts.h"
#include "settings/USettings.h"
#include "support/world/World.h"

using EndOfGame = World;

TEST_F(EndOfGame, TellsWhoseSuccessHasDecidedIt) {
    SettleNations();
    rulNationalMorale = VictoryMode::Objectives;
    TFaction &ours = Nation("CDV"), &ally = Nation("ORM");
    GameSim->PlayerFaction = &ours;
    GameSim->CurrentTurn = GameSim->LastTurn;
    for (TFaction* nation : {&ours, &ally}) nation->Victory.ObjectivesToWin = 10000;
    EXPECT_EQ(TellWhoWon(), "") << "not decided yet";

    ours.SetVP(251);
    ours.Victory.State = VictoryState::AheadOnPoints;
    Nation("MRV").SetVP(120);
    EXPECT_EQ(TellWhoWon(), "Caldrevin wins,\xA7"
                            "251 points to 120");

    // We share the success of an ally.
    ally.SetVP(300);
    ally.Victory.State = VictoryState::AheadOnPoints;
    EXPECT_EQ(TellWhoWon(), "Ormivel wins,\xA7"
                            "300 points to 251");

    ally.Victory.ObjectivesToWin = 0;
    ally.Victory.State = VictoryState::Victory;
    EXPECT_EQ(TellWhoWon(), "Ormivel wins:\xA7"
                            "all goals reached");
}

TEST_F(EndOfGame, AsksForNoMoreThanAllTownsAreWorth) {
    SettleNations();
    rulNationalMorale = VictoryMode::Objectives;
    TFaction& nation = Nation("CDV");
    constexpr int all = 20;
    GameSim->Regions->GetItem(Rgn("Millbend")).VP = all;
    const auto asksForTowns = [&](int points) {
        nation.Victory.ObjectivesToWin = points;
        return std::ranges::any_of(ListProgress(nation), [&](const TProgress& line) { return line.Needed == points; });
    };
    EXPECT_TRUE(asksForTowns(all));
    EXPECT_FALSE(asksForTowns(all + 1)) << "nobody could reach that";
}

TEST_F(EndOfGame, WhoeverIsLevelOnPointsHasNotReachedTheLead) {
    SettleNations();
    rulNationalMorale = VictoryMode::Objectives;
    TFaction &ours = Nation("CDV"), &rival = Nation("STU");
    rival.SetVP(100);
    const auto leads = [&](int points) {
        ours.SetVP(points);
        ours.UpdateBalance();
        const TProgress line = ListProgress(ours).back();
        return line.Reached >= line.Needed;
    };
    EXPECT_FALSE(leads(100));
    EXPECT_TRUE(leads(101));
}
