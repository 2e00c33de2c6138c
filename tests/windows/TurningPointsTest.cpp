// What a player may not pass by: questions, wars, and who has won a battle.
#include "combat/records/UBattleSummary.h"
#include "commands/UScreen.h"
#include "commands/game/UTurnCommands.h"
#include "commands/messages/UMessageCategories.h"
#include "commands/messages/UOpenMessages.h"
#include "commands/messages/UTurningPoints.h"
#include "commands/nation/ULedgerCommands.h"
#include "commands/states/UGameStates.h"
#include "factions/UFaction.h"
#include "factions/diplomacy/UDiploMessages.h"
#include "factions/diplomacy/UDiploObject.h"
#include "factions/messages/UGameEvent.h"
#include "factions/politics/UGameActors.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/files/UFiles.h"
#include "foundation/texts/UFields.h"
#include "game/UGameSim.h"
#include "gui/UZekBars.h"
#include "host/UHost.h"
#include "settings/UInterfaceSettings.h"
#include "support/screen/AtWar.h"
#include "support/screen/Flaws.h"
#include "support/world/World.h"

#include <gmock/gmock.h>

using testing::HasSubstr;

namespace {

/// Runs at the end of the first turn, in place of the letter that this brings.
std::function<void(TGameFiles&)> With(std::string_view actions) {
    return [actions](TGameFiles& game) {
        const std::string file = "Events/Narrows.sct";
        game.Write(file, ReplaceEach(game.Read(file), "evt_SurplusOfCaldrevin|1|", "evt_SurplusOfCaldrevin|0|"));
        game.AddEvent(actions);
    };
}

constexpr std::string_view Question =
    "SetActorPool = $actChoice|SubType|Tolls|MaxUse|1|MaxChoices|2|Title|$strTolls|TextChoice1|$strTollsPay|"
    "TextChoice2|$strTollsRefuse\r\nGenMCEvent = $strTolls|Tolls";

void PlayFirstTurn(Player& p) {
    p.Click(inoUseNewEntryMenus ? "GUIMainMenu.btnContinue" : "MAINMENU.ContinueGame");
    p.Press("Ctrl+F9");
    p.WaitUntil("the next turn", [] { return GameSim->CurrentTurn > GameSim->StartTurn && !IsHosting(); }, 8000);
}

/// All that "The Narrows" may ask.
Lines ReadQuestions() {
    Lines questions;
    for (const std::string& file : FindFiles((SourceDir() / "data").string() + "\\*.*", Recurse::Yes))
        for (const std::string& line : ReadLines(file).value_or(Lines{}))
            if (line.starts_with("SetActorPool = $actChoice|") && line.find("MaxChoices") != line.npos)
                questions.push_back(line);
    return questions;
}

/// On the classic page what an answer brings stands below its button, and above the next.
Lines FindTextsOnEdgesOfButtons(const Player& p) {
    Lines found;
    for (const auto& page : p.GetThings())
        for (const TSlaveThing& button : page->Slaves) {
            if (button.Picture != "MCChoiceLine.png") continue;
            const int top = page->Y + button.Y;
            for (const auto& block : p.GetThings())
                for (const TSlaveThing& line : block->Slaves) {
                    const auto* text = std::get_if<TDrawText>(&line.Drawing);
                    if (!text || block->Level <= page->Level) continue;
                    const int y = block->Y + line.Y;
                    if (y < top && y + LetterHeightById(text->FontID) > top) found.push_back(text->Text);
                }
        }
    return found;
}

} // namespace

TEST(TurningPoints, EachQuestionOfTheCampaignFitsItsPage) {
    const Lines questions = ReadQuestions();
    Player p({1024, 768}, {}, With(Join(questions, "\r\n")));
    PlayFirstTurn(p);
    ASSERT_FALSE(questions.empty());
    for (const std::string& question : questions) {
        LedgerChoices.Asked = {Actor::MultipleChoice, SplitToList(question)[2]};
        GameStates.Show(stMultiChEvt, true);
        p.Wait(2);
        EXPECT_THAT(FindFlaws(p, "GUIMultiChoiceWin"), testing::IsEmpty()) << question;
        GameStates.Show(stMultiChEvt, false);
    }
}

