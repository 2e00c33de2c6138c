// What the map adds to a frame, in a large world and in a middle one, measured in covers: one tinted, blended picture
// over the whole window, painted by the processor.
//
//     bench_Map [FOLDER]      a folder that is named is kept, with the worlds in it
#include "Worlds.h"
#include "commands/UScreen.h"
#include "drawing/UMediaLibrarian.h"
#include "drawing/UTextDrawer.h"
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "forces/groups/UGroup.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/URenderInfos.h"
#include "game/UDefinitions.h"
#include "game/UGameFile.h"
#include "game/UGameSim.h"
#include "gui/UFrontEnd.h"
#include "gui/UOpenStates.h"
#include "host/UHost.h"
#include "platform/Clock.h"
#include "platform/media/Canvas.h"
#include "presentation/UExport.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"

#include <algorithm>
#include <sys/mman.h>

namespace {

constexpr int Width = 1920, Height = 1080, Frames = 60, Overlays = 20;

struct TFigures {
    double Cover = 0, Plain = 0, Dearest = 0; ///< milliseconds a frame, without an overlay and with the dearest one
    int DearestOverlay = 0;
};

struct TOpenMap : TDisplay {
    TSize MeasureText(const TZKFont& font, std::string_view text) const override {
        return MeasureDrawnText(font, text);
    }
    int GetOpenMapState() const override { return OpenStates.GetOpenSubState(); }
    std::optional<TRect> GetVisibleMapArea() const override { return RenderInfos.GetViewRect(); }
};

double MillisecondsOf(int times, auto body) {
    double best = 1e9;
    for (int run = 0; run < 3; ++run) {
        const std::int64_t start = platform::Nanoseconds();
        for (int i = 0; i < times; ++i) body(i);
        best = std::min(best, double(platform::Nanoseconds() - start) / 1e6 / times);
    }
    return best;
}

/// The middle of the first nation's land.
void LookAtHome() {
    const TFaction& player = *GameSim->PlayerFaction;
    const TRegionDef& home = *RegionDefs.Get(player.Groups[0]->StartSubSpace);
    RenderInfos.ScreenWidth = Width;
    RenderInfos.ScreenHeight = Height;
    RenderInfos.Zoom = 100;
    RenderInfos.OffsetX = Width / 2 - home.XC;
    RenderInfos.OffsetY = Height / 2 - home.YC;
}

void OpenWorld(const TGame& game, TGameSim& root) {
    root.GameFileKind = GameFile::Host;
    root.GameFilePath = platform::GamePath(game.HostFile("Start").string());
    Require(root.UnSerialize(ReadGameFile(root.GameFilePath)), "read the game");
    root.PlayerFaction = root.Factions->GetFactionByTag("AAA");
    Require(root.PlayerFaction && !root.PlayerFaction->Groups.IsEmpty(), "find the player");
    root.PlayerFaction->SetAllRegionsKnown();
    OpenStates.Set(stMainMenu, false);
    OpenStates.Set(stMilitary, true);
    LookAtHome();
}

double ExportFrames() {
    return MillisecondsOf(Frames, [](int) {
        TListThings panels, things;
        ExportFrontEnds(panels);
        ExportData(things);
        ++RenderInfos.FrameCounter;
    });
}

void MeasureFrames(const fs::path& build, const TGame& game, TFigures& figures) {
    setenv("SDL_VIDEODRIVER", "dummy", 1);
    setenv("SDL_RENDER_DRIVER", "software", 1);
    game.StartProgramFor("Start");
    TOpenMap display;
    SetDisplay(&display);
    platform::Window window({"Bench", Width, Height});
    platform::Canvas canvas(window);
    TMediaLibrarian library(&canvas, platform::GamePath((build / "sample/Graphics").string()));
    Media = &library;
    Fonts.Load(FontsFile());
    Buttons.Load(FrontEndFolder, Width);
    FrontEnds.Load(FrontEndFolder, Width, Height);
    Require(LoadDefinitions(), "load the definitions");
    TGameSim root;
    OpenWorld(game, root);

    figures.Cover = MillisecondsOf(10, [&](int run) {
        library.Draw("MenuBack.png", 0, 0, {.Color = MakeRGBA(255, 200, 200, 100 + run)});
        canvas.Present();
    });
    figures.Plain = ExportFrames();
    for (Screen.Map.Overlay = 1; Screen.Map.Overlay <= Overlays; ++Screen.Map.Overlay)
        if (const double cost = ExportFrames(); cost > figures.Dearest) {
            figures.Dearest = cost;
            figures.DearestOverlay = Screen.Map.Overlay;
        }
    std::printf("%d regions, %d of them in view\n", RegionDefs.Count(), CountOf(root.ExportedRegions));
    Media = nullptr;
    SetDisplay(nullptr);
}

TFigures Measure(const fs::path& build, const fs::path& work, const makegame::TWorldSize& size) {
    const TGame game = MakeWorld(build, work, size);
    void* page = mmap(nullptr, sizeof(TFigures), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    Require(page != MAP_FAILED, "share memory");
    const OnExit unmap([&] { munmap(page, sizeof(TFigures)); });
    TFigures& figures = *new (page) TFigures;
    Apart([&] { MeasureFrames(build, game, figures); });
    return figures;
}

bool Print(const char* name, double value, const char* unit, double limit) {
    std::printf("%-44s %6.2f %-7s at most %3.1f  %s\n", name, value, unit, limit, value > limit ? "MISSED" : "");
    return value <= limit;
}

void MeasureAll(const fs::path& build, const fs::path& work) {
    const TFigures middle = Measure(build, work / "Middle", makegame::MiddleWorld),
                   large = Measure(build, work / "Large", makegame::LargeWorld);
    std::printf("One cover: %.2f ms\n", large.Cover);
    const std::string dearest = Concat("  with overlay ", large.DearestOverlay, ", the dearest");
    bool kept = Print("A frame's export in the large world", large.Plain / large.Cover, "covers", 1.5);
    kept &= Print(dearest.c_str(), large.Dearest / large.Cover, "covers", 1.5);
    kept &= Print("  against the middle world", large.Plain / middle.Plain, "times", 2);
    Require(kept, "keep the limits");
}

} // namespace

int main(int argc, char** argv) {
    const fs::path build = fs::canonical(argv[0]).parent_path().parent_path();
    const bool keep = argc > 1;
    const fs::path work = keep ? fs::absolute(argv[1]) : fs::temp_directory_path() / Concat("zek-bench-", getpid());
    const bool done = Guarded("bench_Map", false, [&] { return MeasureAll(build, work), true; });
    if (!keep) fs::remove_all(work);
    return done ? EXIT_SUCCESS : EXIT_FAILURE;
}
