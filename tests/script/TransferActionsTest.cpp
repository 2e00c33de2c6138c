// The actions that move units, keep references, and change the map's surroundings and looks.
#include "Steps.h"
#include "forces/groups/UGroup.h"
#include "foundation/display/UDisplay.h"
#include "settings/USettings.h"
#include "world/regions/URegionCommon.h"
#include "world/weather/UMapAlea.h"
#include "world/weather/UWeather.h"

TEST_F(Steps, AUnitIsMovedAndLeavesNoEmptyGroup) {
    TUnit& unit = *Raise("CDV", Millbend, {"LineBrigade"}).GetUnit(0);
    Take({{"MoveUnit = $rgnLockspan", {}, "no unit selected"}});
    Engine().CurUnit = &unit;
    Engine().CurFaction = &Them;
    Take({
        Refused("MoveUnit = 99999", "no region selected"),
        {"MoveUnit = $rgnLockspan",
         GIVES((TIntList{unit.GetRegion()->UID, Us.Groups.Count()}), TIntList{Rgn("Lockspan"), 1})},
    });
    EXPECT_EQ(Engine().CurFaction, &Us);

    DeclareWar("CDV", "MRV");
    Raise("MRV", Millbend, {"MrvLineBrigade"});
    Take({{"MoveUnit = $rgnMillbend;NotEnemy", GIVES(unit.GetRegion(), Engine().CurRegion), "is enemy controlled"}});
    EXPECT_NE(unit.GetRegion()->UID, Millbend);
}

TEST_F(Steps, TheSelectedUnitGainsAnElement) {
    TUnit& unit = *Raise("CDV", Millbend, {"General"}).GetUnit(0);
    Engine().CurUnit = &unit;
    Take({
        {"SetPromFlag = 0", GIVES(unit.GetLeader()->PromoteFlag, 0), "set to False"},
        Refused("AddToUnitSel = 0;50;75;2", "Erroneous Model"),
        {"AddToUnitSel = $mdlLineInfantry;50;100;2;Escort",
         GIVES((TIntList{unit.Count(), unit.Fixed}), TIntList{2, 2})},
    });
    const TSubUnit* escort = Us.GetSubUnitByName("Escort");
    ASSERT_TRUE(escort);
    EXPECT_NEAR(escort->Hits, escort->MaxHits() / 2.0, 0.5);
}

TEST_F(Steps, UnitsAreTakenOverAndGivenBack) {
    TGroup& army = Raise("MRV", Rgn("Wallpeaks"), {"MrvLineBrigade", "MrvLineBrigade"});
    TUnit& unit = *army.GetUnit(0);
    Engine().CurGroup = &army;
    Engine().SubUnitList = unit.Elements.Snapshot();
    Engine().SubUnitList.push_back(unit.GetSubUnit(0));
    const auto counts = [&] { return TIntList{CountOf(Us.GetAllUnits()), CountOf(Them.GetAllUnits())}; };
    Take({
        {"TakeOverUnits = ByStackLeader", GIVES(counts(), TIntList{0, 2}), "0 remaining after filtering"},
        {"TakeOverUnits = PerUnit", GIVES(counts(), TIntList{1, 1}), "created with 1 units taken away"},
        {"GetBackUnits = SamePlace", GIVES(counts(), TIntList{1, 1}), "0 remaining after filtering"},
    });
    Select("MRV", "Redferry");
    Take({{"GetBackUnits = SamePlace", GIVES(counts(), TIntList{0, 2})}});
    EXPECT_EQ(unit.GetRegion(), Them.Regions->Find(Millbend));
    EXPECT_EQ(Us.Groups.Count(), 0);

    Select("CDV", "Millbend");
    Take({
        Refused("TakeOverAllUnits = CDV", "No From faction"),
        {"TakeOverAllUnits = MRV", GIVES(counts(), TIntList{2, 0}), "number borrowed: 2"},
    });
    EXPECT_EQ(Engine().CurGroup, nullptr);
    Select("MRV", "Redferry");
    Take({{"GetBackAllUnits = CDV", GIVES(counts(), TIntList{0, 2})}});
}

TEST_F(Steps, ALeaderBringsHisWholeStackOver) {
    Select("MRV", "Redferry");
    Engine().SubUnitList = {Raise("CDV", Millbend, {"General", "LineBrigade"}).GetCommander()};
    Take({{"TakeOverUnits = ByStackLeader",
           GIVES((TIntList{Us.Groups.Count(), CountOf(Them.GetAllUnits())}), TIntList{0, 2})}});
    EXPECT_EQ(Them.GetAllUnits().at(0)->GetRegion(), Engine().CurRegion);
}