TEST(TurningPoints, InTheClassicInterfaceEachAnswerLeavesRoomForWhatTheOneBeforeBrings) {
    const Lines questions = ReadQuestions();
    Player p({1024, 768}, {}, [&](TGameFiles& game) {
        ClassicPanels(game);
        With(Join(questions, "\r\n"))(game);
    });
    PlayFirstTurn(p);
    for (const std::string& question : questions) {
        LedgerChoices.Asked = {Actor::MultipleChoice, SplitToList(question)[2]};
        GameStates.Show(stMultiChEvt, true);
        p.Wait(2);
        EXPECT_TRUE(p.FindPicture("MCChoiceLine"));
        EXPECT_THAT(FindTextsOnEdgesOfButtons(p), testing::IsEmpty()) << question;
        GameStates.Show(stMultiChEvt, false);
    }
}

TEST(TurningPoints, AQuestionOpensByItselfAndTheEndOfTheTurnAsksOnceMore) {
    Player p({1024, 768}, {}, With(Question));
    PlayFirstTurn(p);
    p.WaitFor("GUIMultiChoiceWin.btnChoice1");
    p.Press("Escape");
    p.Wait(5);
    ASSERT_FALSE(p.IsDrawn("GUIMultiChoiceWin.btnChoice1"));

    p.Press("Ctrl+F9");
    p.WaitFor("GUIMultiChoiceWin.btnChoice1");
    EXPECT_FALSE(IsHosting());
    EXPECT_THAT(Screen.Status.Text, HasSubstr("still waits for your answer"));
    p.Screenshot("question-asked-again");
    p.Press("Ctrl+F9");
    EXPECT_TRUE(IsHosting()) << "he has been asked";
}

TEST(TurningPoints, TheNextPageWaitsWhileAnotherWindowIsOpen) {
    Player p({1024, 768}, {}, With(Concat(Question, "\r\n", ReplaceEach(Question, "|Tolls", "|Coats"))));
    PlayFirstTurn(p);
    p.WaitFor("GUIMultiChoiceWin.btnChoice1");
    p.Press("F4");
    p.Wait(10);
    EXPECT_TRUE(p.IsDrawn("GUIMinistryIndustry"));
    EXPECT_FALSE(p.IsDrawn("GUIMultiChoiceWin"));
    p.Press("F4");
    p.WaitFor("GUIMultiChoiceWin.btnChoice1");
}

TEST(TurningPoints, InTheClassicInterfaceTheTurnEndsWhenTheQuestionIsClosed) {
    Player p({1024, 768}, {}, [](TGameFiles& game) {
        ClassicPanels(game);
        With(Question)(game);
    });
    PlayFirstTurn(p);
    p.WaitUntil("the question", [] { return GameStates.IsInState(stMultiChEvt); });
    p.Press("Escape");
    p.Wait(5);
    p.Click("MAPMENU.EndTurn");
    p.Wait(5);
    ASSERT_TRUE(GameStates.IsInState(stMultiChEvt));
    EXPECT_THAT(Screen.Status.Text, HasSubstr("still waits for your answer"));
    p.Press("Escape");
    p.Wait(5);
    p.Click("MAPMENU.EndTurn");
    EXPECT_TRUE(IsHosting());
}

TEST(TurningPoints, TheClassicPageOfAWarNamesTheEnemy) {
    Player p({1024, 768}, {}, [](TGameFiles& game) {
        ClassicPanels(game);
        With("AddDiploItem = STU|$dplWar")(game);
    });
    PlayFirstTurn(p);
    p.WaitUntil("the page", [] { return GameStates.IsInState(stEvtWindow); });
    p.Wait(2);
    p.Screenshot("classic-war-declared");
    EXPECT_THAT(p.Texts("EVENTWINDOW"), testing::Contains("We are at war with the Sethuane League!"));
    p.Press("F7"); // as pages advise: it must not lie over what they lead to
    p.Wait(2);
    EXPECT_TRUE(GameStates.IsInState(stGUIDiplomacy));
    EXPECT_FALSE(GameStates.IsInState(stEvtWindow));
}

