// Regions tinted by one theme at a time.
#include "presentation/map/URegionOverlay.h"
#include "commands/UScreen.h"
#include "commands/clicks/UOverlayButtons.h"
#include "commands/states/UGameStates.h"
#include "drawing/UPalette.h"
#include "factions/colonies/UColonialModule.h"
#include "factions/economy/UEconomy.h"
#include "factions/military/USupplyTransport.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/texts/UScreenTexts.h"
#include "gui/UFrontEnd.h"
#include "presentation/USteps.h"
#include "presentation/map/UMapStructures.h"
#include "presentation/map/UMapView.h"
#include "presentation/parts/UPlacesOnScreen.h"
#include "rules/UEthnic.h"
#include "rules/UFactionDef.h"
#include "settings/UInterfaceSettings.h"
#include "world/weather/UWeather.h"

TColor ThinWash(TColor color, int densest) {
    constexpr int percent = 60; // so that the densest covers a third of the land
    const int alpha = std::min(SplitRGBA(color).Alpha, densest);
    return WithAlpha(color, alpha * percent / 100);
}

TFill Plain(TColor color, int maxAlpha) {
    return {LimitAlpha(color, maxAlpha)};
}

TColor Pulsing(TColor color, int maxAlpha) {
    return WithAlpha(color, std::min(std::max(SplitRGBA(color).Alpha / 2, Pulse()), maxAlpha));
}

