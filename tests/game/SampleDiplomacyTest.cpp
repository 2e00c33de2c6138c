// The campaign's wars, peaces and treaties in hosted turns.
#include "SampleNations.h"

#include "factions/diplomacy/UDiploObject.h"
#include "factions/diplomacy/UDiploOrders.h"
#include "factions/diplomacy/UDiplomacyDef.h"
#include "factions/politics/URuler.h"

namespace {

class SampleDiplomacy : public SampleNations {
protected:
    static TFaction& Cdv() { return Nation("CDV"); }
    static bool MayPropose(std::string_view to, std::string_view option) {
        return Contains(Cdv().GetAvailableDiploObjects(Nation(to), DiploKind::Proposal),
                        DiplomacyDefs.Get(Id(Concat("dpl", option))));
    }
    static void AcceptAll(std::string_view tag) {
        for (TDiploObject* proposal : *Nation(tag).Diplomacy.Incoming) proposal->State = DiploState::Yes;
    }
    static TDiploObject& War(std::string_view enemy) { return Need(Cdv().GetWarObject(Nation(enemy)), "war"); }
};

} // namespace

TEST_F(SampleDiplomacy, RedferryIsTakenInWarAndCededInPeace) {
    ArrangeOn("1001/02/01");
    EXPECT_FALSE(MayPropose("MRV", "DeclareWar"));
    Play();
    ASSERT_TRUE(MayPropose("MRV", "DeclareWar")) << "after the outrage at the ferry";
    Propose("CDV", "MRV", "DeclareWar");
    Play();
    EXPECT_THAT(Told("ORM", "strCMNDOWInEffect"), ElementsAre(HasSubstr("Mervanth")));
    EXPECT_EQ(War("MRV").Warscore, 0);

    for (const char* force : {"Host of the Ferry", "Redferry Garrison"}) Disband("MRV", force);
    Force("CDV", "First Army").SetPosture(Posture::Offensive);
    ASSERT_TRUE(SendTo(Force("CDV", "First Army"), Rgn("Redferry")));
    for (int month = 1; Region("Redferry").Owner != &Cdv() && month <= 3; ++month) Play(); // its fort may hold out
    ASSERT_EQ(Region("Redferry").Owner, &Cdv());
    EXPECT_EQ(Region("Redferry").LegitOwner, &Nation("MRV"));
    EXPECT_EQ(War("MRV").GetBalanceFor(Cdv()), 3) << "the level of its city";

    // The reparations cost 2 points, and the town costs more than one campaign brings.
    War("MRV").Warscore = 2 + Nation("MRV").GetRegionWorth(Rgn("Redferry"), OwnerHoldsLand::Yes);
    Arrange();
    TDiploObject& peace = Cdv().CreatePlanObject(Nation("MRV"), Id("dplDictatePeace"));
    peace.AddReparationsTerm(TermSide::Ask, 10, 3);
    peace.AddClaimsTerm(TermSide::Ask, std::array{Rgn("Redferry")});
    EXPECT_EQ(peace.GetPeaceMargin(), 0);
    Play();
    EXPECT_TRUE(Cdv().IsAtWarWith(Nation("MRV")));
    // The war has gone on for a month: the score is to cover the terms exactly when the answer comes.
    War("MRV").Warscore -= Nation("MRV").Diplomacy.Incoming->Get(0)->GetPeaceMargin();
    Arrange();
    AcceptAll("MRV");
    Play();
    EXPECT_FALSE(Cdv().IsAtWarWith(Nation("MRV")));
    EXPECT_EQ(Region("Redferry").LegitOwner, &Cdv());
    EXPECT_EQ(Force("CDV", "First Army").StartSubSpace, Rgn("Redferry"));
    EXPECT_THAT(Told("MRV", "strDiploGiveReparations"), ElementsAre(HasSubstr("Crowns a year: 10, years: 3")));
    EXPECT_THAT(Told("CDV", "strDiploGainReparations"), SizeIs(1));
    EXPECT_FALSE(MayPropose("MRV", "ForgeCause")) << "while the treaty holds";
}

