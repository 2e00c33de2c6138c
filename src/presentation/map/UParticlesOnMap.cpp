// What drifts, sails and smokes over the map.
#include "commands/states/UGameStates.h"
#include "drawing/UMediaLibrarian.h"
#include "drawing/UParticles.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/maths/UDice.h"
#include "gui/UFrontEnd.h"
#include "presentation/UExport.h"
#include "presentation/USteps.h"
#include "presentation/map/UMapTraffic.h"
#include "settings/USettings.h"
#include "world/weather/UWeather.h"

namespace {

void Draw(TListThings& list, const TParticle& particle) {
    AddPlainGameElt(list, particle.Level, int(particle.X), int(particle.Y), particle.GetImage(), colWhite,
                    particle.Frame);
}

// --- Weather

TParticleEngine Clouds(20);

/// Each looks like the weather below it.
void FitClouds() {
    for (TParticle* cloud : Clouds) {
        const int region = RegionDefs.FindRegionAt(int(cloud->X), int(cloud->Y));
        if (region != NoUID && !cloud->Hidden)
            cloud->Image = std::clamp(GameSim->Weather->GetWeather(region), 0, CountOf(cloud->Def->Images) - 1);
    }
}

void AddCloud() {
    constexpr int definition = 0, level = 15, mostKept = 40;
    if (Clouds.Count() >= mostKept) Clouds.DropOne(true);
    const TRect view = RenderInfos.GetViewRect();
    const auto within = [](int first, int last) { return first + ShowDice(std::max(last - first, 1)) - 1; };
    const float x = float(std::clamp(within(view.Left, view.Right), 0, sysGameSimWidth)),
                y = float(std::clamp(within(view.Top, view.Bottom), 0, sysGameSimHeight));
    if (TParticle* cloud = Clouds.AddParticle(definition, level, x, y)) {
        cloud->Speed = 1;
        cloud->Trajectory = TDriftEquation();
    }
}

void ExportWeather(TListThings& list) {
    constexpr int framesBetweenLooks = 15;
    Clouds.Update();
    if (RenderInfos.FrameCounter % framesBetweenLooks == 0) FitClouds();
    if (Clouds.CanAdd()) AddCloud();
    for (const TParticle* cloud : Clouds) Draw(list, *cloud);
}

// --- Trade

TZekLanes Traffic;

/// It waits while the player asks one of them for its name.
void ExportTraffic(TListThings& list) {
    constexpr int draught = 5;
    const int map = FrontEndUID("MAINMAP");
    const auto hovered = std::ranges::find(Traffic, RenderInfos.HoveredUID, &TParticle::UID);
    if (hovered == Traffic.end())
        Traffic.Update();
    else
        ShowDelayedToolTip(list, (*hovered)->Hints, false);
    for (const TParticle* particle : Traffic) // with its wheels, or its keel, on the lane
        AddGameElt(list, {.UID = particle->UID,
                          .FrontEndUID = map,
                          .Subspace = map,
                          .Level = particle->Level,
                          .X = int(particle->X) - Media->GetImageWidth(particle->GetImage()) / 2,
                          .Y = int(particle->Y) - Media->GetImageHeight(particle->GetImage()) + draught,
                          .Picture = particle->GetImage(),
                          .Facing = particle->Heading,
                          .AnimTick = particle->Frame,
                          .Pickable = true});
}

} // namespace

void ClearMapParticles() {
    MapParticles.Clear();
    Clouds.Clear();
    ClearTraffic();
}

void ClearTraffic() {
    Traffic.Clear();
}

void ExportParticles(TListThings& list) {
    constexpr int lowestZoomForTrade = 51;
    if (!GameStates.IsInSubState()) return;
    MapParticles.Update();
    for (const TParticle* particle : MapParticles) Draw(list, *particle);
    if (GameStates.IsInState(stWeather)) ExportWeather(list);
    if (rulCommerceMode > RuleMode::Simple && RenderInfos.Zoom >= lowestZoomForTrade && Media) ExportTraffic(list);
}
