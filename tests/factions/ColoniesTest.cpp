// Colonial areas, revolts, and obsolete generations.
#include "Nations.h"

#include "factions/colonies/UAdvRevolts.h"
#include "factions/colonies/UColonialModule.h"
#include "forces/definitions/UModel.h"
#include "forces/groups/UGroup.h"

namespace {

class Colonies : public Nations {
protected:
    static void SetPoints(TFaction& faction, std::string_view region, int points) {
        View(faction, region).SetColonialCP(points);
        GameSim->Regions->Update(Rgn(region));
    }

    /// The League's colony on the Green Coast, of which Highcanopy is not yet a part.
    void FoundColony() {
        Module.SetColonyStatus(NoUID, RivalDecay::No);
        SetPoints(Stu(), "Reedbend", 50);
        SetPoints(Stu(), "Highcanopy", 20);
        SetPoints(Cdv(), "Reedbend", 40);
        SetPoints(Stu(), "Palmreach", 80);
        View(Stu(), "Palmreach").SetColonialStatus(ColonyStatus::Colony);
        GameSim->Regions->Update(Rgn("Palmreach"));
        Stu().ChangeStructurePool(Id("stcGovernorsHouse"), 5);
        Module.SetColonyStatus(NoUID, RivalDecay::Yes);
    }

    static TAdvRevolts& ArmRebels(TFaction& faction) {
        TAdvRevolts& revolts = *faction.Diplomacy.Revolts;
        revolts.RevoltStrength = 500;
        revolts.ForcePool = {{Id("uniRebelBand"), 3}};
        return revolts;
    }

    static int CountUnits(const TFaction& faction) { return CountOf(faction.GetAllUnits()); }

    TColonialModule& Module = *GameSim->Colonies;
    const int GreenCoast = Id("areaGreenCoast");
};

} // namespace

TEST_F(Colonies, TheCapitalsStatusSpreadsAndRivalsFade) {
    FoundColony();
    SaveAndLoad();

    EXPECT_EQ(Module.GetRegionAreaOwner(Rgn("Highcanopy")), &Stu());
    EXPECT_EQ(View(Stu(), "Reedbend").ColonialStatus, ColonyStatus::Colony);
    EXPECT_EQ(Region("Reedbend").LegitOwner, &Stu());
    EXPECT_EQ(View(Stu(), "Highcanopy").ColonialCP, 21);
    EXPECT_EQ(Region("Highcanopy").LegitOwner, &Ixr());
    // A rival may keep 30 percent of the 50 points that the owner lacks.
    EXPECT_EQ(View(Cdv(), "Reedbend").ColonialCP, 38);
    EXPECT_EQ(GameSim->Regions->GetCityOwner(Rgn("Palmreach")), &Stu());
    EXPECT_TRUE(View(Stu(), "Palmreach").FindStructureOfDef(Id("stcGovernorsHouse")));
    EXPECT_EQ(Module.CountAreasByStatus(Stu()), (std::array{0, 0, 1, 0, 0}));
}

TEST_F(Colonies, AColonyCostsUpkeepEarnsPrestigeAndCanChangeHands) {
    colColMoneyCostsPerRgnH = 7;
    colColMoneyCostsPer100H = 10;
    colVPGainFromColCoeff = 3;
    FoundColony();
    // Two regions of 552 people at a development of 60: (6 + 7) x 90 percent each.
    EXPECT_EQ(Module.CalcColonialUpkeep(nullptr, NoUID), (TDoubleList{{Stu().UID, 24}}));

    Stu().Diplomacy.SpheresOfInfluence = {{GreenCoast, 10}};
    Stu().BuildSOIArray();
    EXPECT_EQ(Stu().GetRegionColonialGain(Rgn("Reedbend")), 5);
    EXPECT_EQ(Stu().GetRegionSOIValue(Rgn("Redclay")), colSOIValDefault);
    const std::vector<TSOIRank> ranking = Module.GetSOIRanking(Stu());
    ASSERT_EQ(ranking.size(), 1u);
    EXPECT_EQ(ranking[0].First.FactionUID, Cdv().UID);
    for (const int region : *Module.FindArea(GreenCoast)->Area)
        Mrv().Regions->At(region).SetColonialCP(Cdv().Regions->At(region).ColonialCP);
    EXPECT_EQ(Module.GetSOIRanking(Stu())[0].Second.FactionUID, Mrv().UID) << "who is as strong is a rival too";

    Module.FindArea(GreenCoast)->TransferTo(Cdv(), Stu());
    EXPECT_EQ(Module.FindArea(GreenCoast)->GetOwner(), &Cdv());
    EXPECT_EQ(View(Cdv(), "Reedbend").ColonialCP, 88);
    EXPECT_EQ(View(Stu(), "Reedbend").ColonialStatus, ColonyStatus::None);
    EXPECT_EQ(Region("Reedbend").LegitOwner, &Cdv());
}

