// The people, development, decisions, hazards and research in the hosted turn.
#include "CivilPhases.h"
#include "factions/colonies/UAdvRevolts.h"
#include "factions/colonies/UColonialModule.h"
#include "factions/politics/UResearch.h"
#include "factions/politics/UResearchDef.h"
#include "forces/groups/UGroup.h"
#include "foundation/files/UPaths.h"
#include "foundation/lists/UListQueries.h"
#include "rules/UMapAleaDef.h"
#include "rules/URegionDecisionsDef.h"
#include "world/weather/UMapAlea.h"

namespace {

class People : public CivilPhases {
protected:
    People() {
        stcPopDynamicFreq = stcPopMiliContFreq = 1;
        Nation("CDV").AddFacModGroup(Id("fmdSociety"), Recalc::Yes);
    }
};

} // namespace

TEST_F(People, AHungryRegionRevolts) {
    TFaction& nation = Nation("CDV");
    nation.Diplomacy.Revolts->RevoltStrength = nation.Diplomacy.Revolts->RegenAmount = 20;
    nation.Diplomacy.Revolts->CityUp = nation.Diplomacy.Revolts->CountryUp = Id("uniRebelBand");
    Share("CDV", "Millbend", 80, 80);
    Share("REB", "Millbend", 20, 20);
    AlwaysRoll<1>();

    // No food reaches the market, so nothing makes up for the discontent that each turn brings.
    for (int turn = 0; turn < 200 && Nation("REB").Groups.IsEmpty(); ++turn)
        ASSERT_TRUE(Host().CheckPopContentment() && Host().CheckPopContentmentEffects() &&
                    Host().CheckAdvancedRevolts() && Host().CheckNational_Colonial_Markets());

    ASSERT_FALSE(Nation("REB").Groups.IsEmpty());
    EXPECT_EQ(Nation("REB").GetGroup(0)->StartSubSpace, Rgn("Millbend"));
    EXPECT_LT(Region("Millbend").Contentment, 30);
    EXPECT_GE(Region("Millbend").PopBehaviour, Behaviour::LightRevolt);
}

TEST_F(People, ALostRevoltCostsTheRebelsAllTheirForces) {
    Raise("IXR", Rgn("Palmreach"), {"Warband"});
    TAdvRevolts& revolt = *Nation("IXR").Diplomacy.Revolts;
    revolt.Underway = true;
    revolt.Locations = {{Rgn("Millbend"), 100}};
    AlwaysRoll<1>();
    ASSERT_TRUE(Host().CheckAdvancedRevolts());
    EXPECT_FALSE(revolt.Underway);
    EXPECT_TRUE(Nation("IXR").Groups.IsEmpty());
    EXPECT_EQ(CountMessages("CDV", "strNationalRevoltLoseOpp1") + CountMessages("CDV", "strColonialRevoltLoseOpp1"), 1);
}

TEST_F(People, RebelsWhoJoinANationBringItTheirLandAndLoyalty) {
    const int region = Rgn("Millbend");
    Raise("REB", region, {"Warband"});
    GameSim->Regions->TransfertStruc(Nation("REB"), region, {});
    Share("REB", "Millbend", 60, 50);
    Share("CDV", "Millbend", 40, 30);
    ASSERT_EQ(Region("Millbend").Owner, &Nation("REB"));
    AlwaysRoll<1>();
    for (const int contentment : {49, 50}) {
        Region("Millbend").SetContentment(contentment);
        ASSERT_TRUE(Host().CheckAdvancedRevolts());
        EXPECT_EQ(Region("Millbend").Owner, &Nation(contentment < 50 ? "REB" : "CDV"));
    }
    EXPECT_EQ(View("CDV", "Millbend").Control, 60 + 40);
    EXPECT_GE(View("CDV", "Millbend").GetLoyalty(), 50 + 30);
    EXPECT_EQ(View("REB", "Millbend").GetLoyalty(), 0);
    EXPECT_TRUE(Nation("REB").Groups.IsEmpty());
    EXPECT_EQ(CountMessages("STU", "strRebelsJoin"), 1);
}

