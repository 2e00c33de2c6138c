// A faction's rail and shipping capacity: the units that stand for it, who uses it, and what is left for supply.
#include "factions/UFaction.h"
#include "factions/military/USupplyTransport.h"
#include "forces/definitions/UModel.h"
#include "forces/definitions/UUnitDef.h"
#include "forces/groups/UGroup.h"
#include "forces/groups/ULostTransport.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

#include <cmath>

namespace {

constexpr int NoPool = -1;

/// The fields of Slot::AssetUnitDefs. The first three come together; older scenarios lack the last.
enum : int { RiverAsset = 1, SecondAsset, SupplyNetworkAsset, NavalAsset };

int AssetUnit(const TFaction& faction, int field, const char* operation) {
    const std::string& text = faction.Slots[Slot::AssetUnitDefs];
    if (CountFields(text) >= std::max<int>(field, SupplyNetworkAsset)) return GetIntField(text, field);
    LogMsg({operation, "Incomplete informations:", text, "for faction", faction.GetName()}, Error);
    return NoUID;
}

const TModel* FirstModelOf(int unitDefUID) {
    const TUnitDef* def = UnitDefs.TryGet(unitDefUID);
    return def ? def->GetFirstModel() : nullptr;
}

/// Nothing where towns and harbours make the capacity: there is none to be bought.
TAssetUnitCosts AssetCosts(const TFaction& faction, int unitDefUID) {
    const TModel* model = FirstModelOf(unitDefUID);
    if (!model || rulEconomyMode >= RuleMode::Advanced) return {};
    const TCosts cost = faction.GetModelCost(*model, CostFamily::Upgraded);
    return {cost.Money, cost.WSU};
}

int FreeOf(int pool, int inUse, RawCapacity raw) {
    return raw == RawCapacity::Yes ? pool - inUse : std::max(0, pool - inUse);
}

/// A request is granted as long as anything is left, so the last one may overdraw the pool.
void GrantOrCancel(TGroup& group, int order, int weight, int pool, int& inUse) {
    if (weight == NotTransportable || (weight > 0 && inUse >= pool))
        LoseTransport(group, order, SideEffects::No);
    else
        inUse += weight;
}

int TotalStock(const TFaction& faction, int type) {
    std::array<int, 3>& totals = faction.Caches.StockTotals;
    if (totals[type] != NotComputed) return totals[type];

    totals = {};
    for (const TRegion* view : *faction.Regions) {
        const TRegionCmn& region = view->GetCmn();
        if (!view->Structures.FindExclusive() || region.BlockState == Block::ForGood) continue;
        totals[SupplyType::General] += region.SupplyStock;
        totals[SupplyType::Ammo] += region.AmmoStock;
        totals[SupplyType::Power] += region.PowerStock;
    }
    return totals[type];
}

int TotalStocks(const TFaction& faction) {
    return faction.GetTotalSupplyStock() + faction.GetTotalAmmoStock() + faction.GetTotalPowerStock();
}

/// Nothing travels without stocks.
int CapacityPerRound(const TFaction& faction, TransportMeans means) {
    return TotalStocks(faction) == 0 ? 0 : std::max(1, faction.GetSupplyCostUnit(means));
}

int SupplyIterations(const TFaction& faction, TransportMeans means, int freeCapacity) {
    const int perRound = CapacityPerRound(faction, means);
    return perRound == 0 ? supNbIter : std::min(supNbIter, freeCapacity / perRound);
}

int SeaCapacityIn(const TFaction& faction, int regionUID) {
    constexpr int MerchantsPerPoint = 5, ShareThatGetsThrough = 5;
    const TRegion* view = faction.Regions->Find(regionUID);
    if (!view || RegionDefs.IsLandRegion(regionUID)) return 0;

    int capacity = view->SumCommerceShips(OnlyInCommerceZone::No) / MerchantsPerPoint;
    for (const TGroup* group : view->Groups) capacity += group->GetFreeTransportCapacity();
    if (capacity <= 0) return capacity;
    const int raiders =
        GameSim->Regions->GetEnemyPower(faction, regionUID, CountTrenches::No, OnlySeen::No, ForceKind::Naval);
    return std::max(capacity / ShareThatGetsThrough, capacity - raiders);
}

} // namespace

