// A faction's chain of command: its headquarters, the precedence of its leaders, and what it may still form.
#include "factions/UFaction.h"
#include "forces/definitions/UModel.h"
#include "forces/definitions/UUnitDef.h"
#include "forces/groups/UGroup.h"
#include "game/UGameSim.h"
#include "rules/UFactionDef.h"
#include "settings/USettings.h"
#include "world/UGroupTests.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"

namespace {

using LeaderPost = TRegionCmns::LeaderPost;

template <class Test>
int CountUnits(const TFaction& faction, Test test) {
    int count = 0;
    for (const TGroup* group : faction.Groups)
        for (const TUnit* unit : group->Units) count += test(*unit, *group);
    return count;
}

void AddLeadersOfCombinedUnits(const TGroup& group, TSubUnits& leaders) {
    for (const TUnit* unit : group.Units)
        if (unit->CombiKind != 0 && unit->HasLeader()) leaders.push_back(unit->GetLeader());
}

/// Such an ability has six pairs of parameters: a CicSlot, and what is added there. True when he has one.
bool AddChiefsAbilities(const TSubUnit& chief, TCICAbiMods& mods) {
    constexpr int Pairs = 6;
    const TAbilityList abilities = chief.GetAbilities(Appliance::Leader, AbilityKind::CommanderInChief);
    for (const TAbiSubU* ability : abilities) {
        for (int pair = 0; pair < Pairs; ++pair) {
            const int slot = ability->Def->GetParam(2 * pair);
            if (IsIndexOf(slot, mods.Values)) mods.Values[slot] += ability->Def->GetParam(2 * pair + 1);
        }
    }
    return !abilities.IsEmpty();
}

} // namespace

// --- Headquarters

void TFaction::CalcFreeHQNames() {
    if (ldrOutOfChainCmdCoeff == 100) return; // nothing is gained by a chain of command

    Lines used;
    for (const TGroup* group : Groups) {
        if (!group->IsGHQStack()) continue;
        bool headed = false;
        for (TUnit* unit : group->Units) {
            if (!unit->IsGHQUnit()) continue;
            if (std::exchange(headed, true))
                unit->GHQText.clear();
            else
                used.push_back(unit->GHQText);
        }
    }

    Military.FreeHQNames.Clear();
    const std::vector<TGHQInfo>& entries = GetDef().GHQs;
    for (int index = 0; index < CountOf(entries); ++index)
        if (!Contains(used, entries[index].Name)) Military.FreeHQNames.push_back(index);
}

TGroup* TFaction::FindNearestGHQ(int regionUID, std::string_view nationText, WithinGHQRange within) const {
    TGroup* nearest = nullptr;
    int nearestDistance = std::numeric_limits<int>::max();
    for (TGroup* group : Groups) {
        if (!group->IsGHQStack() || group->GetFreeChildHQSlots() < 1) continue;
        if (!rulCrossNationGHQ && !ContainsStr(nationText, group->GetNationTag())) continue;
        const int distance = RegionDefs.GetDistance(regionUID, group->StartSubSpace);
        if (distance >= nearestDistance) continue;
        if (within == WithinGHQRange::Yes && !group->HasInGHQRange(regionUID)) continue;
        nearest = group;
        nearestDistance = distance;
    }
    return nearest;
}

int TFaction::FindNearestFreeGHQInfo(int regionUID, std::string_view nationTag) const {
    int nearest = -1, nearestDistance = std::numeric_limits<int>::max();
    for (int index : Military.FreeHQNames) {
        const TGHQInfo& entry = GetDef().GetGHQ(index);
        if (entry.NationTag != nationTag) continue;
        const int distance = RegionDefs.GetDistance(regionUID, entry.RegionUID);
        if (distance >= nearestDistance) continue;
        nearest = index;
        nearestDistance = distance;
    }
    return nearest;
}

void TFaction::RefreshHQAttachments() {
    for (TGroup* group : Groups)
        if (group->IsHQStack()) group->LinkToGHQ(RefreshChildren::No);
    for (TGroup* group : Groups)
        if (group->IsGHQStack()) group->RebuildChildHQList();
}

int TFaction::GetHQAllowance(CommandLevel level) const {
    constexpr int NoLimit = 9999;
    const std::string& limits = Slots[Slot::FormedCommandsMax];
    return CountFields(limits) == 2 ? GetIntField(limits, level == CommandLevel::HQ ? 1 : 2) : NoLimit;
}

int TFaction::GetHQStacksLeft(CommandLevel level) const {
    int left = GetHQAllowance(level);
    for (const TGroup* group : Groups) left -= level == CommandLevel::HQ ? group->IsHQStack() : group->IsGHQStack();
    return left;
}

TCommandStackCounts TFaction::CountCommandStacks() const {
    TCommandStackCounts counts;
    for (const TGroup* group : Groups) {
        if (group->IsNaval()) continue;
        if (group->IsGHQStack())
            ++counts.GHQStacks;
        else if (group->IsHQStack())
            ++counts.HQStacks;
        for (const TUnit* unit : group->Units) counts.CombiUnits += unit->CombiKind != 0;
    }
    return counts;
}

int TFaction::GetAILimit() const {
    switch (AILevel) {
    case PlayedBy::NormalAI: return std::min(ldrMaxStackCmdPenalty, 20);
    case PlayedBy::HardAI: return std::min(ldrMaxStackCmdPenalty, 10);
    case PlayedBy::VeryHardAI: return std::min(ldrMaxStackCmdPenalty, 5);
    default: return ldrMaxStackCmdPenalty;
    }
}

