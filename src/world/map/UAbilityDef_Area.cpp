// The one test of an ability that needs the map.
#include "rules/UAbilityDef.h"
#include "world/map/UArea.h"

bool TAbiDef::AllowsRegion(int regionUID) const {
    const int area = Params[AreaParam];
    return area == NoUID || area == Any || Areas.RegionInList(area, regionUID);
}
