// Lists of integers and small maps, with the one-line text forms that saved games and data files hold.
#pragma once

#include "foundation/ULog.h"
#include "foundation/texts/UFields.h"

#include <bitset>

enum class Descending : bool { No, Yes };
enum class ByValue : bool { No, Yes };
/// Yes: a text that is not well formed is logged as an error and its reading stops.
enum class CheckText : bool { No, Yes };

// --- Integer lists: foundation/lists/ULists.cpp

/// A std::vector<int> with the text form "3|-1|7|".
class TIntList : public std::vector<int> {
public:
    using vector::vector;
    TIntList() = default;
    TIntList(std::vector<int> values) : vector(std::move(values)) {}

    int Count() const { return CountOf(*this); }
    bool IsEmpty() const { return empty(); }
    void Clear() { clear(); }

    /// These throw for an index outside the list.
    int GetInt(int index) const { return at(index); }
    void PutInt(int index, int value) { at(index) = value; }
    void InsertInt(int index, int value);
    void Delete(int index);

    /// Gives the new index.
    int AddInt(int value);
    /// False when the value was there already.
    bool AddUnique(int value);
    /// Removes the first equal entry; false when there is none.
    bool RemoveInt(int value);
    void AssignInts(const std::vector<int>& other) { vector::operator=(other); }

    /// -1 when absent.
    int IndexOf(int value) const;
    bool Contains(int value) const { return IndexOf(value) >= 0; }
    /// The smallest number from 1 on that the list does not hold.
    int FirstFreeNumber() const;

    void SortInts(Descending descending = Descending::No);
    /// Sorts this list (keys) and its partner (values) as pairs; the other half breaks ties. Needs equal counts.
    void SortPairs(TIntList& partner, Descending descending, ByValue byValue);
    /// Rescales so that the largest entry becomes the target.
    void ScaleToMax(int target);

    /// The empty text for an empty list.
    std::string ToStr() const { return ToStrDelim('|'); }
    std::string ToStrDelim(char delimiter) const;
    /// Replaces the contents. What is no number, "NULL" too, reads as 0; each empty field adds a 0 at the end.
    void FromStr(std::string_view text);
    /// Skips empty fields; a field with letters reads as 0; a malformed number is logged and ends the reading.
    void ReadFrmStr(std::string_view text, ClearFirst clearFirst = ClearFirst::Yes);
};

/// Appends every field through TryStrToIntDef; true when each gave a value.
bool ParseIntList(std::string_view text, TIntList& list, int fallback = NotANumber, char delimiter = '|');

/// Adds every field that is a number from 0 to 255.
using TByteSet = std::bitset<256>;
void ParseByteSet(std::string_view text, TByteSet& set);

/// An integer list that can refuse duplicates.
class TIntegerList : public TIntList {
public:
    using TIntList::TIntList;

    /// The new index, or the count when the value was refused.
    int Add(int value);
    void AddList(const std::vector<int>& other);
    void Assign(const std::vector<int>& other);
    int Last() const { return GetInt(Count() - 1); }
    /// As ReadFrmStr.
    void Unserialize(std::string_view text, ClearFirst clearFirst = ClearFirst::Yes, char delimiter = '|');

    bool NoDuplicates = false;
};

/// A fixed number of integer lists.
class TIntListArray {
public:
    explicit TIntListArray(int count = 0) : Lists(count) {}

    void ClearAll();
    /// Nothing happens for a list that does not exist.
    void AddTo(int list, int value);
    /// NotANumber outside the lists.
    int GetValue(int list, int index) const;

    std::vector<TIntList> Lists;
};

// --- Maps: foundation/lists/ULists_Maps.cpp. Keys may repeat; the finders give the first.

enum class Accumulate : bool { No, Yes };
enum class DropBelowOne : bool { No, Yes };

struct TKeyedInt {
    int Key = 0, Value = 0;
    bool operator==(const TKeyedInt&) const = default;
};

struct TKeyedText {
    int Key = 0;
    std::string Text;
    bool operator==(const TKeyedText&) const = default;
};

/// What the two lists of pairs share.
template <class AnyPair>
class TPairList {
public:
    using Pair = AnyPair;

    TPairList() = default;
    TPairList(std::initializer_list<Pair> pairs) : Pairs(pairs) {}
    bool operator==(const TPairList&) const = default;

    int Count() const { return CountOf(Pairs); }
    bool IsEmpty() const { return Pairs.empty(); }
    auto begin() const { return Pairs.begin(); }
    auto end() const { return Pairs.end(); }
    auto begin() { return Pairs.begin(); }
    auto end() { return Pairs.end(); }

    /// Throws for an index outside the list.
    int KeyAt(int index) const { return Pairs.at(index).Key; }
    /// -1 when absent.
    int IndexOfKey(int key) const {
        for (int index = 0; index < Count(); ++index)
            if (Pairs[index].Key == key) return index;
        return -1;
    }
    bool HasKey(int key) const { return IndexOfKey(key) >= 0; }

