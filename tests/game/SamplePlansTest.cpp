// What the host makes of the orders file: units that were combined, split off or sent after each other, and building
// plans.
#include "SampleOrders.h"

#include "foundation/files/UBlockText.h"
#include "foundation/lists/UListQueries.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

class SamplePlans : public SampleOrders {
protected:
    SamplePlans() { StartCampaign(); }

    static TUnit& UnitIn(const TForce& force, std::string_view name) {
        return *FirstWhere(force->Units, [&](const TUnit* unit) { return unit->UnitType == Id(Concat("uni", name)); });
    }
};

} // namespace

TEST_F(SamplePlans, AnIdleGeneralDoesNotWakeUpWhenHeIsCombined) {
    const TForce column("CDV", "Southern Column"), brigade = Detach(column, "LineBrigade");
    const std::string start = SavedGameText();
    const auto daysToOakmantle = [&](int active) {
        if (!GameSim->UnSerialize(TTextLines(start))) throw TFault("The game did not load");
        rulActivationLevel = 1;
        TUnit* general = column->GetCommanderUnit();
        general->Activated = active;
        brigade->AddGroup(*column, FreeEmpty::Yes);
        Arrange();
        TUnit& own = UnitIn(brigade, "LineBrigade");
        own.CombiKind = 3;
        general = brigade->GetCommanderUnit();
        EXPECT_TRUE(own.Combine({&general, 1}));
        EXPECT_EQ(brigade->IsActivated(), active == 1);
        EXPECT_TRUE(Send(brigade, "Oakmantle"));
        Play();
        return DayOfArrival("CDV", "Oakmantle");
    };
    const int awake = daysToOakmantle(1);
    EXPECT_GT(daysToOakmantle(0), awake);
}

TEST_F(SamplePlans, AForceJoinsTheBrigadeThatWasSplitOffForIt) {
    const TForce army("CDV", "First Army"), riders("CDV", "Border Guard");
    Arrange();
    TUnit& division = *Nation("CDV").GetSubUnitByModel(Id("mdlStonewell"))->GetUnit();
    while (division.CanSplitCombined()) ASSERT_TRUE(division.SplitCombined());
    const TForce detached = Detach(army, "LineBrigade");
    const std::string name = detached->GetUnit(0)->GetName();
    riders->InterceptFactionUID = Nation("CDV").UID;
    riders->InterceptUnitUID = detached->GetUnit(0)->UID;
    ASSERT_TRUE(Send(riders, "Lockspan"));
    Play();
    EXPECT_TRUE(AnyWhere(riders->Units, [&](const TUnit* unit) { return unit->GetName() == name; })) << name;
}

TEST_F(SamplePlans, WagonsThatAnArmyNoLongerNeedsAreFreeForAnother) {
    const TForce army("CDV", "Second Army");
    const TForce brigades[] = {Detach(army, "LineBrigade"), Detach(army, "LineBrigade"), Detach(army, "LineBrigade")};
    SetTurnsPerYear(48); // too short for the way from the last station
    Arrange();
    for (const TForce& brigade : {brigades[0], brigades[1]}) {
        ASSERT_TRUE(Give(brigade, SpecialOrder::RailMove));
        ASSERT_TRUE(Send(brigade, "Gullspire"));
    }
    EXPECT_FALSE(Give(brigades[2], SpecialOrder::RailMove));
    Play();
    TStructure& city = *GameSim->Regions->GetCityStructure(Rgn("Crownharbour"));
    city.SetLevel(city.Level - 1); // the two that are under way now take more than there is
    Arrange();
    ASSERT_GT(Nation("CDV").GetRailInUse(), Nation("CDV").GetRailPool());
    for (const TForce& brigade : {brigades[0], brigades[1]}) {
        EXPECT_TRUE(brigade->HasSpecOrder(SpecialOrder::RailMove));
        brigade->SetSpecOrder(SpecialOrder::RailMove, false);
    }
    ASSERT_TRUE(Give(brigades[2], SpecialOrder::RailMove));
    ASSERT_TRUE(Send(brigades[2], "Crownharbour"));
    Play();
    EXPECT_EQ(DayOfArrival("CDV", "Crownharbour"), 2);
}
