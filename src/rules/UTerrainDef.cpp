// Reading terrains, and the values that movement and battles ask of them.
#include "rules/UTerrainDef.h"

#include "foundation/UGlobConst.h"
#include "foundation/files/UDataFaults.h"
#include "foundation/files/UPaths.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/maths/URepeats.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/ULocalize.h"
#include "settings/USettings.h"

namespace {

constexpr TDefListInfo ListInfo{
    .Loader = "TTerrainDefs.Create",
    .Extension = "ter",
    .BadUID = "Terrain UID is not a numeric in file",
    .SkipsBadUID = true,
    .Loaded = " Terrains definitions loaded, out of ",
    .Files = " terrains files.",
};

/// By MoveType. The last two are crossed: so the terrains of all games have them.
constexpr std::array<std::string_view, TTerrainDef::MoveTypeCount> DayCostKeys = {
    "Ranger", "LitFoot", "MedFoot",  "HvyFoot", "MedHorse", "HvyHorse", "Wheeled",
    "Ocean",  "Shallow", "AllWater", "Coastal", "LitHorse", "Tracked",  "RailRoad"};

constexpr int ImpassableInFiles = -999;
/// A round of battle goes through every range from there down.
constexpr int LongestRange = 999;

TTerrainDef::TBySubType ReadBySubType(const DataFile& record, std::string_view key, int fallback) {
    TTerrainDef::TBySubType values;
    for (int subType = 0; subType < CountOf(values); ++subType)
        values[subType] = record.Int(Concat(key, subType), fallback);
    return values;
}

TTerrainDef::TRow ReadRow(const DataFile& record) {
    TTerrainDef::TRow row;
    for (int moveType = 0; moveType < CountOf(DayCostKeys); ++moveType) {
        const int days = record.Int(DayCostKeys[moveType], Impassable, NotANumber);
        row.DayCosts[moveType] = days == ImpassableInFiles ? Impassable : days;
    }
    row.ATKFire = ReadBySubType(record, "ATKFire", 100);
    row.DEFFire = ReadBySubType(record, "DefFire", 100);
    row.ATKProt = ReadBySubType(record, "ATKProt", 0);
    row.DEFProt = ReadBySubType(record, "DEFProt", 0);
    row.ATKTQ = ReadBySubType(record, "ATKTQ", 0);
    row.DEFTQ = ReadBySubType(record, "DEFTQ", 0);
    row.HideBonus = record.Int("HideBonus");
    row.RangeMod = record.Int("RangeMod");
    row.MaxRange = std::min(record.Int("MaxRange", 99), LongestRange);
    row.Supply = record.Int("Supply", 3);
    row.Harshness = record.Int("Harshness");
    row.FatigueLevel = record.Int("FatigueLevel", row.Harshness);
    row.ExtraSupply = record.Int("ExtraSupply");
    row.CombatQuota = record.Int("Combat_Units_Quota", 230);
    row.SupportQuota = record.Int("Support_Units_Quota", 120);
    row.CombatOffCost = record.Int("Combat_Units_OffCost", 100);
    row.SupportOffCost = record.Int("Support_Units_OffCost", 100);
    row.ImageName = record.Text("ImageName");
    row.WeatherName = record.Text("WeatherName");
    return row;
}

int ValueFor(const TTerrainDef::TBySubType& values, int subType, const char* operation) {
    if (IsIndexOf(subType, values)) return values[subType];
    if (FullDebug) LogMsg({operation, "Erroneous ModelSubType:", subType}, Error);
    return subType < 0 ? values.front() : values.back();
}

int Compounded(int percent, int times) {
    if (times <= 1) return percent;
    long double result = percent;
    for (int applied = 1; applied < Repeats(times); ++applied) result = percent * result / 100;
    return Round(static_cast<double>(result));
}

int Rating(int fire, int protection, int quality) {
    return Clamp(fire + 10 * protection + 10 * quality, 0, 100);
}

/// In attack each element takes up `cost` percent of its room, so that more or fewer fit into the same front.
int GetWidthInAttack(int quota, int cost) {
    return Round(quota * 100.0 / std::max(1, cost));
}

bool ListsTerrain(std::string_view list, int uid) {
    for (Fields fields(list); !fields.AtEnd();)
        if (fields.NextInt() == uid) return true;
    return false;
}

std::string_view FixedWeatherCategory(int uid) {
    switch (uid) {
    case Terrain::Ocean: return "NoFreezeOcean";
    case Terrain::FreezingOcean: return "FreezeOcean";
    case Terrain::FreezingShallow: return "FreezeShallow";
    case Terrain::Shallow: return "NoFreezeShallow";
    case Terrain::Wilderness: return "Wilderness";
    case Terrain::Mountain: return "Mountain";
    case Terrain::ImpassableMountain:
    case Terrain::Alpine: return "Alpine";
    case Terrain::Marsh: return "Marsh";
    case Terrain::CoastalWaters: return "CoastalWaters";
    case Terrain::Hills: return "Hills";
    case Terrain::WoodedHills: return "Wooded Hills";
    case Terrain::Swamp: return "Swamp";
    case Terrain::Moor: return "Moors";
    default: return "Other";
    }
}

void RequireTerrain(const TTerrainDef* terrain, std::string_view role) {
    // One long value, which the first column must not cut.
    if (!terrain)
        LogMsg({Concat("TTerrainDefs.Create: You must define one terrain as the ", role, ".")}, Critical, PadFirst::No,
               ForceFlush::No, MainLog);
}

} // namespace

TTerrainDefs TerrainDefs;

