// Grids, drop-down lists and pie charts.
#pragma once

#include "foundation/display/UFontNames.h"
#include "gui/UZekButton.h"

class TZekStringGrid : public TZekDxComponent {
public:
    struct TCell;
    using TCellEvent = std::function<void(TZekStringGrid&, TCell&)>;
    struct TCell {
        int UID = NoUID, Tag = -1;
        int Width = 0, Height = 0; ///< 0: the grid's
        std::string Hint;
        std::unique_ptr<TZekLabel> Label;
        std::unique_ptr<TZekImage> Image;
        TCellEvent OnClick, OnPress, OnRelease;
        bool Latched = false;
    };

    int GetColCount() const { return ColCount; }
    int GetRowCount() const { return RowCount; }
    /// Nothing outside the grid.
    TCell* GetCell(int row, int column);
    /// One line for each cell, row by row; "@picture|hint" is a picture. Too few lines leave the grid empty.
    void SetText(std::string_view text);
    void SetBgTexture(std::string_view name);
    void SetBgHeadTexture(std::string_view name);

    void ReadKey(std::string_view key, std::string_view value) override;
    void FinishReading() override;

protected:
    void Export(TListThings& list) override;

private:
    void BuildCells();
    void FillCell(TCell& cell, std::string_view text);
    void TakeTexture(std::string& texture, const std::string& other, std::string_view name, std::string_view operation);
    int GetWidth(const TCell& cell) const;
    int GetColumnX(int column) const;
    bool IsTextured() const;
    void DrawLines(TThing& thing) const;
    void DrawTextures(TThing& thing) const;
    void CheckMouse(TCell& cell, TListThings& list);
    void DrawCell(int row, int column, TListThings& list);

    std::string Text, FontID, BgTexture = std::string(NoPicture), BgHeadTexture = std::string(NoPicture);
    TColor FontColor = colBlack;
    int ColCount = 5, RowCount = 5, DefaultColWidth = 64, DefaultRowHeight = 24, GridLineWidth = 1;
    bool Headers = true, FillsDown = false; ///< column by column
    TAlignment CellAlign = TAlignment::Left;
    TLayout CellLayout = TLayout::Top;
    std::vector<TCell> Cells;
};

/// Shows the chosen item; its list stays closed.
class TZekComboBox : public TZekDxComponent {
public:
    TZekComboBox();

    int ItemIndex = -1;
    Lines Items;
    struct TTextures {
        std::string BgTop, BgDropDown, DownArrow, GrayedDownArrow, UpArrow, Selection;
    };
    /// All six are needed. The widget takes their size.
    void SetTextures(TTextures textures);

    void ReadKey(std::string_view key, std::string_view value) override;

protected:
    void Export(TListThings& list) override;

private:
    std::string GetShownText(int width) const;

    TTextures Textures;
    bool IsComplete = false;
    int FieldUID;
    std::string FontID = Font::Text;
    TColor FontColor = colWhite;
    bool ArrowOnLeft = false;
    enum class Cases { Normal, Upper, Lower } CharCase = Cases::Normal;
};

/// A pie chart. Its slot holds "value*colour*label" lines, the values in percent. With a font for it, the labels stand
/// below, each with its colour. With a height for it, it is a flat bar: labels stand in it, and below where they are
/// too long for their part.
class TZekChart : public TZekDxComponent {
public:
    TZekChart();

    void ReadKey(std::string_view key, std::string_view value) override;

protected:
    void Export(TListThings& list) override;

private:
    struct TItem {
        int Value = 0;
        TColor Color = colWhite;
        std::string Label;
    };
    void ReadItems();
    int GetRadius() const;
    const TItem* GetItemUnderMouse() const;
    void DrawLegend(TThing& thing) const;
    void DrawBar(TThing& thing) const;

    int ChartUID;
    std::string Text, LegendFontID;
    std::vector<TItem> Items, Slices; ///< as they were given, and the smallest first
    TColor EdgeColor = colWhite, LegendColor = colBlack;
    int EdgeWidth = 2, TrianglesCount = 32, PieSize = 0; ///< as large as there is room
    int BarHeight = 0;                                   ///< 0 is a pie
};
