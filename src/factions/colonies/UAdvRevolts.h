// What a faction's revolts raise, and where.
#pragma once

#include "foundation/lists/ULists.h"

class TAdvRevolts {
public:
    bool Underway = false;  ///< not saved
    int StartTurn = NoUID;  ///< when it last got under way; not saved
    int RevoltStrength = 0; ///< hits of a primary revolt; a tenth of it is the most units that one revolt raises
    int RegenAmount = 0;    ///< hits of a tertiary revolt for 1000 inhabitants, and what regenerates in a turn
    int Strength = 0;       ///< hits not raised yet
    int MaxRegen = 0;
    int LosePerc = 10; ///< not saved
    int WinPerc = 50;  ///< not saved
    int Regenerated = 0;
    TDoubleList ForcePool; ///< unit definition UID, most units
    TDoubleList Locations; ///< region UID, weight
    int CityUp = NoUID;    ///< the unit definition that rises in a region with a city
    int CountryUp = NoUID;

    void Reset() { *this = {}; }
    bool HasNoRevolt() const;

    std::string Serialize() const;
    void UnSerialize(std::string_view text);
};
