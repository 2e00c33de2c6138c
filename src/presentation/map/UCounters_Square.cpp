// The square counters: a card with the nation's colour and flag, a figure, strength and gauges; and the staff map's
// symbols in their place.
#include "commands/UMapForces.h"
#include "commands/UScreen.h"
#include "commands/USelection.h"
#include "commands/states/UGameStates.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/UFontNames.h"
#include "foundation/display/URenderInfos.h"
#include "presentation/map/UCounters.h"
#include "presentation/map/UMapView.h"
#include "rules/UFactionDef.h"
#include "settings/UInterfaceSettings.h"

namespace {

using namespace CounterPlace;

constexpr int WideShift = 75;

const TUnitDef* FindDefOnCounter(const TGroup& group) {
    if (group.GetCommanderUnit()) {
        const TUnit& first = *group.GetUnit(0);
        if (first.GetCombinedCount() > 0) return UnitDefs.TryGet(first.GetCombiUnitType());
    }
    if (const TUnit* ghq = group.IsGHQStack() ? group.GetGHQUnit() : nullptr; ghq && ghq->HasLeader())
        return &ghq->GetUnitDef();
    if (const TUnit* leader = LeaderOnTop && group.IsLand() ? group.GetCommanderUnit() : nullptr)
        return &leader->GetUnitDef();
    return UnitDefs.TryGet(group.GetStrongestUnitDefUID(group.GetKind()));
}

const TUnitDef* FindStrongestDef(const TGroup& group) {
    const TUnit* unit = group.GetStrongestUnit();
    return unit ? &unit->GetUnitDef() : nullptr;
}

bool IsWide(const TGroup& group) {
    const TUnitDef* def = FindStrongestDef(group);
    return (def && def->DoubleLength) || (inoDoubleLengthRiverMove && IsRiverMove(group)) ||
           (inoDoubleLengthRailMove && IsRailMove(group));
}

class TSquareCounter {
public:
    TSquareCounter(TListThings& list, const TGroup& group, const TCounterStruc& from)
        : Group(group), Owner(*group.GetFaction()), Paint(list, group, from), Stacked(from.StackedCount),
          Told(from.Strength), Intel(GetIntelLevel(group)), HasMore(from.HasMore), Wide(IsWide(group)),
          IsWeak(Intel >= StackVisibility::Strength && group.GetStrength() < inoIsWeakStack),
          Right{Wide ? WideShift : 0, 0}, Faded(LimitAlpha(Paint.Color, IsWeak ? 110 : 255)) {}

    TCounterElt Draw() {
        constexpr int mostCards = 5;
        // The other modes of the map only show who stands there.
        const bool inFull = GameStates.IsInState(stMilitary);
        Paint.Begin(Body, Concat(Prefix(), inFull ? "back0" : "low0", std::clamp(Stacked, 1, mostCards), ".png"));
        AddPanel(inFull && Paint.IsHovered ? "leftpanel_HL" : "leftpanel");
        Paint.AddLayerAt(Paint.FindPlace(Figure).value_or(TPoint{}), GetCounterFigure(Group, FindDefOnCounter(Group)),
                         Paint.Color);
        if (inFull) AddRim();
        if (inFull) AddFigures();
        return {Paint.Elt, Wide};
    }

private:
    std::string_view Prefix() const { return Wide ? "Counter2_" : "Counter_"; }

    void AddPanel(std::string_view panel) {
        Paint.AddLayerAt({}, Concat(Prefix(), panel, ".png"),
                         GetNationColorOf(Group, FindStrongestDef(Group), Paint.Color));
    }

    /// Of the selected force, and corners round the others in its army.
    void AddRim() {
        if (&Group == GetSelGroup())
            Paint.AddLayerAt({}, Concat(Prefix(), "chosen", ".png"), Pulsing(Paint.Color));
        else if (BelongsToSelectedArmy(Group))
            Paint.AddLayerAt({}, Concat(Prefix(), "related", ".png"), Paint.Color);
    }

    void AddFigures() {
        if (Group.IsLand()) Paint.AddLayer(Size, Concat("Counter_NATOsize48x12_", Group.GetNATOSize()), Paint.Color);
        AddFixedBand();
        if (!AddStrength()) Paint.AddLayer(Nationality, Group.GetDisplayFaction()->CounterImage(), Faded, Right);
        AddGauges();
        if (Group.GetCommander())
            Paint.AddLayer(Rank, Concat("Counter_rank", std::clamp(Group.GetCommanderRank(), 1, 3), ".png"),
                           Paint.Color, Right);
        if (IsOwn(Group) && Group.Sentry == 0)
            Paint.AddLayer(Activation, Group.IsActivated() ? "Activable.png" : "ActivableOFF.png", Faded);
        if (Group.Entrenchment > 0 && !Group.HasSpecOrder(SpecialOrder::RailMove))
            Paint.AddLayer(Trench, Concat("CounterTrench", std::min((Group.Entrenchment + 1) / 2, 4), ".png"),
                           Paint.Color);
    }

