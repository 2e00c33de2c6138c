// For benchmarks that need a world: the sample's empty map, with Caldrevin and Mervanth at war.
#pragma once

#include "factions/UDiploObject.h"
#include "factions/UDiplomacyDef.h"
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "foundation/UBaseSettings.h"
#include "foundation/UConvert.h"
#include "foundation/UFileParser.h"
#include "foundation/UGuard.h"
#include "foundation/UPaths.h"
#include "foundation/UText.h"
#include "game/UDefinitions.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "platform/FileSystem.h"
#include "shell/UHeadless.h"

#include <benchmark/benchmark.h>
#include <filesystem>
#include <random>

inline int Id(std::string_view alias) {
    return StrToInt(TFileParser::GetAlias(alias));
}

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
    namespace fs = std::filesystem;
    const fs::path sample = fs::absolute(argv[0]).parent_path().parent_path() / "sample";
    const fs::path writable = fs::temp_directory_path() / Concat("zek-bench-", std::random_device()());
    OnExit removeLogs([&] { fs::remove_all(writable); });
    SetGameFolder(platform::GamePath(sample.string()), platform::GamePath(writable.string()));
    if (!StartProgram() || !LoadDefinitions()) return EXIT_FAILURE;
    LogBatch = 1000; // or opening the log for every line is all that is measured

    TGameSim game;
    StartWar();
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
    return EXIT_SUCCESS;
}
