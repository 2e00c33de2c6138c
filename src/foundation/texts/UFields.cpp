// The fields of delimited texts.
#include "foundation/texts/UFields.h"

#include "foundation/texts/UConvert.h"
#include "foundation/texts/UText.h"

#include <algorithm>
#include <cmath>

Fields::Fields(std::string_view text, char delimiter, Collapse collapse)
    : Rest(text), Delimiter(delimiter), Reading(collapse) {
    SkipEmptyFields();
}

void Fields::SkipEmptyFields() {
    if (Reading == Collapse::No) return;
    while (Rest.starts_with(Delimiter)) Rest.remove_prefix(1);
}

std::string_view Fields::Next() {
    const std::string_view field = Rest.substr(0, Rest.find(Delimiter));
    Rest.remove_prefix(std::min(field.size() + 1, Rest.size()));
    SkipEmptyFields();
    return field;
}

int Fields::NextInt(int fallback) {
    return StrToIntDef(Next(), fallback);
}

float Fields::NextFloat() {
    std::string field(Next());
    ReplaceChar(field, ',', '.');
    const double value = ParseFloat(field).value_or(0);
    return std::abs(value) <= std::numeric_limits<float>::max() ? static_cast<float>(value) : 0;
}

std::string_view GetField(std::string_view text, int n, char delimiter, Collapse collapse) {
    for (const std::string_view field : Fields(text, delimiter, collapse))
        if (n > 0 && --n == 0) return field;
    return {};
}

int GetIntField(std::string_view text, int n, char delimiter, int fallback, Collapse collapse) {
    return StrToIntDef(GetField(text, n, delimiter, collapse), fallback);
}

TIntPair GetIntPair(std::string_view text) {
    return {GetIntField(text, 1), GetIntField(text, 2)};
}

int CountFields(std::string_view text, char delimiter) {
    const bool openLastField = !text.empty() && text.back() != delimiter;
    return CountChar(text, delimiter) + (openLastField ? 1 : 0);
}

std::vector<std::string_view> SplitFields(std::string_view text, char delimiter, Collapse collapse) {
    std::vector<std::string_view> fields;
    fields.reserve(CountFields(text, delimiter));
    for (const std::string_view field : Fields(text, delimiter, collapse)) fields.push_back(field);
    return fields;
}

Lines SplitToList(std::string_view text, char delimiter) {
    Lines list;
    for (Fields fields(text, delimiter); !fields.AtEnd() && CountOf(list) < MaxSplitFields;)
        list.emplace_back(fields.Next());
    return list;
}

Lines SplitToListBySet(std::string_view text, std::string_view delimiters) {
    if (delimiters.empty()) return text.empty() ? Lines() : Lines(1, std::string(text));
    std::string unified(text);
    for (const char delimiter : delimiters) ReplaceChar(unified, delimiter, delimiters.front());
    return SplitToList(unified, delimiters.front());
}

Lines SplitIntoRows(std::string_view text, int perRow, char delimiter) {
    const int count = CountFields(text, delimiter);
    if (perRow < 1 || count % perRow != 0) return {};
    Lines rows(count / perRow);
    Fields fields(text, delimiter, Collapse::No);
    for (int index = 0; index < count; ++index) rows[index / perRow].append(fields.Next()) += '|';
    return rows;
}

void RemoveField(std::string& text, int n, char delimiter) {
    const int count = CountFields(text, delimiter);
    if (count < n) return;
    std::string kept;
    Fields fields(text, delimiter);
    for (int number = 1; number <= count; ++number) {
        const std::string_view field = fields.Next();
        if (number != n) kept.append(field) += delimiter;
    }
    text = std::move(kept);
}

std::string_view TextBetween(std::string_view text, std::string_view marker, int n) {
    const int opening = PosOfNth(marker, text, n);
    if (opening == 0) return {};
    const int start = opening + CountOf(marker);
    return SubText(text, start, PosOfNth(marker, text, n + 1) - start);
}

std::string ExtractAndRemoveField(std::string& text, std::string_view marker, int n, PairedMarkers paired) {
    const int first = paired == PairedMarkers::Yes ? 2 * n - 1 : n;
    const int opening = PosOfNth(marker, text, first), closing = PosOfNth(marker, text, first + 1);
    std::string section(TextBetween(text, marker, first));
    if (opening > 0 && closing > 0)
        text.erase(opening - 1, closing - opening + (paired == PairedMarkers::Yes ? marker.size() : 0));
    if (text == marker) text.clear();
    return section;
}
