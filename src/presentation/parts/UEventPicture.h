// Pictures for pages that have room for one: of the times, and wide ones.
#pragma once

#include <string>
#include <string_view>

/// Another one each time that it has been asked for so often. Empty when the game has none.
std::string GetEventPicture(int period);
/// "News_Victory_Wide.png" for "News_Victory", or the other picture where the game has none so wide.
std::string GetWidePicture(std::string_view name, std::string_view otherwise);
/// What darkens a wide picture behind its title in Font::Grand, which begins so many pixels from the left.
std::string GetTitleVeil(int left, std::string_view title);
/// The landscape of a scenario has the name of its card: "Narrows_Wide.png" for "Narrows_Off.png".
std::string GetLandscapeOfCard(std::string_view card);
