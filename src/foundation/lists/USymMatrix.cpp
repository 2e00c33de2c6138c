// The symmetric matrices and their text forms.
#include "foundation/lists/USymMatrix.h"

namespace {

template <class Matrix>
void ReportBadShape(const Matrix& matrix, const char* operation) {
    if (!matrix.CheckShape()) LogMsg({operation, "Invalid matrix shape."}, Critical);
}

void ReportMissingCell(const char* operation, int i, int j) {
    LogMsg({operation, "Exception caught:", "No such cell:", i, j}, Critical);
}

} // namespace

void TIntSymMatrix::AddColumn(int uid, int initialValue) {
    if (!AllowDuplicates && UIDs.Contains(uid)) {
        if (ReportDuplicates) LogMsg({"TIntSymMatrix.AddColumn", "Unexpected duplicate of UID."}, Critical);
        return;
    }
    Rows.emplace_back();
    Rows.back().assign(Rows.size(), initialValue);
    UIDs.Add(uid);
    ReportBadShape(*this, "TIntSymMatrix.AddColumn");
}

int TIntSymMatrix::GetValue(int i, int j) const {
    if (const int* cell = Cell(i, j)) return *cell;
    ReportMissingCell("TIntSymMatrix.GetValue", i, j);
    return NotANumber;
}

bool TIntSymMatrix::SetValue(int value, int i, int j) {
    int* cell = Cell(i, j);
    if (cell)
        *cell = value;
    else
        ReportMissingCell("TIntSymMatrix.SetValue", i, j);
    return cell != nullptr;
}

int TIntSymMatrix::GetValueByUID(int a, int b, int fallback) const {
    const int i = IndexOfUID(a), j = IndexOfUID(b);
    return i < 0 || j < 0 ? fallback : GetValue(i, j);
}

bool TIntSymMatrix::SetValueByUID(int value, int a, int b) {
    const int i = IndexOfUID(a), j = IndexOfUID(b);
    return i >= 0 && j >= 0 && SetValue(value, i, j);
}

std::string TIntSymMatrix::Serialize() const {
    if (UIDs.empty()) return {};
    std::string text = UIDs.ToStr() + '&';
    for (const TIntegerList& row : Rows) text += row.ToStr() + '&';
    return text;
}

void TIntSymMatrix::Unserialize(std::string_view text) {
    Clear();
    if (text.empty()) return;
    Fields fields(text, '&');
    UIDs.Unserialize(fields.Next());
    Rows.resize(CountFields(text, '&') - 1);
    for (TIntegerList& row : Rows) row.Unserialize(fields.Next());
    ReportBadShape(*this, "TIntSymMatrix.Unserialize");
}

void TIntListSymMatrix::AddColumn(int uid) {
    Rows.emplace_back(Rows.size() + 1);
    UIDs.Add(uid);
    ReportBadShape(*this, "TIntListSymMatrix.AddColumn");
}

std::string TIntListSymMatrix::Serialize() const {
    if (UIDs.empty()) return {};
    std::string text = UIDs.ToStr() + BlockDelimiter;
    for (const auto& row : Rows) {
        for (const TIntegerList& cell : row) text += cell.ToStr() + '&';
        text += BlockDelimiter;
    }
    return text;
}

void TIntListSymMatrix::Unserialize(std::string_view text) {
    Clear();
    if (text.empty()) return;
    UIDs.Unserialize(GetField(text, 1, BlockDelimiter));
    Fields rows(text, BlockDelimiter, Collapse::No);
    for (rows.Next(); !rows.AtEnd();) {
        auto& row = Rows.emplace_back();
        for (const std::string_view cell : Fields(rows.Next(), '&', Collapse::No)) row.emplace_back().Unserialize(cell);
    }
    ReportBadShape(*this, "TIntListSymMatrix.Unserialize");
}
