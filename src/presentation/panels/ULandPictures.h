// The small views of a region's land, in the weather of the day.
#pragma once

#include <string>

/// The open sea for NoUID.
std::string GetLandscapePicture(int region, int weather);
/// A sign; fair for a weather that nobody knows.
std::string GetWeatherPicture(int weather);
