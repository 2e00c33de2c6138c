// What works bring to a nation's influence in the colonies: world/views/URegion.cpp
#pragma once

/// The control points that it will have there. What finds them at the limit of such works brings none.
int GetCPAfterGain(int before, int points, int limit);
