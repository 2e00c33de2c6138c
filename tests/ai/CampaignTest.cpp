// The computer plays the sample's scenarios through the game's files. A warning in any log fails these tests.
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/messages/UGameEvent.h"
#include "forces/groups/UGroup.h"
#include "foundation/UGuard.h"
#include "foundation/files/UFileNames.h"
#include "foundation/lists/UListQueries.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "settings/USettings.h"
#include "support/world/World.h"
#include "world/regions/URegionCommon.h"

namespace {

class ComputerPlays : public World {
protected:
    /// Whatever the test changes in the world before it calls this becomes the host file.
    void TakeAllSeats(int seed) {
        AIActivated = AllAI = true;
        GameSim->Seed = seed;
        ScopedValue asHost(GameSim->GameFileKind, GameFile::Host);
        ASSERT_TRUE(GameSim->Host->GenerateTurnFiles(ExtractFileDir(GameSim->GameFilePath)));
    }

    static int CountStructures(std::string_view tag) {
        int count = 0;
        for (const TRegionCmn* region : *GameSim->Regions)
            for (const TStructure* structure : region->Structures) count += structure->FactionUID == Nation(tag).UID;
        return count;
    }
};

} // namespace

TEST_F(ComputerPlays, TheFirstYearOfTheCampaign) {
    StartScenario("Narrows");
    DeclareWar("CDV", "MRV");
    TakeAllSeats(10006);
    const int works = CountStructures("ORM");
    int battles = 0;
    while (GameSim->CurrentTurn <= 12) {
        ASSERT_TRUE(HostTurn());
        const TGameEvents& messages = *Nation("CDV").Events;
        battles += std::any_of(messages.begin(), messages.end(), [](const TGameEvent* message) {
            return message->SubType == MessageType::BattleWon || message->SubType == MessageType::BattleLost;
        });
    }

    EXPECT_GT(battles, 0);
    EXPECT_GT(CountLogged("Buying Unit"), 10);
    EXPECT_GT(CountStructures("ORM"), works);
    for (const char* tag : {"CDV", "STU", "ORM"}) EXPECT_GT(Nation(tag).GetMoney(), 0) << tag;
}

TEST_F(ComputerPlays, ACapitalIsGarrisonedWhenTroopsOnShipsAreSeenOffItsCoast) {
    StartScenario("Narrows");
    DeclareWar("STU", "CDV");
    TGroup& fleet = Raise("STU", Rgn("WesternShore"), {"StuTransports", "StuTransports", "StuTransports"});
    for (int brigade = 0; brigade < 8; ++brigade)
        fleet.AddGroup(Raise("STU", Rgn("WesternShore"), {"StuLineBrigade"}), FreeEmpty::Yes);
    const int aboard =
        SumOver(fleet.Units, [](const TUnit& unit) { return unit.GetKind() == ForceKind::Land ? unit.GetPower() : 0; });
    TakeAllSeats(10001);
    ASSERT_TRUE(HostTurn()); // in the next one they march to where the fleet has landed instead
    EXPECT_GE(GameSim->Regions->GetAlliedPower(Nation("CDV"), Rgn("Crownharbour"), ForceKind::Land), aboard / 2);
}

TEST_F(ComputerPlays, CaldrevinTakesRedferryInMostTutorials) {
    int taken = 0;
    for (int seed = 10001; seed <= 10005; ++seed) {
        StartScenario("Lesson1");
        GameSim->IsTutorial = false;
        Nation("MRV").Seat.Eliminated = 1;
        TakeAllSeats(seed);
        while (!GameSim->IsGameOverTurn()) ASSERT_TRUE(HostTurn());
        taken += GameSim->Regions->GetCityOwner(Rgn("Redferry")) == &Nation("CDV");
    }
    EXPECT_GE(taken, 3);
}
