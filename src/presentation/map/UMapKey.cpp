// The card beside the map that says what its colours mean.
#include "commands/states/UGameStates.h"
#include "commands/states/UWindowRegistry.h"
#include "drawing/UHintCard.h"
#include "drawing/UPalette.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/UFontNames.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/display/UShortTexts.h"
#include "foundation/texts/ULocalize.h"
#include "gui/UFrontEnd.h"
#include "presentation/map/URegionOverlay.h"
#include "settings/UInterfaceSettings.h"

namespace {

constexpr int MostRows = 14;
constexpr TPoint Swatch{26, 16};
constexpr int SignSize = 20;

/// As a wash of that colour looks on the map.
TColor Washed(TColor ground, TColor color) {
    const TColorParts paper = SplitRGBA(ground), ink = SplitRGBA(ThinWash(color));
    const auto wash = [&](int below, int channel) { return below * (255 - (255 - channel) * ink.Alpha / 255) / 255; };
    return MakeRGBA(wash(paper.Red, ink.Red), wash(paper.Green, ink.Green), wash(paper.Blue, ink.Blue), 255);
}

/// As paint of that colour looks on the map.
TColor Painted(TColor ground, TColor color) {
    const int percent = SplitRGBA(ThinWash(color)).Alpha * 100 / 255;
    return Mix(color | MakeRGBA(0, 0, 0, 255), percent, ground, 100 - percent);
}

void AddSwatch(TThing& card, int x, int y, TColor color, TColor ground, bool isStriped) {
    constexpr int stripe = 5;
    card.AddRectangle(x, y, Swatch.X, Swatch.Y, InkColor, Washed(ground, isStriped ? 0 : color));
    for (int left = stripe; isStriped && left < Swatch.X - 1; left += 2 * stripe)
        card.AddRectangle(x + left, y + 1, std::min(stripe, Swatch.X - 1 - left), Swatch.Y - 2, colTransparent,
                          Washed(ground, color));
}

/// Below the bars at the right edge, or beside the window that stands there. Where the overlays have a panel of their
/// own, beside that.
TPoint FindPlace(int width, int height) {
    constexpr int gap = 8, belowBars = 96;
    const TFrontEndDef* overlays = inoUseNewWindowsCW ? nullptr : FrontEnds.GetFED("MAPFRAME", false);
    if (overlays && overlays->Visible) {
        constexpr int toTabs = 4; // those of the selected forces begin a little above its lower edge
        return {overlays->X + overlays->GetWidth() + gap, overlays->Y + overlays->GetHeight() - toTabs - gap - height};
    }
    int right = RenderInfos.ScreenWidth;
    for (const TGameState state : {stGUIInspector, stMPStatusWin}) {
        const TZekMainForm* form = Windows.FindOpenForm(state);
        if (form && form->AbsoluteY < belowBars + height) right = std::min(right, form->AbsoluteX);
    }
    return {right - (right < RenderInfos.ScreenWidth ? gap : 0) - width, belowBars};
}

/// Of the window that stands below the card at the same edge: both are as wide.
int GetWidthBelow() {
    const TZekMainForm* form = Windows.FindOpenForm(stGUIInspector);
    const bool isAtEdge = form && form->AbsoluteX + form->Width >= RenderInfos.ScreenWidth;
    return isAtEdge && form->BackImage != NoPicture ? form->Width : 0;
}

/// Those of the map are larger there.
void AddSign(TThing& card, TPoint middle, const std::string& picture) {
    const int width = PictureWidth(picture),
              scale = width > SignSize ? MulDiv(NaturalSize, SignSize, width) : NaturalSize;
    const int size = width * scale / NaturalSize;
    card.AddImage(picture, middle.X - size / 2, middle.Y - size / 2, {.Scale = scale});
}

struct TRow {
    std::string Text;
    TColor Color = 0, Ground = 0;
    bool IsStriped = false;
    std::string Sign;       ///< in place of a colour
    bool IsRemark = false;  ///< has neither
    bool IsHeading = false; ///< nor has this
    bool IsRest = false;    ///< goes on with the text above it
};
enum class WithSwatches { No, Yes };

/// A long text goes on in rows of its own.
void AddRows(std::vector<TRow>& rows, TRow row) {
    const int widest = GetWidthBelow() > 0 ? 200 : 240;
    for (const std::string& line : WrapSentence(row.Text, Font::Text, widest)) {
        row.Text = line;
        rows.push_back(row);
        row.IsRest = true;
    }
}

/// Gives its place on the screen.
TRect DrawCard(TListThings& list, const std::string& title, const std::vector<TRow>& rows, WithSwatches swatches) {
    constexpr int margin = 12, rowHeight = 22, besideSwatch = 8;
    constexpr std::string_view titleFont = HintHeadingFontID, font = Font::Text;
    const int indent = swatches == WithSwatches::Yes ? Swatch.X + besideSwatch : 0;
    int width = TextWidthByFont(title, titleFont);
    for (const TRow& row : rows)
        width = std::max(width, row.IsRemark    ? TextWidthByFont(row.Text, Font::Note)
                                : row.IsHeading ? TextWidthByFont(row.Text, titleFont)
                                                : indent + TextWidthByFont(row.Text, font));
    width = std::max(width + 2 * margin, GetWidthBelow());
    const int height = margin + rowHeight * (CountOf(rows) + 1) + margin / 2;
    const TPoint place = FindPlace(width, height);
    TGameElt& card = AddPlainGameElt(list, Level::FirstOnScreen, place.X, place.Y, NoPicture);
    AddCard(card, width, height, CardRimColor, CardColor);
    card.AddText(title, titleFont, margin, margin - 4, colParchment);
    int y = margin + rowHeight;
    for (const TRow& row : rows) {
        if (!row.Sign.empty())
            AddSign(card, {margin + Swatch.X / 2, y + Swatch.Y / 2}, row.Sign);
        else if (swatches == WithSwatches::Yes && !row.IsRemark && !row.IsHeading && !row.IsRest)
            AddSwatch(card, margin, y, row.Color, row.Ground, row.IsStriped);
        const int textTop = y + (Swatch.Y - FontHeightById(font)) / 2;
        if (row.IsRemark)
            card.AddText(row.Text, Font::Note, margin, textTop, MutedColor);
        else if (row.IsHeading)
            card.AddText(row.Text, titleFont, margin, y + (Swatch.Y - FontHeightById(titleFont)) / 2, colParchment);
        else
            card.AddText(row.Text, font, margin + indent, textTop, PanelTextColor);
        y += rowHeight;
    }
    const auto onScreen = [&](int length) { return MulDiv(length, card.Zoom, NaturalSize); };
    return {onScreen(place.X), onScreen(place.Y), onScreen(place.X + width), onScreen(place.Y + height)};
}

} // namespace

