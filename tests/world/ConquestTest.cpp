// Regions and nations that change hands.
#include "factions/UFaction.h"
#include "factions/UFactionHistory.h"
#include "factions/diplomacy/UDiploObject.h"
#include "factions/messages/UGameEvent.h"
#include "forces/groups/UGroup.h"
#include "foundation/UGuard.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "settings/USettings.h"
#include "support/world/World.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

using testing::AllOf;
using testing::HasSubstr;

namespace {

TRegion& View(std::string_view tag, std::string_view region) {
    return Nation(tag).Regions->At(Rgn(region));
}

std::string LogOf(std::string_view tag) {
    std::string text;
    for (const TGameEvent* message : *Nation(tag).Events) text += message->GetDisplayText() + "\n";
    return text;
}

class Conquest : public World {
protected:
    Conquest() { SettleNations(); }

    static TRegionCmns& Records() { return *GameSim->Regions; }
    static bool Take(std::string_view tag, int region) {
        return Records().TransfertStruc(Nation(tag), region, {.EnemiesOnly = true, .Day = 3, .WithMessages = true});
    }

    const int Millbend = Rgn("Millbend");
};

} // namespace

TEST_F(Conquest, NobodyWhoIsAtWarWithTheTakerStaysInTheTown) {
    DeclareWar("MRV", "CDV");
    DeclareWar("MRV", "STU");
    TGroup &guest = Raise("STU", Millbend, {"StuLineBrigade"}), &neutral = Raise("ORM", Millbend, {"OrmLineBrigade"});
    for (TGroup* group : {&guest, &neutral}) group->SetInStructure(true);
    ASSERT_TRUE(Take("MRV", Millbend));
    EXPECT_FALSE(guest.IsSheltered());
    EXPECT_TRUE(neutral.IsSheltered());
}

TEST_F(Conquest, TheLossOfATownOpensItsOwnLine) {
    DeclareWar("MRV", "CDV");
    // Its works fell earlier that day, and there has been other news since.
    const TGameEvent* works = Nation("CDV").Events->MakeStrucLostEvent("Redoubt", Nation("MRV").UID, Millbend, 3);
    Nation("CDV").Events->AddMessage("strObjectiveGivenUp", Millbend, MessageCategory::Regions, {"Redoubt", "there"});
    ASSERT_TRUE(Take("MRV", Millbend));
    for (const TGameEvent* message : *Nation("CDV").Events)
        EXPECT_EQ(message->DisplayKind == MessageDisplay::PopUp, message == works) << message->GetDisplayText();
}

TEST_F(Conquest, OnlyANationIsExpectedToMakePeaceOverATown) {
    DeclareWar("MRV", "CDV");
    const auto loseTo = [&](const char* taker) {
        std::string page;
        EXPECT_TRUE(Take(taker, Millbend)) << taker;
        for (const TGameEvent* news : *Nation("CDV").Events) page += news->Body;
        Nation("CDV").Events->Clear();
        Records().TransferRegion(Nation("CDV"), Nation(taker), Millbend, {.WithStructures = true});
        return page;
    };
    EXPECT_EQ(loseTo("MRV"), "strTownLostPage");
    EXPECT_EQ(loseTo("REB"), "strTownLostToRebelsPage");
}

TEST_F(Conquest, ATownThatIsHandedOverHasNotFallen) {
    Records().TransferRegion(Nation("MRV"), Nation("CDV"), Millbend, {.WithStructures = true});
    EXPECT_EQ(Records().GetCityOwner(Millbend), &Nation("MRV"));
    EXPECT_THAT(LogOf("CDV"), HasSubstr("from us"));
    for (const TGameEvent* message : *Nation("CDV").Events)
        EXPECT_NE(message->DisplayKind, MessageDisplay::PopUp) << message->GetDisplayText();
}

