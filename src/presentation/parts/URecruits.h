// The units that a nation can raise, as both of their panels list them.
#pragma once

#include <string>
#include <string_view>
#include <vector>

class TFaction;
class TUnitDef;

struct TRecruit {
    const TUnitDef* Def;
    int Left; ///< that can still be raised
};
/// By their arms, then as the game's data list them: a card never changes its place with another, whatever its price.
std::vector<TRecruit> ListRecruits(const TFaction& player);
/// The kinds that we have and may raise no more of. Whoever looks for one finds it, and reads why; and once the last of
/// a kind has been raised, no other card comes under the mouse.
void AddKindsAtTheirLimit(std::vector<TRecruit>& recruits, const TFaction& player);
/// So much of a merchandise that it costs; the days as the training will take them.
std::string DescribeRecruitPrice(const TUnitDef& def, const TFaction& player, int merchandise, int amount);
std::string DescribeRecruit(const TUnitDef& def, const TFaction& player);

struct TTroopFilter {
    const char* Hint;
    std::string_view Picture; ///< "btnflt_inf" for btnflt_inf_on.png
    bool (*Passes)(const TUnitDef&);
};
/// All, infantry, cavalry, artillery, garrisons, others and ships.
constexpr int TroopFilterCount = 7;
extern const TTroopFilter TroopFilters[TroopFilterCount];
/// Takes the place of garrisons where a game has planes.
extern const TTroopFilter PlaneFilter;