TEST_F(Colonies, ALineWithoutAnAreaIsLeftOut) {
    ExpectLog("This colonial area 9999 is not defined as an area");
    ExpectLog("but the region was already linked.");
    Module.LoadAreas(
        Folder.Write("Colonies.ini", "9999|31\n$areaWildCoast|$rgnRedclay\n$areaGreenCoast|$rgnPalmreach\n"));
    EXPECT_EQ(Module.Count(), 2);
    EXPECT_EQ(Module.GetRegionAreaCapital(Rgn("Reedbend")), Rgn("Palmreach"));
    EXPECT_EQ(Module.GetRegionAreaCapital(Rgn("Millbend")), NoUID);
}

TEST_F(Colonies, TheRiskOfRevoltGrowsWithLoyaltyAndEnmity) {
    ArmRebels(Orm());
    View(Orm(), "Thornshore").SetLoyalty(40);
    Orm().AlterRelationship(Mrv(), -30, RelationChange::Set);
    GameSim->Regions->Update(Rgn("Thornshore"));
    ASSERT_TRUE(Module.CheckTribalRevolts());
    EXPECT_EQ(Module.GetRevoltCandidate(Rgn("Thornshore")), &Orm());
    EXPECT_EQ(Module.GetRevoltRisk(Rgn("Thornshore")), (50 + 30 * 5) * 40 / 100);
    EXPECT_EQ(Module.GetRevoltCandidate(Rgn("Cutwater")), nullptr);

    Raise("MRV", Rgn("Thornshore"), {"MrvLineBrigade"});
    Module.CheckTribalRevolts();
    const int risk = Module.GetRevoltRisk(Rgn("Thornshore"));
    EXPECT_LT(risk, 80);

    // Of a foreign region a turn file doesn't tell the garrison.
    GameSim->GameFileKind = GameFile::Turn;
    for (const auto& [player, known] : {std::pair(&Mrv(), risk), {&Cdv(), 0}}) {
        GameSim->PlayerFaction = player;
        Module.CheckTribalRevolts();
        EXPECT_EQ(Module.GetRevoltRisk(Rgn("Thornshore")), known) << player->GetName();
    }
}

TEST_F(Colonies, ARevoltRaisesItsPoolOnceAndTellsTheOwnerOnce) {
    TFaction& rebels = Nation("REB");
    TAdvRevolts& revolts = ArmRebels(rebels);
    revolts.Locations = {{Rgn("Thornshore"), 5}, {Rgn("Cutwater"), 5}};

    ASSERT_TRUE(rebels.TriggerAdvRevolt(revolts, NoUID, RevoltType::Primary));
    ASSERT_EQ(CountUnits(rebels), 3);
    EXPECT_TRUE(revolts.Underway);
    EXPECT_EQ(revolts.Strength, 500 - 3 * rebels.GetAllUnits()[0]->GetTotalHits());
    EXPECT_EQ(CountMessages(Mrv(), "strNationalRevoltOpp"), 1);
    EXPECT_FALSE(rebels.TriggerAdvRevolt(revolts, NoUID, RevoltType::Regeneration));

    const std::string saved = revolts.Serialize();
    SaveAndLoad();
    EXPECT_EQ(Nation("REB").Diplomacy.Revolts->Serialize(), saved);
    EXPECT_EQ(CountUnits(Nation("REB")), 3);
}

