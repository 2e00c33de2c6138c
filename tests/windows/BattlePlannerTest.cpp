// The player plans a battle while the host waits.
#include "combat/UBattleEngine.h"
#include "combat/records/UBattleSummary.h"
#include "commands/UScreen.h"
#include "factions/messages/UGameEvent.h"
#include "gui/UZekButton.h"
#include "host/UHost.h"
#include "support/screen/Commander.h"
#include "support/world/World.h"
#include "windows/UGameStates.h"

namespace {

bool IsPlanning() {
    return OpenStates.IsInState(stGUIBattlePlanner);
}

/// At war with Mervanth, which stays where it is, he marches on Redferry.
class Attacker : public Commander {
public:
    explicit Attacker(TSize window, std::string_view settings = {})
        : Commander(window, Concat("rulActivationLevel = 0\r\nAIActivated = 0\r\nRetreatRule = 0\r\n", settings), "Narrows", StartWar) {
        Start();
        EndTurn();
    }

    /// Until the battle, or for some turns.
    bool Attack() {
        constexpr int longestMarch = 4;
        for (int march = 0; march < longestMarch; ++march) {
            const int turn = GameSim->CurrentTurn;
            Send("Royal Army", "Redferry");
            Press("O");
            Press("Ctrl+F9");
            WaitUntil("battle", [&] { return IsPlanning() || (GameSim->CurrentTurn > turn && !IsHosting()); }, 8000);
            if (IsPlanning()) return true;
        }
        return false;
    }

private:
    static void StartWar(TGameFiles& game) {
        const std::string file = "Events/Narrows.sct";
        game.Write(file, Concat(game.Read(file), "\r\nSelectFaction = CDV\r\nStartEvent = "
                                                 "evt_TestWar|1|0|NULL|NULL|NULL|NULL\r\nConditions\r\nActions\r\n"
                                                 "AddDiploItem = MRV|$dplWar|NULL|150\r\nEndEvent\r\n"));
    }
};

TGameEvent& FindReport() {
    for (TGameEvent* message : *GameSim->PlayerFaction->Events)
        if (message->SubType >= MessageType::BattleWon && message->SubType <= MessageType::BattleDraw) return *message;
    throw TFault("No battle was reported");
}

std::string PictureOf(const std::string& button) {
    const auto* found = Widgets.Get<TZekGraphicButton>("GUIBattlePlanner." + button);
    return found->Visible ? found->GetDefaultImage() : "";
}

TEST(BattlePlanner, TheBattleIsFoughtAsPlanned) {
    Attacker p({1024, 768});
    ASSERT_TRUE(p.Attack());
    p.Wait(3);
    p.Screenshot("battle-planner");
    EXPECT_THAT(p.Texts("GUIBattlePlanner"), testing::Contains(testing::HasSubstr("Edric Thornevale (5-4-3)")));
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
    choose("btnOurDeploy", "Left_Plan_Balanced.png");
    p.Wait(2);
    EXPECT_FALSE(p.IsDrawn("GUIBattlePlanner.btnCommitSelection"));
    p.Click("GUIBattlePlanner.btnCancelDeploy");
    p.Wait(2);
    EXPECT_FALSE(p.IsDrawn("GUIBattlePlanner.btnOurPlan0"));

    // Only the better general sees the enemy's choice.
    EXPECT_THAT(PictureOf("btnEnmDeploy0"), testing::StartsWith("Right_Plan_"));
    TSubUnit& general = *GameSim->Regions->GetBestLeaderInRegion(*GameSim->PlayerFaction, Rgn("Redferry"),
                                                                 Relation::Enemy);
    const ScopedValue genius(general.StrategicRnd, 9);
    p.Click("GUIBattlePlanner.btnCancelSelection");
    EXPECT_EQ(PictureOf("btnEnmDeploy0"), "Right_bpl_medium_Unknown.png");
    p.Wait(2);
    p.Screenshot("battle-planner-hidden");

    // The close key does not get him out of it.
    p.Press("Escape");
    EXPECT_TRUE(IsPlanning());
    p.Click("GUIBattlePlanner.btnHelper");
    p.Click("GUIBattlePlanner.btnCommitSelection");
    EXPECT_FALSE(IsPlanning());
    const TBattlePlans committed = GameSim->Host->BattleEngine->Plans;
    p.WaitForNextTurn(GameSim->CurrentTurn);

    TBattleSummary battle;
    ASSERT_TRUE(battle.UnSerialize(FindReport().Detail));
    TBattlePlans fought;
    fought.UnSerialize(battle.PlansText);
    for (const TPlanSide side : {TPlanSide::A, TPlanSide::B})
        EXPECT_EQ(fought.GetPlanInfo(0, side).PlanUID, committed.GetPlanInfo(0, side).PlanUID);
}

} // namespace
