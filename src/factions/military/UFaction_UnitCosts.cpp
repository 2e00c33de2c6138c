// What a faction pays for elements, units and replacements.
#include "factions/UFaction.h"
#include "forces/definitions/UModel.h"
#include "forces/definitions/UUnitDef.h"
#include "forces/groups/UGroup.h"
#include "foundation/maths/UNumbers.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/regions/URegionCommon.h"

#include <cmath>

namespace {

constexpr int LowestInflation = -90;

/// By AILevel: the better the computer plays, the less it pays.
constexpr double PriceByAILevel[] = {1, 1, 0.8, 0.65, 0.5};

/// The modifier for the price of personnel, by the share of the pool that is in use. That for funds stands before it,
/// that for materials after it. Nothing around the middle, where prices are as listed.
std::optional<int> PersonnelModifier(double poolInUse) {
    if (poolInUse <= 0.2) return Modifier::PoolEmptyCost;
    if (poolInUse <= 0.4) return Modifier::PoolLowCost;
    if (poolInUse < 0.6) return std::nullopt;
    return poolInUse < 0.8 ? Modifier::PoolHighCost : Modifier::PoolFullCost;
}

void Scale(std::initializer_list<int*> amounts, int percent) {
    for (int* amount : amounts) *amount = PercentOf(*amount, percent);
}

// --- Replacements

TCosts CategoryPrice(int family) {
    switch (ReplacementFamily(family)) {
    case Family::InfantryPool:
        return {.Money = rplCatInfMoney, .Mfg = rplCatInfGoods, .Conscripts = rplCatInfConscript, .WSU = rplCatInfWSU};
    case Family::CavalryPool:
        return {.Money = rplCatCavMoney, .Mfg = rplCatCavGoods, .Conscripts = rplCatCavConscript, .WSU = rplCatCavWSU};
    case Family::ArtilleryPool:
        return {.Money = rplCatArtMoney, .Mfg = rplCatArtGoods, .Conscripts = rplCatArtConscript, .WSU = rplCatArtWSU};
    default:
        return {.Money = rplCatSvcMoney, .Mfg = rplCatSvcGoods, .Conscripts = rplCatSvcConscript, .WSU = rplCatSvcWSU};
    }
}

class TMeanCost {
public:
    void Add(const TCosts& cost, int count) {
        for (AssetField field : AssetFields) Sum.*field += cost.*field * count;
        Count += count;
    }

    TCosts Get() const {
        TCosts mean;
        for (AssetField field : AssetFields) mean.*field = Round(double(Sum.*field) / std::max(1, Count));
        mean.Inflation = std::max(mean.Inflation, LowestInflation);
        return mean;
    }

private:
    TCosts Sum;
    int Count = 0;
};

/// Half of the price goes by the elements that the faction's units have, half by those that they lack.
TCosts MeanElementPrice(const TFaction& faction, std::string_view nationTag, int family) {
    const auto fits = [&](const TModel& model) { return model.Family == family && model.NationTag == nationTag; };
    TMeanCost present, missing;
    for (const TGroup* group : faction.Groups) {
        for (const TUnit* unit : group->Units) {
            const TModel *presentModel = nullptr, *listedModel = nullptr;
            int presentCount = 0, listedCount = 0;
            for (const TSubUnit* element : unit->Elements) {
                if (!fits(element->GetModel())) continue;
                presentModel = &element->GetModel();
                ++presentCount;
            }
            for (const TElementQuota& quota : unit->GetUnitDef().Models) {
                const TModel* model = Models.TryGet(quota.Key);
                if (!model || !fits(*model)) continue;
                listedModel = model;
                listedCount += quota.Count;
            }
            if (presentModel) present.Add(faction.GetModelCost(*presentModel, CostFamily::Upgraded), presentCount);
            if (listedCount > presentCount)
                missing.Add(faction.GetModelCost(*listedModel, CostFamily::Upgraded), listedCount - presentCount);
        }
    }

    TMeanCost both;
    for (const TCosts& mean : {present.Get(), missing.Get()})
        if (!AssetsAreEmpty(mean)) both.Add(mean, 1);
    return both.Get();
}

/// The stronger computer opponents never ruin themselves over wagons and services.
void LimitToStocks(TCosts& price, const TFaction& faction) {
    price.Money = std::min(price.Money, Round(faction.GetMoney() / 100.0));
    price.WSU = std::min(price.WSU, Round(faction.GetWSU() / 200.0));
    price.Conscripts = std::min(price.Conscripts, Round(faction.GetConscripts() / 100.0));
}

} // namespace

