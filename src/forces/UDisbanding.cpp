// The price of disbanding. The host charges it, and the order's hint names it beforehand.
#include "forces/UDisbanding.h"

#include "forces/UForceRules.h"

bool IsOnHomeGround(const TGroup& group) {
    constexpr int ControlOfHomeGround = 51;
    const TFaction* faction = group.GetFaction();
    const TRegion* region = faction ? faction->Regions->Find(group.StartSubSpace) : nullptr;
    return region && region->Control >= ControlOfHomeGround && !group.IsBesieged();
}

TCosts GetRefundOfDisbanding(const TGroup& group) {
    constexpr int percentOfMoney = 25, percentOfConscripts = 75, percentOfWSU = 25;
    const TCosts worth = group.GetRecruitWorth();
    TCosts refund;
    refund.Money = PercentOf(worth.Money, percentOfMoney);
    refund.Conscripts = PercentOf(worth.Conscripts, percentOfConscripts);
    refund.WSU = PercentOf(worth.WSU, percentOfWSU);
    return refund;
}

bool IsRefunded(const TGroup& group) {
    return group.IsSheltered() && IsOnHomeGround(group);
}

TCosts GetPriceOfDisbanding(const TGroup& group) {
    return rulEconomyMode >= RuleMode::Advanced && IsOnHomeGround(group) ? TCosts{} : group.GetVPWorth();
}
