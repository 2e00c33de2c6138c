// What the hints of several windows are put together from.
#pragma once

#include "foundation/ULog.h"

/// A thin line between two parts of a hint.
inline std::string HintRule() {
    return Concat("\xA7@image=", "line_separator.png", "@\xA7");
}
