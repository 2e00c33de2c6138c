// The campaign's regional decisions and colonies in hosted turns, and the crisis over the Green Coast.
#include "SampleNations.h"

#include "factions/colonies/UColonialModule.h"
#include "factions/diplomacy/UDiploObject.h"
#include "factions/diplomacy/UDiplomacy.h"
#include "factions/diplomacy/UDiplomacyDef.h"
#include "foundation/texts/ULabels.h"
#include "rules/URegionDecisionsDef.h"

namespace {

/// It begins in February, when the people rest.
class SampleDecisions : public SampleNations {
protected:
    SampleDecisions() { ArrangeOn("1001/02/01"); }

    static void Influence(std::string_view tag, std::string_view region, int points) {
        View(tag, region).SetColonialCP(points);
        GameSim->Regions->Update(Rgn(region));
    }
    static bool Stands(std::string_view tag, std::string_view region, std::string_view structure) {
        return View(tag, region).FindStructureOfDef(Id(Concat("stc", structure)));
    }
    /// With so much influence in each of its regions.
    void ClaimGreenCoast(std::string_view tag, int influence) {
        for (const char* region : {"Palmreach", "Reedbend", "Highcanopy"}) Influence(tag, region, influence);
        Arrange();
        Decide(tag, "Protectorate", "Palmreach");
    }
};

} // namespace

TEST_F(SampleDecisions, LettersNameThePricesThatAreAsked) {
    const auto expect = [](std::string_view letter, const std::string& told) {
        EXPECT_THAT(GetLocalString(letter), HasSubstr(told));
    };
    for (const auto& [card, letter, months] :
         {std::tuple("Protectorate", "strProtectorateReadyText", "three"), {"Colony", "strColonyReadyText", "four"}}) {
        const TRgnDecisionDef& claim = *RgnDecisionDefs.Get(Id(Concat("rgd", card)));
        const TCosts& cost = claim.Input.Abs;
        const std::string price = ReplaceEach(AssetsToText(cost), Concat(", ", cost.EP), Concat(" and ", cost.EP));
        EXPECT_EQ(claim.Duration, std::string_view(months) == "three" ? 3 : 4);
        expect(letter, Concat("It costs ", price, ", and takes ", months, " months."));
        expect(letter, Concat("That earns ", claim.Output.Abs.VP, " victory points"));
    }

    const TCosts loan = Nation("CDV").GetActorPool(Id("actIndustry"), "LargeLoan").Cost;
    for (const char* letter : {"strSurplusText", "strMissionLoanHint", "strCapitalWaits", "strIdleCapitalText"}) {
        expect(letter, Concat(" ", loan.Capital, " "));
        expect(letter, Concat(" into ", -loan.Money, " crowns"));
    }

    for (const char* tag : {"CDV", "STU"}) {
        const TCosts museum = Nation(tag).GetStructureCost(Id("stcMuseum"), NoUID, CountNewOne::Yes);
        EXPECT_EQ(museum.Capital, museum.Money);
        expect("strLargerPlansText", Concat("about ", Round(museum.Money / 100.0) * 100, " crowns and as much"));
    }
}

TEST_F(SampleDecisions, NoPublicWorksBeginWhereTheLandIsTooFarForThem) {
    Region("Oakmantle").Development = 90;
    Arrange();
    Nation("CDV").AddTakenDecision(Rgn("Oakmantle"), Id("rgdDevelopment"), GameSim->CurrentTurn); // by a forged file
    Play();
    EXPECT_EQ(Booked("CDV", Stat::MoneyDecisions), 0);
    EXPECT_THAT(Nation("CDV").GetTakenDecisions(), IsEmpty());
}

