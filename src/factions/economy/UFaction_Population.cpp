// What a faction's population needs and buys, and sums and averages over it.
#include "factions/UFaction.h"

#include "factions/economy/UEconomy.h"
#include "factions/economy/UPopRelease.h"
#include "foundation/UGuard.h"
#include "foundation/maths/UDice.h"
#include "foundation/maths/UNumbers.h"
#include "game/UGameSim.h"
#include "rules/UMerchandise.h"
#include "settings/USettings.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

/// The population buys so many units of one merchandise before it turns to the next.
constexpr int Batch = 5;
/// The percentage of its possible share at which a merchandise makes people content.
constexpr int SatisfyingShare = 20;

/// The columns of PopNeedsGoodsMatrix.
namespace Standing {
enum : int { NotCounted = -1, Influenced, Protectorate, Colony, Dominion, Integrated, National };
}

bool PopulationConsumes(const TFaction& faction) {
    return rulSocialMode == RuleMode::Advanced && rulEconomyMode == RuleMode::Advanced && !faction.IsTribal();
}

int StandingOf(const TFaction& faction, const TRegion& view) {
    constexpr int ByStatus[] = {Standing::Influenced, Standing::Protectorate, Standing::Colony, Standing::Colony,
                                Standing::Dominion};
    if (faction.GetNationalRegions().Contains(view.UID)) return Standing::National;
    if (view.ColonialCP == FullColonialCP) return Standing::Integrated;
    return IsIndexOf(view.ColonialStatus, ByStatus) ? ByStatus[view.ColonialStatus] : Standing::NotCounted;
}

/// Nothing for what the population does not buy.
const TMerchandise* ConsumerGood(int merchUID) {
    const TMerchandise* merchandise = Merchandises.TryGet(merchUID);
    return merchandise && merchandise->Kind >= 0 && merchandise->Kind < PopGoodsKinds ? merchandise : nullptr;
}

/// Buys batch after batch, the last offer first, until the needs are met or nothing more is wanted.
TDoubleList BuyFrom(TDoubleList& offers, const TByGoodsKind& needs) {
    TDoubleList bought;
    TByGoodsKind unmet = needs;
    for (bool buying = true; std::exchange(buying, false);) {
        for (int index = offers.Count() - 1; index >= 0; --index) {
            const TMerchandise& good = *ConsumerGood(offers.KeyAt(index));
            const int cap = PercentOf(needs[good.Kind], good.PercentUse);
            if (bought.GetValue(good.UID) >= cap || unmet[good.Kind] <= 0) continue;
            const int batch = std::min({Batch, offers.ValueAt(index), unmet[good.Kind], cap});
            unmet[good.Kind] -= batch;
            bought.SetValue(good.UID, batch, Accumulate::Yes);
            if ((offers.ValueAt(index) -= batch) < 1) offers.Delete(index);
            buying = true;
        }
    }
    return bought;
}

int Threshold(const TFaction& faction, int merchUID, int kind) {
    const TMerchandise* merchandise = Merchandises.TryGet(merchUID);
    const TPopNeeds& needs = faction.Population.Needs;
    const double wholeNeed = needs.Total[PopMarket::National][kind] + needs.Lost[kind];
    return merchandise ? Round(merchandise->PercentUse * (wholeNeed * SatisfyingShare / 100) / 100) : 0;
}

TByGoodsKind ValueByKind(const TDoubleList& purchases) {
    TByGoodsKind values{};
    for (const auto& [merchUID, quantity] : purchases)
        if (const TMerchandise* good = ConsumerGood(merchUID))
            values[good->Kind] += quantity * GameSim->Economy->GetPrice(merchUID);
    return values;
}

std::vector<TRegionCmn*> OwnedRegions(const TFaction& faction, PopRegions which) {
    std::vector<TRegionCmn*> owned;
    auto consider = [&](TRegionCmn* region) {
        if (region && region->Owner == &faction) owned.push_back(region);
    };
    if (which == PopRegions::NationalOnly)
        for (int uid : faction.GetNationalRegions()) consider(GameSim->Regions->Fetch(uid));
    else
        for (const TRegion* view : *faction.Regions) consider(&view->GetCmn());
    return owned;
}

/// The percentage of all people that `countPeople` counts.
template <class Count>
int ShareOfPeople(const TFaction& faction, PopRegions which, Count countPeople) {
    double counted = 0, all = 0;
    for (TRegionCmn* region : OwnedRegions(faction, which)) {
        counted += countPeople(*region);
        all += region->GetPopTotal();
    }
    return all > 0 ? Round(counted / all * 100) : 0;
}

int WeightedAverage(const TFaction& faction, PopRegions which, int TRegionCmn::* percentage) {
    return ShareOfPeople(faction, which,
                         [&](TRegionCmn& region) { return PercentOf(region.GetPopTotal(), region.*percentage); });
}

