// Merging the selected units into one, and splitting it again.
#pragma once

bool CanCombineSelected();
void CombineSelected();
bool CanSplitSelected();
void SplitSelected();