TEST_F(SampleDecisions, RoadsAndPublicWorksArePaidAtOnceAndTakeFourMonths) {
    Decide("CDV", "Roads", "Mistmoor");
    Decide("CDV", "Development", "Oakmantle");
    Play();
    EXPECT_EQ(Booked("CDV", Stat::MoneyDecisions), -25 - 30);
    EXPECT_EQ(Booked("CDV", Stat::MfgDecisions), -2 - 3);

    ArrangeOn("1001/04/01");
    Play();
    EXPECT_EQ(Region("Mistmoor").TransportLvl, Transport::Track);
    EXPECT_EQ(Region("Oakmantle").Development, 40);
    Play();
    EXPECT_EQ(Booked("CDV", Stat::MoneyDecisions), 0);
    EXPECT_EQ(Region("Mistmoor").TransportLvl, Transport::Road);
    EXPECT_EQ(Region("Oakmantle").Development, 40 + 5);
    EXPECT_EQ(Region("Oakmantle").Education, 25 + 3);
    EXPECT_THAT(Nation("CDV").GetTakenDecisions(), IsEmpty());
}

TEST_F(SampleDecisions, PublicWorksAreFinishedThoughTheLandDevelopsByItselfMeanwhile) {
    ArrangeOn("1001/01/01"); // when the land develops
    ASSERT_EQ(Region("Greathaven").Development, 85) << "the most at which they can be ordered";
    Decide("STU", "Development", "Greathaven");
    Play();
    EXPECT_EQ(Booked("STU", Stat::MoneyDecisions), -30);
    EXPECT_EQ(Region("Greathaven").Development, 85 + 1);
    for (int month = 2; month <= 4; ++month) Play();
    EXPECT_GE(Region("Greathaven").Development, 85 + 1 + 5);
}

TEST_F(SampleDecisions, AnArmyRequisitionsBurnsAndLaysInADepot) {
    Play(); // from now on loyalties add up to 100
    Decide("CDV", "Requisition", "Millbend");
    Decide("CDV", "ScorchedEarth", "Ferrygate");
    Decide("CDV", "SupplyBase", "Sandstep");
    Play();

    // Millbend is a city of level 4.
    EXPECT_EQ(Booked("CDV", Stat::MoneyDecisions), 5 * 4 - 40);
    EXPECT_EQ(Booked("CDV", Stat::WSUDecisions), 4 - 4);
    EXPECT_EQ(Booked("CDV", Stat::VPDecisions), -5);
    EXPECT_EQ(View("CDV", "Millbend").GetLoyalty(), 100 - 15);
    EXPECT_EQ(View("REB", "Millbend").GetLoyalty(), 15);
    EXPECT_EQ(View("CDV", "Ferrygate").GetLoyalty(), 100 - 20);
    EXPECT_TRUE(Region("Ferrygate").IsPillaged());
    EXPECT_TRUE(Stands("CDV", "Sandstep", "Depot"));
}

TEST_F(SampleDecisions, AgitatorsStirUpACityAndSpiesWatchAnArmy) {
    DeclareWar("CDV", "MRV");
    Arrange();
    Decide("CDV", "Agitators", "Cutwater");
    Decide("CDV", "Spies", "Dustmarket");
    Play(61);
    EXPECT_THAT(Told("CDV", "strDecisionFailedUnpaid"), ElementsAre(HasSubstr("Agitators")));
    EXPECT_EQ(Booked("CDV", Stat::MoneyDecisions), -10) << "what fails costs nothing";
    EXPECT_EQ(Force("MRV", "Imperial Host").HideMod, -2);

    Decide("CDV", "Agitators", "Cutwater");
    const int contentment = Region("Cutwater").Contentment - Region("Dustmarket").Contentment;
    Play(60);
    EXPECT_EQ(Booked("CDV", Stat::MoneyDecisions), -25);
    EXPECT_EQ(Booked("CDV", Stat::EPDecisions), -20);
    EXPECT_EQ(View("CDV", "Cutwater").GetLoyalty(), 10);
    EXPECT_EQ(Region("Cutwater").Militancy, 10);
    EXPECT_EQ(Region("Cutwater").Contentment - Region("Dustmarket").Contentment, contentment - 5);
    EXPECT_EQ(Force("MRV", "Imperial Host").HideMod, -2);

    ArrangeOn("1001/05/01");
    Play();
    EXPECT_EQ(Force("MRV", "Imperial Host").HideMod, 0) << "the spies stay three months";
}

