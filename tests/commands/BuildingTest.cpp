// Building, switching structures, and regional decisions, ordered as a player does it and followed through the hosted
// turns; in both interfaces.
#include "commands/UPanelSlots.h"
#include "commands/UScreen.h"
#include "commands/states/UGameStates.h"
#include "foundation/display/UFrontEndVars.h"
#include "gui/UFrontEnd.h"
#include "gui/UZekButton.h"
#include "rules/URegionDecisionsDef.h"
#include "support/screen/Commander.h"
#include "support/screen/Seen.h"
#include "support/world/World.h"

using testing::Contains;
using testing::Not;

namespace {

enum class Interface { Windows, Panels };

class Building : public testing::TestWithParam<Interface> {
protected:
    Building() { P.Start(); }

    static TFaction& Me() { return *GameSim->PlayerFaction; }
    static int GetMoney(int asset) { return Me().GetBalanceValue(AssetMerchandise[asset]); }

    /// Its plate in the panel that is open, which scrolls there.
    Player::Target Row(std::string name, const std::vector<int>& rows, int uid, const std::string& panel) {
        const int row = int(std::ranges::find(rows, uid) - rows.begin());
        if (row == CountOf(rows)) throw TFault(Concat(name, " is not listed"));
        const TFrontEndDef& def = *FrontEnds.GetFED(panel);
        P.RepeatUntil(
            name, [&] { return row < def.ScrollPos + def.Capacity; }, [&] { P.Click(panel + ".ScrollRight"); });
        P.RepeatUntil(name, [&] { return row >= def.ScrollPos; }, [&] { P.Click(panel + ".ScrollLeft"); });
        return {std::move(name), GetSlotUID(PanelSlot::ListRow, row)};
    }
    Player::Target BuildingRow(std::string_view def) {
        return Row(std::string(def), Screen.Rows.Buildings, Id(Concat("stc", def)), "ECONWIN");
    }
    Player::Target DecisionRow(std::string_view def, const std::string& panel) {
        return Row(std::string(def), Screen.Rows.Decisions, Id(Concat("rgd", def)), panel);
    }

    /// In the panel of its region.
    Player::Target StructureRow(const TStructure& structure) {
        return Row(structure.Name, Screen.Rows.Structures, structure.UID, "ECONWIN");
    }
    Player::Target Switch(const TStructure& structure) {
        const int row = IndexOfSlot(PanelSlot::ListRow, StructureRow(structure).ThingUID);
        return {"the switch of " + structure.Name, GetSlotUID(PanelSlot::StructureSwitch, row)};
    }

    /// The first mark of what that region yields.
    int FindResource(int region) const {
        for (const auto& thing : P.GetThings())
            if (IndexOfSlot(PanelSlot::Resource, thing->UID) >= 0 && thing->Subspace == region) return thing->UID;
        throw TFault("The region yields nothing.");
    }

    static TStructure* Find(std::string_view region, std::string_view def) {
        return GameSim->Regions->GetItem(Rgn(region)).Structures.FindByDef(Id(Concat("stc", def)));
    }
    /// Into a map mode, and there to what can be ordered.
    void OpenList(const std::string& command) {
        P.Click(command);
        if (!GameStates.IsBuildingSubMode()) P.Click(command);
    }

    /// The name plate of what is built there last, in the panel of the region.
    std::string PlateOfSite(std::string_view region) {
        Screen.Selection.Region = Me().Regions->Find(Rgn(region));
        GameStates.Show(stGUIStructuresPanel, true);
        P.Wait(2);
        EXPECT_FALSE(GameStates.IsInState(stGUIMsgBar)) << "it would lie under the panel";
        Screenshot(Concat("site-", GameSim->CurrentTurn));
        const int last = Screen.Selection.Region->GetCmn().Structures.Count() - 1;
        const std::string name = Concat("GUIStructuresPanel.btnStructurePlate", last);
        const std::string plate = Get<TZekGraphicButton>(name).GetDefaultImage();
        GameStates.Show(stGUIStructuresPanel, false);
        return plate;
    }

    static bool IsClassic() { return GetParam() == Interface::Panels; }
    void Screenshot(std::string_view name) const { P.Screenshot(Concat(IsClassic() ? "classic-" : "", name)); }

