// A faction's standing sales and purchases, and what its land yields by itself.
#include "factions/UFaction.h"
#include "factions/economy/UEcoResources.h"
#include "foundation/texts/UText.h"
#include "rules/UMerchandise.h"
#include "script/UKeywords.h"
#include "settings/USettings.h"
#include "world/map/UArea.h"

namespace {

/// What an amount that is no number stands for: it ends the transaction.
constexpr int EndTransaction = -999999;

enum class Deal : bool { Sale, Purchase };

template <Deal deal>
void ChangeTransaction(TCall& call) {
    const std::string_view name = call.Keyword;
    call.Check(call.Count() == 4, {"=>", name, "command, erroneous number of params (need 4), Syntax is:", name,
                                   "= <AreaUID>; <ResourceUID>; <Amount>; <Price_Or-1>", call.Count()});
    call.NeedFaction(name);
    if (call.Count() < 4) return;
    const int area = call.Int(0, NoUID), amount = call.Int(2, EndTransaction), price = call.Int(3, MarketPrice);
    const TMerchandise* goods = Merchandises.TryGet(call.Int(1, NoUID));
    call.Check(Areas.IsArea(area),
               {"=>", name, "command", "Area alias is not an integer (erroneous alias) or is not a valid area."});
    call.Check(goods, {"=>", name, "command",
                       "Resource alias is not an integer (erroneous alias) or is not a valid resource."});
    if (call.Failed()) return;

    TFaction& faction = call.Faction();
    constexpr bool sale = deal == Deal::Sale;
    if (sale)
        faction.ChangeResourceSold(area, goods->UID, amount, price, CapOffers::No);
    else
        faction.ChangeResourceBought(area, goods->UID, amount, price, ForceRequest::Yes);

    const std::string& areaName = Areas.Get(area)->Name;
    if (const auto* entry = sale ? faction.FindSellOffer(area, goods->UID) : faction.FindBuyRequest(area, goods->UID))
        call.Report({name, "This resource:", goods->Name, sale ? "is sold by" : "is bought by", faction.GetName(), "in",
                     area, areaName, "with this amount:", entry->Qty, "and Price:", entry->GetEffectivePrice()});
    else
        call.Report({name, "This resource:", goods->Name, sale ? "is not sold anymore by" : "is not bought anymore by",
                     faction.GetName(), "in", area, areaName});
}

struct TYield {
    void (TFaction::*Change)(int merchandise, int delta);
    int (TFaction::*Get)(int merchandise) const;
    std::string_view Parameter, Reported;
};
constexpr TYield Production{&TFaction::ChangeIntrinsicProdCoeff, &TFaction::GetIntrinsicProdCoeff, "Coeff",
                            " coefficient changed to "};
constexpr TYield Discovery{&TFaction::ChangeResDiscoveryPerc, &TFaction::GetResDiscoveryPerc, "Perc", " % changed to "};

template <const TYield& yield>
void ChangeYield(TCall& call) {
    const std::string_view name = call.Keyword;
    call.Check(rulEconomyMode >= RuleMode::Advanced,
               {"=>", name, "command, Rule Advanced Economy is not active. Command ignored."});
    call.Check(call.Engine.CurFaction || call.Count() > 2, {"=>", name, "command, no faction selected."});
    if (call.Count() < 2)
        return call.Error({"=>", name, "command, erroneous number of params, Syntax is:", name,
                           Concat("= ResAlias; ", yield.Parameter, "<;FAC1><;FAC2> ..")});
    const TMerchandise* goods = Merchandises.TryGet(call.Int(0, NoUID));
    call.Check(goods, {"=>", name, "command, invalid resource UID, found:", call.Int(0, NoUID)});
    if (call.Failed()) return;

    const auto change = [&](TFaction& faction, std::string_view who) {
        (faction.*yield.Change)(goods->UID, call.Int(1));
        call.Report({name, "command", who, "Resource", goods->Name, yield.Reported, (faction.*yield.Get)(goods->UID)});
    };
    if (call.Count() == 2) return change(call.Faction(), "(Single Faction),");
    for (std::string_view tag : std::span(call.All()).subspan(2))
        if (TFaction* faction = TScriptEngine::GetFactionByTag(tag))
            change(*faction, faction->GetName());
        else
            call.Report({"=> [Warning]", name, "command, Faction not found", tag});
}

constexpr TKeyword Keywords[] = {
    {"ChangeSellTransaction", InActions, ChangeTransaction<Deal::Sale>},
    {"ChangeBuyTransaction", InActions, ChangeTransaction<Deal::Purchase>},
    {"ChangeIntrProd", InActions, ChangeYield<Production>},
    {"ChangeResDiscovery", InActions, ChangeYield<Discovery>},
};

} // namespace

std::span<const TKeyword> TransactionsKeywords() {
    return Keywords;
}
