// Writes a map in the game's formats: region files, areas, lanes and weather patterns, with their aliases.
#include "makegame/map/MapPictures.h"

#include <algorithm>

namespace makegame {

namespace {

constexpr int RegionListDepths = 9;
constexpr std::array<std::string_view, TMapPlan::WeatherCount> WeatherNames = {"Fair", "Mud", "Snow", "HarshWeather",
                                                                               "VHarshWeather"};

/// The lines of a file that is being made.
struct TText {
    TPlace Place;
    std::vector<TLine> Lines{};

    void Line(std::string text) { Lines.push_back({std::move(text), Place}); }
    void Key(const std::string& key, const std::string& value) { Line(key + " = " + value); }
    void Key(const std::string& key, int value) { Key(key, std::to_string(value)); }
    void AddTo(TGameFolder& game, const std::string& name) const { game.AddTextFile("GameData/" + name, Lines, Place); }
};

std::string Numbered(const char* key, std::size_t number) {
    return key + std::to_string(number);
}

std::string PointText(TPixel point, const std::string& decimals = "") {
    return std::to_string(point.X) + decimals + "|" + std::to_string(point.Y) + decimals + "|0" + decimals;
}

/// A crossing as one of its two regions sees it.
struct TJump {
    int To;
    std::string Terrain;
};

class TMapWriter {
public:
    TMapWriter(const TMapPlan& plan, TGameFolder& game)
        : Plan(plan), Game(game), Map(MakeShapes(plan)), Shapes(Map.Regions) {}

    void Write() {
        MakeLinks();
        for (int uid = 0; uid < std::ssize(Plan.Regions); ++uid) AddRegion(uid);
        AddAreas();
        AddLanes();
        AddWeather();
        AddSize();
        if (!Plan.Grounds.empty()) ListMapPictures(Plan, Shapes, Game.Pictures);
    }

private:
    /// In the order in which the game will find them: along the outline, then the crossings.
    void MakeLinks() {
        Links.resize(Shapes.size());
        Jumps.resize(Shapes.size());
        auto link = [&](int from, int to) {
            if (std::find(Links[from].begin(), Links[from].end(), to) == Links[from].end()) Links[from].push_back(to);
        };
        for (int uid = 0; uid < std::ssize(Shapes); ++uid)
            for (int& beyond : Shapes[uid].Beyond) {
                if (beyond >= 0 && (Plan.Regions[uid].IsOffMap() || Plan.Regions[beyond].IsOffMap())) beyond = -1;
                if (beyond >= 0) link(uid, beyond);
            }
        CheckWays();
        for (const TMapPlan::TCrossing& crossing : Plan.Crossings) {
            Game.CheckAliases({"JumpLink = " + crossing.Terrain, crossing.Place});
            for (const auto& [from, to] : {std::pair(crossing.From, crossing.To), {crossing.To, crossing.From}}) {
                link(from, to);
                Jumps[from].push_back({to, crossing.Terrain});
            }
        }
    }

    bool AreLinked(int one, int other) const { return std::ranges::count(Links[one], other) > 0; }

    /// Troops would cross the whole map in one step, ships sail over land, and trains over the sea.
    void CheckWays() const {
        if (Plan.Grounds.empty()) return;
        const auto isWater = [&](int region) { return Plan.GroundOf(region).Kind != GroundKind::Land; };
        const auto nameOf = [&](int region) { return Plan.Regions[region].Name; };
        const auto areParted = [&](int from, int to, auto by) {
            return std::ranges::any_of(Links[from], [&](int between) { return by(between) && AreLinked(between, to); });
        };
        for (const TMapPlan::TCrossing& crossing : Plan.Crossings)
            if (!areParted(crossing.From, crossing.To, isWater))
                TNotedSlips::Add(
                    {crossing.Place, "no water lies between " + nameOf(crossing.From) + " and " + nameOf(crossing.To)});
        for (const TMapPlan::TLane& lane : Plan.Lanes)
            for (std::size_t i = 1; i < lane.Regions.size() && !lane.IsLater; ++i) {
                const int from = lane.Regions[i - 1], to = lane.Regions[i];
                if (!AreLinked(from, to) && !areParted(from, to, [](int) { return true; }))
                    TNotedSlips::Add({lane.Place, nameOf(from) + " and " + nameOf(to) + " are far apart"});
                else if (lane.IsRailway ? isWater(from) || isWater(to) : !isWater(from) && !isWater(to))
                    TNotedSlips::Add({lane.Place, lane.Name + " can't run from " + nameOf(from) + " to " + nameOf(to) +
                                                      ", which is no way for " +
                                                      (lane.IsRailway ? "trains" : "ships")});
            }
    }

