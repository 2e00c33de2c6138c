// Asking whether a force may go where the player sends it, and telling him why not.
#include "commands/forces/UMarchRefusals.h"

#include "commands/forces/UForceTexts.h"
#include "forces/UDelays.h"
#include "foundation/maths/UPathFinder.h"
#include "foundation/texts/UScreenTexts.h"
#include "world/weather/UWeather.h"

namespace {

std::string TellLackOfShips(const TGroup& fleet, int load) {
    const int room = fleet.GetFreeTransportCapacity();
    return load > room ? WithWeightAndRoom(strNotEnoughTransport, load, room) : strNotEnoughTransport;
}

/// Empty unless the enemy's ships close the strait between these shores.
std::string GetStraitText(const TGroup& group, int from, int to) {
    const bool isClosed = group.GetFaction()->IsLinkCut(from, to);
    return isClosed ? FormatLocal(GetLocalString("strStraitClosed"), {RegionDefs.Get(to)->Name}) : "";
}

/// The way by land through the fewest regions, be it closed or not; of several the quickest. Empty without one.
TIntList FindDirectWay(const TGroup& group, int to) {
    constexpr int perRegion = 100 * Impassable;
    TPathFinder map(0, std::numeric_limits<int>::max(), UseHeuristic::No);
    for (const TRegionDef* region : RegionDefs) map.Add(region->UID, region->Name, region->XC, region->YC);
    for (const TRegionDef* region : RegionDefs)
        for (const int next : RegionDefs.GetAdjLandRegionsList(region->UID))
            map.FindNode(region->UID)->AddNeighborByUID(next);
    map.OnGetNodeCost = [&group](const TPathNode& from, const TPathNode& next) {
        return perRegion + GetStepCost(group, from.UID, next.UID);
    };
    TIntList way;
    return map.Find(group.StartSubSpace, to, way) ? way : TIntList();
}

/// What closes the direct way there to troops on land. Empty when nothing does, or no land leads there.
std::string GetClosedWayText(const TGroup& group, int region) {
    const TIntList way = FindDirectWay(group, region);
    for (int stop = 1; stop < way.Count(); ++stop) {
        const int from = way[stop - 1], next = way[stop];
        if (GetStepCost(group, from, next) < Impassable) continue;
        const std::string &name = RegionDefs.Get(next)->Name, &before = RegionDefs.Get(from)->Name;
        const std::string strait = GetStraitText(group, from, next);
        return strait.empty()
                   ? FormatLocal(GetLocalString("strDirectWayClosed"), {before, name, GetBarText(group, next)})
                   : strait;
    }
    return "";
}

} // namespace

bool CanEnter(const TGroup& group, int region, WithPartner partner) {
    // A closed border gives no reason, and an older one would be told in its place.
    group.Move.MoveBlockReason = MoveBlock::None;
    return group.CanAllUnitsMove(region, partner);
}

std::string GetBarText(const TGroup& group, int region) {
    if (group.IsLand() && !RegionDefs.IsLandRegion(region)) return GetLocalString("strTroopsNeedShips");
    if (group.IsNaval() && GameSim->Weather->IsIcedUp(region)) return GetIceText(region, region);
    const bool isBorder =
        group.Move.MoveBlockReason == MoveBlock::None && group.GetFaction()->GetEntryRestriction(region) != 0;
    // An enemy's harbour or canal has no reason of its own.
    const bool isForeignPort =
        group.IsNaval() && RegionDefs.IsLandRegion(region) && group.Move.MoveBlockReason == MoveBlock::None;
    if (isForeignPort) return strImpShipsOnLand;
    if (isBorder) {
        const bool isWarDeclared = group.GetFaction()->IsDeclaringWarOn(GameSim->Regions->GetOwner(region));
        return GetLocalString(isWarDeclared ? "strWarNotBegunYet" : "strNoRightOfPassage");
    }
    if (group.HasMarkedUnit()) return GetFixedText(group); // recruits could not go anywhere
    const std::string strait = GetStraitText(group, group.StartSubSpace, region);
    return strait.empty() ? group.GetMoveRefusalText() : strait;
}

std::string GetNoWayText(const TGroup& group, int region) {
    if (const std::string reason = GetFixedText(group); !reason.empty()) return reason;
    if (group.IsNaval()) {
        const std::string ice = GetIceText(group.StartSubSpace, region);
        return ice.empty() ? strNoPathFoundFleet : ice;
    }
    if (!group.IsLand()) return strNoPathFoundGeneric;
    if (RegionDefs.IsLandRegion(group.StartSubSpace)) {
        const std::string closed = GetClosedWayText(group, region);
        return closed.empty() ? strNoPathFoundArmy : closed;
    }
    return RegionDefs.IsLandRegion(region) ? GetLocalString("strLandsFromBeside") : strExcludingTransport;
}

std::string GetIceText(int from, int to) {
    const auto isIced = [](int water) { return GameSim->Weather->IsIcedUp(water); };
    for (const int end : {from, to}) {
        std::vector<int> waters{end};
        if (RegionDefs.GetAdjWaterRegionsList(end, Ships::OceanGoing).empty())
            for (const TRegionLink& link : RegionDefs.Get(end)->Links) waters.push_back(link.UID);
        const auto iced = std::ranges::find_if(waters, isIced);
        if (iced != waters.end()) return FormatLocal(GetLocalString("strIceBarsTheWay"), {RegionDefs.Get(*iced)->Name});
    }
    return "";
}

std::string TellLackOfShips(const TGroup& fleet, const TGroup& troops) {
    const std::vector<int> waters = RegionDefs.GetAdjWaterRegionsList(fleet.StartSubSpace);
    const int sea = fleet.IsInHarbor() && !waters.empty() ? waters.front() : fleet.StartSubSpace;
    return TellLackOfShips(fleet, troops.GetTransportLoad(RegionDefs.Get(sea)->GetTerrainType()));
}

std::string TellLackOfTransport(const TGroup& group, int order) {
    const TFaction& faction = *group.GetFaction();
    const bool byRail = order == SpecialOrder::RailMove;
    const int weight = byRail ? group.GetShippingWeight() : group.GetWeight(),
              room = byRail ? faction.GetFreeRail(RawCapacity::Yes) : faction.GetFreeTransport(RawCapacity::Yes);
    return weight > room ? WithWeightAndRoom(byRail ? strSpecRailMoveNo : strSpecRiverMoveNo, weight, room) : "";
}

std::string GetOverloadText(const TGroup& force, const TGroup& others) {
    for (const int order : {SpecialOrder::RailMove, SpecialOrder::RiverTransport})
        if (force.HasSpecOrder(order) && !others.HasSpecOrder(order))
            if (const std::string lack = TellLackOfTransport(others, order); !lack.empty()) return lack;
    if (!force.IsBeingLoaded()) return {};
    const TGroup& fleet = *force.GetLinkingGroup();
    const int terrain = RegionDefs.Get(fleet.StartSubSpace)->GetTerrainType();
    const int load = force.GetTransportLoad(terrain) + others.GetTransportLoad(terrain);
    return load > fleet.GetFreeTransportCapacity() ? TellLackOfShips(fleet, load) : std::string();
}

std::string GetLockedText(const TGroup& group) {
    return FormatLocal(GetLocalString("strForceIsLocked"), {group.GetName()});
}
