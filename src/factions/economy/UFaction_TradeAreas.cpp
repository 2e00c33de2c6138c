// Which trade areas a faction reaches and how well, and how much of its trade is blockaded.
#include "factions/UFaction.h"

#include "factions/economy/UEconomy.h"
#include "factions/economy/UStockArrival.h"
#include "forces/groups/UGroup.h"
#include "foundation/UGuard.h"
#include "foundation/maths/UNumbers.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "settings/USettings.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

#include <cmath>

namespace {

constexpr const char* StateNames[] = {"Unlinked", "Not adj to Met and Land Locked", "Not adj to Met, but Sea Export",
                                      "Is Met or Adj to Met, only Land Export",
                                      "Is Met or Adj to Met Land + Sea Export"};

/// The blockade grows ever more slowly with the ships that hold it, and is never tight.
constexpr double BlockadeExponent = 0.6;
constexpr int TightestBlockade = 95;
/// The percentage of production that a full one takes.
constexpr int FullBlockadeLoss = 50;

/// Also without markets: they tell where production can be gathered at all.
bool UsesTradeAreas(const TFaction& faction) {
    return rulEconomyMode == RuleMode::Advanced && !faction.IsTribal();
}

const TTradeAreaInfo* TradeAreaOf(int regionUID) {
    const TRegionDef* region = RegionDefs.Get(regionUID);
    return region ? region->TradeArea : nullptr;
}

/// From an open harbour of its own, or of a nation in which it may invest.
bool CanShipFrom(const TFaction& faction, int regionUID) {
    const TStructure* harbor = GameSim->Regions->GetHarborStructure(regionUID);
    return harbor && harbor->Faction && faction.HasInvestmentRightIn(*harbor->Faction) &&
           harbor->Faction->Regions->At(regionUID).HarborOperating;
}

/// Where the goods of the area are gathered.
std::vector<int> ListCollectingRegions(const TFaction& faction, const TTradeAreaInfo& tradeArea) {
    std::vector<int> regions;
    for (int region : *tradeArea.Area)
        if (const TRegion* view = faction.Regions->Find(region); view && view->IsCapitalOrKey(OnlyUncontested::Yes))
            regions.push_back(region);
    return regions;
}

bool HasSeaExport(const TFaction& faction, const TTradeAreaInfo& tradeArea, const std::vector<int>& collecting) {
    return tradeArea.GetCommerceShips(faction) > 0 &&
           std::ranges::any_of(collecting, [&](int region) { return CanShipFrom(faction, region); });
}

/// Of an area where the faction's goods are gathered.
int StateOfLinked(const TFaction& faction, int areaUID, bool bySea) {
    if (faction.IsNationalOrAdjTradeArea(areaUID))
        return bySea ? TradeAreaState::HomeByLandAndSea : TradeAreaState::HomeByLand;
    return bySea ? TradeAreaState::SeaExport : TradeAreaState::LandLocked;
}

int FindState(const TFaction& faction, const TTradeAreaInfo& tradeArea) {
    const int uid = tradeArea.AreaUID;
    for (const TCollectionPoints& points : faction.Trade.CollectionPoints)
        if (points.AreaUID == uid) return StateOfLinked(faction, uid, Contains(faction.Trade.SeaExportAreas, uid));
    return faction.HasStructuresInArea(*tradeArea.Area, WithOutputOnly::No) ? TradeAreaState::Unlinked
                                                                            : TradeAreaState::Unowned;
}

int BlockadeValueIn(int regionUID, const TFaction& blockaded) {
    int value = 0;
    if (const TRegionCmn* region = GameSim->Regions->Fetch(regionUID))
        for (const TGroup* group : region->Groups)
            if (group->GetFaction()->IsEnemyOf(blockaded)) value += group->GetBlockadeValue();
    return value;
}

/// A blockade is little better than its weakest zone.
int BlockadingForce(const TFaction& faction) {
    const TDoubleList& zones = faction.Trade.BlockadeZones;
    int total = 0, weakest = std::numeric_limits<int>::max();
    for (const auto& zone : zones) {
        const int value = BlockadeValueIn(zone.Key, faction);
        total += value;
        weakest = std::min(weakest, value);
    }
    return zones.Count() == 1 ? total : Round((double(total) / (zones.Count() - 1) + 2.0 * weakest) / 3);
}

/// The sum of the percentages of those harbours that are in the given state.
int HarborModifiers(const TFaction& faction, const TDoubleList& modifiers, bool whenOperating, const char* command) {
    int sum = 0;
    for (const auto& [regionUID, percent] : modifiers) {
        const TRegion* view = faction.Regions->Fetch(regionUID);
        if (!view) continue;
        const bool applies = view->HarborOperating == whenOperating;
        if (applies) sum += percent;
        if (Verbosity_Blockade)
            LogMsg({"Calc Blockade %", regionUID, view->Name,
                    Concat(view->HarborOperating ? "Harbor is operational, " : "Harbor is NOT operational, ",
                           applies ? Concat("% changed by ", percent) : "no change in %"),
                    command});
    }
    return sum;
}

} // namespace

bool TFaction::CalcTradeAreas() {
    return Guarded("TFaction.CalcTradeAreas", false, [&] {
        CalcNationalTradeAreasMembership();
        CalcNationalTradeAreasAdjMembership();
        CalcAllTradeAreasCollectionPoints(WithLinks::Yes);
        CalcTradeAreasWithSeaExport();
        CalcTradeAreaStates();
        return true;
    });
}

