// Combining units into one and splitting them again; the order of a unit's elements, and one leader to a unit.
#include "forces/UForceRules.h"

namespace {

using Units = std::span<TUnit* const>;

int CountOfFamilies(Units units, const TCodeSet& families) {
    return SumOver(units, [&](TUnit* unit) { return unit->CountElementsOfFamilies(families); });
}

/// Raised or redeployed in this turn: it joins others once it has been paid for, and is there.
bool IsArriving(const TUnit& unit) {
    return unit.IsNewRecruit() || unit.RedeployRegion != NoUID;
}

/// The most elements that the unit's own nature allows.
int EstablishmentOf(const TUnit& unit) {
    const TUnitDef& def = unit.GetUnitDef();
    return def.Families.empty() ? def.GetModelCount() : def.GetFamilyTotal();
}

/// A division takes any troops that its leader can command, with one leader and one staff in all.
CombineBar FindBarOfDivision(const TUnit& division, Units units) {
    if (AnyWhere(units, &TUnit::IsSupplySource)) return CombineBar::Supply;
    for (const TCodeSet& post : {TCodeSet{Family::Leader}, TCodeSet{Family::GHQ, Family::HQDiv}})
        if (const int joining = CountOfFamilies(units, post);
            joining > 1 || (joining == 1 && division.CountElementsOfFamilies(post) > 0))
            return CombineBar::SecondPost;
    if (!division.HasLeader()) return CombineBar::None;

    std::string tags = division.GetLeaderNationTags();
    if (const TFaction* faction = division.GetFaction(); faction && cmdCoopTagForLeader)
        tags += "|" + faction->GetTag();
    const bool isForeign = AnyWhere(units, [&](TUnit* unit) {
        return unit->Count() > 0 && !ContainsStr(tags, unit->GetSubUnit(0)->GetNationTag()) &&
               !ContainsStr(tags, unit->GetUnitDef().NationTag);
    });
    return isForeign ? CombineBar::Foreign : CombineBar::None;
}

bool SubTypesFit(const TUnit& receiver, Units units) {
    for (int subType = 0; subType < SubType::Count; ++subType) {
        const int free = receiver.CountDefModelsOfSubTypes({subType}) - receiver.CountElementsOfSubTypes({subType});
        if (free > 0 && SumOver(units, [&](TUnit* unit) { return unit->CountElementsOfSubTypes({subType}); }) > free)
            return false;
    }
    return true;
}

bool FamiliesFit(const TUnit& receiver, Units units) {
    for (const TUnit* unit : units)
        for (const TSubUnit* element : unit->Elements) {
            const int family = element->GetFamily();
            const int free = receiver.GetUnitDef().GetFamilyCount(family) - receiver.CountElementsOfType(family);
            if (CountOfFamilies(units, {family}) > free) return false;
        }
    return true;
}

void Absorb(TUnit& receiver, TUnit& unit, RecordEntries record) {
    unit.LeaderTitle = unit.GetLeaderTitle();
    if (unit.LeaderTitle.size() <= 1) unit.LeaderTitle = unit.GetDisplayName();
    if (record == RecordEntries::Yes) receiver.AddCombinedEntry(unit);
    for (int index = unit.Count() - 1; index >= 0; --index) receiver.AddSubUnit(*unit.GetSubUnit(index));
    if (TGroup* group = unit.GetParentGroup(); group && unit.Count() == 0) group->RemoveUnit(unit);
}

int SizeOfSplitUnit(const TUnit& unit, const std::vector<TCombinedEntry>& entries, SplitBy size) {
    int establishment = unit.GetUnitDef().GetModelCount();
    if (size == SplitBy::Excess) return std::max(1, unit.Count() - establishment);
    for (const TCombinedEntry& entry : entries) establishment += UnitDefs.Get(entry.DefUID)->GetModelCount();
    return std::max(1, Round(static_cast<double>(establishment) / (entries.size() + 1)));
}

/// Moves elements from a combined unit to one that is split off it.
struct TSplit {
    TUnit& Parent;
    TUnit& Child;
    int Size;

    bool Move(TSubUnit* element) const {
        return element && Parent.Count() > 1 && Child.Count() < Size && Child.AddSubUnit(*element);
    }
    bool WantsMore() const { return Parent.Count() > 1 && Child.Count() < Size; }

    /// A brigade that has its own regiments back takes none of the next one's.
    bool Lacks(const TModel& model) const {
        if (model.IsLeaderOnly()) return !Child.HasLeader();
        return Child.CountElementsOfSubTypes({model.SubType}) < Child.CountDefModelsOfSubTypes({model.SubType});
    }

