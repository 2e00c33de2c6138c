// What the state takes of sales to the people, and when other taxes and the forces' pay fall due:
// factions/economy/UFaction_Taxes.cpp
#pragma once

#include "factions/UFactionTypes.h"
#include "factions/economy/UEconomyTypes.h"

class TFaction;

/// Of one market. The merchants keep the rest as private capital.
struct TSalesTaxes {
    int Corporate = 0, Excise = 0, Tariff = 0;
    TByGoodsKind Left{};
};
TSalesTaxes TaxSales(const TFaction& faction, const TByGoodsKind& values);

/// How hard a tax bears on the people: its rate falls into one of three bands of the highest that may be levied.
inline constexpr int TaxBands = 3;
constexpr int GetHighestRateOfBand(int highestTax, int band) {
    return (band + 1) * highestTax / TaxBands;
}

/// What a tax in that band takes from the contentment of the nation whenever the taxes of the people are due, in
/// points.
double ForecastTaxBurden(const TFaction& faction, Tax tax, int band);

/// Those of the people and the ships.
bool AreOtherTaxesDue();
/// The troops can be paid for several turns at a time. 0 in a turn in which they are not.
int CountTurnsOfUpkeepDue();
