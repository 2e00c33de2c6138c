// What the region finder tells when several places fit.
#pragma once

#include "world/map/URegionDefs.h"

/// Their names, as far as there is room for them.
std::string ListFoundRegions(const std::vector<TNamedRegion>& regions);
