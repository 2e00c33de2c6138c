// How hard a tax bears on the people: its rate falls into one of three bands of the highest that may be levied.
#pragma once

inline constexpr int TaxBands = 3;

constexpr int GetHighestRateOfBand(int highestTax, int band) {
    return (band + 1) * highestTax / TaxBands;
}