    Commander P{{1024, 768}, "", "Narrows", IsClassic() ? ClassicPanels : std::function<void(TGameFiles&)>()};
};
INSTANTIATE_TEST_SUITE_P(Both, Building, testing::Values(Interface::Windows, Interface::Panels),
                         [](const auto& test) { return test.param == Interface::Windows ? "Windows" : "Panels"; });

} // namespace

TEST_P(Building, AFisheryIsBuiltAndAnotherIsCancelledAndCostsNothing) {
    OpenList("MAPMENU.SwitchEconomy");
    const std::size_t all = Screen.Rows.Buildings.size();
    P.Click({"the farms", GetSlotUID(PanelSlot::BuildFilter, 1)});
    EXPECT_LT(Screen.Rows.Buildings.size(), all);

    const int capital = GetMoney(Asset::Capital);
    P.LookAt(P.Region("Fenhollow"));
    const Player::Target plate = BuildingRow("Fishery");
    P.Click(plate);
    P.Wait(3);
    EXPECT_EQ(GameSim->Regions->GetItem(Rgn("Fenhollow")).OverlayColour1, colEco_CanBeBuild);
    EXPECT_EQ(GameSim->Regions->GetItem(Rgn("Sandstep")).OverlayColour1, colEco_CanNotBeB);
    P.Drag(plate, P.Region("Sandstep"));
    EXPECT_FALSE(Find("Sandstep", "Fishery"));
    EXPECT_EQ(Screen.Status.Text, "Fishery: The region has no unused site of the resource that it needs.");
    P.Drag(plate, P.Region("Fenhollow"));
    const TStructure* fishery = Find("Fenhollow", "Fishery");
    ASSERT_TRUE(fishery) << Screen.Status.Text;
    EXPECT_EQ(Screen.Status.Text, "Fishery will be built in Fenhollow.");
    EXPECT_TRUE(fishery->IsNotStarted());
    const int afterOne = GetMoney(Asset::Capital);
    EXPECT_LT(afterOne, capital);
    Screenshot("building-ordered");

    // A second one, elsewhere, is given up again.
    int other = NoUID;
    for (const TRegionDef* def : RegionDefs)
        if (other == NoUID && def->UID != Rgn("Fenhollow") &&
            Me().CanBuildStructure(def->UID, *StrucDefs.Get(Id("stcFishery"))) == BuildCode::Allowed)
            other = def->UID;
    ASSERT_NE(other, NoUID);
    const std::string place = RegionDefs.Get(other)->Name;
    P.LookAt(P.Region(place));
    P.Drag(BuildingRow("Fishery"), P.Region(place));
    const TStructure* ordered = Screen.Selection.Structure;
    ASSERT_TRUE(ordered && ordered->GetRegionUID() == other) << place << ": " << Screen.Status.Text;
    const int uid = ordered->UID;
    EXPECT_LT(GetMoney(Asset::Capital), afterOne);
    P.Click("MAPMENU.SwitchEconomy");
    Screenshot("building-cancel");
    P.Click(Switch(*ordered));
    EXPECT_FALSE(Me().GetStructureByUID(uid));
    EXPECT_EQ(GetMoney(Asset::Capital), afterOne);
    // Where the cards are, a right click does it.
    OpenList("MAPMENU.SwitchEconomy");
    P.Drag(BuildingRow("Fishery"), P.Region(place));
    EXPECT_LT(GetMoney(Asset::Capital), afterOne);
    P.Click(P.Region(place), Player::Button::Right);
    EXPECT_EQ(GetMoney(Asset::Capital), afterOne) << Screen.Status.Text;

    Lines plates;
    for (int turn = 0; turn < 4 && !Find("Fenhollow", "Fishery")->IsBuilt(); ++turn) {
        if (!IsClassic()) plates.push_back(PlateOfSite("Fenhollow"));
        P.EndTurn();
    }
    EXPECT_GE(CountOf(plates), IsClassic() ? 0 : 2);
    EXPECT_EQ(std::ranges::adjacent_find(plates, std::greater_equal()), plates.end())
        << "it fills with each turn: " << Join(plates, " ");
    EXPECT_TRUE(Find("Fenhollow", "Fishery")->IsBuilt());
    EXPECT_FALSE(Me().GetStructureByUID(uid));
}

