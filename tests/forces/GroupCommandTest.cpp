// Commanders, command points, the chain of command, and reorganising groups.
#include "Troops.h"
#include "script/UScriptEngine.h"

using testing::ElementsAre;

namespace {

class Command : public Troops {
protected:
    Command() { ldrOutOfChainCmdCoeff = 50; }

    TGroup& FormGHQ() {
        TGroup& ghq = Army({"Marshal", "ArmyStaff"});
        EXPECT_TRUE(ghq.CreateGHQStack());
        return ghq;
    }
    TGroup& FormCorps() {
        TGroup& corps = Raise("CDV", Next, {"General", "LineBrigade"});
        EXPECT_EQ(corps.CreateHQStack(nullptr, AllowCombined::No, WithinGHQRange::Yes), HQCreation::Done);
        return corps;
    }
};

TEST_F(Command, TheSeniorLeaderOfTheRightServiceCommandsAndStandsFirst) {
    const TGroup& army = Army({"FieldBattery", "Brigadier", "LineBrigade", "Admiral", "General"});
    EXPECT_EQ(army.GetCommanderUnit(), &UnitOf(army, "General"));
    EXPECT_EQ(army.GetUnit(0), &UnitOf(army, "General"));
    EXPECT_EQ(army.GetUnit(4), &UnitOf(army, "FieldBattery"));
    EXPECT_NE(Army({"Admiral"}).GetCommander(), nullptr) << "alone, he commands himself";
}

TEST_F(Command, ThePenaltyGrowsWithTheShortfall) {
    ldrOutOfChainCmdCoeff = 100;
    EXPECT_EQ(Army({"General", "LineBrigade", "LineBrigade"}).GetStackCmdPenaltyDefault(), 0);
    EXPECT_EQ(Army({"General", "LineBrigade", "MixedBrigade"}).GetStackCmdPenaltyDefault(), 5);
    EXPECT_EQ(Army({"MixedBrigade"}).GetStackCmdPenaltyDefault(), 15);
    EXPECT_EQ(Army({"MixedBrigade", "MixedBrigade", "MixedBrigade"}).GetStackCmdPenaltyDefault(), 35);
    EXPECT_EQ(Raise("REB", Next, {"MixedBrigade"}).GetStackCmdPenaltyDefault(), 0);
    EXPECT_EQ(Army({"General", "LineBrigade", "MrvLineBrigade"}).GetCommandNeed(), 2 + 4 * 2) << "foreigners";
}

TEST_F(Command, ACorpsGainsFromItsGHQAndLosesItWithIt) {
    EXPECT_EQ(Army({"General"}).GetCommandCapacity(), 2) << "half, outside the chain";
    TGroup &ghq = FormGHQ(), &corps = FormCorps();
    EXPECT_EQ(ghq.GetName(), "Royal Army");
    EXPECT_THAT(ghq.Chain.ChildHQStacks, ElementsAre(&corps));
    EXPECT_EQ(corps.GetCommandCapacity(), 4 + 4) << "his own, and the marshal's strategic rating";
    EXPECT_EQ(ghq.GetFreeChildHQSlots(), 3 + 2 * 4 - 1);
    EXPECT_TRUE(ghq.HasLinkedStackInRegion(Next));
    Raise("CDV", Next, {"LineBrigade"});
    EXPECT_EQ(ghq.GetStrengthWithChildHQs(1), ghq.GetStrength() + corps.GetStrength()) << "no others count";
    EXPECT_EQ(ghq.GetStrengthWithChildHQs(0), ghq.GetStrength()) << "the corps stands next door";

    ghq.DissolveGHQStack();
    EXPECT_TRUE(ghq.IsPlainStack());
    EXPECT_TRUE(corps.IsPlainStack());
    EXPECT_EQ(corps.GetCommandCapacity(), 2);
    EXPECT_EQ(corps.CreateHQStack(nullptr, AllowCombined::No, WithinGHQRange::No), HQCreation::NoGHQStack);
}

TEST_F(Command, AStaffUnitCarriesTheGHQWhenTheRulesAskForOne) {
    rulCommandChain = 2;
    EXPECT_FALSE(Army({"Marshal"}).CreateGHQStack());
    TGroup &ghq = FormGHQ(), &corps = FormCorps();
    EXPECT_EQ(ghq.Count(), 1);
    ghq.DissolveGHQStack();
    EXPECT_EQ(ghq.Count(), 2);
    EXPECT_TRUE(ghq.IsPlainStack());
    EXPECT_TRUE(corps.IsPlainStack());
}

TEST_F(Command, TheChainSurvivesARenamedGHQAndASave) {
    const int corps = Raise("CDV", Next, {"General", "LineBrigade"}).UID; // read before its GHQ
    TGroup& formed = FormGHQ();
    formed.CustomName = "My Army";
    const int ghq = formed.UID;
    Nation("CDV").GetGroupByUID(corps)->CreateHQStack(&formed, AllowCombined::No, WithinGHQRange::No);
    SaveAndLoad();
    const TGroup* loaded = Nation("CDV").GetGroupByUID(corps);
    EXPECT_THAT(Nation("CDV").GetGroupByUID(ghq)->Chain.ChildHQStacks, ElementsAre(loaded));
    EXPECT_EQ(loaded->GetCommandCapacity(), 8);
}

TEST_F(Command, AnArmyAbroadIsNoStrongerAfterASave) {
    Foot.HomeArea = Id("areaIxoruma");
    const TGroup& army = Army({"LineRegiment"});
    const int uid = army.UID, strength = army.GetStrength();
    SaveAndLoad();
    EXPECT_EQ(Nation("CDV").GetGroupByUID(uid)->GetStrength(), strength);
}

TEST_F(Command, AScriptedNameLastsWhileTheGroupIsMuchTheSame) {
    TGroup& army = Army({"General", "LineBrigade"});
    GameSim->Script->Parsing = true;
    army.SetName("Iron Corps");
    GameSim->Script->Parsing = false;
    army.AddGroup(Army({"Militia"}), FreeEmpty::Yes);
    EXPECT_EQ(army.GetName(), "Iron Corps");
    army.AddGroup(Army({"Militia", "Militia", "Militia", "Militia", "Militia", "Militia"}), FreeEmpty::Yes);
    army.AddGroup(Army({"Marshal", "Militia", "Militia", "Militia"}), FreeEmpty::Yes);
    TGroup &joining = Army({"Militia"}), &joined = Army({"Militia"});
    joining.CustomName = joined.CustomName = "Tigers";
    army.AddGroup(joining, FreeEmpty::Yes);
    EXPECT_EQ(army.GetName(), "Iron Corps") << "whoever joins it";
    joined.AddGroup(army, FreeEmpty::Yes);
    EXPECT_EQ(joined.GetName(), "Iron Corps") << "or is joined by it";
}

TEST_F(Command, CorpsTakeOverThePostureOfTheirArmyAndHideByIt) {
    EditModel("General").HideValue = Foot.HideValue = 5;
    Build("CDV", Next, "City");
    TGroup &ghq = FormGHQ(), &corps = FormCorps();
    for (const int posture : {Posture::Passive, Posture::Defensive}) {
        ghq.SetPosture(posture);
        ghq.SetChildHQPosture(1, ForceAction::No);
        EXPECT_EQ(corps.Posture, posture);
        EXPECT_EQ(corps.GetHideValue(WeatherKind::Fair) > 2, posture == Posture::Passive);
    }
}

TEST_F(Command, AFleetKeepsItsNameWhoeverIsAboard) {
    TGroup& fleet = Army({"Transports", "Transports"});
    fleet.DebugName = Concat("Western Fleet|", TGroup::NoLeaderName, '|', Home, "|2|");
    for (int brigades = 0; brigades < 12; ++brigades) fleet.CreateUnit(Id("uniLineBrigade"))->Reinforce();
    fleet.Update(UpdateLevel::Full);
    fleet.UpdateName();
    EXPECT_EQ(fleet.GetName(), "Western Fleet");
    GameSim->Script->Parsing = true;
    fleet.SetName("Eastern Fleet");
    GameSim->Script->Parsing = false;
    fleet.UpdateName();
    EXPECT_EQ(fleet.GetName(), "Eastern Fleet") << "it was named with them aboard";
}

TEST_F(Command, AHeadquartersThatLeavesTakesTheNameOfTheArmyAlong) {
    TGroup& army = Army({"Marshal", "LineBrigade", "LineBrigade", "LineBrigade"});
    ASSERT_TRUE(army.CreateGHQStack());
    GameSim->Script->Parsing = true;
    army.SetName(army.GetGHQName());
    GameSim->Script->Parsing = false;
    TGroup& staff = Army({"Militia"});
    ASSERT_TRUE(staff.AddUnit(*army.GetGHQUnit(), UpdateLevel::Full));
    for (TGroup* group : {&staff, &army}) group->UpdateName();
    EXPECT_EQ(staff.GetName(), "Royal Army");
    EXPECT_NE(army.GetName(), "Royal Army");
}

TEST_F(Command, ASplitLeavesWhatMustStayAndBringsALeader) {
    ldrOutOfChainCmdCoeff = 100;
    TGroup& army =
        Army({"Marshal", "Brigadier", "LineBrigade", "LineBrigade", "LineBrigade", "LineBrigade", "SupplyTrain"});
    EXPECT_EQ(army.Split({.LineCount = 2, .MaxHitsPercent = 50}), nullptr) << "nobody is that worn";
    const TGroup& detachment = Need(army.Split({.LineCount = 2, .LineKeep = 3, .SupplyCount = 1}), "detachment");
    EXPECT_EQ(detachment.CountLineUnits(), 1);
    EXPECT_EQ(detachment.CountSupplySources(), 1);
    EXPECT_EQ(detachment.GetCommanderRank(), 1);
    EXPECT_EQ(army.GetCommanderRank(), 3);
}

// --- A long reorganisation

void ExpectSoundLinks(const TFaction& nation) {
    for (const TGroup* group : nation.Groups) {
        ASSERT_FALSE(group->IsEmpty());
        EXPECT_TRUE(Contains(group->pStartRegion()->Groups, group));
        for (const TUnit* unit : group->Units) {
            EXPECT_EQ(unit->GetParentGroup(), group);
            EXPECT_EQ(nation.GetUnitByUID(unit->UID), unit);
        }
        if (const TSubUnit* commander = group->GetCommander()) EXPECT_EQ(commander->GetGroup(), group);
        if (const TGroup* ghq = group->GetGHQGroup()) {
            ASSERT_TRUE(Contains(nation.Groups, ghq));
            EXPECT_TRUE(Contains(ghq->Chain.ChildHQStacks, group));
        }
        for (const TGroup* child : group->Chain.ChildHQStacks) {
            ASSERT_TRUE(Contains(nation.Groups, child));
            EXPECT_EQ(child->Chain.GHQGroup, group);
        }
    }
}

/// True when it changed something.
bool Reorganise(int step, TFaction& nation) {
    TGroup &group = *nation.Groups[Random(nation.Groups.Count())],
           &other = *nation.Groups[Random(nation.Groups.Count())];
    TUnit &unit = *group.GetUnit(Random(group.Count())), &second = *group.GetUnit(Random(group.Count()));
    switch (step) {
    case 0: return nation.Groups.Count() > 6 && group.AddGroup(other, FreeEmpty::Yes);
    case 1: return group.Split({.LineCount = 2, .ArtilleryCount = 1});
    case 2: return &group != &other && other.BorrowUnit(unit, FreeEmpty::Yes);
    case 3: return &unit != &second && unit.CanCombineWith(second) && unit.CombineWith(second);
    case 4: return unit.CanSplitCombined() && unit.SplitCombined();
    case 5: return group.CanCreateGHQ() && group.CreateGHQStack();
    case 6: return group.CreateHQStack(nullptr, AllowCombined::Yes, WithinGHQRange::No) == HQCreation::Done;
    case 7: return group.IsGHQStack() && Dice(3) == 1 && (group.DissolveGHQStack(), true);
    case 8: return group.IsHQStack() && (group.DetachFromGHQ(), true);
    default: return group.SplitOffSlowUnits(90, ShelterSplit::No, TrackedToo::No);
    }
}

class ChainOfCommand : public Command, public testing::WithParamInterface<int> {};

TEST_P(ChainOfCommand, NoElementIsLostOrDoubledInALongReorganisation) {
    rulCommandChain = GetParam();
    Nation("CDV").Slots[Slot::CombiUnitsMax] = "9|9|9";
    for (int army = 0; army < 3; ++army) {
        Army({"Marshal", "ArmyStaff", "LineBrigade", "FieldBattery", "SupplyTrain"});
        Army({"General", "DivisionStaff", "LineBrigade", "LineRegiment", "CavalryBrigade"});
        Army({"General", "Brigadier", "MixedBrigade", "Militia", "SiegeBattery"});
    }
    const std::multiset<int> elements = ElementUIDs(Nation("CDV"));

    std::array<int, 10> done{};
    for (int round = 1; round <= 3000 && !HasFailure(); ++round) {
        const int step = Random(CountOf(done));
        SCOPED_TRACE(Concat("round ", round, ", step ", step));
        done[step] += Reorganise(step, Nation("CDV"));
        ReleaseRetired();
        if (round % 150 == 0) {
            const ScopedValue keptDice(RandSeed, RandSeed);
            SaveAndLoad();
        }
        ASSERT_EQ(ElementUIDs(Nation("CDV")), elements);
        ExpectSoundLinks(Nation("CDV"));
    }
    EXPECT_THAT(done, testing::Each(testing::Gt(0))) << "every sort of step was tried";
}

INSTANTIATE_TEST_SUITE_P(ByLeaderAndByStaff, ChainOfCommand, testing::Values(1, 2));

} // namespace
