// The pages of a nation's books: a table for each asset, and what stands above it.
#include "presentation/parts/UHistoryTexts.h"

#include "factions/UFactionHistory.h"
#include "factions/economy/UEcoResources.h"
#include "factions/economy/UMissingMoney.h"
#include "foundation/texts/UFigures.h"
#include "presentation/parts/UHintParts.h"
#include "presentation/parts/UObjectiveTexts.h"

namespace {

struct TEntry {
    const char* Key;
    int Stat;
    enum class Of { Nation, Asset } Whose = Of::Nation; ///< of the asset: its UID is added to the number
    enum class When { LastTurn, Now } Turn = When::LastTurn;
    enum class Shown { IfAny, Always } Show = Shown::IfAny;
    int LastStat = 0; ///< where several that follow one another are summed
};
constexpr auto OfNation = TEntry::Of::Nation, OfAsset = TEntry::Of::Asset;
constexpr auto LastTurn = TEntry::When::LastTurn, Now = TEntry::When::Now;
constexpr auto Always = TEntry::Shown::Always, IfAny = TEntry::Shown::IfAny;

constexpr TEntry MoraleEntries[] = {
    {"strMoraleHistoryStart", Stat::StockAtStart, OfAsset, LastTurn, Always},
    {"strHistoryRPL", Stat::MoraleReplacements},
    {"strHistoryReinforcements", Stat::ChangeByReinforcements, OfAsset},
    {"strHistoryRGD", Stat::MoraleDecisions},
    {"strHistoryObj", Stat::MoraleObjectives},
    {"strHistoryDiplomacy", Stat::MoraleDiplomacy},
    {"strHistoryLeaderProm", Stat::MoraleLeaderPromotions},
    {"strHistorySurrenderDisband", Stat::MoraleSurrenders},
    {"strHistoryActorOptions", Stat::MoraleActorOptions},
    {"strHistoryBattles", Stat::MoraleBattles},
    {"strHistoryEvents", Stat::ChangeByEvents, OfAsset},
    {"strHistoryEcoCrisis", Stat::MoraleInternalCrisis, OfNation, Now},
    {"strMoraleHistoryNatural", Stat::MoraleNatural, OfNation, Now},
    {"strMoraleHistoryResilience", Stat::MoraleResilience, OfNation, Now},
    {"strMoraleHistoryWeariness", Stat::MoraleWeariness, OfNation, Now},
    {"strHistoryEnd", Stat::MoraleAtEnd, OfNation, Now, Always},
};

constexpr TEntry VPEntries[] = {
    {"strVPHistoryStart", Stat::StockAtStart, OfAsset, LastTurn, Always},
    {"strVPHistoryStrucProd", Stat::VPStructureProduction},
    {"strHistoryRGD", Stat::VPDecisions},
    {"strHistoryRPL", Stat::VPReplacements},
    {"strHistoryReinforcements", Stat::ChangeByReinforcements, OfAsset},
    {"strHistorySOI", Stat::VPColonies},
    {"strHistoryPettyWar", Stat::VPPettyWar},
    {"strHistoryLeaderProm", Stat::VPLeaderPromotions},
    {"strHistorySurrenderDisband", Stat::VPSurrenders},
    {"strHistoryActorOptions", Stat::VPActorOptions},
    {"strHistoryDiplomacy", Stat::VPDiplomacy},
    {"strHistoryUpkeepPenalties", Stat::VPUpkeepPenalties, OfNation, Now},
    {"strVPHistoryStrucLoss", Stat::VPStructuresLost},
    {"strVPHistoryStrucBuilt", Stat::VPStructuresBuilt},
    {"strHistoryBattles", Stat::VPBattles},
    {"strHistoryEvents", Stat::VPEvents, OfNation, Now},
    {"strHistoryEcoCrisis", Stat::VPInternalCrisis, OfNation, Now},
    {"strHistoryObj", Stat::VPObjectives, OfNation, Now},
    {"strVPHistoryDecay", Stat::VPDecay, OfNation, Now},
    {"strHistoryEnd", Stat::VPAtEnd, OfNation, Now, Always},
};

constexpr TEntry MoneyEntries[] = {
    {"strMoneyHistoryStart", Stat::StockAtStart, OfAsset, LastTurn, Always},
    {"strMoneyHistoryTradeTaxes", Stat::NationalMarketTaxes},
    {"strMoneyHistoryTaxes", Stat::NationalCensusTax, OfNation, LastTurn, IfAny, Stat::MaritimeTax},
    {"strMoneyHistoryMoneyExtIncome", Stat::ChangeByStructures, OfAsset, LastTurn, Always},
    {"strMoneyHistoryStudies", Stat::MoneyStudies},
    {"strHistoryRPL", Stat::MoneyReplacements},
    {"strHistoryReinforcements", Stat::ChangeByReinforcements, OfAsset},
    {"strHistoryActorOptions", Stat::MoneyActorOptions},
    {"strHistoryRGD", Stat::MoneyDecisions},
    {"strMoneyHistoryMoneyUpkeep", Stat::MoneyUpkeep},
    {"strMoneyHistoryOMBRunners", Stat::MoneyRunners},
    {"strMoneyHistoryOMBMerchants", Stat::MoneyMerchants},
    {"strMoneyEvents", Stat::ChangeByEvents, OfAsset, LastTurn, Always},
    {"strHistoryEnd", Stat::MoneyAtEnd, OfNation, Now, Always},
};

constexpr TEntry ConscriptEntries[] = {
    {"strConscriptHistoryStart", Stat::StockAtStart, OfAsset, LastTurn, Always},
    {"strConscriptHistoryExtIncome", Stat::ChangeByStructures, OfAsset, LastTurn, Always},
    {"strHistoryRPL", Stat::ConscriptsReplacements},
    {"strHistoryTrickleBack", Stat::ConscriptsTrickleBack},
    {"strHistoryReinforcements", Stat::ChangeByReinforcements, OfAsset},
    {"strConscriptAutoRaise", Stat::ChangeByAutoRaise, OfAsset},
    {"strHistoryRGD", Stat::ConscriptsDecisions},
    {"strHistoryActorOptions", Stat::ConscriptsActorOptions},
    {"strConscriptHistoryUpkeep", Stat::ConscriptsUpkeep},
    {"strConscriptEvents", Stat::ChangeByEvents, OfAsset, LastTurn, Always},
    {"strHistoryEnd", Stat::ConscriptsAtEnd, OfNation, Now, Always},
};

constexpr TEntry WSUEntries[] = {
    {"strVPHistoryStart", Stat::StockAtStart, OfAsset, LastTurn, Always},
    {"strAssetHistoryProduction", Stat::ChangeByStructures, OfAsset, LastTurn, Always},
    {"strHistoryRPL", Stat::WSUReplacements},
    {"strHistoryReinforcements", Stat::ChangeByReinforcements, OfAsset},
    {"strHistoryAutoRaise", Stat::ChangeByAutoRaise, OfAsset},
    {"strMoneyHistoryOMBRunners", Stat::WSURunners},
    {"strAssetHistoryCapture", Stat::WSUCaptured},
    {"strMoneyHistoryOMBMerchants", Stat::WSUMerchants},
    {"strHistoryRGD", Stat::WSUDecisions},
    {"strHistoryActorOptions", Stat::ChangeByActorOptions, OfAsset},
    {"strHistoryEvents", Stat::ChangeByEvents, OfAsset, LastTurn, Always},
    {"strHistoryEnd", Stat::WSUAtEnd, OfNation, Now, Always},
};

constexpr TEntry EPEntries[] = {
    {"strEPHistoryStart", Stat::StockAtStart, OfAsset, LastTurn, Always},
    {"strEPHistoryMainIncome", Stat::EPMainIncome, OfNation, LastTurn, Always},
    {"strEPHistoryOMBRunners", Stat::EPRunners},
    {"strEPHistoryOMBMerchants", Stat::EPMerchants},
    {"strVPHistoryStrucLoss", Stat::EPObjectives},
    {"strHistoryRGD", Stat::EPDecisions},
    {"strEPEvents", Stat::ChangeByEvents, OfAsset, LastTurn, Always},
    {"strHistoryEnd", Stat::EPAtEnd, OfNation, Now, Always},
};

constexpr TEntry GoodsEntries[] = {
    {"strVPHistoryStart", Stat::StockAtStart, OfAsset, LastTurn, Always},
    {"strAssetHistoryProduction", Stat::ChangeByStructures, OfAsset, LastTurn, Always},
    {"strHistoryRPL", Stat::MfgReplacements},
    {"strHistoryReinforcements", Stat::ChangeByReinforcements, OfAsset},
    {"strHistoryAutoRaise", Stat::ChangeByAutoRaise, OfAsset},
    {"strHistoryRGD", Stat::MfgDecisions},
    {"strHistoryActorOptions", Stat::ChangeByActorOptions, OfAsset},
    {"strHistoryEvents", Stat::ChangeByEvents, OfAsset, LastTurn, Always},
    {"strHistoryEnd", Stat::MfgAtEnd, OfNation, Now, Always},
};

bool HasHistory() {
    return GameSim->CurrentTurn != GameSim->StartTurn;
}

/// Not all that happens has a book of its own. The rest is income or, where there is none, the work of events: also a
/// research can run one.
const TEntry* FindEntryForRest(std::span<const TEntry> entries) {
    for (const int stat : {Stat::ChangeByStructures, Stat::VPEvents, Stat::ChangeByEvents})
        for (const TEntry& entry : entries)
            if (entry.Stat == stat) return &entry;
    return nullptr;
}

/// The books of a turn open when buildings and recruits are paid already, but the player remembers what he had before.
int GetStockBeforeOrders(const TFaction& player, const TEntry& now) {
    return player.History->GetOverTurnsData(now.Stat, GameSim->CurrentTurn - 1);
}

/// The first entry is what there was, the last what there is now.
std::string ListEntries(const TFaction& player, int asset, std::span<const TEntry> entries) {
    const auto amountOf = [&](const TEntry& entry) {
        const int first = entry.Stat + (entry.Whose == OfAsset ? AssetMerchandise[asset] : 0);
        const int turn = GameSim->CurrentTurn - (entry.Turn == LastTurn ? 1 : 0);
        int amount = 0;
        for (int stat = first; stat <= std::max(first, entry.LastStat); ++stat)
            amount += player.History->GetOverTurnsData(stat, turn);
        return amount;
    };
    int unexplained = amountOf(entries.back());
    for (const TEntry& entry : entries.first(entries.size() - 1)) unexplained -= amountOf(entry);
    const TEntry* rest = FindEntryForRest(entries);
    std::string text;
    const int opening = amountOf(entries.front()), before = GetStockBeforeOrders(player, entries.back());
    const bool hasPaid = before > opening;
    if (hasPaid)
        text = FormatLocal(GetLocalString(entries.front().Key), {before}) +
               FormatLocal(GetLocalString("strHistoryOrders"), {opening - before});
    for (const TEntry& entry : hasPaid ? entries.subspan(1) : entries) {
        const int amount = amountOf(entry) + (&entry == rest ? unexplained : 0);
        if (amount != 0 || entry.Show == Always) text += FormatLocal(GetLocalString(entry.Key), {amount});
    }
    return text;
}

std::string MakePage(const TFaction& player, int asset, std::span<const TEntry> entries, const std::string& header) {
    return Concat(header, HintRule(),
                  HasHistory() ? GetLocalString("strAssetHistoryTitle") + ListEntries(player, asset, entries)
                               : GetLocalString("strNoHistoryAvailable"));
}

/// What this turn's orders leave of the stock, as on the bar, with what a turn will bring.
std::string DescribeStock(int stock, int left, int income) {
    std::string text = FormatLocal(GetLocalString("strStockAndIncome"), {left, WriteFigure(income, Figure::Change)});
    if (left != stock) text += Concat("\xA7", GetLocalString("strHistoryOngoingMoney"), WriteFigure(left - stock));
    return text;
}

/// Drafts and bonds that are ordered now bring something too.
int ForecastIncome(TFaction& player, int merchandise) {
    const TBalance balance =
        ForecastBalance(player, {.Revenue = true, .CostSide = true, .ProdSites = true, .Markets = true});
    return balance.Net.GetValue(merchandise) - (player.GetBalanceValue(merchandise) - player.GetResource(merchandise));
}

std::string StockAndIncome(TFaction& player, int asset, int TCosts::* yieldOfRegions) {
    const int merchandise = AssetMerchandise[asset];
    const int stock = player.GetResource(merchandise), left = player.GetBalanceValue(merchandise);
    int income = ForecastIncome(player, merchandise);
    if (rulEconomyMode == RuleMode::Simple) income += player.GetRegionsProduction(NoUID).*yieldOfRegions;
    // Who goes home is counted at the end of the turn, among those who have been drafted by then.
    if (asset == Asset::Conscript)
        income += player.GetConscriptProduction() - player.GetConscriptDecay(std::max(left + income, 0));
    return DescribeStock(stock, left, income);
}

} // namespace

