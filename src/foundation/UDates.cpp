// From dates to turn numbers.
#include "foundation/UDates.h"

#include "foundation/UBaseSettings.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UText.h"

#include <algorithm>
#include <utility>

int TurnsPerYear = 12;
int DaysPerTurn = 30;

namespace {

constexpr int DaysPerYear = 360, DaysPerMonth = 30, DaysPerWeek = 7, WeeksPerMonth = 4;

bool HasDateLength(const char* operation, std::string_view date) {
    constexpr std::size_t dateLength = 10;
    if (date.size() == dateLength) return true;
    if (FullDebug) LogMsg({operation, "wrong date length (expected 10)", date}, Error);
    return false;
}

int TurnWithinYear(int month, int day) {
    if (DaysPerTurn == DaysPerWeek) {
        constexpr int firstDayOfLastWeek = 22;
        return (std::min(day, firstDayOfLastWeek) - 1) / DaysPerWeek + 1 + WeeksPerMonth * (month - 1);
    }
    const double daysGone = day + DaysPerMonth * (month - 1) - 1;
    return Round(daysGone / NonZero(DaysPerTurn)) + 1;
}

} // namespace

bool SetTurnsPerYear(int turns) {
    TurnsPerYear = turns < 1 || turns > DaysPerYear ? 12 : turns;
    const int before = std::exchange(DaysPerTurn, DaysPerYear / std::max(4, TurnsPerYear));
    return DaysPerTurn != before;
}

int DaysToEndOfTurn(int days) {
    return (DaysPerTurn - days % DaysPerTurn) % DaysPerTurn;
}

int DateToTurn(std::string_view date) {
    if (!HasDateLength("UGlobProc.DateToTurn", date)) return 1;
    const std::int64_t year = SafeStrToInt(date.substr(0, 4));
    const int month = SafeStrToInt(date.substr(5, 2)), day = SafeStrToInt(date.substr(8, 2));
    return ClampToInt(TurnWithinYear(month, day) + (year - YearFirstTurn) * TurnsPerYear);
}

bool IsFrenchDate(std::string_view date) {
    return HasDateLength("UGlobProc.IsFrenchDate", date) && date.find('/') == 2;
}

std::string DayFirstDateToYearFirst(std::string_view date) {
    if (!HasDateLength("UGlobProc.DateToTurn", date)) return std::string(date);
    const std::string_view day = date.substr(0, 2), monthWithSeparators = date.substr(2, 4), year = date.substr(6, 4);
    return Concat(year, monthWithSeparators, day);
}

std::string NormalizeDate(std::string_view date) {
    std::string slashed(date);
    ReplaceChar(slashed, '.', '/');
    return IsFrenchDate(slashed) ? DayFirstDateToYearFirst(slashed) : std::string(date);
}