TEST_F(SampleDiplomacy, APleaForPeaceIsVoidWhenTheWarTurnsBeforeTheAnswer) {
    DeclareWar("CDV", "MRV");
    War("MRV").Warscore = -2;
    Arrange();
    Cdv().CreatePlanObject(Nation("MRV"), Id("dplSueForPeace")).AddReparationsTerm(TermSide::Give, 10, 3);
    Play();
    const TDiploObject& plea = *Nation("MRV").Diplomacy.Incoming->Get(0);
    EXPECT_FALSE(plea.HasWarTurned());
    War("MRV").Warscore = 0;
    EXPECT_TRUE(plea.HasWarTurned()) << "who is to answer it reads so";
    Arrange();
    AcceptAll("MRV");
    Play();
    EXPECT_THAT(Told("CDV", "strOurPeaceOvertaken"), ElementsAre(HasSubstr("Plea for Peace")));
    EXPECT_TRUE(Cdv().IsAtWarWith(Nation("MRV")));
    EXPECT_FALSE(Cdv().HasTreatyAttribWith(Nation("MRV"), "*PeaceIE*"));
}

TEST_F(SampleDiplomacy, APleaForPeaceIsVoidOnceTheLandThatItCedesIsWonBack) {
    DeclareWar("CDV", "MRV");
    War("MRV").Warscore = 10;
    GameSim->Regions->TransfertStruc(Cdv(), Rgn("Redferry"), {});
    Arrange();
    Nation("MRV")
        .CreatePlanObject(Cdv(), Id("dplSueForPeace"))
        .AddClaimsTerm(TermSide::Give, std::array{Rgn("Redferry")});
    Play();
    ASSERT_EQ(Region("Redferry").Owner, &Nation("MRV")) << "by the troops that stood there";
    ASSERT_EQ(Cdv().Diplomacy.Incoming->Count(), 1);
    const TDiploObject& plea = *Cdv().Diplomacy.Incoming->Get(0);
    EXPECT_TRUE(plea.HasWarTurned());
    GameSim->Regions->TransfertStruc(Cdv(), Rgn("Redferry"), {});
    EXPECT_FALSE(plea.HasWarTurned());

    TDiploObject release = plea; // the land of a nation that is set free is lost with it
    release.Terms.clear();
    release.AddFreeNationsTerm(TermSide::Give, std::array{Cdv().UID});
    EXPECT_EQ(release.CountLandLost(), 1);
    GameSim->Regions->TransfertStruc(Nation("MRV"), Cdv().GetCapitalRegion()->UID, {});
    EXPECT_EQ(release.CountLandLost(), 0);
}

TEST_F(SampleDiplomacy, ADictatedPeaceIsVoidWhenTheScoreNoLongerCoversItsTerms) {
    DeclareWar("MRV", "CDV");
    War("MRV").Warscore = -90;
    Arrange();
    Cdv()
        .CreatePlanObject(Nation("MRV"), Id("dplDictatePeace"))
        .AddClaimsTerm(TermSide::Ask, std::array{Rgn("Redferry")});
    Play();
    War("MRV").Warscore = 1 - Nation("MRV").GetRegionWorth(Rgn("Redferry"), OwnerHoldsLand::Yes);
    Arrange();
    AcceptAll("MRV");
    Play();
    EXPECT_THAT(Told("CDV", "strOurPeaceOvertaken"), ElementsAre(HasSubstr("Dictated Peace")));
    EXPECT_TRUE(Cdv().IsAtWarWith(Nation("MRV")));
}

