// Texts in places that are too narrow for them. Words are abbreviated or left out, and never cut in two.
#pragma once

#include "foundation/UTypes.h"

#include <string>
#include <string_view>

/// "Military Academy" becomes "Military Acad.", and "King's Own Guards" becomes "King's Own". The limit is in pixels.
std::string ShortenName(std::string_view name, std::string_view fontID, int limit);
/// The first words of it, and "..." for the others.
std::string ShortenSentence(std::string_view text, std::string_view fontID, int limit);
/// All of it, on as many lines as it needs.
Lines WrapSentence(std::string_view text, std::string_view fontID, int limit);

constexpr char UnbrokenBlank = '\xA0'; ///< no line ends there
/// Of a price, whose lines end between two goods only.
std::string KeepGoodsWhole(std::string price);

/// Of a sentence whose lines are about equally long, and no more than at the limit: no word is left alone in the last.
int GetEvenWidth(std::string_view text, std::string_view fontID, int limit);
