// National stocks, payment, conversion and wastage.
#include "Nations.h"

#include "rules/UMerchandise.h"

using Stocks = Nations;

TEST_F(Stocks, OnlyLevelsGoBelowOne) {
    const struct {
        const char* Merchandise;
        int Change, Want;
        bool Listed;
    } cases[] = {{"Wool", -10, 0, false},
                 {"Steel", -1000, 0, false},
                 {"Prestige", -110, -10, true},
                 {"Inflation", -500, -90, true}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Merchandise);
        Cdv().ChangeResource(Mer(c.Merchandise), c.Change);
        EXPECT_EQ(Cdv().GetResource(Mer(c.Merchandise)), c.Want);
        EXPECT_EQ(Cdv().Economy.Stocks.HasKey(Mer(c.Merchandise)), c.Listed);
    }
    ExpectLog("TFaction.SetResource Erroneous UID: 999");
    Cdv().SetResource(999, 5);
    EXPECT_FALSE(Cdv().Economy.Stocks.HasKey(999));
}

TEST_F(Stocks, AListIsPaidWholeOrNotAtAll) {
    const TDoubleList before = Cdv().Economy.Stocks;
    EXPECT_FALSE(Cdv().PayResourcesList({{Mer("Coal"), 10}, {Mer("Wool"), 1}}));
    EXPECT_EQ(Cdv().Economy.MissingResource, Mer("Wool"));
    EXPECT_EQ(Cdv().Economy.Stocks, before);

    EXPECT_TRUE(Cdv().PayResourcesList({{Mer("Coal"), 10}, {Mer("Inflation"), 3}, {Mer("Days"), 30}}));
    EXPECT_EQ(Cdv().GetCoal(), 990);
    EXPECT_EQ(Cdv().GetInflation(), 3);
}

TEST_F(Stocks, ACostThatCannotBeMetIsOnlyPaidByForce) {
    EXPECT_TRUE(Cdv().CanChangeAssets({.Money = 950}, 50));
    EXPECT_FALSE(Cdv().CanChangeAssets({.Money = 950}, 51));

    const TCosts cost{.Money = 100, .Steel = 1001, .Inflation = 2, .VP = 130};
    ExpectLog("can't have the requested cost");
    Cdv().PayAssets(cost);
    EXPECT_EQ(Cdv().GetMoney(), 1000);

    Cdv().PayAssets(cost, 0, ForcePayment::Yes, DeferInflation::Yes);
    EXPECT_EQ(Cdv().GetMoney(), 900);
    EXPECT_EQ(Cdv().GetSteel(), 0);
    EXPECT_EQ(Cdv().GetVP(), -30);
    EXPECT_EQ(Cdv().GetInflation(), 0);
    EXPECT_EQ(Cdv().Economy.DeferredInflation, 2);
}

TEST_F(Stocks, CapitalTurnsIntoBusinessmenInSteps) {
    for (const auto& [capital, spent] :
         TDoubleList{{1499, 0}, {1500, 75}, {2000, 75}, {15000, 1000}, {15001, 1500}, {26099, 2600}}) {
        Cdv().SetCapital(capital);
        EXPECT_EQ(Cdv().GetBusinessmenCapital(), spent) << capital;
    }
}

TEST_F(Stocks, ConversionTakesNoMoreThanIsLeft) {
    TMerchandise& gold = Merchandises.Edit(Mer("Gold"));
    gold.ConvertToMerc = Mer("Money");
    gold.MaxConversionPerc = 100;
    Cdv().Economy.TurnStartStocks = {{gold.UID, 20}};
    Cdv().SetResource(gold.UID, 4);
    RollLow();

    // Half of the 20 would go, but 16 have been spent since; gold sells at 25.
    const TDoubleList changes = Cdv().ConvertMerchandises(StockBase::TurnStart, StockEffect::Apply);
    EXPECT_EQ(changes, (TDoubleList{{gold.UID, -4}, {Mer("Money"), 100}}));
    EXPECT_EQ(Cdv().GetMoney(), 1100);
    EXPECT_EQ(Cdv().GetResource(gold.UID), 0);
    EXPECT_EQ(Cdv().GetInflation(), 1);
}

TEST_F(Stocks, WasteBeginsAtFourNormalStocks) {
    // The economy of Mervanth is so small that its normal stock is the least there is, 50.
    for (const auto& [stock, lost] : TDoubleList{{199, 0}, {200, 10}, {260, 26}, {1000, 850}}) {
        Mrv().Economy.Stocks = {{Mer("Wool"), stock}, {Mer("Money"), 5000}};
        const TDoubleList wasted = Mrv().CalcResourcesWastage(StockBase::Current, StockEffect::Apply);
        EXPECT_EQ(wasted.GetValue(Mer("Wool")), lost);
        EXPECT_EQ(Mrv().GetResource(Mer("Wool")), stock - lost);
        EXPECT_EQ(Mrv().GetMoney(), 5000);
    }
}

TEST(AvailabilityLevel, BoundsBelongToTheLowerLevel) {
    for (const auto& [quantity, level] :
         TDoubleList{{0, 0}, {30, 1}, {31, 2}, {80, 2}, {150, 3}, {225, 4}, {350, 5}, {351, 6}})
        EXPECT_EQ(GetAvailabilityLevel(quantity, 100), level) << quantity;
    EXPECT_EQ(GetAvailabilityLevel(5, 0), 6);
}
