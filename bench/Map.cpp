// What the map adds to a frame, in a large world and in a middle one, measured in covers: one tinted, blended picture
// over the whole window, painted by the processor.
//
//     bench_Map [FOLDER]      a folder that is named is kept, with the worlds in it
#include "Screen.h"
#include "commands/UScreen.h"
#include "commands/states/UGameStates.h"
#include "factions/UFaction.h"
#include "forces/definitions/UUnitDef.h"
#include "forces/groups/UGroup.h"
#include "gui/UFrontEnd.h"
#include "host/UHost.h"
#include "presentation/UExport.h"
#include "rules/URegionDecisionsDef.h"
#include "rules/UStrucDef.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"

#include <algorithm>

namespace {

constexpr int Frames = 20, Overlays = 20;

/// Milliseconds a frame: with nothing over the map, and with what costs most of all that can lie there.
struct TFigures {
    double Cover = 0, Plain = 0, Dearest = 0;
    std::array<char, 80> DearestLook{};
};

/// The quickest round counts, for each of its frames.
double MillisecondsOfOne(int frames, auto frame) {
    constexpr int rounds = 10;
    double best = std::numeric_limits<double>::max();
    for (int round = 0; round < rounds; ++round)
        best = std::min(best, MillisecondsOf([&] {
                                  for (int i = 0; i < frames; ++i) frame(i);
                              }) / frames);
    return best;
}

/// The middle of the first nation's land.
void LookAtHome() {
    const TFaction& player = *GameSim->PlayerFaction;
    const TRegionDef& home = *RegionDefs.Get(player.Groups[0]->StartSubSpace);
    RenderInfos.Zoom = 100;
    RenderInfos.OffsetX = Width / 2 - home.XC;
    RenderInfos.OffsetY = Height / 2 - home.YC;
}

void OpenMap() {
    Require(!GameSim->PlayerFaction->Groups.IsEmpty(), "find the player's forces");
    GameSim->PlayerFaction->SetAllRegionsKnown();
    OpenStates.Set(stMainMenu, false);
    OpenStates.Set(stMilitary, true);
    LookAtHome();
}

double ExportFrames() {
    return MillisecondsOfOne(Frames, [](int) {
        TListThings panels, things;
        ExportFrontEnds(panels);
        ExportData(things);
        ++RenderInfos.FrameCounter;
    });
}

/// The overlays, and the previews of what the player can recruit, decree and build. `see` gets the name of each.
void LayEachOverMap(auto see) {
    for (Screen.Map.Overlay = 1; Screen.Map.Overlay <= Overlays; ++Screen.Map.Overlay)
        see(Concat("overlay ", Screen.Map.Overlay));
    Screen.Map.Overlay = 0;

    OpenStates.Set(stGUIRecruitPanel, true);
    for (const TUnitDef* unit : UnitDefs) see(Concat("recruiting ", (Screen.Selection.Recruit = unit)->Name));
    OpenStates.Set(stGUIRecruitPanel, false);
    OpenStates.Set(stGUIDecisionsPanel, true);
    for (const TRgnDecisionDef* decision : RgnDecisionDefs)
        see(Concat("decreeing ", (Screen.Selection.Decision = decision)->Name));
    OpenStates.Set(stGUIDecisionsPanel, false);
    while (!GameStates.IsBuildingSubMode()) GameStates.ToState(stEconomy);
    for (const TStrucDef* structure : StrucDefs)
        see(Concat("building ", (Screen.Selection.Building = structure)->Name));
}

void MeasureFrames(const fs::path& build, const TGame& game, TFigures& figures) {
    TWorldOnScreen world(build, game);
    Buttons.Load(FrontEndFolder, Width);
    FrontEnds.Load(FrontEndFolder, Width, Height);
    OpenMap();

    figures.Cover = MillisecondsOfOne(10, [&](int run) {
        Media->Draw("MenuBack.png", 0, 0, {.Color = MakeRGBA(255, 200, 200, 100 + run)});
        world.Canvas.Present();
    });
    figures.Plain = ExportFrames();
    LayEachOverMap([&](const std::string& look) {
        const double cost = ExportFrames();
        if (cost <= figures.Dearest) return;
        figures.Dearest = cost;
        look.copy(figures.DearestLook.data(), figures.DearestLook.size() - 1);
        figures.DearestLook[std::min(look.size(), figures.DearestLook.size() - 1)] = 0;
    });
    std::printf("%d regions, %d of them in view\n", RegionDefs.Count(), CountOf(GameSim->ExportedRegions));
}

TFigures Measure(const fs::path& build, const fs::path& work, const makegame::TWorldSize& size) {
    const TGame game = MakeWorld(build, work, size);
    const TShared<TFigures> shared;
    TFigures& figures = *shared;
    Apart([&] { MeasureFrames(build, game, figures); });
    return figures;
}

void MeasureAll(const fs::path& build, const fs::path& work) {
    const TFigures middle = Measure(build, work / "Middle", makegame::MiddleWorld),
                   large = Measure(build, work / "Large", makegame::LargeWorld);
    std::printf("One cover: %.2f ms\n", large.Cover);
    bool kept = Report("A frame's export in the large world", large.Plain / large.Cover, "covers", 1.5);
    kept &= Report(Concat("  at most, ", large.DearestLook.data()), large.Dearest / large.Cover, "covers", 1.5);
    kept &= Report("  against the middle world", large.Plain / middle.Plain, "times", 2);
    Require(kept, "keep the limits");
}

} // namespace

int main(int argc, char** argv) {
    return RunInFolder("bench_Map", argc, argv, MeasureAll);
}