    /// Nothing happens for an index outside the list.
    void Delete(int index) {
        if (IsIndexOf(index, Pairs)) Pairs.erase(Pairs.begin() + index);
    }
    void Clear() { Pairs.clear(); }

    std::vector<Pair> Pairs;
};

/// Pairs of integers in the order added, with the text form "5|10|7|-2|", or "NULL" when empty.
///     for (const auto& [merchandise, amount] : costs) ...
class TDoubleList : public TPairList<TKeyedInt> {
public:
    using TPairList::TPairList;

    /// These throw for an index outside the list.
    int ValueAt(int index) const { return Pairs.at(index).Value; }
    int& ValueAt(int index) { return Pairs.at(index).Value; }

    int GetValue(int key, int fallback = 0) const;
    bool TryGetValue(int key, int& value, int fallback = 0) const;

    /// Appends, also when the key is there.
    void Add(int key, int value) { Pairs.push_back({key, value}); }
    /// Nothing happens when the key is absent.
    void IncValue(int key, int delta);
    /// Sets or adds to the value, appending an absent key. DropBelowOne: a pair that ends below 1 is not kept.
    void SetValue(int key, int value, Accumulate accumulate = Accumulate::No, DropBelowOne drop = DropBelowOne::No);
    void Assign(const TDoubleList& other, ClearFirst clearFirst = ClearFirst::Yes);
    void DeleteLast() { Delete(Count() - 1); }
    /// The other half of the pair breaks ties, in the same direction.
    void Sort(Descending descending, ByValue byValue);

    std::string Serialize() const;
    /// "", "NULL", "0" and "-1" give an empty list. Unchecked, what is no number reads as NotANumber.
    void UnSerialize(std::string_view text, CheckText check = CheckText::Yes);
    /// Appends one "key|value"; the context goes into the error line.
    void AddEltFromString(std::string_view pair, CheckText check, std::string_view context);
};

enum class ReplaceAmpersands : bool { No, Yes };

/// Pairs of an integer and a text in the order added, with the text form "1|a|2|b|", or "" when empty.
class TMixedDoubleList : public TPairList<TKeyedText> {
public:
    using TPairList::TPairList;

    /// These throw for an index outside the list.
    const std::string& TextAt(int index) const { return Pairs.at(index).Text; }
    std::string& TextAt(int index) { return Pairs.at(index).Text; }

    enum class CaseSensitive : bool { No, Yes };
    /// -1 when absent.
    int IndexOfText(std::string_view text, CaseSensitive caseSensitive) const;

    void Add(int key, std::string_view text) { Pairs.push_back({key, std::string(text)}); }
    /// For an index outside the list these give 0, or do nothing.
    int GetTextAsInt(int index) const;
    void AddToTextAsInt(int index, int delta);

    std::string Serialize() const;
    /// Yes first turns every "&" into "/", in the list itself.
    std::string Serialize(ReplaceAmpersands replace);
    /// "" and "NULL" give an empty list. Empty texts keep their place.
    void UnSerialize(std::string_view text, CheckText check = CheckText::Yes);
};

enum class DropIfNotPositive : bool { No, Yes };

/// Keyed records "key|value|value|", with the text form "12|3|4|&15|1|&". Letter case counts in keys.
class TZEKStringList : public Lines {
public:
    using Lines::Lines;

    int Count() const { return CountOf(*this); }
    void Clear() { clear(); }

    /// -1 when absent.
    int GetIndexOfKey(std::string_view key) const;
    /// Value 0 is the first after the key. The fallback is only for an absent key.
    int GetIntValue(std::string_view key, int value, int fallback = 0) const;
    std::string GetStrValue(std::string_view key, int value, std::string_view fallback = {}) const;
    /// "3|4" of "12|3|4|"; empty for an absent key.
    std::string GetStrValues(std::string_view key) const;
    /// "3|4|" of "12|3|4|".
    std::string GetValuesByIndex(int index) const;
    /// Empty outside the list.
    std::string GetKeyFromIndex(int index) const;

    /// Adds to the key's values and moves its record to the end; drops it on request when the first sum is below 1.
    void AddIntValues(std::string_view key, std::vector<int> values, DropIfNotPositive drop = DropIfNotPositive::No);
    /// Appends one entry with two blanks before each value.
    void AddVariants(LogValues values);

    std::string Serialize() const;
    void Unserialize(std::string_view text);
};

/// Rows of a text and three integers.
struct TStr3IntList {
    struct Row {
        std::string Text;
        int First = 0, Second = 0, Third = 0;
    };

    void Add(std::string_view text, int first, int second, int third) {
        Rows.push_back({std::string(text), first, second, third});
    }

    std::vector<Row> Rows;
};

/// Four lists of texts that are filled together.
struct TStringLists {
    void Add4(std::string_view first, std::string_view second, std::string_view third, std::string_view fourth);
    void Clear4() { *this = {}; }

    Lines First, Second, Third, Fourth;
};
