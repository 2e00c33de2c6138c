// How long the player waits for a list of the ledger in a large world: until it is open, and until it is sorted anew.
//
//     bench_Lists [FOLDER]      a folder that is named is kept, with the world in it
#include "Worlds.h"
#include "drawing/UMediaLibrarian.h"
#include "drawing/UTextDrawer.h"
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/URenderInfos.h"
#include "game/UDefinitions.h"
#include "game/UGameFile.h"
#include "game/UGameSim.h"
#include "gui/UZekMainForm.h"
#include "platform/Clock.h"
#include "platform/media/Canvas.h"
#include "windows/UWindowRegistry.h"

namespace {

constexpr int Width = 1920, Height = 1080;
constexpr double MostMilliseconds = 100;

struct TTexts : TDisplay {
    TSize MeasureText(const TZKFont& font, std::string_view text) const override {
        return MeasureDrawnText(font, text);
    }
};

double MillisecondsOf(auto body) {
    const std::int64_t start = platform::Nanoseconds();
    body();
    return double(platform::Nanoseconds() - start) / 1e6;
}

bool Report(std::string_view what, double milliseconds) {
    const bool kept = milliseconds <= MostMilliseconds;
    std::printf("%-40s %7.1f ms %s\n", std::string(what).c_str(), milliseconds, kept ? "" : "MISSED");
    return kept;
}

/// The first time, when nothing is known yet.
bool MeasureList(int state, const char* form, const char* head) {
    TGUIWindow* list = Windows.Find(state);
    auto* button = Widgets.Get<TZekGraphicButton>(Concat(form, ".", head));
    Require(list && button, Concat("find ", form));
    const double opening = MillisecondsOf([&] { list->OnOpen(); });
    const double sorting = MillisecondsOf([&] { Raise(button->OnClick, *button); });
    std::printf("%s: %d rows\n", form, list->GetRoot()->RowCount);
    const bool opensInTime = Report("  opens", opening);
    return Report("  is sorted anew", sorting) && opensInTime;
}

void MeasureLists(const fs::path& build, const TGame& game) {
    setenv("SDL_VIDEODRIVER", "dummy", 1);
    setenv("SDL_RENDER_DRIVER", "software", 1);
    game.StartProgramFor("Start");
    TTexts display;
    SetDisplay(&display);
    platform::Window window({"Bench", Width, Height});
    platform::Canvas canvas(window);
    TMediaLibrarian library(&canvas, platform::GamePath((build / "sample/Graphics").string()));
    Media = &library;
    RenderInfos.ScreenWidth = Width;
    RenderInfos.ScreenHeight = Height;
    Fonts.Load(FontsFile());
    Require(LoadDefinitions(), "load the definitions");
    TGameSim root;
    root.GameFileKind = GameFile::Host;
    root.GameFilePath = platform::GamePath(game.HostFile("Start").string());
    Require(root.UnSerialize(ReadGameFile(root.GameFilePath)), "read the game");
    root.PlayerFaction = root.Factions->GetFactionByTag("AAA");
    Require(root.PlayerFaction, "find the player");
    Widgets.Load(platform::GamePath((build / "sample/FrontEnd").string()), Width);
    Windows.Create();

    bool kept = MeasureList(stForcesList, "GUIForcesList", "btnHeadPower");
    kept &= MeasureList(stGUIUnitsList, "GUIUnitsList", "btnHeadForceName");
    kept &= MeasureList(stGUIRegionsList, "GUIRegionsList", "btnHeadLoyalty");
    Windows.Destroy();
    Widgets.Clear();
    Media = nullptr;
    SetDisplay(nullptr);
    Require(kept, "keep the limits");
}

} // namespace

int main(int argc, char** argv) {
    const fs::path build = fs::canonical(argv[0]).parent_path().parent_path();
    const bool keep = argc > 1;
    const fs::path work = keep ? fs::absolute(argv[1]) : fs::temp_directory_path() / Concat("zek-bench-", getpid());
    const bool done = Guarded("bench_Lists", false, [&] {
        const TGame game = MakeWorld(build, work, makegame::LargeWorld);
        Apart([&] { MeasureLists(build, game); });
        return true;
    });
    if (!keep) fs::remove_all(work);
    return done ? EXIT_SUCCESS : EXIT_FAILURE;
}
