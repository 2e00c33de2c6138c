// Filling the window of a market, and its orders.
#include "windows/nation/UGUILandTradeBox.h"

#include "commands/UAfterOrder.h"
#include "commands/UClickSounds.h"
#include "commands/UScreen.h"
#include "commands/states/UGameStates.h"
#include "drawing/UPalette.h"
#include "factions/UFaction.h"
#include "factions/economy/UAutoTrade.h"
#include "factions/economy/UEconomy.h"
#include "factions/economy/UPopRelease.h"
#include "factions/economy/USalesForecast.h"
#include "factions/economy/UStockArrival.h"
#include "foundation/UDates.h"
#include "foundation/UGuard.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UScreenTexts.h"
#include "game/UGameSim.h"
#include "rules/UMerchandise.h"
#include "windows/nation/UGUIAssetsBalance.h"
#include "windows/nation/UNationWidgets.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"
#include "world/views/URegion.h"

/// A good that somebody offers. The nation's own can be sold, those of the others bought.
struct TGUILandTradeBox::TOffer {
    const TMerchandise* Good;
    const TFaction* Seller;
    int Quantity, Price;
    bool IsOwn;
    int Total;             ///< of all who offer it on that side
    int Stock = 0;         ///< of our own, with what our works will take
    int Used = 0;          ///< what they take of it before anything is sold
    int Missing = 0;       ///< what those need that stand idle for want of it
    int Needed = 0;        ///< in a turn, by all our works and forces, unless the land gives them enough
    int Wanted = 0;        ///< how much the others would buy of it beside all else that we offer
    bool HasBuyer = false; ///< if we offered nothing else
    int Spare = 0;         ///< how much can be sold, as long as the offer stands, before we go short
    int ShortIn = 0;       ///< the turns until we do, if all that is offered is sold; 0 for never

    void CountSpare(const TEcoResourceInfos& deal, const TSpareGoods& goods);
};

