// The national stocks at the end of the turn: recruits come and go, fuel is burnt, goods are converted or go to
// waste, trains and boats wear out, and inflation eases.
#include "foundation/texts/ULocalize.h"
#include "host/economy/UEconomyPhase.h"
#include "rules/UMerchandise.h"

namespace {

constexpr int InflationReliefPerAILevel = 5, ComputerInflationCeiling = 25;

/// Missing fuel is made up for with capital, that with money, and that with victory points.
constexpr int CapitalPerFuel = 5, MoneyPerCapital = 5, VPPerMoney = 2;

void VaryRecruits(TFaction& faction) {
    const int conscriptsLost = faction.GetConscriptDecay(faction.GetConscripts());
    faction.SetConscripts(faction.GetConscripts() - conscriptsLost);
    const int conscriptsGained = faction.GetConscriptProduction();
    faction.SetConscripts(faction.GetConscripts() + conscriptsGained);

    const int officersLost = faction.GetOfficerDecay();
    faction.SetOfficers(faction.GetOfficers() - officersLost);
    const int officersGained = faction.GetOfficerProduction();
    faction.SetOfficers(faction.GetOfficers() + officersGained);

    THost::Log(
        {faction.GetName(), "- Conscripts production:", conscriptsGained, "- Conscripts decay:", conscriptsLost});
    THost::Log({faction.GetName(), "- Officers production:", officersGained, "- Officers decay:", officersLost});
}

/// One stock in the chain of what pays for power, with the words of its log lines.
struct TPowerSource {
    int Asset;
    const TNewsKind& News;
    const char *Noun, *Enough, *NotEnough, *ThenTry, *NextNoun;
    int NextPerUnit;
};

/// Gives what is left to be paid, in units of the next source.
int Burn(TFaction& faction, const TPowerSource& source, int need) {
    const int merchUID = AssetMerchandise[source.Asset];
    const int stock = faction.GetResource(merchUID), burnt = std::min(stock, need);
    const int rest = ClampToInt(std::int64_t{need - burnt} * source.NextPerUnit);
    if (rest == 0)
        THost::Log({source.Enough, need, "from the total", stock, source.Noun});
    else
        THost::Log({source.NotEnough, stock, source.ThenTry, rest, source.NextNoun});
    faction.ChangeResource(merchUID, -burnt);
    ReportFigures(faction, source.News, burnt);
    return rest;
}

void PayForPower(TFaction& faction) {
    const TPowerSource sources[] = {
        {rulPowerUsageIsCoal ? Asset::Coal : Asset::Oil, News::FuelBurnt, "power",
         "We have enough Power, will consume ", "Not enough power, will consume all", " and then try to consume",
         "capital", CapitalPerFuel},
        {Asset::Capital, News::CapitalForFuel, "capital", "We have enough Capital, will consume ",
         "Not enough capital, will consume all", "capital and then try to consume", "money", MoneyPerCapital},
        {Asset::Money, News::MoneyForFuel, "money", "We have enough Money, will consume ",
         "Not enough money, will consume all", "money and then try to consume", "VP", VPPerMoney},
    };
    int need = faction.Economy.PowerUse = faction.GetAllPowerUsage();
    THost::Log({"CheckPowerConsumption, AllPowerUsage", faction.GetName(), need});
    for (const TPowerSource& source : sources)
        if ((need = Burn(faction, source, need)) == 0) return;

    THost::Log({"Final step, taking", need, "VP from the total", faction.GetVP(), "of the faction"});
    faction.SetVP(faction.GetVP() - need);
    faction.History->Record(Stat::VPUpkeepPenalties, -need);
    ReportFigures(faction, News::PointsForFuel, need);
}

bool MerchandisesAreKept() {
    return rulEconomyMode >= RuleMode::Advanced && !GameSim->IsTutorial;
}

} // namespace

void WearOutTransport(TFaction& faction) {
    if (trsRollingStockCoeffTurn == 0 && trsRiverPoolCoeffTurn == 0) return;
    faction.SetRail(RandomRound(faction.GetRail() * (100.0 - trsRollingStockCoeffTurn) / 100));
    faction.SetTrspt(RandomRound(faction.GetTrspt() * (100.0 - trsRiverPoolCoeffTurn) / 100));
}

void EaseInflation(TFaction& faction) {
    const int relief = InflationReliefPerAILevel * faction.AILevel;
    if (faction.GetInflation() > 0 && Dice(100) <= faction.GetInflation() + relief) {
        faction.SetInflation(faction.GetInflation() - 1);
        faction.Events->MakeScriptEventMessage(
            {.Title = GetLocalString("strInflationDown"), .Args = {"1"}, .Importance = 1});
    }
    if (faction.IsComputerPlayer())
        faction.SetInflation(std::min(faction.GetInflation(), ComputerInflationCeiling - relief));
}

void StoreClosingStocks() {
    constexpr TAssetBook books[] = {{Stat::VPAtEnd, Asset::VP},         {Stat::MoneyAtEnd, Asset::Money},
                                    {Stat::MoraleAtEnd, Asset::Morale}, {Stat::ConscriptsAtEnd, Asset::Conscript},
                                    {Stat::WSUAtEnd, Asset::WSU},       {Stat::EPAtEnd, Asset::EP},
                                    {Stat::MfgAtEnd, Asset::Mfg}};
    for (const auto& [stat, asset] : books) THost::StoreFactionHistory(stat, AssetMerchandise[asset]);
}

bool THost::CheckConscriptsOfficersVariation() {
    if (!rulUnitMaintainance) return true;
    return Phase("CheckConscriptsOfficersVariation", [] {
        for (TFaction* faction : *GameSim->Factions) VaryRecruits(*faction);
    });
}

bool THost::CheckPowerConsumption() {
    if (rulEconomyMode != RuleMode::Advanced || rulPowerUsage == 0 || GameSim->IsTutorial) return true;
    return Phase("CheckPowerConsumption", [] {
        if (rulPowerUsage != 1) return;
        for (TFaction* faction : NationsWithEconomy()) {
            PayForPower(*faction);
            faction->RefuelFleetsInPort();
        }
    });
}

bool THost::CheckMerchandisesConversion() {
    if (!MerchandisesAreKept()) return true;
    return Phase("CheckMerchandisesConversion", [] {
        for (TFaction* faction : *GameSim->Factions)
            faction->ConvertMerchandises(StockBase::TurnStart, StockEffect::Apply);
    });
}

bool THost::CheckMerchandisesWastage() {
    if (!MerchandisesAreKept()) return true;
    return Phase("CheckMerchandisesWastage", [] {
        for (TFaction* faction : *GameSim->Factions)
            faction->CalcResourcesWastage(StockBase::TurnStart, StockEffect::Apply);
    });
}
