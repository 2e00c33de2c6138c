// Fuzzes scripts. The input is the script; its head is also the files Fuzz.inc and Fuzz.sct, which it can include, and
// whose Event0 every research and structure sets off. Its first line says where it runs:
//
//     # campaign      in the campaign, which must then save and load
//     # host          the same, and a turn is hosted with the script as the campaign's events
//     # setup         on an empty world; what it makes must load, and a turn of it is hosted
#include "foundation/UDates.h"
#include "foundation/files/UBlockText.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/lists/UUIDs.h"
#include "host/UHost.h"
#include "script/UKeywords.h"
#include "support/LineMutator.h"
#include "support/Workshop.h"

using namespace fuzz;

namespace {

constexpr const char* Places[] = {"# campaign", "# campaign", "# host", "# setup"};
constexpr int UsesPerSeed = 12;
/// Few, as a file that includes itself is taken in 128 times.
constexpr int HeadLines = 12;

/// What an event finds selected.
constexpr const char* Selections[] = {
    "SelectFaction = CDV & SelectSubUnits = Area $areaCrownLands & SelectRegion = $rgnCrownharbour",
    "SelectFaction = CDV & SelectSubUnits = Families $famLeader",
    "SelectFaction = STU & SelectSubUnits = Domains 2",
    "SelectFaction = MRV & SelectSubUnits = Domains 0 & SelectFaction = CDV & SelectRegion = $rgnRedferry",
    "SelectFaction = IXR & SelectRegion = $rgnPalmreach",
    "SelectFaction = REB & SelectRegion = $rgnEdgeOfTheWorld",
    "SelectFaction = CMN"};

// --- Running an input

void LoadSampleWithTriggers() {
    for (auto& [name, text] : SampleFiles()) {
        if (name.ends_with(".res")) text.insert(0, "Triggers = Event0\r\nTemplateFile = Fuzz\r\n");
        if (name.ends_with(".str")) text.insert(0, "ScriptName = Event0\r\nScriptFileName = Fuzz\r\n");
    }
    RestoreSample();
    StartSample();
}

void ResetWhatScriptsChange() {
    CreateFolders(SavesFolder);
    ResetSettings();
    LoadSettings(SettingsFolder);
    SetTurnsPerYear(12);
    ResetGameUID();
}

void SaveAndLoad(TGameSim& game) {
    TBlockWriter out;
    {
        const ScopedValue whole(game.Host->Serializing, true);
        game.Serialize(out);
    }
    if (!game.UnSerialize(TTextLines(out.TakeBytes()))) Fail("After the script the game does not load");
}

void RunAsSetUp(TGameSim& game) {
    {
        const ScopedValue editing(EditorMode, true);
        game.GameFilePath = JoinPath(ScensFolder, "Fuzz.scn");
        if (!game.GenerateScenario(JoinPath(ScriptsFolder, "Fuzz.ini")) || !game.OnSaveGame()) return;
    }
    if (!game.OnNewGame_FilePicked(JoinPath(ScensFolder, THost::GetScenarioFileName(game.GameFilePath))))
        Fail("The scenario that the script has made does not load");
    if (StartLoadedScenario() && !HostOneTurn()) Fail("The scenario cannot be hosted");
}

void RunInCampaign(TGameSim& game, const Lines& script, bool hosted) {
    if (!game.OnNewGame_FilePicked(JoinPath(ScensFolder, "Narrows.scn"))) Fail("The campaign does not load");
    if (hosted) StartWar();
    if (hosted && !StartLoadedScenario()) Fail("The campaign does not start");
    game.GameFileKind = GameFile::Host;
    game.Script->SetScript(script);
    game.Script->Parse("");
    if (!hosted) return SaveAndLoad(game);
    if (!game.Host->GenerateTurnFiles(ExtractFileDir(game.GameFilePath)) ||
        !game.OnLoadGame_FilePicked(std::string(game.GameFilePath)))
        Fail("After the script the game does not load");
    if (!HostOneTurn()) Fail("After the script the game cannot be hosted");
}

// --- Making inputs

const Lines& Uses() {
    static const Lines uses = ReadWords("Uses.txt");
    return uses;
}

Lines LinesOfUse(std::string_view use) {
    return LinesOf(ReplaceEach(use, " & ", "\n"));
}

const TKeyword* KeywordOfUse(std::string_view use) {
    return FindKeyword(use.substr(0, use.find(' ')));
}

void AddEvent(Lines& script, std::string_view selection, const Lines& use) {
    const TKeyword* keyword = KeywordOfUse(use.front());
    const auto events = std::count(script.begin(), script.end(), "EndEvent");
    script.push_back(Concat("StartEvent = Event", events, "|999|2|Text|NULL|$rgnMillbend|NULL"));
    script.push_back(keyword && keyword->Runs == InConditions ? "Conditions" : "Actions");
    for (const Lines& part : {LinesOfUse(selection), use}) script.insert(script.end(), part.begin(), part.end());
    script.push_back("EndEvent");
}

void WriteSeeds() {
    for (const TKeyword* keyword : AllKeywords()) {
        const auto shows = [&](const std::string& use) { return ContainsStr(use, keyword->Name); };
        const bool frame = keyword->Runs == InEvent || ContainsStr(keyword->Name, "Event");
        if (keyword->Handle && !frame && std::none_of(Uses().begin(), Uses().end(), shows))
            Fail(Concat("words/Uses.txt lacks ", keyword->Name));
    }
    Lines seeds{"# setup\nCreateFaction = CDV", "# setup\n" + SampleFiles().at("Scripts/Lesson1.ini"),
                "# host\n" + SampleFiles().at("Events/Narrows.sct")};
    for (int first = 0; first < CountOf(Uses()); first += UsesPerSeed) {
        Lines script{Places[0]};
        for (int use = first; use < std::min(first + UsesPerSeed, CountOf(Uses())); ++use)
            AddEvent(script, Selections[0], LinesOfUse(Uses()[use]));
        seeds.push_back(Join(script, "\n"));
    }
    for (int index = 0; index < CountOf(seeds); ++index) AddSeed(Concat(index), seeds[index]);
}

void AddSlips(Lines& script, Slips& slips) {
    Lines lines;
    for (int count = 1 + slips.Below(4); count > 0; --count)
        for (const std::string& line : LinesOfUse(slips.OneOf(Uses())))
            lines.push_back(ContainsStr(line, "=") && slips.Below(3) > 0 ? slips.InLine(line) : line);
    AddEvent(script, slips.OneOf(Selections), lines);
}

} // namespace

