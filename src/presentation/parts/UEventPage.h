// What the page of a message tells, in both interfaces.
#pragma once

#include <string>

class TGameEvent;

std::string GetPageTitle(const TGameEvent& message);
std::string GetPageStory(const TGameEvent& message);
/// A name that may be no picture's: then the page has one of its kind.
std::string GetPagePicture(const TGameEvent& message);
