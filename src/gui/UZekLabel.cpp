// Labels: reading, wrapping and drawing them. The places of the letters are worked out when the text or the look
// changes; a frame only draws them.
#include "gui/UZekLabel.h"

#include "drawing/UHintCard.h"
#include "drawing/UPalette.h"
#include "foundation/UGuard.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UNumerals.h"

#include <algorithm>

namespace {

/// Begins and ends a control code, and marks a number in a plain text.
constexpr char Mark = '@';
constexpr std::string_view WordEnds = " -_"; ///< the later ones count in texts without the earlier ones
constexpr int PulsePeriod = 25;              ///< frames
constexpr int PulsingLine = 2;               ///< pixels
constexpr int RaisedBy = 2;                  ///< pixels
constexpr int ColumnGap = 20;                ///< pixels
constexpr int MostParagraphGap = 6;          ///< pixels

/// Calls text(run) and code(key, value) in turn. The key is in lower case. False when the last code has no end.
template <class TakeText, class TakeCode>
bool SplitCodes(std::string_view line, TakeText&& text, TakeCode&& code) {
    while (true) {
        const std::size_t begin = line.find(Mark);
        text(line.substr(0, begin));
        if (begin == line.npos) return true;
        line.remove_prefix(begin + 1);
        const std::size_t end = line.find(Mark);
        const std::string_view block = end == line.npos ? SubText(line, 1, CountOf(line) - 1) : line.substr(0, end);
        const std::size_t equals = block.find('=');
        if (equals != block.npos) code(LowerCase(Trim(block.substr(0, equals))), Trim(block.substr(equals + 1)));
        if (end == line.npos) return false;
        line.remove_prefix(end + 1);
    }
}

/// Where the line may be broken. Blanks inside a control code are no word's end.
std::vector<std::size_t> FindBreaks(std::string_view line, bool hasCodes) {
    std::vector<std::size_t> breaks;
    const std::size_t firstWord = line.find_first_not_of(' ');
    for (const char wordEnd : WordEnds) {
        if (wordEnd != ' ' && ContainsText(line, "@image=")) break;
        bool inCode = false;
        for (std::size_t i = firstWord; i < line.size(); ++i) {
            if (hasCodes && line[i] == Mark) inCode = !inCode;
            if (line[i] == wordEnd && !inCode) breaks.push_back(i);
        }
        if (!breaks.empty()) break;
    }
    return breaks;
}

/// "20." is lost in a line of its own.
bool IsLoneNumber(std::string_view words) {
    return words.find_first_of("0123456789") != words.npos && words.find_first_not_of(" +-.,%0123456789") == words.npos;
}

TColor GetPulse() {
    return TrianglePercent(RenderInfos.FrameCounter, PulsePeriod) * 255 / 100;
}

} // namespace

TAlignment StrToAlignment(std::string_view name) {
    if (name == "taRightJustify") return TAlignment::Right;
    return name == "taCenter" ? TAlignment::Center : TAlignment::Left;
}

TLayout StrToLayout(std::string_view name) {
    if (name == "tlCenter") return TLayout::Center;
    return name == "tlBottom" ? TLayout::Bottom : TLayout::Top;
}

// --- Reading

void TZekLabel::ReadKey(std::string_view key, std::string_view value) {
    if (key == "fontid")
        FontID = value;
    else if (key == "fontcolor")
        FontColor = StrToRGBA(value);
    else if (key == "caption")
        Text = value;
    else if (key == "alignment")
        Alignment = StrToAlignment(value);
    else if (key == "layout")
        Layout = StrToLayout(value);
    else if (key == "multilines")
        MultiLines = value == "True";
    else if (key == "shadow")
        Shadow = value == "True";
    else if (key == "emboss")
        Emboss = value == "True";
    else if (key == "advtext")
        AdvText = value == "True";
    else if (key == "font.name")
        OwnFont.Face = value;
    else if (key == "font.height")
        OwnFont.Size = ReadMeasure(value);
    else if (key == "font.style")
        OwnFont.Style = StyleFromText(value);
    else if (key == "font.charset")
        OwnFont.Charset = CharsetFromName(value);
    else
        TZekDxComponent::ReadKey(key, value);
}

void TZekLabel::FinishReading() {
    if (Text.starts_with('$')) Text = GetLocalString(Text);
    if (FontID.empty() || FontID == "-1") FontID = std::to_string(Fonts.Add(OwnFont));
    DesignWidth = Width;
}

// --- Laying out

void TZekLabel::SetCaption(std::string_view text) {
    if (Text != text) {
        Text = text;
        Changed = true;
    }
    LayOutIfChanged();
}

