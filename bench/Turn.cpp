// What a whole turn costs in a large world and in a middle one, with and without the computer opponent.
//
//     bench_Turn [FOLDER]      a folder that is named is kept, with the worlds and the hosted games in it
//
// The yardstick is a sort: that of the lines of the large world's host file, which are in memory already. All times are
// processor times, and every figure comes from a process of its own, so that none inherits the memory or the caches of
// another.
#include "Worlds.h"
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "forces/groups/UGroup.h"
#include "foundation/UProfiler.h"
#include "foundation/files/UBlockText.h"
#include "game/UDefinitions.h"
#include "game/UGameFile.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "world/map/URegionDefs.h"

#include <fstream>
#include <limits>
#include <map>

namespace {

/// Books the time between two of the log's marks on the phase or step that the first one names.
struct TBooks {
    std::map<std::string, double> Spent;
    std::string Current = "program start and loading";
    double Since = 0;

    void Open(std::string name) {
        const double now = Now();
        Spent[std::exchange(Current, std::move(name))] += now - std::exchange(Since, now);
    }

    void Hear(std::string_view line) {
        const auto startsWith = [&](auto... words) { return (line.starts_with(words) || ...); };
        if (startsWith("Starting Hosting")) {
            Open("loading the host file");
        } else if (startsWith("Ending UpdateVariousGameObjects")) {
            Open("writing the new turn");
        } else if (startsWith("Starting ", "Entering ", "*** Starting ")) {
            line.remove_prefix(line.find("ing ") + 4);
            Open(std::string(line.substr(0, line.find_first_of("(,:0123456789"))));
        } else if (startsWith("Ending ", "Ended ") && !Current.starts_with("after ") && !startsWith("Ended Hosting")) {
            Open("after " + Current);
        }
    }

