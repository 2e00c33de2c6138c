// Lists of pairs and of keyed records.
#include "foundation/lists/ULists.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UText.h"

#include <algorithm>

namespace {

template <class Items, class Test>
int IndexWhere(const Items& items, Test test) {
    const auto found = std::find_if(items.begin(), items.end(), test);
    return found == items.end() ? -1 : static_cast<int>(found - items.begin());
}

int Sum(int a, int b) {
    return ClampToInt(std::int64_t{a} + b);
}

bool RefuseUnpaired(const char* operation, int fieldCount, CheckText check) {
    if (check == CheckText::No || fieldCount % 2 == 0) return false;
    LogMsg({operation, "lists are not paired, Keys count", 0, "Values count", 0}, Error);
    return true;
}

/// Nothing when checking finds that one half is no number.
std::optional<TDoubleList::Pair> NextPair(Fields& fields, CheckText check) {
    const int key = fields.NextInt(NotANumber);
    const int value = fields.NextInt(NotANumber);
    if (check == CheckText::Yes && (key == NotANumber || value == NotANumber)) return std::nullopt;
    return TDoubleList::Pair{key, value};
}

} // namespace

// --- TDoubleList

int TDoubleList::GetValue(int key, int fallback) const {
    const int index = IndexOfKey(key);
    return index < 0 ? fallback : Pairs[index].Value;
}

bool TDoubleList::TryGetValue(int key, int& value, int fallback) const {
    value = GetValue(key, fallback);
    return HasKey(key);
}

void TDoubleList::IncValue(int key, int delta) {
    if (const int index = IndexOfKey(key); index >= 0) Pairs[index].Value = Sum(Pairs[index].Value, delta);
}

void TDoubleList::SetValue(int key, int value, Accumulate accumulate, DropBelowOne drop) {
    const int index = IndexOfKey(key);
    if (index >= 0 && accumulate == Accumulate::Yes) value = Sum(Pairs[index].Value, value);
    if (drop == DropBelowOne::Yes && value < 1)
        Delete(index);
    else if (index >= 0)
        Pairs[index].Value = value;
    else
        Add(key, value);
}

void TDoubleList::Assign(const TDoubleList& other, ClearFirst clearFirst) {
    if (clearFirst == ClearFirst::Yes) {
        Pairs = other.Pairs;
        return;
    }
    for (int index = 0, count = other.Count(); index < count; ++index) Pairs.push_back(other.Pairs[index]);
}

void TDoubleList::Sort(Descending descending, ByValue byValue) {
    const auto rank = [&](const Pair& pair) {
        return byValue == ByValue::Yes ? std::pair(pair.Value, pair.Key) : std::pair(pair.Key, pair.Value);
    };
    std::sort(Pairs.begin(), Pairs.end(), [&](const Pair& a, const Pair& b) { return rank(a) < rank(b); });
    if (descending == Descending::Yes) std::reverse(Pairs.begin(), Pairs.end());
}

std::string TDoubleList::Serialize() const {
    if (Pairs.empty()) return std::string(NullText);
    std::string text;
    for (const Pair& pair : Pairs) {
        for (const int half : {pair.Key, pair.Value}) {
            AppendInt(text, half);
            text += '|';
        }
    }
    return text;
}

void TDoubleList::UnSerialize(std::string_view text, CheckText check) {
    Clear();
    const std::string_view trimmed = Trim(text);
    if (trimmed.empty() || trimmed == NullText || trimmed == "0" || trimmed == "-1") return;
    const int count = CountFields(text);
    if (RefuseUnpaired("TDoubleList.UnSerialize", count, check) || count < 2) return;

    Fields fields(text);
    for (int field = 1; field <= count; field += 2) {
        const std::optional<Pair> pair = NextPair(fields, check);
        if (!pair) return LogMsg({"TDoubleList.UnSerialize", "Invalid string", text}, Error);
        Pairs.push_back(*pair);
    }
}

void TDoubleList::AddEltFromString(std::string_view text, CheckText check, std::string_view context) {
    Fields fields(text);
    if (const std::optional<Pair> pair = NextPair(fields, check))
        Pairs.push_back(*pair);
    else
        LogMsg({"TDoubleList.AddEltFromString", "Invalid string", text, context}, Error);
}

// --- TMixedDoubleList

int TMixedDoubleList::IndexOfText(std::string_view text, CaseSensitive caseSensitive) const {
    return IndexWhere(Pairs, [&](const Pair& pair) {
        return caseSensitive == CaseSensitive::Yes ? pair.Text == text : SameText(pair.Text, text);
    });
}

