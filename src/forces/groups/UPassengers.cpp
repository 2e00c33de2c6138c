// Who goes ashore when a fleet lands its troops, what it is without them, and what the sea costs both.
#include "forces/groups/UPassengers.h"

#include "forces/UWorks.h"
#include "forces/groups/UGroup_Common.h"
#include "world/UGroupTests.h"

std::vector<TUnit*> ListPassengers(const TGroup& fleet) {
    std::vector<TUnit*> passengers;
    bool hasLeader = false;
    for (TUnit* unit : LastToFirst(fleet.Units)) {
        const TSubUnit* leader = unit->GetLeader();
        if (unit->GetKind() != ForceKind::Land ||
            (leader && (!leader->IsLandLeader() || (leader->IsNavalLeader() && hasLeader))))
            continue;
        hasLeader |= leader != nullptr;
        passengers.push_back(unit);
    }
    return passengers;
}

int CountWithoutPassengers(const TGroup& group) {
    return group.Count() - (group.IsNaval() ? CountOf(ListPassengers(group)) : 0);
}

int GetPowerOfTroops(const TGroup& group) {
    return SumOver(group.Units, [](const TUnit& unit) {
        return unit.GetKind() == ForceKind::Land && !unit.IsLeaderOnly() ? unit.GetPower() : 0;
    });
}

int ForecastLossAboard(const TGroup& group, const TGroup& fleet, int waters, int days) {
    const int before = rulCohesion ? GetPowerOfTroops(group) : 0;
    if (before <= 0) return 0;
    const std::unique_ptr<TGroup> copy = CopyAfterWorks(group);
    if (group.IsMoving()) copy->AddCohesion(-1); // on the way there
    RestCopy(*copy, fleet, waters, days);
    return std::max(0, 100 - MulDiv(GetPowerOfTroops(*copy), 100, before));
}

int ForecastWearOfShips(const TGroup& fleet) {
    double recovery = 0;
    int ships = 0;
    for (const TSubUnit* element : fleet.Elements())
        if (!element->IsLeader() && element->GetKind() == ForceKind::Naval) {
            recovery += element->ForecastDailyRecovery(fleet, fleet.StartSubSpace);
            ++ships;
        }
    return ships == 0 ? 0 : Round(-recovery * DaysPerTurn / ships);
}

bool WouldStayTogether(const TGroup& group, const TGroup& joined) {
    if (group.IsNaval() == joined.IsNaval()) return true;
    if (joined.IsMoving()) return joined.IsNaval();
    if (group.IsNaval() && group.HasUnitOfKind(ForceKind::Land, SkipLoneLeaders::Yes)) return false; // they land
    const auto isLeaderOnly = [](const TGroup& force) {
        return !force.HasUnitOfKind(force.GetKind(), SkipLoneLeaders::Yes);
    };
    return isLeaderOnly(group) || isLeaderOnly(joined);
}