// --- Combined units

int TFaction::GetCombiAllowance(int combiKind) const {
    return rulCombi && combiKind >= 1 && combiKind <= 3 ? GetIntField(Slots[Slot::CombiUnitsMax], combiKind) : 0;
}

int TFaction::GetCombiUnitsLeft(int combiKind) const {
    if (!rulCombi) return 0;
    return GetCombiAllowance(combiKind) - CountUnits(*this, [&](const TUnit& unit, const TGroup& group) {
               const std::string& nation = unit.GetUnitDef().NationTag;
               return unit.CombiKind == combiKind && ContainsStr(GetCoopTag(), nation) &&
                      group.HasCommandNationTag(nation);
           });
}

int TFaction::CountCombiUnits() const {
    if (!rulCombi) return 0;
    return CountUnits(*this, [&](const TUnit& unit, const TGroup&) {
        return unit.CombiKind != 0 && unit.Privileged == 0 && HasNativeTag(unit.GetUnitDef().NationTag);
    });
}

// --- Leaders

TSubUnit* TFaction::FindPrevalentLeader(const TSubUnit& leader, int kind, HQRule rule, ExcludeGHQ exclude) const {
    TSubUnit* best = nullptr;
    for (const TGroup* group : Groups) {
        for (const TUnit* unit : group->Units) {
            TSubUnit* rival = unit->GetLeader();
            if (!rival || unit->IsFixed() || (exclude == ExcludeGHQ::Yes && unit->IsGHQUnit())) continue;
            if (rival->GetModel().NationTag != leader.GetModel().NationTag) continue;
            if (rival->LeaderIsPrevalent(&leader, kind, rule) && (!best || TakesCommandOf(*rival, *best, kind, rule)))
                best = rival;
        }
    }
    return best;
}

TSubUnit* TFaction::FindSeniorLeader(std::string_view nationTag, int rank, std::span<const int> excluded,
                                     int kind) const {
    TSubUnit* best = nullptr;
    for (const TGroup* group : Groups) {
        for (const TUnit* unit : group->Units) {
            TSubUnit* leader = unit->GetLeader();
            if (!leader || leader->GetLeaderRank() != rank || !leader->CanCommandKind(kind)) continue;
            if (leader->GetNationTag() != nationTag || Contains(excluded, leader->UID)) continue;
            if (!best || leader->GetSeniority() < best->GetSeniority()) best = leader;
        }
    }
    return best;
}

TSubUnit* TFaction::GetAreaCommander(int areaUID) const {
    TSubUnit* chief = GameSim->Regions->GetLeaderByPrevalence(areaUID, UID, LeaderPost::GHQ, ForceKind::Land);
    return chief ? chief
                 : GameSim->Regions->GetLeaderByPrevalence(areaUID, UID, LeaderPost::Commander, ForceKind::Land);
}

std::vector<TSubUnit*> TFaction::ListCommanders() const {
    TSubUnits leaders;
    for (const TGroup* ghq : Groups) {
        if (ghq->IsNaval() || !ghq->GetCommander() || !ghq->IsGHQStack() || !ghq->GetGHQLeader()) continue;
        leaders.push_back(ghq->GetGHQLeader());
        for (const TGroup* hq : ghq->Chain.ChildHQStacks) {
            if (!hq->GetHQLeader()) continue;
            leaders.push_back(hq->GetHQLeader());
            AddLeadersOfCombinedUnits(*hq, leaders);
        }
        AddLeadersOfCombinedUnits(*ghq, leaders);
    }
    for (const TGroup* group : Groups)
        if (!group->IsNaval() && group->GetCommander() && group->IsPlainStack())
            AddLeadersOfCombinedUnits(*group, leaders);
    return leaders;
}

void TFaction::RerollRandomGenerals() {
    if (rulRandomGenerals == 0) return;
    for (const TGroup* group : Groups)
        for (TSubUnit* element : group->Elements())
            if (element->IsLeader()) element->RandomizeLeader();
}

void TFaction::NoteModelSeen(const TUnit& unit) {
    const TSubUnit* leader = unit.GetLeader();
    if (!leader) return;
    const int modelUID = Models.GetLastTechModel(leader->GetModel()).UID;
    if (Military.ModelsSeen.GetValue(modelUID) == 0) Military.ModelsSeen.SetValue(modelUID, GameSim->CurrentTurn);
}

void TFaction::CalcCICAbilityMods() {
    Military.CommanderMods.clear();
    for (const TArea* theater : Theaters) {
        const auto chiefOf = [&](int kind) {
            return GameSim->Regions->GetLeaderByPrevalence(theater->UID, UID, LeaderPost::Commander, kind);
        };
        const TSubUnit* general = chiefOf(ForceKind::Land);
        if (!general) continue;

        TCICAbiMods mods{theater->UID};
        bool given = AddChiefsAbilities(*general, mods);
        if (const TSubUnit* admiral = chiefOf(ForceKind::Naval)) given |= AddChiefsAbilities(*admiral, mods);
        if (given) Military.CommanderMods.push_back(mods);
    }
}

int TFaction::GetCICAbilityMod(int areaUID, int index) const {
    for (const TCICAbiMods& mods : Military.CommanderMods)
        if (mods.AreaUID == areaUID) return IsIndexOf(index, mods.Values) ? mods.Values[index] : 0;
    return 0;
}
