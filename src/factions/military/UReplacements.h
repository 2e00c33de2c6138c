// How many replacements a nation may buy: factions/military/UFaction_Replacements.cpp
#pragma once

#include <string_view>

class TFaction;

/// Beside those that are ready: together no more than its units at full strength have elements of the family. Less than
/// 0 where losses have left more. As of `TFaction::CalcReplacements`.
int CountReplacementsToBuy(const TFaction& faction, std::string_view nation, int family);
