// The bars, messages and panels round the map, played in the real program, and what the host makes of the orders.
#include "commands/UMapForces.h"
#include "commands/UPanelSlots.h"
#include "commands/UScreen.h"
#include "commands/USelection.h"
#include "commands/messages/UOpenMessages.h"
#include "commands/states/OpenWindows.h"
#include "commands/states/UGameStates.h"
#include "commands/states/UWindowRegistry.h"
#include "factions/economy/UEcoResources.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/lists/UUIDs.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UScreenTexts.h"
#include "gui/UFrontEnd.h"
#include "gui/UZekInputs.h"
#include "gui/UZekMainForm.h"
#include "host/UHost.h"
#include "presentation/parts/URecruits.h"
#include "rules/URegionDecisionsDef.h"
#include "support/screen/Commander.h"
#include "support/screen/Haste.h"
#include "support/screen/Seen.h"
#include "support/world/World.h"
#include "world/views/USupplyYield.h"

using testing::Contains;
using testing::HasSubstr;

namespace {

/// Whether what an asset was at the start of the turn and all that changed it give what it is now.
bool AddsUp(std::string_view hint) {
    int sum = 0;
    for (std::string_view rest = hint.substr(hint.find("At the start")); !rest.empty();) {
        const std::string_view line = rest.substr(0, rest.find('\xA7'));
        rest.remove_prefix(std::min(line.size() + 1, rest.size()));
        const int amount = StrToIntDef(line.substr(line.find('@') + 1), 0);
        if (line.starts_with("Now")) return amount == sum;
        sum += amount;
    }
    return false;
}

/// What the hint of an asset foretells for the next turn: "@80 in stock, about @+14 a turn".
int ReadForecast(const std::string& hint) {
    constexpr std::string_view between = " in stock, about @";
    const std::size_t end = hint.find(between), start = hint.rfind('@', end) + 1, change = end + between.size();
    if (end == hint.npos) return 0;
    return StrToIntDef(hint.substr(start, end - start), 0) +
           StrToIntDef(hint.substr(change, hint.find(' ', change) - change), 0);
}

/// The next turn brings what the hints of these assets foretell. What the people buy by then can move a tax by one.
void EndTurnAsForetold(Commander& p, std::initializer_list<const char*> assets) {
    std::map<std::string, int> foretold;
    for (const char* asset : assets)
        foretold[asset] = ReadForecast(Get<TZekGraphicButton>(Concat("GUITopLeft.btn_", asset)).Hint);
    p.EndTurn();
    for (const auto& [asset, stock] : foretold)
        EXPECT_NEAR(StrToIntDef(TextOf("GUITopLeft.lb_" + asset), 0), stock, 1) << asset;
}

TEST(Hud, BarsTellOfTheNationTheTurnAndTheMap) {
    Commander p({1024, 768});
    p.Start();
    const TFaction& player = *GameSim->PlayerFaction;
    EXPECT_EQ(TextOf("GUITopLeft.lb_Money"), std::to_string(player.GetMoney()));
    EXPECT_EQ(TextOf("GUITopRight.lb_Date"), "January 1001");

    p.LookAt(p.Region("Gatehorn"));
    ASSERT_FALSE(p.IsDrawn(p.Region("Crownharbour")));
    p.Press("F4");
    p.WaitFor("GUIMinistryIndustry");
    p.Click("GUITopLeft.btn_Flag");
    p.Wait(2);
    EXPECT_FALSE(IsLargeWindowOpen()) << "it would cover the capital";
    EXPECT_TRUE(p.IsDrawn(p.Region("Crownharbour")));
    p.Point(p.Region("Crownharbour"));
    p.Wait(2);
    EXPECT_NE(TextOf("GUIBottomLeft.lb_region_Supply"), "0");

    EXPECT_EQ(TextOf("GUIBottomLeft.lb_region_Terrain"), "Open Country");
    EXPECT_EQ(Get<TZekImage>("GUIBottomLeft.img_region_Weather").Hint, "Snow");

    p.Click("GUIBottomLeft.btn_FilterMenu");
    for (int overlay = 1; overlay <= 8; ++overlay) {
        p.Click(Concat("GUIBottomLeft.btn_Filter", overlay));
        EXPECT_EQ(Screen.Map.Overlay, overlay);
    }
    p.Press("5");
    p.Wait(2);
    EXPECT_TRUE(Get<TZekGraphicButton>("GUIBottomLeft.btn_Filter5").Checked);
    p.Click("GUIBottomLeft.btn_Filter0");
    EXPECT_EQ(Screen.Map.Overlay, 0);

    GameSim->PlayerFaction->ChangeComplexActorBuilt(Actor::FirstDraft, {.Count = 1});
    Display().RefreshWindow("TGUITopLeft");
    p.Wait(2);
    EndTurnAsForetold(p, {"Money", "Conscript", "EP"});
    EXPECT_THAT(Get<TZekGraphicButton>("GUITopLeft.btn_Money").Hint, HasSubstr("Upkeep of forces"));
    for (const char* asset : {"Money", "Conscript", "WSU", "Goods", "EP", "VP"})
        EXPECT_TRUE(AddsUp(Get<TZekGraphicButton>(Concat("GUITopLeft.btn_", asset)).Hint)) << asset;
    EXPECT_EQ(TextOf("GUITopRight.lb_Date"), "February 1001");
}

TEST(Hud, TheHintOfTheTrainsTellsThatHalfOfThemMustStayFreeForSupplies) {
    Commander p({1024, 768});
    p.Start();
    const TFaction& player = *GameSim->PlayerFaction;
    const int half = player.GetRailPool() / 2;
    const auto hintWith = [&](int inUse) {
        player.Caches.RailInUse = inUse;
        Display().RefreshWindow("TGUITopLeft");
        p.Wait(2);
        return Get<TZekGraphicButton>("GUITopLeft.btn_Rail").Hint;
    };
    EXPECT_THAT(hintWith(half - 1), HasSubstr("Trains carry all supplies, and @1 is left"));
    EXPECT_THAT(hintWith(half + 1), HasSubstr(Concat("Trains carry no supplies: that takes @", half)));
    EXPECT_THAT(hintWith(0), HasSubstr("Barges carry all supplies"));
}

TEST(Hud, InASimpleEconomyTheHintsForetellWhatRegionsYield) {
    Commander p({1024, 768});
    p.Start();
    rulEconomyMode = RuleMode::Simple;
    p.EndTurn();
    EndTurnAsForetold(p, {"Money", "Conscript", "WSU"});
}

TEST(Hud, EachTipStandsInOneLineOfItsBar) {
    Player p({1024, 768}, "fntUse120DPI = 1\r\n");
    auto& bar = Get<TZekLabel>("GUIProgress.lbTip");
    for (const std::string& tip : TipTexts) {
        bar.SetCaption(tip);
        EXPECT_EQ(bar.GetShownLines().size(), 1u) << tip;
    }
}

TEST(Hud, TheLongestMonthLeavesRoomForTheYear) {
    Commander p({1024, 768}, "fntUse120DPI = 1\r\n");
    p.Start();
    GameSim->CurrentTurn += 8;
    Display().RefreshWindow("TGUITopRight");
    p.Wait(2);
    EXPECT_THAT(p.Texts("GUITopRight"), testing::Contains("September 1001"));
}

TEST(Hud, MessagesAreListedAndRead) {
    Commander p({1366, 768});
    p.Start();
    p.EndTurn();
    p.EndTurn();
    ASSERT_TRUE(GameStates.IsInState(stGUIMsgBar));
    p.Click("GUIMsgBar.btnMsgCat1");
    EXPECT_EQ(TextOf("GUIMsgCat.lbTitle"), "Events");
    EXPECT_FALSE(GameStates.IsInState(stGUIMsgBar)) << "the list has taken its place";
    p.Click("GUIMsgCat.btnMsgCat1");
    EXPECT_EQ(CountOf(Screen.Messages.ShownMessages), GameSim->PlayerFaction->Events->Count());
    EXPECT_THAT(TextOf("GUIMsgCat.lbMsg1"), HasSubstr("Outrage at")) << "before the reports of the month";
    const auto inkOfFirst = [] { return Get<TZekLabel>("GUIMsgCat.lbMsg1").FontColor; };
    const TColor important = inkOfFirst();
    p.Click("GUIMsgCat.btnMsgCat2");
    EXPECT_EQ(TextOf("GUIMsgCat.lbMsg1"), GetLocalString("strMsgNone"));
    EXPECT_NE(inkOfFirst(), important);
    p.Click("GUIMsgCat.btnMsgCat1");

    // The sign of a message leads to its region as its line does.
    p.Click("GUIMsgCat.btnMsgCat6");
    const auto placeOf = [](int index) { return GameSim->PlayerFaction->Events->Get(index)->RegionUID; };
    const std::vector<int>& shown = Screen.Messages.ShownMessages;
    const auto sited = std::ranges::find_if(shown, [&](int index) { return placeOf(index) != NoUID; });
    ASSERT_NE(sited, shown.end());
    std::string place = RegionDefs.Get(placeOf(*sited))->Name;
    std::erase(place, ' ');
    const Player::Target region = p.Region(place);
    p.LookAt(p.Region("Gatehorn"));
    ASSERT_FALSE(p.IsDrawn(region));
    p.Click(Concat("GUIMsgCat.btnMsg", sited - shown.begin() + 1));
    p.Wait(2);
    EXPECT_TRUE(p.IsDrawn(region));

    p.Click("GUIMsgCat.btnMsgCat6"); // once more: all
    p.Click("GUIMsgCat.btnMsg1");
    EXPECT_EQ(TextOf("GUIMsgDetail.lbTitle"), "Outrage at Redferry");
    p.Click("GUIMsgCat.btnMsgCat6");
    Windows.Find(stGUIMsgCat)->Scroll(100); // the tables of the month are at the end
    p.Wait(1);
    p.Click("GUIMsgCat.btnMsg6");
    EXPECT_TRUE(GameStates.IsInState(stGUICustomReport)) << "one click leads from one page to the next";
    EXPECT_FALSE(GameStates.IsInState(stGUIMsgDetail));
    p.Press("Escape");
    EXPECT_FALSE(GameStates.IsInState(stGUICustomReport)) << "it lies in front";
    EXPECT_TRUE(GameStates.IsInState(stGUIMsgCat));
    const TRect word = Get<TZekLabel>("GUIMsgIcons.lbIdle").GetPlaceOnScreen();
    p.Click(TPoint{(word.Left + word.Right) / 2, (word.Top + word.Bottom) / 2 + 6});
    const TGroup* first = GetSelGroup();
    ASSERT_NE(first, nullptr) << "all is read, so the icon and its word lead to those without orders";
    SetSelGroup(Nation("STU").GetGroup(0)); // as an ally's may be
    p.Press("Escape");
    p.Click("GUIMsgIcons.btnMsg1");
    EXPECT_NE(GetSelGroup(), first) << "the next one, though the first still waits";
    for (int army = 0; !GetSelGroup()->IsNaval(); ++army) {
        ASSERT_LT(army, 20) << "fleets come after the armies";
        p.Click("GUIStackPanel.btnSentry");
        UnSelectGameElt();
        p.Wait(3);
        p.Click("GUIMsgIcons.btnMsg1");
    }

    // A long letter looks the same whether a long or a short one was read before it.
    TGameEvent letters[3];
    letters[0].Body = "Welcome.";
    for (int rule = 0; rule < 10; ++rule) {
        letters[1].Body += "Wipe your boots.\xA7";
        letters[2].Body += "Shut the gate.\xA7";
    }
    std::vector<int> heights;
    for (const int next : {1, 2, 0, 2}) {
        OpenMessage(letters[next]);
        heights.push_back(Get<TZekLabel>("GUIMsgDetail.lbText").GetTextHeight());
        CloseMessage();
    }
    EXPECT_EQ(heights[1], heights[3]);
    Screen.Selection.Message = nullptr;
}

/// The place of the card with that name, after scrolling to it.
std::string CardOf(Commander& p, const std::string& panel, const std::string& thing, std::string_view name) {
    while (!Get<TZekGraphicButton>(panel + ".btnArrowLeft").IsShownDisabled()) p.Click(panel + ".btnArrowLeft");
    for (int scrolls = 0; scrolls < 30; ++scrolls) {
        for (int place = 0; Widgets.Get<TZekLabel>(Concat(panel, ".lb", thing, place), Missing::Ignore); ++place)
            if (TextOf(Concat(panel, ".lb", thing, place)) == name) return Concat(panel, ".btn", thing, place);
        p.Click(panel + ".btnArrowRight");
    }
    throw std::runtime_error(Concat("no card of ", name));
}

const TGroup* FindGroupOfDef(std::string_view unitDef) {
    for (const TGroup* group : GameSim->PlayerFaction->Groups)
        if (group->Count() == 1 && group->GetUnit(0)->GetUnitDef().Name == unitDef && group->AllUnitsHaveValue())
            return group;
    return nullptr;
}

TEST(Hud, UnitsAreRaisedWhereTheyAreDroppedAndGather) {
    Commander p({1366, 768});
    p.Start();
    const TFaction& player = *GameSim->PlayerFaction;
    p.Press("U");
    p.Wait(2);
    const int money = player.GetBalanceValue(AssetMerchandise[Asset::Money]);

    p.LookAt(p.Region("Millbend"));
    // By the number of those that can be raised, which lies on its picture.
    p.Drag(ReplaceAll(CardOf(p, "GUIRecruitPanel", "Unit", "Line"), "btnUnit", "imgUnitback_FP"), p.Region("Millbend"));
    p.Wait(3);
    const TGroup* brigade = FindGroupOfDef("Line Brigade");
    ASSERT_NE(brigade, nullptr);
    EXPECT_EQ(brigade->GetStartRegionName(), "Millbend");
    EXPECT_LT(std::stoi(TextOf("GUITopLeft.lb_Money")), money);

    // It can be taken back. Whoever clicks it once more before it is gone from the screen hits what comes then.
    const int paid = player.GetBalanceValue(AssetMerchandise[Asset::Money]);
    p.Click(p.Group(brigade->GetName()));
    EXPECT_TRUE(GameStates.IsInState(stGUIInspector)) << "it belongs to the force now";
    p.Point(p.Group(brigade->GetName()));
    StrikeAndClick("Delete");
    p.Wait(3);
    EXPECT_EQ(TextOf("GUITopLeft.lb_Money"), std::to_string(money));
    p.Press("U");
    p.Wait(2);
    EXPECT_EQ(FindGroupOfDef("Line Brigade"), nullptr);
    EXPECT_EQ(player.GetBalanceValue(AssetMerchandise[Asset::Money]), money);
    EXPECT_LT(paid, money);

    // A Guard Brigade needs the capital, and says so elsewhere.
    const int spent = player.GetBalanceValue(AssetMerchandise[Asset::Money]);
    p.Drag(CardOf(p, "GUIRecruitPanel", "Unit", "Guards"), p.Region("Millbend"));
    p.Wait(3);
    EXPECT_EQ(FindGroupOfDef("Guard Brigade"), nullptr);
    EXPECT_EQ(TextOf("GUIStatusMsg.lbTitle"), GetLocalString("strUnitCap"));
    EXPECT_EQ(player.GetBalanceValue(AssetMerchandise[Asset::Money]), spent);
    p.Screenshot("recruits");

    // The sign of its arm stands for the unit as its picture does.
    std::string sign = CardOf(p, "GUIRecruitPanel", "Unit", "Line");
    sign.replace(sign.find("btnUnit"), std::string_view("btnUnit").size(), "btnNato");
    p.Click(CardOf(p, "GUIRecruitPanel", "Unit", "Guards"));
    p.Click(sign);
    EXPECT_EQ(Screen.Selection.Recruit, UnitDefs.Get(Id("uniLineBrigade")));

    // What is to gather in Straitguard is raised as near as it can be.
    p.Click("GUIRecruitPanel.btnRally2");
    EXPECT_EQ(TextOf("GUIRecruitPanel.lbRally"), "Straitguard");
    p.Click(CardOf(p, "GUIRecruitPanel", "Unit", "Line"));
    p.Click("GUIRecruitPanel.btnOrderUnit");
    p.Wait(3);
    const TGroup& gathering = *player.Groups[player.Groups.Count() - 1];
    EXPECT_EQ(gathering.GetStartRegionName(), "Lockspan");
    EXPECT_EQ(gathering.DelayedMoveTarget, Rgn("Straitguard"));
    for (int press = 0; press < 2; ++press) {
        p.Press("U");
        p.Wait(2);
    }
    EXPECT_EQ(TextOf("GUIRecruitPanel.lbRally"), "Straitguard") << "also for what is raised later in this turn";
    p.Click(CardOf(p, "GUIRecruitPanel", "Unit", "Line"));

    // Once Lockspan is full the button names another place.
    const auto readHint = [&] {
        p.Point("GUIRecruitPanel.btnOrderUnit");
        p.Wait(2);
        return Widgets.Get<TZekGraphicButton>("GUIRecruitPanel.btnOrderUnit")->Hint;
    };
    EXPECT_THAT(readHint(), testing::HasSubstr("Lockspan"));
    while (player.CanRecruitUnitIn(Rgn("Lockspan"), Id("uniLineBrigade")) == RecruitRefusal::None)
        ASSERT_TRUE(GameSim->PlayerFaction->CreateGroupWithUnit(Rgn("Lockspan"), Id("uniLineBrigade"), MarkUnit::Yes,
                                                                FreshUnit::Yes));
    Display().RefreshWindow("TGUIRecruitPanel");
    p.Point("GUITopLeft.lb_Money");
    p.Wait(2);
    EXPECT_THAT(readHint(), testing::Not(testing::HasSubstr("Lockspan")));
    const std::string card = CardOf(p, "GUIRecruitPanel", "Unit", "Guards");
    p.Click(card);
    p.Click("GUIRecruitPanel.btnOrderUnit");
    p.Wait(3);
    const TGroup* guards = FindGroupOfDef("Guard Brigade");
    ASSERT_NE(guards, nullptr);
    EXPECT_EQ(guards->GetStartRegionName(), "Crownharbour");
    const int uid = guards->UID, target = guards->DelayedMoveTarget;
    ASSERT_NE(target, NoUID);

    // They were the last of their kind: no other card takes their place, and another click raises nothing else.
    EXPECT_EQ(CardOf(p, "GUIRecruitPanel", "Unit", "Guards"), card);
    const int groups = player.Groups.Count();
    p.Click("GUIRecruitPanel.btnOrderUnit");
    p.Wait(3);
    EXPECT_EQ(player.Groups.Count(), groups);
    EXPECT_EQ(TextOf("GUIStatusMsg.lbTitle"), "Choose first what to raise.");
    for (int press = 0; press < 2; ++press) p.Press("U");
    p.Click(CardOf(p, "GUIRecruitPanel", "Unit", "Guards"));
    EXPECT_THAT(TextOf("GUIStatusMsg.lbTitle"), testing::HasSubstr("may raise no more now")) << "where it was";

    // However few can still be raised, the arrows lead to all cards.
    for (const auto& [kind, limit] : TDoubleList(player.Military.ForcePool))
        if (const int own = player.GetUnitDefCounts(kind); own > 0) GameSim->PlayerFaction->SetForcePool(kind, own);
    Display().RefreshWindow("TGUIRecruitPanel");
    p.Wait(2);
    CardOf(p, "GUIRecruitPanel", "Unit", "Battleships");

    p.Press("U");
    for (int turn = 0; turn < 6; ++turn) {
        p.EndTurn();
        const TGroup* group = GameSim->PlayerFaction->GetGroupByUID(uid);
        if (!group || group->StartSubSpace == target) return;
    }
    ADD_FAILURE() << "the guards never marched to where they gather";
}

TEST(Hud, DearerRiflesTakeThePlaceOfTheLineOnTheFirstPage) {
    Commander p({1024, 768});
    p.Start();
    TFaction& player = *GameSim->PlayerFaction;
    const auto list = [&] {
        std::vector<int> uids;
        for (const TRecruit& recruit : ListRecruits(player)) uids.push_back(recruit.Def->UID);
        return uids;
    };
    const int line = Id("uniLineBrigade"), rifles = Id("uniRifleBrigade");
    std::vector<int> expected = list();
    ASSERT_EQ(expected.front(), line);
    EXPECT_TRUE(UnitDefs.Get(expected.back())->IsSupportOnly());
    expected.front() = rifles;
    player.SetForcePool(line, 0);
    player.AddToForcePool(rifles, 10);
    EXPECT_EQ(list(), expected);
}

TEST(Hud, RecruitsAreReadyWhenTheirPanelSays) {
    Commander p({1366, 768});
    p.Start();
    TFaction& player = *GameSim->PlayerFaction;
    const TUnitDef& def = *UnitDefs.Get(Id("uniLineBrigade"));
    const int day = AssetMerchandise[Asset::Day], plain = player.GetUnitDefCost(def.UID).Days;
    const auto promise = [&] { return DescribeRecruitPrice(def, player, day, plain); };
    TRegionCmn& region = GameSim->Regions->GetItem(Rgn("Millbend"));
    for (TRegionCmn* each : *GameSim->Regions) each->PopBehaviour = Behaviour::Normal;

    const int counter = GameUIDCounter, groups = player.Groups.Count();
    player.SetMorale(100);
    EXPECT_EQ(promise(), "60");
    {
        const ScopedValue dockyardsHelp(bldNavalBaseNeeds, 1);
        EXPECT_EQ(DescribeRecruitPrice(*UnitDefs.Get(Id("uniFrigates")), player, day, 0), "120 to 180");
    }
    player.SetMorale(50);
    EXPECT_EQ(promise(), "60 to 90") << "a downcast nation trains slowly, unless its people's mood changes";
    region.PopBehaviour = Behaviour::Enthusiast;
    EXPECT_EQ(promise(), "60 to 90");
    EXPECT_EQ(GameUIDCounter, counter) << "looking changes nothing";
    EXPECT_EQ(player.Groups.Count(), groups);

    region.PopBehaviour = Behaviour::Normal;
    const TGroup* raised = player.CreateGroupWithUnit(region.UID, def.UID, MarkUnit::Yes, FreshUnit::Yes);
    ASSERT_TRUE(raised);
    EXPECT_EQ(raised->GetUnit(0)->GetRecoveryDays(), 66) << "ready at the end of the third turn";
}

TEST(Hud, ARightClickTakesBackTheRecruitsUnderTheMouse) {
    Commander p({1366, 768});
    p.Start();
    int uids[2];
    for (int& uid : uids) {
        const TGroup* recruits = GameSim->PlayerFaction->CreateGroupWithUnit(Rgn("Mistmoor"), Id("uniLineBrigade"),
                                                                             MarkUnit::Yes, FreshUnit::Yes);
        ASSERT_NE(recruits, nullptr);
        uid = recruits->UID;
    }
    p.Click("MAPMENU.SwitchMilitary");
    p.LookAt(Player::Region("Mistmoor"));
    p.Click(Player::Target("the first recruits", uids[0]), Player::Button::Right);
    p.Wait(2);
    EXPECT_EQ(GameSim->PlayerFaction->GetGroupByUID(uids[0]), nullptr);
    EXPECT_NE(GameSim->PlayerFaction->GetGroupByUID(uids[1]), nullptr) << "though they were ordered last";
}

TEST(Hud, PanelsAndNewsTakeTurnsInEveryModeOfTheMap) {
    Commander p({1366, 768});
    p.Start();
    p.Click("GUIMsgBar.btnMsgCat1");
    p.Select("First Army");
    p.Click("MAPMENU.ToSocial");
    p.Wait(2);
    const TRgnDecisionDef* possible = Screen.Selection.Decision;
    ASSERT_TRUE(possible);
    EXPECT_EQ(GameSim->PlayerFaction->CanTakeRegionDecision(Rgn("Lockspan"), possible->UID, GameSim->CurrentTurn,
                                                            DecisionCheck::NewRequest),
              DecisionCode::Valid)
        << "it opens with one for the regions in view";
    const TPoint first = p.Find("GUIDecisionsPanel.btnDecision0"), third = p.Find("GUIDecisionsPanel.btnDecision2");
    p.Point(first);
    p.Wait(2);
    const TRgnDecisionDef* chosen = Screen.Selection.Decision;
    p.Drag(first, TPoint{2 * third.X - first.X, first.Y - 80});
    EXPECT_EQ(Screen.Selection.Decision, chosen) << "it was only carried over the others";
    p.Click("MAPMENU.SwitchMilitary");
    p.Wait(2);
    for (const int news : {stGUIMsgCat, stGUIMsgIcons}) EXPECT_TRUE(GameStates.IsInState(news));

    p.Click("MAPMENU.SwitchMilitary");
    p.Click("GUIRecruitPanel.btnFilterMenu");
    p.Click("GUIRecruitPanel.btnFilter1");
    p.Wait(2);
    const std::string infantry = TextOf("GUIRecruitPanel.lbPanelTitle");
    p.Click("MAPMENU.SwitchEconomy");
    p.Press("U");
    p.LookAt(p.Region("Lockspan"));
    p.Drag(CardOf(p, "GUIRecruitPanel", "Unit", "Militia"), p.Region("Lockspan"));
    EXPECT_NE(FindGroupOfDef("Town Militia"), nullptr);
    p.Press("U");
    p.Click(p.Region("Lockspan"));
    EXPECT_TRUE(Screen.Selection.Structure);
    p.Press("Escape");
    EXPECT_FALSE(Screen.Selection.Structure);
    EXPECT_TRUE(GameStates.IsInState(stEconomy)) << "only the panel closes";
    p.Press("Space");
    EXPECT_TRUE(GameStates.IsInState(stMilitary)) << "where the force can be commanded";
    EXPECT_TRUE(GameStates.IsInState(stGUIStackPanel));

    p.EndTurn();
    p.Press("U");
    p.Wait(2);
    EXPECT_EQ(TextOf("GUIRecruitPanel.lbPanelTitle"), infantry) << "the filter lasts over the turns";
}

/// The treasury is almost empty from the second turn on.
void SpendAll(TGameFiles& game) {
    game.AddEvent("ChangeMoneyPool = -405");
}

TEST(Hud, TheBarTellsWhetherTheForcesWillGetTheirPay) {
    Commander p({1024, 768}, {}, "Narrows", SpendAll);
    p.Start();
    const auto hint = [] { return Get<TZekGraphicButton>("GUITopLeft.btn_Money").Hint; };
    const std::string warning = "Crowns lacking for that: @";
    EXPECT_THAT(hint(), testing::Not(HasSubstr(warning)));
    p.EndTurn();
    ASSERT_THAT(hint(), HasSubstr(warning));
    p.Point("GUITopLeft.btn_Money");
    p.Wait(20);
    p.Screenshot("unpaid");

    const int missing = std::atoi(hint().substr(hint().find(warning) + warning.size()).c_str());
    const int due = GameSim->PlayerFaction->GetUnitUpkeep().Money;
    p.Press("F4");
    p.WaitFor("GUIMinistryIndustry");
    const std::string next = TextOf("GUIMinistryIndustry.lbimg_Balance01");
    p.Press("Escape");
    p.EndTurn();
    EXPECT_EQ(next, std::to_string(GameSim->PlayerFaction->GetMoney())) << "what they don't get stays in the treasury";
    EXPECT_TRUE(FindNews("We could not pay the whole upkeep"));
    EXPECT_TRUE(FindNews(Concat("Paid for the upkeep of our forces. Crowns: ", due - missing, ".")));
}

TEST(Hud, WhatCannotBeHadIsRefusedWithItsReason) {
    Commander p({1024, 768}, "", "Narrows", SpendAll);
    p.Start();
    const auto expectRefusal = [&](const std::string& reason, const std::function<void()>& order) {
        const TFaction& player = *GameSim->PlayerFaction;
        const int money = player.GetBalanceValue(AssetMerchandise[Asset::Money]), groups = player.Groups.Count();
        order();
        p.Wait(3);
        EXPECT_THAT(TextOf("GUIStatusMsg.lbTitle"), testing::StartsWith(reason));
        EXPECT_EQ(player.GetBalanceValue(AssetMerchandise[Asset::Money]), money);
        EXPECT_EQ(player.Groups.Count(), groups);
    };
    p.Press("U");
    p.Wait(2);
    p.Click("GUITopLeft.btn_Flag");
    expectRefusal(GetLocalString("strUnitSpecificStrc"), [&] {
        p.Drag(CardOf(p, "GUIRecruitPanel", "Unit", "Fighters"), p.Region("Crownharbour"));
        EXPECT_EQ(TextOf("GUIInspector.lbTitle1"), "Fighter Wing") << "the map shows where these can be raised";
    });
    p.Press("U");
    p.EndTurn();
    p.Press("U");
    p.Wait(2);
    p.LookAt(p.Region("Millbend"));
    const std::string line = CardOf(p, "GUIRecruitPanel", "Unit", "Line");
    EXPECT_EQ(Get<TZekGraphicButton>(ReplaceEach(line, "btnUnit", "btnUnitPlate")).GetDefaultImage(),
              "single_unit_back_red.png");
    expectRefusal(GetLocalString("strNotEnoughAssetsUnits"), [&] { p.Drag(line, p.Region("Millbend")); });
    expectRefusal(GetLocalString("strNotEnoughAssetsUnits"), [&] { p.Click("GUIRecruitPanel.btnOrderUnit"); });
    p.Press("I");
    p.Wait(2);
    p.LookAt(p.Region("Mistmoor"));
    expectRefusal("Build Roads: We cannot afford it. It costs 25 crowns, 2 manufactures.",
                  [&] { p.Drag(CardOf(p, "GUIDecisionsPanel", "Decision", "Roads"), p.Region("Mistmoor")); });
}

TEST(Hud, ACtrlClickOnATownListsWhatIsBuiltThere) {
    Commander p({1024, 768});
    p.Start();
    p.Click("GUITopLeft.btn_Flag");
    p.Wait(5);
    const TRegion& capital = *GameSim->PlayerFaction->GetCapitalRegion();
    p.Hold("Ctrl");
    p.Click({"the capital", capital.GetCmn().Structures.GetMainStructure()->UID});
    p.Hold("");
    p.Wait(3);
    EXPECT_EQ(TextOf("GUIStructuresPanel.lbRegionTitle"),
              Concat("Built in Crownharbour (", capital.GetCmn().Structures.Count(), ")"));
    int supplies = 0;
    for (const TStructure* structure : capital.GetCmn().Structures)
        supplies += GetSupplyYield(*structure, SupplyType::General);
    EXPECT_EQ(supplies, capital.CalcSupplyProduction().Supply);
    p.Point("GUIStructuresPanel.btnStructure2");
    p.Wait(50);
    EXPECT_EQ(TextOf("GUIStructuresPanel.lbChosen"), TextOf("GUIStructuresPanel.lbStructure2"));
    p.Screenshot("structures");

    const TStrucDef& told = capital.GetCmn().Structures.GetStructure(2)->GetDef();
    const std::string longSentence = Concat("Then ", Join(Lines(90, "again"), " "), ".");
    const ScopedValue story(const_cast<TStrucDef&>(told).Text, "It is short. " + longSentence);
    p.Point("GUIStructuresPanel.btnStructure1");
    p.Point("GUIStructuresPanel.btnStructure2");
    p.Wait(3);
    EXPECT_THAT(TextOf("GUIStructuresPanel.lbChosenText"), testing::StartsWith("It is short.\xA7"))
        << "what fits is told";

    // What was looked at there leaves no empty panel behind in the economic mode.
    p.Click("GUIStructuresPanel.btnStructure2");
    p.Press("Escape");
    ASSERT_FALSE(GameStates.IsInState(stGUIStructuresPanel));
    p.Click("MAPMENU.SwitchEconomy");
    p.Wait(3);
    EXPECT_FALSE(FrontEnds.GetFED("ECONWIN")->Visible);
    p.Screenshot("economy-after");

    // There a click on the map chooses another region, and the list of this one closes.
    p.Hold("Ctrl");
    p.Click({"the capital", capital.GetCmn().Structures.GetMainStructure()->UID});
    p.Hold("");
    p.Wait(3);
    ASSERT_TRUE(GameStates.IsInState(stGUIStructuresPanel));
    p.Click(TPoint{200, 250}); // the sea
    p.Wait(3);
    EXPECT_FALSE(GameStates.IsInState(stGUIStructuresPanel));
}

TEST(Hud, ABuildingSiteFillsFromTurnToTurn) {
    Commander p({1366, 768});
    p.Start();
    p.Click("MAPMENU.SwitchEconomy");
    p.Click("MAPMENU.SwitchEconomy");
    p.Wait(3);
    EXPECT_LE(Get<TZekMainForm>("GUIStatusMsg").GetPlaceOnScreen().Bottom, FrontEnds.GetFED("ECONWIN")->Y)
        << "the notice leaves the prices free";
    p.LookAt(p.Region("Millbend"));
    const auto row = std::ranges::find(Screen.Rows.Buildings, Id("stcGrainFarm")) - Screen.Rows.Buildings.begin();
    const Player::Target farms("the farms", GetSlotUID(PanelSlot::ListRow, int(row)));
    p.Point(farms);
    p.Wait(40);
    const std::string hint = Screen.Tooltip;
    p.Drag(farms, p.Region("Millbend"));
    p.Wait(3);
    const TStructure& site =
        Need(GameSim->PlayerFaction->Regions->At(Rgn("Millbend")).FindStructureOfDef(Id("stcGrainFarm")), "site");
    EXPECT_THAT(hint, HasSubstr(Concat("Days of work: @", site.BuildDaysLeft)));
    p.Screenshot("site");
    const auto readPlate = [&] {
        const auto& structures = GameSim->Regions->GetItem(Rgn("Millbend")).Structures;
        p.LookAt(p.Region("Millbend"));
        p.Hold("Ctrl");
        p.Click({"the town", structures.GetMainStructure()->UID});
        p.Hold("");
        p.Wait(3);
        const std::string card = CardOf(p, "GUIStructuresPanel", "Structure", "Grain Farms");
        p.Screenshot("site-panel");
        return Get<TZekGraphicButton>(ReplaceEach(card, "btnStructure", "btnStructurePlate")).GetDefaultImage();
    };
    p.Click("MAPMENU.SwitchMilitary");
    EXPECT_EQ(readPlate(), "rgd_name_bgd_00.png");
    p.EndTurn();
    EXPECT_GT(readPlate(), "rgd_name_bgd_00.png");
}

TEST(Hud, TheCardOfADecisionTellsWhatItCostsThere) {
    Commander p({1366, 768});
    p.Start();
    p.LookAt(p.Region("Mistmoor"));
    TRgnDecisionDef& roads = RgnDecisionDefs.Edit(Id("rgdRoads"));
    const auto readPrice = [&] {
        p.Press("I");
        p.Wait(2);
        const std::string card = CardOf(p, "GUIDecisionsPanel", "Decision", "Roads");
        const std::string price = TextOf(ReplaceAll(card, "btnDecision", "lbNote"));
        p.Press("I");
        p.Wait(2);
        return price;
    };
    roads.Input.Abs = {.Money = 25};
    EXPECT_EQ(readPrice(), "-25 crowns");
    roads.Input.Rel.Money = 1000;
    roads.Output.RelBaseFlatValue = 3;
    EXPECT_EQ(readPrice(), "-30 crowns");
    roads.Output.RelBaseOwnRgnCityLevel = true;
    roads.TrsptLevelMax = TRgnDecisionDef::BestNetwork; // in towns too
    EXPECT_THAT(readPrice(), testing::MatchesRegex("from [0-9]+ crowns")) << "each town has its price";
}

TEST(Hud, DecisionsAreTakenAndPaidFor) {
    Commander p({1024, 768});
    p.Start();
    p.Press("I");
    p.Wait(2);
    p.LookAt(p.Region("Mistmoor"));
    const int region = p.Region("Mistmoor").RegionUID;
    ASSERT_EQ(GameSim->Regions->GetItem(region).TransportLvl, 1);
    const std::string money = TextOf("GUITopLeft.lb_Money");
    const std::string title = TextOf("GUIDecisionsPanel.lbPanelTitle"), left = TextOf("GUIDecisionsPanel.lbRGD_FP0");
    const Player::Target flag("the flag of the decision", GetSlotUID(PanelSlot::DecisionMark, 0));
    const auto build = [&] {
        p.Drag(CardOf(p, "GUIDecisionsPanel", "Decision", "Roads"), p.Region("Mistmoor"));
        p.Wait(3);
        EXPECT_NE(TextOf("GUITopLeft.lb_Money"), money);
        EXPECT_NE(TextOf("GUIDecisionsPanel.lbRGD_FP0"), left);
    };
    build();
    p.Screenshot("decision-flag");
    p.Click(flag, Player::Button::Right);
    p.Wait(3);
    EXPECT_FALSE(p.IsDrawn(flag)) << "taken back";
    EXPECT_EQ(TextOf("GUITopLeft.lb_Money"), money);
    EXPECT_EQ(TextOf("GUIDecisionsPanel.lbPanelTitle"), title);
    EXPECT_EQ(TextOf("GUIDecisionsPanel.lbRGD_FP0"), left);
    build();
    const std::string unspent = TextOf("GUITopLeft.lb_Money");
    p.Press("I");
    p.BeginHosting();
    p.WaitUntil("the second day", [] { return GameSim->Host->Day > 1; });
    EXPECT_EQ(TextOf("GUITopLeft.lb_Money"), unspent);
    for (int turn = 0; turn < 4; ++turn) p.EndTurn();
    EXPECT_EQ(GameSim->Regions->GetItem(region).TransportLvl, Transport::Road);
}

TEST(Hud, TheTollsAreChosenAndPaid) {
    Commander p({1366, 768});
    p.Start();
    for (int turn = 0; turn < 3; ++turn) p.EndTurn();
    const auto answer = [] { return GameSim->PlayerFaction->GetComplexActor(5049, "GatehornTolls").Count; };
    p.Press("Ctrl+F9"); // what has no answer yet is put to him first
    ASSERT_TRUE(GameStates.IsInState(stMultiChEvt));
    p.Wait(3);
    const int money = GameSim->PlayerFaction->GetMoney();
    GameSim->PlayerFaction->SetMoney(40);
    p.Click("GUIMultiChoiceWin.btnChoice1");
    EXPECT_EQ(answer(), 1) << "the taxes may still bring the money";
    EXPECT_THAT(Screen.Status.Text, testing::StartsWith("We lack 60 crowns"));
    EXPECT_THAT(p.Texts("GUIMultiChoiceWin"), testing::Contains(testing::StartsWith("We lack 60 crowns")));
    GameSim->PlayerFaction->SetMoney(money);
    p.Click("GUIMultiChoiceWin.btnChoice1");
    p.Click("GUIMultiChoiceWin.btnChoice1");
    EXPECT_EQ(answer(), 1);
    EXPECT_THAT(Screen.Status.Text, testing::StartsWith("Your choice counts"));
    p.Screenshot("tolls");
    p.Click("GUIMultiChoiceWin.btnChoice1");
    EXPECT_EQ(answer(), 0) << "taken back";
    EXPECT_EQ(Screen.Status.Text, "");
    p.Click("GUIMultiChoiceWin.btnChoice1");
    EXPECT_TRUE(CloseMessage());
    EXPECT_FALSE(GameStates.IsInState(stMultiChEvt)) << "it would hide the page of another message";

    p.Click("GUITopRight.btn_act_SaveTurn");
    p.Press("Escape");
    p.Click("GUIMainMenu.btnContinue");
    p.Wait(30);
    EXPECT_EQ(answer(), 1) << "after loading";
    const int vp = GameSim->PlayerFaction->GetVP();
    p.EndTurn();
    EXPECT_THAT(vp - GameSim->PlayerFaction->GetVP(), testing::Gt(-40));
    EXPECT_TRUE(FindNews("paid the League its tolls"));
}

TEST(Hud, TheForceThatIsShownHasATabHoweverManyStandBesideIt) {
    Commander p({1366, 768});
    p.Start();
    TGroup* last = nullptr;
    for (int force = 0; force < 8; ++force)
        last = GameSim->PlayerFaction->CreateGroupWithUnit(Rgn("Mistmoor"), Id("uniLineBrigade"), MarkUnit::No,
                                                           FreshUnit::No);
    last->CustomName = "Rear";
    SetSelGroup(last);
    p.Wait(5);
    EXPECT_THAT(p.Texts("GUIStackPanel"), testing::Contains("Rear +2")) << "and how many have none";
    p.Screenshot("eight-forces");
}

TEST(Hud, SilenceRefusesTheTolls) {
    Commander p({1024, 768});
    p.Start();
    for (int turn = 0; turn < 4; ++turn) p.EndTurn();
    EXPECT_TRUE(FindNews(GetLocalString("strTollsRefused")));
}

TEST(Hud, LessonsHavePagesAndAPointer) {
    Commander p({1024, 768}, "", "Lesson1");
    p.Click("GUIMainMenu.btnContinue");
    p.WaitFor("GUITutorWin");
    EXPECT_EQ(TextOf("GUITutorWin.lbTitle"), "Your kingdom");
    p.Screenshot("lesson1");
    p.Wait(5);
    const auto topOfNext = [] { return Get<TZekGraphicButton>("GUITutorWin.btnRight").AbsoluteY; };
    const int top = topOfNext();

    // Who closes it too soon is told how to come back.
    p.Click("GUITutorWin.btnClose");
    p.Wait(2);
    EXPECT_EQ(Screen.Status.Text, GetLocalString("strLessonGoesOn"));
    p.Click("GUIMsgBar.btnMsgCat1");
    p.WaitFor("GUIMsgCat.imgLineMsg1");
    p.Click("GUIMsgCat.imgLineMsg1");
    p.WaitFor("GUITutorWin");
    p.Click("GUIMsgCat.btnClose");
    p.Wait(5);

    p.Click("GUITutorWin.btnRight");
    p.Wait(5);
    EXPECT_EQ(TextOf("GUITutorWin.lbTitle"), "On the march");
    EXPECT_EQ(topOfNext(), top) << "a second click meets it again";

    // The army is dropped on the pointer itself, which follows the map.
    const auto& pointer = Get<TZekGraphicButton>("GUITutorWin.btnExtraImage");
    const int place = pointer.AbsoluteX;
    constexpr int tip = 20;
    p.Screenshot("lesson2");
    const TPoint middle{RenderInfos.ScreenWidth / 2 - int(RenderInfos.OffsetX),
                        RenderInfos.ScreenHeight / 2 - int(RenderInfos.OffsetY)};
    p.LookAt(p.Region("Redferry"));
    p.Wait(2);
    EXPECT_LT(pointer.AbsoluteX, place);
    Display().CentreMap(middle.X, middle.Y);
    p.Wait(2);
    p.Drag(p.Group("Army of the River"), TPoint{pointer.AbsoluteX + tip, pointer.AbsoluteY + tip});
    const TGroup& army = Commander::Force("Army of the River");
    EXPECT_THAT(army.Path, Contains(Rgn("Lockspan")));
    p.Wait(2);
    EXPECT_EQ(pointer.GetDefaultImage(), "blank") << "it is done";
    constexpr int counter = 72;
    const TPoint goal = GetGroupPlaces(army).End;
    EXPECT_LT(RenderInfos.GetPlaceInView({goal.X + counter, goal.Y}).X, Get<TZekMainForm>("GUIInspector").AbsoluteX)
        << "its goal stays in sight";

    p.Click("GUITutorWin.btnRight");
    p.Wait(5);
    EXPECT_EQ(TextOf("GUITutorWin.lbTitle"), "Ending the turn");
    EXPECT_EQ(pointer.AbsoluteX, 1024 - 131);
    EXPECT_TRUE(Get<TZekGraphicButton>("GUITutorWin.btnRight").IsShownDisabled());
    p.Screenshot("lesson3");
    p.Click("GUITutorWin.btnArrowRight");
    p.Wait(2);
    EXPECT_GT(Get<TZekMainForm>("GUITutorWin").AbsoluteX, 400);
    p.Click("GUITutorWin.btnArrowLeft");
    p.Wait(2);
    EXPECT_LT(Get<TZekMainForm>("GUITutorWin").AbsoluteX, 50);
}

TEST(Hud, TheArrowOfALessonLiesBelowTheBarsAndTakesNoFigureFromThem) {
    Player p({1366, 768});
    p.Click("GUIMainMenu.btnContinue");
    p.Wait(2);
    p.Click("GUIMsgIcons.btnMsg1");
    p.Wait(10);
    const auto& arrow = Get<TZekGraphicButton>("GUITutorWin.btnExtraImage");
    const auto& money = Get<TZekLabel>("GUITopLeft.lb_Money");
    constexpr int around = 8;
    Display().CentreMap(RenderInfos.CentreX + arrow.AbsoluteX - money.AbsoluteX + around,
                        RenderInfos.CentreY + arrow.AbsoluteY - money.AbsoluteY + around);
    p.Wait(2);
    p.Press("F8");
    p.Wait(3);
    p.Screenshot("lesson-below-bars");
    EXPECT_TRUE(p.FindText(money.GetCaption()));
}

TEST(Hud, ALessonStepsAsideForThePanelsOfAForceAndComesBack) {
    Commander p({1024, 768}, "", "Lesson1");
    p.Start();
    p.Click("GUITutorWin.btnArrowRight");
    p.Wait(5);
    const auto placeOf = [](const char* form) { return Get<TZekMainForm>(form).GetPlaceOnScreen(); };
    const TRect home = placeOf("GUITutorWin");
    p.Click(p.Group("Army of the River"));
    p.Wait(10);
    constexpr int shadow = 12;
    const TRect page = placeOf("GUITutorWin");
    EXPECT_GT(home.Right, placeOf("GUIInspector").Left);
    EXPECT_LE(page.Right - shadow, placeOf("GUIInspector").Left);
    EXPECT_LE(page.Bottom - shadow, placeOf("GUIStackPanel").Top);
    p.Find(p.Group("Army of the River")); // can be taken hold of
    p.Screenshot("lesson-aside");
    p.Press("Escape");
    p.Wait(10);
    EXPECT_EQ(placeOf("GUITutorWin").Right, home.Right);
}

TEST(Hud, AnArmyAboardAFleetStaysInTheList) {
    Commander p({1366, 768});
    p.Start();
    TGroup &fleet = Commander::Force("Transport Fleet"), &army = Commander::Force("Royal Army");
    ASSERT_TRUE(fleet.AddGroup(army, FreeEmpty::Yes));
    GameSim->PlayerFaction->Regions->At(Rgn("WesternShore")).MoveGroupInto(fleet);
    fleet.SetDestination(fleet.StartSubSpace);
    fleet.Update(UpdateLevel::Full);
    Display().RefreshWindow("TGUIArmyOutliner");
    p.Wait(2);
    EXPECT_EQ(TextOf("GUIArmyOutliner.lbLeaderName01"), "Aboard ship");
    p.Click("GUIArmyOutliner.btLeaderFace01");
    EXPECT_EQ(GetSelGroup(), &fleet);
    EXPECT_NO_THROW(p.Find(p.Group("Royal Army")));
}

TEST(Hud, ArmiesAndFiguresStandBesideTheMap) {
    Commander p({1366, 768});
    p.Start();
    // A jump that would leave a counter under the list stops beside it.
    constexpr int underList = 40;
    const TPoint army = GetGroupPlaces(Commander::Force("Royal Army")).Start;
    Display().CentreMap(army.X + RenderInfos.ScreenWidth / 2 - underList,
                        army.Y + RenderInfos.ScreenHeight / 2 -
                            Get<TZekMainForm>("GUIArmyOutliner").GetPlaceOnScreen().Top);
    p.Wait(2);
    EXPECT_NO_THROW(p.Find(p.Group("Royal Army")));
    // Nor does the panel that opens beside the map lie on the counter that was clicked.
    const TPoint other = GetGroupPlaces(Commander::Force("Second Army")).Start;
    Screen.Map.Jump = {.Middle = {other.X + 40 - RenderInfos.ScreenWidth / 2 + 150, other.Y + 90}};
    p.Wait(2);
    p.Click(p.Group("Second Army"));
    p.Wait(3);
    EXPECT_NO_THROW(p.Find(p.Group("Second Army")));
    p.Press("Escape");
    // Where the player has scrolled himself he also is after the turn.
    for (int step = 0; step < 3; ++step) p.Press("Right");
    const TPoint view{RenderInfos.CentreX, RenderInfos.CentreY};
    p.EndTurn();
    EXPECT_EQ((TPoint{RenderInfos.CentreX, RenderInfos.CentreY}), view);
    EXPECT_EQ(TextOf("GUIArmyOutliner.lbLeaderArmy01"), "Royal Army");
    EXPECT_EQ(TextOf("GUIArmyOutliner.lbCorps0102"), "Second Army");
    p.Click("GUIArmyOutliner.btLeaderFace01");
    ASSERT_NE(GetSelGroup(), nullptr);
    EXPECT_EQ(GetSelGroup()->GetName(), "Royal Army");
    p.Wait(2);
    for (const char* panel : {"GUIStackPanel", "GUIInspector"})
        EXPECT_EQ(Get<TZekMainForm>(panel).GetPlaceOnScreen().Right, 1366) << panel << " leaves no strip of the map";
    p.Click("GUIArmyOutliner.btCorps0102");
    EXPECT_TRUE(GetSelGroup()->IsHQStack());
    p.Click("GUIArmyOutliner.btLeaderStar01");
    p.Wait(2);
    EXPECT_EQ(TextOf("GUIArmyOutliner.lbLeaderNameRedux01"), "Thornevale");
    EXPECT_LT(Get<TZekLabel>("GUIArmyOutliner.lbLeaderNameRedux01").Top, Get<TZekMainForm>("GUIArmyOutliner").Height)
        << "it follows below the heading, inside the panel";
    p.Click("GUIArmyOutliner.btLeaderStarRedux01");
    p.Wait(2);
    EXPECT_EQ(TextOf("GUIArmyOutliner.lbLeaderName01"), "Thornevale");

    const std::vector<TStructure*> industry =
        GameSim->PlayerFaction->ListStructuresOfSubKind(3, ActiveOrUnbuiltOnly::No);
    ASSERT_FALSE(industry.empty());
    industry.front()->UpdateActiveState(Activate::No);
    p.Click("MAPMENU.SwitchEconomy");
    p.Wait(5);
    EXPECT_THAT(TextOf("GUITopBarUpg.lbMMI3"), HasSubstr("(1)"));
    EXPECT_THAT(Get<TZekGraphicButton>("GUITopBarUpg.btnMultiModeIndic3").Hint, HasSubstr(industry.front()->Name));
    p.Screenshot("economy");
    p.Click("MAPMENU.SwitchDiplomacy");
    p.Wait(5);
    p.Screenshot("diplomacy");
    p.Click("MAPMENU.ToSocial");
    p.Wait(5);
    p.Screenshot("social");
}

TEST(Hud, AnArmyWhoseCommanderFellStaysInTheList) {
    Commander p({1366, 768});
    p.Start();
    TGroup& army = Commander::Force("Royal Army");
    army.GetGHQUnit()->DropGHQStatus();
    army.Update(UpdateLevel::Full);
    Display().RefreshWindow("TGUIArmyOutliner");
    p.Wait(2);
    EXPECT_EQ(TextOf("GUIArmyOutliner.lbLeaderArmy01"), "Royal Army") << "another has taken over";

    TGroup* others =
        FirstWhere(army.GetFaction()->Groups, [&](const TGroup& group) { return &group != &army && group.IsLand(); });
    for (TUnit* unit : army.Units.Snapshot())
        if (unit->HasLeader()) others->AddUnit(*unit, UpdateLevel::Full);
    army.Update(UpdateLevel::Full);
    Display().RefreshWindow("TGUIArmyOutliner");
    p.Wait(2);
    p.Screenshot("army-without-commander");
    EXPECT_EQ(TextOf("GUIArmyOutliner.lbLeaderName01"), "No general");
    p.Click("GUIArmyOutliner.btLeaderFace01");
    EXPECT_EQ(GetSelGroup(), &army);
}

TEST(Hud, AnAnimalLeadsToTheFiguresOfTheColonies) {
    Commander p({1366, 768});
    p.StartNew(2);
    p.Wait(60);
    EXPECT_EQ(TextOf("GUITutorWin.lbTitle"), "The First Consul's task for you");
    EXPECT_THAT(Get<TZekGraphicButton>("GUIMsgIcons.btnMsg1").Hint, testing::Not(HasSubstr("task"))) << "it is read";
    p.Click("GUITutorWin.btnRight");
    p.Wait(2);
    EXPECT_NE(TextOf("GUIMsgIcons.lbIdle"), GetLocalString("strGUIMSG_ToRead")) << "so is the next page";
    p.Click("GUITutorWin.btnClose");
    p.LookAt(p.Region("Redclay"));
    p.Click({"the lion", GetSlotUID(PanelSlot::ColonialMode)});
    p.Wait(5);
    ASSERT_TRUE(GameStates.IsInState(stColonial));
    p.Screenshot("colonial");
    EXPECT_EQ(TextOf("GUITopBarUpg.lbMMI1"), "Spheres 0");
    EXPECT_EQ(TextOf("GUITopBarUpg.lbMMI2"), "Revolts 0");
    EXPECT_EQ(TextOf("GUITopBarUpg.lbMMI3"), "Colonies 1");
    EXPECT_THAT(Get<TZekGraphicButton>("GUITopBarUpg.btnMultiModeIndic3").Hint, HasSubstr("Dry Coast"));
}

/// With the mouse on each in turn, until its hint shows.
void ReadHints(Commander& p, const Lines& widgets) {
    for (const std::string& widget : widgets) {
        p.Point(widget);
        p.Wait(25);
        EXPECT_TRUE(GameStates.IsInState(stGUITooltip)) << widget;
        const auto& box = Get<TZekMainForm>("GUITooltip");
        EXPECT_GE(box.AbsoluteX, 0) << widget;
        EXPECT_GE(box.AbsoluteY, 0) << widget;
        EXPECT_LE(box.AbsoluteX + box.Width, RenderInfos.ScreenWidth) << widget;
        EXPECT_LE(box.AbsoluteY + box.Height, RenderInfos.ScreenHeight) << widget;
    }
}

TEST(Hud, HintsStayOnTheScreenAndLookingChangesNothing) {
    Commander p({1024, 768});
    p.Start();
    const std::string before = SavedGameText();
    ReadHints(p, {"GUITopLeft.btn_Morale", "GUITopLeft.btn_VP", "GUITopLeft.btn_Money", "GUITopLeft.btn_Goods",
                  "GUITopBarUpg.btnMultiModeIndic1", "GUIMsgIcons.btnMsg1"});
    p.Press("U");
    p.Wait(3);
    ReadHints(p, {"GUIRecruitPanel.btnUnit0", "GUIRecruitPanel.btnUnit4"});
    p.Click("GUIRecruitPanel.btnUnit1");
    p.Press("I");
    p.Wait(3);
    ReadHints(p, {"GUIDecisionsPanel.btnDecision2"});
    p.Press("I");
    for (const char* mode : {"SwitchEconomy", "SwitchDiplomacy", "ToSocial", "SwitchMilitary"}) {
        p.Click(Concat("MAPMENU.", mode));
        p.Wait(3);
    }
    EXPECT_EQ(SavedGameText(), before);
}

} // namespace
