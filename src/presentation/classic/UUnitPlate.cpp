// Drawing the plate of a unit. Its places are those of the panel STACKWIN, from the plate's corner.
#include "presentation/classic/UUnitPlate.h"

#include "commands/USelection.h"
#include "commands/forces/UForceTexts.h"
#include "commands/forces/USpecialOrders.h"
#include "drawing/UPalette.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/UFontNames.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/display/UShortTexts.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/UScreenTexts.h"
#include "gui/UZekLabel.h"
#include "presentation/map/UMapView.h"
#include "presentation/parts/UForcePictures.h"
#include "presentation/parts/UUnitPlates.h"
#include "presentation/parts/UUnitTexts.h"
#include "settings/UInterfaceSettings.h"

namespace {

/// Texts of the panel's file.
enum Place {
    NamePlace = 1,
    PowerTextPlace,
    OnlyGaugePlace,
    FramePlace,
    SignPlace,
    ElementsPlace,
    AbilitiesPlace = 20,
    CohesionPlace = 33,
    GaugePlace,
    SupplyPlace,
    PicturePlace,
    PowerPlace = 38,
    LockPlace
};
enum Number { AbilityStep = 1, MostAbilities };
enum Picture { FramePicture = 0, PowerPicture = 14, DoubleFramePicture = 17 };

constexpr int DoubleShift = 112; ///< a double plate takes two places
constexpr int DraggedAlpha = 125;

class TPlatePainter {
public:
    TPlatePainter(const TUIUnitInfos& from, const TGroup& group)
        : Panel(from.Panel), Unit(from.Unit), Def(Unit.GetUnitDef()), Index(from.Index),
          IsDouble(from.MayBeDouble && Def.DoubleLength), IsDragged(Screen.Drag.EltUID == Unit.UID),
          Plate(Make(from, group)) {}

    void Draw() {
        AddPicture();
        AddName();
        AddGauges();
        AddSign();
        AddExperience();
        AddAbilities();
        AddPower();
        if (Unit.IsFixed()) Plate.AddImage("lock.png", At(LockPlace).X, At(LockPlace).Y);
        if (!IsDragged && IndexOfSelUnit(Unit) >= 0)
            Plate.AddImage(Panel.Def.GetStrParam(IsDouble ? DoubleFramePicture : FramePicture), At(FramePlace).X,
                           At(FramePlace).Y);
    }

private:
    TGameElt& Make(const TUIUnitInfos& from, const TGroup& group) const {
        const TPoint place = Panel.OnScreen(from.Place);
        return AddGameElt(Panel.List, {.UID = Unit.UID,
                                       .FrontEndUID = Panel.Thing.UID,
                                       .Subspace = group.StartSubSpace,
                                       .Level = Panel.Thing.Level + 2,
                                       .X = place.X,
                                       .Y = place.Y,
                                       .Picture = IsDouble ? "Unit_Back_Double.png" : "Unit_Back.png",
                                       .EltType = EltType::Unit,
                                       .Parent = group.UID,
                                       .Supar = group.FactionUID,
                                       .Pickable = true,
                                       .Color = GetPlateColor(Def, *group.GetFaction())});
    }

    TPoint At(int place) const { return Panel.Place(place); }
    /// On a double plate, what stands at the right end.
    TPoint AtRight(int place) const { return At(place) + TPoint{IsDouble ? DoubleShift : 0, 0}; }

    void AddPicture() {
        const TColor color = IsGivingUp(*Unit.GetParentGroup()) ? colRed : colWhite;
        Plate.AddImage(
            GetPlatePicture(Unit), At(PicturePlace).X, At(PicturePlace).Y,
            {.HasEvent = true, .UID = Unit.UID, .Color = IsDragged ? LimitAlpha(color, DraggedAlpha) : color});
    }

