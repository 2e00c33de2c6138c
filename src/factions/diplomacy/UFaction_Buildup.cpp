// What a faction's history betrays to its neighbours: forces that grow quickly or gather.
#include "factions/UFaction.h"

#include "factions/UFactionHistory.h"
#include "game/UGameSim.h"

namespace {

/// How many turns are looked back.
constexpr int MassingWindow = 5, ArmyWindow = 8, NavyWindow = 10;

struct TTrend {
    double Now, Then;
    double Growth() const { return Now / std::max(1.0, Then); }
};

TTrend TrendOf(const TFaction& faction, int stat, int window) {
    const int turn = GameSim->CurrentTurn;
    return {double(faction.History->GetOverTurnsData(stat, turn)),
            double(faction.History->GetOverTurnsData(stat, std::max(turn - window, GameSim->StartTurn)))};
}

/// A share of the army that is large enough to notice and growing, or alarming by its mere size.
bool IsMassing(const TFaction& faction, int stat, double noticeableShare, double alarmingShare) {
    const TTrend massed = TrendOf(faction, stat, MassingWindow);
    const TTrend army = TrendOf(faction, Stat::LandPower, MassingWindow);
    const double share = massed.Now / std::max(1.0, army.Now);
    const double shareThen = massed.Then / std::max(1.0, army.Then);
    const bool growing = massed.Growth() >= 1.1 && share / std::max(shareThen, 0.05) >= 1.2;
    return share >= (growing ? noticeableShare : alarmingShare);
}

} // namespace

bool TFaction::IsMassingOnFronts() const {
    return IsMassing(*this, Stat::FrontStrength, 0.33, 0.7);
}

bool TFaction::IsMassingForLandings() const {
    return IsMassing(*this, Stat::EmbarkableStrength, 0.1, 0.4);
}

bool TFaction::IsGrowingLandPower() const {
    return TrendOf(*this, Stat::LandPower, ArmyWindow).Growth() >= 1.15;
}

bool TFaction::IsGrowingNavalPower() const {
    return TrendOf(*this, Stat::NavalPower, ArmyWindow).Growth() >= 1.15;
}

bool TFaction::IsGrowingReplacements() const {
    return TrendOf(*this, Stat::ReplacementEntries, ArmyWindow).Growth() >= 1.25;
}

bool TFaction::IsGrowingGunCount() const {
    return TrendOf(*this, Stat::Guns, ArmyWindow).Growth() >= 1.15;
}

bool TFaction::IsGrowingNavalGroupA() const {
    return TrendOf(*this, Stat::HeavyShips, NavyWindow).Growth() >= 1.15;
}

bool TFaction::IsGrowingNavalGroupB() const {
    return TrendOf(*this, Stat::RaiderShips, NavyWindow).Growth() >= 1.2;
}

bool TFaction::IsGrowingTransportFleet() const {
    return TrendOf(*this, Stat::TransportShips, NavyWindow).Growth() >= 1.2;
}

bool TFaction::IsGrowingCommerceFleet() const {
    return TrendOf(*this, Stat::CommerceShips, NavyWindow).Growth() >= 1.2;
}
