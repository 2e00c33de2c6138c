// What depends on the size of the screen: how large windows are drawn, and which layout they have.
//
// Layout files may exist in variants for some widths of the window: beside "LEDGER.fte" lies "LEDGER@1280.fte".
#pragma once

#include "foundation/UTypes.h"

/// Only the file's own name counts; a folder may hold "@".
bool IsScreenVariant(std::string_view path);
/// The path of that file's variant for the window, whether it exists or not.
std::string VariantForScreen(std::string_view path, int screenWidth);
/// The name that all variants share, without folder and extension.
std::string_view LayoutName(std::string_view path);

/// How much larger windows in the middle of the screen are drawn, in percent, so that they leave the bars free.
int GetWindowZoom(int screenWidth, int screenHeight);
