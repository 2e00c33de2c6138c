// The League asks Ormivel for troops by painting on the map, and Ormivel heeds it.
#include "ai/UAIFactionGuide.h"
#include "commands/UScreen.h"
#include "commands/messages/UTurningPoints.h"
#include "commands/states/UGameStates.h"
#include "factions/UFaction.h"
#include "gui/UZekButton.h"
#include "support/screen/Commander.h"
#include "support/world/World.h"

namespace {

TFaction& Nation(std::string_view tag) {
    return Need(GameSim->Factions->GetFactionByTag(tag), "the nation");
}

int Asked(std::string_view region) {
    return GameSim->PlayerFaction->AI.Guide->GetEntryValue(Nation("ORM").UID, Rgn(region));
}

void Paint(Player& p, const std::string& region, Player::Button button = Player::Button::Left) {
    p.LookAt(p.Region(region));
    p.Wait(2);
    p.Click(p.Region(region), button);
}

TEST(Ally, RequestsArePaintedAndHeeded) {
    Commander p({1366, 768});
    p.StartNew(2);
    p.Wait(60);
    p.Press("Tab");
    p.WaitFor("GUIAllyRequest.btnPaintSingle");
    Paint(p, "Redferry");
    EXPECT_EQ(Asked("Redferry"), 250);
    EXPECT_EQ(Asked("Dustmarket"), 0);
    Paint(p, "Lanternbay", Player::Button::Right);
    EXPECT_EQ(Asked("Lanternbay"), 35);
    p.Screenshot("ally-request");

    p.Click("GUIAllyRequest.btnPaintAdjacent");
    Paint(p, "Redferry");
    EXPECT_EQ(Asked("Redferry"), 900);
    EXPECT_EQ(Asked("Dustmarket"), 900);
    EXPECT_EQ(Asked("Cutwater"), 0);
    p.Click("GUIAllyRequest.btnPaintArea");
    Paint(p, "Cutwater");
    EXPECT_EQ(Asked("Redferry"), 250) << "the region that is clicked decides for all of its area";
    EXPECT_EQ(Asked("Riverseat"), 900) << "a neighbour of Redferry, but of another area";

    p.Click("GUIAllyRequest.btnCopy");
    p.Click("GUIAllyRequest.btnPaste");
    EXPECT_EQ(Asked("Cutwater"), 250);
    p.Click("GUIAllyRequest.btnClearNation");
    EXPECT_EQ(Asked("Cutwater"), 0);
    Paint(p, "Cutwater");

    p.EndTurn();
    EXPECT_EQ(Nation("ORM").AI.Guide->GetInterest(Rgn("Cutwater")), 250);
    EXPECT_EQ(Asked("Cutwater"), 0) << "he has been told";
    // The window stays open, and the allies of the turn before are gone.
    Paint(p, "Cutwater");
    EXPECT_EQ(Asked("Cutwater"), 900);
    p.Screenshot("ally-request-heeded");
    EXPECT_FALSE(IsReadingPage()) << "the window would lie over the letter";
    p.Click("GUIAllyRequest.btnClose");
    p.WaitFor("GUIMsgDetail");
}

TEST(Ally, CaldrevinHasNone) {
    Commander p({1024, 768});
    p.Start();
    p.Press("Tab");
    EXPECT_EQ(Screen.Status.Text, "You have no active ally.");
    EXPECT_FALSE(GameStates.IsInState(stGUIAllyRequest));
}

} // namespace
