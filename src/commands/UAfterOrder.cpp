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
        group->EndVainAmbush();
    }
    player.CalcTransportUse();
    ForecastMarches(); // also of those whom a leader has left
    TGameSim::StoreSummaries(player);
    player.Economy.PowerUse = player.GetAllPowerUsage();
    player.UpdateBalance();
    GameSim->BuildDecisionLookups();
    Windows.RefreshAll();
}
