// Reading the list that the message keeps.
#include "factions/messages/UArrivals.h"

#include "factions/messages/UGameEvent.h"
#include "forces/definitions/UUnitDef.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UFields.h"
#include "world/map/URegionDefs.h"

namespace {

std::string NamePlace(int region) {
    const std::string &place = GameSim->Regions->GetPlaceName(region), &name = RegionDefs.Get(region)->Name;
    return place == name ? name : Concat(place, " (", name, ")");
}

} // namespace

std::vector<TArrival> ListArrivals(const TGameEvent& message) {
    std::vector<TArrival> arrivals;
    int region = NoUID;
    for (const std::string& field : message.GetRenforcementList().Fields) {
        if (field.empty()) continue;
        if (!ContainsStr(field, "&")) {
            region = StrToIntDef(field, NoUID);
            const bool isListed = !arrivals.empty() && arrivals.back().Region == region;
            if (RegionDefs.IsRegion(region) && !isListed) arrivals.push_back({region, nullptr, NamePlace(region)});
        } else if (RegionDefs.IsRegion(region)) {
            const int unit = StrToIntDef(GetField(field, 1, '&'), NoUID);
            arrivals.push_back({region, UnitDefs.TryGet(unit), std::string(GetField(field, 2, '&'))});
        }
    }
    return arrivals;
}
