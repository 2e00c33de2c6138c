// The tutorial, won with mouse and keys.
#include "foundation/display/URenderInfos.h"
#include "gui/UZekMainForm.h"
#include "support/screen/Commander.h"
#include "support/world/World.h"

TEST(Tutorial, IsWonWithMouseAndKeys) {
    Commander p({1920, 1080}, "", "Lesson1");
    p.Start();
    const int redferry = Rgn("Redferry"), oakmantle = Rgn("Oakmantle");
    const auto ownerOf = [&](int region) { return GameSim->Regions->GetOwner(region)->GetTag(); };
    const auto readLessons = [&](const std::vector<const char*>& titles) {
        p.WaitFor("GUITutorWin.btnClose");
        for (const char* title : titles) {
            EXPECT_THAT(p.Texts("GUITutorWin"), testing::Contains(title));
            if (title != titles.back()) p.Click("GUITutorWin.btnRight");
            p.Wait(2);
        }
        p.Click("GUITutorWin.btnClose");
    };

    // Its first page speaks of Redferry, and lies beside it.
    p.WaitFor("GUITutorWin.btnClose");
    const TRect page = Widgets.Get<TZekMainForm>("GUITutorWin")->GetPlaceOnScreen();
    EXPECT_LE(page.Right, RenderInfos.GetPlaceInView({RegionDefs.Get(redferry)->PolyMinX, 0}).X + 12)
        << "the rim is a shadow";
    readLessons({"Your kingdom", "On the march", "Ending the turn"});
    p.Select("Wagon Park");
    p.GiveOrder(SpecialOrder::BuildDepot);
    p.Send("Army of the River", "Lockspan");
    p.EndTurn();

    readLessons({"Feeding an army", "Crossing the river"});
    p.LookAt(p.Region("Lockspan"));
    p.Drag(p.Group("Bridge Guard"), p.Group("Army of the River"));
    p.Press("O");
    p.Send("Army of the River", "Redferry");
    p.Screenshot("tutorial-crossing");
    p.EndTurn();

    readLessons({"Making good your losses", "The siege"});
    EXPECT_TRUE(p.Force("Army of the River").StartSubSpace == redferry);
    EXPECT_NE(GameSim->Regions->GetSiegeState(redferry), SiegeState::None);
    EXPECT_EQ(ownerOf(redferry), "MRV");
    p.Select("Army of the River");
    p.Screenshot("tutorial-siege");
    for (int turn = 0; turn < 3 && ownerOf(redferry) != "CDV"; ++turn) {
        p.Select("Army of the River");
        p.Press("A");
        p.EndTurn();
    }
    EXPECT_EQ(ownerOf(redferry), "CDV");
    EXPECT_TRUE(GameSim->Regions->GetItem(oakmantle).Structures.FindDepot());
    EXPECT_EQ(GameSim->PlayerFaction->Victory.State, VictoryState::Victory);
    p.WaitFor("GUIScoreWin.lbScoreWinTitle");
    for (const char* points : {"GUIScoreWin.lbPrestigeName", "GUIScoreWin.lbDiplomacyName"})
        EXPECT_FALSE(p.IsDrawn(points)) << "it is won by its goal alone";
    p.Screenshot("tutorial-won");

    p.Click("GUIScoreWin.btnMap");
    p.Press("F8");
    p.WaitFor("GUIObjectives.lbGameLength");
    EXPECT_THAT(p.Texts("GUIObjectives"), testing::Contains("The game has ended"));
    p.Screenshot("tutorial-after");
    p.Press("F8");
    p.Press("Escape");
    p.Click("GUIMainMenu.btnContinue");
    p.Wait(5);
    EXPECT_FALSE(p.IsDrawn("GUIScoreWin")) << "its message has been read";

    p.Click("GUITopRight.btn_act_EndTurn");
    p.Click("GUIScoreWin.btnNext");
    p.WaitFor("GUITutorWin.btnClose");
    EXPECT_EQ(GameSim->ScenarioName, "Lesson2");
}
