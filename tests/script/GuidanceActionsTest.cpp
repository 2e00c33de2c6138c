// The actions that guide the computer opponent.
#include "Steps.h"
#include "ai/UAIFactionGuide.h"
#include "forces/definitions/UModel.h"
#include "forces/groups/UGroup.h"

TEST_F(Steps, TheGuideIsTuned) {
    const TAIFactionGuide& guide = *Us.AI.Guide;
    const int west = Id("areaWestland");
    Take({
        {"AI.SetPoolRatio = 23;60;52;40"},
        {"SetAIPoolRatios = 23;0", GIVES(Us.AI.PoolRatios, TDoubleList{{52, 40}})},
        {"AI.SetLandBuild = 70", GIVES(guide.LandBuildShare, 70)},
        {"AI.SetNavBuild = 30", GIVES(guide.NavalBuildShare, 30)},
        {"AI.ChgAggro = $areaWestland;10", GIVES(guide.GetRegionFactor(west), 10)},
        {"AI.SetAggro = $areaWestland;150", GIVES(guide.GetRegionFactor(west), 150)},
        {"AI.SetAggro = 9999;1;$areaCrownLands;1;$areaWestland;5", GIVES(guide.GetRegionFactor(west), 150),
         "valid theater", 2},
        {"AI.SetTheaPrev = $areaWestland;20"},
        {"AI.ChgTheaPrev = $areaWestland;5", GIVES(guide.TheaterPrevalence.GetValue(west), 25)},
        {"AI.SetLocalInterest = $rgnMillbend;300", GIVES(guide.GetInterest(Millbend), 300)},
        {"AI.ChgLocalInterest = $rgnMillbend;-500", GIVES(guide.GetInterest(Millbend), 1)},
        Refused("AI.SetLocalInterest = 99999;5", "99999"),
        {"AI.SetAreaLocalInterest = $areaCrownLands;200"},
        {"AI.ChgAreaLocalInterest = $areaCrownLands;50;9999;1", GIVES(guide.GetInterest(Rgn("Lockspan")), 250),
         "Erroneous AreaUID 9999", 1},
        {"AI.SetParams = ailrv_money;5;Foo;2", GIVES(guide.Tuning.aiLRV_Money, 5), "Unknown parameter FOO"},
        {"AI.ChgDiploRelBias = MRV;20", GIVES(guide.GetFactionFactor(Them), 20)},
        {"AI.SetDiploRelBias = ZZZ;1;MRV;150;STU", GIVES(guide.GetFactionFactor(Them), 150), "not understood"},
        {"AI.SetDiploItemBias = MRV;*War*;*150*", GIVES(guide.GetDiploItemBias(Them, "*War*"), 150)},
    });
}

TEST_F(Steps, AnAgentFindsItsLeaderAlsoAfterAnUpgrade) {
    TSubUnit* general = Raise("CDV", Millbend, {"General"}).GetCommander();
    Models.Edit(Id("mdlBrigadier")).TechUpg = general->ModelUID;
    const TAIAgents& agents = Us.AI.Guide->Agents;

    EXPECT_EQ(
        RunActions("AI.AddLeaderAgent = $aiaRaid; $uniBrigadier; UnitRef; Regions 10 $rgnMillbend $Atlantis; Areas 4"),
        1);
    ASSERT_EQ(agents.Count(), 1) << ReportText();
    EXPECT_EQ(agents[0]->HostUID, general->UID);
    EXPECT_EQ(agents[0]->Priority, 500);
    EXPECT_EQ(agents[0]->ObjectiveRegions, (TIntList{10, Millbend}));
    EXPECT_EQ(agents[0]->RestrictionAreas, TIntList{4});

    Take({{"AI.RemAgent = $aiaRaid", GIVES(agents.Count(), 1), "No Defined subunit"}});
    Engine().CurSubUnit = general;
    Take({
        {"AI.AddLeaderAgent = $aiaRaid;cuSubUnit;Regions 3", GIVES(agents.Count(), 1), "Failed to add"},
        Refused("AI.AddLeaderAgent = -1;cuSubUnit;Regions 3", "Syntax is"),
        {"AI.RemAgent = $aiaRaid", GIVES(agents.Count(), 0)},
    });
}