namespace {

constexpr int VisibleOffers = 12, OffersInHalf = VisibleOffers / 2, ScrollStep = 4, MostNations = 10, JumpPlaces = 3,
              FlagWidth = 30;

enum TMarketSlot {
    AreaSlot = 252,
    LinkSlot = 254,
    NationSlot = 256,
    CounterSlot = 276,
    StateSlot = 278,
    SellerSlot = 290,
    DurationSlot = 302,
    GoodSlot = 314,
    QuantitySlot = 326,
    DealSlot = 338,
    PriceSlot = 350,
};

struct TJump {
    int Name, Picture;
};
constexpr TJump Jumps[JumpPlaces] = {{253, 255}, {266, 268}, {267, 269}};

constexpr std::string_view White = "255|255|255|255", Dear = "255|128|128|196";

std::string LinkText(int state) {
    switch (state) {
    case TradeAreaState::LandLocked: return strTradeLinkIsolated;
    case TradeAreaState::SeaExport: return strTradeLinkSea;
    case TradeAreaState::HomeByLand: return strTradeLinkLand;
    case TradeAreaState::HomeByLandAndSea: return strTradeLinkLandAndSea;
    default: return strTradeLinkNoExport;
    }
}

/// Off, on and under the mouse all look the same.
std::string FourTimes(std::string_view picture, std::string_view color) {
    return Concat(picture, ";", picture, ";", picture, ";", picture, ";", color);
}

/// Worked out anew each time: the saved list is the host's, and a look must not fill it. What this turn's orders take
/// can't be sold.
TEcoResources ListProduction(const TFaction& nation, int areaUID) {
    TEcoResources production;
    ForecastProduction(nation, production, areaUID);
    if (nation.IsCapitalTradeArea(areaUID))
        for (const auto& [merchUID, stock] : nation.Economy.Stocks)
            if (const int left = nation.GetBalanceValue(merchUID); stock > 0 && left > 0)
                production.Fetch(merchUID, areaUID, nation.UID).Qty += left;
    // What has been offered is listed also when there is none left, or it could not be taken back.
    for (const TEcoResourceInfos* sale : *nation.Trade.SellOffers)
        if (sale->AreaUID == areaUID) production.Fetch(sale->MerchUID, areaUID, nation.UID);
    return production;
}

/// We among them. With an enemy there is no trade, and none with a nation that is no more.
std::vector<TFaction*> ListNations(const TTradeAreaInfo& market) {
    std::vector<TFaction*> nations;
    market.ListCommerceFactions(nations);
    market.ListTradingFactions(nations);
    std::erase_if(nations, [](const TFaction* nation) {
        return nation->IsEnemyOf(GameSim->PlayerFaction) || !nation->OwnsAnyRegion();
    });
    return nations;
}

/// Nobody sells to the enemy.
std::string DescribeNoBuyers(const TTradeAreaInfo& market) {
    Lines enemies;
    for (const TFaction* nation : *GameSim->Factions)
        if (TakesPartInTrade(*nation) && nation->IsEnemyOf(GameSim->PlayerFaction) && market.IsTradeAllowed(*nation))
            enemies.push_back(nation->GetShortName());
    return enemies.empty() ? GetLocalString("strGUILTB_NoBuyers")
                           : FormatLocal(GetLocalString("strGUILTB_OnlyEnemies"), {Join(enemies, ", ")});
}

/// What our works will take of an own offer, or else our forces. They take nothing from far markets.
std::string DescribeUse(int used, int missing, int needed, int areaUID) {
    if (!GameSim->PlayerFaction->IsCapitalTradeArea(areaUID)) return GetLocalString("strGUILTB_Output");
    if (missing > 0) return FormatLocal(GetLocalString("strGUILTB_Missing"), {missing});
    if (used == 0 && needed > 0) return FormatLocal(GetLocalString("strGUILTB_UseOfForces"), {needed});
    return FormatLocal(GetLocalString(used > 0 ? "strGUILTB_Use" : "strGUILTB_UseNone"), {used});
}

std::string DescribeOwned(int stock) {
    return FormatLocal(GetLocalString(stock > 0 ? "strGUILTB_WeHave" : "strGUILTB_WeHaveNone"), {stock});
}

int GetWidthOfText(const TZekLabel& label) {
    return TextWidthByFont(label.GetCaption(), label.FontID);
}

/// What we bid for in all markets, at the prices of now.
int GetCostOfPurchases(const TFaction& player) {
    return ClampToInt(SumOver(*player.Trade.BuyRequests,
                              [](const TEcoResourceInfos& request) { return request.GetCostNow(request.Qty); }));
}

/// Where a list stands: "Offers 13 to 24 of 30", or "Offers: 9" where all are in sight. Nothing for an empty one.
std::string DescribeShownRows(std::string_view what, int first, int visible, int count) {
    if (count == 0) return "";
    if (count <= visible) return FormatLocal(GetLocalString("strAllRows"), {what, count});
    return FormatLocal(GetLocalString("strShownRows"),
                       {what, std::min(first + 1, count), std::min(first + visible, count), count});
}

/// "Merch_Coal_Medium_grey.png": what is out of reach.
std::string GreyPicture(std::string_view picture) {
    const std::size_t end = picture.rfind('.');
    return end == std::string_view::npos ? Concat(picture, "_grey")
                                         : Concat(picture.substr(0, end), "_grey", picture.substr(end));
}

/// How much one click changes.
int AmountByKeys(int everything) {
    constexpr int some = 10, many = 100;
    if (RenderInfos.Ctrl) return RenderInfos.Shift ? everything : many;
    return RenderInfos.Shift ? some : 1;
}

std::string DescribeDuration(const TEcoResourceInfos& deal) {
    const bool isUnseen = deal.TurnsLeft == TEcoResourceInfos::OnceUnseen;
    return GetLocalString(!deal.IsOnce() ? "strGUILTB_Lasting" : isUnseen ? "strGUILTB_OnceSeen" : "strGUILTB_Once");
}

} // namespace

void TGUILandTradeBox::OnOpen() {
    const TTradeAreaInfo* market = GameSim->Economy->GetTradeAreaOfRegion(Screen.GetMarketRegion());
    AreaUID = market ? market->AreaUID : NoUID;
    Root->SetScrollPos(0);
    Update();
}

