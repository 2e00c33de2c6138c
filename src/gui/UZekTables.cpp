// Grids, drop-down lists and pie charts.
#include "gui/UZekTables.h"

#include "foundation/display/URenderInfos.h"
#include "foundation/display/UShortTexts.h"
#include "foundation/lists/UUIDs.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/ULocalize.h"
#include "gui/UZekMainForm.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

/// Of "Middle class: 12%" the name gives way, not the number.
std::string FitLabel(std::string_view label, std::string_view fontID, int limit) {
    const std::size_t nameEnd = std::min(label.rfind(": "), label.size());
    const std::string_view number = label.substr(nameEnd);
    return ShortenName(label.substr(0, nameEnd), fontID, limit - TextWidthByFont(number, fontID)) + std::string(number);
}

} // namespace

// --- String grid

void TZekStringGrid::ReadKey(std::string_view key, std::string_view value) {
    constexpr int MostLines = 100;
    if (key == "bgtexture")
        SetBgTexture(value);
    else if (key == "bgheadtexture")
        SetBgHeadTexture(value);
    else if (key == "text")
        Text = value;
    else if (key == "headers")
        Headers = value == "True";
    else if (key == "fillsdown")
        FillsDown = value == "True";
    else if (key == "colcount")
        ColCount = Clamp(SafeStrToInt(value), 0, MostLines);
    else if (key == "rowcount")
        RowCount = Clamp(SafeStrToInt(value), 0, MostLines);
    else if (key == "defaultcolwidth")
        DefaultColWidth = ReadMeasure(value);
    else if (key == "defaultrowheight")
        DefaultRowHeight = ReadMeasure(value);
    else if (key == "gridlinewidth")
        GridLineWidth = SafeStrToInt(value);
    else if (key == "fontid")
        FontID = value;
    else if (key == "fontcolor")
        FontColor = StrToRGBA(value);
    else if (key == "cellalign")
        CellAlign = StrToAlignment(value);
    else if (key == "celllayout")
        CellLayout = StrToLayout(value);
    else
        TZekDxComponent::ReadKey(key, value);
}

void TZekStringGrid::FinishReading() {
    BuildCells();
}

TZekStringGrid::TCell* TZekStringGrid::GetCell(int row, int column) {
    const bool exists = row >= 0 && row < RowCount && column >= 0 && column < ColCount;
    return exists ? &Cells[row * ColCount + column] : nullptr;
}

void TZekStringGrid::SetText(std::string_view text) {
    Text = text;
    BuildCells();
}

void TZekStringGrid::BuildCells() {
    Cells.resize(RowCount * ColCount);
    const auto lines = SplitLines(Text);
    const bool isFilled = lines.size() >= Cells.size();
    for (std::size_t i = 0; i < Cells.size(); ++i) {
        if (Cells[i].UID == NoUID) Cells[i].UID = MakeSystemUID();
        Cells[i].Label.reset();
        Cells[i].Image.reset();
        if (isFilled) FillCell(Cells[i], lines[FillsDown ? i % ColCount * RowCount + i / ColCount : i]);
    }
}

void TZekStringGrid::FillCell(TCell& cell, std::string_view text) {
    if (text.starts_with('@')) {
        const std::string picture = RemoveChar(text, '@');
        cell.Image = std::make_unique<TZekImage>();
        cell.Image->LevelOffset = 2;
        cell.Image->SetImage(GetField(picture, 1));
        cell.Hint = GetField(picture, 2);
        return;
    }
    cell.Label = std::make_unique<TZekLabel>();
    cell.Label->FontID = FontID;
    cell.Label->FontColor = FontColor;
    cell.Label->MultiLines = true;
    cell.Label->Alignment = CellAlign;
    cell.Label->Layout = CellLayout;
    cell.Label->Width = cell.Label->DesignWidth = GetWidth(cell);
    cell.Label->SetCaption(text);
}

int TZekStringGrid::GetWidth(const TCell& cell) const {
    return cell.Width == 0 ? DefaultColWidth : cell.Width;
}

int TZekStringGrid::GetColumnX(int column) const {
    int x = 0;
    for (int i = 0; i < column && RowCount > 0; ++i) x += GetWidth(Cells[i]);
    return x;
}

