// Tells the player why a unit can't be raised: factions/military/UFaction_Recruitment.cpp
#pragma once

#include <string>

class TFaction;
class TUnitDef;

/// Why the faction can't raise the unit there, or that it can, from a RecruitRefusal.
std::string DescribeRefusal(const TFaction& faction, int region, const TUnitDef& def, int refusal);