extern "C" int LLVMFuzzerInitialize(int*, char***) {
    WriteSeedsIfAsked(WriteSeeds);
    LoadSampleWithTriggers();
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const Lines script = LinesOf(AsText(data, size));
    if (script.empty()) return 0;
    for (const char* name : {"Events/Narrows.sct", "Scripts/Fuzz.ini"}) WriteBytes(GameDir() / name, JoinLines(script));
    const Lines head(script.begin(), script.begin() + std::min(CountOf(script), HeadLines));
    for (const char* name : {"Events/Fuzz.sct", "Includes/Fuzz.inc"}) WriteBytes(GameDir() / name, JoinLines(head));
    ResetWhatScriptsChange();
    {
        TGameSim game;
        LetComputerPlay();
        if (script.front() == "# setup")
            RunAsSetUp(game);
        else
            RunInCampaign(game, script, script.front() == "# host");
    }
    RestoreSample();
    return 0;
}

extern "C" std::size_t LLVMFuzzerCustomMutator(std::uint8_t* data, std::size_t size, std::size_t maxSize,
                                               unsigned seed) {
    Slips slips(seed);
    Lines script = LinesOf(AsText(data, size));
    if (script.size() < 2 || slips.Below(20) == 0) script = {slips.OneOf(Places)};
    const int choice = script.size() < 2 ? 0 : slips.Below(12);
    const auto line = script.begin() + (script.size() < 2 ? 0 : 1 + slips.Below(CountOf(script) - 1));
    if (choice < 6) {
        AddSlips(script, slips);
    } else if (choice < 8) {
        *line = slips.InLine(*line);
    } else if (choice == 8) {
        const Lines use = LinesOfUse(slips.OneOf(Uses()));
        script.insert(line, use.begin(), use.end());
    } else if (choice == 9) {
        script.erase(line);
    } else if (choice == 10) {
        script.front() = slips.OneOf(Places);
    } else {
        return MutateLines(data, size, maxSize, seed, 1);
    }
    return StoreLines(script, data, maxSize);
}