// --- Its textures

void TZekStringGrid::TakeTexture(std::string& texture, const std::string& other, std::string_view name,
                                 std::string_view operation) {
    texture = name.empty() ? NoPicture : name;
    if (texture == NoPicture) return;
    const int width = PictureWidth(texture), height = PictureHeight(texture);
    if (other == NoPicture) {
        DefaultColWidth = width;
        DefaultRowHeight = height;
    } else if (width != DefaultColWidth || height != DefaultRowHeight) {
        LogMsg({operation, "Incorrect Image Size !"}, Error);
    }
}

void TZekStringGrid::SetBgTexture(std::string_view name) {
    TakeTexture(BgTexture, BgHeadTexture, name, "TZekStringGrid.SetBgTexture");
}

void TZekStringGrid::SetBgHeadTexture(std::string_view name) {
    if (Headers) TakeTexture(BgHeadTexture, BgTexture, name, "TZekStringGrid.SetBgHeadTexture");
}

bool TZekStringGrid::IsTextured() const {
    return BgTexture != NoPicture && (!Headers || BgHeadTexture != NoPicture);
}

// --- Drawing it

void TZekStringGrid::Export(TListThings& list) {
    if (const std::string* slot = GetDatasetText(); slot && *slot != Text) SetText(*slot);
    CalcAbsolutePos();
    TThing& thing = TakeThing(list);
    if (GridLineWidth > 0) DrawLines(thing);
    if (IsTextured()) DrawTextures(thing);
    for (int row = 0; row < RowCount; ++row)
        for (int column = 0; column < ColCount; ++column) DrawCell(row, column, list);
    if (RenderInfos.HoveredThingUID == GetFormUID() && IsMouseInside()) ShowHint(list, Hint);
}

void TZekStringGrid::DrawLines(TThing& thing) const {
    const int left = AbsoluteX - thing.X, top = AbsoluteY - thing.Y;
    for (int column = 0; column <= ColCount; ++column) {
        const int x = left + GetColumnX(column);
        thing.AddLine(x, top, x, top + Height, FontColor);
    }
    for (int row = 0; row <= RowCount; ++row) {
        const int y = top + row * DefaultRowHeight;
        thing.AddLine(left, y, left + Width, y, FontColor);
    }
}

void TZekStringGrid::DrawTextures(TThing& thing) const {
    for (int i = 0; i < CountOf(Cells); ++i) {
        const int row = i / ColCount, column = i % ColCount;
        const bool isHead = Headers && (row == 0 || column == 0);
        thing.AddImage(isHead ? BgHeadTexture : BgTexture, AbsoluteX - thing.X + column * DefaultColWidth,
                       AbsoluteY - thing.Y + row * DefaultRowHeight, {.HasEvent = true, .UID = Cells[i].UID});
    }
}

void TZekStringGrid::CheckMouse(TCell& cell, TListThings& list) {
    const auto raise = [&](const TCellEvent& event) {
        if (const TCellEvent handler = event) handler(*this, cell);
    };
    const bool over = RenderInfos.HoveredUID == cell.UID;
    const bool held = RenderInfos.LeftDown || RenderInfos.RightDown;
    if (over && held && RenderInfos.PressedUID == cell.UID) {
        const bool isClick = !std::exchange(cell.Latched, true);
        raise(cell.OnPress);
        if (isClick) raise(cell.OnClick);
    } else {
        cell.Latched = cell.Latched && held;
        raise(cell.OnRelease);
    }
    if (over) ShowHint(list, cell.Hint);
}