TEST_F(SampleDiplomacy, AnAllyHandsBackTheTownThatHeHasFreed) {
    GameSim->Regions->TransfertStruc(Nation("STU"), Rgn("Riverseat"), {});
    Arrange();
    ASSERT_EQ(Region("Riverseat").Owner, &Nation("STU"));
    Play();
    EXPECT_EQ(Region("Riverseat").Owner, &Nation("ORM"));
    EXPECT_FALSE(View("STU", "Riverseat").HasStructures()) << "its works go with the town";
    EXPECT_THAT(Told("ORM", "strLegitGetBackMC1"), ElementsAre(HasSubstr("Riverseat")));

    View("STU", "Riverseat").SetControl(10); // which his patrols gain while he helps to hold it
    Arrange();
    Play();
    EXPECT_EQ(View("STU", "Riverseat").Control, 0);
    EXPECT_THAT(Told("ORM", "strLegitGetBackMC1"), IsEmpty());
}

TEST_F(SampleDiplomacy, ATownFreedFromACommonEnemyGoesBackWithoutAPactOrAPrice) {
    GameSim->Regions->TransfertStruc(Cdv(), Rgn("Riverseat"), {});
    for (const char* enemy : {"CDV", "ORM"}) DeclareWar("MRV", enemy);
    Arrange();
    ASSERT_GT(GameSim->Regions->GetLossWith(Rgn("Riverseat"), Cdv(), Nation("ORM")).VP, 0) << "where it is ceded";
    const auto wonBy = [](int stat) { return Cdv().History->GetOverTurnsData(stat, GameSim->StartTurn); };
    const std::array won{wonBy(Stat::VPStructuresLost), wonBy(Stat::MoraleObjectives)};
    Play();
    EXPECT_EQ(Region("Riverseat").Owner, &Nation("ORM"));
    EXPECT_THAT(Told("CDV", "strLegitGetBackMC2"), ElementsAre(HasSubstr("Riverseat")));
    EXPECT_THAT(Told("CDV", "strObjectiveGivenUp"), IsEmpty());
    EXPECT_EQ(won, (std::array{wonBy(Stat::VPStructuresLost), wonBy(Stat::MoraleObjectives)})) << "he keeps the glory";
    EXPECT_THAT(Told("MRV", "strOtherMoraleLossObjHigh"), IsEmpty()) << "nobody has been beaten";
}

TEST_F(SampleDiplomacy, APeaceWithTermsThatItsOptionDoesNotAllowIsNeverSent) {
    DeclareWar("CDV", "MRV");
    War("MRV").Warscore = 20;
    Arrange();
    Cdv().CreatePlanObject(Nation("MRV"), Id("dplWhitePeace")).AddReparationsTerm(TermSide::Ask, 10, 3);
    Cdv().CreatePlanObject(Nation("MRV"), Id("dplDictatePeace")).AddReparationsTerm(TermSide::Give, 10, 3);
    Nation("MRV")
        .CreatePlanObject(Cdv(), Id("dplSueForPeace"))
        .AddClaimsTerm(TermSide::Ask, std::array{Rgn("Ferrygate")});
    Play();
    EXPECT_EQ(Nation("MRV").Diplomacy.Incoming->Count(), 0);
    EXPECT_EQ(Cdv().Diplomacy.Incoming->Count(), 0);
}

