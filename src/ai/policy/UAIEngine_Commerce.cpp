// How the civil allowance is spent: on the markets, and on new production sites.
#include "ai/UAIStep.h"

#include "factions/UFaction.h"
#include "factions/economy/UAutoTrade.h"
#include "factions/economy/UEconomy.h"
#include "factions/economy/UPopRelease.h"
#include "foundation/UGuard.h"
#include "foundation/maths/UDice.h"
#include "game/UGameSim.h"
#include "rules/UMerchandise.h"
#include "settings/USettings.h"
#include "world/map/UArea.h"
#include "world/views/URegion.h"

namespace {

using AI = TAIEngine;

// --- Commerce

/// Requests lapse now and then, so that it looks for sellers afresh.
void DropSomeRequests(TFaction& faction) {
    constexpr int Chance = 10;
    TEcoResources& requests = *faction.Trade.BuyRequests;
    for (int index = requests.Count() - 1; index >= 0; --index) {
        if (Dice(100) > Chance) continue;
        const TEcoResourceInfos* request = requests[index];
        const TArea* area = request->GetArea();
        AI::LogAI({"_HAC_", "Deleting for dynamism", request->GetMerchName(), "in", area ? area->Name : std::string(),
                   "Amount", request->Qty});
        requests.Remove(request);
    }
}

TResourceNeeds IdentifyWants(TFaction& faction) {
    constexpr int MerchandisesConsidered = 24;
    return faction.IdentifyResourcesNeeds(MerchandisesConsidered, TradeableOnly::Yes, RecalcLevels::No);
}

/// It does not buy and sell the same thing: the trades that run the other way are cut first.
void SetOff(TFaction& faction, TDoubleList& quantities, int (TFaction::*reduce)(int, int)) {
    for (int index = quantities.Count() - 1; index >= 0; --index) {
        quantities.ValueAt(index) = (faction.*reduce)(quantities.KeyAt(index), quantities.ValueAt(index));
        if (quantities.ValueAt(index) == 0) quantities.Delete(index);
    }
}

void Buy(TFaction& faction, const TDoubleList& needs, TDoubleList& allowance) {
    const int capitalUID = AssetMerchandise[Asset::Capital];
    for (const auto& [merchUID, need] : needs) {
        const int funds = allowance.GetValue(capitalUID), price = GameSim->Economy->GetPrice(merchUID);
        if (funds <= 0) return;
        const int quantity = price > 0 ? std::min(need, funds / price) : need;
        if (quantity <= 0) continue;
        AI::LogAI({"_HAC_ Want to Buy", quantity, Merchandises.Get(merchUID)->Name});
        allowance.IncValue(capitalUID, -faction.AddNewTrades(merchUID, quantity, EcoLog::AI) * price);
    }
}

void Sell(TFaction& faction, const TDoubleList& surplus) {
    constexpr int Trifle = 5;
    if (!faction.Territory.CapitalTradeArea) return;
    for (int index = surplus.Count() - 1; index >= 0; --index)
        if (surplus.ValueAt(index) > Trifle || faction.GetKind() == FactionKind::Major)
            faction.SellSurplus(surplus.KeyAt(index), surplus.ValueAt(index), EcoLog::AI);
}

/// The people may buy more of what is plentiful, and more of everything while capital is short.
void ReleaseGoodsToPeople(TFaction& faction) {
    constexpr int ByCapitalLevel[] = {20, 20, 20, 5, 0, -5, -5}, ByOwnLevel[] = {10, 10, 25, 40, 55, 70, 85};
    auto lookUp = [&](const auto& table, int merchUID) {
        const int level = faction.GetResourceLevel(merchUID);
        return table[IsIndexOf(level, table) ? level : 0];
    };
    const int base = lookUp(ByCapitalLevel, AssetMerchandise[Asset::Capital]);
    for (const TMerchandise* merchandise : Merchandises)
        faction.Population.PopMarketPercs.SetValue(merchandise->UID, base + lookUp(ByOwnLevel, merchandise->UID));
}

// --- Structures

enum class WithinAllowance : bool { No, Yes };

struct TWork {
    const TStrucDef* Def;
    int Region;
    TCosts Cost;
};

/// None that it can't pay for. `pick` chooses one of so many good places, from 1.
template <class Pick>
std::optional<TWork> PlanWork(const TFaction& faction, const TStrucDef& def, const TDoubleList& allowance,
                              WithinAllowance within, Pick pick) {
    constexpr int SitesConsidered = 3;
    auto costIn = [&](int regionUID) { return faction.GetStructureCost(def.UID, regionUID, CountNewOne::No); };
    auto fits = [&](const TCosts& cost) {
        return within == WithinAllowance::No || CanAffordCostRecord(allowance, cost, 100);
    };
    if (!fits(costIn(NoUID))) return {};

    const TDoubleList sites = faction.ListBuildRegionsForStruc(def.UID);
    if (sites.IsEmpty()) return {};
    const int site = sites.KeyAt(pick(std::min(sites.Count(), SitesConsidered)) - 1);
    const TCosts cost = costIn(site);
    if (!fits(cost) || !faction.CanChangeAssets(cost)) return {};
    return TWork{&def, site, cost};
}

/// Gives each work to `start`, which says whether it has been begun.
template <class Pick, class Start>
void FoundWorks(TFaction& faction, TDoubleList& allowance, EcoLog log, Pick pick, Start start) {
    constexpr int Candidates = 6;
    // The best candidate only has to fit the stocks.
    WithinAllowance within = WithinAllowance::No;
    for (const auto& candidate :
         faction.IdentifyProductionStrucsBuild(Candidates, log, RecalcLevels::Yes, &allowance)) {
        const TStrucDef& def = Need(StrucDefs.Get(candidate.Key), "structure");
        const std::optional<TWork> work = PlanWork(faction, def, allowance, within, pick);
        if (work && start(*work)) PayCostRecord(allowance, work->Cost);
        within = WithinAllowance::Yes;
    }
}

/// The structure stands in the game from now on, so it is paid for here: the host only charges for those it has to add.
bool StartWork(TFaction& faction, const TWork& work) {
    if (!faction.BuildStructure(work.Def->UID, work.Region, GenName, BuildEffects::Run, CheckFirst::Yes, 0, 1))
        return false;
    faction.PayAssets(work.Cost);
    AI::LogAI({"_HAS_", faction.GetName(), "has initiated construction of a", work.Def->Name, "in region", work.Region,
               faction.Regions->At(work.Region).Name});
    return true;
}

} // namespace

