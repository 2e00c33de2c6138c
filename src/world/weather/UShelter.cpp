// The towns, depots and forts in which troops shelter.
#include "world/weather/UShelter.h"

#include "world/views/URegion.h"

bool SheltersTroops(const TRegion& home) {
    return home.Control >= ControlForShelter && (home.FindCity() || home.FindDepot() || home.FindFort());
}
