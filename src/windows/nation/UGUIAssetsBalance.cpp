// Filling the balance of stocks, and buying by click.
#include "windows/nation/UGUIAssetsBalance.h"

#include "commands/UAfterOrder.h"
#include "commands/UClickSounds.h"
#include "commands/UNotice.h"
#include "drawing/UPalette.h"
#include "factions/UFaction.h"
#include "factions/economy/UAutoTrade.h"
#include "factions/economy/UEconomy.h"
#include "factions/economy/UMissingMoney.h"
#include "factions/economy/UPopRelease.h"
#include "foundation/display/UDisplay.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/ULocalize.h"
#include "game/UGameSim.h"
#include "rules/UMerchandise.h"
#include "rules/UStrucDef.h"
#include "windows/nation/UGUILandTradeBox.h"
#include "windows/nation/UGoodsPages.h"
#include "windows/nation/UNationWidgets.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"

namespace {

constexpr int Columns = 3, TradedAtOnce = 10, MostAdvised = 6, ContentFrom = 50;

/// All that a turn will bring and take; with what there is now, it tells the next turn's stocks.
constexpr TBalanceScope Turn{.Revenue = true, .CostSide = true, .ProdSites = true, .Markets = true};
constexpr TBalanceScope WithStocks{
    .AddStocks = true, .Revenue = true, .CostSide = true, .ProdSites = true, .Markets = true};

bool IsShown(const TMerchandise& good) {
    return good.CanTrade || good.HasAttribute("*MoneyAsset*") || good.HasAttribute("*CapitalAsset*");
}

/// In percent of the stock, from -100 to 100.
int GetTrend(int stock, int next) {
    if (stock == 0) return next >= 1 ? 100 : next < 0 ? -100 : 0;
    return std::clamp(Round((double(next) / stock - 1) * 100), -100, 100);
}

/// The balance books what purchases cost as a negative income, and what sales earn as a negative cost. Added to both
/// sides, this puts each on its own.
int GetCapitalDealt(const TFaction& player, int merchUID) {
    const TBalanceDetails& details = *player.Economy.BalanceDetails;
    return std::max(0, -details.ExpectedPurchases.GetValue(merchUID)) +
           std::max(0, -details.ExpectedSales.GetValue(merchUID));
}

std::string ChartOf(int stock, int next) {
    const int trend = GetTrend(stock, next), size = std::abs(trend);
    const int step = size > 20 ? 2 : size > 10 ? 1 : 0;
    const int chart = stock > 0 && next < 0 ? 8 : trend == 0 ? 7 : trend > 0 ? 4 + step : 1 + step;
    return Concat("StockChart", chart, ".png");
}

std::string ListGoods(std::string_view title, const TDoubleList& goods) {
    if (goods.IsEmpty()) return {};
    std::string text = Concat("\xA7\xA7", GetLocalString(title));
    for (const auto& [good, quantity] : goods)
        text += Concat("\xA7", GetLocalString(Merchandises.Get(good)->DisplayName), " ", MarkNumber(quantity));
    return text;
}

/// Works that pay, with the one or two best places for each. Those that we have no materials for would stand idle.
std::string ListWorks(TFaction& player) {
    const TDoubleList stocks = player.GetOverallBalance(WithStocks).Net;
    const auto isThere = [&](const auto& material) { return stocks.GetValue(material.Key) >= material.Value; };
    std::string text;
    int advised = 0;
    for (const auto& [structure, worth] :
         player.IdentifyProductionStrucsBuild(StrucDefs.Count(), EcoLog::None, RecalcLevels::No, nullptr)) {
        const TDoubleList materials = StrucDefs.Get(structure)->GetInputs();
        const TDoubleList places = player.ListBuildRegionsForStruc(structure);
        if (places.IsEmpty() || !std::all_of(materials.begin(), materials.end(), isThere)) continue;
        if (++advised > MostAdvised) break;
        text += Concat("\xA7", StrucDefs.Get(structure)->Name, ": ", RegionDefs.Get(places.KeyAt(0))->Name);
        if (places.Count() > 1) text += Concat(", ", RegionDefs.Get(places.KeyAt(1))->Name);
    }
    return text.empty() ? text : Concat("\xA7\xA7", GetLocalString("strGUIBalance_Works"), text);
}

/// What the bars round the map count, and the stocks of the state do not.
std::string TellDepots(const TFaction& nation) {
    return FormatLocal(GetLocalString("strDepotsHold"), {nation.GetTotalSupplyStock(), nation.GetTotalAmmoStock()});
}

} // namespace

