// What a frame of the screen costs, measured in covers: one tinted, blended picture over the whole window, painted by
// the processor in the same run.
#include "Window.h"
#include "drawing/UMediaLibrarian.h"
#include "drawing/URenderer.h"
#include "drawing/UTextDrawer.h"
#include "foundation/files/UFiles.h"
#include "foundation/texts/UText.h"
#include "gui/UZekMainForm.h"

#include <benchmark/benchmark.h>
#include <filesystem>

namespace {

constexpr int RegionSize = 160, MapColumns = 26, MapRows = 20, RegionPictures = 40;
constexpr int Counters = 300, Things = 3000;
constexpr int Windows = 50, WidgetsInWindow = 30;

struct DrawnTexts : TDisplay {
    TSize MeasureText(const TZKFont& font, std::string_view text) const override {
        return MeasureDrawnText(font, text);
    }
};

/// A ragged piece of land with a soft shore, as region pictures are.
platform::Picture PaintRegion(int number) {
    platform::Picture region(RegionSize + 20, RegionSize + 20);
    for (int y = 0; y < region.Height; ++y)
        for (int x = 0; x < region.Width; ++x) {
            const int inland = std::min({x, y, region.Width - 1 - x, region.Height - 1 - y}) - x * y % 7;
            region.At(x, y) = MakeRGBA(90 + number, 140 + x % 16, 90 + y % 16, std::clamp(inland * 40, 0, 255));
        }
    return region;
}

/// The first window is open in all its layers, and the others wait.
std::string WriteWindow(int number) {
    std::string text =
        Concat("object GUIWin", number, ": TMainForm\r\n  ClientWidth = 400\r\n  ClientHeight = 600\r\n");
    for (int i = 0; i < WidgetsInWindow; ++i)
        text += Concat("  object lb", i, ": TZekLabelD\r\n    Top = ", i * 20,
                       "\r\n    Width = 300\r\n    Height = 18\r\n    FontID = 0\r\n    Caption = 'Men under arms: ",
                       i * 100, "'\r\n  end\r\n");
    return text + Concat("  object Data: TZekDxFormDataD\r\n    BackImage = 'Counter.png'\r\n    GameState = ",
                         number == 0 ? "stMilitary" : "stOptions", "\r\n    Layer = 100\r\n    UID = ", 50100 + number,
                         "\r\n  end\r\nend\r\n");
}

class Stage {
public:
    Stage() {
        SetDisplay(&Texts);
        Fonts.Add({.Face = "DejaVu Sans"});
        std::string folder = std::filesystem::temp_directory_path() / "zek-bench-frame";
        std::ranges::replace(folder, '/', '\\');
        CreateFolders(folder);
        auto save = [&](std::string_view name, const platform::Picture& picture) {
            picture.WritePng(JoinPath(folder, name));
        };
        for (int i = 0; i < RegionPictures; ++i) save(Concat("Region", i, ".png"), PaintRegion(i));
        save("Counter.png", platform::Picture(48, 48, MakeRGBA(200, 30, 30, 230)));
        save("Cover.png", platform::Picture(Width, Height, MakeRGBA(30, 30, 30, 100)));
        Media = &Library.emplace(&Canvas, folder);

        for (int i = 0; i < Windows; ++i)
            if (!WriteFileBytes(JoinPath(folder, Concat("GUIWin", i, ".dfm")), WriteWindow(i))) std::abort();
        Widgets.Load(folder, Width);
        OpenStates.Set(stMilitary, true);
        Renderer.MouseMove({.X = Width - 100, .Y = Height - 50}); // off all that lies on the map
    }

    DrawnTexts Texts;
    platform::Window Window{OpenHidden()};
    platform::Canvas Canvas{Window};
    std::optional<TMediaLibrarian> Library;
    TRenderer Renderer{Canvas};
};

Stage& TheStage() {
    static Stage stage;
    return stage;
}

double PaintCover(int run) {
    return MillisecondsOf([&] {
        TheStage().Canvas.Clear(colBlack);
        Media->Draw("Cover", 0, 0, {.Color = MakeRGBA(255, 200, 200, 100 + run % 100)});
        TheStage().Canvas.Present();
    });
}

/// `frame` gets the number of the run, so that no two frames are alike.
void CompareWithCover(benchmark::State& state, int zoom, double most, auto frame) {
    TheStage();
    RenderInfos.Zoom = zoom;
    RenderInfos.OffsetX = RenderInfos.OffsetY = 0;
    double covers = 0, frames = 0;
    int number = 0;
    auto show = [&] {
        TListThings list;
        frame(list, ++number);
        list.Sort();
        TheStage().Renderer.Render(std::move(list));
    };
    show(); // reads the pictures
    for ([[maybe_unused]] auto run : state) {
        covers += PaintCover(number);
        frames += MillisecondsOf(show);
    }
    state.counters["cover_ms"] = {covers, benchmark::Counter::kAvgIterations};
    state.counters["covers"] = frames / covers;
    if (frames > most * covers) state.SkipWithError("slower than it may be");
}

void ManyThings(benchmark::State& state) {
    CompareWithCover(state, 100, 1, [](TListThings& list, int) {
        for (int i = 0; i < Things; ++i)
            AddGameElt(list, {.UID = Things - i,
                              .Subspace = 1,
                              .Level = i % 50 + 100,
                              .X = Width + i,
                              .Picture = i % 2 ? "Counter.png" : "Region1.png",
                              .Pickable = true});
        Widgets.Export(list);
    });
}
BENCHMARK(ManyThings)->Unit(benchmark::kMillisecond);

/// All regions of the map, and counters on them.
void WholeFrame(benchmark::State& state) {
    const int zoom = int(state.range());
    CompareWithCover(state, zoom, zoom == 100 ? 3 : 5, [](TListThings& list, int run) {
        for (int i = 0; i < MapColumns * MapRows; ++i)
            AddGameElt(list, {.UID = i,
                              .Subspace = i,
                              .Level = 1,
                              .X = i % MapColumns * RegionSize,
                              .Y = i / MapColumns * RegionSize,
                              .Picture = Concat("Region", i % RegionPictures, ".png"),
                              .Pickable = true});
        for (int i = 0; i < Counters; ++i)
            AddGameElt(list, {.UID = 1000 + i,
                              .Subspace = i,
                              .Level = 40,
                              .X = i % 20 * 90 + run % 2,
                              .Y = i / 20 * 70,
                              .Picture = "Counter.png",
                              .Pickable = true});
        Widgets.Export(list);
    });
}
BENCHMARK(WholeFrame)->Arg(100)->Arg(60)->Arg(30)->Unit(benchmark::kMillisecond);

void Borders(benchmark::State& state) {
    constexpr int sides = 3000, inRow = 60;
    auto borders = std::make_shared<TSegments>();
    for (int i = 0; i < sides; ++i) {
        const float x = float(i % inRow * 32), y = float(i / inRow * 20);
        borders->push_back({{x, y, 0}, {x + 25, y + float(i % 21), 0}, "Counter.png", MakeRGBA(40, 30, 20, 200)});
    }
    CompareWithCover(state, 100, 2, [&](TListThings& list, int run) {
        AddPlainGameElt(list, 2, 0, 0, NoPicture).AddSegmentList(borders, 3 + run % 2);
    });
}
BENCHMARK(Borders)->Unit(benchmark::kMillisecond);

} // namespace

BENCHMARK_MAIN();