void TTerrainDef::Read(const TDefFile& file) {
    Name = file.Text("Name");
    Text = file.Text("Text");
    Kind = file.Int("Kind");
    IsCrossing = file.Flag("IsCrossing");
    IsBeach = file.Flag("IsBeach");
    IsFort = file.Flag("IsFort");
    OpenTerrain = file.Flag("IsOpenTerrain");
    WildTerrain = file.Flag("IsWildTerrain");
    WeatherCategory = file.Text("WeatherCategory");
    WeatherHierarchy = file.SafeInt("WeatherHierarchy");
    Color = file.Color("Color");

    constexpr int TagLines = 2;
    for (int weather = 0; weather < WeatherKind::Count; ++weather) {
        const DataFile record = file.Record(WeatherOpenTags[weather], WeatherCloseTags[weather]);
        const int lines = CountOf(record.GetLines());
        if (lines > TagLines)
            Rows[weather] = ReadRow(record);
        else
            LogMsg({file.Loader, "Missing weather", weather, file.Path(), lines}, Error);
    }
}

int TTerrainDef::GetDayCost(int weather, int moveType) const {
    if (weather == WeatherKind::Unknown) return Impassable;
    if (!IsIndexOf(moveType, DayCostKeys)) {
        LogMsg({"TTerrainDef.GetDayCost", "Erroneous MoveType:", moveType}, Critical);
        return Impassable;
    }
    return std::max(1, Row(weather).DayCosts[moveType]);
}

int TTerrainDef::GetDayCostForKind(int weather, int kind) const {
    const int moveType = KindCostColumn(kind);
    return moveType < 0 ? Impassable : GetDayCost(weather, moveType);
}

int TTerrainDef::GetATKFire(int weather, int subType, int times) const {
    return Compounded(ValueFor(Row(weather).ATKFire, subType, "TTerrainDef.GetATKFire"), times);
}

int TTerrainDef::GetDEFFire(int weather, int subType, int times) const {
    return Compounded(ValueFor(Row(weather).DEFFire, subType, "TTerrainDef.GetDEFFire"), times);
}

int TTerrainDef::GetATKProt(int weather, int subType, int factor) const {
    return factor * ValueFor(Row(weather).ATKProt, subType, "TTerrainDef.GetATKProt");
}

int TTerrainDef::GetDEFProt(int weather, int subType, int factor) const {
    return factor * ValueFor(Row(weather).DEFProt, subType, "TTerrainDef.GetDEFProt");
}

int TTerrainDef::GetATKTQ(int weather, int subType, int factor) const {
    return factor * ValueFor(Row(weather).ATKTQ, subType, "TTerrainDef.GetATKTQ");
}

int TTerrainDef::GetDEFTQ(int weather, int subType, int factor) const {
    return factor * ValueFor(Row(weather).DEFTQ, subType, "TTerrainDef.GetDEFTQ");
}

int TTerrainDef::GetATKRating(int weather, int subType) const {
    if (weather == WeatherKind::Unknown) return Impassable;
    return Rating(GetATKFire(weather, subType), GetATKProt(weather, subType), GetATKTQ(weather, subType));
}

int TTerrainDef::GetDEFRating(int weather, int subType) const {
    if (weather == WeatherKind::Unknown) return Impassable;
    return Rating(GetDEFFire(weather, subType), GetDEFProt(weather, subType), GetDEFTQ(weather, subType));
}

int TTerrainDef::GetCombatQuotaCost(int weather) const {
    return GetWidthInAttack(GetCombatQuota(weather), GetCombatOffCost(weather));
}

int TTerrainDef::GetSupportQuotaCost(int weather) const {
    return GetWidthInAttack(GetSupportQuota(weather), GetSupportOffCost(weather));
}

std::string_view TTerrainDef::GetWeatherCategory() const {
    return weaAdvancedTerrains ? WeatherCategory : FixedWeatherCategory(UID);
}

bool TTerrainDef::IsWinterizedTerrain() const {
    return ListsTerrain(WeatherResistance1, UID);
}

bool TTerrainDef::IsTropicalizedTerrain() const {
    return ListsTerrain(WeatherResistance2, UID);
}

bool TTerrainDef::IsDesertTerrain() const {
    return ListsTerrain(WeatherResistance3, UID);
}

TTerrainDefs::TTerrainDefs() : TDefList(ListInfo) {}

void TTerrainDefs::Load() {
    LoadFromFile(TerrainsFolder);
}

void TTerrainDefs::LoadFromFile(std::string_view folder) {
    LoadFiles(folder);
    Beach = Fort = nullptr;
    for (const TTerrainDef* terrain : *this) {
        if (terrain->IsBeach) Beach = terrain;
        if (terrain->IsFort) Fort = terrain;
    }
    City = Get(Terrain::City);
    ClearTerrain = Get(Terrain::Clear);
    RequireTerrain(Beach, "beach battleground");
    RequireTerrain(Fort, "fort battleground");
    RequireTerrain(City, "city battleground");
    RequireTerrain(ClearTerrain, "clear terrain");
}

const TTerrainDef* TTerrainDefs::Get(int index) const {
    const TTerrainDef* terrain = TryGet(index);
    if (IsEmpty()) NoteMissing(TerrainsFolder);
    if (!terrain) LogMsg({"TTerrainDefs.Get", "Terrain UID", index, index < 0 ? "too low" : "too high"}, Critical);
    return terrain;
}

std::string TTerrainDefs::GetTerrainText(int terrain, int weather) const {
    const TTerrainDef* def = weather == WeatherKind::Unknown ? nullptr : Get(terrain);
    return def ? def->GetWeatherName(weather) : strUnknown;
}
