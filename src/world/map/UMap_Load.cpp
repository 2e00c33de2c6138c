// Reads all regions, from their files or from the one cache file, and the lanes of "Map.ini".
#include "foundation/UGuard.h"
#include "foundation/UProfiler.h"
#include "foundation/files/UFileParser.h"
#include "foundation/texts/UConvert.h"
#include "settings/USettings.h"
#include "world/map/UMap.h"

#include <ctime>

namespace {

constexpr const char* Loader = "TListRegionDefs.Create";
constexpr int SlowRegionMicroseconds = 300'000, SlowRegionsForgiven = 4;
constexpr int LongestRecordInLog = 255;
constexpr int LaneRecordLines = 5;

/// False when one of the lists is missing.
bool ReadRegionLists(TRegionDef& def, const DataFile& file) {
    for (int depth = 1; depth <= sysRegMaxListDepth; ++depth) {
        const auto text = file.Find(Concat("RegionList", depth));
        if (!text) return false;
        def.RegionListText[depth - 1] = *text;
    }
    return true;
}

/// Whatever else the machine does says nothing about a file.
std::int64_t GetProcessorMicroseconds() {
    return std::int64_t{std::clock()} * 1'000'000 / CLOCKS_PER_SEC;
}

void ReportSlowRegion(const TRegionDef& def, std::int64_t microseconds, int slowRegions) {
    LogMsg({"Regions Loading", def.UID, def.Name, microseconds, "\xB5s"});
    LogMsg({"=> WARNING, time exceeded, format possibly corrupted with commas, not dots:", def.UID, def.Name},
           FullDebug && slowRegions > SlowRegionsForgiven ? Error : Reporting);
}

struct TMapTotals {
    int Points = 0, Triangles = 0, Adjacencies = 0, JumpLinks = 0;

    void Add(const TRegionDef& def) {
        Points += CountOf(def.Polygon);
        Triangles += CountOf(def.Triangles);
        for (const int neighbour : def.AdjacencyList) Adjacencies += neighbour != NoUID;
        for (const TRegionLink& link : def.Links) JumpLinks += link.Kind != NoUID;
    }
};

} // namespace

void TMap::LoadRegionDefs(std::string_view folder) {
    sysRegMaxListDepth = std::min(sysRegMaxListDepth, MaxRegionListDepth);
    const std::string cache = JoinPath(folder, "Regions.Cached");
    if (FileExists(cache))
        LoadCachedRegions(cache);
    else
        LoadRegionFiles(folder);
}

void TMap::LoadCachedRegions(std::string_view path) {
    LogMsg({Loader, "Regions are cached."});
    Guarded(Loader, [&] {
        const DataFile cache(path);
        Lines record;
        auto readRecord = [&] {
            const std::string source = JoinLines(record).substr(0, LongestRecordInLog);
            Items.Add(std::make_unique<TRegionDef>())
                ->Read(DataFile::FromLines(std::exchange(record, {})), source, TRegionDef::From::Cache);
        };
        for (const std::string& line : cache.GetLines()) {
            if (line == "#RegionEnd#" && record.empty()) return;
            if (line == "#RegionEnd#")
                readRecord();
            else if (line != "#RegionStart#")
                record.push_back(line);
        }
        if (!Trim(JoinLines(record)).empty()) readRecord();
    });
    LogMsg({"TListRegionDefs.Create ", Count(), " Regions definitions loaded."});
    SortAndCheck();
}

void TMap::LoadRegionFiles(std::string_view folder) {
    const TStopwatch loading;
    std::vector<std::pair<TRegionDef*, std::string>> files;
    TMapTotals totals;
    bool listsComplete = true;
    int slowRegions = 0;
    for (const std::string& path : FindFiles(JoinPath(folder, "*.rgn"))) {
        const std::int64_t before = GetProcessorMicroseconds();
        const DataFile file(path);
        TRegionDef& def = *Items.Add(std::make_unique<TRegionDef>());
        Guarded(Loader, [&] { def.Read(file, path, TRegionDef::From::File); });
        files.emplace_back(&def, path);
        totals.Add(def);

        if (!sysEnableRegionSearchCache) continue;
        listsComplete = listsComplete && ReadRegionLists(def, file);
        if (const auto time = GetProcessorMicroseconds() - before; time > SlowRegionMicroseconds)
            ReportSlowRegion(def, time, ++slowRegions);
    }

    const bool inSequence = SortAndCheck();
    if (inSequence && !listsComplete)
        for (const auto& [def, path] : files) WriteRegionListCache(*def, path);

    LogMsg({"TListRegionDefs.Create ", files.size(), " Regions definitions loaded.", "PolyCount:", totals.Points,
            "TriangleCount:", totals.Triangles, "AdjacencyCount:", totals.Adjacencies,
            "JumpLinkCount:", totals.JumpLinks});
    if (inSequence) LogMsg({"Regions Loading", loading.Milliseconds(), "ms"});
}

bool TMap::SortAndCheck() {
    Items.Sort([](const TRegionDef* first, const TRegionDef* second) { return first->UID < second->UID; });
    if (CheckUIDSequence()) return true;
    LogMsg({Loader, "Regions definitions have some discrepancies, make sure that 1 - the regions UID are numbered in "
                    "sequence, 2 - Start from zero"},
           Critical);
    return false;
}

void TMap::LoadFromFile(std::string_view path) {
    SeaLanes.clear();
    LaneOrigins.clear();
    LaneDestinations.clear();
    if (!FileExists(path)) return LogMsg({"TMap.LoadFromFile", "File not found:", path}, Error);

    for (const DataFile& record : DataFile(path).Records("{ZEK_Lanes}", "{/ZEK_Lanes}")) {
        const Lines& lines = record.GetLines();
        if (CountOf(lines) != LaneRecordLines) continue;
        TLane lane{StrToIntDef(lines[1], 0), lines[2], {}};
        lane.Points.FromText(Trim(lines[3]), sysMapCoordinatesCoeff);
        if (lane.Points.empty())
            LogMsg({"TMap.LoadFromFile", "While reading ZEK lane", JoinLines(lines), "no coordinate were found."},
                   Error);
        else
            SeaLanes.push_back(std::move(lane));
    }
}
