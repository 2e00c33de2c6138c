// What has changed the national assets of the player in the last turn, as the hints of the top bar tell it. On the
// first turn there is no history.
#pragma once

#include <string>

class TFaction;

/// Of any good: what this turn's orders leave of it, and what a turn will bring.
std::string GetStockText(TFaction& player, int merchandise);
std::string GetMoraleHistoryText(TFaction& player);
std::string GetVPHistoryText(TFaction& player);
std::string GetMoneyHistoryText(TFaction& player);
std::string GetConscriptHistoryText(TFaction& player);
std::string GetWSUHistoryText(TFaction& player);
std::string GetEPHistoryText(TFaction& player);
std::string GetGoodsHistoryText(TFaction& player);
