// The few settings that foundation itself reads. settings/USettings.h gives all of them.
#pragma once

#include "foundation/USettingKinds.h"

#define SETTING DECLARE_SETTING
#include "foundation/keys/Base.inc"
#undef SETTING

/// The password of zip-wrapped files; empty: they are not encrypted. Never logged.
extern std::string ArchivePassword;

/// Puts these settings and the colours of foundation/display/UFrontEndVars.h back to their defaults.
void ResetBaseSettings();
