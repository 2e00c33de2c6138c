// Layout files may exist in variants for some widths of the window: beside "LEDGER.fte" lies "LEDGER@1280.fte".
#pragma once

#include "foundation/UTypes.h"

/// Only the file's own name counts; a folder may hold "@".
bool IsScreenVariant(std::string_view path);
/// The path of that file's variant for the window, whether it exists or not.
std::string VariantForScreen(std::string_view path, int screenWidth);
/// The name that all variants share, without folder and extension.
std::string_view LayoutName(std::string_view path);
