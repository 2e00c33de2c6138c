// Lists of integers.
#include "foundation/lists/ULists.h"

#include "foundation/UGuard.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UConvert.h"

#include <algorithm>

namespace {

template <class Add>
void ReadValues(const char* operation, std::string_view text, char delimiter, Add add) {
    try {
        for (const std::string_view field : Fields(text, delimiter)) add(SafeStrToInt(field, Silent::No, 0));
    } catch (const TFault&) {
        LogMsg({operation, "Unable to convert", text, "in a numeric"}, Warning);
    }
}

} // namespace

void TIntList::InsertInt(int index, int value) {
    if (index < 0 || index > Count()) throw TFault("List index out of bounds");
    insert(begin() + index, value);
}

void TIntList::Delete(int index) {
    if (!IsIndexOf(index, *this)) throw TFault("List index out of bounds");
    erase(begin() + index);
}

int TIntList::AddInt(int value) {
    push_back(value);
    return Count() - 1;
}

bool TIntList::AddUnique(int value) {
    if (Contains(value)) return false;
    push_back(value);
    return true;
}

bool TIntList::RemoveInt(int value) {
    const int index = IndexOf(value);
    if (index >= 0) Delete(index);
    return index >= 0;
}

int TIntList::IndexOf(int value) const {
    const auto found = std::find(begin(), end(), value);
    return found == end() ? -1 : static_cast<int>(found - begin());
}

int TIntList::FirstFreeNumber() const {
    std::vector<bool> taken(size() + 2);
    for (const int entry : *this)
        if (IsIndexOf(entry, taken)) taken[entry] = true;
    return static_cast<int>(std::find(taken.begin() + 1, taken.end(), false) - taken.begin());
}

void TIntList::SortInts(Descending descending) {
    std::sort(begin(), end());
    if (descending == Descending::Yes) std::reverse(begin(), end());
}

void TIntList::SortPairs(TIntList& partner, Descending descending, ByValue byValue) {
    if (partner.size() != size()) return;
    TDoubleList pairs;
    for (int index = 0; index < Count(); ++index) pairs.Add(at(index), partner[index]);
    pairs.Sort(descending, byValue);
    for (int index = 0; index < Count(); ++index) {
        at(index) = pairs.KeyAt(index);
        partner[index] = pairs.ValueAt(index);
    }
}

void TIntList::ScaleToMax(int target) {
    if (empty()) return;
    const int largest = *std::max_element(begin(), end());
    for (int& entry : *this) entry = MulDiv(entry, target, largest);
}

std::string TIntList::ToStrDelim(char delimiter) const {
    std::string text;
    for (const int entry : *this) {
        AppendInt(text, entry);
        text += delimiter;
    }
    return text;
}

void TIntList::FromStr(std::string_view text) {
    resize(CountFields(text));
    Fields fields(text);
    for (int& entry : *this) entry = fields.NextInt();
}

void TIntList::ReadFrmStr(std::string_view text, ClearFirst clearFirst) {
    if (clearFirst == ClearFirst::Yes) clear();
    ReadValues("TIntList.ReadFrmStr", text, '|', [&](int value) { push_back(value); });
}

bool ParseIntList(std::string_view text, TIntList& list, int fallback, char delimiter) {
    bool allRead = true;
    for (const std::string_view field : Fields(text, delimiter))
        if (!TryStrToIntDef(field, list.emplace_back(), fallback)) allRead = false;
    return allRead;
}

void ParseByteSet(std::string_view text, TByteSet& set) {
    for (Fields fields(text); !fields.AtEnd();)
        if (const int value = fields.NextInt(-1); IsIndexOf(value, set)) set.set(value);
}

int TIntegerList::Add(int value) {
    return NoDuplicates && Contains(value) ? Count() : AddInt(value);
}

void TIntegerList::AddList(const std::vector<int>& other) {
    for (std::size_t index = 0, count = other.size(); index < count; ++index) Add(other[index]);
}

void TIntegerList::Assign(const std::vector<int>& other) {
    if (&other == this) return;
    clear();
    AddList(other);
}

void TIntegerList::Unserialize(std::string_view text, ClearFirst clearFirst, char delimiter) {
    if (clearFirst == ClearFirst::Yes) clear();
    ReadValues("TIntegerList.Unserialize", text, delimiter, [&](int value) { Add(value); });
}

void TIntListArray::ClearAll() {
    for (TIntList& list : Lists) list.clear();
}

void TIntListArray::AddTo(int list, int value) {
    if (IsIndexOf(list, Lists)) Lists[list].push_back(value);
}

int TIntListArray::GetValue(int list, int index) const {
    return IsIndexOf(list, Lists) && IsIndexOf(index, Lists[list]) ? Lists[list][index] : NotANumber;
}
