// What a player finds when the computer has played for him.
#include "Nations.h"
#include "factions/ULastingOrders.h"
#include "forces/groups/UGroup.h"

namespace {

using LastingOrders = Nations;

void Choose(int option, std::string_view area, int count, int active = 0) {
    Nation("CDV").ChangeComplexActorBuilt(option, {.SubType = std::string(area), .Count = count, .Active = active});
}

} // namespace

TEST_F(LastingOrders, AreHisOwnAgainButWhatIsPaidForGoesOn) {
    TFaction& nation = Cdv();
    const int steel = Mer("Steel"), grain = Mer("Grain"), area = Id("areaWestland");
    const int loan = Actor::FirstFinance, draft = Actor::FirstDraft, policy = Actor::FirstMinorityPolicy;
    TGroup& army = Raise("CDV", Rgn("Millbend"), {"LineBrigade"});

    nation.SetPopTax(3);
    nation.Trade.SellOffers->Add({.MerchUID = steel, .Qty = 5, .AreaUID = area});
    nation.Trade.SellOffers->Add({.MerchUID = grain, .Qty = 5, .AreaUID = area, .TurnsLeft = TEcoResourceInfos::Once});
    Choose(Actor::AreaInvestment, "7", 2);
    Choose(loan, "", 1, 1);
    Choose(Actor::Replacements, "CDV", 5);
    const TLastingOrders own(nation);

    // The computer's month. The loan of last year can be had anew by now.
    nation.SetPopTax(20);
    nation.SetCurrentConversionPercentage(grain, 0);
    nation.Population.PopMarketPercs.SetValue(grain, 85);
    nation.Trade.SellOffers->Clear();
    nation.Trade.BuyRequests->Add({.MerchUID = grain, .Qty = 50, .AreaUID = area});
    Choose(Actor::AreaInvestment, "7", Actor::ClearCount);
    Choose(Actor::AreaInvestment, "8", 3);
    Choose(loan, "", -1, -1);
    Choose(Actor::Replacements, "CDV", -5);
    Choose(draft, "", 1, 1);
    Choose(policy, "", 1);
    army.SetSpecOrder(SpecialOrder::Sortie, true);
    own.PutBack(nation);

    EXPECT_EQ(nation.GetPopTax(), 3);
    EXPECT_TRUE(nation.Economy.ConversionPercs.IsEmpty() && nation.Population.PopMarketPercs.IsEmpty());
    EXPECT_EQ(nation.Trade.SellOffers->Count(), 1) << "that for one turn is over";
    EXPECT_EQ(nation.GetSellOffersTotal(steel), 5);
    EXPECT_TRUE(nation.Trade.BuyRequests->IsEmpty());
    EXPECT_EQ(nation.GetComplexActor(Actor::AreaInvestment, "7").Count, 2);
    EXPECT_EQ(nation.GetComplexActor(draft).Active, 1);
    EXPECT_EQ(nation.Economy.BuiltActors.Count(), 2);
    EXPECT_TRUE(army.SpecOrders.IsEmpty());
}
