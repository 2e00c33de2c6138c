// The sample's definitions, for the benchmarks that need them.
#pragma once

#include "foundation/UGuard.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UText.h"
#include "game/UDefinitions.h"
#include "game/UGameSim.h"
#include "platform/FileSystem.h"
#include "shell/headless/UHeadless.h"

#include <benchmark/benchmark.h>
#include <cstdlib>
#include <filesystem>
#include <random>

inline int Id(std::string_view alias) {
    return StrToInt(TFileParser::GetAlias(alias));
}

/// Loads the sample of this build, and runs the benchmarks in a new game that `prepare` has filled.
template <class Prepare>
int RunInSample(int argc, char** argv, Prepare prepare) {
    namespace fs = std::filesystem;
    const fs::path sample = fs::absolute(argv[0]).parent_path().parent_path() / "sample";
    const fs::path writable = fs::temp_directory_path() / Concat("zek-bench-", std::random_device()());
    OnExit removeLogs([&] { fs::remove_all(writable); });
    SetGameFolder(platform::GamePath(sample.string()), platform::GamePath(writable.string()));
    if (!StartProgram() || !LoadDefinitions()) return EXIT_FAILURE;

    TGameSim game;
    prepare();
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
    return EXIT_SUCCESS;
}
