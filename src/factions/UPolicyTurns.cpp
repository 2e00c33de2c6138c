// In which turns the computer sees to a nation's trade, treaties and other matters of policy.
#include "factions/UPolicyTurns.h"

#include "factions/UFaction.h"

bool IsKeyTurnFor(const TFaction& faction, int period, std::string_view matter, int turn) {
    int phase = faction.UID;
    for (int index = 0; index < CountOf(matter); ++index)
        phase += (index + 1) * static_cast<unsigned char>(matter[index]);
    return (phase + turn) % period == 0;
}

bool IsPolicyTurn(const TFaction& faction, std::string_view matter, int turn) {
    return faction.GetKind() == FactionKind::Major || IsKeyTurnFor(faction, PolicyPeriod, matter, turn);
}
