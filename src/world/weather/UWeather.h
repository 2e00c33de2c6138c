// The weather of every region, rolled each turn from patterns by area, month and terrain; and the seasons.
// A weather is one of the numbers of WeatherKind.
#pragma once

#include "rules/UTerrainTypes.h"
#include "world/URegionTypes.h"

#include <map>

class TArea;

class TWeather {
public:
    struct TForcedWeather {
        int Area = NoUID, TurnsLeft = 0, Weather = 0;
    };

    std::vector<int> WeatherAreas; ///< area UIDs
    std::vector<TForcedWeather> ForcedWeathers;

    // --- world/weather/UWeather.cpp
    /// Reads the weather files; all regions get fair weather. The areas and regions must be loaded.
    void Load();

    /// A region that no roll has reached has fair weather.
    int GetWeather(int region) const { return IsRolled(region) ? Weathers[region] : WeatherKind::Fair; }
    bool IsRolled(int region) const { return IsIndexOf(region, Weathers) && Weathers[region] != WeatherKind::Unknown; }
    void SetWeather(int region, int weather);
    int GetAirMissionPerc(int region) const;
    int GetHarshness(int region) const; ///< see Harshness
    bool IsIcedUp(int region) const;    ///< waters that ships could cross in fair weather
    int GetFatigue(int region) const;
    int GetHideBonus(int region) const;
    static int GetTerrainHarshness(int terrain, int weather);
    static int GetTerrainFatigue(int terrain, int weather);
    static int WeatherNameToID(std::string_view name);

    /// Only the alternative roll heeds forced weather.
    void SetForcedWeather(int area, int turns, int weather);
    int GetForcedWeather(int area) const; ///< -1 without
    /// Once a turn: counts the forced weathers down.
    void UpdateForcedWeather();
    /// Their line in the header of a saved game.
    std::string GetForcedWeatherText() const;
    void SetForcedWeatherText(std::string_view text);

    /// The "{Weather Patterns}" block.
    void Serialize(TBlockWriter& out) const;
    bool UnSerialize(LineSpan lines);

    // --- Rolls and seasons: world/weather/UWeather_Rolls.cpp
    /// The roll that AltWeatherCalc chooses.
    bool Roll(int turn);
    /// A weighted draw for each kind of terrain.
    bool CalcWeathers(int turn);
    /// One severity roll for each weather area.
    bool CalcWeathersAlt(int turn);

    bool IsNoGrowthTurn(int region, int turn) const;
    bool IsGrowthTurn(int region, int turn) const { return !IsNoGrowthTurn(region, turn); }
    /// Whether the turn lies in the last months of the year; in the south, in the first.
    bool GetNoGrowthWindow(int region, int turn) const;
    /// In English, as the patterns have it; empty for a turn outside the year.
    static std::string_view GetMonthName(int turnInYear);

private:
    struct TPattern {
        std::string WeatherName;
        int Weight = 0;
    };

    void LoadWeatherAreas();
    void LoadPatterns();
    std::string_view BeginRoll(int turn);
    std::span<const TPattern> FindPatterns(const std::string& key) const;
    void Spread(int from, const TArea& area);
    int WeatherOfSeverity(int severity, const std::string& key, int region) const;

    std::vector<int> Weathers; ///< by region UID
    /// By "AREA|MONTH|TERRAIN" in upper case: the first five lines.
    std::map<std::string, std::vector<TPattern>> Patterns;
};
