// The two ways of rolling the weather, and the seasons.
#include "foundation/UDates.h"
#include "foundation/UGuard.h"
#include "foundation/lists/URandomBag.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "rules/UTerrainDef.h"
#include "settings/USettings.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"
#include "world/weather/UWeather.h"

namespace {

const TGuard RollGuard{"TWeather.CalcWeathers", Critical};

constexpr std::string_view MonthNames[] = {"January", "February", "March",     "April",   "May",      "June",
                                           "July",    "August",   "September", "October", "November", "December"};

/// The northern winter, as turns modulo the turns per year.
struct TWinter {
    int TurnsPerYear, LastOfEarly, FirstOfLate;

    bool IsEarly(int turn) const { return turn % TurnsPerYear >= 0 && turn % TurnsPerYear <= LastOfEarly; }
    bool IsLate(int turn) const { return turn % TurnsPerYear >= FirstOfLate; }
};
constexpr TWinter Winters[] = {{4, 0, 3}, {12, 2, 9}, {24, 5, 19}, {48, 11, 31}};

/// Nothing for a calendar that has no months.
const TWinter* FindWinter() {
    for (const TWinter& winter : Winters)
        if (winter.TurnsPerYear == TurnsPerYear) return &winter;
    return nullptr;
}

bool IsSouthern(int region) {
    const TArea* theater = Areas.GetGrandAreaOfRegion(region);
    return !theater || theater->Southern;
}

const TTerrainDef& TerrainOf(int region) {
    return Need(RegionDefs.GetTerrainDef(region), "terrain");
}

std::string PatternKey(const TArea& area, std::string_view month, int region) {
    return UpperCase(Concat(area.InternalName, '|', month, '|', TerrainOf(region).GetWeatherCategory()));
}

} // namespace

bool TWeather::Roll(int turn) {
    return AltWeatherCalc ? CalcWeathersAlt(turn) : CalcWeathers(turn);
}

std::string_view TWeather::BeginRoll(int turn) {
    LogMsg({"AltWeatherCalc", AltWeatherCalc}, Reporting, HostLog);
    LogMsg({"weaUniqueDiceRoll", weaUniqueDiceRoll}, Reporting, HostLog);
    Weathers.assign(RegionDefs.Count(), WeatherAreas.empty() ? WeatherKind::Fair : WeatherKind::Unknown);
    return GetMonthName(TurnInYear(turn));
}

std::span<const TWeather::TPattern> TWeather::FindPatterns(const std::string& key) const {
    const auto found = Patterns.find(key);
    if (found == Patterns.end()) return {};
    return found->second;
}

void TWeather::Spread(int from, const TArea& area) {
    const TTerrainDef& rolled = TerrainOf(from);
    for (const int region : area) {
        const TTerrainDef& terrain = TerrainOf(region);
        int& weather = Weathers.at(region);
        if (weather == WeatherKind::Unknown && terrain.GetWeatherCategory() == rolled.GetWeatherCategory())
            weather = Weathers[from];
        // It is never milder on the heights than on the lower ground around them.
        if (weather != WeatherKind::Unknown && rolled.GetWeatherHierarchy() < terrain.GetWeatherHierarchy())
            weather = std::max(weather, Weathers[from]);
    }
}

bool TWeather::CalcWeathers(int turn) {
    return Guarded(RollGuard, false, [&] {
        const std::string_view month = BeginRoll(turn);
        for (const int areaUID : WeatherAreas) {
            const TArea& area = Need(Areas.Get(areaUID), "weather area");
            for (const int region : area) {
                if (Weathers.at(region) != WeatherKind::Unknown) continue;
                Weathers[region] = WeatherKind::Fair;
                if (GameSim->IsTutorial) continue;

                TRandomBag bag;
                for (const TPattern& pattern : FindPatterns(PatternKey(area, month, region)))
                    bag.Add(WeatherNameToID(pattern.WeatherName), pattern.Weight);
                if (!bag.IsEmpty()) Weathers[region] = bag.Draw();
                Spread(region, area);
            }
        }
        return true;
    });
}

int TWeather::WeatherOfSeverity(int severity, const std::string& key, int region) const {
    const std::span<const TPattern> patterns = FindPatterns(key);
    if (CountOf(patterns) < WeatherKind::Count) {
        LogMsg({"CalcWeathers", "Missing entries when searching this pattern", key, "when checking region", region},
               FullDebug ? Error : Critical);
        return WeatherKind::Unknown;
    }
    for (int weather = 0; weather < WeatherKind::Count; ++weather)
        if (const TPattern& pattern = patterns[weather]; WeatherNameToID(pattern.WeatherName) != weather)
            LogMsg({"TWeather.CalcWeathers", "Data error in pattern", Concat(pattern.WeatherName, '|', pattern.Weight),
                    "Region", region},
                   Error);

    int weather = WeatherKind::Fair;
    for (int reach = patterns[weather].Weight; severity > reach && weather < WeatherKind::VeryHarsh;)
        reach += patterns[++weather].Weight;
    return weather;
}

bool TWeather::CalcWeathersAlt(int turn) {
    return Guarded(RollGuard, false, [&] {
        const std::string_view month = BeginRoll(turn);
        int severity = 0;
        for (const int areaUID : WeatherAreas) {
            const TArea& area = Need(Areas.Get(areaUID), "weather area");
            if (!weaUniqueDiceRoll || severity == 0) severity = Dice(100);
            LogMsg({"Weather severity dice for area", area.UID, area.Name, ":", severity}, Reporting, HostLog);

            int imposed = GetForcedWeather(areaUID);
            if (imposed == WeatherKind::Unknown && GameSim->IsTutorial) imposed = WeatherKind::Fair;
            for (const int region : area) {
                if (Weathers.at(region) != WeatherKind::Unknown) continue;
                if (imposed != WeatherKind::Unknown) {
                    Weathers[region] = imposed;
                    continue;
                }
                Weathers[region] = WeatherOfSeverity(severity, PatternKey(area, month, region), region);
                if (IsRolled(region)) Spread(region, area);
            }
        }
        return true;
    });
}

bool TWeather::IsNoGrowthTurn(int region, int turn) const {
    const TWinter* winter = FindWinter();
    if (winter) return (winter->IsEarly(turn) || winter->IsLate(turn)) != IsSouthern(region);
    LogMsg({"TWeather.IsNoGrowthTurn", "This number of turns per year (", TurnsPerYear, ") is not handled"}, Error);
    return false;
}

bool TWeather::GetNoGrowthWindow(int region, int turn) const {
    const TWinter* winter = FindWinter();
    return winter && (IsSouthern(region) ? winter->IsEarly(turn) : winter->IsLate(turn));
}

std::string_view TWeather::GetMonthName(int turnInYear) {
    if (!FindWinter() || turnInYear < 0 || turnInYear >= TurnsPerYear) return {};
    return MonthNames[turnInYear * CountOf(MonthNames) / TurnsPerYear];
}
