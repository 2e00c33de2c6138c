// The crossing of the tutorial, watched again.
#include "commands/UPanelSlots.h"
#include "commands/UScreen.h"
#include "commands/game/UPickers.h"
#include "commands/game/UReplayCommands.h"
#include "commands/states/UGameStates.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/files/UFileNames.h"
#include "gui/UFrontEnd.h"
#include "platform/Passwords.h"
#include "presentation/map/UMapView.h"
#include "presentation/parts/UBattleTexts.h"
#include "settings/UInterfaceSettings.h"
#include "support/screen/Commander.h"
#include "support/world/World.h"

namespace {

class Watcher : public Commander {
public:
    explicit Watcher(const std::function<void(TGameFiles&)>& change = {})
        : Commander({1024, 768}, "inoReplay = 1\r\n", "Lesson1", change) {}

    void CrossTheRiver() {
        Start();
        for (const char* target : {"Lockspan", "Redferry"}) {
            CloseLesson();
            Send("Army of the River", target);
            Press("A");
            EndTurn();
        }
        CloseLesson();
        GameStates.Show(stScoreWin, false); // the battle has won the game
        Wait(2);
    }
    void Press(ReplayButton button) {
        constexpr int middle = 18;
        const TThing& panel = *GetThings().FindByUID(FrontEndUID("REPLAY"), TListThings::Seek::All);
        const int uid = GetSlotUID(PanelSlot::ReplayButton, int(button));
        const auto found = std::ranges::find(panel.Slaves, uid, &TSlaveThing::UID);
        ASSERT_NE(found, panel.Slaves.end());
        Click(TPoint{panel.X + found->X + middle, panel.Y + found->Y + middle});
        Wait(2);
    }
    using Commander::Press;
    static Target Row(int index) { return {"a row of the list", GetSlotUID(PanelSlot::ListRow, index)}; }
    bool IsDrawnWith(std::string_view picture, std::string_view layer) const {
        return std::ranges::any_of(GetThings(), [&](const auto& thing) {
            return thing->Picture == picture && std::ranges::count(thing->Slaves, layer, &TSlaveThing::Picture) > 0;
        });
    }
    TColor ColorOnSmallMap(std::string_view region) const {
        for (const auto& thing : GetThings())
            for (const TSlaveThing& slave : thing->Slaves)
                if (slave.Picture == GetHeldLandPicture(Rgn(region))) return slave.Color;
        return colTransparent;
    }
    TPoint WhereIs(int group) const {
        const TThing* counter = GetThings().FindByUID(group, TListThings::Seek::All);
        return counter ? TPoint{counter->X, counter->Y} : TPoint{-1, -1};
    }
};

TEST(Replay, ShowsTheCrossingAndItsBattle) {
    Watcher p;
    p.CrossTheRiver();
    const int army = Commander::Force("Army of the River").UID;
    const std::string before = SavedGameText();

    p.Click("MAPMENU.ToReplay");
    p.WaitUntil("the replay", [] { return GameStates.IsInState(stReplay); });
    p.LookAt(p.Region("Redferry"));
    p.Wait(2);
    const TPoint start = p.WhereIs(army);
    EXPECT_NE(start.X, -1);
    p.Point(p.Region("Wallpeaks"));
    p.Wait(2);
    const TThing& map = *p.GetThings().FindByUID(FrontEndUID("MAINMAP"), TListThings::Seek::All);
    EXPECT_TRUE(std::ranges::any_of(map.Slaves, [](const TSlaveThing& slave) {
        const auto* shape = std::get_if<TDrawTexture>(&slave.Drawing);
        return shape && shape->Triangles == &RegionDefs.Get(Rgn("Wallpeaks"))->Triangles;
    })) << "the region under the mouse is lighter";
    EXPECT_TRUE(std::ranges::any_of(p.GetThings(), [](const auto& thing) { return thing->Picture == "MiniFlag_MRV"; }))
        << "no town there flies it";
    p.Screenshot("replay-under-mouse");

    // Without a battle there is no report of one.
    p.Click("REPLAY.ToBattleLog");
    p.Wait(2);
    EXPECT_FALSE(GameStates.IsInState(stBattleLog));

    // It steps both ways, plays and pauses.
    p.Press(ReplayButton::Forward);
    p.Press(ReplayButton::Forward);
    EXPECT_EQ(ReplayPlayer.GetDay(), 2);
    p.Press(ReplayButton::Rewind);
    EXPECT_EQ(ReplayPlayer.GetDay(), 1);
    p.Press("Space");
    p.WaitUntil("a battle", [] { return !ReplayPlayer.GetBattles().empty(); }, 1000);
    p.Press("Space");
    const int day = ReplayPlayer.GetDay();
    p.Wait(2 * TReplayPlayer::FramesPerDay);
    EXPECT_EQ(ReplayPlayer.GetDay(), day);
    EXPECT_NE(p.WhereIs(army), start);
    p.Screenshot("replay-battle");

    const Player::Target mark("the battle's mark", GetSlotUID(PanelSlot::ReplayBattle));
    {
        auto& battle = const_cast<TBattleSummary&>(ReplayPlayer.GetBattles().front());
        const ScopedValue leader(battle.Own.LeaderModelUID, Id("mdlBrigadier")); // whom all nations have
        p.Point(mark);
        p.WaitUntil("who has won", [&] { return p.FindText("Caldrevine victory"); });
    }
    p.Click("REPLAY.ToBattleLog");
    p.WaitFor("GUIBattleLog.imgLeftFlag");
    EXPECT_THAT(p.Texts("GUIBattleLog"), testing::Contains(testing::HasSubstr("Edric Thornevale")));
    p.Screenshot("replay-log");
    p.Press("Escape");
    p.Wait(2);
    EXPECT_FALSE(GameStates.IsInState(stBattleLog));
    ASSERT_TRUE(GameStates.IsInState(stReplay));

    p.Click(mark);
    p.WaitFor("GUIAdvBattleReport.imgLeftFlag");
    p.Wait(3);
    p.Screenshot("replay-report");
    EXPECT_THAT(p.Texts("GUIAdvBattleReport"), testing::Contains("Marshal Edric"));
    TBattleSummary stormed = *Screen.ReplayBattle;
    stormed.StormFailed = true;
    {
        const ScopedValue watched(Screen.ReplayBattle, static_cast<const TBattleSummary*>(&stormed));
        EXPECT_THAT(GetBattleTitle(ReadBattleReport().value()), testing::StartsWith("Storm failed, "));
    }
    p.Click("GUIAdvBattleReport.btnClose");

    p.Press(ReplayButton::FastForward);
    EXPECT_TRUE(ReplayPlayer.IsAtEnd());
    const TColor taken = p.ColorOnSmallMap("Redferry");
    p.Press(ReplayButton::RewindPlay);
    p.WaitUntil("an earlier day", [] { return ReplayPlayer.GetDay() < ReplayPlayer.CountDays() - 1; });
    p.Press(ReplayButton::FastRewind);
    EXPECT_TRUE(ReplayPlayer.IsAtStart()) << "also while it plays";
    EXPECT_NE(p.ColorOnSmallMap("Redferry"), taken) << "as it was on that day";

    // The player is back on his map, and nothing has changed there.
    p.Press("Escape");
    p.WaitUntil("the map", [] { return GameStates.IsInState(stMilitary); });
    EXPECT_FALSE(GameStates.IsInState(stMainMenu));
    EXPECT_TRUE(SavedGameText() == before);

    // The console opens and closes it.
    const auto command = [&](const char* line) {
        p.Press("`");
        p.Type(line);
        p.Press("Enter");
        p.Wait(2);
    };
    command("loadreplay");
    command("loadreplay"); // once more, from its start
    EXPECT_TRUE(GameStates.IsInState(stReplay));
    {
        const ScopedValue off(inoReplay, false);
        command("loadreplay");
        EXPECT_TRUE(ReplayPlayer.GetReplay()) << "one that can't be opened leaves the other";
        p.Press("`");
    }
    command("quitreplay");
    EXPECT_TRUE(GameStates.IsInState(stMilitary));
    p.Press("`");

    // The main menu lists it too, and needs no game for it.
    p.Press("Escape");
    p.WaitFor("GUIMainMenu.btnReplay");
    p.LookAt(p.Region("Cutwater"));
    p.Wait(2);
    const TPoint view{RenderInfos.CentreX, RenderInfos.CentreY};
    GameSim->Flush();
    p.Click("GUIMainMenu.btnReplay");
    p.WaitFor("GUILoadReplay.btnGO");
    EXPECT_THAT(p.Texts("GUILoadReplay"), testing::Contains(testing::HasSubstr("Redferry")));
    p.Click("GUILoadReplay.btnGO");
    p.WaitUntil("the replay", [] { return GameStates.IsInState(stReplay); });
    p.Press(ReplayButton::Play);
    p.WaitUntil("the battle", [] { return !ReplayPlayer.GetBattles().empty(); }, 1000);
    p.Press("Space");
    p.Click(mark);
    p.WaitFor("GUIAdvBattleReport.imgLeftFlag");
    p.Click("GUIAdvBattleReport.btnClose");
    p.Press("Escape");
    p.WaitFor("GUIMainMenu.btnContinue");
    p.Wait(2);
    EXPECT_EQ((TPoint{RenderInfos.CentreX, RenderInfos.CentreY}), view) << "a game in play goes on there";
}

TEST(Replay, OpensItsBattleOnTheClassicPanels) {
    Watcher p(ClassicPanels);
    p.CrossTheRiver();
    ShowGameReplay();
    p.Wait(2);
    p.Press(ReplayButton::Play);
    p.WaitUntil("a battle", [] { return !ReplayPlayer.GetBattles().empty(); }, 1000);
    p.Press(ReplayButton::Pause);
    p.LookAt(p.Region("Redferry"));
    p.Screenshot("replay-classic");
    inoStructureExportStyle = 1;
    p.Wait(2);
    p.Screenshot("replay-classic-parts");
    EXPECT_TRUE(p.IsDrawnWith("City.png", "CS_City3.png")); // of Redferry
    inoStructureExportStyle = 2;
    p.Click(Player::Target("the battle's mark", GetSlotUID(PanelSlot::ReplayBattle)));
    p.WaitUntil("the report", [] { return GameStates.IsInState(stBattleReport); });
    p.Wait(3);
    p.Screenshot("replay-classic-report");
    p.Press("Escape");
    p.WaitUntil("the replay again", [] { return !GameStates.IsInState(stBattleReport); });
    p.Press(ReplayButton::Forward);
    EXPECT_TRUE(GameStates.IsInState(stReplay));
}

TEST(Replay, TrenchesOfATownAreThoseOfItsGarrison) {
    constexpr int owner = 1, besieger = 2, region = 7;
    const auto group = [](int uid, int nation, bool inside, int trenches) {
        return TRpGroup{
            .UID = uid, .RegionUID = region, .OwnerDefUID = nation, .InStructure = inside, .Entrenchment = trenches};
    };
    TReplayItem shot;
    shot.Groups = {group(1, owner, true, 2), group(2, owner, false, 5), group(3, besieger, true, 6)};
    EXPECT_EQ(shot.FindMostEntrenchedGroup(region, owner, OnlySheltered::Yes)->UID, 1);
    EXPECT_EQ(shot.FindMostEntrenchedGroup(region, owner, OnlySheltered::No)->UID, 2);
}

TEST(Replay, WithoutRecordedDaysStaysAtItsStart) {
    ReplayPlayer.Start(std::make_unique<TReplay>());
    ReplayPlayer.Play(TReplayPlayer::Moves::Forward);
    ReplayPlayer.Advance();
    EXPECT_TRUE(ReplayPlayer.IsAtEnd());
    EXPECT_EQ(&ReplayPlayer.GetShot(), &ReplayPlayer.GetReplay()->FirstShot);
    EXPECT_EQ(&ReplayPlayer.GetNextShot(), &ReplayPlayer.GetReplay()->FirstShot);
    ReplayPlayer.Forget();
}

TEST(Replay, OpensOnlyToWhoKnowsThePasswordOfItsNation) {
    Watcher p;
    p.Start();
    TReplay replay;
    replay.Infos = TReplayInfos::OfThisTurn(*GameSim->PlayerFaction);
    replay.Infos.Lock = platform::MakeLock(platform::MakePasswordKey("sesame"));
    replay.Days.emplace_back();
    const std::string path = JoinPath(ExtractFileDir(GameSim->GameFilePath), "Replay_STU.rpl");
    ASSERT_TRUE(replay.Save(path));
    EXPECT_FALSE(OnReplay_FilePicked(path));
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr("The password does not match"));
    Password = "sesame";
    EXPECT_TRUE(OnReplay_FilePicked(path));
}

TEST(Pickers, AGameIsLoadedAndItsSideChosen) {
    Watcher p;
    PickFile(PickFor::LoadGame);
    p.Wait(3);
    p.Point(p.Row(0));
    p.Wait(3);
    p.Screenshot("pick-game");
    EXPECT_THAT(p.Texts("FILEPICK"), testing::Contains("Load game"));
    p.Click(p.Row(1)); // the campaign
    p.WaitUntil("the sides", [] { return GameStates.IsInState(stFactionPick); });
    const int mervanth = GameSim->Factions->GetFactionByTag("MRV")->UID;
    const int caldrevin = GameSim->Factions->GetFactionByTag("CDV")->UID;
    p.Wait(3);
    p.Point(Player::Target("Caldrevin", caldrevin));
    p.Wait(3);
    p.Screenshot("pick-side");
    EXPECT_FALSE(p.IsDrawn(Player::Target("Mervanth", mervanth))); // the computer's alone
    p.Click(Player::Target("Caldrevin", caldrevin));
    p.WaitUntil("the map", [] { return GameStates.IsInState(stMilitary); });
    EXPECT_EQ(GameSim->PlayerFaction->UID, caldrevin);
}

} // namespace
