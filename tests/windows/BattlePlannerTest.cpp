// The player plans a battle while the host waits.
#include "support/screen/AtWar.h"

#include "combat/UBattleEngine.h"
#include "combat/records/UBattleSummary.h"
#include "commands/UScreen.h"
#include "commands/messages/UOpenMessages.h"
#include "commands/states/UGameStates.h"
#include "factions/messages/UGameEvent.h"
#include "foundation/UDates.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/UFigures.h"
#include "gui/UZekButton.h"
#include "gui/UZekMainForm.h"
#include "host/UHost.h"
#include "support/world/World.h"

namespace {

bool IsPlanning() {
    return OpenStates.IsInState(stGUIBattlePlanner);
}

/// True when the player is asked for a plan; false when the battle was fought without.
bool Attack(AtWar& p) {
    p.MarchUntil("Royal Army", "Redferry", [] { return IsPlanning() || FindBattle(); });
    return IsPlanning();
}

std::string PictureOf(const std::string& button) {
    const auto* found = Widgets.Get<TZekGraphicButton>("GUIBattlePlanner." + button);
    return found->Visible ? found->GetDefaultImage() : "";
}

TEST(BattlePlanner, TheBattleIsFoughtAsPlanned) {
    // Without areas for it, the weather is fair. In snow the army would arrive tired.
    const auto keepFair = [](TGameFiles& game) { game.Write("GameData/Weathers/WeatherAreas.ini", "\r\n"); };
    AtWar p({1920, 1080}, "MRV", "rulUseBattlePlanner = 1\r\n",
            RaiseForce("MRV", "Redferry", "Land", {"Murzak", "MrvLineBrigade"}, "Defensive"), keepFair);
    ASSERT_TRUE(Attack(p));
    p.Wait(3);
    p.Screenshot("battle-planner");
    EXPECT_THAT(p.Texts("GUIBattlePlanner"), testing::Contains(testing::HasSubstr("Strategy 5, attack 4, defence 3")));
    EXPECT_THAT(TextOf("GUIBattlePlanner.lbEnmAnalysis"), testing::HasSubstr("12 infantry, 3 cavalry"))
        << "without the town's militia, which stays inside";
    EXPECT_EQ(TextOf("GUIBattlePlanner.lbEnmStand"), "Dug in");
    EXPECT_EQ(TextOf("GUIBattlePlanner.lbOwnStand"), "");
    EXPECT_TRUE(Widgets.Get<TZekImage>("GUIBattlePlanner.imgRightLeader0")->HasImage()) << "General Murzak";
    EXPECT_THAT(Widgets.Get<TZekImage>("GUIBattlePlanner.imgLeftPortrait")->Hint, testing::HasSubstr("Commands "));
    EXPECT_FALSE(Widgets.Get<TZekImage>("GUIBattlePlanner.imgLeftLeader0")->HasImage());
    EXPECT_FALSE(p.IsDrawn("GUIBattlePlanner.btnCommitSelection"));
    EXPECT_FALSE(p.IsDrawn("GUIBattlePlanner.btnOurPlan0"));

    // Forward Deployment, and a plan that may follow it; another deployment drops the plan.
    const auto choose = [&](std::string_view family, std::string_view picture) {
        for (int place = 0; place < 5; ++place)
            if (PictureOf(Concat(family, place)) == picture) return p.Click(Concat("GUIBattlePlanner.", family, place));
        FAIL() << "There is no " << picture;
    };
    choose("btnOurDeploy", "Left_Plan_Forward.png");
    choose("btnOurPlan", "Left_Plan_Storm.png");
    p.Wait(2);
    EXPECT_TRUE(p.IsDrawn("GUIBattlePlanner.btnCommitSelection"));
    p.Screenshot("battle-planner-chosen");
    EXPECT_THAT(TextOf("GUIBattlePlanner.lbOurPlanTold"), testing::HasSubstr("80%"))
        << "70, and 10 for rested troops, of whom there is one force";
    choose("btnOurDeploy", "Left_Plan_Balanced.png");
    p.Wait(2);
    EXPECT_FALSE(p.IsDrawn("GUIBattlePlanner.btnCommitSelection"));
    p.Click("GUIBattlePlanner.btnCancelDeploy");
    p.Wait(2);
    EXPECT_FALSE(p.IsDrawn("GUIBattlePlanner.btnOurPlan0"));

    // Only the better general sees the enemy's choice. The plans are those that their general knows, and not ours.
    EXPECT_THAT(PictureOf("btnEnmDeploy0"), testing::StartsWith("Right_Plan_"));
    const auto findGeneral = [](Relation relation) -> TSubUnit& {
        return *GameSim->Regions->GetBestLeaderInRegion(*GameSim->PlayerFaction, Rgn("Redferry"), relation);
    };
    TSubUnit& ours = findGeneral(Relation::Self);
    ours.StrategicRnd = -3; // he can't mass his guns any more, but is still the better one
    ours.OffensiveRnd = 3;
    p.Click("GUIBattlePlanner.btnCancelSelection");
    Lines theirs;
    for (int place = 0; place < 5; ++place) theirs.push_back(PictureOf(Concat("btnEnmPlan", place)));
    EXPECT_THAT(theirs, testing::Contains("Right_Plan_GrandBattery.png"));
    ours.OffensiveRnd = ours.StrategicRnd = 0;
    TSubUnit& general = findGeneral(Relation::Enemy);
    general.StrategicRnd = 9;
    p.Click("GUIBattlePlanner.btnCancelSelection");
    EXPECT_EQ(PictureOf("btnEnmDeploy0"), "Right_bpl_medium_Unknown.png");
    p.Wait(2);
    p.Screenshot("battle-planner-hidden");

    // The close key does not get him out of it.
    p.Press("Escape");
    EXPECT_TRUE(IsPlanning());
    EXPECT_EQ(PictureOf("btnOurDeploy0"), "Left_Plan_Forward.png") << "what suits an attacker best comes first";
    p.Click("GUIBattlePlanner.btnHelper");
    EXPECT_THAT(TextOf("GUIBattlePlanner.lbOurDeployText"), testing::HasSubstr("Forward Deployment"));
    p.Click("GUIBattlePlanner.btnCommitSelection");
    EXPECT_FALSE(IsPlanning());
    const TBattlePlans committed = GameSim->Host->BattleEngine->Plans;
    p.WaitForNextTurn(GameSim->CurrentTurn);

    TBattleSummary battle;
    ASSERT_TRUE(battle.UnSerialize(Need(FindBattle(), "a report").Detail));
    EXPECT_EQ(battle.Enemy.StartElements.Total(), 12 + 3) << "those whom the planner had named";
    TBattlePlans fought;
    fought.UnSerialize(battle.PlansText);
    for (const TPlanSide side : {TPlanSide::A, TPlanSide::B})
        EXPECT_EQ(fought.GetPlanInfo(0, side).PlanUID, committed.GetPlanInfo(0, side).PlanUID);

    // The report shows them too.
    OpenMessage(*FindBattle());
    p.WaitFor("GUIAdvBattleReport.btnOwnBP1");
    p.Wait(3);
    p.Screenshot("battle-plans");
    // Whoever was sent is listed, also those who neither fought nor suffered.
    std::set<std::string> listed;
    const auto lossIn = [&](int row) {
        listed.insert(TextOf(Concat("GUIAdvBattleReport.lbUnitName", row)));
        return -std::atoi(TextOf(Concat("GUIAdvBattleReport.lbLostCoh", row)).c_str());
    };
    int lost = 0;
    for (int row = 2; row <= 6; ++row) lost += lossIn(row);
    auto& report = *Widgets.Get<TZekMainForm>("GUIAdvBattleReport");
    for (int row = report.VisibleRows; row < report.RowCount; ++row) { // others may have come to help
        report.OnScrollDown(report);
        lost += lossIn(6);
    }
    EXPECT_EQ(TextOf("GUIAdvBattleReport.lbTotalCohRec"), WriteFigure(lost)) << "the rows add up";
    EXPECT_THAT(listed, testing::Contains("Army Staff HQ"));
    EXPECT_THAT(TextOf("GUIAdvBattleReport.lbOwnPlan0"), testing::StartsWith("1: Forward Deployment"));
    EXPECT_THAT(p.Texts("GUIAdvBattleReport"), testing::Contains("Dug in")) << "as the planner had said";
    EXPECT_THAT(p.Texts("GUIAdvBattleReport"), testing::Not(testing::Contains("On good ground"))) << "in the prairie";
    p.Click("GUIAdvBattleReport.btn_State2");
    p.Wait(3);
    EXPECT_THAT(TextOf("GUIAdvBattleReport.lbLeftPlans"), testing::StartsWith("Forward Deployment\xA7"));
    const std::string leaders = TextOf("GUIAdvBattleReport.lbElements7"),
                      head = TextOf("GUIAdvBattleReport.lbRightLeaderName");
    EXPECT_THAT(leaders, testing::HasSubstr(head.substr(head.rfind(' ') + 1)))
        << "the head names who led in that round";
    EXPECT_THAT(p.Texts("GUIAdvBattleReport"), testing::Contains("Army Staff HQ"));
    p.Point("GUIAdvBattleReport.imgTotalHitsDone");
    p.Wait(40);
    p.Screenshot("battle-plans-round");

    // Whoever fails goes on without a plan: nobody had chosen what he did then.
    const auto showSecondRound = [&](int succeeded, int failed) {
        TBattlePlans plans = committed;
        plans.AddOutcome(0, TPlanSide::A, 3, 0, 0);
        plans.AddOutcome(1, TPlanSide::A, succeeded, failed, 0);
        plans.ResetLaterPlans(2, TPlanSide::A);
        battle.PlansText = plans.Serialize();
        FindBattle()->Detail = battle.GetText();
        p.Click("GUIAdvBattleReport.btn_State0");
        p.Wait(3);
    };
    showSecondRound(0, 3);
    p.Screenshot("battle-plan-failed");
    EXPECT_THAT(TextOf("GUIAdvBattleReport.lbOwnPlan1"), testing::EndsWith(", failed"));
    EXPECT_THAT(TextOf("GUIAdvBattleReport.lbOwnPlan2"), testing::EndsWith("Balanced Deployment, as that failed"));
    EXPECT_EQ(Widgets.Get<TZekGraphicButton>("GUIAdvBattleReport.btnOwnBP_back3")->GetDefaultImage(),
              "PlanRim_Small.png");

    // One group that fails is enough for that.
    showSecondRound(2, 1);
    p.Screenshot("battle-plan-failed-for-some");
    EXPECT_THAT(TextOf("GUIAdvBattleReport.lbOwnPlan1"), testing::EndsWith(", failed for some"));
    EXPECT_THAT(TextOf("GUIAdvBattleReport.lbOwnPlan2"), testing::EndsWith("Balanced Deployment, as that failed"));
    p.Click("GUIAdvBattleReport.btn_State3");
    p.Wait(3);
    p.Screenshot("battle-plan-failed-for-some-round");
    EXPECT_THAT(TextOf("GUIAdvBattleReport.lbLeftPlans"), testing::EndsWith(" It failed for some."));
}

TEST(BattlePlanner, EachDayOfABattleHasItsOwnPlan) {
    AtWar p({1366, 768}, "MRV", "rulUseBattlePlanner = 1\r\n",
            RaiseForce("MRV", "Redferry", "Land", {"Murzak", "MrvLineBrigade"}));
    const int turn = GameSim->CurrentTurn;
    std::vector<int> days;
    ASSERT_TRUE(Attack(p));
    EXPECT_THAT(TextOf("GUIBattlePlanner.lbEnmAnalysis"), testing::EndsWith("Attacks with 4 infantry"))
        << "their general waits with his own army until these are pressed";
    EXPECT_THAT(TextOf("GUIBattlePlanner.lbEnmStand"), testing::StartsWith("Held back: power "));
    const auto reopen = [] {
        GameStates.Show(stGUIBattlePlanner, false);
        Display().OpenBattlePlanner(GameSim->PlayerFaction->UID, Rgn("Redferry"));
    };
    TGroup& waiting = *GameSim->Regions->GetBestLeaderGroup(Rgn("Redferry"), *GameSim->PlayerFaction, Relation::Enemy);
    waiting.Battle.RetreatChecked = true;
    reopen();
    EXPECT_EQ(TextOf("GUIBattlePlanner.lbEnmStand"), "") << "whoever has got away does not come back";
    waiting.Battle.RetreatChecked = false;

    TFaction& ally = Nation("ORM");
    ally.AlterRelationship(*GameSim->PlayerFaction, 100, RelationChange::Set);
    TRegion& home = ally.Regions->At(Rgn("Riverseat"));
    TGroup& guest = *home.Groups[0];
    ally.Regions->At(Rgn("Redferry")).MoveGroupInto(guest);
    reopen();
    EXPECT_EQ(TextOf("GUIBattlePlanner.lbOwnStand"), "") << "an ally at peace with them only looks on";
    home.MoveGroupInto(guest);
    while (IsPlanning()) {
        days.push_back(GameSim->Host->Day);
        EXPECT_EQ(GameSim->Host->BattleEngine->Plans.GetPlanDef(1, TPlanSide::A), nullptr)
            << "nothing is left of before";
        p.Wait(2);
        EXPECT_FALSE(p.IsDrawn("GUIBattlePlanner.btnCommitSelection"));
        p.Click("GUIBattlePlanner.btnHelper");
        p.Click("GUIBattlePlanner.btnCommitSelection");
        p.WaitUntil("the next plan or turn", [=] { return IsPlanning() || GameSim->CurrentTurn != turn; }, 8000);
    }
    EXPECT_GT(CountOf(days), 1);
    EXPECT_EQ(std::set(days.begin(), days.end()).size(), days.size()) << "once a day";
}

TEST(BattlePlanner, AsksOnlyOnLandWhereTroopsMeet) {
    AtWar p({1366, 768}, "MRV", "rulUseBattlePlanner = 1\r\n",
            RaiseForce("MRV", "Redferry", "Land", {"Murzak", "MrvLineBrigade"}));
    ASSERT_TRUE(Attack(p));
    const auto reopen = [] {
        GameStates.Show(stGUIBattlePlanner, false);
        Display().OpenBattlePlanner(GameSim->PlayerFaction->UID, Rgn("Redferry"));
    };
    const std::string power = TextOf("GUIBattlePlanner.lbOwnPower");
    TGroup &fleet = Raise("CDV", Rgn("Redferry"), {"Frigates"}),
           &traders = Raise("MRV", Rgn("Redferry"), {"MrvFrigates"});
    fleet.SetTarget(traders);
    traders.SetTarget(fleet);
    reopen();
    EXPECT_EQ(TextOf("GUIBattlePlanner.lbOwnPower"), power) << "ships in the harbour have a battle of their own";

    TListGroups troops = GameSim->Regions->GetItem(Rgn("Redferry")).Groups;
    std::erase_if(troops, [](const TGroup* group) { return !group->IsLand(); });
    for (TGroup* group : troops) group->ResetTarget();
    reopen();
    EXPECT_EQ(TextOf("GUIBattlePlanner.lbOwnPower"), power) << "the armies beside them may join it";

    for (TGroup* group : troops)
        if (group->FactionUID != GameSim->PlayerFaction->UID) group->SetPosture(Posture::Passive);
    reopen();
    EXPECT_FALSE(IsPlanning()) << "ships alone follow no plan";
}

TEST(BattlePlanner, TheStaffChoosesWhatSuitsTheOddsBest) {
    AtWar p({1366, 768}, "MRV", "rulUseBattlePlanner = 1\r\n",
            RaiseForce("MRV", "Redferry", "Land", {"Murzak", "MrvLineBrigade"}));
    ASSERT_TRUE(Attack(p));
    const auto askStaff = [&] {
        p.Click("GUIBattlePlanner.btnHelper");
        return TextOf("GUIBattlePlanner.lbOurPlanText");
    };
    EXPECT_THAT(askStaff(), testing::HasSubstr("Steady Line")) << "against an enemy twice as strong";
    TGroup& army = *GameSim->Regions->GetBestLeaderGroup(Rgn("Redferry"), *GameSim->PlayerFaction, Relation::Self);
    for (int brigade = 0; brigade < 8; ++brigade) army.CreateUnit(Id("uniLineBrigade"))->Reinforce();
    army.Update(UpdateLevel::Full);
    EXPECT_THAT(askStaff(), testing::HasSubstr("Storm the Line"));
}

using TFileBytes = std::pair<std::string, std::optional<std::string>>;

std::vector<TFileBytes> ReadFolder(std::string_view folder) {
    std::vector<TFileBytes> files;
    for (const std::string& path : FindFiles(JoinPath(folder, "*.*"), Recurse::Yes))
        files.emplace_back(path, ReadFileBytes(path));
    return files;
}

TEST(BattlePlanner, QuittingMeanwhileLeavesTheGameAsItWas) {
    AtWar p({1366, 768}, "MRV", "rulUseBattlePlanner = 1\r\n");
    const std::string folder(ExtractFileDir(GameSim->GameFilePath));
    ASSERT_TRUE(Attack(p));
    const auto before = ReadFolder(folder);
    ASSERT_GT(CountOf(before), 2);
    GameSim->Host->Day = DaysPerTurn; // also when nothing but the end of the turn is left
    p.Wait(3);
    p.Screenshot("battle-planner-1366");
    p.Close();
    p.Press("Enter");
    EXPECT_TRUE(p.HasQuit(2000));
    EXPECT_TRUE(ReadFolder(folder) == before);
}

TEST(BattlePlanner, WhoeverChoosesNothingFightsAsIfNobodyHadAsked) {
    Lines reports;
    for (const bool asks : {false, true}) {
        AtWar p({1024, 768}, "MRV", asks ? "rulUseBattlePlanner = 1\r\n" : "",
                RaiseForce("MRV", "Redferry", "Land", {"Murzak", "MrvLineBrigade"}));
        EXPECT_EQ(Attack(p), asks);
        p.Wait(3);
        GameStates.Show(stGUIBattlePlanner, false);
        p.WaitUntil("the report", [] { return FindBattle(); }, 8000);
        reports.push_back(FindBattle()->Detail);
    }
    EXPECT_EQ(reports.front(), reports.back());
}

TEST(BattlePlanner, BelongsToTheClassicInterfaceToo) {
    AtWar p({1024, 768}, "MRV", "rulUseBattlePlanner = 1\r\n",
            RaiseForce("MRV", "Redferry", "Land", {"Murzak", "MrvLineBrigade"}), ClassicPanels);
    const int turn = GameSim->CurrentTurn;
    ASSERT_TRUE(Attack(p));
    p.Wait(3);
    p.Screenshot("classic-planner");
    p.WaitForNextTurn(turn);
    EXPECT_TRUE(FindBattle());
}

} // namespace
