// Recording replays, and their files.
#include "game/UReplay.h"

#include "Campaign.h"
#include "combat/records/UBattleSummary.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"

namespace {

class Replay : public Campaign {
protected:
    /// The bytes of a small one.
    std::string SmallFile() {
        TReplay replay;
        replay.Infos = TReplayInfos::OfThisTurn(Nation("CDV"));
        TReplayItem& day = replay.Days.emplace_back();
        day.Regions.resize(1);
        day.Groups.resize(1);
        day.BattleTexts = {"battle"};
        EXPECT_TRUE(replay.Save(Folder.GamePath("small.rpl")));
        return Folder.Read("small.rpl");
    }

    bool Loads(std::string_view bytes) { return Loaded.Load(Folder.Write("other.rpl", bytes)); }

    TReplay Loaded;
};

} // namespace

TEST_F(Replay, EveryPlayerSeesHisOwnBattleButNotWhatIsFarAway) {
    inoReplay = UseZip = AIActivated = true;
    RetreatRule = false;
    DelayedCommit = 0;
    const std::string folder(ExtractFileDir(GameSim->GameFilePath));
    ASSERT_TRUE(CreateFolders(folder));
    Raise("CDV", Grainheart, {"LineBrigade", "LightBattalion"});
    TGroup& attacker = Raise("MRV", Grainheart, {"MrvLineBrigade"});
    attacker.SetPosture(Posture::Offensive);
    const int attackerUID = attacker.UID, farAway = Raise("STU", Rgn("Greathaven"), {"StuLineBrigade"}).UID;

    Host().Day = -1;
    Host().StartReplays();
    PassDays(1, 1);
    Host().Day = 1;
    Host().ShootReplays();
    Host().Day = 2;
    Host().ShootReplays();
    ASSERT_TRUE(Host().SaveReplays(folder));

    for (const char* tag : {"CDV", "MRV"}) {
        SCOPED_TRACE(tag);
        ASSERT_TRUE(Loaded.Load(JoinPath(folder, Concat("Replay_", tag, ".rpl"))));
        EXPECT_EQ(Loaded.Infos.FactionDefUID, Nation(tag).DefUID);
        EXPECT_EQ(Loaded.Infos.Created, 37143.5) << "noon on 9 September 2001";
        EXPECT_EQ(Loaded.FirstShot.Day, -1);
        ASSERT_EQ(Loaded.GetLastDayIndex(), 1);
        EXPECT_TRUE(Loaded.FirstShot.FindGroup(attackerUID));
        EXPECT_FALSE(Loaded.FirstShot.FindGroup(farAway));
        EXPECT_EQ(Need(Loaded.Days[0].ReadBattle(Grainheart).get(), "battle").Own.FactionDefUID, Nation(tag).DefUID);
        EXPECT_TRUE(Loaded.Days[1].BattleTexts.empty());

        const TRpRegion &capital = Loaded.FirstShot.Regions.at(Rgn("Crownharbour")),
                        &town = Loaded.FirstShot.Regions.at(Millbend);
        EXPECT_TRUE(capital.Capital);
        EXPECT_FALSE(town.Capital);
        EXPECT_EQ(Need(capital.ReadStructures()->FindCity(), "city").Level, 6);
    }
}

TEST_F(Replay, WhoeverFoughtSeesHisOwnReportOfTheBattle) {
    Record(Millbend).BattleItems = {{.FactionUID = Nation("MRV").UID, .Text = "theirs"},
                                    {.FactionUID = Nation("CDV").UID, .Text = "ours"}};
    TReplayItem day;
    day.TakeShot(1, Nation("CDV"));
    EXPECT_EQ(day.BattleTexts, Lines{"ours"});
}

TEST_F(Replay, TheForcesOfAFriendAreInItEvenWhereTheyHide) {
    FoWActivated = true;
    Raise("CDV", Millbend, {"LineBrigade"});
    TGroup& hidden = Raise("ORM", Millbend, {"LineBrigade"});
    hidden.SetPosture(Posture::Passive);
    hidden.HideMod = 1000;
    hidden.ResetCaches();
    for (const bool isFriend : {false, true}) {
        if (isFriend) Nation("CDV").Diplomacy.IntelFrom = {hidden.FactionUID};
        TReplayItem day;
        day.TakeShot(1, Nation("CDV"));
        EXPECT_EQ(day.FindGroup(hidden.UID) != nullptr, isFriend);
    }
}

