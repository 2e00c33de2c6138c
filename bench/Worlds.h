// Worlds of any size for the benchmarks, made by the tools of this build; and what a piece of work costs.
#pragma once

#include "foundation/UGuard.h"
#include "foundation/UProfiler.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/UText.h"
#include "makegame/ScaleWorld.h"
#include "platform/FileSystem.h"
#include "platform/System.h"
#include "settings/USettings.h"
#include "shell/headless/UHeadless.h"

#include <cstdio>
#include <ctime>
#include <filesystem>
#include <sys/mman.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

namespace fs = std::filesystem;

// --- Measuring

struct TCost {
    double Seconds = 0, Megabytes = 0;
};

inline double Now() {
    return static_cast<double>(std::clock()) / CLOCKS_PER_SEC;
}

inline void Require(bool done, std::string_view what) {
    if (!done) throw TFault(Concat("Unable to ", what));
}

/// A line of the table. False when the limit was not kept.
inline bool Report(const std::string& name, double value, const char* unit, double limit) {
    const bool kept = value <= limit;
    std::printf("%-44s %8.2f %-7s at most %4g  %s\n", name.c_str(), value, unit, limit, kept ? "" : "MISSED");
    return kept;
}

/// Runs the body in a process of its own, and gives what that process has cost.
TCost Apart(auto&& body) {
    std::fflush(stdout);
    const pid_t child = fork();
    if (child == 0) {
        const bool done = Guarded("Apart", false, [&] { return body(), true; });
        CloseLogs();
        std::fflush(stdout);
        _exit(done ? EXIT_SUCCESS : EXIT_FAILURE);
    }
    int status = 0;
    rusage usage{};
    Require(child > 0 && wait4(child, &status, 0, &usage) == child && status == 0, "finish a measurement");
    const auto seconds = [](timeval time) { return time.tv_sec + time.tv_usec / 1e6; };
    return {seconds(usage.ru_utime) + seconds(usage.ru_stime), usage.ru_maxrss / 1024.0};
}

/// Figures that the bodies of Apart leave.
template <class Figures>
class TShared {
public:
    TShared() {
        void* page = mmap(nullptr, sizeof(Figures), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
        Require(page != MAP_FAILED, "share memory");
        Values = new (page) Figures;
    }
    TShared(const TShared&) = delete;
    ~TShared() { munmap(Values, sizeof(Figures)); }
    Figures& operator*() const { return *Values; }

private:
    Figures* Values;
};

inline void Execute(const Lines& command) {
    Apart([&] {
        std::vector<char*> arguments;
        for (const std::string& word : command) arguments.push_back(const_cast<char*>(word.c_str()));
        arguments.push_back(nullptr);
        Require(std::freopen("/dev/null", "w", stdout) && execv(arguments[0], arguments.data()) == 0, "run a tool");
    });
}

// --- The games

struct TGame {
    fs::path Folder; ///< the game folder
    fs::path Work;   ///< holds a folder to write in for each use: Start, Marching, Computer
    std::string Scenario;

    std::string SavedGame() const { return Concat(Scenario, "/", Scenario, ".hst"); }
    fs::path HostFile(const char* use) const { return Work / use / "Saves" / SavedGame(); }

    void Start(const fs::path& build, const char* playerTag) const {
        fs::create_directories(Work / "Start");
        Execute({build / "tools/makescenarios", Folder, Work / "Start", Scenario, playerTag});
    }

    void CopyStartTo(const char* use) const {
        fs::create_directories(Work / use);
        fs::copy(Work / "Start/Saves", Work / use / "Saves", fs::copy_options::recursive);
    }

    void StartProgramFor(const char* use) const {
        SetGameFolder(platform::GamePath(Folder.string()), platform::GamePath((Work / use).string()));
        platform::UseLargePages();
        Require(StartProgram(), "start the program");
        RenewSeed = false;
    }
};

inline TGame MakeWorld(const fs::path& build, const fs::path& work, const makegame::TWorldSize& size) {
    const TGame game{work / "Game", work, "World"};
    fs::remove_all(work);
    Execute({build / "tools/makegame", "--data", build / "../../data", "--out", game.Folder, "--regions",
             Concat(size.Regions), "--nations", Concat(size.Nations), "--groups", Concat(size.Groups)});
    Execute({build / "tools/makescenarios", game.Folder, game.Folder});
    game.Start(build, "AAA");
    return game;
}

/// The sample's. Starting a game writes to the options, so the build's own folder is left alone.
inline TGame MakeCampaign(const fs::path& build, const fs::path& work) {
    const TGame campaign{work / "Sample/Game", work / "Sample", "Narrows"};
    fs::remove_all(campaign.Work);
    fs::create_directories(campaign.Work);
    fs::copy(build / "sample", campaign.Folder, fs::copy_options::recursive | fs::copy_options::copy_symlinks);
    campaign.Start(build, "CDV");
    return campaign;
}

/// What a benchmark's main does: it works in a folder that it makes and removes, or in the one that is named, which is
/// kept. `body` gets the folder of the build, and that one.
int RunInFolder(const char* name, int argc, char** argv, auto&& body) {
    const fs::path build = fs::canonical(argv[0]).parent_path().parent_path();
    const bool keep = argc > 1;
    const fs::path work = keep ? fs::absolute(argv[1]) : fs::temp_directory_path() / Concat("zek-bench-", getpid());
    const bool done = Guarded(name, false, [&] { return body(build, work), true; });
    if (!keep) fs::remove_all(work);
    return done ? EXIT_SUCCESS : EXIT_FAILURE;
}
