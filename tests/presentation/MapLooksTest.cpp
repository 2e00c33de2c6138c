// All looks of what stands on the map, the minimap, and that looking changes nothing; in the real program.
#include "commands/UScreen.h"
#include "commands/USelection.h"
#include "commands/states/UGameStates.h"
#include "drawing/UMediaLibrarian.h"
#include "forces/groups/UGroup.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/URenderInfos.h"
#include "gui/UFrontEnd.h"
#include "host/UHost.h"
#include "presentation/map/UMapView.h"
#include "presentation/map/URegionOverlay.h"
#include "settings/UInterfaceSettings.h"
#include "support/screen/Commander.h"
#include "support/world/World.h"

namespace {

Player::Target TownOf(std::string_view region) {
    return {"the town of " + std::string(region), GameSim->Regions->GetCityStructure(Rgn(region))->UID};
}

/// The game after the player's first turn, as it is saved.
std::string PlayTurn(bool isWatched) {
    Player p;
    p.Click("GUIMainMenu.btnContinue");
    p.LookAt(Player::Region("Lockspan"));
    inoStructureExportStyle = isWatched ? 2 : -1;
    p.Press("Ctrl+F9");
    p.WaitUntil("the first day", [] { return IsHosting(); });
    if (!isWatched) p.Wheel(-8); // no counters are drawn that far away
    p.WaitUntil("the next turn", [] { return !IsHosting(); }, 9000);
    RenderInfos.OffsetX = RenderInfos.OffsetY = 0; // the view is saved too
    RenderInfos.Zoom = 100;
    return SavedGameText();
}

} // namespace

TEST(MapLooks, EachLookHasItsPicturesAndLeavesTheTownInReach) {
    Player p({1366, 768});
    p.Click("GUIMainMenu.btnContinue");
    const struct {
        const char* Name;
        int Structures, Counters;
        bool Symbols, Models;
        int Zoom;
    } looks[] = {
        {"towns-whole", 0, 1, false, false, 100},      {"towns-parts", 1, 1, false, false, 100},
        {"towns-modular", 2, 1, false, false, 100},    {"towns-country", 3, 1, false, false, 100},
        {"counters-classic", 2, 0, false, false, 100}, {"counters-symbols", 2, 1, true, false, 100},
        {"counters-models", 2, 1, false, true, 100},   {"zoom-60", 2, 1, false, false, 60},
        {"zoom-30", 2, 1, false, false, 30},
    };
    for (const auto& look : looks) {
        SCOPED_TRACE(look.Name);
        inoStructureExportStyle = look.Structures;
        inoGroupImageStyle = look.Counters;
        inoNATOMode = look.Symbols;
        Use3D = look.Models;
        p.Point(TPoint{683, 300});
        p.Wheel((look.Zoom - RenderInfos.Zoom) / BigDelta);
        p.LookAt(Player::Region("Lockspan"));
        EXPECT_EQ(RenderInfos.Zoom, look.Zoom);
        EXPECT_NO_THROW(p.Find(TownOf("Lockspan")));
        if (look.Zoom > 30) EXPECT_NO_THROW(p.Find(Player::Group("First Army")));
        p.Screenshot(Concat("look-", look.Name));
    }
    p.LookAt(Player::Region("Mistmoor")); // a region with nothing but farms
    inoStructureExportStyle = 2;
    p.Wait(2);
    const TStructure* farm = GameSim->Regions->GetItem(Rgn("Mistmoor")).Structures.GetMainStructure();
    EXPECT_NO_THROW(p.Find({"the farms", farm->UID}));
}

TEST(MapLooks, TheWayOfAFleetPointsAtItsEndThoughTheLastBendsLieBelowIt) {
    Commander p({1920, 1080});
    p.Start();
    Raise("CDV", Rgn("UpperGulf"), {"BattleSquadron"}).SetName("Navy");
    ASSERT_TRUE(p.Send("Navy", "NorthernChannel").IsMoving());
    p.Wait(2);
    const auto endsInPoint = [](const TSlaveThing& slave) {
        const auto* way = std::get_if<TDrawSegments>(&slave.Drawing);
        if (!way || way->Segments->size() < 3) return false;
        const std::span last = std::span(*way->Segments).last(3);
        return last[0].B == last[1].B && last[0].B == last[2].B;
    };
    EXPECT_TRUE(std::ranges::any_of(
        p.GetThings(), [&](const auto& thing) { return std::ranges::any_of(thing->Slaves, endsInPoint); }));
}

