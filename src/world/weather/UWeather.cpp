// The weather files, the weather of regions, forced weather, and their place in saved games.
#include "world/weather/UWeather.h"

#include "foundation/UGuard.h"
#include "foundation/files/UBlockText.h"
#include "foundation/files/UDataFaults.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/UConvert.h"
#include "rules/UTerrainDef.h"
#include "settings/USettings.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"

namespace {

constexpr std::string_view AreasFileName = "WeatherAreas.ini";
constexpr std::string_view BlockTag = "Weather Patterns";
constexpr std::string_view NoForcedWeather = "<ForcedWeather>";

/// A line is the UID and the name with nothing between them, and a name may begin with a digit.
int RegionOfLine(std::string_view line) {
    const std::string_view label = Trim(TextBefore(line, "="));
    for (std::size_t digits = 1; digits <= label.size() && std::isdigit(std::uint8_t(label[digits - 1])); ++digits) {
        const int uid = SafeStrToInt(label.substr(0, digits), NoUID);
        if (RegionDefs.IsRegion(uid) && RegionDefs.Get(uid)->Name == label.substr(digits)) return uid;
    }
    return FirstIntInString(line);
}

} // namespace

void TWeather::Load() {
    *this = {};
    Weathers.assign(RegionDefs.Count(), WeatherKind::Fair);
    LoadWeatherAreas();
    for (const int area : WeatherAreas)
        for (const int region : *Areas.Get(area))
            if (TRegionDef* def = RegionDefs.Get(region)) def->WeatherArea = area;
    LoadPatterns();
}

void TWeather::LoadWeatherAreas() {
    const std::optional<Lines> lines = ReadLines(JoinPath(WeathersFolder, AreasFileName));
    if (!lines) {
        for (const TArea* area : Areas)
            if (area->IsTheater() && Areas.IsArea(area->UID)) WeatherAreas.push_back(area->UID);
        return;
    }
    if (lines->empty())
        LogMsg({"TWeather.Create", "Weather definition file exists, but is empty."},
               sysIsPrototype ? Reporting : Error);

    for (std::string line : *lines) {
        line = Trim(line);
        if (line.empty()) continue;
        TFileParser::ParseLine(line);
        if (!IsInteger(line))
            LogMsg({"TWeather.Create", "Unable to find the UID for Weather Area of alias", line}, Error);
        const int uid = StrToIntDef(line, 0);
        const TArea* area = Areas.Get(uid);
        if (!area) continue;
        WeatherAreas.push_back(uid);
        if (area->InternalName.empty())
            LogMsg({"TWeather.Create", "Area #", line, "has no internal name set (AreasExtInfos file)"}, Error);
    }
}

void TWeather::LoadPatterns() {
    const Lines paths = FindFiles(JoinPath(WeathersFolder, "*.ini"), Recurse::Yes);
    if (paths.empty()) NoteMissing(WeathersFolder);
    int filesRead = 0;
    for (const std::string& path : paths) {
        if (ContainsText(path, AreasFileName)) continue;
        const std::optional<Lines> lines = ReadLines(path);
        if (!lines) {
            LogMsg({"TWeather.Create", "Unable to read", path}, Error);
            continue;
        }
        for (const std::string& line : *lines) {
            auto field = [&](int number) { return Trim(GetField(line, number)); };
            std::vector<TPattern>& patterns = Patterns[UpperCase(Concat(field(1), '|', field(2), '|', field(3)))];
            if (CountOf(patterns) < WeatherKind::Count)
                patterns.push_back({std::string(field(4)), GetIntField(line, 5)});
        }
        ++filesRead;
    }
    LogMsg({"TWeather.Create ", filesRead, " Weathers patterns loaded, from ", CountOf(paths) - 1, "files."});
}

void TWeather::SetWeather(int region, int weather) {
    if (IsIndexOf(region, Weathers))
        Weathers[region] = weather;
    else
        LogMsg({"TWeather.SetWeather", "not a valid region UID:", region, "weather ignored"}, Error);
}

int TWeather::GetAirMissionPerc(int region) const {
    switch (GetWeather(region)) {
    case WeatherKind::Mud: return airPercMissionNbWeather1;
    case WeatherKind::Snow: return airPercMissionNbWeather2;
    case WeatherKind::Harsh: return airPercMissionNbWeather3;
    case WeatherKind::VeryHarsh: return airPercMissionNbWeather4;
    default: return 100;
    }
}

