// One plate for the unit itself, and one for each that it has taken in.
#include "windows/hud/UGUICombiUnits.h"

#include "commands/forces/UForceTexts.h"
#include "commands/states/UGameStates.h"
#include "drawing/UPalette.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UFigures.h"
#include "presentation/parts/UForcePictures.h"
#include "presentation/parts/UUnitPlates.h"
#include "presentation/parts/UUnitTexts.h"

namespace {

constexpr int Columns = 8;

/// Of that part, or without one those who are in none.
std::vector<const TSubUnit*> ListElements(const TUnit& unit, const TCombinedEntry* part) {
    const auto isIn = [](const TCombinedEntry& entry, int uid) { return Contains(entry.ElementUIDs, uid); };
    const std::vector<TCombinedEntry> parts = unit.GetCombinedEntries();
    std::vector<const TSubUnit*> elements;
    for (const TSubUnit* element : unit.Elements)
        if (part ? isIn(*part, element->UID)
                 : std::ranges::none_of(parts, [&](const TCombinedEntry& entry) { return isIn(entry, element->UID); }))
            elements.push_back(element);
    return elements;
}

} // namespace

void TGUICombiUnits::ShowUnit(const TUnit& unit) {
    const ScopedValue shown(Unit, &unit);
    GameStates.Show(stGUICombiUnits, true);
}

void TGUICombiUnits::Fill() {
    ClearPlates();
    if (!Unit) return;
    const TSubUnit* leader = Unit->GetLeader();
    SetText("lbTitle",
            Concat(Unit->GetDisplayName(), "@fontid=", Font::Large, "@ (", TellPower(Unit->GetPower(), leader), ")"));
    FillPlate(0, leader ? leader->GetModel().ShortName : Unit->GetDisplayName(), Unit->GetUnitDef());
    FillFigures(0, ListElements(*Unit, nullptr));
    const std::vector<TCombinedEntry> entries = Unit->GetCombinedEntries();
    for (int entry = 0; entry < CountOf(entries); ++entry)
        if (const TUnitDef* def = UnitDefs.TryGet(entries[entry].DefUID)) {
            FillPlate(entry + 1, entries[entry].Name, *def);
            FillFigures(entry + 1, ListElements(*Unit, &entries[entry]));
        }
    FitWindow(CountOf(entries) + 1);
}

void TGUICombiUnits::ClearPlates() const {
    for (std::string_view family : {"btnBack", "btnUnit", "btnUnitPlate", "btnNATO"})
        ForEach<TZekGraphicButton>(family, [](TZekGraphicButton& button, int) { Clear(button); });
    for (std::string_view family : {"lbPower", "lbRank"})
        ForEach<TZekLabel>(family, [](TZekLabel& label, int) { Clear(label); });
    for (std::string_view family : {"imgGaugeA", "imgGaugeB"})
        ForEach<TZekImage>(family, [](TZekImage& image, int) { Clear(image); });
    ForEach<TZekLabel>("lbUnit", [&](TZekLabel& label, int plate) {
        Clear(label);
        for (int place = 0; place < Root->GetStorageInt(AbilitiesStored); ++place)
            for (std::string_view family : {"imgNatoBack", "imgNato"})
                if (auto* image = Find<TZekImage>(CellName(family, plate, place), Missing::Ignore)) Clear(*image);
    });
}

void TGUICombiUnits::FillPlate(int plate, std::string_view name, const TUnitDef& def) const {
    const auto setImages = [&](std::string_view family, const std::string& picture) {
        auto* button = Find<TZekGraphicButton>(Concat(family, plate), Missing::Ignore);
        if (button) button->SetAllImages(picture);
        return button;
    };
    // There may be more parts than plates.
    TZekGraphicButton* back = setImages("btnBack", "Unit_Back.png");
    if (!back) return;
    back->SetTint(GetPlateColor(Unit->GetUnitDef(), *Unit->GetFaction()));
    setImages("btnUnit", GetPlatePicture(def));
    setImages("btnUnitPlate", GetPlateNamePicture(*Unit));
    setImages("btnNATO", GetNATOImage(def));
    if (auto* label = Find<TZekLabel>(Concat("lbUnit", plate))) label->SetCaption(FitPlateName(name, *label));

    const TModel* model = def.GetFirstModel();
    if (!model) return;
    const auto abilities = ChooseAbilities(model->Abilities, Root->GetStorageInt(AbilitiesStored));
    for (int place = 0; place < CountOf(abilities); ++place)
        SetAbility(Find<TZekImage>(CellName("imgNatoBack", plate, place)),
                   Find<TZekImage>(CellName("imgNato", plate, place)), *abilities[place]);
}

void TGUICombiUnits::FillFigures(int plate, const std::vector<const TSubUnit*>& elements) const {
    if (elements.empty() || plate >= CountFamily("lbPower")) return;
    const auto sum = [&](auto value) { return Round(SumOver(elements, value)); };
    if (const TSubUnit& first = *elements.front(); first.IsLeader() && elements.size() == 1) {
        SetText(Concat("lbPower", plate), GetRatings(first));
        return SetText(Concat("lbRank", plate), first.GetRankTitle());
    }
    const int count = CountOf(elements), hits = sum([](const TSubUnit* element) { return element->Hits; });
    SetText(Concat("lbPower", plate), WriteFigure(sum(&TSubUnit::GetPower)));
    SetImage(Concat("imgGaugeA", plate), GetUnitGaugeImage(MulDiv(hits, 100, std::max(1, sum(&TSubUnit::MaxHits)))));
    SetImage(Concat("imgGaugeB", plate),
             GetUnitCohesionImage(sum(&TSubUnit::GetEffectiveCohesion) / count, sum(&TSubUnit::MaxCohesion) / count));
}

/// The window is as large as its plates need, and stands over the panel of the force.
void TGUICombiUnits::FitWindow(int plates) const {
    constexpr int padding = 12, gapAbovePanel = 8;
    const auto* last = Find<TZekGraphicButton>(Concat("btnBack", std::min(plates, CountFamily("btnBack")) - 1));
    const auto* widest = Find<TZekGraphicButton>(Concat("btnBack", std::min(plates, Columns) - 1));
    if (!last || !widest) return;
    Root->PlainBox = true;
    Root->BoxRim = PanelTextColor; // as that of the unit's plate
    Root->BoxFill = CardColor;
    const auto* remark = Find<TZekLabel>("lbRemark");
    Root->Width = std::max(widest->Left + widest->Width, remark ? remark->Left + remark->DesignWidth : 0) + padding;
    Root->Height = last->Top + last->Height + padding;
    Root->Left = std::min(LeftOfForm, std::max(RenderInfos.ScreenWidth - Root->Width - gapAbovePanel, 0));
}
