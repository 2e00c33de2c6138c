// What an element is worth, on the classic panel.
#include "commands/UScreen.h"
#include "commands/states/UGameStates.h"
#include "drawing/UMediaLibrarian.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/UFontNames.h"
#include "foundation/texts/UScreenTexts.h"
#include "presentation/USteps.h"
#include "presentation/classic/UPanelView.h"
#include "presentation/parts/UModelTexts.h"
#include "presentation/parts/UUnitPlates.h"
#include "presentation/parts/UUnitTexts.h"
#include "rules/UFactionDef.h"
#include "settings/UInterfaceSettings.h"

namespace {

enum Place {
    TitlePlace = 0,
    ExperienceTitle,
    HitsTitle,
    KindPlace,
    CombatPlace,
    LogisticsPlace,
    LeaderPlace = 7,
    AbilitiesTitle,
    RatingsTitle = 11
};
enum Slot { Symbol = 0, FirstStar, FirstHit, Portrait = 4, FirstAbility = 7, Flag = 9 };
enum Number { ValueShift = 0, StarStep, HitStep, Stars, HitsPerRow, AbilityStep = 6, MostAbilities, AbilityRows };
enum Picture { StarEarned = 0, StarMissing, HitLeft, HitLost };

constexpr int LineHeight = 19;

struct TValueLine {
    const std::string& Label;
    int Value; ///< in the list of the model's values
};

const TValueLine CombatLines[] = {
    {strOffFire, 0},    {strDefFire, 1}, {strInitiative, 2}, {strRange, 3},       {strROF, 4},
    {strProtection, 5}, {strQuality, 6}, {strAssault, 7},    {strDamageRange, 8}, {strDamageClose, 9},
};
const TValueLine CohesionLine{strCohesionDetail, 10};

const TValueLine LogisticsLines[] = {
    {strMoveType, 17},  {strMoveRatio, 14},  {strDetectLand, 16}, {strDetectSea, 20},
    {strHideValue, 21}, {strWeight, 18},     {strIsSupport, 15},  {strPolice, 12},
    {strGenSupply, 19}, {strAmmoSupply, 11}, {strPatrolEva, 13},
};

class TModelPainter {
public:
    TModelPainter(const TPanelView& panel, const TSubUnit& element)
        : Panel(panel), Element(element), Model(element.GetModel()), Values(GetModelValues(Model, &element)) {}

    void Draw() const {
        const TCardTitle title = GetModelTitle(Model, &Element);
        Panel.AddText(title.Name, Font::Heading, Panel.Place(TitlePlace), InkTitleColor);
        Panel.AddText(title.Kind, Font::Text, Panel.Place(KindPlace), InkColor);
        if (!Model.IsLeaderOnly())
            Panel.AddText(GetTOEFormatedString(Element, ShowFull::Yes), Font::Text,
                          Panel.Place(KindPlace) + TPoint{0, LineHeight}, InkColor);
        TPoint at = AddTable(CombatPlace, CombatLines);
        if (rulCohesion) AddLine(at, CohesionLine);
        at = AddTable(LogisticsPlace, LogisticsLines);
        if (rulBlockade) AddValue(at, strBlockade, std::to_string(Element.GetBlockade()));
        if (Element.IsLeader()) AddRatings();
        AddPictures();
        AddPips();
        AddAbilities();
    }

private:
    TPoint At(int slot) const { return Panel.Row(slot).value_or(TPoint{}); }
    int Number(int index) const { return Panel.Def.GetParam(index, false); }

    /// A commander fights with nobody but himself.
    bool TellsNothing(std::string_view value) const {
        return value == "0" || value == "0/0" || (Model.IsLeaderOnly() && (value == "1" || value == "1/1"));
    }

    /// `at` moves on to the next line, unless this one would tell nothing.
    void AddLine(TPoint& at, const TValueLine& line) const { AddValue(at, line.Label, Values.at(line.Value)); }
    void AddValue(TPoint& at, const std::string& label, const std::string& value) const {
        if (!TellsNothing(value)) AddAnyValue(at, label, value);
    }
    void AddAnyValue(TPoint& at, const std::string& label, const std::string& value) const {
        Panel.AddText(label, Font::Text, at, InkColor);
        Panel.AddText(value, Font::Head, at + TPoint{Number(ValueShift), 0}, InkColor);
        at.Y += LineHeight;
    }
    TPoint AddTable(int place, std::span<const TValueLine> lines) const {
        TPoint at = Panel.Place(place);
        for (const TValueLine& line : lines) AddLine(at, line);
        return at;
    }

