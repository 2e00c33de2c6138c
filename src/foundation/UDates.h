// The game's calendar: from dates such as "1805/12/02" to turn numbers. The first year is the setting YearFirstTurn.
#pragma once

#include "foundation/UTypes.h"

/// 12 and 30 until a game is loaded.
extern int TurnsPerYear;
extern int DaysPerTurn;

/// Sets both; a year of no turns, or of more turns than days, has 12. True when the days per turn changed.
bool SetTurnsPerYear(int turns);

/// What is left of the turn in which a march or training of so many days ends.
int DaysToEndOfTurn(int days);

/// The turn of a YYYY/MM/DD date, 1 being the first of YearFirstTurn; 1 for a text of another length.
int DateToTurn(std::string_view date);

/// Whether it is written DD/MM/YYYY.
bool IsFrenchDate(std::string_view date);
std::string DayFirstDateToYearFirst(std::string_view date);
/// Turns a day-first date, with "/" or ".", into YYYY/MM/DD; any other text stays.
std::string NormalizeDate(std::string_view date);