    void AddName() {
        const TPoint place = At(NamePlace);
        const int uid = GetSlotUID(PanelSlot::UnitName, Index);
        const std::string band = GetPlateNamePicture(Unit);
        Plate.AddImage(IsDouble ? "double_" + band : band, place.X, place.Y, {.HasEvent = uid != NoUID, .UID = uid});

        constexpr int bandWidth = 100, margin = 8;
        const int width = bandWidth + (IsDouble ? DoubleShift : 0) - margin;
        Plate.AddGMEText({.X = place.X + margin / 2,
                          .Y = place.Y + 1,
                          .Text = RenderInfos.Ctrl
                                      ? ShortenName(GetTOEFormatedString(Unit, ShowLabels::No), Font::Small, width)
                                      : GetPlateName(Unit, Font::Small, width),
                          .FontID = Font::Small,
                          .Color = PanelTextColor,
                          .CentreInWidth = true,
                          .Width = width});
    }

    int GetStores() const {
        return Unit.GetTotalSuppliesStorage(SupplyType::General) > 0 ? SupplyType::General : SupplyType::Ammo;
    }

    void AddGauges() {
        const auto add = [&](const std::string& picture, int place) {
            Plate.AddImage(picture, AtRight(place).X, AtRight(place).Y);
        };
        if (!rulCohesion) return add(GetStrengthGaugeImage(Unit.GetHitsPercent()), OnlyGaugePlace);
        if (!Unit.IsLeaderOnly() && Unit.GetSubType() != SubType::Supply) {
            add(GetUnitGaugeImage(Unit.GetHitsPercent()), GaugePlace);
            add(GetUnitCohesionImage(Unit.GetAverageCohesion(), Unit.GetAverageMaxCohesion()), CohesionPlace);
        } else if (Unit.CountElementsOfType(Family::Supply) > 0) {
            add(GetSupplyGaugeImage(Unit.GetSupplyPercent(GetStores())), SupplyPlace);
        }
    }

    void AddSign() {
        const int uid = GetSlotUID(PanelSlot::UnitSign, Index);
        constexpr int palest = 100;
        const int alpha = Unit.GetSubUnit(0)->IsPromotable() ? PulseAbove(palest) : 255;
        const TPoint place = AtRight(SignPlace);
        Plate.AddImage(GetNATOImage(Unit), place.X, place.Y,
                       {.HasEvent = uid != NoUID, .UID = uid, .Color = LimitAlpha(colWhite, alpha)});
        Panel.AddHint(uid, {strNATOClick});
    }

    void AddExperience() {
        constexpr int countOnly = 1, withChevrons = 2;
        constexpr TPoint starsFromSign{28, 3};
        const TPoint place = At(ElementsPlace), stars = AtRight(SignPlace) + starsFromSign;
        if (Unit.IsLeaderOnly()) return;
        if (inoBulletSUNbAndXPStyle == withChevrons) {
            const TChevronImages chevrons = GetChevronImages(Def.GetModelCount(), Unit.Count());
            Plate.AddImage(chevrons.Full, place.X, place.Y);
            Plate.AddImage(chevrons.Present, place.X, place.Y);
            Plate.AddImage(GetXPLevelImage(Unit.GetExperienceLevel()), stars.X, stars.Y);
        } else if (inoBulletSUNbAndXPStyle == countOnly) {
            Plate.AddImage(GetUnitXPImage(Unit.Count(), Unit.GetExperienceLevel()), place.X, place.Y);
        } else {
            AddDots(place);
        }
    }

    /// One for each element, and a pale one for each that is missing.
    void AddDots(TPoint place) {
        constexpr int step = 5, starStep = 8;
        const int full = std::max(Def.GetModelCount(), Unit.Count());
        for (int i = 0; i < full; ++i)
            Plate.AddImage(i < Unit.Count() ? "unit-dot_green.png" : "unit-dot_white.png",
                           AtRight(SignPlace).X + step * (i + 1) + 2, AtRight(SignPlace).Y - 3);
        for (int level = 1; level <= Unit.GetExperienceLevel(); ++level)
            Plate.AddImage("xp-star.png", place.X, place.Y + starStep * level + 2);
    }

