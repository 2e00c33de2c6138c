// For benchmarks that need a world: the sample's empty map, with Caldrevin and Mervanth at war.
#pragma once

#include "Sample.h"
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/diplomacy/UDiploObject.h"
#include "factions/diplomacy/UDiplomacyDef.h"
#include "foundation/UBaseSettings.h"
#include "foundation/UGuard.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "host/UHost.h"

#include <benchmark/benchmark.h>

inline TFaction& Nation(std::string_view tag) {
    return *GameSim->Factions->GetFactionByTag(tag);
}

inline void StartWar() {
    for (const char* tag : {"NON", "REB", "CDV", "MRV"}) GameSim->AddFactionByTag(tag);
    for (TFaction* faction : *GameSim->Factions) faction->SetAllRegionsKnown();
    GameSim->Factions->RebuildKindLists();
    GameSim->DiploObjects->AddFromStruc(TDiploObjectStruc::Starting(
        Nation("CDV"), Nation("MRV"), *DiplomacyDefs.GetByAttribute("*War*"), DiploState::InEffect));
    for (TFaction* faction : *GameSim->Factions) faction->UpdateRightsCaches();
    GameSim->CalcRegionCommons();
    GameSim->Host->Hosting = true;
}

inline int RunInSampleWar(int argc, char** argv) {
    return RunInSample(argc, argv, [] {
        LogBatch = 1000; // or opening the log for every line is all that is measured
        StartWar();
    });
}
