// The birth of a group, and how units join and leave it.
#include "ai/UAIAgenda.h"
#include "forces/UForceRules.h"
#include "forces/groups/UGroup_Common.h"
#include "forces/groups/UPassengers.h"
#include "foundation/lists/UUIDs.h"
#include "game/UGameSim.h"
#include "rules/UStrucDef.h"

namespace {

const char* FindFlaw(int uid, const TGroupStruc& record) {
    if (uid < 0) return "Initialization failure on group creation, UID data";
    if (!GameSim->Factions->GetFactionByUID(record.FactionUID))
        return "Initialization failure on group creation, Faction data";
    if (record.StartGameSpace == NoUID) return "Initialization failure on group creation, StartGameSpace data";
    if (!RegionDefs.IsRegion(record.StartSubSpace))
        return "Initialization failure on group creation, StartSubSpace data";
    if (record.EndGameSpace == NoUID) return "Initialization failure on group creation, EndGameSpace data";
    if (!RegionDefs.IsRegion(record.EndSubSpace)) return "Initialization failure on group creation, EndSubSpace data";
    return nullptr;
}

void CopyRecord(const TGroupStruc& record, TGroup& group) {
    auto noneIfZero = [](int uid) { return uid == 0 ? NoUID : uid; };
    group.FactionUID = record.FactionUID;
    group.StartGameSpace = record.StartGameSpace;
    group.StartSubSpace = record.StartSubSpace;
    group.EndGameSpace = record.EndGameSpace;
    group.EndSubSpace = record.EndSubSpace;
    group.PrevSubSpace = record.PrevSubSpace;
    group.MaxUnits = record.MaxUnits;
    group.TargetFactionUID = noneIfZero(record.TargetFactionUID);
    group.TargetGroupUID = noneIfZero(record.TargetGroupUID);
    group.Disengage = noneIfZero(record.Disengage);
    group.CounterParam = record.CounterParam;
    group.Posture = group.InitialPosture = record.Posture;
    group.NameSeed = record.NameSeed;
    group.Entrenchment = record.Entrenchment;
    group.SpecOrderDays = record.SpecOrderDays;
    group.InterceptFactionUID = record.InterceptFactionUID;
    group.InterceptUnitUID = record.InterceptUnitUID;
    group.StratRedeployTarget = record.StratRedeployTarget;
    group.HideMod = record.HideMod;
    group.CbtToHitCoeff = std::max(0, record.CbtToHitCoeff);
    group.CbtRetPercCoeff = std::max(0, record.CbtRetPercCoeff);
    group.SetStartX(record.StartX);
    group.SetStartY(record.StartY);
    group.SetEndX(record.EndX);
    group.SetEndY(record.EndY);
}

template <class Found>
Found* ReportIfMissing(Found* found, OnMiss miss, const char* operation, std::string_view what, int uid) {
    if (!found && miss == OnMiss::Log) LogMsg({operation, what, uid, "was not found"}, Critical);
    return found;
}

bool HasRoomForUnit(const TGroup& group) {
    if (group.MaxUnits != -1 && group.Count() > group.MaxUnits)
        LogMsg({"TGroup.AddUnit", "The group (UID/Name)", group.UID, group.GetName(),
                "has been overloaded, can't add more units"},
               Critical);
    return !group.IsFull();
}

void LeaveChainOfCommand(TGroup& group) {
    if (TUnit* ghqUnit = group.GetGHQUnit())
        ghqUnit->DropGHQStatus();
    else if (group.IsHQStack())
        group.DetachFromGHQ();
}

/// A merged group keeps one place in the chain of command: the higher one, or else the receiver's.
void SettleChainOfCommand(TGroup& receiver, TGroup& other) {
    if (receiver.IsGHQStack())
        LeaveChainOfCommand(other);
    else if (receiver.IsHQStack() && other.IsGHQStack())
        receiver.DetachFromGHQ();
    else if (other.IsHQStack() && (receiver.IsHQStack() || !receiver.IsLand()))
        other.DetachFromGHQ();
}

/// Of two fleets or two armies that join, the one with the greater value gives the name: one that the player or a
/// script has given goes before a generated one, and the larger part before the smaller.
std::pair<bool, int> GetNameValue(const TGroup& group) {
    const bool isScripted = !group.DebugName.empty() && GetField(group.DebugName, 1) == group.Name;
    return {isScripted || !group.CustomName.empty(), CountWithoutPassengers(group)};
}

void NotePreviousOwner(const TUnit& unit, int factionUID) {
    for (TSubUnit* element : unit.Elements) element->PrevOwnerFactionUID = factionUID;
}

/// The structure that raised a garrison may suffer with it.
void RollShelterLoss(const TUnit& unit, int regionUID) {
    const TRegionCmn* region = unit.ShelterStructureUID > 0 ? GameSim->Regions->Fetch(regionUID) : nullptr;
    TStructure* shelter = region ? region->Structures.FindByUID(unit.ShelterStructureUID) : nullptr;
    if (!shelter || shelter->DestroyMark) return;
    const TStrucDef& def = shelter->GetDef();
    if (def.GarrisonLossChanceDestroy <= 0) return;
    if (def.GarrisonLossChanceDestroy + def.ChanceLoseLvlModPerLevel * (shelter->Level - 1) < Dice(100)) return;
    if (shelter->Level < 2)
        shelter->DestroyMark = true;
    else
        shelter->SetLevel(shelter->Level - 1);
}

} // namespace

