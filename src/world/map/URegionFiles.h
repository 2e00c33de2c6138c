// The files of the regions, for the map editor: world/map/URegionDefs_Load.cpp
#pragma once

#include <string>

class TRegionDef;

/// The first name tried when there is no such file.
std::string FindRegionFile(const TRegionDef& def);