TEST_F(SampleDecisions, SpiesShowThePowerOfAGarrisonForThreeMonths) {
    DeclareWar("STU", "CDV");
    Arrange();
    const auto visibility = [&] { return Nation("STU").GetStackVisibility(Force("CDV", "Strait Batteries")); };
    ASSERT_EQ(visibility(), 0);
    Decide("STU", "Spies", "Straitguard");
    for (int month = 1; month <= 3; ++month) {
        Play();
        EXPECT_EQ(visibility(), 2) << "month " << month;
    }
    Play();
    EXPECT_EQ(visibility(), 0);
}

TEST_F(SampleDecisions, ExpeditionsMerchantsAndProspectorsNeedLuck) {
    const struct {
        int Roll;
        bool Traded, Explored, Found;
    } cases[] = {{86, false, false, false}, {76, true, false, false}, {51, true, true, false}, {50, true, true, true}};
    const std::string start = SavedGameText();
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Roll);
        Rewind(start);
        Decide("CDV", "Merchants", "Palmreach");
        Decide("CDV", "Expedition", "Reedbend");
        Decide("CDV", "Prospecting", "Fenhollow");
        EXPECT_EQ(Nation("CDV").GetThisTurnDecisionCosts().GetValue(Mer("Capital")), 10 + 15);
        Play(c.Roll);
        EXPECT_EQ(View("CDV", "Palmreach").ColonialCP, c.Traded ? 15 + 5 : 15);
        EXPECT_EQ(Booked("CDV", Stat::MfgDecisions), c.Traded ? -2 : 0);
        EXPECT_EQ(Booked("CDV", Stat::MoneyDecisions), c.Explored ? -10 : 0);
        EXPECT_FALSE(Nation("CDV").IsRegionKnown(Rgn("Reedbend")));
        EXPECT_EQ(Nation("CDV").GetDecisionsLeft(Id("rgdExpedition")), 6 - 1);
        const std::string usedUp = "The attempt counts all the same (Send an Expedition). Left in this game: 5.";
        EXPECT_EQ(Contains(Told("CDV", "strDecisionUsedUp"), usedUp), !c.Explored);
        if (!c.Explored) continue;

        Play();
        EXPECT_TRUE(Nation("CDV").IsRegionKnown(Rgn("Reedbend")));
        EXPECT_FALSE(Nation("ORM").IsRegionKnown(Rgn("Reedbend")));
        EXPECT_EQ(Booked("CDV", Stat::VPDecisions), 3);
        Play(c.Roll);
        EXPECT_EQ(Region("Fenhollow").ResourcesFound.GetValue(Mer("Oil")), c.Found);
    }
}

TEST_F(SampleDecisions, TheProtectorateCostsMoneyEarnsPrestigeAndCrowdsOutRivals) {
    Influence("CDV", "Redclay", 40);
    Arrange();
    Play();
    // Each region costs 1 and a tenth for every hundred people, times 150 less its development in percent. The
    // League pays 85 % of that: 1.39 + 1.56 + 1.55.
    EXPECT_THAT(Told("STU", "strStateColonialSpending"), ElementsAre("Crowns spent on governing our colonies: 4."));
    // A tenth of 12 + 8 + 8 on the Dry Coast and 1 in Palmreach.
    EXPECT_EQ(Booked("STU", Stat::VPColonies), 3);
    EXPECT_EQ(View("CDV", "Redclay").ColonialCP, 39);
    EXPECT_TRUE(Stands("STU", "Pearlmouth", "Residency"));

    Play(1);
    EXPECT_EQ(View("STU", "Pearlmouth").ColonialCP, 55 + 5) << "the resident's work";
    EXPECT_THAT(Told("STU", "strStrucExtractRes"), ElementsAre(HasSubstr("Pearlmouth")));
}

