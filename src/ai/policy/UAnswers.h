// How the computer's nations would answer a proposal: ai/policy/UAIEngine_Diplomacy.cpp
#pragma once

#include <optional>
#include <vector>

class TDiploObject;
class TDiplomacyDef;
class TFaction;

struct TForeseenAnswer {
    int Chance = 0;             ///< that they accept, in percent
    std::vector<int> Matters{}; ///< what speaks against it, by its number in strContentiousMatter, gravest first
};

/// Until the first turn is hosted nobody knows whose orders will come.
bool IsLedByPerson(const TFaction& faction);

/// Whoever would have to lend troops or ships by it, and has none to spare. Then it gets no answer.
TFaction* FindBareLender(TFaction& faction, TFaction& sender, const TDiplomacyDef& option);

/// As they see it now, without the dice; it changes neither nation. Nothing when a person decides, when no answer is
/// needed, or when none would come.
std::optional<TForeseenAnswer> ForeseeAnswer(const TDiploObject& proposal);
