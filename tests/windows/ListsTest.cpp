// The lists of the ledger, in the real program: their order, their filters, and where a click leads.
#include "commands/UAfterOrder.h"
#include "commands/UScreen.h"
#include "commands/USelection.h"
#include "commands/game/UTurnCommands.h"
#include "commands/messages/UOpenMessages.h"
#include "commands/states/UGameStates.h"
#include "commands/states/UWindowRegistry.h"
#include "factions/UFactionHistory.h"
#include "factions/politics/UGameActors.h"
#include "factions/politics/URuler.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/texts/UFigures.h"
#include "gui/UZekBars.h"
#include "gui/UZekButton.h"
#include "gui/UZekMainForm.h"
#include "gui/UZekTables.h"
#include "support/screen/Commander.h"
#include "support/screen/Flaws.h"
#include "support/screen/Player.h"
#include "support/screen/Seen.h"
#include "support/world/World.h"

using testing::HasSubstr;

namespace {

/// A list of the ledger that is open before the player.
class TList {
public:
    TList(Player& player, int state, std::string form) : P(player), Form(std::move(form)) {
        GameStates.Show(state, true);
        P.WaitFor(Form);
    }

    std::string Text(const std::string& label) const {
        return Need(Widgets.Get<TZekLabel>(Concat(Form, ".", label)), label.c_str()).GetCaption();
    }
    Lines Column(const std::string& label) const {
        Lines shown;
        for (int row = 1; row <= 16 && !Text(Concat(label, row)).empty(); ++row)
            shown.push_back(Text(Concat(label, row)));
        return shown;
    }
    std::vector<int> Numbers(const std::string& label) const {
        std::vector<int> numbers;
        const std::string nothing = WriteCell(0);
        const int dash = label == "lbAutonomy" ? INT_MAX : 0; // who uses no food lasts longest
        for (const std::string& text : Column(label)) numbers.push_back(text == nothing ? dash : std::stoi(text));
        return numbers;
    }
    void Click(const std::string& button) { P.Click(Concat(Form, ".", button)); }
    Lines Buttons(std::string_view prefix) const {
        Lines names;
        for (const TZekDxComponent* widget : Widgets.Get<TZekMainForm>(Form)->GetWidgets())
            if (const std::string name = widget->Name.substr(Form.size() + 1); name.starts_with(prefix))
                names.push_back(name);
        return names;
    }

private:
    Player& P;
    std::string Form;
};

TEST(Lists, AreSortedByEveryHeadAndFiltered) {
    Player p({1024, 768});
    p.Click("GUIMainMenu.btnContinue");
    p.Wait(60);
    struct TColumn {
        const char *Head, *Label;
    };
    constexpr TColumn ofForces[] = {{"Power", "lbPower"},      {"Penalty", "lbPenalty"},   {"Cohesion", "lbCohesion"},
                                    {"Supply", "lbSupply"},    {"Ammo", "lbAmmo"},         {"Autonomy", "lbAutonomy"},
                                    {"Elts", "lbNumElements"}, {"Trench", "lbTrenchLevel"}};
    constexpr TColumn ofRegions[] = {{"MilControl", "lbMilControl"}, {"Loyalty", "lbLoyalty"},
                                     {"Money", "lbMoney"},           {"WSU", "lbWSU"},
                                     {"Conscript", "lbConscript"},   {"VP", "lbVP"},
                                     {"CityLevel", "lbCityLevel"},   {"HarborLevel", "lbHarborLevel"},
                                     {"DepotLevel", "lbDepotLevel"}, {"OwnPower", "lbPowerOwn"},
                                     {"EnmPower", "lbPowerEnm"}};
    struct TCase {
        int State;
        const char* Form;
        std::span<const TColumn> Numbers;
    };
    const TCase lists[] = {{stForcesList, "GUIForcesList", ofForces},
                           {stGUIUnitsList, "GUIUnitsList", ofForces},
                           {stGUIRegionsList, "GUIRegionsList", ofRegions}};
    for (const TCase& list : lists) {
        SCOPED_TRACE(list.Form);
        TList shown(p, list.State, list.Form);
        for (const std::string& head : shown.Buttons("btnHead")) {
            shown.Click(head);
            const std::string once = shown.Text("lbTableTitle");
            shown.Click(head);
            EXPECT_NE(shown.Text("lbTableTitle"), once) << head;
            EXPECT_THAT(once, testing::Not(HasSubstr("str"))) << head;
        }
        for (const auto& [head, label] : list.Numbers) {
            SCOPED_TRACE(head);
            std::vector<int> ways[2];
            for (auto& numbers : ways) {
                shown.Click(Concat("btnHead", head));
                numbers = shown.Numbers(label);
            }
            const int rising = ways[0].front() <= ways[0].back() && ways[1].front() >= ways[1].back() ? 0 : 1;
            EXPECT_TRUE(std::ranges::is_sorted(ways[rising]));
            EXPECT_TRUE(std::ranges::is_sorted(ways[1 - rising], std::greater()));
        }

        const std::string all = shown.Text("lbTableTitle");
        int acting = 0;
        for (const std::string& filter : shown.Buttons("btnFilter")) {
            shown.Click(filter);
            acting += shown.Text("lbTableTitle") != all;
            shown.Click(filter);
            EXPECT_EQ(shown.Text("lbTableTitle"), all) << filter;
        }
        EXPECT_GE(acting, 6);
        shown.Click(shown.Buttons("btnFilter").front());
    }

    ASSERT_TRUE(PlayGame(std::string(GameSim->GameFilePath), "STU"));
    for (const TCase& list : lists) {
        const TList shown(p, list.State, list.Form);
        const std::string filter = Concat(list.Form, ".", shown.Buttons("btnFilter").front());
        EXPECT_FALSE(Widgets.Get<TZekGraphicButton>(filter)->Checked) << "another side begins with the whole list";
    }
}

TEST(Lists, FoodLastsAsLongForAShipAsForItsForce) {
    Player p({1366, 768});
    p.Click("GUIMainMenu.btnContinue");
    p.Wait(2);
    for (TUnit* unit : GameSim->PlayerFaction->GetAllUnits())
        if (unit->GetDisplayName() == "6th Privateer") unit->UseSupplies(SupplyType::General, 6);
    const auto getFood = [&](int state, const char* form, const char* name) {
        const TList list(p, state, form);
        const Lines names = list.Column("lbForceName");
        const std::string row = std::to_string(std::ranges::find(names, name) - names.begin() + 1);
        return Concat(list.Text("lbSupply" + row), " for ", list.Text("lbAutonomy" + row));
    };
    EXPECT_EQ(getFood(stForcesList, "GUIForcesList", "Far Cruisers"), "8 for 8");
    EXPECT_EQ(getFood(stGUIUnitsList, "GUIUnitsList", "6th Privateer"), "8 for 8");
}

TEST(Lists, NobodyWithALockIsLeftWhenThoseHeldInPlaceAreHidden) {
    Player p({1366, 768});
    p.Click("GUIMainMenu.btnContinue");
    p.Wait(60);
    Raise("CDV", Rgn("Millbend"), {"LineBrigade", "FieldBattery"}).GetUnit(0)->Fixed = 3;
    for (const auto& [state, form] : {std::pair{stForcesList, "GUIForcesList"}, {stGUIUnitsList, "GUIUnitsList"}}) {
        TList list(p, state, form);
        const auto countLocks = [&] {
            int locks = 0;
            for (int row = 1; row <= 16; ++row) locks += !list.Text(Concat("lbLockNum", row)).empty();
            return locks;
        };
        for (int way = 0; way < 2 && countLocks() == 0; ++way) list.Click("btnHeadLock");
        EXPECT_GT(countLocks(), 0) << form;
        list.Click("btnFilterFixed");
        EXPECT_EQ(countLocks(), 0) << form;
        GameStates.Show(state, false);
    }
}

TEST(Lists, TheForcesLeadToTheMapAndScrollByKey) {
    Player p({1366, 768});
    p.Click("GUIMainMenu.btnContinue");
    p.Wait(60);
    TList units(p, stGUIUnitsList, "GUIUnitsList");
    const std::string first = units.Text("lbForceName1");
    p.Press("Down");
    EXPECT_NE(units.Text("lbForceName1"), first);
    p.Press("Up");
    EXPECT_EQ(units.Text("lbForceName1"), first);

    units.Click("btnSwitchGUI");
    for (const auto& [link, force] : {std::pair("imgFacTag", "Home Fleet"), std::pair("btnGoTo", "First Army")}) {
        SCOPED_TRACE(link);
        TList forces(p, stForcesList, "GUIForcesList");
        const Lines names = forces.Column("lbForceName");
        const auto found = std::ranges::find(names, force);
        ASSERT_NE(found, names.end());
        const std::string row = std::to_string(found - names.begin() + 1);
        const std::string power = forces.Text("lbPower" + row);
        forces.Click(link + row);
        EXPECT_EQ(GetSelGroup()->GetName(), force);
        EXPECT_EQ(power, std::to_string(GetSelGroup()->GetStrength()));
        EXPECT_FALSE(OpenStates.IsInState(stForcesList));
    }
}

TEST(Lists, TheRegionsTellOnlyOfEnemiesThatAreSeen) {
    Player p({1366, 768});
    p.Click("GUIMainMenu.btnContinue");
    p.Wait(60);
    DeclareWar("STU", GameSim->PlayerFaction->GetTag());
    TGroup& raider = Raise("STU", Rgn("Mistmoor"), {"LineBrigade"});
    raider.Posture = Posture::Passive;
    for (const int hiding : {-1000, 1000}) {
        raider.HideMod = hiding;
        raider.ResetCaches();
        GameStates.Show(stGUIRegionsList, false);
        TList regions(p, stGUIRegionsList, "GUIRegionsList");
        regions.Click("btnHeadEnmPower");
        if (regions.Numbers("lbPowerEnm").front() == 0) regions.Click("btnHeadEnmPower");
        EXPECT_EQ(regions.Numbers("lbPowerEnm").front() > 0, hiding < 0);
    }

    raider.HideMod = 0;
    raider.ResetCaches();
    raider.HideMod = raider.GetSeenLevel(*GameSim->PlayerFaction, raider.GetWeather()) - 1;
    raider.ResetCaches();
    GameStates.Show(stGUIRegionsList, false);
    EXPECT_THAT(TList(p, stGUIRegionsList, "GUIRegionsList").Column("lbPowerEnm"), testing::Contains("??"))
        << "its counter says no more";
}

TEST(Lists, LandThatWeHaveLostIsListedOnlyWhereItIsOurNations) {
    Player p({1366, 768});
    p.Click("GUIMainMenu.btnContinue");
    p.Wait(60);
    const TFaction &player = *GameSim->PlayerFaction, &league = Nation("STU");
    const auto give = [](const TFaction& taker, const TFaction& loser, std::string_view region) {
        taker.Regions->At(Rgn(region)).SetControl(100);
        loser.Regions->At(Rgn(region)).SetControl(0);
        GameSim->Regions->TransfertStruc(const_cast<TFaction&>(taker), Rgn(region), {});
    };
    give(league, player, "Ferrygate");
    give(player, league, "Gatehorn");
    EXPECT_THAT(TList(p, stGUIRegionsList, "GUIRegionsList").Column("lbRegionName"),
                testing::IsSupersetOf({"Ferrygate", "Gatehorn"}));
    GameStates.Show(stGUIRegionsList, false);
    give(league, player, "Gatehorn");
    const Lines names = TList(p, stGUIRegionsList, "GUIRegionsList").Column("lbRegionName");
    EXPECT_THAT(names, testing::Contains("Ferrygate"));
    EXPECT_THAT(names, testing::Not(testing::Contains("Gatehorn")));
}

TEST(Lists, HistoryAndObjectivesCompareTheNations) {
    Player p({1024, 768});
    p.Click("GUIMainMenu.btnContinue");
    p.Wait(60);
    GameSim->PlayerFaction->History->SetOverTurnsData(Stat::Guns, GameSim->CurrentTurn, 5'000'000, Overwrite::Yes);
    TList history(p, stHistory, "GUIHistory");
    history.Click("btnHistory5");
    EXPECT_EQ(history.Text("lbValue0"), std::to_string(GameSim->PlayerFaction->GetMoney())) << "what we began with";
    EXPECT_THAT(history.Text("lbPeriod"), HasSubstr("No records of Ixoruma")) << "which has no flag there";
    history.Click("btnHistory3");
    EXPECT_EQ(history.Text("lbValue0"), "5,000,000");
    const auto heightOf = [](int turn) {
        return Widgets.Get<TZekImage>(Concat("GUIHistory.imgTurn", turn))->Marks.front().Height;
    };
    constexpr int full = 360;
    EXPECT_EQ(heightOf(0), full);
    EXPECT_EQ(history.Text("lbTurn0"), "January");
    EXPECT_EQ(history.Text("lbTurn1"), "February") << "the turns to come follow, still without a figure";
    EXPECT_EQ(history.Text("lbValue1"), "");
    // The bars begin at zero, so that what has hardly changed looks so.
    GameSim->CurrentTurn += 2;
    for (const int turn : {0, 1, 2})
        GameSim->PlayerFaction->History->SetOverTurnsData(Stat::Guns, GameSim->StartTurn + turn, 1000 * (turn + 2),
                                                          Overwrite::Yes);
    history.Click("btnHistory3");
    EXPECT_EQ(std::vector({heightOf(2), heightOf(1), heightOf(0)}), std::vector({full / 2, full * 3 / 4, full}));
    EXPECT_EQ(history.Text("lbScaleFoot") + " " + history.Text("lbScaleTop"), "0 4,000");
    GameSim->CurrentTurn -= 2;
    const TFaction& league = *GameSim->Factions->GetFactionByTag("STU");
    league.History->SetOverTurnsData(Stat::Guns, GameSim->CurrentTurn, 1234, Overwrite::Yes);
    league.History->SetOverTurnsData(Stat::MoraleAtEnd, GameSim->CurrentTurn, 97, Overwrite::Yes);
    for (int flag = 1; !history.Text("lbNation").starts_with(league.GetName()) && flag <= 5; ++flag)
        history.Click(Concat("imgNationFlag", flag));
    EXPECT_EQ(history.Text("lbNation"), league.GetName() + ", by our estimate");
    EXPECT_EQ(history.Text("lbValue0"), "1,000") << "nobody tells how many guns he has";
    history.Click("btnHistory6");
    EXPECT_EQ(history.Text("lbNation") + ": " + history.Text("lbValue0"), league.GetName() + ": 97");

    GameSim->PlayerFaction->Victory.KeyRegions.SetValue(Rgn("Ferrygate"), 99, Accumulate::No);
    GameSim->PlayerFaction->Regions->At(Rgn("Straitguard")).SetLoyalty(20); // only militia and gunners are in it
    GameSim->PlayerFaction->RecountHeldObjectives();
    TList objectives(p, stObjectives, "GUIObjectives");
    EXPECT_THAT(objectives.Text("lbCapital"), HasSubstr("Wexcombe")) << "a new seat outranks the old one";
    for (const char* nation : {"imgCapital", "imgEnemyFlag1", "imgEnemyFlag4"})
        EXPECT_THAT(Widgets.Get<TZekImage>(Concat("GUIObjectives.", nation))->Hint, HasSubstr("Research: rank 1, "))
            << "nobody has any";
    EXPECT_EQ(objectives.Text("lbObj1") + objectives.Text("lbObjWorth1"), "Gatehorn+3");
    EXPECT_FALSE(Widgets.Get("GUIObjectives.imgObjHeld1")->Visible);
    EXPECT_FALSE(Widgets.Get<TZekImage>("GUIObjectives.imgObj18")->OnClick);
    EXPECT_THAT(objectives.Text("lbObj4"), HasSubstr("Straitguard"));
    EXPECT_THAT(Widgets.Get<TZekImage>("GUIObjectives.imgObj4")->Hint, HasSubstr("Not secured"));
    EXPECT_EQ(objectives.Text("lbWin2") + ": " + objectives.Text("lbWinCount2"), "and towns worth: 15 of 24");
    EXPECT_THAT(objectives.Text("lbVPOur"), HasSubstr("+18 a turn"));
    EXPECT_EQ(objectives.Text("lbVPGain"), "Towns 15/17, goals 3") << "capitals count no more than others";
    objectives.Click("btnSwitchObj");
    EXPECT_EQ(objectives.Text("lbObj1"), " ") << "nobody is at war with us";
    objectives.Click("btnEnemy1");
    EXPECT_THAT(objectives.Text("lbWinTitle"), HasSubstr(objectives.Text("lbEnemy1")));
    EXPECT_NE(objectives.Text("lbObj1"), " ") << "what a rival needs is known in peace as well";
    objectives.Click("btnEnemy1");
    DeclareWar("CDV", "MRV");
    GameSim->Regions->TransfertStruc(*GameSim->PlayerFaction, Rgn("Redferry"), {});
    for (int click = 0; click < 2; ++click) objectives.Click("btnSwitchObj");
    EXPECT_THAT(p.Texts("GUIObjectives"), testing::Contains("Redferry")) << "we hold it";
    objectives.Click("btnSwitchObj");
    objectives.Click("imgObj1");
    EXPECT_FALSE(OpenStates.IsInState(stObjectives));
    EXPECT_TRUE(p.IsDrawn(p.Region("Gatehorn")));

    // Only a long story has smaller letters.
    const auto fontOfStory = [&](int sentences) {
        GameSim->Scenario.Background1.clear();
        while (--sentences >= 0) GameSim->Scenario.Background1 += "Both fleets lie in sight of the strait. ";
        GameStates.Show(stBackground, false);
        TList story(p, stBackground, "GUIBackground");
        return Widgets.Get<TZekLabel>("GUIBackground.lbBackgroundLeft")->FontID;
    };
    const std::string usual = fontOfStory(2);
    EXPECT_NE(fontOfStory(30), usual);
    EXPECT_EQ(fontOfStory(2), usual);
}

void EndTurn(Player& p) {
    const int turn = GameSim->CurrentTurn;
    p.Press("Ctrl+F9");
    p.WaitUntil("the next turn", [&] { return GameSim->CurrentTurn > turn && !IsHosting(); }, 8000);
}

TEST(Lists, WhatTheMinistersSignIsCarriedOut) {
    Player p({1366, 768});
    p.Click("GUIMainMenu.btnContinue");
    p.Wait(60);
    const TFaction& player = *GameSim->PlayerFaction;
    const int victoryPoints = player.GetAssets().VP;
    p.Press("F11");
    p.WaitFor("GUIGameOptions");
    p.Click("GUIGameOptions.imgMainImagePortrait3");
    EXPECT_EQ(player.GetComplexActor(Actor::FirstDraft).Count, 1);
    p.Click("GUIGameOptions.imgMainImagePortrait4");
    p.Click("GUIGameOptions.imgMainImagePortrait4");
    EXPECT_EQ(player.GetAssets().VP, victoryPoints) << "what is withdrawn costs nothing";
    p.Click("GUIGameOptions.imgMainImagePortrait4");
    GameStates.Show(stObjectives, true);
    p.WaitFor("GUIObjectives");
    const int left = player.GetBalanceValue(AssetMerchandise[Asset::VP]);
    EXPECT_LT(left, victoryPoints);
    EXPECT_THAT(TextOf("GUIObjectives.lbVPOur"), HasSubstr(Concat(": ", left, " "))) << "as in the bar above";
    EXPECT_THAT(p.Texts("GUIObjectives"), testing::Contains(testing::StartsWith(Concat(left, " (")))) << "of the rival";

    player.Rulers->SetRulerOnPosition(Id("rulMaelis"), RulerPosition::HeadOfState, RemoveOld::Yes, ApplyGroups::No);
    player.Rulers->SetRulerOnPosition(Id("rulMinorCabinet"), RulerPosition::Cabinet, RemoveOld::Yes, ApplyGroups::No);
    GameStates.Show(stNationalSum, true);
    p.WaitFor("GUINationalSum");
    EXPECT_EQ(Dataset[672], "Maelis I") << "though she came after the chancellor";
    EXPECT_THAT(p.Texts("GUINationalSum"), testing::IsSupersetOf({"A Caretaker", "Ministry"})) << "on two lines";
    EXPECT_THAT(Dataset[679], testing::StartsWith("Free the strait"));
    p.Point("GUINationalSum.imgMission2");
    p.Wait(2);
    EXPECT_TRUE(Widgets.Get<TZekImage>("GUINationalSum.imgMission2")->MouseOver) << "it has a hint";
    p.Click("GUINationalSum.imgMission1");
    p.Wait(2);
    const TRegionDef& gatehorn = *RegionDefs.Get(Rgn("Gatehorn"));
    EXPECT_FALSE(GameStates.IsInState(stNationalSum));
    EXPECT_FALSE(RenderInfos.IsPointOutOfView(gatehorn.XC, gatehorn.YC)) << "a task leads to the place that it names";
    GameStates.Show(stNationalSum, true);
    p.WaitFor("GUINationalSum");
    p.Click("GUINationalSum.img_Faction_opt2");
    p.Wait(2);
    EXPECT_THAT(FindFlaws(p, "GUIMultiChoiceWin"), testing::IsEmpty()) << "each answer tells its whole price";
    p.Click("GUIMultiChoiceWin.btnChoice2");
    p.Click("GUIMultiChoiceWin.btnClose");
    EXPECT_TRUE(p.IsDrawn("GUINationalSum.img_Faction_opt1"));
    EXPECT_EQ(player.GetComplexActor(5031, "Press").Count, 2);

    TList forces(p, stForcesList, "GUIForcesList");
    forces.Click("btnHeadPower");
    forces.Click("btnFilterNav");
    const Lines order = {forces.Text("lbTableTitle"), forces.Text("lbForceName1")};

    EndTurn(p);
    TList again(p, stForcesList, "GUIForcesList");
    EXPECT_EQ(Lines({again.Text("lbTableTitle"), again.Text("lbForceName1")}), order) << "the list keeps its order";
    GameStates.Show(stForcesList, false);
    EXPECT_TRUE(FindNews("The draft is over"));
    EXPECT_TRUE(FindNews("The treasury has raised"));
    EXPECT_TRUE(FindNews("newspapers have been paid"));

    // A draft stays in force for a year: it can't be taken back, to be asked for again.
    p.Press("F11");
    p.WaitFor("GUIGameOptions");
    p.Click("GUIGameOptions.imgMainImagePortrait3");
    EXPECT_EQ(GameSim->PlayerFaction->GetComplexActor(Actor::FirstDraft).Active, 1);
    EXPECT_TRUE(Widgets.Get<TZekGraphicButton>("GUIGameOptions.btnSign3")->IsShownDisabled());
    EXPECT_LE(Widgets.Get<TZekLabel>("GUIGameOptions.lbEffect3")->GetShownLines().size(), 2u) << "the button is below";
}

TEST(Lists, ThePeopleAreSortedFilteredAndRelieved) {
    Player p({1366, 768});
    p.Click("GUIMainMenu.btnContinue");
    p.Wait(60);
    TList people(p, stPopulation, "GUIPopulation");
    const auto cell = [](int row, int column) {
        const auto* label =
            Widgets.Get<TZekStringGrid>("GUIPopulation.GRegionTable")->GetCell(row, column)->Label.get();
        return label ? label->GetCaption() : "";
    };
    const auto count = [&](int row, int column = 1) { // "1,234", or a dash for nobody
        std::string text = cell(row, column);
        std::erase(text, ',');
        return StrToIntDef(text, 0);
    };
    EXPECT_EQ(cell(0, 0), "Crownharbour");
    people.Click("btnPage2"); // it has a factory and an arsenal
    std::vector<std::pair<std::string, std::string>> works;
    for (int column = 23, place = 6; column <= 25; ++column, ++place)
        works.emplace_back(
            Widgets.Get<TZekGraphicButton>(Concat("GUIPopulation.imgRgnLstColHead", column))->GetCaption(),
            cell(0, place));
    const std::string none = WriteCell(0);
    EXPECT_THAT(works, testing::ElementsAre(testing::Pair("Farms", none), testing::Pair("Mines", none),
                                            testing::Pair("Factories", "2")));
    people.Click("btnPage1");
    for (int row = 0; row < 8; ++row) {
        int inClasses = 0;
        for (int column = 4; column <= 9; ++column) inClasses += count(row, column);
        EXPECT_EQ(inClasses, count(row)) << cell(row, 0);
    }
    people.Click("imgRgnLstColHead12");
    EXPECT_LT(count(0), count(7));
    people.Click("imgRgnLstColHead12");
    EXPECT_GT(count(0), count(7));
    people.Click("btnPage3");
    EXPECT_THAT(cell(0, 3), testing::EndsWith("%"));
    for (const char* filter : {"btnRgnNatFilter", "btnRgnColFilter", "btnRgnOtherFilter"}) people.Click(filter);
    EXPECT_EQ(cell(0, 0), "");
    people.Click("btnRgnNatFilter");
    people.Click("imgReformItem1");
    const auto* reform = Widgets.Get<TZekGraphicButton>("GUIPopulation.imgReformItem1");
    EXPECT_EQ(Need(reform, "the reform").GetDefaultImage(), "Reform_Relief_ON.png");

    // There is room for five reforms, and an arrow leads to the sixth.
    const int reforms = Id("actReform");
    TActorPoolRec another = GameSim->PlayerFaction->GetActorPool(reforms, "PoorRelief");
    for (const char* name : {"Schools", "Wells", "Courts", "Roads", "Hospitals"}) {
        another.SubType = another.Title = name;
        GameSim->PlayerFaction->SetActorPool(reforms, another);
    }
    people.Click("btnPage0"); // fills the window anew
    p.Wait(2);
    EXPECT_FALSE(p.IsDrawn("GUIPopulation.btnProdOptionLeft"));
    people.Click("btnProdOptionRight");
    p.Wait(2);
    p.Screenshot("people-reforms");
    EXPECT_EQ(people.Text("lbOption5"), "Hospitals");

    // The form of another game may have fewer columns than a page.
    auto& table = *Widgets.Get<TZekStringGrid>("GUIPopulation.GRegionTable");
    table.ReadKey("colcount", "3");
    table.FinishReading();
    people.Click("btnPage1");
    EXPECT_GT(count(0), 0);

    EndTurn(p);
    EXPECT_TRUE(FindNews("given to the poor"));
}

/// As a click on its message does it.
void OpenReport(Player& p, int messageType) {
    TGameEvents& messages = *GameSim->PlayerFaction->Events;
    const auto is = [&](const TGameEvent* each) { return each->SubType == messageType; };
    ASSERT_EQ(std::ranges::count_if(messages, is), 1) << "it is listed once";
    OpenMessage(**std::ranges::find_if(messages, is));
    p.Wait(2);
}

TEST(Lists, ReportsOpenFromTheirMessages) {
    Player p({1366, 768});
    p.Click("GUIMainMenu.btnContinue");
    p.Wait(60);
    const auto text = [](const char* label) {
        return Widgets.Get<TZekLabel>(Concat("GUICustomReport.", label))->GetCaption();
    };
    OpenReport(p, MessageType::FMSummary);
    EXPECT_NE(text("lbEntityName1"), "");
    const std::string modifiers = text("lbTitle"), reason = text("lbLong1");
    EXPECT_NE(reason, "");
    // A click on a line of news beside the report does not make it another one.
    Screen.Selection.Message = nullptr;
    p.Click("GUICustomReport.btnHeadEntityName");
    p.Click("GUICustomReport.btnHeadEntityName");
    EXPECT_EQ(text("lbTitle") + text("lbLong1"), modifiers + reason);
    OpenReport(p, MessageType::ArmyHierarchySummary);
    EXPECT_EQ(text("lbEntityName1"), "Royal Army");
    EXPECT_EQ(text("lbData3_1"), "Thornevale");
    EXPECT_EQ(text("lbEntityName8"), "") << "lines of the report before stay out of it";
    p.Click("GUICustomReport.btnHeadData2");
    EXPECT_EQ(text("lbEntityName1"), "Royal Army") << "it has the least power";
    p.Click("GUICustomReport.btnHeadData2");
    EXPECT_EQ(text("lbEntityName1"), "   First Army");

    TUnit* unit = nullptr;
    for (TUnit* each : GameSim->PlayerFaction->GetAllUnits())
        if (each->GetLeader() && each->GetLeader()->IsPromotable()) unit = each;
    ASSERT_TRUE(unit);
    const int uid = unit->UID, rank = unit->GetLeaderRank();
    GameSim->PlayerFaction->Events->MakeLeaderPromotionEvent(*unit->GetLeader(), unit->GetParentGroup()->StartSubSpace);
    OpenReport(p, MessageType::LeaderPromotable);
    EXPECT_THAT(text("lbEntityName1"), HasSubstr("Perrin Foxleigh"));
    // Of the same rank, and far more senior.
    TSubUnit& rival = *Commander::Force("First Army").GetCommander();
    rival.Promotions = unit->GetLeaderRank() - rival.GetModel().LeaderRank;
    rival.SeniorityMod = 1 - rival.GetModel().Seniority;
    UpdateAfterOrder();
    const std::string price = Concat("passes over ", rival.GetName(), ", and costs ");
    EXPECT_THAT(Widgets.Get<TZekGraphicButton>("GUICustomReport.btnAction1")->Hint, HasSubstr(price));
    for (const bool asked : {true, false, true}) {
        p.Click("GUICustomReport.btnAction1");
        EXPECT_EQ(unit->GetParentGroup()->HasSpecOrder(SpecialOrder::PromoteLeader), asked);
        EXPECT_EQ(ContainsStr(Screen.Status.Text, price), asked) << Screen.Status.Text;
    }
    // The bar of a long list ends inside the window.
    constexpr int many = 20;
    TGameEvents& messages = *GameSim->PlayerFaction->Events;
    for (int more = 0; more < many; ++more)
        messages.MakeLeaderPromotionEvent(*unit->GetLeader(), unit->GetParentGroup()->StartSubSpace);
    OpenMessage(**std::ranges::find(messages, int{MessageType::LeaderPromotable}, &TGameEvent::SubType));
    p.Wait(2);
    const TZekMainForm& form = *Windows.FindOpenForm(stGUICustomReport);
    ASSERT_GT(form.RowCount, form.VisibleRows);
    const auto& bar = *Widgets.Get<TZekScrollBar>("GUICustomReport.sbRows");
    EXPECT_LT(bar.Top + bar.Height, form.Height);
    p.Click("GUICustomReport.imgEntityIcon1");
    EXPECT_FALSE(OpenStates.IsInState(stGUICustomReport));
    EndTurn(p);
    EXPECT_EQ(GameSim->PlayerFaction->GetUnitByUID(uid)->GetLeaderRank(), rank + 1);
    OpenReport(p, MessageType::FMSummary);
    EXPECT_NE(text("lbEntityName1"), "") << "in each turn";
}

} // namespace