TEST_F(Colonies, ATribeThatHasLostItsTownRisesAsATribe) {
    TFaction& tribe = Nation("IXR");
    Own("CDV", Rgn("Reedbend"));
    for (const int region : tribe.GetLegitRegions()) GameSim->Regions->TransfertStruc(Cdv(), region, {});
    tribe.LocateCapital();
    TAdvRevolts& revolts = ArmRebels(tribe);
    revolts.Locations = {{Rgn("Reedbend"), 5}};
    ASSERT_TRUE(tribe.TriggerAdvRevolt(revolts, NoUID, RevoltType::Primary));
    EXPECT_EQ(CountMessages(Cdv(), "strColonialRevoltOpp"), 1);
}

TEST_F(Colonies, WhoeverRisesInANationsPlaceSparesItsOwnLand) {
    View(Mrv(), "Millbend").SetLoyalty(10);
    TFaction& rebels = Nation("REB");
    ASSERT_TRUE(rebels.TriggerAdvRevolt(ArmRebels(Mrv()), Rgn("Ferrygate"), RevoltType::Primary));
    for (const TGroup* band : rebels.Groups) EXPECT_EQ(band->StartSubSpace, Rgn("Millbend"));
}

TEST_F(Colonies, APeopleRisesWithItsOwnUnitUpToATenthOfTheStrength) {
    TFaction& rebels = Nation("REB");
    View(rebels, "Cutwater").SetLoyalty(30);
    TAdvRevolts& people = *Mrv().Diplomacy.Revolts;
    people.RegenAmount = 1000;
    EXPECT_FALSE(rebels.TriggerAdvRevolt(people, Rgn("Cutwater"), RevoltType::Tertiary));
    people.CountryUp = Id("uniRebelBand");
    const auto countNews = [&] { return CountMessages(rebels, MessageType::SocialUprising); };
    for (const int strength : {9, 29}) {
        people.RevoltStrength = strength;
        EXPECT_TRUE(rebels.TriggerAdvRevolt(people, Rgn("Cutwater"), RevoltType::Tertiary));
        EXPECT_EQ(countNews(), strength / 10 > 0) << "there is no news where nobody has risen";
    }
    EXPECT_EQ(CountUnits(rebels), 2);
    EXPECT_EQ(Region("Cutwater").Groups.size(), 1u);
}

TEST(AdvRevolts, TheSavedTextKeepsItsForm) {
    const std::string text = "#Revolt#PH0|50|4|30|10|2|7|-1|PH1|PH2|PH3|#Revolt#3|2|#Revolt#NULL#Revolt#";
    TAdvRevolts revolts;
    revolts.UnSerialize(text);
    EXPECT_EQ(revolts.Strength, 30);
    EXPECT_EQ(revolts.Serialize(), text);
    revolts.UnSerialize("NULL");
    EXPECT_EQ(revolts.CityUp, NoUID);
    EXPECT_TRUE(revolts.HasNoRevolt());
}

TEST_F(Colonies, AnUpgradeChainEndsAtACurrentModelOrWhereItCloses) {
    TModel &first = Models.Edit(1), &second = Models.Edit(2), &third = Models.Edit(3);
    first.Generation = "GEN1";
    second.Generation = "GEN2";
    third.Generation = "GEN3";
    first.TechUpg = second.UID;
    second.TechUpg = third.UID;
    third.TechUpg = second.UID;

    EXPECT_EQ(&Cdv().GetUpgradedModel(first), &first);
    Cdv().AddObsoleteModelGen("GEN1");
    Cdv().AddObsoleteModelGen("GEN2");
    EXPECT_EQ(&Cdv().GetUpgradedModel(first), &third);
    Cdv().AddObsoleteModelGen("GEN3");
    EXPECT_EQ(&Cdv().GetUpgradedModel(first), &second);
}