int MeanShare(const TFaction& faction, PopRegions which, TDoubleList TRegionCmn::* shares, int uid) {
    const std::vector<TRegionCmn*> regions = OwnedRegions(faction, which);
    double sum = 0;
    for (const TRegionCmn* region : regions) sum += (region->*shares).GetValue(uid);
    return regions.empty() ? 0 : Round(sum / CountOf(regions));
}

/// 0 for a region that the filter leaves out.
double WeightOf(const TRegion& view, const TPopFilter& filter) {
    const int status = view.ColonialStatus;
    if ((filter.SkipNational && status == ColonyStatus::National) ||
        (filter.SkipIntegrated && status == ColonyStatus::Controlled) ||
        (filter.SkipColonial && status <= ColonyStatus::Dominion))
        return 0;
    return (filter.ByLoyalty ? std::max(0, view.GetLoyalty()) / 100.0 : 1) *
           (filter.ByControl ? view.Control / 100.0 : 1);
}

} // namespace

void TFaction::CalcPopNeeds() {
    TPopNeeds& needs = Population.Needs = {};
    if (!PopulationConsumes(*this)) return;

    double exact[PopMarket::Count][PopGoodsKinds][SocialClass::Count] = {};
    for (const TRegion* view : Regions->Snapshot()) {
        const TRegionCmn& region = view->GetCmn();
        const int standing = region.Owner == this ? StandingOf(*this, *view) : Standing::NotCounted;
        if (standing == Standing::NotCounted) continue;
        const int market = standing >= Standing::Integrated ? PopMarket::National : PopMarket::Colonial;
        for (int socialClass = 0; socialClass < SocialClass::Count; ++socialClass)
            for (int kind = 0; kind < PopGoodsKinds; ++kind)
                if (const int peoplePerUnit = PopNeedsGoodsMatrix[socialClass][kind][standing]; peoplePerUnit > 0)
                    exact[market][kind][socialClass] += double(region.Pop[socialClass]) / peoplePerUnit;
    }

    const int penalty = GetInternalMarketPenalty();
    for (int market = 0; market < PopMarket::Count; ++market) {
        const int lostPercent = market == PopMarket::National ? penalty : 0;
        for (int kind = 0; kind < PopGoodsKinds; ++kind) {
            const int percent =
                std::max(0, FM_GetFacModValue(Modifier::NationalNeeds + market * PopGoodsKinds + kind) + 100);
            double sum = 0;
            for (int socialClass = 0; socialClass < SocialClass::Count; ++socialClass) {
                const double need = exact[market][kind][socialClass];
                needs.ByClass[market][kind][socialClass] = Round(percent * need / 100 * (100 - lostPercent) / 100);
                sum += need;
            }
            const int total = Round(percent * sum / 100);
            const int lost = PercentOf(total, lostPercent);
            needs.Total[market][kind] = total - lost;
            needs.Lost[kind] += lost;
        }
    }
}

void TFaction::CalcPopBuyAllMarkets(StockBase base) {
    TDoubleList offers;
    if (PopulationConsumes(*this)) {
        for (const auto& [merchUID, stock] : base == StockBase::TurnStart ? Economy.TurnStartStocks : Economy.Stocks) {
            if (!ConsumerGood(merchUID)) continue;
            const int released = std::min(Population.PopMarketPercs.GetValue(merchUID, UsualRelease), MostRelease);
            Population.PopMarketPercs.SetValue(merchUID, released);
            if (const int quantity = PercentOf(stock, released); quantity > 0) offers.Add(merchUID, quantity);
        }
    }
    Population.PopNationalPurchases = BuyFrom(offers, Population.Needs.Total[PopMarket::National]);
    Population.PopColonialPurchases = BuyFrom(offers, Population.Needs.Total[PopMarket::Colonial]);
}

TDoubleList ForecastMarkets(TFaction& nation) {
    TDoubleList& saved = nation.Population.PopMarketPercs;
    const ScopedValue kept(saved, saved);
    nation.CalcPopBuyAllMarkets(StockBase::Current);
    return saved;
}

TPurchaseValues TFaction::GetNationalPurchaseValues() const {
    TPurchaseValues values{.Value = ValueByKind(Population.PopNationalPurchases)};
    for (const auto& [merchUID, quantity] : Population.PopNationalPurchases)
        if (const TMerchandise* good = ConsumerGood(merchUID);
            good && quantity >= Threshold(*this, merchUID, good->Kind))
            values.Contentment[good->Kind] += good->Contentment;
    return values;
}

TByGoodsKind TFaction::GetColonialPurchaseValues() const {
    return ValueByKind(Population.PopColonialPurchases);
}