TEST_F(People, ARevoltIsReinforcedUpToItsMost) {
    TAdvRevolts& revolt = *Nation("IXR").Diplomacy.Revolts;
    revolt.Underway = true;
    revolt.StartTurn = GameSim->CurrentTurn;
    revolt.RegenAmount = 10;
    revolt.MaxRegen = 15;
    AlwaysRoll<1>();
    for (const int regenerated : {10, 15, 15}) {
        ASSERT_TRUE(Host().CheckAdvancedRevolts());
        EXPECT_EQ(revolt.Regenerated, regenerated);
    }
}

TEST_F(People, ComputerPlayersCalmTheirPeopleButNotWholly) {
    TRegionCmn& region = Region("Greathaven");
    region.Owner->AILevel = PlayedBy::NormalAI;
    region.SetMilitancy(17);
    AlwaysRoll<100>();
    for (const int militancy : {16, 15, 15}) {
        ASSERT_TRUE(Host().CheckPopMilitantism());
        EXPECT_EQ(region.Militancy, militancy);
    }
}

TEST_F(People, PoliceLowerMilitancyAndContentment) {
    Raise("CDV", Rgn("Millbend"), {"LineBrigade", "LineBrigade", "CavalryBrigade"});
    TRegionCmn& region = Region("Millbend");
    region.SetMilitancy(50);
    AlwaysRoll<1>();
    ASSERT_TRUE(Host().CheckPopMilitantism());
    const TPopChanges& changes = region.PopChanges;
    ASSERT_LT(changes.MilitancyByPolice, 0);
    ASSERT_LT(changes.ContentmentByPolice, 0);
    EXPECT_EQ(region.Militancy, 50 + changes.Militancy + changes.MilitancyByPolice);
    EXPECT_EQ(region.Contentment, 60 + changes.ContentmentByPolice);
}

TEST_F(People, AMoodFarFromTheLastIsHeldBackOneStep) {
    for (auto& row : PopBehaviorMatrix) row = {0, 0, 0, 0, 0, 0, 0, 9, 0, 0}; // always a severe riot
    ASSERT_TRUE(Host().CheckPopContentmentEffects());
    EXPECT_EQ(Region("Millbend").PopBehaviour, Behaviour::LightRiot);
    EXPECT_LT(Nation("CDV").GetSteel(), 1000);
    ASSERT_TRUE(Host().CheckPopContentmentEffects());
    EXPECT_EQ(Region("Millbend").PopBehaviour, Behaviour::SevereRiot);

    GameSim->Regions->TransfertStruc(Nation("MRV"), Rgn("Millbend"), {});
    ASSERT_TRUE(Host().CheckPopContentmentEffects());
    EXPECT_EQ(Region("Millbend").PopBehaviour, Behaviour::Normal) << "no mood lasts under a foreign rule";
}

TEST_F(People, CitiesMoveOneLevelTowardsWhatTheirPeopleSupport) {
    AlwaysRoll<1>();
    CityPop = {0, 1, 2, 3, 4, 5}; // level 5 everywhere
    ASSERT_TRUE(Host().CheckCityDynamic());
    EXPECT_EQ(GameSim->Regions->GetCityLevel(Rgn("Millbend")), 4);
    EXPECT_EQ(GameSim->Regions->GetCityLevel(Rgn("Crownharbour")), 5);
    EXPECT_EQ(GameSim->Regions->GetCityOwner(Rgn("Gullspire")), &Nation("CDV"));
}