TEST_F(Conquest, ATownThatIsHandedOverCostsAndBringsWhatWasForetold) {
    TFaction &giver = Nation("CDV"), &taker = Nation("MRV");
    giver.SetObjective(Millbend, 8);
    taker.SetObjective(Millbend, 5);
    giver.SetEP(20);
    Build("CDV", Millbend, "Fort");
    const TCosts foretold = Records().GetLossWith(Millbend, giver, taker);
    const int toBeWon = Records().GetVPWonWith(Millbend, giver, taker);
    EXPECT_GT(foretold.VP, 8) << "the fort counts too";
    EXPECT_GT(toBeWon, 5);
    const int points = giver.GetVP(), morale = giver.GetMorale(), takersPoints = taker.GetVP();
    Records().TransferRegion(taker, giver, Millbend, {.WithStructures = true});
    EXPECT_EQ(points - giver.GetVP(), foretold.VP);
    EXPECT_EQ(taker.GetVP() - takersPoints, toBeWon);
    EXPECT_EQ(Records().GetVPWonWith(Millbend, giver, taker), 0) << "it is his already";
    EXPECT_EQ(morale - giver.GetMorale(), foretold.Morale);
    EXPECT_EQ(20 - giver.GetEP(), foretold.EP);
    EXPECT_THAT(LogOf("CDV"), HasSubstr("Morale lost: 8."));
}

TEST_F(Conquest, AnObjectiveCityFallsAndStaysFallenAfterALoad) {
    DeclareWar("MRV", "CDV");
    Build("CDV", Millbend, "Depot");
    Records().GetItem(Millbend).SetSupplyStock(1000);
    Records().GetItem(Millbend).VP = 1;
    Nation("MRV").SetObjective(Millbend, 5);
    Nation("CDV").SetObjective(Millbend, 8);
    Raise("MRV", Millbend, {"MrvLineBrigade"});
    supEvaCoeffPlunder = 100;
    Nation("CDV").SetEP(1);

    ASSERT_TRUE(Take("MRV", Millbend));

    for (const char* when : {"at once", "after a load"}) {
        SCOPED_TRACE(when);
        EXPECT_EQ(Records().GetCityOwner(Millbend), &Nation("MRV"));
        EXPECT_EQ(Records().GetOwner(Millbend), &Nation("MRV"));
        EXPECT_EQ(View("MRV", "Millbend").Structures.Count(), 2);
        EXPECT_FALSE(View("CDV", "Millbend").HasStructures());
        EXPECT_EQ(Records().GetOwnStock(Millbend, SupplyType::General, Nation("CDV")), 0);
        EXPECT_GE(Records().GetItem(Millbend).SupplyStock, 990);

        // 2 for the city; for its victory point 2 more, and 1 wherever in the theater the taker has friends.
        EXPECT_EQ(View("MRV", "Millbend").GetLoyalty(), 5);
        EXPECT_EQ(View("CDV", "Millbend").GetLoyalty(), 95);
        EXPECT_EQ(View("MRV", "Lockspan").GetLoyalty(), 2);
        EXPECT_EQ(View("MRV", "Gullspire").GetLoyalty(), 0);
        EXPECT_EQ(View("MRV", "Riverseat").GetLoyalty(), 1) << "next door, whoever owns it";

        EXPECT_EQ(Nation("MRV").GetMorale(), 105);
        EXPECT_EQ(Nation("MRV").GetVP(), 105);
        EXPECT_EQ(Nation("CDV").GetMorale(), 92);
        EXPECT_EQ(Nation("CDV").GetVP(), 92);
        EXPECT_THAT(LogOf("MRV"), AllOf(HasSubstr("We have taken"), HasSubstr("The capture of")));
        EXPECT_THAT(LogOf("CDV"), AllOf(HasSubstr("from us"), HasSubstr("engagement points: 1.")));
        EXPECT_THAT(LogOf("STU"), HasSubstr("Town in Millbend"));
        EXPECT_TRUE(std::ranges::any_of(*Nation("CDV").Events, [](const TGameEvent* message) {
            return message->SubType == MessageType::StrucLost && message->DisplayKind == MessageDisplay::PopUp;
        })) << "the loss of a town opens a page";
        SaveAndLoad();
    }
}

