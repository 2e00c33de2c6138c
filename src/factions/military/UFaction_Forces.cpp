// Finding, making and removing a faction's groups, units and elements.
#include "factions/UFaction.h"

#include "factions/UFactions.h"
#include "factions/messages/UGameEvent.h"
#include "forces/definitions/UModel.h"
#include "forces/definitions/UUnitDef.h"
#include "forces/groups/UGroup.h"
#include "foundation/UGuard.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

template <class T>
T* Reported(T* found, IfMissing ifMissing, const char* operation, const char* what, TLogValue key) {
    if (!found && ifMissing == IfMissing::Log) LogMsg({operation, what, key, "was not found"}, Critical);
    return found;
}

TSubUnit* FindElement(const TFaction& faction, auto test) {
    for (const TGroup* group : faction.Groups)
        for (TSubUnit* element : group->Elements())
            if (test(*group, *element)) return element;
    return nullptr;
}

TGroupStruc RecordFor(const TFaction& faction, int regionUID, int destinationUID) {
    TGroupStruc record;
    record.FactionUID = faction.UID;
    record.StartGameSpace = record.EndGameSpace = MainMapUID;
    record.StartSubSpace = regionUID;
    record.EndSubSpace = destinationUID;
    return record;
}

TGroup* Station(TFaction& faction, std::unique_ptr<TGroup> made, TRegion& view) {
    TGroup* group = faction.AddGroup(std::move(made));
    view.AttachGroup(*group);
    return group;
}

void RefreshRegion(int regionUID) {
    GameSim->Regions->Update(regionUID, Refresh::Structures);
}

/// Gives back the units that it has absorbed, one after the other.
void SplitUp(TUnit& unit, auto afterEach) {
    while (unit.CanSplitCombined() && unit.SplitCombined()) afterEach();
}

/// Whether anything is left of the unit that took in the others.
bool HasElementOfItsOwn(const TUnit& unit) {
    const TUnitDef& def = unit.GetUnitDef();
    const auto isOfFamily = [](int family) {
        return [family](const TElementQuota& quota) {
            const TModel* model = Models.TryGet(quota.Key);
            return model && model->Family == family;
        };
    };
    return AnyWhere(unit.Elements, [&](const TSubUnit* element) {
        const int family = element->GetFamily();
        return !unit.IsInCombinedInfo(element->UID) &&
               (def.HasFamily(family) || std::any_of(def.Models.begin(), def.Models.end(), isOfFamily(family)));
    });
}

/// Without a leader the parts go their own ways. One whose own elements are gone lives on as the first of its parts.
void DissolveLeaderless(TUnit& unit) {
    unit.CombiKind = 0;
    unit.CombiName.clear();
    unit.PruneCombinedElements();
    std::vector<TCombinedEntry> parts = unit.GetCombinedEntries();
    std::erase_if(parts, [](const TCombinedEntry& part) { return part.ElementUIDs.empty(); });
    if (!parts.empty() && !HasElementOfItsOwn(unit)) {
        unit.UnitType = parts.front().DefUID;
        unit.SetName(parts.front().Name);
        unit.LeaderTitle = parts.front().LeaderTitle;
        parts.erase(parts.begin());
    }
    unit.SetCombinedEntries(parts);
    unit.ResetAllCaches();
    SplitUp(unit, [] {});
}

} // namespace

// --- Finding

TGroup* TFaction::GetGroupByUID(int uid, IfMissing ifMissing) const {
    const auto found = GroupsByUID.find(uid);
    TGroup* group = found == GroupsByUID.end() ? nullptr : found->second;
    return Reported(group, ifMissing, "TFaction.GetGroupByUID", "The group of UID", uid);
}

TUnit* TFaction::GetUnitByUID(int uid, IfMissing ifMissing) const {
    const auto home = UnitHomes.find(uid);
    const TGroup* group = home == UnitHomes.end() ? nullptr : GetGroupByUID(home->second);
    return Reported(group ? group->GetUnitByUID(uid) : nullptr, ifMissing, "TFaction.GetUnitByUID", "The unit of UID",
                    uid);
}

TSubUnit* TFaction::GetSubUnitByUID(int uid, IfMissing ifMissing) const {
    TSubUnit* found = FindElement(*this, [&](const TGroup&, const TSubUnit& element) { return element.UID == uid; });
    return Reported(found, ifMissing, "TFaction.GetSubUnitByUID", "The subunit of UID", uid);
}

