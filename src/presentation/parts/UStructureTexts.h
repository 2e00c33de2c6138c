// What several panels tell of structures and decisions.
#pragma once

#include "foundation/lists/ULists.h"

#include <string>
#include <vector>

class TFaction;
class TMerchandise;
class TRgnDecisionDef;
class TStrucDef;
class TStructure;

/// The title and a line for each merchandise; empty without any.
std::string ListGoods(const std::string& title, const TDoubleList& goods);
/// "30 Money, 2 Steel"
std::string GoodsInALine(const TDoubleList& goods);
/// Of one more there, or anywhere; without the time that the work takes, which no price changes.
TDoubleList GetBuildingPrice(const TFaction& builder, const TStrucDef& building, int region);

/// How much of the work is done.
int GetPercentBuilt(const TStructure& structure);

/// "25 crowns"; some are paid with the people's loyalty. Empty for what costs neither.
std::string DescribeDecisionPrice(const TRgnDecisionDef& decision);
/// For most of the regions in view: with others the whole map would be dark. Nothing when none can be taken there.
const TRgnDecisionDef* FindMostPossible(const std::vector<const TRgnDecisionDef*>& decisions);

/// Its sign in the height of a line of text; the usual one in games that have none.
std::string GetSmallSign(const TMerchandise& good);