int TZekLabel::GetTextWidth() {
    LayOutIfChanged();
    return Width + (CountOf(ShownLines) - 1) / LinesOfColumn * (Width + ColumnGap);
}

int TZekLabel::GetTextHeight() {
    LayOutIfChanged();
    return TextHeight + LinesOfColumn * LineSpacing;
}

const Lines& TZekLabel::GetShownLines() {
    LayOutIfChanged();
    return ShownLines;
}

TZekLabel::TLook TZekLabel::GetLook() const {
    return {FontID,    Width,      MaximumWidth, MostHeight, DesignWidth, RaisedFontID,
            Alignment, MultiLines, Wrapping,     AdvText,    NoHighlight};
}

void TZekLabel::LayOutIfChanged() {
    if (!Changed && LaidOut == GetLook()) return;
    const ScopedValue zoom(TextZoom, GetZoom());
    ShownLines = Wrap();
    if (!MultiLines) ShownLines.resize(1);
    LinesOfColumn = CountLinesOfColumn();
    Runs.clear();
    TextHeight = 0;
    if (AdvText)
        LabelAddAdvTextBlock();
    else
        AddTextBlock();
    LaidOut = GetLook();
    Changed = false;
}

int TZekLabel::GetLineWidth(std::string_view line) const {
    if (!AdvText) return TextWidthByFont(NoHighlight ? std::string(line) : RemoveChar(line, Mark), FontID);
    int width = 0;
    std::string fontID = FontID;
    SplitCodes(
        line, [&](std::string_view text) { width += TextWidthByFont(text, fontID); },
        [&](std::string_view key, std::string_view value) {
            if (key == "image") width += PictureWidth(value);
            if (key == "fontid") fontID = value;
        });
    return width;
}

Lines TZekLabel::Wrap() {
    Lines lines;
    const std::string text = ReplaceEach(Text, "\xA7", "\n");
    for (std::string_view line : SplitLines(text)) lines.emplace_back(TrimRight(line));
    if (lines.empty()) lines.emplace_back();

    Starts.assign(lines.size(), {});
    int widest = 0;
    for (std::size_t i = 0; i < lines.size(); ++i) {
        const int indent = Starts[i].Indent, width = indent + GetLineWidth(lines[i]);
        widest = std::max(widest, width);
        if (width > Width && MaximumWidth > Width) Width = std::min(width, MaximumWidth);
        if (width <= Width || !Wrapping) continue;
        std::string rest = BreakLine(lines[i], Width - indent);
        if (rest.empty()) continue;
        lines.insert(lines.begin() + i + 1, std::move(rest));
        Starts.insert(Starts.begin() + i + 1, {true, Starts[i].IsWrapped ? indent : GetIndent(lines[i])});
    }
    if (widest < Width) Width = std::min(Width, std::max(DesignWidth, widest));
    return lines;
}

/// What goes on after a line that begins with blanks, or with a sign and blanks, stands below its words.
int TZekLabel::GetIndent(std::string_view line) const {
    if (!AdvText || Alignment != TAlignment::Left) return 0;
    std::size_t blanks = 0;
    while (line.substr(blanks).starts_with(Mark)) {
        const std::size_t end = line.find(Mark, blanks + 1);
        if (end == line.npos) return 0;
        blanks = end + 1;
    }
    const std::size_t words = line.find_first_not_of(' ', blanks);
    return words == blanks || words == line.npos ? 0 : GetLineWidth(line.substr(0, words));
}

/// Pages that are nearly full have less of it.
int TZekLabel::GetParagraphGap() const {
    if (!HasParagraphs) return 0;
    const int paragraphs = static_cast<int>(std::ranges::count(Starts, false, &TStart::IsWrapped));
    const int room = Height - CountOf(ShownLines) * LineStepById(FontID);
    return std::clamp(room / std::max(paragraphs - 1, 1), 0, MostParagraphGap);
}

/// All columns are about as long.
int TZekLabel::CountLinesOfColumn() const {
    const int lines = CountOf(ShownLines), height = lines * LineStepById(FontID);
    const int columns = MostHeight > 0 ? (height - 1) / MostHeight + 1 : 1;
    return (lines - 1) / columns + 1;
}

