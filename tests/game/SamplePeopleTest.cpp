// The peoples of the campaign in hosted turns: their needs and moods, revolts, rulers, and the hazards of the map.
#include "SampleNations.h"

#include "factions/politics/URuler.h"
#include "forces/definitions/UModel.h"
#include "forces/definitions/UUnitDef.h"
#include "rules/URulerDef.h"
#include "world/weather/UWeather.h"

namespace {

class SamplePeople : public SampleNations {
protected:
    static int StockOfKind(std::string_view tag, int kind) {
        int sum = 0;
        for (const TMerchandise* merchandise : Merchandises)
            if (merchandise->Kind == kind) sum += Nation(tag).GetResource(merchandise->UID);
        return sum;
    }
    static int Need(std::string_view tag, int kind) {
        Nation(tag).CalcPopNeeds();
        return Nation(tag).Population.Needs.Total[PopMarket::National][kind];
    }
    static std::string Ruler(std::string_view tag, int position) {
        return Nation(tag).Rulers->GetByPosition(position)->Name;
    }
    /// The names of the units that have risen against an occupier.
    static Lines Risen(std::string_view tag) {
        Lines names;
        for (const TUnit* unit : Nation(tag).GetAllUnits())
            if (unit->UnitType == Nation(tag).GetRevoltersInfos().RevolterUID) names.push_back(unit->GetName());
        return names;
    }
};

} // namespace

TEST_F(SamplePeople, NobodyIsCalledLikeATown) {
    std::set<std::string> towns;
    for (const TRegionCmn* region : *GameSim->Regions)
        for (const TStructure* structure : region->Structures) towns.insert(structure->Name);
    EXPECT_TRUE(towns.contains("Kingsmole"));
    for (const TRulerDef* ruler : RulerDefs) EXPECT_FALSE(towns.contains(ruler->ShortName)) << ruler->ShortName;
    for (const TModel* model : Models) EXPECT_FALSE(towns.contains(model->ShortName)) << model->ShortName;
}

TEST_F(SamplePeople, CaldrevinAndOrmivelGrowTooLittleFoodAndMervanthMakesNoGoods) {
    const int goods = StockOfKind("MRV", MerchKind::Common);
    const std::string start = SavedGameText();
    std::map<std::string, int> surplus;
    for (int seed = 1; seed <= 12; ++seed) { // one harvest may be better than another
        Rewind(start, seed);
        Nation("MRV").AILevel = PlayedBy::NormalAI; // as in every game; a player's villages would make some
        Play();                                     // nobody begins with food, so the stocks are one month's harvest
        for (const char* tag : {"CDV", "ORM", "STU"})
            surplus[tag] += StockOfKind(tag, MerchKind::Food) - Need(tag, MerchKind::Food);
        EXPECT_LT(StockOfKind("MRV", MerchKind::Common), goods);
    }
    EXPECT_LT(surplus["CDV"], 0);
    EXPECT_LT(surplus["ORM"], 0);
    EXPECT_GT(surplus["STU"], 0);
}

TEST_F(SamplePeople, BreadMakesUpForSomeOfWhatThePeopleComeToExpect) {
    // In May expectations cost 5 points, and people who are 65 % content one more. Manufactured goods bring 0.3 of a
    // point, oil 0.1, grain another 0.3 and fish 0.2.
    const struct {
        const char* Case;
        int Food, Contentment;
        const char* Gain;
    } cases[] = {{"hungry", 0, 65 - 6, "adds 0.4 to"}, {"well fed", 100, 65 - 6 + 1, "adds 0.9 to"}};
    const std::string start = SavedGameText();
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Case);
        Rewind(start);
        for (const char* food : {"Grain", "Fish"}) Nation("CDV").SetResource(Mer(food), c.Food);
        ArrangeOn("1001/05/01");
        Play(60);
        EXPECT_EQ(Region("Grainheart").Contentment, c.Contentment);
        EXPECT_THAT(Told("CDV", MessageType::NationalMarketResult), ElementsAre(HasSubstr(c.Gain)));
    }
}

TEST_F(SamplePeople, MilitancyGrowsFasterInTheUnstableEmpire) {
    // Thornshore's classes come to 0.13 of a point, Grainheart's to 0.05.
    ArrangeOn("1001/05/01");
    Play(10);
    EXPECT_EQ(Region("Thornshore").Militancy, 1);
    EXPECT_EQ(Region("Grainheart").Militancy, 0);
}

TEST_F(SamplePeople, ThornshoreRisesOnceItsPoliceAreGone) {
    // Of 10,000: 50, and 5 for each of the rebels' 100 points of enmity, times their loyalty of 80 %.
    constexpr int Risk = 440;
    Play(Unlucky, Risk);
    EXPECT_TRUE(Nation("REB").Groups.IsEmpty());

    Disband("MRV", "Shore Police");
    Play(Unlucky, Risk);
    EXPECT_FALSE(Nation("REB").Groups.IsEmpty());
    EXPECT_THAT(Told("REB", "strCommonRevoltOwn"), SizeIs(1));
    EXPECT_EQ(CountLogged("A primary revolt occurs in"), 1);
}