TEST_P(Building, ARightClickTakesBackRecruits) {
    P.LookAt(P.Region("Mistmoor"));
    GameStates.ShowRecruits();
    const int crowns = GetMoney(Asset::Money), brigades = Me().GetUnitDefCounts(Id("uniLineBrigade"));
    const TGroup* recruits =
        Me().CreateGroupWithUnit(Rgn("Mistmoor"), Id("uniLineBrigade"), MarkUnit::Yes, FreshUnit::Yes);
    ASSERT_TRUE(recruits);
    const int uid = recruits->UID;
    Me().RefreshUnitDefCounts();
    Me().UpdateBalance();
    ASSERT_LT(GetMoney(Asset::Money), crowns);
    P.Click(P.Region("Mistmoor"), Player::Button::Right);
    EXPECT_FALSE(Me().GetGroupByUID(uid));
    EXPECT_EQ(GetMoney(Asset::Money), crowns);
    EXPECT_EQ(Me().GetUnitDefCounts(Id("uniLineBrigade")), brigades) << "they can be raised again";
    EXPECT_EQ(Screen.Status.Text, "The unit will not be raised.");
    EXPECT_EQ(GameStates.GetPlanning(), TGameStatesHandler::Planning::Recruits) << "others can be raised";
}

TEST_P(Building, AWorksShowsWhatItNeedsAndIsSwitchedOff) {
    P.LookAt(P.Region("Millbend"));
    P.Click("MAPMENU.SwitchEconomy");
    P.DoubleClick({"the iron", FindResource(Rgn("Ironcrest"))});
    EXPECT_TRUE(GameStates.IsInState(stLandTradeBox)) << "its market";
    GameStates.Show(stLandTradeBox, false);
    P.Wait(2);
    P.Click(P.Region("Millbend"));
    const TStructure* works = Find("Millbend", "Steelworks");
    ASSERT_TRUE(works && works->IsActive());
    P.Point(StructureRow(*works));
    P.Wait(60);
    if (!IsClassic()) {
        const std::string hint = Join(P.Texts("GUITooltip"), "\n");
        for (const char* part : {"Iron", "Coal", "Steel", "Staff:"}) EXPECT_THAT(hint, testing::HasSubstr(part));
    }
    EXPECT_THAT(P.Texts("ECONWIN"), Contains(testing::HasSubstr("Staff in all: 48/48")));
    Screenshot("works");
    // Its furnaces could be rebuilt.
    const int row = IndexOfSlot(PanelSlot::ListRow, StructureRow(*works).ThingUID);
    for (const int path : {UpgradePath::First, UpgradePath::None}) {
        P.Click({"the rebuilding", GetSlotUID(PanelSlot::StructureUpgrade, row)});
        EXPECT_EQ(works->UpgradeOrder, path) << Screen.Status.Text;
    }
    const TDoubleList stocks = std::exchange(Me().Economy.Stocks, {});
    Me().UpdateBalance();
    P.Click({"the rebuilding", GetSlotUID(PanelSlot::StructureUpgrade, row)});
    EXPECT_EQ(works->UpgradeOrder, UpgradePath::None);
    EXPECT_THAT(Screen.Status.Text, testing::StartsWith("You can't pay for this structure upgrade. Lacking: "));
    Me().Economy.Stocks = stocks;
    Me().UpdateBalance();
    P.Click(Switch(*works));
    EXPECT_FALSE(works->IsActive());
    P.EndTurn();
    EXPECT_FALSE(Find("Millbend", "Steelworks")->IsActive());
}

TEST_P(Building, NothingIsBuiltInUnknownLandAndThePlayerIsToldWhy) {
    OpenList("MAPMENU.SwitchEconomy");
    P.LookAt(P.Region("Reedbend"));
    P.Drag(BuildingRow("Fishery"), P.Region("Reedbend"));
    EXPECT_EQ(Screen.Status.Text, GetLocalString("strNoStrucInUnknown"));
}

TEST_P(Building, AMissionIsListedAsLongAsItsFamilyHasPlaces) {
    const int mission = Id("stcMission");
    std::vector<int>& counts = Me().Economy.StrucCounts;
    counts.resize(StrucDefs.Count());
    counts[mission] = Me().GetStructurePoolMax(mission);
    OpenList("MAPMENU.SwitchEconomy");
    EXPECT_GT(Me().GetFamilyLeftToBuild(mission, HideUnlisted::No), 0);
    EXPECT_THAT(Screen.Rows.Buildings, Contains(mission));
}

