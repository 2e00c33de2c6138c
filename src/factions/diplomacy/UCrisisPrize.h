// What a quarrel is about, once it is won.
#pragma once

#include <string>

class TDiploObject;
class TFaction;

/// Passes from the loser to the winner. Gives its name, for messages.
std::string HandOverPrize(const TDiploObject& crisis, TFaction& winner, TFaction& loser);
