// Whether a commander can choose a battle plan for the battle that lies before him.
#include "combat/plans/UBattlePlanDef.h"
#include "factions/UFaction.h"
#include "forces/groups/UGroup.h"
#include "game/UGameSim.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

constexpr int NeverOnOffer = -1;

bool IsWithin(int value, int least, int most) {
    return value >= least && value <= most;
}

/// Over all the groups that the leader's faction has in the region.
int CountAttribute(const TSubUnit& leader, int regionUID, std::string_view attribute) {
    const TFaction* faction = leader.GetFaction();
    const TRegion* view = faction ? faction->Regions->Find(regionUID) : nullptr;
    if (!view) return 0;
    int count = 0;
    for (const TGroup* group : view->Groups) count += group->CountElementsWithAttribute(attribute);
    return count;
}

bool FitsOwnSide(const TBattlePlanDef& plan, const TSubUnit& leader, int regionUID) {
    return IsWithin(leader.StrategicRating(), plan.MinStrat, plan.MaxStrat) &&
           IsWithin(leader.OffensiveRating(), plan.MinOff, plan.MaxOff) &&
           IsWithin(leader.DefensiveRating(), plan.MinDef, plan.MaxDef) && plan.IsLeaderAllowed(leader) &&
           leader.GetGroup()->Entrenchment >= plan.MinTrenchOwn &&
           (plan.NeedThisAttribOwn.empty() ||
            CountAttribute(leader, regionUID, plan.NeedThisAttribOwn) >= plan.NumThisAttribOwn);
}

bool FitsEnemy(const TBattlePlanDef& plan, const TSubUnit* enemyLeader, int regionUID) {
    if (!enemyLeader) return plan.NeedThisAttribOpp.empty();
    if ((plan.MinTrenchOpp > 0 || plan.MaxTrenchOpp > 0) &&
        !IsWithin(enemyLeader->GetGroup()->Entrenchment, plan.MinTrenchOpp, plan.MaxTrenchOpp))
        return false;
    return plan.NeedThisAttribOpp.empty() ||
           CountAttribute(*enemyLeader, regionUID, plan.NeedThisAttribOpp) >= plan.NumThisAttribOpp;
}

} // namespace

bool TBattlePlanDef::IsLeaderAllowed(const TSubUnit& leader) const {
    return leader.MatchesFilter(AllowLdrAttributes) &&
           (ForbidLdrAttributes.empty() || !leader.MatchesFilter(ForbidLdrAttributes));
}

bool TBattlePlanDef::IsAvailable(int regionUID, int deployment, const TSubUnit* leader) const {
    if (!leader || !leader->GetGroup() || !leader->GetFaction() || Kind == NeverOnOffer) return false;
    if (deployment == NoUID ? Deployments.has_value() : !IsDeploymentAllowed(deployment)) return false;
    const TRegionDef* region = RegionDefs.Get(regionUID);
    if (!region || !IsTerrainAllowed(region->GetTerrainType()) || !FitsOwnSide(*this, *leader, regionUID)) return false;
    return FitsEnemy(*this, GameSim->Regions->GetBestLeaderInRegion(*leader->GetFaction(), regionUID, Relation::Enemy),
                     regionUID);
}