void TGUIAssetsBalance::Init() {
    TFaction& player = *GameSim->PlayerFaction;
    ForecastMarkets(player);
    const TResourceNeeds needs = player.IdentifyResourcesNeeds(MostAdvised, TradeableOnly::Yes, RecalcLevels::Yes);
    Advice = Concat(ListGoods("strResourcesNeededByUs", needs.Needs), ListGoods("strResourcesSurplusUs", needs.Surplus),
                    ListWorks(player));
    LetMouseThrough(*Root, {".imgAsset", ".imgChart"});
    Places = 0;
    while (Find(Concat("imgHint", Places + 1), Missing::Ignore)) ++Places;
    SetText("lbTitle", GetLocalString("strGUIBalance_Title"));
    OnClick("btnMarket", TGUILandTradeBox::OpenAtHome);
    SetVisible("btnMarket", HasMarkets());
    for (int column = 1; column <= Columns; ++column) SetVisible(Concat("lbHeadPrice", column), HasMarkets());
}

void TGUIAssetsBalance::Fill() {
    TFaction& player = *GameSim->PlayerFaction;
    GameSim->Economy->UpdateTradeAreaTotals();
    FillSummary();
    SetText("lbExplain", Concat(GetLocalString("strGUIBalance_Explain"), " ", TellDepots(player)));
    const TBalance balance = player.GetOverallBalance(Turn), withStocks = ForecastBalance(player, WithStocks);
    IsAnyForSale = false;
    const std::vector<const TMerchandise*> goods = SortGoods(withStocks);
    for (int place = 0; place < Places; ++place)
        ShowGood(place + 1, place < CountOf(goods) ? goods[place] : nullptr, balance, withStocks);
    FillHeads(goods);
    if (HasMarkets())
        SetText("lbHowToTrade",
                GetLocalString(IsAnyForSale ? "strGUIBalance_ForSale" : "strGUIBalance_NothingForSale"));
    player.UpdateBalance();
}

/// Money, finished goods and raw materials; what we lack is the last of its kind.
std::vector<const TMerchandise*> TGUIAssetsBalance::SortGoods(const TBalance& withStocks) const {
    std::vector<const TMerchandise*> goods;
    for (const TMerchandise* good : Merchandises)
        if (IsShown(*good)) goods.push_back(good);
    std::ranges::stable_sort(goods, std::greater(), [&](const TMerchandise* good) {
        const bool isLacking =
            GameSim->PlayerFaction->GetResource(good->UID) == 0 && withStocks.Net.GetValue(good->UID) == 0;
        return std::pair(GetPageOf(*good), !isLacking);
    });
    return goods;
}

/// Each column is named after what it begins with, and a second one of raw materials as such.
void TGUIAssetsBalance::FillHeads(const std::vector<const TMerchandise*>& goods) const {
    int before = 0;
    for (int column = 0; column < Columns; ++column) {
        const int first = column * Places / Columns;
        const int page = first < CountOf(goods) ? GetPageOf(*goods[first]) : 0;
        const bool isSecond = std::exchange(before, page) == page;
        SetText(Concat("lbHeadGood", column + 1),
                GetLocalString(page == GoodsPage::RawResources
                                   ? isSecond ? "strIndusMoreResources" : "strIndusRawResources"
                               : page == GoodsPage::Manufactures ? "strIndusManufactures"
                               : page == 0                       ? "strIndusHeadGood"
                                                                 : "strGUIBalance_HeadMoney"));
    }
}

void TGUIAssetsBalance::FillSummary() const {
    const TFaction& player = *GameSim->PlayerFaction;
    const int contentment = player.GetAvgContentmentPerc(PopRegions::NationalOnly);
    const bool isContent = contentment >= ContentFrom;
    SetImage("imgPopCont", isContent ? "Population_Content1Lg.png" : "Population_Content2Lg.png");
    SetText("lbPopContVal", WriteFigure(contentment, Figure::Percent));
    if (auto* label = Find<TZekLabel>("lbPopContVal")) label->FontColor = isContent ? GoodColor : BadColor;
    SetText("lbInflation", WriteFigure(player.GetInflation(), Figure::Percent));
    const std::string worth = WriteFigure(player.GetTradeableStockValue());
    SetText("lbStock", worth);
    SetHint("imgPopCont", Concat(GetLocalString("strAvgContentment"), ": ", WriteFigure(contentment, Figure::Percent),
                                 "\xA7", GetLocalString("strGUIBalance_ContentHint")));
    SetHint("imgInflation",
            Concat(GetLocalString("strInflation"), ": ", WriteFigure(player.GetInflation(), Figure::Percent)));
    SetHint("imgStock", Concat(GetLocalString("strStockPilesWorth"), ": ", worth, Advice));
}