int TWeather::GetHarshness(int region) const {
    const TTerrainDef* terrain = RegionDefs.GetTerrainDef(region);
    return terrain ? terrain->GetHarshness(GetWeather(region)) : 0;
}

bool TWeather::IsIcedUp(int region) const {
    const TTerrainDef* terrain = RegionDefs.IsWaterRegion(region) ? RegionDefs.GetTerrainDef(region) : nullptr;
    const auto isClosed = [&](int weather) {
        return terrain->GetDayCostForKind(weather, Passability::Ship) >= Impassable;
    };
    return terrain && isClosed(GetWeather(region)) && !isClosed(WeatherKind::Fair);
}

int TWeather::GetFatigue(int region) const {
    const TTerrainDef* terrain = RegionDefs.GetTerrainDef(region);
    return terrain ? terrain->GetFatigueLevel(GetWeather(region)) : 0;
}

int TWeather::GetHideBonus(int region) const {
    return RegionDefs.GetHideBonus(region, GetWeather(region));
}

int TWeather::GetTerrainHarshness(int terrain, int weather) {
    const TTerrainDef* def = TerrainDefs.Get(terrain);
    return def ? def->GetHarshness(weather) : 0;
}

int TWeather::GetTerrainFatigue(int terrain, int weather) {
    const TTerrainDef* def = TerrainDefs.Get(terrain);
    return def ? def->GetFatigueLevel(weather) : 0;
}

int TWeather::WeatherNameToID(std::string_view name) {
    if (name == "Mud") return WeatherKind::Mud;
    if (name == "Snow") return WeatherKind::Snow;
    if (name == "Frozen" || name == "HarshWeather") return WeatherKind::Harsh;
    if (name == "Blizzard" || name == "VHarshWeather") return WeatherKind::VeryHarsh;
    return WeatherKind::Fair;
}

void TWeather::SetForcedWeather(int area, int turns, int weather) {
    std::erase_if(ForcedWeathers, [&](const TForcedWeather& forced) { return forced.Area == area; });
    ForcedWeathers.push_back({area, turns, weather});
}

int TWeather::GetForcedWeather(int area) const {
    for (const TForcedWeather& forced : ForcedWeathers)
        if (forced.Area == area) return forced.Weather;
    return WeatherKind::Unknown;
}

void TWeather::UpdateForcedWeather() {
    std::erase_if(ForcedWeathers, [](const TForcedWeather& forced) { return forced.TurnsLeft <= 1; });
    for (TForcedWeather& forced : ForcedWeathers) --forced.TurnsLeft;
}

std::string TWeather::GetForcedWeatherText() const {
    if (ForcedWeathers.empty()) return std::string(NoForcedWeather);
    std::string text;
    for (const TForcedWeather& forced : ForcedWeathers)
        text += Concat(forced.Area, '&', forced.TurnsLeft, '&', forced.Weather, '&');
    return text;
}

void TWeather::SetForcedWeatherText(std::string_view text) {
    ForcedWeathers.clear();
    text = Trim(text);
    if (text == NoForcedWeather || text.size() <= 1) return;
    if (const int entries = CountOf(SplitFields(text, '&')); entries % 3 != 0)
        return LogMsg({"TWeather.SetForcedWeather", "Number of entries is wrong: ", entries}, Error);
    for (Fields fields(text, '&'); !fields.AtEnd();)
        ForcedWeathers.push_back({fields.NextInt(), fields.NextInt(), fields.NextInt()});
}

void TWeather::Serialize(TBlockWriter& out) const {
    out.Begin(BlockTag);
    for (int region = 0; region < CountOf(Weathers); ++region)
        if (Weathers[region] != WeatherKind::Fair)
            out.Line(Concat(region, RegionDefs.Get(region)->Name, " = ", Weathers[region]));
    out.End(BlockTag);
}

bool TWeather::UnSerialize(LineSpan lines) {
    if (!CheckBlockTags(lines, BlockTag, {"TWeather.UnSerialize", "Error while unserializing weather patterns:"}))
        return false;
    Weathers.assign(RegionDefs.Count(), WeatherKind::Fair);
    return Guarded({"TWeather.UnSerialize", Critical}, false, [&] {
        for (const std::string_view line : lines.subspan(1, lines.size() - 2))
            if (const int region = RegionOfLine(line); region != NoUID)
                Weathers.at(region) = StrToIntDef(ValueAfter(line, '='), WeatherKind::Fair);
            else
                LogMsg({"TWeather.UnSerialize", "no UID found in string", line, "weather ignored"}, Warning);
        return true;
    });
}
