// Reads the grid and the tables of data/map/.
#include "makegame/map/MapPlan.h"

#include "makegame/Modules.h"

#include <algorithm>
#include <charconv>
#include <numeric>
#include <set>
#include <sstream>

namespace makegame {

namespace {

struct TRow {
    std::vector<std::string> Cells;
    TPlace Place;

    int Number(int column) const {
        const std::string& text = Cells[column];
        int value = 0;
        const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
        if (error != std::errc() || end != text.data() + text.size()) throw TSlip(Place, "no number: " + text);
        return value;
    }

    TMapPlan::TByWeather ByWeather(int firstColumn) const {
        TMapPlan::TByWeather values;
        for (int weather = 0; weather < TMapPlan::WeatherCount; ++weather)
            values[weather] = Number(firstColumn + weather);
        return values;
    }

    std::vector<std::string> KeysFrom(int column) const {
        std::vector<std::string> keys(Cells.begin() + column, Cells.end());
        for (const std::string& key : keys) SplitKeyLine({key, Place});
        return keys;
    }
};

std::vector<TRow> ReadTable(const Path& file, std::size_t columns) {
    std::vector<TRow> rows;
    for (const TLine& line : ReadLines(file)) {
        rows.push_back({Split(line.Text, ';'), line.Place});
        if (rows.back().Cells.size() < columns)
            throw TSlip(line.Place, "expected " + std::to_string(columns) + " columns, parted by \";\"");
    }
    return rows;
}

/// -1 when none has the name.
int FindByName(const auto& items, std::string_view name) {
    const auto found = std::find_if(items.begin(), items.end(), [&](const auto& item) { return item.Name == name; });
    return found == items.end() ? -1 : static_cast<int>(found - items.begin());
}

int NeedByName(const auto& items, const std::string& name, const TPlace& place) {
    const int index = FindByName(items, name);
    if (index < 0) throw TSlip(place, "unknown name: " + name);
    return index;
}

unsigned ReadColour(const std::string& text, const TPlace& place) {
    unsigned colour = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), colour, 16);
    if (text.size() != 6 || error != std::errc() || end != text.data() + text.size())
        throw TSlip(place, "a colour has six digits from 0 to F: " + text);
    return colour;
}

TGround::TMark ReadMark(const std::string& text, const TPlace& place) {
    static constexpr std::string_view Kinds[] = {"field", "grass", "tree",     "fir",  "palm",
                                                 "hill",  "peak",  "snowpeak", "reed", "dune"};
    std::istringstream words(text);
    std::string kind;
    TGround::TMark mark{};
    if (!(words >> kind >> mark.Spacing >> mark.Share) || !words.eof() || mark.Spacing < 5)
        throw TSlip(place, "expected a kind of mark, its spacing from 5 on, and its percentage: " + text);
    const auto found = std::find(std::begin(Kinds), std::end(Kinds), kind);
    if (found == std::end(Kinds)) throw TSlip(place, "there are no marks called " + kind);
    mark.Kind = static_cast<MarkKind>(found - std::begin(Kinds));
    return mark;
}

/// There the mud of open country is snow.
bool HasSnowPeaks(const TGround& ground) {
    return std::ranges::any_of(ground.Marks,
                               [](const TGround::TMark& mark) { return mark.Kind == MarkKind::SnowPeak; });
}