TEST_F(SampleDecisions, SettlersMakeTheProtectorateRipeForAColony) {
    Influence("STU", "Sandtongue", 50);
    Arrange();
    const int people = Region("Redclay").GetPopTotal();
    Nation("STU").UpdateBalance();
    EXPECT_EQ(Nation("STU").CanTakeRegionDecision(Rgn("Pearlmouth"), Id("rgdColony"), 0, DecisionCheck::NewRequest),
              DecisionCode::AverageColonialPoints);
    Decide("STU", "Settlers", "Redclay");
    Play();
    EXPECT_EQ(Booked("STU", Stat::MoneyDecisions), -20);
    EXPECT_EQ(Booked("STU", Stat::MfgDecisions), -3);
    ArrangeOn("1001/04/01");
    Play(11);
    EXPECT_EQ(View("STU", "Redclay").ColonialCP, 35 + 10);
    EXPECT_EQ(Region("Redclay").GetPopTotal(), people + 20);
    EXPECT_GT(Region("Redclay").Ethnics.GetValue(Id("ethIslander")), 0);

    const int diplomats = Nation("STU").GetDiplomats();
    Decide("STU", "Colony", "Pearlmouth");
    Play();
    EXPECT_EQ(Booked("STU", Stat::MoneyDecisions), -60);
    EXPECT_EQ(Nation("STU").GetDiplomats(), diplomats - 1);

    Disband("STU", "Pearl Garrison");
    ArrangeOn("1001/08/01");
    const std::string eve = SavedGameText();
    Play(16);
    EXPECT_EQ(Booked("STU", Stat::VPDecisions), 40) << "the end of the residency costs nothing";
    for (const char* region : {"Pearlmouth", "Sandtongue", "Redclay"})
        EXPECT_EQ(View("STU", region).ColonialStatus, ColonyStatus::Colony) << region;
    EXPECT_TRUE(Stands("STU", "Pearlmouth", "GovernorsHouse"));
    EXPECT_FALSE(Stands("STU", "Pearlmouth", "Residency"));

    Rewind(eve);
    Play(15);
    EXPECT_THAT(Told("STU", "strDecisionRevolt"), ElementsAre(HasSubstr("Pearlmouth")));
    EXPECT_EQ(View("STU", "Pearlmouth").ColonialStatus, ColonyStatus::Protectorate);
    for (const char* victory : {"strColonialRevoltWinOwn1", "strColonialRevoltWinOwn2"})
        EXPECT_THAT(Told("IXR", victory), IsEmpty()) << "they have yet to fight";
}

TEST_F(SampleDecisions, WarriorsTakeTheTownsOfAProtectorateBackUnlessItsTroopsStandThere) {
    Raise("STU", Rgn("Palmreach"), {"StuLineBrigade", "StuLineBrigade", "StuLineBrigade"});
    ClaimGreenCoast("STU", 60);
    Play();
    ArrangeOn("1001/04/01");
    Play();
    EXPECT_THAT(Told("STU", "strRegionPassedToUs"), SizeIs(2));
    EXPECT_EQ(Region("Palmreach").Owner, &Nation("STU"));
    EXPECT_EQ(Region("Highcanopy").Owner, &Nation("IXR"));
    Play();
    EXPECT_THAT(Told("STU", "strRegionPassedToUs"), IsEmpty()) << "what they hold has to be taken from them";
}

TEST_F(SampleDecisions, AColonyTakesInThePeopleWhoHaveTheirCapitalThere) {
    ClaimGreenCoast("CDV", 60);
    Play();
    ArrangeOn("1001/04/01");
    Play();
    EXPECT_FALSE(Nation("IXR").GetCapitalRegion(NeedCity::Yes));
    Decide("CDV", "Colony", "Palmreach");
    Play();
    ArrangeOn("1001/08/01");
    Play();
    EXPECT_THAT(Told("ORM", "strAbsorbTribal"), SizeIs(1));
}

TEST_F(SampleDecisions, WhoeverIsReadyToClaimACoastIsToldOnce) {
    constexpr const char* Coasts[][2] = {{"Palmreach", "evt_ProtectorateForLeague"},
                                         {"Pearlmouth", "evt_ColonyForLeague"}};
    Play();
    for (const auto& [capital, event] : Coasts) EXPECT_EQ(Occurrences(event), 0);
    for (const char* region : {"Palmreach", "Reedbend", "Highcanopy", "Pearlmouth", "Sandtongue", "Redclay"})
        Influence("STU", region, 60);
    Arrange();
    for (const int pages : {1, 0}) {
        Play();
        for (const auto& [capital, event] : Coasts) {
            EXPECT_EQ(Occurrences(event), 1);
            const int region = Rgn(capital);
            const Messages told = NewsWhere("STU", [&](const TGameEvent& message) {
                return message.RegionUID == region && message.DisplayKind == MessageDisplay::PopUp;
            });
            EXPECT_EQ(CountOf(told), pages) << capital;
        }
    }
}