std::string TZekLabel::BreakLine(std::string& line, int room) const {
    const std::vector<std::size_t> breaks = FindBreaks(line, AdvText);
    const auto tooLong = std::ranges::partition_point(
        breaks, [&](std::size_t end) { return GetLineWidth(std::string_view(line).substr(0, end)) <= room; });
    if (tooLong == breaks.begin()) return {};
    auto last = std::prev(tooLong);
    if (last != breaks.begin() && IsLoneNumber(std::string_view(line).substr(*last))) --last;
    const std::size_t end = *last;
    // Hyphens are lost when a line is broken at them.
    if (line[end] != ' ')
        for (const std::size_t wordEnd : breaks) line[wordEnd] = ' ';
    std::string rest(Trim(std::string_view(line).substr(end)));
    line = TrimRight(std::string_view(line).substr(0, end));
    return rest;
}

/// Puts the pieces of a text one after the other, and each finished line below the one before.
class TZekLabel::TWriter {
public:
    explicit TWriter(TZekLabel& label)
        : Look{.FontID = label.FontID}, Label(label), ParagraphGap(label.GetParagraphGap()) {
        StartLine();
    }

    void AddText(std::string_view text) {
        UseFont();
        if (text.empty()) return;
        const bool raised = Look.FontID == std::to_string(Label.RaisedFontID);
        Add(raised ? -RaisedBy : 0).Text = text;
        X += TextWidthByFont(text, Look.FontID);
    }

    void AddPicture(std::string_view name) {
        Add(0).Picture = name;
        X += PictureWidth(name);
    }

    /// What follows in this line ends at the right edge.
    void PushRight() { PushedFrom = Label.Runs.size(); }

    void EndLine() {
        UseFont();
        for (std::size_t i = PushedFrom; i < Label.Runs.size(); ++i) Label.Runs[i].X += Label.Width - (X - Left);
        PushedFrom = std::string::npos;
        int shift = 0;
        if (Label.Alignment == TAlignment::Right) shift = Label.Width - (X - Left);
        if (Label.Alignment == TAlignment::Center) shift = Label.Width / 2 - (X - Left) / 2;
        for (std::size_t i = LineStart; i < Label.Runs.size(); ++i) {
            TRun& run = Label.Runs[i];
            run.X += shift;
            if (run.Picture.empty()) run.Y += DropToBaseline(run.FontID);
        }
        LineStart = Label.Runs.size();
        TextHeight += Height;
        Label.TextHeight = std::max(Label.TextHeight, TextHeight);
        Y += Step;
        Height = Step = 0;
        if (++LinesDone == CountOf(Label.ShownLines)) return;
        if (LinesDone % Label.LinesOfColumn == 0)
            StartColumn();
        else if (!Label.Starts[LinesDone].IsWrapped) {
            Y += ParagraphGap;
            TextHeight += ParagraphGap;
        }
        StartLine();
    }

    TRun Look; ///< of the next pieces

private:
    void StartLine() { X = Left + Label.Starts[LinesDone].Indent; }

    void StartColumn() {
        Left += Label.Width + ColumnGap;
        Y = TextHeight = 0;
    }

    TRun& Add(int lower) {
        TRun& run = Label.Runs.emplace_back(Look);
        run.X = X;
        run.Y = Y + lower;
        return run;
    }

    /// Small letters stand on the line of the large ones.
    int DropToBaseline(std::string_view fontID) const { return (Height - LetterHeightById(fontID)) * 4 / 5; }

    void UseFont() {
        Height = std::max(Height, LetterHeightById(Look.FontID));
        Step = Label.CloseLines ? Height : std::max(Step, LineStepById(Look.FontID));
    }

    TZekLabel& Label;
    const int ParagraphGap;
    int X = 0, Y = 0;
    int Left = 0, TextHeight = 0, LinesDone = 0; ///< of the column; of all
    std::size_t LineStart = 0, PushedFrom = std::string::npos;
    int Height = 0, Step = 0; ///< of the tallest font in the line
};

void TZekLabel::AddTextBlock() {
    TWriter writer(*this);
    const bool highlighting = !NoHighlight && Contains(Text, Mark);
    bool marked = false;
    const auto write = [&](std::string_view part, bool isMarked) {
        writer.Look.Ink = isMarked ? TRun::Inks::Number : TRun::Inks::Text;
        writer.AddText(part);
    };
    for (const std::string& line : ShownLines) {
        if (highlighting)
            PartNumbers(line, marked, write);
        else
            writer.AddText(line);
        writer.EndLine();
    }
}

