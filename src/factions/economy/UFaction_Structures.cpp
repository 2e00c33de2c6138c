// How many structures a faction may have and has, what they cost, and lists of them.
#include "factions/UFaction.h"

#include "factions/economy/UEcoResources.h"
#include "foundation/maths/UNumbers.h"
#include "game/UGameSim.h"
#include "rules/UTerrainDef.h"
#include "settings/USettings.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

/// Each production site of a family beyond the first few is so many percent dearer.
constexpr int SitesAtBasePrice = 5, SurchargePerSite = 20;
/// Percentages of the definition's cost.
constexpr int LowestCostRate = 25, ImpassableCostRate = 10000;
constexpr int ForeignSoilCapitalRate = 200;
constexpr int UpgradeRefund = 50;

int RulerSkill(const TFaction& faction) {
    return faction.GetRulerAdministration() - rulerNoChangeValue;
}

int PoolMax(const TFaction& faction, const TStrucDef& def, int pool) {
    constexpr int ExtendedPoolBonus[] = {0, 50, 100, 200};
    int percent = 100 + faction.FM_GetFacModValue(Modifier::StructurePool, def.Family) +
                  RulerSkill(faction) * rulerChangeStrucsFP;
    if (IsIndexOf(rulUIExtStrucPool, ExtendedPoolBonus)) percent += ExtendedPoolBonus[rulUIExtStrucPool];
    return Clamp(PercentOf(pool, percent), 0, UnlimitedPool);
}

int LeftToBuild(int strucDefUID, HideUnlisted hide, int maximum, int count) {
    const TStrucDef* def = StrucDefs.TryGet(strucDefUID);
    if (!def || (hide == HideUnlisted::Yes && def->HasAttribute("*HideGUI*"))) return 0;
    return maximum < UnlimitedPool ? std::max(0, maximum - count) : UnlimitedPool;
}

int CostRate(const TFaction& faction, const TStrucDef& def, int modifier) {
    return 100 + faction.FM_GetFacModValue(modifier, def.Family) + RulerSkill(faction) * rulerChangeStrucCosts;
}

/// Ground that slows wagons makes building dearer.
int WithTerrain(int rate, const TStrucDef& def, const TRegionDef* region) {
    if (!region || def.CostIncreaseTerrainPerc == 0) return rate;
    const TTerrainDef* terrain = region->GetTerrainDef();
    const TTerrainDef* clear = TerrainDefs.TryGet(Terrain::Clear);
    if (!terrain || !clear) return rate;
    const int days = terrain->Row(WeatherKind::Fair).DayCosts[MoveType::Wheeled];
    const int clearDays = clear->Row(WeatherKind::Fair).DayCosts[MoveType::Wheeled];
    if (days < 0 || days >= Impassable) return ImpassableCostRate;
    return rate + Round(double(def.CostIncreaseTerrainPerc) * (days - clearDays) / NonZero(clearDays));
}

void RaiseFunds(TCosts& cost, int percent) {
    cost.Money = ApplyPercent(cost.Money, percent);
    cost.Capital = ApplyPercent(cost.Capital, percent);
}

TDoubleList UpgradeCost(const TFaction& faction, int strucDefUID, int TStrucDef::* target) {
    const TStrucDef* def = StrucDefs.TryGet(strucDefUID);
    if (!def || !StrucDefs.TryGet(def->*target)) return {};
    const int refund = Clamp(faction.FM_GetFacModValue(Modifier::StructureUpgradeRefund) + UpgradeRefund, 0, 100);
    TDoubleList cost = faction.GetStructureCostList(def->*target, NoUID, CountNewOne::No);
    for (const auto& [merchUID, amount] : faction.GetStructureCostList(strucDefUID, NoUID, CountNewOne::No))
        cost.SetValue(merchUID, -PercentOf(amount, refund), Accumulate::Yes);
    return cost;
}

template <class Test>
std::vector<TStructure*> StructuresWhere(const TFaction& faction, Test test) {
    std::vector<TStructure*> found = faction.ListStructures();
    std::erase_if(found, [&](TStructure* structure) { return !test(*structure); });
    return found;
}

} // namespace

