// The terms of drafts, loans, exchanges and all other options.
#include "presentation/parts/UOptionTerms.h"

#include "commands/nation/UShortfall.h"
#include "factions/UFaction.h"
#include "factions/politics/UGameActors.h"
#include "factions/politics/UOptionPrice.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UScreenTexts.h"
#include "game/UGameSim.h"

namespace {

std::string WithWord(std::string_view key, const std::string& assets) {
    return assets.empty() ? "" : FormatLocal(GetLocalString(key), {assets});
}

int CountPrisoners(const TFaction& captor, const TFaction& enemy) {
    int points = 0;
    for (std::string_view tag : Fields(enemy.GetGroupTag())) points += captor.GetPrisonersOf(tag);
    return points * cbtMenPerConscriptPt;
}

struct TPrisoners {
    int Theirs = 0, Ours = 0;
};

TPrisoners CountPrisonersOfWar(const TFaction& player) {
    TPrisoners count;
    for (const TFaction* enemy : player.GetWarEnemies(WarSide::Either)) {
        count.Theirs += CountPrisoners(player, *enemy);
        count.Ours += CountPrisoners(*enemy, player);
    }
    return count;
}

/// Nobody offers an exchange who has nobody to let go.
std::string DescribePrisoners(const TFaction& player) {
    const auto [theirs, ours] = CountPrisonersOfWar(player);
    return theirs + ours == 0 ? GetLocalString("strGUIGMO_NoPrisoners")
                              : FormatLocal(GetLocalString("strGUIGMO_Prisoners"), {theirs, ours});
}

std::string DescribeTerms(const TFaction& player, int ministry, const std::string& question, int answer) {
    const auto [price, yield] = SplitAssets(GetPriceOfOption(player, ministry, {.SubType = question, .Count = answer}));
    const std::string cost = WithWord("strGUIGMO_Price", AssetsToText(price)),
                      gain = WithWord("strGUIGMO_Gain", AssetsToText(yield));
    return Concat(cost, cost.empty() || gain.empty() ? "" : ". ", gain);
}

} // namespace

/// Beside an answer that has terms, the others say that they have none.
std::string DescribeAnswerTerms(const TFaction& player, int ministry, const std::string& question, int answer) {
    const std::string terms = DescribeTerms(player, ministry, question, answer);
    const int answers = terms.empty() ? player.GetActorPool(ministry, question).MaxChoices : 0;
    for (int other = 1; other <= answers; ++other)
        if (!DescribeTerms(player, ministry, question, other).empty()) return GetLocalString("strGUIGMO_Free");
    return terms;
}

std::string DescribeLackFor(const TFaction& player, int ministry, const TActorPoolRec& option) {
    const bool isPaidWhenSigned = Actor::IsGenericOption(ministry) && option.MaxChoices < 2;
    if (!isPaidWhenSigned || player.GetComplexActor(ministry, option.SubType).Count > 0) return "";
    return DescribeShortfall(GetPriceOfOption(player, ministry, {.SubType = option.SubType, .Count = 1}));
}

bool IsOptionInForce(const TFaction& player, int ministry) {
    return ministry < Actor::FirstGenericOption && player.GetComplexActor(ministry).Active > 0;
}

bool IsOptionIdle(const TFaction& player, int ministry, const TActorPoolRec& option) {
    if (ministry != Actor::ExchangePrisoners || player.GetComplexActor(ministry, option.SubType).Count != 0)
        return false;
    const auto [theirs, ours] = CountPrisonersOfWar(player);
    return theirs + ours == 0;
}

/// The texts of a draft or a loan tell nothing of its terms, and the player would sign unseen.
TOptionTerms DescribeOptionTerms(const TFaction& player, int ministry, const TActorPoolRec& option) {
    const auto describe = [](const TCosts& cost, std::string_view gain) {
        const auto [price, yield] = SplitAssets(cost);
        return TOptionTerms{WithWord("strGUIGMO_Price", AssetsToText(price)), WithWord(gain, AssetsToText(yield))};
    };
    if (ministry >= Actor::FirstGenericOption) {
        TOptionTerms terms = describe(option.Cost, "strGUIGMO_Gain");
        if (HasText(option.ToolString)) terms.Gain = GetLocalString(option.ToolString);
        return terms;
    }
    if (IsOptionInForce(player, ministry)) return {"", GetLocalString("strOptionInForce")};
    if (ministry == Actor::ExchangePrisoners) return {"", DescribePrisoners(player)};
    return describe(player.GetGroupedActorCost(ministry), "strGUIGMO_GainAbout");
}
