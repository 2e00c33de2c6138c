// A faction's national stocks: reading and changing them, and paying costs from them.
#include "factions/UFaction.h"

#include "factions/economy/UEconomy.h"
#include "foundation/maths/UNumbers.h"
#include "game/UGameSim.h"
#include "rules/UMerchandise.h"
#include "settings/USettings.h"
#include "world/map/UArea.h"
#include "world/regions/URegionRecord.h"
#include "world/views/URegion.h"

namespace {

/// The assets that a payment takes and that must be there, with the accessors that know their special rules.
constexpr struct {
    int TCosts::* Amount;
    int (TFaction::*Get)() const;
    void (TFaction::*Set)(int);
} StoredAssets[] = {
    {&TCosts::Money, &TFaction::GetMoney, &TFaction::SetMoney},
    {&TCosts::Capital, &TFaction::GetCapital, &TFaction::SetCapital},
    {&TCosts::Steel, &TFaction::GetSteel, &TFaction::SetSteel},
    {&TCosts::Coal, &TFaction::GetCoal, &TFaction::SetCoal},
    {&TCosts::Mfg, &TFaction::GetMfg, &TFaction::SetMfg},
    {&TCosts::Minerals, &TFaction::GetMineral, &TFaction::SetMineral},
    {&TCosts::Rare, &TFaction::GetRare, &TFaction::SetRare},
    {&TCosts::Oil, &TFaction::GetOil, &TFaction::SetOil},
    {&TCosts::Diplomats, &TFaction::GetDiplomats, &TFaction::SetDiplomats},
    {&TCosts::Morale, &TFaction::GetMorale, &TFaction::SetMorale},
    {&TCosts::Conscripts, &TFaction::GetConscripts, &TFaction::SetConscripts},
    {&TCosts::Officers, &TFaction::GetOfficers, &TFaction::SetOfficers},
    {&TCosts::WSU, &TFaction::GetWSU, &TFaction::SetWSU},
    {&TCosts::Rail, &TFaction::GetRail, &TFaction::SetRail},
    {&TCosts::Transport, &TFaction::GetTrspt, &TFaction::SetTrspt},
    {&TCosts::EP, &TFaction::GetEP, &TFaction::SetEP},
};

bool Is(int merchUID, int asset) {
    return merchUID == AssetMerchandise[asset];
}

bool IsMerchandise(const char* operation, int merchUID) {
    if (IsIndexOf(merchUID, Merchandises)) return true;
    LogMsg({operation, "Erroneous UID:", merchUID}, Error);
    return false;
}

bool Covers(const TDoubleList& stocks, int merchUID, int amount) {
    return amount < 1 || Is(merchUID, Asset::VP) || Is(merchUID, Asset::Inflation) || Is(merchUID, Asset::Day) ||
           stocks.GetValue(merchUID) >= amount;
}

/// Adds (sign 1) or takes (sign -1) everything but inflation. What the record does not name is left untouched.
void MoveAssets(TFaction& faction, const TCosts& amounts, int sign) {
    for (const auto& asset : StoredAssets)
        if (const int amount = amounts.*asset.Amount) (faction.*asset.Set)((faction.*asset.Get)() + sign * amount);
    if (amounts.VP != 0) faction.SetVP(faction.GetVP() + sign * amounts.VP);
    for (int pool = 0; pool < CountOf(faction.Economy.PHAssets); ++pool)
        faction.Economy.PHAssets[pool] += sign * amounts[Cost::PHAsset1 + pool];
    if (amounts.FE != 0) faction.SetFE(faction.GetFE() + sign * amounts.FE);
}

void RaiseInflation(TFaction& faction, int points, DeferInflation defer) {
    if (defer == DeferInflation::Yes)
        faction.Economy.DeferredInflation = std::max(InflationFloor, faction.Economy.DeferredInflation + points);
    else if (points != 0)
        faction.SetInflation(faction.GetInflation() + points);
}

std::vector<TRegion*> RegionsInArea(const TFaction& faction, int areaUID) {
    std::vector<TRegion*> regions = faction.Regions->Snapshot();
    if (areaUID != NoUID)
        std::erase_if(regions, [&](TRegion* view) { return !Areas.RegionInList(areaUID, view->UID); });
    return regions;
}

} // namespace

int TFaction::GetResource(int merchUID) const {
    return Is(merchUID, Asset::EP) && !rulEngagementPts ? 0 : Economy.Stocks.GetValue(merchUID);
}

