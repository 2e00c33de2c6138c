// Market entries and their saved text; testing, paying and showing lists of merchandises.
#include "factions/economy/UEcoResources.h"

#include "factions/UFactions.h"
#include "factions/economy/UEconomy.h"
#include "foundation/maths/UNumbers.h"
#include "game/UGameSim.h"
#include "rules/UCosts.h"
#include "rules/UMerchandise.h"
#include "settings/USettings.h"
#include "world/map/UArea.h"

namespace {

constexpr int MarkupPercent = 125;

/// Inflation, victory points and foreign entry are levels, not stores: they are never short and may be negative.
bool IsLevel(int merchUID) {
    return merchUID == AssetMerchandise[Asset::Inflation] || merchUID == AssetMerchandise[Asset::VP] ||
           merchUID == AssetMerchandise[Asset::FE];
}

bool IsTime(int merchUID) {
    return merchUID == AssetMerchandise[Asset::Day];
}

} // namespace

int TEcoResourceInfos::GetEffectivePrice() const {
    return PriceMarkup ? std::max(PercentOf(Price, MarkupPercent), 1) : Price;
}

std::int64_t TEcoResourceInfos::GetCostNow(int amount) const {
    TEcoResourceInfos deal = *this;
    deal.Price = GameSim->Economy->GetPrice(MerchUID);
    return std::int64_t{amount} * deal.GetEffectivePrice();
}

std::string TEcoResourceInfos::GetMerchName() const {
    const TMerchandise* merchandise = Merchandises.TryGet(MerchUID);
    return merchandise ? merchandise->Name : std::string();
}

const TArea* TEcoResourceInfos::GetArea() const {
    return Areas.IsArea(AreaUID) ? Areas.Get(AreaUID) : nullptr;
}

TFaction* TEcoResourceInfos::GetFaction() const {
    return GameSim->Factions->GetFactionByUID(FactionUID);
}

std::string TEcoResourceInfos::Serialize() const {
    return Concat(MerchUID, '|', Qty, '|', AreaUID, '|', FactionUID, '|', Price, '|', int{PriceMarkup}, '|', TurnsLeft,
                  "|PH1|PH2|PH3");
}

void TEcoResourceInfos::UnSerialize(std::string_view text) {
    Fields values(text);
    MerchUID = values.NextInt(NoUID);
    Qty = values.NextInt();
    AreaUID = values.NextInt(NoUID);
    FactionUID = values.NextInt(NoUID);
    Price = values.NextInt();
    PriceMarkup = values.NextInt() == 1;
    TurnsLeft = values.NextInt();
}

TEcoResourceInfos* TEcoResources::Add(const TEcoResourceInfos& entry) {
    return TOwnedList::Add(std::make_unique<TEcoResourceInfos>(entry));
}

void TEcoResources::Remove(const TEcoResourceInfos* entry) {
    Retire(Extract(entry));
}

TEcoResourceInfos* TEcoResources::Get(int index) const {
    if (TEcoResourceInfos* entry = TryGet(index)) return entry;
    ReportIndexOutOfRange("TEcoResources.Get", "EcoResources", index, Count());
    return TryGet(0);
}

TEcoResourceInfos* TEcoResources::Find(int merchUID, int areaUID, int factionUID) const {
    for (TEcoResourceInfos* entry : *this)
        if (entry->MerchUID == merchUID && (areaUID == NoUID || entry->AreaUID == areaUID) &&
            (factionUID == NoUID || entry->FactionUID == factionUID))
            return entry;
    return nullptr;
}

TEcoResourceInfos& TEcoResources::Fetch(int merchUID, int areaUID, int factionUID) {
    if (TEcoResourceInfos* entry = Find(merchUID, areaUID)) return *entry;
    return *Add({.MerchUID = merchUID,
                 .AreaUID = areaUID,
                 .FactionUID = factionUID,
                 .Price = GameSim->Economy->GetPrice(merchUID)});
}

int TEcoResources::SumQty(int merchUID, int areaUID) const {
    int sum = 0;
    for (const TEcoResourceInfos* entry : *this)
        if (entry->MerchUID == merchUID && (areaUID == NoUID || entry->AreaUID == areaUID)) sum += entry->Qty;
    return sum;
}

void TEcoResources::Merge(const TEcoResources& other, MergeEntries merge) {
    for (const TEcoResourceInfos* entry : other.Snapshot()) {
        if (TEcoResourceInfos* same = merge == MergeEntries::ByMerchandise ? Find(entry->MerchUID) : nullptr)
            same->Qty += entry->Qty;
        else
            Add(*entry);
    }
}

std::string TEcoResources::Serialize() const {
    std::string text;
    for (const TEcoResourceInfos* entry : *this) text += entry->Serialize() + '&';
    return text;
}

void TEcoResources::UnSerialize(std::string_view text) {
    Clear();
    if (Trim(text).starts_with(NullText)) return;
    for (std::string_view field : Fields(text, '&')) Add({})->UnSerialize(field);
}

void TEcoResources::LogEco(LogValues values, LogLevel level, ForceFlush flush) {
    if (Verbosity_Econ) LogMsg(values, level, PadFirst::No, flush, HostLog);
}

void WriteEcoLog(EcoLog log, LogValues values) {
    if (log == EcoLog::Main) LogMsg(values);
    if (log == EcoLog::AI) LogMsg(values, Reporting, AILog);
}

int LowestOfferPrice(int merchUID, std::span<TEcoResourceInfos* const> entries) {
    int lowest = std::numeric_limits<int>::max();
    for (const TEcoResourceInfos* entry : entries)
        if (entry->MerchUID == merchUID) lowest = std::min(lowest, entry->GetEffectivePrice());
    return lowest;
}

bool CanAffordCostRecord(const TDoubleList& stocks, const TCosts& cost, int percent) {
    for (const auto& [merchUID, amount] : CostRecordToResourceList(cost))
        if (!IsLevel(merchUID) && !IsTime(merchUID) && PercentOf(stocks.GetValue(merchUID), percent) < amount)
            return false;
    return true;
}

void PayCostRecord(TDoubleList& stocks, const TCosts& cost) {
    if (!CanAffordCostRecord(stocks, cost, 100)) return;
    for (const auto& [merchUID, amount] : CostRecordToResourceList(cost))
        if (!IsTime(merchUID))
            stocks.SetValue(merchUID, -amount, Accumulate::Yes,
                            IsLevel(merchUID) ? DropBelowOne::No : DropBelowOne::Yes);
}

void AddAmounts(TDoubleList& target, const TDoubleList& amounts, int sign) {
    for (const auto& [merchUID, amount] : amounts) target.SetValue(merchUID, sign * amount, Accumulate::Yes);
}

int GetAvailabilityLevel(int quantity, int target) {
    // The highest share of the target, in percent, that each level stands for.
    constexpr std::int64_t Ceilings[] = {0, 30, 80, 150, 225, 350};
    if (target <= 0) return Availability::Plentiful;
    int level = Availability::None;
    while (level < Availability::Plentiful && quantity * std::int64_t{100} > Ceilings[level] * target) ++level;
    return level;
}