TGroup::TGroup() = default;
TGroup::~TGroup() = default;

std::unique_ptr<TGroup> TGroup::Create(const TGroupStruc& record, int nameKind) {
    const int uid = MakeGameUID(record.UID);
    if (const char* flaw = FindFlaw(uid, record)) {
        LogMsg({"TGroup.Create", flaw}, Critical);
        return nullptr;
    }
    if (nameKind == -1) nameKind = RegionDefs.GetForceKind(record.StartSubSpace);

    auto group = std::make_unique<TGroup>();
    group->UID = uid;
    // Until its first unit comes, it is placed as what it is meant to be.
    group->Caches.Kind = nameKind;
    CopyRecord(record, *group);
    const NameAsLand asLand = nameKind == ForceKind::Land ? NameAsLand::Yes : NameAsLand::No;
    group->SetName(record.Name == GenName ? group->GetFaction()->GetGroupDisplayName(*group, asLand) : record.Name);
    return group;
}

// --- Look-ups

TSubUnits TGroup::RebuildElementList() const {
    TSubUnits elements;
    for (const TUnit* unit : Units) elements.insert(elements.end(), unit->Elements.begin(), unit->Elements.end());
    return elements;
}

TUnit* TGroup::GetUnitByUID(int unitUID, OnMiss miss) const {
    return ReportIfMissing(FirstWhere(Units, [&](TUnit* unit) { return unit->UID == unitUID; }), miss,
                           "TGroup.GetUnitByUID", "The unit of UID", unitUID);
}

TUnit* GetUnitByUID(const TListGroups& groups, int unitUID, OnMiss miss) {
    for (const TGroup* group : groups)
        if (TUnit* unit = group->GetUnitByUID(unitUID)) return unit;
    return ReportIfMissing<TUnit>(nullptr, miss, "TListGroups.GetUnitByUID", "The unit of UID", unitUID);
}

TSubUnit* TGroup::GetSubUnitByUID(int elementUID, OnMiss miss) const {
    return ReportIfMissing(FirstWhere(Elements(), [&](TSubUnit* element) { return element->UID == elementUID; }), miss,
                           "TGroup.GetSubUnitByUID", "The subunit of UID", elementUID);
}

TSubUnit* TGroup::GetSubUnitByModelUID(int modelUID, OnMiss miss) const {
    if (FullDebug) LogMsg({"TGroup.GetSubUnitByModelUID", GetName(), UID, StartSubSpace});
    return ReportIfMissing(FirstWhere(Elements(), [&](TSubUnit* element) { return element->ModelUID == modelUID; }),
                           miss, "TGroup.GetSubUnitByModelUID", "The subunit of UID", modelUID);
}

TRegion* TGroup::FindHoldingRegion() const {
    const TFaction* faction = GetFaction();
    if (!faction) return nullptr;
    auto holdsIt = [&](const TRegion* region) { return region && Contains(region->Groups, this); };
    TRegion* here = faction->Regions->Find(StartSubSpace);
    return holdsIt(here) ? here : FirstWhere(*faction->Regions, holdsIt);
}

