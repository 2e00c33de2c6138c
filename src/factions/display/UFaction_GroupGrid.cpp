// Groups that stand on one spot: going from one to the next, and which of them stands for the others.
#include "factions/UFaction.h"

#include "forces/groups/UGroup.h"
#include "game/UGameSim.h"
#include "settings/UInterfaceSettings.h"
#include "settings/USettings.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

/// In map units.
constexpr int CellSize = 10;

/// With the group itself. Empty, after a log line, for a group that is nowhere.
TListGroups GroupsOnSameSpot(const TFaction& faction, const TGroup& group, const char* operation) {
    const bool onMap = group.StartGameSpace == MainMapUID;
    const TRegion* view = onMap ? faction.Regions->Find(group.StartSubSpace) : nullptr;
    if (!view) {
        LogMsg({operation, "Group", group.GetName(), onMap ? ", region not found" : ", not on main map"}, Critical);
        return {};
    }

    TListGroups together;
    for (TGroup* other : view->Groups)
        if (TGameSim::GridDistance(group.StartX, group.StartY, other->StartX, other->StartY) <= 1)
            together.push_back(other);
    return together;
}

/// In the same region, and at most that far apart either way.
bool StandWithin(const TGroup& a, const TGroup& b, int distance) {
    return a.StartSubSpace == b.StartSubSpace && std::abs(a.StartX - b.StartX) <= distance &&
           std::abs(a.StartY - b.StartY) <= distance;
}

/// Such a group is shown by its town or harbor.
bool IsIndoors(const TGroup& group) {
    if (group.IsNaval()) return GameSim->Regions->GetHarborStructure(group.StartSubSpace);
    return group.IsLand() && group.IsSheltered();
}

void AddToGrid(TFaction& faction, TGroup& group, const TGroup* selected) {
    TListGroups& grid = faction.Listed.GroupGrid;
    TGroup* last = grid.empty() ? nullptr : grid.back();

    if (group.IsMoving() || (selected && selected->StartSubSpace == group.StartSubSpace)) {
        group.Display.StackedCount = faction.CountGridGroups(group);
        group.Display.Hidden = false;
        grid.push_back(&group);
    } else if (IsIndoors(group)) {
        grid.push_back(&group);
    } else if (!last || !StandWithin(*last, group, CellSize) || last->IsSheltered()) {
        group.Display.Hidden = false;
        grid.push_back(&group);
    } else if (!last->IsMoving()) {
        ++last->Display.StackedCount;
    }
}

/// The selected group is drawn last, in place of the counter on whose spot it stands.
void PutOnTop(TFaction& faction, TGroup& selected) {
    TListGroups& grid = faction.Listed.GroupGrid;
    const auto under = std::find_if(grid.begin(), grid.end(),
                                    [&](const TGroup* each) { return StandWithin(*each, selected, CellSize - 1); });

    if (under == grid.end()) {
        selected.Display.StackedCount = 1;
    } else if (selected.IsMoving()) {
        selected.Display.StackedCount = faction.CountGridGroups(selected);
    } else {
        selected.Display.StackedCount = (*under)->Display.StackedCount;
        grid.erase(under);
    }
    selected.Display.Hidden = false;
    if (selected.FactionUID == faction.UID) grid.push_back(&selected);
}

int Prominence(const TGroup& group) {
    const int size = group.IsNaval() ? group.Count() : group.GetWeight();
    return size + (group.IsGHQStack() ? 1000 : 0) + (group.IsHQStack() ? 100 : 0);
}

void AddTopGroups(TListGroups& grid, const TListGroups& groups, int kind) {
    TGroup* top = nullptr;
    for (TGroup* group : groups) {
        if (group->GetKind() != kind) continue;
        if (group->IsSheltered())
            grid.push_back(group);
        else if (!top || Prominence(*group) > Prominence(*top))
            top = group;
    }
    if (top) grid.push_back(top);
}

} // namespace

std::vector<TGroup*> TFaction::GetGridListGroups(const TGroup& group) const {
    return GroupsOnSameSpot(*this, group, "TFaction.GetGridListGroups");
}

int TFaction::CountGridGroups(const TGroup& group) const {
    return CountOf(GetGridListGroups(group));
}

TGroup* TFaction::GetNextGroup(TGroup& group) const {
    TListGroups together = GroupsOnSameSpot(*this, group, "TFaction.GetNextGroup");
    std::stable_sort(together.begin(), together.end(),
                     [](const TGroup* a, const TGroup* b) { return a->GetName() < b->GetName(); });

    auto next = std::find(together.begin(), together.end(), &group);
    if (next == together.end()) return &group;
    return ++next == together.end() ? together.front() : *next;
}

void TFaction::BuildGroupGrid(TGroup* selected) {
    Listed.GroupGrid.clear();
    // A copy: the host walks the list itself, and its order decides a turn.
    std::vector<TGroup*> groups = Groups.Snapshot();
    std::sort(groups.begin(), groups.end(),
              [](const TGroup* a, const TGroup* b) { return TGroup::CompareForDisplay(b, a); });
    for (TGroup* group : groups) {
        group->Display.StackedCount = 1;
        group->Display.Hidden = true;
        if (group != selected) AddToGrid(*this, *group, selected);
    }
    if (selected) PutOnTop(*this, *selected);
}

void TFaction::FillTopGroupsGrid(Rebuild rebuild) {
    if (rebuild == Rebuild::IfEmpty && !Listed.GroupGrid.empty()) return;
    Listed.GroupGrid.clear();
    for (const TRegion* view : Regions->Snapshot()) {
        for (TGroup* group : view->Groups) group->Display.Hidden = false;
        for (int kind : {ForceKind::Land, ForceKind::Air, ForceKind::Naval})
            AddTopGroups(Listed.GroupGrid, view->Groups, kind);
    }
}

void TFaction::RegroupArmies() {
    if (!::RegroupArmies) return;
    for (TGroup* group : Groups)
        if (!group->IsSheltered() && !(group->IsNaval() && group->IsInHarbor())) group->ResetCounterPositions();
}

void TFaction::ClearSentries() {
    for (TGroup* group : Groups) group->SetSentry(0);
}

void TFaction::SetLandGroupsFlag(bool value) {
    for (TGroup* group : Groups)
        if (group->IsLand()) group->SetTabOpen(value);
}

bool TFaction::IsWeakStack(int count) {
    return count < inoIsWeakStack;
}
