// What the fuzzers of a game maker's files share: changing the sample, playing it, and the slips that makers make.
#pragma once

#include "foundation/UTypes.h"
#include "support/Sample.h"

#include <map>
#include <random>

namespace fuzz {

/// The sample's files by their paths below GameDir, such as "GameData/Areas.ini".
std::map<std::string, std::string>& SampleFiles();
/// Undoes what an input or the game has written. A file outside GameDir is a finding.
void RestoreSample();

/// On all sides, and with the same dice each time.
void LetComputerPlay();
/// Sets the nations of the loaded campaign against each other.
void StartWar();
/// Makes a game of the scenario in memory, for its first real nation.
bool StartLoadedScenario();
bool HostOneTurn();

Lines LinesOf(std::string_view text);
/// The lines of a file in fuzz/words/, without the comments.
Lines ReadWords(std::string_view name);
/// For LLVMFuzzerCustomMutator: puts the lines in the input's place, as far as they fit.
std::size_t StoreLines(const Lines& lines, std::uint8_t* data, std::size_t maxSize);

class Slips {
public:
    explicit Slips(unsigned seed) : Generator(seed) {}
    int Below(int count) { return static_cast<int>(Generator() % count); }
    const auto& OneOf(const auto& items) { return *std::next(std::begin(items), Below(std::size(items))); }
    /// A value at or beyond some limit, a wrong UID, a word or nothing.
    std::string Value();
    /// "Key = a|b c;d" with one of a, b, c and d replaced, or one more at the end.
    std::string InLine(std::string line);

private:
    std::mt19937 Generator;
};

} // namespace fuzz
