// Keeping a player's settings while the computer plays for him.
#include "factions/ULastingOrders.h"

#include "factions/UFaction.h"
#include "forces/groups/UGroup.h"

namespace {

/// A month later: what stood for one turn only is over.
void PutBackDeals(TEcoResources& deals, const TEcoResources& left) {
    deals.Clear();
    for (const TEcoResourceInfos* deal : left)
        if (deal->TurnsLeft > TEcoResourceInfos::Once) deals.Add(*deal)->SetTurnsLeft(deal->TurnsLeft - 1);
}

/// Those in force are paid for. Some others stand, and are paid for, month after month; not so replacements, which the
/// host may have ordered for a player, and which have come.
void PutBackOptions(TFaction& faction, const TMixedDoubleList& left) {
    TMixedDoubleList& options = faction.Economy.BuiltActors;
    const auto isInForce = [](const auto& option) { return TFaction::ParseComplexActor(option.Text).Active > 0; };
    std::erase_if(options.Pairs, [&](const auto& option) { return !isInForce(option); });
    for (const auto& option : left) {
        const TComplexActor choice = TFaction::ParseComplexActor(option.Text);
        if (!isInForce(option) && option.Key != Actor::Replacements &&
            faction.GetComplexActor(option.Key, choice.SubType, choice.SubKey).Count == 0)
            options.Add(option.Key, option.Text);
    }
}

void DropOrdersOfForces(const TFaction& faction) {
    using namespace SpecialOrder;
    for (TGroup* group : faction.Groups)
        group->SetOrderList({EnterStructure, Delayed, RailMove, RiverTransport, DistantUnload, Entrench, BuildFort,
                             BuildDepot, RebuildRail});
}

} // namespace

TLastingOrders::TLastingOrders(const TFaction& faction)
    : TaxLevels(faction.Economy.TaxLevels), ReleasedGoods(faction.Population.PopMarketPercs),
      Conversions(faction.Economy.ConversionPercs), Options(faction.Economy.BuiltActors) {
    SellOffers.Merge(*faction.Trade.SellOffers, MergeEntries::No);
    BuyRequests.Merge(*faction.Trade.BuyRequests, MergeEntries::No);
}

void TLastingOrders::PutBack(TFaction& faction) const {
    faction.Economy.TaxLevels = TaxLevels;
    faction.Population.PopMarketPercs = ReleasedGoods;
    faction.Economy.ConversionPercs = Conversions;
    PutBackOptions(faction, Options);
    PutBackDeals(*faction.Trade.SellOffers, SellOffers);
    PutBackDeals(*faction.Trade.BuyRequests, BuyRequests);
    DropOrdersOfForces(faction);
}
