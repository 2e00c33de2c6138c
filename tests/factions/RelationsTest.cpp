// War, alliance and rights under each diplomacy rule; the options and the saved list of treaties.
#include "Nations.h"
#include "ai/UAIFactionGuide.h"

using Relations = Nations;

TEST_F(Relations, EachRuleHasItsOwnAnswers) {
    const struct {
        int Mode, Relationship;
        const char* Other;
        bool War, Ally, Neutral, MilitaryAlly;
    } cases[] = {
        {0, 100, "STU", true, false, false, false},   {1, -1, "STU", true, false, false, false},
        {1, 24, "STU", false, false, true, false},    {1, 25, "STU", false, true, false, true},
        {2, -100, "STU", false, false, false, false}, {2, 25, "STU", false, true, false, false},
        {2, -1, "IXR", true, false, false, false},    {2, 0, "IXR", false, false, true, false},
        {2, 100, "REB", true, false, false, false},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(Concat("mode ", c.Mode, ", ", c.Other, " at ", c.Relationship));
        rulDiplomacyMode = c.Mode;
        const TFaction& other = Nation(c.Other);
        Cdv().AlterRelationship(other, c.Relationship, RelationChange::Set);
        EXPECT_EQ(other.IsEnemyOf(Cdv()), c.War);
        EXPECT_EQ(Cdv().IsAllyOf(other), c.Ally);
        EXPECT_EQ(Cdv().IsNeutralTo(other), c.Neutral);
        EXPECT_EQ(Cdv().IsMilitaryAllyOf(other), c.MilitaryAlly);
    }
}

TEST_F(Relations, NobodyNeedsARightToInvadeAnEnemy) {
    for (const auto& [mode, relationship, barred] :
         {std::tuple(0, 0, false), {1, 0, true}, {1, -1, false}, {1, relPassage, false}}) {
        SCOPED_TRACE(Concat("mode ", mode, " at ", relationship));
        rulDiplomacyMode = mode;
        Cdv().AlterRelationship(Orm(), relationship, RelationChange::Set);
        EXPECT_EQ(Cdv().GetEntryRestriction(Rgn("Riverseat")) != 0, barred);
    }
}

TEST_F(Relations, SidesOverruleAllElse) {
    rulSimpleLoyalty = true;
    Sign(Cdv(), Orm(), "War");
    Cdv().Side = Orm().Side = 0;
    Stu().Side = 1;
    EXPECT_TRUE(Cdv().IsAllyOf(Orm()));
    EXPECT_FALSE(Cdv().IsAtWarWith(Orm()));
    EXPECT_EQ(Cdv().GetRelationship(Stu()), -100);
}

TEST_F(Relations, ARelationshipKeepsWithinItsBounds) {
    Cdv().AlterRelationship(Stu(), 90, RelationChange::Set);
    Stu().AlterRelationshipByTag("CDV", 30, RelationChange::Add);
    EXPECT_EQ(Cdv().GetRelationship(Stu()), 100);
    Cdv().AlterRelationship(Stu(), Relationship::None, RelationChange::Add);
    EXPECT_EQ(Cdv().GetRelationship(Stu()), 0);
    EXPECT_EQ(Cdv().GetRelationshipByTag("XYZ"), Relationship::None);
}