void TFaction::CalcNationalTradeAreasMembership() {
    Trade.NationalTradeAreas.clear();
    for (int region : GetNationalRegions()) {
        const TTradeAreaInfo* tradeArea = TradeAreaOf(region);
        if (!tradeArea || Contains(Trade.NationalTradeAreas, tradeArea->AreaUID)) continue;
        Trade.NationalTradeAreas.push_back(tradeArea->AreaUID);
        TEcoResources::LogEco({GetName(), "Metropolitan area for", GetName(), "is part of trade Area",
                               tradeArea->AreaUID, tradeArea->Name});
    }
}

void TFaction::CalcNationalTradeAreasAdjMembership() {
    Trade.AdjTradeAreas.clear();
    for (int region : GetNationalRegions()) {
        const TTradeAreaInfo* tradeArea = TradeAreaOf(region);
        if (!tradeArea) continue;
        for (const TArea* area : tradeArea->NeighbourAreas) {
            if (IsNationalOrAdjTradeArea(area->UID)) continue;
            Trade.AdjTradeAreas.push_back(area->UID);
            TEcoResources::LogEco(
                {GetName(), "Metropolitan area for", GetName(), "is adjacent to trade Area", area->UID, area->Name});
        }
    }
}

void TFaction::CalcAllTradeAreasCollectionPoints(WithLinks links) {
    Trade.CollectionPoints.clear();
    if (!UsesTradeAreas(*this)) return;
    for (const TTradeAreaInfo* tradeArea : GameSim->Economy->TradeAreas) {
        if (!HasStructuresInArea(*tradeArea->Area, WithOutputOnly::No)) continue;
        TCollectionPoints points{.AreaUID = tradeArea->AreaUID, .Regions = ListCollectingRegions(*this, *tradeArea)};
        if (links == WithLinks::Yes)
            for (int region : points.Regions)
                for (int linked : RegionDefs.GetRegionsList(region, 1))
                    if (linked != region) points.Links.push_back(linked);
        if (!points.Regions.empty()) Trade.CollectionPoints.push_back(std::move(points));
    }
}

void TFaction::CalcTradeAreasWithSeaExport() {
    Trade.SeaExportAreas.clear();
    if (!UsesTradeAreas(*this)) return;
    for (const TCollectionPoints& points : Trade.CollectionPoints) {
        const TTradeAreaInfo* tradeArea = GameSim->Economy->GetTradeAreaByAreaUID(points.AreaUID);
        if (tradeArea && HasSeaExport(*this, *tradeArea, points.Regions))
            Trade.SeaExportAreas.push_back(points.AreaUID);
    }
}

void TFaction::CalcTradeAreaStates() {
    Trade.TradeAreaStates.Clear();
    if (!UsesTradeAreas(*this)) return;
    for (const TTradeAreaInfo* tradeArea : GameSim->Economy->TradeAreas) {
        const int state = FindState(*this, *tradeArea);
        if (state == TradeAreaState::Unowned) continue;
        Trade.TradeAreaStates.Add(tradeArea->AreaUID, state);
        if (GameSim->Host->Hosting)
            TEcoResources::LogEco({GetName(), "Trade Area", tradeArea->AreaUID, tradeArea->Name, StateNames[state]});
    }
}

int TFaction::GetTradeAreaState(int areaUID) const {
    return Trade.TradeAreaStates.GetValue(areaUID, TradeAreaState::Unowned);
}

int ForecastTradeAreaState(const TFaction& faction, const TTradeAreaInfo& tradeArea) {
    const std::vector<int> collecting = ListCollectingRegions(faction, tradeArea);
    if (collecting.empty()) return TradeAreaState::Unlinked;
    return StateOfLinked(faction, tradeArea.AreaUID, HasSeaExport(faction, tradeArea, collecting));
}

bool TFaction::IsNationalOrAdjTradeArea(int areaUID) const {
    return Contains(Trade.NationalTradeAreas, areaUID) || Contains(Trade.AdjTradeAreas, areaUID);
}

bool TFaction::HasStructuresInArea(const TArea& area, WithOutputOnly outputOnly) const {
    return std::any_of(area.begin(), area.end(), [&](int region) {
        const TRegion* view = Regions->Find(region);
        return view && view->Structures.FindFirst([&](const TStructure& structure) {
            return outputOnly == WithOutputOnly::No || structure.HasOutputs();
        });
    });
}

bool TFaction::IsCapitalTradeArea(int areaUID) const {
    return Territory.CapitalRegion && Territory.CapitalTradeArea && Territory.CapitalTradeArea->AreaUID == areaUID;
}

void TFaction::CalcBlockadePerc() {
    Trade.BlockadePercent = 0;
    if (!rulBlockade || Trade.BlockadeZones.IsEmpty()) return;
    int percent = Round(std::pow(std::max(0, BlockadingForce(*this)), BlockadeExponent));
    percent += HarborModifiers(*this, Trade.HarborOpenMods, true, "(AddHarborNoBlock)");
    percent += HarborModifiers(*this, Trade.HarborBlockedMods, false, "(AddHarborBlockaded)");
    Trade.BlockadePercent = percent >= 100 ? TightestBlockade : std::max(0, percent);
}

int TFaction::GetBlockadeFactor() const {
    return 100 - Round(FullBlockadeLoss * Trade.BlockadePercent / 100.0);
}
