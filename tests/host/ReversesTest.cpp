// The fall of a nation, and a war that closes the markets.
#include "CivilPhases.h"
#include "factions/UFactionHistory.h"
#include "factions/economy/UEconomy.h"

namespace {

class Reverses : public CivilPhases {
protected:
    Reverses() {
        for (TFaction* faction : *GameSim->Factions) {
            faction->LocateCapital();
            faction->CalcTradeAreas();
        }
    }
    /// The rest of the turn is not played.
    static void PlayTurn(const std::function<void()>& events = [] {}) {
        Host().TurnAtStart = GameSim->CurrentTurn;
        for (const TFaction* faction : *GameSim->Factions) faction->Events->Clear();
        ASSERT_TRUE(Host().UpdatesBeforeGameLogic());
        events();
        ++GameSim->CurrentTurn;
        for (TFaction* faction : *GameSim->Factions) faction->NoteWarState();
        ASSERT_TRUE(Host().UpdateVariousGameObjects());
    }
    /// The land goes with what stands on it.
    static void Conquer(int region, std::string_view winner) {
        GameSim->Regions->TransfertStruc(Nation(winner), region, {.EnemiesOnly = true});
        Own(winner, region);
    }
    static void ConquerAll(std::string_view loser, std::string_view winner) {
        for (const TRegionCmn* region : *GameSim->Regions)
            if (region->Owner == &Nation(loser)) Conquer(region->UID, winner);
    }
    static int GetWeariness() {
        return -Nation("CDV").History->GetOverTurnsData(Stat::MoraleWeariness, GameSim->CurrentTurn);
    }
    static std::string PageOf(std::string_view tag) {
        for (const TGameEvent* message : *Nation(tag).Events)
            if (message->Title == "strNationFallen" && message->DisplayKind == MessageDisplay::PopUp)
                return message->Body;
        return "";
    }
};

} // namespace

TEST_F(Reverses, TheFallOfANationIsToldToAllOnceAndTheWarWithItTiresNobody) {
    DeclareWar("CDV", "MRV");
    PlayTurn();
    EXPECT_GT(GetWeariness(), 0);
    EXPECT_EQ(PageOf("CDV"), "");

    PlayTurn([] { ConquerAll("MRV", "CDV"); });
    EXPECT_EQ(PageOf("CDV"), "strFallOfEnemyPage");
    EXPECT_EQ(PageOf("STU"), "strFallOfNationPage");
    EXPECT_EQ(PageOf("MRV"), "strOurFallPage");
    EXPECT_EQ(GetWeariness(), 0);

    Nation("CDV").SetMorale(90);
    PlayTurn();
    EXPECT_EQ(PageOf("CDV"), "");
    EXPECT_EQ(GetWeariness(), 0);
    EXPECT_EQ(Nation("CDV").GetMorale(), 91) << "as in peace";
    DeclareWar("CDV", "STU");
    PlayTurn();
    EXPECT_GT(GetWeariness(), 0) << "another enemy still stands";
}

TEST_F(Reverses, ANationWhoseRebelsHeldATownSinceDoesNotFallOnceMore) {
    DeclareWar("CDV", "MRV");
    PlayTurn();
    PlayTurn([] { ConquerAll("MRV", "CDV"); });
    EXPECT_EQ(PageOf("CDV"), "strFallOfEnemyPage");
    PlayTurn();
    PlayTurn([] { Conquer(Rgn("Redferry"), "MRV"); });
    PlayTurn([] { ConquerAll("MRV", "CDV"); });
    EXPECT_EQ(CountMessages("CDV", "strNationFallen"), 1);
    EXPECT_EQ(PageOf("CDV"), "");
}

TEST_F(Reverses, AWarWithTheLastBuyerClosesTheMarkets) {
    const auto buyers = [] { return Nation("CDV").Territory.CapitalTradeArea->ListBuyersFrom(Nation("CDV")); };
    PlayTurn();
    ASSERT_FALSE(buyers().empty());
    while (buyers().size() > 1) DeclareWar("CDV", buyers().front()->GetTag());
    PlayTurn();
    EXPECT_EQ(CountMessages("CDV", "strWarClosesMarkets"), 0);
    PlayTurn([&] { DeclareWar("CDV", buyers().front()->GetTag()); });
    EXPECT_EQ(CountMessages("CDV", "strWarClosesMarkets"), 1);
    PlayTurn();
    EXPECT_EQ(CountMessages("CDV", "strWarClosesMarkets"), 0);
}