TEST(TurningPoints, TheEndOfTheTurnPassesNoPageThatLiesBelowAnother) {
    Player p({1024, 768}, {},
             With("GenTextMsg = Parade|2|The king is pleased.|NULL|NULL\r\n"
                  "GenTextMsg = Outrage|2|A cause for war.|NULL|NULL"));
    PlayFirstTurn(p);
    p.WaitFor("GUIMsgDetail.lbTitle");
    const std::string first = Screen.Selection.Message->Title;

    p.Press("Ctrl+F9");
    p.Wait(3);
    p.Screenshot("second-page");
    ASSERT_FALSE(IsHosting());
    ASSERT_TRUE(p.IsDrawn("GUIMsgDetail.lbTitle"));
    EXPECT_NE(Screen.Selection.Message->Title, first);
    p.Press("Ctrl+F9");
    EXPECT_TRUE(IsHosting()) << "he has seen both";
}

TEST(TurningPoints, WhatWasReadBeforeTheGameWasSavedWaitsAtItsIcon) {
    Player p({1024, 768}, {}, With("GenTextMsg = Parade|2|The king is pleased.|NULL|NULL"));
    PlayFirstTurn(p);
    p.WaitFor("GUIMsgDetail.lbTitle");
    const auto openAgain = [&] {
        GameStates.ToState(stMainMenu);
        ASSERT_TRUE(PlayGame(std::string(GameSim->GameFilePath), "CDV"));
        p.Wait(10);
    };
    openAgain();
    EXPECT_TRUE(p.IsDrawn("GUIMsgDetail.lbTitle")) << "nothing was saved";
    p.RepeatUntil(
        "all is read", [] { return !IsReadingPage(); },
        [&] {
            p.Press("Escape");
            p.Wait(5);
        });
    p.Press("Ctrl+Shift+S");
    openAgain();
    EXPECT_FALSE(IsReadingPage());
    p.Click("GUIMsgIcons.btnMsg1");
    p.Wait(2);
    EXPECT_TRUE(IsReadingPage());
}

TEST(TurningPoints, TheFallOfANationOpensBesideTheStoriesOfTheTurn) {
    Player p({1024, 768}, {},
             With("GenTextMsg = Parade|2|The king is pleased.|NULL|NULL\r\n"
                  "AbsorbFaction = MRV|100|100|100|100|100|100|100"));
    PlayFirstTurn(p);
    p.WaitFor("GUIMsgDetail.lbTitle");
    p.Screenshot("nation-fallen");
    EXPECT_THAT(p.Texts("GUIMsgDetail"), testing::Contains("The Empire of Mervanth has fallen"));
    p.Press("Escape");
    p.WaitFor("GUIMsgDetail.lbTitle");
    EXPECT_THAT(p.Texts("GUIMsgDetail"), testing::Contains("Parade"));
}

TEST(TurningPoints, AfterTheVerdictNothingGoesOnUnlessThePlayerWantsIt) {
    Player p({1024, 768}, {}, With("GenTextMsg = Outrage|2|A cause for war.|NULL|NULL\r\nChgScenEnd = -47"));
    PlayFirstTurn(p);
    p.WaitFor("GUIScoreWin.btnMap");
    EXPECT_THAT(p.Texts("GUIScoreWin"), testing::Contains(HasSubstr("crown's task is not done")));
    p.Press("Escape");
    p.Wait(5);
    EXPECT_FALSE(IsReadingPage());
    p.Press("Ctrl+F9");
    EXPECT_FALSE(IsHosting());
    p.WaitFor("GUIScoreWin.btnPlayOn");

    p.Click("GUIScoreWin.btnPlayOn");
    p.WaitFor("GUIMsgDetail.lbTitle");
    p.Press("Escape");
    p.Wait(2);
    p.Click("GUITopRight.btn_act_EndTurn");
    EXPECT_TRUE(IsHosting());
}