void TGUILandTradeBox::OpenAtHome() {
    const TRegion* capital = GameSim->PlayerFaction->GetCapitalRegion();
    if (!capital) return;
    PlaySoftTick();
    GameStates.Show(stLandTradeBox, false); // it may show another market
    const ScopedValue market(Screen.Selection.MarketRegion, capital->UID);
    GameStates.Show(stLandTradeBox, true);
}

void TGUILandTradeBox::Reset() {
    TGUIWindow::Reset();
    AreaUID = NoUID;
}

void TGUILandTradeBox::Init() {
    BindScrolling(ScrollStep);
    OnClick("btnTradeUp", [this] { Scroll(-ScrollStep); });
    OnClick("btnTradeDown", [this] { Scroll(ScrollStep); });
}

void TGUILandTradeBox::TOffer::CountSpare(const TEcoResourceInfos& deal, const TSpareGoods& goods) {
    const bool isOnce = deal.IsOnce();
    const int turns = goods.CountTurnsUntilShort(Good->UID, deal.Qty);
    Spare = isOnce ? goods.Once.GetValue(Good->UID) : goods.GetEachTurn(Good->UID);
    ShortIn = isOnce && turns > 1 ? 0 : turns;
}

std::vector<TGUILandTradeBox::TOffer> TGUILandTradeBox::ListOffers(const TTradeAreaInfo& market) const {
    const TFaction& player = *GameSim->PlayerFaction;
    const bool isHome = player.IsCapitalTradeArea(market.AreaUID);
    const TDoubleList used = isHome ? player.GetStructuresUpkeep(NoUID) : TDoubleList();
    const TDoubleList missing = isHome ? ListFedWorks(player).Missing : TDoubleList();
    const TSpareGoods spare = isHome ? ListSpareGoods(*GameSim->PlayerFaction) : TSpareGoods();
    const TCapitalPlans plans = ForecastCapitalPlans(player);
    std::vector<TOffer> offers;
    for (const TEcoResourceInfos* own : ListProduction(player, market.AreaUID)) {
        const TMerchandise* good = Merchandises.TryGet(own->MerchUID);
        if (!good || !good->CanTrade) continue;
        const int stock = isHome ? std::clamp(player.GetBalanceValue(good->UID), 0, own->Qty) : 0;
        const int taken = std::min(used.GetValue(good->UID), stock), left = own->Qty - taken;
        offers.push_back(
            {good, &player, left, own->GetEffectivePrice(), true, left, stock, taken, missing.GetValue(good->UID)});
        TOffer& offer = offers.back();
        offer.Needed = spare.Needed.GetValue(good->UID);
        offer.Wanted = CountWantedByOthers(player, market, good->UID, plans);
        offer.HasBuyer = offer.Wanted > 0 || IsWantedByOthers(player, market, good->UID, plans); // both are costly
        const TEcoResourceInfos* deal = FindDeal(good->UID, true);
        if (deal && left > 0 && offer.HasBuyer) offer.CountSpare(*deal, spare);
    }
    // Each good is found in the same place from month to month.
    std::ranges::stable_sort(offers, {}, [](const TOffer& offer) { return GetLocalString(offer.Good->DisplayName); });

    const std::vector<TEcoResourceInfos*> others =
        GameSim->Economy->ListOffers(market.AreaUID, player.UID, CapOffers::No, IncludeIntrinsic::No);
    TDoubleList totals;
    for (const TEcoResourceInfos* other : others) totals.SetValue(other->MerchUID, other->Qty, Accumulate::Yes);
    for (const TEcoResourceInfos* other : others) {
        const TMerchandise* good = Merchandises.TryGet(other->MerchUID);
        const TFaction* seller = other->GetFaction();
        if (good && seller)
            offers.push_back(
                {good, seller, other->Qty, other->GetEffectivePrice(), false, totals.GetValue(other->MerchUID)});
    }
    return offers;
}

