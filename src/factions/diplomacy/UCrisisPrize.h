// What a quarrel is about, once it is won.
#pragma once

#include "factions/diplomacy/UDiplomacyTypes.h"

#include <string>

class TDiploObject;
class TFaction;

/// What the loser would have to hand over as things stand. There is always something.
TCrisisPrize FindPrize(const TDiploObject& crisis, const TFaction& loser);
/// "10 points of influence in Palmreach"
std::string NamePrize(const TDiploObject& crisis, const TCrisisPrize& prize);
void HandOverPrize(const TDiploObject& crisis, const TCrisisPrize& prize, TFaction& winner, TFaction& loser);
