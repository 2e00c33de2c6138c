// The classic interface: the same game, played on panels.
#include "combat/records/UBattleSummary.h"
#include "commands/UNotice.h"
#include "commands/UPanelSlots.h"
#include "commands/UScreen.h"
#include "commands/USelection.h"
#include "commands/clicks/UButtonCommands.h"
#include "commands/forces/USpecialOrderFacts.h"
#include "commands/forces/USpecialOrders.h"
#include "commands/game/UPickers.h"
#include "commands/messages/UMessageCategories.h"
#include "commands/program/UOptionTable.h"
#include "commands/states/UGameStates.h"
#include "drawing/UMediaLibrarian.h"
#include "drawing/UThing.h"
#include "factions/UFactionTypes.h"
#include "factions/diplomacy/UDiploObject.h"
#include "factions/messages/UGameEvent.h"
#include "forces/groups/UGroup.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/UFontNames.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UPaths.h"
#include "gui/UFrontEnd.h"
#include "gui/UZekLabel.h"
#include "platform/FileSystem.h"
#include "platform/Passwords.h"
#include "presentation/parts/UEventPicture.h"
#include "presentation/parts/UStackTexts.h"
#include "settings/UInterfaceSettings.h"
#include "settings/USettings.h"
#include "support/screen/Commander.h"
#include "support/screen/Seen.h"
#include "support/world/World.h"