TEST_F(SampleDiplomacy, APeaceNamesOnlyWhatItsWindowLetsAPlayerChoose) {
    DeclareWar("CDV", "MRV");
    const auto land = [](std::string_view tag, std::string_view region) { return Concat(tag, Rgn(region), tag); };
    const struct {
        const char *Case, *Option;
        int Score;
        std::string Terms;
        bool IsTaken;
    } cases[] = {
        {"land with a claim", "DictatePeace", 40, land("*AskClaim*", "Redferry"), true},
        {"land without one", "DictatePeace", 40, land("*AskClaim*", "Dustmarket"), false},
        {"a colony that is none", "DictatePeace", 40, land("*AskColony*", "Redferry"), false},
        {"a nation that is free", "DictatePeace", 40, Concat("*AskFreeNation*", Cdv().UID, "*AskFreeNation*"), false},
        {"a sum for a year", "DictatePeace", 40, "*AskReparations*1&1*AskReparations*", true},
        {"and another behind it", "DictatePeace", 40,
         "*AskReparations*1&1*AskReparations**AskReparations*9&3*AskReparations*", false},
        {"all that they had before they built", "DictatePeace", 40,
         Concat("*AskReparations*", Nation("MRV").GetWealth() + 1, "&1*AskReparations*"), true},
        {"an army for the war", "SueForPeace", -40, "*SelfDemobilize*90&90*SelfDemobilize*", true},
        {"ten armies", "SueForPeace", -40, "*SelfDemobilize*900&0*SelfDemobilize*", false},
        {"more than there is", "SueForPeace", -40, "*GiveReparations*100000&3*GiveReparations*", false},
        {"for more years than the treaty has", "SueForPeace", -40, "*GiveReparations*1&9999*GiveReparations*", false},
        {"nothing at all", "SueForPeace", -40, "", false},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.Case);
        War("MRV").Warscore = test.Score;
        TFactions table;
        const TFaction& orders = *table.CreateEmpty(Cdv().UID);
        TDiploObjectStruc peace = TDiploObjectStruc::Starting(
            Cdv(), Nation("MRV"), *DiplomacyDefs.Get(Id(Concat("dpl", test.Option))), DiploState::New);
        peace.Terms = test.Terms;
        peace.Warscore = -test.Score; // the other side would read that it gets what it gives
        orders.Diplomacy.Outgoing->AddFromStruc(peace);
        Cdv().Diplomacy.Outgoing->Clear();
        TakeOverDiplomacy(Cdv(), orders);
        EXPECT_EQ(Cdv().Diplomacy.Outgoing->Count(), test.IsTaken);
        for (const TDiploObject* taken : *Cdv().Diplomacy.Outgoing) EXPECT_EQ(taken->GetLoser(), War("MRV").GetLoser());
    }
}

TEST_F(SampleDiplomacy, OrmivelsGatesOpenByTreatyAndCloseWhenItRunsOut) {
    const int amberfold = Rgn("Amberfold");
    auto mayRanch = [&] { return Cdv().CanBuildStructure(amberfold, *StrucDefs.Get(Id("stcRanch"))); };
    EXPECT_EQ(GameSim->DiploObjects->Count(), 5);
    EXPECT_EQ(Nation("STU").GetEntryRestriction(amberfold), 0);
    SendTo(Force("CDV", "Border Guard"), amberfold);
    EXPECT_EQ(mayRanch(), BuildCode::NoInvestmentRight);

    for (const char* option : {"AskPassage", "AskSupply", "AskInvestment", "ExchangeAttaches"})
        Propose("CDV", "ORM", option);
    Play();
    EXPECT_EQ(Force("CDV", "Border Guard").StartSubSpace, Rgn("Ferrygate"));
    EXPECT_EQ(Cdv().GetDiplomats(), 0);
    AcceptAll("ORM");
    Play();
    EXPECT_TRUE(Cdv().HasSupplyFrom(Nation("ORM")));
    EXPECT_TRUE(Cdv().ReceivesIntelFrom(Nation("ORM")));
    EXPECT_FALSE(Nation("ORM").HasPassageFrom(Cdv()));
    ASSERT_TRUE(SendTo(Force("CDV", "Border Guard"), amberfold));
    ASSERT_TRUE(Cdv().BuildStructure(Id("stcRanch"), amberfold, GenName, BuildEffects::Run, CheckFirst::Yes, 0, 1));
    Play();
    EXPECT_EQ(Force("CDV", "Border Guard").StartSubSpace, amberfold);
    EXPECT_TRUE(View("CDV", "Amberfold").FindStructureOfDef(Id("stcRanch")));

    ArrangeOn("1003/02/01");
    Play();
    EXPECT_NE(Cdv().GetEntryRestriction(Rgn("Riverseat")), 0);
    EXPECT_TRUE(Cdv().HasInvestmentRightIn(Nation("ORM"))) << "concessions last ten years";
}

