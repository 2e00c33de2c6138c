// Tables with one cell for each pair of UIDs, the same from either side: relations and treaties.
#pragma once

#include "foundation/lists/ULists.h"

#include <algorithm>

/// Row i holds the cells (i, 0) to (i, i); UIDs[i] is the UID of row and column i.
template <class Row>
class TSymMatrix {
public:
    void Clear() {
        Rows.clear();
        UIDs.clear();
    }

    /// -1 when absent. Immediate where the UIDs count up from the first.
    int IndexOfUID(int uid) const {
        const int guess = !UIDs.empty() && UIDs[0] >= 0 && uid > UIDs[0] ? uid - UIDs[0] : 0;
        return IsIndexOf(guess, UIDs) && UIDs[guess] == uid ? guess : UIDs.IndexOf(uid);
    }

    /// By indexes; nothing outside the matrix.
    const typename Row::value_type* Cell(int i, int j) const {
        const int row = std::max(i, j), column = std::min(i, j);
        return IsIndexOf(row, Rows) && IsIndexOf(column, Rows[row]) ? &Rows[row][column] : nullptr;
    }
    typename Row::value_type* Cell(int i, int j) {
        return const_cast<typename Row::value_type*>(static_cast<const TSymMatrix&>(*this).Cell(i, j));
    }
    auto* CellByUID(int a, int b) const { return Cell(IndexOfUID(a), IndexOfUID(b)); }
    auto* CellByUID(int a, int b) { return Cell(IndexOfUID(a), IndexOfUID(b)); }

    bool CheckShape() const {
        for (int row = 0; row < CountOf(Rows); ++row)
            if (CountOf(Rows[row]) != row + 1) return false;
        return Rows.empty() || Rows.size() == UIDs.size();
    }

    std::vector<Row> Rows;
    TIntegerList UIDs;
};

/// Cells are integers. Text form: "3|7|&100|&20|100|&".
class TIntSymMatrix : public TSymMatrix<TIntegerList> {
public:
    void AddColumn(int uid, int initialValue);

    /// By indexes. Outside the matrix: a critical line, and NotANumber or no change.
    int GetValue(int i, int j) const;
    bool SetValue(int value, int i, int j);

    int GetValueByUID(int a, int b, int fallback) const;
    /// False when a UID is absent.
    bool SetValueByUID(int value, int a, int b);

    std::string Serialize() const;
    void Unserialize(std::string_view text);

    bool AllowDuplicates = false;
    bool ReportDuplicates = true;
};

/// Cells are integer lists. In the text form cells end with "&", rows with the block delimiter.
class TIntListSymMatrix : public TSymMatrix<std::vector<TIntegerList>> {
public:
    void AddColumn(int uid);

    std::string Serialize() const;
    void Unserialize(std::string_view text);
};
