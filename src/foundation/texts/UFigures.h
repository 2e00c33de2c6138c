// How windows write: thousands have a comma, changes a sign, and nothing is a dash.
#pragma once

#include <cstdint>
#include <string>

enum class Figure { Amount, Percent, Change };

/// "12,345", "92%", "+12" or "-3".
std::string WriteFigure(std::int64_t number, Figure kind = Figure::Amount);
/// The same, but a dash for nothing: in tables, where the eye looks for what is there.
std::string WriteCell(std::int64_t number, Figure kind = Figure::Amount);

/// What `WriteFigure` wrote; 0 for anything else.
int ReadFigure(std::string_view figure);

/// "6 to 7", or "6" when both are the same.
std::string WriteSpan(int least, int most);