// --- The asset units

int TFaction::GetRiverAssetUnitUID() const {
    return AssetUnit(*this, RiverAsset, "TFaction.GetRiverAssetUnitUID");
}

int TFaction::GetSecondAssetUnitUID() const {
    return AssetUnit(*this, SecondAsset, "TFaction.GetRiverAssetUnitUID");
}

int TFaction::GetSupplyNetworkUnitUID() const {
    return AssetUnit(*this, SupplyNetworkAsset, "TFaction.GetSupplyNetworkUnitUID");
}

int TFaction::GetNavalUnitUID() const {
    return AssetUnit(*this, NavalAsset, "TFaction.GetNavalUnitUID");
}

void TFaction::SetTransportAssetsUnitDef(int riverUID, int secondUID, int supplyNetworkUID, int navalUID) {
    const TModel* wagon = FirstModelOf(supplyNetworkUID);
    if (!wagon || wagon->SubType != SubType::Supply)
        LogMsg({"TFaction.SetTransportAssetsUnitDef", "UnitDef must be of supply subtype"}, Error);
    Slots[Slot::AssetUnitDefs] = Concat(riverUID, '|', secondUID, '|', supplyNetworkUID, '|', navalUID);
}

TAssetUnitCosts TFaction::GetRiverAssetCosts() const {
    return AssetCosts(*this, GetRiverAssetUnitUID());
}

TAssetUnitCosts TFaction::GetSecondAssetCosts() const {
    return AssetCosts(*this, GetSecondAssetUnitUID());
}

// --- The pools

int TFaction::GetRailPool() const {
    return rulRailMove ? GetRail() : NoPool;
}

int TFaction::GetTransportPool() const {
    return rulRiverMove ? GetTrspt() : NoPool;
}

int TFaction::GetRailInUse() const {
    if (Caches.RailInUse == NotComputed) CalcTransportUse();
    return Caches.RailInUse;
}

int TFaction::GetTransportInUse() const {
    if (Caches.TransportInUse == NotComputed) CalcTransportUse();
    return Caches.TransportInUse;
}

int TFaction::GetFreeRail(RawCapacity raw) const {
    return FreeOf(GetRailPool(), GetRailInUse(), raw);
}

int TFaction::GetFreeTransport(RawCapacity raw) const {
    return FreeOf(GetTransportPool(), GetTransportInUse(), raw);
}

void TFaction::CalcTransportUse() const {
    // Cancelling an order may ask for these figures, or for this very count.
    Caches.RailInUse = Caches.TransportInUse = 0;
    const int railPool = GetRailPool(), transportPool = GetTransportPool();
    int rail = 0, transport = 0;

    for (TGroup* group : Groups) {
        if (group->HasSpecOrder(SpecialOrder::RailMove))
            GrantOrCancel(*group, SpecialOrder::RailMove, group->GetShippingWeight(), railPool, rail);
        if (group->HasSpecOrder(SpecialOrder::RiverTransport))
            GrantOrCancel(*group, SpecialOrder::RiverTransport, group->GetWeight(), transportPool, transport);
    }
    // However many of its troops ride, the computer opponent has half of its trains left for supply.
    Caches.RailInUse = IsComputerPlayer() ? std::min(rail, railPool / 2) : rail;
    Caches.TransportInUse = transport;
}

// --- Supply

int TFaction::GetTotalSupplyStock() const {
    return TotalStock(*this, SupplyType::General);
}

int TFaction::GetTotalAmmoStock() const {
    return TotalStock(*this, SupplyType::Ammo);
}

