// What becomes of a brigade that the player has ordered: whether it is paid for, when it stands, and whom it joins.
#include "SampleOrders.h"

#include "factions/military/UMilitaryTypes.h"
#include "foundation/files/UBlockText.h"
#include "rules/UFactionMods.h"

using testing::SizeIs;

namespace {

class SampleRecruits : public SampleOrders {
protected:
    SampleRecruits() { StartCampaign(); }

    /// They are the host's own, and not those that the player's program has made.
    static TForce Recruits() {
        const TUnit* latest = nullptr;
        for (const TUnit* unit : Nation("CDV").GetAllUnits())
            if (!latest || unit->UID > latest->UID) latest = unit;
        return TForce(*Need(latest, "recruits").GetParentGroup());
    }
};

} // namespace

TEST_F(SampleRecruits, ABrigadeFormsOnceItIsPaidForWhateverTheRuleOfRecovery) {
    const std::string start = SavedGameText();
    TCosts& price = Models.Edit(Id("mdlLineInfantry")).Cost;
    const int officers = price.Officers;
    for (int rule : {0, 1, 2}) {
        int money[2];
        for (bool affordable : {false, true}) {
            SCOPED_TRACE(Concat("rule ", rule, affordable ? ", affordable" : ", too dear"));
            ASSERT_TRUE(GameSim->UnSerialize(TTextLines(start)));
            rulRecoverHit = rule;
            price.Officers = affordable ? officers : 1000;
            Arrange();
            Nation("CDV").CreateGroupWithUnit(Rgn("Millbend"), Id("uniLineBrigade"), MarkUnit::Yes, FreshUnit::Yes);
            Play(100);
            const TForce recruits = Recruits();
            money[affordable] = Nation("CDV").GetMoney();
            Play(100);
            EXPECT_EQ(recruits->GetHitsPercent(), affordable ? 100 : 5);
        }
        EXPECT_EQ(money[true], money[false] - 4 * price.Money) << "rule " << rule;
    }
}

TEST_F(SampleRecruits, EveryRegimentOfARaisedBrigadeLearnsFromVeterans) {
    FactionMods.Edit(Nation("CDV").GetFacModGroups()[0]).Modifiers.Add(Modifier::RebuiltExperienceLand, 20);
    Arrange();
    Nation("CDV").CreateGroupWithUnit(Rgn("Millbend"), Id("uniLineBrigade"), MarkUnit::Yes, FreshUnit::Yes);
    Play(100);
    for (const TSubUnit* regiment : Recruits()->Elements()) EXPECT_EQ(regiment->Experience, 20) << regiment->GetName();
}

TEST_F(SampleRecruits, AGeneralIsPaidForOnce) {
    rulUnitMaintainance = false; // his pay is a part of a coin, and what all are due is rounded
    Nation("CDV").SetForcePool(Id("uniGeneral"), 1);
    Arrange();
    const std::string start = SavedGameText();
    const auto moneyAfterTwoTurns = [&](bool appoints) {
        Rewind(start);
        if (appoints)
            Nation("CDV").CreateGroupWithUnit(Rgn("Millbend"), Id("uniGeneral"), MarkUnit::Yes, FreshUnit::Yes);
        Play(100);
        Play(100);
        return Nation("CDV").GetMoney();
    };
    const int price = Nation("CDV").GetUnitDefCost(Id("uniGeneral")).Money;
    EXPECT_EQ(moneyAfterTwoTurns(false) - moneyAfterTwoTurns(true), price);
}

TEST_F(SampleRecruits, ARaisedBrigadeHoldsUpNoArmy) {
    const TForce army("CDV", "Second Army");
    const TUnit* raised =
        Nation("CDV").RecruitUnit(Rgn("Millbend"), Id("uniLineBrigade"), CheckRecruit::Yes, PayRecruit::Yes);
    const TForce recruits(*Need(raised, "recruit").GetParentGroup());
    Arrange();
    ASSERT_TRUE(Send(army, "Ferrygate"));
    Play(100);
    EXPECT_EQ(army.Place(), "Ferrygate");
    EXPECT_EQ(recruits.Place(), "Millbend");
}
