// What the panels of both interfaces need for the cards of regional decisions.
#pragma once

#include "foundation/texts/UFields.h"

#include <vector>

class TRgnDecisionDef;

/// "25 crowns" and "2 manufactures"; some are paid with the people's loyalty. Where that leaves room, what the town
/// yields first stands above it.
Lines DescribeDecisionPrice(const TRgnDecisionDef& decision);
/// Its cost, effects and terms, a line for each.
Lines SummariseDecision(const TRgnDecisionDef& decision);
/// For most of the regions in view: with others the whole map would be dark. Nothing when none can be taken there.
const TRgnDecisionDef* FindMostPossible(const std::vector<const TRgnDecisionDef*>& decisions);