void TGroup::CalcKind() const {
    Caches.Kind = IsEmpty() ? ForceKind::Naval : ForceKind::Land;
    for (const TUnit* unit : Units) {
        unit->CalcSubType();
        Caches.Kind = std::max(Caches.Kind, unit->GetUnitDef().GetKind());
    }
}

// --- Joining and leaving

void TGroup::NoticeElement(const TSubUnit& element) {
    if (!element.Abilities.empty()) Caches.AbilityKinds.Reset();
    if (!Caches.Commander && !Merging && element.IsLeader()) Caches.CommanderKnown = false;
}

void TGroup::ForgetElement(const TSubUnit& element) {
    if (Caches.Commander != &element) return;
    Caches.Commander = nullptr;
    Caches.CommanderKnown = false;
}

void TGroup::RebindUnits() {
    for (TUnit* unit : Units) {
        unit->ParentGroupUID = UID;
        unit->pParentGroup = this;
    }
}

TUnit* TGroup::AddUnitObject(std::unique_ptr<TUnit> unit) {
    if (unit->FactionUID != FactionUID && !Loading)
        if (TFaction* previous = unit->GetFaction()) previous->ForgetUnit(*unit);
    unit->FactionUID = FactionUID;
    unit->StartSubSpace = StartSubSpace;
    unit->ParentGroupUID = UID;
    unit->pParentGroup = this;
    unit->ResetAllCaches();
    for (TSubUnit* element : unit->Elements) {
        element->BindUnit(*unit);
        NoticeElement(*element);
    }
    Caches.Kind = NotComputed;

    // A group that is being read is not its faction's yet; the faction takes note of its units with it.
    if (TFaction* faction = Loading ? nullptr : GetFaction()) faction->RegisterUnit(*unit, *this);
    return Units.Add(std::move(unit));
}

std::unique_ptr<TUnit> TGroup::ExtractUnit(TUnit& unit) {
    std::unique_ptr<TUnit> extracted = Units.Extract(&unit);
    if (!extracted) return nullptr;
    for (const TSubUnit* element : unit.Elements) ForgetElement(*element);
    unit.SetParentGroupUID(NoUID);
    return extracted;
}

TUnit* TGroup::CreateUnit(int defUID, int unitUID, std::string_view name, UpdateLevel level) {
    if (!UnitDefs.TryGet(defUID)) {
        LogMsg({"TGroup.CreateUnit", "Unit Def is unknown, Unit creation ignored"}, Error);
        return nullptr;
    }
    if (!HasRoomForUnit(*this)) return nullptr;
    std::unique_ptr<TUnit> unit = TUnit::Create({.UID = unitUID,
                                                 .UnitType = defUID,
                                                 .StartSubSpace = StartSubSpace,
                                                 .FactionUID = FactionUID,
                                                 .Name = std::string(name)});
    // It comes out of the ranks of the others, who would have to wait for it.
    if (unit && !IsEmpty()) unit->SetMarch((*std::ranges::max_element(Units, {}, &TUnit::DaysSpent))->GetMarch());
    return AddUnit(std::move(unit), level);
}

TUnit* TGroup::AddUnit(std::unique_ptr<TUnit> unit, UpdateLevel level) {
    if (!unit) return nullptr;
    if (!HasRoomForUnit(*this)) {
        Retire(std::move(unit));
        return nullptr;
    }
    TUnit* added = AddUnitObject(std::move(unit));
    if (level != UpdateLevel::None) Update(level);
    return added;
}

bool TGroup::AddUnit(TUnit& unit, UpdateLevel level, HandOnFollowers handOn) {
    TGroup* source = unit.GetParentGroup();
    if (source == this) return true;
    if (!source || !HasRoomForUnit(*this)) return false;

    AddUnitObject(source->ExtractUnit(unit));
    if (handOn == HandOnFollowers::Yes) source->KeepFollowers(unit.UID);
    if (level != UpdateLevel::None) {
        source->Update(UpdateLevel::Full);
        Update(level);
    }
    return true;
}

