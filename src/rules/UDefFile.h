// The data file of one definition, with the stricter ways in which some of its keys are read.
#pragma once

#include "foundation/display/UColors.h"
#include "foundation/files/UDataFile.h"

/// The picture of a definition whose file names none.
inline constexpr std::string_view NoImage = "NothingBitmap.bmp";

/// Has, Text, Flag and Int come from DataFile.
class TDefFile : public DataFile {
public:
    /// `loader` is the operation under whose name faults of the file are logged.
    TDefFile(std::string_view path, const char* loader) : DataFile(path), Loader(loader) {}

    /// As Text, but "NULL" is empty.
    std::string TextOrNull(std::string_view key) const { return std::string(EmptyIfNull(Text(key))); }
    /// The values of prefix0, prefix1 ... up to the first that is missing or empty.
    Lines Series(std::string_view prefix) const;
    TColor Color(std::string_view key, std::string_view absent = {}) const { return StrToRGBA(Text(key, absent)); }

    /// `absent` without the key, NotANumber when it holds no integer.
    int StrictInt(std::string_view key, int absent = 0) const { return Int(key, absent, NotANumber); }
    /// As StrictInt, and complains of a value that is no integer.
    int CheckedInt(std::string_view key, int absent = 0, std::string_view complaint = IncorrectValue) const;
    /// Complains and gives NotANumber unless the key holds an integer.
    int RequiredInt(std::string_view key, std::string_view complaint = IncorrectValue) const {
        return CheckedInt(key, NotANumber, complaint);
    }

    /// Logs the complaint with the path: an error with FullDebug, else a report.
    void Complain(std::string_view complaint) const;

    static constexpr std::string_view IncorrectValue = "Incorrect Value for database object in file";
    static constexpr std::string_view IncorrectUID = "Incorrect Value for database object (UID) in file";
    /// "Incorrect Value for database object (what) in file"
    static std::string IncorrectValueOf(std::string_view what);

    const char* Loader;
};
