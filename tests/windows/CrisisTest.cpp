// A crisis over a protectorate: the player plans his moves, and reads how it went.
#include "commands/UDialogs.h"
#include "commands/UScreen.h"
#include "commands/states/UGameStates.h"
#include "factions/diplomacy/UDiplomacy.h"
#include "factions/messages/UGameEvent.h"
#include "foundation/maths/UDice.h"
#include "gui/UZekButton.h"
#include "support/screen/AtWar.h"
#include "support/screen/Commander.h"
#include "support/screen/Seen.h"
#include "support/world/World.h"

namespace {

/// In Palmreach the League is as strong as Caldrevin: who takes the Green Coast under his protection brings on a
/// crisis.
void PrepareCrisis(TGameFiles& game) {
    game.AddEvent(R"(
SelectRegion = $rgnPalmreach
SetColonialPen = $rgnPalmreach|100
SetColonialPen = $rgnReedbend|90
SetColonialPen = $rgnHighcanopy|90
SelectFaction = STU
SetColonialPen = $rgnPalmreach|100)");
}

void SaveAndLoad(Player& p) {
    ASSERT_TRUE(GameSim->OnSaveGame());
    GameStates.ToMainMenu();
    p.WaitFor("GUIMainMenu.btnContinue");
    p.Click("GUIMainMenu.btnContinue");
    p.WaitUntil("the map", [] { return GameStates.IsInSubState(); });
    p.Wait(5);
}

Lines ReadMoves() {
    Lines moves;
    for (int move = 1; move <= 6; ++move) moves.push_back(TextOf(Concat("GUICrisisPlan.lbSlot", move)));
    return moves;
}

TEST(Crisis, ItsMovesAreChosenAndKept) {
    Commander p({1024, 768}, {}, "Narrows", PrepareCrisis);
    p.Start();
    p.EndTurn();
    p.Press("Shift+F2");
    p.WaitFor("GUIWMReqs");
    const auto isDeclared = [] {
        return GameSim->PlayerFaction->IsDecisionTaken(Rgn("Palmreach"), Id("rgdProtectorate"));
    };
    for (int click = 0; click < 8 && !isDeclared(); ++click) p.Click("GUIWMReqs.imgArea8");
    ASSERT_TRUE(isDeclared());
    for (int turn = 0; turn < 5 && !FindNews(MessageType::CrisisTargetPlanning); ++turn) p.EndTurn();
    OpenMessage(Need(FindNews(MessageType::CrisisTargetPlanning), "the League's challenge"));
    p.WaitFor("GUICrisisPlan.btValidate");
    EXPECT_EQ(TextOf("GUICrisisPlan.lbStake"),
              "The Sethuane League claims Palmreach against the Kingdom of Caldrevin.");

    const std::string first = TextOf("GUICrisisPlan.lbAgenda1"), second = TextOf("GUICrisisPlan.lbAgenda2");
    p.Click("GUICrisisPlan.imgAgenda2");
    p.Click("GUICrisisPlan.imgAgenda1");
    EXPECT_EQ(TextOf("GUICrisisPlan.lbSlot1"), second);
    p.Click("GUICrisisPlan.btnSlot1");
    EXPECT_EQ(TextOf("GUICrisisPlan.lbSlot1"), first);
    p.Screenshot("crisis-plan");
    const std::uint32_t dice = RandSeed;
    p.Click("GUICrisisPlan.btnStrat4");
    EXPECT_EQ(RandSeed, dice) << "advice changes nothing";
    const Lines moves = ReadMoves();
    EXPECT_NE(moves.front(), "");
    EXPECT_THAT(moves, testing::Not(testing::Contains("Wait and See"))) << "there is room for another move";
    const auto& plans = GameSim->PlayerFaction->Diplomacy.Outgoing;
    EXPECT_TRUE(plans->IsEmpty()) << "nobody has been told yet";
    p.Click("GUICrisisPlan.btValidate");
    EXPECT_EQ(plans->Count(), 1);

    // The orders are there in the saved game.
    SaveAndLoad(p);
    OpenMessage(Need(FindNews(MessageType::CrisisTargetPlanning), "the challenge"));
    p.WaitFor("GUICrisisPlan.btValidate");
    EXPECT_EQ(ReadMoves(), moves);
    p.Screenshot("crisis-plan-again");
}

TEST(Crisis, IsReportedRoundByRound) {
    Commander p({1024, 768});
    p.Start();
    ChallengeOverPalmreach(DiploState::CrisisEnded);
    SaveAndLoad(p);

    OpenMessage(Need(FindNews(MessageType::CrisisReportNew), "the report"));
    p.WaitFor("GUICrisisReport.imgRightBox");
    const auto summary = [] { return TextOf("GUICrisisReport.lbCrisisSummary"); };
    EXPECT_EQ(summary(), "The Sethuane League has challenged the Kingdom of Caldrevin over Palmreach.");
    p.Click("GUICrisisReport.imgRightBox");
    EXPECT_EQ(TextOf("GUICrisisReport.lbCardInit3"), "");
    p.Click("GUICrisisReport.imgRightBox");
    EXPECT_EQ(summary(),
              "The Kingdom of Caldrevin has kept Palmreach. The Sethuane League lost control of the crisis, but there "
              "will be no war. The Kingdom of Caldrevin has humbled the Sethuane League: the Kingdom of Caldrevin "
              "leaves with 50 in victory points, the Sethuane League with 20.");
    EXPECT_EQ(TextOf("GUICrisisReport.lbCardInit3"), "Ultimatum");
    p.Wait(2);
    p.Screenshot("crisis-report");

    // Without a message it tells nothing, and not the story before.
    p.Press("Escape");
    Screen.Selection.Message = nullptr;
    GameStates.Show(stCrisisReport, true);
    p.Wait(2);
    EXPECT_EQ(summary() + TextOf("GUICrisisReport.lbInitiator"), "");
}

} // namespace
