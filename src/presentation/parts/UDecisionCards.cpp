// The price of a regional decision, and where it can be taken.
#include "presentation/parts/UDecisionCards.h"

#include "factions/UFaction.h"
#include "foundation/texts/UScreenTexts.h"
#include "game/UGameSim.h"
#include "rules/URegionDecisionsDef.h"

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
