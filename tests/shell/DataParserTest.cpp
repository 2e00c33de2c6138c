// What presses, moves and releases of the mouse mean for the things of a frame.
#include "commands/UScreen.h"
#include "forces/groups/UGroup.h"
#include "foundation/display/URenderInfos.h"
#include "gui/UOpenStates.h"
#include "platform/Clock.h"
#include "settings/UInterfaceSettings.h"
#include "shell/UDataParser.h"
#include "support/world/World.h"

namespace {

using platform::MouseButton;

class DataParser : public World {
protected:
    DataParser() {
        Screen.ExportStarted = true;
        OpenStates.Set(stMainMenu, false);
        OpenStates.Set(stMilitary, true);
        Parser.Shown = &Things;
        AddGameElt(Things, {.UID = Army.UID,
                            .FrontEndUID = 1,
                            .Subspace = Army.StartSubSpace,
                            .Level = 40,
                            .EltType = EltType::Group,
                            .Parent = Nation("CDV").UID,
                            .Pickable = true});
    }
    ~DataParser() override {
        Screen = {};
        RenderInfos = {};
        OpenStates = {};
    }

    void Move(int mapX, int mapY) {
        RenderInfos.MapMouseX = mapX;
        RenderInfos.MapMouseY = mapY;
        Parser.OnHover();
    }
    void Click(int milliseconds = 0) {
        Parser.OnMouseDown(Army.UID, MouseButton::Left);
        platform::Sleep(milliseconds);
        Parser.OnMouseUp(Army.UID, MouseButton::Left);
    }

    TGroup& Army = Raise("CDV", Rgn("Millbend"), {"LineBrigade"});
    TListThings Things;
    TDataParser Parser;
};

} // namespace

TEST_F(DataParser, AThingIsDraggedOnceTheMouseHasMovedFarEnough) {
    Move(500, 500);
    Parser.OnMouseDown(Army.UID, MouseButton::Left);
    EXPECT_EQ(Screen.Selection.Group, &Army);
    Move(510, 490);
    EXPECT_EQ(Screen.Drag.EltUID, NoUID);
    Move(500, 511);
    EXPECT_EQ(Screen.Drag.EltUID, Army.UID);
    Parser.ExportData(Things);
    EXPECT_EQ(Things.Get(0).Level, Level::Dragged);
}

TEST_F(DataParser, ADragEndsQuietlyWhenItsThingHasGone) {
    for (const bool hasNewFrame : {false, true}) {
        Move(500, 500);
        Parser.OnMouseDown(Army.UID, MouseButton::Left);
        Move(500, 511);
        ASSERT_EQ(Screen.Drag.EltUID, Army.UID);
        TListThings empty;
        AddGameElt(empty, {.UID = 1, .FrontEndUID = 1, .Subspace = Army.StartSubSpace, .Pickable = true});
        Parser.Shown = &empty;
        if (hasNewFrame) Parser.ExportData(empty);
        Parser.OnMouseUp(1, MouseButton::Left);
        EXPECT_EQ(Screen.Drag.EltUID, NoUID);
        EXPECT_FALSE(Army.IsMoving());
        Parser.Shown = &Things;
    }
}

TEST_F(DataParser, ARightClickLetsGoOfWhatIsCarriedAndOrdersNothing) {
    Move(500, 500);
    Parser.OnMouseDown(Army.UID, MouseButton::Left);
    Move(500, 511);
    ASSERT_EQ(Screen.Drag.EltUID, Army.UID);
    TListThings land;
    AddGameElt(land, {.UID = Army.UID, .FrontEndUID = 1, .Subspace = Army.StartSubSpace, .Pickable = true});
    AddGameElt(land, {.UID = 1, .FrontEndUID = 1, .Subspace = Rgn("Lockspan"), .Pickable = true});
    Parser.Shown = &land;
    Parser.OnMouseUp(1, MouseButton::Right);
    EXPECT_EQ(Screen.Drag.EltUID, NoUID);
    EXPECT_EQ(Screen.Selection.Group, &Army);
    EXPECT_FALSE(Army.IsMoving());
}

TEST_F(DataParser, AForceIsAlsoDroppedOnWhatIsPartOfATownsPicture) {
    constexpr int town = 1, depot = 2;
    Own("CDV", Rgn("Lockspan"));
    RenderInfos.ScreenWidth = RenderInfos.ScreenHeight = 1000;
    TListThings land;
    AddGameElt(land, {.UID = Army.UID,
                      .FrontEndUID = 1,
                      .Subspace = Army.StartSubSpace,
                      .EltType = EltType::Group,
                      .Parent = Nation("CDV").UID,
                      .Pickable = true});
    AddGameElt(
        land,
        {.UID = town, .FrontEndUID = 1, .Subspace = Rgn("Lockspan"), .EltType = EltType::Structure, .Pickable = true})
        .AddImage(NoPicture, 0, 0, {.HasEvent = true, .UID = depot});
    Parser.Shown = &land;
    for (const int region : {NoUID, Rgn("Lockspan")}) {
        Move(500, 500);
        Parser.OnMouseDown(Army.UID, MouseButton::Left);
        Move(500, 511);
        Screen.Mouse.HoveredRegion = region;
        Parser.OnMouseUp(depot, MouseButton::Left);
        EXPECT_EQ(Screen.Status.Text, region == NoUID ? strDropOnMapOnly : "") << "a card in a panel has parts too";
    }
    EXPECT_EQ(Army.EndSubSpace, Rgn("Lockspan"));
}

TEST_F(DataParser, TwoClicksWithinHalfASecondAreADoubleClick) {
    for (const auto& [pause, isDouble] : {std::pair(500, true), {501, false}}) {
        Screen.Mouse.DoubleClickedUID = NoUID;
        platform::Sleep(10'000);
        Click();
        platform::Sleep(pause);
        Click();
        EXPECT_EQ(Screen.Mouse.DoubleClickedUID == Army.UID, isDouble) << pause;
    }
}

TEST_F(DataParser, WithStickDropALongPressPicksUp) {
    StickDrop = true;
    Click(175);
    Move(100, 100);
    EXPECT_EQ(Screen.Drag.EltUID, NoUID);
    Click(176);
    Move(0, 0);
    EXPECT_EQ(Screen.Drag.EltUID, Army.UID);
}
