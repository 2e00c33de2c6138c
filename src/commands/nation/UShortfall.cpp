// Refusing what is too dear.
#include "commands/nation/UShortfall.h"

#include "commands/UNotice.h"
#include "factions/UFaction.h"
#include "factions/economy/UEcoResources.h"
#include "factions/politics/UGameActors.h"
#include "factions/politics/UOptionPrice.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/ULocalize.h"
#include "game/UGameSim.h"

namespace {

std::string ToText(const TDoubleList& amounts) {
    return AssetsToText(ResourceListToCostRecord(amounts));
}

TDoubleList CountLacking(const TCosts& price) {
    const TFaction& player = *GameSim->PlayerFaction;
    TDoubleList lacking;
    for (const auto& [good, amount] : CostRecordToResourceList(price))
        if (!player.HasBalance(good, amount)) lacking.SetValue(good, amount - player.GetBalanceValue(good));
    return lacking;
}

} // namespace

std::string ListLacking(const TCosts& price) {
    return ToText(CountLacking(price));
}

std::string DescribeShortfall(const TCosts& price) {
    const TFaction& player = *GameSim->PlayerFaction;
    const TDoubleList lacking = CountLacking(price);
    TDoubleList setAside;
    for (const auto& entry : lacking)
        setAside.SetValue(entry.Key, std::max(0, player.GetResource(entry.Key) - player.GetBalanceValue(entry.Key)));
    std::string text;
    for (const auto& [key, amounts] : {std::pair("strLacking", &lacking), {"strSetAside", &setAside}})
        if (const std::string list = ToText(*amounts); !list.empty())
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
    const std::string list = ToText(lacking);
    return list.empty() ? "" : FormatLocal(GetLocalString("strAnswerLacks"), {list});
}

void RefuseToPay(std::string_view text, const TCosts& price) {
    ShowNotice(Trim(Concat(text, " ", DescribeShortfall(price))));
}
