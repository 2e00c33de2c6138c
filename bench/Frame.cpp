// What a frame of the screen costs, measured in covers: one tinted, blended picture over the whole window, painted by
// the processor in the same run.
#include "drawing/UMediaLibrarian.h"
#include "drawing/URenderer.h"
#include "platform/Clock.h"
#include "platform/media/Canvas.h"

#include <benchmark/benchmark.h>
#include <filesystem>
#include <stdlib.h>

namespace {

constexpr int Width = 1920, Height = 1080;
constexpr int RegionSize = 160, MapColumns = 26, MapRows = 20;
constexpr int Counters = 300, Things = 3000;

/// A ragged piece of land with a soft shore, as region pictures are.
platform::Picture PaintRegion(int number) {
    platform::Picture region(RegionSize + 20, RegionSize + 20);
    for (int y = 0; y < region.Height; ++y)
        for (int x = 0; x < region.Width; ++x) {
            const int inland = std::min({x, y, region.Width - 1 - x, region.Height - 1 - y}) - (x * y) % 7;
            region.At(x, y) = MakeRGBA(90 + number, 140 + x % 16, 90 + y % 16, std::clamp(inland * 40, 0, 255));
        }
    return region;
}

class Stage {
public:
    Stage() {
        setenv("SDL_VIDEODRIVER", "dummy", 1);
        setenv("SDL_RENDER_DRIVER", "software", 1);
        const std::filesystem::path folder = std::filesystem::temp_directory_path() / "zek-bench-frame";
        std::filesystem::create_directories(folder);
        auto save = [&](const std::string& name, const platform::Picture& picture) {
            std::string path = folder / name;
            std::ranges::replace(path, '/', '\\');
            picture.WritePng(path);
        };
        for (int i = 0; i < 40; ++i) save("Region" + std::to_string(i) + ".png", PaintRegion(i));
        save("Counter.png", platform::Picture(48, 48, MakeRGBA(200, 30, 30, 230)));
        save("Cover.png", platform::Picture(Width, Height, MakeRGBA(30, 30, 30, 100)));
        std::string path = folder;
        std::ranges::replace(path, '/', '\\');
        Window = std::make_unique<platform::Window>(platform::Window::Options{"Bench", Width, Height});
        Canvas = std::make_unique<platform::Canvas>(*Window);
        Library = std::make_unique<TMediaLibrarian>(Canvas.get(), path);
        Media = Library.get();
        Renderer = std::make_unique<TRenderer>(*Canvas);
        std::filesystem::remove_all(folder / "none");
    }

    std::unique_ptr<platform::Window> Window;
    std::unique_ptr<platform::Canvas> Canvas;
    std::unique_ptr<TMediaLibrarian> Library;
    std::unique_ptr<TRenderer> Renderer;
};

Stage& TheStage() {
    static Stage stage;
    return stage;
}

template <class Body>
double Milliseconds(Body body) {
    const std::int64_t start = platform::Nanoseconds();
    body();
    return double(platform::Nanoseconds() - start) / 1e6;
}

double Cover(int shade) {
    return Milliseconds([&] {
        TheStage().Canvas->Clear(colBlack);
        Media->Draw("Cover", 0, 0, {.Color = MakeRGBA(255, 200, 200, 100 + shade % 100)});
        TheStage().Canvas->Present();
    });
}

/// The regions of the map, and counters on them.
TListThings MakeMap(int frame) {
    TListThings list;
    for (int i = 0; i < MapColumns * MapRows; ++i)
        AddGameElt(list, {.UID = i,
                          .Subspace = i,
                          .Level = 1,
                          .X = i % MapColumns * RegionSize,
                          .Y = i / MapColumns * RegionSize,
                          .Picture = "Region" + std::to_string(i % 40) + ".png",
                          .Pickable = true});
    for (int i = 0; i < Counters; ++i)
        AddGameElt(list, {.UID = 1000 + i,
                          .Subspace = i,
                          .Level = 40,
                          .X = i % 20 * 90 + frame % 2,
                          .Y = i / 20 * 70,
                          .Picture = "Counter.png",
                          .Pickable = true});
    return list;
}

void ReportCovers(benchmark::State& state, auto frame) {
    double covers = 0, frames = 0;
    int number = 0;
    for ([[maybe_unused]] auto run : state) {
        covers += Cover(++number);
        frames += frame(number);
    }
    state.counters["cover_ms"] = {covers, benchmark::Counter::kAvgIterations};
    state.counters["covers"] = frames / covers;
}

/// Building, sorting and hit-testing many things: at most 1 cover.
void ManyThings(benchmark::State& state) {
    TheStage();
    RenderInfos.Zoom = 100;
    ReportCovers(state, [](int) {
        return Milliseconds([] {
            TListThings list;
            for (int i = 0; i < Things; ++i)
                AddGameElt(list, {.UID = Things - i,
                                  .Subspace = 1,
                                  .Level = i % 50 + 100,
                                  .X = Width + i,
                                  .Picture = i % 2 ? "Counter.png" : "Region1.png",
                                  .Pickable = true})
                    .AddText("12", "0", 0, 0, colWhite);
            list.Sort();
            TheStage().Renderer->Render(std::move(list));
        });
    });
}
BENCHMARK(ManyThings)->Unit(benchmark::kMillisecond);

/// A whole frame: at most 3 covers, and 5 when the map is zoomed.
void WholeFrame(benchmark::State& state) {
    TheStage();
    RenderInfos.Zoom = int(state.range());
    RenderInfos.OffsetX = RenderInfos.OffsetY = 0;
    ReportCovers(state, [](int number) {
        return Milliseconds([&] {
            TListThings list = MakeMap(number);
            list.Sort();
            TheStage().Renderer->Render(std::move(list));
        });
    });
}
BENCHMARK(WholeFrame)->Arg(100)->Arg(60)->Arg(30)->Unit(benchmark::kMillisecond);

/// The borders of all regions: at most 1 cover.
void Borders(benchmark::State& state) {
    TheStage();
    RenderInfos.Zoom = 100;
    auto borders = std::make_shared<TSegments>();
    for (int i = 0; i < 3000; ++i) {
        const float x = float(i % 60 * 32), y = float(i / 60 * 20);
        borders->push_back({{x, y, 0}, {x + 25, y + float(i % 21), 0}, "Counter.png", MakeRGBA(40, 30, 20, 200)});
    }
    ReportCovers(state, [&](int number) {
        return Milliseconds([&] {
            TListThings list;
            AddPlainGameElt(list, 2, 0, 0, NoPicture).AddSegmentList(borders, 3 + number % 2);
            TheStage().Renderer->Render(std::move(list));
        });
    });
}
BENCHMARK(Borders)->Unit(benchmark::kMillisecond);

} // namespace

BENCHMARK_MAIN();