namespace {

constexpr TColor Clear = MakeRGBA(255, 255, 255, 0);
/// Each is told apart by everybody, the colour-blind too. Lilac is what concerns nobody.
constexpr TColor FriendColor = MakeRGBA(10, 70, 180, 255), FoeColor = MakeRGBA(178, 32, 30, 255),
                 WaryColor = MakeRGBA(240, 152, 0, 255), IndifferentColor = MakeRGBA(130, 128, 175, 255);

TFill Striped(TColor color, int maxAlpha) {
    return {LimitAlpha(color, maxAlpha), Clear, true};
}

std::string NameNation(int meaning) {
    return FactionDefs.Get(meaning)->ShortName;
}

std::string NameArea(int meaning) {
    return Areas.begin()[meaning]->Name;
}

// --- The themes

/// Without an overlay: where the player's land ends.
TMaybeFill FillByFront(const TShownRegion& shown) {
    if (!inoBordersAsColor || shown.Region.IsBlocked() || !Contains(shown.Player.GetFrontRegions(), shown.Def.UID))
        return {};
    return Plain(inoSubfactionForMCOverlay ? GetNativeNation(shown.Player, shown.Def.UID).GetColor1()
                                           : shown.Player.GetColor1(),
                 ovlMaxFilterOpacity);
}

TMaybeFill FillByControl(const TShownRegion& shown) {
    const TFaction* first = GameSim->Regions->GetDominantHostileFaction(shown.Def.UID);
    if (!first || shown.Def.IsOffMap()) return {};
    const TNativeNation native = GetNativeNation(*first, shown.Def.UID);
    return inoSubfactionForMCOverlay ? Plain(native.GetColor1(), ovlMaxFilterOpacity).As(native.Def->UID)
                                     : Plain(first->GetColor1(), ovlMaxFilterOpacity).As(first->DefUID);
}

TMaybeFill FillBySupply(const TShownRegion& shown) {
    constexpr int alpha = 200;
    if (!shown.IsLand || !shown.View) return {};
    enum { Closed, HasDepot };
    if (!IsOpenToTraffic(*shown.View)) return Plain(WithAlpha(colOvlSupLow, alpha)).As(Closed);
    if (!shown.View->FindDepot()) return {};
    return Plain(Pulsing(WithAlpha(colOvlSupHigh, alpha))).As(HasDepot).InKeyAs(WithAlpha(colOvlSupHigh, alpha));
}

/// What a region is to a nation. What it still has to win is striped.
enum class Prize { Objective, Points, Count };

TFill FillPrize(const TFaction& nation, Prize prize, bool isHeld = true) {
    constexpr int alpha = 200, pale = 65;
    const TColor color = nation.GetColor1();
    TFill fill = prize == Prize::Points ? Plain(color, pale) : Plain(Pulsing(color, alpha), alpha);
    if (!isHeld) fill = Striped(fill.Color, alpha);
    return std::move(fill)
        .As(nation.DefUID * int(Prize::Count) + int(prize))
        .InKeyAs(LimitAlpha(color, prize == Prize::Points ? pale : alpha));
}

std::string NamePrize(int meaning) {
    constexpr std::string_view keys[] = {"strMapKeyObjective", "strMapKeyPoints"};
    const int kinds = int(Prize::Count);
    return FormatLocal(GetLocalString(keys[meaning % kinds]), {FactionDefs.Get(meaning / kinds)->ShortName});
}

TMaybeFill FillByVictoryPoints(const TShownRegion& shown) {
    const int region = shown.Def.UID;
    const TFaction *owner = shown.Region.Owner, &player = shown.Player;
    if (!shown.IsLand || shown.Region.IsBlocked()) return {};
    // What the player still has to win comes before what it is to its holder.
    if (player.IsObjectiveRegion(region) && !GameSim->Regions->IsObjectiveHeld(player, region))
        return FillPrize(player, Prize::Objective, false);
    if (owner && GameSim->Regions->IsObjectiveHeld(*owner, region)) return FillPrize(*owner, Prize::Objective);
    if (owner && owner->IsObjectiveRegion(region)) return FillPrize(*owner, Prize::Objective, false);
    if (shown.Region.VP > 0) return FillPrize(owner ? *owner : player, Prize::Points);
    const TFaction* holder = shown.Region.VP < 0 ? GameSim->Regions->GetVPHolder(region) : nullptr;
    if (!holder || holder == &player) return {};
    return FillPrize(*holder, Prize::Points);
}

/// A thin wash of a greyish colour could be any other.
TColor Fuller(TColor color) {
    constexpr int fullest = 110; // between the strongest channel and the weakest
    const auto [red, green, blue, alpha] = SplitRGBA(color);
    const int spread = std::max({red, green, blue}) - std::min({red, green, blue});
    if (spread == 0 || spread >= fullest) return color;
    const int middle = (red + green + blue) / 3;
    const auto part = [&](int channel) { return std::clamp(middle + (channel - middle) * fullest / spread, 0, 255); };
    return MakeRGBA(part(red), part(green), part(blue), alpha);
}

TMaybeFill FillByArea(int area) {
    constexpr int alpha = 150;
    if (!Areas.IsArea(area)) return {};
    TFill fill = Plain(Fuller(Areas.begin()[area]->Color), alpha).As(area);
    fill.IsOfSea = Areas.begin()[area]->CountLandRegions() == 0;
    return fill;
}

TMaybeFill FillByLoyalty(const TShownRegion& shown) {
    constexpr int alpha = 200;
    const int region = shown.Def.UID;
    if (!shown.IsLand) return {};
    if (inoReplaceOverlayFour) return FillByArea(shown.Def.OverlayArea);
    if (!GameSim->LoyaltyRule) return {};
    const TFaction* first = GameSim->Regions->GetMostLoyalEnemyFaction(region);
    const TRegion* view = first ? first->Regions->Find(region) : nullptr;
    if (!view) return {};
    const int loyalty = std::max(view->GetLoyalty(), 0);
    const TColor color = LimitAlpha(first->GetColor1(), alpha);
    if (rulSimpleLoyalty) return Plain(Mix(color, loyalty, Clear, 100 - loyalty)).As(first->DefUID);
    const TFaction* second = GameSim->Regions->GetSecondLoyalEnemyFaction(region);
    const TRegion* other = second ? second->Regions->Find(region) : nullptr;
    if (!other) return Plain(Mix(color, loyalty, Clear, 0)).As(first->DefUID);
    return Plain(Mix(color, loyalty, LimitAlpha(second->GetColor1(), alpha), std::max(other->GetLoyalty(), 0)))
        .As(first->DefUID);
}

/// Only a computer's pass draws them, for its own use.
bool HasFronts(const TFaction& nation) {
    return FullDebug && aiUsesFronts &&
           std::ranges::any_of(*nation.Regions, [](const TRegion* region) { return region->AI.IsFront; });
}

TMaybeFill FillByProvince(const TShownRegion& shown) {
    constexpr int colorOfFronts = 0;
    if (HasFronts(shown.Player)) return shown.View && shown.View->AI.IsFront ? FillByArea(colorOfFronts) : TMaybeFill();
    return FillByArea(shown.Def.MidArea);
}

TMaybeFill FillByTheater(const TShownRegion& shown) {
    return FillByArea(shown.Def.GrandArea);
}

TMaybeFill FillByGround(const TShownRegion& shown) {
    if (inoReplaceOverlaySeven) return Plain(shown.Def.GetTerrainDef()->Color).As(shown.Def.GetTerrainDef()->UID);
    return FillByArea(shown.Def.WeatherArea);
}

std::string NameGround(int meaning) {
    return inoReplaceOverlaySeven ? TerrainDefs.Get(meaning)->Name : NameArea(meaning);
}

TMaybeFill FillByWeather(const TShownRegion& shown) {
    constexpr int alpha = 175;
    constexpr TColor colors[] = {colOverlayGreen, colOverlayPale, colOverlayWhite, colOverlayOrange, colOverlayRed};
    const int weather = GameSim->Weather->GetWeather(shown.Def.UID);
    if (shown.Def.WeatherArea == NoUID || !IsIndexOf(weather, colors)) return {};
    return Plain(colors[weather], alpha).As(weather);
}

TMaybeFill FillByCollection(const TShownRegion& shown) {
    constexpr int alpha = 175;
    enum { Point, NearPoint, Remote };
    if (!shown.IsLand) return {};
    if (shown.View && shown.View->IsCapitalOrKey(OnlyUncontested::Yes)) return Plain(colOverlayGreen, alpha).As(Point);
    if (shown.View && shown.View->IsNearCapitalOrKey(OnlyUncontested::Yes))
        return Plain(colOverlayPale, alpha).As(NearPoint);
    return Plain(BadColor, alpha).As(Remote);
}

TMaybeFill FillByTradeLevel(const TShownRegion& shown) {
    const TTradeAreaInfo* trade = GameSim->Economy->GetTradeAreaOfRegion(shown.Def.UID);
    if (!trade) return {};
    const TColor colors[] = {colTradeStLvl0, colTradeStLvl1, colTradeStLvl2, colTradeStLvl3, colTradeStLvl4};
    const int level = shown.Player.GetTradeAreaState(trade->AreaUID);
    if (!IsIndexOf(level, colors)) return {};
    return Plain(colors[level]).As(level);
}

TMaybeFill FillByTradeArea(const TShownRegion& shown) {
    constexpr int alpha = 175;
    const TTradeAreaInfo* trade = GameSim->Economy->GetTradeAreaOfRegion(shown.Def.UID);
    if (!trade) return {};
    return (trade->IsTradeAllowed(shown.Player) ? Plain(trade->Area->Color, alpha) : Striped(trade->Area->Color, alpha))
        .As(trade->AreaUID);
}

/// Striped until somebody has a claim; the capital of the area pulses.
TFill FinishColony(const TShownRegion& shown, TColor color) {
    constexpr int period = 25, capitalAlpha = 150;
    if (GameSim->Colonies->IsAreaCapital(shown.Def.UID))
        color = WithAlpha(color, std::max(SplitRGBA(color).Alpha / 2,
                                          TrianglePercent(RenderInfos.FrameCounter, period) / 2 + capitalAlpha));
    if (GameSim->Regions->GetMaxColonialStatus(shown.Def.UID) > 0) return Plain(color);
    return Striped(color, 255);
}

TMaybeFill FillByPenetration(const TShownRegion& shown) {
    if (!shown.IsLand || shown.Def.ColonialArea == NoUID) return {};
    const TFaction* first = GameSim->Regions->GetTopColonialRival(shown.Def.UID, nullptr);
    if (!first) return {};
    const TRegionInfos* infos = GameSim->Regions->GetRegionInfos(shown.Def.UID, *first);
    return FinishColony(shown, WithAlpha(first->GetColor1(), infos ? 2 * infos->ColonialCP : 0)).As(first->DefUID);
}

TMaybeFill FillByColony(const TShownRegion& shown) {
    constexpr int alpha = 200;
    if (!shown.IsLand || !Areas.IsArea(shown.Def.ColonialArea)) return {};
    return FinishColony(shown, LimitAlpha(Areas.begin()[shown.Def.ColonialArea]->Color, alpha))
        .As(shown.Def.ColonialArea);
}

TMaybeFill FillByInterest(const TShownRegion& shown) {
    if (!shown.IsLand || shown.Def.ColonialArea == NoUID) return {};
    const int value = shown.Player.GetRegionSOIValue(shown.Def.UID);
    const int step = value <= -3 ? 0 : value <= -1 ? 1 : value <= 0 ? 2 : value <= 2 ? 3 : value <= 4 ? 4 : 5;
    const TColor colors[] = {colSOIFilterColorVLow,  colSOIFilterColorLow,  colSOIFilterColorAvg,
                             colSOIFilterColorAbAvg, colSOIFilterColorHigh, colSOIFilterColorVHigh};
    return FinishColony(shown, colors[step]).As(step);
}

TMaybeFill FillByRevolt(const TShownRegion& shown) {
    const TFaction* rebels = GameSim->Colonies->GetRevoltCandidate(shown.Def.UID);
    const int risk = GameSim->Colonies->GetRevoltRisk(shown.Def.UID);
    if (!shown.IsLand || !rebels || risk == 0) return {};
    return Plain(rebels->GetColor1(), std::min(risk / 4 + 100, 255)).As(rebels->DefUID);
}

TMaybeFill FillByPeople(const TShownRegion& shown) {
    constexpr int alpha = 125;
    if (!shown.IsLand) return {};
    std::vector<TDoubleList::Pair> shares(shown.Region.Ethnics.begin(), shown.Region.Ethnics.end());
    std::erase_if(shares, [](const auto& share) { return !Ethnics.TryGet(share.Key); });
    std::ranges::stable_sort(shares, std::greater(), &TDoubleList::Pair::Value);
    if (shares.empty()) return {};
    TFill fill = Plain(Ethnics.TryGet(shares[0].Key)->Color, alpha).As(shares[0].Key);
    if (shares.size() > 1) {
        fill.Second = LimitAlpha(Ethnics.TryGet(shares[1].Key)->Color, alpha);
        fill.SecondMeaning = shares[1].Key;
        fill.IsStriped = true;
    }
    return fill;
}

std::string NamePeople(int meaning) {
    return Ethnics.Get(meaning)->Name;
}

TMaybeFill FillByPassage(const TShownRegion& shown) {
    constexpr int alpha = 150;
    const TFaction* owner = shown.Region.LegitOwner;
    if (!shown.IsLand || !owner) return {};
    if (owner == &shown.Player) return Plain(owner->GetColor1(), alpha).As(owner->DefUID);
    if (shown.Player.GetEntryRestriction(shown.Def.UID) != 0) return {};
    return Striped(owner->GetColor1(), alpha).As(owner->DefUID);
}

TMaybeFill FillByNation(const TShownRegion& shown) {
    constexpr int alpha = 175;
    if (!shown.IsLand) return {};
    if (Contains(shown.Player.GetNationalRegions(), shown.Def.UID))
        return Plain(shown.Player.GetColor1(), alpha).As(shown.Player.DefUID);
    if (Contains(shown.Player.GetClaimedRegions(), shown.Def.UID)) return Striped(shown.Player.GetColor1(), alpha);
    return {};
}

TMaybeFill FillByRight(const TShownRegion& shown) {
    constexpr int alpha = 175;
    if (!shown.IsLand || !Contains(shown.Player.GetDeJureRegions(), shown.Def.UID)) return {};
    const bool isContested = shown.View && shown.View->IsContested();
    if (isContested) return Striped(shown.Player.GetColor1(), alpha);
    return Plain(shown.Player.GetColor1(), alpha).As(shown.Player.DefUID);
}

constexpr int StrongFeeling = 50;

TMaybeFill FillByRelations(const TShownRegion& shown) {
    const TFaction* first = shown.IsLand ? GameSim->Regions->GetDominantHostileFaction(shown.Def.UID) : nullptr;
    if (!first || first == &shown.Player) return {};
    constexpr int alpha = 200;
    const int relation = std::clamp(shown.Player.GetRelationship(*first), -100, 100);
    const int depth = std::min(100, std::abs(relation) * 100 / StrongFeeling);
    const TColor feeling = relation >= 0 ? FriendColor : relation > -StrongFeeling ? WaryColor : FoeColor;
    const TColor color = Mix(feeling, depth, IndifferentColor, 100 - depth);
    return (first->IsAtWarWith(shown.Player) ? Striped(color, alpha) : Plain(color, alpha)).As(first->DefUID);
}

std::string NameRelation(int meaning) {
    const TFaction *nation = GameSim->Factions->GetFactionByDef(*FactionDefs.Get(meaning)),
                   *player = GameSim->PlayerFaction;
    if (!nation || nation == player) return NameNation(meaning);
    const int relation = player->GetRelationship(*nation);
    const bool isHostile = relation <= -StrongFeeling && !nation->IsAtWarWith(*player);
    return Concat(NameNation(meaning), ": ",
                  isHostile ? GetLocalString("strRelHostile") : DescribeStance(*nation, *player), " (", relation, ")");
}

/// How far we are in a land beyond the sea.
enum class Hold { None, Foothold, Half, Most, Ours, Foreign, NoColony };

TMaybeFill FillByInfluence(const TShownRegion& shown) {
    constexpr int alpha = 200, little = 34, much = 67;
    // The more of it, the deeper the gold.
    constexpr TColor untouched = MakeRGBA(235, 232, 215, 255), foothold = MakeRGBA(255, 222, 40, 200),
                     half = MakeRGBA(250, 170, 20, 190), most = MakeRGBA(205, 95, 0, 200);
    if (!shown.IsLand) return {};
    if (!Areas.IsArea(shown.Def.ColonialArea)) return Plain(IndifferentColor, alpha).As(int(Hold::NoColony));
    const auto tell = [](Hold hold, TColor color) { return Plain(color, alpha).As(int(hold)); };
    if (shown.View && shown.View->ColonialStatus > ColonyStatus::Influence) return tell(Hold::Ours, FriendColor);
    if (GameSim->Regions->GetMaxColonialStatus(shown.Def.UID) > ColonyStatus::Influence)
        return tell(Hold::Foreign, FoeColor);
    const int points = shown.View ? shown.View->ColonialCP : 0;
    if (points == 0) return tell(Hold::None, untouched);
    TFill fill = points < little ? tell(Hold::Foothold, foothold)
                 : points < much ? tell(Hold::Half, half)
                                 : tell(Hold::Most, most);
    fill.IsPaint = points >= little; // so pale a gold would take the ink from the land's name
    return fill;
}

/// Land for colonies is jungle or desert, and here half-way between them. The colonies of others lie in the dry part,
/// which is as pale as the land at home.
TColor GetGroundOfHold(int meaning) {
    const bool isPale = meaning == int(Hold::NoColony) || meaning == int(Hold::Foreign);
    return isPale ? LandColor : MakeRGBA(165, 168, 122, 255);
}

constexpr TTheme InfluenceTheme{FillByInfluence, nullptr, "strMapKeyHold", {}, false, GetGroundOfHold};

/// In the order of MapOverlay.
const TTheme Themes[] = {
    {FillByFront},
    {FillByControl, NameNation},
    {FillBySupply, nullptr, "strMapKeySupply"},
    {FillByVictoryPoints, NamePrize, {}, "strMapKeyStripesObjective"},
    {FillByLoyalty, [](int meaning) { return inoReplaceOverlayFour ? NameArea(meaning) : NameNation(meaning); }},
    {FillByProvince, NameArea},
    {FillByTheater, NameArea},
    {FillByGround, NameGround},
    {FillByWeather, nullptr, "strWeather"},
    {FillByCollection, nullptr, "strMapKeyCollection"},
    {FillByTradeLevel, nullptr, "strMapKeyTrade"},
    {FillByTradeArea, NameArea, {}, "strMapKeyStripesTrade"},
    {FillByPenetration, NameNation, {}, "strMapKeyStripesColony"},
    {FillByColony, NameArea, {}, "strMapKeyStripesColony"},
    {FillByInterest, nullptr, "strMapKeyInterest", "strMapKeyStripesColony"},
    {FillByRevolt, NameNation},
    {FillByPeople, NamePeople, {}, "strMapKeyStripesPeople"},
    {FillByPassage, NameNation, {}, "strMapKeyStripesPassage"},
    {FillByNation, NameNation, {}, "strMapKeyStripesClaim"},
    {FillByRight, NameNation, {}, "strMapKeyStripesContested"},
    {FillByRelations, NameRelation}};

/// By panels of both interfaces. Many places are asked for in each frame.
const std::vector<TRect>& GetCoveredPlaces() {
    static std::vector<TRect> places;
    static int frame = -1;
    if (std::exchange(frame, RenderInfos.FrameCounter) == RenderInfos.FrameCounter) return places;
    places = ListCoversOfMap();
    for (const auto& panel : FrontEnds)
        if (panel->Visible && panel->Name != "MAINMAP")
            places.push_back({panel->X, panel->Y, panel->X + panel->GetWidth(), panel->Y + panel->GetHeight()});
    return places;
}

/// Whether any of some places all over it can be seen.
bool IsPartInView(const TRegionDef& region) {
    constexpr int pixels = 40;
    const int step = Unzoomed(pixels);
    const TRect view = RenderInfos.GetViewRect();
    for (int y = std::max(region.DrawMinY, view.Top); y < std::min(region.DrawMaxY, view.Bottom); y += step)
        for (int x = std::max(region.DrawMinX, view.Left); x < std::min(region.DrawMaxX, view.Right); x += step)
            if (region.Contains(x, y) && IsOpenToView({x, y})) return true;
    return false;
}

/// Without an overlay, diplomacy and the colonies show what they are about.
TPlan FindThemeOfMode() {
    if (Screen.Map.Overlay != MapOverlay::None) return {};
    if (GameStates.IsInState(stDiplomacy))
        return {&Themes[MapOverlay::Relations], GetOverlayName(MapOverlay::Relations)};
    if (GameStates.IsInState(stColonial)) return {&InfluenceTheme, strMapKeyHold};
    return {};
}

} // namespace