void TGUIAssetsBalance::ShowGood(int place, const TMerchandise* good, const TBalance& balance,
                                 const TBalance& withStocks) {
    for (const std::string_view part : {"imgHint", "imgAsset", "imgChart", "lbGood", "lbPrice", "lbStock"})
        SetVisible(Concat(part, place), good);
    if (!good) return;
    const TFaction& player = *GameSim->PlayerFaction;
    const int stock = player.GetResource(good->UID), next = withStocks.Net.GetValue(good->UID);
    SetImage(Concat("imgAsset", place), good->ImageSmall);
    SetImage(Concat("imgChart", place), ChartOf(stock, next));
    SetText(Concat("lbStock", place), WriteCell(player.GetBalanceValue(good->UID))); // as on the bar
    const std::string name = GetLocalString(good->DisplayName);
    SetText(Concat("lbGood", place), name);
    constexpr TColor paleInk = WithAlpha(InkColor, 130); // of what we don't have
    const bool isNothing = stock == 0 && next == 0;
    SetVisible(Concat("imgChart", place), !isNothing);
    if (auto* icon = Find<TZekImage>(Concat("imgAsset", place)))
        icon->Color = WithAlpha(icon->Color, SplitRGBA(isNothing ? paleInk : InkColor).Alpha);
    for (const std::string_view part : {"lbGood", "lbStock"})
        if (auto* label = Find<TZekLabel>(Concat(part, place))) label->FontColor = isNothing ? paleInk : InkColor;

    std::string hint = name;
    const auto tell = [&](std::string_view text, int value) {
        hint += Concat("\xA7", GetLocalString(text), ": ", MarkNumber(value));
    };
    tell("strPrice", GameSim->Economy->GetPrice(good->UID));
    tell("strGUIAB_CurrentStock", stock);
    const int deals = GetCapitalDealt(player, good->UID);
    tell("strPlannedIncome", balance.Income.GetValue(good->UID) + deals);
    tell("strPlannedSpending", balance.Costs.GetValue(good->UID) + deals);
    tell("strNextTurnStock", next);
    const bool isTraded = good->CanTrade && HasMarkets();
    bool canBuy = false;
    int ordered = 0;
    for (const TTradeAvail& offer : player.GetTradeAvailability(good->UID, RefreshPrices::No)) {
        canBuy |= offer.TradeAllowed && CountFree(offer) > 0 && !player.FindSellOffer(offer.AreaUID, good->UID);
        ordered += std::max(0, offer.OwnRequest);
        const TEcoResourceInfos* own = player.FindSellOffer(offer.AreaUID, good->UID);
        const int ofOthers = offer.Offered - (own ? own->Qty : 0);
        if (ofOthers > 0 || offer.OwnRequest > 0)
            hint += Concat("\xA7", FormatLocal(GetLocalString("strMerchandisesTransactions"),
                                               {Areas.Get(offer.AreaUID)->Name, ofOthers,
                                                std::max(0, offer.Requested - offer.OwnRequest), offer.OwnRequest}));
    }
    const char* order = canBuy ? "strNewTransaction" : ordered > 0 ? "strGUIBalance_OnlyLess" : "strGUIBalance_NoOffer";
    if (isTraded) hint += Concat("\xA7\xA7", FormatLocal(GetLocalString(order), {name}));
    ShowPrice(place, isTraded ? good : nullptr, ordered, canBuy || ordered > 0);
    auto* cell = Find<TZekGraphicButton>(Concat("imgHint", place));
    if (!cell) return;
    cell->SetHint(hint);
    cell->OnClick = cell->OnRightClick = nullptr;
    if (!isTraded) return;
    OnClick(*cell, [this, uid = good->UID] { Trade(uid, TradedAtOnce); });
    cell->OnRightClick = MakeEvent([this, uid = good->UID] { Trade(uid, -TradedAtOnce); });
}

/// Money has none.
void TGUIAssetsBalance::ShowPrice(int place, const TMerchandise* good, int ordered, bool isForSale) {
    constexpr TColor paleInk = WithAlpha(InkColor, 175), link = MakeRGBA(31, 74, 102, 255);
    auto* label = Find<TZekLabel>(Concat("lbPrice", place));
    if (!label) return;
    IsAnyForSale |= isForSale;
    const int price = good ? GameSim->Economy->GetPrice(good->UID) : 0;
    label->FontColor = isForSale ? link : paleInk;
    label->SetCaption(!good         ? ""
                      : ordered > 0 ? FormatLocal(GetLocalString("strGUIBalance_Ordered"), {ordered, price})
                                    : WriteFigure(price));
}

void TGUIAssetsBalance::Trade(int merchUID, int quantity) {
    TFaction& player = *GameSim->PlayerFaction;
    if (quantity > 0) {
        if (player.AddNewTrades(merchUID, quantity, EcoLog::None) == 0)
            ShowNotice(FormatLocal(GetLocalString("strGUIBalance_NobodySells"),
                                   {GetLocalString(Merchandises.Get(merchUID)->DisplayName)}));
    } else
        player.ReduceBuyTransactions(merchUID, -quantity);
    PlayTick();
    UpdateAfterOrder();
}
