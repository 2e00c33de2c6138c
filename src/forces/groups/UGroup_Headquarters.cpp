// The chain of command: GHQ stacks, the HQ stacks attached to them, and how both are formed and dissolved.
#include "forces/groups/UGroup_Common.h"
#include "rules/UFactionDef.h"

namespace {

constexpr int MaxGHQRange = 8;

TUnit* FirstGHQUnit(const TGroup& group) {
    return FirstWhere(group.Units, &TUnit::IsGHQUnit);
}

void SplitIfCombined(TUnit& unit) {
    if (unit.CanSplitCombined()) unit.SplitCombined();
}

/// A link that another unit brought into the group passes to the commander.
void GatherHQLink(const TGroup& group, TUnit& commanding) {
    for (TUnit* unit : group.Units)
        if (unit != &commanding && unit->IsHQUnit()) commanding.HQLink = std::exchange(unit->HQLink, {});
}

TGroup* FindGHQNamed(const TGroup& asking, const std::string& name) {
    const TFaction* faction = asking.GetFaction();
    if (!faction) return nullptr;
    return FirstWhere(faction->Groups, [&](const TGroup& other) {
        return &other != &asking && AnyWhere(other.Units, [&](const TUnit& unit) { return unit.GHQText == name; });
    });
}

/// The name of the wanted entry when that is free, else of the nearest free one; empty when there is none.
std::string ChooseGHQName(const TGroup& group, int entryIndex) {
    const TFaction& faction = OwnerOf(group);
    if (!faction.Military.FreeHQNames.Contains(entryIndex))
        entryIndex = faction.FindNearestFreeGHQInfo(group.StartSubSpace, group.GetNationTag());
    return entryIndex == -1 ? std::string() : faction.GetGHQ(entryIndex).Name;
}

/// Runs while the group's updates are held back.
bool FormGHQ(TGroup& group, TUnit& leader, int entryIndex, ReuseGHQUnit reuse) {
    TUnit* staff = FirstWhere(group.Units, [](const TUnit& unit) {
        return unit.HasFamily11Element() && !unit.HasLeader() && !unit.IsGHQUnit();
    });
    std::string name;
    if (!staff && reuse == ReuseGHQUnit::Yes && (staff = FirstGHQUnit(group))) {
        name = staff->GHQText;
        SplitIfCombined(*staff);
    }
    if (name.empty() && group.CanCreateGHQ()) name = ChooseGHQName(group, entryIndex);
    if (name.empty()) return false;

    TUnit* head = &leader;
    if (rulCommandChain == CommandChain::ByStaffUnit) {
        if (!staff) {
            LogMsg({"TGroup.CreateGHQStack", "Erroneous logic while creating the GHQ in group (1)", group.UID,
                    group.GetName()},
                   ErrorWhenDebugging());
            return false;
        }
        staff->Activated = leader.GetActivationValue();
        if (!staff->CombineWith(leader, RecordEntries::Yes, SkipCombineTest::Yes)) return false;
        head = staff;
    }
    head->SetName(name);
    head->GHQText = name;
    group.SetName(name);
    return true;
}

} // namespace

// --- What a group is in the chain

int TGroup::CalcGHQStackIndex() {
    Chain.GHQStackIndex = -1;
    TUnit* unit = FirstGHQUnit(*this);
    const TFactionDef* def = unit ? GetFactionDef() : nullptr;
    if (!def) return -1;

    Chain.GHQStackIndex = def->FindGHQ(unit->GHQText);
    if (!IsGHQStack()) {
        LogMsg({"TGroup.CalcGHQStackIndex", "Unknown GHQ Stack specified:", unit->GHQText, "in unit", unit->UID,
                unit->GetDisplayName(), "cleaning up data"},
               ErrorWhenDebugging());
        unit->GHQText.clear();
        unit->HQLink.clear();
    }
    return Chain.GHQStackIndex;
}

const TGHQInfo* TGroup::GetGHQEntry() const {
    const TFactionDef* def = IsGHQStack() ? GetFactionDef() : nullptr;
    return def ? &def->GetGHQ(Chain.GHQStackIndex) : nullptr;
}

std::string TGroup::GetGHQName() const {
    const TGHQInfo* entry = GetGHQEntry();
    return entry ? entry->Name : std::string();
}

TUnit* TGroup::GetGHQUnit() const {
    return IsGHQStack() ? FirstGHQUnit(*this) : nullptr;
}

TUnit* TGroup::GetHQUnit() const {
    return IsHQStack() ? FirstWhere(Units, &TUnit::IsHQUnit) : nullptr;
}

TSubUnit* TGroup::GetGHQLeader() const {
    const TUnit* unit = GetGHQUnit();
    return unit ? unit->GetLeader() : nullptr;
}

TSubUnit* TGroup::GetHQLeader() const {
    const TUnit* unit = GetHQUnit();
    return unit ? unit->GetLeader() : nullptr;
}

