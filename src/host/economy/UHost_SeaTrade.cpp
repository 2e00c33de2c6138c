// Under the simple economy: what blockade runners and merchant fleets bring home from the off-map boxes.
#include "forces/groups/UGroup.h"
#include "foundation/UGlobConst.h"
#include "host/economy/UEconomyPhase.h"
#include "host/military/UMilitaryPhase.h"

namespace {

constexpr int RaidedPerPatrolPoint = 3;

struct TCargo {
    int Money = 0, WSU = 0;
    bool IsEmpty() const { return Money == 0 && WSU == 0; }
};

/// A nation sells goods for money and buys war supplies with money: each brings in the other.
struct TMeans {
    explicit TMeans(const TFaction& faction)
        : Goods(double(faction.GetWSU()) + faction.GetMfg() + faction.GetCoal() + faction.GetSteel()),
          Money(faction.GetMoney()), Total(Goods + Money) {}
    double Goods, Money, Total;
};

TCargo CargoFor(double tradedForMoney, double tradedForWSU) {
    TCargo cargo;
    cargo.Money = RandomRound(tradedForMoney * omwRunnerMoneyCoeff / 100);
    cargo.WSU = RandomRound(tradedForWSU * omwRunnerWSUCoeff / 100);
    return cargo;
}

void Unload(TFaction& faction, const TCargo& cargo, int moneyStat, int wsuStat) {
    faction.SetMoney(faction.GetMoney() + cargo.Money);
    faction.SetWSU(faction.GetWSU() + cargo.WSU);
    faction.History->Record(moneyStat, cargo.Money);
    faction.History->Record(wsuStat, cargo.WSU);
}

/// Gives the points earned.
int EarnEngagementPoints(TFaction& faction, int trade, int percent, int stat) {
    const int points = rulEngagementPts ? RandomRound(double(percent) * trade / 100) : 0;
    if (points == 0) return 0;
    faction.SetEP(faction.GetEP() + points);
    faction.History->Record(stat, points);
    return points;
}

bool IsElusiveShip(const TSubUnit& element, int minEvasion) {
    return !element.IsGroundClass() && element.Evasion() >= minEvasion;
}

// --- Runners

int CountRunners(const TRegion& zone) {
    int runners = 0;
    for (const TGroup* group : zone.Groups) {
        if (!group->IsNaval()) continue;
        for (const TSubUnit* ship : group->Elements())
            if (IsElusiveShip(*ship, omwMinEvadeForRunner)) runners += ship->GetAttributeValue(CommerceShipTag);
    }
    return runners;
}

void RunBlockade(TFaction& faction, const TRegion& zone, int stepsPerPrice) {
    const int trade = StepsAffordable(CountRunners(zone), stepsPerPrice) * NumTurnsInRow;
    if (trade == 0) return;
    const TMeans means(faction);
    const TCargo cargo = means.Total > 0
                             ? CargoFor(trade * means.Goods / means.Total, trade * means.Money / means.Total)
                             : CargoFor(trade / 2.0, trade / 2.0);
    if (!cargo.IsEmpty()) {
        Unload(faction, cargo, Stat::MoneyRunners, Stat::WSURunners);
        faction.Events->MakeOMWRunnersIncomeEvent(zone.UID, cargo.Money, cargo.WSU);
    }
    if (const int points = EarnEngagementPoints(faction, trade, omwRunnerEngagementPtsCoeff, Stat::EPRunners))
        faction.Events->MakeEPtsGainRunnerEvent(zone.UID, points);
}

// --- Merchants

struct TRaid {
    int Ships = 0, Total = 0;
    TDoubleList ByFaction;
};

TRaid RaidOn(const TFaction& faction, const TRegionCmn& zone) {
    TRaid raid;
    for (const TGroup* group : zone.Groups) {
        if (!group->IsNaval() || !faction.IsEnemyOfUID(group->FactionUID)) continue;
        for (const TSubUnit* ship : group->Elements()) {
            if (!IsElusiveShip(*ship, omwMinEvadeForRaider)) continue;
            const int raided = RaidedPerPatrolPoint * ship->Patrol();
            ++raid.Ships;
            raid.Total += raided;
            raid.ByFaction.SetValue(group->FactionUID, raided, Accumulate::Yes);
        }
    }
    return raid;
}

TCargo MerchantCargo(const TMeans& means, int trade) {
    if (means.Total <= 0) return CargoFor(trade / 2.0, trade / 2.0);
    if (omwRunnerWSUCoeff == 0) return CargoFor(trade, 0);
    const int forMoney = RandomRound(trade * means.Goods / means.Total);
    const int forWSU = RandomRound(trade * means.Money / means.Total);
    return CargoFor(forMoney, forWSU);
}

void TellRaiders(const TRaid& raid, int zoneUID, const TCargo& denied) {
    if (denied.IsEmpty()) return;
    for (const auto& [factionUID, raided] : raid.ByFaction) {
        const double share = double(raided) / NonZero(raid.Total);
        Need(GameSim->Factions->GetFactionByUID(factionUID), "raider")
            .Events->MakeOMWMerIncRaidersFeedbackEvent(zoneUID, Round(denied.Money * share), Round(denied.WSU * share));
    }
}

void SailMerchants(TFaction& faction, const TRegion& zone, int stepsPerPrice) {
    auto tradeOf = [&](int ships) {
        return Round(OMBHandlingPercent() * StepsAffordable(ships, stepsPerPrice) / 100.0) * NumTurnsInRow;
    };
    const int ships = zone.SumCommerceShips(OnlyInCommerceZone::Yes);
    const TRaid raid = RaidOn(faction, zone.GetCmn());
    const int trade = tradeOf(ships - raid.Total);
    if (trade <= 0) return;

    const TCargo cargo = MerchantCargo(TMeans(faction), trade);
    if (!cargo.IsEmpty()) {
        Unload(faction, cargo, Stat::MoneyMerchants, Stat::WSUMerchants);
        faction.Events->MakeOMWMerchantIncRaidersEvent(zone.UID, cargo.Money, cargo.WSU, raid.Ships);
    }
    auto denied = [&](int gained) { return Round(double(gained) * tradeOf(ships) / trade) - gained; };
    TellRaiders(raid, zone.UID, {denied(cargo.Money), denied(cargo.WSU)});
    if (const int points = EarnEngagementPoints(faction, trade, omwMerchantEngagementPtsCoeff, Stat::EPMerchants))
        faction.Events->MakeEPtsGainMerchantEvent(zone.UID, points);
}

} // namespace

bool THost::CheckOMBIncome() {
    if (rulEconomyMode == RuleMode::Advanced) return true;
    return QuietPhase("CheckOMBIncome", [] {
        for (TFaction* faction : *GameSim->Factions) {
            for (const auto& [zoneUID, step] : faction->Trade.BlockadeZones)
                RunBlockade(*faction, faction->Regions->At(zoneUID), step);
            for (const auto& [zoneUID, step] : faction->Trade.CommerceZones)
                SailMerchants(*faction, faction->Regions->At(zoneUID), step);
        }
    });
}
