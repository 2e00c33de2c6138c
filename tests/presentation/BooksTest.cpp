// The pages that tell a nation where its stocks have come from and gone to.
#include "factions/UFaction.h"
#include "factions/economy/UEconomy.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "presentation/parts/UHistoryTexts.h"
#include "presentation/parts/UStructureTexts.h"
#include "settings/USettings.h"
#include "support/world/World.h"
#include "world/regions/URegionCommon.h"

using Books = World;

TEST_F(Books, TellOfPrestigeLostForWantOfFuelInTheSameTurn) {
    SettleNations();
    rulUnitMaintainance = rulPowerUsage = 1;
    for (TRegionCmn* region : *GameSim->Regions) region->TransportLvl = Transport::Rail;
    TFaction& nation = Nation("CDV");
    for (int asset : {Asset::Coal, Asset::Capital, Asset::Money}) nation.SetResource(AssetMerchandise[asset], 0);
    const int before = nation.GetVP();
    ++GameSim->CurrentTurn; // the last phases of a hosting belong to the new turn
    ASSERT_TRUE(GameSim->Host->CheckPowerConsumption());
    ASSERT_LT(nation.GetVP(), before);
    EXPECT_THAT(GetVPHistoryText(nation),
                testing::HasSubstr(Concat("Unpaid fuel: @", nation.GetVP() - before, "\xA7")));
}

TEST_F(Books, TellWhatWorksWouldEarnByTheirSales) {
    rulCommerceMode = RuleMode::Advanced;
    const int capital = AssetMerchandise[Asset::Capital], grain = Id("merGrain");
    const int price = GameSim->Economy->GetPrice(grain);
    EXPECT_THAT(DescribeEarnings({{capital, 2}}, {{grain, 10}}), testing::HasSubstr(Concat("@", 10 * price - 2)));
    EXPECT_EQ(DescribeEarnings({{capital, 10 * price}}, {{grain, 10}}), "");
}
