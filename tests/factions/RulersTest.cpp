// Rulers: their ratings, their saved text, succession and elections.
#include "factions/UFaction.h"
#include "factions/messages/UGameEvent.h"
#include "factions/politics/URuler.h"
#include "foundation/UDates.h"
#include "game/UGameSim.h"
#include "rules/URulerDef.h"
#include "settings/USettings.h"
#include "support/world/World.h"
#include "world/regions/URegionCommon.h"

namespace {

using namespace RulerPosition;

struct Rulers : World {
    static int RulerOf(const TFaction& faction, int position) { return faction.Rulers->GetByPosition(position)->UID; }
};

TEST_F(Rulers, RatingsAddUpWithinTheirLimits) {
    TRulerList rulers(nullptr);
    EXPECT_EQ(rulers.GetDiplomacy(), rulerMinValue);
    ASSERT_TRUE(rulers.UnSerialize("[RISingle]1|0|King|2|6|3|0[RISingle][RIAttrib][RIAttrib]&"
                                   "[RISingle]2|0|Chancellor|1|5|4|1[RISingle][RIAttrib][RIAttrib]&"));
    EXPECT_EQ(rulers.GetImperialism(), 3);
    EXPECT_EQ(rulers.GetDiplomacy(), 9);
    rulDiplomacyMode = DiplomacyMode::ByRelationship;
    EXPECT_EQ(rulers.GetDiplomacy(), rulerNoChangeValue);
}

TEST_F(Rulers, WhateverTwoRulersOfTheSampleCanDoTogetherCounts) {
    constexpr int least = 3;
    for (const TRulerDef* head : RulerDefs)
        for (const TRulerDef* minister : RulerDefs) {
            if (head->Position != HeadOfState || minister->Position != Cabinet) continue;
            if (head->FactionTag != minister->FactionTag) continue;
            for (int TRulerDef::* rating :
                 {&TRulerDef::Imperialism, &TRulerDef::Diplomacy, &TRulerDef::Administration}) {
                const int sum = head->*rating + minister->*rating;
                EXPECT_TRUE(sum >= least && sum <= rulerMaxValue)
                    << head->Name << ", " << minister->Name << ": " << sum;
            }
        }
}

TEST_F(Rulers, SeparatorsInANameDoNotCostTheList) {
    TRulerList rulers(nullptr);
    rulers.SetRulerOnPosition(Id("rulAldrec"), HeadOfState, RemoveOld::Yes, ApplyGroups::Yes)->Name =
        "Bell & Book|Candle";
    ASSERT_TRUE(rulers.UnSerialize(rulers.Serialize()));
    EXPECT_EQ(rulers.Get(0)->Name, "Bell + Book+Candle");

    AllowLog("Unable to unserialize");
    EXPECT_FALSE(rulers.UnSerialize(rulers.Serialize() + "[RISingle]1|0|King|2|6|3[RISingle]&"));
    EXPECT_TRUE(rulers.IsEmpty());
}

TEST_F(Rulers, TheKingDiesAndTheMostSeniorHeirSucceeds) {
    TFaction& realm = Nation("CDV");
    realm.AssignRuler(Id("rulAldrec"), HeadOfState);
    EXPECT_FALSE(realm.IsElectivePosition(Cabinet));
    EXPECT_EQ(realm.FM_GetFacModValue(Modifier::EntrenchTime), -15);

    GameSim->CurrentTurn = DateToTurn(RulerDefs.Get(Id("rulAldrec"))->AbsEndDate);
    EXPECT_FALSE(realm.CheckRulerDeath(HeadOfState));
    ++GameSim->CurrentTurn;
    ASSERT_TRUE(realm.CheckRulerDeath(HeadOfState));
    realm.ReplaceRuler(HeadOfState);

    EXPECT_EQ(RulerOf(realm, HeadOfState), Id("rulMaelis"));
    EXPECT_EQ(realm.Rulers->Count(), 1);
    EXPECT_EQ(realm.FM_GetFacModValue(Modifier::EntrenchTime), 0);
    EXPECT_TRUE(realm.IsElectivePosition(Cabinet));
    EXPECT_EQ(realm.Events->Get(0)->GetDisplayText(), "Maelis I succeeds as Queen in Caldrevin.");
    EXPECT_THAT(realm.Events->Get(0)->Body, testing::StartsWith("Aldrec III is dead."));
}

TEST_F(Rulers, InHisLastYearsTheKingMayDieAnyTurn) {
    TFaction& realm = Nation("CDV");
    TRulerDef& king = RulerDefs.Edit(Id("rulAldrec"));
    realm.AssignRuler(king.UID, HeadOfState);
    SetLoadedDice([](int) { return 30; });
    const int lastSafeTurn = DateToTurn(king.EndDate);
    const std::tuple<int, int, bool> cases[] = {
        {lastSafeTurn, 100, false}, {lastSafeTurn + 1, 29, false}, {lastSafeTurn + 1, 30, true}};
    for (const auto& [turn, chance, dies] : cases) {
        GameSim->CurrentTurn = turn;
        king.RemChanceEndDate = chance;
        EXPECT_EQ(realm.CheckRulerDeath(HeadOfState), dies) << "turn " << turn << ", " << chance << "%";
    }
    realm.ReplaceRuler(HeadOfState);
    EXPECT_EQ(RulerOf(realm, HeadOfState), Id("rulMaelis"));
}

TEST_F(Rulers, WithoutAnHeirTheOldRulerStays) {
    TFaction& realm = Nation("CDV");
    realm.AssignRuler(Id("rulAldrec"), HeadOfState);
    for (const char* ruler : {"rulAldrec", "rulMaelis", "rulTorvane"}) realm.SetRulerActiveState(Id(ruler), 0);
    SaveAndLoad(); // as every turn does
    ExpectLog("We failed to find a suitable replacement");
    Nation("CDV").ReplaceRuler(HeadOfState);
    EXPECT_EQ(RulerOf(Nation("CDV"), HeadOfState), Id("rulAldrec"));
}

struct Elections : Rulers {
    TFaction& League = Nation("STU");

