// Filling the page about industry, and its orders.
#include "windows/nation/UGUIMinistryIndustry.h"

#include "commands/UAfterOrder.h"
#include "commands/UClickSounds.h"
#include "drawing/UHintCard.h"
#include "drawing/UPalette.h"
#include "factions/UFactionHistory.h"
#include "factions/diplomacy/UPeaceSettlement.h"
#include "factions/economy/UEcoResources.h"
#include "factions/economy/UEconomy.h"
#include "factions/economy/UMissingMoney.h"
#include "factions/economy/UPopRelease.h"
#include "factions/economy/UStockArrival.h"
#include "factions/economy/UTaxes.h"
#include "foundation/UGuard.h"
#include "foundation/display/UDisplay.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/ULocalize.h"
#include "game/UGameSim.h"
#include "presentation/parts/UOptionTerms.h"
#include "presentation/parts/UStructureTexts.h"
#include "rules/UMerchandise.h"
#include "rules/UStrucDef.h"
#include "settings/USettings.h"
#include "windows/nation/UGUILandTradeBox.h"
#include "windows/nation/UNationWidgets.h"
#include "world/regions/UPopularMood.h"
#include "world/structures/UStructures.h"
#include "world/views/URegion.h"

struct TGUIMinistryIndustry::TFigures {
    TBalance Sites, Various, Next;
    TDoubleList Transactions;
    TFedWorks FedWorks;
};

