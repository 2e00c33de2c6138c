// The bar of the nation in the classic interface: its flag, rank and stocks, the land under the mouse, date and clock.
#include "commands/UScreen.h"
#include "commands/states/UGameStates.h"
#include "drawing/UMediaLibrarian.h"
#include "factions/UFactionTypes.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/UFontNames.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/maths/UDice.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UScreenTexts.h"
#include "platform/Clock.h"
#include "presentation/UExport.h"
#include "presentation/USteps.h"
#include "presentation/classic/ULandPictures.h"
#include "presentation/classic/UPanelView.h"
#include "presentation/parts/UHistoryTexts.h"
#include "settings/UInterfaceSettings.h"
#include "settings/URuleModes.h"
#include "world/weather/UWeather.h"

namespace {

/// Texts and numbers of the file MAINBAR.
enum BarPlace { LandPlace = 0, WeatherPlace = 2, TerrainPlace, RankPlace = 42, FirstAsset = 42, FirstStock = 66 };
enum BarNumber { LandLevel = 1, LogoStyle, LandWithMinimap, ClockStyle = 5, ShowsWeather, IsWide, RoomOfStock };
enum Logo { NoLogo, Flickering, Animated };
enum ClockLook { NoClock, Hands, Covered };

/// Those of MAPMENU.
enum ClockPlace { FacePlace, HandsPlace, CoverPlace };
enum MenuNumber { CentresDate = 1 };
enum MenuPicture { DatePicture, FacePicture, MinuteHand, HourHand, CoverPicture };

/// Those of MINIMAP.
enum MinimapPlace { MinimapWeather = 1, MinimapLand, MinimapTerrain };

constexpr std::string_view StockFont = Font::Head, WideStockFont = Font::Button, DateFont = Font::SmallBold,
                           TerrainFont = Font::Text;
constexpr std::string_view UnknownLandPicture = "TerraIncognita.png";
constexpr int MostAssets = 24;

/// The hints tell what has changed the stock.
struct TAssetHint {
    int Asset;
    std::string (*Text)(TFaction&);
};
constexpr TAssetHint AssetHints[] = {
    {Asset::EP, GetEPHistoryText},         {Asset::VP, GetVPHistoryText},   {Asset::Money, GetMoneyHistoryText},
    {Asset::Morale, GetMoraleHistoryText}, {Asset::WSU, GetWSUHistoryText}, {Asset::Conscript, GetConscriptHistoryText},
};

std::string DescribeAsset(int merchandise, TFaction& player) {
    const TMerchandise& def = *Merchandises.Get(merchandise);
    const auto hint = std::ranges::find_if(
        AssetHints, [&](const TAssetHint& each) { return AssetMerchandise[each.Asset] == merchandise; });
    return Concat(def.Name, "\xA7", def.Text, "\xA7", hint == std::end(AssetHints) ? "" : hint->Text(player));
}

/// The nation has no stock of these.
struct TKeptElsewhere {
    int Asset;
    int (TFaction::*Count)() const;
};
constexpr TKeptElsewhere KeptElsewhere[] = {{Asset::Rail, &TFaction::GetRail},
                                            {Asset::Trspt, &TFaction::GetTrspt},
                                            {Asset::Ammo, &TFaction::GetTotalAmmoStock}};

/// What this turn's orders leave.
int CountAsset(int merchandise, const TFaction& player) {
    for (const TKeptElsewhere& each : KeptElsewhere)
        if (AssetMerchandise[each.Asset] == merchandise) return (player.*each.Count)();
    return player.GetBalanceValue(merchandise);
}

/// While the month is played, the host begins with what the orders have already spent. The bar stays as it was.
int LastStocks[MostAssets] = {};

class TBarPainter {
public:
    TBarPainter(const TPanelView& bar, const TPanelView& menu, const TPanelView& minimap, TFaction& player)
        : Bar(bar), Menu(menu), Minimap(minimap), Player(player) {}