bool TAIEngine::HandleAdvancedCommerce(TFaction& faction) {
    constexpr TAIStep Step{"HandleAdvancedCommerce", "Entering HandleAdvancedCommerce (_HAC_)",
                           "Ended HandleAdvancedCommerce"};
    if (rulEconomyMode < RuleMode::Advanced || faction.IsTribal() || !TradesInTurn(faction, GameSim->CurrentTurn))
        return true;
    return RunStep(Step, Pass, nullptr, [&] {
        DropSomeRequests(faction);
        GameSim->Economy->UpdateTradeAreaTotals();
        TResourceNeeds wants = IdentifyWants(faction);
        LogAI({"_HAC_ Identify Resources Need", faction.GetName(), wants.Needs.Count(), "resources are needed",
               wants.Surplus.Count(), "resources in surplus."});

        SetOff(faction, wants.Needs, &TFaction::ReduceSellTransactions);
        Buy(faction, wants.Needs, Pass.CivilAllowance);
        SetOff(faction, wants.Surplus, &TFaction::ReduceBuyTransactions);
        Sell(faction, wants.Surplus);
        faction.RedeployCommerceFleet(EcoLog::AI);
        ReleaseGoodsToPeople(faction);
    });
}

bool TAIEngine::HandleAdvancedStructures(TFaction& faction) {
    constexpr TAIStep Step{"HandleAdvancedStructures", "Entering HandleAdvancedStructures (_HAS_)",
                           "Ended HandleAdvancedStructures"};
    if (rulEconomyMode < RuleMode::Advanced || faction.IsTribal() || !FoundsWorksInTurn(faction, GameSim->CurrentTurn))
        return true;
    return RunStep(Step, Pass, nullptr, [&] {
        FoundWorks(
            faction, Pass.CivilAllowance, EcoLog::AI, [](int sites) { return Dice(sites); },
            [&](const TWork& work) { return StartWork(faction, work); });
    });
}

TCapitalPlans ForecastCapitalPlans(const TFaction& seller) {
    const int capital = AssetMerchandise[Asset::Capital], turn = GameSim->CurrentTurn;
    for (TFaction* nation : *GameSim->Factions) nation->CalcGuidePowerSums();
    TCapitalPlans plans;
    for (TFaction* nation : *GameSim->Factions) {
        if (nation == &seller || !TakesPartInTrade(*nation)) continue;
        AI::CalcFactionThreat(*nation);
        TBalanceDetails& items = *nation->Economy.BalanceDetails;
        TDoubleList& levels = nation->Economy.ResourceLevels;
        const ScopedValue keptItems(items, items);
        const ScopedValue keptLevels(levels, levels);
        nation->CalcPopNeeds();
        ForecastMarkets(*nation);
        TDoubleList allowance = PlanBudget(*nation, EcoLog::None).Civil;
        TCapitalPlan& plan = plans[nation];
        plan.ForTrade = allowance.GetValue(capital);
        plan.Needs = IdentifyWants(*nation).Needs;
        if (FoundsWorksInTurn(*nation, turn) || FoundsWorksInTurn(*nation, turn + 1))
            FoundWorks(
                *nation, allowance, EcoLog::None, [](int) { return 1; },
                [&](const TWork& work) {
                    plan.ForWorks += CostRecordToResourceList(work.Cost).GetValue(capital);
                    return true;
                });
    }
    return plans;
}
