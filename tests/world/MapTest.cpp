// The sample's map as the game reads it, and area and region files with slips in them.
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "settings/UInterfaceSettings.h"
#include "settings/USettings.h"
#include "support/world/World.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"

using testing::ElementsAre;
using testing::UnorderedElementsAre;

namespace {

using Map = World;

std::string AreaRecord(int uid, std::string_view regions) {
    return Concat("{Area}\nUID = ", uid, "\nName = Area", uid, "\nHierarchy = -1\nListParams = ", regions,
                  "\n{/Area}\n");
}

std::vector<int> RegionsOf(const TAreas& areas, int uid) {
    return {areas.Get(uid)->begin(), areas.Get(uid)->end()};
}

} // namespace

TEST_F(Map, LinksAreMutualAndCentresAndSlotsLieInTheirRegion) {
    ASSERT_EQ(RegionDefs.Count(), 58);
    for (const TRegionDef* def : RegionDefs) {
        SCOPED_TRACE(def->Name);
        EXPECT_EQ(RegionDefs.FindRegionAt(def->XC, def->YC), def->UID);
        for (int slot = 0; slot < CountOf(def->DisplaySlots); ++slot) {
            const TCoo& point = def->DisplaySlots[slot];
            // Harbours lie in the water beside their region.
            const int place = RegionDefs.FindRegionAt(point.X, point.Y);
            EXPECT_TRUE(place == def->UID || (slot == riHarbor && RegionDefs.IsWaterRegion(place) &&
                                              RegionDefs.RegionAreLinked(def->UID, place)))
                << slot;
        }
        for (const TRegionLink& link : def->Links) EXPECT_TRUE(RegionDefs.RegionAreLinked(link.UID, def->UID));
    }
    EXPECT_EQ(RegionDefs.FindRegionAt(-5, -5), NoUID);
}

TEST_F(Map, RiversAndStraitsAreCrossedOnlyAtTheirCrossings) {
    EXPECT_EQ(RegionDefs.GetCrossingType(Rgn("Millbend"), Rgn("Riverseat")), Id("terMinorRiverCrossing"));
    EXPECT_EQ(RegionDefs.GetCrossingType(Rgn("Gatehorn"), Rgn("Straitguard")), Id("terStraitCrossing"));
    EXPECT_EQ(RegionDefs.GetCrossingType(Rgn("Millbend"), Rgn("Lockspan")), -1);
    EXPECT_FALSE(RegionDefs.RegionAreLinked(Rgn("Millbend"), Rgn("Redferry")));
    EXPECT_THAT(RegionDefs.GetAdjWaterRegionsList(Rgn("Millbend")), ElementsAre(Rgn("LongRiver")));
    EXPECT_THAT(RegionDefs.GetAdjLandRegionsList(Rgn("Gullspire")),
                UnorderedElementsAre(Rgn("Mistmoor"), Rgn("Saltspire")));
}

TEST_F(Map, TheStoredListsOfNearRegionsAreWhatASearchFinds) {
    for (const TRegionDef* def : RegionDefs)
        for (const int depth : {1, 2, 5}) {
            sysEnableRegionSearchCache = true;
            const std::vector<int> stored = RegionDefs.GetRegionsList(def->UID, depth);
            sysEnableRegionSearchCache = false;
            ASSERT_EQ(stored, RegionDefs.GetRegionsList(def->UID, depth)) << def->Name << " within " << depth;
            ASSERT_EQ(stored.front(), def->UID);
        }
}

TEST_F(Map, RegionsKnowTheirTheater) {
    const TArea* theater = Areas.GetGrandAreaOfRegion(Rgn("Palmreach"));
    ASSERT_EQ(theater, Areas.Get(Id("areaWildCoast")));
    EXPECT_TRUE(theater->Southern);
    EXPECT_EQ(theater->CountLandRegions(), 6);
    EXPECT_EQ(Theaters.GetTheaterOfRegion(Rgn("Redclay")), theater);
}

TEST_F(Map, AUIDThatIsNoRegionIsReportedAndAnsweredNeutrally) {
    ExpectLog("999");
    EXPECT_FALSE(RegionDefs.IsLandRegion(999));
    EXPECT_FALSE(RegionDefs.RegionAreLinked(999, 1));
}

TEST_F(Map, ALaneThatEndsNowhereDoesNotCloseTheOthers) {
    SettleNations();
    for (const char* stop : {"Crownharbour", "Grainheart"})
        GameSim->Regions->GetItem(Rgn(stop)).TransportLvl = Transport::Rail;
    const TMap::TLane crownLine = RegionDefs.SeaLanes.front();
    TMap::TLane astray = crownLine;
    astray.Points.back() = {-500, -500, 0};
    RegionDefs.SeaLanes.push_back(astray);
    RegionDefs.SeaLanes.push_back(crownLine);
    const int last = CountOf(RegionDefs.SeaLanes) - 1;

    EXPECT_TRUE(GameSim->Regions->ZekLanesUpdates());
    EXPECT_THAT(GameSim->Regions->GetItem(Rgn("Crownharbour")).OutLanes, ElementsAre(0, last));
}