int TFaction::GetTotalPowerStock() const {
    return TotalStock(*this, SupplyType::Power);
}

bool IsOpenToTraffic(const TRegion& view) {
    if (view.IsContested({.LowLoyaltyCounts = true})) return false;
    return RegionDefs.IsLandRegion(view.UID) ? view.GetOwnerControl() >= supMinCtrlForMoving
                                             : !view.HasEnemyBombardAdjacent();
}

int TFaction::GetSupplyCostUnit(TransportMeans means) const {
    return Round(std::sqrt(TotalStocks(*this)) / (means == TransportMeans::Rail ? 3 : 5));
}

int TFaction::GetRailSupplyIterations() const {
    if (rulEconomyMode >= RuleMode::Advanced) return GetFreeRail() < GetLeastTrainsForSupply() ? 0 : supNbIter;
    return SupplyIterations(*this, TransportMeans::Rail, GetFreeRail());
}

int TFaction::GetLeastTrainsForSupply() const {
    if (rulEconomyMode >= RuleMode::Advanced) return (GetRailPool() + 1) / 2;
    return CapacityPerRound(*this, TransportMeans::Rail);
}

int GetTrainsForSupply(const TFaction& faction, int rounds) {
    const bool allOrNothing = rulEconomyMode >= RuleMode::Advanced;
    return faction.GetLeastTrainsForSupply() * (allOrNothing ? 1 : rounds);
}

int GetBoatsForSupply(const TFaction& faction, int rounds) {
    return rulRiverFreeTrpstSup ? 0 : rounds * CapacityPerRound(faction, TransportMeans::Ship);
}

int TFaction::GetTransportSupplyIterations() const {
    return rulRiverFreeTrpstSup ? supNbIter : SupplyIterations(*this, TransportMeans::Ship, GetFreeTransport());
}

int TFaction::GetSeaSupplyCapacity(int index) const {
    const TDoubleList& zones = Trade.CommerceZones;
    if (index != -1) return IsIndexOf(index, zones.Pairs) ? SeaCapacityIn(*this, zones.KeyAt(index)) : 0;

    if (Caches.CommerceShipping == NotComputed) {
        int total = 0;
        for (const auto& zone : zones) total += SeaCapacityIn(*this, zone.Key);
        Caches.CommerceShipping = total;
    }
    return Caches.CommerceShipping;
}

int TFaction::GetSeaSupplyArea(int index) const {
    const TDoubleList& zones = Trade.CommerceZones;
    const TRegionDef* region = IsIndexOf(index, zones.Pairs) ? RegionDefs.Get(zones.KeyAt(index)) : nullptr;
    return region ? region->GrandArea : NoUID;
}

int TFaction::CountTransportRegions() const {
    int count = 0;
    for (const TRegion* view : Regions->Snapshot())
        count += view->GetCmn().HasRailway() && (view->HasStructures() || view->CanUseRailMove());
    return count;
}

int TFaction::GetTransportProdCoeff(int network) const {
    const auto atLeast = [&](int floor, int modifier) { return std::max(floor, FM_GetFacModValue(modifier)); };
    switch (network) {
    case Transport::None: return atLeast(trsProdCoeffNone, Modifier::ProductionNoNetwork);
    case Transport::Track: return atLeast(trsProdCoeffTrack, Modifier::ProductionTrack);
    case Transport::Road: return atLeast(trsProdCoeffRoad, Modifier::ProductionRoad);
    case Transport::Rail: return atLeast(trsProdCoeffRailRoad, Modifier::ProductionRailRoad);
    case Transport::DoubleRail: return atLeast(trsProdCoeffDRailRoad, Modifier::ProductionDoubleRailRoad);
    case Transport::MajorRoad: return atLeast(trsProdCoeffMajorRoad, Modifier::ProductionMajorRoad);
    default: return 0;
    }
}
