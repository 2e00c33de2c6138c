// How well off a faction is: its stocks, measured against what a nation with its cities should have.
#include "ai/UAIEngine.h"

#include "factions/UFaction.h"
#include "factions/economy/UEcoResources.h"
#include "forces/UForceRules.h"
#include "forces/units/UUnit.h"
#include "foundation/maths/UNumbers.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/regions/URegionCommon.h"

namespace {

int CityBase(const TFaction& faction) {
    return GameSim->Regions->SumCityLevelsOfFaction(faction.UID, BlockedRegions::Ignored);
}

/// A setting of 0 expects nothing, and so finds plenty.
int LevelOf(int amount, const TFaction& faction, int percentOfCities, bool atPeace, int peacePercent) {
    const int expected = PercentOf(CityBase(faction), percentOfCities);
    return GetAvailabilityLevel(amount, atPeace ? PercentOf(expected, peacePercent) : expected);
}

int MoneyLevel(const TFaction& faction, int spent, bool atPeace) {
    return LevelOf(faction.GetMoney() - spent, faction, aiASE_MoneyExpect, atPeace, aiASE_MoneyPeaceCoeff);
}

int ConscriptsLevel(const TFaction& faction, int spent, bool atPeace) {
    return LevelOf(faction.GetConscripts() - spent, faction, aiASE_CscExpect, atPeace, aiASE_CscPeaceMod);
}

int WarMaterialLevel(const TFaction& faction, int spent, bool atPeace, int percentOfCities) {
    if (aiASE_WSUExpect == 0) return Availability::Plentiful;
    const int stock = rulEconomyMode >= RuleMode::Advanced ? faction.GetSteel() : faction.GetWSU();
    return LevelOf(stock - spent, faction, percentOfCities, atPeace, aiASE_WSUOrSteelPeaceCoeff);
}

/// A level less when its main enemy has more of it, a level more when he has less.
int AgainstMainEnemy(int level, const TFaction& faction, int (TFaction::*asset)() const) {
    const TFaction* enemy = faction.Diplomacy.MasterFaction;
    if (!enemy) return level;
    const int own = (faction.*asset)(), theirs = (enemy->*asset)();
    if (own < theirs && level > Availability::None) return level - 1;
    if (own > theirs && level < Availability::Plentiful) return level + 1;
    return level;
}

} // namespace

int TAIEngine::GetConscriptsLevel(TFaction& faction) const {
    return ConscriptsLevel(faction, faction.GetRequestedActorsCosts().Cost.Conscripts, Pass.AtPeace);
}

int TAIEngine::GetSteelLevel(TFaction& faction) const {
    const TCosts requested = faction.GetRequestedActorsCosts().Cost;
    return WarMaterialLevel(faction, requested.WSU + requested.Steel, Pass.AtPeace,
                            rulEconomyMode >= RuleMode::Advanced ? aiASE_SteelExpect : aiASE_WSUExpect);
}

int TAIEngine::GetMoneyLevel(TFaction& faction) const {
    return MoneyLevel(faction, faction.GetRequestedActorsCosts().Cost.Money, Pass.AtPeace);
}

int TAIEngine::GetVPLevel(TFaction& faction) const {
    if (aiASE_VPExpect == 0) return Availability::Plentiful;
    const int expected = PercentOf(CityBase(faction), aiASE_VPExpect) +
                         PercentOf(GameSim->CurrentTurn - GameSim->StartTurn, aiASE_VPTurn);
    const int level = GetAvailabilityLevel(faction.GetVP() - faction.GetRequestedActorsCosts().Cost.VP, expected);
    return AgainstMainEnemy(level, faction, &TFaction::GetVP);
}

int TAIEngine::GetMoraleLevel(TFaction& faction) const {
    if (aiASE_MoraleStep == 0) return Availability::Plentiful;
    const int spread = std::min(100, faction.Victory.MoraleWinLevel - faction.Victory.MoraleLoseLevel);
    const double surplus = faction.GetMorale() - faction.GetRequestedActorsCosts().Cost.Morale - spread;
    const int level = std::max(1, Round(surplus / aiASE_MoraleStep) + Availability::Plentiful);
    return AgainstMainEnemy(level, faction, &TFaction::GetMorale);
}

TAssetLevels TFaction::GetAssetLevels() const {
    TCosts planned = ResourceListToCostRecord(GetThisTurnDecisionCosts());
    for (const TUnit* unit : ListUnitsBeingRaised()) ::AddAssets(planned, GetUnitDefCost(unit->UnitType));
    const bool atPeace = IsAtPeace();
    return {.Money = MoneyLevel(*this, planned.Money, atPeace),
            .Steel = WarMaterialLevel(*this, planned.WSU, atPeace, aiASE_WSUExpect),
            .Conscripts = ConscriptsLevel(*this, planned.Conscripts, atPeace)};
}