void TFaction::SetResource(int merchUID, int value) {
    if (!IsMerchandise("TFaction.SetResource", merchUID)) return;
    if (Is(merchUID, Asset::Inflation)) value = std::max(value, InflationFloor);
    const bool mayBeNegative = Is(merchUID, Asset::VP) || Is(merchUID, Asset::Inflation) || Is(merchUID, Asset::FE);
    Economy.Stocks.SetValue(merchUID, value, Accumulate::No, mayBeNegative ? DropBelowOne::No : DropBelowOne::Yes);
}

void TFaction::ChangeResource(int merchUID, int delta) {
    if (!IsMerchandise("TFaction.ChangeResource", merchUID)) return;
    const int sum = ClampToInt(std::int64_t{Economy.Stocks.GetValue(merchUID)} + delta);
    if (Is(merchUID, Asset::VP) || Is(merchUID, Asset::Inflation))
        SetResource(merchUID, sum);
    else
        Economy.Stocks.SetValue(merchUID, sum, Accumulate::No, DropBelowOne::Yes);
}

void TFaction::AddResourcesList(const TDoubleList& amounts, TDoubleList* target) {
    TDoubleList& stocks = target ? *target : Economy.Stocks;
    for (const auto& [merchUID, amount] : amounts)
        stocks.SetValue(merchUID, amount, Accumulate::Yes, DropBelowOne::Yes);
}

bool TFaction::HasResource(int merchUID, int amount) const {
    return Covers(Economy.Stocks, merchUID, amount);
}

bool TFaction::HasResourcesList(const TDoubleList& amounts) const {
    Economy.MissingResource = NoUID;
    for (const auto& [merchUID, amount] : amounts) {
        if (HasResource(merchUID, amount)) continue;
        Economy.MissingResource = merchUID;
        return false;
    }
    return true;
}

bool TFaction::PayResourcesList(const TDoubleList& amounts) {
    if (!HasResourcesList(amounts)) return false;
    for (const auto& [merchUID, amount] : amounts) {
        // Days are a time, not a stock; an upgrade that is quicker than its forerunner must not refund any.
        if (Is(merchUID, Asset::Day)) continue;
        ChangeResource(merchUID, Is(merchUID, Asset::Inflation) ? amount : -amount);
    }
    return true;
}

int TFaction::GetBalanceValue(int merchUID) const {
    return Economy.Balance.GetValue(merchUID);
}

TCosts TFaction::GetBalanceAsCosts() const {
    TCosts balance = ResourceListToCostRecord(Economy.Balance);
    if (!rulEngagementPts) balance.EP = 0;
    return balance;
}

bool TFaction::HasBalance(int merchUID, int amount) const {
    return Covers(Economy.Balance, merchUID, amount);
}

bool TFaction::HasBalanceList(const TDoubleList& amounts) const {
    return std::all_of(amounts.begin(), amounts.end(),
                       [&](const auto& pair) { return HasBalance(pair.Key, pair.Value); });
}

bool TFaction::HasResourcesFor(const TCosts& cost) const {
    return HasBalanceList(CostRecordToResourceList(cost));
}

TCosts TFaction::GetAssets() const {
    TCosts assets;
    for (const auto& asset : StoredAssets) assets.*asset.Amount = (this->*asset.Get)();
    assets.Inflation = GetInflation();
    assets.VP = GetVP();
    assets.FE = Economy.PendingFEChange != 0 ? Economy.PendingFEChange : GetResource(AssetMerchandise[Asset::FE]);
    for (int pool = 0; pool < CountOf(Economy.PHAssets); ++pool) assets[Cost::PHAsset1 + pool] = Economy.PHAssets[pool];
    return assets;
}

bool TFaction::CanChangeAssets(const TCosts& cost, int margin) const {
    for (const auto& asset : StoredAssets) {
        const bool keepsMargin = asset.Amount == &TCosts::Money || asset.Amount == &TCosts::Capital;
        if (std::int64_t{(this->*asset.Get)()} - cost.*asset.Amount < (keepsMargin ? margin : 0)) return false;
    }
    for (int pool = 0; pool < CountOf(Economy.PHAssets); ++pool)
        if (Economy.PHAssets[pool] < cost[Cost::PHAsset1 + pool]) return false;
    return true;
}

