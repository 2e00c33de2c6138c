// The war map and the decisions for whole areas, played in the real program.
#include "commands/UMapForces.h"
#include "commands/USelection.h"
#include "drawing/UMediaLibrarian.h"
#include "factions/UFaction.h"
#include "factions/UFactionHistory.h"
#include "forces/groups/UGroup.h"
#include "foundation/maths/UNumbers.h"
#include "gui/UClearPlace.h"
#include "gui/UZekButton.h"
#include "presentation/map/UMapView.h"
#include "rules/UFactionDef.h"
#include "rules/URegionDecisionsDef.h"
#include "support/screen/Commander.h"
#include "support/screen/Seen.h"
#include "support/world/World.h"
#include "windows/nation/UNationWidgets.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"

namespace {

/// The forces that have a stamp, by the name of its widget.
std::map<std::string, const TGroup*> FindStamps() {
    std::map<std::string, const TGroup*> stamps;
    for (int number = 1;; ++number) {
        const std::string name = Concat("GUIWarmap.Img", number);
        const auto* stamp = Widgets.Get<TZekImage>(name, Missing::Ignore);
        if (!stamp) return stamps;
        if (stamp->HasImage()) stamps[name] = GameSim->Factions->GetGroupByUID(stamp->Tag);
    }
}

/// The colour in which a small map shows the region; nothing without one.
const TZekImage* FindShade(std::string_view window, int region) {
    for (int number = 0;; ++number) {
        const auto* land = Widgets.Get<TZekImage>(Concat(window, ".ImgLand", number), Missing::Ignore);
        if (!land || land->GetImage() == GetHeldLandPicture(region)) return land;
    }
}

/// What can be seen of the stamp, whose picture has a clear rim.
TRect GetInk(const TZekImage& stamp) {
    int rim = 0;
    while (Media->IsTransparentAt(stamp.GetImage(), rim, stamp.Height / 2, 0, 0)) ++rim;
    return {stamp.Left + rim, stamp.Top + rim, stamp.Left + stamp.Width - rim, stamp.Top + stamp.Height - rim};
}

/// Those that cover a part of another or lie on a name, and armies that reach into the water.
std::vector<std::string> FindMisplacedStamps() {
    const auto &names = *Widgets.Get<TZekImage>("GUIWarmap.imgNames", Missing::Ignore),
               &map = *Widgets.Get<TZekImage>("GUIWarmap.imgWarmap", Missing::Ignore);
    std::vector<TRect> before;
    std::vector<std::string> misplaced;
    for (const auto& [name, group] : FindStamps()) {
        const TRect ink = GetInk(*Widgets.Get<TZekImage>(name, Missing::Ignore));
        const TPoint middle{(ink.Left + ink.Right) / 2 - names.Left, (ink.Top + ink.Bottom) / 2 - names.Top};
        const auto regionAt = [&](int x, int y) {
            const TPoint onMap = PictureToMap({x, y}, map);
            return RegionDefs.FindRegionAt(onMap.X, onMap.Y);
        };
        const auto isWet = [&](int x, int y) {
            return !RegionDefs.IsLandRegion(regionAt(x - names.Left, y - names.Top));
        };
        if (std::ranges::any_of(before, [&](const TRect& other) { return DoMeet(other, ink); }) ||
            !Media->IsTransparentAt(names.GetImage(), middle.X, middle.Y, 0, 0) ||
            (group->IsLand() && RegionDefs.IsLandRegion(group->StartSubSpace) &&
             (regionAt(middle.X, middle.Y) != group->StartSubSpace || isWet(ink.Left, ink.Top) ||
              isWet(ink.Right, ink.Top) || isWet(ink.Left, ink.Bottom) || isWet(ink.Right, ink.Bottom))))
            misplaced.push_back(group->GetName());
        before.push_back(ink);
    }
    return misplaced;
}

TEST(WarMap, ShowsTheForcesThatTheFilterLeavesAndLeadsToThem) {
    Commander p({1366, 768});
    p.Start();
    GameSim->Regions->TransfertStruc(*GameSim->PlayerFaction, Rgn("Riverseat"), {});
    p.Press("F9");
    p.WaitFor("GUIWarmap");
    EXPECT_TRUE(FindShade("GUIWarmap", Rgn("Riverseat")));
    EXPECT_FALSE(FindShade("GUIWarmap", Rgn("Crownharbour")));
    const auto all = FindStamps();
    std::size_t shown = 0, hidden = 0;
    for (const TFaction* faction : *GameSim->Factions)
        for (const TGroup* group : faction->Groups) ++(IsGroupShown(*group) ? shown : hidden);
    EXPECT_EQ(all.size(), shown);
    EXPECT_GT(hidden, 0U);
    EXPECT_THAT(FindMisplacedStamps(), testing::IsEmpty());

    p.Click("GUIWarmap.btnFilter3");
    const auto left = FindStamps();
    EXPECT_THAT(left.size(), testing::AllOf(testing::Gt(0U), testing::Lt(all.size())));
    for (const auto& [name, group] : left)
        EXPECT_TRUE(group->IsNaval() || GameSim->PlayerFaction->IsEnemyOf(*group->GetFaction())) << group->GetName();
    p.Click("GUIWarmap.btnFilter3");
    EXPECT_EQ(FindStamps().size(), all.size());

    p.Click("GUIWarmap.btnFilter4");
    EXPECT_TRUE(FindStamps().empty());
    p.Press("Escape");
    EXPECT_EQ(Screen.Map.Filter, -1) << "the map shows again what it showed before";

    const ScopedValue people(const_cast<TFactionDef&>(Nation("ORM").GetDef()).StateEthnic,
                             Nation("CDV").GetNationality());
    p.Press("F9");
    p.WaitFor("GUIWarmap");
    EXPECT_TRUE(FindShade("GUIWarmap", Rgn("Crownharbour")))
        << "where two nations are at home, the print may show the other";
    EXPECT_TRUE(FindStamps().empty()) << "the window keeps its filter";
    p.Click("GUIWarmap.btnFilter4");
    p.Point("GUIWarmap.imgWarmap");
    p.Wait(10);
    p.Screenshot("war-map");
    const TGroup& army = Commander::Force("Royal Army");
    for (const auto& [name, group] : FindStamps())
        if (group == &army) p.Click(name);
    EXPECT_EQ(GetSelGroup(), &army);
    EXPECT_FALSE(p.IsDrawn("GUIWarmap"));
}

TEST(WarMap, TheLandUnderTheMouseGlowsOnAMapOfAnyShape) {
    Commander p({1366, 768});
    p.Start();
    const ScopedValue height(sysGameSimHeight, 2 * sysGameSimHeight); // the lands take the upper half
    p.Press("F9");
    p.WaitFor("GUIWarmap");
    const TRegionDef& town = *RegionDefs.Get(Rgn("Crownharbour"));
    const std::size_t glowsLast = RegionDefs.GetAdjLandRegionsList(town.UID).size();
    const auto &map = Need(Widgets.Get<TZekImage>("GUIWarmap.imgWarmap"), "the map"),
               &glow = Need(Widgets.Get<TZekImage>(Concat("GUIWarmap.ImgTools", glowsLast)), "its glow");
    p.Point(TPoint{map.AbsoluteX + town.XC * map.Width / sysGameSimWidth,
                   map.AbsoluteY + town.YC * map.Height / sysGameSimHeight});
    p.Wait(2);
    EXPECT_EQ(glow.GetImage(), GetShapeOf(town.UID));
    EXPECT_NEAR(glow.Top, map.Top + town.Y * map.Height / sysGameSimHeight, 1);
}

TEST(WarMap, AClickOnAnAreaTakesTheNextDecisionWhichIsCarriedOut) {
    Commander p({1366, 768});
    p.Start();
    const int region = Rgn("Crownharbour");
    const auto decisions = [&] { return GameSim->PlayerFaction->ListTakenDecisions(region); };
    p.Press("Shift+F2");
    p.WaitFor("GUIWMReqs");
    EXPECT_EQ(TextOf("GUIWMReqs.lbChoice1"), "Public Works");
    p.Point("GUIWMReqs.imgArea8"); // a land for colonies, where nobody is loyal to us
    p.Wait(2);
    EXPECT_EQ(TextOf("GUIWMReqs.lbAvgLoyalty"), "Palmreach, held by Ixoruma\xA7Our influence: 15 (area average 5)");
    EXPECT_THAT(TextOf("GUIWMReqs.lbChoiceText4"), testing::EndsWith("Chance of success: 60%")) << "it is whole";
    p.Click("GUIWMReqs.imgArea1");
    EXPECT_TRUE(decisions().empty()) << "who wants to read of an area orders nothing";
    p.Click("GUIWMReqs.imgArea1");
    ASSERT_EQ(decisions(), std::vector{Id("rgdDevelopment")});
    p.Click("GUIWMReqs.imgArea1");
    ASSERT_EQ(decisions(), std::vector{Id("rgdRequisition")}) << "it replaces the one before";
    EXPECT_EQ(TextOf("GUIWMReqs.lbChoice3"), "Plant Spies") << "last, as there is nobody to spy on";
    p.Point("GUIWMReqs.lbTitle");
    p.Click("GUIWMReqs.btnChoice1");
    ASSERT_EQ(decisions(), std::vector{Id("rgdDevelopment")}) << "and so does one that is picked from the list";
    p.Screenshot("area-decisions");
    p.Press("Escape");

    p.EndTurn();
    EXPECT_EQ(GameSim->PlayerFaction->History->GetOverTurnsData(Stat::MoneyDecisions, GameSim->StartTurn), -30);
    p.Press("Shift+F2");
    p.WaitFor("GUIWMReqs");
    p.Click("GUIWMReqs.imgArea1");
    p.Click("GUIWMReqs.imgArea1");
    EXPECT_EQ(decisions(), std::vector{Id("rgdDevelopment")}) << "the works last for four months";
}

TEST(WarMap, TheNameBetweenTwoIslandsBelongsToTheirArea) {
    Commander p({1366, 768});
    p.Start();
    p.Press("Shift+F2");
    p.WaitFor("GUIWMReqs");
    constexpr int skerries = 6;
    const auto& area = Need(Widgets.Get<TZekGraphicButton>(Concat("GUIWMReqs.imgArea", skerries)), "the area");
    ASSERT_EQ(area.Hint, "Skerries");
    p.Click(TPoint{area.AbsoluteX + area.Width / 2, area.AbsoluteY + area.Height / 2});
    p.Point("GUIWMReqs.lbTitle");
    p.Wait(2);
    EXPECT_EQ(TextOf("GUIWMReqs.lbAreaName"), "Skerries");
}

TEST(WarMap, WhereNobodyCanHaveColoniesThereIsNoInfluence) {
    Commander p({1366, 768});
    p.Start();
    const int taken = Rgn("Amberfold");
    GameSim->PlayerFaction->Regions->At(taken).SetColonialCP(FullColonialCP);
    GameSim->Regions->Update(taken);
    p.Press("Shift+F2");
    p.WaitFor("GUIWMReqs");
    const auto colorOf = [](int region) { return Need(FindShade("GUIWMReqs", region), "the land's shape").Color; };
    EXPECT_EQ(colorOf(taken), colorOf(Rgn("Riverseat")));
    EXPECT_NE(colorOf(Rgn("Palmreach")), colorOf(Rgn("Riverseat")));
}

} // namespace
