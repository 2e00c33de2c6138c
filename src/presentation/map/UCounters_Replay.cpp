// The counters of a replay, square or classic as on the map, which know of a force what was recorded.
#include "foundation/display/UFontHandler.h"
#include "foundation/display/UFontNames.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/texts/UScreenTexts.h"
#include "game/UReplay.h"
#include "gui/UFrontEnd.h"
#include "presentation/UExport.h"
#include "presentation/map/UCounters.h"
#include "presentation/map/UMapView.h"
#include "rules/UFactionDef.h"
#include "settings/UInterfaceSettings.h"

namespace {

using namespace CounterPlace;

class TReplayCounter {
public:
    TReplayCounter(TListThings& list, const TRpGroup& group, const TFactionDef& owner, TPoint place)
        : List(list), Group(group), Owner(owner), Place(place), Panel(FrontEnds.GetFED("MAINMAP", false)) {}

    void Draw() { inoGroupImageStyle == 0 ? DrawClassic() : DrawSquare(); }

    std::string StrengthText() const { return Group.Strength < 0 ? "??" : std::to_string(Group.Strength); }

private:
    int GetLevel() const {
        constexpr int fleet = 13, army = 14;
        return (Group.Kind == ForceKind::Naval ? fleet : army) + int(Group.Command);
    }
    void Begin(TPoint shift, std::string_view picture) {
        Elt = &AddGameElt(List, {.UID = Group.UID,
                                 .FrontEndUID = FrontEndUID("MAINMAP"),
                                 .Subspace = Group.RegionUID,
                                 .Level = GetLevel(),
                                 .X = Place.X + shift.X,
                                 .Y = Place.Y + shift.Y,
                                 .Picture = picture,
                                 .EltType = EltType::Group,
                                 .Parent = Group.UID,
                                 .Pickable = true});
    }

    void DrawClassic() {
        constexpr int number = 30, mostFrames = 20;
        const TClassicLook& look = Group.Kind == ForceKind::Naval ? FleetLook : ArmyLook;
        AddPlainGameElt(List, GetLevel() - 1, Place.X, Place.Y, look.Shadow);
        Begin({}, look.Frame);
        const TPoint back = FindPlace(Body).value_or(TPoint{}), figure = FindPlace(Figure).value_or(TPoint{}),
                     count = FindPlace(number).value_or(TPoint{});
        Elt->AddSprite(back.X, back.Y, look.Back, Owner.Color);
        Elt->AddSprite(back.X + figure.X, back.Y + figure.Y, Group.Picture);
        AddLayer(Nationality, GetClassicFlag(Owner, Group.Kind != ForceKind::Naval));
        AddPlainGameElt(List, GetLevel() + 1, Place.X + count.X, Place.Y + count.Y, "numbers.png", colWhite,
                        std::clamp(Group.StackedCount, 1, mostFrames) - 1, 0);
        AddLayer(look.Bullets, GetBulletsPictureOf(Group.Bullets, Group.HitsPercent));
    }

    void DrawSquare() {
        constexpr int mostCards = 5;
        Begin(FindPlace(Body).value_or(TPoint{}),
              Concat("Counter_back0", std::clamp(Group.StackedCount, 1, mostCards), ".png"));
        constexpr int cohesionShift = 5, supplyShift = 10;
        Elt->AddSprite(0, 0, "Counter_leftpanel.png", Owner.Color);
        AddLayer(Figure, Group.Picture);
        if (!AddStrength()) AddLayer(Nationality, Owner.CounterImage());
        if (Group.Strength >= 0) {
            AddLayer(Gauges, GetCounterGauge("health", Group.HitsPercent));
            AddLayer(Gauges, GetCounterGauge("cohesion", Group.CohesionPercent), cohesionShift);
            AddLayer(Gauges, GetCounterGauge("supply", Group.SupplyPercent), supplyShift);
        }
        if (Group.CommandPenalty > 0) AddLayer(Penalty, "Counter_penalty.png");
        if (Group.CommanderRank >= 1 && Group.CommanderRank <= 3)
            AddLayer(Rank, Concat("Counter_rank", Group.CommanderRank, ".png"));
    }

    std::optional<TPoint> FindPlace(int index) const { return FindCounterPlace(Panel, index); }
    void AddLayer(int index, std::string_view picture, int shift = 0) {
        if (const auto place = FindPlace(index)) Elt->AddSprite(place->X + shift, place->Y, picture);
    }

    /// True when it takes the place of the flag.
    bool AddStrength() {
        constexpr int lowestZoom = 70;
        const auto place = FindPlace(Strength);
        if (RenderInfos.Zoom < lowestZoom || !place) return false;
        const std::string text = StrengthText();
        const std::string_view font = RenderInfos.Zoom < 100 ? Font::Small : Font::Text;
        const auto [x, takesFlag] = FindStrengthPlace(Panel, Unzoomed(TextWidthByFont(text, font)));
        if (Owner.ShadowCounterColor) Elt->AddText(text, font, x + 1, place->Y + 1, Owner.CounterWkColor);
        Elt->AddText(text, font, x, place->Y, Owner.CounterColor);
        return takesFlag;
    }

    TListThings& List;
    const TRpGroup& Group;
    const TFactionDef& Owner;
    TPoint Place;
    const TFrontEndDef* Panel;
    TGameElt* Elt = nullptr;
};

} // namespace

void ExportReplayCounter(TListThings& list, const TRpGroup& group, const TFactionDef& owner, TPoint place) {
    TReplayCounter counter(list, group, owner, place);
    counter.Draw();
    if (RenderInfos.HoveredUID == group.UID)
        ShowDelayedToolTip(list, {Concat(group.Name, ", ", strPowerAbr, " ", counter.StrengthText())}, false);
}
