// The pictures that show the state of a unit or a group: gauges, stars and staff signs.
#pragma once

#include <string>

class TUnit;
class TUnitDef;

// --- By a percentage
std::string GetUnitGaugeImage(int percent);
/// The only one of a unit when cohesion does not count, and that of an element.
std::string GetStrengthGaugeImage(int percent);
std::string GetSupplyGaugeImage(int percent);
std::string GetSupplyIndicatorImage(int percent);
std::string GetAmmoIndicatorImage(int percent);

/// As long as the unit's maximum, and filled as far as its cohesion reaches.
std::string GetUnitCohesionImage(int cohesion, int most);
/// So many elements, in the colour of their experience.
std::string GetUnitXPImage(int elements, int level);
/// NoPicture for a unit without experience.
std::string GetXPLevelImage(int level);

struct TChevronImages {
    std::string Full, Present;
};
/// One chevron for a few elements each.
TChevronImages GetChevronImages(int fullCount, int presentCount);

/// The staff sign.
std::string GetNATOImage(const TUnit& unit);
std::string GetNATOImage(const TUnitDef& def);