    void PrintDearest() {
        Open({});
        std::vector<std::pair<double, std::string>> rows;
        for (const auto& [name, seconds] : Spent) rows.emplace_back(seconds, name);
        std::sort(rows.rbegin(), rows.rend());
        rows.resize(std::min<size_t>(rows.size(), 10));
        for (const auto& [seconds, name] : rows) std::printf("  %7.3f s  %s\n", seconds, name.c_str());
    }
} Books;

/// Every third group gets the order to march to the farthest region in reach, up to three away.
int OrderMarches() {
    int seen = 0, marching = 0;
    for (const TFaction* faction : *GameSim->Factions)
        for (TGroup* group : faction->Groups) {
            if (3 * marching > seen++) continue;
            const std::vector<int> around = RegionDefs.GetRegionsList(group->StartSubSpace, 3);
            const auto target =
                std::find_if(around.rbegin(), around.rend() - 1, [&](int region) { return group->PathExists(region); });
            if (target == around.rend() - 1) continue;
            group->SetDestination(*target);
            ++marching;
        }
    return marching;
}

void DescribeWorld(int marching) {
    int groups = 0, elements = 0;
    for (const TFaction* faction : *GameSim->Factions)
        for (const TGroup* group : faction->Groups) {
            ++groups;
            for ([[maybe_unused]] const TSubUnit* element : group->Elements()) ++elements;
        }
    std::printf("%d regions, %d factions, %d groups (%d marching), %d elements\n", RegionDefs.Count(),
                GameSim->Factions->Count(), groups, marching, elements);
}

// --- The measurements

struct TFigures {
    TCost Sort, Reading, Writing, Marching, Computer;
};

/// How long fresh memory takes depends on what the machine has done before, so the lines are read before the start.
double TakeSort(const fs::path& hostFile) {
    std::vector<std::string> lines;
    std::ifstream file(hostFile);
    for (std::string line; std::getline(file, line);) lines.push_back(line);
    const double start = Now();
    std::ranges::sort(lines);
    return Now() - start;
}

/// Leaves the game with its marches ordered, as a plain file.
void ReadAndWrite(const TGame& game, TFigures& figures) {
    game.StartProgramFor("Marching");
    Require(LoadDefinitions(), "load the definitions");
    TGameSim root;
    root.GameFileKind = GameFile::Host;
    root.GameFilePath = platform::GamePath(game.HostFile("Marching").string());

    double start = Now();
    Require(root.UnSerialize(ReadGameFile(root.GameFilePath)), "read the game");
    figures.Reading.Seconds = Now() - start;
    DescribeWorld(OrderMarches());

    start = Now();
    root.Host->Serializing = true;
    TBlockWriter out;
    root.Serialize(out);
    Require(WriteGameFile(root.GameFilePath, out.Bytes(), Wrapped::No), "write the game");
    figures.Writing.Seconds = Now() - start;
}

enum class Players { People, Computer };

const char* UseOf(Players players) {
    return players == Players::Computer ? "Computer" : "Marching";
}

void HostNextTurn(const TGame& game, Players players) {
    game.StartProgramFor(UseOf(players));
    AIActivated = AllAI = players == Players::Computer;
    Require(BackgroundHosting(game.SavedGame()), "host the turn");
}

/// The quickest of so many: what else runs on the machine only ever slows them down.
constexpr int Attempts = 3;

TCost HostFirstTurn(const TGame& game, Players players) {
    const fs::path played = game.Work / UseOf(players), fresh = game.Work / "Fresh";
    fs::rename(played, fresh);
    TCost quickest{.Seconds = std::numeric_limits<double>::max()};
    for (int attempt = 0; attempt < Attempts; ++attempt) {
        std::printf("The dearest phases and steps %s the computer:\n",
                    players == Players::Computer ? "with" : "without");
        fs::remove_all(played);
        fs::copy(fresh, played, fs::copy_options::recursive);
        const TCost cost = Apart([&] {
            SetLogListener([](LogLevel, LogChannel, std::string_view line) { Books.Hear(line); });
            HostNextTurn(game, players);
            Books.PrintDearest();
        });
        if (cost.Seconds < quickest.Seconds) quickest = cost;
    }
    fs::remove_all(fresh);
    return quickest;
}

constexpr int LateTurn = 24;

/// Of the game whose first turn the computer has played.
TCost HostUntilLateTurn(const TGame& game) {
    std::printf("\n== The large world, until turn %d\n", LateTurn);
    TCost cost;
    for (int turn = 2; turn <= LateTurn; ++turn) cost = Apart([&] { HostNextTurn(game, Players::Computer); });
    return cost;
}

TFigures Measure(const char* title, const TGame& game) {
    std::printf("\n== %s\n", title);
    const TShared<TFigures> shared;
    TFigures& figures = *shared;

    game.CopyStartTo("Marching");
    game.CopyStartTo("Computer");
    Apart([&] { ReadAndWrite(game, figures); });
    // A slow yardstick would let everything pass. Each in fresh memory, like the rest.
    double& sort = figures.Sort.Seconds = std::numeric_limits<double>::max();
    for (int attempt = 0; attempt < Attempts; ++attempt)
        Apart([&] { sort = std::min(sort, TakeSort(game.HostFile("Marching"))); });
    std::printf("A host file of %.1f MB, sorted in %.3f s\n", fs::file_size(game.HostFile("Marching")) / 1e6, sort);
    figures.Marching = HostFirstTurn(game, Players::People);
    figures.Computer = HostFirstTurn(game, Players::Computer);
    return figures;
}

/// The limits of time leave half as much again as the slowest of many runs took.
void PrintTable(const TFigures& large, TCost late, const TFigures& middle, const TFigures& sample) {
    bool kept = true;
    const auto inSorts = [&](const char* name, TCost cost, double limit) {
        std::printf("%7.3f s  ", cost.Seconds);
        kept &= Report(name, cost.Seconds / large.Sort.Seconds, "sorts", limit);
    };
    const auto besides = [&](const char* name, double value, const char* unit, double limit) {
        std::printf("%11s", "");
        kept &= Report(name, value, unit, limit);
    };
    std::printf("\n%7.3f s  One sort\n", large.Sort.Seconds);
    inSorts("Reading the large world", large.Reading, 2);
    inSorts("Writing it", large.Writing, 1);
    inSorts("Its turn without the computer", large.Marching, 9);
    besides("  memory", large.Marching.Megabytes, "MB", 330);
    besides("  against the middle world", large.Marching.Seconds / middle.Marching.Seconds, "times", 11);
    inSorts("Its turn, all played by the computer", large.Computer, 17);
    besides("  memory", large.Computer.Megabytes, "MB", 330);
    besides("  against the middle world", large.Computer.Seconds / middle.Computer.Seconds, "times", 15);
    besides("  time of turn 24 against turn 1", late.Seconds / large.Computer.Seconds, "times", 1.3);
    besides("  memory of turn 24 against turn 1", late.Megabytes / large.Computer.Megabytes, "times", 1.5);
    inSorts("A turn of the sample campaign", sample.Computer, 0.4);
    Require(kept, "keep the limits");
}

void MeasureAll(const fs::path& build, const fs::path& work) {
    const TFigures sample = Measure("The sample campaign", MakeCampaign(build, work));
    const TFigures middle = Measure("The middle world", MakeWorld(build, work / "Middle", makegame::MiddleWorld));
    const TGame largeWorld = MakeWorld(build, work / "Large", makegame::LargeWorld);
    const TFigures large = Measure("The large world", largeWorld);
    const TCost late = HostUntilLateTurn(largeWorld);
    PrintTable(large, late, middle, sample);
}

} // namespace

int main(int argc, char** argv) {
    return RunInFolder("bench_Turn", argc, argv, MeasureAll);
}