TEST_F(SamplePeople, NoTroopsOfTheArmyGoHomeByThemselves) {
    for (const char* scenario : {"Narrows", "Lesson1"}) {
        Begin(scenario);
        for (const TFaction* nation : *GameSim->Factions) {
            const TRevoltersInfos rising = nation->GetRevoltersInfos();
            if (rising.DismissChance == 0) continue;
            SCOPED_TRACE(Concat(scenario, ", ", nation->GetTag()));
            EXPECT_FALSE(nation->Military.ForcePool.HasKey(rising.RevolterUID));
            EXPECT_THAT(Risen(nation->GetTag()), IsEmpty());
            // What is parted from a unit becomes one of the last definition that lists its model alone.
            for (const TUnitDef* def : UnitDefs) {
                if (def->UID == rising.RevolterUID) continue;
                for (const TElementQuota& quota : def->Models)
                    EXPECT_NE(UnitDefs.FindSingleModelDef(quota.Key), UnitDefs.Get(rising.RevolterUID)) << def->Name;
            }
        }
    }
}

TEST_F(SamplePeople, LoyalTownsRiseAgainstAnOccupierAndTheirPeopleSoonGoHome) {
    const struct {
        const char *Owner, *Occupier, *Region, *Risen;
    } cases[] = {{"CDV", "MRV", "Millbend", "Aldmill Partisans"},
                 {"STU", "MRV", "Glassquay", "Vetra Partisans"},
                 {"ORM", "MRV", "Lanternbay", "Lampen Partisans"},
                 {"MRV", "CDV", "Cutwater", "Sarkanal Partisans"}};
    for (const auto& c : cases) {
        DeclareWar(c.Occupier, c.Owner);
        Raise(c.Occupier, Rgn(c.Region), {"MrvFieldBattery"});
        GameSim->Regions->TransfertStruc(Nation(c.Occupier), Rgn(c.Region), {});
    }
    for (const auto& c : cases) { // after the last of them: a capture costs loyalty elsewhere too
        View(c.Owner, c.Region).SetLoyalty(100);
        View("REB", c.Region).SetLoyalty(0);
    }
    GameSim->CalcRegionCommons();
    // A loyalty of 100, a bonus of 30 and the size of the town leave a chance of 33 or more, but each town that frees
    // itself costs the last one some loyalty.
    SetLoadedDice([](int sides) { return std::min(sides, 20); });
    ASSERT_TRUE(GameSim->Host->CheckLoyaltyEffects());
    for (const auto& c : cases) {
        EXPECT_THAT(Risen(c.Owner), ElementsAre(c.Risen));
        EXPECT_EQ(GameSim->Regions->GetCityOwner(Rgn(c.Region)), &Nation(c.Owner));
    }

    for (const auto& c : cases) View(c.Owner, c.Region).SetLoyalty(70); // too little for another rising
    ASSERT_TRUE(GameSim->Host->CheckLoyaltyEffects());
    for (const auto& c : cases) {
        EXPECT_THAT(Risen(c.Owner), IsEmpty());
        EXPECT_THAT(Told(c.Owner, MessageType::UnitDismissed), ElementsAre(HasSubstr(c.Risen)));
    }
    EXPECT_TRUE(FindForce("CDV", "Crest Rangers")) << "skirmishers of the army";
}

TEST_F(SamplePeople, ANationThatLosesItsCapitalKeepsItsFaith) {
    TFaction& nation = Nation("CDV");
    GameSim->Regions->TransfertStruc(Nation("STU"), Rgn("Crownharbour"), {});
    nation.ResetPrecalcData();
    EXPECT_EQ(nation.GetCapitalReligion(), Id("relHearth"));
    EXPECT_EQ(View("CDV", "Millbend").GetReligionRelation(), Kinship::Own);
}

TEST_F(SamplePeople, TheLeagueKeepsItsRulersUntilItsVotersAreAngry) {
    constexpr int Consul = RulerPosition::HeadOfState, Syndic = RulerPosition::Cabinet;
    EXPECT_THAT(Nation("STU").Politics.ElectionCountdown, ElementsAre(18, 10));
    auto voteIn = [](int turns) {
        for (int position : {Consul, Syndic}) Nation("STU").SetNextElection(position, turns);
        Arrange();
    };
    voteIn(3);
    Play();
    EXPECT_EQ(Nation("STU").Politics.ElectionCandidates.Count(), 3 + 2);

    const std::string campaign = SavedGameText();
    voteIn(0);
    Play();
    EXPECT_THAT(Told("STU", "strElectionWinner"), ElementsAre(HasSubstr("Marivelle"), HasSubstr("Venturel")));
    EXPECT_THAT(Nation("STU").Politics.ElectionCountdown, ElementsAre(48, 24));

    Rewind(campaign);
    for (int region : Nation("STU").GetNationalRegions()) GameSim->Regions->GetItem(region).SetMilitancy(90);
    voteIn(0);
    Play();
    EXPECT_EQ(Ruler("STU", Consul), "Mira Tessaly");
    EXPECT_EQ(Ruler("STU", Syndic), "Lio Sorrande");
    EXPECT_FALSE(Nation("STU").GetFacModGroups().Contains(Id("fmdEmpire")));
}

