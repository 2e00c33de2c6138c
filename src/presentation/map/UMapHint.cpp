// Writing the card of a region or a force.
#include "presentation/map/UMapHint.h"

#include "drawing/UHintCard.h"
#include "drawing/UPalette.h"
#include "foundation/display/UFrontEndVars.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/UMarkup.h"
#include "platform/Clock.h"
#include "presentation/UExport.h"
#include "presentation/parts/UHintParts.h"

namespace {

constexpr int MostFacts = 5;

std::string Picture(std::string_view name) {
    return Concat("@image=", name, '@');
}

/// The colours of nations and peoples tell nothing new there.
std::string WithoutColors(std::string_view text) {
    constexpr std::string_view colorKey = "@color=";
    std::string result;
    while (true) {
        const std::size_t begin = text.find('@'), end = begin == text.npos ? begin : text.find('@', begin + 1);
        if (end == text.npos) return result.append(text);
        const std::string_view tag = text.substr(begin, end + 1 - begin);
        const bool isKept = !StartsWithText(tag, colorKey) || tag == NumberColorTag() || tag == DefaultColorTag();
        result += text.substr(0, isKept ? end + 1 : begin);
        text.remove_prefix(end + 1);
    }
}

std::string WriteFact(std::string_view sign, std::string_view text) {
    return Concat(Picture(Concat("Fact_", sign, ".png")), "  ", WithoutColors(text));
}

bool WantsDetails() {
    constexpr int patience = 1500; // milliseconds
    return platform::Milliseconds() - RenderInfos.LastMoveTime >= patience;
}

} // namespace

std::string Emphasize(std::string_view text) {
    return InFont(text, Font::Button);
}

std::string Emphasize(int number) {
    return Emphasize(WriteFigure(number));
}

void TMapHint::SetHead(std::string_view flag, std::string_view name, std::string_view note) {
    Head = Concat(HintHead(flag, name), "   @align=right@",
                  InFont(ColorWrap(note, PaperRimColor, colToolTip), Font::Note));
}

void TMapHint::Add(std::string_view sign, std::string_view text) {
    Facts.push_back(WriteFact(sign, text));
}

void TMapHint::AddForce(std::string_view sign, std::string_view text) {
    Forces.push_back(WriteFact(sign, text));
}

void TMapHint::Warn(std::string_view sign, std::string_view text) {
    Warnings.push_back(Concat(Picture(Concat("Warning_", sign, ".png")), "  ",
                              ColorWrap(Capitalised(text), InkWarningColor, colToolTip)));
}

void TMapHint::Show(TListThings& list, const std::function<Lines()>& getDetails) const {
    Lines lines{Head};
    const auto add = [&lines](const Lines& part) {
        if (part.empty()) return;
        lines.push_back(Picture(HintRulePicture));
        lines.insert(lines.end(), part.begin(), part.end());
    };
    Lines shown(Facts.begin(), Facts.begin() + std::clamp(MostFacts - CountOf(Warnings), 0, CountOf(Facts)));
    shown.insert(shown.end(), Forces.begin(), Forces.end());
    shown.insert(shown.end(), Warnings.begin(), Warnings.end());
    add(shown);
    if (getDetails && WantsDetails()) {
        Lines small;
        for (const std::string& detail : getDetails())
            if (!Trim(detail).empty()) small.push_back(InFont(WithoutColors(detail), Font::Text));
        add(small);
    }
    ShowDelayedToolTip(list, lines, true);
}