TEST_F(SampleDiplomacy, AGuestLeavesTheCitadelWhenHeDeclaresWarOnItsOwner) {
    Propose("CDV", "ORM", "AskPassage");
    Play();
    AcceptAll("ORM");
    Play();
    Cdv().GiveCBAgainst(Nation("ORM"), "*AutoCB*");
    View("CDV", "Riverseat").MoveGroupInto(Force("CDV", "First Army"));
    Arrange();
    Force("CDV", "First Army").SetInStructure(true);
    Play();
    EXPECT_TRUE(Force("CDV", "First Army").IsSheltered());
    Propose("CDV", "ORM", "DeclareWar");
    Play();
    EXPECT_FALSE(Force("CDV", "First Army").IsSheltered());
}

TEST_F(SampleDiplomacy, EachMayAskTheOtherForPassageAndBothGetIt) {
    Propose("CDV", "ORM", "AskPassage");
    Propose("ORM", "CDV", "AskPassage");
    Play();
    for (const char* tag : {"CDV", "ORM"}) AcceptAll(tag);
    Play();
    Play();
    EXPECT_TRUE(Cdv().HasPassageFrom(Nation("ORM")));
    EXPECT_TRUE(Nation("ORM").HasPassageFrom(Cdv()));
}

TEST_F(SampleDiplomacy, APactIsVoidWhenAWarBreaksOutBeforeTheAnswer) {
    ArrangeOn("1001/02/01");
    Play();
    Propose("MRV", "CDV", "DefensivePact");
    Play();
    AcceptAll("CDV");
    Propose("CDV", "MRV", "DeclareWar");
    Play();
    EXPECT_TRUE(Cdv().HasTreatyAttribWith(Nation("MRV"), "*Military*"));
    EXPECT_FALSE(Cdv().IsAtWarWith(Nation("MRV")));
    EXPECT_THAT(Told("CDV", "strOurDiploObjThisTurnAborted"), ElementsAre(HasSubstr("Declaration of War")));
}

TEST_F(SampleDiplomacy, ReparationsEndWithTheLastPaymentAndTheLoserDisbandsHalfHisArmy) {
    DeclareWar("CDV", "MRV");
    War("MRV").Warscore = 90;
    Arrange();
    TDiploObject& peace = Cdv().CreatePlanObject(Nation("MRV"), Id("dplDictatePeace"));
    peace.AddReparationsTerm(TermSide::Ask, 10, 2);
    peace.AddDemobilizationTerm(TermSide::Ask, 50, 0);
    Play();
    const auto countTroops = [] {
        const std::vector<TUnit*> units = Nation("MRV").GetAllUnits();
        return std::count_if(units.begin(), units.end(), [](const TUnit* unit) {
            return unit->GetKind() != ForceKind::Naval && !unit->IsLeaderOnly();
        });
    };
    const auto troops = countTroops();
    AcceptAll("MRV");
    Play();
    ASSERT_FALSE(Cdv().IsAtWarWith(Nation("MRV")));
    EXPECT_EQ(countTroops(), troops / 2);

    int payments = Told("MRV", "strDiploPayReparations").size();
    for (int year = 1; year <= 2; ++year) {
        GameSim->CurrentTurn += 11;
        Arrange();
        Play();
        payments += Told("MRV", "strDiploPayReparations").size();
    }
    EXPECT_EQ(payments, 2);
}

TEST_F(SampleDiplomacy, LentTroopsComeHomeWhenTheirOwnerCallsOrTheAllianceEnds) {
    const auto lent = [] { return Nation("ORM").GetLentPower(Nation("STU"), ForceKind::Land); };
    const auto lend = [&] {
        Propose("STU", "ORM", "OfferTroops");
        Play();
        AcceptAll("ORM");
        Play();
        EXPECT_GT(lent(), 0);
    };
    lend();
    Propose("ORM", "STU", "RecallTroops");
    Play();
    EXPECT_GT(lent(), 0) << "they are not Ormivel's to recall, nor to keep";
    Propose("STU", "ORM", "RecallTroops");
    Play();
    EXPECT_EQ(lent(), 0);

    lend();
    Propose("ORM", "STU", "BreakPact");
    Play();
    EXPECT_EQ(lent(), 0);
    EXPECT_FALSE(Nation("ORM").IsMilitaryAllyOf(Nation("STU")));
    Play();
    EXPECT_THAT(Told("ORM", "strOurDiploObjIEDeprecated"), IsEmpty()) << "their departure is no treaty that runs out";
}

