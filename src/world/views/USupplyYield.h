// What a single structure adds to the supplies of its region: world/views/URegion_Production.cpp
#pragma once

class TStructure;

/// Of a SupplyType. Together they make TRegion::CalcSupplyProduction, but for what is rounded.
int GetSupplyYield(const TStructure& structure, int type);