namespace {

constexpr int MostGoods = 24, GoodsOnTop = 2, TurnsBack = 12, OnBothPages = 999;
constexpr int GoodsOfPage = (MostGoods - GoodsOnTop) / 2;

/// Each half of the table has its own goods. Where there are more than rows, a click on its head turns to them.
struct THalf {
    GoodsPage Page;
    std::string_view Head, Name;
};
constexpr THalf Halves[] = {{GoodsPage::RawResources, "btnCereals", "strIndusRawResources"},
                            {GoodsPage::Manufactures, "btnGoods", "strIndusManufactures"}};

enum Slot { InflationSlot = 1020, TaxSlot = 1038 };
/// Of each figure, the pictures of all goods, and then the numbers.
enum FigureSlot { StockSlot = 780, SitesSlot = 828, TransactionsSlot = 876, VariousSlot = 924, BalanceSlot = 972 };
constexpr std::pair<std::string_view, FigureSlot> Figures[] = {{"img_Stocks", StockSlot},
                                                               {"img_StrCities", SitesSlot},
                                                               {"img_Transaction", TransactionsSlot},
                                                               {"img_Various", VariousSlot},
                                                               {"img_Balance", BalanceSlot}};

struct TTaxBar {
    Tax Kind;
    const char *Name, *Hint;
};
constexpr TTaxBar TaxBars[] = {
    {Tax::Pop, "trk_PopTaxes", "strIndusMinCensus"},
    {Tax::Corp, "trk_CorpTaxes", "strIndusMinCorporate"},
    {Tax::Excise, "trk_ExcisesTaxes", "strIndusMinExcise"},
    {Tax::Tariff, "trk_TariffTaxes", "strIndusMinTariff"},
    {Tax::Income, "trk_IncomeTaxes", "strIndusMinIncome"},
    {Tax::Transport, "trk_TransportTaxes", "strIndusMinMaritime"},
};

/// Which goods a switch turns into others.
struct TConversion {
    const char *Button, *Hint, *Product, *Sound;
};
constexpr TConversion Conversions[] = {
    {"btnConvertFood", "strGUI_MI_FoodSwitch", "*PreservedFood*", "$sndConvertFood"},
    {"btnConvertGold", "strGUI_MI_GoldSwitch", "*MoneyAsset*", "$sndConvertGold"},
    {"btnConvertSupply", "strGUI_MI_SupplySwitch", "*SupplyAsset*", "$sndConvertSupply"},
    {"btnConvertAmmo", "strGUI_MI_AmmoSwitch", "*AmmoAsset*", "$sndConvertAmmo"},
};

/// Those of both pages, as far as there is room above the two halves.
std::vector<const TMerchandise*> ListGoodsOnTop() {
    std::vector<const TMerchandise*> goods;
    for (const TMerchandise* good : Merchandises)
        if (good->DisplayTab == OnBothPages && CountOf(goods) < GoodsOnTop) goods.push_back(good);
    return goods;
}

std::vector<int> ListConverted(const TConversion& conversion) {
    const TMerchandise* product = Merchandises.FindByAttribute(conversion.Product);
    return product ? GameSim->Economy->ListConvertibleMerchandises(product->UID) : std::vector<int>();
}

bool IsConverting(const TConversion& conversion) {
    return std::ranges::any_of(ListConverted(conversion), [](int good) {
        return GameSim->PlayerFaction->GetCurrentConversionPercentage(good) > 0;
    });
}

/// As each does until the player has clicked its switch.
bool IsConvertingInPart(const TConversion& conversion) {
    return IsConverting(conversion) && std::ranges::any_of(ListConverted(conversion), [](int good) {
               return GameSim->PlayerFaction->GetCurrentConversionPercentage(good) <
                      Merchandises.Get(good)->MaxConversionPerc;
           });
}

bool AreFactoriesRunning() {
    return std::ranges::any_of(GameSim->PlayerFaction->ListStructures(), [](const TStructure* structure) {
        return structure->GetDef().IsFarmMineOrIndustry() && structure->IsBuilt() && structure->IsActive();
    });
}

// --- What the hints tell

std::string Line(std::string_view key, std::initializer_list<TLocalArgument> numbers = {}) {
    std::vector<std::string> marked;
    for (const TLocalArgument& number : numbers) marked.push_back("@" + number.Text);
    return Concat("\xA7", FormatLocal(GetLocalString(key), marked));
}

/// Of each of the last turns, the sum of what the statistics count with their signs.
std::string TellHistory(std::initializer_list<std::pair<int, int>> stats, std::string_view key) {
    std::string text;
    for (int back = TurnsBack; back > 0; --back)
        if (const int turn = GameSim->CurrentTurn - back; turn >= GameSim->StartTurn) {
            int sum = 0;
            for (const auto& [stat, sign] : stats)
                sum += sign * GameSim->PlayerFaction->History->GetOverTurnsData(stat, turn);
            text +=
                Concat("\xA7", FormatLocal(GetLocalString(key), {TurnDateLabel(turn, WithComma::No), MarkNumber(sum)}));
        }
    return text;
}

std::string TellStock(int good) {
    const int changed =
        GameSim->PlayerFaction->History->GetOverTurnsData(Stat::ChangeByEvents + good, GameSim->CurrentTurn - 1);
    const std::string pastTurns = TellHistory({{Stat::StockAtStart + good, 1}}, "strIndusStock3");
    return Concat(Line("strIndusStock1"), pastTurns.empty() ? "" : Line("strIndusStock4") + pastTurns,
                  changed != 0 ? Line("strIndusStock2", {changed}) : "");
}

std::string TellSites(int good, const TBalance& sites, const TFedWorks& fed) {
    std::string text = Concat(Line("strIndusStruc1", {sites.Income.GetValue(good)}),
                              Line("strIndusStruc2", {sites.Costs.GetValue(good)}));
    const std::vector<TStructure*> producers = GameSim->PlayerFaction->GetStructuresUsingMerch(good);
    if (producers.empty()) return text;
    text += Line("strIndusStruc3");
    for (const TStructure* site : producers) {
        const char* key = fed.Runs(*site) ? "strIndusStruc4" : "strIndusStruc5";
        text += Concat("\xA7", FormatLocal(GetLocalString(key), {site->Name, site->GetRegion()->GetName(),
                                                                 site->BuildOutputList().GetValue(good)}));
    }
    if (CountTurnsToNewMoods(GameSim->CurrentTurn) == 0) text += Line("strIndusNewMoods"); // chance decides
    return text + Line("strIndusStruc6");
}

std::string TellTransactions(const TMerchandise& good) {
    const bool isCapital = good.UID == AssetMerchandise[Asset::Capital];
    if (!good.CanTrade && !isCapital) return Line("strIndusNotTraded");
    const std::string pastTurns =
        isCapital
            ? TellHistory({{Stat::MoneyEarnedBySales, 1}, {Stat::MoneySpentOnPurchases, -1}}, "strIndusTransacHistory")
            : TellHistory({{Stat::Traded + good.UID, 1}}, "strIndusTransacHistory");
    return Concat(Line(isCapital ? "strIndusTransacCapital" : "strIndusTransac1"),
                  Line("strIndusTransac2", {GameSim->ForecastSalesPercent}), Line("strIndusTransacNew"),
                  Line("strIndusTransac3", {GameSim->ForecastPurchasesPercent}),
                  pastTurns.empty() ? "" : Line("strIndusTransacPast") + pastTurns);
}

/// In points of the nation's contentment.
std::string WriteTaxMood(const TFaction& nation, Tax tax, int band) {
    const int hundredths = -Round(100 * ForecastTaxBurden(nation, tax, band));
    return Concat(hundredths > 0 ? "+" : "", FormatFixed(hundredths / 100.0, 2));
}

/// Of those that are collected every few months. The others depend on what is sold.
std::string TellTaxYield(const TFaction& nation, Tax tax) {
    const TPopTaxRevenue revenue = nation.GetPopTaxRevenue();
    const int yield = tax == Tax::Pop         ? revenue.NationalCensus + revenue.ColonialCensus
                      : tax == Tax::Income    ? revenue.NationalIncome + revenue.ColonialIncome
                      : tax == Tax::Transport ? nation.GetMaritimeTaxRevenue()
                                              : 0;
    return yield > 0 ? Line("strIndusTaxYield", {yield}) : "";
}

std::string TellTaxMoods(const TFaction& nation, Tax tax) {
    const int most = nation.GetMaxTax(tax);
    return Line("strIndusTaxMoods",
                {WriteTaxMood(nation, tax, 0), GetHighestRateOfBand(most, 0), WriteTaxMood(nation, tax, 1),
                 GetHighestRateOfBand(most, 1), WriteTaxMood(nation, tax, 2)});
}

/// The items of the balance that a good can have, each with its text.
std::string TellItems(int good) {
    constexpr std::pair<TDoubleList TBalanceDetails::*, const char*> items[] = {
        {&TBalanceDetails::IntrinsicProd, "strIndusVarious4"},
        {&TBalanceDetails::PopNationalMarket, "strIndusVarious5"},
        {&TBalanceDetails::PopColonialMarket, "strIndusVarious6"},
        {&TBalanceDetails::ActorsCosts, "strIndusVarious7"},
        {&TBalanceDetails::UnitRequests, "strIndusVarious8"},
        {&TBalanceDetails::StrucRequests, "strIndusVarious9"},
        {&TBalanceDetails::StrucUpgrades, "strIndusVarious10"},
        {&TBalanceDetails::Conversions, "strIndusVarious11"},
        {&TBalanceDetails::Research, "strIndusVarious12"},
        {&TBalanceDetails::Wastage, "strIndusVarious27"},
        {&TBalanceDetails::DecisionCosts, "strIndusVarious28"},
        {&TBalanceDetails::ShipRepairs, "strIndusVarious31"},
    };
    std::string text;
    for (const auto& [item, key] : items)
        if (const int amount = (GameSim->PlayerFaction->Economy.BalanceDetails.get()->*item).GetValue(good))
            text += Line(key, {amount});
    return text;
}

/// What only money, capital, fuel and manufactured goods have.
std::string TellTotals(int good) {
    struct TTotal {
        int Asset;
        int TBalanceDetails::* Amount;
        const char* Key;
    };
    constexpr TTotal totals[] = {
        {Asset::Money, &TBalanceDetails::CensusTax, "strIndusVarious13"},
        {Asset::Money, &TBalanceDetails::IncomeTax, "strIndusVarious14"},
        {Asset::Money, &TBalanceDetails::CorporateTax, "strIndusVarious15"},
        {Asset::Money, &TBalanceDetails::ExciseTax, "strIndusVarious16"},
        {Asset::Money, &TBalanceDetails::TariffTax, "strIndusVarious17"},
        {Asset::Money, &TBalanceDetails::MaritimeTax, "strIndusVarious18"},
        {Asset::Money, &TBalanceDetails::UpkeepMoney, "strIndusVarious19"},
        {Asset::Money, &TBalanceDetails::ColonialUpkeep, "strIndusVarious20"},
        {Asset::Capital, &TBalanceDetails::NatTotal, "strIndusVarious21"},
        {Asset::Capital, &TBalanceDetails::ColTotal, "strIndusVarious22"},
        {Asset::Capital, &TBalanceDetails::TransportFees, "strIndusVarious23"},
        {Asset::Coal, &TBalanceDetails::CoalPower, "strIndusVarious24"},
        {Asset::Oil, &TBalanceDetails::OilPower, "strIndusVarious25"},
        {Asset::Mfg, &TBalanceDetails::UpkeepMfg, "strIndusVarious26"},
        {Asset::Capital, &TBalanceDetails::BusinessmenCapital, "strIndusVarious29"},
    };
    std::string text;
    for (const TTotal& total : totals)
        if (const int amount = GameSim->PlayerFaction->Economy.BalanceDetails.get()->*total.Amount;
            good == AssetMerchandise[total.Asset] && amount != 0)
            text += Line(total.Key, {amount});
    if (good == AssetMerchandise[Asset::Capital] && GameSim->CurrentTurn == GameSim->StartTurn)
        text += Line("strIndusFreightLater"); // the forecast goes by last month's
    if (const int due = good == AssetMerchandise[Asset::Money] ? GetReparationsDue(*GameSim->PlayerFaction) : 0)
        text += Line("strIndusVarious30", {due});
    return text;
}

bool IsBoughtByPeople(const TMerchandise& good) {
    return good.Kind >= MerchKind::Food && good.Kind <= MerchKind::Luxury;
}

std::string TellPeople(const TMerchandise& good, int released) {
    if (!IsBoughtByPeople(good)) return {};
    constexpr const char* keys[] = {"strGUIComm_FoodGroup", "strGUIComm_GoodsGroup", "strGUIComm_LuxGroup"};
    const TFaction& player = *GameSim->PlayerFaction;
    const auto& needs = player.Population.Needs.Total;
    return Concat("\xA7",
                  Line(keys[good.Kind], {needs[PopMarket::National][good.Kind] + needs[PopMarket::Colonial][good.Kind],
                                         player.SumPopPurchases(NoUID, good.Kind)}),
                  Line("strGUIComm_ChangeSellMerch", {released}));
}

std::string TellVarious(const TMerchandise& good, const TBalance& various, int released) {
    return Concat(Line("strIndusVarious1", {various.Income.GetValue(good.UID)}),
                  Line("strIndusVarious2", {various.Costs.GetValue(good.UID)}), TellItems(good.UID),
                  TellTotals(good.UID), TellPeople(good, released));
}

} // namespace

