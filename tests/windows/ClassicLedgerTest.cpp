// The ledger and the options of the classic interface, and what the host makes of the orders that are given there.
#include "commands/UPanelSlots.h"
#include "commands/UScreen.h"
#include "commands/clicks/UButtonCommands.h"
#include "commands/game/UTurnCommands.h"
#include "commands/nation/ULedgerCommands.h"
#include "commands/states/UGameStates.h"
#include "factions/UFactionHistory.h"
#include "factions/messages/UArrivals.h"
#include "factions/messages/UGameEvent.h"
#include "factions/politics/UGameActors.h"
#include "foundation/display/URenderInfos.h"
#include "gui/UFrontEnd.h"
#include "settings/UInterfaceSettings.h"
#include "settings/USettings.h"
#include "support/screen/AtWar.h"
#include "support/screen/Seen.h"
#include "support/world/World.h"

namespace {

void Click(Player& p, PanelSlot slot, int index) {
    Screen.Mouse.Button = 0;
    DispatchEvent(GetSlotUID(slot, index));
    p.Wait(2);
}

void OpenPage(Player& p, int page) {
    GameStates.Show(stLedger, true);
    Click(p, PanelSlot::LedgerTab, page);
}

TEST(ClassicLedger, WhatIsOrderedThereIsCarriedOut) {
    // The sample has the page of replacements in the war ministry.
    Commander p({1366, 768}, "ledReplacements = 12\r\nledWMReqs = -1\r\n", "Narrows", [](TGameFiles& game) {
        ClassicPanels(game);
        game.AddEvent("SetActorPool = $actAreaInvestment|MaxUse|1");
    });
    p.Start();
    TFaction& player = *GameSim->PlayerFaction;
    OpenPage(p, ledVarOptions);
    p.Screenshot("classic-options-page");
    const std::string option = LedgerChoices.OptionTexts[0];
    const int money = AssetMerchandise[Asset::Money], crowns = player.GetBalanceValue(money);
    Click(p, PanelSlot::LedgerOption, VariousOption - Actor::FirstVolunteers);
    EXPECT_EQ(player.GetComplexActor(VariousOption, option).Count, 1) << option;
    EXPECT_EQ(player.GetBalanceValue(money), crowns - player.GetActorPool(VariousOption, option).Cost.Money);

    // The draft stands with the army, and brings conscripts.
    OpenPage(p, ledMilOptions);
    Click(p, PanelSlot::LedgerOption, Actor::FirstDraft - Actor::FirstVolunteers);
    EXPECT_EQ(player.GetComplexActor(Actor::FirstDraft).Count, 1);
    p.Screenshot("classic-draft");

    OpenPage(p, ledReplacements);
    p.Screenshot("classic-replacements");
    const int orders = player.Economy.BuiltActors.Count();
    p.Click({"a sign of replacements", GetSlotUID(PanelSlot::ReplacementSign)});
    EXPECT_EQ(player.Economy.BuiltActors.Count(), orders) << "it only tells what there is";
    player.CalcReplacements();
    int entry = 0;
    const auto ordered = [&] {
        const TReplacementEntry most = player.GetReplacementEntry(entry, ReplacementList::Maxima);
        return player.GetComplexActor(Actor::Replacements, most.Name, IntToStrZ(most.Slot)).Count;
    };
    for (; entry < player.CountReplacementEntries(ReplacementList::Maxima); ++entry) {
        Click(p, PanelSlot::LedgerReplacement, entry);
        if (ordered() == 1) break;
    }
    ASSERT_LT(entry, player.CountReplacementEntries(ReplacementList::Maxima)) << "something can be ordered";
    const TReplacementEntry line = player.GetReplacementEntry(entry, ReplacementList::Maxima);
    const int stock = player.GetRemplNumber(line.Name, line.Slot, ReplacementList::Current);

    int unit = 1;
    const auto hasRoom = [&] {
        return UnitDefs.TryGet(unit) && player.GetForcePoolAvailable(unit) > player.GetUnitDefCounts(unit);
    };
    while (unit < UnitDefs.Count() && !hasRoom()) ++unit;
    ASSERT_TRUE(hasRoom());
    DispatchEvent(unit);
    EXPECT_EQ(player.GetActorCount(unit), 1);
    const int units = player.GetUnitDefCounts(unit);

    const auto invest = [&] {
        Click(p, PanelSlot::LedgerInvestment, 0);
        GameStates.Show(stLedger, false);
    };
    invest();
    const std::string area = IntToStrZ(player.Territory.TheaterAreas[0]);
    const auto invested = [&] { return GameSim->PlayerFaction->GetComplexActor(Actor::AreaInvestment, area).Count; };
    EXPECT_EQ(invested(), 0) << "it comes on offer a month later";

    p.EndTurn();
    const TFaction& now = *GameSim->PlayerFaction;
    EXPECT_EQ(now.GetComplexActor(VariousOption, option).Count, 0);
    EXPECT_EQ(now.GetActorCount(unit), 0);
    EXPECT_GT(now.GetUnitDefCounts(unit), units);
    EXPECT_TRUE(FindNews("The court has danced"));
    EXPECT_TRUE(FindNews("The draft is over"));
    EXPECT_EQ(now.GetRemplNumber(line.Name, line.Slot, ReplacementList::Current), stock + 1);

    OpenPage(p, ledVarOptions);
    invest();
    p.EndTurn();
    EXPECT_EQ(invested(), 1) << "it stands until it is taken back";

    OpenPage(p, ledForcesList);
    const TFrontEndDef& ledger = *FrontEnds.GetFED("LEDGER");
    ScrollFrontEnd(ledger.UID, 2);
    ASSERT_EQ(ledger.ScrollPos, 2);
    ASSERT_TRUE(PlayGame(std::string(GameSim->GameFilePath), "CDV"));
    EXPECT_EQ(ledger.ScrollPos, 0) << "the lists of another game begin at their top";
}

/// It is longest for a winner at war who has colonies or friends, and prisoners of everybody.
TEST(ClassicLedger, AllThatThePageOfGoalsTellsIsOnThePaper) {
    AtWar p({1024, 768}, "STU", "vicVPGainFromObjCoeff = 110\r\n", {}, ClassicPanels);
    TFaction& player = *GameSim->PlayerFaction;
    for (const char* nation : {"MRV", "REB", "STU", "ORM", "IXR"}) player.AddPrisonersOf(nation, 130);
    TDoubleList& goals = player.Victory.Objectives;
    const int count = goals.Count();
    goals.Clear();
    for (const TRegion* view : *player.Regions)
        if (goals.Count() < count && view->FindCity()) goals.SetValue(view->UID, 1);
    player.Victory.ObjectivesToWin = 1;

    OpenPage(p, ledObjectives);
    p.Screenshot("classic-goals-at-war");
    ASSERT_TRUE(p.FindText("That is enough to win."));
    ASSERT_TRUE(p.FindText("National morale"));
    constexpr int lastLineOnPaper = 640;
    for (const auto& thing : p.GetThings())
        for (const TSlaveThing& slave : thing->Slaves)
            if (const auto* text = std::get_if<TDrawText>(&slave.Drawing);
                text && thing->UID == FrontEnds.GetFED("LEDGER")->UID)
                EXPECT_LT(slave.Y, lastLineOnPaper) << text->Text;
}

/// What the book has no page for is a window, and both have the same tabs.
TEST(ClassicLedger, LeadsToTheMinistriesAndBack) {
    Commander p({1024, 768}, "", "Narrows", ClassicPanels);
    p.Start();
    p.Press("F1");
    p.WaitFor("LEDGER");
    p.Wait(2);
    p.Click({"the tab of industry", GetSlotUID(PanelSlot::LedgerTab, ledIndusCom)});
    p.WaitFor("GUIMinistryIndustry");
    EXPECT_FALSE(GameStates.IsInState(stLedger));
    p.Click(Concat("GUIMinistryIndustry.imgLedgerTab", ledResearch));
    p.WaitFor("GUIResearch");
    p.Click(Concat("GUIResearch.imgLedgerTab", ledObjectives));
    p.WaitFor("LEDGER");
    p.Wait(2);
    EXPECT_FALSE(GameStates.IsInState(stResearchWin));
    EXPECT_THAT(p.Texts("LEDGER"), testing::Contains("To win"));
    p.Click("MAPMENU.SwitchEconomy");
    EXPECT_TRUE(GameStates.IsInState(stEconomy)) << "the buttons beside it answer, as beside the ministries";
    EXPECT_FALSE(GameStates.IsInState(stLedger)) << "what they show lies below it";
    p.Press("F1");
    p.WaitFor("LEDGER");
    p.Wait(2);
    EXPECT_FALSE(FrontEnds.GetFED("MESSAGES")->Visible) << "the page would cut through the list";
    p.Click({"the tab of history", GetSlotUID(PanelSlot::LedgerTab, ledHistory)});
    p.WaitFor("GUIHistory");
    p.Screenshot("classic-history");
}

TEST(ClassicLedger, EachModeOfTheMapIsFoundAgain) {
    Commander p({1024, 768}, "", "Narrows", ClassicPanels);
    p.Start();
    p.Click("MAPMENU.SwitchEconomy");
    p.Press("F2");
    p.WaitFor("GUIMilitaryProduction");
    p.Click("GUIMilitaryProduction.btnRaise");
    p.Wait(3);
    EXPECT_EQ(GameStates.GetPlanning(), TGameStatesHandler::Planning::Recruits);

    p.Click("MAPMENU.SwitchDiplomacy");
    p.Press("Escape");
    p.Click("MAINMENU.ContinueGame");
    p.WaitFor("MAPMENU");
    EXPECT_TRUE(GameStates.IsInState(stDiplomacy)) << "the menu was only a visit";

    p.Click("MAPMENU.ToSocial");
    p.Wait(3);
    const Player::Target decision{"the first decision", GetSlotUID(PanelSlot::ListRow, 0)};
    const Player::Target region = Player::Region("Saltspire");
    p.Drag(decision, region);
    EXPECT_EQ(Screen.Status.Text, "The order is given.");
    p.Drag(decision, region);
    EXPECT_EQ(Screen.Status.Text, "Ordered this turn") << "and not that it can't be";
}

TEST(ClassicLedger, APolicyWithSeveralAnswersAsksForOne) {
    Commander p({1024, 768}, "", "Narrows", ClassicPanels);
    p.Start();
    p.Press("F3");
    p.WaitFor("GUINationalSum");
    p.Click("GUINationalSum.img_Faction_opt2");
    p.WaitFor("MULTICHOICEEVENT");
    p.Wait(3);
    p.Screenshot("classic-policy");
    constexpr int government = 5031;
    const auto given = [] { return GameSim->PlayerFaction->GetComplexActor(government, "Press").Count; };
    const Player::Target second{"the second answer", GetSlotUID(PanelSlot::EventChoice, 2)};
    p.Click(second);
    EXPECT_EQ(given(), 2);
    p.Wait(2);
    p.Click(second);
    EXPECT_EQ(given(), 0) << "it is taken back";
    p.Click("MULTICHOICEEVENT.CancelAction");
    EXPECT_TRUE(GetAskedOption().Name.empty());
}

/// From the list below the map, as the player does.
void ReadNews(Player& p, std::string_view part) {
    const auto& news = Screen.Messages.ShownMessages;
    const TGameEvent& message = Need(FindNews(part), "the news");
    const auto row =
        std::ranges::find_if(news, [&](int index) { return GameSim->PlayerFaction->Events->Get(index) == &message; });
    p.DoubleClick({std::string(part), GetSlotUID(PanelSlot::MessageRow, int(row - news.begin()))});
    p.Wait(3);
}

TEST(ClassicNews, TheHintOfTheRedButtonTellsWhichFileGoesToAFriend) {
    Commander p({1024, 768}, "sysNFS = 0", "Narrows", ClassicPanels);
    p.Start();
    p.Point("MAPMENU.EndTurn");
    p.Wait(30);
    EXPECT_TRUE(p.FindText("Narrows~STU.ord"));
}

TEST(ClassicNews, TellOfTheFerryAskForTollsAndBringReinforcements) {
    Commander p({1024, 768}, "", "Narrows", ClassicPanels);
    p.Start();
    ReadNews(p, "shape our nation");
    EXPECT_THAT(p.Texts("EVENTWINDOW"), testing::Contains("Great Power"));
    p.Point(TPoint{500, 400});
    EXPECT_EQ(RenderInfos.HoveredUID, FrontEndUID("EVENTWINDOW")) << "and not the land below the page";
    p.Click("EVENTWINDOW.CancelAction");

    for (int turn = 0; turn < 2; ++turn) p.EndTurn();
    ReadNews(p, "Outrage");
    p.Screenshot("classic-ferry");
    p.Click("EVENTWINDOW.CancelAction");
    p.EndTurn();

    ReadNews(p, "toll");
    p.Screenshot("classic-tolls");
    for (int click = 0; click < 2; ++click) p.Click({"pay", GetSlotUID(PanelSlot::EventChoice, 1)});
    EXPECT_EQ(GameSim->PlayerFaction->GetComplexActor(Actor::MultipleChoice, "GatehornTolls").Count, 1);
    p.Click("MULTICHOICEEVENT.CancelAction");
    p.EndTurn();
    EXPECT_TRUE(FindNews("We have paid the League"));
    const int byEvents = Stat::ChangeByEvents + AssetMerchandise[Asset::Money];
    EXPECT_EQ(GameSim->PlayerFaction->History->GetOverTurnsData(byEvents, GameSim->CurrentTurn - 1), -100);

    p.EndTurn();
    FrontEnds.GetFED("EVENTWINDOW", false)->SetScrollPos(3); // where a longer list was left
    ReadNews(p, "Reinforcements");
    p.Screenshot("classic-reinforcements");
    EXPECT_THAT(p.Texts("EVENTWINDOW"), testing::Contains(testing::HasSubstr("Town Militia")));
    const TArrival arrival = ListArrivals(*Screen.Selection.Message).at(1);
    p.Click({arrival.Name, GetSlotUID(PanelSlot::EventRegion, 1)});
    p.Wait(3);
    EXPECT_FALSE(GameStates.IsInState(stEvtWindow));
    EXPECT_TRUE(p.IsDrawn(p.Region(RegionDefs.Get(arrival.Region)->Name)));
}

} // namespace
