// The text forms that the files and cache files of models and unit definitions share.
#pragma once

#include "foundation/display/UColors.h"
#include "foundation/lists/ULists.h"
#include "foundation/texts/UFields.h"

enum class CustomNamesOf : bool { Model, UnitDef };

/// Either "name|name", or groups "area|name|name" parted by section signs.
TMixedDoubleList ParseCustomNames(std::string_view text, CustomNamesOf owner, int uid);

/// Takes the accents out for the languages whose fonts have none.
void FitToLanguage(std::string& text);

/// A text that holds a "$" becomes the value of the alias that it names.
void ResolveTextAlias(std::string& text);

/// Writes a cache file; a failure is only a warning, as the next start reads the data files again.
void SaveCacheFile(const char* operation, std::string_view path, const Lines& lines);

// A cache line is a run of fields, each ended by "&". The order of the fields is written down once, as a function that
// is given a TCacheWriter or a TCacheReader.

class TCacheWriter {
public:
    template <class... Values>
    void operator()(const Values&... values) {
        (Field(values), ...);
    }

    std::string Line;

private:
    void Field(int number);
    void Field(bool flag) { Field(flag ? 1 : 0); }
    void Field(TColor color);
    void Field(const std::string& text);
};

class TCacheReader {
public:
    explicit TCacheReader(std::string_view line) : Source(line, '&') {}

    template <class... Values>
    void operator()(Values&... values) {
        (Field(values), ...);
    }
    bool AtEnd() const { return Source.AtEnd(); }

    /// A field was missing, or no integer where one belongs.
    bool Damaged = false;

private:
    void Field(int& number);
    void Field(bool& flag);
    void Field(TColor& color);
    void Field(std::string& text);

    Fields Source;
};

/// Empties each text that reads "NULL".
template <class... Texts>
void ClearIfNull(Texts&... texts) {
    ((texts == NullText ? texts.clear() : void()), ...);
}
