// Precompiled for the tests that need a world.
#include "GameHeaders.h"
#include "TestHeaders.h"
