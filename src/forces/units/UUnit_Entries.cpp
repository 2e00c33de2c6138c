// What a combined unit remembers of the units that it absorbed, and how it fills the gaps in them.
// Each entry is the text "name|definition UID|leader title|element UIDs&".
#include "forces/UForceRules.h"
#include "foundation/texts/UFields.h"

namespace {

std::string WithoutSeparators(std::string_view text) {
    std::string safe(text);
    ReplaceChar(safe, '&', '/');
    ReplaceChar(safe, '|', '/');
    return safe;
}

std::string ToText(const TCombinedEntry& entry) {
    const std::string uids = TIntList(entry.ElementUIDs).ToStrDelim(' ');
    return Concat(WithoutSeparators(entry.Name), "|", entry.DefUID, "|", WithoutSeparators(entry.LeaderTitle), "|",
                  Trim(uids), "&");
}

TCombinedEntry FromText(std::string_view text) {
    Fields fields(text, '|', Collapse::No);
    TCombinedEntry entry;
    entry.Name = Trim(fields.Next());
    entry.DefUID = fields.NextInt();
    entry.LeaderTitle = Trim(fields.Next());
    for (Fields uids(fields.Next(), ' '); !uids.AtEnd();) entry.ElementUIDs.push_back(uids.NextInt());
    return entry;
}

const TUnitDef& DefOf(const TCombinedEntry& entry) {
    return Need(UnitDefs.TryGet(entry.DefUID), "unit definition");
}

bool HasGaps(const TCombinedEntry& entry) {
    return CountOf(entry.ElementUIDs) < DefOf(entry).GetModelCount();
}

TSubUnits ElementsOfEntry(const TUnit& unit, const TCombinedEntry& entry) {
    TSubUnits elements;
    for (int uid : entry.ElementUIDs)
        if (TSubUnit* element = unit.GetByUID(uid)) elements.push_back(element);
    return elements;
}

/// Of the same arm; staffs, wagons and planes have nothing in common but their sub type.
bool AreAlike(const TModel& first, const TModel& second) {
    return first.Family == second.Family || (first.SubType == second.SubType && first.SubType != SubType::Supply);
}

/// The models, as the faction builds them now, that the definition asks for beyond these elements. An element with
/// older arms than the others, or better training, keeps its place.
std::vector<const TModel*> LackingModels(const TUnitDef& def, const TFaction& faction, TSubUnits present) {
    std::vector<const TModel*> lacking;
    for (const TElementQuota& quota : def.Models)
        if (const TModel* listed = Models.TryGet(quota.Key))
            lacking.insert(lacking.end(), quota.Count, &faction.GetUpgradedModel(*listed));

    auto fillPlaces = [&](auto suits) {
        std::erase_if(lacking, [&](const TModel* wanted) {
            const auto holder = std::find_if(present.begin(), present.end(), [&](const TSubUnit* element) {
                return suits(*wanted, element->GetModel());
            });
            if (holder == present.end()) return false;
            present.erase(holder);
            return true;
        });
    };
    fillPlaces([](const TModel& wanted, const TModel& model) { return &wanted == &model; });
    fillPlaces(AreAlike);
    return lacking;
}

/// The unit that the last survivor came with; he may be of a better model by now. Else the first that has his like.
const TCombinedEntry* FindOrigin(const TSubUnit& survivor, const std::vector<TCombinedEntry>& entries) {
    for (const TCombinedEntry& entry : entries)
        if (Contains(entry.ElementUIDs, survivor.UID)) return &entry;
    for (const TCombinedEntry& entry : entries)
        if (DefOf(entry).HasModel(survivor.ModelUID)) return &entry;
    return nullptr;
}

/// At most `limit`: one for each leader first, then those that still have elements, then other troops.
std::vector<TCombinedEntry> MostUsefulEntries(const TUnit& unit, const std::vector<TCombinedEntry>& entries,
                                              int limit) {
    std::vector<TCombinedEntry> kept;
    auto keepWhere = [&](int places, auto test) {
        for (const TCombinedEntry& entry : entries) {
            const bool known = std::any_of(kept.begin(), kept.end(),
                                           [&](const auto& other) { return other.ElementUIDs == entry.ElementUIDs; });
            if (CountOf(kept) < places && !known && test(entry)) kept.push_back(entry);
        }
    };
    auto isForLeader = [](const TCombinedEntry& entry) { return DefOf(entry).HasFamily(Family::Leader); };
    keepWhere(std::min(limit, unit.CountLeaders()), isForLeader);
    keepWhere(limit, [&](const TCombinedEntry& entry) { return !ElementsOfEntry(unit, entry).empty(); });
    keepWhere(limit, [&](const TCombinedEntry& entry) { return !isForLeader(entry); });
    return kept;
}

} // namespace

