// Loads the map, ties its regions to their areas, and writes to the region files.
#include "foundation/UGuard.h"
#include "foundation/UProfiler.h"
#include "foundation/display/UMessageDlg.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UPaths.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/ULocalize.h"
#include "settings/UInterfaceSettings.h"
#include "settings/USettings.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"
#include "world/map/URegionFiles.h"

namespace {

constexpr const char* Loader = "TRegionDefs.Create";

void Attach(const TArea& area, int TRegionDef::* field, const char* complaint) {
    for (const int region : area) {
        TRegionDef* def = RegionDefs.Get(region);
        if (!def) continue;
        if (def->*field != NoUID)
            LogMsg({Loader, "Region", def->UID, def->Name, "trying to attach to area", area.Name, area.UID, complaint,
                    def->*field},
                   sysIsPrototype ? Warning : Error);
        def->*field = area.UID;
    }
}

/// Figures for whoever cuts the pictures of a compressed map.
void LogCompression(const TArea& area) {
    int minX = std::numeric_limits<int>::max(), minY = minX;
    for (const int region : area)
        if (RegionDefs.IsRegion(region)) {
            minX = std::min(minX, RegionDefs.Get(region)->PolyMinX);
            minY = std::min(minY, RegionDefs.Get(region)->PolyMinY);
        }
    LogMsg({"Area", area.UID, area.Name, "Min X / Min Y:", minX, minY, "Compression Factor",
            FormatFixed(sysMapCompressFactor / 1000.0, 3), "Compress MinX / MinY",
            Round(minX * 1000.0 / sysMapCompressFactor), Round(minY * 1000.0 / sysMapCompressFactor)});
}

void AttachRegionsTo(TArea& area) {
    if (area.Hierarchy == AreaLevel::Grand) {
        Attach(area, &TRegionDef::GrandArea, "but is already attached to the Grand Area");
    } else if (area.Hierarchy == AreaLevel::Mid) {
        Attach(area, &TRegionDef::MidArea, "but is already attached to the Mid Area");
        if (sysMapCompressFactor > 0) LogCompression(area);
    } else if (area.Hierarchy == AreaLevel::Overlay && inoReplaceOverlayFour) {
        Attach(area, &TRegionDef::OverlayArea, "but is already attached to this hierarchy -2 area: ");
    }

    if (area.Kind != AreaKind::Undecided && !area.IsTheater()) return;
    const int landRegions = area.CountLandRegions();
    area.Kind = 2 * landRegions >= area.GetCount() ? AreaKind::Land : AreaKind::Naval;
    if (area.IsTheater()) area.AllWater = landRegions == 0;
}

void RequireArea(TRegionDef& def, int TRegionDef::* field, const char* complaint) {
    if (def.IsOffMap() || def.*field != NoUID) return;
    LogMsg({Loader, "Region", def.UID, def.Name, complaint}, sysIsPrototype ? Reporting : Error);
    if (sysIsPrototype) def.*field = 0;
}

/// The rules follow links without asking whether there is a region at the end.
void DropUnknownNeighbours(TRegionDef& def) {
    const auto isUnknown = [](int region) { return !RegionDefs.IsRegion(region); };
    for (const TRegionLink& link : def.Links)
        if (isUnknown(link.UID))
            LogMsg({Loader, "Region", def.UID, def.Name, "is linked to an unknown region:", link.UID}, Error);
    std::erase_if(def.Links, [&](const TRegionLink& link) { return isUnknown(link.UID); });
    std::replace_if(def.AdjacencyList.begin(), def.AdjacencyList.end(), isUnknown, NoUID);
}

} // namespace

std::string FindRegionFile(const TRegionDef& def) {
    std::string byName = def.GetEditorFilePath();
    if (FileExists(byName)) return byName;
    std::string byNumber = JoinPath(RegionsFolder, PadLeft(Concat(def.UID), 5, '0') + "Region.rgn");
    if (FileExists(byNumber)) return byNumber;

    // The number is compared even for a single match: region 1 must not write into the file of region 12.
    for (const std::string& path : FindFiles(JoinPath(RegionsFolder, Concat(def.UID, "*.rgn")), Recurse::Yes))
        if (FirstIntInString(ExtractFileName(path)) == def.UID) return path;
    return byName;
}

void TRegionDefs::Load() {
    Load(RegionsFolder);
}

void TRegionDefs::Load(std::string_view regionsFolder) {
    Ready = false;
    Clear();
    LoadRegionDefs(regionsFolder);
    for (TRegionDef* def : *this) DropUnknownNeighbours(*def);
    LoadFromFile(JoinPath(GameDataFolder, "Map.ini"));
    if (LanguageLacksAccents())
        for (TRegionDef* def : *this) def->Name = StripAccents(def->Name);

    const TStopwatch attaching;
    for (TArea* area : Areas) AttachRegionsTo(*area);
    for (TRegionDef* def : *this) {
        RequireArea(*def, &TRegionDef::GrandArea, "is not attached to any Grand Area");
        RequireArea(*def, &TRegionDef::MidArea, "is not attached to any Mid Area");
    }
    Ready = true;
    LogMsg({"Regions(Area) Loading", attaching.Milliseconds(), "ms"});
}

void TRegionDefs::WriteRegionListCache(TRegionDef& def, std::string_view path) {
    std::optional<Lines> lines = ReadLines(path);
    if (lines) std::erase_if(*lines, [](const std::string& line) { return ContainsStr(line, "RegionList"); });

    for (int depth = 1; depth <= sysRegMaxListDepth; ++depth) {
        def.RegionListCache[depth - 1].clear();
        def.RegionListText[depth - 1] = TIntList(Search({def.UID}, depth, {})).ToStr();
        if (lines) lines->push_back(Concat("RegionList", depth, " = ", def.RegionListText[depth - 1]));
    }
    // The lists hold for this run all the same.
    if (!lines || !WriteLines(path, *lines))
        LogMsg({"TRegionDefs.WriteRegionListCache", "Unable to write", path}, Warning);
}

void TRegionDefs::EditDisplaySlot(int region, int slot, int x, int y) const {
    const TRegionDef* def = Get(region);
    if (!def) return;
    const std::string path = FindRegionFile(*def);
    if (FileExists(path))
        TFileParser::WriteValue(path, Concat("Coo", slot), Concat(x, '|', y, "|0"));
    else
        ZekShowMessage("File " + path + " does not exist, can't edit coordinate.");
}
