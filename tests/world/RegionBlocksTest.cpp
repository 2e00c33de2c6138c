// The saved form of regions and structures.
#include "factions/UFaction.h"
#include "foundation/files/UBlockText.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "support/world/World.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

/// The blocks of these tests are written with "," for the end of a line.
TTextLines LinesOf(std::string text) {
    std::replace(text.begin(), text.end(), ',', '\n');
    return TTextLines(std::move(text));
}

std::string Written(const auto& object) {
    TBlockWriter out;
    object.Serialize(out);
    std::string text = out.TakeBytes();
    std::erase(text, '\r');
    std::replace(text.begin(), text.end(), '\n', ',');
    return text;
}

std::string FullRecord(int uid) {
    return Concat("{GlobalRegionData},", uid,
                  ",2,1,55,4,1,3,100,200,300,11,12,13,14,15,16,2,60,Newtown,21,7,1,2,3,4,5,6,",
                  "30,1|100|,3|60|5|40|,8|2|,65,8|1|,1|2|3|4|5|6|7|8|9|10|11|12,NULL,3,4,90,17|-1|-1,",
                  "PH40,PH41,PH42,PH43,PH44,PH45,{/GlobalRegionData},");
}

class RegionBlocks : public World {
protected:
    TRegionCmns& Records = *GameSim->Regions;
    TRegionCmn& Millbend = Records.GetItem(Rgn("Millbend"));
    TFaction& Caldrevin = Nation("CDV");

    static std::string View(int region, int structureDef) {
        return Concat("{Region},", region, ",80,0,1,70,20,1,5,6,33,2,PH1,PH2,PH3,  {StrucList},  ", region,
                      ",    {Structure},    1000777,    ", structureDef,
                      ",    2,    9,    1000003,    3,    1,    1,    4,    3,    1,    1,    Stonegate,    Old,"
                      "    {/Structure},  {/StrucList},{/Region},");
    }
};

} // namespace

TEST_F(RegionBlocks, TheFullRecordKeepsItsForm) {
    ASSERT_TRUE(Records.UnSerializeRegion(LinesOf(FullRecord(Millbend.UID))));
    EXPECT_EQ(Millbend.VP, 4);
    EXPECT_EQ(Millbend.AmmoStock, 200);
    EXPECT_EQ(Millbend.Development, 60);
    EXPECT_EQ(Millbend.Pop, (TClassValues{6, 5, 4, 3, 2, 1}));
    EXPECT_EQ(Records.GetEthnicShare(Millbend.UID, 5), 40);
    EXPECT_EQ(Millbend.Contentment, 65);
    EXPECT_EQ(Millbend.TrafficWeight, 90);
    EXPECT_EQ(Written(Millbend), FullRecord(Millbend.UID));
}

TEST_F(RegionBlocks, TheKeyedRecordKeepsItsForm) {
    sysOldLoading = true;
    const std::string text = "{GlobalRegionData},UID=6,Development=60,Forage=1,Loyalty=55,VP=4,BlockState=1,"
                             "TransportLvl=3,SupplyStock=100,AmmoStock=200,PowerStock=300,SupplyProd=11,AmmoProd=12,"
                             "PowerProd=13,MoneyProd=14,WSUProd=15,ConsProd=16,CityStyle=2,"
                             "SupplyFlow=1|2|3|4|5|6|7|8|9|10|11|12,DynGraphics=NULL,{/GlobalRegionData},";
    ASSERT_TRUE(Records.UnSerializeRegion(LinesOf(text)));
    EXPECT_EQ(Millbend.WSUProd, 15);
    EXPECT_EQ(Written(Millbend), text);
}

TEST_F(RegionBlocks, AShortRecordOrOneOfNoRegionChangesNothing) {
    const std::string millbend = Written(Millbend), first = Written(Records.GetItem(0));
    ExpectLog("Too few entries");
    EXPECT_FALSE(Records.UnSerializeRegion(LinesOf("{GlobalRegionData},6,2,1,55,4,{/GlobalRegionData},")));
    ExpectLog("Erroneous data for a Region common");
    EXPECT_FALSE(Records.UnSerializeRegion(LinesOf(FullRecord(999))));
    EXPECT_EQ(Written(Millbend), millbend);
    EXPECT_EQ(Written(Records.GetItem(0)), first);
}

TEST_F(RegionBlocks, AViewWithItsStructureKeepsItsForm) {
    const std::string text = View(Millbend.UID, Id("stcFort"));
    const auto view = TRegion::CreateFromBlock(LinesOf(text), *Caldrevin.Regions);
    ASSERT_TRUE(view && view->FindFort());
    EXPECT_EQ(view->Control, 80);
    EXPECT_EQ(view->GetLoyalty(), 70);
    EXPECT_EQ(view->FindFort()->BuildDaysLeft, 9);
    EXPECT_EQ(view->FindFort()->Breaches, 3);
    EXPECT_EQ(view->FindFort()->Faction, &Caldrevin);
    EXPECT_EQ(Written(*view), text);
}

TEST_F(RegionBlocks, LandThatWasWonBeforeASaveIsNoNewsAfterIt) {
    for (const bool keyed : {false, true}) {
        sysOldLoading = keyed;
        TRegion& view = Caldrevin.Regions->At(Millbend.UID);
        view.SetControl(100);
        view.ControlGained = 40;
        EXPECT_EQ(TRegion::CreateFromBlock(LinesOf(Written(view)), *Caldrevin.Regions)->ControlGained, 40) << keyed;
    }
}

TEST_F(RegionBlocks, ATownThatIsCutOffLivesOnWhatItHadLeft) {
    rulSupply = SupplyMode::Simple;
    Build("CDV", Millbend.UID, "City");
    TRegion& view = Caldrevin.Regions->At(Millbend.UID);
    for (const bool wasFree : {true, false}) {
        view.Contested = !wasFree;
        view.RefreshSupplyCaches();
        view.ConsumeSupply(-12);
        view.Contested = true;
        const auto copy = TRegion::CreateFromBlock(LinesOf(Written(view)), *Caldrevin.Regions);
        copy->Contested = true;
        copy->RefreshSupplyCaches();
        EXPECT_GE(copy->GetStructureSupply(), 12) << wasFree;
        EXPECT_EQ(copy->GetStructureSupply(), view.GetStructureSupply()) << wasFree;
    }
}

TEST_F(RegionBlocks, WhatTheGameDoesNotKnowIsDropped) {
    ExpectLog("is no region of the map");
    EXPECT_FALSE(TRegion::CreateFromBlock(LinesOf(View(999, Id("stcFort"))), *Caldrevin.Regions));
    EXPECT_FALSE(Caldrevin.Regions->Fetch(999));

    ExpectLog("has no definition");
    const auto view = TRegion::CreateFromBlock(LinesOf(View(Millbend.UID, 5000)), *Caldrevin.Regions);
    ASSERT_TRUE(view);
    EXPECT_FALSE(view->HasStructures());
}

TEST_F(RegionBlocks, AStructuresNameCannotTearItsBlock) {
    TStructure& fort = Build("CDV", Millbend.UID, "Fort");
    fort.Name = "Two\nLines";
    const auto copy = TStructure::CreateFromBlock(nullptr, LinesOf(Written(fort)));
    ASSERT_TRUE(copy);
    EXPECT_EQ(copy->Name, "Two Lines");
}
