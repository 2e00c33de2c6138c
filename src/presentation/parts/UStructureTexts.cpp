// Lists of merchandises.
#include "presentation/parts/UStructureTexts.h"

#include "factions/UFaction.h"
#include "foundation/display/UDisplay.h"
#include "foundation/texts/UScreenTexts.h"
#include "presentation/parts/UHintParts.h"
#include "rules/UMerchandise.h"
#include "rules/URegionDecisionsDef.h"

std::string ListGoods(const std::string& title, const TDoubleList& goods) {
    if (goods.IsEmpty()) return "";
    std::string text = Concat(HintRule(), title, ":");
    for (const auto& [merchandise, amount] : goods)
        text += Concat("\xA7", GetLocalString(Merchandises.Get(merchandise)->DisplayName), ": @", amount);
    return text;
}

std::string GoodsInALine(const TDoubleList& goods) {
    Lines parts;
    for (const auto& [merchandise, amount] : goods)
        if (const TMerchandise* good = Merchandises.TryGet(merchandise); good && amount != 0)
            parts.push_back(Concat("@", amount, " ", GetLocalString(good->DisplayName)));
    return Join(parts, ", ");
}

TDoubleList GetBuildingPrice(const TFaction& builder, const TStrucDef& building, int region) {
    TCosts cost = builder.GetStructureCost(building.UID, region, CountNewOne::Yes);
    cost.Days = 0;
    return CostRecordToResourceList(cost);
}

int GetPercentBuilt(const TStructure& structure) {
    const int whole = std::max(structure.GetDef().Cost.Days, 1);
    return std::clamp(Round(100.0 * (whole - structure.BuildDaysLeft) / whole), 0, 100);
}

std::string DescribeDecisionPrice(const TRgnDecisionDef& decision) {
    const int money = decision.Input.Abs.Money, loyalty = decision.Input.Loyalty;
    return money > 0     ? Concat(money, " ", strMoneys)
           : loyalty > 0 ? FormatLocal(GetLocalString("strDecisionLoyaltyPrice"), {loyalty})
                         : "";
}

const TRgnDecisionDef* FindMostPossible(const std::vector<const TRgnDecisionDef*>& decisions) {
    const auto countRegions = [](const TRgnDecisionDef* decision) {
        if (GameSim->PlayerFaction->GetDecisionsLeft(decision->UID) <= 0) return std::ptrdiff_t{0};
        return std::ranges::count_if(GameSim->ExportedRegions, [&](int region) {
            return GameSim->PlayerFaction->CanTakeRegionDecision(region, decision->UID, GameSim->CurrentTurn,
                                                                 DecisionCheck::NewRequest) == DecisionCode::Valid;
        });
    };
    const TRgnDecisionDef* best = nullptr;
    for (std::ptrdiff_t most = 0; const TRgnDecisionDef* decision : decisions)
        if (const std::ptrdiff_t regions = countRegions(decision); regions > most) {
            most = regions;
            best = decision;
        }
    return best;
}

std::string GetSmallSign(const TMerchandise& good) {
    const std::string sign = "Price_" + good.ImageSmall;
    return Display().ImageSize(sign) ? sign : good.ImageSmall;
}
