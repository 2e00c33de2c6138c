// Markets and seas, played in the real program, and what the host makes of the orders.
#include "commands/UPanelSlots.h"
#include "commands/UScreen.h"
#include "commands/states/OpenWindows.h"
#include "commands/states/UGameStates.h"
#include "factions/UFactionHistory.h"
#include "factions/economy/UEconomy.h"
#include "foundation/display/URenderInfos.h"
#include "gui/UZekButton.h"
#include "host/UHost.h"
#include "rules/UMerchandise.h"
#include "support/screen/Commander.h"
#include "support/screen/Seen.h"
#include "support/world/World.h"

namespace {

constexpr int OfferPlaces = 12;

class Merchant : public Commander {
public:
    Merchant() : Commander({1366, 768}) { Start(); }

    void OpenMarket(const std::string& region) {
        LookAt(Region(region));
        Point(Region(region));
        Wait(2);
        Press("H");
        WaitFor("GUILandTradeBox");
        Wait(2);
    }
    /// In the place that shows the good.
    void ClickOffer(std::string_view button, std::string_view good) { Click(FindOffer(button, good)); }
    bool IsGrey(std::string_view button, std::string_view good) {
        return Get<TZekGraphicButton>(FindOffer(button, good)).IsShownDisabled();
    }
    static std::string FindOffer(std::string_view button, std::string_view good) {
        for (int place = 1; place <= OfferPlaces; ++place)
            if (Get<TZekGraphicButton>(Concat("GUILandTradeBox.imgMerc", place)).Tag == Id(good))
                return Concat("GUILandTradeBox.", button, place);
        throw std::runtime_error(Concat(good, " is not offered"));
    }
    /// On the first day, when the host has read all orders.
    void Host(const std::function<void()>& change) {
        Press("Ctrl+F9");
        const int turn = GameSim->CurrentTurn;
        WaitUntil("the first day", [] { return GameSim->Host->Day > 0; }, 8000);
        change();
        WaitUntil("the next turn", [&] { return GameSim->CurrentTurn > turn && !IsHosting(); }, 8000);
    }
};

int AreaOf(std::string_view name) {
    return Id(Concat("area", name));
}

TEST(Trade, WhatIsSoldAndBoughtInMarketsChangesHands) {
    Merchant p;
    const int coal = Id("merCoal"), home = AreaOf("Westland"), abroad = AreaOf("Heartland");
    // The host holds the markets before the first day: this is for the next turn.
    p.Host([&] { Nation("ORM").ChangeResourceBought(home, coal, 19, MarketPrice, ForceRequest::Yes); });

    p.LookAt(Player::Region("Grainheart"));
    const std::string before = SavedGameText();
    Lines texts;
    for (int time = 0; time < 10; ++time) {
        p.OpenMarket("Grainheart");
        const Lines now = p.Texts("GUILandTradeBox");
        if (time > 0) EXPECT_EQ(now, texts);
        texts = now;
        p.Press("Escape");
        p.Wait(2);
    }
    EXPECT_TRUE(SavedGameText() == before) << "looking changes nothing";

    p.Press("B");
    p.Click("GUIAssetsBalance.btnMarket");
    p.WaitFor("GUILandTradeBox");
    EXPECT_EQ(p.Texts("GUILandTradeBox"), texts) << "that of our capital";
    p.Press("Escape");
    p.OpenMarket("Dustmarket");
    p.Press("B");
    p.Click("GUIAssetsBalance.btnMarket");
    p.Wait(2);
    EXPECT_EQ(p.Texts("GUILandTradeBox"), texts) << "in place of a foreign one";
    p.Press("Escape");
    p.Wait(2);
    p.Press("F4");
    p.Click("GUIMinistryIndustry.btnMarket");
    p.WaitFor("GUILandTradeBox");
    p.Click("GUILandTradeBox.btnJump3");
    p.Wait(2);
    EXPECT_FALSE(IsLargeWindowOpen()) << "the ministry would cover the sea that it shows";

    // From the stocks, with the keys; never more than there is.
    const auto sold = [&](std::string_view good) {
        const TEcoResourceInfos* offer = GameSim->PlayerFaction->FindSellOffer(home, Id(good));
        return offer ? offer->Qty : 0;
    };
    p.OpenMarket("Grainheart");
    const auto tell = [](std::string_view label) { return TextOf(Merchant::FindOffer(label, "merCoal")); };
    const int stock = GameSim->PlayerFaction->GetResource(coal), output = 19;
    // Works are fed before anything is sold.
    const int used = GameSim->PlayerFaction->GetStructuresUpkeep(NoUID).GetValue(coal);
    EXPECT_GT(used, 0);
    EXPECT_EQ(tell("lbOffered"), std::to_string(stock - used + output));
    EXPECT_EQ(tell("lbOwn"), Concat("our works use ", used));
    EXPECT_THAT(tell("lbWay"), testing::StartsWith("others want "));
    p.Press("Escape");
    TFaction& player = *GameSim->PlayerFaction;
    player.ChangeResource(coal, -stock);
    p.OpenMarket("Grainheart");
    EXPECT_EQ(tell("lbOwn"), "idle works need 6");
    p.Press("Escape");
    player.ChangeResource(coal, stock);
    const int railway = Id("stcRailway"), site = Rgn("Sandstep");
    const int needed = player.GetStructureCost(railway, site, CountNewOne::Yes).Coal;
    ASSERT_TRUE(player.BuildStructure(railway, site, GenName, BuildEffects::Skip, CheckFirst::No, 0, 1));
    p.OpenMarket("Grainheart");
    EXPECT_EQ(tell("lbOffered"), std::to_string(stock - needed - used + output)) << "what is built with can't be sold";
    p.Hold("Shift");
    p.ClickOffer("btnRight", "merCoal");
    p.ClickOffer("btnRight", "merCoal");
    p.Hold("");
    p.ClickOffer("btnLeft", "merCoal");
    EXPECT_EQ(sold("merCoal"), 19);
    EXPECT_THAT(Get<TZekLabel>(Merchant::FindOffer("lbWay", "merCoal")).Hint, testing::HasSubstr("only next turn"));
    EXPECT_EQ(tell("lbOwn"), "short by November") << "they use more than we make besides";
    p.Hold("Shift");
    for (int time = 0; time < 3; ++time) p.ClickOffer("btnRight", "merCoal");
    EXPECT_EQ(tell("lbOwn"), "short by April");
    for (int time = 0; time < 3; ++time) p.ClickOffer("btnLeft", "merCoal");
    p.Hold("Ctrl+Shift");
    p.ClickOffer("btnRight", "merFish");
    EXPECT_GT(sold("merFish"), 0);
    EXPECT_LT(sold("merFish"), 100);
    EXPECT_TRUE(p.IsGrey("btnRight", "merFish")) << "there is no more";
    EXPECT_FALSE(p.IsGrey("btnRight", "merCoal"));
    p.ClickOffer("btnLeft", "merFish");
    EXPECT_EQ(sold("merFish"), 0);

    // The forces need equipment each turn.
    p.ClickOffer("btnRight", "merGoods");
    const auto tellOfGoods = [] { return TextOf(Merchant::FindOffer("lbOwn", "merGoods")); };
    EXPECT_EQ(tellOfGoods(), "short by April");
    const int all = sold("merGoods");
    p.ClickOffer("imgMerc", "merGoods");
    EXPECT_THAT(tellOfGoods(), testing::MatchesRegex("our forces use [1-9]"));
    EXPECT_GT(sold("merGoods"), 0);
    EXPECT_LT(sold("merGoods"), all);
    p.ClickOffer("btnLeft", "merGoods");
    p.Hold("");
    p.ClickOffer("imgBuySell", "merCoal");
    p.Wait(2);
    EXPECT_EQ(tell("lbOwn"), Concat("our works use ", used)) << "there is enough to sell once";
    p.Screenshot("trade-sell");
    p.Press("Escape");
    const auto traded = [&] {
        int sum = 0;
        for (int turn = 0; turn <= GameSim->CurrentTurn; ++turn)
            sum += GameSim->PlayerFaction->History->GetOverTurnsData(Stat::Traded + coal, turn);
        return sum;
    };
    EXPECT_EQ(traded(), 0);
    // Enough for all who bid.
    p.Host([&] {
        Nation("MRV").ChangeResource(coal, 2000);
        Nation("MRV").ChangeResourceSold(abroad, coal, 500, MarketPrice, CapOffers::No);
    });
    EXPECT_LT(traded(), 0);
    EXPECT_EQ(sold("merCoal"), 0) << "it was for one turn";

    p.OpenMarket("Dustmarket");
    p.Hold("Shift");
    p.ClickOffer("btnRight", "merCoal");
    p.Hold("");
    p.ClickOffer("imgMerc", "merCoal");
    p.Wait(2);
    p.Screenshot("trade-buy");
    p.Press("E");
    p.Wait(2);
    EXPECT_THAT(Screen.Status.Text, testing::HasSubstr("wait until this window is closed"));
    const TEcoResourceInfos* request = GameSim->PlayerFaction->FindBuyRequest(abroad, coal);
    ASSERT_TRUE(request);
    EXPECT_EQ(request->Qty, 10);
    EXPECT_TRUE(request->PriceMarkup);
    EXPECT_THAT(p.Texts("GUILandTradeBox"), testing::Contains(testing::ContainsRegex("Our purchases: [1-9]0 of ")));
    const int sales = traded();
    p.EndTurn(); // from where he is
    EXPECT_GT(traded(), sales);
}

TEST(Trade, WhatThisTurnsOrdersTakeIsNotLeftForPurchases) {
    Merchant p;
    const int capital = AssetMerchandise[Asset::Capital], stock = GameSim->PlayerFaction->GetResource(capital);
    p.Press("F4");
    p.WaitFor("GUIMinistryIndustry");
    constexpr int merchantsLoan = 4, price = 120;
    Nation("ORM").ChangeResourceSold(AreaOf("Westland"), Id("merCoal"), 9, MarketPrice, CapOffers::No);
    p.Click(Concat("GUIMinistryIndustry.img_ProdOption", merchantsLoan));
    p.Press("Escape");
    p.OpenMarket("Grainheart");
    EXPECT_THAT(p.Texts("GUILandTradeBox"),
                testing::Contains(testing::HasSubstr(Concat("Our purchases: 0 of ", stock - price, " capital"))));
}

TEST(Trade, WhereNoMerchantsGoNothingIsBought) {
    Merchant p;
    Nation("STU").ChangeResourceSold(AreaOf("WildCoast"), Id("merCoffee"), 9, MarketPrice, CapOffers::No);
    p.OpenMarket("Palmreach");
    p.Screenshot("trade-grey");
    EXPECT_THROW(p.ClickOffer("btnRight", "merCoffee"), std::exception) << "it is disabled";
    p.Press("Escape");

    p.LookAt(Player::Region("WesternTradeSea"));
    p.Click({"the mark of its trade", GetSlotUID(PanelSlot::SeaTradeBox)});
    p.WaitFor("GUISeaTradeZone");
    p.Screenshot("trade-sea");
    EXPECT_THAT(p.Texts("GUISeaTradeZone"),
                testing::IsSupersetOf({"Western Trade Sea", "Caldrevin", "Sethuane", "Ormivel"}));
    p.Click("GUISeaTradeZone.btnTradeZone1");
    p.Wait(2);
    EXPECT_FALSE(OpenStates.IsInState(stSeaTradeBox));
    EXPECT_TRUE(Contains(GameSim->ExportedRegions, Rgn("Crownharbour")));
}

} // namespace
