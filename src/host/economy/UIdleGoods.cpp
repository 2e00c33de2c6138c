// Telling players of goods that they could sell.
#include "host/economy/UIdleGoods.h"

#include "factions/economy/UEcoResources.h"
#include "factions/economy/UEconomy.h"
#include "factions/economy/USalesForecast.h"
#include "host/economy/UEconomyPhase.h"
#include "rules/UMerchandise.h"

namespace {

constexpr int TurnsIdle = 3;

struct TSale {
    int MerchUID = NoUID, Quantity = 0, Worth = 0;
};

/// Half of what has lain there all the time. The rest is left for new works and troops.
int CountIdle(const TFaction& nation, int merchUID) {
    int least = nation.GetResource(merchUID);
    for (int turn = GameSim->CurrentTurn - TurnsIdle; turn < GameSim->CurrentTurn; ++turn)
        least = std::min(least, nation.History->GetOverTurnsData(Stat::StockAtStart + merchUID, turn));
    return least / 2;
}

bool SellsSomething(const TFaction& nation) {
    int sold = nation.Trade.SellOffers->Count();
    for (int turn = GameSim->CurrentTurn - TurnsIdle; turn < GameSim->CurrentTurn; ++turn)
        sold += nation.History->GetOverTurnsData(Stat::QuantitySold, turn);
    return sold > 0;
}

TSale FindBestSale(const TFaction& nation, const TTradeAreaInfo& market) {
    TSale best;
    for (const TMerchandise* good : Merchandises) {
        if (!good->CanTrade) continue;
        const int quantity = std::min(CountIdle(nation, good->UID), CountWantedByOthers(nation, market, good->UID));
        const int worth = quantity * GameSim->Economy->GetPrice(good->UID);
        if (worth > best.Worth) best = {good->UID, quantity, worth};
    }
    return best;
}

} // namespace

void TellOfIdleGoods() {
    constexpr int leastWorth = 100;
    if (GameSim->IsTutorial || !IsTurnOfPeriod(TurnsIdle)) return;
    for (TFaction* nation : NationsWithEconomy()) {
        const TTradeAreaInfo* home = nation->Territory.CapitalTradeArea;
        if (nation->IsComputerPlayer() || !home || SellsSomething(*nation)) continue;
        const TSale sale = FindBestSale(*nation, *home);
        if (sale.Worth < leastWorth) continue;
        nation->Events->AddMessage(
            "strIdleGoods", NoUID, MessageCategory::Economy,
            {WriteFigure(sale.Quantity), Merchandises.Get(sale.MerchUID)->Name, WriteFigure(sale.Worth)});
    }
}
