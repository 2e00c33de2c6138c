// The small views of a region's land, in the weather of the day.
#pragma once

#include "presentation/classic/UPanelView.h"

/// The open sea for NoUID.
std::string GetLandscapePicture(int region, int weather);
/// A sign; fair for a weather that nobody knows.
std::string GetWeatherPicture(int weather);
/// On a slip of paper, since the view below it has trees and peaks.
void AddLandName(const TPanelView& panel, TPoint at, std::string_view name, std::string_view fontID);
