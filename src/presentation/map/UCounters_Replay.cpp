// The square counters of a replay, which know of a force what was recorded.
#include "foundation/display/UFontHandler.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/texts/UScreenTexts.h"
#include "game/UReplay.h"
#include "gui/UFrontEnd.h"
#include "presentation/UExport.h"
#include "presentation/map/UCounters.h"
#include "presentation/map/UMapView.h"
#include "rules/UFactionDef.h"

namespace {

using namespace CounterPlace;

class TReplayCounter {
public:
    TReplayCounter(TListThings& list, const TRpGroup& group, const TFactionDef& owner, TPoint place)
        : Group(group), Owner(owner), Panel(FrontEnds.GetFED("MAINMAP", false)) {
        constexpr int mostCards = 5, fleet = 13, army = 14;
        const TPoint shift = FindPlace(Body).value_or(TPoint{});
        Elt =
            &AddGameElt(list, {.UID = group.UID,
                               .FrontEndUID = FrontEndUID("MAINMAP"),
                               .Subspace = group.RegionUID,
                               .Level = (group.Kind == ForceKind::Naval ? fleet : army) + int(group.Command),
                               .X = place.X + shift.X,
                               .Y = place.Y + shift.Y,
                               .Picture = Concat("Counter_back0", std::clamp(group.StackedCount, 1, mostCards), ".png"),
                               .EltType = EltType::Group,
                               .Parent = group.UID,
                               .Pickable = true});
    }

    void Draw() {
        constexpr int cohesionShift = 5, supplyShift = 10;
        Elt->AddSprite(0, 0, "Counter_leftpanel.png", Owner.Color);
        AddLayer(Figure, Group.Picture);
        AddStrength();
        AddLayer(Nationality, Owner.CounterImage());
        if (Group.Strength >= 0) {
            AddLayer(Gauges, GetCounterGauge("health", Group.HitsPercent));
            AddLayer(Gauges, GetCounterGauge("cohesion", Group.CohesionPercent), cohesionShift);
            AddLayer(Gauges, GetCounterGauge("supply", Group.SupplyPercent), supplyShift);
        }
        if (Group.CommandPenalty > 0) AddLayer(Penalty, "Counter_penalty.png");
        if (Group.CommanderRank >= 1 && Group.CommanderRank <= 3)
            AddLayer(Rank, Concat("Counter_rank", Group.CommanderRank, ".png"));
    }

    std::string StrengthText() const { return Group.Strength < 0 ? "??" : std::to_string(Group.Strength); }

private:
    std::optional<TPoint> FindPlace(int index) const {
        constexpr int switchedOff = -999;
        TPoint place{Unset, Unset};
        if (Panel) Panel->GetVariousCoo(index, place.X, place.Y);
        if (place.X == Unset || place.X == switchedOff) return std::nullopt;
        return place;
    }
    void AddLayer(int index, std::string_view picture, int shift = 0) {
        if (const auto place = FindPlace(index)) Elt->AddSprite(place->X + shift, place->Y, picture);
    }

    void AddStrength() {
        constexpr int lowestZoom = 70, width = 65;
        const auto place = FindPlace(Strength);
        if (RenderInfos.Zoom < lowestZoom || !place) return;
        const std::string text = StrengthText();
        const std::string_view font = RenderInfos.Zoom < 100 ? "6" : "0";
        const int x = place->X + (width - Unzoomed(TextWidthByFont(text, font))) / 2;
        if (Owner.ShadowCounterColor) Elt->AddText(text, font, x + 1, place->Y + 1, Owner.CounterWkColor);
        Elt->AddText(text, font, x, place->Y, Owner.CounterColor);
    }

    const TRpGroup& Group;
    const TFactionDef& Owner;
    const TFrontEndDef* Panel;
    TGameElt* Elt;
};

} // namespace

void ExportReplayCounter(TListThings& list, const TRpGroup& group, const TFactionDef& owner, TPoint place) {
    TReplayCounter counter(list, group, owner, place);
    counter.Draw();
    if (RenderInfos.HoveredUID == group.UID)
        ShowDelayedToolTip(list, {Concat(group.Name, ", ", strPowerAbr, " ", counter.StrengthText())}, false);
}