void TGUIMinistryIndustry::Init() {
    BindScrolling();
    OnClick("btnMarket", TGUILandTradeBox::OpenAtHome);
    SetVisible("btnMarket", HasMarkets());
    BindArrows("btnProdOptionLeft", "btnProdOptionRight", FirstOption);
    for (const auto& [page, head, name] : Halves)
        OnClick(head, [this, page = page] {
            FirstGood[page] += GoodsOfPage;
            PlayTick();
            Update();
        });

    OnClick("btnFactories", [this] {
        const bool on = !AreFactoriesRunning();
        GameSim->PlayerFaction->SetStructuresActive({.Production = true, .Others = on, .SwitchOff = !on});
        Refresh(on ? "$sndActivateStrucs" : "$sndDeactivatestrucs");
    });
    for (const TConversion& conversion : Conversions)
        OnClick(conversion.Button, [this, &conversion] {
            const bool on = !IsConverting(conversion);
            for (const int good : ListConverted(conversion))
                GameSim->PlayerFaction->SetCurrentConversionPercentage(
                    good, on ? Merchandises.Get(good)->MaxConversionPerc : 0);
            Refresh(on ? conversion.Sound : TickSound);
        });

    BindTrack("trk_TransactionSell", [](int percent) { GameSim->ForecastSalesPercent = percent; });
    BindTrack("trk_TransactionBuy", [](int percent) { GameSim->ForecastPurchasesPercent = percent; });
    for (const TTaxBar& bar : TaxBars)
        BindTrack(bar.Name, [tax = bar.Kind](int level) {
            TFaction& player = *GameSim->PlayerFaction;
            // One that nobody may raise yet keeps the level at which it will begin.
            if (const int most = player.GetMaxTax(tax); most > 0) player.SetTax(tax, std::min(level, most));
        });
}

