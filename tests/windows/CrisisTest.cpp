// A crisis over a protectorate: the player plans his moves, and reads how it went.
#include "commands/UScreen.h"
#include "commands/messages/UOpenMessages.h"
#include "commands/messages/UTurningPoints.h"
#include "commands/states/UGameStates.h"
#include "factions/colonies/UColonialModule.h"
#include "factions/diplomacy/UDiplomacy.h"
#include "factions/messages/UGameEvent.h"
#include "foundation/maths/UDice.h"
#include "gui/UZekButton.h"
#include "rules/URegionDecisionsDef.h"
#include "settings/USettings.h"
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
    p.Wait(2);
    EXPECT_FALSE(IsReadingPage()) << "letters wait until he is back";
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
    p.RepeatUntil("the last message", [] { return !CloseMessage(); }, [&] { p.Wait(1); });
    OpenMessage(Need(FindNews(type), "the message"));
    p.WaitFor(window);
    p.Wait(2);
}

std::string Report(std::string_view label) {
    return TextOf(Concat("GUICrisisReport.", label));
}

/// Where its arrow is pale.
void GoToLastRound(Player& p) {
    const std::string arrow = "GUICrisisReport.imgRightBox";
    p.RepeatUntil(
        "the last round", [&] { return Widgets.Get<TZekImage>(arrow)->Color != colWhite; },
        [&] {
            p.Click(arrow);
            p.Wait(2);
        });
}

/// As Caldrevin, which takes Palmreach under its protection.
class Protector : public Commander {
public:
    Protector() : Commander({1024, 768}, {}, "Narrows", PrepareCrisis) {
        Start();
        EndTurn();
        Press("Shift+F2");
        WaitFor("GUIWMReqs");
        const auto isDeclared = [] {
            return GameSim->PlayerFaction->IsDecisionTaken(Rgn("Palmreach"), Id("rgdProtectorate"));
        };
        for (int click = 0; click < 8 && !isDeclared(); ++click) Click("GUIWMReqs.imgArea8");
        for (int turn = 0; turn < 5 && !FindNews(MessageType::CrisisTargetPlanning); ++turn) {
            ReadNews();
            const int month = GameSim->CurrentTurn;
            BeginHosting();
            WaitUntil("the next month", [=] { return GameSim->CurrentTurn > month && !IsHosting(); }, 8000);
        }
    }
};

bool HasOrders() {
    return !GameSim->PlayerFaction->Diplomacy.Outgoing->IsEmpty();
}

TEST(Crisis, WaitsForOrdersAndCostsTheProtectorate) {
    Protector p;
    p.WaitFor("GUICrisisPlan.lbStake"); // by itself
    p.Point("GUICrisisPlan.btnFigurePrestigeStash");
    p.Wait(30);
    p.Screenshot("crisis-opens");
    p.Click("GUICrisisPlan.btnClose");

    // Under the treaties there is a way back.
    GameStates.Show(stGUIDiplomacy, true);
    p.Wait(2);
    int row = 0;
    while (row < 6 && TextOf(Concat("GUIDiplomacy.lbTreaty", row)).find("Crisis") == std::string::npos) ++row;
    p.Point(Concat("GUIDiplomacy.btnTreaty", row));
    p.Wait(30);
    p.Screenshot("crisis-treaty");
    p.Click(Concat("GUIDiplomacy.btnTreaty", row));
    p.WaitFor("GUICrisisPlan.lbStake");

    // What was chosen is ordered when the window is closed.
    p.Click("GUICrisisPlan.imgAgenda1");
    EXPECT_FALSE(HasOrders());
    p.Click("GUICrisisPlan.btnClose");
    EXPECT_TRUE(HasOrders());
    p.Wait(2);
    p.Screenshot("crisis-closed");
    GameSim->PlayerFaction->Diplomacy.Outgoing->Clear();

    // Without orders the end of the turn asks for them, once.
    const int turn = GameSim->CurrentTurn;
    p.Press("Ctrl+F9");
    p.WaitFor("GUICrisisPlan.lbStake");
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr("waits for our moves"));
    p.Screenshot("crisis-asks");
    p.Press("Ctrl+F9");
    p.WaitUntil("the next month", [&] { return GameSim->CurrentTurn > turn && !IsHosting(); }, 8000);
    ReadNews(p, MessageType::CrisisReportNew, "GUICrisisReport.lbOutcome"); // other news may come before it
    GoToLastRound(p);
    p.Wait(2);
    p.Screenshot("crisis-lost");
    p.Click("GUICrisisReport.btnClose");
    p.ReadNews();
    p.LookAt(Player::Region("Palmreach"));
    p.Wait(5);
    p.Screenshot("crisis-lost-map");
    EXPECT_EQ(GameSim->Colonies->GetRegionAreaOwner(Rgn("Palmreach"))->GetTag(), "STU");
    EXPECT_EQ(GameSim->Colonies->GetRegionAreaStatus(Rgn("Palmreach")), ColonyStatus::Protectorate) << "and no more";
}