TEST(MapLooks, AClickOnTheMinimapLeadsThere) {
    Player p({1920, 1080});
    p.Click("GUIMainMenu.btnContinue");
    const TFrontEnd::MinimapPlace& place = FrontEnds.Minimap;
    ASSERT_GT(place.Width, 0);
    const TRegionDef& there = *RegionDefs.Get(Rgn("Palmreach"));
    p.Click(TPoint{place.X + place.Width * there.XC / sysGameSimWidth,
                   place.Y + place.Height * there.YC / sysGameSimHeight});
    p.Wait(2);
    EXPECT_NEAR(RenderInfos.CentreX, there.XC, sysGameSimWidth / place.Width + 1);
    EXPECT_NEAR(RenderInfos.CentreY, there.YC, sysGameSimHeight / place.Height + 1);
    p.Screenshot("minimap");

    // The key of the map names no colour of land that a panel covers.
    p.Point(TPoint{900, 1000});
    p.Wait(2);
    const TPoint onMap{RenderInfos.MapMouseX, RenderInfos.MapMouseY};
    EXPECT_TRUE(IsOpenToView(onMap));
    GameStates.Show(stGUIDecisionsPanel, true);
    p.Wait(2);
    EXPECT_FALSE(IsOpenToView(onMap));

    // The bars at the top leave a gap on a wide screen.
    const struct {
        int X;
        bool IsOpen;
    } besideBars[] = {{500, false}, {1300, true}, {1800, false}};
    for (const auto& [x, isOpen] : besideBars) {
        p.Point(TPoint{x, 20});
        p.Wait(2);
        EXPECT_EQ(IsOpenToView({RenderInfos.MapMouseX, RenderInfos.MapMouseY}), isOpen) << x;
    }
}

TEST(MapLooks, SignsStandBesideCounters) {
    Player p;
    p.Click("GUIMainMenu.btnContinue");
    const int sea = Rgn("WesternTradeSea");
    p.LookAt(Player::Region("WesternTradeSea"));
    const std::vector<TRect> fleets = ListPlacesOfCounters(sea);
    ASSERT_FALSE(fleets.empty());
    constexpr TSize size{40, 40};
    for (const TRect& fleet : fleets) {
        const TPoint sign = StepAside(fleets, sea, {fleet.Left, fleet.Top}, size);
        EXPECT_TRUE(IsClearOf(fleets, {sign.X, sign.Y, sign.X + size.Width, sign.Y + size.Height}));
        EXPECT_EQ(RegionDefs.FindRegionAt(sign.X + size.Width / 2, sign.Y + size.Height / 2), sea);
    }
}

TEST(MapLooks, AMapThatFitsIntoTheWindowIsNotPushedOut) {
    Player p;
    p.Click("GUIMainMenu.btnContinue");
    p.Wheel(-10);
    for (int force = 0; force < 4; ++force) {
        p.Press("E");
        const TRect view = RenderInfos.GetViewRect();
        EXPECT_TRUE(view.Left <= 0 && view.Right >= sysGameSimWidth) << GetSelGroup()->GetName();
    }
}

TEST(MapLooks, ATurnComesOutTheSameWhetherItIsWatchedOrNot) {
    EXPECT_TRUE(PlayTurn(true) == PlayTurn(false));
}

TEST(MapLooks, AfterATurnTheMapIsWhereThePlayerLeftItOrAScriptLedHim) {
    for (const std::string_view script : {"", "MapOffSets = 1200|500"}) {
        Commander p({1024, 768}, "", "Narrows", [&](TGameFiles& game) { game.AddEvent(script); });
        p.Start();
        p.LookAt(Player::Region("Ironcrest"));
        const TMapOffset before{RenderInfos.OffsetX, RenderInfos.OffsetY};
        p.EndTurn();
        p.Wait(5);
        const TMapOffset wanted = script.empty() ? before : TMapOffset{-1200, -500};
        EXPECT_NEAR(RenderInfos.OffsetX, wanted.X, 2) << script;
        EXPECT_NEAR(RenderInfos.OffsetY, wanted.Y, 2) << script;
        // The script runs only once.
        p.LookAt(Player::Region("Ironcrest"));
        p.EndTurn();
        p.Wait(5);
        EXPECT_NEAR(RenderInfos.OffsetX, before.X, 2) << script;
        p.Click("GUITopRight.btn_act_MainMenu");
        p.Wait(2);
        p.Click("GUIMainMenu.btnContinue");
        p.Wait(2);
        EXPECT_NEAR(RenderInfos.OffsetX, before.X, 2) << "back from the menu";
    }
}

TEST(MapLooks, AContinuedGameOpensWithItsMapInTheMiddleOfAWiderScreen) {
    Player p({5120, 1440});
    p.Click("GUIMainMenu.btnContinue");
    p.Wait(2);
    EXPECT_EQ(RenderInfos.OffsetX, (5120 - sysGameSimWidth) / 2);
}