void TGUILandTradeBox::Fill() {
    const TTradeAreaInfo* market = GameSim->Economy->GetTradeAreaByAreaUID(AreaUID);
    if (!market) return FillRows(VisibleOffers, 0, [&](int row, int) { ClearRow(row); });
    CanTrade = market->IsTradeAllowed(*GameSim->PlayerFaction);
    HasBuyers = !market->ListBuyersFrom(*GameSim->PlayerFaction).empty();
    ForecastMarkets(*GameSim->PlayerFaction); // what the people buy, our works can't have
    GameSim->PlayerFaction->UpdateBalance();
    FillHead(*market);
    FillJumps(*market);
    const std::vector<TOffer> offers = ListOffers(*market);
    const int count = CountOf(offers);
    FillRows(VisibleOffers, count, [&](int row, int entry) {
        if (entry < 0)
            ClearRow(row);
        else
            FillRow(row, offers[entry]);
    });
    const int first = Root->ScrollPos;
    SetText("lbNone", count == 0 ? GetLocalString("strGUILTB_NoOffers") : "");
    Dataset[CounterSlot] = DescribeShownRows(strDisplayingMerchandise, first, VisibleOffers, count);
    FillOrders(*market, offers);
    FillNations(*market);
    const bool hasBar = Find("sbRows", Missing::Ignore);
    SetVisible("btnTradeUp", !hasBar && first > 0);
    SetVisible("btnTradeDown", !hasBar && first + VisibleOffers < count);
    FillHeads(offers);
    FoldEmptyRows(count);
}

/// The window is as high as its offers need, unless the ministry below it would stick out.
void TGUILandTradeBox::FoldEmptyRows(int offers) const {
    const auto *first = Find("imgMerc1"), *second = Find("imgMerc2");
    if (!first || !second) return;
    constexpr int aboveButton = 9, edgeOfPaper = 3; // which stays
    const int top = first->Top - aboveButton - edgeOfPaper, height = second->Top - first->Top;
    const int used = GameStates.IsInState(stMinistryIndus) ? OffersInHalf : std::clamp(offers, 1, OffersInHalf);
    Root->SetFold({top + used * height, (OffersInHalf - used) * height});
}

/// Each half of the table tells what stands in it: our own goods are sold, those of others bought.
void TGUILandTradeBox::FillHeads(const std::vector<TOffer>& offers) const {
    constexpr struct {
        std::string_view Offer, Deal;
    } either = {"strGUILTB_HeadOffer", "strGUILTB_HeadDeal"}, selling = {"strGUILTB_HeadLeft", "strGUILTB_HeadSell"},
      buying = {"strGUILTB_HeadSellers", "strGUILTB_HeadBuy"};
    for (int row = 0; row < VisibleOffers; row += OffersInHalf) {
        bool sells = false, buys = false;
        const int first = Root->ScrollPos + row, end = std::min(first + OffersInHalf, CountOf(offers));
        for (int entry = first; entry < end; ++entry) (offers[entry].IsOwn ? sells : buys) = true;
        const auto& heads = sells == buys ? either : sells ? selling : buying;
        for (const std::string_view head : {"lbHeadGood", "lbHeadOffer", "lbHeadDeal"})
            SetVisible(Concat(head, row + 1), first < end || (row == 0 && head == "lbHeadGood"));
        SetText(Concat("lbHeadOffer", row + 1), GetLocalString(heads.Offer));
        SetText(Concat("lbHeadDeal", row + 1), GetLocalString(heads.Deal));
    }
}

void TGUILandTradeBox::FillHead(const TTradeAreaInfo& market) const {
    Dataset[AreaSlot] = market.Name;
    Dataset[LinkSlot] = LinkText(GameSim->PlayerFaction->GetTradeAreaState(market.AreaUID));
}