    /// Those of a commander without troops take the place of their strength.
    void AddRatings() const {
        const TPoint title = Panel.Place(Model.IsLeaderOnly() ? HitsTitle : RatingsTitle);
        Panel.AddText(strCmdRatings, Font::Head, title, InkColor);
        TPoint at = title + TPoint{0, Panel.Place(LeaderPlace).Y - Panel.Place(RatingsTitle).Y};
        AddAnyValue(at, strPromotable, Element.IsPromotable() ? strYes : strNo);
        AddAnyValue(at, strStrategic, std::to_string(Element.StrategicRating()));
        AddAnyValue(at, strOffensive, std::to_string(Element.OffensiveRating()));
        AddAnyValue(at, strDefensive, std::to_string(Element.DefensiveRating()));
    }

    void AddPictures() const {
        const int uid = GetSlotUID(PanelSlot::ModelMark, 0);
        Panel.AddPicture(Element.GetCounterImage(), At(Symbol));
        const std::string large = ReplaceEach(Model.Portrait, "Unit", "mdl");
        Panel.AddPicture(Model.IsLeader() && Media && Media->HasImage(large) ? large : Model.Portrait, At(Portrait),
                         uid);
        if (!Model.Text.empty()) Panel.AddHint(uid, {Model.Text});
        if (const TFactionDef* nation = FactionDefs.GetByTag(Element.GetNationTag()))
            Panel.AddPicture(nation->MiniFlagImage(), At(Flag));
    }

    void AddPips() const {
        const int uid = GetSlotUID(PanelSlot::ModelMark, 1), level = Element.GetExperienceLevel();
        Panel.AddText(GetLocalString("strExp"), Font::Head, Panel.Place(ExperienceTitle), InkColor);
        for (int star = 0; star < Number(Stars); ++star)
            Panel.AddPicture(Panel.Def.GetStrParam(star < level ? StarEarned : StarMissing),
                             At(FirstStar) + TPoint{star * Number(StarStep), 0}, uid);
        Panel.AddHint(uid, {Concat(GetLocalString("strExperienceDetail"), ": ", Element.Experience, "/",
                                   Element.GetExperienceToNextLevel())});
        if (Model.IsLeaderOnly()) return;
        const int perRow = std::max(Number(HitsPerRow), 1);
        Panel.AddText(strHits, Font::Head, Panel.Place(HitsTitle), InkColor);
        for (int hit = 0; hit < Element.MaxHits(); ++hit)
            Panel.AddPicture(Panel.Def.GetStrParam(hit < Element.Hits ? HitLeft : HitLost),
                             At(FirstHit) + TPoint{hit % perRow * Number(HitStep), hit / perRow * Number(HitStep)});
    }

    void AddAbilities() const {
        constexpr int firstMark = 2;
        const auto abilities = ChooseAbilities(Element.Abilities, Number(MostAbilities));
        if (abilities.empty()) return;
        Panel.AddText(GetLocalString("strAbilities"), Font::Head, Panel.Place(AbilitiesTitle), InkColor);
        constexpr int columnWidth = 208;
        constexpr TPoint nameFromSign{28, 3};
        // With rows, their names stand beside the signs.
        const int rows = Number(AbilityRows), step = Number(AbilityStep);
        int mark = firstMark;
        for (const TAbiSubU* ability : abilities) {
            const TAbilityLook look = GetAbilityLook(*ability, &Element);
            const int index = mark - firstMark, uid = GetSlotUID(PanelSlot::ModelMark, mark++);
            const TPoint at = At(FirstAbility) + (rows > 0 ? TPoint{index / rows * columnWidth, index % rows * step}
                                                           : TPoint{index * step, 0});
            Panel.AddPicture("abi_circle.png", at, uid).Color = look.Color;
            Panel.AddPicture(ability->Def->ImageID, at, uid);
            Panel.AddHint(uid, {look.Hint});
            if (rows > 0)
                Panel.AddText(FitTextToWidth(ability->Def->Name, Font::Text, columnWidth - nameFromSign.X), Font::Text,
                              at + nameFromSign, InkColor);
        }
    }

    const TPanelView& Panel;
    const TSubUnit& Element;
    const TModel& Model;
    Lines Values;
};

} // namespace

void ExportModelDetail(TListThings& list) {
    constexpr int drawnHere = 0;
    if (inoModelDetailsStyle != drawnHere || !GameStates.IsInState(stModelDetail)) return;
    const TSubUnit* element = Screen.Selection.DetailElement;
    if (!element) return GameStates.Show(stModelDetail, false);
    if (const auto panel = TPanelView::Find(list, "MODELDETAIL")) TModelPainter(*panel, *element).Draw();
}
