// Stocks that turn into others or go to waste, and how well off a faction is in each merchandise.
#include "factions/UFaction.h"

#include "factions/economy/UEconomy.h"
#include "foundation/maths/UDice.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/ULabels.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "rules/UMerchandise.h"
#include "settings/USettings.h"
#include "world/regions/URegionRecord.h"
#include "world/views/URegion.h"

namespace {

/// Neither the percentage of the economic base that is a normal stock, nor that stock, is less.
constexpr int MinNormalStock = 50;
/// Waste begins at so many normal stocks; from there each normal stock adds so many percent.
constexpr int NormalStocksWithoutWaste = 4, WastePerStep = 5;
/// From this MilitaryUsage on, war makes an asset scarcer.
constexpr int WarMaterialUsage = 40;

const TDoubleList& StocksOf(const TFaction& faction, StockBase base) {
    return base == StockBase::TurnStart ? faction.Economy.TurnStartStocks : faction.Economy.Stocks;
}

bool GoesToDepots(int merchUID) {
    return merchUID == AssetMerchandise[Asset::Supply] || merchUID == AssetMerchandise[Asset::Ammo];
}

int YieldPerUnit(const TMerchandise& source) {
    const int target = source.ConvertToMerc;
    if (GoesToDepots(target)) return ecoSupplyConversion;
    const bool sold = target == AssetMerchandise[Asset::Money] || target == AssetMerchandise[Asset::Capital];
    return sold ? GameSim->Economy->GetPrice(source.UID) : 1;
}

void RollInflation(TFaction& faction) {
    const int before = faction.GetInflation();
    if (Dice(100) != 1) {
        THost::Log({faction.GetName(),
                    "Check failed, inflation remains intact because of conversion, current value:", before});
        return;
    }
    faction.SetInflation(before + 1);
    THost::Log({faction.GetName(),
                "Check succeeded, increasing inflation because of merchandise conversion, current value:", before});
    THost::Log({faction.GetName(), "New inflation value:", faction.GetInflation()});
}

void Convert(TFaction& faction, const TMerchandise& source, int amount, int produced) {
    const int target = source.ConvertToMerc;
    if (GoesToDepots(target)) {
        TRegionCmn& capital = faction.Territory.CapitalRegion->GetCmn();
        const int type = target == AssetMerchandise[Asset::Supply] ? SupplyType::General : SupplyType::Ammo;
        capital.SetStock(type, capital.GetStock(type) + produced);
    } else {
        faction.ChangeResource(target, produced);
    }
    faction.ChangeResource(source.UID, -amount);
    THost::Log({faction.GetName(), "Converted", amount, source.Name, "into", produced, Merchandises.Get(target)->Name});
    if (source.HasAttribute("*GenerateInflation*")) RollInflation(faction);
}

/// Of what nothing consumes, there is the less the more people would like it.
int LevelOfUnusedGood(const TMerchandise& merchandise) {
    const int liking = merchandise.Contentment;
    return liking <= 0   ? Availability::High
           : liking <= 3 ? Availability::Average
           : liking <= 6 ? Availability::Low
                         : Availability::VeryLow;
}

int LevelOfStock(int stock, int change, int expected) {
    if (stock + change <= 0) return Availability::VeryLow;
    int level = GetAvailabilityLevel(stock + change, expected);
    const bool changesQuickly = stock * 33.0 / 100 <= std::abs(change);
    if (changesQuickly) level += change < 0 ? -1 : 1;
    return Clamp<int>(level, Availability::VeryLow, Availability::Plentiful);
}

} // namespace

bool TFaction::CanConvertMerchandises() const {
    const TRegion* capital = Territory.CapitalRegion;
    return rulEconomyMode >= RuleMode::Advanced && !IsTribal() && !GameSim->IsTutorial && capital &&
           !capital->Contested;
}

