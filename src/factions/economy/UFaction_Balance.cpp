// The national balance: what a faction will gain and spend in a turn, item by item.
#include "factions/UFaction.h"

#include "factions/UFactionHistory.h"
#include "factions/colonies/UColonialModule.h"
#include "factions/diplomacy/UPeaceSettlement.h"
#include "factions/economy/UEconomy.h"
#include "factions/economy/UTaxes.h"
#include "factions/military/UShipRepairs.h"
#include "forces/UForceRules.h"
#include "forces/UWorks.h"
#include "forces/definitions/UUnitDef.h"
#include "forces/units/UUnit.h"
#include "foundation/UGuard.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/ULabels.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "rules/UMerchandise.h"
#include "settings/USettings.h"
#include "world/structures/UStructures.h"

#include <numeric>

namespace {

constexpr const char* Operation = "TFaction.Get OverallBalance";

int Sum(const TByGoodsKind& values) {
    return std::accumulate(values.begin(), values.end(), 0);
}

TDoubleList Negated(const TDoubleList& amounts) {
    TDoubleList negated;
    AddAmounts(negated, amounts, -1);
    return negated;
}

/// Books each item into the balance, and into the details under its own heading.
class TBalanceSheet {
public:
    TBalanceSheet(TFaction& faction, TBalance& balance)
        : Faction(faction), Balance(balance), Details(*faction.Economy.BalanceDetails) {}

    void BookProductionSites() {
        Balance = Faction.GetProdSitesEconomics();
        Details.ProdSiteUpkeep = Balance.Costs;
        Details.ProdSiteProduction = Balance.Income;
    }

    void BookStocks() { AddAmounts(Balance.Net, Faction.Economy.Stocks); }

    void BookRevenue() {
        Details.IntrinsicProd = Earn(Faction.GetIntrinsicProds());
        if (rulCommerceMode == RuleMode::Advanced && rulSocialMode == RuleMode::Advanced) {
            Details.PopNationalMarket = Spend(Faction.Population.PopNationalPurchases);
            Details.PopColonialMarket = Spend(Faction.Population.PopColonialPurchases);
            BookSalesToPopulation();
            BookTaxes();
        }
        if (const int due = GetReparationsDue(Faction); due > 0)
            Earn(Asset::Money, due);
        else
            Spend(Asset::Money, -due);
        Details.TransportFees =
            Earn(Asset::Capital, Faction.History->GetOverTurnsData(Stat::TransportFees, GameSim->CurrentTurn - 1));
    }

    void BookMarkets() {
        Details.ExpectedSales = Negated(Faction.GetExpectedSales(GameSim->ForecastSalesPercent));
        Spend(Details.ExpectedSales);
        Details.ExpectedPurchases = Earn(Faction.GetExpectedPurchases(GameSim->ForecastPurchasesPercent));
    }

    void BookUpkeep() {
        const int turns = CountTurnsOfUpkeepDue();
        const TUnitUpkeep units = turns > 0 ? Faction.GetUnitUpkeep() : TUnitUpkeep();
        Details.UpkeepMoney = Spend(Asset::Money, turns * units.Money);
        Details.UpkeepMfg = Spend(Asset::Mfg, turns * units.Goods);
        Details.UpkeepConscripts = Spend(Asset::Conscript, turns * units.Conscripts);
        Details.UpkeepOfficers = Spend(Asset::Officer, turns * units.Officers);
        Details.ShipRepairs = Spend(CostRecordToResourceList(ForecastShipRepairs(Faction)));

        Details.Conversions = Faction.ConvertMerchandises(StockBase::Current, StockEffect::Forecast);
        for (const auto& [merchUID, change] : Details.Conversions)
            if (change < 0)
                Spend({{merchUID, -change}});
            else
                Earn({{merchUID, change}});

        Details.ColonialUpkeep = Spend(Asset::Money, GameSim->Colonies->GetColonialUpkeep(Faction));
        Details.Wastage = Spend(Faction.CalcResourcesWastage(StockBase::Current, StockEffect::Forecast));
        // By then the works that are ordered will have been paid for.
        const int works = Faction.GetBusinessmenCapital() > 0
                              ? StructureRequestCosts().GetValue(AssetMerchandise[Asset::Capital])
                              : 0;
        Details.BusinessmenCapital = Spend(Asset::Capital, Faction.GetBusinessmenCapital(works));
    }

    void BookOrders() {
        const TRequestedActorsCosts requested = Faction.GetRequestedActorsCosts();
        TCosts price = requested.Cost;
        AddAssets(price, requested.YieldInCost);
        Details.ActorsCosts = Spend(CostRecordToResourceList(price));
        Details.UnitRequests = Spend(UnitRequestCosts());
        Details.StrucRequests = Spend(StructureRequestCosts());
        Details.StrucUpgrades = Spend(Faction.GetPriceOfUpgrades());
        if (rulEconomyMode >= RuleMode::Advanced) {
            int& heading = rulPowerUsageIsCoal ? Details.CoalPower : Details.OilPower;
            heading = Spend(rulPowerUsageIsCoal ? Asset::Coal : Asset::Oil, Faction.GetAllPowerUsage());
        }
        Details.Research = Spend(CostRecordToResourceList(Faction.GetResearchBoostCost()));
        Details.DecisionCosts = Spend(Faction.GetThisTurnDecisionCosts());
    }

