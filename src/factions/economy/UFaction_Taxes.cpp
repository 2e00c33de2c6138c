// What taxes bring in and how people take them, and what foreigners earn in the nation.
#include "factions/UFaction.h"

#include "factions/economy/UEconomy.h"
#include "factions/economy/UTaxes.h"
#include "foundation/lists/URandomBag.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/ULabels.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "rules/UMerchandise.h"
#include "settings/USettings.h"
#include "world/regions/URegionCommon.h"

#include <cmath>
#include <numeric>

namespace {

/// Yields are for a thousand people, and rates in percent.
constexpr double YieldScale = 1000 * 100;

/// The people under the faction's control, each weighted by the yield of his class.
struct TTaxBase {
    double National = 0, Colonial = 0;
};

TTaxBase AssessPeople(const TFaction& faction) {
    TTaxBase base;
    for (const TRegion* view : *faction.Regions) {
        const TRegionCmn& region = view->GetCmn();
        if (region.Owner != &faction) continue;
        const bool national = view->ColonialStatus >= ColonyStatus::Controlled;
        const int firstYield = national ? Modifier::CensusYield : Modifier::ColonialCensusYield;
        for (int socialClass = 0; socialClass < SocialClass::Count; ++socialClass) {
            const double taxed = PercentOf(region.Pop[socialClass], view->Control);
            (national ? base.National : base.Colonial) += taxed * faction.FM_GetFacModValue(firstYield + socialClass);
        }
    }
    return base;
}

/// In hundredths of a point.
int GetBurden(int socialClass, Tax tax, int band) {
    return PopContentTaxMatrix[socialClass][band][static_cast<int>(tax)];
}

} // namespace

TTaxContentment TFaction::GetTaxContentmentMatrix() const {
    TTaxContentment effects;
    for (Tax tax : AllTaxes)
        for (int socialClass = 0; socialClass < SocialClass::Count; ++socialClass)
            effects[socialClass][static_cast<int>(tax)] = GetBurden(socialClass, tax, GetTaxBand(tax));
    return effects;
}

double ForecastTaxBurden(const TFaction& faction, Tax tax, int band) {
    int burden = 0;
    for (int socialClass = 0; socialClass < SocialClass::Count; ++socialClass)
        burden += faction.GetAvgSocialPerc(socialClass, PopRegions::NationalOnly) * GetBurden(socialClass, tax, band);
    return burden / static_cast<double>(MoodScale::PerTenThousand);
}

/// The tariff is paid by foreign sellers, so it does not lessen what is left.
TSalesTaxes TaxSales(const TFaction& faction, const TByGoodsKind& values) {
    const int corporateRate = faction.GetCorpTax(), exciseRate = faction.GetExciseTax();
    const int turnover = std::accumulate(values.begin(), values.end(), 0);
    TSalesTaxes taxes{.Corporate = PercentOf(turnover, corporateRate),
                      .Excise = PercentOf(values[MerchKind::Luxury], exciseRate),
                      .Tariff =
                          Round(double(turnover) * faction.GetTariffTax() * faction.GetInternalMarketPenalty() / 10000),
                      .Left = values};
    for (int& value : taxes.Left) value -= PercentOf(value, corporateRate);
    taxes.Left[MerchKind::Luxury] -= PercentOf(taxes.Left[MerchKind::Luxury], exciseRate);
    return taxes;
}

bool AreOtherTaxesDue() {
    return popTaxesContFrequency > 0 && TurnInYear(GameSim->CurrentTurn) % popTaxesContFrequency == 0;
}

int CountTurnsOfUpkeepDue() {
    const int period = milMilitaryUnitUpkeepFrequency;
    const bool isDue = rulUnitMaintainance && !GameSim->IsTutorial && period != 0 && THost::FrequencyIsRight(period);
    return isDue ? THost::DivByTurnsInRow(period) : 0;
}

TPopTaxRevenue TFaction::GetPopTaxRevenue() const {
    const int census = GetPopTax(), income = GetIncomeTax();
    if (census == 0 && income == 0) return {};
    const TTaxBase base = AssessPeople(*this);
    const auto levy = [](double yield, int rate) { return Round(yield * rate / YieldScale); };
    return {.NationalCensus = levy(base.National, census),
            .ColonialCensus = levy(base.Colonial, census),
            .ColonialIncome = levy(base.Colonial, income),
            .NationalIncome = levy(base.National, income)};
}

int TFaction::GetMaritimeTaxRevenue() const {
    const int fleetFactor = Round(std::pow(CountCommerceShips(), 0.9));
    const double levy = Round(fleetFactor * GetTransportTaxLevel() / 100.0);
    return Round(levy * (GetTradePercA() + GetTradePercB()) / 200);
}

TForeignInvestments TFaction::GetForeignInvestmentsValue() const {
    TForeignInvestments investments;
    TRandomPntBag<TFaction> investors;
    for (int uid : GetNationalRegions()) {
        const TRegionCmn& region = GameSim->Regions->GetItem(uid);
        if (region.Owner != this) continue;
        for (const TStructure* structure : region.Structures) {
            TFaction* investor = structure->Faction;
            if (!investor || investor == this || investor->GetRelationship(*this) < 0) continue;
            if (!structure->IsActive() || !structure->IsSupplied()) continue; // it has made nothing
            investments.Value += GameSim->Economy->GetListValue(structure->BuildOutputList());
            investors.Add(investor);
        }
    }
    investments.Investor = investors.Draw();
    return investments;
}
