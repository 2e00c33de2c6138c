// Which computer-played factions sit a turn out, so that a game of many nations stays quick.
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/UPolicyTurns.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"

bool TFaction::IsKeyTurn(int period, std::string_view key) const {
    return IsKeyTurnFor(*this, period, key, GameSim->CurrentTurn);
}

bool TFaction::IsDormant() const {
    if (!IsComputerPlayer() || IsTribal()) return false;
    if (GameSim->Factions->Count() < aiLotFactions || IsAtWar()) return false;
    if (GetKind() == FactionKind::Major) return !IsKeyTurn(4, "DormancyTestMajors");

    // A lesser nation has nothing to do until the game is some years old or it has a good many groups.
    constexpr int WorthWaking = 100;
    if ((GameSim->CurrentTurn - GameSim->StartTurn) * 4 + Groups.Count() * 2 < WorthWaking) return true;
    if (GetKind() == FactionKind::Unstable) return !IsKeyTurn(8, "DormancyTestUnorganized");
    return GetKind() != FactionKind::Minor || !IsKeyTurn(12, "DormancyTestOthers");
}