    /// Every issue scores 0 but these: taxes 33, minorities 0, opposition 20, the sitting government 80.
    Elections() {
        SettleNations();
        League.AssignRuler(Id("rulCaldomar"), HeadOfState);
        for (TRegionCmn* region : *GameSim->Regions) region->Ethnics = {{League.GetNationality(), 100}};
    }
    void Campaign(const char* ruler, const char* issues) {
        RulerDefs.Edit(Id(ruler)).ElectionAttributes = TAttributes(issues);
    }
};

TEST_F(Elections, ACandidateWeighsTheIssuesOnWhichHeStands) {
    const std::pair<const char*, int> cases[] = {{"", 133},
                                                 {"*eaTaxes* 150", 166},
                                                 {"*eaTaxes* 50", 100},
                                                 {"*EATAXES*", 100},
                                                 {"*eaOfficialCandidate* 300", 293}};
    for (const auto& [issues, fitness] : cases) {
        Campaign("rulMarivelle", issues);
        EXPECT_EQ(League.GetElectionFitness(Id("rulMarivelle")), fitness) << issues;
    }

    // Four taxes at their ceilings: (4 * 100 + 2 * 33) / 6.
    Campaign("rulMarivelle", "");
    for (Tax tax : {Tax::Pop, Tax::Corp, Tax::Excise, Tax::Tariff}) League.SetTax(tax, League.GetMaxTax(tax));
    EXPECT_EQ(League.GetElectionFitness(Id("rulMarivelle")), 178);
}

TEST_F(Elections, TheFittestWinsAndTheFirstOfEquals) {
    Campaign("rulMarivelle", "*eaOfficialCandidate* 200");
    Campaign("rulCaldomar", "");
    Campaign("rulTessaly", "*eaOfficialCandidate* 200");
    ASSERT_TRUE(League.IsElectivePosition(HeadOfState));

    League.SetNextElection(HeadOfState, 3);
    League.ReduceElectionCounter(HeadOfState);
    ASSERT_TRUE(League.IsElectionPreAdvise(HeadOfState));
    League.FillCandidates(HeadOfState);
    League.FillCandidates(Cabinet);
    League.HoldElection(HeadOfState);
    League.ClearCandidates(HeadOfState);

    EXPECT_EQ(RulerOf(League, HeadOfState), Id("rulMarivelle"));
    // 213, 133 and 213 of 559.
    EXPECT_EQ(League.Politics.ElectionResults,
              TDoubleList({{Id("rulMarivelle"), 38}, {Id("rulCaldomar"), 24}, {Id("rulTessaly"), 38}}));
    EXPECT_EQ(League.Politics.ElectionCandidates.Count(), 2);
    EXPECT_THAT(League.Events->Get(0)->GetDisplayText(), testing::StartsWith("Ilvane Marivelle has won the election"));
}

TEST_F(Elections, NoVotesAtAllGiveSharesOfZero) {
    Campaign("rulMarivelle", "*eaTaxes* 0|*eaOfficialOpposition* 0|*eaOfficialCandidate* 0");
    League.Politics.ElectionCandidates.Add(HeadOfState, Id("rulMarivelle"));
    League.HoldElection(HeadOfState);
    EXPECT_EQ(League.Politics.ElectionResults, TDoubleList({{Id("rulMarivelle"), 0}}));

    ExpectLog("No valid candidate");
    League.HoldElection(Cabinet);
}

} // namespace
