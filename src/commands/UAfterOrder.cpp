// Bringing up to date what hangs on the player's orders, in the order in which one thing follows from the other.
#include "commands/UAfterOrder.h"

#include "commands/forces/USpecialOrders.h"
#include "commands/states/UWindowRegistry.h"
#include "factions/UFaction.h"
#include "forces/groups/UGroup.h"
#include "game/UGameSim.h"

void UpdateAfterOrder() {
    TFaction& player = *GameSim->PlayerFaction;
    for (TGroup* group : player.Groups) {
        group->ClearSpecOrderCache(); // what one takes, the others can't use any more
        if (group->HasSpecOrder(SpecialOrder::Ambush) && group->GetAmbushChance() == 0)
            group->SetSpecOrder(SpecialOrder::Ambush, false); // whoever has joined it may not be able to hide
    }
    player.CalcTransportUse();
    ForecastMarches(); // also of those whom a leader has left
    TGameSim::StoreSummaries(player);
    player.Economy.PowerUse = player.GetAllPowerUsage();
    player.UpdateBalance();
    GameSim->BuildDecisionLookups();
    Windows.RefreshAll();
}
