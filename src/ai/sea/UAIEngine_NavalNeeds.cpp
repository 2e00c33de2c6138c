// What the convoy boxes and the blockade boxes lack, as the chance that a fleet is sent there.
#include "ai/sea/UAINaval.h"

#include <cmath>

namespace {

using TBoxNeed = TAIEngine::TBoxNeed;

/// Ships that are still on their way count for a third.
int OnTheWay(const TRegion& box, int goal, Measure measure = Measure::Strength) {
    const TCommitment bound{.Here = false, .Kind = ForceKind::Naval, .By = measure, .Goals = {goal}};
    return PercentOf(TAIEngine::GetCommittedPower(box.GetFaction(), box.UID, bound), 33);
}

int MerchantsIn(const TRegion& box) {
    return box.SumCommerceShips(OnlyInCommerceZone::Yes);
}

int EnemyShipsIn(const TRegion& box) {
    return GameSim->Regions->GetEnemyPower(box.GetFaction(), box.UID, CountTrenches::No, OnlySeen::No,
                                           ForceKind::Naval);
}

/// `score` takes the faction's view of a box and the value of the box; `chance` takes the best score.
template <class Score, class Chance>
TBoxNeed GreatestNeed(const TFaction& faction, const TDoubleList& boxes, Score score, Chance chance) {
    TRegion* neediest = nullptr;
    int best = 0;
    for (const auto& [regionUID, value] : boxes) {
        TRegion* box = faction.Regions->Fetch(regionUID);
        if (const int lack = box ? score(*box, value) : 0; lack > best) neediest = box, best = lack;
    }
    return {std::min(100, Round(chance(best))), neediest};
}

double Half(int score) {
    return score / 2.0;
}

double Root(int score) {
    return std::sqrt(score);
}

} // namespace

TBoxNeed TAIEngine::CalcTransportNeed(const TFaction& faction) {
    const auto lack = [](const TRegion& box, int value) {
        return value * aiOMW_ConvoyBoxTrsNeedCoeff - MerchantsIn(box) -
               OnTheWay(box, Goal::ConvoyTransport, Measure::Shipping);
    };
    return GreatestNeed(faction, faction.Trade.CommerceZones, lack, Half);
}

TBoxNeed TAIEngine::CalcEscortNeed(const TFaction& faction) {
    constexpr int EscortPercent = 80;
    const auto lack = [](const TRegion& box, int) {
        return PercentOf(MerchantsIn(box), EscortPercent) - box.SumFleetStrength() -
               OnTheWay(box, Goal::PatrolConvoyBox);
    };
    return GreatestNeed(faction, faction.Trade.CommerceZones, lack, Half);
}

int TAIEngine::GetBlockadeShortfall(const TFaction& faction, const TRegion& box) {
    constexpr int StrengthPerValue = 250;
    const TFaction* enemy = faction.Diplomacy.MasterFaction;
    return enemy ? enemy->Trade.BlockadeZones.GetValue(box.UID) * StrengthPerValue - box.SumFleetStrength() : 0;
}

TBoxNeed TAIEngine::CalcBlockaderNeed(const TFaction& faction) {
    const TFaction* enemy = faction.Diplomacy.MasterFaction;
    if (!enemy) return {};
    const auto lack = [&](const TRegion& box, int) {
        return GetBlockadeShortfall(faction, box) - OnTheWay(box, Goal::PatrolBlockadeBox);
    };
    return GreatestNeed(faction, enemy->Trade.BlockadeZones, lack, [](int score) { return std::pow(score, 0.65) / 5; });
}

TBoxNeed TAIEngine::CalcBlockadeRunNeed(const TFaction& faction) {
    constexpr int StrengthPerValue = 300;
    const auto lack = [](const TRegion& box, int value) {
        return value * StrengthPerValue - EnemyShipsIn(box) - OnTheWay(box, Goal::BlockadeBoxRun);
    };
    return GreatestNeed(faction, faction.Trade.BlockadeZones, lack, Root);
}

TBoxNeed TAIEngine::CalcConvoyHuntNeed(const TFaction& faction) {
    const TFaction* enemy = faction.Diplomacy.MasterFaction;
    if (!enemy) return {};
    const auto prey = [&](const TRegion& box, int) {
        return 10 *
               (MerchantsIn(enemy->Regions->At(box.UID)) - EnemyShipsIn(box) - OnTheWay(box, Goal::HuntConvoyFleet));
    };
    return GreatestNeed(faction, enemy->Trade.CommerceZones, prey, Root);
}
