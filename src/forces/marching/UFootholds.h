// Who has to fight for the land into which he marches.
#pragma once

class TGroup;
class TRegion;

/// Line troops attack where their side holds nothing, unless they are passive.
bool NeedsFoothold(const TGroup& group, const TRegion& view);
