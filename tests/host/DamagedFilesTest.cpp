// Saved games and orders files with one wrong line: what the fuzzers have found.
#include "factions/UFactionHistory.h"
#include "factions/diplomacy/UDiploObject.h"
#include "foundation/UDates.h"
#include "foundation/display/UDisplay.h"
#include "foundation/files/UDataFaults.h"
#include "foundation/files/UFiles.h"
#include "foundation/lists/UUIDs.h"
#include "foundation/maths/UDice.h"
#include "game/UGameFile.h"
#include "game/UReplay.h"
#include "host/UHost.h"
#include "platform/CodePage.h"
#include "settings/USettings.h"
#include "support/world/World.h"

#include <ctime>

namespace {

/// The line of a faction's block that holds the slot.
constexpr int LineOfSlot(int slot) {
    return 61 + slot;
}

/// The line, counted from the start tag of the first such block, gets the text.
struct TDamage {
    const char* Case;
    std::string Block;
    int Line;
    std::string Text;
    const char* Logged = nullptr;
    bool (*Holds)() = nullptr;
};

std::string Damaged(const std::string& path, const TDamage& damage) {
    const std::string bytes = *ReadFileBytes(path);
    const auto views = SplitLines(bytes);
    Lines lines(views.begin(), views.end());
    const auto start = std::find_if(lines.begin(), lines.end(),
                                    [&](const std::string& line) { return Trim(line) == "{" + damage.Block + "}"; });
    lines.at(start - lines.begin() + damage.Line) = damage.Text;
    return JoinLines(lines);
}

TGroup& Army() {
    return *Nation("CDV").GetGroup(0);
}

bool StaysAtHome() {
    return Army().StartSubSpace == Rgn("Millbend") && !Army().IsMoving();
}

class DamagedFiles : public World {
protected:
    DamagedFiles() {
        SettleNations();
        SendTo(Raise("CDV", Rgn("Millbend"), {"LineBrigade", "FieldBattery"}), Rgn("Grainheart"));
        Raise("STU", Rgn("Gatehorn"), {"LineBrigade"});
        Nation("CDV").Events->AddMessage("News", NoUID, MessageCategory::Combat, {});
        StartGame("STU");
        HostFile = GameSim->GetHostFilePath();
        Sound = *ReadFileBytes(HostFile);
    }

    /// The turn is hosted and loads again, and nothing has asked the program to end.
    void ExpectSurvived(const TDamage& damage) {
        const int before = damage.Logged ? CountLogged(damage.Logged) : 0;
        ASSERT_TRUE(GameSim->OnLoadGame_FilePicked(HostFile));
        ASSERT_TRUE(HostTurn());
        ASSERT_TRUE(GameSim->OnLoadGame_FilePicked(HostFile));
        EXPECT_FALSE(std::exchange(Display().TerminationRequested, false));
        EXPECT_TRUE(!damage.Logged || CountLogged(damage.Logged) > before);
        EXPECT_TRUE(!damage.Holds || damage.Holds());
    }

    std::string HostFile, Sound;
};

} // namespace

