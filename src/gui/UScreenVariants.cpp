// The names of layout files, and the size of windows.
#include "gui/UScreenVariants.h"

#include "drawing/UMediaLibrarian.h"
#include "drawing/UThing.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFiles.h"
#include "foundation/texts/UText.h"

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

int GetWindowZoom(int screenWidth, int screenHeight) {
    constexpr struct {
        int Width, Height, Zoom;
    } zooms[] = {{2560, 1400, 150}, {1920, 1000, 125}};
    for (const auto& [width, height, zoom] : zooms)
        if (screenWidth >= width && screenHeight >= height) return zoom;
    return NaturalSize;
}
