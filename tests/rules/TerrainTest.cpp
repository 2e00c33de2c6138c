// Reading terrains, and what they do to marches and battles.
#include "RulesFixture.h"
#include "foundation/UGlobConst.h"
#include "rules/UTerrainDef.h"

using Terrains = RulesTest;

namespace {

std::string WithRecords(std::string_view fair, std::string_view mud = "Supply = 1") {
    return Concat("{Fair}\n", fair, "\n{/Fair}\n{Mud}\n", mud, "\n{/Mud}\n{Snow}\nSupply = 1\n{/Snow}\n",
                  "{HarshWeather}\nSupply = 1\n{/HarshWeather}\n{VHarshWeather}\nSupply = 1\n{/VHarshWeather}\n");
}

} // namespace

TEST_F(Terrains, DayCosts) {
    const auto def = Read<TTerrainDef>(
        WithRecords("Wheeled = -999\nLitFoot = 0\nHvyFoot = 7\nMedFoot = slow\nLitHorse = 4", "HvyFoot = 11"));
    const struct {
        const char* Case;
        int Weather, Type, Want;
    } cases[] = {
        {"as written", 0, MoveType::LightHorse, 4},         {"by weather", 1, MoveType::HeavyFoot, 11},
        {"barred", 0, MoveType::Wheeled, Impassable},       {"absent", 0, MoveType::Ocean, Impassable},
        {"at least a day", 0, MoveType::LightFoot, 1},      {"no number", 0, MoveType::MediumFoot, 1},
        {"unknown weather", -1, MoveType::HeavyFoot, 3000}, {"no such weather", 7, MoveType::HeavyFoot, 7},
    };
    for (const auto& c : cases) EXPECT_EQ(def.GetDayCost(c.Weather, c.Type), c.Want) << c.Case;
    EXPECT_EQ(def.GetDayCostForKind(0, Passability::Average), 7);
    EXPECT_EQ(def.GetDayCostForKind(0, 4), Impassable);
    ExpectLog("Erroneous MoveType: 14");
    EXPECT_EQ(def.GetDayCost(0, 14), Impassable);
}

TEST_F(Terrains, BattleValues) {
    const auto def = Read<TTerrainDef>(WithRecords("ATKFire2 = 80\nDefFire2 = 150\nATKProt6 = 3\nATKProt2 = 1\n"
                                                   "ATKTQ2 = -2\nHarshness = 2\nCombat_Units_Quota = 125\n"
                                                   "Combat_Units_OffCost = 50"));
    EXPECT_EQ(def.GetATKFire(0, 2, 3), 51);
    EXPECT_EQ(def.GetDEFFire(0, 2, 2), 225);
    EXPECT_EQ(def.GetATKFire(0, 2, 0), 80);
    EXPECT_EQ(def.GetATKProt(0, 9, 2), 6);
    EXPECT_EQ(def.GetATKRating(0, 2), 70);
    EXPECT_EQ(def.GetDEFRating(0, 2), 100);
    EXPECT_EQ(def.GetCombatQuotaCost(0), 250);
    EXPECT_EQ(def.GetSupportQuotaCost(0), 120);
    EXPECT_EQ(def.GetFatigueLevel(0), 2);
    FullDebug = true;
    ExpectLog("TTerrainDef.GetDEFTQ Erroneous ModelSubType: -1");
    def.GetDEFTQ(0, -1);
}

TEST_F(Terrains, AMissingRecordIsReportedAndStaysZero) {
    for (int weather = 1; weather < WeatherKind::Count; ++weather) ExpectLog(Concat("Missing weather ", weather));
    const auto def = Read<TTerrainDef>("{Fair}\nSupply = 1\n{/Fair}\n{Mud}\n{/Mud}");
    EXPECT_EQ(def.GetMaxRange(WeatherKind::Fair), 99);
    EXPECT_EQ(def.GetMaxRange(WeatherKind::Mud), 0);
}

TEST_F(Terrains, CategoryAndResistancesGoByUID) {
    const auto def = Read<TTerrainDef>("WeatherCategory = Own\n" + WithRecords("Supply = 1"), Terrain::Alpine);
    EXPECT_EQ(def.GetWeatherCategory(), "Alpine");
    weaAdvancedTerrains = true;
    EXPECT_EQ(def.GetWeatherCategory(), "Own");
    WeatherResistance1 = "9||30";
    WeatherResistance2 = "3|300";
    EXPECT_TRUE(def.IsWinterizedTerrain());
    EXPECT_FALSE(def.IsTropicalizedTerrain());
}

TEST_F(Terrains, TheLastBeachCountsAndMissingBattlegroundsAreCritical) {
    for (int uid : {0, 1})
        Folder.Write(Concat(uid, ".ter"), Concat("UID = ", uid, "\nIsBeach = 1\n", WithRecords("Supply = 1")));
    ExpectLog("Terrain UID 23 too high");
    ExpectLog("as the fort battleground.");
    ExpectLog("as the city battleground.");
    TerrainDefs.LoadFromFile(Folder.GamePath());
    EXPECT_EQ(TerrainDefs.Beach->UID, 1);
    EXPECT_EQ(TerrainDefs.ClearTerrain->UID, 0);
}
