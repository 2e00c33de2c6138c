// The budget of a turn in the advanced economy: what may be spent on the forces and on the rest, and the taxes.
#include "ai/UAIStep.h"

#include "ai/UAIFactionGuide.h"
#include "factions/UFaction.h"
#include "factions/UPolicyTurns.h"
#include "factions/economy/UAutoTrade.h"
#include "factions/economy/UEconomy.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/ULabels.h"
#include "game/UGameSim.h"
#include "rules/UMerchandise.h"
#include "settings/USettings.h"

namespace {

using AI = TAIEngine;

/// Food is preserved only while the stockpile is too small.
void SteerFoodConversion(TFaction& faction, int ecoBase) {
    const TMerchandise* food = Merchandises.FindByAttribute("*PreservedFood*");
    if (!food) return;
    const int need = PercentOf(ecoBase, faction.GetStockpileTarget(food->UID));
    const bool enough = faction.GetResource(food->UID) >= need;
    for (int source : GameSim->Economy->ListConvertibleMerchandises(food->UID))
        faction.SetCurrentConversionPercentage(source, enough ? 0 : Merchandises.Get(source)->MaxConversionPerc);
}

void RefreshEconomy(const AI& engine, TFaction& faction) {
    faction.CalcTradeAreas();
    faction.CalcPopNeeds();
    faction.CalcPopBuyAllMarkets(StockBase::Current);
    faction.Economy.PowerUse = faction.GetAllPowerUsage();
    const int ecoBase = faction.GetEcoBase();
    AI::LogAI({"EcoBase", ecoBase});
    if (!engine.StandsIn(faction)) {
        faction.SetStructuresActive({.Production = true, .Depots = true, .Others = true});
        faction.SwitchOffWastefulProduction();
    }
    SteerFoodConversion(faction, ecoBase);
}

/// The emptier its force pool still is, the more it wants to spend on it.
int UrgeToArm(const TFaction& faction) {
    constexpr struct {
        int UpTo, Urge;
    } Brackets[] = {{25, 50}, {50, 25}, {99, 10}, {150, -10}, {250, -25}};
    const TAIFactionGuide& guide = *faction.AI.Guide;
    const TPoolFillRatios filled = faction.GetForcePoolFillRatios();
    const int raised = PercentOf(guide.LandBuildShare, filled.Land) + PercentOf(guide.NavalBuildShare, filled.Naval);
    for (const auto& bracket : Brackets)
        if (raised <= bracket.UpTo) return bracket.Urge;
    return -50;
}

/// The percentage of its means that goes to the forces.
int MilitaryUsage(const TFaction& faction, bool atPeace) {
    constexpr int Least = 25, Most = 75, UsualImperialism = 5, PerImperialism = 5;
    const TAIFactionGuide& guide = *faction.AI.Guide;
    const int threat = Round(
        (double(guide.LandThreat) * guide.LandBuildShare + double(guide.NavalThreat) * guide.NavalBuildShare) / 100);
    const int alarm = faction.IsUnderPressure() ? 30 : !atPeace || faction.IsThreatened() ? 15 : 0;
    const int ambition = (faction.GetRulerImperialism() - UsualImperialism) * PerImperialism;
    return Clamp(threat + alarm + UrgeToArm(faction) + ambition, Least, Most);
}

void Allot(TBudget& budget, const TFaction& faction, const TMerchandise& merchandise, const TBalance& balance,
           int militaryUsage, EcoLog log) {
    constexpr int SpendableByLevel[] = {100, 20, 33, 50, 65, 80, 90};
    const int uid = merchandise.UID, stock = faction.GetResource(uid), expenses = balance.Costs.GetValue(uid);
    const int level = std::max(0, faction.GetResourceLevel(uid));
    double amount = stock + balance.Net.GetValue(uid) / 2 - std::max(0, expenses);
    if (IsIndexOf(level, SpendableByLevel)) amount = Round(amount * SpendableByLevel[level] / 100);

    auto share = [&](int ofMerchandise, int ofBudget) {
        return std::min(stock, Round(ofMerchandise * amount / 100 * ofBudget / 100));
    };
    const int military = share(merchandise.MilitaryUsage, militaryUsage);
    const int civil = share(100 - merchandise.MilitaryUsage, 100 - militaryUsage);
    WriteEcoLog(log, {"_IAE_", faction.GetName(), merchandise.Name, "Stock", stock, "Expenses", expenses,
                      "Availability", AvailabilityLabel(level), "Mil Spend", military, "Civ Spend", civil});
    if (military > 0) budget.Military.Add(uid, military);
    if (civil > 0) budget.Civil.Add(uid, civil);
}

} // namespace

TBudget PlanBudget(TFaction& faction, EcoLog log) {
    // What a person will sell depends on what others mean to spend.
    const TBalance balance = faction.GetOverallBalance(
        {.Revenue = true, .CostSide = true, .ProdSites = true, .Markets = faction.IsComputerPlayer()});
    faction.CalcResourceLevels(StockTarget::Maintain, log);

    const int usage = MilitaryUsage(faction, faction.IsAtPeace());
    WriteEcoLog(log, {"_IAE_", faction.GetName(), "Global Military Usage:", usage, "%"});
    TBudget budget;
    for (const TMerchandise* merchandise : Merchandises) Allot(budget, faction, *merchandise, balance, usage, log);
    return budget;
}

bool TAIEngine::InitializeAdvancedEconomics(TFaction& faction) {
    Pass.MilitaryAllowance.Clear();
    Pass.CivilAllowance.Clear();
    if (faction.IsTribal()) return true;
    constexpr TAIStep Step{"InitializeAdvancedEconomics", "Entering InitializeAdvancedEconomics (_IAE_)",
                           "Ended InitializeAdvancedEconomics"};
    return RunStep(Step, Pass, nullptr, [&] {
        RefreshEconomy(*this, faction);
        TBudget budget = PlanBudget(faction, EcoLog::AI);
        Pass.MilitaryAllowance = std::move(budget.Military);
        Pass.CivilAllowance = std::move(budget.Civil);
    });
}

bool TAIEngine::HandleAdvancedFinances(TFaction& faction) {
    constexpr TAIStep Step{"HandleAdvancedFinances", "Entering HandleAdvancedFinances (_HAF_)",
                           "Ended HandleAdvancedFinances"};
    if (rulEconomyMode < RuleMode::Advanced || faction.IsTribal() ||
        !IsPolicyTurn(faction, Step.Name, GameSim->CurrentTurn))
        return true;
    return RunStep(Step, Pass, nullptr, [&] { faction.Helper_AlterTaxes(EcoLog::AI); });
}
