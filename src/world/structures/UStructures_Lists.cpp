// Lists of structures: finding in them, and adding and removing under the duplicate rule.
#include "foundation/lists/UOwnedList.h"
#include "game/UGameSim.h"
#include "world/regions/URegionCommon.h"
#include "world/structures/UStructures.h"

namespace {

bool IsConsidered(const TStructure& structure, OnlyBuilt built) {
    return built == OnlyBuilt::No || structure.IsBuilt();
}

template <class Test>
std::vector<TStructure*> ListBackwards(const std::vector<TStructure*>& structures, OnlyBuilt built, Test test) {
    std::vector<TStructure*> found;
    std::copy_if(structures.rbegin(), structures.rend(), std::back_inserter(found),
                 [&](const TStructure* structure) { return IsConsidered(*structure, built) && test(*structure); });
    return found;
}

} // namespace

bool TStructureList::Contains(const TStructure& structure) const {
    return ::Contains(Items, &structure);
}

TStructure* TStructureList::GetStrucByUID(int uid) const {
    TStructure* structure = FindByUID(uid);
    if (!structure) LogMsg({"TStructures.GetStrucByUID", "Struc UID", uid, "not found"}, Critical);
    return structure;
}

TStructure* TStructureList::FindByUID(int uid) const {
    return FindFirst([&](const TStructure& structure) { return structure.UID == uid; });
}

TStructure* TStructureList::FindByDef(int defUID) const {
    return FindFirst([&](const TStructure& structure) { return structure.DefUID == defUID; });
}

TStructure* TStructureList::FindHarbor() const {
    return FindFirst([](const TStructure& structure) { return structure.IsHarbor(); });
}

TStructure* TStructureList::FindFort() const {
    return FindFirst([](const TStructure& structure) { return structure.IsFort(); });
}

TStructure* TStructureList::FindCity() const {
    return FindFirst([](const TStructure& structure) { return structure.IsCity(); });
}

TStructure* TStructureList::FindDepot() const {
    return FindFirst([](const TStructure& structure) { return structure.IsDepot(); });
}

TStructure* TStructureList::FindCityScape() const {
    return FindFirst([](const TStructure& structure) { return structure.IsInCityScape(); });
}

TStructure* TStructureList::FindExclusive() const {
    return FindFirst([](const TStructure& structure) { return structure.IsExclusive(); });
}

TStructure* TStructureList::FindTopSubKind4() const {
    TStructure* top = nullptr;
    for (TStructure* structure : Items)
        if (structure->IsSubKind(StrucSubKind::Civic) && (!top || structure->DefUID > top->DefUID)) top = structure;
    return top;
}

TStructure* TStructureList::FindRazeableDepot() const {
    for (TStructure* structure : {FindDepot(), FindCity()})
        if (structure && structure->IsBelowNoRazeLevel()) return structure;
    return nullptr;
}

TStructure* TStructureList::GetMainStructure() const {
    if (TStructure* fort = FindFort()) return fort;
    if (TStructure* city = FindCity()) return city;
    if (TStructure* depot = FindDepot()) return depot;
    return IsEmpty() ? nullptr : Items.front();
}

bool TStructureList::HasKind(int kind) const {
    return FindFirst([&](const TStructure& structure) { return structure.GetKind() == kind; });
}

bool TStructureList::HasAttribute(std::string_view name, OnlyBuilt built) const {
    return FindFirst(
        [&](const TStructure& structure) { return IsConsidered(structure, built) && structure.HasAttribute(name); });
}

bool TStructureList::HasAnyAttribute(std::string_view names, OnlyBuilt built) const {
    return FindFirst([&](const TStructure& structure) {
        return IsConsidered(structure, built) && structure.HasAnyAttribute(names);
    });
}

int TStructureList::GetMaxAttribute(std::string_view name, OnlyBuilt built) const {
    int highest = NotANumber;
    for (const TStructure* structure : Items)
        if (IsConsidered(*structure, built)) highest = std::max(highest, structure->GetAttributeValue(name));
    return highest;
}

std::vector<TStructure*> TStructureList::ListWithAttribute(std::string_view name, OnlyBuilt built) const {
    return ListBackwards(Items, built, [&](const TStructure& structure) { return structure.HasAttribute(name); });
}

std::vector<TStructure*> TStructureList::ListWithAnyAttribute(std::string_view names, OnlyBuilt built) const {
    return ListBackwards(Items, built, [&](const TStructure& structure) { return structure.HasAnyAttribute(names); });
}

int TStructureList::CountInCountrySide() const {
    return CountIf([](const TStructure& structure) { return structure.IsInCountrySide(); });
}

int TStructureList::CountSubKind(int subKind) const {
    return CountIf([&](const TStructure& structure) { return structure.IsSubKind(subKind); });
}

TStructures::~TStructures() {
    for (TStructure* structure : Items) delete structure;
}

bool TStructures::Accepts(const TStructure& structure, LogDuplicate log) const {
    if (!FindByDef(structure.DefUID) || structure.CanDuplicate()) return true;
    if (log == LogDuplicate::Yes)
        LogMsg({"TStructure.AddStruc", "A structure of kind", structure.DefUID, "is already in the region of UID",
                RegionUID, "and don't accept duplicates."},
               Error);
    return false;
}

TStructure* TStructures::AddStruc(std::unique_ptr<TStructure> structure, LogDuplicate log) {
    if (!structure || !Accepts(*structure, log)) {
        Retire(std::move(structure));
        return nullptr;
    }
    TStructure* added = Add(std::move(structure));
    if (RegionUID != NoUID) GameSim->Regions->Update(RegionUID, Refresh::Structures);
    return added;
}

TStructure* TStructures::Add(std::unique_ptr<TStructure> structure) {
    structure->Owner = this;
    Items.push_back(structure.get());
    return structure.release();
}

std::unique_ptr<TStructure> TStructures::Extract(const TStructure& structure) {
    const auto place = std::find(Items.begin(), Items.end(), &structure);
    if (place == Items.end()) return nullptr;
    std::unique_ptr<TStructure> extracted(*place);
    Items.erase(place);
    extracted->Owner = nullptr;
    if (TRegionCmn* record = TRegionCmns::FindInPlay(RegionUID)) record->Forget(structure);
    return extracted;
}

void TStructures::Clear() {
    while (!Items.empty()) Retire(Extract(*Items.back()));
}