TEST_F(SamplePeople, TheKingDiesInTheSecondYearAndHisDaughterIsCrowned) {
    ArrangeOn("1002/10/01");
    Play();
    EXPECT_EQ(Ruler("CDV", RulerPosition::HeadOfState), "Aldrec III");
    EXPECT_FALSE(Nation("CDV").IsElectivePosition(RulerPosition::Cabinet));

    Play();
    EXPECT_THAT(Told("CDV", "strRulerPositionReplaced"), ElementsAre(HasSubstr("Maelis I succeeds as Queen")));
    EXPECT_TRUE(Nation("CDV").IsElectivePosition(RulerPosition::Cabinet));
    EXPECT_FALSE(Nation("CDV").GetFacModGroups().Contains(Id("fmdSoldierKing")));

    Play();
    EXPECT_EQ(Occurrences("evt_Coronation"), 1);
    EXPECT_EQ(Booked("CDV", Stat::ChangeByEvents + Mer("Money")), -40);
}

TEST_F(SamplePeople, AStormBattersTheFarCruisersInFoulWeatherOnly) {
    const struct {
        const char* Case;
        int Weather, Roll, Struck;
    } cases[] = {{"fair weather", WeatherKind::Fair, 30, 0},
                 {"no storm", WeatherKind::Mud, 31, 0},
                 {"one hit, which the crew repairs", WeatherKind::Mud, 30, 1}};
    const std::string start = SavedGameText();
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Case);
        Rewind(start);
        GameSim->Weather->SetWeather(Rgn("MiddleOcean"), c.Weather);
        Arrange();
        Play(c.Roll);
        EXPECT_THAT(Told("CDV", "strHazardStormGroup"), SizeIs(c.Struck));
    }
}

TEST_F(SamplePeople, TheWeatherOfAScenarioLastsAsLongAsItSays) {
    GameSim->Weather->SetForcedWeather(Id("areaNorthernClimate"), 1, WeatherKind::Mud);
    GameSim->GameFileKind = GameFile::Scenario;
    ASSERT_TRUE(GameSim->Host->GenerateTurnFiles(ExtractFileDir(GameSim->GameFilePath)));
    EXPECT_EQ(GameSim->Weather->GetWeather(Rgn("Millbend")), WeatherKind::Mud);
    EXPECT_THAT(GameSim->Weather->ForcedWeathers, IsEmpty());
}

TEST_F(SamplePeople, NobodyHearsOfStormsWhileAllSeasAreCalm) {
    for (const TRegionCmn* region : *GameSim->Regions) GameSim->Weather->SetWeather(region->UID, WeatherKind::Fair);
    Arrange();
    Play(30);
    EXPECT_THAT(Told("CDV", "strHazardStormArea"), IsEmpty());
}

TEST_F(SamplePeople, FeverComesWithTheHotSeasonAndSparesTheProtected) {
    const int swamp = Rgn("Reedbend");
    Raise("STU", swamp, {"StuLineBrigade"}).CustomName = "Newcomers";
    Raise("STU", swamp, {"StuColonialBattalion"}).CustomName = "Old Hands";
    Raise("STU", swamp, {"StuLineBrigade", "StuFieldHospital"}).CustomName = "Patients";
    NoteForces();
    Arrange();
    const std::string start = SavedGameText();
    auto hits = [&](const char* force) { return Force("STU", force).GetUnit(0)->GetSubUnit(0)->Hits; };

    // The chance is 30, and 16 for the 11 elements; the hospital takes off 20.
    Play(51);
    const std::array unharmed{hits("Newcomers"), hits("Old Hands"), hits("Patients")};
    EXPECT_THAT(Told("STU", "strHazardFeverArea"), IsEmpty());
    Rewind(start);
    Play(46);
    EXPECT_THAT(Told("STU", "strHazardFeverArea"), SizeIs(1));
    EXPECT_THAT(Told("STU", "strHazardFeverGroup"),
                ElementsAre("Fever has struck Old Hands and Newcomers in Reedbend."));
    // It takes 15 % of 20 hits, and half of 15 % of the 14 of those who are used to it. One hit is made good.
    EXPECT_THAT(unharmed, ElementsAre(hits("Newcomers") + 3 - 1, hits("Old Hands") + 1 - 1, hits("Patients")));

    ArrangeOn("1001/05/01");
    Play(46);
    EXPECT_THAT(Told("STU", "strHazardFeverArea"), IsEmpty()) << "the hot season is over";
}
