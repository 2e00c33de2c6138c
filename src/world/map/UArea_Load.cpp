// Reads "Areas.ini" and "AreasExtInfos.ini".
#include "foundation/UProfiler.h"
#include "foundation/files/UDataFaults.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/UConvert.h"
#include "settings/USettings.h"
#include "world/map/UArea.h"

namespace {

constexpr const char* Loader = "TAreas.Create";
constexpr int AreaRecordLines = 6;
constexpr char SubAreaMark = '\xA7';
constexpr int NoThirdPlace = -1000;
/// Far above any map.
constexpr int MostRegions = 1 << 20;
/// On average. Areas that include each other many times over would fill the memory.
constexpr int MostInclusionsPerArea = 4;

std::vector<DataFile> ReadAreaRecords(std::string_view path) {
    return DataFile(path).Records("{Area}", "{/Area}");
}

std::unique_ptr<TArea> ReadArea(const DataFile& record, int number) {
    auto area = std::make_unique<TArea>();
    if (record.Int("UID", NoUID) != number)
        LogMsg({Loader, "Erroneous UID for record", number, "found", record.GetLines()[1], "data corrected to", number},
               Error);
    area->UID = number;
    area->Name = record.Text("Name");
    area->Hierarchy = record.Int("Hierarchy", -1);
    if (area->Hierarchy > AreaLevel::Grand) {
        LogMsg({Loader, "Too high Hierarchy level for Area", area->UID, area->Name, "Data corrected to", 1}, Error);
        area->Hierarchy = AreaLevel::Grand;
    }
    area->ListText = record.Text("ListParams");
    TFileParser::ParseLine(area->ListText);
    return area;
}

void ReadExtendedInfos(TArea& area, const DataFile& record) {
    area.Color = StrToRGBA(record.Text("Color"));
    area.InternalName = record.Text("InternalName", area.Name);
    area.Kind = record.Int("Kind", AreaKind::Undecided, AreaKind::Land);
    const std::string harshness = record.Text("OverallHarshness");
    area.OverallHarshness = GetIntField(harshness, 1);
    area.Southern = SameText(Trim(GetField(harshness, 2)), "SOUTH");
    area.OutlineImg = record.Text("OutlineImg");
    area.MedOutlineImg = record.Text("MedOutlineImg");
    area.SmlOutlineImg = record.Text("SmlOutlineImg");
    area.CachePriority = record.Int("CachePriority");
    area.Name = record.Text("FullName", area.Name);
    if (const auto place = record.Find("Coo")) {
        area.CooX = GetIntField(*place, 1);
        area.CooY = GetIntField(*place, 2);
    }
    const auto thirdPlace = record.Find("Coo3");
    area.Coo3X = thirdPlace ? GetIntField(*thirdPlace, 1) : NoThirdPlace;
    area.Coo3Y = thirdPlace ? GetIntField(*thirdPlace, 2) : NoThirdPlace;
}

/// Writes out one area with all that it includes. `open` holds the areas whose inclusion is under way.
void Expand(const TAreas& areas, std::vector<int>& open, TArea& target, std::string& text, int& inclusionsLeft) {
    const int index = open.back();
    for (const std::string_view field : Fields(areas.Get(index)->ListText)) {
        const std::size_t mark = field.find(SubAreaMark);
        if (mark == field.npos) {
            text.append(field).append("|");
            continue;
        }
        const std::string_view reference = Trim(field.substr(mark + 1));
        const std::optional<int> subArea = ParseInt(reference);
        if (!subArea) {
            LogMsg({Loader, reference, "is not a numeric"}, Error);
        } else if (!areas.IsArea(*subArea) || Contains(open, *subArea)) {
            LogMsg({"TAreas.Create, sub-area", *subArea, "is out of bounds, in area", index, areas.Get(index)->Name},
                   Error);
        } else if (--inclusionsLeft < 0) {
            if (inclusionsLeft == -1) LogMsg({Loader, "Too many sub-areas in area", target.UID, target.Name}, Error);
        } else {
            target.SubAreas.AddUnique(*subArea);
            open.push_back(*subArea);
            Expand(areas, open, target, text, inclusionsLeft);
            open.pop_back();
        }
    }
}

void ReadRegions(TArea& area, int index) {
    if (std::any_of(area.ListText.begin(), area.ListText.end(), [](char c) { return c >= 'A' && c <= 'Z'; }))
        LogMsg({Loader, index, area.Name,
                "has unconverted alias(es). Check that all regions in Areas.ini are correct.\n\r", area.ListText},
               Error);
    area.ReadFrmStr(area.ListText);
}

} // namespace

