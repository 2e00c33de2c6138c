// Which regions the player cannot see into.
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/URegionCommon.h"
#include "world/URegionDefs.h"

bool TGameSim::IsRegionFogged(int regionUID) const {
    if (!FoWActivated || EditorMode) return false;
    TRegionCmn* region = Regions->Fetch(regionUID);
    if (!PlayerFaction || !region || region->BlockState == Block::ForGood) return true;

    if (region->FogCache == NotComputed) {
        const int kind = RegionDefs.IsLandRegion(regionUID) ? ForceKind::Land : ForceKind::Naval;
        region->FogCache = Regions->GetNeighbourhoodValue(regionUID, *PlayerFaction, kind) == 0;
    }
    return region->FogCache == 1;
}
