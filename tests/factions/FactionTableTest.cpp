// The table of factions: finding them and their forces, and the questions about all of them.
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "forces/groups/UGroup.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "support/world/World.h"

namespace {

struct FactionTable : World {
    TFactions& Table = *GameSim->Factions;
};

TEST_F(FactionTable, FindsByUIDTagAndName) {
    TFaction& ormivel = Nation("ORM");
    EXPECT_EQ(Table.GetFactionByUID(ormivel.UID), &ormivel);
    EXPECT_EQ(Table.GetFactionByName("duchy OF oRMIVEL"), &ormivel);
    EXPECT_EQ(Table.GetFactionByDef(ormivel.GetDef()), &ormivel);
    EXPECT_EQ(Table.GetFactionByTag("orm"), nullptr);

    ExpectLog("The faction of UID 17 was not found");
    EXPECT_EQ(Table.GetFactionByUID(17, IfMissing::Log), nullptr);
}

TEST_F(FactionTable, ADeletedFactionAndItsForcesAreFoundNoMore) {
    const int groupUID = Raise("ORM", Rgn("Riverseat"), {"LineBrigade"}).UID, uid = Nation("ORM").UID;
    Table.Delete(Table.IndexOf(&Nation("ORM")));
    EXPECT_EQ(Table.GetFactionByUID(uid), nullptr);
    EXPECT_EQ(Table.GetGroupByUID(groupUID), nullptr);
    EXPECT_THAT(Table.MinorFactions, testing::Each(testing::Field(&TFaction::UID, testing::Ne(uid))));
}

TEST_F(FactionTable, TheRebelsFallBackToTheNeutrals) {
    EXPECT_EQ(Table.GetRebelFaction(), &Nation("REB"));
    popDefaultTagLoyalty = "ZZZ";
    EXPECT_EQ(Table.GetRebelFaction(), &Nation("NON"));
}

TEST_F(FactionTable, TheLimitCountsCandidatesInTableOrder) {
    Nation("NON").Power.Ground = 900;
    Nation("ORM").Power = {.Naval = 5, .Ground = 10};
    Nation("MRV").Power.Ground = 70;
    Nation("IXR").Power.Ground = 500;
    const int ormivel = Table.IndexOf(&Nation("ORM")), mervanth = Table.IndexOf(&Nation("MRV"));

    // The League, without any power, uses up one of the three places.
    TDoubleList ranked;
    Table.FindStrongests(ranked, TFactions::Relation::Any, Nation("CDV"), StrengthKind::All, 3);
    EXPECT_EQ(ranked, TDoubleList({{mervanth, 70}, {ormivel, 15}}));

    Table.FindStrongests(ranked, TFactions::Relation::Any, Nation("CDV"), StrengthKind::All, 3);
    EXPECT_EQ(ranked, TDoubleList({{Table.IndexOf(&Nation("IXR")), 500}, {mervanth, 70}, {ormivel, 15}}));
}

TEST_F(FactionTable, TheRarestMerchandiseIsTradableAndNotCountedWithTribes) {
    EXPECT_EQ(Table.GetRarestTradedMerchandise(), NoUID);
    Nation("CDV").Economy.Stocks = {{Id("merMorale"), 1}, {Id("merCoal"), 8}, {Id("merWine"), 6}};
    Nation("ORM").Economy.Stocks = {{Id("merWine"), 6}};
    Nation("IXR").Economy.Stocks = {{Id("merCoal"), 50}, {Id("merGems"), 1}};
    EXPECT_EQ(Table.GetRarestTradedMerchandise(), Id("merCoal"));
}

TEST_F(FactionTable, AnEliminatedHumanIsNoLongerAPlayer) {
    for (TFaction* faction : Table) faction->AILevel = PlayedBy::NormalAI;
    Nation("CDV").AILevel = Nation("STU").AILevel = PlayedBy::Human;
    EXPECT_FALSE(Table.HasAtMostOneHuman());
    Nation("STU").Seat.Eliminated = 1;
    EXPECT_TRUE(Table.HasAtMostOneHuman());
}

} // namespace
