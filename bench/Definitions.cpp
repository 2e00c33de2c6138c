// Loading a list of definitions costs the same for each file, however many there are.
#include "foundation/files/UFiles.h"
#include "foundation/texts/UText.h"
#include "rules/UStrucDef.h"

#include <benchmark/benchmark.h>
#include <filesystem>
#include <random>

namespace {

std::string StructureFile(int uid) {
    return Concat("UID = ", uid, "\nName = Structure ", uid, "\nKind = ", uid % 2 ? StrucKind::Fort : StrucKind::Depot,
                  "\nBitmap = Structure.png\nz = 2\nEltSubType0 = 5\nEltAmount0 = 1\nStateFunds = 40\nSteel = 4\n"
                  "Inp_Coal = 2\nOut_Goods0 = 7|10\nAttributes = *NavalBuild* 3|*StrucNeed* *Harbor*\n");
}

// Structures have the most keys.
void LoadStructures(benchmark::State& state) {
    const int files = static_cast<int>(state.range(0));
    const std::string folder = std::filesystem::temp_directory_path() / Concat("zek-bench-", std::random_device()());
    bool written = CreateFolders(folder);
    for (int uid = 0; uid < files; ++uid)
        written &= WriteFileBytes(JoinPath(folder, Concat(uid, ".str")), StructureFile(uid));

    for ([[maybe_unused]] auto run : state) StrucDefs.LoadFromFile(folder);

    if (!written || StrucDefs.Count() != files) state.SkipWithError("not all files were loaded");
    state.SetItemsProcessed(state.iterations() * files);
    DeleteFolderTree(folder);
}

} // namespace

BENCHMARK(LoadStructures)->Arg(100)->Arg(2000)->Unit(benchmark::kMillisecond);
BENCHMARK_MAIN();
