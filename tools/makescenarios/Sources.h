// Where the files of a generated game folder come from, and what is wrong with its definitions.
#pragma once

#include "foundation/display/UDisplay.h"
#include "foundation/texts/UText.h"

#include <map>

/// Which line of data/ stands behind a line of the game folder. makegame lists them.
class TSources {
public:
    TSources();

    /// "data/lists/Models.txt:32". The path itself where nothing is known of it. Lines count from 0.
    std::string PlaceOf(std::string_view path, int line) const;

private:
    struct TSource {
        std::string File;
        std::vector<int> Lines;
    };
    std::map<std::string, TSource> Files;
};

/// For readers whose complaints are printed already, with their places.
class TQuietDisplay : public TDisplay {
public:
    TQuietDisplay() { SetDisplay(this); }
    ~TQuietDisplay() override { SetDisplay(nullptr); }

    DialogButton ShowDialog(const TDialog&) override { return DialogButton::No; }
};

/// Prints a slip. The same one is told once, whoever else takes in its line, and so is a line that makegame refuses.
void Tell(const std::string& place, std::string_view complaint);
int CountToldSlips();

/// Loads the game's settings and definitions, and tells what is wrong in them: values that their readers complain of,
/// and keys that nobody reads. False when they could not be loaded at all.
bool LoadChecked(const TSources& sources);

/// Keeps what a script says, for the next two.
void NoteWhatScriptsName(std::string_view line);

/// Prints the attributes of definitions for which neither the rules nor another definition nor a script asks. They may
/// be misspelt, or wait for a script that somebody is about to write. For after the other checks.
void WarnOfUnusedAttributes();

/// Tells the files of events that nothing runs, neither a scenario of their name nor another script or definition.
void CheckEventFiles(const TSources& sources, const Lines& scenarios);