    /// Without these lists the game would write them into every region file at its first start.
    void WriteNearRegions(int uid, TText& text) const {
        std::vector<int> found{uid};
        std::vector<bool> seen(Links.size());
        seen[uid] = true;
        std::string list = std::to_string(uid) + "|";
        std::size_t next = 0;
        for (int depth = 1; depth <= RegionListDepths; ++depth) {
            for (const std::size_t ringEnd = found.size(); next < ringEnd; ++next)
                for (const int neighbour : Links[found[next]]) {
                    if (seen[neighbour]) continue;
                    seen[neighbour] = true;
                    found.push_back(neighbour);
                    list += std::to_string(neighbour) + "|";
                }
            text.Key(Numbered("RegionList", depth), list);
        }
    }

    void WriteShape(const TShape& shape, TText& text) const {
        const TPictureArea picture = PictureAreaOf(shape, Plan.Grid);
        text.Key("x", picture.Min.X);
        text.Key("y", picture.Min.Y);
        text.Key("xc", shape.Slots.front().X);
        text.Key("yc", shape.Slots.front().Y);
        text.Key("PolyMinX", shape.Min.X);
        text.Key("PolyMinY", shape.Min.Y);
        text.Key("PolyMaxX", shape.Max.X);
        text.Key("PolyMaxY", shape.Max.Y);
        if (shape.HarbourFacing) text.Key("SprFacing", shape.HarbourFacing);
        text.Key("DisplayNb", std::ssize(shape.Slots));
        for (std::size_t i = 0; i < shape.Slots.size(); ++i) text.Key(Numbered("Coo", i), PointText(shape.Slots[i]));
        for (std::size_t i = 0; i < shape.Outline.size(); ++i)
            text.Key(Numbered("Poly", i), PointText(shape.Outline[i]));
        for (std::size_t i = 0; i < shape.Beyond.size(); ++i) text.Key(Numbered("Adjacency", i), shape.Beyond[i]);
        for (std::size_t i = 0; i < shape.Triangles.size(); ++i) {
            const auto& [a, b, c] = shape.Triangles[i];
            text.Key(Numbered("Triangle", i), PointText(a, ".0") + "|" + PointText(b, ".0") + "|" + PointText(c, ".0"));
        }
    }

    void AddRegion(int uid) {
        const TMapPlan::TRegion& region = Plan.Regions[uid];
        TText text{region.Place};
        text.Key("UID", uid);
        text.Key("Name", region.Name);
        text.Key("TerrainType", region.Terrain);
        for (const std::string& key : region.Keys) text.Line(key);
        WriteShape(Shapes[uid], text);
        for (std::size_t i = 0; i < Jumps[uid].size(); ++i)
            text.Key(Numbered("JumpLink", i), std::to_string(Jumps[uid][i].To) + "|" + Jumps[uid][i].Terrain);
        WriteNearRegions(uid, text);

        // The map editor looks for a region's file under this name.
        text.AddTo(Game, "Regions/" + std::to_string(uid) + region.Name + ".rgn");
        Game.AddAlias("rgn" + ShortName(region.Name), uid, region.Place);
    }

