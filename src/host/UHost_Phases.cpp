// What happens in a turn, in order: before its first day, on each day, and after the last.
#include "ai/UAIEngine.h"
#include "factions/UFaction.h"
#include "factions/UFactionHistory.h"
#include "factions/UFactions.h"
#include "foundation/display/UDisplay.h"
#include "game/UGameSim.h"
#include "host/UPhase.h"
#include "host/economy/UEconomyPhase.h"
#include "rules/UMerchandise.h"
#include "settings/UInterfaceSettings.h"
#include "settings/USettings.h"
#include "world/regions/URegionCommon.h"
#include "world/weather/UWeather.h"

namespace {

template <bool (THost::*Method)()>
bool Call(THost& host) {
    return (host.*Method)();
}

bool AtFullDetail(const THost& host) {
    return host.SpeedHosting == 0;
}

bool WithEvents(const THost& host) {
    return host.SpeedHosting <= 1;
}

bool WithReplacementHelp(const THost&) {
    return rulUIHelpReplace > 0 && rulEconomyMode == RuleMode::Simple;
}

bool RecoverFromTraffic(THost&) {
    return GameSim->Regions->RecoverTraffic();
}

bool ConvertLoyalties(THost&) {
    GameSim->Regions->ConvertLoyalties();
    return true;
}

bool AdvanceTurn(THost&) {
    GameSim->CurrentTurn += NumTurnsInRow;
    for (TFaction* faction : *GameSim->Factions) {
        faction->ResetPrecalcData();
        faction->ResetOneTurnMods();
    }
    return true;
}

bool GiveSeatsBack(THost& host) {
    host.AIEngine->GiveSeatsBack();
    return true;
}

bool CountDownForcedWeather(THost&) {
    GameSim->Weather->UpdateForcedWeather();
    return true;
}

/// The history adds up: the stocks taken off before the events and added after them leave what the events changed.
template <int Sign>
bool BookStocksAroundEvents(THost&) {
    for (TFaction* faction : *GameSim->Factions) {
        if (faction->IsTribal()) continue;
        for (int merchandise = 0; merchandise < Merchandises.Count(); ++merchandise)
            faction->History->SetOverTurnsData(Stat::ChangeByEvents + merchandise, GameSim->CurrentTurn - 1,
                                               Sign * faction->GetResource(merchandise));
    }
    return true;
}

bool RunEvents(THost& host) {
    TBusyCursor cursor(curScripts);
    return host.CheckEvents();
}

bool BuyReplacementsForPlayers(THost&) {
    TDoubleList budget;
    for (TFaction* faction : *GameSim->Factions)
        if (!faction->IsComputerPlayer()) faction->BuildReplacements(budget);
    return true;
}

bool CloseBooks(THost&) {
    StoreClosingStocks();
    return true;
}

// clang-format off
#define PHASE(method) #method, Call<&THost::method>

constexpr TPhaseRow BeforeTheDays[] = {
    // The orders
    {PHASE(CheckStructures)},
    {PHASE(CheckRegions)},
    {PHASE(CheckGroups)},
    {PHASE(CheckUnits)},
    {PHASE(UpdatesBeforeGameLogic)},
    {PHASE(CheckDiplomacy)},
    {PHASE(GiveCasusBelli)},
    {PHASE(CheckTrainingAndUpgrades), "PreHostProcess: CheckTraining"},
    {PHASE(CheckLeaderPromotion)},
    {PHASE(CheckSpecOrders)},
    {PHASE(CheckActivation)},
    {PHASE(CheckSiege)},
    // The people and the land
    {PHASE(CheckCityDynamic)},
    {PHASE(CheckPopulationDynamic)},
    {PHASE(CheckPopMilitantism)},
    {PHASE(CheckPopContentment)},
    {PHASE(CheckPopContentmentEffects)},
    {PHASE(CheckPopEducation)},
    {PHASE(CheckPopEthnicsAndReligions)},
    {PHASE(CheckDevelopmentLevel)},
    {PHASE(CheckResourcesDiscovery)},
    {PHASE(CheckRegionalDecisions)},
    {PHASE(CheckAdvancedRevolts)},
    {PHASE(CheckTribalReinforcements)},
    {PHASE(CheckStructureScriptsAndSimpleProd)},
    {PHASE(CheckIntrinsicProduction)},
    {PHASE(CheckMapAleas)},
    // Supply
    {PHASE(RenewSimpleSupply), nullptr, AtFullDetail},
    {"CheckAdvSupplyProduction", Call<&THost::CheckSupplyProduction>, nullptr, AtFullDetail},
    {"MakeAdvSupplyDistribution", Call<&THost::MakeSupplyDistribution>, nullptr, AtFullDetail},
    {PHASE(CheckSupplyDecay), nullptr, AtFullDetail},
    {PHASE(CheckAdvResupplyUnits), nullptr, AtFullDetail},
    // The forces
    {PHASE(CheckGameActorsTransaction), "PostHostProcess: CheckGameActorsTransaction"},
    {PHASE(CheckUnitsSupply)},
    {PHASE(CheckHarshnessDamage)},
    {"Simple_RecoverHits", Call<&THost::SimpleRecoverHits>, "PreHostProcess: Simple RecoverHits"},
    {"Advanced_RecoverHits", Call<&THost::AdvancedRecoverHits>, "PreHostProcess: Advanced RecoverHits"},
    {PHASE(ApplyHardenedAttrition), "PreHostProcess: Apply Hardened Attrition"},
    {PHASE(CheckReplacements)},
    {"CheckPermanentAutoGarrisons", Call<&THost::CheckPermAutoGarrisons>, "PreHostProcess: CheckPermAutoGarrisons"},
    {PHASE(GetUnitsFromAllies)},
    {PHASE(GrantGHQStackBonus)},
    {PHASE(PayPoliticalCost)},
    // The economy
    {PHASE(CheckOMBIncome)},
    {"CheckStructureUpkeepAndProductions", Call<&THost::CheckStructureProductions>},
    {PHASE(CheckResourcesTransactions)},
    {PHASE(CalcUpkeepCosts)},
    {PHASE(CheckNational_Colonial_Markets)},
    {PHASE(CheckTransportFees)},
    {PHASE(CheckOthersTaxes)},
    {PHASE(CheckEngagementPtsGain)},
    {PHASE(CheckColonialChanges)},
};

// The day follows each of these abort texts that ends with a blank.
constexpr TPhaseRow OfADay[] = {
    {PHASE(RebuildPathfindersNodes)},
    {PHASE(BuildStructures)},
    {PHASE(CheckTimeUsingSpecOrders)},
    {PHASE(MoveGroups)},
    {"CheckTemporaryAutoGarrisons", Call<&THost::CheckTempAutoGarrisons>, "PreHostProcess: CheckTempAutoGarrisons"},
    {PHASE(CheckBombardment)},
    {"CheckBattles", Call<&THost::CheckBattle>, "MakeStep:CheckBattle "},
    {PHASE(CheckOMBWarfare)},
    {"CheckControl", Call<&THost::ChangeControl>, "MakeStep:ChangeControl "},
    {PHASE(ChangeStrucOwner)},
    {PHASE(CheckPillagers)},
    {"CheckEjectOrCaptureFleets", Call<&THost::CheckFleets>},
    {PHASE(UpdateDailyCohesion)},
    {PHASE(CheckSpecOrdersByStep)},
    {PHASE(CheckAirRecons)},
    {"RecoverFromTraffic", RecoverFromTraffic},
};

constexpr TPhaseRow AfterTheDays[] = {
    {"PerformStratRedeployments", Call<&THost::CheckStratRedeployments>},
    {PHASE(CheckUnFixation)},
    {PHASE(CheckAutoDismiss)},
    {PHASE(CheckAutoRaise)},
    {PHASE(DoUnitsSpawningFromAbi)},
    {PHASE(CalcGroupsActivations)},
    {"ConvertLoyalties", ConvertLoyalties},
    {PHASE(CheckSeniority)},
    {PHASE(CheckMortality)},
    {PHASE(CleanupTempGarrisons)},
    // From here on it is the next turn.
    {"AdvanceTurn", AdvanceTurn},
    {"GiveSeatsBack", GiveSeatsBack},
    {PHASE(CalcWeatherPatterns)},
    {"UpdateForcedWeather", CountDownForcedWeather},
    {PHASE(UpdateEntrenchments), "PostHostProcess : UpdateEntrenchments "},
    {"pre Events", BookStocksAroundEvents<-1>},
    {"CheckEvents", RunEvents, nullptr, WithEvents},
    {"post Events", BookStocksAroundEvents<+1>},
    {PHASE(CheckResearch)},
    {PHASE(MakeDiplomatsGain)},
    {PHASE(ResetGenericOptionsTransaction)},
    {PHASE(CheckConscriptsOfficersVariation), "PostHostProcess: CheckConscriptsVariation"},
    {PHASE(CheckPowerConsumption)},
    {PHASE(CheckMerchandisesConversion)},
    {PHASE(CheckMerchandisesWastage)},
    {PHASE(CheckForInternalCrisis)},
    {PHASE(CheckPoliticalSystem)},
    {PHASE(ApplyAllyAIRequests)},
    {"AI Helper Replacements", BuyReplacementsForPlayers, nullptr, WithReplacementHelp},
    {PHASE(CheckVictory)},
    {PHASE(NormalizeRegionalData)},
    {PHASE(CheckLoyaltyEffects)},
    // Events and peace treaties may have changed who holds a region.
    {PHASE(ChangeStrucOwner), "MakeStep:ChangeStrucOwner - PostProcess"},
    {"CheckEjectOrCaptureFleets", Call<&THost::CheckFleets>, "MakeStep:CheckEjectOrCaptureFleets - PostProcess"},
    {PHASE(UpdateVariousGameObjects), "PostHostProcess: ResetGameObjects"},
    {"end of turn", CloseBooks},
};
// clang-format on

} // namespace

std::span<const TPhaseRow> THost::PhasesBeforeTheDays() {
    return BeforeTheDays;
}

std::span<const TPhaseRow> THost::PhasesOfADay() {
    return OfADay;
}

std::span<const TPhaseRow> THost::PhasesAfterTheDays() {
    return AfterTheDays;
}