void TGUIMinistryIndustry::Fill() {
    const ScopedValue filling(Filling, true);
    TFaction& player = *GameSim->PlayerFaction;
    player.CalcPopNeeds();
    Released = ForecastMarkets(player);
    player.UpdateBalance(); // sales are expected of what it leaves

    TFigures figures;
    figures.Sites = player.GetProdSitesEconomics();
    figures.FedWorks = ListFedWorks(player);
    figures.Transactions = player.GetExpectedSales(GameSim->ForecastSalesPercent);
    AddAmounts(figures.Transactions, player.GetExpectedPurchases(GameSim->ForecastPurchasesPercent));
    figures.Various = ForecastBalance(player, {.Revenue = true, .CostSide = true});
    // The last one leaves the details that the hints tell.
    figures.Next = ForecastBalance(
        player, {.AddStocks = true, .Revenue = true, .CostSide = true, .ProdSites = true, .Markets = true});
    FillTable(figures);

    SetText("lbRemark", GetLocalString("strIndustryRemark"));
    Dataset[InflationSlot] = WriteFigure(player.GetInflation(), Figure::Percent);
    FillTrades();
    FillTaxes();
    FillSwitches();
    FillOptionRow(IndustryOption);
    player.UpdateBalance();
}

// --- The table

/// What the nation neither has nor makes, buys or needs is left out.
std::vector<const TMerchandise*> TGUIMinistryIndustry::ListGoods(GoodsPage page, const TFigures& figures) {
    const std::vector<const TMerchandise*> onTop = ListGoodsOnTop();
    std::vector<const TMerchandise*> goods;
    for (const TMerchandise* good : Merchandises) {
        const bool isOnPage = good->DisplayTab == OnBothPages ? !Contains(onTop, good) : GetPageOf(*good) == page;
        const auto isIn = [good](const TDoubleList& list) { return list.GetValue(good->UID) != 0; };
        const bool isKnown = GameSim->PlayerFaction->GetResource(good->UID) != 0 || isIn(figures.Sites.Net) ||
                             isIn(figures.Transactions) || isIn(figures.Various.Net) || isIn(figures.Next.Net);
        if (isOnPage && isKnown) goods.push_back(good);
    }
    return goods;
}

