// Merging the selected units into one, splitting it again, and sending them off as a force of their own.
#pragma once

#include <string>

bool CanCombineSelected();
void CombineSelected();
/// What the selected units could take in, for whoever wonders why they cannot be combined.
std::string GetCombineHint();

bool CanSplitSelected();
void SplitSelected();

/// The selected units form a new group beside the others, which is selected then.
void DetachSelected();