    void Draw() const {
        AddFlag();
        AddLogo();
        if (rulNationalMorale == VictoryMode::VictoryPoints && GameSim->LeadingFaction) AddRank();
        AddLand();
        for (int asset = 0; asset < std::min(MostAssets, Merchandises.Count()); ++asset) AddAsset(asset);
        AddDate();
        AddClock();
    }

private:
    void AddFlag() const {
        const int uid = GetSlotUID(PanelSlot::Capital);
        const TPoint place = Bar.OnScreen(Bar.Row(0).value_or(TPoint{}));
        AddGameElt(Bar.List, {.UID = uid,
                              .FrontEndUID = Bar.Thing.UID,
                              .Subspace = Bar.Thing.UID,
                              .Level = Bar.Thing.Level + 1,
                              .X = place.X,
                              .Y = place.Y,
                              .Picture = Player.GetTopLeftBanner(),
                              .EltType = EltType::Faction,
                              .Parent = Bar.Thing.UID,
                              .Pickable = true});
        Bar.AddHint(uid, {GetLocalString("strGoToCapital") + (FullDebug ? Concat("\xA7#", Player.UID) : "")});
    }

    void AddLogo() const {
        constexpr int sides = 100, lit = 10;
        const int style = Bar.Def.GetParam(LogoStyle, false);
        const auto place = Bar.Row(1);
        if (style <= NoLogo || !place) return;
        const bool isLit = style == Flickering && ShowDice(sides) <= lit;
        Bar.AddPicture(style >= Animated ? "logo_Anim.png" : isLit ? "logo_LightON.png" : "logo_LightOFF.png", *place);
    }

    void AddRank() const {
        constexpr int lastFrame = 9;
        constexpr TPoint ontoFlag{-32, 0}; // the first stock has the same place
        const int uid = GetSlotUID(PanelSlot::NationRank), rank = Player.Victory.VPRank;
        const TPoint place = Bar.OnScreen(Bar.Place(RankPlace) + ontoFlag);
        TGameElt& gauge = AddGameElt(Bar.List, {.UID = uid,
                                                .FrontEndUID = Bar.Thing.UID,
                                                .Subspace = Bar.Thing.UID,
                                                .Level = Bar.Thing.Level + 2,
                                                .X = place.X,
                                                .Y = place.Y,
                                                .Picture = "VPGauge.png",
                                                .EltType = EltType::Faction,
                                                .Parent = Bar.Thing.UID,
                                                .Pickable = true});
        gauge.AnimTick = std::clamp(rank - 1, 0, lastFrame);
        if (RenderInfos.HoveredUID != uid) return;
        std::string others = "\xA7";
        for (const TFaction* nation : *GameSim->Factions) {
            if (nation->GetKind() != FactionKind::Major) continue;
            others += Concat(nation->GetName(), " ",
                             FormatLocal(GetLocalString("strNationRankExplain"),
                                         {nation->Victory.VPRank, nation->GetVP(),
                                          Round(nation->GetVP() * 100.0 / nation->GetRequiredVP())}),
                             "\xA7");
        }
        const TFaction& first = rank == 1 ? Player : *GameSim->LeadingFaction; // several may share the place
        Bar.AddHint(uid, {FormatLocal(GetLocalString("strNationPrestigeExplain"),
                                      {rank, first.GetName(), Player.GetRequiredVP()}),
                          others});
    }

    // --- The land under the mouse

    void AddLand() const {
        const int region = Screen.Mouse.HoveredRegion;
        if (region == NoUID || FrontEnds.HoveredFrontEnd != FrontEndUID("MAINMAP")) return;
        const bool isKnown = Player.IsRegionKnown(region);
        const int weather = isKnown ? GameSim->Weather->GetWeather(region) : -1;
        const std::string picture = isKnown ? GetLandscapePicture(region, weather) : std::string(UnknownLandPicture);
        const TTerrainDef* terrain = isKnown ? RegionDefs.GetTerrainDef(region) : nullptr;

        const bool withMinimap = Bar.Def.GetParam(LandWithMinimap, false) == 1;
        const TPanelView& panel = withMinimap ? Minimap : Bar;
        const TPoint place = withMinimap ? panel.OnScreen(panel.Place(MinimapLand)) : panel.Place(LandPlace);
        AddPlainGameElt(panel.List, withMinimap ? panel.Def.Z - 2 : Bar.Def.GetParam(LandLevel, false), place.X,
                        place.Y, picture);
        if (isKnown && Bar.Def.GetParam(ShowsWeather, false) > 0)
            panel.AddPicture(GetWeatherPicture(weather), withMinimap ? int(MinimapWeather) : int(WeatherPlace));
        if (terrain || !isKnown)
            AddLandName(panel, panel.Place(withMinimap ? int(MinimapTerrain) : int(TerrainPlace)),
                        terrain ? terrain->Name : GetLocalString("strUnexplored"), TerrainFont);
    }

    // --- Stocks