bool IsOpenToView(TPoint onMap) {
    constexpr TPoint banner{98, 128}; // it hangs from the bar in the corner
    const TPoint at = RenderInfos.GetPlaceInView(onMap);
    if (at.X < 0 || at.Y < 0 || at.X >= RenderInfos.ScreenWidth || at.Y >= RenderInfos.ScreenHeight) return false;
    if (at.X < banner.X && at.Y < banner.Y) return false;
    return std::ranges::none_of(GetCoveredPlaces(), [&](const TRect& place) {
        return at.X >= place.Left && at.Y >= place.Top && at.X < place.Right && at.Y < place.Bottom;
    });
}

bool IsLandTinted() {
    return Screen.Map.Overlay != MapOverlay::None || FindPlan().Theme || FindThemeOfMode().Theme;
}

void ExportRegionOverlay(TListThings& list) {
    GameSim->Regions->ClearOverlayMarks(); // the map shows them from the next frame on
    if (!GameStates.IsInSubState()) return;
    const TPlan planned = FindPlan(), plan = planned.Theme ? planned : FindThemeOfMode();
    const int overlay = Screen.Map.Overlay;
    const TTheme* theme = plan.Theme ? plan.Theme : IsIndexOf(overlay, Themes) ? &Themes[overlay] : nullptr;
    TFaction* player = GameSim->PlayerFaction;
    if (!theme || !player) return;
    try {
        TMapKey key(*theme);
        for (int uid : GameSim->ExportedRegions) {
            TRegionCmn* region = GameSim->Regions->Fetch(uid);
            if (!region || !(theme->AlsoUnknown || player->IsRegionKnown(uid))) continue;
            const TMaybeFill fill = theme->Fill(
                {*region, region->GetDef(), *player, player->Regions->Find(uid), RegionDefs.IsLandRegion(uid)});
            if (!fill) continue;
            region->OverlayMark = fill->IsStriped ? 2 : 1;
            region->OverlayColour1 = fill->Color;
            region->OverlayColour2 = fill->Second;
            region->OverlayPicture1 = fill->IsStriped ? "stripes-1a.bmp" : fill->IsPaint ? PaintPicture : NoPicture;
            region->OverlayPicture2 = "stripes-1b.bmp";
            if (IsPartInView(region->GetDef())) key.Note(*fill);
        }
        std::vector<TSignInKey> signs;
        // The classic panels leave no room for more rows: they would hide towns.
        if (plan.Theme && !planned.Theme && inoUseNewWindowsCW) {
            signs = ListSignsInView();
            if (plan.Theme == &InfluenceTheme) AddAnimalInView(signs);
        }
        key.Draw(list, std::string(plan.Theme ? plan.Name : GetOverlayName(overlay)), signs);
        if (!plan.Theme) AddOverlayMarks(list, overlay, *player);
    } catch (const std::exception& failure) {
        LogOnce({"TGameSim.ExportRegionOverlay", "Exception caught", failure.what(), "Overlay:", overlay}, Critical);
    }
}
