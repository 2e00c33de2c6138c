// The map is laid like bricks, with four continents in it. Nations and areas take their regions in turn from one
// list, in which neighbours stand close together.
#include "makegame/ScaleWorld.h"

#include "makegame/Modules.h"
#include "makegame/map/MapPlan.h"

#include <cmath>
#include <fstream>
#include <random>
#include <span>

namespace makegame {

namespace {

constexpr int BrickHeight = 3, MidAreaSize = 10, SeaAreaSize = 40, TheaterCount = 12, ClimateCount = 6;
constexpr int SeaShare = 40;       ///< percent of the regions
constexpr int FewestRegions = 100; ///< below, the continents leave no room for a sea

enum class NationKind { Major, Minor, Unstable, Tribal };

class TScaleWorld {
public:
    TScaleWorld(const TWorldSize& size, const TMapPlan& sample) : Size(size), Sample(sample), Dice(size.Seed) {
        if (size.Nations < 2 || size.Regions < std::max(FewestRegions, 20 * size.Nations) || size.Nations > 26 * 26)
            throw std::runtime_error("A world needs 2 to 676 nations, 20 regions for each, and 100 in all.");
        Plan.Place = sample.Place;
        Plan.WeatherCategories = sample.WeatherCategories;
        LayBricks();
        ListLand();
        AddAreas();
        AddClimates();
    }

    const TMapPlan& Map() const { return Plan; }

    /// Replaces what the copy of the sample's sources says of its own map.
    void WriteSources(const Path& data) {
        for (const Path& scenario : ListSources(data / "scenarios")) {
            if (scenario.extension() != ".ini") continue;
            remove(scenario);
            RemoveEvents(data / "files/Events" / (scenario.stem().string() + ".sct"));
        }
        WriteSampleNames(std::ofstream(data / "aliases/Absent.ini"));
        WriteNations(std::ofstream(data / "lists/Factions.txt", std::ios::app));
        std::ofstream(data / "files/GameData/TradeAreas.ini") << TradeAreas;
        std::ofstream(data / "files/GameData/ColonialAreas.ini") << ColonialAreas;
        WriteScenario(std::ofstream(data / "scenarios/World.ini"));
        ShowFlatRegions(data / "settings/Interface.opt");
    }

private:
    /// With the files that are parts of it.
    static void RemoveEvents(const Path& events) {
        std::ifstream file(events);
        for (std::string line; std::getline(file, line);)
            if (Path(line).extension() == ".sct") RemoveEvents(events.parent_path() / line);
        remove(events);
    }

    int Roll(int sides) { return static_cast<int>(Dice() % sides); }

    // --- The map
    void LayBricks() {
        Rows = static_cast<int>(std::lround(std::sqrt(Size.Regions * 0.8)));
        Columns = Size.Regions / Rows;
        TGrid& grid = Plan.Grid;
        grid = {Columns * 16 / 5, Rows * BrickHeight, 64, {}};
        for (int row = 0; row < Rows; ++row) {
            std::vector<int> cells;
            for (int column = 0; column < Columns; ++column) {
                const int end = column + 1 == Columns ? grid.Width : (column + 1) * grid.Width / Columns - Roll(2);
                cells.resize(end, row * Columns + column);
                AddRegion(column, row);
            }
            for (int line = 0; line < BrickHeight; ++line)
                grid.Cells.insert(grid.Cells.end(), cells.begin(), cells.end());
        }
    }

    bool IsLand(int column, int row) const {
        const double coast = (1 - std::sqrt(1 - SeaShare / 100.0)) / 2;
        const auto inland = [&](int place, int count) {
            const double part = std::fmod(2 * (place + 0.5) / count, 1);
            return part > coast && part < 1 - coast;
        };
        return inland(column, Columns) && inland(row, Rows);
    }

    bool IsCoast(int region) const {
        const int column = region % Columns, row = region / Columns;
        const bool land = IsLand(column, row);
        return IsLand(column + 1, row) != land || IsLand(std::abs(column - 1), row) != land ||
               IsLand(column, row + 1) != land || IsLand(column, std::abs(row - 1)) != land;
    }

    void AddRegion(int column, int row) {
        static const char* const Grounds[] = {"Clear", "Clear",  "Prairie", "Prairie",
                                              "Wood",  "Forest", "Hills",   "Mountain"};
        const int uid = row * Columns + column;
        const char* terrain = IsLand(column, row) ? Grounds[Roll(std::size(Grounds))]
                              : IsCoast(uid)      ? "CoastalWaters"
                                                  : "Ocean";
        Plan.Regions.push_back({RegionName(uid), std::string("$ter") + terrain, {}, Plan.Place});
        if (!IsLand(column, row)) Seas.push_back(uid);
    }

