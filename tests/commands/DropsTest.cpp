// Orders that the player gives by dragging forces over the map, played as he does, and followed through the hosted
// turn.
#include "commands/USelection.h"
#include "support/screen/Player.h"
#include "support/world/World.h"

using testing::ElementsAre;

namespace {

class Drops : public testing::Test {
protected:
    Drops() { P.Click("GUIMainMenu.btnContinue"); }

    TGroup& Force(std::string_view name) {
        for (TGroup* group : GameSim->PlayerFaction->Groups)
            if (group->GetName() == name) return *group;
        throw TFault(Concat("No force is called ", name));
    }
    void Send(std::string_view force, std::string_view region) {
        P.LookAt(P.Region(region));
        P.Drag(P.Group(force), P.Region(region));
    }
    void HostTurn() {
        const int turn = GameSim->CurrentTurn;
        P.Press("Ctrl+F9");
        P.WaitUntil("the next turn", [&] { return GameSim->CurrentTurn > turn; }, 5000);
    }

    Player P{{1366, 768}, "FocusDelay = 0\r\nrulUseBattlePlanner = 0"};
};

} // namespace

TEST_F(Drops, LegsAreAddedAndTakenBack) {
    P.LookAt(P.Region("Grainheart"));
    TGroup& army = Force("First Army");
    P.Drag(P.Group("First Army"), P.Region("Grainheart"));
    P.Drag(P.Group("First Army"), P.Region("Ironcrest"));
    EXPECT_THAT(army.Path, ElementsAre(Rgn("Lockspan"), Rgn("Grainheart"), Rgn("Ironcrest")));
    P.Screenshot("path");
    P.Press("Delete");
    EXPECT_THAT(army.Path, ElementsAre(Rgn("Lockspan"), Rgn("Grainheart")));
    P.Drag(P.Group("First Army"), P.Region("Lockspan"));
    EXPECT_FALSE(army.IsMoving());
}