TEST(Crisis, ThatBoilsOverBringsTheWarThatWeThreatened) {
    Protector p;
    DiplomacyDefs.Edit(Id("dplCardUltimatum")).CrisisIntensity = 100;
    ReadNews(p, MessageType::CrisisTargetPlanning, "GUICrisisPlan.lbStake");
    int place = 1;
    while (place < 6 && TextOf(Concat("GUICrisisPlan.lbAgenda", place)) != "Ultimatum") ++place;
    p.Click(Concat("GUICrisisPlan.imgAgenda", place));
    EXPECT_EQ(TextOf("GUICrisisPlan.lbSlotsRemark"), "With these moves alone it boils over!");
    p.Point("GUICrisisPlan.btnSlot1");
    p.Wait(30);
    p.Screenshot("crisis-threat");
    const int turn = GameSim->CurrentTurn;
    p.BeginHosting();
    p.WaitUntil("the next month", [&] { return GameSim->CurrentTurn > turn && !IsHosting(); }, 8000);
    p.Wait(5);
    if (!p.IsDrawn("GUIMsgDetail.lbTitle")) p.Press("Escape"); // a question comes before it
    p.WaitFor("GUIMsgDetail.lbTitle");
    p.Screenshot("crisis-war");
    EXPECT_THAT(p.Texts("GUIMsgDetail"), testing::Contains("We are at war with the Sethuane League!"));
    p.RepeatUntil( // the allies of the League may join it
        "the last message", [&] { return !p.IsDrawn("GUIMsgDetail.lbTitle"); },
        [&] {
            p.Press("Escape");
            p.Wait(5);
        });
    p.WaitFor("GUICrisisReport.lbOutcome");
    GoToLastRound(p);
    EXPECT_THAT(Report("lbOutcome"), testing::HasSubstr("had threatened war, and has declared it."));
    p.Screenshot("crisis-war-report");
}

TEST(Crisis, IsPlannedAndPlayedOut) {
    Protector p;
    ReadNews(p, MessageType::CrisisTargetPlanning, "GUICrisisPlan.lbStake");
    EXPECT_EQ(TextOf("GUICrisisPlan.lbStake"),
              "The Sethuane League claims Palmreach against the Kingdom of Caldrevin.");

    const auto canGiveOrders = [] { return !Get<TZekGraphicButton>("GUICrisisPlan.btValidate").IsShownDisabled(); };
    EXPECT_FALSE(canGiveOrders()) << "no move is chosen yet";

    const std::string first = TextOf("GUICrisisPlan.lbAgenda1"), second = TextOf("GUICrisisPlan.lbAgenda2");
    p.Click("GUICrisisPlan.imgAgenda2");
    p.Click("GUICrisisPlan.imgAgenda1");
    EXPECT_EQ(TextOf("GUICrisisPlan.lbSlot1"), second);
    p.Click("GUICrisisPlan.btnSlot1");
    EXPECT_EQ(TextOf("GUICrisisPlan.lbSlot1"), first);
    p.Screenshot("crisis-plan");
    const std::uint32_t dice = RandSeed;
    p.Click("GUICrisisPlan.btnStrat3");
    EXPECT_EQ(RandSeed, dice) << "advice changes nothing, nor does the forecast";
    EXPECT_LT(std::stoi(TextOf("GUICrisisPlan.lbThenShare")), std::stoi(TextOf("GUICrisisPlan.lbPrestigeStash")))
        << "the others have moves as well";
    const Lines moves = ReadMoves();
    EXPECT_NE(moves.front(), "");
    EXPECT_THAT(moves, testing::Not(testing::Contains("Wait and See"))) << "there is room for another move";
    const auto& plans = GameSim->PlayerFaction->Diplomacy.Outgoing;
    EXPECT_TRUE(plans->IsEmpty()) << "nobody has been told yet";
    p.Click("GUICrisisPlan.btValidate");
    EXPECT_EQ(plans->Count(), 1);
    EXPECT_FALSE(canGiveOrders()) << "they have them";

    // The orders are there in the saved game.
    SaveAndLoad(p);
    ReadNews(p, MessageType::CrisisTargetPlanning, "GUICrisisPlan.lbStake");
    EXPECT_EQ(ReadMoves(), moves);
    p.Screenshot("crisis-plan-again");

    // They are made while the turn is hosted.
    const int before = GameSim->PlayerFaction->GetVP();
    p.EndTurn();
    ReadNews(p, MessageType::CrisisReportNew, "GUICrisisReport.lbOutcome");
    EXPECT_EQ(Report("lbTitle"), "The quarrel over Palmreach");
    EXPECT_EQ(Report("lbCardTrgt1"), moves.front());
    GoToLastRound(p);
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
        TRgnDecisionDef& merchants = RgnDecisionDefs.Edit(Id("rgdMerchants"));
        merchants.Effect_Crisis = 1;
        merchants.BaseSuccess = 100;
        rgdRemChanceAgainstHostile = 0; // nor do tribes drive him out
        GameSim->PlayerFaction->AddTakenDecision(Rgn("Palmreach"), Id("rgdMerchants"), GameSim->CurrentTurn);
    }
};