TSubUnit* TFaction::GetSubUnitByModel(int modelUID, IfMissing ifMissing, int regionUID) const {
    TSubUnit* found = FindElement(*this, [&](const TGroup& group, const TSubUnit& element) {
        return element.ModelUID == modelUID && (regionUID == NoUID || group.StartSubSpace == regionUID);
    });
    return Reported(found, ifMissing, "TFaction.GetSubUnitByUID", "The subunit of UID", modelUID);
}

TSubUnit* TFaction::GetSubUnitByName(std::string_view name, IfMissing ifMissing) const {
    TSubUnit* found = FindElement(
        *this, [&](const TGroup&, const TSubUnit& element) { return Trim(element.GetName()) == Trim(name); });
    return Reported(found, ifMissing, "TFaction.GetSubUnitByName", "The subunit of Name", name);
}

std::vector<TUnit*> TFaction::GetAllUnits() const {
    std::vector<TUnit*> units;
    for (const TRegion* view : *Regions)
        for (const TGroup* group : view->Groups) units.insert(units.end(), group->Units.begin(), group->Units.end());
    return units;
}

// --- The list and its look-ups

TGroup* TFaction::AddGroup(std::unique_ptr<TGroup> added) {
    TGroup* group = Groups.Add(std::move(added));
    IndexGroup(*group);
    return group;
}

std::unique_ptr<TGroup> TFaction::ExtractGroup(TGroup& group) {
    std::unique_ptr<TGroup> extracted = Groups.Extract(&group);
    if (!extracted) return nullptr;

    UnindexGroup(group);
    std::erase(Listed.GroupsList, &group);
    std::erase(Listed.GroupGrid, &group);
    for (const TUnit* unit : group.Units) std::erase(Listed.UnitsList, unit);
    for (TGroup* other : Groups) {
        std::erase(other->Chain.ChildHQStacks, &group);
        if (other->Chain.GHQGroup == &group) other->Chain.GHQGroup = nullptr;
    }
    return extracted;
}

void TFaction::RenumberGroup(TGroup& group, int uid) {
    UnindexGroup(group);
    group.SetUID(uid);
    IndexGroup(group);
}

void TFaction::IndexGroup(TGroup& group) {
    GroupsByUID.try_emplace(group.UID, &group);
    OwnerTable->NoteHolder(group.UID, *this);
    for (const TUnit* unit : group.Units) RegisterUnit(*unit, group);
}

void TFaction::UnindexGroup(const TGroup& group) {
    std::erase_if(GroupsByUID, [&](const auto& entry) { return entry.second == &group; });
    // A hand-made file can give two groups one UID.
    for (TGroup* twin : Groups)
        if (twin != &group && twin->UID == group.UID) GroupsByUID.try_emplace(twin->UID, twin);
}

void TFaction::RegisterUnit(const TUnit& unit, const TGroup& group) {
    UnitHomes[unit.UID] = group.UID;
    OwnerTable->NoteHolder(unit.UID, *this);
}

void TFaction::ForgetUnit(const TUnit& unit) {
    std::erase(Listed.UnitsList, &unit);
}

// --- Making

TGroup* TFaction::CreateGroup(TRegion& region, int uid, int posture, Shelter shelter, int entrenchment, int kind,
                              std::string_view name) {
    TGroupStruc record = RecordFor(*this, region.UID, region.UID);
    record.UID = uid;
    record.Name = name;
    std::unique_ptr<TGroup> group = TGroup::Create(record, kind);
    if (!group) return nullptr;

    group->SetEntrenchment(entrenchment);
    if (shelter == Shelter::InStructure && kind == ForceKind::Land && GameSim->Regions->HasStructures(region.UID))
        group->SetInStructure(true);
    group->SetPosture(posture);
    return Station(*this, std::move(group), Regions->At(region.UID));
}

