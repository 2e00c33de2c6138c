// Lists of merchandises.
#include "presentation/parts/UStructureTexts.h"

#include "commands/nation/UShortfall.h"
#include "factions/UFaction.h"
#include "factions/economy/UEcoResources.h"
#include "factions/economy/UEconomy.h"
#include "foundation/UGuard.h"
#include "foundation/display/UDisplay.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UScreenTexts.h"
#include "presentation/parts/UHintParts.h"
#include "rules/UMerchandise.h"

std::string ListGoods(const std::string& title, const TDoubleList& goods) {
    if (goods.IsEmpty()) return "";
    std::string text = Concat(HintRule(), title, ":");
    for (const auto& [merchandise, amount] : goods)
        text += Concat("\xA7", GetLocalString(Merchandises.Get(merchandise)->DisplayName), ": ", MarkNumber(amount));
    return text;
}

std::string GoodsInALine(const TDoubleList& goods) {
    Lines parts;
    for (const auto& [merchandise, amount] : goods)
        if (const TMerchandise* good = Merchandises.TryGet(merchandise); good && amount != 0)
            parts.push_back(Concat(MarkNumber(amount), " ", GetLocalString(good->DisplayName)));
    return Join(parts, ", ");
}

namespace {

/// In private capital.
int GetMarketValue(const TDoubleList& goods) {
    int value = goods.GetValue(AssetMerchandise[Asset::Capital]);
    for (const auto& [merchandise, amount] : goods)
        if (Merchandises.Get(merchandise)->CanTrade) value += amount * GameSim->Economy->GetPrice(merchandise);
    return value;
}

} // namespace

std::string DescribeEarnings(const TDoubleList& inputs, const TDoubleList& outputs) {
    const int earned = GetMarketValue(outputs) - GetMarketValue(inputs);
    if (rulCommerceMode != RuleMode::Advanced || earned <= 0) return "";
    return Concat("\xA7", FormatLocal(GetLocalString("strStrucEarnings"), {earned}));
}

TDoubleList GetBuildingPrice(const TFaction& builder, const TStrucDef& building, int region) {
    TCosts cost = builder.GetStructureCost(building.UID, region, CountNewOne::Yes);
    cost.Days = 0;
    return CostRecordToResourceList(cost);
}

TTurnover GetTurnover(const TStructure& structure) {
    const Amounts amounts = GetAmountsInForce();
    return {structure.BuildInputList(amounts), structure.BuildOutputList(amounts)};
}

namespace {

/// Of what it would be after the upgrade: it keeps its place among those who share the workers.
TTurnover ForecastTurnover(TStructure& structure, const TStrucDef& better) {
    const ScopedValue upgraded(structure.DefUID, better.UID);
    return GetTurnover(structure);
}

std::string CompareGoods(std::string_view key, const std::string& later, const std::string& now) {
    return FormatLocal(GetLocalString(key), {later, now.empty() ? "0" : now});
}

/// Nothing for what needs no goods.
std::string TellInputs(const TTurnover& later, const TTurnover& now) {
    const std::string goods = GoodsInALine(later.Inputs), before = GoodsInALine(now.Inputs);
    if (goods.empty()) return "";
    return "\xA7" + (goods == before ? GetLocalString("strStrucWouldUseAsMuch")
                                     : CompareGoods("strStrucWouldUse", goods, before));
}

std::string TellOutputs(const TTurnover& later, const TTurnover& now) {
    const std::string goods = GoodsInALine(later.Outputs), before = GoodsInALine(now.Outputs);
    if (later.Outputs.IsEmpty()) return "";
    if (!goods.empty()) return "\xA7" + CompareGoods("strStrucWouldYield", goods, before);
    return "\xA7" + GetLocalString(before.empty() ? "strStrucYieldsNothingNow" : "strStrucYieldsNothing");
}

} // namespace

std::string DescribeUpgrade(const TFaction& owner, TStructure& structure, int path) {
    const int target = structure.GetUpgradeDefUID(path);
    TDoubleList cost = owner.GetUpgradeCost(structure.DefUID, path);
    cost.SetValue(AssetMerchandise[Asset::Day], 0, Accumulate::No, DropBelowOne::Yes); // it is done at once
    const std::string lack = structure.UpgradeOrder == path ? "" : DescribeShortfall(ResourceListToCostRecord(cost));
    const TStrucDef& better = *StrucDefs.Get(target);
    const TTurnover now = GetTurnover(structure), later = ForecastTurnover(structure, better);
    return Concat(GetLocalString("strStrucUpgrade"), " ", better.Name, "\xA7", better.Text, TellInputs(later, now),
                  TellOutputs(later, now), "\xA7",
                  FormatLocal(GetLocalString("strStrucPriceHere"), {GoodsInALine(cost)}), LineBelow(lack));
}

int GetPercentBuilt(const TStructure& structure) {
    const int whole = std::max(structure.GetDef().Cost.Days, 1);
    return std::clamp(Round(100.0 * (whole - structure.BuildDaysLeft) / whole), 0, 100);
}

std::string GetSmallSign(const TMerchandise& good) {
    const std::string sign = "Price_" + good.ImageSmall;
    return Display().ImageSize(sign) ? sign : good.ImageSmall;
}
