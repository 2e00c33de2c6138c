// What the page of a message tells, in both interfaces.
#pragma once

#include <string>

class TGameEvent;

std::string GetPageTitle(const TGameEvent& message);
std::string GetPageStory(const TGameEvent& message);
