// What all looks of a counter share: their layers, their colours, and the figure that tells the kind of troops.
#include "presentation/map/UCounters.h"

#include "commands/UMapForces.h"
#include "commands/USelection.h"
#include "factions/military/UMilitaryTypes.h"
#include "foundation/display/URenderInfos.h"
#include "gui/UFrontEnd.h"
#include "presentation/map/UMapView.h"
#include "settings/UInterfaceSettings.h"

namespace {

constexpr int SwitchedOff = -999; ///< of a layer's place
constexpr int FadedAlpha = 150;
constexpr TColor NotGiven = colWhite;
constexpr int MostBullets = 5;

bool IsOverOwnGroup(const TGroup& dragged) {
    const TFaction* player = GameSim->PlayerFaction;
    const int under = RenderInfos.HoveredUID;
    return player && under != dragged.UID && player->GetGroupByUID(under);
}

int CountBullets(const TGroup& group) {
    constexpr double unitsPerBullet = 5;
    const int units = group.CountLineUnits(CountUnitsBy::Size) + group.CountSupportUnits(CountUnitsBy::Size);
    return std::clamp(Round(units / unitsPerBullet), 1, MostBullets);
}

} // namespace

// --- Layers

TCounterPainter::TCounterPainter(TListThings& list, const TGroup& group, const TCounterStruc& from)
    : Color(from.Color), Level(from.Level), IsHovered(RenderInfos.HoveredUID == group.UID),
      IsDragged(Screen.Drag.EltUID == group.UID), List(list), Group(group), From(from),
      Panel(FrontEnds.GetFED("MAINMAP", false)) {
    const TGroup* carried = IsHovered ? GetCarriedGroup() : nullptr;
    IsUnderCarried = carried && IsOverOwnGroup(*carried);
    if (IsDragged) Level = Level::Dragged;
    if (IsDragged && IsOverOwnGroup(group)) {
        Color = LimitAlpha(Color, FadedAlpha);
        Screen.Drag.MergeCursor = Screen.Drag.MergeCursor || !group.IsTabOpen();
    }
}

std::optional<TPoint> FindCounterPlace(const TFrontEndDef* panel, int index) {
    TPoint place{Unset, Unset};
    if (panel) panel->GetVariousCoo(index, place.X, place.Y);
    if (place.X == Unset || place.X == SwitchedOff) return std::nullopt;
    return place;
}

TStrengthPlace FindStrengthPlace(const TFrontEndDef* panel, int textWidth, int shift) {
    constexpr int cardWidth = 65, flagWidth = 18;
    using namespace CounterPlace;
    const auto start = FindCounterPlace(panel, Strength), flag = FindCounterPlace(panel, Nationality),
               gauges = FindCounterPlace(panel, Gauges);
    const int middle = (start ? start->X : 0) + (cardWidth + shift - textWidth) / 2;
    if (!flag || !gauges) return {middle};
    const int flagStart = flag->X + shift, end = gauges->X + shift;
    const bool isClear =
        middle + textWidth <= flagStart || (middle >= flagStart + flagWidth && middle + textWidth <= end);
    if (isClear) return {middle};
    const int middleOfBoth = (flagStart + end - textWidth) / 2; // of the flag's room and its own
    return {std::min({middle, middleOfBoth, end - textWidth}), true};
}

TGameElt& TCounterPainter::Begin(int place, std::string_view picture) {
    const TPoint shift = place == -1 ? TPoint{} : FindPlace(place).value_or(TPoint{});
    return *(Elt = &AddGameElt(List, {.UID = Group.UID,
                                      .FrontEndUID = Group.StartGameSpace,
                                      .Subspace = From.Region,
                                      .Level = Level,
                                      .X = From.Place.X + shift.X,
                                      .Y = From.Place.Y + shift.Y,
                                      .Picture = picture,
                                      .EltType = EltType::Group,
                                      .Parent = Group.FactionUID,
                                      .Facing = Group.CounterParam,
                                      .Pickable = true,
                                      .Color = Color}));
}

void TCounterPainter::AddLayer(int place, std::string_view picture, TColor color, TPoint shift) {
    if (const auto found = FindPlace(place)) AddLayerAt({found->X + shift.X, found->Y + shift.Y}, picture, color);
}

