// Forces that were ordered to go far by rail arrive as the turn ends, or learn that they can't.
#include "host/military/UMilitaryPhase.h"
#include "world/map/UArea.h"

namespace {

int RedeploymentCost(const TGroup& group, int targetUID) {
    const int weight = group.GetShippingWeight();
    if (weight <= 0) return 0;
    if (FactionOf(group).IsComputerPlayer() || redCostOutside <= 0 ||
        Areas.GetGrandAreaOfRegion(targetUID) == Areas.GetGrandAreaOfRegion(group.StartSubSpace))
        return redCostMinimum;
    return std::max(redCostMinimum, RandomRound(static_cast<double>(weight) / redCostOutside));
}

void Redeploy(TGroup& group, TRegion& target) {
    TFaction& faction = target.GetFaction();
    const std::string origin = group.GetStartRegionName();
    if (!faction.CanRedeployGroupTo(group, target.UID)) {
        faction.Events->AddMessage(News::RedeploymentCancelled, group.StartSubSpace,
                                   {group.GetName(), origin, target.Name});
        return;
    }
    const int cost = RedeploymentCost(group, target.UID);
    faction.SetRail(faction.GetRail() - cost);
    target.MoveGroupInto(group);
    faction.Events->AddMessage(News::Redeployed, target.UID, {group.GetName(), origin, target.Name, Concat(cost)});
}

void SettleRedeployment(TGroup& group) {
    if (group.StratRedeployTarget > 0 && group.HasSpecOrder(SpecialOrder::StrategicRedeploy))
        if (TRegion* target = FactionOf(group).Regions->Fetch(group.StratRedeployTarget)) Redeploy(group, *target);
    if (!group.HasSpecOrder(SpecialOrder::DistantUnload)) group.StratRedeployTarget = NoUID;
    group.SetSpecOrder(SpecialOrder::StrategicRedeploy, false);
}

} // namespace

bool THost::CheckStratRedeployments() {
    if (rulStratRedeploy != RedeployMode::ByRail) return true;
    return Phase("CheckStratRedeployments", [] {
        for (const TFaction* faction : *GameSim->Factions)
            if (faction->GetKind() != FactionKind::Unstable && !faction->IsTribal())
                for (TGroup* group : faction->Groups.Snapshot()) SettleRedeployment(*group);
    });
}
