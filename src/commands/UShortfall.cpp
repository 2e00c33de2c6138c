// Refusing what is too dear.
#include "commands/UShortfall.h"

#include "commands/UNotice.h"
#include "factions/UFaction.h"
#include "factions/economy/UEcoResources.h"
#include "factions/politics/UGameActors.h"
#include "factions/politics/UOptionPrice.h"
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

std::string DescribeLackForAnswer(int ministry, const std::string& question, int answer) {
    const TFaction& player = *GameSim->PlayerFaction;
    const auto priceOf = [&](int each) {
        TCosts price = SplitAssets(GetPriceOfOption(player, ministry, {.SubType = question, .Count = each})).Price;
        price.VP = price.Inflation = price.Days = 0; // nobody has to have them
        return CostRecordToResourceList(price);
    };
    // What the present answer costs is off the balance already, and comes back with another.
    const int given = player.GetComplexActor(ministry, question).Count;
    const TDoubleList returned = given > 0 ? priceOf(given) : TDoubleList{};
    TDoubleList lacking;
    for (const auto& [good, amount] : priceOf(answer))
        lacking.SetValue(good, std::max(0, amount - returned.GetValue(good) - player.GetBalanceValue(good)));
    const std::string list = AssetsToText(ResourceListToCostRecord(lacking));
    return list.empty() ? "" : FormatLocal(GetLocalString("strAnswerLacks"), {list});
}

void RefuseToPay(std::string_view text, const TCosts& price) {
    ShowNotice(Trim(Concat(text, " ", DescribeShortfall(price))));
}