TEST_P(Building, AMissionBringsNoInfluenceWhereOursIsAtItsLimit) {
    const TStrucDef& mission = *StrucDefs.Get(Id("stcMission"));
    Me().Regions->At(Rgn("Palmreach")).ColonialCP = mission.ColCPChgCap;
    OpenList("MAPMENU.SwitchEconomy");
    P.LookAt(P.Region("Palmreach"));
    Screen.Selection.Building = &mission;
    P.Point(P.Region("Palmreach"));
    P.Wait(60);
    if (!IsClassic()) EXPECT_THAT(Screen.Tooltip, testing::HasSubstr("But it brings no influence above 45."));
    Screenshot("mission-hint");
}

TEST_P(Building, TheHintKnowsWhichOfTwoWorksIsFinishedTooLateToBringInfluence) {
    if (IsClassic()) return; // the same words, in a hint of its own
    const TStrucDef& mission = *StrucDefs.Get(Id("stcMission"));
    TRegion& view = Me().Regions->At(Rgn("Palmreach"));
    view.ColonialCP = mission.ColCPChgCap - mission.OnBuildColCPChgSelf;
    OpenList("MAPMENU.SwitchEconomy");
    P.LookAt(P.Region("Palmreach"));
    for (const auto& [first, second] : {std::pair{"Mission", "Outpost"}, {"Outpost", "Mission"}}) {
        TStructure& ordered = Build(Me().GetTag(), view.UID, first);
        ordered.BuildDaysLeft = ordered.GetDef().Cost.Days;
        Screen.Selection.Building = StrucDefs.Get(Id(Concat("stc", second)));
        P.Point(P.Region("Reedbend"));
        P.Point(P.Region("Palmreach"));
        P.Wait(60);
        EXPECT_THAT(Screen.Tooltip, testing::HasSubstr("can be built here"));
        const auto forestalls = testing::HasSubstr("Then the Mission here brings no influence above 45.");
        EXPECT_EQ(testing::Value(Screen.Tooltip, forestalls), &ordered.GetDef() == &mission);
        EXPECT_THAT(Screen.Tooltip, Not(testing::HasSubstr("But it brings"))) << "the last ordered is finished first";
        view.RemoveStructure(ordered);
    }
}

TEST_P(Building, AMarketTownBringsNothingWhereOneNextDoorCollects) {
    if (IsClassic()) return; // the same words, in a hint of its own
    OpenList("MAPMENU.SwitchEconomy");
    Screen.Selection.Building = StrucDefs.Get(Id("stcMarket"));
    for (const int roads : {Transport::Rail, Transport::DoubleRail}) {
        GameSim->Regions->GetItem(Rgn("Grainheart")).TransportLvl = roads;
        P.LookAt(P.Region("Grainheart"));
        P.Point(P.Region("Grainheart"));
        P.Wait(60);
        EXPECT_EQ(Screen.Tooltip.find("it would bring nothing") != std::string::npos, roads == Transport::Rail)
            << roads;
        Screenshot("market-hint");
    }
}