TEST_F(Conquest, WhatFallsAfterTheLastDayIsBookedForTheTurnThatEnds) {
    DeclareWar("MRV", "CDV");
    Nation("MRV").SetObjective(Millbend, 5);
    THost& host = *GameSim->Host;
    host.Hosting = true;
    host.TurnAtStart = GameSim->CurrentTurn++;
    ASSERT_TRUE(Take("MRV", Millbend));

    const TFactionHistory& history = *Nation("MRV").History;
    for (const int stat : {Stat::MoraleObjectives, Stat::VPStructuresLost}) {
        EXPECT_EQ(history.GetOverTurnsData(stat, host.TurnAtStart), 5);
        EXPECT_EQ(history.GetOverTurnsData(stat, GameSim->CurrentTurn), 0);
    }
}

TEST_F(Conquest, StocksThatNoTroopsSeizeAreMostlyLost) {
    DeclareWar("MRV", "CDV");
    Records().GetItem(Millbend).SetAmmoStock(500);
    EXPECT_FALSE(Take("STU", Millbend)) << "no enemy";
    EXPECT_EQ(Records().GetItem(Millbend).AmmoStock, 500);
    View("MRV", "Millbend").SetControl(10);
    EXPECT_TRUE(Take("MRV", Millbend));
    EXPECT_EQ(Records().GetItem(Millbend).AmmoStock, 50);
}

TEST_F(Conquest, WhatIsHandedOverKeepsItsStocks) {
    DeclareWar("MRV", "CDV");
    Records().GetItem(Millbend).SetAmmoStock(500);
    EXPECT_TRUE(Records().TransfertStruc(Nation("MRV"), Millbend, {.FromFaction = Nation("CDV").UID}));
    EXPECT_EQ(Records().GetItem(Millbend).AmmoStock, 500);
}

TEST_F(Conquest, ATownThatAFriendFreesCountsInItsOwnersWar) {
    for (const char* owner : {"CDV", "STU"}) DeclareWar("MRV", owner);
    const auto score = [] { return Need(Nation("CDV").GetWarObject(Nation("MRV")), "war").Warscore; };
    ASSERT_TRUE(Take("MRV", Millbend));
    EXPECT_GT(score(), 0);
    ASSERT_TRUE(Take("STU", Millbend));
    EXPECT_EQ(score(), 0);
    ASSERT_TRUE(Take("MRV", Millbend));
    EXPECT_GT(score(), 0);
}

TEST_F(Conquest, WorksThatTheLoserHadClosedAreOpenedByTheirTaker) {
    DeclareWar("MRV", "CDV");
    Build("CDV", Millbend, "Steelworks").UpdateActiveState(Activate::No);
    ASSERT_TRUE(Take("MRV", Millbend));
    EXPECT_TRUE(Need(View("MRV", "Millbend").FindStructureOfDef(Id("stcSteelworks")), "works").IsActive());
}

TEST_F(Conquest, AnObjectiveFallsWithItsTownThoughOthersHaveWorksThere) {
    for (const char* owner : {"CDV", "STU"}) DeclareWar("ORM", owner);
    Nation("ORM").SetObjective(Rgn("Gatehorn"), 5);
    Build("CDV", Rgn("Gatehorn"), "Steelworks");
    ASSERT_TRUE(Take("ORM", Rgn("Gatehorn")));
    EXPECT_EQ(Nation("ORM").GetMorale(), 105);
}

TEST_F(Conquest, NobodyIsSentToACapitalThatHasFallen) {
    DeclareWar("MRV", "CDV");
    Nation("CDV").SetCapital(Millbend, 2);
    EXPECT_THAT(Nation("CDV").ListDeploymentRegions(7), testing::Contains(Millbend));
    ASSERT_TRUE(Take("MRV", Millbend));
    EXPECT_THAT(Nation("CDV").ListDeploymentRegions(7), testing::Not(testing::Contains(Millbend)));
}