TDoubleList TFaction::ConvertMerchandises(StockBase base, StockEffect effect) {
    TDoubleList changes;
    if (!CanConvertMerchandises()) return changes;

    for (const TMerchandise* source : Merchandises) {
        if (source->MaxConversionPerc < 1 || !IsIndexOf(source->ConvertToMerc, Merchandises)) continue;
        const int percent = GetCurrentConversionPercentage(source->UID);
        const int stock = StocksOf(*this, base).GetValue(source->UID);
        if (percent < 1 || stock < 2) continue;

        int amount = PercentOf(stock, percent);
        // What was spent since the turn began cannot be converted too.
        if (effect == StockEffect::Apply) amount = std::min(amount, GetResource(source->UID));
        const int produced = amount * YieldPerUnit(*source);
        if (produced == 0) continue;

        changes.SetValue(source->UID, -amount, Accumulate::Yes);
        if (!GoesToDepots(source->ConvertToMerc)) changes.SetValue(source->ConvertToMerc, produced, Accumulate::Yes);
        if (effect == StockEffect::Apply) Convert(*this, *source, amount, produced);
    }
    return changes;
}

TDoubleList TFaction::CalcResourcesWastage(StockBase base, StockEffect effect, EcoLog log) {
    const int ecoBase = GetEcoBase();
    TDoubleList wasted;
    for (const auto& [merchUID, stock] : StocksOf(*this, base)) {
        const TMerchandise* merchandise = Merchandises.TryGet(merchUID);
        if (!merchandise || !merchandise->CanTrade || merchandise->Immaterial) continue;
        const double target = std::max(MinNormalStock, GetStockpileTarget(merchUID));
        const int normalStock = std::max(Round(target * ecoBase / 100), MinNormalStock);
        const int steps = stock / normalStock - NormalStocksWithoutWaste + 1;
        const int lost = Round(double(steps) * WastePerStep * stock / 100);
        if (steps < 1 || lost < 1) continue;
        wasted.Add(merchUID, lost);
        WriteEcoLog(log, {GetName(), "Resources Wastage", merchandise->Name, "lost:", lost});
    }
    if (effect == StockEffect::Apply)
        for (const auto& [merchUID, lost] : wasted) ChangeResource(merchUID, -lost);
    return wasted;
}

void TFaction::CalcResourceLevels(StockTarget target, EcoLog log) {
    const TBalance balance = GetOverallBalance({.Revenue = true, .CostSide = true, .ProdSites = true});
    const int ecoBase = GetEcoBase();
    const bool atWar = IsAtWar(), pressed = atWar && IsUnderPressure(), threatened = !atWar && IsThreatened();
    auto yesNo = [](bool flag) { return flag ? "yes" : "no"; };
    WriteEcoLog(log, {"Resources Levels", GetName(), "EcoBase", ecoBase, "AtWar:", yesNo(atWar),
                      "AtWarThreat:", yesNo(pressed), "At PeaceThreat:", yesNo(threatened)});

    Economy.ResourceLevels.Clear();
    for (const TMerchandise* merchandise : Merchandises) {
        const int uid = merchandise->UID;
        const int consumed = std::abs(balance.Costs.GetValue(uid));
        const int change = std::abs(balance.Income.GetValue(uid)) - consumed;
        const int stock = GetResource(uid);
        const double percent = target == StockTarget::Stockpile ? GetStockpileTarget(uid) : GetMaintainTarget(uid);
        const int expected = Round(percent * ecoBase / 100);

        const bool isAsset = merchandise->IsAsset();
        int level = consumed == 0 && !isAsset ? LevelOfUnusedGood(*merchandise) : LevelOfStock(stock, change, expected);
        if (isAsset && merchandise->MilitaryUsage >= WarMaterialUsage)
            level = std::max<int>(Availability::VeryLow, level - atWar - pressed - threatened);
        Economy.ResourceLevels.Add(uid, level);

        if (log == EcoLog::Main || (log == EcoLog::AI && (stock > 0 || expected > 0)))
            WriteEcoLog(log, {merchandise->Name, "Availability", AvailabilityLabel(level), "Stock", stock, "Expected",
                              expected, "Balance", change});
    }
}

int TFaction::GetResourceLevel(int merchUID) const {
    return Economy.ResourceLevels.GetValue(merchUID);
}

int TFaction::GetStockpileTarget(int merchUID) const {
    const TMerchandise* merchandise = Merchandises.TryGet(merchUID);
    return merchandise
               ? ApplyPercent(merchandise->AIStockpileCoeff, FM_GetFacModValue(Modifier::StockpileTarget, merchUID))
               : 0;
}

int TFaction::GetMaintainTarget(int merchUID) const {
    const TMerchandise* merchandise = Merchandises.TryGet(merchUID);
    return merchandise
               ? ApplyPercent(merchandise->AIMaintainCoeff, FM_GetFacModValue(Modifier::MaintainTarget, merchUID))
               : 0;
}
