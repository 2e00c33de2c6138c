// Labels that are put together: lists, dates, and the words for ratings.
#include "foundation/texts/ULabels.h"

#include "foundation/UAssets.h"
#include "foundation/UBaseSettings.h"
#include "foundation/UDates.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UMarkup.h"
#include "foundation/texts/UText.h"

#include <algorithm>

namespace {

constexpr int ColonyStatus = 2;

struct TAssetName {
    int TCosts::* Amount;
    const std::string *Singular, *Plural;
};

/// In the order in which they are listed.
constexpr TAssetName AssetNames[] = {
    {&TCosts::Money, &strMoney, &strMoneys},
    {&TCosts::Capital, &strCapital, &strCapitals},
    {&TCosts::Officers, &strOfficer, &strOfficers},
    {&TCosts::Conscripts, &strConscript, &strConscripts},
    {&TCosts::WSU, &strWSU, &strWSUs},
    {&TCosts::Steel, &strSteel, &strSteels},
    {&TCosts::Coal, &strCoal, &strCoals},
    {&TCosts::Mfg, &strGoods, &strGoods},
    {&TCosts::Minerals, &strMineral, &strMinerals},
    {&TCosts::Rare, &strRare, &strRares},
    {&TCosts::Oil, &strOil, &strOils},
    {&TCosts::Supply, &strSupplyAsset, &strSuppliesAsset},
    {&TCosts::Ammo, &strAmmoAsset, &strAmmosAsset},
    {&TCosts::Power, &strPowerAsset, &strPowersAsset},
    {&TCosts::Morale, &strMorale, &strMorale},
    {&TCosts::VP, &strVicPoint, &strVicPoints},
    {&TCosts::Inflation, &strPriceVar, &strPriceVar},
    {&TCosts::Transport, &strRiverPool, &strRiverPool},
    {&TCosts::Rail, &strRailPool, &strRailPool},
    {&TCosts::Diplomats, &strDiplomat, &strDiplomats},
    {&TCosts::EP, &strEngagementPt, &strEngagementPts},
};

std::string MarkedAmount(int amount, AssetMarkup markup) {
    const std::string figure = WriteFigure(amount);
    if (markup == AssetMarkup::Highlight)
        return Concat(ColorTagText(GetLocalString("$colAlmondGreen2")), figure, DefaultColorTag());
    return Concat(markup == AssetMarkup::Plain ? "@" : "", figure);
}

struct TStep {
    int From;
    const char* Word;
};

/// The steps go downwards.
std::string Rating(double value, std::initializer_list<TStep> steps, const char* belowAll) {
    for (const TStep& step : steps)
        if (value >= step.From) return step.Word;
    return belowAll;
}

int TurnsInAYear() {
    return std::max(1, TurnsPerYear);
}

} // namespace

std::string MarkNumber(int number) {
    return Concat("@", WriteFigure(number));
}

std::string ModelFamilyListLabel(const TFamilySet& families) {
    Lines labels;
    for (int family : ModelFamilies)
        if (families[family]) labels.push_back(ModelFamilyLabel(family));
    return Join(labels, ", ");
}

std::string ColonialStatusText(std::string_view region, int status, std::string_view secondForm,
                               std::string_view firstForm) {
    const std::string label = ColonialTypeLabel(status);
    const bool ownerComesLast = Language == LanguageId::French || Language == LanguageId::Spanish;
    if (!ownerComesLast) return Concat(region, ": ", firstForm, " ", label);
    return Concat(region, ": ", label, " ", status == ColonyStatus ? secondForm : firstForm);
}

std::string RemainingDaysLabel(int days) {
    if (days == 0) return strIsActive;
    return Concat(days, " ", days == 1 ? strDay : strDays, " ", strRemain);
}