int TFaction::GetFoodsThreshold(int merchUID) const {
    return Threshold(*this, merchUID, MerchKind::Food);
}

int TFaction::GetGoodsThreshold(int merchUID) const {
    return Threshold(*this, merchUID, MerchKind::Common);
}

int TFaction::GetLuxuriesThreshold(int merchUID) const {
    return Threshold(*this, merchUID, MerchKind::Luxury);
}

int TFaction::SumPopPurchases(int merchUID, int kind, int market) const {
    int sum = 0;
    auto add = [&](const TDoubleList& purchases) {
        for (const auto& purchase : purchases) {
            const TMerchandise* good = ConsumerGood(purchase.Key);
            if (good && (merchUID == NoUID || good->UID == merchUID) && (kind == AnyKind || good->Kind == kind))
                sum += purchase.Value;
        }
    };
    if (market != PopMarket::Colonial) add(Population.PopNationalPurchases);
    if (market != PopMarket::National) add(Population.PopColonialPurchases);
    return sum;
}

int TFaction::GetAvgEducationPerc(PopRegions regions) const {
    return WeightedAverage(*this, regions, &TRegionCmn::Education);
}

int TFaction::GetAvgMilitantismPerc(PopRegions regions) const {
    return WeightedAverage(*this, regions, &TRegionCmn::Militancy);
}

int TFaction::GetAvgContentmentPerc(PopRegions regions) const {
    return WeightedAverage(*this, regions, &TRegionCmn::Contentment);
}

int TFaction::GetAvgSocialPerc(int socialClass, PopRegions regions) const {
    if (socialClass < 0 || socialClass >= SocialClass::Count) {
        if (FullDebug)
            LogMsg({"TFaction.GetAvgSocialPerc", "AvgPercentage was asked for an invalid UID", socialClass}, Warning);
        return 0;
    }
    return ShareOfPeople(*this, regions, [&](const TRegionCmn& region) { return region.Pop[socialClass]; });
}

int TFaction::GetAvgEthnicPerc(int ethnicUID, PopRegions regions) const {
    return MeanShare(*this, regions, &TRegionCmn::Ethnics, ethnicUID);
}

int TFaction::GetAvgReligionPerc(int religionUID, PopRegions regions) const {
    return MeanShare(*this, regions, &TRegionCmn::Religions, religionUID);
}

int TFaction::SumPopulation(const TPopFilter& filter) const {
    double sum = 0;
    for (const TRegion* view : *Regions) sum += WeightOf(*view, filter) * view->GetCmn().GetPopTotal();
    return Round(sum);
}

TByClass TFaction::GetClassPopulations(const TPopFilter& filter) const {
    std::array<double, SocialClass::Count> sums{};
    for (const TRegion* view : *Regions)
        // Only the owner taxes them, though others may have some control.
        if (const double weight = WeightOf(*view, filter); weight > 0 && view->GetCmn().Owner == this)
            for (int socialClass = 0; socialClass < SocialClass::Count; ++socialClass)
                sums[socialClass] += weight * view->GetCmn().Pop[socialClass];
    TByClass people;
    std::transform(sums.begin(), sums.end(), people.begin(), Round);
    return people;
}

int TFaction::GetRecruitablePopulation() const {
    auto recruits = [&](TPopFilter filter, int percent) {
        filter.ByLoyalty = filter.ByControl = true;
        return double(SumPopulation(filter)) * percent / 100;
    };
    return Round(recruits({.SkipIntegrated = true, .SkipColonial = true}, popRecruitNationalBasePerc) +
                 recruits({.SkipNational = true, .SkipColonial = true}, popRecruitNonNatBasePerc) +
                 recruits({.SkipNational = true, .SkipIntegrated = true}, popRecruitColonialBasePerc));
}

void TFaction::ChangeContentment(int delta, ContentmentUnit unit) {
    for (TRegionCmn* region : OwnedRegions(*this, PopRegions::NationalOnly)) {
        const int change = unit == ContentmentUnit::Hundredths ? RandomRound(delta / 100.0) : delta;
        region->SetContentment(region->Contentment + change);
        region->PopChanges.ContentmentByPurchases += change;
    }
}

int TFaction::GetCapitalReligion() const {
    const TRegion* capital = GetCapitalRegion(); // a nation keeps its faith when it has lost the town
    return capital ? std::max(0, GameSim->Regions->GetTopEntryExcept(capital->UID)) : NoUID;
}

void TFaction::CalcNationalReligions() {
    Territory.NationalReligions.Clear();
    for (int region : GetNationalRegions())
        if (const int religion = GameSim->Regions->GetTopEntryExcept(region); religion >= 0)
            Territory.NationalReligions.AddUnique(religion);
}