/// Their names stand beside the flags where there is room for all.
void TGUILandTradeBox::FillNations(const TTradeAreaInfo& market) const {
    auto *heading = Find<TZekLabel>("lbNations"), *orders = Find<TZekLabel>("lbOrders");
    if (!heading || !orders) return;
    constexpr int afterFlag = 5, afterName = 11, afterLoneFlag = 4;
    const std::vector<TFaction*> nations = ListNations(market);
    SetVisible("lbNations", !nations.empty());
    const int start = heading->Left + GetWidthOfText(*heading) + afterName;
    for (const bool isNamed : {true, false}) {
        int left = start;
        for (int place = 0; place < MostNations; ++place) {
            const TFaction* nation = place < CountOf(nations) ? nations[place] : nullptr;
            Dataset[NationSlot + place] = nation ? nation->GetMiniFlagImage() : NoPicture;
            auto* flag = Find<TZekImage>(Concat("imgNation", place + 1));
            auto* name = Find<TZekLabel>(Concat("lbNation", place + 1));
            if (!flag || !name) continue;
            flag->SetHint(nation ? nation->GetName() : "");
            name->SetCaption(nation && isNamed ? nation->GetShortName() : "");
            if (!nation) continue;
            flag->Left = left;
            left += FlagWidth + (isNamed ? afterFlag : afterLoneFlag);
            name->Left = left;
            if (isNamed) left += GetWidthOfText(*name) + afterName;
        }
        if (left <= orders->Left + orders->Width - GetWidthOfText(*orders)) return;
    }
}

/// Where only we sell, nothing is said of buying.
void TGUILandTradeBox::FillOrders(const TTradeAreaInfo& market, const std::vector<TOffer>& offers) const {
    const bool onlyWeSell = !offers.empty() && std::ranges::all_of(offers, &TOffer::IsOwn);
    const TFaction& player = *GameSim->PlayerFaction;
    const int cost = GetCostOfPurchases(player), capital = player.GetBalanceValue(AssetMerchandise[Asset::Capital]);
    SetText("lbPayment", CanTrade && !HasBuyers ? DescribeNoBuyers(market)
                                                : GetLocalString(!CanTrade    ? "strGUILTB_CantBuy"
                                                                 : onlyWeSell ? "strGUILTB_Earnings"
                                                                              : "strGUILTB_Payment"));
    SetText("lbOrders", onlyWeSell && cost == 0 ? GetLocalString("strGUILTB_NoSellers")
                                                : FormatLocal(GetLocalString("strGUILTB_Orders"), {cost, capital}));
    if (auto* label = Find<TZekLabel>("lbOrders")) label->FontColor = cost > capital ? BadTextColor : MutedColor;
}

/// The harbours stand at the right edge.
void TGUILandTradeBox::FillJumps(const TTradeAreaInfo& market) {
    const bool isFirstStyle = GameSim->PlayerFaction->GetFacStyle() == 1;
    const std::string_view none = isFirstStyle ? "Trade_NoJump4_OFF.png" : "Trade_NoJump3_OFF.png";
    const std::string ship = Concat("Trade_JumpIcon", isFirstStyle ? 1 : 2);
    const int firstUsed = JumpPlaces - std::min(CountOf(market.MTBRegions), JumpPlaces);
    for (int place = 0; place < JumpPlaces; ++place) {
        const auto& [name, picture] = Jumps[place];
        auto* button = Find<TZekGraphicButton>(Concat("btnJump", place + 1));
        if (button) {
            button->Tag = NoUID;
            button->OnClick = nullptr;
            button->SetHint("");
        }
        if (place < firstUsed) {
            const bool tellsOfNone = place + 1 == JumpPlaces;
            SetText(Concat("lbShow", place + 1), "");
            Dataset[name] = tellsOfNone ? GetLocalString("$strGUILTB_NoJump") : "";
            Dataset[picture] = tellsOfNone ? none : NoPicture;
            continue;
        }
        const TRegionDef& region = *RegionDefs.Get(market.MTBRegions[place - firstUsed]);
        Dataset[name] = region.Name;
        SetText(Concat("lbShow", place + 1), GetLocalString("strGUILTB_Show"));
        Dataset[picture] = Concat(ship, "_OFF.png;", ship, "_ON.png;", ship, "_HL.png");
        if (!button) continue;
        button->Tag = region.UID;
        button->SetHint(FormatLocal(GetLocalString("strGUILTB_Jump"), {region.Name}));
        OnClick(*button, [&region] {
            GameStates.ShowOnMap(region);
            Display().PlaySound("$sndToHarbor");
        });
    }
}

