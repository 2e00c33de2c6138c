// What the player does to bring troops over the sea.
#pragma once

#include <string>

class TGroup;

/// Where the troops board a fleet that has room for them, or which one has to come for them first.
std::string TellWayBySea(const TGroup& troops);
