// The region under the mouse and the overlays.
#include "windows/hud/UGUIBottomLeft.h"

#include "commands/UClickSounds.h"
#include "commands/UScreen.h"
#include "commands/clicks/UOverlayButtons.h"
#include "foundation/texts/UFigures.h"
#include "world/weather/UWeather.h"

namespace {

constexpr int WeatherPictures = 1; ///< stored with the form, by kinds of weather
constexpr int LastOverlay = 8;     ///< that has a button

/// The one that is shown is switched off when it is chosen again.
void ChooseOverlay(int overlay) {
    PlaySoftTick();
    if (const int chosen = overlay != 0 ? overlay : Screen.Map.Overlay) SelectOverlay(std::to_string(chosen));
}

std::string OverlayHint(int overlay) {
    return overlay == 0 ? "$strGUI_BL_FilterNoOverlay" : Concat("$MapFilter", overlay, "Hint");
}

} // namespace

void TGUIBottomLeft::Init() {
    const TFaction* player = GameSim->PlayerFaction;
    const TRegion* capital = player ? player->GetCapitalRegion() : nullptr;
    ShownRegion = capital ? capital->UID : NoUID; // until the mouse is on the map
    SetHint("btn_FilterMenu", "$strGUI_BL_FilterOverlay");
    OnClick("btn_FilterMenu", [this] {
        PlaySoftTick();
        const auto* first = Find("btn_Filter1");
        ShowFilters(first && !first->Visible);
    });
    ForEach<TZekGraphicButton>("btn_Filter", [&](TZekGraphicButton& button, int overlay) {
        if (overlay > LastOverlay) return;
        button.SetHint(OverlayHint(overlay));
        OnClick(button, [this, overlay] {
            ChooseOverlay(overlay);
            Update();
        });
    });
    ShowFilters(false);
}

void TGUIBottomLeft::ShowFilters(bool shown) const {
    ForEach<TZekGraphicButton>("btn_Filter", [&](TZekGraphicButton& button, int) { button.Show(shown); });
}

void TGUIBottomLeft::OnFrame() {
    const int hovered = Screen.Mouse.HoveredRegion;
    const bool isOther = hovered != NoUID && hovered != ShownRegion;
    if (!isOther && ShownOverlay == Screen.Map.Overlay) return;
    if (isOther) ShownRegion = hovered;
    Update();
}

void TGUIBottomLeft::Fill() {
    ShownOverlay = Screen.Map.Overlay;
    ForEach<TZekGraphicButton>("btn_Filter", [&](TZekGraphicButton& button, int overlay) {
        button.Checked = overlay != 0 && overlay == ShownOverlay;
    });
    if (auto* foreground = Find<TZekImage>("imgForeground", Missing::Ignore))
        foreground->SetImage("Foreground_" + GameSim->ScenarioName);
    FillRegion();
}

void TGUIBottomLeft::FillRegion() const {
    auto* weatherSign = Find<TZekImage>("img_region_Weather", Missing::Ignore);
    if (weatherSign) weatherSign->Clear();
    if (!RegionDefs.IsRegion(ShownRegion)) {
        SetText("lb_region_Terrain", "");
        return SetStocks(nullptr);
    }
    const TTerrainDef* terrain = RegionDefs.GetTerrainDef(ShownRegion);
    const int weather = GameSim->Weather->GetWeather(ShownRegion);
    SetText("lb_region_Terrain", terrain ? terrain->Name : "");
    if (auto* land = Find<TZekImage>("img_Landscape", Missing::Ignore); land && terrain)
        land->SetImage(terrain->GetText(weather));
    if (weatherSign) {
        weatherSign->SetImage(GetField(Root->GetStorageValue(WeatherPictures), weather + 1));
        weatherSign->SetHint(terrain ? terrain->GetWeatherName(weather) : "");
    }
    SetStocks(GameSim->PlayerFaction ? GameSim->PlayerFaction->Regions->Find(ShownRegion) : nullptr);
}

/// The stores belong to whoever holds the town, fort, depot or harbour. The player knows of no others.
void TGUIBottomLeft::SetStocks(const TRegion* view) const {
    const bool hasStores = view && view->Structures.FindExclusive();
    const TRegionCmn* region = hasStores ? &GameSim->Regions->GetItem(ShownRegion) : nullptr;
    for (const char* widget : {"img_region_Supply", "imgFigureSupply", "lb_region_Supply", "img_region_Ammo",
                               "imgFigureAmmo", "lb_region_Ammo"})
        SetVisible(widget, region);
    PlaceTerrain(!region);
    if (!region) return;
    SetText("lb_region_Supply", WriteFigure(region->SupplyStock));
    SetText("lb_region_Ammo", WriteFigure(region->AmmoStock));
}

void TGUIBottomLeft::PlaceTerrain(bool isAlone) const {
    constexpr int edge = 12, besideSign = 26;
    auto* sign = Find<TZekImage>("img_region_Weather", Missing::Ignore);
    auto* label = Find<TZekLabel>("lb_region_Terrain", Missing::Ignore);
    if (!sign || !label) return;
    const int width = besideSign + TextWidthByFont(label->GetCaption(), label->FontID);
    sign->Left = isAlone ? (Root->Width - width) / 2 : edge;
    label->Left = sign->Left + besideSign;
}