TEST(TurningPoints, WarOpensAPageAndStandsAmongTheNewsOfTheWar) {
    Player p({1024, 768}, {}, With("AddDiploItem = STU|$dplWar"));
    PlayFirstTurn(p);
    p.WaitFor("GUIMsgDetail.lbTitle");
    p.Screenshot("war-declared");
    EXPECT_THAT(p.Texts("GUIMsgDetail"), testing::Contains("We are at war with the Sethuane League!"));
    ASSERT_NE(Screen.Selection.Message, nullptr);
    constexpr int war = 1;
    EXPECT_EQ(GetCategory(*Screen.Selection.Message), war);
    p.Press("Escape");
    p.Wait(5);
    EXPECT_FALSE(p.IsDrawn("GUIMsgDetail.lbTitle")) << "nothing else opens";
}

TEST(TurningPoints, ATownThatIsWonOpensAPage) {
    Commander p({1024, 768});
    p.Start();
    constexpr int greatest = 3;
    GameSim->PlayerFaction->Events->MakeMoraleObjectiveEvent(MessageTrend::Gain, greatest, "Corno", "Horn Coast",
                                                             Rgn("Gatehorn"));
    Screen.Messages.OpenImportant = true;
    p.WaitFor("GUIMsgDetail.lbTitle");
    p.Wait(3);
    p.Screenshot("town-won");
    EXPECT_THAT(p.Texts("GUIMsgDetail"), testing::Contains("Gatehorn is ours!"));
}

TEST(TurningPoints, ATownThatIsLostOpensAPageUnlessItIsBackByTheEndOfTheMonth) {
    Commander p({1024, 768});
    p.Start();
    const int redferry = Rgn("Redferry"), millbend = Rgn("Millbend");
    const auto opensForLossOf = [&](int region) {
        GameSim->PlayerFaction->Events->Clear();
        TGameEvent* loss = GameSim->PlayerFaction->Events->MakeStrucLostEvent("Town", Nation("MRV").UID, region, 3);
        loss->ShowAsPage("strTownLostPage");
        return FindMessageToOpen(0) != nullptr;
    };
    EXPECT_TRUE(opensForLossOf(redferry));
    EXPECT_FALSE(opensForLossOf(millbend));
}

TEST(TurningPoints, AProposalOpensButNoPleaThatOffersNothingNew) {
    Commander p({1024, 768});
    p.Start();
    DeclareWar("CDV", "MRV");
    TFaction &player = *GameSim->PlayerFaction, &loser = Nation("MRV");
    player.GetWarObject(loser)->Warscore = 40;
    const auto receive = [&](std::string_view option, const std::vector<int>& ceded = {}) {
        const TDiplomacyDef& def = *DiplomacyDefs.Get(Id(option));
        player.Diplomacy.Incoming->Clear();
        TDiploObject& request = player.Diplomacy.Incoming->AddFromStruc(
            TDiploObjectStruc::Starting(loser, player, def, DiploState::AwaitingAnswer));
        if (!ceded.empty()) request.AddClaimsTerm(TermSide::Give, ceded);
        player.Events->Clear();
        TGameEvent* question = player.Events->AddMessage(News::ProposalReceived, NoUID, {loser.GetName(), def.Name});
        question->OtherFactionUID = loser.UID;
        question->DisplayKind = MessageDisplay::PopUp;
        return FindMessageToOpen(0) != nullptr;
    };
    EXPECT_TRUE(receive("dplCommercialTreaty"));
    EXPECT_FALSE(receive("dplSueForPeace"));
    EXPECT_FALSE(AskWhatIsOpen());
    EXPECT_TRUE(receive("dplSueForPeace", {Rgn("Redferry")}));
    player.Diplomacy.Incoming->Get(0)->NoteRefusal();
    EXPECT_FALSE(receive("dplSueForPeace", {Rgn("Redferry")}));

    ASSERT_TRUE(receive("dplSueForPeace", {Rgn("Redferry"), Rgn("Cutwater")}));
    Screen.Messages.OpenImportant = true;
    p.WaitFor("GUIDiplomacy.btReplyAcceptTreaty");
    p.Screenshot("plea-for-peace");
    EXPECT_THAT(p.Texts("GUIDiplomacy"), testing::Contains(HasSubstr("cedes Redferry and")));
    EXPECT_THAT(p.Texts("GUIDiplomacy"), testing::Contains(HasSubstr("More than we refused before.")));

    player.Diplomacy.Incoming->Get(0)->LandLost = 1;
    EXPECT_FALSE(FindMessageToOpen(0)) << "he has won it back";

    for (int region = 0; region < RegionDefs.Count(); ++region)
        if (TRegionCmn& record = GameSim->Regions->GetItem(region); record.Owner == &loser) record.Owner = &player;
    EXPECT_FALSE(receive("dplSueForPeace", {Rgn("Redferry"), Rgn("Cutwater")})) << "he has no land any more";
}

