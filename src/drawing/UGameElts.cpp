// Adding the elements of the game to a frame, and laying out blocks of text.
#include "drawing/UThing.h"
#include "foundation/display/UFontHandler.h"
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
    for (int position = wrapWidth; position >= lowest; --position)
        if (Contains(BreakChars, text[position - 1])) return position;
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

Lines LayOut(const Lines& texts, int wrapWidth) {
    Lines lines;
    for (const std::string& text : texts)
        for (std::string_view segment : Fields(text, BlockDelimiter, Collapse::No)) WrapInto(lines, segment, wrapWidth);
    return lines;
}

/// Draws one line in runs: numbers, and what stands between them.
class RunWriter {
public:
    RunWriter(TThing& block, const TTextBlockStruc& look, int x, int y) : Block(block), Look(look), X(x), Y(y) {}

    void Write(std::string_view line) {
        for (char c : line) {
            if (c == Highlight) {
                Marked = true;
                continue;
            }
            const bool isThousands = c == ',' && Numeric && !Run.empty();
            const bool isNumeric = IsNumeric(c) || isThousands;
            if (!Run.empty() && isNumeric != Numeric) Flush();
            Numeric = isNumeric;
            Run += c;
        }
        if (!Run.empty()) Flush();
    }

private:
    void Flush() {
        const bool highlighted = Numeric && Marked;
        const TColor color = LimitAlpha(highlighted ? colToolTipNb : Look.Color, SplitRGBA(Look.Color).Alpha);
        Block.AddFormattedText(Run, Look.FontID, X, Y, color, {Look.Shadow, Look.Emboss});
        X += TextWidthByFont(Run, Look.FontID);
        if (Numeric) Marked = false;
        Run.clear();
    }

    TThing& Block;
    const TTextBlockStruc& Look;
    int X, Y;
    std::string Run;
    bool Numeric = false, Marked = false;
};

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
    const Lines lines = LayOut(texts, from.WrapWidth);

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
        if (highlighting)
            RunWriter(block, from, x, i * lineHeight).Write(lines[i]);
        else
            block.AddFormattedText(lines[i], from.FontID, x, i * lineHeight, from.Color, {from.Shadow, from.Emboss});
    }
    return {block, width, CountOf(lines)};
}
