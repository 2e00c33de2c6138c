// How the computer's nations would answer a proposal.
#pragma once

#include <optional>

class TDiplomacyDef;
class TFaction;

struct TForeseenAnswer {
    int Chance = 0; ///< that they accept, in percent
    int Matter = 0; ///< what speaks most against it, by its number in strContentiousMatter; 0 when nothing does
};
/// As they see it now, without the dice; it changes neither nation. Nothing when a person decides, when no answer is
/// needed, or when none would come, since there are no troops to lend.
std::optional<TForeseenAnswer> ForeseeAnswer(TFaction& faction, TFaction& sender, const TDiplomacyDef& option);
