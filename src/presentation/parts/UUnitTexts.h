// How strong a force is, and the hints of units, elements and models.
#pragma once

#include <string>
#include <string_view>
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

/// "power 229 with its commander": his skill is counted with the troops, whose cards show what they have without him.
std::string TellPower(int power, const TSubUnit* commander);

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
