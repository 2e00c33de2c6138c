// What has changed the national assets of the player in the last turn, as the hints of the top bar tell it. On the
// first turn there is no history.
#pragma once

#include <string>

class TFaction;

std::string GetMoraleHistoryText(const TFaction& player);
std::string GetVPHistoryText(const TFaction& player);
std::string GetMoneyHistoryText(const TFaction& player);
std::string GetConscriptHistoryText(const TFaction& player);
std::string GetWSUHistoryText(const TFaction& player);
std::string GetEPHistoryText(const TFaction& player);
std::string GetGoodsHistoryText(const TFaction& player);
