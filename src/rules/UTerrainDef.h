// Terrains: what moving, fighting and living in a region is like, for each weather.
#pragma once

#include "foundation/lists/UUIDObject.h"
#include "rules/UDefList.h"
#include "rules/UTerrainTypes.h"

#include <array>

/// `weather` is a WeatherKind; one that is none reads as fair unless said otherwise.
/// `subType` is a model sub type 0..6. Kind 0 is land, every other kind is water.
class TTerrainDef : public TUIDObject {
public:
    static constexpr int MoveTypeCount = 14, SubTypeCount = 7;
    using TBySubType = std::array<int, SubTypeCount>;

    struct TRow {
        std::array<int, MoveTypeCount> DayCosts{};
        TBySubType ATKFire{}, DEFFire{}, ATKProt{}, DEFProt{}, ATKTQ{}, DEFTQ{};
        int HideBonus = 0, RangeMod = 0, MaxRange = 0, Supply = 0, Harshness = 0, FatigueLevel = 0, ExtraSupply = 0;
        int CombatQuota = 0, SupportQuota = 0, CombatOffCost = 0, SupportOffCost = 0;
        std::string ImageName, WeatherName;
    };

    std::array<TRow, WeatherKind::Count> Rows;
    bool IsCrossing = false, IsBeach = false, IsFort = false, OpenTerrain = false, WildTerrain = false;
    std::string WeatherCategory;
    int WeatherHierarchy = 0;
    TColor Color{};

    void Read(const TDefFile& file);

    const TRow& Row(int weather) const { return Rows[IsIndexOf(weather, Rows) ? weather : WeatherKind::Fair]; }

    /// Days to cross, at least 1; Impassable in unknown weather.
    int GetDayCost(int weather, int moveType) const;
    /// The same for a passability class: 0 nimble, 1 average, 2 poor, 3 ship.
    int GetDayCostForKind(int weather, int kind) const;

    /// Percent, applied `times` times.
    int GetATKFire(int weather, int subType, int times = 1) const;
    int GetDEFFire(int weather, int subType, int times = 1) const;
    int GetATKProt(int weather, int subType, int factor = 1) const;
    int GetDEFProt(int weather, int subType, int factor = 1) const;
    int GetATKTQ(int weather, int subType, int factor = 1) const;
    int GetDEFTQ(int weather, int subType, int factor = 1) const;
    /// 0..100; Impassable in unknown weather.
    int GetATKRating(int weather, int subType) const;
    int GetDEFRating(int weather, int subType) const;

    int GetHideBonus(int weather) const { return Row(weather).HideBonus; }
    int GetRangeMod(int weather) const { return Row(weather).RangeMod; }
    int GetMaxRange(int weather) const { return Row(weather).MaxRange; }
    int GetSupply(int weather) const { return Row(weather).Supply; }
    int GetHarshness(int weather) const { return Row(weather).Harshness; }
    int GetFatigueLevel(int weather) const { return Row(weather).FatigueLevel; }
    /// The defender's frontage.
    int GetCombatQuota(int weather) const { return Row(weather).CombatQuota; }
    int GetSupportQuota(int weather) const { return Row(weather).SupportQuota; }
    int GetCombatOffCost(int weather) const { return Row(weather).CombatOffCost; }
    int GetSupportOffCost(int weather) const { return Row(weather).SupportOffCost; }
    /// The attacker's frontage.
    int GetCombatQuotaCost(int weather) const;
    int GetSupportQuotaCost(int weather) const;
    /// The image name.
    const std::string& GetText(int weather) const { return Row(weather).ImageName; }
    const std::string& GetWeatherName(int weather) const { return Row(weather).WeatherName; }

    bool IsLand() const { return Kind == 0; }
    bool IsOpenTerrain() const { return OpenTerrain; }
    bool IsWildTerrain() const { return WildTerrain; }
    int GetWeatherHierarchy() const { return WeatherHierarchy; }
    /// The name under which the weather patterns list this terrain.
    std::string_view GetWeatherCategory() const;

    /// Whether the settings name this terrain as one where the weather resistance counts.
    bool IsWinterizedTerrain() const;
    bool IsTropicalizedTerrain() const;
    bool IsDesertTerrain() const;
};

class TTerrainDefs : public TDefList<TTerrainDef> {
public:
    TTerrainDefs();
    void Load();
    void LoadFromFile(std::string_view folder);

    /// An index outside the list is critical and gives nothing.
    const TTerrainDef* Get(int index) const;
    /// The name of the weather in that terrain.
    std::string GetTerrainText(int terrain, int weather) const;

    /// The battlegrounds of landings, of assaults on forts and on cities, and of everything else.
    const TTerrainDef *Beach = nullptr, *Fort = nullptr, *City = nullptr, *ClearTerrain = nullptr;
};

extern TTerrainDefs TerrainDefs;
