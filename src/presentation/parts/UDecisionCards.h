// What the panels of both interfaces need for the cards of regional decisions.
#pragma once

#include "foundation/UAssets.h"
#include "foundation/texts/UFields.h"

#include <vector>

class TRgnDecisionDef;

/// In the regions in view that it fits, the lowest first. Mostly there is one price for all.
std::vector<TCosts> ListDecisionPrices(const TRgnDecisionDef& decision);

enum class WithYield : bool { No, Yes };
/// "-25 crowns" and "-2 manufactures"; some are paid with the people's loyalty. Above a single line can stand what the
/// town yields first.
Lines DescribeDecisionPrice(const TRgnDecisionDef& decision, WithYield withYield = WithYield::Yes);
/// For most of the regions in view: with others the whole map would be dark. Nothing when none can be taken there.
const TRgnDecisionDef* FindMostPossible(const std::vector<const TRgnDecisionDef*>& decisions);
