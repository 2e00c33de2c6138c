// Listing the regions that the player holds or is colonising.
#include "windows/ledger/UGUIRegionsList.h"

#include "foundation/lists/UListQueries.h"
#include "foundation/texts/ULabels.h"
#include "presentation/parts/UEnemiesSeen.h"
#include "rules/UFactionDef.h"
#include "rules/UTerrainDef.h"

namespace {

/// The columns that the heads in the window's source name.
enum : int { Name = 1, TerrainName = 4 };
enum : int {
    Loyalty = 1,
    MilControl,
    City = 5,
    Harbor,
    Stocks,
    Network,
    OwnPower,
    EnemyPower,
    Money = 12,
    Conscripts,
    WSU,
    VP,
    Owner
};

constexpr int HighPercent = 50, HighSupply = 300;

bool HasAnyRailway(const TRegion& region) {
    return region.GetCmn().HasRailway() || region.GetCmn().HasBrokenRailway();
}

bool Produces(const TRegion& region) {
    const TCosts& output = region.GetCachedAssetsProduction();
    return output.Money > 0 || output.Conscripts > 0 || output.WSU > 0;
}

/// All fixed units count in full.
constexpr TFixedWeights FullWeights{100, 100, 100, 100, 100};

int GetOwnPower(const TRegion& region) {
    return GameSim->Regions->GetAlliedPowerInRegions(std::span(&region.UID, 1), region.GetFaction().UID, FullWeights,
                                                     ForceKind::Land);
}

int GetEnemyPower(const TRegion& region) {
    return GetShownEnemyPower(region.GetCmn(), ForceKind::Land);
}

/// As on the counters of those of whom no more is known than that they are there.
std::string_view GetUnknownPower(const TRegion& region) {
    return HasEnemiesOfUnknownPower(region.GetCmn(), ForceKind::Land) ? "??" : "";
}

/// What each filter hides, in the order of their buttons.
constexpr bool (*Hidden[])(const TRegion&) = {
    [](const TRegion& region) { return region.GetLoyalty() >= HighPercent; },
    [](const TRegion& region) { return region.Control >= HighPercent; },
    [](const TRegion& region) { return !HasAnyRailway(region); },
    [](const TRegion& region) { return region.GetAvailableSupply() < HighSupply; },
    [](const TRegion& region) { return GetOwnPower(region) < GetEnemyPower(region); },
    [](const TRegion& region) { return GetOwnPower(region) > GetEnemyPower(region); },
    [](const TRegion& region) { return !Produces(region); },
    [](const TRegion& region) { return !region.FindDepot(); },
    [](const TRegion& region) { return !region.FindHarbor(); },
};

int GetLevel(const TStructure* structure) {
    return structure ? structure->Level : 0;
}

bool IsHeldByOthers(const TTableRow& row) {
    return row.Numbers[MilControl] == 0;
}

/// Why a region is listed that the player does not control.
std::string ExplainPresence(const TTableRow& row) {
    if (row.Numbers[MilControl] > 0 || row.Numbers[Owner] == GameSim->PlayerFaction->UID) return {};
    const bool colonial = GameSim->Regions->IsColonialRegion(row.RegionUID);
    return GetLocalString(colonial ? "$strGUI_RL_Colonised" : "$strGUI_RL_Lost") + "\xA7";
}

} // namespace

TGUIRegionsList::TGUIRegionsList() : TGUITable("GUIRegionsList", "strGUI_RL_") {
    FirstSort.Column = Name;
}

void TGUIRegionsList::Init() {
    TGUITable::Init();
    SetText("lbTitle", FormatLocal(GetLocalString("strGUI_RL_Title"), {GameSim->PlayerFaction->GetDef().ShortName}));
}

bool TGUIRegionsList::IsHidden(const TRegion& region) const {
    if (RegionDefs.IsSpecialTerrain(region.UID) || (region.Control <= 0 && region.ColonialCP <= 0)) return true;
    for (int filter = 0; filter < CountOf(Hidden); ++filter)
        if (Filters[filter] && Hidden[filter](region)) return true;
    return false;
}