// --- Rows

void TGUILandTradeBox::ClearRow(int row) const {
    for (const int slot : {StateSlot, SellerSlot, DurationSlot, GoodSlot}) Dataset[slot + row] = NoPicture;
    for (const int slot : {QuantitySlot, DealSlot, PriceSlot}) Dataset[slot + row].clear();
    for (const std::string_view name : {"lbGood", "lbOwn", "lbWay"}) SetText(Concat(name, row + 1), "");
    for (const std::string_view name : {"btnLeft", "btnRight"}) SetVisible(Concat(name, row + 1), false);
    for (const std::string_view name : {"imgSeller", "imgState", "lbOwn", "lbDeal", "lbWay"})
        SetHint(Concat(name, row + 1), "");
    for (const std::string_view name : {"imgBuySell", "imgMerc"})
        if (auto* button = Find<TZekGraphicButton>(Concat(name, row + 1))) {
            button->Tag = NoUID;
            button->OnClick = nullptr;
            button->SetHint("");
        }
}

void TGUILandTradeBox::FillRow(int row, const TOffer& offer) {
    const TEcoResourceInfos* deal = FindDeal(offer.Good->UID, offer.IsOwn);
    const int agreed = deal ? deal->Qty : 0;
    Dataset[StateSlot + row] = agreed > 0 ? "Trade_Box_TransacON.png" : "Trade_Box_TransacOFF.png";
    Dataset[SellerSlot + row] = offer.Seller->GetMiniFlagImage();
    Dataset[QuantitySlot + row] = WriteFigure(offer.IsOwn ? std::max(offer.Quantity - agreed, 0) : offer.Quantity);
    Dataset[DealSlot + row] = WriteFigure(agreed);
    Dataset[PriceSlot + row] = Concat(FormatLocal(GetLocalString("strGUILTB_Price"), {offer.Price}),
                                      deal && deal->PriceMarkup ? " + 25%" : "");
    SetText(Concat("lbGood", row + 1), GetLocalString(offer.Good->DisplayName));
    ShowUse(row, offer, deal);
    SetText(Concat("lbWay", row + 1), DescribeWay(offer, deal));
    SetHint(Concat("imgSeller", row + 1), offer.Seller->GetName());
    SetHint(Concat("imgState", row + 1),
            agreed > 0 ? GetLocalString(offer.IsOwn ? "strGUILTB_IsSold" : "strGUILTB_IsBought") : "");
    ShowDeal(row, offer, deal);
    ShowGood(row, offer, deal);
    BindAmounts(row, offer, agreed);
}

std::string TGUILandTradeBox::DescribeWay(const TOffer& offer, const TEcoResourceInfos* deal) const {
    if (offer.IsOwn && !HasBuyers) return deal ? GetLocalString("strGUILTB_InVain") : "";
    if (offer.IsOwn && !offer.HasBuyer) return GetLocalString("strGUILTB_Unwanted");
    if (offer.IsOwn && !deal)
        return offer.Wanted == 0 ? GetLocalString("strGUILTB_Spent")
                                 : FormatLocal(GetLocalString("strGUILTB_Wanted"), {offer.Wanted});
    if (!deal) return "";
    return GetLocalString(
        Concat(offer.IsOwn ? "strGUILTB_Sell" : "strGUILTB_Buy", deal->IsOnce() ? "Once" : "Lasting"));
}

