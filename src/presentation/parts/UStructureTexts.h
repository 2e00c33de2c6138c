// What the hints of structures tell, in several panels.
#pragma once

#include "foundation/lists/ULists.h"

#include <string>

class TMerchandise;

/// The title and a line for each merchandise; empty without any.
std::string ListGoods(const std::string& title, const TDoubleList& goods);
/// "30 Money, 2 Steel"
std::string GoodsInALine(const TDoubleList& goods);

/// Its sign in the height of a line of text; the usual one in games that have none.
std::string GetSmallSign(const TMerchandise& good);
