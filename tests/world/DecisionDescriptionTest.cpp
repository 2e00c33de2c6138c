// What the game says of a regional decision follows from its definition.
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "rules/URegionDecisionsDef.h"
#include "support/world/World.h"
#include "world/URegionTypes.h"

using testing::HasSubstr;
using testing::Not;
using DecisionDescription = World;

namespace {

/// With "/" for the breaks.
std::string Describe(const TRgnDecisionDef& def) {
    return ReplaceEach(def.GetDescription(), "\xA7", "/");
}

} // namespace

TEST_F(DecisionDescription, DefaultsSayOnlyHowLongItTakes) {
    TRgnDecisionDef def;
    def.Duration = 4;
    def.BaseSuccess = 30;
    EXPECT_EQ(Describe(def), "/Effects://Terms:/Takes effect at once, and lasts 4 turns./");
    GameSim->IsTutorial = true;
    def.Effect_IsOneShot = false;
    EXPECT_EQ(Describe(def), "/Effects://Terms:/Works every turn, for one turn./");
    EXPECT_EQ(def.GetSuccessChance(), 100);
}

TEST_F(DecisionDescription, EffectsAndTermsComeInOrder) {
    TRgnDecisionDef def;
    def.Input.Loyalty = 5;
    def.Input.OnArea = true;
    def.Input.OwnKind = OwnKind::Enemy;
    def.Effect_StartStructure = Id("stcDepot");
    def.Output.Control = 7;
    def.Effect_PostponeEnd = true;
    def.MustHaveRngThisSUAttrib = "*guard*";
    def.MustBeWithinRange = 2;
    def.MustBeThisRgnUID = Rgn("Millbend");
    def.MaxCP = 99;
    EXPECT_EQ(Describe(def), "/Effects:/Loyalty to us in the area -5, where our enemies rule./"
                             "Starts to build: Depot./"
                             "Military control +7./"
                             "/Terms:/Takes effect after one turn./"
                             "Needs at least 1 marked *guard*. Regions away at most: 2./Only in Millbend./"
                             "Colonial influence between 0 and 99./");
    def.Input.Abs.Money = 25;
    def.Output.Abs.VP = 3;
    EXPECT_THAT(
        def.GetSummary(),
        testing::ElementsAre("Cost: 25 crowns",
                             "Effects: Loyalty to us in the area -5, where our enemies rule. Starts to build: Depot.",
                             "Yields: 3 victory points", "Military control +7.",
                             "Terms: needs at least 1 marked *guard*. Regions away at most: 2; only in "
                             "Millbend; colonial influence between 0 and 99.",
                             "Takes effect after one turn."));
}

TEST_F(DecisionDescription, AStandingWithoutABoundNamesTheLastOne) {
    TRgnDecisionDef def;
    def.MinMustHaveThisColAreaSelf = ColonyStatus::Colony;
    EXPECT_THAT(Describe(def), HasSubstr("must lie between colony and homeland"));
    def.MaxMustHaveThisColAreaSelf = ColonyStatus::Colony;
    EXPECT_THAT(Describe(def), HasSubstr("Only for the leading power in the area, while its claim there is: colony."));
}

TEST_F(DecisionDescription, ARangeOfDevelopmentFromNothingNamesItsEndAlone) {
    TRgnDecisionDef def;
    def.DevLevelMax = 85;
    EXPECT_THAT(Describe(def), HasSubstr("Only where development is up to 85."));
    def.DevLevelMin = 20;
    EXPECT_THAT(Describe(def), HasSubstr("Only where development is 20 to 85."));
}

TEST_F(DecisionDescription, TribesThatEndALongDecisionCostItsPrice) {
    TRgnDecisionDef def;
    def.Effect_PostponeEnd = true;
    EXPECT_EQ(def.GetTribesRisk(), "") << "it is none for the colonies";
    def.Kind = DecisionKind::Colonial;
    EXPECT_EQ(def.GetTribesRisk(), "Lost to hostile tribes: 7% a turn.\xA7");
    EXPECT_THAT(Describe(def), HasSubstr("7% chance a turn that they end it./"));
    def.Duration = 3;
    EXPECT_THAT(Describe(def), HasSubstr("7% chance a turn that they end it. Then its price is lost."));
}

TEST_F(DecisionDescription, WhatDoesNotExistIsLeftOut) {
    TRgnDecisionDef def;
    const std::string plain = Describe(def);
    def.Effect_StartStructure = def.MustBeThisRgnUID = def.MustBeThisAreaUID = 999;
    def.Attributes = TAttributes("*Prospector*");
    EXPECT_EQ(Describe(def), plain + "Only where something is left to discover. /");
}

TEST_F(DecisionDescription, ThoseOfTheSampleHaveAllTheirTexts) {
    for (const TRgnDecisionDef* def : RgnDecisionDefs) {
        EXPECT_THAT(Describe(*def), Not(HasSubstr("strRGD")));
        EXPECT_THAT(Describe(*def), Not(HasSubstr("evt_")));
        EXPECT_THAT(Describe(*def), Not(HasSubstr("\xA4")));
        EXPECT_EQ(Describe(*def).starts_with("Cost:/@"), !AssetsAreEmpty(def->Input.Abs)) << def->Name;
    }
}