std::string TGUIRegionsList::GetRemark() const {
    return std::ranges::any_of(Rows, IsHeldByOthers) ? GetLocalString("strGUI_RL_Foreign") : std::string();
}

void TGUIRegionsList::CollectRows() {
    for (const TRegion* region : GameSim->PlayerFaction->Regions->Snapshot())
        if (!IsHidden(*region)) TakeRegion(Rows.emplace_back(), *region);
}

void TGUIRegionsList::TakeRegion(TTableRow& row, const TRegion& region) const {
    const TRegionCmn& record = region.GetCmn();
    const TCosts& output = region.GetCachedAssetsProduction();
    const int allStocks = record.SupplyStock + record.AmmoStock + record.PowerStock;
    row.RegionUID = region.UID;
    row.Texts[Name] = region.GetName();
    row.Texts[TerrainName] = TerrainDefs.Get(region.GetDef().GetTerrainType())->Name;
    row.Numbers[Loyalty] = region.GetLoyalty();
    row.Numbers[MilControl] = region.Control;
    row.Numbers[City] = GetLevel(region.FindCity());
    row.Numbers[Harbor] = GetLevel(region.FindHarbor());
    if (region.HasStructures()) row.Numbers[Stocks] = ShowsOnlyAmmo() ? record.AmmoStock : allStocks;
    row.Numbers[Network] = GetNetwork(record);
    row.Texts[Network] = NetworkLabel(record.TransportLvl);
    row.Numbers[OwnPower] = GetOwnPower(region);
    row.Numbers[EnemyPower] = GetEnemyPower(region);
    if (row.Numbers[EnemyPower] == 0) row.Texts[EnemyPower] = GetUnknownPower(region);
    row.Numbers[Money] = output.Money;
    row.Numbers[Conscripts] = output.Conscripts;
    row.Numbers[WSU] = output.WSU;
    row.Numbers[VP] = output.VP;
    row.Numbers[Owner] = record.Owner ? record.Owner->UID : 0;
}

void TGUIRegionsList::ShowRow(const std::string& place, const TTableRow& row) {
    static constexpr TNumberCell Cells[] = {{"lbLoyalty", Loyalty, Figure::Percent, true},
                                            {"lbMilControl", MilControl, Figure::Percent, true},
                                            {"lbMoney", Money, Figure::Change},
                                            {"lbWSU", WSU},
                                            {"lbConscript", Conscripts},
                                            {"lbCityLevel", City},
                                            {"lbHarborLevel", Harbor},
                                            {"lbDepotLevel", Stocks},
                                            {"lbPowerOwn", OwnPower},
                                            {"lbPowerEnm", EnemyPower},
                                            {"lbVP", VP}};
    ShowNumbers(place, row, Cells);
    if (!row.Texts[EnemyPower].empty()) SetText("lbPowerEnm" + place, row.Texts[EnemyPower]);
    const TFaction* owner = GameSim->Factions->GetFactionByUID(row.Numbers[Owner]);
    const std::string hint = Concat(ExplainPresence(row), GetLocalString("$strGUI_RL_OnClickRegion"));
    ShowLink(place, hint, row);
    ShowFlag("imgFacTag" + place, owner ? owner->GetMiniFlagImage() : "blank",
             owner ? Concat(owner->GetName(), "\xA7", hint) : hint, row);
    if (auto* name = Find<TZekLabel>("lbRegionName" + place)) {
        if (NameFontID.empty()) NameFontID = name->FontID;
        name->FontID = IsHeldByOthers(row) ? Font::Italic : NameFontID;
    }
    ShowName("lbRegionName" + place, row.Texts[Name]);
    ShowName("lbTransportLevel" + place, row.Texts[Network]);
    ShowName("lbTerrainType" + place, row.Texts[TerrainName]);
}