TSubUnit* TGroup::GetChiefOfStaff() const {
    if (!GetGHQLeader()) return nullptr;
    TSubUnit* chief = nullptr;
    for (const TUnit* unit : Units) {
        TSubUnit* leader = unit->IsGHQUnit() ? nullptr : unit->GetLeader();
        if (leader && leader->CanCommandKind(GetKind()) && (!chief || leader->GetSeniority() < chief->GetSeniority()))
            chief = leader;
    }
    return chief;
}

// --- Forming and dissolving a GHQ stack

bool TGroup::CanCreateGHQ(KeepGHQ keep) const {
    const TSubUnit* commander = GetCommander();
    const TFaction* faction = GetFaction();
    if (!commander || !faction || !IsLand() || !commander->GetModel().CanBeGHQStack || IsHQStack()) return false;
    if (keep == KeepGHQ::No && (IsGHQStack() || FirstGHQUnit(*this))) return false;
    const bool byLeader = rulCommandChain == CommandChain::ByLeader;
    if (!byLeader && !HasElementOfFamily(Family::GHQ)) return false;

    const TLeaderPick pick{.ExcludeCommandUnits = byLeader && IsGHQStack(), .Kind = GetKind()};
    return CanPickLeaderUnit(GHQLeaderRank, pick) &&
           faction->FindNearestFreeGHQInfo(StartSubSpace, GetNationTag()) != -1 &&
           faction->GetHQStacksLeft(CommandLevel::GHQ) > 0;
}

bool TGroup::CreateGHQStack(int entryIndex, ReuseGHQUnit reuse) {
    if (!GetCommanderUnit()) return false;
    const TGuard guard("TGroup.CreateGHQStack", Critical);
    const bool created = Guarded(guard, false, [&] {
        if (TUnit* former = FirstGHQUnit(*this)) {
            SplitIfCombined(*former);
            former->DropGHQStatus();
            CalcGHQStackIndex();
            OwnerOf(*this).CalcFreeHQNames();
        }
        TUnit* leader = FirstWhere(Units, [&](const TUnit& unit) {
            return !unit.HasFamily11Element() && !unit.IsGHQUnit() && unit.GetLeaderRank() >= GHQLeaderRank &&
                   unit.GetLeader()->CanCommandKind(GetKind());
        });
        const ScopedValue heldBack(Merging, true);
        return leader && FormGHQ(*this, *leader, entryIndex, reuse);
    });
    Update(UpdateLevel::Full);
    Guarded(guard, [&] { OwnerOf(*this).CalcFreeHQNames(); });
    return created;
}

void TGroup::DissolveGHQStack() {
    TUnit* unit = FirstWhere(Units, [](const TUnit& candidate) {
        return candidate.IsGHQUnit() && (rulCommandChain == CommandChain::ByLeader || candidate.CanSplitCombined());
    });
    if (!unit) return;
    if (rulCommandChain == CommandChain::ByStaffUnit) {
        // Without its leader the staff no longer qualifies, which the update notices.
        unit->SplitCombined();
        return;
    }
    unit->DropGHQStatus();
    if (unit->Count() > 0) unit->GetSubUnit(0)->Name = unit->GetDisplayName();
    Update(UpdateLevel::Full);
}

void TUnit::DropGHQStatus() {
    GHQText.clear();
    const TGroup* ghq = GetParentGroup();
    const TFaction* faction = GetFaction();
    if (!ghq || !faction) return;
    for (TGroup* group : faction->Groups.Snapshot())
        if (!group->Killed && group->Chain.GHQGroup == ghq) group->DetachFromGHQ();
}

// --- Attaching and detaching HQ stacks

bool TGroup::CanCreateHQ(AllowCombined combined) const {
    const TSubUnit* commander = GetCommander();
    const TFaction* faction = GetFaction();
    if (!commander || !faction || !IsLand() || !IsPlainStack()) return false;
    if (!commander->GetModel().CanBeHQStack || commander->GetLeaderRank() < HQLeaderRank) return false;
    if (combined == AllowCombined::No && GetCommanderUnit()->GetCombinedCount() > 0) return false;
    return faction->GetHQStacksLeft(CommandLevel::HQ) > 0;
}

HQCreation TGroup::CreateHQStack(TGroup* ghq, AllowCombined combined, WithinGHQRange range) {
    return Guarded({"TGroup.CreateHQStack", Critical}, HQCreation::Failed, [&] {
        if (!CanCreateHQ(combined)) return HQCreation::NotAllowed;
        if (!ghq) ghq = OwnerOf(*this).FindNearestGHQ(StartSubSpace, GetCommander()->GetNationTag(), range);
        const TUnit* head = ghq ? ghq->GetGHQUnit() : nullptr;
        if (!head) return HQCreation::NoGHQStack;

        // Not the group's name, which the player may have changed.
        GetCommanderUnit()->HQLink = head->GHQText;
        Update(UpdateLevel::Full);
        if (!EditorMode) UpdateName();
        return HQCreation::Done;
    });
}

