// Generations of models and structures that a faction has left behind, and what replaces an obsolete model.
#include "factions/UFaction.h"

#include "forces/definitions/UModel.h"
#include "forces/definitions/UUnitDef.h"
#include "forces/elements/USubUnit.h"
#include "forces/units/UUnit.h"
#include "foundation/texts/UText.h"

namespace {

void AddGeneration(std::string& generations, std::string_view tag) {
    if (!tag.empty() && !ContainsStr(generations, tag)) generations += Concat('|', tag);
}

} // namespace

void TFaction::AddObsoleteModelGen(std::string_view tag) {
    AddGeneration(Slots[Slot::ObsoleteModelGens], tag);
}

void TFaction::AddObsoleteStrucGen(std::string_view tag) {
    AddGeneration(Slots[Slot::ObsoleteStrucGens], tag);
}

bool TFaction::IsObsoleteModelGen(std::string_view tag) const {
    return ContainsStr(Slots[Slot::ObsoleteModelGens], tag);
}

bool TFaction::IsObsoleteStrucGen(std::string_view tag) const {
    return ContainsStr(Slots[Slot::ObsoleteStrucGens], tag);
}

bool TFaction::IsModelObsolete(const TModel& model) const {
    return IsObsoleteModelGen(model.Generation);
}

const TModel& TFaction::GetUpgradedModel(const TModel& model) const {
    const TModel* reached = &model;
    // Data files can chain models in a ring.
    std::vector<const TModel*> passed;
    while (IsModelObsolete(*reached) && !Contains(passed, reached)) {
        const TModel* next = Models.TryGet(reached->TechUpg);
        if (!next) break;
        passed.push_back(std::exchange(reached, next));
    }
    return *reached;
}

TDoubleList TFaction::GetUpgradedModelList(const TUnitDef& unitDef) const {
    TDoubleList upgraded;
    for (const TElementQuota& quota : unitDef.Models)
        if (const TModel* model = Models.TryGet(quota.Key)) upgraded.Add(GetUpgradedModel(*model).UID, quota.Count);
    return upgraded;
}

bool TFaction::CanUpgradeUnit(const TUnit& unit) const {
    TDoubleList obsoleteByFamily;
    const TSubUnit* last = nullptr;
    for (const TSubUnit* element : unit.Elements) {
        const TModel& model = element->GetModel();
        if (&GetUpgradedModel(model) == &model) continue;
        obsoleteByFamily.SetValue(model.Family, 1, Accumulate::Yes);
        last = element;
    }
    return std::all_of(obsoleteByFamily.begin(), obsoleteByFamily.end(), [&](const auto& family) {
        return GetRemplNumber(last->GetNationTag(), family.Key, ReplacementList::Current) > family.Value;
    });
}
