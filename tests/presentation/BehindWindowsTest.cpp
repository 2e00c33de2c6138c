// What is left of the map's panels and of a page while a window lies over them.
#include "drawing/UThing.h"
#include "support/screen/Player.h"

namespace {

bool IsPanelShown(const Player& p, std::string_view name) {
    for (const auto& thing : p.GetThings())
        if (const auto* panel = dynamic_cast<const TFrontEndElt*>(thing.get()); panel && panel->Name == name)
            return panel->Picture != NoPicture;
    return false;
}

/// The level of the sheet that darkens a page; 0 without one.
int GetLevelOfShade(const Player& p) {
    for (const auto& thing : p.GetThings()) {
        if (thing->Level < Level::FirstOnScreen) continue;
        for (const TSlaveThing& slave : thing->Slaves)
            if (const auto* box = std::get_if<TDrawRectangle>(&slave.Drawing); box && box->Width > 900)
                return thing->Level;
    }
    return 0;
}

} // namespace

TEST(BehindWindows, NoPanelLooksOutWhereAPageTakesTheScreen) {
    Player p({1024, 768});
    p.Click("GUIMainMenu.btnContinue");
    p.Wait(2);
    EXPECT_TRUE(IsPanelShown(p, "MINIMAP"));
    EXPECT_FALSE(p.FindPicture("_Short.png"));
    p.Press("F3");
    p.WaitFor("GUINationalSum");
    EXPECT_FALSE(IsPanelShown(p, "MINIMAP"));
    EXPECT_TRUE(p.FindPicture("_Short.png")) << "the banner ends above the window";
    EXPECT_EQ(GetLevelOfShade(p), Level::FirstOnScreen) << "the map lies in the dark, and no page does";
    p.Press("F3");
    p.Wait(2);
    EXPECT_TRUE(IsPanelShown(p, "MINIMAP"));
    EXPECT_EQ(GetLevelOfShade(p), 0);
}