TEST_F(Steps, ReferencesAreKeptAside) {
    Take({
        Refused("RestoreFactionRef =", "StoredFac was not set before"),
        Refused("RestoreRegionRef =", "StoredRgn was not set before"),
        Refused("StoreFactionRef = a;b", "don't need any parameter"),
        {"StoreRegionRef ="},
    });
    Select("MRV", "Redferry");
    Take({
        {"RestoreRegionRef =", GIVES(Engine().CurRegion, Them.Regions->Find(Millbend))},
        {"RestoreFactionRef =", GIVES(Engine().CurFaction, &Us)},
    });
}

TEST_F(Steps, HazardsWeatherAndRules) {
    const TMapAleas& hazards = *GameSim->MapAleas;
    const TRegionCmn& mill = GameSim->Regions->GetItem(Millbend);
    const int north = Id("areaNorthernClimate");
    Take({
        {"AddMapAlea = -1;$aleStorm;1", GIVES(hazards[0]->Active, true)},
        {"AddMapAlea = -7;$aleStorm;0", GIVES(hazards.Count(), 1), "identical entry"},
        Refused("AddMapAlea = 1;9999;1", "9999"),
        {"RemMapAlea = 1;$aleStorm", GIVES(hazards.Count(), 1), "Can't RemMapAlea"},
        {"RemMapAlea = -1;$aleStorm", GIVES(hazards.Count(), 0)},
        {"ForcedWeather = $areaNorthernClimate;2;3", GIVES(GameSim->Weather->GetForcedWeather(north), 3)},
        Refused("SetForcedWeather = $areaNorthernClimate;0;7", "not a positive integer", 2),
        {"SetPillage = 1", GIVES(mill.IsPillaged(), true)},
        {"SetCSNoCrossing = 5;0;6", GIVES(mill.NoCrossing, std::array{5, -1, -1}), "invalid region alias", 1},
        {"ChgGameRules = DiplomacyMode;1;Cohesion;1", GIVES(rulDiplomacyMode, 1)},
        {"ChgGameRules = SupplyDecay;2", GIVES(rulSupplyDecay, false)},
        {"MsgNeedRegion = 1", GIVES(Engine().MsgNeedRegion, true)},
        {"MsgNeedRegion = yes", GIVES(Engine().MsgNeedRegion, false)},
    });
}

TEST_F(Steps, PicturesAndNames) {
    const Lines& pictures = GameSim->Regions->GetItem(Millbend).DynGraphics;
    Take({
        {"AddDynGraphic = -1;hut.png;snow.png;NULL;10;20;Hut",
         GIVES(pictures, Lines{"hut.png|snow.png|-1|10|20|Hut|1|PH1|PH2|PH3|PH4|PH5"})},
        Refused("AddDynGraphic = 99999;hut.png;snow.png;NULL;10;20;Hut", "99999"),
        Refused("AddDynGraphic = -1;hut.png;snow.png;9999;10;20;Hut", "unknown terrain"),
        {"RemDynGraphic = $rgnMillbend;hut", GIVES(CountOf(pictures), 0)},
        {"SetCustomMM = Small.png;200;3;4", GIVES(GameSim->CustomMinimap.Scale, 200)},
        {"ChgFacDisplayTag = REP", GIVES(Us.GetDisplayTag(), "REP")},
        Refused("ChgFacDisplayTag = AB", "3 characters"),
        {"SetFacDisplayNames = Realm|b|c|d|e|f", GIVES(Us.GetName(), "Realm")},
        {"SetFacDisplayNames = Republic|b|c|d|e|f", GIVES(Us.GetName(), "Republic")},
        {"SetFacDisplayFrcNames = a|Host|c|d|e|f|g|h|i|j|k|l|m|n|o", GIVES(Us.GetForceName(), "Host")},
        Refused("SetFacDisplayFrcNames = a", "LargeCombiName"),
        {"SetFacDisplayColors = colRed|colBlue|colRed", GIVES(Us.Slots[Slot::DisplayColors], "colRed|colBlue|colRed|")},
    });
}

TEST_F(Steps, WidgetsAreAlteredThroughTheDisplay) {
    struct : TDisplay {
        WidgetAnswer AlterWidget(std::string_view widget, WidgetChange change) override {
            Last = change;
            return widget == "Bar.Button"  ? WidgetAnswer::Done
                   : widget == "Bar.Label" ? WidgetAnswer::NotAButton
                                           : WidgetAnswer::UnknownWidget;
        }
        WidgetChange Last = WidgetChange::Show;
    } screen;
    SetDisplay(&screen);
    Take({
        {"AlterComponent = Bar.Button; disable", GIVES(screen.Last, WidgetChange::Disable)},
        Refused("AlterComponent = Bar.Label;Enable", "not a button"),
        Refused("AlterComponent = Nothing;Hide", "not referenced"),
        Refused("AlterComponent = Bar.Button;Paint", "Improper state"),
    });
    SetDisplay(nullptr);
}