TEST_F(Replay, WhetherItIsRecordedChangesNothingInATurn) {
    std::vector<int> strengths;
    for (const bool isRecorded : {false, true}) {
        TGroup& army = Raise("CDV", Millbend, {"LineBrigade"});
        Send(army, Grainheart);
        Roll({1});
        Repeat(&THost::UpdateDailyCohesion, 1, 1);
        if (isRecorded) TReplayItem().TakeShot(1, Nation("CDV"));
        Repeat(&THost::MoveGroups, 2, 2);
        ASSERT_EQ(army.StartSubSpace, Millbend);
        strengths.push_back(army.GetStrength());
        Nation("CDV").KillGroup(army, KillWhen::Always);
    }
    EXPECT_EQ(strengths[0], strengths[1]) << "worn by a day's march, or not yet";
}

TEST_F(Replay, TownsHaveTheLookThatTheirNationHasNow) {
    Nation("CDV").Seat.FacStyle = 3; // a script can change it at any time
    TReplayItem day;
    day.TakeShot(1, Nation("CDV"));
    EXPECT_EQ(Need(day.FindRegion(Millbend)->ReadStructures()->FindCity(), "city").Style, 3);
}

TEST_F(Replay, HeadquartersAreWrittenLast) {
    TReplay replay;
    replay.FirstShot.Groups.resize(3);
    for (int uid : {0, 1, 2}) replay.FirstShot.Groups[uid].UID = uid;
    replay.FirstShot.Groups[0].Command = TRpGroup::Headquarters::HQ;
    replay.FirstShot.Groups[1].Strength = 500;
    ASSERT_TRUE(replay.Save(Folder.GamePath("order.rpl")));
    ASSERT_TRUE(Loaded.Load(Folder.GamePath("order.rpl")));
    std::vector<int> order;
    for (const TRpGroup& group : Loaded.FirstShot.Groups) order.push_back(group.UID);
    EXPECT_EQ(order, (std::vector{2, 1, 0}));
    EXPECT_EQ(Loaded.GetLastDayIndex(), -1);
}

TEST_F(Replay, TheFileKeepsItsLayout) {
    const std::string bytes = SmallFile();
    EXPECT_EQ(bytes.substr(0, 8), std::string_view("\x03RPL\x02\0\0\0", 8));
    // In integers: magic 1, header 28, count 1, two snapshots of 24, a region 28, a group 30, a battle 1.
    // Then the texts: the group's "-1", "0" and "0", and "battle".
    EXPECT_EQ(bytes.size(), 4u * (1 + 28 + 1 + 2 * 24 + 28 + 30 + 1) + 4 + 6);
}

TEST_F(Replay, ForeignFilesAreRefused) {
    std::string bytes = SmallFile();
    ExpectLog("Incorrect replay file version");
    bytes[4] = 1;
    EXPECT_FALSE(Loads(bytes));
    AllowLog("Incorrect replay file");
    EXPECT_FALSE(Loads("RPL " + bytes.substr(4)));
}

TEST_F(Replay, DamagedFilesAreRefusedAndChangeNothing) {
    const std::string bytes = SmallFile();
    ASSERT_TRUE(Loads(bytes));
    AllowLog("TReplay.Load");
    for (std::size_t length = 0; length < bytes.size(); length += 37)
        EXPECT_FALSE(Loads(bytes.substr(0, length))) << length;

    // The length of the scenario's name, the number of days, and the first snapshot's number of regions.
    for (std::size_t place : {20, 116, 204})
        for (std::string_view lie : {"\xFF\xFF\xFF\x7F", "\xFF\xFF\xFF\xFF"})
            EXPECT_FALSE(Loads(std::string(bytes).replace(place, 4, lie))) << place;
    EXPECT_EQ(Loaded.Days.at(0).BattleTexts, Lines{"battle"});
}