void TGUIMinistryIndustry::FillTable(const TFigures& figures) {
    for (int row = 0; row < MostGoods; ++row) ClearGood(row);
    for (int row = 0; const TMerchandise* good : ListGoodsOnTop()) ShowGood(row++, *good, figures);

    for (const auto& [page, head, name] : Halves) {
        const std::vector<const TMerchandise*> goods = ListGoods(page, figures);
        int& first = FirstGood[page];
        const int hidden = std::max(CountOf(goods) - GoodsOfPage, 0);
        first = first >= CountOf(goods) ? 0 : std::min(first, hidden); // the last page is full, too
        const std::string title = GetLocalString(name);
        if (auto* button = Find<TZekGraphicButton>(head))
            button->SetCaption(hidden > 0 ? FormatLocal(GetLocalString("strIndusMoreGoods"), {title, hidden}) : title);
        for (int place = 0; place < GoodsOfPage && first + place < CountOf(goods); ++place)
            ShowGood(GoodsOnTop + 2 * place + page - GoodsPage::RawResources, *goods[first + place], figures);
    }
}

void TGUIMinistryIndustry::WriteFigureOf(int row, std::string_view cell, int slot, std::string_view picture,
                                         const std::string& text) const {
    Dataset[slot + row] = picture;
    Dataset[slot + MostGoods + row] = text;
    SetText(Concat("lb", RowName(cell, row + 1)), text);
}

