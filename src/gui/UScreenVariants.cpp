// The names of layout files.
#include "gui/UScreenVariants.h"

#include "drawing/UMediaLibrarian.h"
#include "foundation/files/UFileNames.h"
#include "foundation/texts/UText.h"

bool IsScreenVariant(std::string_view path) {
    return ContainsStr(ExtractFileName(path), "@");
}

std::string_view LayoutName(std::string_view path) {
    return TextBefore(FileNameNoExt(path), "@");
}

std::string VariantForScreen(std::string_view path, int screenWidth) {
    return Concat(ExtractFilePath(path), LayoutName(path), '@', TMediaLibrarian::GetScreenClass(screenWidth),
                  ExtractFileExt(path));
}