TEST_F(People, ATownThatGathersTheTrafficAroundItTellsWhatTheWorksThereMakeOfIt) {
    AlwaysRoll<1>();
    CityPop = {0, 1, 2, 3, 4, 5};
    TStructure& town = *View("CDV", "Millbend").FindCity();
    for (const char* region : {"Millbend", "Grainheart"}) Region(region).TransportLvl = Transport::Road;
    for (const bool hasWorks : {false, true}) {
        town.SetLevel(2);
        std::vector<std::pair<const TStructure*, int>> works;
        for (const char* region : {"Millbend", "Grainheart"})
            if (hasWorks) works.emplace_back(&Build("CDV", Rgn(region), "GrainFarm"), 0);
        for (auto& [farm, before] : works) before = farm->GetOwnerTransportCoeff();
        ASSERT_TRUE(Host().CheckCityDynamic());
        EXPECT_EQ(CountMessages("CDV", "strCityOtherRoads"), CountOf(works));
        for (const auto& [farm, before] : works) {
            const std::string told = Concat("the works there ", farm->GetOwnerTransportCoeff(),
                                            "% of their yield now, instead of ", before, "%");
            EXPECT_TRUE(FirstWhere(*Nation("CDV").Events, [&](const TGameEvent& news) {
                return news.GetDisplayText().find(told) != std::string::npos;
            })) << told;
        }
    }
}

TEST_F(People, IdleCapitalIsInvestedAndPeopleRiseInTheirClass) {
    Nation("CDV").SetCapital(2000);
    TRegionCmn& region = Region("Millbend");
    region.SetEducation(100); // 2 in 100 for an upper-class family to be ennobled
    region.Pop = {0, 0, 0, 0, 3, 0};
    AlwaysRoll<2>();
    ASSERT_TRUE(Host().CheckPopulationDynamic());
    EXPECT_EQ(Nation("CDV").GetCapital(), 1925);
    EXPECT_EQ(Nation("STU").GetCapital(), 1000);
    EXPECT_EQ(region.Pop[SocialClass::Aristos], 1);
}

TEST_F(People, DevelopmentRisesAndLaysRoadsButFallsOnlyUnderPillage) {
    devLvlPointsPerPopH = devLvlPointsPerHarbor = 0;
    devLvlPointsPerCity = 15; // 90 for the capital, 45 for the towns
    devLvlVariationPerCheck = 1;
    devLvlForRoads = 61;
    Region("Ferrygate").SetForage(1);
    ASSERT_TRUE(Host().CheckDevelopmentLevel());
    EXPECT_EQ(Region("Crownharbour").Development, 61);
    EXPECT_EQ(Region("Crownharbour").TransportLvl, Transport::Road);
    EXPECT_EQ(Region("Millbend").Development, 60);
    EXPECT_EQ(Region("Ferrygate").Development, 59);
}

TEST_F(People, RoadsArePaidAtOnceAndComeAfterTheirDuration) {
    Nation("CDV").AddTakenDecision(Rgn("Millbend"), Id("rgdRoads"), GameSim->CurrentTurn);
    for (int turn = 1; turn <= 4; ++turn, ++GameSim->CurrentTurn) {
        ASSERT_TRUE(Host().CheckRegionalDecisions());
        EXPECT_EQ(Nation("CDV").GetMoney(), 975);
        EXPECT_EQ(Region("Millbend").TransportLvl, turn < 4 ? Transport::None : Transport::Track);
    }
    EXPECT_FALSE(Nation("CDV").HasTakenDecision(Rgn("Millbend")));
}

TEST_F(People, ADecisionLowersNothingThatStandsAboveItsCap) {
    TRgnDecisionDef& def = RgnDecisionDefs.Edit(Id("rgdRoads"));
    def.Duration = 1;
    def.TrsptLevelMax = TRgnDecisionDef::BestNetwork;
    def.Effect_EduMod = 5;
    def.Effect_EduCap = 20;
    def.Effect_Pillage = true;
    Region("Millbend").TransportLvl = Transport::Rail;
    Nation("CDV").AddTakenDecision(Rgn("Millbend"), def.UID, GameSim->CurrentTurn);
    ASSERT_TRUE(Host().CheckRegionalDecisions());
    EXPECT_TRUE(Region("Millbend").IsPillaged());
    EXPECT_EQ(Region("Millbend").TransportLvl, Transport::Rail);
    EXPECT_EQ(Region("Millbend").Education, 30);
}

