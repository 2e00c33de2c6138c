// A faction's national assets, its taxes, and the values that it counts by key.
#include "factions/UFaction.h"

#include "factions/UFactions.h"
#include "factions/economy/UTaxes.h"
#include "foundation/maths/UNumbers.h"
#include "rules/UMerchandise.h"
#include "settings/USettings.h"
#include "world/regions/URegionRecord.h"
#include "world/views/URegion.h"

namespace {

constexpr std::string_view AllKeys = "XXX";

struct TBounds {
    int Low, High;
};

TBounds ForeignEntryBounds() {
    switch (rulForeignEntry) {
    case 0: return {-150, 75};
    case 1: return {-100, 100};
    case 2: return {-50, 125};
    default: return {-1000, 1000};
    }
}

int WithCapacityModifier(const TFaction& faction, int levels, int modifier) {
    return Round(levels * static_cast<double>(std::max(0, 100 + faction.FM_GetFacModValue(modifier))) / 100);
}

int CeilingModifier(Tax tax) {
    constexpr int byTax[] = {Modifier::MaxPopTax,    Modifier::MaxCorpTax,   Modifier::MaxExciseTax,
                             Modifier::MaxTariffTax, Modifier::MaxIncomeTax, Modifier::MaxTransportTax};
    return byTax[static_cast<int>(tax)];
}

} // namespace

// --- Assets that are just their stock

int TFaction::GetMoney() const {
    return GetResource(AssetMerchandise[Asset::Money]);
}
void TFaction::SetMoney(int stock) {
    SetResource(AssetMerchandise[Asset::Money], stock);
}

int TFaction::GetCapital() const {
    return GetResource(AssetMerchandise[Asset::Capital]);
}
void TFaction::SetCapital(int stock) {
    SetResource(AssetMerchandise[Asset::Capital], stock);
}

int TFaction::GetSteel() const {
    return GetResource(AssetMerchandise[Asset::Steel]);
}
void TFaction::SetSteel(int stock) {
    SetResource(AssetMerchandise[Asset::Steel], stock);
}

int TFaction::GetCoal() const {
    return GetResource(AssetMerchandise[Asset::Coal]);
}
void TFaction::SetCoal(int stock) {
    SetResource(AssetMerchandise[Asset::Coal], stock);
}

int TFaction::GetMfg() const {
    return GetResource(AssetMerchandise[Asset::Mfg]);
}
void TFaction::SetMfg(int stock) {
    SetResource(AssetMerchandise[Asset::Mfg], stock);
}

int TFaction::GetMineral() const {
    return GetResource(AssetMerchandise[Asset::Mineral]);
}
void TFaction::SetMineral(int stock) {
    SetResource(AssetMerchandise[Asset::Mineral], stock);
}

int TFaction::GetRare() const {
    return GetResource(AssetMerchandise[Asset::Rare]);
}
void TFaction::SetRare(int stock) {
    SetResource(AssetMerchandise[Asset::Rare], stock);
}

int TFaction::GetOil() const {
    return GetResource(AssetMerchandise[Asset::Oil]);
}
void TFaction::SetOil(int stock) {
    SetResource(AssetMerchandise[Asset::Oil], stock);
}

int TFaction::GetInflation() const {
    return GetResource(AssetMerchandise[Asset::Inflation]);
}
void TFaction::SetInflation(int stock) {
    SetResource(AssetMerchandise[Asset::Inflation], stock);
}

int TFaction::GetVP() const {
    return GetResource(AssetMerchandise[Asset::VP]);
}
void TFaction::SetVP(int stock) {
    SetResource(AssetMerchandise[Asset::VP], stock);
}

int TFaction::GetMorale() const {
    return GetResource(AssetMerchandise[Asset::Morale]);
}
void TFaction::SetMorale(int stock) {
    SetResource(AssetMerchandise[Asset::Morale], stock);
}

int TFaction::GetConscripts() const {
    return GetResource(AssetMerchandise[Asset::Conscript]);
}
void TFaction::SetConscripts(int stock) {
    SetResource(AssetMerchandise[Asset::Conscript], stock);
}

int TFaction::GetOfficers() const {
    return GetResource(AssetMerchandise[Asset::Officer]);
}
void TFaction::SetOfficers(int stock) {
    SetResource(AssetMerchandise[Asset::Officer], stock);
}

int TFaction::GetWSU() const {
    return GetResource(AssetMerchandise[Asset::WSU]);
}
void TFaction::SetWSU(int stock) {
    SetResource(AssetMerchandise[Asset::WSU], stock);
}

int TFaction::GetEP() const {
    return GetResource(AssetMerchandise[Asset::EP]);
}
void TFaction::SetEP(int stock) {
    SetResource(AssetMerchandise[Asset::EP], stock);
}

// --- Transport

int TFaction::GetRail() const {
    if (rulEconomyMode < RuleMode::Advanced) return GetResource(AssetMerchandise[Asset::Rail]);
    if (Caches.RailCapacity == 0) {
        int levels = 0;
        for (const TRegionCmn* region : *GameSim->Regions) {
            if (region->TransportLvl <= Transport::Road) continue; // as most
            const TRegion* view = Regions->Find(region->UID);
            if (const TStructure* city = view ? view->FindCity() : nullptr; city && city->IsBuilt())
                levels += city->Level;
        }
        Caches.RailCapacity = WithCapacityModifier(*this, levels, Modifier::RailCapacity);
    }
    return Caches.RailCapacity;
}