void ReadGrounds(const Path& file, TMapPlan& plan) {
    static constexpr std::string_view Kinds[] = {"land", "coast", "ocean", "river"};
    for (const TRow& row : ReadTable(file, 2)) {
        const auto kind = std::find(std::begin(Kinds), std::end(Kinds), row.Cells[1]);
        if (kind == std::end(Kinds)) throw TSlip(row.Place, "a terrain is land, coast, ocean or river");
        TGround& ground = plan.Grounds.emplace_back();
        ground.Terrain = row.Cells[0];
        ground.Kind = static_cast<GroundKind>(kind - std::begin(Kinds));
        if (ground.Kind != GroundKind::Land) {
            ground.Freezes = row.Cells.size() > 2;
            if (ground.Freezes && row.Cells[2] != "ice") throw TSlip(row.Place, "water has nothing more, or ice");
            continue;
        }
        if (row.Cells.size() < 5) throw TSlip(row.Place, "land also needs a colour, a percentage and marks");
        ground.Colour = ReadColour(row.Cells[2], row.Place);
        ground.Relief = row.Number(3);
        if (!row.Cells[4].empty())
            for (const std::string& mark : Split(row.Cells[4], ',')) ground.Marks.push_back(ReadMark(mark, row.Place));
    }
    for (TMapPlan::TRegion& region : plan.Regions) {
        const auto found = std::find_if(plan.Grounds.begin(), plan.Grounds.end(), [&](const TGround& ground) {
            return "$ter" + ground.Terrain == region.Terrain;
        });
        if (found == plan.Grounds.end())
            throw TSlip(region.Place, file.filename().string() + " has no row for " + region.Terrain);
        region.Ground = static_cast<int>(found - plan.Grounds.begin());
        region.HasSnow = HasSnowPeaks(*found);
    }
}

/// Gives the sign of each region, in order.
std::string ReadRegions(const Path& file, TMapPlan& plan) {
    std::string signs;
    TUniqueNames names("region");
    for (const TRow& row : ReadTable(file, 3)) {
        const std::string& sign = row.Cells[0];
        if (sign.size() != 1 || signs.find(sign) != std::string::npos)
            throw TSlip(row.Place, "a region needs one character of its own as its sign");
        signs += sign;
        names.Add(row.Cells[1], row.Place);
        plan.Regions.push_back({row.Cells[1], row.Cells[2], row.KeysFrom(3), row.Place});
    }
    return signs;
}

void ReadGrid(const Path& file, const std::string& signs, TGrid& grid) {
    for (const TLine& line : ReadLines(file)) {
        const int width = static_cast<int>(line.Text.size());
        if (grid.Height++ == 0) grid.Width = width;
        if (width != grid.Width) throw TSlip(line.Place, "the row is not as long as the first");
        for (const char sign : line.Text) {
            const std::size_t region = signs.find(sign);
            if (region == std::string::npos) throw TSlip(line.Place, "no region has the sign " + std::string(1, sign));
            grid.Cells.push_back(static_cast<int>(region));
        }
        grid.Rows.push_back(line.Place);
    }
}

bool Holds(const TMapPlan& plan, int area, int wanted, std::size_t depth = 0) {
    return depth <= plan.Areas.size() && std::ranges::any_of(plan.Areas[area].SubAreas, [&](int part) {
               return part == wanted || Holds(plan, part, wanted, depth + 1);
           });
}

void AddRegionsOf(const TMapPlan& plan, int area, std::set<int>& regions) {
    regions.insert(plan.Areas[area].Regions.begin(), plan.Areas[area].Regions.end());
    for (const int part : plan.Areas[area].SubAreas) AddRegionsOf(plan, part, regions);
}

/// A region lies in one mid area and in one theatre.
void CheckLevels(const TMapPlan& plan) {
    std::map<std::pair<int, int>, std::string> known; ///< by the level and the region
    for (std::size_t index = 0; index < plan.Areas.size(); ++index) {
        const TMapPlan::TArea& area = plan.Areas[index];
        std::set<int> regions;
        if (area.Level >= 0) AddRegionsOf(plan, static_cast<int>(index), regions);
        for (const int region : regions)
            if (const auto [other, isNew] = known.emplace(std::pair(area.Level, region), area.Name); !isNew)
                throw TSlip(area.Place, plan.Regions[region].Name + " lies in " + other->second +
                                            " already, which is an area of the same level");
    }
}

void ReadAreas(const Path& file, TMapPlan& plan) {
    const std::vector<TRow> rows = ReadTable(file, 3);
    for (const TRow& row : rows)
        plan.Areas.push_back({row.Cells[0], row.Number(1), {}, {}, row.KeysFrom(3), row.Place});

    // An area may be made of areas that stand after it.
    for (std::size_t index = 0; index < rows.size(); ++index) {
        TMapPlan::TArea& area = plan.Areas[index];
        const std::vector<std::string> members = Split(rows[index].Cells[2], ',');
        for (const std::string& member : members) {
            if (std::ranges::count(members, member) > 1) throw TSlip(area.Place, member + " stands here twice");
            if (const int region = FindByName(plan.Regions, member); region >= 0)
                area.Regions.push_back(region);
            else
                area.SubAreas.push_back(NeedByName(plan.Areas, member, area.Place));
        }
    }
    for (std::size_t index = 0; index < plan.Areas.size(); ++index)
        if (Holds(plan, static_cast<int>(index), static_cast<int>(index)))
            throw TSlip(plan.Areas[index].Place, "the area is a part of itself");
    CheckLevels(plan);
}

