// Where the files of a generated game folder come from, and what is wrong with them.
#pragma once

#include "foundation/texts/UText.h"

#include <map>

/// Which line of data/ stands behind a line of the game folder. makegame lists them.
class TSources {
public:
    TSources();

    /// "data/lists/Models.txt:32". The path itself where nothing is known of it. Lines count from 0.
    std::string PlaceOf(std::string_view path, int line) const;
    /// The same for all lines of a script after its includes have been put in.
    Lines PlacesOfScript(std::string_view path, int depth = 0) const;

private:
    struct TSource {
        std::string File;
        std::vector<int> Lines;
    };
    std::map<std::string, TSource> Files;
};

/// Loads the game's settings and definitions. False when something in them is wrong, which has been printed: values
/// that their readers complain of, and keys that nobody reads.
bool LoadChecked(const TSources& sources);

/// Prints the words that begin a line of a script and are no keywords; false when there are any.
bool CheckScripts(const TSources& sources);

/// Prints the attributes of definitions for which neither the rules nor another definition nor a script asks. They may
/// be misspelt, or wait for a script that somebody is about to write. For after the other checks.
void WarnOfUnusedAttributes();

/// Prints the files of events that nothing runs, neither a scenario of their name nor another script or definition;
/// false when there are any.
bool CheckEventFiles(const TSources& sources, const Lines& scenarios);