void TGUIMinistryIndustry::ClearGood(int row) const {
    for (const auto& [cell, slot] : Figures) {
        WriteFigureOf(row, cell, slot, NoPicture, "");
        SetVisible(RowName(cell, row + 1), false);
    }
    SetImage(RowName("imgGood", row + 1), NoPicture);
    SetText(RowName("lbGood", row + 1), "");
    if (row >= GoodsOnTop) SetText(RowName("lbDepots", row + 1), "");
}

void TGUIMinistryIndustry::ShowGood(int row, const TMerchandise& good, const TFigures& figures) {
    const struct {
        std::string_view Cell;
        FigureSlot Slot;
        int Value;
        std::string Hint;
        bool IsChange = true;
    } cells[] = {
        {"img_Stocks", StockSlot, GameSim->PlayerFaction->GetResource(good.UID), TellStock(good.UID), false},
        {"img_StrCities", SitesSlot, figures.Sites.Net.GetValue(good.UID),
         TellSites(good.UID, figures.Sites, figures.FedWorks)},
        {"img_Transaction", TransactionsSlot, figures.Transactions.GetValue(good.UID), TellTransactions(good)},
        {"img_Various", VariousSlot, figures.Various.Net.GetValue(good.UID),
         TellVarious(good, figures.Various, Released.GetValue(good.UID, UsualRelease))},
        {"img_Balance", BalanceSlot, figures.Next.Net.GetValue(good.UID), Line("strIndusBal1") + Line("strIndusBal2"),
         false},
    };
    for (const auto& cell : cells) {
        WriteFigureOf(row, cell.Cell, cell.Slot, good.ImageSmall,
                      cell.IsChange ? WriteCell(cell.Value, Figure::Change) : WriteFigure(cell.Value));
        SetVisible(RowName(cell.Cell, row + 1), true);
        SetHint(RowName(cell.Cell, row + 1), Concat(GetLocalString(good.DisplayName), cell.Hint));
    }
    SetImage(RowName("imgGood", row + 1), good.ImageSmall);
    constexpr int insideRow = 78; // in percent
    if (auto* sign = Find<TZekImage>(RowName("imgGood", row + 1)); sign && row >= GoodsOnTop)
        sign->ScalePercent = insideRow;
    SetText(RowName("lbGood", row + 1), GetLocalString(good.DisplayName));
    // The bars round the map count these.
    const int inDepots = good.UID == AssetMerchandise[Asset::Supply] ? GameSim->PlayerFaction->GetTotalSupplyStock()
                         : good.UID == AssetMerchandise[Asset::Ammo] ? GameSim->PlayerFaction->GetTotalAmmoStock()
                                                                     : 0;
    if (inDepots > 0)
        SetText(RowName("lbDepots", row + 1), FormatLocal(GetLocalString("strIndusInDepots"), {inDepots}));
    BindOrders(row, good);
}

void TGUIMinistryIndustry::BindOrders(int row, const TMerchandise& good) {
    constexpr int releaseStep = 5;
    if (auto* sites = Find<TZekGraphicButton>(RowName("img_StrCities", row + 1))) {
        OnClick(*sites, [this, uid = good.UID] { SwitchSites(uid, Activate::Yes); });
        sites->OnRightClick = MakeEvent([this, uid = good.UID] { SwitchSites(uid, Activate::No); });
    }
    if (auto* various = Find<TZekGraphicButton>(RowName("img_Various", row + 1))) {
        various->OnClick = various->OnRightClick = nullptr;
        if (!IsBoughtByPeople(good)) return;
        OnClick(*various, [this, uid = good.UID] { ReleaseToPeople(uid, releaseStep); });
        various->OnRightClick = MakeEvent([this, uid = good.UID] { ReleaseToPeople(uid, -releaseStep); });
    }
}

void TGUIMinistryIndustry::SwitchSites(int merchUID, Activate activate) {
    const std::vector<TStructure*> sites = GameSim->PlayerFaction->GetStructuresUsingMerch(merchUID);
    if (sites.empty()) return;
    for (TStructure* site : sites) site->UpdateActiveState(activate);
    Refresh(TickSound);
}