    void TopUpByModels() const {
        for (const TElementQuota& quota : Child.GetUnitDef().Models) {
            const TModel* model = Models.TryGet(quota.Key);
            for (int place = 0; model && place < quota.Count && WantsMore() && Lacks(*model); ++place)
                if (!Move(model->IsLeaderOnly()
                              ? Parent.GetLeader()
                              : Parent.GetRandomElementOfSubTypes({model->SubType}, SkipLeaders::Yes)))
                    break;
        }
    }

    void TopUpByFamilies() const {
        const TUnitDef& def = Child.GetUnitDef();
        const bool leaderStays = def.GetFamilyTotal() >= 2 && Parent.GetUnitDef().HasFamily(Family::Leader);
        for (const TElementQuota& quota : def.Families) {
            if (quota.Key == Family::Leader && leaderStays) continue;
            auto isSpare = [&](TSubUnit* element) {
                return element->GetFamily() == quota.Key && !Parent.IsInCombinedInfo(element->UID);
            };
            for (int place = 0; place < quota.Count; ++place)
                if (!Move(FirstWhere(Parent.Elements, isSpare))) break;
        }
    }
};

/// The mark that some languages put into the name of a headquarters.
constexpr std::string_view StaffMark = "QG";

void DropStaffMark(std::string& stored, const std::string& shown) {
    if (ContainsStr(shown, StaffMark)) stored = ReplaceFirst(shown, StaffMark, "");
}

void FinishSplitUnit(TUnit& child, const TUnit& parent) {
    child.Activated = parent.GetActivationValue();
    if (child.Count() == 1) child.GetSubUnit(0)->Name = child.GetDisplayName();
    for (int index = 0; index < std::min(2, child.Count()); ++index)
        DropStaffMark(child.GetSubUnit(index)->Name, child.GetSubUnit(index)->GetName());
    child.SortSubUnits();
}

enum class SpareListedLeaders : bool { No, Yes };

/// Gives one leader a unit of his own; false when none can be moved.
bool DetachOneLeader(TUnit& unit, TGroup& group, SpareListedLeaders spare) {
    const std::vector<TCombinedEntry> entries = unit.GetCombinedEntries();
    for (int index = unit.Count() - 1; index >= 0; --index) {
        TSubUnit& leader = *unit.GetSubUnit(index);
        const TUnitDef* def = leader.IsLeader() ? UnitDefs.FindSingleModelDef(leader.ModelUID) : nullptr;
        if (!def || def->UID == unit.UnitType) continue;
        auto isHis = [&](const TCombinedEntry& entry) { return entry.DefUID == def->UID; };
        if (spare == SpareListedLeaders::Yes && std::any_of(entries.begin(), entries.end(), isHis)) continue;

        TUnit* own = group.CreateUnit(def->UID, NewUID, leader.GetName());
        if (!own || !own->AddSubUnit(leader)) return false;
        group.Update(UpdateLevel::Full);
        return true;
    }
    return false;
}

/// A lone leader or staff is a unit of the definition that exists for its model.
void AdoptOwnDefinition(TUnit& unit, TSubUnit& element) {
    const TModel& model = element.GetModel();
    const TUnitDef* def = UnitDefs.FindSingleModelDef(model.UID);
    if (!def) {
        LogMsg({"TUnit.CheckConsistency", "Model (UID, Name):", model.UID, model.Name,
                "is a Model without corresponding unit in the DB"},
               ErrorWhenDebugging(Warning));
        return;
    }
    if (sysNoLeaderDBRenaming && element.GetLeaderRank() != TSubUnit::MaxLeaderRank) return;
    unit.UnitType = def->UID;
    if (!element.IsLeader() || (unit.GetDisplayName() == def->Name && element.GetName() == model.Name)) return;

    if (FullDebug) {
        LogMsg({"TUnit.CheckConsistency", unit.UID, unit.GetDisplayName(), "renamed from UnitDef DB to ", def->Name});
        LogMsg({"TUnit.CheckConsistency", element.UID, element.GetName(), "renamed from Model DB to ", model.Name});
    }
    unit.Name = def->Name;
    element.Name = model.Name;
}

} // namespace

// --- Combining

bool HoldShipsAndTroops(std::span<const TUnit* const> units) {
    const auto holdKind = [&](int kind) {
        return AnyWhere(units, [&](const TUnit* unit) {
            return AnyWhere(unit->Elements, [&](const TSubUnit* element) {
                return !element->IsLeader() && element->GetKind() == kind;
            });
        });
    };
    return holdKind(ForceKind::Naval) && holdKind(ForceKind::Land);
}