TEST_F(Relations, TreatiesGiveAndTakeTheirRights) {
    const struct {
        const char *Asked, *Granted;
        bool (TFaction::*Gives)(const TFaction&) const;
    } rights[] = {{"AskPassage", "GrantPassage", &TFaction::GivesPassageTo},
                  {"AskSupply", "GrantSupply", &TFaction::GivesSupplyTo}};
    for (const auto& right : rights) {
        SCOPED_TRACE(right.Asked);
        const TDiploObject& asked = Sign(Cdv(), Orm(), right.Asked);
        const TDiploObject& granted = Sign(Orm(), Cdv(), right.Granted);
        EXPECT_FALSE((Cdv().*right.Gives)(Orm()));
        InEffect().Remove(&asked);
        EXPECT_TRUE((Orm().*right.Gives)(Cdv()));
        InEffect().Remove(&granted);
        EXPECT_FALSE((Orm().*right.Gives)(Cdv()));
    }

    EXPECT_EQ(Cdv().GetEntryRestriction(Rgn("Riverseat")), NoRightOfPassage);
    Sign(Cdv(), Orm(), "AskSupply");
    Sign(Cdv(), Orm(), "AskInvestment");
    SaveAndLoad();
    Cdv().UpdateRightsCaches();
    EXPECT_TRUE(Cdv().HasInvestmentRightIn(Orm()));
    EXPECT_FALSE(Orm().HasInvestmentRightIn(Cdv()));
    EXPECT_EQ(Cdv().GetEntryRestriction(Rgn("Riverseat")), NoRightOfPassage);
    EXPECT_EQ(Cdv().GetEntryRestriction(Rgn("Riverseat"), Traveller::FleetOrLeader), 0);
}

TEST_F(Relations, DuplicatesAndEndedWarsAreCleanedUp) {
    const TDiploObject& first = Sign(Cdv(), Stu(), "CommercialTreaty");
    Sign(Cdv(), Stu(), "CommercialTreaty");
    Sign(Cdv(), Orm(), "War");
    const TDiploObject& peace = Sign(Orm(), Cdv(), "PeaceTreaty");
    GameSim->Diplomacy->CleanUpObjects();
    EXPECT_THAT(InEffect().Snapshot(), testing::ElementsAre(&first, &peace));
    EXPECT_FALSE(Cdv().IsAtWar());
}

TEST_F(Relations, DamagedRecordsAreLoggedAndHarmNoOther) {
    const std::string war = Sign(Cdv(), Stu(), "War").Serialize();
    EXPECT_EQ(war, Concat("#DO#", Cdv().UID, '|', Stu().UID, "|1|10000|", Id("dplWar"),
                          "|6|-1|0|0|0|0|0|0|0|0|0|NULL|NULL|NULL|NULL|#DO#"));
    auto record = [](int from, int option) {
        TDiploObject object(TDiploObjectStruc::Starting(Cdv(), Orm(), Option("War"), DiploState::InEffect));
        object.FromFactionUID = from;
        object.DefUID = option;
        return object.Serialize();
    };
    const struct {
        std::string Text;
        const char* Log;
        bool Read;
    } cases[] = {
        {war + war.substr(0, 20), "The last item is cut off", false},
        {"#DO#1|2|3|#DO#" + war, "wrong number of single elements", true},
        {record(777, Id("dplWar")) + war, "Can't add uninitialized diplo object", true},
        {record(Cdv().UID, 777) + war, "Unknown diplomatic option 777", true},
    };
    AllowLog("TDiploObjectList.");
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Log);
        ExpectLog(c.Log);
        EXPECT_EQ(InEffect().UnSerialize(c.Text), c.Read);
        EXPECT_THAT(Cdv().GetWarOpponents(), testing::ElementsAre(&Stu()));
        EXPECT_FALSE(Orm().IsAtWar());
        for (TDiploObject* object : InEffect())
            EXPECT_EQ(InEffect().CheckObject(*object),
                      object->Serialize() == war ? DiploCheck::Valid : DiploCheck::BadParties);
        GameSim->Diplomacy->CleanUpObjects();
    }
}

TEST_F(Relations, TheTreatyMatrixKeepsItsLine) {
    TTreatyMatrix matrix, again;
    matrix.AddFaction(3);
    matrix.AddFaction(7);
    const std::string line = matrix.Serialize();
    EXPECT_THAT(line,
                testing::AllOf(testing::StartsWith("[TMILM]3|7"), testing::EndsWith("[TMILM][TMTDB]NULL[TMTDB]")));
    EXPECT_TRUE(again.UnSerialize(line));
    EXPECT_EQ(again.Serialize(), line);
}

