// What a setting is: a global variable named like its key, written down once as a row of a keys/*.inc file.
//
//     SETTING(kind, key, default)      or      SETTING(Checked, key, default, fallback)
//
// The default stays when no settings file names the key. Keys that end in H mostly count in hundredths.
// The words after a row tell the makers of games what it does; a row may go on from the one above it.
#pragma once

#include <cstdint>
#include <string>

/// The kinds of settings, and what each makes of the text in a file.
namespace SettingType {
using Flag = bool;           ///< On for "1" only.
using Int = int;             ///< 0 for what is no decimal number.
using Positive = int;        ///< As Int, but at least 1.
using Short = std::uint16_t; ///< The low 16 bits of an Int.
using Checked = int;         ///< Decimal or hexadecimal; else the row's fallback, or NotANumber without one.
using Text = std::string;    ///< Up to the first "//".
using Color = std::uint32_t; ///< "red|green|blue|alpha".
using Tint = std::uint32_t;  ///< As Color, but translucent.
} // namespace SettingType

#define DECLARE_SETTING(kind, key, ...) extern SettingType::kind key;
#define DEFINE_SETTING(kind, key, value, ...) SettingType::kind key = value;
#define RESET_SETTING(kind, key, value, ...) key = value;