CombineBar TUnit::FindCombineBar(std::span<TUnit* const> units) const {
    std::vector<const TUnit*> all(units.begin(), units.end());
    all.push_back(this);
    if (AnyWhere(all, &TUnit::IsHeldInPlace)) return CombineBar::Fixed;
    if (IsHQKind() || Contains(units, this) || HoldShipsAndTroops(all)) return CombineBar::Unfit;
    if (IsArriving(*this) || AnyWhere(units, [](const TUnit* unit) { return IsArriving(*unit); }))
        return CombineBar::Arriving;

    const bool isDivision = IsCombatUnit();
    const int room = isDivision ? subMaxNbPerUnit : EstablishmentOf(*this) - Count();
    const int joining = SumOver(units, &TUnit::Count);
    if (room <= 0 || joining > room || CountOfFamilies(units, {Family::ArmoredTrain}) > 0) return CombineBar::Unfit;
    if (Count() + joining > subMaxNbPerUnit || GetCombinedCount() + CountOf(units) > ldrMaxNbCombiUnits)
        return CombineBar::Unfit;

    if (isDivision) return FindBarOfDivision(*this, units);
    const bool fits = GetUnitDef().Families.empty() ? SubTypesFit(*this, units) : FamiliesFit(*this, units);
    return fits ? CombineBar::None : CombineBar::Unfit;
}

bool TUnit::CanCombine(std::span<TUnit* const> units) const {
    return FindCombineBar(units) == CombineBar::None;
}

bool TUnit::CanCombineWith(TUnit& unit) const {
    TUnit* const units[] = {&unit};
    return CanCombine(units);
}

bool TUnit::Combine(std::span<TUnit* const> units, RecordEntries record, SkipCombineTest skip) {
    if (!pParentGroup || (skip == SkipCombineTest::No && !CanCombine(units))) return false;
    return Guarded("TUnit.Combine", false, [&] {
        auto isIdleLeader = [](TUnit* unit) { return unit->GetActivationValue() == 0 && unit->HasLeader(); };
        if (GetActivationValue() != 1 || AnyWhere(units, isIdleLeader)) Activated = 0;
        {
            ScopedValue merging(pParentGroup->Merging, true);
            // The list may be the group's own, which shrinks meanwhile.
            for (TUnit* unit : std::vector(units.begin(), units.end()))
                if (unit != this && unit->GetParentGroup()) Absorb(*this, *unit, record);
        }
        SortSubUnits();
        pParentGroup->Update(UpdateLevel::Full);
        CheckLeaderConsistency();
        return true;
    });
}

bool TUnit::CombineWith(TUnit& unit, RecordEntries record, SkipCombineTest skip) {
    TUnit* const units[] = {&unit};
    return Combine(units, record, skip);
}

// --- Splitting

bool TUnit::CanSplitOff(const TCombinedEntry& entry) const {
    const TUnitDef& def = *UnitDefs.Get(entry.DefUID);
    return Count() > 1 && AnyWhere(Elements, [&](TSubUnit* element) {
               return def.HasFamily(element->GetFamily()) || Contains(entry.ElementUIDs, element->UID);
           });
}

bool TUnit::CanBeParted() const {
    return !IsFixed() && ((Count() > 1 && (HasElementOfType12() || HasLeader())) || CanSplitCombined());
}

bool TUnit::CanSplitCombined() const {
    if (IsFixed() || IsArriving(*this) || CombinedInfo.empty()) return false;
    const std::vector<TCombinedEntry> entries = GetCombinedEntries();
    return !entries.empty() && CanSplitOff(entries.back());
}

bool TUnit::SplitCombined(SplitBy size, UpdateGroup update) {
    if (!pParentGroup || pParentGroup->IsFull() || !CanSplitCombined()) return false;
    return Guarded("TUnit.SplitCombined", false, [&] {
        TGroup& group = *pParentGroup;
        OnExit updateGroup([&] { group.Update(UpdateLevel::Full); });
        ScopedValue merging(group.Merging, true);

        std::vector<TCombinedEntry> entries = GetCombinedEntries();
        const TCombinedEntry last = entries.back();
        TUnit& child = Need(group.CreateUnit(last.DefUID, NewUID, last.Name), "new unit");
        child.LeaderTitle = last.LeaderTitle;
        for (TUnit* unit : {&child, this}) {
            DropStaffMark(unit->Name, unit->GetDisplayName());
            DropStaffMark(unit->LeaderTitle, unit->GetLeaderTitle());
        }

        const TSplit split{*this, child, SizeOfSplitUnit(*this, entries, size)};
        for (int index = Count() - 1; index >= 0; --index)
            if (Contains(last.ElementUIDs, Elements[index]->UID)) split.Move(Elements[index]);
        if (child.GetUnitDef().Families.empty())
            split.TopUpByModels();
        else
            split.TopUpByFamilies();
        entries.pop_back();
        SetCombinedEntries(entries);

        if (child.Count() == 0) {
            group.RemoveUnit(child);
        } else {
            FinishSplitUnit(child, *this);
            const bool lostCommander = IsGHQUnit() && child.IsLeaderOnly() && child.GetLeaderRank() >= GHQLeaderRank;
            if (update == UpdateGroup::Yes && lostCommander)
                for (TGroup* stack : TListGroups(group.Chain.ChildHQStacks)) stack->DetachFromGHQ();
        }
        CombiName.clear();
        CheckLeaderConsistency();
        return true;
    });
}