void TGroup::RemoveUnit(TUnit& unit, RollShelter roll) {
    if (unit.GetParentGroup() != this) return;
    if (roll == RollShelter::Yes) RollShelterLoss(unit, StartSubSpace);
    if (TFaction* faction = GetFaction()) faction->ForgetUnit(unit);
    const int uid = unit.UID;
    Retire(ExtractUnit(unit));
    KeepFollowers(uid);
    Update(UpdateLevel::Composition);
}

bool TGroup::AddGroup(TGroup& other, FreeEmpty freeEmpty, TakeOver takeOver) {
    if (&other == this) return false;
    return Guarded({"TGroup.AddGroup", Critical}, false, [&] {
        const bool hadUnits = !other.IsEmpty(), ashore = IsLand(), boards = !ashore && other.IsLand();
        const bool givesName =
            !IsGHQStack() && GetKind() == other.GetKind() && GetNameValue(other) > GetNameValue(*this);
        if (hadUnits) SettleChainOfCommand(*this, other);
        // What is left of it for a moment is no force that could march on or be stopped.
        std::optional<ScopedValue<bool>> merging(std::in_place, other.Merging, true);
        const HandOnFollowers handOn{other.Count() > 1 && other.IsFollowed()};
        while (!other.IsEmpty() && !IsFull() && !Killed) {
            TUnit& unit = *other.GetUnit(other.Count() - 1);
            const int owner = unit.FactionUID;
            if (owner != FactionUID && takeOver == TakeOver::No) break;
            AddUnit(unit, UpdateLevel::None, handOn);
            if (owner != FactionUID) NotePreviousOwner(unit, owner);
            if (ServesAbroad(unit)) continue;
            if (ashore) {
                unit.ForceName.clear();
                ForceRecordOf(unit).clear();
            } else if (boards) { // until it lands
                if (!other.CustomName.empty()) unit.ForceName = other.CustomName;
                if (!other.DebugName.empty()) ForceRecordOf(unit) = other.DebugName;
            }
        }
        if (givesName && other.IsEmpty()) {
            Name = other.Name;
            CustomName = other.CustomName;
            DebugName = other.DebugName;
        }
        KeepScriptedName(*this);
        if (hadUnits) Update(UpdateLevel::Values);
        merging.reset();

        const bool emptied = other.IsEmpty();
        if (!emptied) other.Update(UpdateLevel::Full);
        if (emptied && freeEmpty == FreeEmpty::Yes && !other.Killed)
            Need(other.GetFaction(), "faction").KillGroup(other);
        if (hadUnits) {
            if (emptied && !IsPlainStack()) Need(GetFaction(), "faction").RefreshHQAttachments();
            UpdateName();
        }
        return emptied;
    });
}

bool TGroup::BorrowUnit(TUnit& unit, FreeEmpty freeEmpty, TakeOver takeOver, MarkPrevOwner mark) {
    TGroup* source = unit.GetParentGroup();
    if (source == this) {
        LogMsg({"TGroup.BorrowUnit", "Src and Dst group are same, ignored"}, Error);
        return false;
    }
    const int owner = unit.FactionUID;
    if (!source || IsFull() || (owner != FactionUID && takeOver == TakeOver::No)) return false;

    return Guarded({"TGroup.BorrowUnit", Critical}, false, [&] {
        if (owner != FactionUID && unit.IsHQKind()) LeaveChainOfCommand(*source);
        AddUnit(unit, UpdateLevel::Values);
        if (mark == MarkPrevOwner::Yes) NotePreviousOwner(unit, owner);
        unit.Name = unit.GetUnitDef().Name;
        unit.CreationName = unit.GetDisplayName();
        unit.LeaderTitle = unit.GetLeaderTitle();

        if (source->IsEmpty() && freeEmpty == FreeEmpty::Yes && !source->Killed) {
            Need(source->GetFaction(), "faction").KillGroup(*source);
            GameSim->Regions->Update(StartSubSpace, Refresh::Structures);
        }
        return true;
    });
}

bool CompareGroupsByCommander(const TGroup* first, const TGroup* second) {
    auto worth = [](const TGroup* group) {
        const TSubUnit* commander = group->GetCommander();
        return commander ? 6 * commander->GetCommand() + commander->GetLeaderRatingSum() : 0;
    };
    return worth(first) > worth(second);
}

bool CompareByUID(const TGroup* first, const TGroup* second) {
    return first->UID < second->UID;
}