int TUnit::GetCombinedCount() const {
    return CountChar(CombinedInfo, '&');
}

std::vector<TCombinedEntry> TUnit::GetCombinedEntries() const {
    std::vector<TCombinedEntry> entries;
    Fields texts(CombinedInfo, '&', Collapse::No);
    for (int left = GetCombinedCount(); left > 0; --left) {
        entries.push_back(FromText(texts.Next()));
        if (const int defUID = entries.back().DefUID; !UnitDefs.TryGet(defUID)) {
            CombinedInfo.clear();
            LogMsg({"TUnit.GetCombinedUnitInfos", "Erroneous Unit Definition value in this unit", UID, GetDisplayName(),
                    "UnitDef", defUID},
                   ErrorWhenDebugging());
            return {};
        }
    }
    return entries;
}

void TUnit::SetCombinedEntries(const std::vector<TCombinedEntry>& entries) {
    CombinedInfo.clear();
    for (const TCombinedEntry& entry : entries) CombinedInfo += ToText(entry);
}

std::optional<TCombinedEntry> TUnit::GetCombinedUnitInfos(int index) const {
    std::vector<TCombinedEntry> entries = GetCombinedEntries();
    if (!IsIndexOf(index, entries)) return std::nullopt;
    return std::move(entries[index]);
}

std::string TUnit::GetFirstCombinedName() const {
    return std::string(Trim(GetField(CombinedInfo, 1, '|', Collapse::No)));
}

const TUnitDef* TUnit::GetCombinedEntryDef(int index) const {
    const std::optional<TCombinedEntry> entry = GetCombinedUnitInfos(index);
    return entry ? &DefOf(*entry) : nullptr;
}

void TUnit::SetCombinedEntry(int index, std::string_view name, const std::vector<int>& elementUIDs,
                             std::string_view leaderTitle) {
    std::vector<TCombinedEntry> entries = GetCombinedEntries();
    if (!IsIndexOf(index, entries)) return;
    entries[index] = {std::string(name), entries[index].DefUID, std::string(leaderTitle), elementUIDs};
    SetCombinedEntries(entries);
}

void TUnit::DeleteCombinedEntry(int index) {
    std::vector<TCombinedEntry> entries = GetCombinedEntries();
    if (!IsIndexOf(index, entries)) return;
    entries.erase(entries.begin() + index);
    SetCombinedEntries(entries);
}

void TUnit::AddCombinedEntry(const TUnit& absorbed) {
    TCombinedEntry entry{absorbed.GetDisplayName(), absorbed.GetUnitDef().UID, absorbed.GetLeaderTitle(), {}};
    for (const TSubUnit* element : absorbed.Elements) entry.ElementUIDs.push_back(element->UID);
    CombinedInfo += ToText(entry);
}

bool TUnit::IsInCombinedInfo(int elementUID) const {
    for (const TCombinedEntry& entry : GetCombinedEntries())
        if (Contains(entry.ElementUIDs, elementUID)) return true;
    return false;
}

std::string TUnit::FindCombinedNameOfElement(int elementUID) const {
    for (const TCombinedEntry& entry : GetCombinedEntries())
        if (Contains(entry.ElementUIDs, elementUID)) return entry.Name;
    return {};
}