    void AddFixedBand() {
        constexpr int slow = 35;
        if (Intel < StackVisibility::Full || !Group.HasFixedUnit(slow)) return;
        const bool isFixed = Group.HasFixedUnit();
        Paint.AddLayer(Body, isFixed ? "Fixed_Band.png" : "alt_Fixed_Band.png", isFixed ? colDarkRed : colDarkBrown,
                       {0, 10});
    }

    /// There is no room for a comma between the thousands.
    std::string StrengthText() const {
        if (Intel < StackVisibility::Strength) return "??";
        return Concat(Told == 0 ? "--" : std::to_string(Told), HasMore ? "+" : "");
    }

    /// True when it takes the place of the flag.
    bool AddStrength() {
        constexpr int lowestZoom = 60;
        const auto place = Paint.FindPlace(Strength);
        // Two numbers that lie on each other would read as one.
        if (RenderInfos.Zoom < lowestZoom || !place || Paint.IsUnderCarried) return false;
        const TFactionDef& def = Owner.GetDef();
        std::string text = StrengthText();
        const std::string_view font = IsWeak || RenderInfos.Zoom < 100 ? Font::Small : Font::Text;
        TPoint at = *place;
        bool takesFlag = false;
        // The letters keep their size while the card shrinks, so they stay in the middle of its foot.
        at.Y += (FontHeightById(Font::Text) - Unzoomed(FontHeightById(font))) / 2;
        if (inoLargerSquareCounter) {
            if (const TSubUnit* commander = Group.GetCommander()) text = commander->GetModel().Name + " " + text;
        } else {
            const TStrengthPlace found =
                FindStrengthPlace(Paint.GetPanel(), Unzoomed(TextWidthByFont(text, font)), Right.X);
            at.X = found.X;
            takesFlag = found.TakesFlag;
        }
        if (def.ShadowCounterColor) Paint.Elt->AddText(text, font, at.X + 1, at.Y + 1, def.CounterWkColor);
        Paint.Elt->AddText(text, font, at.X, at.Y, IsWeak ? def.CounterWkColor : def.CounterColor);
        return takesFlag;
    }

    void AddGauges() {
        if (Intel < StackVisibility::Strength) return;
        const auto addGauge = [&](std::string_view name, int percent, int shift) {
            Paint.AddLayer(Gauges, GetCounterGauge(name, percent), Faded, {Right.X + shift, 0});
        };
        if (!Group.IsLeadersOnly()) {
            addGauge("health", Group.GetHitsPercent(), 0);
            addGauge("cohesion", Group.GetCohesionPercent(), 5);
            addGauge("supply", Group.GetSupplyPercent(SupplyType::General), 10);
        }
        if (Group.GetStackCmdPenaltyDefault() > 0) Paint.AddLayer(Penalty, "Counter_penalty.png", Paint.Color, Right);
    }

    const TGroup& Group;
    const TFaction& Owner;
    TCounterPainter Paint;
    int Stacked, Told, Intel;
    bool HasMore, Wide, IsWeak;
    TPoint Right; ///< how far a wide counter has moved its right side
    TColor Faded; ///< of a weak stack
};

} // namespace

std::string GetCounterGauge(std::string_view name, int percent) {
    const int tenths = std::clamp(percent / 10, 0, 10);
    return Concat("Counter_gauge", name, tenths < 10 ? "_0" : "_", tenths, ".png");
}

TCounterElt ExportGroupCounterNATO(TListThings& list, const TGroup& group, const TCounterStruc& from) {
    return inoNATOMode ? ExportGroupSymbolNATO(list, group, from) : TSquareCounter(list, group, from).Draw();
}

TCounterElt ExportGroupSymbolNATO(TListThings& list, const TGroup& group, const TCounterStruc& from) {
    const int strength = GetIntelLevel(group) < StackVisibility::Strength ? 0 : from.Strength;
    const std::string_view size = strength >= 500 ? "100" : strength < 250 ? "50" : "75";
    TCounterPainter paint(list, group, from);
    paint.Color = GetPulsingColorOf(group, FindStrongestDef(group), from.Color);
    paint.Begin(Body, Concat("Background_Symbol", size, ".png"));
    paint.AddLayerAt({}, Concat("Infantry_Symbol", size, ".png"),
                     group.IsGHQStack()  ? colParchment
                     : group.IsHQStack() ? colWhite
                                         : colBlack);
    return {paint.Elt, false};
}
