// The payments of a turn, in the order in which the host makes them (host/UHost_Phases.cpp).
#include "factions/economy/UMissingMoney.h"

#include "factions/UFaction.h"
#include "factions/economy/UEcoResources.h"
#include "factions/politics/UGameActors.h"
#include "factions/politics/UOptionPrice.h"
#include "forces/UWorks.h"
#include "foundation/maths/UNumbers.h"
#include "settings/URuleModes.h"
#include "settings/USettings.h"

TDoubleList GetPricePaidLast(const TFaction& player) {
    TDoubleList sum = player.GetPriceOfUpgrades();
    AddAmounts(sum, CostRecordToResourceList(player.GetResearchBoostCost()));
    const TMixedDoubleList& ordered = player.Economy.BuiltActors;
    for (int index = 0; index < ordered.Count(); ++index) {
        const int ministry = ordered.KeyAt(index);
        if (!Actor::IsGenericOption(ministry)) continue;
        TDoubleList price = CostRecordToResourceList(
            GetPriceOfOption(player, ministry, TFaction::ParseComplexActor(ordered.TextAt(index))));
        for (auto& [good, amount] : price) amount = std::max(0, amount);
        AddAmounts(sum, price);
    }
    for (const TGroup* group : player.Groups) AddAmounts(sum, CostRecordToResourceList(GetPriceOfWorks(*group)));
    return sum;
}

TMissingMoney GetMissingMoney(TFaction& player) {
    TBalanceDetails& items = *player.Economy.BalanceDetails;
    const ScopedValue kept(items, items); // those of the balance that was last asked for
    const TBalance balance = player.GetOverallBalance({.Revenue = true, .CostSide = true, .ProdSites = true});
    const int money = AssetMerchandise[Asset::Money], pay = -items.UpkeepMoney;
    const int last = GetPricePaidLast(player).GetValue(money);
    const int ofRegions = rulEconomyMode == RuleMode::Simple ? player.GetRegionsProduction(NoUID).Money : 0;
    const int whenPaid = player.GetBalanceValue(money) + last + items.ShipRepairs.GetValue(money) +
                         player.GetDecisionGainsOfThisTurn().GetValue(money) + items.IntrinsicProd.GetValue(money) +
                         items.ProdSiteProduction.GetValue(money) - items.ProdSiteUpkeep.GetValue(money) + ofRegions;
    const int missingPay = Clamp(pay - whenPaid, 0, pay);
    const int coinedLater = std::max(0, items.Conversions.GetValue(money));
    const int atEnd = player.GetResource(money) + balance.Net.GetValue(money) + ofRegions + missingPay - coinedLater;
    return {.Pay = missingPay, .Last = Clamp(-atEnd, 0, last)};
}

TBalance ForecastBalance(TFaction& player, const TBalanceScope& scope) {
    const int unpaid = GetMissingMoney(player).Pay;
    TBalance balance = player.GetOverallBalance(scope);
    balance.Net.IncValue(AssetMerchandise[Asset::Money], unpaid);
    return balance;
}