    /// A narrow bar has no room for a comma between the thousands. Large numbers are written smaller.
    void AddStock(int amount, TPoint place) const {
        const bool isWide = Bar.Def.GetParam(IsWide, false) > 0;
        const int room = isWide ? 44 : std::max(Bar.Def.GetParam(RoomOfStock, false), 26);
        const std::string text = isWide ? WriteFigure(amount) : std::to_string(amount);
        const std::string_view font = isWide ? WideStockFont : StockFont;
        Bar.AddText(text, TextWidthByFont(text, font) <= room ? font : Font::Small, place, PanelTextColor);
    }

    void AddAsset(int asset) const {
        const TPoint place = Bar.Place(FirstAsset + asset);
        if (place == TPoint{}) return;
        const int uid = GetSlotUID(PanelSlot::NationalAsset, asset);
        Bar.AddPicture(Concat(RenderInfos.HoveredUID == uid ? "MB_AssetBtn_ovr" : "MB_AssetBtn_off", asset, ".png"),
                       place, uid);
        if (!IsHosting()) LastStocks[asset] = CountAsset(asset, Player);
        AddStock(LastStocks[asset], Bar.Place(FirstStock + asset));
        if (RenderInfos.HoveredUID == uid) Bar.AddHint(uid, {DescribeAsset(asset, Player)});
    }

    // --- Date and clock

    void AddDate() const {
        const int uid = GetSlotUID(PanelSlot::TurnDate);
        const TPoint place = Menu.Row(0).value_or(TPoint{}), text = Menu.Row(1).value_or(TPoint{});
        Menu.AddPicture(Menu.Def.GetStrParam(DatePicture), place, uid);
        if (Bar.Def.GetParam(ClockStyle, false) > NoClock)
            Menu.AddPicture(Menu.Def.GetStrParam(FacePicture), FacePlace, uid); // its hands come later
        const std::string date = TurnDateLabel(GameSim->CurrentTurn, WithComma::Yes);
        if (Menu.Def.GetParam(CentresDate, false) > 0)
            Menu.AddText(date, Font::Button,
                         place + TPoint{0, text.Y} + ToMiddleOf(Menu.Def.GetStrParam(DatePicture), date, Font::Button),
                         colTurn);
        else
            Menu.AddText(date, DateFont, place + text, colTurn);
        const int last = GameSim->LastTurn, now = GameSim->CurrentTurn;
        Menu.AddHint(uid,
                     {GameSim->IsGameOverTurn()
                          ? strGameEnded
                          : Concat(strScenarioEnd, " ", TurnDateLabel(last, WithComma::Yes), "\xA7",
                                   FormatLocal(strHintTurnRemaining, {now - GameSim->StartTurn + 1, last - now}))});
    }

    void AddClock() const {
        constexpr int halfDay = 12, minutes = 60;
        const int style = Bar.Def.GetParam(ClockStyle, false);
        if (style <= NoClock) return;
        const platform::DateTime time = platform::LocalTime();
        const double hour = time.Hour % halfDay + time.Minute / double(minutes);
        const auto add = [&](int picture, int place, int tick) {
            const TPoint at = Menu.Place(place);
            Menu.Thing.AddImage(Menu.Def.GetStrParam(picture), at.X, at.Y, {.AnimTick = tick});
        };
        add(MinuteHand, HandsPlace, time.Minute);
        add(HourHand, HandsPlace, Round(hour * minutes / halfDay));
        if (style >= Covered) add(CoverPicture, CoverPlace, DeriveTick);
    }

    const TPanelView &Bar, &Menu, &Minimap;
    TFaction& Player;
};

} // namespace

int FindLandPictureEnd() {
    const auto bar = FrontEnds.Things ? TPanelView::Find(*FrontEnds.Things, "MAINBAR") : std::nullopt;
    if (!bar || !Media || bar->Def.GetParam(LandWithMinimap, false) == 1) return 0;
    return bar->OnScreen(bar->Place(LandPlace)).X + Media->GetImageWidth(UnknownLandPicture);
}

void ExportMainBar(TListThings& list) {
    if (inoUseNewWindowsCW || !GameStates.IsInSubState() || !GameSim->PlayerFaction) return;
    const auto bar = TPanelView::Find(list, "MAINBAR"), menu = TPanelView::Find(list, "MAPMENU"),
               minimap = TPanelView::Find(list, "MINIMAP");
    if (bar && menu && minimap) TBarPainter(*bar, *menu, *minimap, *GameSim->PlayerFaction).Draw();
}