int TFaction::GetTrspt() const {
    if (rulEconomyMode < RuleMode::Advanced) return GetResource(AssetMerchandise[Asset::Trspt]);
    if (Caches.SeaTransportCapacity == 0) {
        int levels = 0;
        for (const TRegion* view : *Regions)
            if (const TStructure* harbor = view->FindHarbor(); harbor && harbor->IsBuilt()) levels += harbor->Level;
        Caches.SeaTransportCapacity = WithCapacityModifier(*this, levels, Modifier::SeaCapacity);
    }
    return Caches.SeaTransportCapacity;
}

void TFaction::SetRail(int stock) {
    SetResource(AssetMerchandise[Asset::Rail], stock);
}

void TFaction::SetTrspt(int stock) {
    SetResource(AssetMerchandise[Asset::Trspt], stock);
}

// --- Foreign entry

int TFaction::GetFE() {
    if (Economy.PendingFEChange > 0)
        SetResource(AssetMerchandise[Asset::FE], std::exchange(Economy.PendingFEChange, 0));
    return GetResource(AssetMerchandise[Asset::FE]);
}

void TFaction::SetFE(int value) {
    const int merchUID = AssetMerchandise[Asset::FE];
    if (value == ResetAmount) return SetResource(merchUID, 0);

    const TBounds bounds = ForeignEntryBounds();
    const int current = GetResource(merchUID);
    if (current > bounds.Low && current < bounds.High) SetResource(merchUID, Clamp(value, bounds.Low, bounds.High));
}

int TFaction::GetMinFEValue() {
    return ForeignEntryBounds().Low;
}

int TFaction::GetFEMaximum() {
    return ForeignEntryBounds().High;
}

// --- Diplomats

int TFaction::GetDiplomats() const {
    constexpr int plenty = 10;
    const int stock = GetResource(AssetMerchandise[Asset::Diplomat]);
    return FullDebug && sysPlentifulDiplomats ? std::max(stock, plenty) : stock;
}

void TFaction::SetDiplomats(int stock) {
    SetResource(AssetMerchandise[Asset::Diplomat], stock);
}

int TFaction::GetMaxDiplomats() const {
    return FM_GetFacModValue(Modifier::MaxDiplomats);
}

int TFaction::GetDiplomatsGain(int stock) const {
    constexpr int firstRankWithoutBonus = 5;
    OwnerTable->RestorePowerTotals();
    const int forPrestige = std::max(0, firstRankWithoutBonus - GetRanking().Ranks[TRanking::Victory]);
    const int forRulers =
        FM_GetFacModValue(Modifier::DiplomatGainByRuler) * (GetRulerDiplomacy() - rulerChangeDiplomatGain);
    const float gain = FM_GetFacModValue(Modifier::DiplomatGain) / 100.0f + forRulers / 100.0f + forPrestige;
    return Clamp(Round(gain), 0, std::max(0, GetMaxDiplomats() - stock));
}

// --- Taxes

int TFaction::GetMaxTax(Tax tax) const {
    if (tax == Tax::Income && !IsInTotalWar()) return 0;
    return std::max(0, FM_GetFacModValue(CeilingModifier(tax)));
}

int TFaction::GetTax(Tax tax) const {
    if (tax == Tax::Income && !IsInTotalWar()) return 0;

    const int key = static_cast<int>(tax);
    if (Economy.TaxLevels.HasKey(key)) return Economy.TaxLevels.GetValue(key);
    const int level = GetMaxTax(tax) / 3;
    if (level >= 1) Economy.TaxLevels.Add(key, level);
    return level;
}

int TFaction::GetTaxBand(Tax tax) const {
    const int rate = GetTax(tax), highest = GetMaxTax(tax);
    int band = 0;
    while (band < TaxBands - 1 && rate > GetHighestRateOfBand(highest, band)) ++band;
    return band;
}

void TFaction::SetTax(Tax tax, int level) {
    const int key = static_cast<int>(tax);
    // A tax that is 0 because it can't be levied now begins at its usual level when its time has come.
    const bool waits = tax == Tax::Income && !IsInTotalWar();
    if (level >= 1 || !waits || Economy.TaxLevels.HasKey(key)) Economy.TaxLevels.SetValue(key, level);
}

// --- Values by key

int TFaction::GetKeyValue(std::string_view key) const {
    return key == AllKeys ? SumKeyValues() : Military.KeyValues.GetIntValue(key, 0);
}

void TFaction::SetKeyValue(std::string_view key, int amount) {
    TZEKStringList& values = Military.KeyValues;
    if (key != AllKeys) {
        // Whoever sets free more than he holds has none left.
        if (amount > 0 || values.GetIndexOfKey(key) >= 0) values.AddIntValues(key, {amount}, DropIfNotPositive::Yes);
        return;
    }

    const int total = SumKeyValues();
    if (total <= 0) return;
    // Backwards, since a key that changes moves to the end.
    for (int index = values.Count() - 1; index >= 0; --index) {
        const std::string each = values.GetKeyFromIndex(index);
        const int share = Round(static_cast<double>(values.GetIntValue(each, 0)) * amount / total);
        if (share != 0) values.AddIntValues(each, {share}, DropIfNotPositive::Yes);
    }
}

int TFaction::SumKeyValues() const {
    const TZEKStringList& values = Military.KeyValues;
    std::int64_t sum = 0;
    for (int index = 0; index < values.Count(); ++index) sum += values.GetIntValue(values.GetKeyFromIndex(index), 0);
    return ClampToInt(sum);
}

std::string TFaction::GetKeysList() const {
    std::string keys;
    for (int index = 0; index < Military.KeyValues.Count(); ++index)
        keys += Military.KeyValues.GetKeyFromIndex(index) + '|';
    return keys;
}
