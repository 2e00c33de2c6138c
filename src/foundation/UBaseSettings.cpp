// The variables behind the settings that foundation holds.
#include "foundation/UBaseSettings.h"

#include "foundation/display/UFrontEndVars.h"

namespace {
constexpr const char* DefaultToolTipFont = "0";
}

#define SETTING DEFINE_SETTING
#include "foundation/keys/Base.inc"
#include "foundation/keys/Colors.inc"
#undef SETTING

std::string ArchivePassword;
std::string ToolTipFontID = DefaultToolTipFont;

void ResetBaseSettings() {
#define SETTING RESET_SETTING
#include "foundation/keys/Base.inc"
#include "foundation/keys/Colors.inc"
#undef SETTING
    ArchivePassword.clear();
    ToolTipFontID = DefaultToolTipFont;
}