TEST_F(SampleDiplomacy, TheArmyOfAnOccupiedNationFindsItsWayHomeWhenPeaceComes) {
    DeclareWar("CDV", "MRV");
    for (const char* force : {"Host of the Ferry", "Host of the Canal", "Shore Police"}) Disband("MRV", force);
    const std::pair<const char*, const char*> occupiers[] = {{"First Army", "Redferry"},
                                                             {"Second Army", "Dustmarket"},
                                                             {"Southern Column", "Thornshore"},
                                                             {"Border Guard", "Cutwater"}};
    for (const auto& [army, province] : occupiers) Cdv().Regions->At(Rgn(province)).MoveGroupInto(Force("CDV", army));
    Nation("MRV").Regions->At(Rgn("Mistmoor")).MoveGroupInto(Force("MRV", "Imperial Host"));
    const std::string start = SavedGameText();
    for (const char* lordOfThePeaks : {"MRV", "ORM"}) {
        SCOPED_TRACE(lordOfThePeaks);
        Rewind(start);
        Region("Wallpeaks").LegitOwnerUID = Nation(lordOfThePeaks).UID; // where no army can stay
        Arrange();
        Propose("MRV", "CDV", "WhitePeace");
        Play();
        AcceptAll("CDV");
        Play();
        EXPECT_FALSE(Cdv().IsAtWarWith(Nation("MRV")));
        EXPECT_THAT(Told("MRV", MessageType::FleetDisplaced), ElementsAre(HasSubstr("could not stay in Mistmoor")));
        EXPECT_EQ(Force("MRV", "Imperial Host").StartSubSpace, Rgn("Redferry"));
    }
}

TEST_F(SampleDiplomacy, AnArmyThatMayNotStayTellsWhereItIsNow) {
    const int dustmarket = Rgn("Dustmarket");
    EXPECT_EQ(Cdv().FindOwnerToMakeRoomFor(dustmarket), nullptr) << "it may not enter in the first place";
    DeclareWar("CDV", "STU");
    Own("STU", dustmarket);
    EXPECT_EQ(Cdv().GetEntryRestriction(dustmarket), 0) << "to drive the enemy out";
    EXPECT_EQ(Cdv().FindOwnerToMakeRoomFor(dustmarket), &Nation("MRV"));
    Own("CDV", dustmarket);

    TGroup& army = Force("CDV", "First Army");
    Cdv().Regions->At(dustmarket).MoveGroupInto(army);
    EXPECT_TRUE(army.CheckLockedInstantMove());
    EXPECT_NE(army.StartSubSpace, dustmarket);
    EXPECT_THAT(
        Told("CDV", MessageType::ArmyDisplaced),
        ElementsAre(HasSubstr(Concat("First Army could not stay there, and is now in ", army.GetStartRegionName()))));
}

TEST_F(SampleDiplomacy, AWarOnAForgedCauseEndsAllTreatiesAndRousesTheValleys) {
    Propose("CDV", "ORM", "ForgeCause");
    Propose("CDV", "ORM", "StateVisit");
    Play(50);
    EXPECT_THAT(Told("ORM", "strBroadcastGetAutoCBTension"),
                ElementsAre(HasSubstr("A cause for war: an incident between")));
    AcceptAll("ORM");
    Play();
    EXPECT_TRUE(Cdv().HasTreatyAttribWith(Nation("ORM"), "*State*"));
    Propose("CDV", "ORM", "DeclareWar");
    Play();
    EXPECT_TRUE(Cdv().IsAtWarWith(Nation("ORM")));
    EXPECT_FALSE(Cdv().HasTreatyAttribWith(Nation("ORM"), "*Commerce*|*State*"));
    EXPECT_THAT(Told("ORM", "strDiploObjIEDeprecated"),
                testing::UnorderedElementsAre(HasSubstr("Trade Treaty"), HasSubstr("State Visit")))
        << "that the cause is over would read as if the war were off";
    EXPECT_EQ(Booked("ORM", Stat::ChangeByEvents + Mer("Conscripts")), 20);
}