TEST_F(Relations, AnOptionHasDefaultsAndLevels) {
    Folder.Write("Options/a.dpl",
                 "UID = 0\nKind = 1\nName = Feud\nUnilateral = 2\nAttributes = *War* 2|*CB*|*Loan* x\n");
    TDiplomacyDefList options;
    options.LoadFromFile(Folder.GamePath("Options"));
    ASSERT_EQ(options.Count(), 1);
    const TDiplomacyDef& feud = *options.Get(0);
    EXPECT_EQ(feud.MinWarscore, -1000);
    EXPECT_EQ(feud.SuccessDiplomacy, 100);
    EXPECT_FALSE(feud.Unilateral);
    EXPECT_TRUE(feud.HasAttribute("*war*") && feud.HasAttribute("*CB* 1") && feud.HasAttribute("*Loan*"));
    EXPECT_FALSE(feud.HasAttribute("*War* 3"));
    EXPECT_EQ(feud.GetAttributeLevel("*Loan*"), 0);
    EXPECT_EQ(feud.GetMainFamily(), "*War*");
}

TEST_F(Relations, WhatOnePartyGetsTheOtherGives) {
    constexpr std::pair<const char*, const char*> pairs[] = {
        {"AskPassage", "GrantPassage"}, {"AskSupply", "GrantSupply"},       {"AskInvestment", "GrantInvestment"},
        {"AskTroops", "OfferTroops"},   {"AskShips", "OfferShips"},         {"RecallTroops", "ReturnTroops"},
        {"RecallShips", "ReturnShips"}, {"DefensivePact", "DefensivePact"}, {"StateVisit", "StateVisit"}};
    for (const auto& [first, second] : pairs) {
        const TDiplomacyDef &one = *DiplomacyDefs.Get(Id(Concat("dpl", first))),
                            &other = *DiplomacyDefs.Get(Id(Concat("dpl", second)));
        EXPECT_EQ(&DiplomacyDefs.GetCounterpart(one), &other) << first;
        EXPECT_EQ(&DiplomacyDefs.GetCounterpart(other), &one) << second;
    }
}

TEST_F(Relations, TensionAndAMotiveTogetherMakeWarLikely) {
    EXPECT_EQ(Cdv().GetChanceDOWAgainst(Stu()), 0);
    Cdv().AlterRelationship(Stu(), -60, RelationChange::Set);
    Sign(Cdv(), Stu(), "CallOfHonour");
    Sign(Cdv(), Orm(), "DefensivePact");
    Orm().AlterRelationship(Stu(), -40, RelationChange::Set);
    EXPECT_EQ(Cdv().GetContentiousMatters(Stu()), (TDoubleList{{1, 60}, {8, 140}}));
    Stu().SetTax(Tax::Tariff, 40);
    EXPECT_EQ(Cdv().GetContentiousMatters(Stu()), (TDoubleList{{1, 60}, {2, 80}, {8, 140}}));
    EXPECT_TRUE(Nation("IXR").GetContentiousMatters(Stu()).GetValue(2) < 80) << "tribes do not trade";
    Stu().SetTax(Tax::Tariff, 0);
    // A motive of 10 + 40, and a tension of 200, whose power 0.8 is 69.
    EXPECT_EQ(Cdv().GetChanceDOWAgainst(Stu()), 34);
    Cdv().AI.Guide->SetDiploItemBias(Stu(), "*War*", 400);
    EXPECT_EQ(Cdv().GetChanceDOWAgainst(Stu()), 0) << "which rules a war out";
}

TEST_F(Relations, PeaceTermsHaveTheirPrices) {
    EXPECT_EQ(Cdv().CalcDiminishingCost(100, 12), 46);
    EXPECT_EQ(Cdv().CalcDiminishingCost(100, 5), 25);
    EXPECT_EQ(Cdv().GetPayableAmount(2000), 800);
    // 13 national regions; no attribute of projection.
    EXPECT_EQ(Cdv().GetDemobilizationCost(10, 20), 18 + 10);
    dipWSCoeffCapital = 100'000;
    dipWSMaxWorth = 250;
    EXPECT_EQ(Cdv().GetRegionWorth(Rgn("Crownharbour"), OwnerHoldsLand::Yes), 250);
    EXPECT_EQ(Cdv().GetRegionWorth(Rgn("Crownharbour"), OwnerHoldsLand::No, GainedByWar::Yes), 25);
}
