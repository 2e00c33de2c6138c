// The prices of options and of their answers.
#include "factions/politics/UOptionPrice.h"

#include "factions/UFaction.h"

namespace {

/// An actor that nobody orders. Its entries, such as "Press2", hold what the second answer to "Press" costs besides.
constexpr int PricesOfAnswers = 5060;

} // namespace

TCosts GetPriceOfOption(const TFaction& faction, int ministry, const TComplexActor& order) {
    TCosts price = faction.GetActorPool(ministry, order.SubType).Cost;
    if (!order.SubType.empty())
        AddAssets(price, faction.GetActorPool(PricesOfAnswers, Concat(order.SubType, order.Count)).Cost);
    return price;
}
