// The fields of delimited texts such as "3|5|7|". Fields count from 1; results point into the text that was passed.
#pragma once

#include "foundation/UTypes.h"

/// The section sign: separates the items of a packed list inside one saved line.
inline constexpr char BlockDelimiter = '\xA7';

/// Yes: a run of delimiters is one separator, so no field is empty. No: every delimiter ends a field.
/// Either way, a delimiter at the end of the text opens no further field.
enum class Collapse : bool { No, Yes };
enum class ClearFirst : bool { No, Yes };

/// Reads fields one after the other, without allocating:
///     for (std::string_view entry : Fields(attributes)) ...
///     Fields fields(line, '&');  uid = fields.NextInt();  name = fields.Next();
class Fields {
public:
    explicit Fields(std::string_view text, char delimiter = '|', Collapse collapse = Collapse::Yes);

    bool AtEnd() const { return Rest.empty(); }
    /// Empty past the end.
    std::string_view Next();
    /// As GetIntField.
    int NextInt(int fallback = 0);
    /// With "." or "," before the decimals; 0 when it is no number.
    float NextFloat();

    class Iterator;
    Iterator begin() const;
    std::nullptr_t end() const { return nullptr; }

private:
    void SkipEmptyFields();

    std::string_view Rest;
    char Delimiter;
    Collapse Reading;
};

class Fields::Iterator {
public:
    explicit Iterator(Fields fields) : Source(fields) { ++*this; }
    std::string_view operator*() const { return Current; }
    bool operator==(std::nullptr_t) const { return Done; }
    Iterator& operator++() {
        Done = Source.AtEnd();
        Current = Source.Next();
        return *this;
    }

private:
    Fields Source;
    std::string_view Current;
    bool Done = false;
};

inline Fields::Iterator Fields::begin() const {
    return Iterator(*this);
}

/// Empty when there is no such field. A loop over all fields is faster with Fields.
std::string_view GetField(std::string_view text, int n, char delimiter = '|', Collapse collapse = Collapse::Yes);
/// The trimmed field when IsInteger accepts it, else the fallback.
int GetIntField(std::string_view text, int n, char delimiter = '|', int fallback = 0,
                Collapse collapse = Collapse::Yes);

struct TIntPair {
    int First = 0, Second = 0;
};
TIntPair GetIntPair(std::string_view text);

/// Empty fields count: "a||b" has 3, "a|b|" 2, "" none.
int CountFields(std::string_view text, char delimiter = '|');

/// Every field, without a limit.
std::vector<std::string_view> SplitFields(std::string_view text, char delimiter = '|',
                                          Collapse collapse = Collapse::Yes);

inline constexpr int MaxSplitFields = 16383;
/// Copies of the first MaxSplitFields fields that are not empty.
Lines SplitToList(std::string_view text, char delimiter = '|');
Lines SplitToListBySet(std::string_view text, std::string_view delimiters);
/// One "a|b|" row for every `perRow` fields, empty ones included; nothing unless the fields fill whole rows.
Lines SplitIntoRows(std::string_view text, int perRow, char delimiter = '|');

void RemoveField(std::string& text, int n, char delimiter = '|');

/// The text between the n-th marker and the next; empty when one is missing.
std::string_view TextBetween(std::string_view text, std::string_view marker, int n);

/// No: neighbouring sections share a marker. Yes: each has two of its own.
enum class PairedMarkers : bool { No, Yes };
/// Takes section n out of the text and gives it.
std::string ExtractAndRemoveField(std::string& text, std::string_view marker, int n, PairedMarkers paired);