/// Whoever sells what his own works need is warned: they are fed from what the market leaves.
void TGUILandTradeBox::ShowUse(int row, const TOffer& offer, const TEcoResourceInfos* deal) const {
    const std::string name = Concat("lbOwn", row + 1);
    constexpr int soon = 3;
    const bool runsShort = offer.ShortIn > 0, isSoon = runsShort && offer.ShortIn <= soon;
    if (auto* label = Find<TZekLabel>(name)) label->FontColor = isSoon ? InkWarningColor : PaperRimColor;
    if (!offer.IsOwn) {
        SetText(name, DescribeOwned(GameSim->PlayerFaction->GetBalanceValue(offer.Good->UID)));
        return SetHint(name, "");
    }
    const int turn = GameSim->CurrentTurn + offer.ShortIn;
    if (offer.ShortIn == 1)
        SetText(name, FormatLocal(GetLocalString("strGUILTB_Short"), {offer.Needed}));
    else if (runsShort && offer.ShortIn < TurnsPerYear)
        SetText(name, FormatLocal(GetLocalString("strGUILTB_ShortBy"), {TurnNameText(turn)}));
    else
        SetText(name, DescribeUse(offer.Used, offer.Missing, offer.Needed, AreaUID));
    std::string hint =
        FormatLocal(GetLocalString("strGUILTB_Share"), {GetLocalString(offer.Good->DisplayName), offer.Stock,
                                                        offer.Quantity + offer.Used - offer.Stock, offer.Used});
    if (runsShort)
        hint += Concat("\xA7\xA7", deal->IsOnce() ? GetLocalString("strGUILTB_ShortNext")
                                                  : FormatLocal(GetLocalString("strGUILTB_ShortInTime"),
                                                                {TurnDateLabel(turn, WithComma::No)}));
    SetHint(name, hint);
}

void TGUILandTradeBox::ShowDeal(int row, const TOffer& offer, const TEcoResourceInfos* deal) {
    const bool isOnce = deal && deal->IsOnce();
    const std::string picture = isOnce ? "Transaction_Duration1.png" : "Transaction_Permanent.png";
    const bool answers = offer.IsOwn || CanTrade, mayFall = deal && offer.IsOwn && !isOnce;
    Lines hints;
    if (offer.IsOwn && HasBuyers && offer.Wanted == 0 && !(deal && offer.HasBuyer))
        hints.push_back(GetLocalString(offer.HasBuyer ? "strGUILTB_SpentHint" : "strGUILTB_UnwantedHint"));
    if (deal && offer.IsOwn && offer.Wanted > 0 && deal->CountTurnsHosted() == 0)
        hints.push_back(GetLocalString("strGUILTB_SeenNext"));
    if (mayFall) hints.push_back(GetLocalString("strGUILTB_OfferFalls"));
    for (const std::string_view name : {"lbDeal", "lbWay"}) SetHint(Concat(name, row + 1), Join(hints, "\xA7"));
    Dataset[DurationSlot + row] =
        deal ? FourTimes(answers ? picture : GreyPicture(picture), White) : std::string(NoPicture);
    auto* button = Find<TZekGraphicButton>(Concat("imgBuySell", row + 1));
    if (!button) return;
    button->Tag = offer.Good->UID;
    button->OnClick = nullptr;
    button->SetHint(deal ? DescribeDuration(*deal) : "");
    if (deal && answers)
        OnClick(*button, [this, uid = offer.Good->UID, isOwn = offer.IsOwn] { SwitchDuration(uid, isOwn); });
}

/// Where we offer more than we can spare, a click on our own good takes back what is too much.
void TGUILandTradeBox::ShowGood(int row, const TOffer& offer, const TEcoResourceInfos* deal) {
    const std::string& picture = offer.Good->ImageMedium;
    Dataset[GoodSlot + row] =
        FourTimes(CanTrade ? picture : GreyPicture(picture), deal && deal->PriceMarkup ? Dear : White);
    auto* button = Find<TZekGraphicButton>(Concat("imgMerc", row + 1));
    if (!button) return;
    button->Tag = offer.Good->UID;
    button->OnClick = nullptr;
    const std::string name = GetLocalString(offer.Good->DisplayName);
    if (!CanTrade) return button->SetHint(GetLocalString("$strGUILTB_CantBuy"));
    const std::string use = !offer.IsOwn         ? GetLocalString("strGUILTB_SetToHighPrice")
                            : offer.ShortIn == 0 ? ""
                                                 : FormatLocal(GetLocalString("strGUILTB_OfferSpare"), {offer.Spare});
    button->SetHint(use.empty() ? name : Concat(name, "\xA7", use));
    if (!offer.IsOwn)
        OnClick(*button, [this, uid = offer.Good->UID] { SwitchHighPrice(uid); });
    else if (offer.ShortIn > 0)
        OnClick(*button, [this, order = TOrder{offer.Good->UID, offer.Total, true}, tooMuch = deal->Qty - offer.Spare] {
            ChangeAmount(order, -tooMuch);
        });
}

