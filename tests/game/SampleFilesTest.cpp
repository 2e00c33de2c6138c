// What the campaign's files hold of one nation for the eyes of another, and what a hosted turn leaves in them.
#include "SampleOrders.h"

#include "factions/UFactionHistory.h"
#include "foundation/files/UBlockText.h"
#include "foundation/files/UFiles.h"
#include "game/UGameFile.h"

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

TEST_F(SampleFiles, OrdersAreNotTakenForThoseOfTheSameTurnHostedAnew) {
    Arrange();
    const std::string start = SavedGameText();
    ASSERT_TRUE(Send(TForce("CDV", "First Army"), "Ironcrest"));
    Play();
    const std::string place = TForce("CDV", "First Army").Place(), orders = THost::GetOrdersPath(Nation("CDV"));
    ASSERT_TRUE(GameSim->OnSaveGame());
    const std::string given = ReadFileBytes(orders).value();
    EXPECT_TRUE(THost::HasOrders(Nation("CDV")));

    Rewind(start);
    Play();
    ASSERT_NE(TForce("CDV", "First Army").Place(), place);
    ASSERT_TRUE(WriteFileBytes(orders, given));
    EXPECT_FALSE(THost::HasOrders(Nation("CDV")));
    ASSERT_TRUE(GameSim->OnLoadGame_FilePicked(std::string(GameSim->GameFilePath)));
    EXPECT_NE(TForce("CDV", "First Army").Place(), place);
}

TEST_F(SampleFiles, OrdersMayRedeployABrigade) {
    Arrange();
    TUnit& brigade = *TForce("CDV", "First Army")->GetUnit(0);
    const int uid = brigade.UID;
    brigade.RedeployRegion = brigade.StartSubSpace;
    Nation("CDV").RedeployUnitInstantly(brigade, Rgn("Ironcrest"), 0);
    ASSERT_TRUE(GameSim->OnSaveGame());
    ASSERT_TRUE(GameSim->OnLoadGame_FilePicked(std::string(GameSim->GameFilePath)));
    EXPECT_EQ(Nation("CDV").GetUnitByUID(uid)->StartSubSpace, Rgn("Ironcrest"));
}

TEST_F(SampleFiles, EachTurnHasItsOwnDiceAndMessagesHoweverOftenItIsHosted) {
    DeclareWar("CDV", "MRV");
    Put(TForce("CDV", "Royal Air Park"), "Lockspan");
    Arrange();
    const std::string start = SavedGameText();
    /// "Day 23: our planes have scouted Redferry ..."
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

    Rewind(start);
    EXPECT_EQ(playAndListFlights(4), flights);
}

TEST_F(SampleFiles, OrdersAreTheSameAfterSavingAndLoading) {
    Arrange();
    const std::string start = SavedGameText();
    const auto giveOrders = [] {
        TFaction& player = Nation("CDV");
        const TForce army("CDV", "First Army"), second("CDV", "Second Army"), fleet("CDV", "Home Fleet");
        const TForce brigade = Detach(second, "LineBrigade");
        EXPECT_TRUE(Send(army, "Ironcrest"));
        EXPECT_TRUE(Give(army, SpecialOrder::ForcedMarch));
        EXPECT_TRUE(Send(brigade, "Ferrygate"));
        second->InterceptFactionUID = player.UID;
        second->InterceptUnitUID = brigade->GetUnit(0)->UID;
        brigade->SetPosture(Posture::Passive);
        EXPECT_TRUE(Send(fleet, "LowerGulf"));
        fleet->SetROE(Engagement::Cautious);
        EXPECT_TRUE(player.CreateGroupWithUnit(Rgn("Millbend"), Id("uniLineBrigade"), MarkUnit::Yes, FreshUnit::Yes));
        EXPECT_TRUE(player.BuildStructure(Id("stcGrainFarm"), Rgn("Grainheart"), GenName, BuildEffects::Run,
                                          CheckFirst::No, 0, 1));
        player.ChangeComplexActorBuilt(Actor::FirstVolunteers, {.Count = 1});
        player.Economy.TaxLevels.SetValue(0, 1);
        player.CreatePlanObject(Nation("ORM"), Id("dplStateVisit"));
        EXPECT_TRUE(player.AddTakenDecision(Rgn("Mistmoor"), Id("rgdRoads"), GameSim->CurrentTurn));
    };
    for (bool oneFile : {false, true}) {
        std::string turn[2];
        for (bool interrupted : {false, true}) {
            ASSERT_TRUE(GameSim->UnSerialize(TTextLines(start)));
            sysNFS = oneFile;
            GameSim->GameFilePath = oneFile ? GameSim->GetHostFilePath() : TurnFileOf("CDV");
            Arrange();
            giveOrders();
            if (interrupted) {
                ASSERT_TRUE(GameSim->OnSaveGame());
                ASSERT_TRUE(GameSim->OnLoadGame_FilePicked(std::string(GameSim->GameFilePath)));
            }
            HostAndReopen();
            turn[interrupted] = SavedGameText();
        }
        EXPECT_TRUE(turn[0] == turn[1]) << (oneFile ? "one file for all" : "turn files");
    }
}