TEST(TurningPoints, OfTwoProposalsFromOneNationThePlayerAnswersTheOneThatHeIsToldOf) {
    Commander p({1024, 768});
    p.Start();
    TFaction &player = *GameSim->PlayerFaction, &sender = Nation("ORM");
    const auto receive = [&](std::string_view option) -> TDiploObject& {
        TDiploObject sent(TDiploObjectStruc::Starting(sender, player, *DiplomacyDefs.Get(Id(option)), DiploState::New));
        return player.Diplomacy.Incoming->AddFromStruc(GameSim->DiploObjects->ProcessDiploRequest(sent));
    };
    TDiploObject &pact = receive("dplDefensivePact"), &visit = receive("dplStateVisit");
    OpenMessage(*player.Events->Get(player.Events->Count() - 1));
    p.Wait(3);
    p.Screenshot("second-proposal");
    p.Click("GUIDiplomacy.btReplyAcceptTreaty");
    EXPECT_EQ(visit.State, DiploState::Yes);
    EXPECT_EQ(pact.State, DiploState::AwaitingAnswer);

    visit.State = DiploState::AwaitingAnswer;
    for (const TDiploObject* asked : {&pact, &visit}) {
        p.Press("Ctrl+F9");
        p.WaitFor("GUIDiplomacy.btReplyAcceptTreaty");
        EXPECT_EQ(TextOf("GUIDiplomacy.lbProposal"), asked->GetName());
        auto& goodwill = Get<TZekTrackBar>("GUIDiplomacy.tbReplyMargin");
        EXPECT_EQ(goodwill.GetPosition(), 0) << "what he asks for in one answer does not count in the next";
        goodwill.SetPosition(20);
    }
    p.Press("Ctrl+F9");
    EXPECT_TRUE(IsHosting()) << "he has been asked about both";
}

TEST(TurningPoints, TheResultOfABattleStandsBeforeTheNextDayBegins) {
    AtWar p({1024, 768}, "STU", "PauseAfterBattle = 0",
            RaiseForce("STU", "SouthernShore", "Nav", {"StuFrigates", "StuFrigates"}));
    const auto isTold = [] {
        const TGameEvent* battle = FindBattle();
        return IsHosting() && battle && Screen.Status.Text == battle->GetDisplayText();
    };
    ASSERT_TRUE(p.MarchUntil("Home Fleet", "SouthernShore", isTold));
    p.Wait(2);
    p.Screenshot("battle-told");
    const int day = GameSim->Host->Day;
    p.Wait(20);
    EXPECT_TRUE(isTold());
    EXPECT_EQ(GameSim->Host->Day, day);
    p.WaitUntil("the next day", [=] { return GameSim->Host->Day != day; });
}

TEST(TurningPoints, EachBattleOfATurnOpensItsReport) {
    Player p({1024, 768}, "PauseAfterBattle = 1");
    p.Click("GUIMainMenu.btnContinue");
    TFaction& player = *GameSim->PlayerFaction;
    player.Events->Clear();
    for (const int day : {1, 2})
        player.Events->MakeBattleWonEvent({.RegionUID = Rgn("Gatehorn"),
                                           .EnemyUID = GameSim->Factions->GetFactionByTag("STU")->UID,
                                           .Day = day,
                                           .Summary = player.Battle.Summary->GetText()});
    Screen.Messages.NextBattle = 0;
    for (const int opened : {1, 2}) {
        p.WaitUntil("a report", [=] { return IsReadingPage() && Screen.Messages.NextBattle == opened; });
        p.Press("Escape");
    }
}