TEST_F(DamagedFiles, ASavedGameIsMendedAsItIsRead) {
    const TDamage cases[] = {
        {"a turn far from the start", "Gamesim", HeaderLine::CurrentTurn, "2000000000", nullptr,
         [] { return Nation("CDV").History->Serialize().size() < 10'000; }},
        {"turns shorter than a day", "Gamesim", HeaderLine::TurnsPerYear, "999", nullptr,
         [] { return DaysPerTurn == 30; }},
        {"a group of no faction", "Group", 6, "57", nullptr, [] { return Army().GetFaction() == &Nation("CDV"); }},
    };
    AllowLog("");
    for (const TDamage& damage : cases) {
        SCOPED_TRACE(damage.Case);
        ASSERT_TRUE(WriteFileBytes(HostFile, Sound) && WriteFileBytes(HostFile, Damaged(HostFile, damage)));
        ExpectSurvived(damage);
    }
}

TEST_F(DamagedFiles, AGameWithANationThatTheDataLackSaysWhyItIsNotHosted) {
    constexpr int definition = 3;
    ASSERT_TRUE(WriteFileBytes(HostFile, Damaged(HostFile, {"", "Faction", definition, "999"})));
    AllowLog("");
    EXPECT_FALSE(HostTurn());
    EXPECT_THAT(DataFault(), testing::HasSubstr("Factions lacks number 999"));
}

TEST_F(DamagedFiles, NoPlayerCanStopTheHostOrSpoilTheGame) {
    const TDamage cases[] = {
        {"attributes", "Faction", LineOfSlot(Slot::Attributes), "1|2", "TFactionAtt.UnSerialize"},
        {"rulers", "Faction", LineOfSlot(Slot::Rulers), "[RISingle]1|2[RISingle]&", "TRulerItem.UnSerialize"},
        {"research", "Faction", LineOfSlot(Slot::Research), "1|2&", "TResearchItem.UnSerialize"},
        {"a message with a line too many", "Event", 3, "1\r\n2", "TGameEvent.UnSerialize"},
        {"a start on another map", "Group", 3, "7"},
        {"an end on another map", "Group", 9, "7"},
        {"room for fewer than no units", "Group", 5, "-7", nullptr, [] { return Army().Count() == 2; }},
        {"an end off the map", "Group", 10, "9999", "has no way over the map", StaysAtHome},
        {"a way off the map", "Group", 38, Concat(Rgn("Millbend"), "|9999|"), "has no way over the map", StaysAtHome},
        {"a way from elsewhere", "Group", 38, Concat(Rgn("Redferry"), '|', Rgn("Grainheart"), '|'),
         "has no way over the map", StaysAtHome},
        {"a leap over the sea", "Group", 38, Concat(Rgn("Millbend"), '|', Rgn("Greathaven"), '|'),
         "has no way over the map", StaysAtHome},
        {"a way without end", "Group", 38, Join(Lines(1000, Concat(Rgn("Millbend"), '|', Rgn("Grainheart"))), "|"),
         "has no way over the map", StaysAtHome},
        {"the last UID there is", "SubUnit", 1, "2147483647", nullptr,
         [] { return GameUIDCounter < 2 * FirstGameUID; }},
    };
    AllowLog("");
    for (const TDamage& damage : cases) {
        SCOPED_TRACE(damage.Case);
        ASSERT_TRUE(WriteFileBytes(HostFile, Sound) && GameSim->OnLoadGame_FilePicked(HostFile));
        const std::string path = THost::GetOrdersPath(Nation("CDV"));
        ASSERT_TRUE(THost::WriteOrders(Nation("CDV")) && WriteFileBytes(path, Damaged(path, damage)));
        ExpectSurvived(damage);
    }
}

TEST_F(DamagedFiles, OrdersThatWereChangedOnTheWayAreNotTakenForForged) {
    Password = "open sesame";
    GameSim->GameFileKind = GameFile::Host;
    StartGame("CDV");
    Army().CustomName = "Stra\xDF"
                        "enwache";
    ASSERT_TRUE(GameSim->OnSaveGame());
    const std::string path = THost::GetOrdersPath(Nation("CDV")), sent = *ReadFileBytes(path);
    const std::pair<std::string, const char*> cases[] = {
        {sent, ""},
        {platform::WesternToUtf8(sent), "had its accented letters changed on the way"},
        {ReplaceEach(sent,
                     "Stra\xDF"
                     "enwache",
                     "Mutineers"),
         "was made without the nation's password, or changed on the way"},
        {ReplaceFirst(sent, "Kingdom of", "Kingdom\r\nof"), "is damaged"}};
    ASSERT_TRUE(GameSim->UnSerialize(ReadGameFile(GameSim->GetHostFilePath())));
    for (const auto& [received, fault] : cases) {
        ASSERT_TRUE(WriteFileBytes(path, received));
        EXPECT_EQ(ReadOrders(path, Nation("CDV")).Fault, fault);
    }
}

TEST_F(DamagedFiles, TrenchesAreNoDeeperThanAnyGunCanProfitFrom) {
    ASSERT_TRUE(GameSim->UnSerialize(TTextLines(Damaged(HostFile, {"", "Group", 20, "3000"}))));
    EXPECT_EQ(Army().Entrenchment, 100);
}

TEST_F(DamagedFiles, ARequestIsMadeToWhoeverHoldsIt) {
    TDiploObject request;
    request.FromFactionUID = Nation("STU").UID;
    request.ToFactionUID = 999;
    AllowLog("TDiploObject.UnSerialize"); // its kind is unknown as well
    const std::string damaged =
        Damaged(HostFile, {"", "Faction", LineOfSlot(Slot::IncomingDiplomacy), request.Serialize()});
    ASSERT_TRUE(GameSim->UnSerialize(TTextLines(damaged)));
    const TFaction& asked = Need(GameSim->Factions->Get(0), "first nation");
    ASSERT_EQ(asked.Diplomacy.Incoming->Count(), 1);
    EXPECT_EQ(asked.Diplomacy.Incoming->Get(0)->GetToFaction(), &asked) << "the computer compares both sides";
}

TEST_F(DamagedFiles, NobodyGathersOffTheMap) {
    ASSERT_TRUE(GameSim->UnSerialize(TTextLines(Damaged(HostFile, {"", "Group", 34, "9999"}))));
    EXPECT_EQ(Army().DelayedMoveTarget, NoUID) << "its hint names the place";
}

namespace {

/// One byte, number or stretch is wrong, missing or there twice, or the end is missing.
std::string SpoilSomewhere(std::string text) {
    const int place = Random(CountOf(text)), length = Random(std::min(2000, CountOf(text) - place));
    switch (Random(6)) {
    case 0: text[place] = char(Random(256)); break;
    case 1: text.erase(place, length); break;
    case 2: text.insert(place, text.substr(place, length)); break;
    case 3: text.resize(place); break;
    default:
        const std::size_t digit = std::min(text.find_first_of("0123456789", place), text.size() - 1);
        text.insert(digit, std::to_string(Random(1000)));
    }
    return text;
}

} // namespace

TEST_F(DamagedFiles, WhateverIsSpoiltOnItsWayCostsNobodyElseHisOrders) {
    constexpr int rounds = 20;
    inoReplay = true;
    ASSERT_TRUE(GameSim->OnLoadGame_FilePicked(HostFile) && HostTurn());
    const std::string turnFile = GameSim->GameFilePath, turn = *ReadFileBytes(turnFile),
                      game = *ReadFileBytes(HostFile);
    const std::string replayFile = JoinPath(ExtractFileDir(HostFile), "Replay_STU.rpl"),
                      replay = *ReadFileBytes(replayFile);
    const std::string ordersFile = THost::GetOrdersPath(Nation("CDV"));
    ASSERT_TRUE(THost::WriteOrders(Nation("CDV")));
    const std::string orders = *ReadFileBytes(ordersFile);
    AllowLog("");

    // Of the processor, since others may be at work on the machine.
    const auto seconds = [](const auto& work) {
        const std::clock_t start = std::clock();
        work();
        return double(std::clock() - start) / CLOCKS_PER_SEC;
    };
    int hosted = 0;
    const auto playTurn = [&] {
        ASSERT_TRUE(WriteFileBytes(HostFile, game) && WriteFileBytes(turnFile, turn));
        ASSERT_TRUE(GameSim->OnLoadGame_FilePicked(turnFile));
        Nation("STU").GetGroup(0)->CustomName = "The Steadfast";
        if (HostTurn()) {
            ++hosted;
            EXPECT_EQ(Nation("STU").GetGroup(0)->CustomName, "The Steadfast");
        } else {
            EXPECT_EQ(ReadFileBytes(HostFile), game);
            EXPECT_TRUE(FileExists(THost::GetOrdersPath(Nation("STU"))));
        }
    };
    const double honest = seconds(playTurn);
    for (int round = 0; round < rounds; ++round) {
        SCOPED_TRACE(round);
        RandSeed = round;
        const std::string badOrders = SpoilSomewhere(orders), badTurn = SpoilSomewhere(turn),
                          badReplay = SpoilSomewhere(replay);
        ASSERT_TRUE(WriteFileBytes(ordersFile, badOrders));
        EXPECT_LT(seconds(playTurn), 3 * honest + 1);
        ASSERT_TRUE(WriteFileBytes(turnFile, badTurn) && WriteFileBytes(replayFile, badReplay));
        EXPECT_LT(seconds([&] { GameSim->OnLoadGame_FilePicked(turnFile); }), 3 * honest + 1);
        EXPECT_LT(seconds([&] { TReplay().Load(replayFile); }), 3 * honest + 1);
        EXPECT_FALSE(std::exchange(Display().TerminationRequested, false));
    }
    EXPECT_GT(hosted, 1);
}
