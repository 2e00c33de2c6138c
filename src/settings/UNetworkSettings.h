// The settings of the update check and of the multiplayer mode. They stand apart so that a new one does not rebuild the
// rules.
#pragma once

#include "foundation/USettingKinds.h"

#define SETTING DECLARE_SETTING
#include "settings/keys/Network.inc"
#undef SETTING
