// The price of disbanding. The host charges it, and the order's hint names it beforehand.
#include "forces/UDisbanding.h"

#include "forces/UForceRules.h"

bool IsOnHomeGround(const TGroup& group) {
    constexpr int ControlOfHomeGround = 51;
    const TFaction* faction = group.GetFaction();
    const TRegion* region = faction ? faction->Regions->Find(group.StartSubSpace) : nullptr;
    return region && region->Control >= ControlOfHomeGround && !group.IsBesieged();
}

TCosts GetPriceOfDisbanding(const TGroup& group) {
    return rulEconomyMode >= RuleMode::Advanced && IsOnHomeGround(group) ? TCosts{} : group.GetVPWorth();
}