TEST_F(Map, AreasIncludeTheirSubAreasButNeverThemselves) {
    const std::string text = AreaRecord(0, "1|\xA7"
                                           "1|2") +
                             AreaRecord(1, "3|\xA7"
                                           "2") +
                             AreaRecord(2, "4") +
                             AreaRecord(3, "5|\xA7"
                                           "4") +
                             AreaRecord(4, "6|\xA7"
                                           "3") +
                             AreaRecord(5, "7|\xA7"
                                           "5");
    ExpectLog("is out of bounds");
    TAreas areas;
    areas.LoadFromFile(Folder.Write("Areas.ini", text), Folder.Write("Infos.ini", ""));

    ASSERT_EQ(areas.Count(), 6);
    EXPECT_THAT(RegionsOf(areas, 0), ElementsAre(1, 3, 4, 2));
    EXPECT_THAT(RegionsOf(areas, 3), ElementsAre(5, 6));
    EXPECT_THAT(RegionsOf(areas, 4), ElementsAre(6, 5));
    EXPECT_THAT(RegionsOf(areas, 5), ElementsAre(7));
}

TEST_F(Map, ADynamicImageChangesTheTerrainUnlessItNamesNone) {
    TRegionCmn& record = GameSim->Regions->GetItem(Rgn("Millbend"));
    record.AddDynGraphic({.Image = "Flood.png", .AltImage = "Ice.png", .Terrain = Id("terMarsh"), .X = 10, .Y = 10});
    EXPECT_EQ(record.GetDef().GetTerrainType(), Id("terMarsh"));
    record.RemoveDynGraphics("Flood");
    record.AddDynGraphic({.Image = "Odd.png", .AltImage = "Odd.png", .Terrain = 4000, .X = 10, .Y = 10});
    EXPECT_EQ(record.GetDef().GetTerrainType(), Id("terPrairie"));
}

TEST_F(Map, ADynamicImageCanBePutInTheMiddleOfItsRegion) {
    TRegionCmn& record = GameSim->Regions->GetItem(Rgn("Millbend"));
    const TRegionDef& def = record.GetDef();
    const int left = def.DrawMinX;
    record.AddDynGraphic({.Image = "Flag.png", .AltImage = "Flag.png", .X = -999, .Y = -999});
    EXPECT_EQ(def.X + record.DynImages.back().X, def.XC);
    EXPECT_EQ(def.Y + record.DynImages.back().Y, def.YC);
    record.AddDynGraphic({.Image = "Flag.png", .AltImage = "Flag.png", .X = 10, .Y = 10});
    EXPECT_EQ(def.DrawMinX, left) << "the region did not grow towards the corner of the map";
}

TEST_F(Map, EachNationKeepsItsBerthInAMarketWhoeverIsAskedForFirst) {
    TRegionDef& market = *RegionDefs.Get(Rgn("WesternTradeSea"));
    ASSERT_TRUE(market.IsMarket);
    const auto berth = [&](const char* tag) {
        Nation(tag).Regions->Fetch(market.UID);
        return GameSim->GetCoo(&Nation(tag), market.UID, ForceKind::Naval);
    };
    const TPoint first = berth("CDV"), second = berth("STU");
    EXPECT_NE(first, second);
    SaveAndLoad();
    EXPECT_EQ(berth("STU"), second);
    EXPECT_EQ(berth("CDV"), first);
}

TEST_F(Map, InvadersAreDrawnApartFromTheOwnersTroops) {
    SettleNations();
    DeclareWar("MRV", "CDV");
    const TRegionDef& def = *RegionDefs.Get(Rgn("Millbend"));
    const TPoint owner = GameSim->GetCoo(&Nation("CDV"), def.UID, ForceKind::Land);
    const TPoint invader = GameSim->GetCoo(&Nation("MRV"), def.UID, ForceKind::Land);
    EXPECT_EQ(invader.X - owner.X, def.DisplaySlots[riEnemyForce].X - def.DisplaySlots[riCityscape].X);
    EXPECT_EQ(invader.Y - owner.Y, def.DisplaySlots[riEnemyForce].Y - def.DisplaySlots[riCityscape].Y);
    EXPECT_TRUE(invader.X != owner.X || invader.Y != owner.Y);
    EXPECT_EQ(GameSim->GetCoo(nullptr, def.UID, ForceKind::Land).X, def.XC);
}