TEST_F(SampleDecisions, ARivalOfAClaimIsWarnedAndCanStopItInTime) {
    Influence("CDV", "Palmreach", 25);
    ClaimGreenCoast("STU", 30);
    Play();
    EXPECT_THAT(Told("CDV", "strClaimBegun"), ElementsAre("The Sethuane League claims Palmreach"));
    EXPECT_THAT(Told("ORM", "strClaimBegun"), IsEmpty());
    EXPECT_EQ(News("CDV", "strClaimBegun")[0]->Body, "strClaimBegunPage");
    Decide("CDV", "ContestClaim", "Palmreach");
    Play();
    Play();
    EXPECT_FALSE(Nation("STU").IsDecisionTaken(Rgn("Palmreach"), Id("rgdProtectorate")));
}

TEST_F(SampleDecisions, ANewProtectorHasTheRightToTownsThatAnotherHoldsInPeaceAndInWar) {
    for (const bool isWar : {false, true}) {
        SCOPED_TRACE(isWar);
        Begin("Narrows");
        ArrangeOn("1001/02/01");
        for (const char* town : {"Palmreach", "Highcanopy"})
            GameSim->Regions->TransfertStruc(Nation("STU"), Rgn(town), {.FromFaction = Nation("IXR").UID});
        Raise("STU", Rgn("Highcanopy"), {"StuLineBrigade", "StuLineBrigade", "StuLineBrigade"});
        if (isWar) DeclareWar("STU", "CDV");
        ClaimGreenCoast("CDV", 60);
        Play();
        ArrangeOn("1001/04/01");
        Play();
        Play();
        for (const char* region : {"Palmreach", "Reedbend", "Highcanopy"})
            EXPECT_EQ(Region(region).LegitOwner, &Nation("CDV")) << region;
        EXPECT_EQ(Region("Highcanopy").Owner, &Nation("STU"));
    }
}

TEST_F(SampleDecisions, AProtectorateOverAContestedClaimBringsACrisis) {
    ClaimGreenCoast("STU", 30);
    Decide("CDV", "ContestClaim", "Palmreach");
    Play();
    EXPECT_EQ(Booked("STU", Stat::MoneyDecisions), -30);
    EXPECT_EQ(Booked("CDV", Stat::VPDecisions), -10);
    EXPECT_EQ(Nation("CDV").GetDiplomats(), 4 - 1);
    EXPECT_THAT(Told("ORM", "strDecisionCMNContest"),
                ElementsAre("A new claim of the Kingdom of Caldrevin to a sphere of influence: Green Coast."));

    // The claim has grown from 15 to 25: half of a protector's 50, and the chance of a crisis.
    ArrangeOn("1001/04/01");
    const int prestige = Nation("CDV").GetVP() + Nation("STU").GetVP();
    const int staked = Round(prestige / 20.0) / 2;
    Play(25);
    EXPECT_EQ(GameSim->Colonies->GetRegionAreaStatus(Rgn("Reedbend")), ColonyStatus::Protectorate);
    EXPECT_EQ(Booked("STU", Stat::VPDecisions), 20 + 4 * 2 - staked) << "with the tribe's capital, an objective of 4";
    for (const int part : {Stat::VPDiplomacy, Stat::VPStructuresLost, Stat::MoraleObjectives})
        EXPECT_EQ(Booked("STU", part), 0) << "the decision's sum has it";
    EXPECT_THAT(Told("ORM", "strCrisisBroadcast"), ElementsAre(HasSubstr("fallen out over Palmreach")));
    const TDiploObject* crisis = GameSim->Diplomacy->GetCrisisInEffect(Nation("CDV"));
    ASSERT_TRUE(crisis);
    EXPECT_GT(crisis->GetCrisisValues().PrestigeStash, staked);

    EXPECT_THAT(Nation("CDV").GetCrisisCards(*crisis, CrisisRole::MainParty),
                testing::Contains(DiplomacyDefs.Get(Id("dplCardUltimatum"))));

    // Each side lays its cards. Caldrevin has the better ones, and is the protector afterwards.
    Nation("CDV").FillUpCrisisAgenda(Nation("CDV"), {Id("dplCardStandFirm"), Id("dplCardOldCharters")});
    Nation("STU").FillUpCrisisAgenda(Nation("CDV"), {Id("dplCardConference")});
    Play();
    EXPECT_THAT(Told("CDV", "strCrisisWon"),
                ElementsAre(HasSubstr("lose to us: the protectorate over the Green Coast.")));
    EXPECT_THAT(Told("ORM", MessageType::CrisisReportNew), SizeIs(1));
    EXPECT_EQ(GameSim->Colonies->GetRegionAreaOwner(Rgn("Palmreach")), &Nation("CDV"));
    EXPECT_EQ(GameSim->Colonies->GetRegionAreaStatus(Rgn("Reedbend")), ColonyStatus::Protectorate);
    EXPECT_TRUE(GameSim->Diplomacy->GetFinishedCrisis(Nation("STU"), GameSim->CurrentTurn));
    Play();
    EXPECT_TRUE(Nation("CDV").GetTreatyAttribWithAny("*CrisisMain*").empty());
}