void TGUIMinistryIndustry::ReleaseToPeople(int merchUID, int change) {
    constexpr int least = 5;
    const int percent = std::clamp(Released.GetValue(merchUID, UsualRelease) + change, least, MostRelease);
    GameSim->PlayerFaction->Population.PopMarketPercs.SetValue(merchUID, percent);
    Refresh(TickSound);
}

// --- Trades, taxes and switches

void TGUIMinistryIndustry::BindTrack(std::string_view name, std::function<void(int)> action) {
    auto* track = Find<TZekTrackBar>(name);
    if (!track) return;
    track->OnChange = MakeEvent([this, track, action = std::move(action)] {
        if (Filling) return;
        action(track->GetPosition());
        Refresh(TickSound);
    });
}

void TGUIMinistryIndustry::FillTrades() {
    const auto fill = [&](std::string_view name, std::string_view key, int percent) {
        auto* track = Find<TZekTrackBar>(name);
        if (!track) return;
        track->SetPosition(percent);
        SetText(Concat("lbValue", name), WriteFigure(percent, Figure::Percent));
        track->SetHint(FormatLocal(GetLocalString(key), {percent}));
        track->OnHover = [track](TZekDxComponent&) {
            track->SetSecondHint(FormatLocal(GetLocalString("strIndusMinTransacHover"), {track->GetHoverValue()}));
        };
    };
    fill("trk_TransactionSell", "strIndusMinTransacSell", GameSim->ForecastSalesPercent);
    fill("trk_TransactionBuy", "strIndusMinTransacBuy", GameSim->ForecastPurchasesPercent);
}

void TGUIMinistryIndustry::FillTaxes() {
    constexpr TColor colorOfBand[] = {GoodColor, AmberColor, BadColor};
    const TFaction& player = *GameSim->PlayerFaction;
    for (const TTaxBar& bar : TaxBars) {
        const int level = player.GetTax(bar.Kind), most = player.GetMaxTax(bar.Kind);
        Dataset[TaxSlot + static_cast<int>(bar.Kind)] = WriteFigure(level, Figure::Percent);
        if (auto* value = Find<TZekLabel>(Concat("lbValue", bar.Name)))
            value->FontColor = InkOnPaper(colorOfBand[player.GetTaxBand(bar.Kind)]); // its knob can cover the border
        auto* track = Find<TZekTrackBar>(bar.Name);
        if (!track) continue;
        track->SetMin(0);
        track->SetMax(most);
        track->SetPosition(level);
        SetText(Concat("lbMost", bar.Name),
                most > 0 ? WriteFigure(most, Figure::Percent) : GetLocalString("strIndusTaxNotYet"));
        const std::string hint = Concat(FormatLocal(GetLocalString(bar.Hint), {most}), TellTaxYield(player, bar.Kind),
                                        most > 0 ? TellTaxMoods(player, bar.Kind) : "");
        track->SetHint(hint);
        track->SetSecondHint(hint); // beside its knob
    }
}

void TGUIMinistryIndustry::FillSwitches() {
    if (auto* factories = Find<TZekGraphicButton>("btnFactories")) {
        factories->Checked = AreFactoriesRunning();
        factories->SetHint(GetLocalString("strGUI_MI_FactorySwitch"));
    }
    const bool canConvert = GameSim->PlayerFaction->CanConvertMerchandises();
    for (const TConversion& conversion : Conversions) {
        auto* button = Find<TZekGraphicButton>(conversion.Button);
        if (!button) continue;
        button->Show(!ListConverted(conversion).empty());
        button->Checked = canConvert && IsConverting(conversion);
        button->Locked = !canConvert;
        button->HintWhenDisabled = true;
        canConvert ? button->ShowNormal() : button->ShowDisabled();
        const bool inPart = canConvert && IsConvertingInPart(conversion);
        button->SetHint(Concat(GetLocalString(canConvert ? conversion.Hint : "strGUI_MI_NoCapital"),
                               inPart ? "\xA7" + GetLocalString("strGUI_MI_InPart") : ""));
    }
}

void TGUIMinistryIndustry::Refresh(std::string_view sound) {
    Display().PlaySound(sound);
    UpdateAfterOrder();
}