std::string GetMoraleHistoryText(TFaction& player) {
    return HasHistory() ? ListEntries(player, Asset::Morale, MoraleEntries) : GetLocalString("strNoHistoryAvailable");
}

std::string GetVPHistoryText(TFaction& player) {
    const std::string gain = Concat(GetLocalString("strVPGainPerTurn"), " @", ForecastVPGain(player));
    return MakePage(player, Asset::VP, VPEntries, Concat(GetLocalString("strVPTooltip"), "\xA7", gain));
}

std::string GetStockText(TFaction& player, int merchandise) {
    return DescribeStock(player.GetResource(merchandise), player.GetBalanceValue(merchandise),
                         ForecastIncome(player, merchandise));
}

std::string GetMoneyHistoryText(TFaction& player) {
    std::string summary = StockAndIncome(player, Asset::Money, &TCosts::Money);
    const TMissingMoney missing = GetMissingMoney(player);
    for (const auto& [key, crowns] :
         {std::pair("strPayWillBeMissing", missing.Pay), {"strRestWillBeMissing", missing.Last}})
        if (crowns > 0) summary += Concat("\xA7", FormatLocal(GetLocalString(key), {crowns}));
    summary += Concat("\xA7", GetLocalString("strInflation"), ": @", player.GetInflation(), "%");
    return MakePage(player, Asset::Money, MoneyEntries, summary);
}

std::string GetConscriptHistoryText(TFaction& player) {
    return MakePage(player, Asset::Conscript, ConscriptEntries,
                    StockAndIncome(player, Asset::Conscript, &TCosts::Conscripts));
}

std::string GetWSUHistoryText(TFaction& player) {
    return MakePage(player, Asset::WSU, WSUEntries, StockAndIncome(player, Asset::WSU, &TCosts::WSU));
}

std::string GetEPHistoryText(TFaction& player) {
    const std::string stock =
        DescribeStock(player.GetEP(), player.GetBalanceAsCosts().EP, player.CalcEngagementPointsGain());
    return MakePage(player, Asset::EP, EPEntries, Concat(GetLocalString("strEPTooltip"), "\xA7", stock));
}

std::string GetGoodsHistoryText(TFaction& player) {
    return MakePage(player, Asset::Mfg, GoodsEntries, StockAndIncome(player, Asset::Mfg, &TCosts::Mfg));
}