TEST_F(SampleDecisions, ADecisionCanStartACrisisWithTheLeadingPower) {
    TRgnDecisionDef& merchants = RgnDecisionDefs.Edit(Id("rgdMerchants"));
    merchants.Effect_Crisis = 1;
    merchants.Effect_Str_Crisis = "strDecisionInfluence";
    Influence("STU", "Palmreach", 30);
    Arrange();
    Decide("CDV", "Merchants", "Palmreach");
    Play(50);
    const TDiploObject* crisis = GameSim->Diplomacy->GetCrisisInEffect(Nation("STU"));
    ASSERT_TRUE(crisis);
    EXPECT_EQ(crisis->Stake, Rgn("Palmreach"));
    EXPECT_THAT(Told("CDV", "strDecisionInfluence"), testing::Contains(HasSubstr(Nation("STU").GetName())));
}

TEST_F(SampleDecisions, SpiesThatArePaidStayEvenWhenTheTreasuryIsEmpty) {
    DeclareWar("CDV", "MRV");
    RgnDecisionDefs.Edit(Id("rgdSpies")).Input.Abs.Money = 300;
    Arrange();
    Decide("CDV", "Spies", "Dustmarket");
    for (int turn = 1; turn <= 3; ++turn) {
        Play();
        EXPECT_EQ(Booked("CDV", Stat::MoneyDecisions), turn == 1 ? -300 : 0);
        EXPECT_EQ(Force("MRV", "Imperial Host").HideMod, -2) << "turn " << turn;
    }
}

TEST_F(SampleDecisions, InPeaceRebelsRiseInTheTribesPlaceWhereItHasFriends) {
    for (const char* force : {"Pearl Garrison", "Survey Party"}) Disband("STU", force);
    Nation("IXR").AlterRelationship(Nation("STU"), 1, RelationChange::Set);
    View("STU", "Pearlmouth").SetLoyalty(30);
    View("IXR", "Pearlmouth").SetLoyalty(70);
    Arrange();
    Play(Unlucky, 1);
    EXPECT_FALSE(View("REB", "Pearlmouth").Groups.empty());
}

TEST_F(SampleDecisions, WarriorsWhoHaveTakenTheResidencyKeepItUntilTheyAreBeaten) {
    for (const char* force : {"Pearl Garrison", "Survey Party"}) Disband("STU", force);
    Nation("IXR").AlterRelationship(Nation("STU"), -50, RelationChange::Set);
    Nation("IXR").Regions->At(Rgn("Pearlmouth")).MoveGroupInto(Force("IXR", "Host of the Sands"));
    Own("IXR", Rgn("Pearlmouth"));
    Arrange();
    Play();
    EXPECT_THAT(Told("STU", MessageType::StrucLost),
                testing::Contains(HasSubstr("has taken from us: Narowa, Harbour, ")));
    Play();
    EXPECT_EQ(GameSim->Regions->GetCityOwner(Rgn("Pearlmouth")), &Nation("IXR"));
    EXPECT_THAT(Told("STU", MessageType::StrucLost), IsEmpty()) << "it is not taken from them day after day";
}