void TZekLabel::LabelAddAdvTextBlock() {
    TWriter writer(*this);
    const auto obey = [&](std::string_view key, std::string_view value) {
        if (key == "image")
            writer.AddPicture(LowerCase(value));
        else if (key == "fontid")
            writer.Look.FontID = value;
        else if (key == "shadow")
            writer.Look.Shadow = SameText(value, "on");
        else if (key == "emboss")
            writer.Look.Emboss = SameText(value, "on");
        else if (key == "align")
            writer.PushRight();
        else if (key == "color") {
            const bool isDefault = SameText(value, "coltooltip"), isNumber = SameText(value, "coltooltipnb");
            writer.Look.Ink = isDefault ? TRun::Inks::Text : TRun::Inks::Own;
            const TColor color = isNumber ? colToolTipNb : StrToRGBA(GetLocalString(value));
            writer.Look.Color = OnPaper ? InkOnPaper(color) : color;
        }
    };
    for (const std::string& line : ShownLines) {
        if (!SplitCodes(line, [&](std::string_view text) { writer.AddText(text); }, obey))
            LogMsg({"TZekLabel.LabelAddAdvTextBlock", "Unfinished control code in text", line});
        writer.EndLine();
    }
}

// --- Drawing

void TZekLabel::TakeDatasetText() {
    const std::string* slot = GetDatasetText();
    if (!slot || DatasetText == *slot) return;
    DatasetText = *slot;
    SetCaption(Contains(*slot, '$') ? GetLocalString(*slot) : *slot);
}

TColor TZekLabel::GetInk() const {
    if (PulseComponent == Pulse::None || PulseComponent == Pulse::Alpha) return FontColor;
    const int shift = 8 * (static_cast<int>(PulseComponent) - 1);
    return (FontColor & ~(0xFFu << shift)) | GetPulse() << shift;
}

/// Letters that fade could not be read half of the time, so a line below them does it in their place.
void TZekLabel::AddPulsingLine(TThing& block) const {
    const ScopedValue zoom(TextZoom, GetZoom());
    int left = Width, right = 0, bottom = 0;
    for (const TRun& run : Runs) {
        const std::size_t indent = run.Text.find_first_not_of(' '); // which makes room for a sign
        if (indent == std::string::npos) continue;
        left = std::min(left, run.X + TextWidthByFont(run.Text.substr(0, indent), run.FontID));
        right = std::max(right, run.X + TextWidthByFont(run.Text, run.FontID));
        bottom = std::max(bottom, run.Y + LetterHeightById(run.FontID));
    }
    const TColor color = LimitAlpha(FontColor, static_cast<int>(GetPulse()));
    for (int y = bottom; left < right && y < bottom + PulsingLine; ++y) block.AddLine(left, y, right, y, color);
}

void TZekLabel::Export(TListThings& list) {
    TakeDatasetText();
    LayOutIfChanged();
    if (Runs.empty() || TextHeight == 0) return;
    CalcAbsolutePos();
    if (!Hint.empty() && RenderInfos.HoveredThingUID == GetFormUID() && IsMouseInside()) ShowHint(list, Hint);
    if (Layout == TLayout::Center) AbsoluteY += Height / 2 - TextHeight / 2;
    if (Layout == TLayout::Bottom) AbsoluteY += Height - TextHeight;

    const int level = Layer + (LevelOffset == 0 ? 2 : LevelOffset + 1);
    if (Shadow || Emboss) DrawCopy(list, level - 1, Shadow ? colBlack : colWhite);
    TThing& block = AddPlainGameElt(list, level, AbsoluteX, AbsoluteY, NoPicture);
    SetThing(block);
    const TColor ink = GetInk();
    UnderHeading rule = UnderHeading::Yes;
    for (const TRun& run : Runs) {
        if (OnPaper && run.Picture == HintRulePicture) {
            AddHintRule(block, run.X, run.Y + PictureHeight(run.Picture) / 2, Width,
                        std::exchange(rule, UnderHeading::No));
            continue;
        }
        if (!run.Picture.empty()) {
            block.AddImage(run.Picture, run.X, run.Y);
            continue;
        }
        TColor color = run.Ink == TRun::Inks::Own ? run.Color : ink;
        if (run.Ink == TRun::Inks::Number) color = LimitAlpha(colToolTipNb | 0xFF000000, SplitRGBA(ink).Alpha);
        block.AddFormattedText(run.Text, run.FontID, run.X, run.Y, color, {run.Shadow, run.Emboss});
    }
    if (PulseComponent == Pulse::Alpha) AddPulsingLine(block);
}

void TZekLabel::DrawCopy(TListThings& list, int level, TColor color) const {
    TThing& copy = AddPlainGameElt(list, level, AbsoluteX + 1, AbsoluteY + 1, NoPicture);
    copy.Zoom = GetZoom();
    for (const TRun& run : Runs)
        if (run.Picture.empty()) copy.AddText(run.Text, run.FontID, run.X, run.Y, color);
}
