// Saved games know a block, a region or a sound by its number alone, so it keeps the one that it had when they were
// made.
#include "makegame/GameFolder.h"

#include <sstream>

namespace makegame {

namespace {

using TNumbers = std::map<std::string, std::string>; ///< by the aliases, "$MDLGUARD"

TNumbers ReadNumbers(std::string aliases) {
    std::erase(aliases, '\r');
    std::istringstream lines(aliases);
    TNumbers numbers;
    for (std::string line; std::getline(lines, line);) numbers.emplace(KeyOf({line, {}}), ValueOf({line, {}}));
    return numbers;
}

} // namespace

void CheckSavedNumbers(const Path& folder, const TGameFolder& game) {
    const Path saves = folder / "Saves", aliases = folder / AliasesName;
    if (!is_directory(saves) || is_empty(saves) || !exists(aliases)) return;
    const TNumbers saved = ReadNumbers(ReadBytes(aliases));
    const TPlace* pushing = nullptr; // the new one above it
    bool isTold = false;
    for (const auto& [alias, number, place] : game.AllNumbered()) {
        if (number == 0) { // another list begins
            isTold = false;
            pushing = nullptr;
        }
        const auto known = saved.find("$" + UpperCased(alias));
        if (!isTold && known != saved.end() && known->second != std::to_string(number)) {
            TNotedSlips::Add({pushing ? *pushing : place,
                              "saved games would take another for $" + alias + ", which was number " + known->second +
                                  " of its list and is now " + std::to_string(number) +
                                  ": put new ones at the end and take none away, or delete " + saves.string()});
            isTold = true;
        }
        pushing = known == saved.end() ? &place : nullptr;
    }
}

} // namespace makegame
