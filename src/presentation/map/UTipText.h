// Words of a hint that stand out. The tooltip window knows colours; the plain box only marks numbers.
#pragma once

#include "foundation/display/UColors.h"

std::string InColor(std::string_view text, TColor color);
std::string AsNumber(int number);
std::string AsNumber(std::string_view text);
