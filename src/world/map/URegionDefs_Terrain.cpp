// What follows from the present terrain of a region: land or water, open to ships or not, its colour.
#include "forces/UForceTypes.h"
#include "foundation/UGlobConst.h"
#include "foundation/display/UDisplay.h"
#include "rules/UTerrainDef.h"
#include "settings/USettings.h"
#include "world/map/URegionDefs.h"

namespace {

constexpr int HoverAlpha = 90;
constexpr int RiverMarkerTerrains[] = {Terrain::MinorRiverCrossing, Terrain::MajorRiverCrossing, 51, 52, 53};

struct TTerrainColor {
    int Terrain;
    const TColor& Color;
};

const TTerrainColor TerrainColors[] = {
    {Terrain::Ocean, colOcean},
    {Terrain::FreezingOcean, colOceanFrz},
    {Terrain::FreezingShallow, colRiverFrz},
    {Terrain::Shallow, colRiver},
    {Terrain::Prairie, colPrairie},
    {Terrain::Forest, colForest},
    {Terrain::Wood, colWood},
    {Terrain::Wilderness, colWilderness},
    {Terrain::Mountain, colMountain},
    {Terrain::Desert, colDesert},
    {Terrain::ImpassableMountain, colImpMount},
    {Terrain::Marsh, colMarsh},
    {Terrain::CoastalWaters, colCoastal},
    {Terrain::Hills, colHill},
    {Terrain::WoodedHills, colWoodHill},
    {Terrain::Swamp, colSwamp},
    {Terrain::Steppe, colSteppes},
    {Terrain::Alpine, colAlpine},
    {Terrain::Bocage, colBocage},
    {Terrain::Moor, colMoor},
};

int TerrainTypeOf(const TRegionDef* def) {
    return def ? def->GetTerrainType() : NoUID;
}

bool CarriesShips(const TTerrainDef& terrain, int weather) {
    return !terrain.IsLand() &&
           terrain.GetDayCost(std::max<int>(weather, WeatherKind::Fair), MoveType::AllWater) != Impassable;
}

} // namespace

const TTerrainDef* TRegionDefs::GetTerrainDef(int region) const {
    const TRegionDef* def = Get(region);
    return def ? def->GetTerrainDef() : nullptr;
}

bool TRegionDefs::IsLandRegion(int region) const {
    const TTerrainDef* terrain = GetTerrainDef(region);
    return terrain && terrain->IsLand();
}

bool TRegionDefs::IsWaterRegion(int region) const {
    const TTerrainDef* terrain = GetTerrainDef(region);
    return terrain && !terrain->IsLand();
}

int TRegionDefs::GetForceKind(int region) const {
    return IsLandRegion(region) ? ForceKind::Land : ForceKind::Naval;
}

bool TRegionDefs::IsShipBarrier(int region, int weather) const {
    const TTerrainDef* terrain = GetTerrainDef(region);
    return terrain && !CarriesShips(*terrain, weather);
}

bool TRegionDefs::IsNavigableWater(int region, int weather) const {
    const TTerrainDef* terrain = GetTerrainDef(region);
    return terrain && CarriesShips(*terrain, weather);
}

bool TRegionDefs::IsSpecialTerrain(int region) const {
    return Contains(RiverMarkerTerrains, TerrainTypeOf(Get(region)));
}

bool TRegionDefs::IsOceanTerrain(int region) const {
    const int terrain = TerrainTypeOf(Get(region));
    return terrain == Terrain::Ocean || terrain == Terrain::FreezingOcean;
}

std::string_view TRegionDefs::GetTerrainName(int region) const {
    const TTerrainDef* terrain = GetTerrainDef(region);
    return terrain ? std::string_view(terrain->Name) : "";
}

int TRegionDefs::GetHideBonus(int region, int weather) const {
    const TTerrainDef* terrain = GetTerrainDef(region);
    return terrain ? terrain->GetHideBonus(weather) : 0;
}

TColor TRegionDefs::GetTerrainColor(int region, CapAlpha cap) const {
    const int terrain = TerrainTypeOf(Get(region));
    TColor color = colPlain;
    for (const TTerrainColor& entry : TerrainColors)
        if (entry.Terrain == terrain) color = entry.Color;
    return cap == CapAlpha::Yes ? LimitAlpha(color, HoverAlpha) : color;
}

std::string TRegionDefs::GetMapImageName(int) const {
    return Display().GetMainMapImage();
}
