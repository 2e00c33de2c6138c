// What several panels tell of structures and merchandises.
#pragma once

#include "foundation/lists/ULists.h"

#include <string>

class TFaction;
class TMerchandise;
class TStrucDef;
class TStructure;

/// The title and a line for each merchandise; empty without any.
std::string ListGoods(const std::string& title, const TDoubleList& goods);
/// "30 Money, 2 Steel"
std::string GoodsInALine(const TDoubleList& goods);
/// What a turn of work would bring on the markets, less what it uses; empty where that is nothing.
std::string DescribeEarnings(const TDoubleList& inputs, const TDoubleList& outputs);
/// Of one more there, or anywhere; without the time that the work takes, which no price changes.
TDoubleList GetBuildingPrice(const TFaction& builder, const TStrucDef& building, int region);
struct TTurnover {
    TDoubleList Inputs, Outputs;
};
/// What it uses and yields each turn where it stands.
TTurnover GetTurnover(const TStructure& structure);
/// What its owner makes of it along an UpgradePath that it has, and for what price.
std::string DescribeUpgrade(const TFaction& owner, TStructure& structure, int path);

/// How much of the work is done.
int GetPercentBuilt(const TStructure& structure);

/// Its sign in the height of a line of text; the usual one in games that have none.
std::string GetSmallSign(const TMerchandise& good);
