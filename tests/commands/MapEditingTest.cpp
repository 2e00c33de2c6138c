// Moving the places of a region by the console, in the real program.
#include "commands/UPanelSlots.h"
#include "commands/UScreen.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UPaths.h"
#include "presentation/map/UMapView.h"
#include "settings/UInterfaceSettings.h"
#include "support/screen/Player.h"
#include "support/world/World.h"

using testing::HasSubstr;

TEST(MapEditing, KeysMoveTheRegionUnderTheMouseAndItsFileKeepsIt) {
    const std::string file = "GameData/Regions/12Sandstep.rgn";
    // Of its own, or the sample's would be written to.
    Player p({1366, 768}, "FullDebug = 1",
             [&](TGameFiles& files) { files.Write(file, files.Read(file) + "Doodad0 = 0|1000|2000\r\n"); });
    const TRegionDef& region = *RegionDefs.Get(Rgn("Sandstep"));
    const auto read = [&](std::string_view key) {
        return TFileParser::GetValue(JoinPath(RegionsFolder, "12Sandstep.rgn"), key);
    };
    p.Click("GUIMainMenu.btnContinue");
    p.LookAt(p.Region("Sandstep"));
    const auto type = [&](std::string_view command, std::string_view key) {
        p.Press("`");
        p.Type(command);
        p.Press("Enter");
        p.Press("`");
        p.Point(p.Region("Sandstep"));
        p.Press(key);
    };
    const TCoo before = region.DisplaySlots[1];
    type("rgncoo1", "Keypad 6");
    EXPECT_EQ(region.DisplaySlots[1].X, before.X + 5);
    EXPECT_EQ(read("Coo1"), Concat(before.X + 5, "|", before.Y, "|0"));
    type("harbor", "Keypad 2");
    EXPECT_EQ(read("SprFacing"), "2");
    type("doodad0", "Keypad 8");
    EXPECT_EQ(read("Doodad0"), "0|1000|1995");
    for (const char* beyond : {"rgncoo99", "doodad99"}) type(beyond, "Keypad 8");
    EXPECT_EQ(read("Doodad0"), "0|1000|1995");
    type("dyngx4", "Keypad 8");
    EXPECT_THAT(Screen.Status.Text, HasSubstr("Dyn Gx exists in region 12"));
}

TEST(MapEditing, TheSignsOfARegionAreDraggedAndItsFileKeepsWhereTo) {
    const std::string file = "GameData/Regions/12Sandstep.rgn";
    Player p({1366, 768}, "FullDebug = 1", [&](TGameFiles& files) { files.Write(file, files.Read(file)); });
    const TRegionDef& region = *RegionDefs.Get(Rgn("Sandstep"));
    p.Click("GUIMainMenu.btnContinue");
    p.LookAt(p.Region("Sandstep"));
    p.Press("`");
    p.Type("regionsprite");
    p.Press("Enter");
    p.Press("`");
    p.Point(p.Region("Sandstep"));
    p.Wait(2);
    constexpr int townSign = int(RegionMark::FirstSign), harborSign = townSign + 2;
    const auto sign = [](int index) { return Player::Target("a sign", GetSlotUID(PanelSlot::RegionMark, index)); };
    p.Point(sign(townSign));
    p.Wait(10);
    p.Screenshot("edit-signs");

    // The harbour's lies in the waters, so Shift has to keep the region that was edited before.
    p.Click(sign(townSign));
    p.Click(sign(townSign), Player::Button::Right);
    p.Hold("Shift");
    p.Wait(2);
    const TCoo before = region.DisplaySlots[riHarbor];
    p.Click(sign(harborSign));
    p.Wait(12);
    EXPECT_EQ(region.DisplaySlots[riHarbor].X, before.X) << "a click only chooses it";
    const TPoint from = p.Find(sign(harborSign));
    p.Drag(sign(harborSign), TPoint{from.X + 30, from.Y - 20});
    p.Hold("");
    const TCoo& after = region.DisplaySlots[riHarbor];
    EXPECT_EQ(after.X, before.X + 30);
    EXPECT_EQ(after.Y, before.Y - 20);
    EXPECT_EQ(TFileParser::GetValue(JoinPath(RegionsFolder, "12Sandstep.rgn"), Concat("Coo", riHarbor)),
              Concat(after.X, "|", after.Y, "|0"));
    p.Screenshot("edit-dragged");
}
