// Merging the selected units into one, and splitting it again.
#pragma once

#include <string>

bool CanCombineSelected();
void CombineSelected();
/// What the selected units could take in, for whoever wonders why they cannot be combined.
std::string GetCombineHint();

bool CanSplitSelected();
void SplitSelected();
