// The game's codes, ratings and turns as texts for the player. A code without a label gives strUnknown.
#pragma once

#include "foundation/UGlobConst.h"

#include <string>

struct TCosts;

// --- Codes

std::string UnitTypeLabel(int type);
std::string MovementTypeLabel(int moveType);
std::string PassabilityLabel(int moveType);
std::string PostureLabel(int posture);
enum class OffensiveRule : bool { No, Yes };
/// Levels outside 0 to 2 give the fourth label.
std::string EngagementRuleLabel(OffensiveRule offensive, int level);
std::string CivilisationLevelLabel(int level);
std::string ColonialTypeLabel(int status);
std::string NetworkLabel(int network);
std::string UnitFilterLabel(int filter);
std::string AbilityApplyLabel(int appliance);
std::string AvailabilityLabel(int level);
std::string DiploRequestStatusLabel(int status);
/// English in every language.
std::string MessageCategoryLabel(int category);
/// No kind has a label.
std::string FactionKindLabel(int kind);
std::string ModelFamilyLabel(int family);
std::string StructureFamilyLabel(int family);

// --- Phrases

/// "@12": panels and hints write it in the colour of numbers.
std::string MarkNumber(int number);
/// Joined by ", " in the order of ModelFamilies.
std::string ModelFamilyListLabel(const TFamilySet& families);

/// "Palmreach: Sethuane colony". The two forms of the owner's name differ where the language has genders.
std::string ColonialStatusText(std::string_view region, int status, std::string_view secondForm,
                               std::string_view firstForm);

std::string RemainingDaysLabel(int days);

/// "4th Line Brigade" where the texts have strOrdinals, else "4. Line Brigade".
std::string NumberedName(int number, std::string_view name);

/// Plain marks the numbers for the tooltip's number colour; Highlight gives them a colour of their own.
enum class AssetMarkup { None, Plain, Highlight };
/// The amounts that are not 0: "12 crowns, 1 steel". Days, foreign entry and the four pools are never listed.
std::string AssetsToText(const TCosts& costs, AssetMarkup markup = AssetMarkup::None);

// --- Dates. Turn 1 is the first of YearFirstTurn.

std::string TurnYearText(int turn);
/// From 0.
int TurnInYear(int turn);
std::string TurnNameText(int turn);
enum class WithComma : bool { No, Yes };
/// In the order of strTurnDate: "April 1001". Without that text the language decides: "1001, April".
std::string TurnDateLabel(int turn, WithComma comma);

// --- Ratings of units, English in every language

std::string CombatValueLabel(int value);
std::string SpeedLabel(int percent);
std::string SupplyLevelLabel(double level);
std::string AmmoLevelLabel(int level);
std::string HealthLabel(int percent);
/// Rates the mean of two percentages and a value from 0 to 10.
std::string MoraleRatingLabel(int firstPercent, int secondPercent, int tenths);
/// What kind of game it is, and its version.
std::string DescribeGame();
struct TCredit {
    std::string Role; ///< empty for a line that is no credit
    std::string Name;
};
/// "Role: name" in the strings.
TCredit GetCredit(int index);
