// Reckoning with the enemies whom the player sees.
#include "presentation/parts/UEnemiesSeen.h"

#include "commands/UMapForces.h"
#include "factions/UFaction.h"
#include "foundation/lists/UListQueries.h"
#include "game/UGameSim.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

bool IsEnemyOfUnknownPower(const TGroup& group) {
    return IsEnemyShown(group) && GetIntelLevel(group) < StackVisibility::Strength;
}

int GetShownEnemyPower(const TRegionCmn& region, int kind) {
    const auto getPowerOfPassenger = [kind](const TUnit& unit) { return unit.GetKind() == kind ? unit.GetPower() : 0; };
    return SumOver(region.Groups, [&](const TGroup& group) {
        if (!IsEnemyShown(group) || GetIntelLevel(group) < StackVisibility::Strength) return 0;
        return group.GetKind() == kind ? group.GetStrength() : SumOver(group.Units, getPowerOfPassenger);
    });
}

bool HasEnemiesOfUnknownPower(const TRegionCmn& region, int kind) {
    return AnyWhere(region.Groups, [&](const TGroup& group) {
        return (kind == ForceKind::Land ? group.IsLand() : group.IsNaval()) && IsEnemyOfUnknownPower(group);
    });
}

int GetPatrolAfterSally(const TGroup& group) {
    const int region = group.StartSubSpace;
    TListGroups comingOut;
    for (TGroup* other : GameSim->Regions->GetItem(region).Groups)
        if (other->IsLand() && other->IsSheltered() && group.GetFaction()->IsEnemyOfUID(other->FactionUID) &&
            IsGroupShown(*other))
            comingOut.push_back(other);
    return comingOut.empty() ? group.GetEnemyPatrol()
                             : GameSim->Regions->GetEnemyInterceptValue(group.FactionUID, region, comingOut);
}

int GetNeedAfterSally(const TGroup& group) {
    return group.GetOpMobilityNeedAgainst(GetPatrolAfterSally(group));
}

int GetUnmetControlNeed(const TGroup& group, int region) {
    if (!group.IsLand() || !RegionDefs.IsLandRegion(region)) return 0;
    const int control = group.GetFaction()->Regions->At(region).GetOwnerControl();
    const auto getLack = [&](const TGroup& force) {
        for (const int need : {force.GetOpMobilityNeed(), GetNeedAfterSally(force)})
            if (control < need) return need;
        return 0;
    };
    return std::max(getLack(group), MaxOver(group.ListFollowers(), getLack));
}
