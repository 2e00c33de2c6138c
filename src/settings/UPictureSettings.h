// The settings that name pictures, loaded with all others. They stand apart so that a new one does not rebuild the
// rules.
#pragma once

#include "foundation/USettingKinds.h"

#define SETTING DECLARE_SETTING
#include "settings/keys/Pictures.inc"
#undef SETTING
