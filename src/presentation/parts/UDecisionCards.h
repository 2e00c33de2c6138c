// What the panels of both interfaces need for the cards of regional decisions.
#pragma once

#include <string>
#include <vector>

class TRgnDecisionDef;

/// "25 crowns"; some are paid with the people's loyalty. Empty for what costs neither.
std::string DescribeDecisionPrice(const TRgnDecisionDef& decision);
/// For most of the regions in view: with others the whole map would be dark. Nothing when none can be taken there.
const TRgnDecisionDef* FindMostPossible(const std::vector<const TRgnDecisionDef*>& decisions);
