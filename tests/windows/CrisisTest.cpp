// A crisis over a protectorate: the player plans his moves, and reads how it went.
#include "commands/UDialogs.h"
#include "commands/UScreen.h"
#include "commands/states/UGameStates.h"
#include "factions/diplomacy/UDiplomacy.h"
#include "factions/messages/UGameEvent.h"
#include "foundation/maths/UDice.h"
#include "gui/UZekButton.h"
#include "rules/URegionDecisionsDef.h"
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

void ReadNews(Player& p, int type, const std::string& window) {
    while (CloseMessage()) p.Wait(1);
    OpenMessage(Need(FindNews(type), "the message"));
    p.WaitFor(window);
    p.Wait(2);
}

std::string Report(std::string_view label) {
    return TextOf(Concat("GUICrisisReport.", label));
}

TEST(Crisis, IsPlannedAndPlayedOut) {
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
    ReadNews(p, MessageType::CrisisTargetPlanning, "GUICrisisPlan.btValidate");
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
    p.Click("GUICrisisPlan.btnStrat3");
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
    ReadNews(p, MessageType::CrisisTargetPlanning, "GUICrisisPlan.btValidate");
    EXPECT_EQ(ReadMoves(), moves);
    p.Screenshot("crisis-plan-again");

    // They are made while the turn is hosted.
    const int before = GameSim->PlayerFaction->GetVP();
    p.EndTurn();
    ReadNews(p, MessageType::CrisisReportNew, "GUICrisisReport.lbOutcome");
    EXPECT_EQ(Report("lbTitle"), "The quarrel over Palmreach");
    EXPECT_EQ(Report("lbCardTrgt1"), moves.front());
    while (Report("lbOutcome").empty()) p.Click("GUICrisisReport.imgRightBox");
    p.Wait(2);
    p.Screenshot("crisis-report-played");
    EXPECT_GT(GameSim->PlayerFaction->GetVP(), before);
}

/// As the League. Here a trader in Palmreach, where Caldrevin leads, is enough for a crisis.
class TraderInPalmreach : public Commander {
public:
    TraderInPalmreach()
        : Commander({1920, 1080}, {}, "Narrows", [](TGameFiles& game) {
              game.AddEvent(R"(
SelectRegion = $rgnPalmreach
SetColonialPen = $rgnPalmreach|60
SelectFaction = STU
SetColonialPen = $rgnPalmreach|20)");
          }) {
        StartNew(2);
        Wait(60);
        EndTurn();
        RgnDecisionDefs.Edit(Id("rgdMerchants")).Effect_Crisis = 1;
        GameSim->PlayerFaction->AddTakenDecision(Rgn("Palmreach"), Id("rgdMerchants"), GameSim->CurrentTurn);
    }
};

TEST(Crisis, CanBeBroughtOnByTheLeague) {
    TraderInPalmreach p;
    p.EndTurn();
    ReadNews(p, MessageType::CrisisInitiatorPlanning, "GUICrisisPlan.btValidate");
    p.Click("GUICrisisPlan.btnStrat3");
    p.Click("GUICrisisPlan.btValidate");
    p.Point("GUICrisisPlan.btnSlot1");
    p.Wait(30);
    p.Screenshot("crisis-plan-league");
    const std::string move = TextOf("GUICrisisPlan.lbSlot1");
    p.EndTurn();
    ReadNews(p, MessageType::CrisisReportNew, "GUICrisisReport.lbOutcome");
    EXPECT_EQ(Report("lbCardInit1"), move);
    while (Report("lbOutcome").empty()) p.Click("GUICrisisReport.imgRightBox");
    p.Point("GUICrisisReport.btInit1");
    p.Wait(30);
    p.Screenshot("crisis-report-league");
}

TEST(Crisis, AFriendTakesSides) {
    TraderInPalmreach p;
    p.Press("`");
    p.Type("SwitchFaction ORM");
    p.Press("Return");
    p.Press("`");
    p.EndTurn();
    ASSERT_EQ(GameSim->PlayerFaction->GetTag(), "ORM");
    ReadNews(p, MessageType::CrisisThirdPartyPlanning, "GUICrisisPlan.btValidate");
    EXPECT_EQ(TextOf("GUICrisisPlan.lbAgenda3"), "Back the Refusal");
    for (const char* card : {"imgAgenda3", "imgAgenda1"}) p.Click(Concat("GUICrisisPlan.", card));
    p.Click("GUICrisisPlan.imgAgenda1");
    EXPECT_EQ(TextOf("GUICrisisPlan.lbSlot3"), "") << "two moves are all";
    p.Click("GUICrisisPlan.btValidate");
    p.Screenshot("crisis-plan-friend");
    p.EndTurn();
    ReadNews(p, MessageType::CrisisReportNew, "GUICrisisReport.lbOutcome");
    while (Report("lbOutcome").empty()) p.Click("GUICrisisReport.imgRightBox");
    p.Point("GUICrisisReport.bt4P2");
    p.Wait(30);
    p.Screenshot("crisis-report-friend");
}

TEST(Crisis, IsReportedRoundByRound) {
    Commander p({1024, 768});
    p.Start();
    ChallengeOverPalmreach(DiploState::CrisisEnded);
    SaveAndLoad(p);

    ReadNews(p, MessageType::CrisisReportNew, "GUICrisisReport.lbOutcome");
    EXPECT_EQ(Report("lbCrisisSummary"), "The Sethuane League has challenged the Kingdom of Caldrevin over Palmreach.");
    p.Click("GUICrisisReport.imgRightBox");
    EXPECT_EQ(Report("lbCardInit3"), "\x96");
    p.Click("GUICrisisReport.imgRightBox");
    EXPECT_EQ(Report("lbOutcome"),
              "The Kingdom of Caldrevin has kept Palmreach. The Sethuane League lost control of the crisis, but there "
              "will be no war. The Kingdom of Caldrevin has humbled the Sethuane League: the Kingdom of Caldrevin "
              "leaves with 50 in victory points, the Sethuane League with 20.");
    EXPECT_EQ(Report("lbCardInit3"), "Ultimatum");
    p.Wait(2);
    p.Screenshot("crisis-report");

    // Without a message it tells nothing, and not the story before.
    p.Press("Escape");
    Screen.Selection.Message = nullptr;
    GameStates.Show(stCrisisReport, true);
    p.Wait(2);
    EXPECT_EQ(Report("lbCrisisSummary") + Report("lbOutcome") + Report("lbInitiator"), "");
}

} // namespace
