// The price of a regional decision, and where it can be taken.
#include "presentation/parts/UDecisionCards.h"

#include "commands/nation/URegionOrders.h"
#include "factions/UFaction.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UScreenTexts.h"
#include "game/UGameSim.h"
#include "rules/URegionDecisionsDef.h"

namespace {

/// "25 crowns" and "2 manufactures"
Lines ListAssets(const TCosts& assets) {
    Lines amounts = SplitToList(ReplaceEach(AssetsToText(assets), ", ", "|"));
    std::erase(amounts, "");
    return amounts;
}

/// The first of them: the description names all. Nothing when there are none.
std::string DescribeYield(const TCosts& perLevel) {
    const Lines amounts = ListAssets(perLevel);
    return amounts.empty() ? "" : FormatLocal(GetLocalString("strDecisionYieldPerLevel"), {amounts.front()});
}

} // namespace

std::vector<TCosts> ListDecisionPrices(const TRgnDecisionDef& decision) {
    const auto priceIn = [&](int region) { return GameSim->PlayerFaction->GetDecisionInputCost(region, decision.UID); };
    const auto fits = [&](int region) {
        const DecisionCode code = CheckDecision(decision, region);
        return code == DecisionCode::Valid || code == DecisionCode::CannotPay;
    };
    std::vector<TCosts> prices;
    if (!AssetsAreEmpty(decision.Input.Rel))
        for (const int region : GameSim->ExportedRegions)
            if (fits(region) && !Contains(prices, priceIn(region))) prices.push_back(priceIn(region));
    if (prices.empty()) prices.push_back(priceIn(NoUID));
    std::ranges::stable_sort(prices, {}, &TCosts::Money);
    return prices;
}

Lines DescribeDecisionPrice(const TRgnDecisionDef& decision, WithYield withYield) {
    const std::vector<TCosts> prices = ListDecisionPrices(decision);
    Lines price = ListAssets(prices.front());
    const std::string sign = prices.size() > 1 ? GetLocalString("strDecisionPriceFrom") + " " : "-";
    for (std::string& amount : price) amount.insert(0, sign);
    if (const int loyalty = decision.Input.Loyalty; loyalty > 0)
        price.push_back(FormatLocal(GetLocalString("strDecisionLoyaltyPrice"), {loyalty}));
    if (withYield == WithYield::No || price.size() != 1) return price;
    if (const std::string yield = DescribeYield(decision.GetYieldPerLevel()); !yield.empty())
        price.insert(price.begin(), yield);
    return price;
}

const TRgnDecisionDef* FindMostPossible(const std::vector<const TRgnDecisionDef*>& decisions) {
    const auto countRegions = [](const TRgnDecisionDef* decision) {
        return std::ranges::count_if(GameSim->ExportedRegions, [&](int region) {
            return CheckDecision(*decision, region) == DecisionCode::Valid;
        });
    };
    const TRgnDecisionDef* best = nullptr;
    for (std::ptrdiff_t most = 0; const TRgnDecisionDef* decision : decisions)
        if (const std::ptrdiff_t regions = countRegions(decision); regions > most) {
            most = regions;
            best = decision;
        }
    return best;
}