TEST(Crisis, CanBeBroughtOnByTheLeague) {
    TraderInPalmreach p;
    p.EndTurn();
    ReadNews(p, MessageType::CrisisInitiatorPlanning, "GUICrisisPlan.lbStake");
    p.Click("GUICrisisPlan.btnStrat3");
    p.Click("GUICrisisPlan.btValidate");
    p.Point("GUICrisisPlan.btnSlot1");
    p.Wait(30);
    p.Screenshot("crisis-plan-league");
    const std::string move = TextOf("GUICrisisPlan.lbSlot1");
    p.EndTurn();
    ReadNews(p, MessageType::CrisisReportNew, "GUICrisisReport.lbOutcome");
    EXPECT_EQ(Report("lbCardInit1"), move);
    GoToLastRound(p);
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
    ReadNews(p, MessageType::CrisisThirdPartyPlanning, "GUICrisisPlan.lbStake");
    EXPECT_EQ(TextOf("GUICrisisPlan.lbAgenda3"), "Back the Refusal");
    for (const char* card : {"imgAgenda3", "imgAgenda1"}) p.Click(Concat("GUICrisisPlan.", card));
    p.Click("GUICrisisPlan.imgAgenda1");
    EXPECT_EQ(TextOf("GUICrisisPlan.lbSlot3"), "") << "two moves are all";
    p.Click("GUICrisisPlan.btValidate");
    p.Screenshot("crisis-plan-friend");
    p.EndTurn();
    ReadNews(p, MessageType::CrisisReportNew, "GUICrisisReport.lbOutcome");
    GoToLastRound(p);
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
    EXPECT_LT(Widgets.Get<TZekLabel>("GUICrisisReport.lbTarget")->Top,
              Widgets.Get<TZekLabel>("GUICrisisReport.lbInitiator")->Top)
        << "our side first, as the figures are";
    EXPECT_EQ(Concat(Report("lbDom1"), ", ", Report("lbCI1"), ", ", Report("lbControl1")),
              "-1 (was -1), 0 (was 20), 1 : 2 (was 0 : 0)");
    EXPECT_THAT(SplitToList(Report("lbWhy"), '\xA7'),
                testing::ElementsAre("Dominance: Stand Firm +2 (blocked by them)",
                                     "Just cause: Call a Conference -2 (blocked by us)",
                                     "Intensity: Call a Conference -20",
                                     "Control: ours +1 (Stand Firm), theirs +2 (Call a Conference)"));
    p.Screenshot("crisis-report-round-1");
    p.Click("GUICrisisReport.imgRightBox");
    EXPECT_EQ(Report("lbCardInit3"), "Not yet shown") << "nobody knows yet";
    p.Wait(2);
    p.Screenshot("crisis-report-round-2");
    EXPECT_THAT(Report("lbRoundTold"), testing::HasSubstr(" lead "));
    p.Click("GUICrisisReport.imgRightBox");
    EXPECT_EQ(Report("lbOutcome"),
              "The Kingdom of Caldrevin has kept Palmreach. The Kingdom of Caldrevin has humbled the Sethuane League: "
              "Caldrevin leaves with 40 in victory points, Sethuane with 4.");
    EXPECT_EQ(Report("lbCardInit3"), "Ultimatum");
    p.Wait(2);
    p.Screenshot("crisis-report");

    TDiploObject& crisis = *GameSim->Diplomacy->GetFinishedCrisis(*GameSim->PlayerFaction, GameSim->CurrentTurn);
    crisis.CrisisData = "3&STU&NO&NO&0&0&STU 4&CDV 40&";
    ReadNews(p, MessageType::CrisisReportNew, "GUICrisisReport.lbOutcome");
    GoToLastRound(p);
    EXPECT_THAT(Report("lbOutcome"),
                testing::HasSubstr("In round 3 the crisis boiled over, at an intensity of 20. The Sethuane League "
                                   "could not master it, and so has lost the quarrel and the larger share."));

    // As the nation that attacks, we read who may stand by them.
    crisis.CrisisData = "3&CDV&DOW&NO&0&0&STU 22&CDV 22&";
    crisis.Staked = 9;
    ReadNews(p, MessageType::CrisisReportNew, "GUICrisisReport.lbOutcome");
    GoToLastRound(p);
    EXPECT_THAT(Report("lbOutcome"),
                testing::HasSubstr("The Kingdom of Caldrevin had threatened war, and has declared it. Friends of the "
                                   "Sethuane League, who may join the war or have done so: Duchy of Ormivel."));
    p.Wait(2);
    p.Screenshot("crisis-report-war");

    // Without a message it tells nothing, and not the story before.
    p.Press("Escape");
    Screen.Selection.Message = nullptr;
    GameStates.Show(stCrisisReport, true);
    p.Wait(2);
    EXPECT_EQ(Report("lbCrisisSummary") + Report("lbOutcome") + Report("lbInitiator"), "");
}

} // namespace
