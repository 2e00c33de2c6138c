// The page about production sites, played in the real program, and what the host makes of the orders.
#include "foundation/texts/ULabels.h"
#include "gui/UZekButton.h"
#include "presentation/parts/UStructureTexts.h"
#include "support/screen/Commander.h"
#include "support/screen/Seen.h"
#include "support/world/World.h"
#include "world/structures/UStructures.h"

namespace {

TStructure& Steelworks() {
    for (TStructure* structure : GameSim->PlayerFaction->ListStructures())
        if (structure->GetRegionUID() == Rgn("Millbend") && structure->GetOutput(Id("merSteel")) > 0) return *structure;
    throw std::runtime_error("Millbend has no steelworks");
}

std::string FilterOf(std::string_view good) {
    for (int place = 1;; ++place) {
        const std::string name = Concat("GUIStructuresInfoWin.botMer", place);
        if (Get<TZekGraphicButton>(name).Tag == Id(good)) return name;
    }
}

TEST(Works, ASiteIsClosedAndRebuilt) {
    Commander p({1366, 768});
    p.Start();
    const auto steel = [] { return GameSim->PlayerFaction->GetResource(Id("merSteel")); };
    const auto gainOfTurn = [&] {
        const int before = steel();
        p.EndTurn();
        return steel() - before;
    };
    p.Press("Shift+F1");
    p.WaitFor("GUIStructuresInfoWin");
    EXPECT_THAT(TextOf("GUIStructuresInfoWin.lbStructuresList"), testing::HasSubstr("Sites: 13, 10 at work."))
        << "three have no materials yet";
    p.Press("Escape");
    const int gain = gainOfTurn();
    p.Click("MAPMENU.SwitchEconomy");

    const std::string before = SavedGameText();
    p.Press("Shift+F1");
    p.WaitFor("GUIStructuresInfoWin");
    EXPECT_EQ(TextOf("GUIStructuresInfoWin.lbStructure_Name1"), "Fishery") << "by what they make";
    p.Click("GUIStructuresInfoWin.butFilterInput");
    p.Click("GUIStructuresInfoWin.butSelectNone");
    EXPECT_EQ(TextOf("GUIStructuresInfoWin.lbStructuresList"), "Sites: 0");
    EXPECT_EQ(TextOf("GUIStructuresInfoWin.lbStructure_Name1"), "");
    p.Click(FilterOf("merIron"));
    EXPECT_EQ(TextOf("GUIStructuresInfoWin.lbStructure_Name1"), "Steelworks");
    EXPECT_EQ(TextOf("GUIStructuresInfoWin.lbStructure_Name2"), "");
    EXPECT_TRUE(SavedGameText() == before) << "looking changes nothing";

    p.Click("GUIStructuresInfoWin.butStructure_ActiveSwitcher1");
    p.Wait(3);
    EXPECT_EQ(TextOf("GUIStructuresInfoWin.lbStructuresList"), "Sites: 1, 0 at work. They add goods worth 0 a turn.");
    p.Screenshot("works-closed");
    p.Press("Escape");
    EXPECT_THAT(TextOf("GUITopBarUpg.lbMMI3"), testing::HasSubstr("(1)")) << "one industry is closed";
    EXPECT_LT(gainOfTurn(), gain);
    EXPECT_FALSE(Steelworks().IsActive());

    p.Press("Shift+F1");
    p.WaitFor("GUIStructuresInfoWin");
    p.Click("GUIStructuresInfoWin.butSelectNone");
    p.Click(FilterOf("merIron"));
    p.Click("GUIStructuresInfoWin.butStructure_ActiveSwitcher1");
    const int capital = GameSim->PlayerFaction->GetBalanceValue(1);
    const std::string promise = Get<TZekGraphicButton>("GUIStructuresInfoWin.butStructure_Upgrade11").Hint;
    {
        TStructure& works = Steelworks();
        const ScopedValue torn(GameSim->Regions->GetItem(Rgn("Millbend")).TransportLvl, Transport::DestroyedRail);
        EXPECT_THAT(DescribeUpgrade(*GameSim->PlayerFaction, works, UpgradePath::First),
                    testing::HasSubstr(GetLocalString("strStrucYieldsNothingNow")))
            << "its people are not too few";
    }
    p.Click("GUIStructuresInfoWin.butStructure_Upgrade11");
    EXPECT_LT(GameSim->PlayerFaction->GetBalanceValue(1), capital);
    p.Wait(3);
    p.Screenshot("works-rebuilt");
    p.Press("Escape");
    p.EndTurn();
    EXPECT_EQ(Steelworks().DefUID, Id("stcOpenHearth"));
    EXPECT_THAT(promise, testing::HasSubstr(FormatLocal(GetLocalString("strStrucWouldYield"),
                                                        {GoodsInALine(Steelworks().BuildOutputList()), 0})));
    EXPECT_TRUE(Steelworks().IsActive());

    Steelworks().BuildDaysLeft = 42; // as if it were new
    p.Press("Shift+F1");
    p.WaitFor("GUIStructuresInfoWin");
    p.Click("GUIStructuresInfoWin.butSelectNone");
    p.Click(FilterOf("merIron"));
    EXPECT_EQ(Get<TZekGraphicButton>("GUIStructuresInfoWin.butStructure_ActiveButton1").Hint, RemainingDaysLabel(42));
    EXPECT_FALSE(Get<TZekGraphicButton>("GUIStructuresInfoWin.butStructure_ActiveSwitcher1").OnClick);
    p.Wait(3);
    p.Screenshot("works-unfinished");
    p.Press("Escape");

    Steelworks().BuildDaysLeft = 0;
    Steelworks().UpdateActiveState(Activate::No);
    GameSim->Regions->GetItem(Steelworks().GetRegionUID()).PopBehaviour = Behaviour::SevereStrike;
    p.Press("Shift+F1");
    p.WaitFor("GUIStructuresInfoWin");
    p.Click("GUIStructuresInfoWin.butSelectNone");
    p.Click(FilterOf("merIron"));
    EXPECT_EQ(Get<TZekGraphicButton>("GUIStructuresInfoWin.butStructure_ActiveButton1").Hint,
              GetLocalString("strStrucNoReactivateStrike"));
    EXPECT_NO_THROW(p.Point("GUIStructuresInfoWin.butStructure_ActiveButton1")) << "or nobody sees the hint";
    EXPECT_FALSE(Get<TZekGraphicButton>("GUIStructuresInfoWin.butStructure_ActiveSwitcher1").OnClick);
    p.Wait(3);
    p.Screenshot("works-strike");
}

} // namespace