TEST_F(People, ADecisionThatCannotBePaidHasNoEffect) {
    RgnDecisionDefs.Edit(Id("rgdRoads")).Duration = 1;
    Nation("CDV").SetMoney(24);
    Nation("CDV").AddTakenDecision(Rgn("Millbend"), Id("rgdRoads"), GameSim->CurrentTurn);
    ASSERT_TRUE(Host().CheckRegionalDecisions());
    EXPECT_EQ(Region("Millbend").TransportLvl, Transport::None);
    ASSERT_EQ(CountMessages("CDV", "strRGDReturnCode12"), 1);
    EXPECT_THAT((*Nation("CDV").Events->begin())->GetDisplayText(), testing::HasSubstr("Roads (Millbend)"));
}

TEST_F(People, TheNewsOfARefusalNameItsReason) {
    TRgnDecisionDef& def = RgnDecisionDefs.Edit(Id("rgdRoads"));
    const auto readNews = [&] {
        Nation("CDV").Events->Clear();
        Nation("CDV").AddTakenDecision(Rgn("Crownharbour"), def.UID, GameSim->CurrentTurn);
        EXPECT_TRUE(Host().CheckRegionalDecisions());
        return Nation("CDV").Events->Get(0)->GetDisplayText();
    };
    def.Effect_StartStructure = View("CDV", "Crownharbour").FindCity()->DefUID;
    Nation("CDV").ChangeStructurePool(def.Effect_StartStructure, 99);
    EXPECT_EQ(readNews(), "Build Roads (Crownharbour): The region already has such a structure.");
    def.MinLoyalty = 90;
    View("CDV", "Crownharbour").SetLoyalty(85);
    EXPECT_EQ(readNews(), "Build Roads (Crownharbour): The loyalty of the people is 85%. It must be at least 90%.");
}

TEST_F(People, ADecisionThatItsOwnScriptRemovesHasNoFurtherEffect) {
    EventsFolder = Folder.GamePath("Events");
    Folder.Write("Events/Own.sct", "StartEvent = Quit|1|0|NULL|NULL|NULL|NULL\nConditions\nActions\n"
                                   "RemRgnDecisionAct = $rgdRoads\nEndEvent\n");
    TRgnDecisionDef& def = RgnDecisionDefs.Edit(Id("rgdRoads"));
    def.Duration = 1;
    def.Effect_ScriptFileName = "Own.sct";
    def.Effect_ScriptName = "Quit";
    Nation("CDV").AddTakenDecision(Rgn("Millbend"), def.UID, GameSim->CurrentTurn);
    ASSERT_TRUE(Host().CheckRegionalDecisions());
    EXPECT_EQ(Nation("CDV").GetMoney(), 975);
    EXPECT_FALSE(Nation("CDV").HasTakenDecision(Rgn("Millbend")));
    EXPECT_EQ(Region("Millbend").TransportLvl, Transport::None);
}

TEST_F(People, WhoeverHoldsLandThatBecomesAnothersProtectorateReadsSo) {
    GameSim->Regions->TransfertStruc(Nation("CDV"), Rgn("Palmreach"), {.FromFaction = Region("Palmreach").Owner->UID});
    View("CDV", "Palmreach").RemoveStructure(*GameSim->Regions->GetCityStructure(Rgn("Palmreach"))); // open country
    View("CDV", "Palmreach").SetControl(100);
    View("STU", "Palmreach").SetColonialCP(60);
    View("STU", "Palmreach").SetColonialStatus(ColonyStatus::Influence);
    View("ORM", "Palmreach").SetColonialCP(30);
    GameSim->Regions->Update(Rgn("Palmreach"));
    ASSERT_EQ(Region("Palmreach").Owner, &Nation("CDV"));
    Region("Palmreach").LegitOwnerUID = Nation("ORM").UID;
    Nation("STU").SetDiplomats(1);
    Nation("STU").SetEP(40);
    TRgnDecisionDef& def = RgnDecisionDefs.Edit(Id("rgdProtectorate"));
    def.Duration = 1;
    def.AvgCPColonialArea = 0;
    Nation("STU").AddTakenDecision(Rgn("Palmreach"), def.UID, GameSim->CurrentTurn);
    ASSERT_TRUE(Host().CheckRegionalDecisions());
    EXPECT_EQ(Region("Palmreach").LegitOwner, &Nation("STU"));
    EXPECT_EQ(CountMessages("CDV", "strLegitClaimedBy"), 1);
    EXPECT_EQ(CountMessages("ORM", "strLegitLostTo"), 1) << "it has had the right, and not the land";
    EXPECT_EQ(CountMessages("STU", "strLegitClaimedBy"), 0);
    ASSERT_EQ(CountMessages("ORM", "strInfluenceFades"), 1);
    EXPECT_THAT(Nation("ORM").Events->Get(Nation("ORM").Events->Count() - 1)->GetDisplayText(),
                testing::EndsWith("from 30 to 20."));
}