void TMapKey::Note(const TFill& fill) {
    constexpr TColor sea = MakeRGBA(152, 184, 180, 255);
    const bool isStriped = fill.IsStriped && fill.SecondMeaning == NoUID; // else each stripe has a row of its own
    const auto note = [&](int meaning, TColor color) {
        if (meaning == NoUID) return;
        const TColor ground = fill.IsOfSea ? sea : Theme.Ground ? Theme.Ground(meaning) : LandColor;
        const TTint tint = fill.IsPaint ? TTint{0, Painted(ground, color)} : TTint{color, ground};
        Colors.try_emplace(meaning, tint).first->second.IsStriped &= isStriped;
    };
    const TColor first = fill.InKey != 0 ? fill.InKey : fill.Color;
    note(fill.Meaning, first);
    note(fill.SecondMeaning, fill.Second);
    if (fill.IsStriped && !Stripes) Stripes = first;
}

std::string TMapKey::GetName(int meaning) const {
    return Theme.Name ? Theme.Name(meaning) : GetLocalString(Concat(Theme.Names, meaning));
}

void TMapKey::Draw(TListThings& list, const std::string& title, const std::vector<TSignInKey>& signs) const {
    if (!Theme.Name && Theme.Names.empty()) return;
    std::vector<TRow> rows;
    for (const auto& [meaning, tint] : Colors)
        if (CountOf(rows) < MostRows) AddRows(rows, {GetName(meaning), tint.Color, tint.Ground, tint.IsStriped});
    if (Stripes && !Theme.Stripes.empty()) rows.push_back({GetLocalString(Theme.Stripes), *Stripes, LandColor, true});
    if (!rows.empty() && !signs.empty() && CountOf(rows) < MostRows - 1)
        rows.push_back({.Text = GetLocalString("strMapKeySigns"), .IsHeading = true});
    for (const auto& [picture, name] : signs)
        if (CountOf(rows) < MostRows) rows.push_back({.Text = name, .Sign = picture});
    const bool isEmpty = rows.empty();
    if (isEmpty) rows.push_back({GetLocalString("strMapKeyNothing")});
    DrawCard(list, title, rows, isEmpty ? WithSwatches::No : WithSwatches::Yes);
}

TRect DrawKeyOfSigns(TListThings& list, const std::string& title, const std::vector<TSignInKey>& signs) {
    std::vector<TRow> rows;
    for (const auto& [picture, name] : signs)
        rows.push_back({.Text = name, .Sign = picture, .IsRemark = picture.empty()});
    return DrawCard(list, title, rows, WithSwatches::Yes);
}
