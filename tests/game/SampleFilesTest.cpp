// What the campaign's files hold of one nation for the eyes of another, and what a hosted turn leaves in them.
#include "SampleOrders.h"

#include "factions/UFactionHistory.h"
#include "foundation/files/UBlockText.h"
#include "platform/Digest.h"

using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;

namespace {

/// Each player has a file of his own.
class SampleFiles : public SampleOrders {
protected:
    SampleFiles() {
        StartCampaign();
        sysNFS = false;
        GameSim->GameFilePath = TurnFileOf("CDV");
    }

    static std::string TurnFileOf(std::string_view tag) {
        return JoinPath(ExtractFileDir(GameSim->GameFilePath), THost::GetTurnFileName("Narrows", tag));
    }
};

} // namespace

TEST_F(SampleFiles, ATurnFileHidesThePlansOfOthersButNotTheirPower) {
    const TForce army("STU", "League Army");
    Put(army, "Straitguard");
    ASSERT_TRUE(Send(army, "Lockspan"));
    Nation("STU").CalcPowerValues();
    const std::string power = Nation("STU").Power.Text();
    Arrange();
    EXPECT_EQ(army.Place(), "Straitguard");
    EXPECT_FALSE(army->IsMoving());
    EXPECT_EQ(Nation("STU").Power.Text(), power);
}

TEST_F(SampleFiles, InPeaceTheHistoryKnowsOfNoBlockade) {
    Arrange();
    Play();
    for (const char* tag : {"CDV", "STU"}) {
        const auto figure = [&](int stat) { return Nation(tag).History->GetOverTurnsData(stat, GameSim->CurrentTurn); };
        EXPECT_GT(figure(Stat::NavalPower), 0) << tag;
        EXPECT_EQ(figure(Stat::BlockadedNavalPower), 0) << tag;
    }
}

TEST_F(SampleFiles, AGuestsPasswordGuardsHisNextTurnFileAndStandsInNobodyElses) {
    Arrange();
    const std::string own = TurnFileOf("CDV"), guests = TurnFileOf("STU");
    ASSERT_TRUE(GameSim->OnLoadGame_FilePicked(guests));
    Password = "swordfish";
    ASSERT_TRUE(THost::WriteOrders(Nation("STU")));
    Password.clear();
    ASSERT_TRUE(GameSim->OnLoadGame_FilePicked(own));
    HostAndReopen();
    EXPECT_EQ(Nation("STU").Slots[Slot::GamePassword], "");

    EXPECT_FALSE(GameSim->OnLoadGame_FilePicked(guests));
    Password = "swordfish";
    EXPECT_TRUE(GameSim->OnLoadGame_FilePicked(guests));
}

TEST_F(SampleFiles, EachTurnHasItsOwnDiceAndMessagesHoweverOftenItIsHosted) {
    Arrange();
    const std::string start = SavedGameText();
    /// "Day 23: our planes have scouted Lockspan ..."
    const auto playAndListFlights = [&](int turns) {
        Lines flights;
        for (int turn = 1; turn <= turns; ++turn) {
            Play();
            for (const TGameEvent* message : *Nation("CDV").Events)
                if (const std::string text = message->GetDisplayText(); text.starts_with("Day "))
                    flights.push_back(text.substr(0, text.find(':')));
        }
        return flights;
    };
    const Lines flights = playAndListFlights(4);
    EXPECT_THAT(flights, SizeIs(4)) << "one a turn, and the old ones go";
    EXPECT_GT(std::set<std::string>(flights.begin(), flights.end()).size(), 1u);

    ASSERT_TRUE(GameSim->UnSerialize(TTextLines(start)));
    Arrange();
    EXPECT_EQ(playAndListFlights(4), flights);
}