TCosts TFaction::GetStructureCost(int strucDefUID, int regionUID, CountNewOne countNew) const {
    const TStrucDef* def = StrucDefs.Get(strucDefUID);
    if (!def) return {};
    const TRegionDef* region = regionUID == NoUID ? nullptr : RegionDefs.Get(regionUID);

    int rate = CostRate(*this, *def, Modifier::StructureCost);
    if (region && (def->CostChangeCoastal != 0 || def->CostChangeInland != 0))
        rate += RegionDefs.HasAdjacentSea(regionUID) ? def->CostChangeCoastal : def->CostChangeInland;
    rate = std::max(WithTerrain(rate, *def, region), LowestCostRate);

    TCosts cost = def->Cost;
    RaiseFunds(cost, GetInflation());
    if (def->IsProdSite) {
        const int sites = CountStructures(strucDefUID, CountBy::Family) + (countNew == CountNewOne::Yes ? 1 : 0);
        RaiseFunds(cost, std::max(0, sites - SitesAtBasePrice) * SurchargePerSite);
    }
    if (rate != 100) ScaleAssets(cost, WithDays::No, rate / 100.0);

    if (region && GameSim->Regions->GetMaxColonialStatus(regionUID) > ColonyStatus::Dominion) {
        const TFaction* host = GameSim->Regions->GetTopColonialFaction(regionUID);
        if (host && host->UID != UID) {
            const int foreignRate = host->FM_GetFacModValue(Modifier::ForeignInvestmentCost) + ForeignSoilCapitalRate;
            cost.Capital = PercentOf(cost.Capital, foreignRate);
        }
    }
    cost.Days = PercentOf(cost.Days, WithTerrain(CostRate(*this, *def, Modifier::StructureDays), *def, region));
    return cost;
}

TDoubleList TFaction::GetStructureCostList(int strucDefUID, int regionUID, CountNewOne countNew) const {
    return CostRecordToResourceList(GetStructureCost(strucDefUID, regionUID, countNew));
}

TDoubleList TFaction::GetUpgradeCost1(int strucDefUID) const {
    return UpgradeCost(*this, strucDefUID, &TStrucDef::UpgradeTo1);
}

TDoubleList TFaction::GetUpgradeCost2(int strucDefUID) const {
    return UpgradeCost(*this, strucDefUID, &TStrucDef::UpgradeTo2);
}

TDoubleList TFaction::GetUpgradeCost(int strucDefUID, int path) const {
    if (path == UpgradePath::First) return GetUpgradeCost1(strucDefUID);
    return path == UpgradePath::Second ? GetUpgradeCost2(strucDefUID) : TDoubleList();
}

bool TFaction::CanUpgradeStrucDef(int strucDefUID) const {
    const TStrucDef* def = StrucDefs.TryGet(strucDefUID);
    return def && (def->UpgradeTo1 >= 0 || def->UpgradeTo2 >= 0) && IsObsoleteStrucGen(def->Generation);
}

void TFaction::ChangeStructurePool(int strucDefUID, int delta) {
    Economy.StructurePool.SetValue(strucDefUID, delta, Accumulate::Yes, DropBelowOne::Yes);
}

bool TFaction::MoveStructurePool(int fromDefUID, int toDefUID, int amount) {
    const int pool = Economy.StructurePool.GetValue(fromDefUID);
    const int moved = amount == -1 ? pool : std::min(amount, pool);
    if (moved <= 0) return false;
    ChangeStructurePool(fromDefUID, -moved);
    ChangeStructurePool(toDefUID, moved);
    return true;
}

int TFaction::GetStructurePoolMax(int strucDefUID) const {
    const TStrucDef* def = StrucDefs.TryGet(strucDefUID);
    const int pool = Economy.StructurePool.GetValue(strucDefUID);
    return def && pool != 0 ? PoolMax(*this, *def, pool) : 0;
}

int TFaction::GetFamilyPoolMax(int strucDefUID) const {
    const TStrucDef* def = StrucDefs.TryGet(strucDefUID);
    if (!def) return 0;
    int pool = 0;
    for (const auto& [uid, size] : Economy.StructurePool)
        if (const TStrucDef* other = StrucDefs.TryGet(uid); other && other->Family == def->Family) pool += size;
    return PoolMax(*this, *def, pool);
}

