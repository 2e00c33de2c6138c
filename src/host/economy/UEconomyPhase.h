// What the phases of the economy have in common.
#pragma once

#include "factions/UFaction.h"
#include "factions/UFactionHistory.h"
#include "factions/UFactions.h"
#include "factions/messages/UNews.h"
#include "foundation/maths/UDice.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "host/UPhase.h"
#include "settings/USettings.h"

/// All factions but the tribes, which have no economy; in table order.
inline std::vector<TFaction*> NationsWithEconomy() {
    std::vector<TFaction*> nations;
    for (TFaction* faction : *GameSim->Factions)
        if (!faction->IsTribal()) nations.push_back(faction);
    return nations;
}

// --- National stocks as a turn ends: host/economy/UHost_Stocks.cpp

/// Trains and boats.
void WearOutTransport(TFaction& faction);
void EaseInflation(TFaction& faction);
/// Notes in the history what the nations have now, for the turn that begins.
void StoreClosingStocks();

/// A message about the economy whose placeholders are up to four numbers.
template <class... Numbers>
void ReportFigures(TFaction& faction, const TNewsKind& news, Numbers... figures) {
    faction.Events->AddMessage(news, NoUID, {WriteFigure(figures)...});
}
