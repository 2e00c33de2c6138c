// How much of each good a nation lets its people buy, in percent of its stock.
#pragma once

inline constexpr int UsualRelease = 40;
inline constexpr int MostRelease = 80; ///< the rest always stays with the state

class TDoubleList;
class TFaction;

/// What the people will buy. Gives the percentage of each good's stock that they are let have; the rules note that in
/// the saved game, which a look must not do: factions/economy/UFaction_Population.cpp
TDoubleList ForecastMarkets(TFaction& nation);
