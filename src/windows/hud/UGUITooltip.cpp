// A box as large as its text, which stays on the screen.
#include "windows/hud/UGUITooltip.h"

#include "commands/UScreen.h"
#include "drawing/UHintCard.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/texts/UMarkup.h"

namespace {

constexpr int BoxColorStored = 1, MostWidth = 480;

constexpr bool IsNumeric(char c) {
    return (c >= '0' && c <= '9') || c == '+' || c == '-' || c == '.' || c == ',' || c == '%';
}

/// "@12" stands for a number in its own colour, which a text with control codes cannot hold.
std::string ColorNumbers(std::string_view text) {
    std::string result;
    while (true) {
        const std::size_t mark = text.find('@');
        result += text.substr(0, mark);
        if (mark == text.npos) return result;
        text.remove_prefix(mark + 1);
        const std::size_t end = text.find('@'), equals = text.find('=');
        if (end != text.npos && equals < end && !text.empty() && !IsNumeric(text.front())) {
            result += Concat("@", text.substr(0, end + 1));
            text.remove_prefix(end + 1);
            continue;
        }
        std::size_t length = std::ranges::find_if_not(text, IsNumeric) - text.begin();
        while (length > 0 && (text[length - 1] == '.' || text[length - 1] == ',')) --length; // these end a sentence
        if (length > 0) result += Concat(NumberColorTag(), text.substr(0, length), DefaultColorTag());
        text.remove_prefix(length);
    }
}

/// The heading is what stands before a bracket.
std::string EmphasizeHeading(std::string_view text, std::string_view font) {
    const std::size_t end = text.find_first_of("(\xA7\r");
    if (end == text.npos || !Contains(text, '\xA7') || !IsHintHeading(text.substr(0, end))) return std::string(text);
    return Concat("@fontid=", HintHeadingFontID, '@', text.substr(0, end), "@fontid=", font, '@', text.substr(end));
}

} // namespace

TGUITooltip::TGUITooltip() : TGUIWindow("GUITooltip") {
    Root->PlainBox = true;
    Root->BoxFill = StrToRGBA(Root->GetStorageValue(BoxColorStored));
    Root->BoxRim = StrToRGBA(Root->GetStorageValue(BoxColorStored + 1));
    if (auto* text = Find<TZekLabel>("lb1")) {
        colToolTip = text->FontColor;
        ToolTipFontID = text->FontID;
        text->FontColor = InkOnPaper(colToolTip);
        text->DesignWidth = 0; // it becomes as narrow as the text
    }
}

void TGUITooltip::Fill() {
    auto* text = Find<TZekLabel>("lb1");
    if (!text) return;
    text->Width = MostWidth;
    text->SetCaption(EmphasizeHeading(InkTagsOnPaper(ColorNumbers(Screen.Tooltip)), text->FontID));
    Root->Width = text->GetTextWidth() + 2 * HintPaddingX;
    Root->Height = text->GetTextHeight() + 2 * HintPaddingY;
    Place();
}

void TGUITooltip::Place() const {
    constexpr int right = 30, below = 15, margin = 15, above = 20, edge = 4;
    Root->Left = RenderInfos.MouseX + right;
    Root->Top = RenderInfos.MouseY + below;
    if (Root->Left + Root->Width >= RenderInfos.ScreenWidth - margin)
        Root->Left = std::max(Root->Left - Root->Width - margin, edge);
    if (Root->Top + Root->Height >= RenderInfos.ScreenHeight - margin)
        Root->Top = std::max(Root->Top - Root->Height - above, edge);
}
