// Recomputing what is derived from a group's units, and naming it.
#include "forces/groups/UGroup_Common.h"
#include "forces/groups/ULostTransport.h"
#include "forces/groups/UPassengers.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/texts/ULocalize.h"
#include "game/UGameSim.h"

namespace {

/// HQ stacks follow their GHQ unit into another group, and are on their own once it is gone.
void RelinkHQStacks(const TFaction& faction) {
    for (TGroup* group : faction.Groups)
        if (group->Chain.GHQGroup || AnyWhere(group->Units, &TUnit::IsHQUnit)) group->LinkToGHQ(RefreshChildren::Yes);
}

void UpdateChainOfCommand(TGroup& group) {
    const int formerEntry = group.GetGHQStackIndex();
    const bool headChanged = group.CalcGHQStackIndex() != formerEntry;
    if (TFaction* faction = group.GetFaction()) {
        faction->CalcFreeHQNames();
        if (headChanged && !group.Loading) RelinkHQStacks(*faction);
    }
    group.RefreshGHQRange();
    group.LinkToGHQ(RefreshChildren::Yes);
    group.RebuildChildHQList();
    if (group.Loading) return;

    if (TUnit* unit = group.GetGHQUnit(); unit && !unit->IsValidGHQUnit()) unit->DropGHQStatus();
    if (const TUnit* unit = group.GetHQUnit(); unit && !unit->IsValidHQUnit()) group.DetachFromGHQ();
}

bool IsShownToPlayer(const TGroup& group) {
    return Display().IsPresent() && !TurnIsBeingHosted() && GameSim->PlayerFaction &&
           GameSim->PlayerFaction->UID == group.FactionUID;
}

/// A name from a script lasts while the group is much what it was: same commander, same size, not far away. A fleet is
/// the same whoever is aboard.
bool StillFitsScriptedName(const TGroup& group) {
    const std::string& record = group.DebugName;
    if (!HasText(record)) return false;
    const TSubUnit* commander = group.GetCommander();
    const std::string_view leader = commander ? std::string_view(commander->GetName()) : TGroup::NoLeaderName;
    const int region = GetIntField(record, 3, '|', NoUID);
    constexpr int MostForDistance = 80;
    const int forDistance = RegionDefs.IsRegion(region)
                                ? std::min(MostForDistance, RegionDefs.GetDistance(region, group.StartSubSpace) / 50)
                                : MostForDistance;
    const std::int64_t forSize = 10 * std::abs(std::int64_t{GetIntField(record, 4)} - CountWithoutPassengers(group));
    return 50 + (GetField(record, 2) == leader ? 50 : 0) - forDistance - forSize > 0;
}

/// A headquarters that has left the group has taken the name of the army along.
bool IsNameOfOtherArmy(const TGroup& group, std::string_view name) {
    const TFaction* faction = group.GetFaction();
    return faction && AnyWhere(faction->Groups, [&](const TGroup* other) {
               return other != &group && other->IsGHQStack() && other->GetGHQName() == name;
           });
}

std::string ChooseName(const TGroup& group) {
    if (group.IsGHQStack()) return group.GetGHQName();
    if (const std::string_view name = GetField(group.DebugName, 1);
        StillFitsScriptedName(group) && !IsNameOfOtherArmy(group, name))
        return std::string(name);
    if (const TUnit* unit = group.GetCommanderUnit(); unit && !group.IsHQStack())
        if (const std::string& name = unit->GetUnitDef().ArmyNames; !name.empty()) return name;
    if (const TFaction* faction = group.GetFaction(); faction && (group.IsHQStack() || group.Count() > 1))
        return faction->GetGroupDisplayName(group);
    return group.Units[0]->GetDisplayName();
}

int LabelWidthOf(std::string_view text) {
    return TextWidthByFont(text, "6");
}

std::string CutToWidth(std::string_view line, int width) {
    line = Trim(line);
    while (!line.empty() && LabelWidthOf(line) > width) line.remove_suffix(1);
    return std::string(line);
}

/// Nobody marches with recruits in his ranks. When these are ready all of them set out for where he was to go.
void WaitForRecruits(TGroup& group) {
    const int goal = group.EndSubSpace;
    if (!group.CancelMove()) group.DelayedMoveTarget = goal;
}

} // namespace

