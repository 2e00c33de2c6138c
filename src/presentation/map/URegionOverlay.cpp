// Regions tinted by one theme at a time, or by where the player can carry out what he plans.
#include "presentation/map/URegionOverlay.h"
#include "commands/USelection.h"
#include "factions/colonies/UColonialModule.h"
#include "factions/economy/UEconomy.h"
#include "foundation/display/URenderInfos.h"
#include "presentation/USteps.h"
#include "presentation/map/UMapView.h"
#include "presentation/map/UStructures.h"
#include "rules/UEthnic.h"
#include "rules/URegionDecisionsDef.h"
#include "settings/UInterfaceSettings.h"
#include "windows/UGameStates.h"
#include "world/weather/UWeather.h"

namespace {

constexpr TColor Clear = MakeRGBA(255, 255, 255, 0);

/// The tint of one region. With stripes, the first colour lies in stripes over the second.
struct TFill {
    TColor Color = 0, Second = 0;
    bool IsStriped = false;
};
using TMaybeFill = std::optional<TFill>;

/// What the themes ask of a region.
struct TShownRegion {
    TRegionCmn& Region;
    const TRegionDef& Def;
    TFaction& Player;
    const TRegion* View; ///< the player's; nothing when he has none
    bool IsLand;
};

TFill Plain(TColor color, int maxAlpha = 255) {
    return {LimitAlpha(color, maxAlpha)};
}

TFill Striped(TColor color, int maxAlpha) {
    return {LimitAlpha(color, maxAlpha), Clear, true};
}

TColor WithAlpha(TColor color, int alpha) {
    const auto [red, green, blue, old] = SplitRGBA(color);
    return MakeRGBA(red, green, blue, std::clamp(alpha, 0, 255));
}

TColor Pulsing(TColor color, int maxAlpha = 255) {
    return WithAlpha(color, std::min(std::max(SplitRGBA(color).Alpha / 2, Pulse()), maxAlpha));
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
    return Plain(inoSubfactionForMCOverlay ? GetNativeNation(*first, shown.Def.UID).GetColor1() : first->GetColor1(),
                 ovlMaxFilterOpacity);
}

TMaybeFill FillBySupply(const TShownRegion& shown) {
    constexpr int alpha = 200;
    if (!shown.IsLand || !shown.View) return {};
    if (shown.View->Control < supMinCtrlForMoving) return Plain(WithAlpha(colOvlSupLow, alpha));
    if (!shown.View->FindDepot()) return {};
    return Plain(Pulsing(WithAlpha(colOvlSupHigh, alpha)));
}

TMaybeFill FillByVictoryPoints(const TShownRegion& shown) {
    constexpr int alpha = 200;
    const int region = shown.Def.UID;
    const TFaction* owner = shown.Region.Owner;
    if (!shown.IsLand || shown.Region.IsBlocked()) return {};
    if (owner && GameSim->Regions->IsObjectiveHeld(*owner, region)) return Plain(Pulsing(owner->GetColor1(), alpha));
    if (shown.Player.IsObjectiveRegion(region)) return Plain(Pulsing(shown.Player.GetColor1(), alpha));
    if (owner && owner->IsObjectiveRegion(region)) return Plain(Pulsing(owner->GetColor1(), alpha));
    if (shown.Region.VP > 0) return Plain((owner ? owner : &shown.Player)->GetColor2(), alpha);
    const TFaction* holder = shown.Region.VP < 0 ? GameSim->Regions->GetVPHolder(region) : nullptr;
    if (!holder || holder == &shown.Player) return {};
    return Plain(holder->GetColor1(), alpha);
}

TMaybeFill FillByArea(int area) {
    constexpr int alpha = 150;
    if (!Areas.IsArea(area)) return {};
    return Plain(Areas.begin()[area]->Color, alpha);
}

TColor Mix(TColor first, int firstPercent, TColor second, int secondPercent) {
    const auto channel = [&](int one, int other) {
        return std::min((one * firstPercent + other * secondPercent) / 100, 255);
    };
    const TColorParts a = SplitRGBA(first), b = SplitRGBA(second);
    return MakeRGBA(channel(a.Red, b.Red), channel(a.Green, b.Green), channel(a.Blue, b.Blue),
                    channel(a.Alpha, b.Alpha));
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
    if (rulSimpleLoyalty) return Plain(Mix(color, loyalty, Clear, 100 - loyalty));
    const TFaction* second = GameSim->Regions->GetSecondLoyalEnemyFaction(region);
    const TRegion* other = second ? second->Regions->Find(region) : nullptr;
    if (!other) return Plain(Mix(color, loyalty, Clear, 0));
    return Plain(Mix(color, loyalty, LimitAlpha(second->GetColor1(), alpha), std::max(other->GetLoyalty(), 0)));
}

TMaybeFill FillByProvince(const TShownRegion& shown) {
    return FillByArea(shown.Def.MidArea);
}

TMaybeFill FillByTheater(const TShownRegion& shown) {
    return FillByArea(shown.Def.GrandArea);
}

TMaybeFill FillByGround(const TShownRegion& shown) {
    if (inoReplaceOverlaySeven) return Plain(shown.Def.GetTerrainDef()->Color);
    return FillByArea(shown.Def.WeatherArea);
}

TMaybeFill FillByWeather(const TShownRegion& shown) {
    constexpr int alpha = 175;
    constexpr TColor colors[] = {MakeRGBA(145, 185, 104, alpha), MakeRGBA(250, 216, 143, alpha),
                                 MakeRGBA(249, 244, 232, alpha), MakeRGBA(255, 107, 57, alpha),
                                 MakeRGBA(255, 74, 7, alpha)};
    const int weather = GameSim->Weather->GetWeather(shown.Def.UID);
    if (shown.Def.WeatherArea == NoUID || !IsIndexOf(weather, colors)) return {};
    return Plain(colors[weather]);
}

TMaybeFill FillByCollection(const TShownRegion& shown) {
    constexpr int alpha = 175;
    if (!shown.IsLand) return {};
    if (shown.View && shown.View->IsCapitalOrKey(OnlyUncontested::Yes)) return Plain(MakeRGBA(145, 185, 104, alpha));
    if (shown.View && shown.View->IsNearCapitalOrKey(OnlyUncontested::Yes))
        return Plain(MakeRGBA(250, 216, 143, alpha));
    return Plain(MakeRGBA(210, 87, 63, alpha));
}

TMaybeFill FillByTradeLevel(const TShownRegion& shown) {
    const TTradeAreaInfo* trade = GameSim->Economy->GetTradeAreaOfRegion(shown.Def.UID);
    if (!trade) return {};
    const TColor colors[] = {colTradeStLvl0, colTradeStLvl1, colTradeStLvl2, colTradeStLvl3, colTradeStLvl4};
    const int level = shown.Player.GetTradeAreaState(trade->AreaUID);
    if (!IsIndexOf(level, colors)) return {};
    return Plain(colors[level]);
}

TMaybeFill FillByTradeArea(const TShownRegion& shown) {
    constexpr int alpha = 175;
    const TTradeAreaInfo* trade = GameSim->Economy->GetTradeAreaOfRegion(shown.Def.UID);
    if (!trade) return {};
    return trade->IsTradeAllowed(shown.Player) ? Plain(trade->Area->Color, alpha) : Striped(trade->Area->Color, alpha);
}

/// Striped until somebody has a claim; the capital of the area pulses.
TMaybeFill FinishColony(const TShownRegion& shown, TColor color) {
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
    return FinishColony(shown, WithAlpha(first->GetColor1(), infos ? 2 * infos->ColonialCP : 0));
}

TMaybeFill FillByColony(const TShownRegion& shown) {
    constexpr int alpha = 200;
    if (!shown.IsLand || !Areas.IsArea(shown.Def.ColonialArea)) return {};
    return FinishColony(shown, LimitAlpha(Areas.begin()[shown.Def.ColonialArea]->Color, alpha));
}

TMaybeFill FillByInterest(const TShownRegion& shown) {
    if (!shown.IsLand || shown.Def.ColonialArea == NoUID) return {};
    const int value = shown.Player.GetRegionSOIValue(shown.Def.UID);
    return FinishColony(shown, value <= -3   ? colSOIFilterColorVLow
                               : value <= -1 ? colSOIFilterColorLow
                               : value <= 0  ? colSOIFilterColorAvg
                               : value <= 2  ? colSOIFilterColorAbAvg
                               : value <= 4  ? colSOIFilterColorHigh
                                             : colSOIFilterColorVHigh);
}

TMaybeFill FillByRevolt(const TShownRegion& shown) {
    const TFaction* rebels = GameSim->Colonies->GetRevoltCandidate(shown.Def.UID);
    const int risk = GameSim->Colonies->GetRevoltRisk(shown.Def.UID);
    if (!shown.IsLand || !rebels || risk == 0) return {};
    return Plain(rebels->GetColor1(), std::min(risk / 4 + 100, 255));
}

TMaybeFill FillByPeople(const TShownRegion& shown) {
    constexpr int alpha = 125;
    if (!shown.IsLand) return {};
    std::vector<TDoubleList::Pair> shares(shown.Region.Ethnics.begin(), shown.Region.Ethnics.end());
    std::erase_if(shares, [](const auto& share) { return !Ethnics.TryGet(share.Key); });
    std::ranges::stable_sort(shares, std::greater(), &TDoubleList::Pair::Value);
    if (shares.empty()) return {};
    TFill fill = Plain(Ethnics.TryGet(shares[0].Key)->Color, alpha);
    if (shares.size() > 1) {
        fill.Second = LimitAlpha(Ethnics.TryGet(shares[1].Key)->Color, alpha);
        fill.IsStriped = true;
    }
    return fill;
}

TMaybeFill FillByPassage(const TShownRegion& shown) {
    constexpr int alpha = 150;
    const TFaction* owner = shown.Region.LegitOwner;
    if (!shown.IsLand || !owner) return {};
    if (owner == &shown.Player) return Plain(owner->GetColor1(), alpha);
    if (shown.Player.GetEntryRestriction(shown.Def.UID) != 0) return {};
    return Striped(owner->GetColor1(), alpha);
}

TMaybeFill FillByNation(const TShownRegion& shown) {
    constexpr int alpha = 175;
    if (!shown.IsLand) return {};
    if (Contains(shown.Player.GetNationalRegions(), shown.Def.UID)) return Plain(shown.Player.GetColor1(), alpha);
    if (Contains(shown.Player.GetClaimedRegions(), shown.Def.UID)) return Striped(shown.Player.GetColor1(), alpha);
    return {};
}

TMaybeFill FillByRight(const TShownRegion& shown) {
    constexpr int alpha = 175;
    if (!shown.IsLand || !Contains(shown.Player.GetDeJureRegions(), shown.Def.UID)) return {};
    const bool isContested = shown.View && shown.View->IsContested();
    return isContested ? Striped(shown.Player.GetColor1(), alpha) : Plain(shown.Player.GetColor1(), alpha);
}

TMaybeFill FillByRelations(const TShownRegion& shown) {
    const TFaction* first = shown.IsLand ? GameSim->Regions->GetDominantHostileFaction(shown.Def.UID) : nullptr;
    if (!first) return {};
    constexpr int alpha = 175;
    constexpr TColor worst = MakeRGBA(0xD2, 0x57, 0x3F, alpha), even = MakeRGBA(0xE0, 0xAC, 0x45, alpha),
                     best = MakeRGBA(0x86, 0xAD, 0x62, alpha);
    const int relation = std::clamp(shown.Player.GetRelationship(*first), -100, 100), distance = std::abs(relation);
    const TColor color = Mix(relation < 0 ? worst : best, distance, even, 100 - distance);
    return first->IsAtWarWith(shown.Player) ? Striped(color, alpha) : Plain(color);
}

using FillFunction = TMaybeFill (*)(const TShownRegion& shown);
/// By TMapLook::Overlay.
constexpr FillFunction Themes[] = {
    FillByFront,       FillByControl, FillBySupply,   FillByVictoryPoints, FillByLoyalty,    FillByProvince,
    FillByTheater,     FillByGround,  FillByWeather,  FillByCollection,    FillByTradeLevel, FillByTradeArea,
    FillByPenetration, FillByColony,  FillByInterest, FillByRevolt,        FillByPeople,     FillByPassage,
    FillByNation,      FillByRight,   FillByRelations};

// --- Where the player's plan can be carried out

/// Green where it can be, yellow where only the means are lacking.
TMaybeFill FillPlan(const TShownRegion& shown, bool isPossible, const TCosts& cost) {
    if (!isPossible) return Plain(colEco_CanNotBeB);
    return Plain(shown.Player.HasResourcesFor(cost) ? colEco_CanBeBuild : colEco_CanBuildNoMoney);
}

TMaybeFill FillByRecruit(const TShownRegion& shown) {
    const int def = Screen.Selection.Recruit->UID;
    if (!shown.IsLand) return {};
    return FillPlan(shown, shown.Player.CanRecruitUnitIn(shown.Def.UID, def) == 0, shown.Player.GetUnitDefCost(def));
}

TMaybeFill FillByBuilding(const TShownRegion& shown) {
    const TStrucDef& def = *Screen.Selection.Building;
    const int region = shown.Def.UID;
    if (!shown.IsLand) return {};
    return FillPlan(shown, shown.Player.CanBuildStructure(region, def) == BuildCode::Allowed,
                    shown.Player.GetStructureCost(def.UID, region, CountNewOne::Yes));
}

/// The test is costly for decisions that look at the lands around: then each region is asked in a frame of its own, and
/// keeps its answer until the next time.
TMaybeFill FillByDecision(const TShownRegion& shown) {
    const TRgnDecisionDef& def = *Screen.Selection.Decision;
    static int lastDef = NoUID, lastSweep = 0;
    const int frame = RenderInfos.FrameCounter, interval = 3 * def.MustBeWithinRange + 1;
    if (std::exchange(lastDef, def.UID) != def.UID) lastSweep = frame;
    TColor& kept = shown.Region.KeptOverlayColour;
    if (lastSweep == frame || kept == 0 || (shown.Def.UID + frame) % interval == 0) {
        const DecisionCode code =
            shown.Player.CanTakeRegionDecision(shown.Def.UID, def.UID, GameSim->CurrentTurn, DecisionCheck::NewRequest);
        kept = code == DecisionCode::Valid ? colEco_CanBeBuild : colEco_CanNotBeB;
    }
    constexpr int densest = 150; // the land stays to be seen
    if (kept == colEco_CanBeBuild) return Plain(Pulsing(kept, densest));
    // Hardly any decision is for the sea, and a red one would draw all eyes.
    return shown.IsLand ? TMaybeFill(Plain(kept)) : std::nullopt;
}

/// While he chooses what to order, or holds it. Nothing when there is no plan.
FillFunction FindPlan() {
    const TSelection& selection = Screen.Selection;
    switch (GameStates.GetPlanning()) {
    case TGameStatesHandler::Planning::Recruits: return selection.Recruit ? FillByRecruit : nullptr;
    case TGameStatesHandler::Planning::Buildings: return selection.Building ? FillByBuilding : nullptr;
    case TGameStatesHandler::Planning::Decisions: return selection.Decision ? FillByDecision : nullptr;
    case TGameStatesHandler::Planning::Nothing: break;
    }
    return nullptr;
}

FillFunction ChooseTheme() {
    if (const FillFunction plan = FindPlan()) return plan;
    return IsIndexOf(Screen.Map.Overlay, Themes) ? Themes[Screen.Map.Overlay] : nullptr;
}

} // namespace

