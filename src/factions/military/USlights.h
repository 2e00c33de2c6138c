// Leaders who take offence when another is preferred to them, and what that costs their nation.
#pragma once

#include "foundation/UAssets.h"

#include <vector>

class TFaction;
class TSubUnit;

/// A leader who is so much more senior than the one promoted takes offence; it is also the die of his sulk.
inline constexpr int SeniorityMargin = 4;

/// In victory points and morale.
TCosts GetPriceOfSlight(const TSubUnit& leader);

/// The foremost of those who had a better claim to the army that he heads; nothing when there is none.
TSubUnit* FindPassedOver(const TSubUnit& chosen);

/// Who are to be promoted in this turn, in the order of their groups.
std::vector<TSubUnit*> ListPromoted(const TFaction& faction);
/// The most senior of his rank who stays behind, if that offends him.
TSubUnit* FindAngeredByPromotion(const TSubUnit& leader, const std::vector<TSubUnit*>& promoted);
/// It angers him less than losing an army.
TCosts GetPriceOfPromotionBefore(const TSubUnit& rival);
