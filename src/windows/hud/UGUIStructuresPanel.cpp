// The structures of a region: what they use and yield, and how far they are built.
#include "windows/hud/UGUIStructuresPanel.h"

#include "commands/UClickSounds.h"
#include "commands/UScreen.h"
#include "commands/nation/UStructureCommands.h"
#include "commands/states/UGameStates.h"
#include "foundation/display/UDisplay.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UScreenTexts.h"
#include "presentation/parts/UStructureTexts.h"
#include "world/views/USupplyYield.h"

namespace {

std::string Amount(const std::string& name, int amount) {
    return amount > 0 ? Concat("\xA7", name, ": ", MarkNumber(amount)) : "";
}

std::string DescribeSupplies(const TStructure& structure) {
    return Amount(strGenSupply, GetSupplyYield(structure, SupplyType::General)) +
           Amount(strAmmoSupply, GetSupplyYield(structure, SupplyType::Ammo));
}

/// What the region yields with the land's own gifts.
std::string DescribeRegion(const TRegion& view) {
    const TCosts yield = view.CalcSupplyProduction();
    return Amount(GetLocalString("strInnateSupplyProd"), yield.Supply) +
           Amount(GetLocalString("strInnateAmmoProd"), yield.Ammo) +
           Amount(GetLocalString("strInnatePowerProd"), yield.Power);
}

constexpr std::pair<std::string_view, int> Capacities[] = {{"strBuildWeightLand", ModelClass::Ground},
                                                           {"strBuildWeightNav", ModelClass::Naval},
                                                           {"strBuildWeightAir", ModelClass::Air}};

std::string DescribeCapacities(const TStructure& structure) {
    std::string text;
    for (const auto& [key, kind] : Capacities) text += Amount(GetLocalString(key), structure.GetBuildWeight(kind));
    return text;
}

std::string DescribeStructure(const TStructure& structure) {
    const bool canBeRazed = GameStates.IsInState(stEconomy) && MayTearDown(structure);
    const auto [inputs, outputs] = GetTurnover(structure);
    const std::string &name = structure.Name, &kind = structure.GetDef().Name;
    return Concat(name, name == kind ? "" : Concat(" (", kind, ")"),
                  structure.IsBuilt() ? "" : "\xA7" + RemainingDaysLabel(structure.BuildDaysLeft),
                  canBeRazed ? "\xA7" + GetLocalString("strStrucCanDeleteFromUI") : "", ListGoods(strInputRes, inputs),
                  ListGoods(strOutputRes, outputs), DescribeSupplies(structure));
}

/// A line for each thing that it does, and what one more would cost its owner.
Lines Summarize(const TStructure& structure) {
    const TStrucDef& def = structure.GetDef();
    Lines lines;
    const auto add = [&](const std::string& title, const std::string& text) {
        if (!text.empty()) lines.push_back(Concat(title, ": ", RemoveChar(text, '@')));
    };
    const auto [inputs, outputs] = GetTurnover(structure);
    add(strOutputRes, GoodsInALine(outputs));
    add(strInputRes, GoodsInALine(inputs));
    Lines supplies;
    for (const auto& [name, type] : {std::pair(strGenSupply, SupplyType::General), {strAmmoSupply, SupplyType::Ammo}})
        if (const int yield = GetSupplyYield(structure, type); yield > 0) supplies.push_back(Concat(name, " ", yield));
    add(GetLocalString("strStructureSupplies"), Join(supplies, ", "));
    for (const auto& [key, kind] : Capacities)
        if (const int size = structure.GetBuildWeight(kind); size > 0) add(GetLocalString(key), std::to_string(size));
    if (structure.Faction && !def.HasAttribute("*HideGUI*"))
        add(GetLocalString("strStructurePrice"), GoodsInALine(GetBuildingPrice(*structure.Faction, def, NoUID)));
    return lines;
}

std::string GetPlate(const TStructure& structure) {
    if (structure.IsBuilt()) return "rgd_name_bgd.png";
    const int tenths = GetPercentBuilt(structure) / 10;
    return Concat("rgd_name_bgd_", tenths < 10 ? "0" : "", tenths, ".png");
}

std::string GetNote(const TStructure& structure) {
    return structure.IsBuilt() ? FormatLocal(GetLocalString("strStructureLevel"), {structure.Level})
                               : FormatLocal(GetLocalString("strPercentBuilt"), {GetPercentBuilt(structure)});
}

} // namespace

void TGUIStructuresPanel::OnOpen() {
    TCardPanel::OnOpen();
    const TRegion* view = Screen.Selection.Region;
    if (view && !GameSim->IsExportedRegion(view->UID)) Display().CentreMap(view->GetDef().XC, view->GetDef().YC);
}

void TGUIStructuresPanel::Fill() {
    const TRegion* view = Screen.Selection.Region;
    if (!view) return;
    const auto& structures = view->GetCmn().Structures;
    SetTitle("lbRegionTitle", Concat(GetLocalString("strStructureinRgnTitle"), " ", view->GetDef().Name),
             structures.Count());
    AllowArrows(structures.Count());
    const TStructure* told = FindTold(structures);
    FillRows(VisibleCards, structures.Count(), [&](int place, int entry) {
        ClearCard(place);
        if (entry < 0) return;
        TStructure& structure = *structures.GetStructure(entry);
        FillCard(place, structure, entry == Root->ScrollPos, &structure == told);
    });
    TellBesideCards(structures.Count(), told ? told->Name : "", told ? told->GetDef().Text : "",
                    told ? Summarize(*told) : Lines());
}

/// The selected one, which keys act on, or else the one that the mouse pointed at last.
const TStructure* TGUIStructuresPanel::FindTold(const TStructureList& structures) const {
    if (Contains(structures, Screen.Selection.Structure)) return Screen.Selection.Structure;
    if (structures.Count() == 0) return nullptr;
    const TStructure* pointed = structures.FindByUID(Told);
    const int entry = pointed ? int(std::ranges::find(structures, pointed) - structures.begin()) : 0;
    return structures.GetStructure(KeepInView(entry, structures.Count()));
}

void TGUIStructuresPanel::FillCard(int place, TStructure& structure, bool isFirst, bool isTold) {
    const TFaction* owner = structure.Faction;
    ShowCard(place,
             {.Picture = structure.GetImageName(),
              .Plate = GetPlate(structure),
              .Name = structure.Name,
              .Hint = Concat(DescribeStructure(structure), isFirst ? DescribeRegion(*Screen.Selection.Region) : "",
                             DescribeCapacities(structure)),
              .Note = GetNote(structure),
              .Back = owner ? owner->GetColor1() : colWhite,
              .IsSelected = isTold},
             [this, uid = structure.UID] {
                 PlaySoftTick();
                 Screen.Selection.Structure = Screen.Selection.Region->GetCmn().Structures.FindByUID(uid);
                 Update();
             });
    OnHover(place, [this, uid = structure.UID] {
        if (std::exchange(Told, uid) != uid) Update();
    });
}
