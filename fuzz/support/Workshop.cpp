// Restoring the copy of the sample, playing on it, and making slips.
#include "support/Workshop.h"

#include "foundation/maths/UDice.h"
#include "foundation/texts/UText.h"
#include "host/UHost.h"
#include "script/UScriptEngine.h"

namespace fs = std::filesystem;

namespace fuzz {

namespace {

/// The files of the copy bear this time until somebody writes them.
const fs::file_time_type Untouched = std::chrono::file_clock::from_sys(std::chrono::sys_seconds{});

std::map<std::string, std::string> ReadSample() {
    std::map<std::string, std::string> files;
    for (const auto& entry : fs::recursive_directory_iterator(GameDir()))
        if (entry.is_regular_file() && entry.path().has_extension())
            files[entry.path().lexically_relative(GameDir())] = ReadBytes(entry);
    return files;
}

} // namespace

std::map<std::string, std::string>& SampleFiles() {
    static auto files = ReadSample();
    return files;
}

void RestoreSample() {
    const auto& files = SampleFiles();
    const std::string inside = GameDir() / "";
    fs::remove_all(GameDir() / "Saves");
    std::set<std::string> intact;
    for (const auto& entry : fs::recursive_directory_iterator(GameDir().parent_path())) {
        const std::string& path = entry.path().native();
        if (entry.is_directory()) continue;
        if (!path.starts_with(inside)) Fail("A file was written outside the game's folder: " + path);
        if (entry.last_write_time() == Untouched)
            intact.insert(path.substr(inside.size()));
        else
            fs::remove(entry);
    }
    for (const auto& [name, bytes] : files) {
        if (intact.contains(name)) continue;
        WriteBytes(GameDir() / name, bytes);
        fs::last_write_time(GameDir() / name, Untouched);
    }
}

void LetComputerPlay() {
    AllAI = true;
    RenewSeed = false;
    RandSeed = 1;
}

void StartWar() {
    static const Lines war = ReadWords("War.txt");
    GameSim->Script->SetScript(war);
    GameSim->Script->Parse("");
}

bool StartLoadedScenario() {
    for (const TFaction* faction : *GameSim->Factions)
        if (faction->GetTag() != "NON" && faction->GetTag() != "REB")
            return GameSim->OnNewGame_FactionPicked(faction->UID);
    return false;
}

bool HostOneTurn() {
    GameSim->SkipOrdersCheck = true;
    if (GameSim->EndTurn() != EndTurnResult::Hosting) return false;
    while (GameSim->Host->Hosting)
        if (!GameSim->Host->MakeStep()) return false;
    return true;
}

Lines LinesOf(std::string_view text) {
    const auto lines = SplitLines(text);
    return {lines.begin(), lines.end()};
}

Lines ReadWords(std::string_view name) {
    Lines words = LinesOf(ReadBytes(fs::path(ZEK_WORDS_DIR) / name));
    std::erase_if(words, [](const std::string& line) { return line.starts_with('#'); });
    return words;
}

std::size_t StoreLines(const Lines& lines, std::uint8_t* data, std::size_t maxSize) {
    return Join(lines, "\n").copy(reinterpret_cast<char*>(data), maxSize);
}

std::string Slips::Value() {
    constexpr const char* odd[] = {
        "-1",   "0",   "",    "-1",         "0",          "2147483647", "-2147483647", "-2147483648", "2000000000",
        "-100", "100", "999", "65536",      "1000000",    "-1000000",   "NULL",        "word",        "MRV",
        "REB",  "CMN", "ALL", "0000/00/00", "9999/99/99", "$$",         "{/Faction}",  "a&b\xA7",     "..\\..\\Out"};
    return Below(4) == 0 ? std::to_string(Below(1 + Below(150))) : OneOf(odd);
}

std::string Slips::InLine(std::string line) {
    std::vector<std::size_t> starts;
    if (!ContainsStr(line, "=")) starts.push_back(0);
    for (std::size_t at = line.find('=') + 1; at < line.size(); ++at)
        if (at > 0 && line[at] != ' ' && Contains(std::string_view("=|; "), line[at - 1])) starts.push_back(at);
    if (starts.empty() || Below(12) == 0) return Concat(line, '|', Value());
    const std::size_t start = OneOf(starts);
    return line.replace(start, line.find_first_of("|; ", start) - start, Value());
}

} // namespace fuzz
