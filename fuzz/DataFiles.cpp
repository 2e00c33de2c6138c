// Fuzzes the files that a maker of games writes. An input says how far to go, and what to change in the sample:
//
//     play Narrows                  "load" only reads the files; "play" and "make" host a turn of that scenario,
//     >> GameData/Models/*.mdl      "make" after running its set-up script
//     Hits = 0                      after ">>": this key gets this value in all these files
//     == GameData/Areas.ini         after "==": the new text of these files; without one they are deleted
//     {Area}
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "support/LineMutator.h"
#include "support/Workshop.h"

using namespace fuzz;

namespace {

constexpr std::string_view SetKeys = ">> ", SetText = "== ";
constexpr std::size_t MostSeedLines = 400;
constexpr const char* Goals[] = {"load",         "load", "play Tutorial", "play Narrows", "play Narrows twice",
                                 "make Tutorial"};

/// Files that the game reads where they exist.
const Lines OptionalFiles = {"GameData/Models/Models.Cached", "GameData/Units/Units.Cached",
                             "GameData/Regions/Regions.Cached", "GameData/PRDices.ini"};

bool IsHeading(std::string_view line) {
    return line.starts_with(SetKeys) || line.starts_with(SetText);
}

// --- Running an input

Lines WithKeys(std::string_view text, std::span<const std::string> keyLines) {
    Lines lines = LinesOf(text);
    for (const std::string& wanted : keyLines) {
        const std::string_view key = TFileParser::KeyOfLine(wanted);
        bool found = false;
        for (std::string& line : lines)
            if (!key.empty() && TrimLeft(line).starts_with(key) && TFileParser::KeyOfLine(line) == key) {
                line = wanted;
                found = true;
            }
        if (!found) lines.insert(lines.begin(), wanted);
    }
    return lines;
}

void ChangeFiles(const Lines& input) {
    std::map<std::string, std::string> changed;
    for (auto heading = std::find_if(input.begin(), input.end(), IsHeading); heading != input.end();) {
        const auto next = std::find_if(heading + 1, input.end(), IsHeading);
        const Lines body(heading + 1, next);
        const std::string mask = heading->substr(SetKeys.size());
        if (Contains(OptionalFiles, mask)) changed[mask] = JoinLines(body);
        for (const auto& [name, text] : SampleFiles()) {
            if (name.ends_with(".scn") || !MatchesMask(name, mask)) continue;
            std::string& now = changed.emplace(name, text).first->second;
            now = JoinLines(heading->starts_with(SetKeys) ? WithKeys(now, body) : body);
        }
        heading = next;
    }
    for (const auto& [name, text] : changed) {
        std::filesystem::remove(GameDir() / name);
        if (!text.empty()) WriteBytes(GameDir() / name, text);
    }
}

void Play(std::string_view goal) {
    TGameSim game;
    LetComputerPlay();
    const std::string_view scenario = ContainsStr(goal, "Narrows") ? "Narrows" : "Lesson1";
    if (goal.starts_with("make")) {
        TGameSim::ListGenerationScripts();
        const ScopedValue editing(EditorMode, true);
        if (!game.GenerateScenario(JoinPath(ScriptsFolder, Concat(scenario, ".ini"))) || !game.OnSaveGame()) return;
    } else if (!goal.starts_with("play")) {
        return;
    }
    if (!game.OnNewGame_FilePicked(JoinPath(ScensFolder, Concat(scenario, ".scn")))) return;
    if (scenario == "Narrows") StartWar();
    if (StartLoadedScenario() && HostOneTurn() && goal.ends_with("twice")) HostOneTurn();
}

// --- Making inputs

/// The files of one folder that have the same extension, and the key lines that they hold or could hold.
struct Kind {
    Lines Names, KeyLines;
};

std::string KindOf(std::string_view name) {
    return name.ends_with(".ini") ? std::string(name) : Concat(ExtractFilePath(name), '*', ExtractFileExt(name));
}

std::map<std::string, Kind> FindKinds() {
    std::map<std::string, Kind> kinds;
    std::set<std::string> seen;
    const auto add = [&](const std::string& kind, std::string_view line) {
        if (seen.insert(Concat(kind, TFileParser::KeyOfLine(line))).second) kinds[kind].KeyLines.emplace_back(line);
    };
    for (const auto& [name, text] : SampleFiles()) {
        if (name.ends_with(".scn")) continue;
        kinds[KindOf(name)].Names.push_back(name);
        for (const std::string_view line : SplitLines(text)) add(KindOf(name), line);
    }
    for (const std::string& row : ReadWords("Keys.txt"))
        for (const auto& entry : kinds)
            if (Fields keys(row); entry.first.ends_with(Concat('.', keys.Next())))
                while (!keys.AtEnd()) add(entry.first, Concat(keys.Next(), " = 1"));
#define SETTING(kind, key, ...) add("Settings/*.opt", #key " = 1");
#include "settings/keys/All.inc"
#undef SETTING
    return kinds;
}

const std::map<std::string, Kind>& Kinds() {
    static const auto kinds = FindKinds();
    return kinds;
}

/// Changes some keys in one file of a kind, in half of them or in all.
void AddSlips(Lines& input, Slips& slips) {
    const auto& [mask, kind] = slips.Below(4) == 0 ? *Kinds().find("Settings/*.opt") : slips.OneOf(Kinds());
    const Lines targets{slips.OneOf(kind.Names), ReplaceFirst(mask, "*", "*[13579]"), mask};
    input.push_back(Concat(SetKeys, mask.starts_with("Settings") ? mask : slips.OneOf(targets)));
    for (int count = 1 + slips.Below(6); count > 0; --count) input.push_back(slips.InLine(slips.OneOf(kind.KeyLines)));
}

std::string Replacing(std::string_view name, std::string_view text, std::size_t mostLines = MostSeedLines) {
    Lines lines = LinesOf(text);
    lines.resize(std::min(lines.size(), mostLines));
    return Concat(SetText, name, '\n', Join(lines, "\n"), '\n');
}

void WriteSeeds() {
    Lines seeds;
    for (const auto& entry : Kinds()) {
        const std::string& name = entry.second.Names.back();
        seeds.push_back("play Tutorial\n" + Replacing(name, SampleFiles().at(name)));
    }
    const std::string cached = ">> Settings/Game.opt\nsysCachedModels = 1\n";
    seeds.push_back("play Narrows\n" + cached);
    StartSample();
    seeds.push_back("load\n" + cached + Replacing(OptionalFiles[0], JoinLines(Models.WriteCache()), 3));
    seeds.push_back("load\n" + cached + Replacing(OptionalFiles[1], JoinLines(UnitDefs.WriteCache()), 3));
    const std::string& region = SampleFiles().at(Kinds().at("GameData/Regions/*.rgn").Names.front());
    seeds.push_back("load\n" + Replacing(OptionalFiles[2], "#RegionStart#\n" + region + "#RegionEnd#"));
    seeds.push_back("play Narrows\n" + Replacing(OptionalFiles[3], "1\n100\n50"));
    seeds.push_back("make Tutorial\n");
    for (int index = 0; index < CountOf(seeds); ++index) AddSeed(Concat(index), seeds[index]);
}

} // namespace

extern "C" int LLVMFuzzerInitialize(int*, char***) {
    RestoreSample();
    WriteSeedsIfAsked(WriteSeeds);
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const Lines input = LinesOf(AsText(data, size));
    if (input.empty()) return 0;
    ChangeFiles(input);
    if (TryStartSample()) Play(input.front());
    RestoreSample();
    return 0;
}

extern "C" std::size_t LLVMFuzzerCustomMutator(std::uint8_t* data, std::size_t size, std::size_t maxSize,
                                               unsigned seed) {
    Slips slips(seed);
    Lines input = LinesOf(AsText(data, size));
    if (input.size() < 2 || slips.Below(10) == 0) input = {slips.OneOf(Goals)};
    const int choice = input.size() < 2 ? 0 : slips.Below(10);
    const int line = input.size() < 2 ? 0 : 1 + slips.Below(CountOf(input) - 1);
    if (choice < 5)
        AddSlips(input, slips);
    else if (choice < 7)
        input[line] = slips.InLine(input[line]);
    else if (choice == 7)
        input.erase(input.begin() + line);
    else if (choice == 8)
        input.front() = slips.OneOf(Goals);
    else
        return MutateLines(data, size, maxSize, seed, 1);
    return StoreLines(input, data, maxSize);
}