void TZekStringGrid::DrawCell(int row, int column, TListThings& list) {
    TCell& cell = *GetCell(row, column);
    const int left = GetColumnX(column), top = row * DefaultRowHeight;
    if (!cell.Image) {
        if (IsTextured()) CheckMouse(cell, list);
        if (!cell.Label) return;
        cell.Label->Left = left;
        cell.Label->Top = top + 1;
        cell.Label->Height = cell.Height == 0 ? DefaultRowHeight : cell.Height;
        DrawPart(*cell.Label, list);
        return;
    }
    TZekImage& image = *cell.Image;
    const int freeWidth = GetWidth(cell) - image.Width, freeHeight = DefaultRowHeight - image.Height;
    image.Left = left + (CellAlign == TAlignment::Left    ? 0
                         : CellAlign == TAlignment::Right ? freeWidth
                                                          : freeWidth / 2);
    image.Top = top + (CellLayout == TLayout::Top ? 0 : CellLayout == TLayout::Bottom ? freeHeight : freeHeight / 2);
    image.Tag = cell.Tag;
    image.Hint = cell.Hint;
    if (cell.OnClick && !image.OnClick) image.OnClick = [this, &cell](TZekDxComponent&) { cell.OnClick(*this, cell); };
    DrawPart(image, list);
}

// --- Combo box

TZekComboBox::TZekComboBox() : FieldUID(MakeSystemUID()) {}

void TZekComboBox::ReadKey(std::string_view key, std::string_view value) {
    if (key == "charcase")
        CharCase = value == "ecUpperCase" ? Cases::Upper : value == "ecLowerCase" ? Cases::Lower : Cases::Normal;
    else if (key == "arrowside")
        ArrowOnLeft = value == "asLeft";
    else if (key == "fontid")
        FontID = value;
    else if (key == "fontcolor")
        FontColor = StrToRGBA(value);
    else
        TZekDxComponent::ReadKey(key, value);
}

void TZekComboBox::SetTextures(TTextures textures) {
    Textures = std::move(textures);
    const auto& [top, dropDown, down, grayedDown, up, selection] = Textures;
    IsComplete = std::ranges::none_of(std::array{&top, &dropDown, &down, &grayedDown, &up, &selection},
                                      [](const std::string* name) { return name->empty() || *name == NoPicture; });
    if (!IsComplete) return;
    Width = PictureWidth(top) + PictureWidth(down);
    Height = PictureHeight(top);
}

std::string TZekComboBox::GetShownText(int width) const {
    if (!IsIndexOf(ItemIndex, Items)) return {};
    const std::string text = FitTextToWidth(Items[ItemIndex], FontID, width);
    if (CharCase == Cases::Normal) return text;
    return CharCase == Cases::Upper ? UpperCase(text) : LowerCase(text);
}

void TZekComboBox::Export(TListThings& list) {
    if (!IsComplete) {
        LogMsg({"TZekComboBox.Draw", "Missing Texture definition"}, Error);
        return;
    }
    SetMouseOver(RenderInfos.HoveredUID == FieldUID);
    CalcAbsolutePos();
    TThing& thing = TakeThing(list);
    const int x = AbsoluteX - thing.X, y = AbsoluteY - thing.Y;
    const int arrowWidth = PictureWidth(Textures.UpArrow);
    const int fieldX = ArrowOnLeft ? x + arrowWidth : x, arrowX = ArrowOnLeft ? x : x + Width - arrowWidth;

    const TThing::Image seen{.HasEvent = true, .UID = FieldUID};
    const bool hasChoice = Items.size() > 1;
    thing.AddImage(Textures.BgTop, fieldX, y, hasChoice ? seen : TThing::Image());
    thing.AddImage(hasChoice ? Textures.DownArrow : Textures.GrayedDownArrow, arrowX, y, seen);
    thing.AddText(GetShownText(Width - arrowWidth), FontID, fieldX + 1, y + 1, FontColor);
}

// --- Chart

TZekChart::TZekChart() : ChartUID(MakeSystemUID()) {}

void TZekChart::ReadKey(std::string_view key, std::string_view value) {
    constexpr int FewestTriangles = 3, MostTriangles = 1000;
    if (key == "edgecolor")
        EdgeColor = StrToRGBA(value);
    else if (key == "edgewidth")
        EdgeWidth = ReadMeasure(value);
    else if (key == "trianglescount")
        TrianglesCount = Clamp(SafeStrToInt(value), FewestTriangles, MostTriangles);
    else if (key == "piesize")
        PieSize = ReadMeasure(value);
    else if (key == "barheight")
        BarHeight = ReadMeasure(value);
    else if (key == "fontid")
        LegendFontID = value;
    else if (key == "fontcolor")
        LegendColor = StrToRGBA(value);
    else
        TZekDxComponent::ReadKey(key, value);
}