TEST(MapLooks, AMinimapOfAPartOfTheWorldShowsNothingBesideIt) {
    Player p({1920, 1080});
    p.Click("GUIMainMenu.btnContinue");
    const auto countSquares = [&] {
        int inside = 0, beside = 0;
        const TFrontEnd::MinimapPlace& place = FrontEnds.Minimap;
        for (const auto& thing : p.GetThings())
            if (thing->Picture == "LilSquare.bmp")
                ++(thing->X + 2 >= place.X && thing->X + 2 <= place.X + place.Width && thing->Y + 2 >= place.Y &&
                           thing->Y + 2 <= place.Y + place.Height
                       ? inside
                       : beside);
        return std::pair(inside, beside);
    };
    const int all = countSquares().first;
    const TRegionDef& corner = *RegionDefs.Get(Rgn("Lockspan"));
    GameSim->CustomMinimap = {.Image = "NULL", .Scale = 300, .OriginX = corner.XC - 300, .OriginY = corner.YC - 300};
    p.Wait(2);
    const auto [inside, beside] = countSquares();
    EXPECT_THAT(inside, testing::AllOf(testing::Gt(0), testing::Lt(all)));
    EXPECT_EQ(beside, 0);
    p.Screenshot("minimap-of-a-part");
    const TFrontEnd::MinimapPlace& place = FrontEnds.Minimap;
    p.Click(
        TPoint{place.X + place.Width * 3 * 300 / sysGameSimWidth, place.Y + place.Height * 3 * 300 / sysGameSimHeight});
    p.Wait(2);
    EXPECT_NEAR(RenderInfos.CentreX, corner.XC, sysGameSimWidth / place.Width + 1);
}

TEST(MapLooks, NoFlagOrGaugeHidesADigitOfAStrength) {
    Commander p;
    p.Start();
    TGroup& army = Commander::Force("First Army");
    for (const char* other : {"Second Army", "Royal Army"})
        ASSERT_TRUE(army.AddGroup(Commander::Force(other), FreeEmpty::Yes));
    ASSERT_GE(army.GetStrength(), 1000);
    for (const int zoom : {100, 80, 70, 60}) {
        SCOPED_TRACE(zoom);
        p.Point(TPoint{683, 300});
        p.Wheel((zoom - RenderInfos.Zoom) / BigDelta);
        p.LookAt(Player::Group(army.GetName()));
        ASSERT_EQ(RenderInfos.Zoom, zoom);
        const TThing* counter = p.GetThings().FindByUID(army.UID, TListThings::Seek::Pickable);
        ASSERT_TRUE(counter);
        const std::string strength = std::to_string(army.GetStrength());
        const auto number = std::ranges::find_if(counter->Slaves, [&](const TSlaveThing& slave) {
            const auto* text = std::get_if<TDrawText>(&slave.Drawing);
            return text && text->Text == strength;
        });
        ASSERT_NE(number, counter->Slaves.end());
        const int width = TextWidthByFont(strength, std::get<TDrawText>(number->Drawing).FontID) * 100 / zoom;
        for (const TSlaveThing& slave : counter->Slaves)
            if (slave.Picture == "Counter_CDV.png" || slave.Picture.starts_with("Counter_gauge")) {
                constexpr int rounded = 1;
                const int end = slave.X + Media->GetImageWidth(slave.Picture);
                EXPECT_TRUE(number->X + width <= slave.X + rounded || number->X >= end) << slave.Picture;
            }
        p.Screenshot(Concat("strength-", zoom));
    }
}

TEST(MapLooks, AFigureIsCarriedWithItsBaseAndTellsOnlyOurOwnTrenches) {
    Commander p({1366, 768}, "Use3D = 1");
    p.Start();
    TGroup &own = Commander::Force("First Army"), &foreign = Raise("ORM", Rgn("Lockspan"), {"OrmLineBrigade"});
    own.Entrenchment = foreign.Entrenchment = 1;
    p.LookAt(Player::Region("Lockspan"));
    const auto shows = [&](const TGroup& group, std::string_view picture) {
        return std::ranges::any_of(p.GetThings(), [&](const auto& thing) {
            return thing->UID == group.UID && std::ranges::count(thing->Slaves, picture, &TSlaveThing::Picture) > 0;
        });
    };
    EXPECT_TRUE(shows(own, "GrpInd_Entrench_3D.png"));
    EXPECT_TRUE(shows(foreign, "Army_Mask_3D.png"));
    EXPECT_FALSE(shows(foreign, "GrpInd_Entrench_3D.png"));
    p.Carry(Player::Group("First Army"), Player::Region("Lockspan"));
    for (const char* layer : {"cdv.png", "numbers3D.png"}) EXPECT_TRUE(shows(own, layer)) << layer;
    EXPECT_EQ(p.GetThings().FindByUID(own.UID, TListThings::Seek::All)->Level, Level::Dragged)
        << "it would not zoom with the map";
}
