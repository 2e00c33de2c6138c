// How strong a force is, and what there is to say of a unit, as texts.
#pragma once

#include "foundation/texts/ULocalize.h"

#include <array>
#include <string>
#include <vector>

class TGroup;
class TModel;
class TSubUnit;
class TUnit;
struct TTrainingDays;

enum class Strength { Men, Horses, Guns, Vehicles, Armour, Planes, Ships };

/// What an element counts, with the word and the picture for it.
struct TStrengthKind {
    const std::string& Label;
    std::string_view Picture;
    int (TSubUnit::*Now)() const;
    int (TSubUnit::*Full)() const;
    int (TModel::*OfModel)() const;
    int (TUnit::*OfUnit)() const;
    int (TGroup::*OfGroup)() const;
};
const TStrengthKind& GetStrengthKind(Strength kind);
/// In the order in which texts name them: guns before horses from 1900 on.
std::vector<Strength> GetStrengthOrder();

enum class ShowFull : bool { No, Yes };
enum class ShowLabels : bool { No, Yes };
/// "600/1000 men, 24 guns"
std::string GetTOEFormatedString(const TSubUnit& element, ShowFull full, ShowLabels labels = ShowLabels::Yes);
std::string GetTOEFormatedString(const TModel& model, ShowLabels labels = ShowLabels::Yes);
/// With the new windows, small pictures stand for the words.
std::string GetTOEFormatedString(const TUnit& unit, ShowLabels labels = ShowLabels::Yes);
std::string GetTOEFormatedString(const TGroup& group, ShowLabels labels = ShowLabels::Yes);

/// "1 element", "12 elements"
std::string CountElements(int count);

/// A leader's ratings; the numbers may be marked up.
struct TRatingTexts {
    TLocalArgument Strategy, Attack, Defence;
};
/// "3-4-2", where a head or a hint says what they are.
std::string GetRatings(const TRatingTexts& ratings);
std::string GetRatings(const TSubUnit& leader);
/// The same in words, alone and behind a name.
std::string DescribeRatings(const TRatingTexts& ratings);
std::string DescribeRatings(const TSubUnit& leader);
std::string NameWithRatings(std::string_view name, const TRatingTexts& ratings);

/// "power 229 with its commander": his skill is counted with the troops, whose cards show what they have without him.
std::string TellPower(int power, const TSubUnit* commander);

/// "4 days", or "4 to 10 days" when it may be late.
std::string TellJourney(int days, int delay);
/// That its commander won't attack this month, and what the player can do about it.
std::string TellHesitation(const TGroup& group);
/// How far from its army a corps can go.
std::string TellReach(const TGroup& army);
/// Why a unit in training needs longer than was foretold when it was raised; empty when nothing is in its way.
std::string GetTrainingDelay(const TUnit& unit);
/// Why it stays where it is, and for how long; empty for a unit that can move.
std::string GetFixedText(const TUnit& unit);
/// The same of the first unit that holds the whole force in place.
std::string GetFixedText(const TGroup& group);
/// The refusal of a force that is too heavy for the trains or boats that are left.
std::string WithWeightAndRoom(const std::string& refusal, int weight, int room);
/// How many turns at most have to be hosted until a unit that is being raised or rebuilt is ready; 0 for any other.
int GetTurnsInTraining(const TUnit& unit);
/// "2", or "2 to 3" when the people's mood or the nation's morale may change meanwhile.
std::string TellTurnsInTraining(const TUnit& unit);
/// The month in which they can move, as "April", or "April to May".
std::string TellMonthAfter(const TTrainingDays& days);
/// When the whole force can move; empty when nobody in it is in training.
std::string TellEndOfTraining(const TGroup& group);
/// All that a player wants to know of it, line by line.
std::string GetUnitInfoText(const TUnit& unit);
std::string GetElementInfoText(const TSubUnit& element);
std::string GetModelInfoText(const TModel& model);

/// Languages whose letters the names of elements lack show the names of models.
bool HidesElementNames();