TEST_F(Conquest, TheFallOfACapitalIsGreatNewsWhateverItIsWorth) {
    DeclareWar("MRV", "CDV");
    Nation("CDV").SetCapital(Millbend, 1);
    Nation("CDV").SetObjective(Millbend, 1);
    ASSERT_TRUE(Take("MRV", Millbend));
    const auto reads = [](const char* tag, int type) {
        return std::ranges::any_of(*Nation(tag).Events, [&](const TGameEvent* news) { return news->SubType == type; });
    };
    EXPECT_TRUE(reads("CDV", MessageType::MoraleLossObjHigh));
    EXPECT_TRUE(reads("MRV", MessageType::MoraleGainObjHigh));
}

TEST_F(Conquest, AnOccupierLeavesNoClaimBehind) {
    DeclareWar("MRV", "CDV");
    ASSERT_TRUE(Take("MRV", Millbend));
    EXPECT_EQ(View("MRV", "Millbend").ColonialCP, FullColonialCP);
    // It has grown loyal, and counts as national.
    Records().AddEthnicShare(Millbend, Nation("CDV").GetNationality(), 100);
    GameSim->Host->Hosting = true;
    View("MRV", "Millbend").SetColonialStatus(ColonyStatus::National);
    EXPECT_TRUE(Nation("MRV").GetNationalRegions().Contains(Millbend));
    ASSERT_TRUE(Take("CDV", Millbend));
    EXPECT_FALSE(Nation("MRV").GetNationalRegions().Contains(Millbend));
    SaveAndLoad();
    EXPECT_EQ(View("MRV", "Millbend").ColonialCP, 0);
    EXPECT_EQ(View("MRV", "Millbend").ColonialStatus, ColonyStatus::None);
    EXPECT_EQ(View("CDV", "Millbend").ColonialCP, FullColonialCP);
}

TEST_F(Conquest, DisloyalLandIsHeldByTroopsWhichATurnFileOfAnotherLeavesOut) {
    DeclareWar("MRV", "CDV");
    Nation("MRV").SetObjective(Millbend, 5);
    ASSERT_TRUE(Take("MRV", Millbend));
    const auto isHeld = [&] { return Records().IsObjectiveHeld(Nation("MRV"), Millbend); };
    EXPECT_FALSE(isHeld());
    sysNFS = false;
    GameSim->GameFileKind = GameFile::Turn;
    for (const auto& [player, held] : {std::pair("MRV", false), {"CDV", true}}) {
        GameSim->PlayerFaction = &Nation(player);
        EXPECT_EQ(isHeld(), held) << player;
    }
}

TEST_F(Conquest, OfTwoDepotsTheLargerStays) {
    DeclareWar("MRV", "CDV");
    for (const auto& [name, taken, own] : {std::tuple{"Grainheart", 3, 1}, {"Lockspan", 1, 2}}) {
        Build("CDV", Rgn(name), "Depot", taken);
        Build("MRV", Rgn(name), "Depot", own);
        Take("MRV", Rgn(name));
        EXPECT_EQ(Records().GetItem(Rgn(name)).Structures.Count(), 1) << name;
        EXPECT_EQ(Records().GetDepotLevel(Rgn(name)), std::max(taken, own)) << name;
    }
}

TEST_F(Conquest, WithoutTheLoyaltyRuleNoMindsChange) {
    DeclareWar("MRV", "CDV");
    GameSim->LoyaltyRule = false;
    Take("MRV", Millbend);
    EXPECT_EQ(View("CDV", "Millbend").Loyalty, 100);
}

