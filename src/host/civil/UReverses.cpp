// Telling of the fall of nations, and of markets that a war has closed.
#include "host/civil/UReverses.h"

#include "factions/UFactionHistory.h"
#include "factions/UFactions.h"
#include "factions/diplomacy/UDiploMessages.h"
#include "factions/economy/UEconomy.h"
#include "game/UGameSim.h"

namespace {

constexpr std::string_view FallPicture = "News_Fallen.png";

bool HasBuyers(const TFaction& faction) {
    const TTradeAreaInfo* home = faction.Territory.CapitalTradeArea;
    return home && !home->ListBuyersFrom(faction).empty();
}

/// As far as its history goes. Rebels or an ally may have won back a town since, but that it falls is told once.
bool HasFallenBefore(const TFaction& faction) {
    for (int turn = GameSim->StartTurn; turn < GameSim->CurrentTurn; ++turn)
        if (faction.History->GetOverTurnsData(Stat::Falls, turn) > 0) return true;
    return false;
}

void TellOfFall(const TFaction& fallen) {
    const bool isNews = !HasFallenBefore(fallen);
    fallen.History->Record(Stat::Falls, 1);
    for (TFaction* faction : *GameSim->Factions) {
        TGameEvent& message = *faction->Events->AddMessage(News::NationFallen, NoUID, {fallen.GetName()});
        if (!isNews) continue;
        message.ShowAsPage(faction == &fallen              ? "strOurFallPage"
                           : faction->IsAtWarWith(&fallen) ? "strFallOfEnemyPage"
                                                           : "strFallOfNationPage");
        message.Name1 = FallPicture;
    }
}

} // namespace

void NoteStanding(TFaction& faction) {
    const bool counts = faction.IsNation();
    faction.Diplomacy.HeldLand = counts && faction.OwnsAnyRegion();
    faction.Diplomacy.HadBuyers = counts && HasBuyers(faction);
}

void TellOfReverses() {
    for (TFaction* faction : *GameSim->Factions) {
        if (faction->Diplomacy.HeldLand && !faction->OwnsAnyRegion())
            TellOfFall(*faction);
        else if (faction->Diplomacy.HadBuyers && faction->IsAtWar() && !HasBuyers(*faction))
            faction->Events->AddMessage(News::MarketsClosedByWar, NoUID);
    }
}
