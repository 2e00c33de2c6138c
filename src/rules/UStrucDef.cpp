// Queries on structure definitions, and their list.
#include "rules/UStrucDef.h"

#include "foundation/UGuard.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UPaths.h"
#include "settings/USettings.h"

namespace {

constexpr TDefListInfo ListInfo{
    .Loader = "TStrucDefs.LoadFromFile",
    .Extension = "str",
    .BadUID = "StrucDef UID is not a numeric in file",
    .SkipsBadUID = true,
    .Loaded = " StrucDef loaded, out of ",
    .Files = " StrucDef files.",
    .Gap = "StrucDef definitions have some discrepancies, make sure that 1 - the structures UID are numbered in "
           "sequence, 2 - Start from zero\n\rItem",
    .GapShowsItem = true,
    .Getter = "TStrucDefs.Get",
    .OutOfRange = "StrucDefs Index out of range (Index/MaxIndex):",
    .FallsBackToFirst = false,
};

TDoubleList AsMerchandises(const TCosts& assets, const TDoubleList& goods) {
    TDoubleList list = CostRecordToResourceList(assets);
    list.Assign(goods, ClearFirst::No);
    return list;
}

} // namespace

TStrucDefs StrucDefs;

bool TStrucDef::IsSpecial() const {
    if (IsCity || IsHarbor || IsFort) return true;
    return !IsDepot && OutputGoods.IsEmpty() && AssetsAreEmpty(OutputAssets);
}

bool TStrucDef::IsBuildableByUnits() const {
    return std::any_of(Elements.begin(), Elements.end(), [](const TElementCost& cost) { return cost.Type >= 0; });
}

TDoubleList TStrucDef::GetInputs() const {
    return AsMerchandises(InputAssets, InputGoods);
}

TDoubleList TStrucDef::GetOutputs() const {
    return AsMerchandises(OutputAssets, OutputGoods);
}

const std::string& TStrucDef::GetFittedName(std::string_view fontID, int width) const {
    if (FittedName.empty()) FittedName = FitTextToWidth(Name, fontID, width);
    return FittedName;
}

TStrucDefs::TStrucDefs() : TDefList(ListInfo) {}

void TStrucDefs::Load() {
    LoadFromFile(StructuresFolder);
}

void TStrucDefs::LoadFromFile(std::string_view folder) {
    // Aliases stand among the blank-separated words of the attributes.
    const ScopedValue blanksEndNames(TFileParser::NamesMayContainBlanks, false);
    if (!LoadFiles(folder)) return;

    // Asked once now, so that what the rules cannot do without is reported at the start.
    GetSpecOpStruc(BuildFortOrder);
    GetSpecOpStruc(BuildDepotOrder);
    GetCity();
}

const TStrucDef* TStrucDefs::GetCity() const {
    if (rulSocialMode >= RuleMode::Simple) {
        const auto cities = std::count_if(begin(), end(), [](const TStrucDef* def) { return def->IsCity; });
        if (cities != 1)
            LogMsg(
                {"TStrucDefs.GetCity", "There must be one and only one structure defined as a city. Nb found:", cities},
                Error);
    }
    return FindIf([](const TStrucDef& def) { return def.IsCity; });
}

const TStrucDef* TStrucDefs::GetSpecOpStruc(int order) const {
    const TStrucDef* found = FindIf([&](const TStrucDef& def) {
        const bool wanted = (order == BuildFortOrder && def.IsFort) || (order == BuildDepotOrder && def.IsDepot);
        return wanted && def.IsBuildableByUnits();
    });
    if (!found) LogMsg({"TStrucDefs.GetSpecOpStruc", "Spec Order", order, "has no related structure"}, Error);
    return found;
}

const TStrucDef* TStrucDefs::GetFirstDepot() const {
    return FindIf([](const TStrucDef& def) { return def.IsDepot; });
}

const TStrucDef* TStrucDefs::FindByAttribute(std::string_view name) const {
    return FindIf([&](const TStrucDef& def) { return def.HasAttribute(name); });
}
