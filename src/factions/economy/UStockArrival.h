// Which goods of the trade areas reach a faction's stocks.
#pragma once

class TFaction;
struct TEcoResourceInfos;

/// What is material needs a way home; without one it is lost where it was produced.
bool ReachesStocks(const TFaction& faction, const TEcoResourceInfos& produced);
