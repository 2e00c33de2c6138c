// Telling the slips in a generated game folder, with the lines of data/ that its files come from.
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

    /// For the next IsSpoilt. A thing that bears the name of another one is left out.
    void NoteSpoilt(std::string_view path) const;

private:
    struct TSource {
        std::string File;
        std::vector<int> Lines;
    };
    const std::string& ShownAs(std::string_view path) const;

    std::map<std::string, TSource> Files;
    mutable std::map<std::string, std::string, std::less<>> Shown; ///< by path: each takes a look at the disk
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
/// For a name that is missing: only the first line that has it is told.
void TellOnce(const std::string& place, std::string_view complaint);
/// The same for what one scenario lacks. The other lines are sound where another one takes them in.
void TellOfScenario(const std::string& place, std::string_view complaint);
/// Prints what may be a slip and may be meant, once. It stops nothing.
void Ask(const std::string& place, std::string_view question);
int CountToldSlips();
bool IsTold(const std::string& place);

/// Whether the complaint names something whose definition has slips: what scripts do with it fails as well.
bool IsSpoilt(std::string_view complaint);
