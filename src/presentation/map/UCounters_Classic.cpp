// The classic counter, with bullets for its strength, and the figure of a nation on its base.
#include "commands/UMapForces.h"
#include "commands/UScreen.h"
#include "commands/USelection.h"
#include "commands/states/UGameStates.h"
#include "foundation/display/URenderInfos.h"
#include "presentation/UPoints.h"
#include "presentation/map/UCounters.h"
#include "rules/UFactionDef.h"
#include "settings/UInterfaceSettings.h"

namespace {

/// Places of the panel MAINMAP.
constexpr int LockShift = 5, Back = 6, Nationality = 10, Figure = 12, Number = 30, FleetNumberShift = 31;
constexpr int Back3D = 13, Bullets3D = 14, Model3D = 15, Orders3D = 16, Number3D = 18, Activation3D = 19, Flag3D = 26,
              Mask3D = 27, Lock3D = 28;

const TUnitDef* FindStrongestDefOfKind(const TGroup& group) {
    return UnitDefs.TryGet(group.GetStrongestUnitDefUID(group.GetKind()));
}

const TUnitDef* FindDefOnCounter(const TGroup& group) {
    if (const TUnit* leader = LeaderOnTop && group.IsLand() ? group.GetCommanderUnit() : nullptr)
        return &leader->GetUnitDef();
    if (const TUnit* ghq = group.IsGHQStack() ? group.GetGHQUnit() : nullptr; ghq && ghq->HasLeader())
        return &ghq->GetUnitDef();
    return FindStrongestDefOfKind(group);
}

bool LooksLikeFleet(const TGroup& group) {
    return group.IsNaval() || (inoDoubleLengthRiverMove && IsRiverMove(group)) ||
           (inoDoubleLengthRailMove && IsRailMove(group));
}

int NumberFrame(const TCounterStruc& from) {
    constexpr int mostFrames = 20;
    return std::clamp(from.StackedCount, 1, mostFrames) - 1;
}

std::string GetFlag(const TGroup& group) {
    return GetClassicFlag(*group.GetDisplayFaction(), group.IsLand());
}

} // namespace

std::string GetClassicFlag(const TFactionDef& nation, bool isLand) {
    if (inoFactionAutocalcImgName) return (isLand ? "ArmyBullet_" : "FleetBullet_") + nation.DisplayTag;
    return isLand ? nation.ArmyBullet : nation.FleetBullet;
}

TCounterElt ExportGroupCounterClassic(TListThings& list, const TGroup& group, const TCounterStruc& from) {
    TCounterPainter paint(list, group, from);
    if (&group == GetSelGroup()) paint.Color = Pulsing(paint.Color);
    const bool wide = LooksLikeFleet(group);
    const TClassicLook& look = wide ? FleetLook : ArmyLook;
    if (!paint.IsDragged) AddPlainGameElt(list, from.Level - 1, from.Place.X, from.Place.Y, look.Shadow, from.Color);

    paint.Begin(-1, paint.IsHovered ? look.HoveredFrame : look.Frame);
    const TPoint back = paint.FindPlace(Back).value_or(TPoint{});
    paint.AddLayerAt(back, look.Back, GetPulsingColorOf(group, FindStrongestDefOfKind(group), paint.Color));
    paint.AddLayerAt(back + paint.FindPlace(Figure).value_or(TPoint{}),
                     GetCounterFigure(group, FindDefOnCounter(group)), paint.Color);
    if (group.IsGHQStack() || group.IsHQStack())
        paint.AddLayerAt({55, 77}, group.IsGHQStack() ? "Army_Indic.png" : "Corps_Indic.png", paint.Color);
    paint.AddLayer(Nationality, GetFlag(group), paint.Color);

    const TPoint number = paint.FindPlace(Number).value_or(TPoint{});
    if (wide || paint.IsDragged) {
        paint.AddLayer(Number, "numbers.png", paint.Color,
                       group.IsNaval() ? paint.FindPlace(FleetNumberShift).value_or(TPoint{}) : TPoint{});
        paint.Elt->Slaves.back().AnimTick = NumberFrame(from);
    } else {
        const TPoint place = from.Place + number;
        AddPlainGameElt(list, paint.Level + 1, place.X, place.Y, "numbers.png", from.Color, NumberFrame(from), 0);
    }
    paint.AddLayer(look.Bullets, GetStrengthBulletsPicture(group), paint.Color);

    const TPoint activation = paint.FindPlace(look.Activation).value_or(TPoint{});
    const bool isAwake = IsOwn(group) && group.Sentry == 0;
    if (isAwake) paint.AddLayerAt(activation, group.IsActivated() ? "Activable.png" : "ActivableOFF.png", paint.Color);
    if (IsOwn(group) && group.HasFixedUnit())
        paint.AddLayerAt(activation + (isAwake ? paint.FindPlace(LockShift).value_or(TPoint{}) : TPoint{}), "lock.png",
                         paint.Color);
    return {paint.Elt, wide};
}

