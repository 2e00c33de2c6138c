// Commanding forces in their panel, in the real program, and what the host makes of the orders.
#include "commands/USelection.h"
#include "commands/forces/USpecialOrderFacts.h"
#include "commands/forces/USpecialOrders.h"
#include "commands/states/UGameStates.h"
#include "factions/messages/UGameEvent.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UScreenTexts.h"
#include "gui/UZekInputs.h"
#include "gui/UZekMainForm.h"
#include "host/UHost.h"
#include "settings/UInterfaceSettings.h"
#include "support/screen/Commander.h"
#include "support/screen/Seen.h"
#include "support/world/World.h"

using testing::HasSubstr;

namespace {

TEST(Forces, ThePanelShowsAForceAndItsNeighbours) {
    Commander p({1024, 768});
    p.Start();
    p.Select("Royal Army");
    EXPECT_THAT(TextOf("GUIStackPanel.lbArmyTitle"), HasSubstr("(6 units, power"));
    EXPECT_THAT(TextOf("GUIStackPanel.lbUnit1"), testing::StartsWith("King's Own"));
    EXPECT_THAT(Get<TZekGraphicButton>("GUIStackPanel.btnUnit1").Hint, HasSubstr("@3 elements (Guard Brigade)"));
    EXPECT_EQ(Get<TZekGraphicButton>("GUIStackPanel.btnGaugeA1").GetDefaultImage(), "Unit_Gauge_5.png");
    EXPECT_EQ(Get<TZekImage>("GUIStackPanel.imgAbies01_0").GetImage(), "Ability_Elite.png");
    p.Screenshot("forces-1024");

    const std::pair<const char*, const char*> keys[] = {{"U", "U"}, {"I", "I"}, {"U", "Escape"}};
    for (const auto& [key, back] : keys) {
        p.Press(key);
        p.Wait(2);
        EXPECT_FALSE(GameStates.IsInState(stGUIStackPanel));
        p.Press(back);
        p.Wait(2);
        for (const int state : {stGUIStackPanel, stGUIInspector, stArmyOutliner})
            EXPECT_TRUE(GameStates.IsInState(state)) << "what " << key << " had covered comes back";
    }

    EXPECT_EQ(TextOf("GUIStackPanel.lbUnit4"), "") << "there is room for four";
    p.Click("GUIStackPanel.btnArrowRight");
    p.Click("GUIStackPanel.btnArrowRight");
    EXPECT_EQ(TextOf("GUIStackPanel.lbUnit3"), "4th Supply Train");
    EXPECT_THROW(p.Click("GUIStackPanel.btnArrowRight"), std::exception) << "it was the last";

    // The list can bring the commander, who has no strength, under the mouse that asked for strengths.
    const std::string wagons = TextOf("GUIStackPanel.lbUnit3");
    p.Point("GUIStackPanel.btnPower0");
    p.Wait(2);
    EXPECT_NE(TextOf("GUIStackPanel.lbUnit3"), wagons);
    p.Wheel(2);
    p.Wait(2);
    p.Point(TPoint{500, 300});
    p.Wait(2);
    p.Click("GUIStackPanel.btnArrowRight");
    p.Click("GUIStackPanel.btnArrowRight");
    EXPECT_EQ(TextOf("GUIStackPanel.lbUnit3"), wagons);
    p.Select("First Army");
    EXPECT_EQ(TextOf("GUIStackPanel.lbUnit0"), "Harrowgate") << "every force begins with its commander";

    p.Select("Royal Army");
    p.Click("GUIStackPanel.btnTab1");
    EXPECT_EQ(GetSelGroup()->GetName(), "Royal Air Park");
    for (const char* modifier : {"Alt", "Ctrl"}) {
        p.Select("Royal Engineers");
        p.Hold(modifier);
        p.Click("GUIStackPanel.btnTab0");
        p.Hold("");
        EXPECT_EQ(GameStates.InputText, "City Watch") << modifier;
        p.Press("Escape");
        EXPECT_EQ(GetSelGroup()->GetName(), "City Watch") << modifier;
    }
    // The key goes to those that cannot move.
    for (int presses = 0; GetSelGroup()->GetName() != "City Watch" && presses < 9; ++presses) p.Press("W");
    EXPECT_EQ(Get<TZekImage>("GUIStackPanel.imgLock0").GetImage(), "Fixed_Band.png");
    EXPECT_THAT(Get<TZekImage>("GUIStackPanel.imgLock0").Hint, HasSubstr("stay in place"));
    p.Click("GUIStackPanel.btnDbleArrowRight");
    const std::string next = GetSelGroup()->GetName();
    EXPECT_NE(next, "City Watch");
    p.Click("GUIStackPanel.btnSentry");
    p.Click("GUIStackPanel.btnDbleArrowRight");
    p.Click("GUIStackPanel.btnDbleArrowLeft");
    EXPECT_NE(GetSelGroup()->GetName(), next) << "a sentry is passed over";
}

TEST(Forces, EngagementsAreNamedWhereTheUnitsLeaveRoom) {
    Commander p({1280, 720});
    p.Start();
    for (const auto& [army, isNamed] : {std::pair("First Army", true), {"Royal Army", false}, {"First Army", true}}) {
        SCOPED_TRACE(army);
        p.Select(army);
        EXPECT_EQ(TextOf("GUIStackPanel.lbROE1") != "", isNamed);
        p.Click("GUIStackPanel.btnSubROE1");
        EXPECT_EQ(GetSelGroup()->GetROE(), 1) << "the button has moved with its word";
        p.Click("GUIStackPanel.btnStackActionCbt");
        p.Wait(2);
        EXPECT_TRUE(p.IsDrawn("GUIStackPanel.lbArmyTitle")) << "beside its orders";
    }
}

TEST(Forces, ThoseOfAlliesAreOnlyLookedAt) {
    Commander p({1366, 768});
    p.Start();
    TFaction& player = *GameSim->PlayerFaction;
    player.Diplomacy.IntelFrom.push_back(GameSim->Factions->GetFactionByTag("STU")->UID);
    p.LookAt(p.Region("Greathaven"));
    p.Wait(3);
    p.Click(p.Group("League Army"));
    p.Wait(3);
    EXPECT_EQ(GetSelGroup()->GetName(), "League Army");
    for (const char* command : {"btnSentry", "btnStackSplit", "btnSubPosture1", "btnSubROE1", "btnStackActionCbt"})
        EXPECT_FALSE(p.IsDrawn(Concat("GUIStackPanel.", command))) << command;
    p.Click("GUIStackPanel.btnDbleArrowRight");
    p.Wait(3);
    EXPECT_EQ(GetSelGroup()->GetFaction(), &player);
    EXPECT_TRUE(p.IsDrawn("GUIStackPanel.btnSubPosture1"));
}

TEST(Forces, TheHintOfDisbandingNamesWhatTheHostCharges) {
    Commander p({1920, 1080}, "inoFlatUI = 1");
    p.Start();
    p.Select("Southern Column");
    const auto hint = [] { return TellOrder(DecideOrder(*GetSelGroup(), SpecialOrder::Destruct)); };
    EXPECT_THAT(hint(), HasSubstr("no victory points")) << "at home";
    EXPECT_THAT(hint(), Not(HasSubstr("We get back"))) << "in the field all is lost";
    GetSelGroup()->SetInStructure(true);
    EXPECT_THAT(hint(), HasSubstr("We get back"));
    GameSim->PlayerFaction->Regions->At(GetSelGroup()->StartSubSpace).SetControl(50);
    EXPECT_THAT(hint(), HasSubstr("We lose"));
}

TEST(Forces, OnlyAnArmyMarchesInStep) {
    Commander p({1920, 1080}, "inoFlatUI = 1");
    p.Start();
    for (const auto& [force, possible] : {std::pair("First Army", true), {"Southern Column", false}}) {
        p.Select(force);
        EXPECT_EQ(DecideOrder(*GetSelGroup(), SpecialOrder::SynchMove).IsOffered(), possible) << force;
    }
    TGroup& column = *GetSelGroup();
    column.SetSpecOrder(SpecialOrder::SynchMove, true); // since it belonged to one
    p.GiveOrder(SpecialOrder::SynchMove);
    EXPECT_FALSE(column.HasSpecOrder(SpecialOrder::SynchMove));

    EXPECT_EQ(GetAttackRefusal(column), "");
    column.GetUnit(0)->SetElementsMarked(true);
    p.Click("GUIStackPanel.btnSubPosture1");
    EXPECT_NE(column.Posture, Posture::Offensive);
    EXPECT_EQ(GetAttackRefusal(column), GetLocalString("strGUI_TrainingDefends"));
    p.Point("GUIStackPanel.btnSubPosture1");
    p.Wait(50);
    p.Screenshot("forces-in-training");
}

TEST(Forces, OrdersAreGivenTakenBackAndCarriedOut) {
    Commander p({1920, 1080}, "inoFlatUI = 1");
    p.Start();
    p.Select("Royal Army");
    const int army = GetSelGroup()->UID;
    const auto group = [&] { return GameSim->PlayerFaction->GetGroupByUID(army); };

    p.Click("GUIStackPanel.btnStackActionCbt");
    p.Click(Commander::FindOrderButton(SpecialOrder::ForcedMarch));
    EXPECT_TRUE(group()->HasSpecOrder(SpecialOrder::ForcedMarch));
    p.Screenshot("forces-1920-orders");
    p.Click(Commander::FindOrderButton(SpecialOrder::ForcedMarch));
    EXPECT_FALSE(group()->HasSpecOrder(SpecialOrder::ForcedMarch));
    const auto& ambush = Get<TZekGraphicButton>(Commander::FindOrderButton(SpecialOrder::Ambush));
    EXPECT_TRUE(ambush.IsShownDisabled());
    EXPECT_THAT(ambush.Hint, HasSubstr(strSpecAmbushNo));

    p.Click("GUIStackPanel.btnStackActionOrg");
    p.Click("GUIStackPanel.btnStackActionBld");
    p.Click(Commander::FindOrderButton(SpecialOrder::DestroyRail));
    EXPECT_TRUE(group()->HasSpecOrder(SpecialOrder::DestroyRail));
    p.Click(Commander::FindOrderButton(SpecialOrder::DestroyRail));
    EXPECT_FALSE(group()->HasSpecOrder(SpecialOrder::DestroyRail));
    p.Click(Commander::FindOrderButton(SpecialOrder::DestroyRail));
    p.Click("GUIStackPanel.btnStackActionBld");
    EXPECT_EQ(Get<TZekGraphicButton>("GUIStackPanel.btnOrder11").GetDefaultImage(), NoPicture) << "the page is closed";

    p.Press("P");
    EXPECT_EQ(group()->GetROE(), Engagement::Evasive);
    p.Click("GUIStackPanel.btnSubPosture1");
    EXPECT_EQ(group()->GetROE(), Engagement::Normal);
    EXPECT_THAT(p.Texts("GUIInspector"), testing::Contains("Posture: " + LowerCase(PostureLabel(1))));
    p.Click("GUIStackPanel.btnSubROE0");
    EXPECT_EQ(group()->Posture, Posture::Offensive);
    const int region = group()->StartSubSpace;
    ASSERT_TRUE(GameSim->Regions->GetItem(region).HasRailway());
    p.EndTurn();
    EXPECT_EQ(group()->Posture, Posture::Offensive);
    EXPECT_EQ(group()->GetROE(), Engagement::AllOut);
    EXPECT_FALSE(GameSim->Regions->GetItem(region).HasRailway()) << "the army has torn it up";
}

TEST(Forces, OfGeneralsWhoAreNotReadyKeepTheirOrders) {
    Commander p({1366, 768});
    p.Start();
    p.Select("Second Army");
    TGroup& army = *GetSelGroup();
    army.GetCommanderUnit()->Activated = 0;
    ASSERT_FALSE(army.IsActivated());
    p.Press("Shift+T");
    ASSERT_TRUE(army.HasSpecOrder(SpecialOrder::EnterStructure));
    for (const char* key : {"A", "O"}) {
        p.Press("P");
        p.Press(key);
        EXPECT_THAT(Screen.Status.Text, HasSubstr("The commander hesitates")) << key;
        EXPECT_EQ(army.Posture, Posture::Passive) << key;
    }
    p.Press("D");
    EXPECT_EQ(army.Posture, Posture::Defensive);
    EXPECT_TRUE(army.HasSpecOrder(SpecialOrder::EnterStructure));
}

struct TFight {
    std::string Place;
    int HitsLeft;
};

/// How the army takes Redferry when it is told so by these buttons.
TFight TakeRedferry(bool isFlat, int posture, int engagement) {
    Commander p({1366, 768}, isFlat ? "inoFlatUI = 1" : "inoFlatUI = 0", "Lesson1");
    p.Start();
    for (const char* target : {"Lockspan", "Redferry"}) {
        if (p.IsDrawn("GUITutorWin.btnClose")) p.Click("GUITutorWin.btnClose");
        p.Send("Army of the River", target);
        if (!isFlat) p.Click("GUIStackPanel.btnStackPosture");
        p.Click(Concat("GUIStackPanel.btnSubPosture", posture));
        if (!isFlat) p.Click("GUIStackPanel.btnStackROE");
        p.Click(Concat("GUIStackPanel.btnSubROE", engagement));
        p.EndTurn();
    }
    TFight fight{};
    fight.Place = Need(FindNews(MessageType::BattleWon), "a victory").GetDisplayText();
    for (const TUnit* unit : p.Force("Army of the River").Units)
        for (const TSubUnit* element : unit->Elements) fight.HitsLeft += element->Hits;
    return fight;
}

TEST(Forces, AnArmyFightsAsItIsTold) {
    constexpr int assault = 0, offensive = 1, allOut = 0, withdraw = 3;
    const TFight fierce = TakeRedferry(true, offensive, allOut), careful = TakeRedferry(false, offensive, withdraw);
    EXPECT_LT(fierce.HitsLeft, careful.HitsLeft);
    EXPECT_THAT(fierce.Place, HasSubstr("at Redferry"));
    EXPECT_THAT(TakeRedferry(false, assault, allOut).Place, HasSubstr("at Fort Tarsk"));
}

TEST(Forces, TheBrigadesOfAForceAreAllCalledInTheSameWay) {
    Commander p({1366, 768}, "", "Lesson1");
    p.Start();
    const auto hasLongNames = testing::Contains(testing::EndsWith(" Line Brigade"));
    p.Select("Army of the River");
    EXPECT_THAT(p.Texts("GUIStackPanel"), hasLongNames);
    auto isBrigade = [](const TUnit& unit) { return unit.GetUnitDef().Name == "Line Brigade"; };
    FirstWhere(p.Force("Army of the River").Units, isBrigade)->SetName("10th Line Brigade");
    p.Select("Bridge Guard");
    p.Select("Army of the River");
    EXPECT_THAT(p.Texts("GUIStackPanel"), testing::Contains("10th Line")) << "there is no room for more";
    EXPECT_THAT(p.Texts("GUIStackPanel"), testing::Not(hasLongNames));
}

TEST(Forces, PickedUnitsLeaveAndAreSeenInDetail) {
    Commander p({1366, 768}, "inoFlatUI = 0");
    p.Start();
    p.Select("Home Fleet");
    EXPECT_THAT(TextOf("GUIStackPanel.lbUnit2"), testing::EndsWith(" Frigates")) << "its whole name has no room";
    EXPECT_THAT(p.Texts("GUIInspector"), testing::Not(testing::Contains(HasSubstr("rench")))) << "nobody digs at sea";

    // Below the values of the guards stands what their abilities do.
    p.Select("Royal Army");
    p.Click("GUIStackPanel.btnNATO1", Player::Button::Right);
    p.Wait(2);
    auto& abilities = Get<TZekLabel>("GUIModelDetail.lbAbilities");
    EXPECT_THAT(abilities.GetCaption(), HasSubstr("Steady"));
    EXPECT_LT(abilities.Top + abilities.GetTextHeight(), abilities.Form->Height);
    p.Press("Escape");

    p.Select("First Army");
    p.Click("GUIStackPanel.btnStackROE");
    p.Click("GUIStackPanel.btnSubROE2");
    EXPECT_EQ(GetSelGroup()->GetROE(), Engagement::Cautious);
    EXPECT_FALSE(p.IsDrawn("GUIStackPanel.btnSubROE2")) << "the menu is folded again";
    EXPECT_THAT(p.Texts("GUIInspector"), testing::Contains("Supply 100%")) << "first it shows the force";
    EXPECT_THAT(p.Texts("GUIInspector"), testing::Contains(HasSubstr("Dug in")));

    // The parts of a corps, and its elements one after the other.
    p.Point("GUIStackPanel.btnNATO1");
    p.Wait(2);
    EXPECT_THAT(p.Texts("GUICombiUnits"), testing::Contains("7th Line Brigade"));
    p.Screenshot("forces-1366-parts");
    const TUnit& corps = *GetSelGroup()->GetUnit(1);
    for (const TSubUnit* element : corps.Elements) {
        p.Click("GUIStackPanel.btnNATO1", Player::Button::Right);
        EXPECT_EQ(Screen.Selection.DetailElement, element);
        EXPECT_TRUE(OpenStates.IsInState(stModelDetail));
    }
    p.Click("GUIStackPanel.btnNATO1", Player::Button::Right);
    EXPECT_FALSE(OpenStates.IsInState(stModelDetail)) << "it was the last";
    p.Point(TPoint{700, 300});
    p.Wait(2);
    EXPECT_FALSE(OpenStates.IsInState(stGUICombiUnits));

    // A click on an element shows its four pages, and what its abilities do.
    EXPECT_EQ(TextOf("GUIInspector.lbEltName0"), "Garrick Stonewell");
    p.Click("GUIInspector.btnElt0");
    p.Wait(2);
    EXPECT_THAT(p.Texts("GUIModelDetail"), testing::IsSupersetOf(Lines{"Martinet", "Standing"}));
    p.Click("GUIInspector.btnElt1");
    auto& pages = Get<TZekRadioGroup>("GUIModelDetail.rgDataTab");
    for (const char* first : {"Power in battle", "Fire in attack / defence", "Moves as", "Support troops"}) {
        const int page = std::max(pages.GetItemIndex(), 0);
        EXPECT_EQ(TextOf("GUIModelDetail.lbHeader0"), first) << page;
        p.Screenshot(Concat("forces-1366-page", page));
        if (const TZekGraphicButton* next = pages.GetButton(page + 1))
            p.Click(TPoint{next->AbsoluteX + next->Width / 2, next->AbsoluteY + next->Height / 2});
    }
    p.Press("Escape");

    // Units picked with Ctrl form a force of their own, also on the host's map.
    p.Click("GUIStackPanel.btnUnit2");
    p.Hold("Ctrl");
    p.Click("GUIStackPanel.btnPower3"); // any part of a plate picks its unit
    p.Hold("");
    EXPECT_EQ(Screen.Selection.Units.size(), 2u);
    const int brigade = Screen.Selection.Units[0]->UID;
    const TRect word = Get<TZekLabel>("GUIStackPanel.lbStackSplit").GetPlaceOnScreen();
    p.Click(TPoint{word.Right - 2, (word.Top + word.Bottom) / 2}); // answers like the button beside it
    EXPECT_EQ(GetSelGroup()->Count(), 2);
    EXPECT_EQ(GetSelGroup()->GetStartRegionName(), "Lockspan");
    p.EndTurn();
    const TUnit* unit = GameSim->PlayerFaction->GetUnitByUID(brigade);
    ASSERT_TRUE(unit);
    EXPECT_EQ(unit->GetParentGroup()->Count(), 2) << "the host has the new force, too";
}

TEST(Forces, UnitsAreCombinedAndTakenApart) {
    Commander p({1366, 768});
    p.Start();
    p.Select("Southern Column");
    p.Click("GUIStackPanel.btnStackActionOrg");
    EXPECT_THAT(Get<TZekGraphicButton>(Commander::FindOrderButton(SpecialOrder::CombineUnits)).Hint,
                HasSubstr(strCombOnlyOneSelected));
    p.Click(Commander::FindOrderButton(SpecialOrder::Recruit));
    const TUnit& command = *GetSelGroup()->GetUnit(0);
    EXPECT_TRUE(command.HasCombiKind()) << "Foxleigh forms a command";
    p.Hold("Ctrl");
    p.Click("GUIStackPanel.btnUnit1");
    p.Click("GUIStackPanel.btnUnit2");
    p.Press("C");
    p.Hold("");
    EXPECT_EQ(command.Count(), 9) << "with eight regiments";
    EXPECT_EQ(command.GetCombinedCount(), 2);
    EXPECT_EQ(GetSelGroup()->Count(), 4);
    EXPECT_EQ(Screen.Selection.Units, std::vector<TUnit*>{GetSelGroup()->GetUnit(0)});
    p.Screenshot("forces-1366-command");

    p.Select("First Army");
    p.Click("GUIStackPanel.btnUnit1");
    const int before = GetSelGroup()->Count();
    p.Press("Ctrl+D");
    EXPECT_GT(GetSelGroup()->Count(), before) << "Stonewell's corps has been taken apart";
}

TEST(Forces, ALongListOfPartsMovesNoOther) {
    Commander p({1024, 768});
    p.Start();
    TUnit& corps = *p.Select("First Army").GetUnit(1);
    const auto findList = [&] {
        p.Point("GUIStackPanel.btnNATO1");
        p.Wait(2);
        p.Screenshot(Concat("forces-1024-parts", corps.GetCombinedCount()));
        const int left = Get<TZekMainForm>("GUICombiUnits").AbsoluteX;
        p.Point(TPoint{700, 300});
        p.Wait(2);
        return left;
    };
    const int place = findList();
    const std::vector<TCombinedEntry> parts = corps.GetCombinedEntries();
    corps.SetCombinedEntries(std::vector(7, parts.front()));
    EXPECT_LT(findList(), place) << "it would not fit there";
    corps.SetCombinedEntries(parts);
    EXPECT_EQ(findList(), place);
}

TEST(Forces, TheClassicCardSlidesAside) {
    Commander p({1024, 768}, "inoModelDetailsStyle = 2");
    p.Start();
    p.Select("Royal Army");
    p.Click("GUIStackPanel.btnNATO1", Player::Button::Right);
    p.Wait(2);
    EXPECT_EQ(TextOf("ModelDetail.UnitTitle"), "Guards 1/3");
    EXPECT_THAT(p.Texts("ModelDetail"), testing::Contains("115/115"));
    auto& card = Get<TZekMainForm>("ModelDetail");
    p.Click("ModelDetail.BtnMove");
    p.WaitUntil("the table", [&] { return card.OffsetX == 350; });
    p.Wait(2);
    p.Screenshot("forces-1024-card");
    p.Click("ModelDetail.BtnMove");
    p.WaitUntil("the card", [&] { return card.OffsetX == 0; });
    p.Click("ModelDetail.BtnClose");
    EXPECT_FALSE(OpenStates.IsInState(stModelDetail));
    EXPECT_FALSE(Screen.Selection.DetailElement);
}

TEST(Forces, LookingChangesNothing) {
    Commander p({1920, 1080});
    p.Start();
    p.Select("First Army"); // where the map is scrolled to is kept
    const std::string before = SavedGameText();
    for (const char* force : {"Royal Army", "First Army", "Royal Engineers"}) {
        p.Click(Player::Group(force));
        for (const char* page : {"Cbt", "Org", "Bld"}) p.Click(Concat("GUIStackPanel.btnStackAction", page));
        for (const char* part : {"btnUnit0", "btnPower0", "btnNATO0"}) {
            p.Point(Concat("GUIStackPanel.", part));
            p.Wait(2);
        }
        p.Click("GUIStackPanel.btnNATO0", Player::Button::Right);
        p.Click("GUIModelDetail.btnClose");
    }
    EXPECT_TRUE(SavedGameText() == before);
}

TEST(Forces, ArmiesFormAndLoseTheirCorps) {
    Commander p({1366, 768});
    p.Start();
    const auto give = [&](std::string_view force, int order) {
        p.Select(force);
        if (!Get<TZekGraphicButton>("GUIStackPanel.btnStackActionOrg").IsPressed())
            p.Click("GUIStackPanel.btnStackActionOrg");
        p.Click(Commander::FindOrderButton(order));
        return GetSelGroup()->UID;
    };
    const auto armyOf = [](int group) {
        const TGroup* army = GameSim->PlayerFaction->GetGroupByUID(group)->GetGHQGroup();
        return army ? army->GetName() : "none";
    };
    const int first = give("First Army", SpecialOrder::DetachFromGHQ);
    EXPECT_EQ(armyOf(first), "none");
    give("First Army", SpecialOrder::AttachToGHQ);
    EXPECT_EQ(armyOf(first), "Royal Army");
    const int second = give("Second Army", SpecialOrder::DetachFromGHQ);
    p.EndTurn();
    EXPECT_EQ(armyOf(first), "Royal Army");
    EXPECT_EQ(armyOf(second), "none");

    p.ExpectBox("This costs", DialogButton::No);
    const int royal = give("Royal Army", SpecialOrder::DismissGHQ);
    EXPECT_TRUE(GameSim->PlayerFaction->GetGroupByUID(royal)->IsGHQStack());
    p.ExpectBox("This costs", DialogButton::Yes);
    p.Click(Commander::FindOrderButton(SpecialOrder::DismissGHQ));
    EXPECT_FALSE(GameSim->PlayerFaction->GetGroupByUID(royal)->IsGHQStack());
    EXPECT_EQ(armyOf(first), "none");
    p.Click(Commander::FindOrderButton(SpecialOrder::CreateGHQ));
    EXPECT_TRUE(GameSim->PlayerFaction->GetGroupByUID(royal)->IsGHQStack());
}

TEST(Forces, AUnitIsRedeployedAndTroopsLandFromAFleet) {
    Commander p({1920, 1080});
    p.Start();
    const auto sendTo = [&](int order, std::string_view region) {
        p.Click(Commander::FindOrderButton(order));
        p.LookAt(Player::Region(region));
        p.Click(Player::Region(region));
        p.Wait(2);
    };
    p.Select("First Army");
    p.Click("GUIStackPanel.btnUnit3");
    const int cavalry = Screen.Selection.Units[0]->UID;
    const auto quarters = [&] {
        return GameSim->PlayerFaction->GetUnitByUID(cavalry)->GetParentGroup()->GetStartRegionName();
    };
    p.Click("GUIStackPanel.btnStackActionOrg");
    sendTo(SpecialOrder::StrategicRedeploy, "Ironcrest");
    EXPECT_EQ(quarters(), "Ironcrest");
    p.Click("GUIStackPanel.btnStackActionOrg");
    p.Click(Commander::FindOrderButton(SpecialOrder::StrategicRedeploy));
    EXPECT_EQ(quarters(), "Lockspan") << "taken back";
    sendTo(SpecialOrder::StrategicRedeploy, "Ironcrest");

    // The troops board the fleet by its tab.
    p.Select("Southern Column");
    const int brigade = GetSelGroup()->GetUnit(1)->UID;
    p.Drag(Player::Group("Southern Column"), "GUIStackPanel.btnTab1");
    EXPECT_EQ(GetSelGroup()->GetName(), "Transport Fleet");
    EXPECT_EQ(GetSelGroup()->Count(), 8);
    p.Click("GUIStackPanel.btnStackActionCbt");
    sendTo(SpecialOrder::DistantUnload, "Straitguard");
    p.EndTurn();
    EXPECT_EQ(quarters(), "Ironcrest");
    const TGroup& landed = *GameSim->PlayerFaction->GetUnitByUID(brigade)->GetParentGroup();
    EXPECT_EQ(landed.GetStartRegionName(), "Straitguard");
    EXPECT_EQ(landed.GetName(), "Southern Column");
}

TEST(Forces, TheLastTabStaysWhileAForceIsOnItsWayToIt) {
    Commander p({1024, 768});
    p.Start();
    p.Select("Royal Army");
    const TRegion& region = *GetSelGroup()->pStartRegion();
    constexpr int crowd = 12;
    while (CountOf(region.Groups) < crowd) Raise("CDV", region.UID, {"LineBrigade"});
    SetSelGroup(region.Groups.back());
    p.Wait(2);
    int tabs = 0;
    while (!TextOf(Concat("GUIStackPanel.lbTab", tabs)).empty()) ++tabs;
    ASSERT_LT(tabs, crowd);
    const std::string last = Concat("GUIStackPanel.btnTab", tabs - 1), shown = Get<TZekGraphicButton>(last).Hint;
    EXPECT_EQ(shown, region.Groups.back()->GetName());
    p.Click("GUIStackPanel.btnTab0");
    EXPECT_EQ(Get<TZekGraphicButton>(last).Hint, shown);
}

TEST(Forces, TheListOfALargeDivisionLiesBetweenTheBarsAndTheTabs) {
    for (const auto& [screen, last] : {std::pair(TSize{1024, 768}, "And 10 more"), {{1280, 720}, "And 13 more"}}) {
        Commander p(screen);
        p.Start();
        TUnit& division = *p.Select("First Army").GetUnit(1);
        constexpr int elements = 25;
        while (division.Count() < elements)
            division.AddSubUnit(*Raise("CDV", Rgn("Lockspan"), {"LineBrigade"}).GetUnit(0)->GetSubUnit(0));
        p.Click("GUIStackPanel.btnUnit1");
        p.Wait(2);
        p.Screenshot(Concat("division-", screen.Width));
        int row = 0;
        while (TextOf(Concat("GUIInspector.lbEltName", row + 1)) != "") ++row;
        const auto& end = Get<TZekLabel>(Concat("GUIInspector.lbEltName", row));
        EXPECT_EQ(end.GetCaption(), last);
        EXPECT_LE(end.AbsoluteY + end.Height, Get<TZekGraphicButton>("GUIStackPanel.btnTab0").AbsoluteY);
        EXPECT_GE(Get<TZekMainForm>("GUIInspector").GetPlaceOnScreen().Top,
                  Get<TZekMainForm>("GUITopBarUpg").GetPlaceOnScreen().Bottom);
    }
}

TEST(Forces, TroopsBoundForADistantCoastKeepTheirName) {
    Commander p;
    p.Start();
    p.Select("Southern Column");
    p.Drag(Player::Group("Southern Column"), "GUIStackPanel.btnTab1");
    p.GiveOrder(SpecialOrder::DistantUnload);
    p.LookAt(Player::Region("Saltspire"));
    p.Click(Player::Region("Saltspire"));
    EXPECT_TRUE(GetSelGroup()->HasSpecOrder(SpecialOrder::DistantUnload));
    EXPECT_EQ(Need(GetSelGroup()->SplitLandFromNav(), "troops").GetName(), "Southern Column");
}

} // namespace