TEST_F(People, OnlyInfluenceThatWillFadeIsSaidTo) {
    const int capital = Rgn("Palmreach");
    TRegion &owners = View("STU", "Palmreach"), &rivals = View("ORM", "Palmreach");
    owners.SetColonialCP(60);
    for (const int status : {ColonyStatus::Influence, ColonyStatus::Protectorate}) {
        rivals.SetColonialCP(30);
        rivals.SetColonialStatus(status);
        owners.SetColonialStatus(ColonyStatus::Colony);
        GameSim->Regions->Update(capital);
        Region("Palmreach").LegitOwnerUID = NoUID;
        Nation("ORM").Events->Clear();
        ASSERT_TRUE(TColonialModule::GiveTitle(Region("Palmreach"), Nation("STU"), ColonyStatus::Colony));
        GameSim->Colonies->SetColonyStatus(NoUID, RivalDecay::Yes);
        EXPECT_EQ(CountMessages("ORM", "strInfluenceFades") == 1, rivals.ColonialCP < 30) << status;
        EXPECT_EQ(rivals.ColonialCP < 30, status == ColonyStatus::Influence);
    }
}

TEST_F(People, ProspectorsFindWhatTheOwnerMissesAndLearnFromIt) {
    const int iron = Id("merIron");
    TRegionCmn& region = Region("Millbend");
    region.ResourcesPotential = {{iron, 1}};
    region.ResourcesFound = {};
    View("CDV", "Millbend").SetColonialCP(FullColonialCP);
    Nation("CDV").Economy.ResDiscovery = {{iron, 5}};
    TSubUnit& surveyor = *Raise("CDV", region.UID, {"Surveyors"}).GetUnit(0)->GetSubUnit(0);
    surveyor.SetExperience(20);
    resProspectorGain = 10;
    AlwaysRoll<15>();

    resProspectorXPForPerc = 5; // 4 percent, and 1 for each element
    ASSERT_TRUE(Host().CheckResourcesDiscovery());
    EXPECT_EQ(region.ResourcesFound.GetValue(iron), 0);

    resProspectorXPForPerc = 0; // counts as 1
    ASSERT_TRUE(Host().CheckResourcesDiscovery());
    EXPECT_EQ(region.ResourcesFound.GetValue(iron), 1);
    EXPECT_EQ(surveyor.Experience, 30);
}

TEST_F(People, AHazardOfAnUnknownAreaStopsNeitherTheTurnNorTheOthers) {
    TMapAleaDef& def = MapAleaDefs.Edit(Id("aleFever"));
    def.TurnProba = 100;
    def.TurnIndexes.clear();
    for (int area : {9999, TMapAlea::Everywhere, 0})
        GameSim->MapAleas->Add(std::make_unique<TMapAlea>(def.UID, area, false));
    ExpectLog("Wrong Area UID");
    ASSERT_TRUE(Host().CheckMapAleas());
    EXPECT_TRUE(GameSim->MapAleas->Get(1)->Active);
    EXPECT_TRUE(GameSim->MapAleas->Get(2)->Active);
}

