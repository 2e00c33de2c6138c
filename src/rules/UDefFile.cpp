// Reading the keys of a definition's file, and complaining of bad ones.
#include "rules/UDefFile.h"

#include "foundation/UBaseSettings.h"

Lines TDefFile::Series(std::string_view prefix) const {
    Lines values;
    for (;;) {
        std::string value = Text(Concat(prefix, CountOf(values)));
        if (value.empty()) return values;
        values.push_back(std::move(value));
    }
}

int TDefFile::CheckedInt(std::string_view key, int absent, std::string_view complaint) const {
    const int value = StrictInt(key, absent);
    if (value == NotANumber) Complain(complaint);
    return value;
}

void TDefFile::Complain(std::string_view complaint) const {
    LogMsg({Loader, complaint, Path()}, FullDebug ? Error : Reporting);
}

std::string TDefFile::IncorrectValueOf(std::string_view what) {
    return Concat("Incorrect Value for database object (", what, ") in file");
}
