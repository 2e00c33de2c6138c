// What the rules of elements, units and groups all ask of the world.
#include "forces/UForceRules.h"

#include "game/UGameSim.h"
#include "host/UHost.h"

int TerrainOfRegion(int region) {
    return RegionDefs.IsRegion(region) ? RegionDefs.Get(region)->GetTerrainType() : Terrain::Clear;
}

int WeatherOfRegion(int region) {
    return GameSim->Weather->GetWeather(region);
}

int HarshnessOfRegion(int region) {
    return RegionDefs.IsRegion(region) ? GameSim->Weather->GetHarshness(region) : Harshness::None;
}

bool TurnIsBeingHosted() {
    return GameSim && GameSim->Host && GameSim->Host->Hosting;
}