TEST_F(Conquest, OneNationAbsorbsAnother) {
    DeclareWar("MRV", "ORM");
    TFaction &caldrevin = Nation("CDV"), &ormivel = Nation("ORM");
    Own("ORM", Rgn("Thornshore")); // held, but not by right
    const int elements = Raise("ORM", Rgn("Riverseat"), {"OrmLineBrigade"}).GetSubUnitCount();
    Raise("ORM", Rgn("Lanternbay"), {"OrmFrigates"});

    Records().AbsorbFaction(
        caldrevin, ormivel,
        {.PercMatAssets = 50, .PercImmatAssets = 20, .PercLoy = 40, .PercMC = 75, .PercLand = 100, .PercNav = 0});

    EXPECT_EQ(caldrevin.GetResource(Id("merSteel")), 1500);
    EXPECT_EQ(ormivel.GetResource(Id("merSteel")), 500);
    EXPECT_EQ(caldrevin.GetResource(Id("merMoney")), 1200);
    EXPECT_EQ(caldrevin.GetResource(Id("merConscripts")), 2000);
    EXPECT_EQ(caldrevin.GetVP(), 140);
    EXPECT_EQ(caldrevin.GetMorale(), 100);

    EXPECT_EQ(ormivel.Groups.Count(), 0);
    ASSERT_EQ(caldrevin.Groups.Count(), 1);
    EXPECT_EQ(caldrevin.Groups[0]->GetSubUnitCount(), elements);
    EXPECT_EQ(Records().GetItem(Rgn("Riverseat")).Groups, TListGroups{caldrevin.Groups[0]});

    EXPECT_EQ(Records().GetCityOwner(Rgn("Riverseat")), &caldrevin);
    EXPECT_EQ(Records().GetItem(Rgn("Riverseat")).LegitOwner, &caldrevin);
    EXPECT_EQ(caldrevin.GetLegitRegions().size(), 13u + 5u);
    EXPECT_EQ(View("CDV", "Coldcrest").Control, 100);
    EXPECT_EQ(View("CDV", "Thornshore").Control, 75);
    EXPECT_EQ(View("ORM", "Thornshore").Control, 25);
    EXPECT_EQ(View("CDV", "Thornshore").GetLoyalty(), 40);
    EXPECT_EQ(View("ORM", "Thornshore").GetLoyalty(), 60);

    EXPECT_TRUE(GameSim->DiploObjects->FetchAllDiploObjects(ormivel).empty());
    EXPECT_THAT(LogOf("STU"), HasSubstr("has absorbed"));
    EXPECT_THAT(LogOf("CDV"), HasSubstr("ours by right: 5"));
}

TEST_F(Conquest, WhoTakesOverTroopsKnowsTheLandWhereTheyStand) {
    rulExploration = ExplorationMode::EachForItself;
    TFaction& caldrevin = Nation("CDV");
    caldrevin.SetAllRegionsKnown();
    for (const char* region : {"Riverseat", "Thornshore"}) caldrevin.SetRegionUnknown(Rgn(region));
    Raise("ORM", Rgn("Riverseat"), {"OrmLineBrigade"});
    Records().AbsorbFaction(caldrevin, Nation("ORM"), {.PercLand = 100});
    EXPECT_TRUE(caldrevin.IsRegionKnown(Rgn("Riverseat")));
    EXPECT_FALSE(caldrevin.IsRegionKnown(Rgn("Thornshore")));
}

TEST_F(Conquest, ANationThatLosesOnlyAnAreaKeepsItsWars) {
    DeclareWar("MRV", "ORM");
    Records().AbsorbFaction(Nation("CDV"), Nation("ORM"), {.PercMC = 100, .AreaUID = Id("areaWestland")});
    EXPECT_TRUE(Nation("ORM").IsAtWarWith(Nation("MRV")));
}

TEST_F(Conquest, ACededRegionKeepsMostOfItsLoyaltyAndAllOfItsStocks) {
    Records().GetItem(Rgn("Coldcrest")).SetSupplyStock(300);
    Build("ORM", Rgn("Coldcrest"), "Fort");
    Records().TransferRegion(Nation("CDV"), Nation("ORM"), Rgn("Coldcrest"), {.WithStructures = true});
    EXPECT_EQ(Records().GetOwner(Rgn("Coldcrest")), &Nation("CDV"));
    EXPECT_EQ(View("CDV", "Coldcrest").GetLoyalty(), 5);
    EXPECT_EQ(Records().GetItem(Rgn("Coldcrest")).SupplyStock, 300);
    EXPECT_EQ(Nation("ORM").GetLegitRegions().size(), 4u);
}

TEST_F(Conquest, ACededRegionIsNoForeignSoilToItsNewOwnerAfterALoad) {
    Records().TransferRegion(Nation("MRV"), Nation("CDV"), Millbend, {.WithStructures = true});
    SaveAndLoad();
    EXPECT_EQ(Records().GetTopColonialFaction(Millbend), &Nation("MRV"));
}

