// The price of a regional decision, and where it can be taken.
#include "presentation/parts/UDecisionCards.h"

#include "factions/UFaction.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UScreenTexts.h"
#include "game/UGameSim.h"
#include "rules/URegionDecisionsDef.h"

Lines DescribeDecisionPrice(const TRgnDecisionDef& decision, WithYield withYield) {
    Lines price = SplitToList(ReplaceEach(AssetsToText(decision.Input.Abs), ", ", "|"));
    std::erase(price, "");
    for (std::string& amount : price) amount.insert(0, "-");
    if (const int loyalty = decision.Input.Loyalty; loyalty > 0)
        price.push_back(FormatLocal(GetLocalString("strDecisionLoyaltyPrice"), {loyalty}));
    if (withYield == WithYield::No || price.size() != 1) return price;
    const TCosts goods = decision.GetYieldPerLevel();
    const std::string yield = AssetsToText(goods);
    const std::size_t first = yield.find(',');
    const bool isWithArms = yield.ends_with(", " + AssetsToText({.WSU = goods.WSU})) && yield.rfind(',') == first;
    const char* key = first == std::string::npos ? "strDecisionYieldPerLevel"
                      : isWithArms               ? "strDecisionYieldAndArms"
                                                 : "strDecisionYieldAndMore";
    if (!yield.empty()) price.insert(price.begin(), FormatLocal(GetLocalString(key), {yield.substr(0, first)}));
    return price;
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