TGroup* TFaction::CreateGroupFrom(int regionUID, int destinationUID, TGroup& source, const TCounterPlaces& places) {
    TGroupStruc record = RecordFor(*this, regionUID, destinationUID);
    record.StartX = places.StartX;
    record.StartY = places.StartY;
    record.EndX = places.EndX;
    record.EndY = places.EndY;
    TRegion* view = Regions->Fetch(regionUID);
    std::unique_ptr<TGroup> group = view ? TGroup::Create(record) : nullptr;
    if (!group) return nullptr;

    group->CopySettingsFrom(source);
    group->FactionUID = UID;
    {
        const ScopedValue allowed(group->PositionChangeAllowed, true);
        group->SetStartGameSpace(MainMapUID);
        group->SetStartSubSpace(regionUID);
        group->EndGameSpace = MainMapUID;
        group->SetEndSubSpace(destinationUID);
    }
    group->SetName(GetGroupDisplayName(source));
    group->CustomName.clear();
    group->SetOrderList({SpecialOrder::Delayed});
    if (!GameSim->Regions->HasStructures(regionUID)) group->SetInStructure(false);
    return Station(*this, std::move(group), *view);
}

TGroup* TFaction::CreateGroupWithUnit(int regionUID, int unitDefUID, MarkUnit mark, FreshUnit fresh) {
    TRegion* view = Regions->Fetch(regionUID);
    const TUnitDef* def = UnitDefs.Get(unitDefUID);
    const TModel* firstModel = def ? def->GetFirstModel() : nullptr;
    if (!view || !firstModel) return nullptr;

    TGroup* group = CreateGroup(*view, NewUID, Posture::Defensive, Shelter::No, 0, firstModel->Kind, GenName);
    if (!group) return nullptr;
    TUnit* unit = group->CreateUnit(unitDefUID);
    if (!unit) {
        KillGroup(*group);
        return nullptr;
    }

    unit->Reinforce();
    if (fresh == FreshUnit::Yes && !unit->IsLeaderOnly()) {
        unit->SetCohesionAll(1);
        unit->SetHitsAll(1);
        unit->SetElementsMarked(true);
    }
    // A general needs no time, but his price has to be paid as well.
    if (fresh == FreshUnit::Yes && mark == MarkUnit::Yes) unit->NewRecruit = 1;
    group->Update(UpdateLevel::Full);
    return group;
}

// --- Removing

bool TFaction::KillGroup(TGroup& group, KillWhen when) {
    if (group.Killed) return true;
    if (when == KillWhen::OnlyIfEmpty && !group.IsEmpty()) {
        LogMsg({"TFaction.KillGroup", "Group is not empty (UID/Name/Count)", group.UID, group.GetName(), group.Count()},
               Error);
        return false;
    }
    TRegion* view = Regions->Find(group.StartSubSpace);
    std::unique_ptr<TGroup> killed = view ? ExtractGroup(group) : nullptr;
    if (!killed) {
        LogMsg({"TFaction.KillGroup, Region not found for group (UID/Name):", group.UID, group.GetName(),
                "group not killed"},
               Error);
        return false;
    }

    group.Killed = true;
    Retire(std::move(killed));
    view->DetachGroup(group);
    return true;
}

bool TFaction::DamageGroup(TGroup& group, TDamageRecord& order) {
    if (!group.MakeDamage(order)) return false;
    KillGroup(group, KillWhen::Always); // leaders who count for nothing may be left in it
    return true;
}

bool TFaction::RemoveSubUnit(TSubUnit& element) {
    return Guarded("TFaction.RemoveSubUnit", false, [&] {
        if (TUnit& combined = Need(element.GetUnit(), "unit"); element.IsLeader() && combined.Count() > 1) {
            SplitUp(combined, [&] {
                combined.CheckLeaderConsistency();
                combined.UpdateCombinedInfo();
            });
        }

        TUnit& unit = Need(element.GetUnit(), "unit");
        TGroup& group = Need(unit.GetParentGroup(), "group");
        unit.RemoveSubUnit(element);
        if (unit.Count() == 0) group.RemoveUnit(unit);
        if (group.IsEmpty()) return KillGroup(group);

        group.Update(UpdateLevel::Full);
        RefreshRegion(group.StartSubSpace);
        return false;
    });
}

void TFaction::FlushLossEvents() {
    for (auto loss = Losses.Pending.rbegin(); loss != Losses.Pending.rend(); ++loss) Events->FlushLossRecord(*loss);
    Losses.Pending.clear();
}

void TFaction::SplitAllCombinedUnits() {
    for (TGroup* group : Groups.Snapshot())
        for (TUnit* unit : group->Units.Snapshot())
            if (!unit->HasLeader() && !unit->GetCombinedEntries().empty()) DissolveLeaderless(*unit);
}