void ReadCrossings(const Path& file, TMapPlan& plan) {
    TUniqueNames pairs("crossing");
    for (const TRow& row : ReadTable(file, 3)) {
        const int from = NeedByName(plan.Regions, row.Cells[0], row.Place),
                  to = NeedByName(plan.Regions, row.Cells[1], row.Place);
        const auto& [first, last] = std::minmax(from, to);
        pairs.Add(plan.Regions[first].Name + " - " + plan.Regions[last].Name, row.Place);
        plan.Crossings.push_back({from, to, row.Cells[2], row.Place});
    }
}

void ReadLanes(const Path& file, TMapPlan& plan) {
    for (const TRow& row : ReadTable(file, 3)) {
        TMapPlan::TLane lane{row.Cells[0] == "Railway", row.Cells[1], {}, false, false, row.Place};
        if (!lane.IsRailway && row.Cells[0] != "Sea") throw TSlip(row.Place, "expected Sea or Railway");
        for (const std::string& region : Split(row.Cells[2], ','))
            lane.Regions.push_back(NeedByName(plan.Regions, region, row.Place));
        plan.Lanes.push_back(std::move(lane));
    }
}

/// Between all neighbours on land that the table leaves out, so that every railway that is built shows.
void AddLaterRailways(TMapPlan& plan) {
    if (plan.Grounds.empty()) return;
    std::set<std::pair<int, int>> seen;
    for (const TMapPlan::TLane& lane : plan.Lanes)
        for (std::size_t i = 0; lane.IsRailway && i + 1 < lane.Regions.size(); ++i)
            seen.insert(std::minmax(lane.Regions[i], lane.Regions[i + 1]));
    const auto isLand = [&](int region) {
        return region >= 0 && !plan.Regions[region].IsOffMap() && plan.GroundOf(region).Kind == GroundKind::Land;
    };
    const auto add = [&](int one, int other) {
        if (one == other || !isLand(one) || !isLand(other) || !seen.insert(std::minmax(one, other)).second) return;
        plan.Lanes.push_back({true, plan.Regions[one].Name + " Railway", {one, other}, true, false});
    };
    for (int y = 0; y < plan.Grid.Height; ++y)
        for (int x = 0; x < plan.Grid.Width; ++x) {
            add(plan.Grid.At(x, y), plan.Grid.At(x + 1, y));
            add(plan.Grid.At(x, y), plan.Grid.At(x, y + 1));
        }
}

void ReadClimates(const Path& file, TMapPlan& plan) {
    const std::vector<TRow> rows = ReadTable(file, 2 + TMapPlan::WeatherCount);
    for (std::size_t index = 0; index < rows.size(); ++index) {
        const TRow& row = rows[index];
        const std::size_t month = index % MonthNames.size();
        const int area = NeedByName(plan.Areas, row.Cells[0], row.Place);
        if (month == 0) plan.Climates.push_back({area});
        if (area != plan.Climates.back().Area || row.Cells[1] != MonthNames[month])
            throw TSlip(row.Place, "expected " + std::string(MonthNames[month]) + ": an area has twelve rows in order");

        const TMapPlan::TByWeather& percents = plan.Climates.back().Months[month] = row.ByWeather(2);
        if (std::accumulate(percents.begin(), percents.end(), 0) != 100)
            throw TSlip(row.Place, "the percentages do not add up to 100");
    }
    if (rows.size() % MonthNames.size() != 0) throw TSlip(rows.back().Place, "months are missing after this one");
}

