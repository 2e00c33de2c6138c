// Words of a hint that stand out, and lines that several hints share. The tooltip window knows colours; the plain box
// only marks numbers.
// Its functions: UStructureToolTip.cpp and UTerrainToolTip.cpp
#pragma once

#include "foundation/display/UColors.h"

class TFaction;
class TGroup;

std::string InColor(std::string_view text, TColor color);
std::string AsNumber(int number);
std::string AsNumber(std::string_view text);

/// What the region's ground costs in days, what it does to each arm, and how wide a front it has.
void AddTerrainToolTipLines(Lines& lines, int region);
std::string DescribeBlockedTrade(const TFaction& faction);
/// How many elements of the group fit into that front.
void AddFrontageLines(Lines& lines, const TGroup& group, int region);