    void AddAbilities() {
        const int most = Panel.Def.GetParam(MostAbilities, false);
        std::vector<int> shown;
        for (const TSubUnit* element : Unit.Elements)
            for (const TAbiSubU* ability : ChooseAbilities(element->Abilities, most)) {
                if (CountOf(shown) == most || Contains(shown, ability->AbiUID)) continue;
                AddAbility(*ability, *element, CountOf(shown));
                shown.push_back(ability->AbiUID);
            }
    }

    void AddAbility(const TAbiSubU& ability, const TSubUnit& element, int row) {
        const int uid = GetSlotUID(PanelSlot::AbilityIcon, Index * Panel.Def.GetParam(MostAbilities, false) + row);
        const TAbilityLook look = GetAbilityLook(ability, &element);
        const int x = At(AbilitiesPlace).X, y = At(AbilitiesPlace).Y + row * Panel.Def.GetParam(AbilityStep, false);
        Plate.AddImage("abi_circle.png", x, y, {.Color = look.Color});
        Plate.AddImage(ability.Def->ImageID, x, y, {.HasEvent = uid != NoUID, .UID = uid});
        Panel.AddHint(uid, {look.Hint});
    }

    /// Of a leader without troops, his ratings, and of those who carry stores, how much they have left.
    std::string DescribePower() const {
        if (const TSubUnit* leader = Unit.IsLeaderOnly() ? Unit.GetLeader() : nullptr) return GetRatings(*leader);
        if (const int power = Unit.GetCachedPower(); power > 0) return WriteFigure(power);
        return Unit.CountElementsOfType(Family::Supply) > 0 ? Concat(Unit.GetSupplyPercent(GetStores()), "%") : "";
    }

    void AddPower() {
        const std::string power = DescribePower();
        if (power.empty()) return;
        Plate.AddImage(Panel.Def.GetStrParam(PowerPicture), AtRight(PowerPlace).X, AtRight(PowerPlace).Y);
        Plate.AddGMEText({.X = AtRight(PowerTextPlace).X,
                          .Y = AtRight(PowerTextPlace).Y,
                          .Text = power,
                          .FontID = Font::Head,
                          .Color = PanelTextColor,
                          .RightAlign = true});
    }

    const TPanelView& Panel;
    const TUnit& Unit;
    const TUnitDef& Def;
    int Index;
    bool IsDouble, IsDragged;
    TGameElt& Plate;
};

} // namespace

void ExportUnit(const TUIUnitInfos& plate) {
    const TGroup* group = plate.Unit.GetParentGroup();
    if (group && plate.Unit.Count() > 0) TPlatePainter(plate, *group).Draw();
}

void ExportCombinedUnit(const TPanelView& panel, TPoint place, const TUnitDef& def, std::string_view name) {
    constexpr int nameWidth = 96;
    const TFaction& player = *GameSim->PlayerFaction;
    const TPoint corner = panel.OnScreen(place), picture = panel.Place(PicturePlace), band = panel.Place(NamePlace),
                 sign = panel.Place(SignPlace);
    TGameElt& plate =
        AddPlainGameElt(panel.List, Level::ToolTip, corner.X, corner.Y, "Unit_Back.png", GetPlateColor(def, player));
    plate.AddImage(GetPlatePicture(def), picture.X, picture.Y);
    plate.AddImage("unit_name_bgd.png", band.X, band.Y);
    plate.AddGMEText({.X = band.X + 2,
                      .Y = band.Y + 1,
                      .Text = ShortenName(name, Font::Small, nameWidth),
                      .FontID = Font::Small,
                      .Color = PanelTextColor,
                      .CentreInWidth = true,
                      .Width = nameWidth});
    plate.AddImage(GetNATOImage(def), sign.X, sign.Y);
    const TModel* first = def.GetFirstModel();
    if (!first) return;
    TPoint badge = panel.Place(AbilitiesPlace);
    for (const TAbiModel* ability : ChooseAbilities(first->Abilities, panel.Def.GetParam(MostAbilities, false))) {
        plate.AddImage("abi_circle.png", badge.X, badge.Y, {.Color = ability->Def->Color});
        plate.AddImage(ability->Def->ImageID, badge.X, badge.Y);
        badge.Y += panel.Def.GetParam(AbilityStep, false);
    }
}