    /// Continent by continent, in strips of four rows that are walked to and fro.
    void ListLand() {
        constexpr int StripRows = 4;
        for (int continent = 0; continent < 4; ++continent) {
            const int left = continent % 2 * Columns / 2, right = (continent % 2 + 1) * Columns / 2;
            const int bottom = (continent / 2 + 1) * Rows / 2;
            int top = continent / 2 * Rows / 2;
            while (!IsLand((left + right) / 2, top)) ++top;
            for (bool back = false; top < bottom; top += StripRows, back = !back)
                for (int step = 0; step < right - left; ++step)
                    for (int row = top; row < std::min(top + StripRows, bottom); ++row)
                        if (const int column = back ? right - 1 - step : left + step; IsLand(column, row))
                            Land.push_back(row * Columns + column);
        }
    }

    static std::span<const int> Share(const std::vector<int>& all, int index, int shares) {
        return {all.begin() + index * std::ssize(all) / shares, all.begin() + (index + 1) * std::ssize(all) / shares};
    }

    int AddArea(int level, std::span<const int> regions, std::span<const int> areas,
                std::vector<std::string> keys = {}) {
        const int uid = std::ssize(Plan.Areas);
        Plan.Areas.push_back({"Area " + std::to_string(uid),
                              level,
                              {regions.begin(), regions.end()},
                              {areas.begin(), areas.end()},
                              std::move(keys),
                              Plan.Place});
        return uid;
    }

    std::vector<int> AddMidAreas(const std::vector<int>& regions, int size) {
        std::vector<int> areas;
        for (int index = 0, count = std::max<int>(1, std::ssize(regions) / size); index < count; ++index)
            areas.push_back(AddArea(0, Share(regions, index, count), {}));
        return areas;
    }

    void AddAreas() {
        AddArea(-1, {}, {});
        const std::vector<int> lands = AddMidAreas(Land, MidAreaSize), seas = AddMidAreas(Seas, SeaAreaSize);
        std::vector<int> theaters{AddArea(1, {}, seas, {"Kind = 2"})};
        for (int index = 0, count = std::min<int>(TheaterCount, lands.size()); index < count; ++index) {
            theaters.push_back(AddArea(1, {}, Share(lands, index, count)));
            TradeAreas +=
                std::to_string(theaters.back()) + "|" + std::to_string(Share(Seas, index, count).back()) + "\n";
        }
        Plan.Areas.front().SubAreas = theaters;
        for (int nation = 0; nation < Size.Nations; ++nation)
            if (KindOf(nation) == NationKind::Tribal)
                ColonialAreas += std::to_string(AddArea(-1, LandOf(nation), {})) + "|" +
                                 std::to_string(LandOf(nation).front()) + "\n";
    }

    void AddClimates() {
        std::vector<int> all;
        for (int region = 0; region < std::ssize(Plan.Regions); ++region) all.push_back(region);
        for (int band = 0; band < ClimateCount; ++band)
            Plan.Climates.push_back({AddArea(-1, Share(all, band, ClimateCount), {}),
                                     Sample.Climates[band * Sample.Climates.size() / ClimateCount].Months});
    }

    static std::string RegionName(int uid) { return "R" + std::to_string(uid); }

    /// Nobody paints this map.
    static void ShowFlatRegions(const Path& settings) {
        constexpr std::string_view key = "UseTexOnly = ";
        std::string text = ReadBytes(settings);
        text.at(text.find(key) + key.size()) = '1';
        std::ofstream(settings) << text;
    }

    // --- The nations: of every 30, four are major, six unstable and five tribal
    static NationKind KindOf(int nation) {
        constexpr std::string_view Kinds = "011213101213121031213101213121";
        return static_cast<NationKind>(Kinds[nation % Kinds.size()] - '0');
    }

    static std::string TagOf(int nation) {
        return {'A', static_cast<char>('A' + nation / 26), static_cast<char>('A' + nation % 26)};
    }

    std::span<const int> LandOf(int nation) const { return Share(Land, nation, Size.Nations); }

    /// The definitions name places of the sample's map.
    void WriteSampleNames(std::ofstream out) const {
        for (const auto& region : Sample.Regions)
            out << "$rgn" << ShortName(region.Name) << " = " << Land.front() << "\n";
        for (const auto& area : Sample.Areas) out << "$area" << ShortName(area.Name) << " = 0\n";
    }

    void WriteNations(std::ofstream out) const {
        for (int nation = 0; nation < Size.Nations; ++nation) {
            const std::string tag = TagOf(nation);
            out << "\n== " << tag << " : CDV\nFactionTag = " << tag << "\nNativeTag = " << tag
                << "|CDV|CMN\nName = " << tag << "\nShortName = " << tag
                << "\nKind = " << static_cast<int>(KindOf(nation))
                << "\nIsMajor = " << (KindOf(nation) == NationKind::Major) << "\n";
        }
    }