void ReadWeatherCategories(const Path& file, TMapPlan& plan) {
    for (const TRow& row : ReadTable(file, 1 + TMapPlan::WeatherCount)) {
        plan.WeatherCategories.push_back({row.Cells[0], row.ByWeather(1)});
        for (const int weather : plan.WeatherCategories.back().Becomes)
            if (weather < 0 || weather >= TMapPlan::WeatherCount) throw TSlip(row.Place, "a weather is 0 to 4");
    }
}

/// Without a climate a region would have fair weather for good.
void SpreadClimates(TMapPlan& plan) {
    std::vector<bool> hasClimate(plan.Regions.size(), plan.Climates.empty());
    constexpr int snow = 2;
    for (const TMapPlan::TClimate& climate : plan.Climates) {
        const bool hasSnow =
            std::ranges::any_of(climate.Months, [](const TMapPlan::TByWeather& month) { return month[snow] > 0; });
        for (std::size_t index = 0; index < plan.Areas.size(); ++index) {
            const int area = static_cast<int>(index);
            if (area != climate.Area && !Holds(plan, climate.Area, area)) continue;
            for (const int region : plan.Areas[index].Regions) {
                hasClimate[region] = true;
                plan.Regions[region].HasSnow |= hasSnow;
            }
        }
    }
    for (std::size_t index = 0; index < plan.Regions.size(); ++index)
        if (!hasClimate[index] && !plan.Regions[index].IsOffMap())
            throw TSlip(plan.Regions[index].Place,
                        "areas.txt has this region in no area, or in none to which climate.txt gives weather");
}

void FindSettlements(const Path& scenarios, TMapPlan& plan) {
    const std::map<std::string, TSettlement> settlements = ReadSettlements(scenarios);
    for (TMapPlan::TRegion& region : plan.Regions)
        if (const auto found = settlements.find(ShortName(region.Name)); found != settlements.end()) {
            region.Nation = found->second.Nation;
            if (region.Nation.empty()) region.Colonist = found->second.Builder;
            region.HasTown = found->second.HasTown;
            region.HasHarbour = found->second.HasHarbour;
            region.HasRailway = found->second.HasRailway;
        }
    const auto hasRailway = [&](int region) { return plan.Regions[region].HasRailway; };
    for (TMapPlan::TLane& lane : plan.Lanes)
        lane.HasTrains = lane.IsRailway && (!lane.IsLater || std::ranges::all_of(lane.Regions, hasRailway));
}

} // namespace

bool TMapPlan::TRegion::IsOffMap() const {
    return std::any_of(Keys.begin(), Keys.end(), [&](const std::string& line) {
        const TKeyLine key = SplitKeyLine({line, Place});
        return UpperCased(key.Key) == "KIND" && key.Value == "1";
    });
}

std::string ShortName(std::string_view name) {
    std::string shortName;
    for (std::size_t index = 0; index < name.size(); ++index) {
        const std::string_view letter = name.substr(index, 1);
        const bool beginsWord = index > 0 && name[index - 1] == ' ';
        if (IsNameChar(letter[0])) shortName += beginsWord ? UpperCased(letter) : letter;
    }
    return shortName;
}

TMapPlan ReadMapPlan(const Path& folder) {
    TMapPlan plan;
    plan.Place = {(folder / "grid.txt").string()};
    ReadGrid(folder / "grid.txt", ReadRegions(folder / "regions.txt", plan), plan.Grid);
    ReadGrounds(folder / "ground.txt", plan);
    ReadAreas(folder / "areas.txt", plan);
    ReadCrossings(folder / "crossings.txt", plan);
    ReadLanes(folder / "lanes.txt", plan);
    AddLaterRailways(plan);
    ReadClimates(folder / "climate.txt", plan);
    SpreadClimates(plan);
    ReadWeatherCategories(folder / "terrain-weather.txt", plan);
    FindSettlements(folder.parent_path() / "scenarios", plan);
    for (const TLine& line : ReadLines(folder / "title.txt")) plan.Title.push_back(line.Text);
    if (plan.Title.size() != 3) throw TSlip({(folder / "title.txt").string()}, "the title of the map has three lines");
    return plan;
}

void AddMap(const Path& folder, TGameFolder& game) {
    if (is_directory(folder)) AddMapFiles(ReadMapPlan(folder), game);
}

} // namespace makegame
