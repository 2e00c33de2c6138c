// What the player of the whole program waits for: the menu, the map of a campaign, and a turn of the large world. It is
// shown where there is a display, and else painted all the same.
//
//     bench_Program [FOLDER]      a folder that is named is kept, with the games in it
#include "Screen.h"
#include "commands/UScreen.h"
#include "commands/game/UTurnCommands.h"
#include "commands/states/UGameStates.h"
#include "host/UHost.h"
#include "platform/System.h"
#include "settings/UInterfaceSettings.h"
#include "shell/UMain.h"

#include <fstream>

namespace {

constexpr double MostForMenu = 1000, MostForMap = 3000, MostForAnswer = 1000; ///< milliseconds
constexpr double MostOfCore = 5;                                              ///< percent, while the menu waits
constexpr double MostMegabytes = 350;

/// Since the system has started this process, which then had its libraries to load.
double MillisecondsSinceStart() {
    constexpr int startField = 22;
    std::ifstream status("/proc/self/stat");
    std::string word;
    for (int field = 0; field < startField; ++field) status >> word;
    timespec now{};
    clock_gettime(CLOCK_BOOTTIME, &now);
    return double(now.tv_sec) * 1e3 + double(now.tv_nsec) / 1e6 - std::stod(word) * 1e3 / double(sysconf(_SC_CLK_TCK));
}

bool HasDisplay() {
    return std::getenv("DISPLAY") || std::getenv("WAYLAND_DISPLAY");
}

class TPatientPlayer : public TMain {
public:
    bool Kept = true;

protected:
    void Check(bool kept) { Kept &= kept; }
    static double Milliseconds() { return double(platform::Nanoseconds()) / 1e6; }
};

/// He looks at the menu for a while, and then at his map.
class TVisitor : public TPatientPlayer {
protected:
    void OnFrameShown() override {
        constexpr double settlingTime = 1000, lookingTime = 3000;
        if (MenuShown == 0) {
            Check(Report("The menu is there after", MillisecondsSinceStart(), "ms", MostForMenu));
            MenuShown = Milliseconds();
        } else if (WorkBefore == 0 && Milliseconds() > MenuShown + settlingTime) {
            WorkBefore = Now();
        } else if (MapWanted == 0 && Milliseconds() > MenuShown + settlingTime + lookingTime) {
            // Without a display, the system's library looks for input all the time.
            const double share = (Now() - WorkBefore) * 1e5 / lookingTime;
            if (HasDisplay()) Check(Report("While it waits it takes of a core", share, "%", MostOfCore));
            MapWanted = Milliseconds();
            ContinueGame();
        } else if (MapWanted != 0 && MapShown == 0 && GameStates.IsInState(stMilitary)) {
            MapShown = Milliseconds();
            Check(Report("The map is there after \"Continue\" in", MapShown - MapWanted, "ms", MostForMap));
        } else if (MapShown != 0 && Milliseconds() > MapShown + lookingTime) {
            rusage usage{};
            getrusage(RUSAGE_SELF, &usage);
            Check(Report("The program has taken", double(usage.ru_maxrss) / 1024, "MB", MostMegabytes));
            RequestTermination();
        }
    }

private:
    double MenuShown = 0, MapWanted = 0, MapShown = 0, WorkBefore = 0;
};

std::string Heard; ///< the last line of the logs

/// He ends the turn, and watches it without a stop at its battles.
class TWatcher : public TPatientPlayer {
public:
    TWatcher() {
        SetLogListener([](LogLevel, LogChannel, std::string_view line) { Heard = line; });
    }
    void ProcessMessages() override {
        TMain::ProcessMessages();
        if (Turn != 0) Answers.End();
    }

protected:
    void OnFrameShown() override {
        if (!GameSim->GameLoaded) return ContinueGame();
        if (Turn != 0) {
            Answers.End();
            Frames.End();
        }
        if (Turn == 0) {
            Turn = GameSim->CurrentTurn;
            PauseAfterBattle = false;
            HostScaleDelay = 0;
        }
        if (GameSim->CurrentTurn == Turn && !IsHosting()) {
            Started = Milliseconds();
            EndTurn(); // once more for each question that is put to him first
        } else if (GameSim->CurrentTurn > Turn && !GameSim->Host->Hosting) {
            std::printf("A turn of %.1f s\n", (Milliseconds() - Started) / 1000);
            Check(Answers.Report("  without an answer at most"));
            Check(Frames.Report("  without a new frame at most"));
            RequestTermination();
        }
    }

private:
    struct TPauses {
        double Last = 0, Longest = 0;
        std::string Since, Where;

        void End() {
            const double now = Milliseconds();
            if (Last != 0 && now - Last > Longest) {
                Longest = now - Last;
                Where = Concat("    after \"", Since, "\", up to \"", Heard, "\"");
            }
            Last = now;
            Since = Heard;
        }
        bool Report(const char* what) const {
            const bool kept = ::Report(what, Longest, "ms", MostForAnswer);
            if (!kept) std::printf("%s\n", Where.c_str());
            return kept;
        }
    } Answers, Frames;

    double Started = 0;
    int Turn = 0;
};

int Play(TPatientPlayer&& player, const TGame& game) {
    platform::UseLargePages();
    if (!HasDisplay()) setenv("SDL_VIDEODRIVER", "dummy", 1);
    setenv("SDL_RENDER_DRIVER", "software", 0);
    setenv("SDL_AUDIODRIVER", "dummy", 0);
    SetGameFolder(platform::GamePath(game.Folder.string()), platform::GamePath((game.Work / "Start").string()));
    return player.Run() && player.Kept ? EXIT_SUCCESS : EXIT_FAILURE;
}

constexpr std::string_view Visit = "--visit", Watch = "--watch";

/// As a program of its own, which begins with loading its libraries. False when a limit was not kept.
bool PlayApart(std::string_view how, const fs::path& build, const TGame& game) {
    for (const char* folder : {"Graphics", "Sounds"}) {
        fs::remove(game.Folder / folder); // a copied link leads nowhere
        fs::create_directory_symlink(build / "sample" / folder, game.Folder / folder);
    }
    std::ofstream(game.Folder / "Settings/Display.opt")
        << "ScreenWidth = " << Width << "\r\nScreenHeight = " << Height << "\r\nWindowed = 1\r\n";
    std::fflush(stdout);
    return platform::RunProgram(platform::GamePath(fs::read_symlink("/proc/self/exe").string()),
                                {std::string(how), game.Folder, game.Work, game.Scenario})
               .ExitCode == EXIT_SUCCESS;
}

void MeasureAll(const fs::path& build, const fs::path& work) {
    const bool kept = PlayApart(Visit, build, MakeCampaign(build, work));
    Require(PlayApart(Watch, build, MakeWorld(build, work / "Large", makegame::LargeWorld)) && kept, "keep the limits");
}

} // namespace

int main(int argc, char** argv) {
    const std::string_view how = argc == 5 ? argv[1] : "";
    if (how == Visit) return Play(TVisitor(), {argv[2], argv[3], argv[4]});
    if (how == Watch) return Play(TWatcher(), {argv[2], argv[3], argv[4]});
    return RunInFolder("bench_Program", argc, argv, MeasureAll);
}
