// Hints beside the mouse.
#include "commands/UScreen.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/URenderInfos.h"
#include "platform/Clock.h"
#include "presentation/UExport.h"
#include "settings/UInterfaceSettings.h"
#include "support/screen/Commander.h"
#include "support/world/World.h"

namespace {

/// Every letter is 10 pixels wide.
struct TRuler : TDisplay {
    TSize MeasureText(const TZKFont&, std::string_view text) const override { return {10 * CountOf(text), 16}; }
};

class ToolTips : public World {
protected:
    ToolTips() {
        SetDisplay(&Ruler);
        Fonts.Clear();
        Fonts.Add({.Face = "Any"});
        ToolTipDelay = 1;
        RenderInfos.ScreenWidth = 1024;
        RenderInfos.ScreenHeight = 768;
        RenderInfos.LastMoveTime = platform::Milliseconds();
        SetOffWindows(Things); // none is open, whatever an earlier test has left there
    }
    ~ToolTips() override {
        RenderInfos = {};
        SetDisplay(nullptr);
    }

    TRuler Ruler;
    TListThings Things;
};

} // namespace

TEST_F(ToolTips, WaitForTheMouseToRest) {
    platform::Sleep(ToolTipDelayInc - 1);
    ShowDelayedToolTip(Things, {"A hint"}, false);
    EXPECT_EQ(Things.Count(), 0);
    platform::Sleep(1);
    ShowDelayedToolTip(Things, {"A hint"}, false);
    EXPECT_GT(Things.Count(), 0);
}

TEST_F(ToolTips, StayInTheWindow) {
    platform::Sleep(ToolTipDelayInc);
    for (const TPoint mouse : {TPoint{10, 10}, {984, 10}, {10, 760}, {1020, 764}, {500, 384}}) {
        SCOPED_TRACE(Concat(mouse.X, ",", mouse.Y));
        RenderInfos.MouseX = mouse.X;
        RenderInfos.MouseY = mouse.Y;
        Things.Clear();
        ShowDelayedToolTip(Things, {std::string(20, 'x')}, false);
        const TThing& box = Things.Get(0);
        const auto& shape = std::get<TDrawRectangle>(box.Slaves.at(0).Drawing);
        EXPECT_GE(box.X, 0);
        EXPECT_GE(box.Y, 0);
        EXPECT_LE(box.X + shape.Width, 1024);
        EXPECT_LE(box.Y + shape.Height, 768);
        const bool covers =
            mouse.X >= box.X && mouse.X < box.X + shape.Width && mouse.Y >= box.Y && mouse.Y < box.Y + shape.Height;
        EXPECT_FALSE(covers) << "what the mouse is on must be seen";
    }
}

TEST(Hints, LeaveAForceAndItsWayFreeUntilTheMouseLeavesIt) {
    Commander p({1366, 768}, "ToolTipDelay = 0", "Narrows", ClassicPanels);
    p.Start();
    p.Send("Royal Army", "Millbend");
    const auto isHintShown = [&] { return p.FindText("Command needed") != nullptr; };
    const TPoint drop{RenderInfos.MouseX, RenderInfos.MouseY};
    p.Wait(30);
    EXPECT_FALSE(isHintShown());
    p.Point(TPoint{drop.X + 3, drop.Y - 2}); // an unsteady hand
    p.Wait(30);
    EXPECT_FALSE(isHintShown());
    p.Point(TPoint{drop.X + 12, drop.Y});
    p.WaitUntil("the hint", isHintShown);
}
