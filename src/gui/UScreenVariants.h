// What depends on the size of the screen: how large windows are drawn, and which layout they have.
//
// Layout files may exist in variants for some widths of the window: beside "LEDGER.fte" lies "LEDGER@1280.fte".
#pragma once

#include "foundation/UTypes.h"
#include "foundation/display/UDisplay.h"

/// Only the file's own name counts; a folder may hold "@".
bool IsScreenVariant(std::string_view path);
/// The path of that file's variant for the window, whether it exists or not.
std::string VariantForScreen(std::string_view path, int screenWidth);
/// The name that all variants share, without folder and extension.
std::string_view LayoutName(std::string_view path);

/// The option for larger text, as it was when the program started.
extern bool WantsLargerWindows;

/// How much larger windows in the middle of the screen are drawn, in percent, so that they leave the bars free. The
/// option for larger text takes the next size for those that have room then.
int GetWindowZoom(TSize screen, TSize window);
/// How far a window stands below the middle, to leave bars and panels free. A high one has less room for that.
int ShiftOnScreen(int shift, int height, int screenHeight, int zoom);