    /// Drafts, bonds, measures and decisions pay for nothing in the turn in which they are ordered.
    void BookYieldOfMeasures() {
        const TRequestedActorsCosts requested = Faction.GetRequestedActorsCosts();
        TCosts yield = requested.Yield;
        AddAssets(yield, requested.YieldInCost);
        AddAmounts(Details.ActorsCosts, Earn(CostRecordToResourceList(yield)));
        AddAmounts(Details.DecisionCosts, Earn(Faction.GetDecisionGainsOfThisTurn()));
    }

private:
    /// These four give the item with the sign that it has in the net balance.
    TDoubleList Earn(const TDoubleList& amounts) {
        AddAmounts(Balance.Income, amounts);
        AddAmounts(Balance.Net, amounts);
        return amounts;
    }

    TDoubleList Spend(TDoubleList amounts) {
        // The time that orders take is not spent from any stock.
        amounts.Delete(amounts.IndexOfKey(AssetMerchandise[Asset::Day]));
        AddAmounts(Balance.Costs, amounts);
        AddAmounts(Balance.Net, amounts, -1);
        return Negated(amounts);
    }

    int Earn(int asset, int amount) {
        if (amount != 0) Earn({{AssetMerchandise[asset], amount}});
        return amount;
    }

    int Spend(int asset, int amount) {
        if (amount != 0) Spend({{AssetMerchandise[asset], amount}});
        return -amount;
    }

    /// The merchants keep as capital what the state does not take in taxes.
    void BookSalesToPopulation() {
        const TSalesTaxes atHome = TaxSales(Faction, Faction.GetNationalPurchaseValues().Value),
                          abroad = TaxSales(Faction, Faction.GetColonialPurchaseValues());
        Details.CorporateTax = Earn(Asset::Money, atHome.Corporate + abroad.Corporate);
        Details.TariffTax = Earn(Asset::Money, atHome.Tariff + abroad.Tariff);
        Details.ExciseTax = Earn(Asset::Money, atHome.Excise + abroad.Excise);

        const TByGoodsKind &national = atHome.Left, &colonial = abroad.Left;
        Details.NatFoods = national[MerchKind::Food];
        Details.NatGoods = national[MerchKind::Common];
        Details.NatLuxuries = national[MerchKind::Luxury];
        Details.NatTotal = Sum(national);
        Details.ColFoods = colonial[MerchKind::Food];
        Details.ColGoods = colonial[MerchKind::Common];
        Details.ColLuxuries = colonial[MerchKind::Luxury];
        Details.ColTotal = Sum(colonial);
        Details.PurchasesTotal = Earn(Asset::Capital, Details.NatTotal + Details.ColTotal);
    }

    void BookTaxes() {
        if (!AreOtherTaxesDue()) return;
        const TPopTaxRevenue revenue = Faction.GetPopTaxRevenue();
        Details.CensusTax = Earn(Asset::Money, revenue.NationalCensus + revenue.ColonialCensus);
        Details.IncomeTax = Earn(Asset::Money, revenue.NationalIncome + revenue.ColonialIncome);
        Details.MaritimeTax = Earn(Asset::Money, Faction.GetMaritimeTaxRevenue());
    }

    TDoubleList UnitRequestCosts() const {
        TDoubleList costs;
        for (const TUnit* unit : Faction.ListUnitsBeingRaised())
            AddAmounts(costs, Faction.GetUnitDefCostResources(unit->GetUnitDef().UID));
        return costs;
    }

    /// As the host will charge them, one after the other: each production site raises the price of the next.
    TDoubleList StructureRequestCosts() const {
        std::vector<TStructure*> ordered = Faction.ListStructureBuildRequests();
        std::sort(ordered.begin(), ordered.end(),
                  [](const TStructure* a, const TStructure* b) { return a->UID < b->UID; });
        const ScopedValue keptCounts(Faction.Economy.StrucCounts, Faction.Economy.StrucCounts);
        const ScopedValue keptFamilyCounts(Faction.Economy.StrucFamilyCounts, Faction.Economy.StrucFamilyCounts);
        Faction.RecountStructures();
        std::vector<int>& sites = Faction.Economy.StrucFamilyCounts;
        for (const TStructure* structure : ordered)
            if (const int family = structure->GetDef().Family; IsIndexOf(family, sites)) --sites[family];

        TDoubleList costs;
        for (const TStructure* structure : ordered) {
            AddAmounts(costs,
                       Faction.GetStructureCostList(structure->DefUID, structure->GetRegionUID(), CountNewOne::Yes));
            Faction.CountNewStructure(structure->GetDef());
        }
        for (const TGroup* group : Faction.Groups) AddAmounts(costs, CostRecordToResourceList(GetPriceOfWorks(*group)));
        return costs;
    }

    TFaction& Faction;
    TBalance& Balance;
    TBalanceDetails& Details;
};

} // namespace

TBalance TFaction::GetOverallBalance(const TBalanceScope& scope) {
    TBalance balance;
    if (IsTribal()) return balance;
    Economy.BalanceDetails->Clear();
    if (!scope.Revenue && !scope.CostSide) LogMsg({Operation, "At least one type of costs must be used."}, Error);

    Guarded(Operation, [&] {
        TBalanceSheet sheet(*this, balance);
        if (scope.Revenue && scope.ProdSites) sheet.BookProductionSites();
        if (scope.AddStocks && (scope.Revenue ? scope.ProdSites : scope.CostSide)) sheet.BookStocks();
        if (scope.Revenue) {
            sheet.BookRevenue();
            if (scope.Markets) sheet.BookMarkets();
            sheet.BookUpkeep();
        }
        if (scope.CostSide) sheet.BookOrders();
        if (scope.CostSide && scope.Revenue) sheet.BookYieldOfMeasures();
    });
    return balance;
}

void TFaction::UpdateBalance() {
    Economy.Balance = GetOverallBalance({.AddStocks = true, .CostSide = true}).Net;
}