int TMixedDoubleList::GetTextAsInt(int index) const {
    return IsIndexOf(index, Pairs) ? SafeStrToInt(Pairs[index].Text) : 0;
}

void TMixedDoubleList::AddToTextAsInt(int index, int delta) {
    if (IsIndexOf(index, Pairs)) Pairs[index].Text = IntToStrZ(Sum(GetTextAsInt(index), delta));
}

std::string TMixedDoubleList::Serialize() const {
    std::string text;
    for (const Pair& pair : Pairs) text += Concat(pair.Key, "|", pair.Text, "|");
    return text;
}

std::string TMixedDoubleList::Serialize(ReplaceAmpersands replace) {
    if (replace == ReplaceAmpersands::Yes)
        for (Pair& pair : Pairs) ReplaceChar(pair.Text, '&', '/');
    return Serialize();
}

void TMixedDoubleList::UnSerialize(std::string_view text, CheckText check) {
    Clear();
    if (text.empty() || text == NullText) return;
    const int count = CountFields(text);
    if (RefuseUnpaired("TMixedDoubleList.UnSerialize", count, check) || count < 2) return;

    Fields fields(text, '|', Collapse::No);
    for (int field = 1; field <= count; field += 2) {
        const std::string_view keyText = fields.Next();
        const int key = StrToIntDef(keyText);
        if (check == CheckText::Yes && key == NotANumber)
            return LogMsg({"TMixedDoubleList.UnSerialize", "Invalid data", "This value", keyText,
                           "should be a integer  but is not", "Index of this value", field, "In string: ", text},
                          Error);
        Add(key, fields.Next());
    }
}

// --- TZEKStringList

int TZEKStringList::GetIndexOfKey(std::string_view key) const {
    return IndexWhere(*this, [&](const std::string& entry) { return Fields(entry).Next() == key; });
}

int TZEKStringList::GetIntValue(std::string_view key, int value, int fallback) const {
    const int index = GetIndexOfKey(key);
    return index < 0 ? fallback : GetIntField(at(index), value + 2);
}

std::string TZEKStringList::GetStrValue(std::string_view key, int value, std::string_view fallback) const {
    const int index = GetIndexOfKey(key);
    return std::string(index < 0 ? fallback : GetField(at(index), value + 2));
}

std::string TZEKStringList::GetStrValues(std::string_view key) const {
    const int index = GetIndexOfKey(key);
    if (index < 0) return {};
    const std::string_view values = SubText(at(index), CountOf(key) + 2);
    return std::string(SubText(values, 1, CountOf(values) - 1));
}

std::string TZEKStringList::GetValuesByIndex(int index) const {
    const std::string& entry = at(index);
    const std::size_t bar = entry.find('|');
    return bar == entry.npos ? entry : entry.substr(bar + 1);
}

std::string TZEKStringList::GetKeyFromIndex(int index) const {
    return std::string(IsIndexOf(index, *this) ? GetField(at(index), 1) : "");
}

void TZEKStringList::AddIntValues(std::string_view key, std::vector<int> values, DropIfNotPositive drop) {
    const std::string head = Concat(key, "|");
    if (const int index = GetIndexOfKey(key); index >= 0) {
        const std::string before = GetValuesByIndex(index);
        Fields fields(before);
        for (int& value : values) value = Sum(value, fields.NextInt());
        erase(begin() + index);
        if (drop == DropIfNotPositive::Yes && !values.empty() && values.front() <= 0) return;
    }
    push_back(head + TIntList(std::move(values)).ToStr());
}

void TZEKStringList::AddVariants(LogValues values) {
    std::string entry;
    for (const TLogValue& value : values) value.AppendTo(entry += "  ");
    push_back(std::move(entry));
}

std::string TZEKStringList::Serialize() const {
    std::string text;
    for (const std::string& entry : *this) text.append(entry) += '&';
    return text;
}

void TZEKStringList::Unserialize(std::string_view text) {
    resize(text.size() > 1 ? CountFields(text, '&') : 0);
    Fields fields(text, '&');
    for (std::string& entry : *this) entry = fields.Next();
}

void TStringLists::Add4(std::string_view first, std::string_view second, std::string_view third,
                        std::string_view fourth) {
    First.emplace_back(first);
    Second.emplace_back(second);
    Third.emplace_back(third);
    Fourth.emplace_back(fourth);
}
