// What the map shows while a turn is hosted.
#include "commands/UScreen.h"
#include "rules/UFactionDef.h"
#include "support/screen/Commander.h"
#include "support/world/World.h"

TEST(HostMarks, ABlockadeIsMarkedOffTheCoastInStepsOfFive) {
    Commander p({1920, 1080});
    p.Start();
    p.LookAt(p.Region("Crownharbour"));
    const auto isMarkedAs = [&](std::string_view picture) {
        return std::ranges::any_of(p.GetThings(), [&](const auto& thing) { return thing->Picture == picture; });
    };
    EXPECT_FALSE(isMarkedAs("Blockade_35.png"));
    GameSim->PlayerFaction->Trade.BlockadePercent = 33;
    FactionDefs.Edit(FactionDefs.GetByTag("STU")->UID)
        .BlockadeCoo.AddValues(sysGameSimWidth + 500, 300, 0); // off the map
    p.Wait(2);
    EXPECT_TRUE(isMarkedAs("Blockade_35.png"));
    p.Screenshot("blockade");
    p.Wheel(-30);
    p.Wait(30);
    EXPECT_TRUE(isMarkedAs("Blockade_35.png"));
    p.Screenshot("blockade-from-afar");
}

TEST(HostMarks, GunsFireOnTheFleetThatPassesThem) {
    Commander p({1920, 1080});
    p.Start();
    p.Press("`");
    p.Type(Concat("diploadd CDV STU ", Id("dplWar")));
    p.Press("Enter");
    p.Press("`");
    p.Send("Home Fleet", "TheNarrows");
    // Most fleets slip past in the dark.
    const LoadedDice before = SetLoadedDice([](int sides) { return sides == 100 ? 1 : 1 + Random(sides); });
    p.Press("Ctrl+F9");
    p.WaitUntil("the guns of Gatehorn", [] { return Screen.Map.BombardFrame == 10; }, 8000);
    p.Screenshot("bombardment");
    p.WaitUntil("the smoke to clear", [] { return Screen.Map.BombardFrame > TMapLook::BombardFrames; });
    SetLoadedDice(before);
}
