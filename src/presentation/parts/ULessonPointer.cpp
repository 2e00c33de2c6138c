// Where a lesson of the tutorial points.
#include "presentation/parts/ULessonPointer.h"

#include "foundation/display/URenderInfos.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/UText.h"

std::optional<TLessonPointer> ReadLessonPointer(const std::string& text) {
    const Lines words = SplitToList(text, ' ');
    if (words.size() < 3) return std::nullopt;
    TLessonPointer pointer{words[0], StrToIntDef(words[1], 0), StrToIntDef(words[2], 0)};
    const TRenderInfos& view = RenderInfos;
    if (words.size() > 3 && SameText(words[3], "MAP")) {
        const auto onScreen = [&](int place, int offset) {
            return Round((place + offset) * view.Zoom / 100.0) + view.Zoom - 100;
        };
        pointer.X = onScreen(pointer.X, view.OffsetX);
        pointer.Y = onScreen(pointer.Y, view.OffsetY);
    } else {
        if (pointer.X < 0) pointer.X += view.ScreenWidth;
        if (pointer.Y < 0) pointer.Y += view.ScreenHeight;
    }
    return pointer;
}
