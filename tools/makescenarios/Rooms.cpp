// What the windows have room for, in letters. A longer text would be cut off, or run over what stands beside it.
#include "makescenarios/Scripts.h"

#include "foundation/files/UFileParser.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/ULocalize.h"
#include "script/UKeywords.h"

namespace {

constexpr struct {
    std::string_view Keyword, Part; ///< for one with two texts: which it is
    int Parameter, Room;
} Rooms[] = {{"ScenDispName", "", 1, 20},       {"ScenText", "", 1, 170},          {"ScenVictoryCond", "", 1, 340},
             {"PopUpText", "title of ", 1, 32}, {"PopUpText", "text of ", 4, 320}, {"GenTextMsg", "title of ", 1, 45},
             {"GenTextMsg", "text of ", 3, 540}};

/// Their texts stand in the same places, and open in the same windows.
constexpr std::pair<std::string_view, std::string_view> SameWindows[] = {
    {"WinParams", "GenTextMsg"},    {"WinParamsVP", "GenTextMsg"}, {"LoseParams", "GenTextMsg"},
    {"LoseParamsVP", "GenTextMsg"}, {"LooseParams", "GenTextMsg"}, {"LooseParamsVP", "GenTextMsg"},
    {"PopUpAdvText", "PopUpText"}};

/// Those of a question stand behind their names.
constexpr std::pair<std::string_view, int> RoomsOfQuestions[] = {
    {"Title", 64},       {"MsgString", 420},   {"TextChoice1", 34},  {"TextChoice2", 34},  {"TextChoice3", 34},
    {"TextChoice4", 34}, {"ToolChoice1", 140}, {"ToolChoice2", 140}, {"ToolChoice3", 140}, {"ToolChoice4", 140}};

/// Of the texts in data/lists/, by the list and the key, with the place of each.
std::map<std::string, std::map<std::string, int>> Lengths;

} // namespace

void NoteLength(const std::string& kind, const std::string& place, std::string_view text) {
    Lengths[kind].emplace(place, CountOf(GetLocalString(text)));
}

void AskForLongTexts() {
    constexpr std::size_t leastExamples = 8, mostOdd = 3;
    for (const auto& [kind, lengths] : Lengths) {
        if (lengths.size() < leastExamples) continue;
        std::vector<std::pair<int, std::string>> sorted;
        for (const auto& [place, length] : lengths) sorted.emplace_back(length, place);
        std::ranges::sort(sorted, std::greater{});
        std::size_t odd = mostOdd;
        while (odd > 0 && sorted[odd - 1].first <= 2 * sorted[odd].first) --odd;
        for (std::size_t longest = 0; longest < odd; ++longest)
            Ask(sorted[longest].second,
                Concat("is a text of ", sorted[longest].first, " letters meant? All others have up to ",
                       sorted[odd].first, " here, and the windows may have no room for it"));
    }
}

void CheckRoom(const std::string& place, std::string_view what, std::string_view text, int room) {
    if (const int length = CountOf(GetLocalString(text)); length > room)
        Tell(place, Concat(what, " has ", length, " letters, and there is room for ", room));
}

void CheckRooms(const std::string& place, std::string_view line) {
    const std::string_view keyword = KeywordOf(line);
    const auto same =
        std::ranges::find_if(SameWindows, [&](const auto& pair) { return SameText(pair.first, keyword); });
    const std::string_view usual = same == std::end(SameWindows) ? keyword : same->second;
    // Without a text the title is a line of the list, which has the rest in its hint.
    const bool isListed = SameText(usual, "GenTextMsg") && ParameterOf(line, 3) == NullText;
    for (const auto& [word, part, parameter, room] : Rooms)
        if (SameText(usual, word) && !isListed)
            CheckRoom(place, Concat(part, keyword), ParameterOf(line, parameter), room);
    const auto parameters = ParametersOf(TFileParser::ValueOfLine(line));
    const auto isChoice = [](std::string_view parameter) { return SameText(parameter, "TextChoice1"); };
    if (std::ranges::none_of(parameters, isChoice)) return;
    std::string_view name;
    for (const std::string_view parameter : parameters) {
        for (const auto& [text, room] : RoomsOfQuestions)
            if (SameText(name, text)) CheckRoom(place, text, parameter, room);
        name = parameter;
    }
}
