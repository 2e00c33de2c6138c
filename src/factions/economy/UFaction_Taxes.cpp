// What taxes bring in and how people take them, and what foreigners earn in the nation.
#include "factions/UFaction.h"

#include "factions/economy/UEconomy.h"
#include "foundation/lists/URandomBag.h"
#include "foundation/maths/UNumbers.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/regions/URegionCommon.h"

#include <cmath>

namespace {

/// The yields of the classes are for so many people.
constexpr double PeoplePerYield = 1000;

int Levy(const TFaction& faction, int taxLevel, const TByClass& people, int firstYieldModifier) {
    int revenue = 0;
    for (int socialClass = 0; taxLevel > 0 && socialClass < SocialClass::Count; ++socialClass) {
        const double yield = faction.FM_GetFacModValue(firstYieldModifier + socialClass);
        revenue += Round(yield * taxLevel * people[socialClass] / (100 * PeoplePerYield));
    }
    return revenue;
}

} // namespace

TTaxContentment TFaction::GetTaxContentmentMatrix() const {
    TTaxContentment effects;
    for (Tax tax : AllTaxes) {
        const int band = GetTaxBand(tax), column = static_cast<int>(tax);
        for (int socialClass = 0; socialClass < SocialClass::Count; ++socialClass)
            effects[socialClass][column] = PopContentTaxMatrix[socialClass][band][column];
    }
    return effects;
}

TPopTaxRevenue TFaction::GetPopTaxRevenue() const {
    const int census = GetPopTax(), income = GetIncomeTax();
    if (census == 0 && income == 0) return {};
    const TByClass national = GetClassPopulations({.SkipColonial = true, .ByControl = true});
    const TByClass colonial = GetClassPopulations({.SkipNational = true, .SkipIntegrated = true, .ByControl = true});
    return {.NationalCensus = Levy(*this, census, national, Modifier::CensusYield),
            .ColonialCensus = Levy(*this, census, colonial, Modifier::ColonialCensusYield),
            .ColonialIncome = Levy(*this, income, colonial, Modifier::ColonialCensusYield),
            .NationalIncome = Levy(*this, income, national, Modifier::CensusYield)};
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
