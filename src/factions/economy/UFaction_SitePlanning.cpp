// Which production sites are worth building, where, and which had better stand still.
#include "factions/UFaction.h"

#include "factions/economy/UEconomy.h"
#include "foundation/maths/UDice.h"
#include "foundation/maths/UNumbers.h"
#include "game/UGameSim.h"
#include "rules/UMerchandise.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

/// The chance of closing a site, for each unit of its product that goes to waste.
constexpr int ClosingChancePerWaste = 5;
/// The best site is kept in mind when this share of the stocks pays for it.
constexpr int StockShareForBest = 50;
constexpr int ScorePerFreeResource = 100;

int StrategicWeight(int merchUID) {
    for (int asset : {Asset::Steel, Asset::Morale, Asset::Rare, Asset::Diplomat, Asset::Mfg})
        if (merchUID == AssetMerchandise[asset]) return 2;
    for (int asset : {Asset::Coal, Asset::Officer, Asset::Oil})
        if (merchUID == AssetMerchandise[asset]) return 1;
    return 0;
}

/// A site is worth the more, the scarcer its products and the more plentiful its inputs are.
int WorthOf(const TFaction& faction, const TStrucDef& def, int leftToBuild) {
    double worth = 1;
    for (const auto& [merchUID, amount] : def.GetInputs()) {
        const int scarcity = Availability::Plentiful - faction.GetResourceLevel(merchUID);
        worth -= double(amount) * (scarcity + StrategicWeight(merchUID)) * GameSim->Economy->GetPrice(merchUID);
    }
    for (const auto& [merchUID, amount] : def.GetOutputs()) {
        const int scarcity = Availability::Plentiful - faction.GetResourceLevel(merchUID);
        worth += double(amount) * (3 * scarcity + StrategicWeight(merchUID)) * GameSim->Economy->GetPrice(merchUID);
    }
    const int roomPercent = 90 + 10 * std::min(20, leftToBuild);
    return PercentOf(Round(worth * roomPercent / 100), def.AIBuildCoeff);
}

int RailwayScore(int transportLevel) {
    switch (transportLevel) {
    case Transport::Rail: return 100;
    case Transport::DestroyedRail: return 50;
    case Transport::DoubleRail: return 150;
    case Transport::DestroyedDoubleRail: return 75;
    }
    return 0;
}

/// Sites of one sort compete for the same people.
int CrowdingPenalty(const TStrucDef& def, const TRegionCmn& region) {
    if (!def.IsFarmMineOrIndustry()) return 0;
    return region.Structures.CountSubKind(def.SubKind) * (def.SubKind == StrucSubKind::Industry ? 50 : 25);
}

} // namespace

void TFaction::SwitchOffWastefulProduction() {
    const double ampleStock = GetEcoBase() / 10.0;
    const TDoubleList wastage = CalcResourcesWastage(StockBase::Current, StockEffect::Forecast);
    for (TStructure* site : ListStructures()) {
        if (!site->GetDef().IsFarmMineOrIndustry() || !site->IsActive()) continue;
        const TDoubleList output = site->BuildOutputList();
        const auto main =
            std::max_element(output.begin(), output.end(), [](auto a, auto b) { return a.Value < b.Value; });
        if (main == output.end()) continue;
        const int wasted = wastage.GetValue(main->Key);
        if (wasted > 0 && GetResource(main->Key) >= ampleStock && Dice(100) < wasted * ClosingChancePerWaste)
            site->UpdateActiveState(Activate::No);
    }
}

TDoubleList TFaction::IdentifyProductionStrucsBuild(int maxCount, EcoLog log, RecalcLevels recalc,
                                                    const TDoubleList* budget) {
    if (recalc == RecalcLevels::Yes) CalcResourceLevels(StockTarget::Stockpile, EcoLog::None);
    TDoubleList candidates;
    for (const auto& pool : Economy.StructurePool) {
        const TStrucDef* def = StrucDefs.TryGet(pool.Key);
        const int left = def && def->IsFarmMineOrIndustry() ? GetFamilyLeftToBuild(def->UID, HideUnlisted::Yes) : 0;
        if (const int worth = left > 0 ? WorthOf(*this, *def, left) : 0; worth > 0) candidates.Add(def->UID, worth);
    }
    candidates.Sort(Descending::Yes, ByValue::Yes);

    TDoubleList sites;
    std::string listing;
    for (const auto& [defUID, worth] : candidates) {
        const TCosts cost = GetStructureCost(defUID, NoUID, CountNewOne::Yes);
        const bool affordable = defUID == candidates.KeyAt(0)
                                    ? CanAffordCostRecord(Economy.Stocks, cost, StockShareForBest)
                                    : !budget || CanAffordCostRecord(*budget, cost, 100);
        if (!affordable || ListBuildRegionsForStruc(defUID).IsEmpty()) continue;
        listing += Concat(StrucDefs.Get(defUID)->Name, " Worth:", worth, " // ");
        if (sites.Count() < maxCount) sites.Add(defUID, worth);
    }
    WriteEcoLog(log, {"IdentifyProductionStrucsBuild", listing});
    return sites;
}

TDoubleList TFaction::ListBuildRegionsForStruc(int strucDefUID) const {
    const TRegionCmns& regions = *GameSim->Regions;
    const TStrucDef* def = StrucDefs.Get(strucDefUID);
    TDoubleList places;
    if (!def) return places;
    for (int uid : GetLegitRegions()) {
        const int freeResources = def->ResourceNeed == NoUID ? 0 : regions.GetAvailableResource(uid, def->ResourceNeed);
        if ((def->ResourceNeed != NoUID && freeResources <= 0) || Regions->At(uid).IsContested() ||
            CanBuildStructure(uid, *def, BuildCheck::Standing) != BuildCode::Allowed)
            continue;
        const TRegionCmn& region = regions.GetItem(uid);
        places.Add(uid, freeResources * ScorePerFreeResource - CrowdingPenalty(*def, region) +
                            regions.GetRegionValue(uid) + RailwayScore(region.TransportLvl));
    }
    places.Sort(Descending::Yes, ByValue::Yes);
    return places;
}