namespace {

Player::Target PlaceOf(PanelSlot slot, int index) {
    return {Concat("place ", int(slot), ", ", index), GetSlotUID(slot, index)};
}

/// The colours behind each picture of that name.
std::vector<TColor> FindGrounds(const Player& p, std::string_view name) {
    std::vector<TColor> grounds;
    for (const auto& thing : p.GetThings())
        for (std::size_t i = 1; i < thing->Slaves.size(); ++i)
            if (thing->Slaves[i].Picture.starts_with(name)) grounds.push_back(thing->Slaves[i - 1].Color);
    return grounds;
}

/// Gives one of several lines, and tells where it stands.
TPoint ShowLongNotice(Player& p) {
    std::string words = "Hear";
    for (int word = 0; word < 40; ++word) words += " ye, hear";
    SetStatusMessage(words);
    p.Wait(2);
    const TSlaveThing* text = p.FindText("Hear ye");
    for (const auto& thing : p.GetThings())
        for (const TSlaveThing& slave : thing->Slaves)
            if (&slave == text) return {thing->X, thing->Y};
    ADD_FAILURE() << "no notice";
    return {};
}

TEST(ClassicPanels, TheTutorialIsWonOnThem) {
    Commander p({1024, 768}, "", "Narrows", ClassicPanels);
    p.Click("MAINMENU.NewGame");
    p.Wait(5);
    const auto scenario = PlaceOf(PanelSlot::ListRow, 0);
    p.Point(scenario);
    p.Wait(3);
    p.Screenshot("classic-preview");
    p.Click(scenario);
    p.WaitFor("STRINGEDIT");
    p.Press("Escape");
    p.WaitFor("FILEPICK");
    EXPECT_EQ(GetPickPurpose(), PickFor::NewGame);
    p.Wait(3);
    p.Click(scenario);
    p.WaitFor("STRINGEDIT");
    EXPECT_EQ(GameStates.InputText, "Over the Long River");
    p.Screenshot("classic-name");
    p.Type("First");
    p.Wait(3);
    p.Press("Return"); // there is only one side to play
    p.WaitUntil("the map", [] { return GameStates.IsInState(stMilitary); });
    EXPECT_TRUE(FileExists(JoinPath(SavesFolder, "First\\First.hst")));

    const auto readLessons = [&](const std::vector<const char*>& titles) {
        p.WaitFor("TUTORWIN");
        p.Wait(3);
        for (const char* title : titles) {
            EXPECT_THAT(p.Texts("TUTORWIN"), testing::Contains(title));
            p.Screenshot(Concat("classic-lesson-", title));
            if (title != titles.back()) p.Click("TUTORWIN.ScrollRight");
            p.Wait(3);
        }
        p.Click("TUTORWIN.CancelAction");
    };
    readLessons({"Your kingdom", "On the march", "Ending the turn"});
    p.Send("Army of the River", "Lockspan");
    p.EndTurn();
    readLessons({"Feeding an army", "Crossing the river"});
    p.Send("Army of the River", "Redferry");
    p.Press("O");
    const int turn = GameSim->CurrentTurn;
    p.Press("Ctrl+F9");
    p.WaitFor("HOSTSCALE", 8000);
    p.Wait(3);
    p.Screenshot("classic-gauge");
    p.WaitForNextTurn(turn);
    readLessons({"Making good your losses", "The siege"});
    p.Screenshot("classic-siege");
    constexpr int ofRegions = 4;
    ToggleListedCategory(ofRegions); // the victory shows whatever the list is filtered by
    for (int turn = 0; turn < 3 && GameSim->Regions->GetOwner(Rgn("Redferry"))->GetTag() != "CDV"; ++turn) {
        p.Select("Army of the River");
        p.Press("A");
        p.EndTurn();
    }
    p.WaitFor("SCOREWIN");
    p.Wait(3);
    EXPECT_THAT(p.Texts("SCOREWIN"), testing::Contains("Victory"));
    EXPECT_THAT(p.Texts("SCOREWIN"), testing::Not(testing::Contains("Victory points"))) << "they decide no tutorial";
    p.Screenshot("classic-score");
    p.Click("SCOREWIN.CancelAction");
    ToggleListedCategory(ofRegions);

    // The news lead to the report of the battle.
    const TAbiDef& attacker = *AbilityDefs.Get(Id("abiAttacker"));
    auto& marshal = const_cast<TModel&>(p.Force("Army of the River").GetCommander()->GetModel());
    const ScopedValue hisGift(marshal.Abilities, std::vector{TAbiModel{attacker.UID, &attacker}});
    const auto& news = Screen.Messages.ShownMessages;
    const auto isVictory = [](int index) {
        return GameSim->PlayerFaction->Events->Get(index)->SubType == MessageType::BattleWon;
    };
    p.WaitUntil("the news", [&] { return std::ranges::any_of(news, isVictory); });
    p.DoubleClick(PlaceOf(PanelSlot::MessageRow, int(std::ranges::find_if(news, isVictory) - news.begin())));
    p.WaitFor("BATTLEREPORT.CancelAction");
    p.Wait(3);
    p.Screenshot("classic-battle");
    EXPECT_THAT(p.Texts("BATTLEREPORT"), testing::Contains("Strategy 5, attack 4, defence 3"));
    const std::vector<TColor> nerve = FindGrounds(p, "BR-indic_MissedCheck");
    ASSERT_EQ(nerve.size(), 2u);
    EXPECT_EQ(nerve[0], nerve[1]) << "fewer failures than ours are no help either";
    p.Point({"the commander", Need(p.FindPicture("LineSupport"), "plate").UID});
    p.WaitUntil("his ratings", [&] { return p.FindText("Thornevale (strategy"); });
    p.Screenshot("classic-commander");
    p.Point({attacker.Name, Need(p.FindPicture(attacker.ImageID), "ability").UID});
    p.WaitUntil("what it does", [&] { return p.FindText(attacker.Text.substr(0, 30)); });
    p.Screenshot("classic-ability");
    p.Click("BATTLEREPORT.ToBattleLog");
    p.WaitFor("GUIBattleLog.btn_ToBattleReport");
    p.Wait(3);
    p.Screenshot("classic-log");
    p.Click("GUIBattleLog.btn_ToBattleReport");
    p.WaitFor("BATTLEREPORT.CancelAction");
    TBattleSummary battle;
    TGameEvent& victory = Need(GameSim->PlayerFaction->Events->TryGet(*std::ranges::find_if(news, isVictory)), "news");
    ASSERT_TRUE(battle.UnSerialize(victory.Detail));
    battle.Own.StartElements.Entries = {
        {Id("mdlSupplyWagons"), 1}, {Id("mdlOrmSupplyWagons"), 2}, {Id("mdlLineInfantry"), 4}};
    victory.Detail = battle.GetText();
    p.Wait(3);
    EXPECT_THAT(p.Texts("BATTLEREPORT"), testing::Contains("3 \xD7 Supply Wagons")) << "ours and those of an ally";
    EXPECT_THAT(p.Texts("BATTLEREPORT"), testing::Contains("Our forces: 7 elements, of which 4 fight"));
    p.Click("BATTLEREPORT.CancelAction");
    EXPECT_FALSE(GameStates.IsInState(stBattleReport));
}

TEST(ClassicPanels, APanelThatHasGrownWithTheScreenStaysInTheHand) {
    Commander p({1920, 1080}, "", "Narrows", ClassicPanels);
    p.Start();
    EXPECT_GE(ShowLongNotice(p).Y, 0);
    p.Press("F1");
    p.WaitFor("LEDGER");
    TFrontEndDef& panel = *FrontEnds.GetFED("LEDGER");
    panel.CanBeMoved = true;
    ASSERT_GT(panel.Zoom, NaturalSize);
    const TPoint before{panel.X, panel.Y}, hold{1000, 990}, way{100, -50}; // by its lower rim
    p.Drag(hold, TPoint{hold.X + way.X, hold.Y + way.Y});
    EXPECT_NEAR(panel.X, before.X + MulDiv(way.X, NaturalSize, panel.Zoom), 1);
    EXPECT_NEAR(panel.Y, before.Y + MulDiv(way.Y, NaturalSize, panel.Zoom), 1);
}

TEST(ClassicPanels, AForceIsOrderedByItsButtons) {
    Commander p({1024, 768}, "", "Narrows", ClassicPanels);
    p.Start();
    TGroup& army = p.Select("Royal Army");
    const auto click = [&](PanelSlot slot, int index) {
        const TSlaveThing* button = p.GetThings().FindSlaveByUID(GetSlotUID(slot, index));
        ASSERT_TRUE(button) << int(slot) << " " << index;
        DispatchEvent(button->UID);
        p.Wait(2);
    };
    p.Wait(3);
    EXPECT_FALSE(p.IsDrawn("DETAILWIN")) << "it would lie on the map";
    p.Click({"a unit", army.GetUnit(1)->UID});
    p.Wait(2);
    EXPECT_TRUE(p.IsDrawn("DETAILWIN"));
    p.Click(p.Group("Royal Army"));
    p.Wait(2);
    EXPECT_FALSE(p.IsDrawn("DETAILWIN"));
    p.Click({"a unit", army.GetUnit(1)->UID});
    p.Click("STACKWIN.NextGroupClick");
    p.Wait(2);
    EXPECT_NE(GetSelGroup(), &army);
    EXPECT_FALSE(p.IsDrawn("DETAILWIN")) << "it was opened for a unit of another force";
    const TGroup& corps = p.Select("First Army");
    p.Click({"a division", corps.GetUnit(1)->UID});
    p.Wait(2);
    EXPECT_FALSE(p.IsDrawn("GUIArmyOutliner")) << "the details of a large unit take its place";
    p.Click({"its general", corps.GetUnit(0)->UID});
    p.Wait(2);
    EXPECT_TRUE(p.IsDrawn("GUIArmyOutliner"));
    p.Select("Royal Army");
    p.Wait(3);
    click(PanelSlot::StackPosture, int(PostureButton::Passive));
    EXPECT_EQ(army.Posture, Posture::Passive);
    click(PanelSlot::StackPosture, int(PostureButton::Defensive));
    click(PanelSlot::SpecialOrder, SpecialOrder::ForcedMarch);
    EXPECT_TRUE(army.HasSpecOrder(SpecialOrder::ForcedMarch));

    // The lines of a long notice end before the menu begins.
    ShowNotice(
        "After 26 days on the march through mud and snow, in which it has lost a third of its power and all of its "
        "good humour, the army will at last stand before the town.");
    p.Wait(2);
    ASSERT_TRUE(p.FindText("days on the march"));
    for (const auto& thing : p.GetThings())
        for (const TSlaveThing& slave : thing->Slaves)
            if (const auto* text = std::get_if<TDrawText>(&slave.Drawing);
                text && ContainsStr(text->Text, "days on the march"))
                EXPECT_LT(thing->X + slave.X + TextWidthByFont(text->Text, text->FontID),
                          FrontEnds.GetFED("MAPMENU")->X);
    click(PanelSlot::SpecialOrderPage, 1);
    EXPECT_FALSE(p.GetThings().FindSlaveByUID(GetSlotUID(PanelSlot::SpecialOrder, SpecialOrder::ForcedMarch)));
    EXPECT_TRUE(p.GetThings().FindSlaveByUID(GetSlotUID(PanelSlot::SpecialOrder, SpecialOrder::CombineUnits)));

    // Each sign of its state answers for itself.
    p.Point(PlaceOf(PanelSlot::StackStatus, 3));
    p.WaitUntil("how it hides", [&] { return p.FindText("How well the force hides"); });

    // Orders that were not saved are not lost by one click.
    p.Click("MAPMENU.ToMainMenu");
    p.Click("MAINMENU.QuitGame");
    p.WaitFor("YESNODIALOG.CancelAction");
    p.Wait(3);
    p.Screenshot("classic-quit");
    EXPECT_THAT(p.Texts("YESNODIALOG"), testing::IsSupersetOf<testing::Matcher<std::string>>(
                                            {"Do you want to quit?", testing::HasSubstr("not saved")}));
    p.Click("YESNODIALOG.CancelAction");
    p.Click("MAINMENU.ContinueGame");
    p.Wait(3);

    // Its elements are shown one after the other, wherever its card is clicked.
    const TGroup& column = p.Select("Southern Column");
    for (const int element : {0, 1}) {
        p.Wait(3);
        p.Click(PlaceOf(element == 0 ? PanelSlot::UnitName : PanelSlot::UnitSign, 1), Player::Button::Right);
        EXPECT_TRUE(GameStates.IsInState(stModelDetail));
        EXPECT_EQ(Screen.Selection.DetailElement, column.GetUnit(1)->GetSubUnit(element));
    }
    p.Press("Escape");

    // The name of a headquarters is fixed, that of others is not.
    constexpr TPoint itsTab{375, 543};
    p.Wait(3);
    p.Hold("Alt");
    p.Click(itsTab);
    p.Hold("");
    p.WaitFor("STRINGEDIT");
    p.Press("End"); // or the first letter would take the place of the name
    p.Type("!");
    p.Wait(3);
    p.Press("Return");
    p.Wait(2);
    EXPECT_EQ(column.GetName(), "Southern Column!");

    // The list of units leads to the one that is clicked.
    p.Press("F1");
    p.Press("F1");
    p.Wait(2);
    TGroup& fleet = p.Force("Home Fleet");
    click(PanelSlot::UnitFilterButton, 20); // heavy ships
    DispatchEvent(fleet.GetUnit(0)->UID);
    EXPECT_FALSE(GameStates.IsInState(stLedger));
    EXPECT_EQ(GetSelGroup(), &fleet);
    GameStates.ToState(stEconomy);
    p.Press("F1");
    p.Wait(2);
    DispatchEvent(fleet.GetUnit(0)->UID);
    EXPECT_TRUE(GameStates.IsInState(stMilitary)) << "only there a force has its panel";
    EXPECT_EQ(GetSelGroup(), &fleet);

    // A selected leader is promoted before the commander, and the button names him.
    TGroup& first = p.Select("First Army");
    TUnit& brigade = *first.GetUnit(1);
    ASSERT_TRUE(brigade.HasLeader());
    for (TSubUnit* leader : {first.GetCommander(), brigade.GetLeader()})
        leader->SeniorityMod = -leader->GetModel().Seniority;
    first.ClearSpecOrderCache();
    SelectSingleUnit(brigade);
    ASSERT_TRUE(brigade.GetLeader()->IsPromotable());
    EXPECT_THAT(TellOrder(DecideOrder(first, SpecialOrder::PromoteLeader)),
                testing::HasSubstr(brigade.GetLeader()->GetName()));

    // A marshal under another's command learns what keeps him from an army of his own.
    first.GetCommander()->Promotions = 1;
    EXPECT_THAT(TellOrder(DecideOrder(first, SpecialOrder::CreateGHQ)), testing::HasSubstr("belongs to Royal Army"));
}

TEST(ClassicPanels, TheMapShowsItsOverlaysAndTheLastTurnByMouse) {
    Commander p({1024, 768}, "", "Narrows", ClassicPanels);
    p.Start();
    const int land = FrontEnds.GetFED("MAINBAR")->VariousCoords.Get(0).X + Media->GetImageWidth("TerraIncognita.png");
    EXPECT_GT(ShowLongNotice(p).X, land) << "which would cover it";
    for (int overlay = 1; overlay <= inoOVLNumber; ++overlay) {
        const std::string button = Concat("MAPFRAME.ToFilter", overlay);
        p.Click(button);
        EXPECT_EQ(Screen.Map.Overlay, overlay);
    }
    p.Click(Concat("MAPFRAME.ToFilter", inoOVLNumber));
    EXPECT_EQ(Screen.Map.Overlay, MapOverlay::None);
    p.EndTurn();
    p.Click("MAPFRAME.ToReplay");
    p.WaitUntil("the replay", [] { return GameStates.IsInState(stReplay); });
}

TEST(ClassicPanels, GiveTheMapTheirPlaceUntilTheirCardsAreNeeded) {
    Commander p({1366, 768}, "", "Narrows", ClassicPanels);
    p.Start();
    const auto heightOf = [&](std::string_view panel) {
        p.Wait(2);
        return RenderInfos.ScreenHeight - FrontEnds.GetFED(panel)->Y;
    };
    const int full = heightOf("MESSAGES");
    p.Click("MESSAGES.FoldPanels");
    EXPECT_LT(heightOf("MESSAGES"), full / 4);
    p.Select("Royal Army");
    EXPECT_LT(heightOf("STACKWIN"), full / 4);
    p.Press("U");
    EXPECT_EQ(heightOf("STACKWIN"), full);
    p.Press("U");
    p.Select("Royal Army");
    EXPECT_LT(heightOf("STACKWIN"), full / 4);
    EXPECT_FALSE(FrontEnds.GetFED("DETAILWIN")->Visible);
    p.Click("STACKWIN.UnfoldPanels");
    EXPECT_EQ(heightOf("STACKWIN"), full);
    EXPECT_TRUE(FrontEnds.GetFED("DETAILWIN")->Visible);
}

TEST(ClassicPanels, RecruitsAreFilteredAndDraggedOntoTheMap) {
    Commander p({1024, 768}, "", "Narrows", ClassicPanels);
    p.Start();
    TFaction& player = *GameSim->PlayerFaction;
    player.AddToForcePool(Id("uniIxrSkirmishers"), 2); // all others are of his own nation
    p.LookAt(p.Region("Millbend"));
    p.Click("MAPMENU.SwitchMilitary");
    EXPECT_EQ(GameStates.GetPlanning(), TGameStatesHandler::Planning::Recruits);
    p.Press("I");
    EXPECT_EQ(GameStates.GetPlanning(), TGameStatesHandler::Planning::Decisions);
    p.Press("U");
    EXPECT_EQ(GameStates.GetPlanning(), TGameStatesHandler::Planning::Recruits);
    p.Wait(2);
    const int next = Buttons.GetUIDFromAction(FrontEndUID("STACKWIN"), "NextGroupClick", TListButtons::By::UpAction);
    EXPECT_EQ(GetBtnState(next), TButtonState::Hidden) << "it leads to a force, and not to the last card";
    const std::vector<int>& rows = Screen.Rows.Recruits;
    const std::vector<int> all = rows;
    const auto click = [&](PanelSlot slot, int index) {
        p.Click(PlaceOf(slot, index));
        p.Wait(2);
    };
    std::size_t ofNations = 0;
    for (const int nation : {1, 2}) {
        click(PanelSlot::RecruitNation, nation);
        ofNations += rows.size();
        for (const int row : rows) EXPECT_EQ(UnitDefs.Get(row)->NationTag, UnitDefs.Get(rows.front())->NationTag);
        p.Screenshot(Concat("classic-recruits-of-", nation));
    }
    EXPECT_EQ(ofNations, all.size());

    // The last was a foreign one. It stays chosen when the others change their places.
    const std::string chosen = UnitDefs.Get(rows.front())->NationTag;
    const auto other = std::ranges::find_if(UnitDefs, [&](const TUnitDef* def) {
        return !def->NationTag.empty() && def->NationTag < chosen && def->NationTag != player.GetTag();
    });
    ASSERT_NE(other, UnitDefs.end());
    player.AddToForcePool((*other)->UID, 1);
    p.Wait(2);
    ASSERT_FALSE(rows.empty());
    EXPECT_EQ(UnitDefs.Get(rows.front())->NationTag, chosen);
    player.SetForcePool((*other)->UID, 0);
    click(PanelSlot::RecruitNation, 0);
    for (const int kind : {6, 5, 3, 2, 1}) {
        click(PanelSlot::RecruitFilter, kind);
        EXPECT_THAT(rows.size(), testing::AllOf(testing::Gt(0u), testing::Lt(all.size()))) << kind;
        p.Screenshot(Concat("classic-recruits-", kind));
    }

    // The last were the infantry.
    const int brigade = Id("uniLineBrigade"), left = player.GetUnitsCurrentForcePool().GetValue(brigade);
    const auto find = [&] { return int(std::ranges::find(rows, brigade) - rows.begin()); };
    ASSERT_LT(find(), CountOf(rows));
    p.RepeatUntil(
        "the row of the brigade", [&] { return p.IsDrawn(PlaceOf(PanelSlot::ListRow, find())); },
        [&] { p.Click("STACKWIN.ScrollRight"); });
    const int money = player.GetBalanceValue(AssetMerchandise[Asset::Money]);
    p.Point(PlaceOf(PanelSlot::ListRow, find()));
    p.Wait(40);
    p.Screenshot("classic-recruit-cost");
    p.Drag(PlaceOf(PanelSlot::ListRow, find()), p.Region("Millbend"));
    p.Wait(3);
    p.Screenshot("classic-recruited");
    EXPECT_EQ(player.GetUnitsCurrentForcePool().GetValue(brigade), left - 1) << Screen.Status.Text;
    EXPECT_EQ(Screen.Selection.Recruit->UID, brigade) << "the map has shown where another unit can be raised";
    EXPECT_LT(player.GetBalanceValue(AssetMerchandise[Asset::Money]), money);

    // What research has brought is in the list of its elements, as it will be on the map.
    click(PanelSlot::ListRow, find());
    EXPECT_THAT(p.Texts("DETAILWIN"), testing::Contains("Line Infantry"));
    player.AddObsoleteModelGen("Carbines");
    p.Wait(2);
    EXPECT_THAT(p.Texts("DETAILWIN"), testing::Contains("Rifle Infantry"));

    // New ships lie in their harbour, where their counter stands on the sea. The last of a kind leaves its card.
    click(PanelSlot::RecruitFilter, 6);
    const int ships = rows.back();
    player.AddToForcePool(ships, 1 - player.GetUnitsCurrentForcePool().GetValue(ships));
    p.LookAt(p.Region("Crownharbour"));
    p.Drag(PlaceOf(PanelSlot::ListRow, CountOf(rows) - 1), p.Region("Crownharbour"));
    p.Wait(3);
    p.Screenshot("classic-last-ships");
    EXPECT_EQ(player.GetUnitsCurrentForcePool().GetValue(ships), 0) << Screen.Status.Text;
    EXPECT_EQ(rows.back(), ships);
    ASSERT_TRUE(GetSelGroup());
    const int raised = GetSelGroup()->UID;
    p.Click({"the new ships", raised}, Player::Button::Right);
    p.Wait(2);
    EXPECT_EQ(player.GetGroupByUID(raised), nullptr);

    p.Click("MAPMENU.ToLedger");
    p.Press("U");
    EXPECT_EQ(GameStates.GetPlanning(), TGameStatesHandler::Planning::Recruits);
    p.Wait(2);
    EXPECT_TRUE(p.IsDrawn(PlaceOf(PanelSlot::ListRow, 0))) << "a window of the nation covers it";

    // The selected force has the same panel, and is back with its first units.
    p.Click("MAPMENU.SwitchMilitary");
    const TGroup& column = p.Select("Southern Column");
    p.Click("MAPMENU.SwitchMilitary");
    p.Wait(2);
    for (int i = 0; i < 8; ++i) p.Click("STACKWIN.ScrollRight");
    p.Click("MAPMENU.SwitchMilitary");
    p.Wait(2);
    EXPECT_TRUE(p.IsDrawn({"its first unit", column.GetUnit(0)->UID}));

    // Whoever is clicked on the map takes the place of the recruits.
    p.Click("MAPMENU.SwitchMilitary");
    p.LookAt(p.Group("Second Army"));
    p.Click(p.Group("Second Army"));
    p.Wait(2);
    EXPECT_EQ(GameStates.GetPlanning(), TGameStatesHandler::Planning::Nothing);
    EXPECT_TRUE(p.IsDrawn({"its first unit", p.Force("Second Army").GetUnit(0)->UID}));
}

/// On the panel of the selected force.
TPoint FindTab(const Player& p, const TGroup& group) {
    constexpr TPoint inside{40, 10};
    for (const auto& thing : p.GetThings())
        if (thing->UID == group.UID && thing->Picture.starts_with("GroupTab"))
            return {thing->X + inside.X, thing->Y + inside.Y};
    throw TFault(Concat("no tab for ", group.GetName()));
}

TEST(ClassicPanels, EnemiesHoldUpAForceUnlessItCannotMarchAnyway) {
    Commander p({1024, 768}, "", "Narrows", ClassicPanels);
    p.Start();
    TGroup& army = p.Select("First Army");
    const auto readPanel = [&] {
        army.ResetCaches();
        p.Wait(3);
        return p.Texts("STACKWIN");
    };
    EXPECT_THAT(readPanel(), testing::Contains("Mobile"));
    DeclareWar("CDV", "MRV");
    for (int patrol = 0; patrol < 40; ++patrol) Raise("MRV", army.StartSubSpace, {"CavalryBrigade"});
    EXPECT_THAT(readPanel(), testing::Contains("Held up"));
    p.Screenshot("classic-held-up");
    for (TUnit* unit : army.Units) unit->Fixed = FixedForGood;
    EXPECT_THAT(readPanel(), testing::Contains("Held"));
}

TEST(ClassicPanels, ThePanelOfAForceScrollsBackWhenItsLastUnitsLeave) {
    Commander p({1024, 768}, "", "Narrows", ClassicPanels);
    p.Start();
    const TGroup& column = p.Select("Southern Column");
    const int count = column.Count();
    p.Wait(3);
    const TUnit& last = *column.GetUnit(count - 1);
    p.RepeatUntil(
        "its last unit", [&] { return p.IsDrawn({"its last unit", last.UID}); },
        [&] { p.Click("STACKWIN.ScrollRight"); });
    p.Drag({"its last unit", last.UID}, FindTab(p, p.Force("Transport Fleet")));
    p.Wait(3);
    p.Screenshot("classic-left-behind");
    ASSERT_EQ(column.Count(), count - 1) << Screen.Status.Text;
    const auto drawn = std::ranges::count_if(
        column.Units, [&](const TUnit* unit) { return p.IsDrawn({unit->GetDisplayName(), unit->UID}); });
    EXPECT_EQ(drawn, FrontEnds.GetFED("STACKWIN")->BaseCapacity) << "no place stays empty";
    EXPECT_THAT(p.Texts("DETAILWIN"), testing::Contains("Perrin Foxleigh")) << "who is selected, and out of view";
}

TEST(ClassicPanels, TheTitleOfAForceLeavesOutWhatDoesNotFit) {
    Commander p({1024, 768}, "", "Narrows", ClassicPanels);
    p.Start();
    TGroup& army = p.Force("First Army");
    const auto listTexts = [&](bool showsStrengths) {
        std::vector<std::string> texts;
        for (int room = 600; room > 0; --room) {
            const std::string text = FitStackSummary(army, showsStrengths, Font::Text, room);
            EXPECT_LT(TextWidthByFont(text, Font::Text), room);
            if (texts.empty() || texts.back() != text) texts.push_back(text);
        }
        return texts;
    };
    EXPECT_THAT(listTexts(false), testing::ElementsAre(" (5 units, power 520 with its commander) \x96 Lockspan",
                                                       " (5 units, power 520) \x96 Lockspan",
                                                       " (5 units) \x96 Lockspan", " (5 units)", ""));
    EXPECT_THAT(listTexts(true), testing::ElementsAre(" 14,493 men, 3,082 horses, 12 guns \x96 Lockspan",
                                                      " 14,493 men, 3,082 horses, 12 guns", " 14,493 men, 3,082 horses",
                                                      " 14,493 men", ""));
}

/// Behind its sign, in the ledger.
TPoint FindName(const Player& p, int uid) {
    constexpr TPoint inside{4, 8};
    for (const auto& thing : p.GetThings())
        for (const TSlaveThing& slave : thing->Slaves)
            if (slave.UID == uid && slave.Picture.starts_with("StringSupport"))
                return {thing->X + slave.X + inside.X, thing->Y + slave.Y + inside.Y};
    throw TFault(Concat("no name of ", uid));
}

TEST(ClassicPanels, TheLedgerSortsAndFiltersAndLeadsToForces) {
    Commander p({1024, 768}, "", "Narrows", ClassicPanels);
    p.Start();
    p.Press("F1");
    const auto click = [&](PanelSlot slot, int index) {
        p.Wait(2);
        p.Click(PlaceOf(slot, index));
        p.Wait(2);
    };
    const auto& groups = GameSim->PlayerFaction->Listed.GroupsList;
    const auto& units = GameSim->PlayerFaction->Listed.UnitsList;
    const std::size_t all = groups.size();
    for (const GroupSort column : {GroupSort::Units, GroupSort::Hits, GroupSort::Supply, GroupSort::Cohesion,
                                   GroupSort::CommandPenalty, GroupSort::Region, GroupSort::Strength})
        click(PanelSlot::GroupColumn, int(column));
    EXPECT_EQ(groups.front(), &p.Force("First Army"));
    click(PanelSlot::GroupColumn, int(GroupSort::Strength));
    EXPECT_EQ(groups.front(), &p.Force("Border Guard")) << "a second click sorts by name";
    for (int filter = 0; filter < 11; ++filter) click(PanelSlot::GroupFilterButton, filter);
    EXPECT_THAT(groups, testing::UnorderedElementsAre(&p.Force("City Watch"), &p.Force("Strait Batteries")));
    click(PanelSlot::GroupFilterButton, 10);
    EXPECT_EQ(groups.size(), all) << "a second click takes the filter off";
    click(PanelSlot::GroupFilterButton, 4);
    EXPECT_THAT(p.Texts("LEDGER"), testing::Contains("Nothing to list for: Under strength (at most 30%)"));
    click(PanelSlot::GroupFilterButton, 4);

    // Objectives alone don't win: the towns have to bring enough as well.
    TFaction& player = *GameSim->PlayerFaction;
    while (player.GetObjectivesCount() > 0) player.SetObjective(player.GetObjective(0), 0);
    ASSERT_LT(player.GetHeldRegionVP(), player.Victory.ObjectivesToWin);
    p.Press("F8");
    p.Wait(2);
    EXPECT_THAT(p.Texts("LEDGER"), testing::Contains("That is not enough yet."));
    p.Press("F1");

    click(PanelSlot::ListSwitch, 1);
    for (const int column : {2, 3, 4, 5, 7, 8, 0, 10, 11, 12, 14, 9}) click(PanelSlot::UnitColumn, column);
    EXPECT_EQ(units.front()->GetDisplayName(), "Edric Thornevale");
    for (int filter = 0; filter < 23; ++filter) click(PanelSlot::UnitFilterButton, filter);
    ASSERT_EQ(units.size(), 1u) << "one ship raids";
    TUnit* raider = units.front();
    p.Click(FindName(p, raider->UID));
    p.Wait(2);
    EXPECT_FALSE(GameStates.IsInState(stLedger));
    EXPECT_EQ(GetSelGroup(), raider->GetParentGroup());

    // Its end is in view when most units have joined others.
    p.Press("F1");
    click(PanelSlot::ListSwitch, 1);
    click(PanelSlot::UnitFilterButton, 22);
    TFrontEndDef& ledger = *FrontEnds.GetFED("LEDGER");
    ASSERT_GT(ledger.ItemCount, ledger.Capacity + 3);
    ScrollFrontEnd(ledger.UID, ledger.ItemCount);
    player.Listed.UnitsList.resize(3);
    p.Wait(2);
    EXPECT_THAT(p.Texts("LEDGER"), testing::Contains(units.front()->GetDisplayName()));
}

/// Each capital in view has one.
TPoint FindStar(const Player& p, std::string_view region) {
    constexpr int half = 11;
    for (const auto& thing : p.GetThings())
        if (thing->UID == GetSlotUID(PanelSlot::CapitalMark, Player::Region(region).RegionUID))
            return {(thing->X + RenderInfos.OffsetX) * RenderInfos.Zoom / 100 + half,
                    (thing->Y + RenderInfos.OffsetY) * RenderInfos.Zoom / 100 + half};
    throw TFault(Concat("no star in ", region));
}

TEST(ClassicPanels, TheStarOfACapitalLeadsToItsNation) {
    Commander p({1024, 768}, "", "Narrows", ClassicPanels);
    p.Start();
    p.Press("5"); // the map of provinces has a small map of its own
    p.Wait(2);
    EXPECT_TRUE(p.IsDrawn("MINIMAP.PolMiniMapClick"));
    p.Press("5");

    // This one lies over water that is nearer to the land of another.
    GameSim->SeeAll = true;
    p.LookAt(Player::Region("Cutwater"));
    p.Click(FindStar(p, "Cutwater"));
    p.WaitFor("GUIDiplomacy");
    EXPECT_THAT(p.Texts("GUIDiplomacy"), testing::Contains("Emperor"));
    p.Press("Escape");
    GameSim->SeeAll = false;

    p.LookAt(Player::Region("Riverseat"));
    const TPoint star = FindStar(p, "Riverseat");
    p.Point(star);
    p.Wait(30);
    p.Screenshot("classic-star");
    p.Click(star);
    p.WaitFor("GUIDiplomacy");
    EXPECT_THAT(p.Texts("GUIDiplomacy"), testing::Contains("Duke"));

    p.Click("GUIDiplomacy.btTreatyAvailable");
    p.Click("GUIDiplomacy.btnTreaty2"); // a state visit
    p.Click("GUIDiplomacy.btValidateSend");
    p.Press("Escape");
    p.EndTurn();
    EXPECT_TRUE(
        Nation("ORM").Diplomacy.Incoming->FetchDiploObjectUniDir(Nation("CDV"), Nation("ORM"), Id("dplStateVisit")))
        << "they have not heard of it";
}

/// Clicks what stands in the row with that text; false when there is none.
bool ClickRow(Player& p, const std::string& labels, std::string_view text, const std::string& buttons) {
    for (int row = 0;; ++row) {
        const auto* label = Widgets.Get<TZekLabel>(Concat(labels, row), Missing::Ignore);
        if (!label && row > 0) return false;
        if (!label || !ContainsStr(label->GetCaption(), text)) continue;
        p.Click(Concat(buttons, row));
        p.Wait(2);
        return true;
    }
}

/// By way of the ledger. It needs a cause, which the news bring.
bool DeclareWar(Player& p, std::string_view nation) {
    p.Click("MAPMENU.ToLedger");
    p.Wait(2);
    p.Click(PlaceOf(PanelSlot::LedgerTab, ledGUIDiplomacy));
    p.WaitFor("GUIDiplomacy");
    EXPECT_TRUE(ClickRow(p, "GUIDiplomacy.lbListName", nation, "GUIDiplomacy.btnListImg"));
    p.Click("GUIDiplomacy.btTreatyAvailable");
    p.Wait(2);
    const bool declared = ClickRow(p, "GUIDiplomacy.lbTreaty", "Declaration of War", "GUIDiplomacy.btnTreaty");
    p.Screenshot("classic-war");
    if (declared) p.Click("GUIDiplomacy.btValidateSend");
    p.Press("Escape");
    return declared;
}

TEST(ClassicPanels, AWarIsDeclaredFoughtSavedAndGoneOnWith) {
    Commander p({1024, 768}, "", "Narrows", ClassicPanels);
    p.Start();
    int shot = 0;
    const auto closeNews = [&] {
        p.Wait(5);
        p.Screenshot(Concat("classic-war-turn", ++shot));
        for (const char* button : {"EVENTWINDOW.CancelAction", "MULTICHOICEEVENT.CancelAction"})
            if (p.IsDrawn(button)) p.Click(button);
    };
    for (int turn = 0; turn < 5 && !DeclareWar(p, "Mervanth"); ++turn) {
        p.EndTurn();
        closeNews();
    }
    for (int turn = 0; turn < 5 && !FindBattle(); ++turn) {
        if (GameSim->PlayerFaction->IsEnemyOf(&Nation("MRV"))) {
            p.Send("First Army", "Redferry");
            p.Press("A");
        }
        p.EndTurn();
        closeNews();
    }
    EXPECT_TRUE(FindBattle());

    const int turn = GameSim->CurrentTurn, money = GameSim->PlayerFaction->GetResource(Asset::Money);
    p.Click("MAPMENU.SaveGame");
    p.Click("MAPMENU.ToMainMenu");
    p.Click("MAINMENU.LoadGame");
    p.Wait(5);
    p.Click(PlaceOf(PanelSlot::ListRow, 1)); // below the lesson
    p.WaitFor("FACTIONPICK");
    p.Wait(3);
    p.Screenshot("classic-side");
    p.Click({"Caldrevin", Nation("CDV").UID});
    p.WaitUntil("the map", [] { return GameStates.IsInState(stMilitary); });
    EXPECT_EQ(GameSim->CurrentTurn, turn);
    EXPECT_EQ(GameSim->PlayerFaction->GetResource(Asset::Money), money);
    p.Wait(5);
    p.Screenshot("classic-loaded");
}

TEST(ClassicPanels, EachOptionActsAndIsKept) {
    Player p({1024, 768}, "", ClassicPanels);
    MusicDelay = 7; // as a file changed by hand can have it
    p.Click("MAINMENU.GeneralOptions");
    p.Wait(2);
    EXPECT_EQ(MusicDelay, 1);
    std::map<const TMenuOption*, int> chosen;
    for (const OptionPage page : {OptionPage::General, OptionPage::Rules, OptionPage::Computer, OptionPage::System}) {
        p.Click(Concat("OPTIONS.ChangeOptionTab", int(page)));
        const auto options = GetShownOptions(page);
        for (int row = 0; row < CountOf(options); ++row) {
            const TMenuOption& option = *options[row];
            const int step = option.GetStep();
            p.Wait(2);
            p.Click(PlaceOf(PanelSlot::OptionRow, row));
            EXPECT_EQ(option.GetStep(), (step + 1) % option.Steps) << option.Key;
            if (const int last = option.Steps - 1; last > 1) {
                p.Click(PlaceOf(PanelSlot::OptionStep, row * MostOptionSteps + last));
                EXPECT_EQ(option.GetStep(), last) << option.Key;
            }
            EXPECT_THAT(p.Texts("OPTIONS"), testing::Contains(GetLocalString(option.Label)));
            chosen[&option] = option.Value.Get();
        }
        p.Screenshot(Concat("classic-options", int(page)));
    }
    // As the next start of the program does.
    ResetSettings();
    LoadSettings(SettingsFolder);
    for (const auto& [option, value] : chosen) EXPECT_EQ(option->Value.Get(), value) << option->Key;

    p.Click("OPTIONS.RestoreOptions"); // of the open page alone
    for (const auto& [option, value] : chosen) {
        const bool isOnPage = Contains(GetShownOptions(OptionPage::System), option);
        EXPECT_EQ(option->Value.Get(), isOnPage ? option->Default : value) << option->Key;
    }

    // Saved games are packed now, and can have a password.
    p.Click("OPTIONS.ChangeOptionTab0");
    const std::string word = "Gr\xF6\xDF"
                             "e 1, and longer than its field";
    p.Type(word);
    p.Wait(3);
    p.Screenshot("classic-password");
    EXPECT_EQ(Password, word);
    const std::string file = JoinPath(SettingsFolder, "General.opt");
    EXPECT_TRUE(platform::IsPasswordKey(TFileParser::GetValue(file, "Password")));
    using std::filesystem::perms;
    const perms ofFile = std::filesystem::status(platform::RealPath(file)).permissions();
    EXPECT_EQ(ofFile & ~perms::owner_all, perms::none) << "the key is as good as the password";
}

TEST(ClassicPanels, WhoChangesHisPasswordAgainInTheSameMonthKeepsHisOrders) {
    Commander p({1024, 768}, "UseZip = 1", "Narrows", ClassicPanels);
    const auto change = [&](const std::string& password) {
        GameStates.ToMainMenu();
        p.Wait(2);
        p.Click("MAINMENU.GeneralOptions");
        p.Wait(2);
        password.empty() ? p.Press("Backspace") : p.Type(password);
        p.Wait(3);
        EXPECT_TRUE(p.FindText("What you type changes your password")) << "the key may have slipped";
        p.Press("Escape");
        if (password.empty()) { // as when the program is started again
            GameSim->Flush();
            LoadSettings(SettingsFolder);
        }
        p.Wait(2);
        p.Click("MAINMENU.ContinueGame");
        p.WaitUntil("the map", [] { return GameStates.IsInState(stMilitary); });
        p.Press("Ctrl+Shift+S");
        p.Wait(5);
    };
    p.Start();
    change("first");
    p.EndTurn();
    for (const char* password : {"red", "", "blue"}) change(password);
    p.Force("Royal Army").SetPosture(Posture::Passive);
    p.EndTurn();
    EXPECT_EQ(p.Force("Royal Army").Posture, Posture::Passive) << "the computer has given no orders";
}

TEST(ClassicPanels, SavedGamesAreRenamedInTheirList) {
    Player p({1024, 768}, "", ClassicPanels);
    p.Click("MAINMENU.LoadGame");
    p.Wait(5);
    for (int draw = 0; draw < 30; ++draw)
        EXPECT_EQ(Media->GetImageWidth(GetEventPicture(0)), 260) << "those for large screens are no others";
    EXPECT_THAT(p.Texts("FILEPICK"), testing::IsSupersetOf({"April 1001", "Victory points: 100"}));
    const auto first = PlaceOf(PanelSlot::ListRow, 0);
    const auto typeName = [&](const std::string& name) {
        p.Wait(3);
        p.Type(name);
        p.Wait(3);
        p.Click(PlaceOf(PanelSlot::StringEditValidate, 0));
        p.WaitUntil("the new name", [&] {
            return p.GetThings().FindByUID(first.ThingUID, TListThings::Seek::All) != nullptr &&
                   ContainsStr(Screen.Files.Rows.at(0).Path, name);
        });
    };
    p.Click(PlaceOf(PanelSlot::SavedGame, int(SavedGameButton::Rename)));
    typeName("Gulf");
    p.Point(first);
    p.Press("Insert");
    typeName("Islet"); // still the first
    p.Screenshot("classic-renamed");
    p.Click(PlaceOf(PanelSlot::ListRow, 1));
    p.WaitFor("FACTIONPICK");
    p.Wait(3);
    int sides = 0;
    for (const TFaction* nation : *GameSim->Factions) sides += p.IsDrawn({nation->GetName(), nation->UID});
    EXPECT_EQ(sides, 2) << "Caldrevin and the League can be played";
}

/// The pictures of the regions are loaded before the map of a scenario with bounds of its own opens.
TEST(ClassicPanels, TheMapOpensOnceItsPicturesAreLoaded) {
    for (const bool classic : {true, false}) {
        const auto panels = classic ? ClassicPanels : std::function<void(TGameFiles&)>();
        Player p({1024, 768}, "TexAtStart = 1\r\nLimitMapScen = 1\r\n", panels);
        p.Click(classic ? "MAINMENU.ContinueGame" : "GUIMainMenu.btnContinue");
        EXPECT_TRUE(GameStates.IsInState(stProgress));
        if (classic) p.Screenshot("classic-progress");
        p.WaitUntil("the map", [] { return GameStates.IsInState(stMilitary); });
        EXPECT_FALSE(GameStates.IsInState(stProgress));
        p.Wait(3);
        if (classic) p.Point(PlaceOf(PanelSlot::NationalAsset, 0)); // for what has changed the stock
        for (const char* picture : {"MapMenu_Minute.png", "MapMenu_Hour.png", "VPGauge.png", "Numbers_Big.png"})
            EXPECT_EQ(Media->GetMediaInfo(picture)->AnimFrame(3, 0), 3) << picture << ": a frame for each figure";
    }
}

TEST(ClassicPanels, ASavedGameIsDeletedAfterALookAtAScenario) {
    Commander p({1024, 768}, "", "Narrows", ClassicPanels);
    p.Click("MAINMENU.NewGame");
    p.Wait(5);
    p.Point(PlaceOf(PanelSlot::ListRow, 1));
    p.Wait(3);
    EXPECT_THAT(p.Texts("FILEPICK"), testing::Contains("Kingdom of Caldrevin")) << "who plays the tutorial";
    p.Click(PlaceOf(PanelSlot::ListRow, 1));
    p.WaitFor("STRINGEDIT");
    p.Press("Escape");
    p.WaitFor("FILEPICK");
    p.Press("Escape");
    p.Wait(3);
    const auto askToDelete = [&] {
        PickFile(PickFor::LoadGame);
        p.Wait(3);
        p.Point(PlaceOf(PanelSlot::ListRow, 0));
        p.Wait(3);
        p.Press("Delete");
        p.WaitFor("STRINGEDIT");
    };
    askToDelete();
    for (int window = 0; window < 2; ++window) {
        p.Press("Escape");
        p.Wait(3);
    }
    EXPECT_FALSE(GameStates.IsInState(stFilePick)) << "after the question the list has the input again";
    askToDelete();
    const std::string game = Concat(ExtractFileDir(Screen.Files.Rows.at(0).Path));
    p.Press("Return");
    p.Wait(3);
    EXPECT_FALSE(FolderExists(game));
}

TEST(ClassicPanels, TheLastOfManySavedGamesCanBeLoadedAndDeleted) {
    constexpr int games = 200;
    Commander p({1024, 768}, "", "Narrows", ClassicPanels);
    PickFile(PickFor::LoadGame);
    p.Wait(3);
    const std::string own = Screen.Files.Rows.at(0).Path;
    for (int game = 0; game < games; ++game) {
        const std::string folder = JoinPath(SavesFolder, Concat("Old", game));
        ASSERT_TRUE(CreateFolders(folder) && CopyFileTo(own, JoinPath(folder, ExtractFileName(own)), Overwrite::No));
    }
    p.WaitUntil("all games", [] { return CountOf(Screen.Files.Rows) > games; });
    const int last = CountOf(Screen.Files.Rows) - 1;
    FrontEnds.GetFED("FILEPICK", false)->ScrollPos = last - 3;
    p.Wait(3);
    p.Screenshot("classic-many-games");
    const std::string game(ExtractFileDir(Screen.Files.Rows.back().Path));
    p.Click({"its sign of deletion", GetSavedGameButton(last, SavedGameButton::Delete)});
    p.WaitFor("STRINGEDIT");
    p.Press("Return");
    p.Wait(3);
    EXPECT_FALSE(FolderExists(game));
    p.WaitUntil("the list without it", [&] { return CountOf(Screen.Files.Rows) == last; });
    p.Click(PlaceOf(PanelSlot::ListRow, last - 1));
    p.WaitUntil("the chosen game", [] { return !GameStates.IsInState(stFilePick); });
}

} // namespace