TEST_P(Building, DecisionsAreTakenAtHomeAndInTheColonies) {
    P.LookAt(P.Region("Millbend"));
    P.Click("MAPMENU.ToSocial");
    P.Wait(2);
    const TRgnDecisionDef* first = Screen.Selection.Decision;
    ASSERT_TRUE(first);
    EXPECT_EQ(Me().CanTakeRegionDecision(Rgn("Millbend"), first->UID, GameSim->CurrentTurn, DecisionCheck::NewRequest),
              DecisionCode::Valid)
        << "it opens with one for the regions in view";
    P.LookAt(P.Region("Mistmoor"));
    const auto find = [&](std::string_view def, const char* widget) {
        return IsClassic() ? DecisionRow(def, "SOCIALWIN") : Player::Target(widget);
    };
    P.Drag(find("Roads", "GUIDecisionsPanel.btnDecision0"), P.Region("Mistmoor"));
    const int roads = Id("rgdRoads"), mistmoor = Rgn("Mistmoor");
    EXPECT_TRUE(Me().IsDecisionTaken(mistmoor, roads)) << Screen.Status.Text;
    Screenshot("decision-flag");
    const Player::Target flag("the flag", GetSlotUID(PanelSlot::DecisionMark, 0));
    P.Point(flag);
    P.Wait(30);
    if (!IsClassic()) EXPECT_THAT(Screen.Tooltip, testing::HasSubstr("Right-click"));
    Screenshot("decision-hint");
    P.Click(flag, Player::Button::Right);
    EXPECT_FALSE(Me().IsDecisionTaken(mistmoor, roads));

    P.LookAt(P.Region("Gullspire"));
    P.Drag(find("Development", "GUIDecisionsPanel.btnDecision1"), P.Region("Gullspire"));
    EXPECT_TRUE(Me().IsDecisionTaken(Rgn("Gullspire"), Id("rgdDevelopment"))) << Screen.Status.Text;

    // The monkeys of Palmreach lead to the colonies.
    P.LookAt(P.Region("Palmreach"));
    for (int click = 0; click < 2; ++click) P.Click({"the monkeys", GetSlotUID(PanelSlot::ColonialMode)});
    Screen.Selection.Building = StrucDefs.Get(Id("stcFishery")); // which was chosen earlier
    const TPoint hand = P.Carry(DecisionRow("Merchants", "COLONIALWIN"), P.Region("Palmreach"));
    P.Wait(60);
    if (!IsClassic()) // which tells nothing of drops
        EXPECT_THAT(Screen.Tooltip, testing::AllOf(testing::HasSubstr("Palmreach"), Not(testing::HasSubstr("Costs"))))
            << "the price of a building";
    P.Click(hand); // lets go
    Screenshot("decision-colony");
    EXPECT_TRUE(Me().IsDecisionTaken(Rgn("Palmreach"), Id("rgdMerchants"))) << Screen.Status.Text;
    // Where the only one of its kind was, another would come under the mouse.
    const std::vector<int> listed = Screen.Rows.Decisions;
    Me().ChangeDecisionLimit(Id("rgdProspecting"), -1);
    P.Drag(DecisionRow("Prospecting", "COLONIALWIN"), P.Region("Palmreach"));
    EXPECT_FALSE(Me().IsDecisionTaken(Rgn("Palmreach"), Id("rgdProspecting"))) << "the host would drop it";
    Me().ChangeDecisionLimit(Id("rgdProspecting"), 1);
    P.Drag(DecisionRow("Prospecting", "COLONIALWIN"), P.Region("Palmreach"));
    ASSERT_EQ(Me().GetDecisionsLeft(Id("rgdProspecting")), 0) << Screen.Status.Text;
    P.Wait(2);
    EXPECT_EQ(Screen.Rows.Decisions, listed);
    Screenshot("decision-spent");
    if (!IsClassic()) P.Click("COLONIALWIN.ScrollRight"); // its plates leave room for what they do
    P.Drag(DecisionRow("Settlers", "COLONIALWIN"), P.Region("Palmreach"));
    EXPECT_THAT(Screen.Status.Text, testing::EndsWith("It must be at least 30."));
    const int development = GameSim->Regions->GetItem(Rgn("Gullspire")).Development;
    for (int turn = 0; turn < 5; ++turn) P.EndTurn();
    EXPECT_GT(GameSim->Regions->GetItem(Rgn("Gullspire")).Development, development);
}

TEST_P(Building, SignsOfGoodsStandInTheirRegionWhereverTheKeyOfTheMapLies) {
    P.Click("MAPMENU.SwitchEconomy");
    std::set<int> regions;
    constexpr int step = 350;
    for (int y = step; y < sysGameSimHeight; y += step)
        for (int x = step; x < sysGameSimWidth; x += step) {
            Screen.Map.Jump = {.Middle = {x, y}};
            P.Wait(2);
            for (const auto& thing : P.GetThings()) {
                if (IndexOfSlot(PanelSlot::Resource, thing->UID) < 0 || thing->Picture == NoPicture) continue;
                regions.insert(thing->Subspace);
                EXPECT_EQ(RegionDefs.FindRegionAt(thing->X + thing->GetWidth() / 2, thing->Y + thing->GetHeight() / 2),
                          thing->Subspace)
                    << "with the view at " << x << ", " << y;
            }
        }
    EXPECT_GT(regions.size(), 10U);
}
