// The taxes on people and shipping, and how the people take all the taxes.
#include "factions/economy/UTaxes.h"
#include "foundation/texts/ULabels.h"
#include "host/economy/UEconomyPhase.h"
#include "rules/UModifiers.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

#include <numeric>

namespace {

/// A player hears of it when contentment passes one of these.
constexpr int ContentmentMarks[] = {5, 10, 20, 30, 40, 50, 60, 70, 80, 90, 100};

void CollectPopulationTaxes(TFaction& faction) {
    const TPopTaxRevenue taxes = faction.GetPopTaxRevenue();
    faction.Economy.OtherTaxes = {taxes.NationalCensus, taxes.ColonialCensus, taxes.NationalIncome,
                                  taxes.ColonialIncome};

    const int census = taxes.NationalCensus + taxes.ColonialCensus,
              income = taxes.NationalIncome + taxes.ColonialIncome;
    faction.SetMoney(faction.GetMoney() + census + income);
    if (income > 0) ReportFigures(faction, News::TaxOnIncome, income);
    if (census > 0) ReportFigures(faction, News::TaxOnHeads, census);
    faction.History->Record(Stat::NationalCensusTax, taxes.NationalCensus);
    faction.History->Record(Stat::NationalIncomeTax, taxes.NationalIncome);
    faction.History->Record(Stat::ColonialCensusTax, taxes.ColonialCensus);
    faction.History->Record(Stat::ColonialIncomeTax, taxes.ColonialIncome);
}

void CollectMaritimeTax(TFaction& faction) {
    const int tax = faction.GetMaritimeTaxRevenue();
    faction.SetMoney(faction.GetMoney() + tax);
    if (tax > 0) ReportFigures(faction, News::TaxOnShipping, tax);
    faction.History->Record(Stat::MaritimeTax, tax);
}

/// In hundredths of a point.
TClassValues MoodChangesByTaxes(const TFaction& faction) {
    constexpr const char* ClassNames[] = {"Serviles", "Peasants", "Workers", "Middle", "Upper", "Aristos"};
    const TTaxContentment burdens = faction.GetTaxContentmentMatrix();
    TClassValues changes;
    for (int socialClass = 0; socialClass < SocialClass::Count; ++socialClass) {
        changes[socialClass] = -std::accumulate(burdens[socialClass].begin(), burdens[socialClass].end(), 0);
        THost::Log(
            {Concat("Content Change from taxes - ", ClassNames[socialClass]), changes[socialClass], " in 1/100%"});
    }
    return changes;
}

bool PassesMark(int before, int after) {
    return std::any_of(std::begin(ContentmentMarks), std::end(ContentmentMarks),
                       [&](int mark) { return (before >= mark) != (after >= mark); });
}

void LetPeopleFeelTaxes(TFaction& faction) {
    const TClassValues changes = MoodChangesByTaxes(faction);
    for (int regionUID : faction.GetNationalRegions()) {
        TRegionCmn& region = GameSim->Regions->GetItem(regionUID);
        if (region.Owner != &faction) continue;
        const int before = region.Contentment;
        region.ChangeContentmentByClass(changes, MoodScale::PerTenThousand);
        const int after = region.Contentment;
        if (PassesMark(before, after))
            faction.Events->AddMessage(after < before ? News::TaxAngersRegion : News::TaxPleasesRegion, regionUID,
                                       {region.Name, Concat(before), Concat(after)});
    }
}

} // namespace

bool THost::CheckOthersTaxes() {
    if (rulCommerceMode != RuleMode::Advanced || rulSocialMode != RuleMode::Advanced) return true;
    return TimedPhase("CheckOthersTaxes", [] {
        for (TFaction* faction : *GameSim->Factions) faction->Economy.OtherTaxes = {};
        if (!AreOtherTaxesDue()) return;
        for (TFaction* faction : NationsWithEconomy()) {
            CollectPopulationTaxes(*faction);
            CollectMaritimeTax(*faction);
            LetPeopleFeelTaxes(*faction);
        }
    });
}