void MendPath(TGroup& group) {
    if (group.Loading || group.Killed || group.IsEmpty() || group.Units[0]->Count() == 0) return;
    if (group.IsMoving() && group.HasMarkedUnit()) return WaitForRecruits(group);
    if (group.Path.empty() ? group.IsMoving() : group.Path.front() != group.StartSubSpace) {
        group.PathExists(group.EndSubSpace);
    } else if (group.GetPathCost() >= Impassable && !group.PathExists(group.EndSubSpace)) {
        if (TurnIsBeingHosted()) TellOfClosedWay(group);
        group.EndMarch();
    }
    if (!group.Killed && !group.Path.empty()) group.SetDestination(group.Path.back());
}

void TGroup::Update(UpdateLevel level) {
    if (level == UpdateLevel::None || Merging || IsEmpty()) return;
    try {
        // The kind comes first: it decides who can command.
        CalcKind();
        CalcCommander();
        CalcTransportCapacity();
        CalcTransportLoads();
        std::fill(std::begin(Caches.MainUnitDef), std::end(Caches.MainUnitDef), NoUID);
        if (Posture != Posture::Offensive) SetSpecOrder(SpecialOrder::Assault, false);
        Caches.MaxRange = NotComputed;
        if (level < UpdateLevel::Values) return;

        if (!Loading) ValidateROE();
        SortUnits();
        ResetAbilityKindCache();
        for (TUnit* unit : Units) unit->ResetAbilityKindCache();
        RevalidateSpecOrders();

        // The second pass sees what the first has dissolved.
        UpdateChainOfCommand(*this);
        UpdateChainOfCommand(*this);
        ClearSpecOrderCache();
        CalcCommands();
        CalcStrength();
        ResetCaches();

        if (IsShownToPlayer(*this)) UpdateName();
        Caches.NATOSize = NotComputed;
        Caches.DisplayFaction = nullptr;
        for (TUnit* unit : Units.Snapshot()) {
            unit->ResetGenericSuffix();
            unit->CheckConsistency();
        }
        Caches.MoveType = IsLand() ? GetMoveType() : NotComputed;
        ResetTerrainMoveBonuses();

        if (level == UpdateLevel::Full) MendPath(*this);
    } catch (const std::exception& failure) {
        LogMsg({"TGroup.Update", UID, GetName(), "Exception caught:", failure.what()}, Critical);
    }
}

void TGroup::RevalidateSpecOrders() {
    ClearSpecOrderCache();
    const TFaction* faction = GetFaction();
    // While an orders file is read, the pools of the game are still in last turn's use.
    const bool readingOrders = GameSim->CurrentFactions != GameSim->Factions.get();
    if (!faction || faction->Loading || readingOrders) return;
    for (int order : {SpecialOrder::RailMove, SpecialOrder::RiverTransport})
        if (SpecOrders.Contains(order) && !CanUseSpecOrder(order)) LoseTransport(*this, order);
    if (!CanUseSpecOrder(SpecialOrder::Assault)) SetSpecOrder(SpecialOrder::Assault, false);
    SyncPromotionOrder(); // leaders take their requests along into other groups
}

void TGroup::UpdateName() {
    if (IsEmpty() || !CustomName.empty()) return;
    SetName(ChooseName(*this));
    if (TurnIsBeingHosted() && ::Display().IsPresent()) UpdateDisplay();
}

void TGroup::UpdateDisplay() {
    const int width = ::Display().MapLabelWidth() - (Language == LanguageId::Cyrillic ? 3 : 0) - 5;

    std::string first = GetName(), second;
    if (LabelWidthOf(first) > width) {
        const std::vector<std::string_view> words = SplitFields(GetName(), ' ');
        first.clear();
        if (words.size() == 2 && CountOf(words[0]) < width && CountOf(words[1]) < width) {
            first = words[0];
            second = words[1];
        } else {
            for (std::string_view word : words) {
                const bool fits = second.empty() && LabelWidthOf(Concat(first, ' ', word)) <= width;
                (fits ? first : second) += Concat(' ', word);
            }
        }
    }
    Display.DisplayLine1 = CutToWidth(first, width);
    Display.DisplayLine2 = CutToWidth(second, width);
}