void TFaction::PayAssets(const TCosts& cost, int margin, ForcePayment force, DeferInflation defer) {
    if (force == ForcePayment::No && !CanChangeAssets(cost, margin)) {
        LogMsg({"TFaction.PayAssets", "The faction (UID/Name)", UID, GetName(),
                "can't have the requested cost substracted to its assets, CanChangeAssets was not called - Error level "
                "only in FullDebug mode."},
               FullDebug ? Error : Reporting);
        return;
    }
    MoveAssets(*this, cost, -1);
    RaiseInflation(*this, cost.Inflation, defer);
}

void TFaction::AddAssets(const TCosts& gain) {
    MoveAssets(*this, gain, 1);
    RaiseInflation(*this, gain.Inflation, DeferInflation::Yes);
}

void TFaction::SetCurrentConversionPercentage(int merchUID, int percent) {
    if (IsMerchandise("TFaction.SetCurrentConversionPercentage", merchUID))
        Economy.ConversionPercs.SetValue(merchUID, percent);
}

int TFaction::GetCurrentConversionPercentage(int merchUID) const {
    const TMerchandise* merchandise = Merchandises.TryGet(merchUID);
    return Economy.ConversionPercs.GetValue(merchUID, merchandise ? Round(merchandise->MaxConversionPerc / 2.0) : 0);
}

void TFaction::ChangeResDiscoveryPerc(int merchUID, int delta) {
    if (IsMerchandise("TFaction.ChangeResDiscoveryPerc", merchUID))
        Economy.ResDiscovery.SetValue(merchUID, delta, Accumulate::Yes, DropBelowOne::Yes);
}

int TFaction::GetResDiscoveryPerc(int merchUID) const {
    return Economy.ResDiscovery.GetValue(merchUID);
}

void TFaction::ChangeIntrinsicProdCoeff(int merchUID, int delta) {
    if (IsMerchandise("TFaction.ChangeIntrinsicProdCoeff", merchUID))
        Economy.IntrinsicProd.SetValue(merchUID, delta, Accumulate::Yes, DropBelowOne::Yes);
}

int TFaction::GetIntrinsicProdCoeff(int merchUID) const {
    return Economy.IntrinsicProd.GetValue(merchUID);
}

int TFaction::GetTradeableStockValue() const {
    TDoubleList tradeable;
    for (const auto& [merchUID, stock] : Economy.Stocks)
        if (const TMerchandise* merchandise = Merchandises.TryGet(merchUID); merchandise && merchandise->CanTrade)
            tradeable.Add(merchUID, stock);
    return GameSim->Economy->GetListValue(tradeable);
}

int TFaction::GetBusinessmenCapital(int paidBefore) const {
    constexpr struct {
        int CapitalUpTo, Spent;
    } Steps[] = {{1499, 0},   {2000, 75},  {2350, 100},  {2750, 150},  {3500, 200},
                 {4250, 300}, {5000, 500}, {10000, 750}, {15000, 1000}};
    const int capital = GetCapital() - paidBefore;
    for (const auto& step : Steps)
        if (capital <= step.CapitalUpTo) return step.Spent;
    return capital / 100 * 10;
}

TCosts TFaction::GetRegionsProduction(int areaUID) const {
    TCosts sum;
    for (const TRegion* view : RegionsInArea(*this, areaUID)) {
        const TCosts production = view->GetAssetsProduction(TRegion::OnlyWhenDue::Yes);
        sum.Money += production.Money;
        sum.Conscripts += production.Conscripts;
        sum.WSU += production.WSU;
    }
    return sum;
}

TCosts TFaction::SumRegionIncomeInArea(int areaUID) const {
    TCosts sum;
    for (const TRegion* view : RegionsInArea(*this, areaUID)) {
        if (!view->HasStructures()) continue;
        const TCosts income = view->CalcSupplyProduction();
        sum.Supply += income.Supply;
        sum.Ammo += income.Ammo;
        sum.Power += income.Power;
    }
    return sum;
}

TCosts TFaction::GetAssetsWithRegionStocks(int areaUID) const {
    TCosts assets = GetAssets();
    for (const TRegion* view : RegionsInArea(*this, areaUID)) {
        if (!view->HasStructures()) continue;
        const TRegionCmn& region = view->GetCmn();
        assets.Supply += region.SupplyStock;
        assets.Ammo += region.AmmoStock;
        assets.Power += region.PowerStock;
    }
    return assets;
}