bool TUnit::RemoveCombinedByName(std::string_view name) {
    const int before = Count();
    std::vector<TCombinedEntry> kept;
    for (const TCombinedEntry& entry : GetCombinedEntries()) {
        if (entry.Name != name)
            kept.push_back(entry);
        else
            for (TSubUnit* element : ElementsOfEntry(*this, entry)) RemoveSubUnit(*element);
    }
    SetCombinedEntries(kept);
    return Count() < before;
}

void TUnit::PruneCombinedElements() {
    std::vector<TCombinedEntry> entries = GetCombinedEntries();
    for (TCombinedEntry& entry : entries) std::erase_if(entry.ElementUIDs, [&](int uid) { return !GetByUID(uid); });
    SetCombinedEntries(entries);
}

int TUnit::GetCombiUnitType() const {
    if (CombinedInfo.empty() || (CombiKind != 0 && Count() > 0 && Elements[0]->IsLeader())) return UnitType;
    const TUnitDef* first = GetCombinedEntryDef(0);
    return first ? first->UID : UnitType;
}

void TUnit::UpdateCombinedInfo() {
    if (CombinedInfo.empty()) return;
    std::vector<TCombinedEntry> entries = GetCombinedEntries();

    if (const TCombinedEntry* origin = Count() == 1 ? FindOrigin(*Elements[0], entries) : nullptr) {
        Name = origin->Name;
        UnitType = origin->DefUID;
        CombinedInfo.clear();
        ResetAllCaches();
        return;
    }

    if (!HasLeader()) {
        std::erase_if(entries, [](const TCombinedEntry& entry) {
            return DefOf(entry).Families.size() == 1 && DefOf(entry).HasFamily(Family::Leader);
        });
    }
    if (!IsFixed() && !HasFamily11Element())
        while (!entries.empty() && !CanSplitOff(entries.back())) entries.pop_back();
    if (const int limit = Round(Count() / 2.0); CountOf(entries) > limit)
        entries = MostUsefulEntries(*this, entries, limit);
    SetCombinedEntries(entries);
}

bool TUnit::HasMissingElements() {
    PruneCombinedElements();
    int listed = 0, wanted = 0;
    if (Count() < subMaxNbPerUnit)
        for (const TCombinedEntry& entry : GetCombinedEntries()) {
            listed += CountOf(entry.ElementUIDs);
            wanted += DefOf(entry).GetModelCount();
        }
    return listed < wanted || Count() - listed < GetUnitDef().GetModelCount();
}

int TUnit::GetMissingModel(int family) {
    const TFaction* faction = GetFaction();
    if (!faction || !HasMissingElements()) return NoUID;
    auto firstLacking = [&](const TUnitDef& def, TSubUnits present) {
        return FirstWhere(LackingModels(def, *faction, std::move(present)),
                          [&](const TModel* model) { return model->Family == family; });
    };

    const std::vector<TCombinedEntry> entries = GetCombinedEntries();
    TSubUnits own = Elements.Snapshot();
    for (const TCombinedEntry& entry : entries)
        std::erase_if(own, [&](const TSubUnit* element) { return Contains(entry.ElementUIDs, element->UID); });

    const TModel* missing = firstLacking(GetUnitDef(), own);
    for (const TCombinedEntry& entry : entries)
        if (!missing && HasGaps(entry)) missing = firstLacking(DefOf(entry), ElementsOfEntry(*this, entry));
    return missing ? missing->UID : NoUID;
}

TSubUnit* TUnit::ReinforceFamily(int family) {
    const TModel* model = Models.TryGet(GetMissingModel(family));
    if (!model) return nullptr;
    const TFaction& faction = *GetFaction();

    std::vector<TCombinedEntry> entries = GetCombinedEntries();
    for (TCombinedEntry& entry : entries) {
        if (!HasGaps(entry) || !Contains(LackingModels(DefOf(entry), faction, ElementsOfEntry(*this, entry)), model))
            continue;
        TSubUnit* element = CreateSubUnits(model->UID, 1, -1, -1, faction.GetNewElementName(*model, DefOf(entry).Area));
        if (element) entry.ElementUIDs.push_back(element->UID);
        SetCombinedEntries(entries);
        return element;
    }
    return CreateSubUnits(model->UID, 1);
}