namespace {

std::string GetModelPicture(const TFactionDef& def) {
    return Concat(LowerCase(GetField(def.NativeTag, 1, '|')), ".png");
}

/// Its facing is only known of those whose march is seen.
int GetModelFacing(const TGroup& group) {
    if (!IsOwn(group) && !IsHosting()) return std::abs(group.StartX * group.StartY % 360);
    return (group.CounterParam + 270) % 360;
}

} // namespace

TCounterElt ExportGroupCounter3D(TListThings& list, const TGroup& group, const TCounterStruc& from) {
    TCounterPainter paint(list, group, from);
    if (&group == GetSelGroup()) paint.Color = Pulsing(paint.Color);
    const bool wide = LooksLikeFleet(group);
    const TPoint back = paint.FindPlace(Back3D).value_or(TPoint{});
    const auto onBack = [&](int place) {
        const TPoint found = paint.FindPlace(place).value_or(back);
        return TPoint{found.X - back.X, found.Y - back.Y};
    };

    const std::string figure = wide ? "fleet.png" : GetModelPicture(*group.GetDisplayFaction());
    const int lower = wide ? 10 : 0;
    if (!paint.IsDragged) {
        TGameElt& model = paint.Begin(Model3D, figure);
        model.Level = paint.Level + 1;
        model.Angle = GetModelFacing(group);
        model.Y += lower;
    }

    paint.Begin(Back3D, "Army_Back_3D.png");
    if (&group == GetSelGroup()) paint.AddLayerAt({}, "Army_Chosen_3D.png", paint.Color);
    if (BelongsToSelectedArmy(group)) paint.AddLayerAt({}, "Army_Related_3D.png", paint.Color);
    paint.AddLayerAt(onBack(Mask3D), "Army_Mask_3D.png",
                     LimitAlpha(GetPulsingColorOf(group, FindStrongestDefOfKind(group), paint.Color), 150));
    paint.AddLayerAt(onBack(Bullets3D), GetStrengthBullets3DPicture(group), paint.Color);
    if (!paint.IsDragged) {
        const TPoint number = from.Place + paint.FindPlace(Number3D).value_or(TPoint{});
        AddPlainGameElt(list, paint.Level + 1, number.X, number.Y, "numbers3D.png", from.Color, NumberFrame(from), 0);
    }
    if (IsOwn(group) && group.Sentry == 0 && group.IsActivated())
        paint.AddLayerAt(onBack(Activation3D), "active.png", paint.Color);
    if (IsOwn(group) && group.HasFixedUnit() && paint.FindPlace(Lock3D))
        paint.AddLayerAt(onBack(Lock3D), "lock3D.png", paint.Color);
    paint.AddLayerAt(onBack(Orders3D),
                     group.IsGHQStack()  ? "order_army.png"
                     : group.IsHQStack() ? "order_corp.png"
                                         : "order_back.png",
                     paint.Color);
    paint.AddLayerAt(onBack(Flag3D), GetFlag(group), paint.Color);
    // In hand all are one thing.
    if (paint.IsDragged) {
        paint.AddLayerAt(onBack(Number3D), "numbers3D.png", paint.Color);
        paint.Elt->Slaves.back().AnimTick = NumberFrame(from);
        paint.AddLayerAt(onBack(Model3D) + TPoint{0, lower}, figure, paint.Color);
    }
    return {paint.Elt, wide};
}