    void AddAreas() {
        TText areas{Plan.Place}, infos{Plan.Place};
        const std::vector<TAreaOutline> outlines =
            Plan.Grounds.empty() ? std::vector<TAreaOutline>{} : AreaOutlines(Plan, Shapes);
        for (int uid = 0; uid < std::ssize(Plan.Areas); ++uid) {
            const TMapPlan::TArea& area = Plan.Areas[uid];
            areas.Place = infos.Place = area.Place;
            std::string members;
            for (const int subArea : area.SubAreas) members += "\xA7" + std::to_string(subArea) + "|";
            for (const int region : area.Regions) members += std::to_string(region) + "|";

            areas.Line("{Area}");
            areas.Key("UID", uid);
            areas.Key("Name", area.Name);
            areas.Key("Hierarchy", area.Level);
            areas.Key("ListParams", members);
            areas.Line("{/Area}");

            infos.Line("{Area}");
            infos.Key("UID", uid);
            infos.Key("InternalName", ShortName(area.Name));
            for (const std::string& key : area.Keys) infos.Line(key);
            if (const auto outline = std::find_if(outlines.begin(), outlines.end(),
                                                  [&](const TAreaOutline& other) { return other.Area == uid; });
                outline != outlines.end()) {
                infos.Key("OutlineImg", outline->Picture);
                infos.Key("Coo", PointText(outline->Place));
                infos.Key("Coo3", PointText(outline->Mark));
            }
            infos.Line("{/Area}");
            Game.AddAlias("area" + ShortName(area.Name), std::to_string(uid), area.Place);
        }
        areas.AddTo(Game, "Areas.ini");
        infos.AddTo(Game, "AreasExtInfos.ini");
    }

    void AddLanes() {
        TText text{Plan.Place};
        for (std::size_t i = 0; i < Plan.Lanes.size(); ++i) {
            const TMapPlan::TLane& lane = Plan.Lanes[i];
            std::string points;
            for (const TPixel point : Map.Lanes[i]) points += PointText(point) + "|";
            text.Line("{ZEK_Lanes}");
            text.Line(lane.IsRailway ? "1" : "0");
            text.Line(lane.Name);
            text.Line(points);
            text.Line("{/ZEK_Lanes}");
        }
        text.AddTo(Game, "Map.ini");
    }

    void AddWeather() {
        TText areas{Plan.Place};
        for (const TMapPlan::TClimate& climate : Plan.Climates) {
            const std::string name = ShortName(Plan.Areas[climate.Area].Name);
            areas.Line(std::to_string(climate.Area));

            TText patterns{Plan.Place};
            for (std::size_t month = 0; month < MonthNames.size(); ++month)
                for (const TMapPlan::TWeatherCategory& category : Plan.WeatherCategories) {
                    TMapPlan::TByWeather percents{};
                    for (int weather = 0; weather < TMapPlan::WeatherCount; ++weather)
                        percents[category.Becomes[weather]] += climate.Months[month][weather];
                    for (int weather = 0; weather < TMapPlan::WeatherCount; ++weather)
                        patterns.Line(name + "|" + std::string(MonthNames[month]) + "|" + category.Name + "|" +
                                      std::string(WeatherNames[weather]) + "|" + std::to_string(percents[weather]));
                }
            patterns.AddTo(Game, "Weathers/" + name + ".ini");
        }
        areas.AddTo(Game, "Weathers/WeatherAreas.ini");
    }

    void AddSize() {
        TText text{Plan.Place};
        text.Key("sysGameSimWidth", Plan.Grid.Width * Plan.Grid.CellSize);
        text.Key("sysGameSimHeight", Plan.Grid.Height * Plan.Grid.CellSize);
        Game.AddTextFile("Settings/Map.opt", text.Lines, Plan.Place);
    }

    const TMapPlan& Plan;
    TGameFolder& Game;
    TMapShapes Map;
    std::vector<TShape>& Shapes;
    std::vector<std::vector<int>> Links;
    std::vector<std::vector<TJump>> Jumps;
};

} // namespace

void AddMapFiles(const TMapPlan& plan, TGameFolder& game) {
    TMapWriter(plan, game).Write();
}

} // namespace makegame
