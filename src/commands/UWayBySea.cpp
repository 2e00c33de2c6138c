// What the player does to bring troops over the sea: the harbours that they reach, and the ships that can take them.
#include "commands/UWayBySea.h"

#include "commands/UDrops.h"
#include "factions/UFaction.h"
#include "forces/UFoundWay.h"
#include "forces/groups/UGroup.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/texts/ULocalize.h"
#include "game/UGameSim.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

/// Impassable when no way leads there.
int GetDaysTo(const TGroup& group, int region) {
    const std::optional<TIntList> way = FindOrderedWay(group, region);
    return way ? group.GetPathCost(TGroup::WholePath, &*way) : Impassable;
}

/// The harbour that the troops reach first, of those that suit. NoUID without one.
template <class Suits>
int FindPort(const TGroup& troops, Suits suits) {
    const auto isPort = [&](int region) {
        return GameSim->Regions->GetDockableHarbor(*troops.GetFaction(), region) && suits(region);
    };
    if (isPort(troops.StartSubSpace)) return troops.StartSubSpace;
    int nearest = NoUID, fewestDays = Impassable;
    for (const TRegionCmn* region : *GameSim->Regions) {
        if (!isPort(region->UID)) continue;
        const int days = GetDaysTo(troops, region->UID);
        if (days < fewestDays) nearest = region->UID;
        fewestDays = std::min(fewestDays, days);
    }
    return nearest;
}

/// Merchants could carry them too, but the nation lives by their trade.
bool CanCarry(const TGroup& fleet, const TGroup& troops) {
    return fleet.IsNaval() && CanBoard(troops, fleet) && fleet.CountElementsWithAttribute(CommerceShipTag) == 0;
}

const TGroup* FindFleetIn(int port, const TGroup& troops) {
    return FirstWhere(troops.GetFaction()->Regions->At(port).Groups,
                      [&](const TGroup* fleet) { return CanCarry(*fleet, troops); });
}

const TGroup* FindFleetToFetch(const TGroup& troops, int port) {
    const TGroup* nearest = nullptr;
    int fewestDays = Impassable;
    for (const TGroup* fleet : troops.GetFaction()->Groups) {
        if (!CanCarry(*fleet, troops)) continue;
        const int days = GetDaysTo(*fleet, port);
        if (days < fewestDays) nearest = fleet;
        fewestDays = std::min(fewestDays, days);
    }
    return nearest;
}

} // namespace

std::string TellWayBySea(const TGroup& troops) {
    const auto nameOf = [](int region) { return RegionDefs.Get(region)->Name; };
    const int portWithShips = FindPort(troops, [&](int port) { return FindFleetIn(port, troops) != nullptr; });
    if (portWithShips != NoUID)
        return FormatLocal(GetLocalString("strBoardInPort"),
                           {nameOf(portWithShips), FindFleetIn(portWithShips, troops)->GetName()});
    const int port = FindPort(troops, [](int) { return true; });
    const TGroup* fleet = port == NoUID ? nullptr : FindFleetToFetch(troops, port);
    return fleet ? FormatLocal(GetLocalString("strFetchByFleet"),
                               {fleet->GetName(), nameOf(fleet->StartSubSpace), nameOf(port)})
                 : GetLocalString("strNoShipsForThem");
}
