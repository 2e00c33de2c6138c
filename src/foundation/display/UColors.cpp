// The text form of colours.
#include "foundation/display/UColors.h"

#include "foundation/texts/UFields.h"
#include "foundation/texts/UText.h"

TColor StrToRGBA(std::string_view text) {
    return MakeRGBA(GetIntField(text, 1), GetIntField(text, 2), GetIntField(text, 3), GetIntField(text, 4));
}

std::string RGBAToStr(TColor color) {
    const TColorParts parts = SplitRGBA(color);
    return Concat(parts.Red, "|", parts.Green, "|", parts.Blue, "|", parts.Alpha);
}