void ExportRegionOverlay(TListThings& list) {
    const FillFunction theme = GameStates.IsInSubState() ? ChooseTheme() : nullptr;
    TFaction* player = GameSim->PlayerFaction;
    if (!theme || !player) return;
    try {
        for (int uid : GameSim->ExportedRegions) {
            TRegionCmn* region = GameSim->Regions->Fetch(uid);
            // Some decisions are for lands that nobody knows.
            if (!region || (theme != FillByDecision && !player->IsRegionKnown(uid))) continue;
            const TMaybeFill fill =
                theme({*region, region->GetDef(), *player, player->Regions->Find(uid), RegionDefs.IsLandRegion(uid)});
            if (!fill) continue;
            region->OverlayMark = fill->IsStriped ? 2 : 1;
            region->OverlayColour1 = fill->Color;
            region->OverlayColour2 = fill->Second;
            region->OverlayPicture1 = fill->IsStriped ? "stripes-1a.bmp" : "NothingBitmap.bmp";
            region->OverlayPicture2 = "stripes-1b.bmp";
        }
        if (IsIndexOf(Screen.Map.Overlay, Themes) && theme == Themes[Screen.Map.Overlay])
            AddOverlayMarks(list, Screen.Map.Overlay, *player);
    } catch (const std::exception& failure) {
        LogOnce({"TGameSim.ExportRegionOverlay", "Exception caught", failure.what(), "Overlay:", Screen.Map.Overlay},
                Critical);
    }
}
