// A battle is fought in the hosted turn, and its message opens the reports.
#include "support/screen/AtWar.h"

#include "combat/air/UComplexReport.h"
#include "combat/records/UBattleSummary.h"
#include "commands/UScreen.h"
#include "commands/messages/UOpenMessages.h"
#include "commands/states/UGameStates.h"
#include "drawing/UMediaLibrarian.h"
#include "factions/messages/UBattleNews.h"
#include "factions/messages/UGameEvent.h"
#include "forces/definitions/UModel.h"
#include "forces/groups/UGroup.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/texts/UFigures.h"
#include "gui/UZekButton.h"
#include "gui/UZekMainForm.h"
#include "host/UHost.h"
#include "platform/media/Picture.h"
#include "presentation/parts/UBattleTexts.h"
#include "support/world/World.h"
#include "windows/battles/UBattleReport.h"

namespace {

/// The key below the report puts signs of one colour side by side.
void ExpectEachEffectToHaveItsColor() {
    std::map<Effect, platform::Color> colors;
    for (int flag = 1; flag <= CombatFlagCount; ++flag) {
        const TFlagTexts sign = GetCombatFlag(flag);
        const auto picture = platform::Picture::Read(Media->GetMediaInfo(sign.Picture)->Path);
        ASSERT_TRUE(picture) << sign.Picture;
        constexpr int insideRim = 2;
        const platform::Color ground = picture->At(insideRim, picture->Height / 2);
        EXPECT_EQ(colors.try_emplace(sign.Told, ground).first->second, ground) << sign.Picture << " " << sign.Text;
    }
    EXPECT_NE(colors[Effect::Helped], colors[Effect::Hindered]);
}

/// What told for each side, in words.
Lines ListReasons(std::string_view window) {
    Lines reasons;
    for (const char* family : {".lbSignOwn", ".lbSignEnm"})
        for (int place = 0; place < 9; ++place)
            if (const auto& word = Get<TZekLabel>(Concat(window, family, place)); word.Visible)
                reasons.push_back(word.GetCaption());
    return reasons;
}

/// Of both sides: the sign of each unit has its word in the key, and nobody lost more than those above him.
void ExpectTheOutcomeToBeReadable() {
    const std::string report = "GUIAdvBattleReport.";
    std::set<std::string> named;
    for (int place = 0; place < 10; ++place)
        if (const auto& sign = Get<TZekImage>(Concat(report, "imgSign", place)); sign.Visible)
            named.insert(sign.GetImage());
    for (const int firstRow : {1, 7}) {
        int lostAbove = INT_MAX;
        for (int row = firstRow + 1; row < firstRow + 6; ++row) {
            const std::string number = Concat(row < 10 ? "0" : "", row);
            for (int place = 0; place < 3; ++place)
                if (const auto& sign = Get<TZekImage>(Concat(report, "imgFlag", number, "_", place)); sign.HasImage())
                    EXPECT_TRUE(named.contains(sign.GetImage())) << sign.GetImage() << " in row " << row;
            const int lost = -StrToIntDef(TextOf(Concat(report, "lbLostHits", row)), 0);
            EXPECT_LE(lost, lostAbove) << "in row " << row;
            lostAbove = lost;
        }
    }
}

TEST(BattleReport, ABattlesMessageOpensItsReport) {
    Commander p({1024, 768}, "", "Lesson1");
    p.Start();
    TGameEvent& message = p.FightAtRedferry();
    // The battle has won the game.
    EXPECT_THAT(Join(p.Texts("GUIScoreWin"), " "), testing::HasSubstr("try \"The Narrows\""));
    p.Screenshot("score");
    EXPECT_NE(Get<TZekImage>("GUIScoreWin.imgEconomyBar").GetImage(), "ScoreBar_100.png") << "the rival has some too";
    EXPECT_FALSE(p.IsDrawn("GUIScoreWin.lbColonialName")) << "no nation has any";
    const auto& endTurn = Get<TZekGraphicButton>("GUITopRight.btn_act_EndTurn");
    EXPECT_TRUE(endTurn.IsShownDisabled());
    const auto showScoreOf = [&](bool isTutorial) {
        GameSim->IsTutorial = isTutorial;
        Display().RefreshWindow("TGUIScoreWin");
        p.Wait(2);
    };
    showScoreOf(false);
    p.Screenshot("score-of-campaign");
    {
        TGameEvent longStory = *Screen.Selection.Message;
        longStory.Body.clear();
        for (int sentence = 0; sentence < 20; ++sentence) longStory.Body += "A long campaign is over. ";
        const ScopedValue shown(Screen.Selection.Message, static_cast<const TGameEvent*>(&longStory));
        showScoreOf(false);
        auto& ending = Get<TZekLabel>("GUIScoreWin.lbGameDescriptionTitle");
        EXPECT_LE(ending.GetTextHeight(), ending.Height) << "it would run into the list of nations";
    }
    // The nations stand in the order of what has decided the game.
    const auto first = [] {
        return Concat(Get<TZekLabel>("GUIScoreWin.lbRank1").GetCaption(), " ",
                      Get<TZekLabel>("GUIScoreWin.lbRankPoints1").GetCaption());
    };
    TFaction& rival = Nation("MRV");
    const int points = rival.GetVP();
    rival.SetVP(900);
    showScoreOf(false);
    EXPECT_EQ(first(), "Caldrevin 1 of 1");
    {
        const ScopedValue undecided(GameSim->PlayerFaction->Victory.State, VictoryState::Undecided);
        showScoreOf(false);
        EXPECT_EQ(first(), "Mervanth 900");
    }
    rival.SetVP(points);
    showScoreOf(true);
    p.Click("GUIScoreWin.btnMenu");
    p.Click("GUIMainMenu.btnContinue");
    EXPECT_FALSE(endTurn.IsShownDisabled()) << "the game can be played on";
    OpenMessage(message);
    p.WaitFor("GUIAdvBattleReport.imgLeftFlag");
    p.Wait(3);
    p.Screenshot("battle-outcome");
    EXPECT_THAT(p.Texts("GUIAdvBattleReport"), testing::Not(testing::Contains(testing::HasSubstr("(-0)"))));
    // Who had won and why can be read: his losses, and what told.
    EXPECT_THAT(p.Texts("GUIAdvBattleReport"), testing::Contains(testing::StartsWith("Men lost: ")));
    EXPECT_THAT(p.Texts("GUIAdvBattleReport"), testing::Contains("In supply"));
    ExpectTheOutcomeToBeReadable();
    const Lines reasons = ListReasons("GUIAdvBattleReport");
    EXPECT_NE(Get<TZekImage>("GUIAdvBattleReport.imgLeftPortrait").Mirror,
              Get<TZekImage>("GUIAdvBattleReport.imgRightPortrait").Mirror)
        << "the generals face each other";
    p.Point("GUIAdvBattleReport.imgFlag02_0");
    p.Wait(30);
    p.Screenshot("battle-why");
    ExpectEachEffectToHaveItsColor();
    EXPECT_THAT(Get<TZekImage>("GUIAdvBattleReport.imgFlag02_0").Hint, testing::HasSubstr("Backs to river"))
        << "all signs of the unit";
    p.Click("GUIAdvBattleReport.btn_State1");
    p.Wait(3);
    p.Screenshot("battle-start");
    EXPECT_FALSE(p.IsDrawn("GUIAdvBattleReport.lbTotalHitsDone")) << "nothing was inflicted yet";
    p.Click("GUIAdvBattleReport.btn_State2");
    p.Wait(3);
    p.Screenshot("battle-round");
    EXPECT_TRUE(p.IsDrawn("GUIAdvBattleReport.lbTotalHitsDone"));
    const Lines roundTexts = p.Texts("GUIAdvBattleReport");
    p.Click("GUIAdvBattleReport.btnLog");
    p.WaitFor("GUIBattleLog.imgLeftFlag");
    p.Wait(3);
    p.Screenshot("battle-log");
    EXPECT_EQ(Get<TZekLabel>("GUIBattleLog.lbCommited1").GetCaption(), "") << "a general is no element";
    EXPECT_EQ(Get<TZekLabel>("GUIBattleLog.lbCommited2").GetCaption(), "\xD7 4");
    p.Click("GUIBattleLog.btnClose");
    p.Click("GUIAdvBattleReport.btnSwitch");
    p.WaitFor("GUIBattleSummary.imgLeftFlag");
    p.Wait(3);
    p.Screenshot("battle-summary");
    EXPECT_EQ(ListReasons("GUIBattleSummary"), reasons) << "both reports tell the same";

    // What one side inflicted is what the other's record holds as suffered.
    TBattleSummary battle;
    ASSERT_TRUE(battle.UnSerialize(message.Detail));
    const Lines texts = p.Texts("GUIBattleSummary");
    EXPECT_THAT(texts, testing::Contains(testing::StartsWith("Marshal Edric")));
    EXPECT_THAT(texts, testing::Contains(testing::StartsWith("Brigadier Yevik")));
    EXPECT_THAT(texts, testing::Contains(Concat(battle.Enemy.HitsTaken(), " hits")));
    EXPECT_THAT(texts, testing::Contains(Concat(battle.Own.HitsTaken(), " hits")));
    const std::string crossed = Concat("Backs to river: ", battle.Own.ElementsCrossing);
    EXPECT_THAT(texts, testing::Contains(crossed));
    EXPECT_THAT(roundTexts, testing::Contains(crossed)) << "wagons are counted nowhere";
    p.Click("GUIBattleSummary.btnClose");
    EXPECT_FALSE(GameStates.IsBattleReportWindowOpen());

    // Who was drawn into the battle of others reads of the rounds that he fought.
    const TGroup& army = *GameSim->PlayerFaction->Groups[0];
    const TUnit& unit = *FirstWhere(army.Units, [](TUnit* member) { return member->IsLineUnit(); });
    battle.Log.Clear();
    battle.Log.AddUnitEntry(unit, 3, TRecordSide::Own);
    battle.Result = BattleResult::Lost;
    const TModel& general = *Models.Get(Id("mdlHarrowgate"));
    battle.Own.LeaderModelUID = general.UID; // of the whole side, though his own troops did not fight
    battle.Enemy.LeaderModelUID = Models.Get(Id("mdlGeneral"))->UID; // every nation has such
    battle.Own.RetreatDecisions = 1;
    battle.Enemy.RetreatDecisions = 0;
    battle.Own.LossTotals.Men = 100;
    battle.Enemy.LossTotals.Men = 400;
    message.Detail = battle.GetText();
    message.Value2 = 1; // and the town held out
    OpenMessage(message);
    p.WaitFor("GUIBattleSummary.btnSwitch");
    p.Wait(3);
    p.Screenshot("battle-left");
    EXPECT_THAT(p.Texts("GUIBattleSummary"), testing::Contains("but sought to retreat"));
    battle.Own.GroupsCornered = 1;
    EXPECT_EQ(ExplainOutcome(battle, 100, 400), "We lost less, but had no way out");
    battle.Own.RetreatDecisions = battle.Own.GroupsCornered = 0;
    battle.Own.MoraleChange = -1;
    EXPECT_EQ(ExplainOutcome(battle, 100, 400), "We lost less, but it cost us morale");
    EXPECT_EQ(ExplainOutcome(battle, 400, 100), "") << "as everybody expects";
    battle.Own.RetreatDecisions = 1;
    {
        TBattleSummary inField = battle;
        inField.Own.ShelteredPercent = inField.Enemy.ShelteredPercent = 0;
        const ScopedValue detail(message.Detail, inField.GetText());
        const ScopedValue town(message.Value2, 0);
        EXPECT_THAT(GetBattleHeading(*ReadBattleReport()), testing::EndsWith("Redferry (outside Fort Tarsk)"));
    }
    {
        const ScopedValue rounds(cbtNbRoundsPerDay, 10);
        TBattleSummary longBattle = battle;
        longBattle.Log.AddUnitEntry(unit, 9, TRecordSide::Own);
        const ScopedValue detail(message.Detail, longBattle.GetText());
        EXPECT_EQ(ReadBattleReport()->LastRound, 9);
    }
    p.Click("GUIBattleSummary.btnSwitch");
    p.WaitFor("GUIAdvBattleReport.btn_State5");
    p.Wait(3);
    EXPECT_THAT(TextOf("GUIAdvBattleReport.lbRoundNumberTitle"), testing::StartsWith("We lost less"));
    p.Screenshot("battle-joined-late");
    EXPECT_THAT(p.Texts("GUIAdvBattleReport"), testing::Contains(testing::HasSubstr(unit.GetDisplayName())));
    EXPECT_THAT(p.Texts("GUIAdvBattleReport"), testing::Contains(testing::EndsWith("Redferry (Fort Tarsk held out)")));
    EXPECT_FALSE(p.IsDrawn("GUIAdvBattleReport.btn_State2"));
    EXPECT_EQ(Get<TZekImage>("GUIAdvBattleReport.imgRightFlag").GetImage(), "Battle_RightFlag_MRV.png");
    EXPECT_THAT(TextOf("GUIAdvBattleReport.lbElements1"), testing::StartsWith(general.ShortName));
    p.Click("GUIAdvBattleReport.btnLog");
    p.WaitFor("GUIBattleLog.imgLeftFlag");
    EXPECT_THAT(TextOf("GUIBattleLog.lbLeftLeaderName"), testing::EndsWith(general.Name));
    p.Click("GUIBattleLog.btnClose");

    // Whoever commands them all is among those who are named, also when his troops came last.
    battle.Log.Clear();
    const std::pair<std::string_view, int> leaders[] = {
        {"mdlAldermoor", 0}, {"mdlHarrowgate", 0}, {"mdlThornevale", 1}};
    for (int place = 0; const auto& [leader, round] : leaders) {
        const TUnit& led = *army.GetUnit(place++);
        battle.Log.AddUnitEntry(led, round, TRecordSide::Own);
        TBattleLogUnitInfo& entry = *battle.Log.FindUnitEntry(led, round, TRecordSide::Own);
        entry.LeaderModelUID = battle.Own.LeaderModelUID = Id(leader);
        entry.CommanderName = Models.Get(Id(leader))->Name;
    }
    message.Detail = battle.GetText();
    p.Click("GUIAdvBattleReport.btnClose");
    OpenMessage(message);
    p.WaitFor("GUIAdvBattleReport.btn_State1");
    EXPECT_EQ(TextOf("GUIAdvBattleReport.lbElements1"), "Thornevale, Aldermoor, Harrowgate");
    p.Screenshot("battle-leaders");
    p.Click("GUIAdvBattleReport.btn_State1");
    p.Wait(3);
    p.Screenshot("battle-leaders-at-start");
    EXPECT_EQ(TextOf("GUIAdvBattleReport.lbElements1"), "Aldermoor, Harrowgate, Thornevale (from round 2)");

    // Those who gave themselves up were lost as well, and the figures of a large army leave room for its last ship.
    battle.Own.StartTotals = {.Men = 21568, .Horses = 1320, .Guns = 151, .Ships = 1};
    battle.Own.LossTotals = {.Men = 19606, .Horses = 1320, .Guns = 24};
    battle.Own.LostToFire = battle.Own.LostInAssault = {};
    battle.Enemy.ElementsCaptured = 3;
    message.Detail = battle.GetText();
    p.Click("GUIAdvBattleReport.btnClose");
    OpenMessage(message);
    p.WaitFor("GUIAdvBattleReport.lbLeftCourse");
    p.Screenshot("battle-captured");
    EXPECT_THAT(TextOf("GUIAdvBattleReport.lbLeftCourse"), testing::StartsWith("Elements captured: 3 of "));
    EXPECT_THAT(Get<TZekLabel>("GUIAdvBattleReport.lbLeftTOE").GetShownLines().front(), testing::EndsWith("1"));
    p.Click("GUIAdvBattleReport.btnSwitch");
    p.WaitFor("GUIBattleSummary.imgLeftFlag");
    p.Screenshot("battle-summary-of-large-army");
    EXPECT_EQ(Get<TZekLabel>("GUIBattleSummary.lbLeftTOE").GetShownLines().size(), 1) << "what told stands below it";

    // A damaged report shows nothing, and harms nobody.
    AllowLog("TBattleSummary.UnSerialize");
    message.Detail = "1|2|3";
    OpenMessage(message);
    p.Wait(3);
    EXPECT_FALSE(GameStates.IsBattleReportWindowOpen());
    // The log forgets the battle that it has shown.
    GameStates.Show(stBattleLog, true);
    p.Wait(3);
    p.Screenshot("battle-damaged");
    EXPECT_EQ(p.Texts("GUIBattleLog"), Lines{"There is no report to read."});
    EXPECT_LT(Widgets.Get<TZekMainForm>("GUIBattleLog")->Height, 150) << "no empty tables below it";
}

TEST(BattleReport, TheGaugeFollowsTheFight) {
    Commander p({1024, 768}, "", "Lesson1");
    p.Start();
    p.WaitFor("GUITutorWin.btnClose");
    p.Click("GUITutorWin.btnClose");
    p.Send("Army of the River", "Redferry");
    p.Press("Ctrl+F9");
    p.WaitFor("GUICombatGauge.imgGauge", 8000);
    p.Screenshot("battle-gauge");
    const TCombatGaugeInfos& battle = GameSim->BattleDisplay;
    const int menAtFirst = battle.Enemy.Strength;
    const auto hasLosses = [&] { return p.IsDrawn("GUICombatGauge.imgGauge") && battle.Enemy.Strength < menAtFirst; };
    p.WaitUntil("the losses of a round", hasLosses, 8000);
    EXPECT_EQ(TextOf("GUICombatGauge.lbLeftStrength"), Concat("Men engaged: ", WriteFigure(battle.Friendly.Strength)));
    EXPECT_EQ(TextOf("GUICombatGauge.lbRightStrength"), Concat("Men engaged: ", WriteFigure(battle.Enemy.Strength)));
}

TEST(BattleReport, AFightAtSea) {
    AtWar p({1920, 1080}, "STU", {}, RaiseForce("STU", "SouthernShore", "Nav", {"StuFrigates", "StuFrigates"}));
    ASSERT_TRUE(p.MarchUntil("Home Fleet", "SouthernShore", [&] { return p.IsDrawn("GUICombatGauge.imgGauge"); }));
    EXPECT_THAT(p.Texts("GUICombatGauge"), testing::Contains(testing::StartsWith("Ships engaged: ")));
    p.Screenshot("sea-gauge");
    p.WaitUntil("its report", [] { return !IsHosting() && FindBattle(); }, 8000);
    p.ReadNews();
    OpenMessage(*FindBattle());
    p.WaitFor("GUIAdvBattleReport.imgLeftFlag");
    p.Wait(3);
    p.Screenshot("sea-outcome");
    p.Click("GUIAdvBattleReport.btn_State2");
    p.Wait(3);
    p.Screenshot("sea-round");
    p.Click("GUIAdvBattleReport.btnLog");
    p.WaitFor("GUIBattleLog.imgLeftFlag");
    p.Wait(3);
    p.Screenshot("sea-log");
    p.Click("GUIBattleLog.btn_ToBattleReport");
    p.WaitFor("GUIAdvBattleReport.btnSwitch");
    p.Click("GUIAdvBattleReport.btnSwitch");
    p.WaitFor("GUIBattleSummary.imgLeftFlag");
    p.Wait(3);
    p.Screenshot("sea-summary");
    // The next turn does not wait until it is closed.
    p.EndTurn();
    EXPECT_FALSE(GameStates.IsBattleReportWindowOpen());
}

TEST(BattleReport, ATurnWaitsUntilItsBattlesWereRead) {
    for (const bool classic : {true, false}) {
        AtWar p({1024, 768}, "STU", "PauseAfterBattle = 1",
                RaiseForce("STU", "SouthernShore", "Nav", {"StuFrigates", "StuFrigates"}),
                classic ? ClassicPanels : nullptr);
        const auto isReading = [] {
            return GameStates.IsInState(stBattleReport) || GameStates.IsBattleReportWindowOpen();
        };
        ASSERT_TRUE(p.MarchUntil("Home Fleet", "SouthernShore", isReading));
        p.Wait(3);
        p.Screenshot(classic ? "classic-sea-battle" : "sea-battle-read");
        if (classic)
            EXPECT_THAT(p.Texts("BATTLEREPORT"), testing::Not(testing::Contains("War supplies lost"))) << "at sea";
        const int turn = GameSim->CurrentTurn, day = GameSim->Host->Day;
        p.Wait(100);
        EXPECT_TRUE(IsHosting());
        EXPECT_EQ(GameSim->Host->Day, day);
        p.Press("Escape");
        p.WaitForNextTurn(turn);
        const TGameEvents& log = *GameSim->PlayerFaction->Events;
        const auto read = std::ranges::find_if(log, [](const TGameEvent* each) { return TellsOfBattle(*each); });
        ASSERT_NE(read, log.end());
        EXPECT_TRUE((*read)->Dismissed) << "its icon would ask him to read it";
    }
}

TEST(BattleReport, AFightInTheAir) {
    AtWar p({1366, 768}, "STU", "sysTestAirWar = 1\r\n",
            RaiseForce("STU", "Gatehorn", "Land", {"StuAirfield", "StuFighterWing"}));
    const auto findFight = [] { return FindNews(MessageType::AirMissionReco, MessageType::AirCounterOther); };
    for (int turn = 0; turn < 6 && !findFight(); ++turn) p.EndTurn();
    OpenMessage(Need(findFight(), "a fight in the air"));
    p.WaitFor("GUIAirBattle.btDynEventReport");
    p.Wait(3);
    p.Screenshot("air-battle");

    TComplexReport report;
    report.Parse(findFight()->Detail);
    const auto countShown = [](std::string_view column) {
        int count = 0;
        while (Widgets.Get<TZekImage>(Concat("GUIAirBattle.img", column, count + 1))->HasImage()) ++count;
        return count;
    };
    EXPECT_GT(countShown("Side1Start"), 0);
    EXPECT_EQ(countShown("Side1Start"), CountOf(report.Side1.StartPlanes));
    EXPECT_EQ(countShown("Side2Insert"), CountOf(report.Side2.InsertPlanes));
    EXPECT_EQ(countShown("Side2End"), CountOf(report.Side2.EndPlanes));
    EXPECT_EQ(p.IsDrawn("GUIAirBattle.lbEndSide1Title"),
              !report.Side1.EndPlanes.empty() || !report.Side2.EndPlanes.empty());

    // Opened without a message, it shows nothing.
    GameStates.Show(stAirBattle, false);
    Screen.Selection.Message = nullptr;
    GameStates.Show(stAirBattle, true);
    EXPECT_EQ(countShown("Side1Start"), 0);
}

} // namespace
