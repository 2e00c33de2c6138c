// The instant moves that the computer opponent makes where a player would order a strategic redeployment.
#include "ai/UAIEngine.h"
#include "factions/UFaction.h"
#include "forces/UForceRules.h"

namespace {

bool HasMoved(const TGroup& group) {
    return AnyWhere(group.Units, [](const TUnit& unit) { return unit.AIMark; });
}

/// Each rank of commander has an allowance of its own; troops without one share the highest.
int AllowanceIndex(const TGroup& group) {
    const TSubUnit* commander = group.GetCommander();
    return Clamp(commander ? commander->GetLeaderRank() : TSubUnit::MaxLeaderRank, 1, TSubUnit::MaxLeaderRank) - 1;
}

/// False when one of its units has made its move of this turn.
bool SpendMove(TAIEngine::TPass& pass, TGroup& group) {
    if (HasMoved(group)) return false;
    for (TUnit* unit : group.Units) unit->AIMark = true;
    ++pass.Redeployments[AllowanceIndex(group)];
    return true;
}

void MoveAtOnce(TGroup& group, int regionUID) {
    Need(group.GetFaction(), "faction of a group").Regions->At(regionUID).MoveGroupInto(group);
}

} // namespace

bool TAIEngine::CanStratRedeploy(const TGroup& group, int regionUID) const {
    TFaction* faction = group.GetFaction();
    if (!faction) return false;
    const bool allowed = rulStratRedeploy == RedeployMode::ByRail ||
                         (rulStratRedeploy == RedeployMode::Simple && !HasMoved(group) &&
                          Pass.Redeployments[AllowanceIndex(group)] < faction->GetRedeployMax());
    return allowed && faction->CanRedeployGroupTo(group, regionUID);
}

void TAIEngine::StratRedeployToGroup(TGroup& group, TGroup& target) {
    if (group.StartSubSpace != target.StartSubSpace) { // else it needs none of the few moves
        if (!SpendMove(Pass, group)) return;
        MoveAtOnce(group, target.StartSubSpace);
    }
    target.AddGroup(group, FreeEmpty::Yes);
}

void TAIEngine::StratRedeployToRegion(TGroup& group, int regionUID) {
    if (group.StartSubSpace == regionUID) return;
    if (rulStratRedeploy == RedeployMode::ByRail ||
        (rulStratRedeploy == RedeployMode::Simple && SpendMove(Pass, group)))
        MoveAtOnce(group, regionUID);
}