TEST_F(People, AHazardStrikesOnlyWhereTheStructuresAroundAllowIt) {
    TMapAleaDef& def = MapAleaDefs.Edit(Id("aleFever"));
    def.TurnProba = 100;
    def.TurnIndexes.clear();
    def.LocalEnable_Attrib = "*Harbor*";
    def.LocalEnable_Range = 0;
    const TMapAlea& hazard = *GameSim->MapAleas->Add(std::make_unique<TMapAlea>(def.UID, TMapAlea::Everywhere, false));
    const int harbors = GameSim->Regions->GetStructureAttribute(Rgn("Crownharbour"), "*Harbor*");
    ASSERT_GT(harbors, 0);
    for (const auto& [least, most] : {std::pair{0, harbors - 1}, {0, harbors}, {harbors, harbors}}) {
        def.LocalEnable_MinAttrib = least;
        def.LocalEnable_MaxAttrib = most;
        ASSERT_TRUE(Host().CheckMapAleas());
        EXPECT_EQ(hazard.IsEnabledIn(Rgn("Crownharbour")), most == harbors);
        EXPECT_EQ(hazard.IsEnabledIn(Rgn("Grainheart")), least == 0) << "it has no harbour";
    }
}

TEST_F(People, ResearchAdvancesSpreadsOrIsForgotten) {
    const struct {
        const char* Case;
        bool Progressive;
        int BasePerc, MaxPerc, Want; // -1: not known
    } cases[] = {
        {"base and the turn's 3 points", true, 20, 100, 23},
        {"held at its ceiling", true, 20, 21, 21},
        {"mastered on arrival", true, 100, 100, 100},
        {"spreads at 50", false, 47, 100, 100},
        {"forgotten at 49", false, 46, 100, -1},
    };
    AlwaysRoll<50>();
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Case);
        for (TFaction* faction : *GameSim->Factions) faction->Research->Clear();
        ResearchDefs.Clear();
        TResearchDef& def = *ResearchDefs.Add(std::make_unique<TResearchDef>());
        def.UID = 0;
        def.MinDate = "0000/00/00";
        def.MaxDate = def.AutoGiveDate = "9999/01/01";
        def.BaseProg = 300;
        def.Progressive = c.Progressive;
        def.BasePerc = c.BasePerc;
        def.MaxPerc = c.MaxPerc;
        ASSERT_TRUE(Host().CheckResearch());
        const TResearchItem* item = Nation("CDV").Research->FindByDef(0);
        EXPECT_EQ(item ? item->Progress : -1, c.Want);
        EXPECT_EQ(item && item->TurnMastered == GameSim->CurrentTurn, c.Want == 100);
        EXPECT_FALSE(Nation("IXR").Research->IsKnown(0));
    }
}

TEST_F(People, SharesAreScaledToAHundredAndTheOwnerGetsItsLandBack) {
    Share("CDV", "Millbend", 90, 100);
    Share("STU", "Millbend", 60, 25);
    Region("Millbend").Ethnics = {{1, 10}, {2, 20}};
    AlwaysRoll<100>(); // thirds are rounded down
    ASSERT_TRUE(Host().NormalizeRegionalData());
    EXPECT_EQ(View("CDV", "Millbend").Control, 60 + 5);
    EXPECT_EQ(View("STU", "Millbend").Control, 40 - 5);
    EXPECT_EQ(View("CDV", "Millbend").GetLoyalty(), 80);
    EXPECT_EQ(Region("Millbend").Ethnics, (TDoubleList{{1, 33}, {2, 67}}));
}

TEST_F(People, LoyaltiesAddUpToAHundredWhereTheOccupierHasNone) {
    Share("CDV", "Millbend", 0, 50);
    Share("STU", "Millbend", 0, 51);
    Share("MRV", "Millbend", 100, 0);
    AlwaysRoll<1>(); // all are rounded up
    ASSERT_TRUE(Host().NormalizeRegionalData());
    EXPECT_EQ(GameSim->Regions->GetLoyaltyList(Rgn("Millbend")).Total, 100);
}

TEST_F(People, ColonistsWinTheTribesOverByTheirColonialControl) {
    const int region = Rgn("Palmreach");
    TFaction& tribe = *Region("Palmreach").Owner;
    ASSERT_TRUE(tribe.IsTribal());
    GameSim->Regions->TransfertStruc(Nation("STU"), region, {.FromFaction = tribe.UID});
    View("STU", "Palmreach").SetControl(100);
    tribe.Regions->At(region).SetControl(0);
    GameSim->Regions->Update(region);
    ASSERT_EQ(Region("Palmreach").Owner, &Nation("STU"));
    AlwaysRoll<51>();
    for (const bool enough : {false, true}) {
        View("STU", "Palmreach").SetColonialCP(enough ? 51 : 50);
        tribe.Regions->At(region).SetLoyalty(60);
        View("STU", "Palmreach").SetLoyalty(40);
        GameSim->Regions->Update(region);
        GameSim->Regions->ConvertLoyalties();
        EXPECT_EQ(tribe.Regions->At(region).GetLoyalty() < 60, enough);
    }
}

