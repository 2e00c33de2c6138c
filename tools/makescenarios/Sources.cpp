// Which slips have been told, and where the lines of the game folder come from.
#include "makescenarios/Sources.h"

#include "foundation/files/UDataFaults.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/UFields.h"
#include "platform/System.h"

#include <set>

namespace {

std::string ToldBefore; ///< by makegame
std::set<std::string> Told, Places, Missing, Asked;
std::set<std::string> Spoilt; ///< the names of the things whose definitions have slips

} // namespace

void Tell(const std::string& place, std::string_view complaint) {
    const std::string slip = Concat(place, ": ", complaint);
    if (ContainsStr(ToldBefore, Concat(place, ": "))) return;
    Places.insert(place);
    if (Told.insert(slip).second) platform::PrintError(slip);
}

void TellOnce(const std::string& place, std::string_view complaint) {
    TellOfScenario(place, complaint);
    Places.insert(place);
}

void TellOfScenario(const std::string& place, std::string_view complaint) {
    if (Missing.emplace(complaint).second) Tell(place, complaint);
}

void Ask(const std::string& place, std::string_view question) {
    const std::string line = Concat(place, ": question: ", question);
    if (!IsTold(place) && Asked.insert(line).second) platform::PrintError(line);
}

int CountToldSlips() {
    return CountOf(Told);
}

bool IsTold(const std::string& place) {
    return Places.contains(place) || ContainsStr(ToldBefore, Concat(place, ": "));
}

bool IsSpoilt(std::string_view complaint) {
    return std::ranges::any_of(Spoilt, [&](const std::string& name) { return ContainsStr(complaint, name); });
}

TSources::TSources() {
    ToldBefore = Join(ReadLines(JoinPath(GameFolder(), ".slips")).value_or(Lines{}), "\n");
    for (const std::string& row : ReadLines(JoinPath(GameFolder(), ".sources")).value_or(Lines{})) {
        TSource& source = Files[std::string(GetField(row, 1, ';'))];
        source.File = GetField(row, 2, ';');
        for (Fields fields(Trim(GetField(row, 3, ';')), ' '); !fields.AtEnd();)
            source.Lines.push_back(fields.NextInt());
    }
    if (ToldBefore.empty()) return;
    for (const auto& [path, source] : Files)
        for (const int line : source.Lines)
            if (ContainsStr(ToldBefore, Concat("data/", source.File, ':', line, ": "))) NoteSpoilt(path);
}

const std::string& TSources::ShownAs(std::string_view path) const {
    const auto known = Shown.find(path);
    return known != Shown.end() ? known->second : Shown.emplace(path, ShownPath(path)).first->second;
}

std::string TSources::PlaceOf(std::string_view path, int line) const {
    const std::string& shown = ShownAs(path);
    const auto found = Files.find(shown);
    if (found == Files.end() || !IsIndexOf(line, found->second.Lines)) return Concat(shown, ':', line + 1);
    return Concat("data/", found->second.File, ':', found->second.Lines[line]);
}

void TSources::NoteSpoilt(std::string_view path) const {
    const Lines lines = ReadLines(path).value_or(Lines{});
    const auto name = std::ranges::find(lines, "Name", TFileParser::KeyOfLine);
    const auto source = Files.find(ShownAs(path));
    if (name == lines.end() || source == Files.end()) return;
    const std::vector<int>& places = source->second.Lines;
    const int index = static_cast<int>(name - lines.begin());
    if (IsIndexOf(index, places) && places[index] > places[0]) Spoilt.emplace(TFileParser::ValueOfLine(*name));
}