    // --- The scenario
    void WriteScenario(std::ofstream out) {
        out << "StartEvent = Setup|1|0|NULL|NULL|NULL|NULL\nActions\nTurnsPerYear = 12\nScenStart = 1001/06/01\n"
               "ScenEnd = 1010/12/01\nScenName = World.scn\nScenDispName = World\nSide1 = AAA\nSide2 = AAB\n"
               "CreateFaction = NON\nCreateFaction = REB\nNobody.inc\n";
        for (int nation = 0; nation < Size.Nations; ++nation) out << "CreateFaction = " << TagOf(nation) << "\n";
        for (int nation = 0; nation < Size.Nations; ++nation) {
            WriteState(out, nation);
            WriteLands(out, nation);
            WriteForces(out, nation);
        }
        for (int nation = 0; nation + 1 < Size.Nations; nation += 2)
            out << "SelectFaction = " << TagOf(nation) << "\nAddDiploItem = " << TagOf(nation + 1)
                << "|$dplWar\nSetFacRelationships = " << TagOf(nation + 1) << "|-100\n";
        out << "SetAllRegionsToDefaultOwner\nEndEvent\n";
    }

    void WriteState(std::ostream& out, int nation) const {
        static const char* const Rulers[] = {"MajorRegent", "MinorRegent", "UnstableRegent", "TribalElders"};
        static const char* const Cabinets[] = {"MajorCabinet", "MinorCabinet", "UnstableCabinet", "TribalCouncil"};
        const int kind = static_cast<int>(KindOf(nation));
        const int rival = std::min(nation ^ 1, Size.Nations - 1);
        out << "SelectFaction = " << TagOf(nation) << "\nAddRulerToFac = $rul" << Rulers[kind]
            << "|$postRuler\nAddRulerToFac = $rul" << Cabinets[kind]
            << "|$postCabinet\nSetCapitals = " << LandOf(nation).front() << "|2\nObjectives = " << LandOf(rival).front()
            << "|5\nSetWinLevel = 999\nScenVictoryCond = None\nSetRegionsAllKnown\nChangeFacMorale = "
               "100\nChangeVPCount = 100\n"
               "ChangeMoneyPool = 2000\nChangeConscriptPool = 200\nChangeWSUPool = 200\nSetFacMaxEntrench = 4\n"
               "SetTaxes = NULL|$taxCensus|20|$taxExcise|10\nSetUnitPoolInfos = $uniMixedBrigade|999\n"
               "SetTrsAssetsInfos = $uniArmouredTrain|$uniGunboats|$uniSupplyTrain|$uniTransports\n";
    }

    void WriteLands(std::ostream& out, int nation) {
        for (const int region : LandOf(nation)) {
            const std::string name = RegionName(region);
            const bool isCapital = region == LandOf(nation).front();
            const char* stronghold = IsCoast(region) ? ", Harbor 2" : Roll(8) == 0 ? ", Fort" : "";
            out << "@land " << name << " ; 90 ; 50 ; Road ; " << (isCapital ? 5 : Roll(2)) << "\n@people " << name
                << " ; 0 500 100 50 8 2 ; 60 ; 35 ; Westlander 100 ; Hearth 100\n@works " << name << " ; City "
                << (isCapital ? 8 : 2 + Roll(3)) << stronghold << (Roll(4) == 0 ? ", GrainFarm" : "") << " ; Grain 2\n";
        }
    }

    /// Ten elements in a land force. Of a hundred forces six are fleets, where there is a harbour, and one flies.
    void WriteForces(std::ostream& out, int nation) {
        const std::span<const int> land = LandOf(nation);
        std::vector<int> harbors;
        for (const int region : land)
            if (IsCoast(region)) harbors.push_back(region);

        const int count = (nation + 1) * Size.Groups / Size.Nations - nation * Size.Groups / Size.Nations;
        for (int index = 0; index < count; ++index) {
            const int lot = Roll(100);
            const bool isFleet = lot < 6 && !harbors.empty();
            const int region = isFleet ? harbors[Roll(std::ssize(harbors))] : land[Roll(std::ssize(land))];
            const char* force = isFleet          ? "sea ; Frigates, Transports"
                                : lot == 99      ? "land ; Airfield, FighterWing"
                                : index % 8 == 0 ? "land ; General, MixedBrigade 2"
                                                 : "land ; MixedBrigade 2";
            out << "@force " << RegionName(region) << " ; ; " << force << "\n";
        }
    }

    TWorldSize Size;
    const TMapPlan& Sample;
    std::mt19937 Dice;
    TMapPlan Plan;
    int Rows = 0, Columns = 0;
    std::vector<int> Land, Seas;
    std::string TradeAreas, ColonialAreas;
};

} // namespace

TGameFolder MakeScaleWorld(const Path& data, const Path& work, const TWorldSize& size) {
    const TMapPlan sample = ReadMapPlan(data / "map");
    TScaleWorld world(size, sample);
    remove_all(work);
    create_directories(work);
    copy(data, work, std::filesystem::copy_options::recursive);
    remove_all(work / "map");
    world.WriteSources(work);

    TGameFolder game;
    AddMapFiles(world.Map(), game);
    return MakeGame(work, std::move(game));
}

} // namespace makegame