TEST_F(People, OpenLandPassesToItsLawfulOwnerInPeaceAndBothReadSo) {
    Nation("IXR").AlterRelationship(Nation("STU"), 10, RelationChange::Set);
    Nation("STU").AlterRelationship(Nation("IXR"), 10, RelationChange::Set);
    Share("IXR", "Redclay", 58, 100);
    Share("STU", "Redclay", 42, 0);
    GameSim->Regions->Update(Rgn("Redclay"));
    Region("Redclay").LegitOwnerUID = Nation("STU").UID;
    GameSim->Regions->UpdateLegitOwners();
    for (const int told : {0, 1, 1}) {
        ASSERT_TRUE(Host().NormalizeRegionalData());
        EXPECT_EQ(Region("Redclay").Owner, &Nation(told ? "STU" : "IXR"));
        EXPECT_EQ(CountMessages("STU", "strRegionPassedToUs"), told);
        EXPECT_EQ(CountMessages("IXR", "strRegionPassedFromUs"), told);
    }
}

TEST_F(People, ALoyalCityFreesItselfFromAnOccupierWithoutLineTroops) {
    DeclareWar("CDV", "MRV");
    GameSim->Regions->TransfertStruc(Nation("MRV"), Rgn("Millbend"), {});
    Share("CDV", "Millbend", 0, 100);
    Share("MRV", "Millbend", 100, 0);
    Raise("MRV", Rgn("Millbend"), {"MrvLineBrigade"}).SetPosture(Posture::Passive);
    Nation("CDV").SetRevoltersInfos({.RevolterUID = Id("uniLineBrigade")});
    AlwaysRoll<3>(); // loyalty 100 and a city of level 3 give 3 in 100
    ASSERT_TRUE(Host().CheckLoyaltyEffects());
    EXPECT_EQ(View("CDV", "Millbend").Control, 3);
    ASSERT_EQ(View("CDV", "Millbend").Groups.size(), 1u);
    EXPECT_TRUE(View("CDV", "Millbend").Groups[0]->IsSheltered());
    EXPECT_EQ(Region("Millbend").Owner, &Nation("CDV"));
}

TEST_F(People, ATradePostSpreadsControlBelowItsCapAndSendsGoodsHome) {
    TStrucDef& def = StrucDefs.Edit(Id("stcDepot"));
    def.ColCPChgTurn = 10;
    def.ColCPChgCap = 95;
    def.ColTradePost = 100;
    def.IsExclusive = false;
    TStructure& post = Build("CDV", Rgn("Redclay"), "Depot");
    Region("Redclay").ResourcesFound = {{Id("merCoal"), 1}};
    View("IXR", "Redclay").SetColonialStatus(ColonyStatus::None);
    View("IXR", "Redclay").SetColonialCP(0);
    View("CDV", "Redclay").SetColonialCP(84);
    GameSim->Regions->Update(Rgn("Redclay"));
    AlwaysRoll<10>();
    post.BuildDaysLeft = 1;
    ASSERT_TRUE(Host().CheckColonialChanges());
    EXPECT_EQ(View("CDV", "Redclay").ColonialCP, 84) << "it isn't built yet";
    post.BuildDaysLeft = 0;
    ASSERT_TRUE(Host().CheckColonialChanges());
    EXPECT_EQ(View("CDV", "Redclay").ColonialCP, 94);
    EXPECT_EQ(Nation("CDV").GetCoal(), 1001);
    ASSERT_TRUE(Host().CheckColonialChanges());
    EXPECT_EQ(CountMessages("CDV", "strStrucCPChange"), 1);
}
