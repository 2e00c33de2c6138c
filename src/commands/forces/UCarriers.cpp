// Choosing the fleet that troops board.
#include "commands/forces/UCarriers.h"

#include "commands/UMapForces.h"
#include "factions/UFaction.h"
#include "forces/groups/UGroup.h"
#include "foundation/lists/UListQueries.h"
#include "game/UGameSim.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

#include <span>

namespace {

/// They could carry troops too, but the nation lives by their trade.
bool AreMerchants(const TGroup& fleet) {
    return fleet.CountElementsWithAttribute(CommerceShipTag) > 0;
}

/// Locked ones take nobody, nor do those that wait for other troops or must stay in place.
bool CanBoard(const TGroup& troops, const TGroup& fleet) {
    const int partner = fleet.LinkedGroupUID;
    if (fleet.IsTabOpen() || fleet.HasFixedUnit(0) || (partner != NoUID && partner != troops.UID)) return false;
    return fleet.IsInHarbor() ? HasRoomOffshore(fleet, troops)
                              : fleet.CanTransportInto(fleet.StartSubSpace, nullptr, &troops);
}

/// Nothing for an empty list.
TGroup* ChooseCarrier(const TGroup& troops, TListGroups fleets) {
    std::stable_partition(fleets.begin(), fleets.end(), [](const TGroup* fleet) { return !AreMerchants(*fleet); });
    if (TGroup* free = FirstWhere(fleets, [&](const TGroup* fleet) { return CanBoard(troops, *fleet); })) return free;
    const auto roomiest = std::ranges::max_element(fleets, {}, &TGroup::GetFreeTransportCapacity);
    return roomiest == fleets.end() ? nullptr : *roomiest;
}

} // namespace

bool HasRoomOffshore(const TGroup& carrier, const TGroup& cargo) {
    constexpr std::size_t watersAsked = 2;
    const std::vector<int> waters = RegionDefs.GetAdjWaterRegionsList(carrier.StartSubSpace);
    return std::ranges::any_of(std::span(waters).first(std::min(waters.size(), watersAsked)), [&](int water) {
        return cargo.GetTransportLoad(RegionDefs.Get(water)->GetTerrainType()) <= carrier.GetFreeTransportCapacity();
    });
}

TGroup* FindFleetToJoin(const TGroup& group, int harborRegion) {
    TListGroups fleets = group.GetFaction()->Regions->At(harborRegion).Groups;
    // Troops board none that can't put to sea, such as one with ships that are still being built.
    std::erase_if(fleets, [&](const TGroup* fleet) {
        return fleet == &group || !fleet->IsInHarbor() || (group.IsLand() && fleet->HasFixedUnit(0));
    });
    if (group.IsLand()) return ChooseCarrier(group, std::move(fleets));
    const auto first = std::ranges::min_element(fleets, {}, &TGroup::IsTabOpen); // a locked one only tells so
    return first == fleets.end() ? nullptr : *first;
}

TGroup& ChooseFleet(const TGroup& troops, TGroup& shown) {
    if (!troops.IsLand() || !shown.IsNaval() || shown.GetFaction() != troops.GetFaction()) return shown;
    TListGroups fleets = ListNeighbours(shown);
    fleets.insert(fleets.begin(), &shown);
    TGroup* partner = troops.GetLinkingGroup();
    return Contains(fleets, partner) ? *partner : *ChooseCarrier(troops, std::move(fleets));
}
