// The page about the colonies, played in the real program.
#include "factions/UFaction.h"
#include "factions/colonies/UColonialModule.h"
#include "gui/UZekButton.h"
#include "support/screen/Commander.h"
#include "support/screen/Seen.h"
#include "support/world/World.h"

namespace {

std::string MarkOf(int colony) {
    const auto& marker = Need(Widgets.Get<TZekImage>(Concat("GUIColonialWin.imgMarker", colony)), "a marker");
    return marker.Visible ? marker.GetImage() : "";
}

TEST(Colonies, ShowOurInfluenceAndRaiseItByACharter) {
    Commander p({1366, 768});
    p.Start();
    p.Press("Shift+F3");
    p.WaitFor("GUIColonialWin");
    EXPECT_THAT(p.Texts("GUIColonialWin"), testing::Contains("Green Coast"));

    // Caldrevin and the League have the same influence on the Green Coast, and the League holds the Dry Coast.
    const int green = 0, dry = 1;
    const char* const square = "Col_CASquare.bmp";
    EXPECT_EQ(MarkOf(green) + MarkOf(dry), Concat(square, square));
    p.Click("GUIColonialWin.btn_Col_Stat2");
    EXPECT_EQ(MarkOf(dry), "");
    p.Click("GUIColonialWin.btn_Col_Stat3");
    EXPECT_EQ(MarkOf(green) + MarkOf(dry), "Col_CACircle.png");
    p.Click("GUIColonialWin.btn_Col_Stat5");
    EXPECT_EQ(MarkOf(green) + MarkOf(dry), "Col_CADown.png");
    p.Wait(2);
    p.Screenshot("colonies");
    p.Click("GUIColonialWin.btn_Col_Stat1");
    p.Click(Concat("GUIColonialWin.imgMarker", dry));
    EXPECT_THAT(TextOf("GUIColonialWin.lbLandNext"), testing::EndsWith("is 0. It must be at least 10."))
        << "who has no influence there cannot contest the claim";
    p.Click(Concat("GUIColonialWin.imgShape", green));
    EXPECT_EQ(TextOf("GUIColonialWin.lbLand"), "Green Coast") << "its land and its name do as well as its flag";

    const auto influence = [] { return GameSim->PlayerFaction->Regions->At(Rgn("Palmreach")).ColonialCP; };
    const int before = influence();
    p.Click("GUIColonialWin.img_Col_Option1");
    p.Press("Escape");
    p.EndTurn();
    EXPECT_GE(influence(), before + 5);
    p.Press("Shift+F3");
    p.WaitFor("GUIColonialWin");
    const auto& option = Need(Widgets.Get<TZekGraphicButton>("GUIColonialWin.img_Col_Option1"), "the option");
    EXPECT_EQ(option.GetDefaultImage(), "Policy_Charter_OFF.png") << "it lasts for one turn";
}

// The places of its signs are tried on the map beside it too.
TEST(Colonies, MarkACapitalAtTheEdgeOfTheMap) {
    Commander p({1366, 768});
    p.Start();
    const TColonialArea& green = *GameSim->Colonies->ColonialAreas[0];
    RegionDefs.Get(green.CapitalUID)->XC = RegionDefs.Get(green.CapitalUID)->YC = 0;
    p.Press("Shift+F3");
    p.WaitFor("GUIColonialWin");
    for (int view = 1; view <= 6; ++view) p.Click(Concat("GUIColonialWin.btn_Col_Stat", view));
    EXPECT_EQ(MarkOf(0), "");
}

} // namespace
