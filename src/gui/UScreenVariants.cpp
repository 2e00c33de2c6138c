// The names of layout files, and the size of windows.
#include "gui/UScreenVariants.h"

#include "drawing/UMediaLibrarian.h"
#include "drawing/UThing.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFiles.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UText.h"

#include <algorithm>

namespace {

constexpr int Shadow = 12; ///< round the windows, and may fall off the screen

} // namespace

bool IsScreenVariant(std::string_view path) {
    return ContainsStr(ExtractFileName(path), "@");
}

std::string_view LayoutName(std::string_view path) {
    return TextBefore(FileNameNoExt(path), "@");
}

std::string VariantForScreen(std::string_view path, int screenWidth) {
    const auto variant = [&](int width) {
        return Concat(ExtractFilePath(path), LayoutName(path), '@', width, ExtractFileExt(path));
    };
    // Few layouts tell these from the next narrower class.
    for (const int between : {1920, 1366})
        if (screenWidth >= between && between > TMediaLibrarian::GetScreenClass(screenWidth) &&
            FileExists(variant(between)))
            return variant(between);
    return variant(TMediaLibrarian::GetScreenClass(screenWidth));
}

bool WantsLargerWindows = false;

int GetWindowZoom(TSize screen, TSize window) {
    constexpr struct {
        int Width, Height, Zoom;
    } zooms[] = {{0, 0, NaturalSize}, {1920, 1000, 125}, {2560, 1400, 150}}; // the sizes of the pictures
    const auto* row = std::end(zooms) - 1;
    while (screen.Width < row->Width || screen.Height < row->Height) --row;
    if (!WantsLargerWindows || row == std::end(zooms) - 1) return row->Zoom;

    constexpr int barInSight = 40;
    const int larger = row[1].Zoom;
    const auto fits = [&](int length, int room) { return MulDiv(length - 2 * Shadow, larger, NaturalSize) <= room; };
    const bool hasRoom = fits(window.Width, screen.Width) && fits(window.Height, screen.Height - barInSight);
    return hasRoom ? larger : row->Zoom;
}

int ShiftOnScreen(int shift, int height, int screenHeight, int zoom) {
    constexpr int bar = 48; // at the top
    const int free = (MulDiv(screenHeight, NaturalSize, zoom) - height) / 2 + Shadow;
    return std::clamp(shift, std::min(MulDiv(bar, NaturalSize, zoom) - free, 0), std::max(free, 0));
}