std::string AssetsToText(const TCosts& costs, AssetMarkup markup) {
    Lines items;
    for (const TAssetName& asset : AssetNames) {
        const int amount = costs.*asset.Amount;
        if (amount == 0) continue;
        const char* gap = asset.Amount == &TCosts::Inflation ? " % " : " ";
        items.push_back(MarkedAmount(amount, markup) + gap + *(amount == 1 ? asset.Singular : asset.Plural));
    }
    return Join(items, ", ");
}

std::string NumberedName(int number, std::string_view name) {
    const Lines endings = SplitToList(strOrdinals);
    if (endings.empty()) return Concat(number, ". ", name);
    const int lastTwo = number % 100, ending = lastTwo < CountOf(endings) ? lastTwo : lastTwo % 10;
    return Concat(number, IsIndexOf(ending, endings) ? endings[ending] : endings.back(), ' ', name);
}

std::string TurnYearText(int turn) {
    return Concat((turn - 1LL) / TurnsInAYear() + YearFirstTurn);
}

int TurnInYear(int turn) {
    return static_cast<int>(std::abs(turn - 1LL) % TurnsInAYear());
}

std::string TurnNameText(int turn) {
    const int slot = TurnInYear(turn);
    return IsIndexOf(slot, TurnNames) ? TurnNames[slot] : std::string();
}

std::string TurnDateLabel(int turn, WithComma comma) {
    if (!strTurnDate.empty()) return FormatLocal(strTurnDate, {TurnNameText(turn), TurnYearText(turn)});

    const char* gap = comma == WithComma::Yes ? ", " : " ";
    const bool yearComesLast = Language == LanguageId::French || Language == LanguageId::German;
    return yearComesLast ? TurnNameText(turn) + gap + TurnYearText(turn)
                         : TurnYearText(turn) + gap + TurnNameText(turn);
}

std::string CombatValueLabel(int value) {
    return Rating(value, {{30, "Deadly"}, {24, "Superior"}, {18, "Good"}, {12, "Average"}, {8, "Low"}, {4, "Weak"}},
                  "Nonexistent");
}

std::string SpeedLabel(int percent) {
    return Rating(percent,
                  {{120, "Fastest"},
                   {100, " Fast"},
                   {80, "Average"},
                   {60, "Slow"},
                   {40, "Slowest"},
                   {25, "Crawling"},
                   {1, "Static"}},
                  "Immobile");
}

std::string SupplyLevelLabel(double level) {
    return Rating(level, {{6, "Full"}, {5, "Plentiful"}, {4, "Abundant"}, {3, "Good"}, {2, "Average"}, {1, "Low"}},
                  "Depleted");
}

std::string AmmoLevelLabel(int level) {
    return Rating(level, {{6, "Plentiful"}, {5, "Abundant"}, {3, "Good"}, {2, "Average"}, {1, "Low"}}, "Depleted");
}

std::string HealthLabel(int percent) {
    return Rating(percent, {{100, "Full"}, {80, "Healthy"}, {60, "Average"}, {40, "Poor"}, {20, "Low"}}, "Depleted");
}

std::string MoraleRatingLabel(int firstPercent, int secondPercent, int tenths) {
    const int mean = (firstPercent + secondPercent + 10 * tenths) / 3;
    return Rating(mean,
                  {{100, "Unfaltering"},
                   {90, "Ironwill"},
                   {80, "Superior"},
                   {55, "High"},
                   {45, "Average"},
                   {30, "Low"},
                   {15, "Very Low"}},
                  "Routed");
}

std::string DescribeGame() {
    const std::string_view version = Trim(std::string_view(strVersionLabel).substr(GameAcronym.size()));
    return FormatLocal(GetLocalString("strCreditsVersion"), {GetLocalString("strCredits1"), version});
}

TCredit GetCredit(int index) {
    constexpr int firstCredit = 2;
    constexpr std::string_view colon = ": ";
    const std::string text = GetLocalString(Concat("strCredits", firstCredit + index));
    const std::size_t end = text.find(colon);
    if (end == std::string::npos) return {.Role = {}, .Name = text};
    return {.Role = text.substr(0, end), .Name = Capitalised(text.substr(end + colon.size()))};
}