int TFaction::GetStructuresLeftToBuild(int strucDefUID, HideUnlisted hide) const {
    return LeftToBuild(strucDefUID, hide, GetStructurePoolMax(strucDefUID),
                       CountStructures(strucDefUID, CountBy::Definition));
}

int TFaction::GetFamilyLeftToBuild(int strucDefUID, HideUnlisted hide) const {
    return LeftToBuild(strucDefUID, hide, GetFamilyPoolMax(strucDefUID), CountStructures(strucDefUID, CountBy::Family));
}

int TFaction::CountStructures(int strucDefUID, CountBy by) const {
    const TStrucDef* def = StrucDefs.TryGet(strucDefUID);
    if (!def) return 0;
    const std::vector<int>& counts = by == CountBy::Family ? Economy.StrucFamilyCounts : Economy.StrucCounts;
    const int index = by == CountBy::Family ? def->Family : strucDefUID;
    return IsIndexOf(index, counts) ? counts[index] : 0;
}

void TFaction::RecountStructures() {
    Economy.StrucCounts.clear();
    Economy.StrucFamilyCounts.clear();
    for (const TStructure* structure : ListStructures()) CountNewStructure(structure->GetDef());
}

void TFaction::CountNewStructure(const TStrucDef& def) {
    Economy.StrucCounts.resize(StrucDefs.Count());
    ++Economy.StrucCounts.at(def.UID);
    // Families are numbered apart from definitions, and run as far as the scopes of the modifiers.
    Economy.StrucFamilyCounts.resize(std::max(StrucDefs.Count(), Modifier::ScopeCount));
    if (IsIndexOf(def.Family, Economy.StrucFamilyCounts)) ++Economy.StrucFamilyCounts[def.Family];
}

TStructure* TFaction::GetStructureByUID(int structureUID) const {
    for (const TRegion* view : *Regions)
        if (TStructure* structure = view->Structures.FindByUID(structureUID)) return structure;
    return nullptr;
}

std::vector<TStructure*> TFaction::ListStructures() const {
    std::vector<TStructure*> structures;
    for (const TRegion* view : *Regions)
        structures.insert(structures.end(), view->Structures.begin(), view->Structures.end());
    return structures;
}

std::vector<TStructure*> TFaction::ListStructuresOfSubKind(int subKind, ActiveOrUnbuiltOnly only) const {
    return StructuresWhere(*this, [&](TStructure& structure) {
        return structure.GetDef().SubKind == subKind &&
               (only == ActiveOrUnbuiltOnly::No || structure.IsActive() || !structure.IsBuilt());
    });
}

std::vector<TStructure*> TFaction::ListStructureBuildRequests() const {
    return StructuresWhere(*this, [](const TStructure& structure) { return structure.IsNotStarted(); });
}

std::vector<TStructure*> TFaction::ListStructureUpgradeRequests() const {
    return StructuresWhere(*this,
                           [](const TStructure& structure) { return structure.UpgradeOrder != UpgradePath::None; });
}

TDoubleList TFaction::GetPriceOfUpgrades() const {
    TDoubleList costs;
    for (const TStructure* structure : ListStructureUpgradeRequests())
        AddAmounts(costs, GetUpgradeCost(structure->DefUID, structure->UpgradeOrder));
    return costs;
}

std::vector<TStructure*> TFaction::GetStructuresUsingMerch(int merchUID) const {
    std::vector<TStructure*> producers;
    for (TStructure* structure : ListStructures())
        for (const auto& output : structure->BuildOutputList())
            if (output.Key == merchUID) producers.push_back(structure);
    return producers;
}

void TFaction::SetStructuresActive(const TStructureSwitch& which) {
    for (TStructure* structure : ListStructures()) {
        const bool produces = structure->GetDef().IsFarmMineOrIndustry(), depot = structure->IsDepot();
        const bool chosen =
            (which.Production && produces) || (which.Depots && depot) || (which.Others && !produces && !depot);
        if (chosen && structure->IsBuilt())
            structure->UpdateActiveState(which.SwitchOff ? Activate::No : Activate::Yes);
    }
}
