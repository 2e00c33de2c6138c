// What the overlays of the map show besides their tints: names, stocks, the leading colonial powers, and the mood of
// the people.
#include "commands/UPanelSlots.h"
#include "commands/UScreen.h"
#include "drawing/UMediaLibrarian.h"
#include "drawing/UPalette.h"
#include "factions/colonies/UColonialModule.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/UFontNames.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/ULabels.h"
#include "gui/UFrontEnd.h"
#include "presentation/UExport.h"
#include "presentation/map/UMapStructures.h"
#include "presentation/map/UMapView.h"
#include "presentation/map/URegionOverlay.h"
#include "rules/UFactionDef.h"
#include "settings/UInterfaceSettings.h"

namespace {

constexpr int BaseLevel = 3;

struct TMarked {
    TListThings& List;
    const TRegionCmn& Region;
    const TFaction& Player;

    const TRegionDef& Def() const { return Region.GetDef(); }
    TPoint SlotOf(int kind) const { return GameSim->GetCoo(&Player, Region.UID, kind); }
};

TGameElt& AddPicked(const TMarked& marked, int uid, int level, TPoint place, std::string_view picture) {
    return AddGameElt(marked.List, {.UID = uid,
                                    .FrontEndUID = FrontEndUID("MAINMAP"),
                                    .Subspace = marked.Region.UID,
                                    .Level = level,
                                    .X = place.X,
                                    .Y = place.Y,
                                    .Picture = picture,
                                    .Pickable = true});
}

bool IsPointedAt(const TMarked& marked, int uid) {
    return RenderInfos.HoveredUID == uid && Screen.Mouse.HoveredRegion == marked.Region.UID;
}

// --- Who controls what

/// Its name is part of a painted region; that of the town is hidden with the plates.
std::string GetLabel(const TMarked& marked) {
    const std::string& region = marked.Region.Name;
    const TStructure* town = marked.Region.Structures.FindCity();
    if (!town || town->Name == region) town = marked.Region.Structures.FindFort();
    const std::string name = town && town->Name != region ? town->Name : std::string();
    if (IsPainted(marked.Region.GetDef())) return name;
    return name.empty() ? region : Concat(region, " (", name, ")");
}

void MarkControl(const TMarked& marked) {
    constexpr int level = 5, besideFlag = 38, margin = 5, height = 20;
    const TFaction* first = GameSim->Regions->GetDominantHostileFaction(marked.Region.UID);
    if (!first || !RegionDefs.IsLandRegion(marked.Region.UID) || RenderInfos.Zoom < LowestZoomOfControlNames) return;
    const TPoint place = marked.SlotOf(Indicator::Cityscape);
    const std::string label = GetLabel(marked);
    const int width = TextWidthByFont(label, GetNameFont());
    constexpr int belowTown = 50;
    TGameElt& elt = AddPlainGameElt(marked.List, level, place.X - (width + besideFlag) / 2, place.Y + belowTown,
                                    GetNativeNation(*first, marked.Region.UID).Def->MiniFlagImage());
    if (label.empty()) return;
    constexpr TColor ground = LimitAlpha(CardColor, 200); // white letters are lost on a pale coast
    elt.AddRectangle(besideFlag - margin, 0, width + 2 * margin, height, ground, ground);
    elt.AddFormattedText(label, GetNameFont(), besideFlag, 2, colWhite, {.Shadow = true});
}

// --- Stocks

constexpr int MostPips = 15;

int CountPips(int amount) {
    return std::min(amount / std::max(inoSupplyDividerSimpleMode, 1), MostPips);
}

/// A pile of pips, or the figure itself.
void AddPile(const TMarked& marked, int amount, int pips, std::string_view picture, TPoint offset, int level) {
    const TPoint town = marked.SlotOf(Indicator::Cityscape), place{town.X + offset.X, town.Y + offset.Y};
    if (inoSupplyFilterConcatened) {
        constexpr TColor ground = LimitAlpha(CardColor, 225);
        constexpr int margin = 4, height = 18;
        const std::string text = WriteFigure(amount);
        const int right = Media->GetImageWidth(picture);
        TGameElt& elt = AddPlainGameElt(marked.List, level, place.X, place.Y, picture);
        elt.AddRectangle(right, 2, TextWidthByFont(text, Font::Text) + 2 * margin, height, ground, ground);
        elt.AddText(text, Font::Text, right + margin, 3, colParchment);
        return;
    }
    for (int pip = 0; pip < pips; ++pip)
        AddPlainGameElt(marked.List, level, place.X, place.Y + pip * inoMAP_SupplyAmmoShiftY, picture);
}

void AddStock(const TMarked& marked, int stock, std::string_view picture, TPoint offset, int level) {
    if (CountPips(stock) < 1) return;
    constexpr double flattened = .85;
    const int pips = std::min(Round(std::pow(stock + 10, flattened)) / 20, MostPips) + 1;
    AddPile(marked, stock, pips, picture, offset, level);
}

/// What the owner gets from the region.
void AddAssets(const TMarked& marked) {
    const TRegion* view = marked.Region.Owner ? marked.Region.Owner->Regions->Find(marked.Region.UID) : nullptr;
    if (!inoShowSimpleAssetsPieChart || !view) return;
    const TCosts& yield = view->GetCachedAssetsProduction();
    const struct {
        int Amount, X, Y;
    } parts[] = {{yield.Money, inoMAP_Piechart1X, inoMAP_Piechart1Y},
                 {yield.Conscripts, inoMAP_Piechart2X, inoMAP_Piechart2Y},
                 {yield.WSU, inoMAP_Piechart3X, inoMAP_Piechart3Y},
                 {yield.VP, inoMAP_Piechart4X, inoMAP_Piechart4Y}};
    // Most lands yield points alone, and these have an overlay of their own.
    if (std::max({yield.Money, yield.Conscripts, yield.WSU}) <= 0) return;
    const TPoint town = marked.SlotOf(Indicator::Cityscape);
    const int uid = GetSlotUID(PanelSlot::RegionMark, int(RegionMark::Yields));
    TGameElt& pie = AddPicked(marked, uid, BaseLevel + 2, {town.X + 60, town.Y - 10}, "Assets_PieChart.png");
    const int frames = Media->GetMediaInfo("Numbers_Big.png")->Frames;
    for (const auto& part : parts)
        pie.AddImage(part.Amount > 0 ? "Numbers_Big.png" : "Number_Zero.png", part.X, part.Y,
                     {.HasEvent = true, .UID = uid, .AnimTick = std::clamp(part.Amount, 1, frames) - 1});
    if (IsPointedAt(marked, uid))
        ShowDelayedToolTip(marked.List,
                           {FormatLocal(GetLocalString("strSplAssetsPieHint"),
                                        {parts[0].Amount, parts[1].Amount, parts[2].Amount, parts[3].Amount})},
                           false);
}

/// Below that of the supplies. Figures keep their size when the map is zoomed out, and would cover each other.
TPoint GetAmmoOffset(TPoint supply) {
    constexpr int figureHeight = 19;
    TPoint ammo{inoMAP_AmmoIndicOffsX, inoMAP_AmmoIndicOffsY};
    if (inoSupplyFilterConcatened && ammo.X == supply.X && ammo.Y > supply.Y)
        ammo.Y = std::max(ammo.Y, supply.Y + Unzoomed(figureHeight));
    return ammo;
}

void MarkSupply(const TMarked& marked) {
    constexpr int lowestZoom = 40;
    if (RenderInfos.Zoom < lowestZoom || !RegionDefs.IsLandRegion(marked.Region.UID)) return;
    constexpr std::string_view supply = "SupplyIndicator.bmp";
    const TPoint supplyOffset{inoMAP_SupplyIndicOffsX, inoMAP_SupplyIndicOffsY};
    const TRegion* view = marked.Player.Regions->Find(marked.Region.UID);
    if (rulSupply == SupplyMode::Simple) { // nothing is stored: troops live on what the region has
        const int available = view ? view->GetAvailableSupply() : 0;
        if (available > 0) AddPile(marked, available, CountPips(available), supply, supplyOffset, BaseLevel + 1);
    } else if (view && view->Structures.FindExclusive()) { // what others store is theirs to know
        AddStock(marked, marked.Region.SupplyStock, supply, supplyOffset, BaseLevel + 1);
        AddStock(marked, marked.Region.AmmoStock, "AmmoIndicator.bmp", GetAmmoOffset(supplyOffset), BaseLevel + 1);
    }
    AddAssets(marked);
}

// --- Colonies

/// The flag of the leading power at the capital of a colonial area that somebody has a claim to.
void MarkColony(const TMarked& marked) {
    constexpr int level = BaseLevel + 5, half = 50;
    const int region = marked.Region.UID;
    const TFaction* holder = GameSim->Regions->GetTopColonialFaction(region);
    const TFaction* leader = GameSim->Regions->GetTopColonialRival(region, nullptr);
    if (!holder || !leader || GameSim->Regions->GetMaxColonialStatus(region) <= 0 ||
        !GameSim->Colonies->IsAreaCapital(region))
        return;
    const std::string flag = leader->GetFactionPickHLImage();
    const int uid = GetSlotUID(PanelSlot::CapitalMark, region);
    const TPoint slot = marked.SlotOf(Indicator::Resource); // clear of the town
    const int width = Media->GetImageWidth(flag) * half / 100;
    AddPicked(marked, uid, level, {slot.X - width / 2, slot.Y}, NoPicture)
        .AddImage(flag, 0, 0, {.HasEvent = true, .UID = uid, .Scale = half});
    if (!IsPointedAt(marked, uid) || Screen.Mouse.EltType == EltType::Capital) return; // the town's star has its own
    const std::string& area = Areas.begin()[marked.Def().ColonialArea]->Name;
    ShowDelayedToolTip(marked.List,
                       {ColonialStatusText(area, GameSim->Regions->GetMaxColonialStatus(region),
                                           holder->GetNameField4(), holder->GetNameField5())},
                       false);
}

// --- The people

void AddAboveTown(const TMarked& marked, RegionMark mark, int level, std::string_view picture,
                  const std::string& hint) {
    constexpr int above = 24;
    const TPoint slot = marked.SlotOf(Indicator::Population);
    const int uid = GetSlotUID(PanelSlot::RegionMark, int(mark));
    AddPicked(marked, uid, level, {slot.X, slot.Y - above}, picture);
    if (IsPointedAt(marked, uid)) ShowDelayedToolTip(marked.List, {hint}, false);
}

void MarkRevolt(const TMarked& marked) {
    const int region = marked.Region.UID, risk = GameSim->Colonies->GetRevoltRisk(region);
    const TFaction* rebels = GameSim->Colonies->GetRevoltCandidate(region);
    if (!rebels || risk == 0 || !RegionDefs.IsLandRegion(region)) return;
    AddAboveTown(marked, RegionMark::Revolt, BaseLevel + 3, "RevoltRisk.png",
                 FormatLocal(GetLocalString("strRevoltRisk"), {rebels->GetName(), FormatFixed(risk / 100.0, 2)}));
}

void MarkMood(const TMarked& marked) {
    const TFaction* owner = marked.Region.Owner;
    if (!owner || !Contains(owner->GetNationalRegions(), marked.Region.UID)) return;
    constexpr int first = Behaviour::Enthusiast, last = Behaviour::SevereRevolt, normal = 3;
    const int mood = marked.Region.PopBehaviour, number = mood >= first && mood <= last ? mood - first + 1 : normal;
    AddAboveTown(marked, RegionMark::Mood, BaseLevel - 1, Concat("PopBehavior", number, "_Map.png"),
                 GetLocalString(Concat("strPopBehavior", number)));
}

struct TOverlayMarks {
    int Overlay;
    void (*Add)(const TMarked& marked);
};

constexpr TOverlayMarks Marks[] = {{MapOverlay::Control, MarkControl},
                                   {MapOverlay::Supply, MarkSupply},
                                   {MapOverlay::Penetration, MarkColony},
                                   {MapOverlay::Colonies, MarkColony},
                                   {MapOverlay::ColonialInterest, MarkColony},
                                   {MapOverlay::Revolts, MarkRevolt},
                                   {MapOverlay::People, MarkMood}};

} // namespace

void AddOverlayMarks(TListThings& list, int overlay, const TFaction& player) {
    const auto row = std::ranges::find(Marks, overlay, &TOverlayMarks::Overlay);
    if (row == std::end(Marks) || !Media) return;
    for (int uid : GameSim->ExportedRegions)
        if (const TRegionCmn* region = GameSim->Regions->Fetch(uid); region && player.IsRegionKnown(uid))
            row->Add({list, *region, player});
}