void TZekChart::ReadItems() {
    Items.clear();
    for (const std::string_view line : SplitLines(Text)) {
        TItem item{.Value = GetIntField(line, 1, '*')};
        if (CountFields(line, '*') >= 2) {
            item.Color = StrToRGBA(GetField(line, 2, '*'));
            item.Label = GetField(line, 3, '*');
        }
        if (item.Value > 0) Items.push_back(std::move(item));
    }
    Slices = Items;
    std::ranges::stable_sort(Slices, {}, &TItem::Value);
}

const TZekChart::TItem* TZekChart::GetItemUnderMouse() const {
    const int radius = GetRadius();
    const TPoint mouse = GetMouse();
    const double across = AbsoluteX + radius - mouse.X, down = AbsoluteY + radius - mouse.Y;
    double turn = std::atan2(down, across) / (2 * std::numbers::pi);
    if (turn < 0) turn += 1;
    double end = 0;
    for (const TItem& item : Slices)
        if ((end += item.Value / 100.0) >= turn) return &item;
    return nullptr;
}

int TZekChart::GetRadius() const {
    return (PieSize > 0 ? PieSize : std::min(Width, Height)) / 2;
}

void TZekChart::DrawLegend(TThing& thing) const {
    constexpr int square = 9, gap = 5;
    const int lineHeight = LineStepById(LegendFontID);
    int y = 2 * GetRadius() + gap;
    for (const TItem& item : Items) {
        thing.AddRectangle(0, y + (lineHeight - square) / 2, square, square, LegendColor, item.Color);
        thing.AddText(FitLabel(GetLocalString(item.Label), LegendFontID, Width - square - gap), LegendFontID,
                      square + gap, y, LegendColor);
        y += lineHeight;
    }
}

void TZekChart::DrawBar(TThing& thing) const {
    constexpr int square = 9, gap = 5, between = 14;
    const int lineHeight = LineStepById(LegendFontID), textTop = (BarHeight - lineHeight) / 2;
    int sum = 0, noteX = 0;
    for (const TItem& item : Items) {
        const int left = Width * std::min(sum, 100) / 100;
        sum += item.Value;
        const int width = Width * std::min(sum, 100) / 100 - left;
        thing.AddRectangle(left, 0, width, BarHeight, LegendColor, item.Color);
        const std::string label = GetLocalString(item.Label);
        const int length = TextWidthByFont(label, LegendFontID);
        if (length + 2 * gap <= width) {
            const auto [red, green, blue, alpha] = SplitRGBA(item.Color);
            const bool isDark = 3 * red + 6 * green + blue < 10 * 128;
            thing.AddText(label, LegendFontID, left + gap, textTop, isDark ? colWhite : LegendColor);
            continue;
        }
        const int noteY = BarHeight + 2;
        thing.AddRectangle(noteX, noteY + (lineHeight - square) / 2, square, square, LegendColor, item.Color);
        thing.AddText(label, LegendFontID, noteX + square + gap, noteY, LegendColor);
        noteX += square + gap + length + between;
    }
}

void TZekChart::Export(TListThings& list) {
    if (const std::string* slot = GetDatasetText(); slot && *slot != Text) {
        Text = *slot;
        ReadItems();
    }
    if (Items.empty()) return;
    CalcAbsolutePos();
    if (BarHeight > 0) {
        TThing& bar = AddOwnThing(list, {.UID = GetFormUID()});
        DrawBar(bar);
        return SetThing(bar);
    }

    TDrawPie pie{.Radius = GetRadius(), .Edge = EdgeColor, .EdgeWidth = EdgeWidth, .Triangles = TrianglesCount};
    for (const TItem& item : Slices) pie.Slices.push_back({item.Color, item.Value / 100.0});
    TThing& thing = AddOwnThing(list, {.UID = ChartUID, .Pickable = true});
    thing.AddPieChart(ChartUID, pie.Radius, pie.Radius, std::move(pie));
    if (!LegendFontID.empty()) DrawLegend(thing);
    SetThing(thing);

    if (RenderInfos.HoveredUID != ChartUID) return;
    if (const TItem* item = GetItemUnderMouse()) ShowHint(list, GetLocalString(item->Label));
}
