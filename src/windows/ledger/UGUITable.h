// A window with a table that the player sorts by its heads: the lists of forces, units and regions, and the reports.
//
// Its widgets are found by their names. A button "btnHead..." sorts by the column in its slot: -3 for the numbers 3,
// -103 for the texts 3. A button "btnFilter..." hides what the filter in its slot finds: -1 for the filter 0. Both are
// set in the window's source, as is the number of rows (store2).
#pragma once

#include "foundation/texts/UFigures.h"
#include "windows/ledger/ULedgerPage.h"

#include <bitset>

class TFactionDef;

/// What one row shows and is sorted by. Objects of the game are kept by UID: they may be gone at the next click.
struct TTableRow {
    static constexpr int Columns = 18;
    std::array<int, Columns + 1> Numbers{}; ///< counted from 1
    std::array<std::string, Columns + 1> Texts;
    int GroupUID = NoUID, UnitUID = NoUID, RegionUID = NoUID;
    const TFactionDef* Nation = nullptr;
    std::string OrderPicture, OrderHint;
};

struct TTableSort {
    int Column = 2;
    bool Ascending = true, Numeric = false;
};

class TGUITable : public TLedgerPage {
public:
    /// From the game, with the present filters and order.
    void Refill();
    void OnOpen() override { Refill(); }
    /// Filters, order and place stay until another game is played.
    void OnClose() override {}
    void Reset() override;

protected:
    static constexpr int FilterCount = 24;
    using TFilters = std::bitset<FilterCount>;

    /// `texts` begins the keys of the line that tells the order, as "strGUIFL_"; empty for a table without one.
    TGUITable(std::string_view form, std::string_view texts);

    void Init() override;
    void Fill() override;
    /// All rows, in the first order, from the first on.
    virtual void ForgetOrder();
    virtual void CollectRows() = 0;
    /// `place` ends the names of the row's widgets: "1" for the uppermost.
    virtual void ShowRow(const std::string& place, const TTableRow& row) = 0;

    /// A flag that leads there.
    void ShowFlag(const std::string& image, std::string_view picture, std::string_view hint, const TTableRow& row);
    /// Its name does so too, where the form has a button over it.
    void ShowLink(const std::string& place, std::string_view hint, const TTableRow& row);
    /// Cut at the label's width.
    void ShowName(const std::string& label, std::string_view name) const;
    struct TNumberCell {
        std::string_view Label;
        int Column;
        Figure Kind = Figure::Amount;
        bool IsLevel = false; ///< all numbers say something; of others `Nothing` is a pale dash
        int Nothing = 0;
    };
    void ShowNumbers(const std::string& place, const TTableRow& row, std::span<const TNumberCell> cells) const;

    /// Follows the line that tells the order.
    virtual std::string GetRemark() const { return {}; }
    virtual int GetVisibleRows() const { return Root->GetStorageInt(2); }
    /// The buttons of the form whose name begins like this.
    std::vector<TZekGraphicButton*> FindButtons(std::string_view prefix) const;

    std::vector<TTableRow> Rows; ///< as they were collected
    TFilters Filters;
    TTableSort FirstSort, Sort;

private:
    void SortRows();
    void ClickHead(int slot);
    void SetFilter(int filter, bool hides);
    void ScrollWithSound(int rows);
    void ShowOrder() const;
    void MarkSortedHead() const;
    void ShadeRows() const;
    void ClearRow(const std::string& place) const;

    std::string Texts;
    std::string Game;                     ///< the side and the folder for which the table is ordered
    std::vector<const TTableRow*> Sorted; ///< as they are shown
};
