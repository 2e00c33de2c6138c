// What the people buy at home and in the colonies, and the taxes on those sales.
#include "factions/economy/UTaxes.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UFigures.h"
#include "host/economy/UEconomyPhase.h"
#include "rules/UMerchandise.h"

#include <numeric>

namespace {

/// A tax on foreigners' works up to this sum never angers them.
constexpr int HarmlessInvestmentTax = 9;

int Sum(const TByGoodsKind& amounts) {
    return std::accumulate(amounts.begin(), amounts.end(), 0);
}

struct TSales {
    int Quantity = 0;
    int Revenue = 0; ///< after taxes; it becomes private capital
    TSalesTaxes OfMarket;
    int InvestmentTax = 0;

    int MarketTaxes() const { return OfMarket.Corporate + OfMarket.Excise + OfMarket.Tariff; }
    int Taxes() const { return MarketTaxes() + InvestmentTax; }
};

void LimitToStocks(const TFaction& faction, TDoubleList& purchases) {
    for (auto& [merchUID, quantity] : purchases) quantity = std::min(quantity, faction.GetResource(merchUID));
    std::erase_if(purchases.Pairs, [&](const auto& purchase) { return faction.GetResource(purchase.Key) < 1; });
}

TSales Sell(TFaction& faction, const TDoubleList& purchases, const TByGoodsKind& values, int investmentTax) {
    TSales sales{.OfMarket = TaxSales(faction, values), .InvestmentTax = investmentTax};
    sales.Revenue = Sum(sales.OfMarket.Left);
    faction.SetMoney(faction.GetMoney() + sales.Taxes());
    faction.SetCapital(faction.GetCapital() + sales.Revenue);
    for (const auto& [merchUID, quantity] : purchases) {
        faction.ChangeResource(merchUID, -quantity);
        sales.Quantity += quantity;
    }
    return sales;
}

/// Gives the tax, which Sell collects with the others.
int AssessForeignInvestments(TFaction& faction) {
    const auto [value, investor] = faction.GetForeignInvestmentsValue();
    const int tax = PercentOf(value, faction.GetCorpTax());
    if (tax <= 0 || !investor) return tax;
    if (tax > HarmlessInvestmentTax && RollChance(faction.GetCorpTax())) {
        investor->AlterRelationship(faction, -1, RelationChange::Add);
        TGameEvents::AddMessageToAll(News::TaxAngersForeigners, NoUID,
                                     {investor->GetName(), faction.GetName(), WriteFigure(tax)});
    } else {
        faction.Events->AddMessage(News::TaxOnForeigners, NoUID, {WriteFigure(tax), investor->GetName()});
    }
    return tax;
}

/// The tax on foreigners' works has a message of its own.
void ReportTaxes(TFaction& faction, const TNewsKind& news, const TSales& sales) {
    if (sales.MarketTaxes() > 0)
        ReportFigures(faction, news, sales.OfMarket.Corporate, sales.OfMarket.Excise, sales.OfMarket.Tariff,
                      sales.MarketTaxes());
}

void HoldNationalMarket(TFaction& faction) {
    TDoubleList& purchases = faction.Population.PopNationalPurchases;
    LimitToStocks(faction, purchases);
    const TPurchaseValues bought = faction.GetNationalPurchaseValues();
    const int contentment = Sum(bought.Contentment);
    faction.ChangeContentment(contentment, ContentmentUnit::Hundredths);

    const TSales sales = Sell(faction, purchases, bought.Value, AssessForeignInvestments(faction));
    if (sales.Quantity > 0) {
        faction.Events->MakeNationalMarketResultEvent(sales.Quantity, sales.Revenue,
                                                      FormatFixed(contentment / 100.0, 1));
        ReportTaxes(faction, News::TaxesOfHomeMarket, sales);
    }
    faction.History->Record(Stat::NationalMarketMoney, sales.Revenue);
    faction.History->Record(Stat::NationalMarketTaxes, sales.Taxes());
    faction.History->Record(Stat::NationalMarketQuantity, sales.Quantity);
    faction.History->Record(Stat::NationalMarketPrice, contentment);
}

void HoldColonialMarket(TFaction& faction) {
    TDoubleList& purchases = faction.Population.PopColonialPurchases;
    LimitToStocks(faction, purchases);
    const TSales sales = Sell(faction, purchases, faction.GetColonialPurchaseValues(), 0);
    if (sales.Quantity > 0) {
        faction.Events->MakeColonialMarketResultEvent(sales.Quantity, sales.Revenue);
        ReportTaxes(faction, News::TaxesOfColonies, sales);
    }
    faction.History->Record(Stat::ColonialMarketMoney, sales.Revenue);
    faction.History->Record(Stat::ColonialMarketTaxes, sales.Taxes());
    faction.History->Record(Stat::ColonialMarketQuantity, sales.Quantity);
}

} // namespace

bool THost::CheckNational_Colonial_Markets() {
    if (rulEconomyMode != RuleMode::Advanced || rulCommerceMode != RuleMode::Advanced ||
        rulSocialMode != RuleMode::Advanced)
        return true;
    return TimedPhase("CheckNational_Colonial_Markets", [] {
        for (TFaction* faction : NationsWithEconomy()) {
            faction->CalcPopNeeds();
            faction->CalcPopBuyAllMarkets(StockBase::TurnStart);
            HoldNationalMarket(*faction);
            HoldColonialMarket(*faction);
        }
    });
}
