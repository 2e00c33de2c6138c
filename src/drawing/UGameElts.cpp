// Adding the elements of the game to a frame, and laying out blocks of text.
#include "drawing/UThing.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/UShortTexts.h"
#include "foundation/texts/UNumerals.h"
#include "foundation/texts/UText.h"

#include <algorithm>

namespace {

constexpr char Highlight = '@';
constexpr std::string_view BreakChars = " !,.:;?";
/// How far back from the wrap width a break is looked for.
constexpr int BreakReach = 20;

/// Where the line is cut: so many characters stay on it. 0 leaves it whole.
int BreakPosition(std::string_view text, int wrapWidth) {
    const int lowest = std::max(wrapWidth - BreakReach, 1);
    const auto isInNumber = [&](int position) { return text[position - 1] != ' ' && IsNumeric(text[position]); };
    for (int position = wrapWidth; position >= lowest; --position)
        if (Contains(BreakChars, text[position - 1]) && !isInNumber(position)) return position;
    return wrapWidth - BreakReach;
}

void WrapInto(Lines& lines, std::string_view text, int wrapWidth) {
    if (text.empty()) {
        lines.emplace_back(" ");
        return;
    }
    const bool canBreak = text.find_first_of(BreakChars) != text.npos;
    while (canBreak && CountOf(text) > wrapWidth) {
        const int position = BreakPosition(text, wrapWidth);
        if (position < 2) break;
        lines.emplace_back(text.substr(0, position));
        text = Trim(text.substr(position));
    }
    if (!text.empty()) lines.emplace_back(text);
}

Lines LayOut(const Lines& texts, const TTextBlockStruc& from) {
    Lines lines;
    for (const std::string& text : texts)
        for (std::string_view segment : Fields(text, BlockDelimiter, Collapse::No)) {
            if (from.Room > 0 && !Trim(segment).empty())
                std::ranges::copy(WrapSentence(segment, from.FontID, from.Room), std::back_inserter(lines));
            else
                WrapInto(lines, segment, from.WrapWidth);
        }
    return lines;
}

} // namespace

TGameElt& AddGameElt(TListThings& list, const TGameEltStruc& from) {
    TGameElt& elt = list.Add<TGameElt>({.X = from.X,
                                        .Y = from.Y,
                                        .UID = from.UID,
                                        .FrontEndUID = from.FrontEndUID,
                                        .Subspace = from.Subspace,
                                        .Angle = from.Facing,
                                        .Picture = std::string(from.Picture),
                                        .Level = from.Level,
                                        .AnimTick = from.AnimTick,
                                        .Pickable = from.Pickable,
                                        .Color = from.Color});
    elt.EltType = from.EltType;
    elt.Parent = from.Parent;
    elt.Supar = from.Supar;
    return elt;
}

TGameElt& AddPlainGameElt(TListThings& list, int level, int x, int y, std::string_view picture, TColor color,
                          int animTick, int facing) {
    return AddGameElt(
        list,
        {.Level = level, .X = x, .Y = y, .Picture = picture, .Facing = facing, .AnimTick = animTick, .Color = color});
}

TTextBlock AddTextBlock(TListThings& list, const Lines& texts, const TTextBlockStruc& from) {
    TGameElt& block = AddPlainGameElt(list, from.Level, from.X, from.Y, NoPicture);
    const bool highlighting =
        std::ranges::any_of(texts, [](const std::string& text) { return text.find(Highlight) != text.npos; });
    const Lines lines = LayOut(texts, from);

    std::vector<int> widths;
    for (const std::string& line : lines)
        widths.push_back(TextWidthByFont(highlighting ? RemoveChar(line, Highlight) : line, from.FontID));
    const int width = widths.empty() ? 0 : std::ranges::max(widths);

    const int lineHeight = LineStepById(from.FontID);
    for (int i = 0; i < CountOf(lines); ++i) {
        int x = 0;
        if (from.RightAlign) x = width - widths[i];
        // The middle of a centred line stands on the right edge of the block: callers place the block by that.
        if (from.Centre) x = width - widths[i] / 2;
        const auto write = [&](std::string_view part, bool isMarked) {
            const TColor color = LimitAlpha(isMarked ? colToolTipNb : from.Color, SplitRGBA(from.Color).Alpha);
            block.AddFormattedText(part, from.FontID, x, i * lineHeight, color, {from.Shadow, from.Emboss});
            x += TextWidthByFont(part, from.FontID);
        };
        bool marked = false;
        if (highlighting)
            PartNumbers(lines[i], marked, write);
        else
            write(lines[i], false);
    }
    return {block, width, CountOf(lines)};
}
