// Grids, drop-down lists and pie charts.
#pragma once

#include "gui/UZekButton.h"

class TZekStringGrid : public TZekDxComponent {
public:
    TZekStringGrid();

    struct Cell {
        int UID = NoUID, Tag = -1;
        int Width = 0, Height = 0; ///< 0: the grid's
        std::string Hint;
        std::unique_ptr<TZekLabel> Label;
        std::unique_ptr<TZekImage> Image;
        std::function<void(TZekStringGrid&, Cell&)> OnClick, OnPress, OnRelease;
        bool Latched = false;
    };

    int GetColCount() const { return ColCount; }
    int GetRowCount() const { return RowCount; }
    /// Nothing outside the grid.
    Cell* GetCell(int row, int column);
    /// One line for each cell, row by row; "@picture|hint" is a picture.
    void SetText(std::string_view text);
    void SetBgTexture(std::string_view name);
    void SetBgHeadTexture(std::string_view name);

    bool ReadKey(std::string_view key, std::string_view value) override;
    void FinishReading() override;

protected:
    void Export(TListThings& list) override;

private:
    void BuildCells();
    int GetColumnX(int column) const;

    int GridUID;
    std::string Text, FontID, BgTexture = std::string(NoPicture), BgHeadTexture = std::string(NoPicture);
    TColor FontColor = colBlack;
    int ColCount = 5, RowCount = 5, DefaultColWidth = 64, DefaultRowHeight = 24, GridLineWidth = 1;
    bool Headers = true;
    TAlignment CellAlign = TAlignment::Left;
    TLayout CellLayout = TLayout::Top;
    std::vector<Cell> Cells;
};

/// Shows the chosen item; its list stays closed.
class TZekComboBox : public TZekDxComponent {
public:
    TZekComboBox();

    int ItemIndex = -1;
    Lines Items;
    struct Textures {
        std::string BgTop, BgDropDown, DownArrow, GrayedDownArrow, UpArrow, Selection;
    };
    void SetTextures(Textures textures);

    bool ReadKey(std::string_view key, std::string_view value) override;

protected:
    void Export(TListThings& list) override;

private:
    Textures Pictures;
    int FieldUID;
    std::string FontID = "0";
    TColor FontColor = colWhite;
    bool ArrowOnLeft = false;
    enum class Case { Normal, Upper, Lower } CharCase = Case::Normal;
};

/// A pie chart. Its slot holds "value*colour*label" lines, the values in percent.
class TZekChart : public TZekDxComponent {
public:
    TZekChart();

    bool ReadKey(std::string_view key, std::string_view value) override;

protected:
    void Export(TListThings& list) override;

private:
    struct Item {
        int Value = 0;
        TColor Color = colWhite;
        std::string Label;
    };
    void ReadItems(std::string_view text);
    const Item* GetItemUnderMouse() const;

    int ChartUID;
    std::string Text;
    std::vector<Item> Items;
    TColor EdgeColor = colWhite;
    int EdgeWidth = 2, TrianglesCount = 32;
};
