// Refusing what is too dear.
#include "commands/UShortfall.h"

#include "commands/UNotice.h"
#include "factions/UFaction.h"
#include "factions/economy/UEcoResources.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/ULocalize.h"
#include "game/UGameSim.h"

std::string DescribeShortfall(const TCosts& price) {
    const TFaction& player = *GameSim->PlayerFaction;
    TDoubleList lacking, setAside;
    const TDoubleList goods = CostRecordToResourceList(price);
    for (const auto& [good, amount] : goods) {
        if (player.HasBalance(good, amount)) continue;
        const int left = player.GetBalanceValue(good);
        lacking.SetValue(good, amount - left);
        setAside.SetValue(good, std::max(0, player.GetResource(good) - left));
    }
    std::string text;
    for (const auto& [key, amounts] : {std::pair("strLacking", &lacking), {"strSetAside", &setAside}})
        if (const std::string list = AssetsToText(ResourceListToCostRecord(*amounts)); !list.empty())
            text += Concat(text.empty() ? "" : " ", FormatLocal(GetLocalString(key), {list}));
    return text;
}

void RefuseToPay(std::string_view text, const TCosts& price) {
    ShowNotice(Trim(Concat(text, " ", DescribeShortfall(price))));
}
