// Marking the numbers and the heading of a hint.
#include "gui/UHintText.h"

#include "drawing/UHintCard.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UNumerals.h"

#include <algorithm>

namespace {

/// "@12" stands for a number in its own colour, which a text with control codes cannot hold.
std::string ColorNumbers(std::string_view text) {
    std::string result;
    while (true) {
        const std::size_t mark = text.find('@');
        result += text.substr(0, mark);
        if (mark == text.npos) return result;
        text.remove_prefix(mark + 1);
        const std::size_t end = text.find('@'), equals = text.find('=');
        if (end != text.npos && equals < end && !text.empty() && !IsNumericInHint(text.front())) {
            result += Concat("@", text.substr(0, end + 1));
            text.remove_prefix(end + 1);
            continue;
        }
        std::size_t length = std::ranges::find_if_not(text, IsNumericInHint) - text.begin();
        while (length > 0 && (text[length - 1] == '.' || text[length - 1] == ',')) --length; // these end a sentence
        if (length > 0) result += Concat(NumberColorTag(), text.substr(0, length), DefaultColorTag());
        text.remove_prefix(length);
    }
}

std::string FontTag(std::string_view font) {
    return Concat("@fontid=", font, '@');
}

std::string_view BoldOf(std::string_view font) {
    if (font == Font::Text) return Font::Head;
    if (font == Font::Large) return Font::Button;
    return font == Font::Small ? Font::SmallBold : font;
}

/// On paper numbers stand out by their weight, in the ink of the words around them.
std::string EmboldenNumbers(std::string_view text, std::string font) {
    const std::string number = NumberColorTag(), plain = DefaultColorTag();
    constexpr std::string_view fontKey = "@fontid=";
    std::string result;
    bool isNumber = false;
    while (true) {
        const std::size_t begin = text.find('@'), end = begin == text.npos ? begin : text.find('@', begin + 1);
        if (end == text.npos) return result.append(text);
        result += text.substr(0, begin);
        const std::string_view tag = text.substr(begin, end + 1 - begin);
        text.remove_prefix(end + 1);
        const bool endsNumber = std::exchange(isNumber, SameText(tag, number));
        if (endsNumber) result += FontTag(font);
        if (isNumber)
            result += FontTag(BoldOf(font));
        else if (!endsNumber || !SameText(tag, plain))
            result += tag;
        if (StartsWithText(tag, fontKey)) font = tag.substr(fontKey.size(), tag.size() - fontKey.size() - 1);
    }
}

bool IsHeading(std::string_view firstLine) {
    constexpr std::size_t longest = 120; // with its tags
    return firstLine.size() <= longest && !TrimRight(firstLine).ends_with('.');
}

/// The heading is what stands before a bracket.
std::string EmphasizeHeading(std::string_view text, std::string_view font) {
    const std::size_t end = text.find_first_of("(\xA7\r");
    if (end == text.npos || !Contains(text, '\xA7') || !IsHeading(text.substr(0, end))) return std::string(text);
    return Concat(FontTag(HintHeadingFontID), text.substr(0, end), FontTag(font), text.substr(end));
}

} // namespace

TSize WriteHint(TZekLabel& label, std::string_view text) {
    constexpr int mostWidth = 372, columnWidth = 470; // in columns few lines should be broken
    constexpr int aboveLetters = 4; // there is that much more room over the first line than the letters take
    constexpr int aroundCard = 8;
    const int screenHeight = MulDiv(RenderInfos.ScreenHeight, NaturalSize, label.GetZoom());
    label.AdvText = label.MultiLines = label.OnPaper = true;
    label.FontColor = InkOnPaper(colToolTip);
    label.Width = mostWidth;
    label.MostHeight = screenHeight - 2 * (HintPaddingY + aroundCard) - aboveLetters;
    label.DesignWidth = 0; // it becomes as narrow as the text
    label.LineSpacing = LineStepById(label.FontID) - LetterHeightById(label.FontID);
    label.SetCaption(EmboldenNumbers(EmphasizeHeading(ColorNumbers(text), label.FontID), label.FontID));
    if (label.GetTextWidth() > mostWidth) label.Width = columnWidth;
    return {label.GetTextWidth() + 2 * HintPaddingX, label.GetTextHeight() + 2 * HintPaddingY + aboveLetters};
}