TEST_F(SampleDiplomacy, TheTollsOfTheNarrowsLeadToWarAndTheWarToAnElection) {
    ArrangeOn("1001/03/01");
    Play();
    const std::string asked = SavedGameText();
    const auto answer = [](int choice) { Answer("CDV", "GatehornTolls", choice); };
    answer(1);
    Play();
    EXPECT_EQ(Booked("CDV", Stat::ChangeByEvents + Mer("Money")), -100);
    EXPECT_EQ(Booked("STU", Stat::ChangeByEvents + Mer("Money")), 100);
    ArrangeOn("1002/04/01");
    Play();
    EXPECT_FALSE(MayPropose("STU", "DeclareWar"));

    Rewind(asked);
    Cdv().SetMoney(0);
    Arrange();
    for (const Tax tax : {Tax::Pop, Tax::Income, Tax::Transport}) Cdv().SetTax(tax, 0); // due in this month
    answer(1);
    Play();
    EXPECT_EQ(Occurrences("evt_TollsUnpaid"), 1);
    EXPECT_EQ(Occurrences("evt_TollsPaid"), 0);
    EXPECT_EQ(Occurrences("evt_TollsRefused"), 1);

    Rewind(asked);
    answer(2);
    Play();
    EXPECT_EQ(Booked("CDV", Stat::ChangeByEvents + Mer("Morale")), 3);
    Nation("STU").SetMorale(70);
    ArrangeOn("1002/04/01");
    Play();
    ASSERT_TRUE(MayPropose("STU", "DeclareWar"));
    Propose("CDV", "STU", "DeclareWar");
    Play();
    EXPECT_TRUE(Cdv().IsAtWarWith(Nation("STU")));
    EXPECT_EQ(Occurrences("evt_WarElection"), 1);

    // The voters decide three months later, by what has become of the war.
    const std::string campaign = SavedGameText();
    for (const int morale : {75, 85}) {
        SCOPED_TRACE(morale);
        Rewind(campaign);
        for (int month = 1; month <= 3; ++month) {
            EXPECT_EQ(Occurrences("evt_CabinetFalls") + Occurrences("evt_CabinetStands"), 0);
            Nation("STU").SetMorale(morale);
            Arrange();
            Play();
        }
        const bool falls = morale < 80;
        EXPECT_EQ(Occurrences("evt_CabinetFalls"), falls);
        EXPECT_EQ(Occurrences("evt_CabinetStands"), !falls);
        EXPECT_EQ(Nation("STU").Rulers->GetByPosition(RulerPosition::Cabinet)->UID,
                  Id(falls ? "rulSorrande" : "rulVenturel"));
    }
}

TEST_F(SampleDiplomacy, AWarOfTheHistoryCallsThoseWhoHavePromisedSupport) {
    Propose("STU", "MRV", "Guarantee");
    Play();
    const std::string promised = SavedGameText();
    const auto attackFromCaldrevin = [] {
        Need(GameSim->EventStates->FindByName("evt_WarOfTheFerry"), "event").Occurences = 1;
        Arrange();
    };
    attackFromCaldrevin();
    Play();
    EXPECT_TRUE(Nation("STU").HasCBAgainst(Cdv()));
    EXPECT_FALSE(Nation("ORM").HasCBAgainst(Cdv())) << "it has promised nothing";

    Rewind(promised);
    GameSim->DiploObjects->Remove(Nation("STU").GetTreatyAttribWith(Nation("MRV"), "*DipSupport*").front());
    attackFromCaldrevin();
    Play();
    EXPECT_FALSE(Nation("STU").HasCBAgainst(Cdv())) << "its promise had run out";
}