void TGroup::DetachFromGHQ() {
    if (!IsHQStack()) return;
    for (TUnit* unit : Units)
        if (unit->HasLeader()) unit->HQLink.clear();
    TGroup* former = std::exchange(Chain.GHQGroup, nullptr);
    Update(UpdateLevel::Full);
    former->RebuildChildHQList();
}

void TGroup::LinkToGHQ(RefreshChildren refresh) {
    TGroup* former = std::exchange(Chain.GHQGroup, nullptr);
    if (TUnit* commanding = GetCommanderUnit()) {
        if (!commanding->IsHQUnit()) GatherHQLink(*this, *commanding);
        if (GetCommanderRank() < HQLeaderRank) commanding->HQLink.clear();
        if (commanding->IsHQUnit()) Chain.GHQGroup = FindGHQNamed(*this, commanding->HQLink);
    }
    if (former && former != Chain.GHQGroup) std::erase(former->Chain.ChildHQStacks, this);
    if (Chain.GHQGroup && refresh == RefreshChildren::Yes) Chain.GHQGroup->RebuildChildHQList();
}

void TGroup::RebuildChildHQList() {
    Chain.ChildHQStacks.clear();
    const TFaction* faction = IsGHQStack() ? GetFaction() : nullptr;
    if (!faction) return;
    for (TGroup* group : faction->Groups)
        if (group != this && group->Chain.GHQGroup == this) Chain.ChildHQStacks.push_back(group);
}

// --- The reach of a GHQ stack

int TGroup::GetGHQBonus(GHQRangeFor purpose) const {
    const TSubUnit* leader = GetGHQLeader();
    if (!leader) return 0;
    const auto range = [&](int percent, int bonus, int minimum) {
        return std::min(std::max(minimum, Round(leader->StrategicRating() * percent / 100.0) + bonus), MaxGHQRange);
    };
    return purpose == GHQRangeFor::Stacks
               ? range(ldrGHQStackCoeffRange, ldrGHQStackBonusRange, ldrGHQStackMinRange)
               : range(ldrGHQStackActnCoeffRange, ldrGHQStackActnBonusRange, ldrGHQStackActnMinRange);
}

namespace {

std::vector<int> ListGHQRange(const TGroup& army) {
    if (!army.IsGHQStack()) return {};
    return RegionDefs.GetRegionsList(army.StartSubSpace, army.GetGHQBonus(GHQRangeFor::Stacks));
}

} // namespace

bool TGroup::HasInGHQRange(int regionUID) const {
    return Contains(ListGHQRange(*this), regionUID);
}

void TGroup::RefreshGHQRange() const {
    Chain.GHQRangeRegions = ListGHQRange(*this);
}

int TGroup::GetChildHQCapacity() const {
    if (!IsGHQStack()) return 0;
    CalcCommander();
    const TSubUnit* commander = GetCommander();
    if (!commander) return 0;
    return ldrFreeBonusChildHQ + 2 * commander->StrategicRating() + (commander->GetSeniority() <= 2 ? 2 : 0);
}

int TGroup::GetFreeChildHQSlots() const {
    return std::max(0, GetChildHQCapacity() - CountOf(Chain.ChildHQStacks));
}

TListGroups TGroup::GetChildHQStackListInRadius(int regionUID, int radius) const {
    TListGroups children;
    const TFaction* faction = IsGHQStack() ? GetFaction() : nullptr;
    if (!faction) return children;
    for (int near : RegionDefs.GetRegionsList(regionUID, radius))
        if (const TRegion* region = faction->Regions->Find(near))
            for (TGroup* group : region->Groups)
                if (group->GetGHQGroup() == this && !Contains(children, group)) children.push_back(group);
    return children;
}

int TGroup::GetStrengthWithChildHQs(int radius) const {
    return GetStrength() + SumOver(GetChildHQStackListInRadius(StartSubSpace, radius), &TGroup::GetStrength);
}

bool TGroup::SharesGHQWith(const TGroup& other) const {
    return IsHQStack() && GetGHQGroup() == other.GetGHQGroup();
}

bool TGroup::HasLinkedStackInRegion(int regionUID) const {
    const TFaction* faction = GetFaction();
    const TRegion* region = faction ? faction->Regions->Find(regionUID) : nullptr;
    return region && AnyWhere(region->Groups, [&](const TGroup& other) {
               return &other != this &&
                      (SharesGHQWith(other) || GetGHQGroup() == &other || other.GetGHQGroup() == this);
           });
}

void TGroup::SetChildHQPosture(int radius, ForceAction force) {
    for (TGroup* child : GetChildHQStackListInRadius(StartSubSpace, radius))
        if (Posture != Posture::Offensive || child->IsActivated() || force == ForceAction::Yes)
            child->SetPosture(Posture);
}
