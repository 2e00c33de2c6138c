// What the hints of several windows are put together from.
#pragma once

#include "drawing/UHintCard.h"

/// A thin line between two parts of a hint.
inline std::string HintRule() {
    return Concat("\xA7@image=", HintRulePicture, "@\xA7");
}