TEST_F(SampleDiplomacy, TheDukeWhoKeepsHisWordHasTheFriendsOfCaldrevinAgainstHim) {
    const std::string start = SavedGameText();
    for (const bool isPromised : {true, false}) {
        Rewind(start);
        if (isPromised) Propose("MRV", "CDV", "Guarantee");
        Play();
        Need(GameSim->EventStates->FindByName("evt_DukeKeepsHisWord"), "event").Occurences = 1;
        Arrange();
        Play();
        EXPECT_EQ(Nation("MRV").HasCBAgainst(Nation("ORM")), isPromised);
    }
}

TEST_F(SampleDiplomacy, AnAnswerThatCannotBePaidIsNews) {
    ArrangeOn("1001/06/01");
    Play();
    Cdv().SetMoney(0);
    Arrange();
    for (const Tax tax : {Tax::Pop, Tax::Income, Tax::Transport}) Cdv().SetTax(tax, 0);
    Answer("CDV", "Bride", 1);
    Play();
    EXPECT_EQ(Occurrences("evt_BrideOfOrmivel"), 0);
    EXPECT_EQ(Occurrences("evt_BrideUnpaid"), 1);
    EXPECT_THAT(Told("CDV", "strAnswerUnpaid"), ElementsAre(HasSubstr(GetLocalString("strBrideDuchess"))));
}

TEST_F(SampleDiplomacy, AMeasureThatCannotBePaidIsNews) {
    for (const int money : {0, 1000}) {
        Cdv().SetMoney(money);
        Arrange();
        for (const Tax tax : {Tax::Pop, Tax::Income, Tax::Transport}) Cdv().SetTax(tax, 0);
        Cdv().ChangeComplexActorBuilt(Id("actReform"), {.SubType = "PoorRelief", .Count = 1});
        Play();
        EXPECT_EQ(Occurrences("evt_PoorRelief"), money == 0 ? 0 : 1);
        EXPECT_THAT(Told("CDV", "strOrderUnpaid"), SizeIs(money == 0 ? 1 : 0));
    }
}

TEST_F(SampleDiplomacy, TheSenderLearnsThatHisProposalWasLeftUnanswered) {
    Propose("CDV", "ORM", "AskPassage");
    Play();
    Play();
    EXPECT_THAT(Told("CDV", "strOtherDiploObjGenericNoAnswer"), SizeIs(1));
}

TEST_F(SampleDiplomacy, TheDukeEndsHisTreatiesWithCaldrevinWhenHeStandsByTheLeague) {
    Cdv().GiveCBAgainst(Nation("STU"), "*AutoCB*");
    Cdv().LeaseUnits(Nation("ORM"), ForceKind::Naval, 0);
    Nation("ORM").LeaseUnits(Cdv(), ForceKind::Land, LendFlag::KeepSeniorCommand | LendFlag::KeepCapitalGuard);
    Arrange();
    Play();
    const std::string eve = SavedGameText();
    for (const bool standsByIt : {false, true}) {
        SCOPED_TRACE(standsByIt);
        Rewind(eve);
        Propose("CDV", "ORM", "GrantSupply");
        Propose("CDV", "STU", "DeclareWar");
        Play(standsByIt ? 50 : Unlucky);
        EXPECT_EQ(Cdv().IsAtWarWith(Nation("ORM")), standsByIt);
        EXPECT_EQ(Cdv().CountNonWarObjectsWith(Nation("ORM")), standsByIt ? 0 : 2);
        EXPECT_EQ(Nation("ORM").GetLentPower(Cdv(), AnyKind) == 0, standsByIt);
        EXPECT_EQ(Cdv().GetLentPower(Nation("ORM"), AnyKind) == 0, standsByIt);
    }
}
