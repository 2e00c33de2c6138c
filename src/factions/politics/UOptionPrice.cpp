// The prices of options and of their answers.
#include "factions/politics/UOptionPrice.h"

#include "factions/UFaction.h"
#include "factions/politics/UGameActors.h"

TCosts GetPriceOfOption(const TFaction& faction, int ministry, const TComplexActor& order) {
    TCosts price = faction.GetActorPool(ministry, order.SubType).Cost;
    if (!order.SubType.empty())
        AddAssets(price, faction.GetActorPool(Actor::PricesOfAnswers, Concat(order.SubType, order.Count)).Cost);
    return price;
}