void TGUILandTradeBox::BindAmounts(int row, const TOffer& offer, int agreed) {
    constexpr int everythingLess = 10000, everythingMore = 500;
    const struct {
        std::string_view Name, OwnHint, OtherHint;
        int Sign, Everything;
    } buttons[] = {
        {"btnLeft", "$strGUILTB_KeepMore", "$strGUILTB_BuyLess", -1, everythingLess},
        {"btnRight", "$strGUILTB_SellMore", "$strGUILTB_BuyMore", 1, everythingMore},
    };
    for (const auto& [name, ownHint, otherHint, sign, everything] : buttons) {
        auto* button = Find<TZekGraphicButton>(Concat(name, row + 1));
        if (!button) continue;
        button->Show();
        button->HintWhenDisabled = true;
        const bool changes = sign < 0 ? agreed > 0 : agreed < offer.Total;
        const bool answers = CanTrade && changes;
        answers ? button->ShowNormal() : button->ShowDisabled();
        button->Tag = offer.IsOwn ? offer.Good->UID : -offer.Good->UID;
        if (CanTrade && !changes && sign > 0)
            button->SetHint(FormatLocal(GetLocalString(offer.IsOwn ? "strGUILTB_NoneLeft" : "strGUILTB_NobodySells"),
                                        {GetLocalString(offer.Good->DisplayName)}));
        else
            button->SetHint(GetLocalString(!CanTrade ? "$strGUILTB_CantBuy" : offer.IsOwn ? ownHint : otherHint));
        button->OnClick = nullptr;
        if (CanTrade)
            OnClick(*button, [this, order = TOrder{offer.Good->UID, offer.Total, offer.IsOwn}, sign = sign,
                              everything = everything] { ChangeAmount(order, sign * AmountByKeys(everything)); });
    }
}

// --- Orders

TEcoResourceInfos* TGUILandTradeBox::FindDeal(int merchUID, bool isOwn) const {
    const TFaction& player = *GameSim->PlayerFaction;
    return isOwn ? player.FindSellOffer(AreaUID, merchUID) : player.FindBuyRequest(AreaUID, merchUID);
}

void TGUILandTradeBox::ChangeAmount(const TOrder& order, int amount) {
    TFaction& player = *GameSim->PlayerFaction;
    const TEcoResourceInfos* deal = FindDeal(order.MerchUID, order.IsSale);
    // There may be less on offer than when the deal was made.
    if (amount > 0) amount = std::clamp(order.Offered - (deal ? deal->Qty : 0), 0, amount);
    if (order.IsSale)
        player.ChangeResourceSold(AreaUID, order.MerchUID, amount, MarketPrice, CapOffers::No);
    else
        player.ChangeResourceBought(AreaUID, order.MerchUID, amount, MarketPrice, ForceRequest::No);
    PlayTick();
    if (auto* balance = Window<TGUIAssetsBalance>) balance->Reset();
    UpdateAfterOrder();
}

void TGUILandTradeBox::SwitchDuration(int merchUID, bool isOwn) {
    using Infos = TEcoResourceInfos;
    if (Infos* deal = FindDeal(merchUID, isOwn)) {
        const int turnsHosted = isOwn && deal->CountTurnsHosted() == 0 ? 0 : 1; // a bid need not be seen first
        deal->SetTurnsLeft((deal->IsOnce() ? Infos::Lasting : Infos::OnceUnseen) - turnsHosted);
    }
    UpdateAfterOrder();
}

void TGUILandTradeBox::SwitchHighPrice(int merchUID) {
    if (TEcoResourceInfos* deal = FindDeal(merchUID, false)) deal->PriceMarkup = !deal->PriceMarkup;
    PlayTick();
    UpdateAfterOrder();
}