void TCounterPainter::AddLayerAt(TPoint place, std::string_view picture, TColor color) {
    Elt->AddImage(picture, place.X, place.Y, {.HasEvent = true, .UID = Group.UID, .Color = color});
}

// --- Colours and pictures

TColor Pulsing(TColor color) {
    const auto brighter = [](int channel) { return (3 * channel + Pulse()) / 4; };
    const TColorParts parts = SplitRGBA(color);
    return MakeRGBA(brighter(parts.Red), brighter(parts.Green), brighter(parts.Blue), parts.Alpha);
}

bool BelongsToSelectedArmy(const TGroup& group) {
    const TGroup* selected = GetSelGroup();
    return selected && selected != &group && (selected->GetGHQGroup() == &group || group.GetGHQGroup() == selected);
}

TColor GetPulsingColorOf(const TGroup& group, const TUnitDef* def, TColor counterColor) {
    const int glow = Pulse() / 2; // the pale figure stays to be seen
    return BelongsToSelectedArmy(group) ? MakeRGBA(255, glow, glow, SplitRGBA(counterColor).Alpha)
                                        : GetNationColorOf(group, def, counterColor);
}

TColor GetNationColorOf(const TGroup& group, const TUnitDef* def, TColor counterColor) {
    const int alpha = SplitRGBA(counterColor).Alpha;
    const TFaction* faction = group.GetFaction();
    const TSubUnit* commander = group.GetCommander();
    TColor color = commander ? commander->GetModel().Color : NotGiven;
    if (!commander && def && faction->HasNativeTag(def->NationTag)) color = def->Color;
    return LimitAlpha(color == NotGiven ? faction->GetColor1() : color, alpha);
}

bool IsOwn(const TGroup& group) {
    return group.GetFaction() == GameSim->PlayerFaction;
}

bool IsRiverMove(const TGroup& group) {
    return RegionDefs.IsWaterRegion(group.StartSubSpace) && group.HasSpecOrder(SpecialOrder::RiverTransport);
}

bool IsRailMove(const TGroup& group) {
    return group.IsMoving() && group.Path.Count() > 1 && group.HasSpecOrder(SpecialOrder::RailMove) &&
           group.GetFaction()->AreRegionsConnected(group.StartSubSpace, group.Path[1], UsableRail::Yes);
}

std::string GetCounterFigure(const TGroup& group, const TUnitDef* def) {
    if (IsRiverMove(group)) return "GrpAsset_River1.png";
    if (IsRailMove(group)) return "GrpAsset_Loco.png";
    return def ? def->GetArmyOrFleetName() : std::string(NoPicture);
}

int GetShownCondition(const TGroup& group) {
    if (Screen.Map.Overlay != MapOverlay::Supply) return group.GetHitsPercent();
    return std::min(group.GetSupplyPercent(SupplyType::General), group.GetSupplyPercent(SupplyType::Ammo));
}

std::string GetStrengthBulletsPicture(const TGroup& group) {
    return GetBulletsPictureOf(CountBullets(group), GetShownCondition(group));
}

std::string GetBulletsPictureOf(int count, int percent) {
    const std::string_view color = percent <= 25 || percent > 100 ? "red"
                                   : percent <= 50                ? "orange"
                                   : percent <= 75                ? "yellow"
                                                                  : "green";
    return Concat("unit_bullets_", color, "_0", std::clamp(count, 1, MostBullets), ".png");
}

std::string GetStrengthBullets3DPicture(const TGroup& group) {
    return Concat("unit_bullets3D_0", CountBullets(group), ".png");
}

// --- By the settings

TCounterElt ExportGroupCounter(TListThings& list, const TGroup& group, const TCounterStruc& from) {
    constexpr int classic = 0, square = 1;
    if (Use3D) return ExportGroupCounter3D(list, group, from);
    if (inoGroupImageStyle == classic) return ExportGroupCounterClassic(list, group, from);
    return inoGroupImageStyle == square ? ExportGroupCounterNATO(list, group, from) : TCounterElt{};
}
