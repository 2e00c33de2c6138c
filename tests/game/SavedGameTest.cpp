#include "support/world/World.h"

TEST_F(World, TheSampleLoadsWithoutAWarning) {}