namespace {

class BusyPlayer : public SampleFiles {
protected:
    /// A month's orders of every kind that makes, moves or remakes troops.
    void GiveOrders(int month, const TForce& column);

    std::map<std::string, int> Given;
};

} // namespace

void BusyPlayer::GiveOrders(int month, const TForce& column) {
    TFaction& player = Nation("CDV");
    const int brigade = Id("uniLineBrigade");
    if (player.CanRecruitUnitIn(Rgn("Millbend"), brigade) == RecruitRefusal::None)
        Given["recruits"] +=
            player.CreateGroupWithUnit(Rgn("Millbend"), brigade, MarkUnit::Yes, FreshUnit::Yes) != nullptr;
    Given["buildings"] += player.BuildStructure(Id("stcGrainFarm"), Rgn("Grainheart"), GenName, BuildEffects::Run,
                                                CheckFirst::Yes, 0, 1) != nullptr;
    if (column->IsNaval())
        Given["landings"] += column->SplitLandFromNav() != nullptr;
    else if (TGroup* fleet = player.Regions->At(column->StartSubSpace).FindBestTransportFleet())
        Given["boardings"] += fleet->AddGroup(*column, FreeEmpty::Yes);

    for (TGroup* group : player.Groups.Snapshot()) {
        if (group->Killed || !group->IsLand() || group->IsEmpty()) continue;
        for (TUnit* unit : group->Units.Snapshot()) {
            if (month % 2 == 1)
                Given["splits"] += unit->SplitCombined();
            else if (TUnit* other = group->GetUnit(group->Count() - 1);
                     unit->HasLeader() && unit->CanCombineWith(*other))
                Given["combinations"] += unit->CombineWith(*other);
        }
        if (group->CanUseSpecOrder(SpecialOrder::PromoteLeader)) {
            group->SetPromotionRequests(std::vector(group->Units.begin(), group->Units.end()), true);
            Given["promotions"] += group->SyncPromotionOrder();
        }
    }
}

TEST_F(BusyPlayer, OrdersGiveTheSameGameFromAGuestsFileAsFromTheHostHimself) {
    Arrange();
    const TForce column("CDV", "Southern Column");
    const std::string own = TurnFileOf("CDV"), guest = TurnFileOf("STU"), hostFile = GameSim->GetHostFilePath();
    std::string start = ReadFileBytes(hostFile).value();
    for (int month = 1; month <= 10; ++month) {
        Lines hosted[2];
        for (const bool byFile : {true, false}) {
            GameSim->GameFilePath = own;
            Rewind(start);
            // The host has the whole game in memory, and knows UIDs that a guest does not.
            if (!byFile) ASSERT_TRUE(GameSim->UnSerialize(ReadGameFile(hostFile)));
            GiveOrders(month, column);
            ASSERT_TRUE(GameSim->OnSaveGame());
            if (byFile)
                ASSERT_TRUE(GameSim->OnLoadGame_FilePicked(guest));
            else
                ASSERT_TRUE(THost::WriteOrders(Nation("STU"))); // or the computer would play it
            HostAndReopen();
            hosted[byFile] = ReadLines(hostFile).value();
            hosted[byFile][HeaderLine::PlayerFaction].clear(); // who hosted it last
        }
        start = ReadFileBytes(hostFile).value();
        const auto [line, other] = std::ranges::mismatch(hosted[false], hosted[true]);
        ASSERT_TRUE(line == hosted[false].end() && other == hosted[true].end())
            << "month " << month << ", line " << line - hosted[false].begin() << ": " << *line << " / " << *other;
    }
    for (const auto& [kind, count] : Given) EXPECT_GT(count, 0) << kind;
}