TCosts TFaction::GetModelCost(const TModel& model, CostFamily family) const {
    const int scope = family == CostFamily::Upgraded ? GetUpgradedModel(model).Family : model.Family;
    const auto modified = [&](int amount, int modifier) {
        return std::max(0, ApplyPercent(amount, FM_GetFacModValue(modifier, scope)));
    };
    TCosts cost = model.Cost;
    cost.Money = modified(ApplyPercent(cost.Money, GetInflation()), Modifier::UnitMoneyCost);
    cost.Days = modified(cost.Days + FM_GetFacModValue(Modifier::UnitDaysAdd, scope), Modifier::UnitDaysPercent);
    cost.Mfg = modified(cost.Mfg, Modifier::UnitGoodsCost);
    return cost;
}

TVariableCostFactors TFaction::GetVariableCostFactors(int unitDefUID) const {
    const TUnitDef* def = rulVariableUnitCost ? UnitDefs.Get(unitDefUID) : nullptr;
    const TModel* model = def ? def->GetFirstModel() : nullptr;
    if (!model) return {};

    const int owned = std::max(0, GetUnitDefCounts(unitDefUID) - 1);
    const int pool = std::max(owned, GetForcePoolAvailable(unitDefUID));
    const std::optional<int> personnel = pool == 0 ? std::nullopt : PersonnelModifier(double(owned) / pool);
    if (!personnel) return {};
    const auto factor = [&](int modifier) { return 100 + FM_GetFacModValue(modifier, model->Family); };
    return {.Personnel = factor(*personnel), .Materials = factor(*personnel + 1), .Funds = factor(*personnel - 1)};
}

TCosts TFaction::GetUnitDefCost(int unitDefUID) const {
    const TUnitDef* def = UnitDefs.Get(unitDefUID);
    if (!def) return {};

    TCosts cost;
    int days = 0;
    for (const auto& entry : GetUpgradedModelList(*def)) {
        const TModel* model = Models.TryGet(entry.Key);
        if (!model) continue;
        const TCosts modelCost = GetModelCost(*model);
        for (AssetField field : AssetFields) cost.*field += modelCost.*field * entry.Value;
        days = std::max(days, modelCost.Days);
    }

    const TVariableCostFactors factors = GetVariableCostFactors(unitDefUID);
    Scale({&cost.Conscripts, &cost.Officers}, factors.Personnel);
    Scale({&cost.Money, &cost.Capital}, factors.Funds);
    Scale({&cost.WSU, &cost.Steel, &cost.Mfg}, factors.Materials);
    if (IsIndexOf(AILevel, PriceByAILevel)) ScaleAssets(cost, WithDays::No, PriceByAILevel[AILevel]);
    cost.Days = days; // the elements are raised side by side
    return cost;
}

TDoubleList TFaction::GetUnitDefCostResources(int unitDefUID) const {
    return CostRecordToResourceList(GetUnitDefCost(unitDefUID));
}

TCosts TFaction::GetReplacementCost(std::string_view key, int family) const {
    if (rulRPLCategories) return CategoryPrice(family);
    for (const TReplacementPrice& known : Caches.ReplacementPrices)
        if (known.Family == family && known.Key == key) return known.Costs;
    if (repShipHardcodedCost >= 1 && IsShipFamily(family)) return {.Money = repShipHardcodedCost};

    TCosts price = MeanElementPrice(*this, key, family);
    if (AILevel > PlayedBy::EasyAI && (family == Family::Supply || family == Family::Service))
        LimitToStocks(price, *this);
    Caches.ReplacementPrices.push_back({std::string(key), family, price});
    return price;
}

void TFaction::ClearReplacementCostCache() {
    Caches.ReplacementPrices.clear();
}

TCosts TFaction::GetAreaActorCost(int areaUID, int amount) const {
    constexpr int MoneyPercent = 110, WarSupplyPercent = 150;
    constexpr double EconomyOfScale = 0.8;
    const int levels = GameSim->Regions->SumCityLevelsOfFactionInArea(UID, areaUID, BlockedRegions::Counted);
    const auto price = [&](int percent) {
        return Round(std::pow(MulDiv(amount, levels * percent, 100), EconomyOfScale));
    };
    return {.Money = ApplyPercent(price(MoneyPercent), GetInflation()), .WSU = price(WarSupplyPercent)};
}
