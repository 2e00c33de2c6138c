// Fuzzes the files that lay out the screen: the input is read as a window of widgets and as a classic panel. What comes
// of it is drawn, pointed at, clicked and typed into.
#include "drawing/UMediaLibrarian.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/files/UFileNames.h"
#include "gui/UFrontEnd.h"
#include "gui/UZekDxComponents.h"
#include "platform/FileSystem.h"
#include "support/LineMutator.h"
#include "support/Sample.h"

#include <random>

using namespace fuzz;

namespace {

constexpr int WindowWidth = 1024, WindowHeight = 768;
constexpr const char* Panel = "MAINMAP";

std::string GamePathOf(std::string_view name) {
    return platform::GamePath((GameDir() / name).string());
}

void WriteSeeds() {
    for (const auto& entry : std::filesystem::directory_iterator(GameDir() / "FrontEnd"))
        AddSeed(entry.path().filename().string(), ReadBytes(entry.path()));
}

/// What the mouse can be over.
struct TTarget {
    int UID, ThingUID, X, Y;
};

std::vector<TTarget> ShowFrame() {
    TListThings things;
    Widgets.Export(things);
    things.Sort();
    ++RenderInfos.FrameCounter;
    std::vector<TTarget> targets;
    for (const auto& thing : things) {
        targets.push_back({thing->UID, thing->UID, thing->X, thing->Y});
        for (const TSlaveThing& part : thing->Slaves)
            if (part.HasEvent) targets.push_back({part.UID, thing->UID, thing->X + part.X, thing->Y + part.Y});
    }
    return targets;
}

void ClickOn(const TTarget& target) {
    RenderInfos.HoveredUID = target.UID;
    RenderInfos.HoveredThingUID = target.ThingUID;
    RenderInfos.MouseX = target.X;
    RenderInfos.MouseY = target.Y;
    ShowFrame();
    RenderInfos.LeftDown = true;
    RenderInfos.PressedUID = target.UID;
    ShowFrame();
    RenderInfos.MouseX += 10;
    RenderInfos.MouseY += 10;
    ShowFrame();
    RenderInfos.LeftDown = false;
    RenderInfos.PressedUID = NoUID;
    ShowFrame();
}

void UsePanels() {
    for (const auto& panel : FrontEnds) {
        panel->GetWidth();
        panel->GetHeight();
        for (int index : {-1, 0, panel->Capacity}) {
            panel->GetCooElt(index);
            panel->GetCooBtn(index);
            panel->GetParam(index);
            panel->GetStrParam(index);
        }
        FrontEnds.CanScrollUp(panel->UID);
        FrontEnds.CanScrollDown(panel->UID);
    }
}

} // namespace

extern "C" int LLVMFuzzerInitialize(int*, char***) {
    WriteSeedsIfAsked(WriteSeeds);
    StartSample();
    static TMediaLibrarian library(nullptr, GamePathOf("Graphics"));
    Media = &library;
    RenderInfos.ScreenWidth = WindowWidth;
    RenderInfos.ScreenHeight = WindowHeight;
    return 0;
}

extern "C" std::size_t LLVMFuzzerCustomMutator(std::uint8_t* data, std::size_t size, std::size_t maxSize,
                                               unsigned seed) {
    return MutateLines(data, size, maxSize, seed);
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const std::string_view text = AsText(data, size);
    WriteBytes(GameDir() / "Input/Main.dfm", text);
    WriteBytes(GameDir() / "Input" / Concat(Panel, ".fte"), text);
    FrontEnds.Load(GamePathOf("Input"), WindowWidth, WindowHeight);
    for (int state = 0; state < TOpenStates::Count; ++state) OpenStates.Set(state, true);
    UsePanels();
    for (const TTarget& target : ShowFrame()) ClickOn(target);
    for (const int key : {65, 8, 13, 38, 40}) {
        RenderInfos.LastKeyDown = key;
        ShowFrame();
    }
    RenderInfos.LastKeyDown = 0;
    return 0;
}
