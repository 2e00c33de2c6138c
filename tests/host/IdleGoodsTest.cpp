// Players read what they could sell.
#include "host/economy/UIdleGoods.h"

#include "CivilPhases.h"
#include "factions/UFactionHistory.h"
#include "factions/economy/UEcoResources.h"
#include "factions/economy/UEconomy.h"
#include "foundation/texts/ULabels.h"
#include "rules/UMerchandise.h"

TEST_F(CivilPhases, PlayersReadOfGoodsThatHaveLainForMonthsWhileOthersLackThem) {
    constexpr int Turns = 3;
    const int gems = Id("merGems");
    Merchandises.Edit(gems).AIStockpileCoeff = 1000;
    GameSim->CurrentTurn = Turns;
    while (TurnInYear(GameSim->CurrentTurn) % Turns != 0) ++GameSim->CurrentTurn;
    for (TFaction* faction : *GameSim->Factions) {
        faction->LocateCapital();
        faction->CalcTradeAreas();
    }
    TFaction& seller = Nation("CDV");
    const int home = seller.Territory.CapitalTradeArea->AreaUID;
    const struct {
        const char* Case;
        int Stock, StockBefore, CapitalOfOthers, Offered;
        int Player;
        int Told;
    } cases[] = {
        {"they lie idle", 200, 200, 5000, 0, PlayedBy::Human, 1},
        {"they have just come in", 200, 0, 5000, 0, PlayedBy::Human, 0},
        {"they are gone", 0, 200, 5000, 0, PlayedBy::Human, 0},
        {"nobody can pay", 200, 200, 0, 0, PlayedBy::Human, 0},
        {"he sells already", 200, 200, 5000, 5, PlayedBy::Human, 0},
        {"the computer needs no advice", 200, 200, 5000, 0, PlayedBy::NormalAI, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Case);
        for (TFaction* faction : *GameSim->Factions) {
            faction->Events->Clear();
            faction->SetCapital(c.CapitalOfOthers);
        }
        seller.AILevel = c.Player;
        seller.Economy.Stocks.Clear();
        seller.SetResource(gems, c.Stock);
        for (int turn = GameSim->CurrentTurn - Turns; turn < GameSim->CurrentTurn; ++turn)
            seller.History->SetOverTurnsData(Stat::StockAtStart + gems, turn, c.StockBefore, Overwrite::Yes);
        seller.Trade.SellOffers->Clear();
        seller.ChangeResourceSold(home, gems, c.Offered, MarketPrice, CapOffers::No);
        TellOfIdleGoods();
        EXPECT_EQ(CountMessages("CDV", "strIdleGoods"), c.Told);
    }
}
