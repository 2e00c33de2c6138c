// The small tests and moves that the steps of the computer opponent share.
#include "ai/UAIGroups.h"

#include "ai/UAIFactionGuide.h"
#include "game/UGameSim.h"

const TAIAgentDef* AgentDefOf(const TGroup& group) {
    const TAIAgent* agent = OwnerOf(group).AI.Guide->Agents.GetGroupAgent(group);
    return agent ? agent->GetDefinition() : nullptr;
}

bool IsTrapped(const TGroup& group) {
    const TRegionAIValues& home = HomeOf(group).AI;
    return group.IsLand() && home.AIOppPower > home.AIOwnPower && group.IsBesieged();
}

bool MustGoForFood(const TGroup& group) {
    constexpr double ForTheWayBack = 2; // turns
    return LacksFood(group) || (group.GetSupplyDays(SupplyType::General) < ForTheWayBack &&
                                OwnerOf(group).IsAtWarWith(HomeOf(group).GetCmn().Owner));
}

TListGroups LandGroupsIn(const TFaction& faction, const TArea& theater) {
    TListGroups groups;
    for (TGroup* group : faction.Groups)
        if (group->IsLand() && theater.IsCoreRegion(group->StartSubSpace)) groups.push_back(group);
    return groups;
}

TListGroups MobileLandGroupsIn(const TFaction& faction, const TArea& theater) {
    TListGroups groups = LandGroupsIn(faction, theater);
    std::erase_if(groups, [](const TGroup* group) { return !IsMobile(*group); });
    return groups;
}

TGroup& CreateGroupBeside(const TGroup& source, std::string_view name) {
    return Need(OwnerOf(source).CreateGroup(HomeOf(source), NewUID, source.Posture, Shelter{source.IsSheltered()},
                                            source.Entrenchment, source.GetKind(), name),
                "new group");
}

TGroup& DetachUnit(TUnit& unit, std::string_view name) {
    TGroup& detachment = CreateGroupBeside(Need(unit.GetParentGroup(), "group of a unit"), name);
    detachment.AddUnit(unit, UpdateLevel::Full);
    return detachment;
}

void TransferUnit(TUnit& unit, TGroup& receiver) {
    TGroup& source = Need(unit.GetParentGroup(), "group of a unit");
    if (source.Count() == 1)
        receiver.AddGroup(source, FreeEmpty::Yes);
    else
        receiver.AddUnit(unit, UpdateLevel::Full);
}

TGroup* SplitOffStrength(TGroup& group, int strength) {
    constexpr double TooBig = 1.5;
    TGroup* part = nullptr;
    for (int missing = strength; missing > 0; missing = strength - (part ? part->GetStrength() : 0)) {
        std::vector<TUnit*> line;
        for (TUnit* unit : group.Units)
            if (unit->IsLineUnit()) line.push_back(unit);
        if (line.empty()) return part;
        TUnit& unit = BestFor(missing, line, [](const TUnit& each) { return each.GetPower(); });
        if ((line.size() == 1 || unit.GetPower() > TooBig * missing) && unit.CanSplitCombined() &&
            unit.SplitCombined()) {
            unit.UpdateCombinedInfo();
        } else if (line.size() == 1) {
            if (part) group.AddGroup(*part, FreeEmpty::Yes);
            return nullptr;
        } else if (part) {
            part->AddUnit(unit, UpdateLevel::Full);
        } else {
            part = &DetachUnit(unit);
        }
    }
    return part;
}

void RefreshRegionOf(const TGroup& group) {
    GameSim->Regions->Update(group.StartSubSpace);
}

void Assign(const TGroup& group, TRegion& region) {
    region.AI.GarrisonValue += group.GetStrength();
    region.AI.AINeed = std::max(0, region.AI.AINeed - group.GetStrength());
}

void OrderIfUsable(TGroup& group, int specialOrder) {
    if (group.CanUseSpecOrder(specialOrder)) group.SetSpecOrder(specialOrder, true);
}

void OrderTransport(TGroup& group) {
    OrderIfUsable(group, SpecialOrder::RailMove);
    OrderIfUsable(group, SpecialOrder::RiverTransport);
}

void FollowGroup(TAIAgenda& agenda, const TGroup& target) {
    const TUnit* unit = target.PickRandomUnit();
    if (!unit) return;
    agenda.TargetFaction = target.FactionUID;
    agenda.TargetUnit = unit->UID;
}

int GetFlockingDays(const TGroup& stack, const TGroup& ghq) {
    constexpr int FlockingPercent = 25;
    const double safety = (LocalRatioAt(ghq) + LocalRatioAt(stack)) / 2;
    return std::max(Round(safety * FlockingPercent / 100 * DaysPerTurn), DaysPerTurn);
}

std::string Named(const TGroup& group) {
    return Concat(group.UID, ' ', group.GetName());
}

std::string Named(const TUnit& unit) {
    return Concat(unit.UID, ' ', unit.GetName());
}

std::string Named(const TRegion& region) {
    return Concat(region.UID, ' ', region.Name);
}