TUnit* TUnit::SliceToElements(SliceOff which) {
    TUnit* last = nullptr;
    Guarded("TUnit.SliceToElements", [&] {
        TGroup& group = Need(pParentGroup, "group");
        {
            ScopedValue merging(group.Merging, true);
            for (int index = Count() - 1; index >= 0 && Count() > 1; --index) {
                TSubUnit& element = *Elements[index];
                if (which == SliceOff::Leaders && !element.IsLeader()) continue;
                const TUnitDef* def = UnitDefs.FindSingleModelDef(element.ModelUID);
                TUnit* own = def ? group.CreateUnit(def->UID) : nullptr;
                if (!own) continue;
                own->AddSubUnit(element);
                element.Name = own->GetDisplayName();
                last = own;
            }
        }
        CheckLeaderConsistency();
        UpdateCombinedInfo();
    });
    return last;
}

// --- Order and consistency

void TUnit::SortSubUnits() {
    auto placeOf = [](const TSubUnit* element) {
        return std::find(ModelFamilies.begin(), ModelFamilies.end(), element->GetFamily());
    };
    Elements.Sort([&](const TSubUnit* first, const TSubUnit* second) {
        return placeOf(first) != placeOf(second) ? placeOf(first) < placeOf(second) : first->UID > second->UID;
    });
    if (const int strays = CountWhere(Elements, [&](TSubUnit* e) { return placeOf(e) == ModelFamilies.end(); }))
        LogMsg({"TUnit.SortSubUnits", strays, "SubUnits in", UID, GetDisplayName(), "have an erroneous family type"},
               Error);
}

void TUnit::CalcSubType() const {
    int lowest = SubType::Count;
    for (const TSubUnit* element : Elements) {
        if (element->IsLeaderOnly()) continue;
        const int subType = element->GetSubType();
        if (subType >= SubType::Count) {
            LogMsg({"TUnit.GetSubType", "Erroneous sub-unit subtype in unit", Name, "SubUnit", element->GetName(),
                    "Value:", subType},
                   Critical);
            break;
        }
        lowest = std::min(lowest, subType);
    }
    Caches.SubType = lowest == SubType::Count ? SubType::Regular : lowest;
}

void TUnit::CheckLeaderConsistency() {
    Guarded("TUnit.CheckLeaderConsistency", [&] {
        for (SpareListedLeaders spare : {SpareListedLeaders::Yes, SpareListedLeaders::No})
            while (pParentGroup && CountLeaders() > 1)
                if (!DetachOneLeader(*this, *pParentGroup, spare)) break;
        CheckConsistency();
    });
}

void TUnit::CheckConsistency() {
    if (Count() == 1) {
        TSubUnit& element = *Elements[0];
        if (element.IsLeader() || HasFamily11Element() || HasElementOfType12()) AdoptOwnDefinition(*this, element);
        CombinedInfo.clear();
    }
    for (TSubUnit* element : Elements)
        if (element->IsLeader() && !element->GetModel().CustomNames.IsEmpty()) element->Name = element->GetModel().Name;
    SettleNames();
}

bool TUnit::CanUseSpecOrder(int order, ForceAction force) const {
    if (IsFixed()) return false;
    if (order != SpecialOrder::PrivilegedRecombine) {
        LogMsg({"TUnit.CanUseSpecOrder", "The order", order, "is not handled by the function."}, Error);
        return false;
    }
    if (!IsLeaderOnly() || GetKind() != ForceKind::Land || IsHQKind() || HasCombiKind()) return false;
    if (force == ForceAction::No && GetActivationValue() == 0 && Privileged == 0) return false;
    const TSubUnit& leader = *Elements[0];
    const TFaction* faction = GetFaction();
    return leader.CanCommandKind(ForceKind::Land) && !leader.HasAttribute("*NoPrivRecombine*") && faction &&
           faction->GetCombiUnitsLeft(DivisionCombiKind) > 0;
}