TEST_F(Conquest, StructuresWithoutAFamilyAreAlikeByTheirKind) {
    rulEconomyMode = RuleMode::Advanced;
    const TStructure& city = *Records().GetCityStructure(Millbend);
    auto& cityDef = const_cast<TStrucDef&>(city.GetDef());
    const ScopedValue noFamily(cityDef.Family, 0);
    Build("CDV", Millbend, "Fort");
    auto& fortDef = const_cast<TStrucDef&>(Records().GetFortStructure(Millbend)->GetDef());
    const ScopedValue noneEither(fortDef.Family, 0);

    EXPECT_EQ(Records().FindSimilarStructure(Millbend, cityDef, &city), nullptr);
    EXPECT_EQ(Records().FindSimilarStructure(Millbend, cityDef, nullptr), &city);
}

TEST_F(Conquest, WhatARegionYieldsGoesByLoyaltyDifficultyAndPillage) {
    TRegionCmn& record = Records().GetItem(Millbend);
    TRegion& view = View("CDV", "Millbend");
    const struct {
        int Loyalty, AILevel, Forage;
        int Money, Supply, Ammo; ///< of 1000 each
    } cases[] = {
        {100, 0, 0, 1500, 1500, 1500},
        {10, 0, 0, 600, 600, 600},
        {50, PlayedBy::EasyAI, 0, 750, 750, 750},
        {50, PlayedBy::VeryHardAI, 1, 2000, 1500, 2000},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.Money);
        view.SetLoyalty(each.Loyalty);
        Nation("CDV").AILevel = each.AILevel;
        record.SetForage(each.Forage);
        record.MoneyProd = record.SupplyProd = record.AmmoProd = 0;
        const TCosts cityAssets = view.GetAssetsProduction(TRegion::OnlyWhenDue::No),
                     cityStocks = view.CalcSupplyProduction();
        record.MoneyProd = record.SupplyProd = record.AmmoProd = 1000;

        EXPECT_EQ(view.GetAssetsProduction(TRegion::OnlyWhenDue::No).Money - cityAssets.Money, each.Money);
        EXPECT_EQ(view.CalcSupplyProduction().Supply - cityStocks.Supply, each.Supply);
        EXPECT_EQ(view.CalcSupplyProduction().Ammo - cityStocks.Ammo, each.Ammo);

        record.MoneyProd = record.WSUProd = record.ConsProd = -1000;
        const TCosts used = view.GetAssetsProduction(TRegion::OnlyWhenDue::No);
        EXPECT_EQ(std::max({used.Money, used.WSU, used.Conscripts}), -1000) << "costs are the same anywhere";
        record.WSUProd = record.ConsProd = 0;
    }
}

TEST_F(Conquest, AGroupThatIsMovedAwayWaitsNoLonger) {
    Raise("CDV", Millbend, {"LineBrigade"});
    TGroup& group = *View("CDV", "Millbend").Groups.back();
    group.SpecOrderDays = 5;

    View("CDV", "Lockspan").MoveGroupInto(group);

    EXPECT_EQ(group.StartSubSpace, Rgn("Lockspan"));
    EXPECT_EQ(group.SpecOrderDays, 0);
}

TEST_F(Conquest, WorksSupplyNobodyBeforeTheyStand) {
    const TRegion& view = View("CDV", "Millbend");
    const int usual = view.CalcSupplyProduction().Supply;
    TStructure& cannery = Build("CDV", Millbend, "Cannery");
    cannery.UpdateActiveState(Activate::Yes);
    TStructure& airfield = Build("CDV", Millbend, "Airfield");
    for (bool built : {false, true}) {
        cannery.BuildDaysLeft = airfield.BuildDaysLeft = built ? 0 : 5;
        EXPECT_EQ(view.CalcSupplyProduction().Supply > usual, built);
        EXPECT_EQ(view.CanRecoverKind(ForceKind::Air), built);
    }
}
