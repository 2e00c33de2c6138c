// Market prices: how offers and requests move them.
#include "factions/economy/UEconomy.h"

#include "factions/messages/UNews.h"
#include "foundation/files/UFiles.h"
#include "foundation/maths/UDice.h"
#include "foundation/maths/UNumbers.h"
#include "rules/UMerchandise.h"
#include "world/map/UArea.h"

#include <cmath>

namespace {

constexpr int NeutralCoeff = 100, MinCoeff = 25, MaxCoeff = 125;
/// Percent of the base price.
constexpr int LowestPrice = 55, HighestPrice = 200;
/// The chance that a price without pressure moves back towards its base.
constexpr int DriftChance = 10;

/// From a demand of so many percent of the supply on, the coefficient takes that step.
constexpr struct {
    int DemandPercent, Step;
} Bands[] = {{90, 10}, {80, 6}, {70, 3}, {50, 2}, {30, -2}, {20, -3}, {10, -6}, {0, -10}};

/// A thin market moves little: no step is larger than the supply.
int BandStep(int demand, int supply) {
    for (const auto& band : Bands)
        if (demand * std::int64_t{100} >= band.DemandPercent * std::int64_t{supply})
            return Clamp(band.Step, -supply, supply);
    return 0;
}

TDoubleList SumByMerchandise(std::span<TEcoResourceInfos* const> entries) {
    TDoubleList sums;
    for (const TEcoResourceInfos* entry : entries) sums.SetValue(entry->MerchUID, entry->Qty, Accumulate::Yes);
    return sums;
}

void AnnouncePrice(const TMerchandise& merchandise, int oldPrice, int newPrice) {
    if (newPrice == oldPrice) return;
    const TNewsKind& news = newPrice == merchandise.Price ? News::PriceIsNominal
                            : newPrice > oldPrice         ? News::PriceRises
                                                          : News::PriceFalls;
    TGameEvents::AddMessageToAll(news, NoUID, {Concat(newPrice), merchandise.Name});
}

} // namespace

int TEcoModule::GetPrice(int merchUID) const {
    const TMerchandise* merchandise = Merchandises.TryGet(merchUID);
    return Prices.GetValue(merchUID, merchandise ? merchandise->Price : 0);
}

void TEcoModule::SetPrice(int merchUID, int price) {
    Prices.SetValue(merchUID, std::max(1, price));
}

int TEcoModule::GetListValue(const TDoubleList& amounts) const {
    std::int64_t value = 0;
    for (const auto& [merchUID, amount] : amounts) value += std::int64_t{GetPrice(merchUID)} * amount;
    return ClampToInt(value);
}

void TEcoModule::ResetPriceCoeffs() {
    PriceCoeffs.Clear();
    for (const TMerchandise* merchandise : Merchandises) PriceCoeffs.Add(merchandise->UID, NeutralCoeff);
}

void TEcoModule::AlterNewPricesCoeffs(std::span<TEcoResourceInfos* const> buyEntries,
                                      std::span<TEcoResourceInfos* const> sellEntries) {
    if (buyEntries.empty() && sellEntries.empty()) return;
    const TDoubleList demand = SumByMerchandise(buyEntries);
    const TDoubleList supply = SumByMerchandise(sellEntries);
    const TArea* area = sellEntries.empty() ? nullptr : sellEntries.back()->GetArea();

    for (int uid = 0; uid < Merchandises.Count(); ++uid) {
        const TMerchandise& merchandise = *Merchandises.Get(uid);
        if (merchandise.UID != uid) {
            LogMsg({"TEcoModule.AlterNewPricesCoeffs", merchandise.Name, "has not its expected UID"}, Error);
            continue;
        }
        const int offered = supply.GetValue(uid);
        const int coeff = PriceCoeffs.GetValue(uid, NeutralCoeff);
        if (offered <= 0 || std::abs(coeff) == MinCoeff) continue;

        // What is dear already rises more slowly and falls faster.
        const double priceLevel = static_cast<float>(double(GetPrice(uid)) / std::max(1, merchandise.Price));
        const int step = BandStep(std::max(demand.GetValue(uid), 1), offered);
        const int change = RandomRound(step > 0 && priceLevel > 0 ? step / priceLevel : step * priceLevel);
        const int newCoeff = Clamp(coeff + change, MinCoeff, MaxCoeff);
        PriceCoeffs.SetValue(uid, newCoeff);
        if (area && change != 0)
            TEcoResources::LogEco({"Alter prices coeff, Area", area->UID, area->Name, "Merchandise:", merchandise.Name,
                                   "New Coeff to apply:", newCoeff});
    }
}

void TEcoModule::UpdatePrices() {
    for (const auto& [uid, coeff] : PriceCoeffs) {
        const TMerchandise* merchandise = Merchandises.TryGet(uid);
        if (!merchandise) continue;
        const int price = GetPrice(uid), base = merchandise->Price;
        int newPrice = price;
        if (coeff != NeutralCoeff) {
            const int lowest = std::max(1, Trunc(std::ceil(double(base) * LowestPrice / 100)));
            newPrice = Clamp(RandomRound(double(coeff) * price / 100), lowest, PercentOf(base, HighestPrice));
        } else if (price != base && Dice(100) <= DriftChance) {
            newPrice += price < base ? 1 : -1;
        } else {
            continue;
        }
        AnnouncePrice(*merchandise, price, newPrice);
        SetPrice(uid, newPrice);
    }
}

std::vector<int> TEcoModule::ListConvertibleMerchandises(int merchUID) const {
    std::vector<int> sources;
    for (const TMerchandise* merchandise : Merchandises)
        if (merchandise->MaxConversionPerc > 0 && merchandise->ConvertToMerc == merchUID)
            sources.push_back(merchandise->UID);
    return sources;
}

void TEcoModule::DumpResourceList(std::string_view header, const TDoubleList& amounts, AppendToFile append,
                                  NonZeroOnly nonZero, std::string_view path) const {
    Lines lines{std::string(header)};
    for (const TMerchandise* merchandise : Merchandises) {
        const int amount = amounts.GetValue(merchandise->UID);
        if (amount != 0 || nonZero == NonZeroOnly::No) lines.push_back(Concat(merchandise->Name, ';', amount));
    }
    const auto write = append == AppendToFile::Yes ? AppendFileBytes : WriteFileBytes;
    if (!write(path, JoinLines(lines))) LogMsg({"TEcoModule.DumpResourceList", "Unable to write", path}, Error);
}

std::string TEcoModule::Serialize() const {
    return Prices.Serialize();
}

void TEcoModule::UnSerialize(std::string_view text) {
    Prices.UnSerialize(text);
}
