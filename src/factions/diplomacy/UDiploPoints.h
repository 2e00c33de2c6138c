// Victory points that diplomacy brings and costs, so that the history of a nation's points adds up.
#pragma once

#include "factions/UFaction.h"
#include "factions/UFactionHistory.h"

inline void ChangeVPByDiplomacy(TFaction& faction, int change) {
    const int before = faction.GetVP();
    faction.SetVP(before + change);
    faction.History->Record(Stat::VPDiplomacy, faction.GetVP() - before);
}
