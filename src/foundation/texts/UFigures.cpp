// Writing amounts for the player.
#include "foundation/texts/UFigures.h"

#include "foundation/texts/UConvert.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UText.h"

std::string WriteFigure(std::int64_t number, Figure kind) {
    std::string text = std::to_string(number);
    constexpr int group = 3;
    const int first = number < 0 ? 1 : 0;
    for (int place = int(text.size()) - group; place > first; place -= group) text.insert(std::size_t(place), ",");
    if (kind == Figure::Change && number > 0) text.insert(0, "+");
    if (kind == Figure::Percent) text += '%';
    return text;
}

std::string WriteCell(std::int64_t number, Figure kind) {
    constexpr const char* dash = "\x96";
    return number == 0 ? dash : WriteFigure(number, kind);
}

int ReadFigure(std::string_view figure) {
    return StrToIntDef(RemoveChar(figure, ','), 0);
}

std::string WriteSpan(int least, int most) {
    return least == most ? WriteFigure(least) : FormatLocal(GetLocalString("strSpan"), {least, most});
}