void TAreas::Load() {
    LoadFromFile(AreasFile, AreasExtInfosFile);
}

void TAreas::LoadFromFile(std::string_view areasPath, std::string_view extendedInfosPath) {
    const TStopwatch loading;
    Clear();
    if (!FileExists(areasPath)) {
        NoteMissing(areasPath);
        return LogMsg({Loader, "File not found:", areasPath}, Critical);
    }

    const std::vector<DataFile> records = ReadAreaRecords(areasPath);
    for (int number = 0; number < CountOf(records); ++number)
        if (const int lines = CountOf(records[number].GetLines()); lines == AreaRecordLines)
            Add(ReadArea(records[number], number));
        else
            LogMsg({Loader, "Found", lines, "fields, expected:", AreaRecordLines, "in file:", areasPath,
                    "record:", number},
                   Critical);

    ResolveSubAreas();
    for (int index = 0; index < Count(); ++index) ReadRegions(*Items[index], index);
    LoadExtendedInfos(extendedInfosPath);
    FillRegionCachePriorities();

    for (int index = 0; index < Count(); ++index)
        if (Items[index]->UID != index)
            return LogMsg({"TAreas.LoadFromFile", "Areas definitions have some discrepancies, make sure that 1 - the "
                                                  "factions UID are numbered in sequence, 2 - Start from zero"},
                          Critical);
    LogMsg({"Areas Loading", loading.Milliseconds(), "ms"});
}

void TAreas::ResolveSubAreas() {
    Lines expanded(Count());
    for (int index = 0; index < Count(); ++index) {
        std::vector<int> open{index};
        int inclusionsLeft = MostInclusionsPerArea * Count();
        Expand(*this, open, *Items[index], expanded[index], inclusionsLeft);
    }
    for (int index = 0; index < Count(); ++index) Items[index]->ListText = std::move(expanded[index]);
}

void TAreas::LoadExtendedInfos(std::string_view path) {
    std::vector<DataFile> records;
    if (FileExists(path))
        records = ReadAreaRecords(path);
    else {
        NoteMissing(path);
        LogMsg({Loader, "File not found:", path}, Error);
    }

    bool anyNotLand = false, anyHarsh = false;
    for (int number = 0; number < std::min(CountOf(records), Count()); ++number) {
        const DataFile& record = records[number];
        TArea* area = Items.TryGet(record.Int("UID", NoUID));
        if (!area) {
            LogMsg({Loader, "Erroneous UID (alias parsed incorrectly?) in ", JoinLines(record.GetLines())}, Error);
            continue;
        }
        ReadExtendedInfos(*area, record);
        anyNotLand = anyNotLand || area->Kind != AreaKind::Land;
        anyHarsh = anyHarsh || area->OverallHarshness != 0;
    }

    if (FullDebug && !anyNotLand)
        LogMsg({"TAreas.LoadExtendedInfos",
                "No area is of the Naval kind, this sounds suspicious! (Kind = 2 in the Ext infos file)"});
    if (FullDebug && !anyHarsh)
        LogMsg({"TAreas.LoadExtendedInfos", "No theaters have a OverallHarshness defined, this sounds suspicious! "
                                            "(used to help the AI for some missions)"});
}

void TAreas::FillRegionCachePriorities() {
    int highestRegion = NoUID;
    for (const TArea* area : Items)
        for (const int region : *area)
            if (region < MostRegions) highestRegion = std::max(highestRegion, region);
    RegionCachePriority.assign(std::size_t(highestRegion) + 1, 0);
    for (const TArea* area : Items)
        if (area->Hierarchy == AreaLevel::Mid)
            for (const int region : *area) SetRegionCachePriority(region, area->CachePriority);
}
