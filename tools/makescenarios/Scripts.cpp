// The words of scripts, and the order of an event's lines.
#include "makescenarios/Scripts.h"

#include "forces/definitions/UModel.h"
#include "forces/definitions/UUnitDef.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/ULocalize.h"
#include "game/UGameSim.h"
#include "makegame/Nearest.h"
#include "rules/UFactionDef.h"
#include "rules/UStrucDef.h"
#include "script/UKeywords.h"
#include "world/map/URegionDefs.h"

#include <set>

namespace {

/// `open` are the scripts that take this one in.
void AddScript(const TSources& sources, std::string_view path, Lines open, std::vector<TScriptLine>& script) {
    open.emplace_back(path);
    const Lines lines = ReadLines(path).value_or(Lines{});
    for (int line = 0; line < CountOf(lines); ++line) {
        const std::string_view word = KeywordOf(lines[line]);
        const std::string included = JoinPath(word.ends_with(".sct") ? EventsFolder : IncludesFolder, word);
        const bool isInclude = IsInclude(word) && FileExists(included);
        const bool isOpen = std::ranges::any_of(open, [&](const std::string& one) { return SameText(one, included); });
        if (isInclude && isOpen) Tell(sources.PlaceOf(path, line), Concat(word, " takes in itself, over this line"));
        // One that is refused would have a slip in each event.
        if (isInclude && !IsTold(sources.PlaceOf(path, line))) AddScript(sources, included, open, script);
        script.push_back({isInclude ? "" : lines[line], sources.PlaceOf(path, line), isInclude && isOpen});
    }
}

// --- The order of an event's lines

bool IsDate(std::string_view text) {
    const std::string_view date = Trim(text);
    return date.size() == 10 && date.find_first_not_of("0123456789/") == date.npos && CountChar(date, '/') == 2;
}

/// Follows a script from event to event.
class TEventReader {
public:
    void Read(const TScriptLine& line) {
        const std::string_view word = KeywordOf(line.Text);
        const TKeyword* keyword = FindKeyword(word);
        if (!keyword || IsInclude(word)) return;
        const auto is = [&](std::string_view name) { return SameText(word, name); };
        if (is("StartEvent")) {
            Begin(line);
        } else if (is("EndEvent")) {
            End(line);
        } else if (is("Conditions")) {
            Enter(line, Sections::Conditions);
        } else if (is("Actions")) {
            Enter(line, Sections::Actions);
        } else {
            CheckPlace(line, *keyword);
            if (is("MinDate")) MinDate = FirstOf(line.Text);
            if (is("MaxDate") && IsDate(MinDate) && FirstOf(line.Text) < MinDate && !IsTold(line.Place))
                Tell(line.Place, Concat("this event can't run: its MinDate is ", MinDate));
        }
    }

    void Finish() const {
        if (Section != Sections::Outside) Tell(Start, Concat("the event ", Event, " has no EndEvent"));
    }

private:
    enum class Sections { Outside, Head, Conditions, Actions };

    void Begin(const TScriptLine& line) {
        Finish();
        Event = FirstOf(line.Text);
        Start = line.Place;
        Section = Sections::Head;
        MinDate.clear();
        IsInOrder = true;
        const auto [known, isNew] = Known.emplace(UpperCase(Event), line.Place);
        // An include may begin it for one nation after the other.
        if (!isNew && known->second != line.Place)
            Tell(line.Place, Concat("the event ", Event, " is already begun at ", known->second));
    }

    void End(const TScriptLine& line) {
        if (IsInOrder && Section == Sections::Outside) Tell(line.Place, "this EndEvent ends no event");
        if (IsInOrder && (Section == Sections::Head || Section == Sections::Conditions))
            Tell(Start, Concat("the event ", Event, " has no Actions, so it does nothing"));
        Section = Sections::Outside;
        IsInOrder = true;
    }

    void Enter(const TScriptLine& line, Sections section) {
        if (Section == Sections::Outside) {
            if (IsInOrder) Tell(line.Place, "this line stands in no event; StartEvent begins one");
            IsInOrder = false;
            return;
        }
        if (Section >= section) Tell(line.Place, "an event has its Conditions once, and then its Actions");
        Section = section;
    }

    /// Only the first line of an event is told: most likely another one is missing above it, and all that follow are
    /// right.
    void CheckPlace(const TScriptLine& line, const TKeyword& keyword) {
        if (keyword.Runs == Nowhere || keyword.Runs == Anywhere || !IsInOrder) return;
        const auto complain = [&](std::string_view what) {
            IsInOrder = false;
            Tell(line.Place, Concat(keyword.Name, " ", what));
        };
        if (Section == Sections::Outside) return complain("stands in no event; StartEvent begins one");
        if (keyword.Runs == InEvent) return;
        if (Section == Sections::Head)
            return complain(keyword.Runs & InConditions ? "needs the line Conditions above it, or Actions"
                                                        : "needs the line Actions above it");
        if (Section == Sections::Conditions && !(keyword.Runs & InConditions))
            return complain("is no condition, and belongs behind the line Actions");
        if (Section == Sections::Actions && !(keyword.Runs & InActions))
            complain("is a condition, and belongs behind Conditions");
    }

    Sections Section = Sections::Outside;
    bool IsInOrder = true;
    std::string Event, Start, MinDate;
    std::map<std::string, std::string> Known;
};

/// Three capitals, but for the options of some keywords, and what the events of research and treaties write for a tag.
bool LooksLikeTag(std::string_view text) {
    constexpr std::string_view others[] = {
        FactionTag::Common, "XXX", "YYY", "NOT", "ALL", "MAP", "MAX", "REG", "AIR", "NAV", "GHQ"};
    return text.size() == 3 && std::ranges::all_of(text, [](char c) { return c >= 'A' && c <= 'Z'; }) &&
           !Contains(others, text);
}

/// Whose parameters are names and texts, which may be three capitals as well.
constexpr std::string_view FreeTexts[] = {
    "SetName",  "ShortName",       "Text",       "FlavorName", "GMEParam",     "PlannedCityName", "ScenDispName",
    "ScenText", "ScenVictoryCond", "GenTextMsg", "PopUpText",  "SetActorPool", "ObsoleteModelGen"};

/// They have no parameter beside it.
constexpr std::string_view WholeTexts[] = {"ScenDispName", "ScenText", "ScenVictoryCond"};

constexpr std::string_view KeywordsOfDates[] = {"ScenStart", "ScenEnd", "MinDate", "MaxDate", "FixedDate"};

/// "==" or "=2", which would test nothing.
bool IsMisspeltComparison(std::string_view parameter) {
    return Contains(std::string_view("<>=!"), parameter.front()) && !Compare(0, parameter, 0);
}

std::string PerhapsKeyword(std::string_view word) {
    std::vector<std::string_view> keywords;
    for (const TKeyword* keyword : AllKeywords()) keywords.emplace_back(keyword->Name);
    return makegame::Perhaps(word, keywords);
}

/// What the last number of a line may be.
constexpr struct {
    std::string_view Keyword;
    int Least, Most;
} LastNumbers[] = {{"Probability", 1, 100},
                   {"SetFacRelationships", -100, 100},
                   {"ChgFacRelationships", -200, 200},
                   {"SetControl", 0, 100}};

std::string_view RegionNamedTwice(const std::vector<std::string_view>& parameters) {
    std::set<std::string_view> regions;
    for (const std::string_view parameter : parameters)
        if (parameter.starts_with("$rgn") && !regions.insert(parameter).second) return parameter;
    return {};
}

void CheckWords(const TSources& sources, const std::string& path) {
    const Lines lines = ReadLines(path).value_or(Lines{});
    for (int line = 0; line < CountOf(lines); ++line) {
        NoteWhatScriptsName(lines[line]);
        NoteNumberInScript(sources.PlaceOf(path, line), lines[line]);
        CheckRooms(sources.PlaceOf(path, line), lines[line]);
        const std::string_view word = KeywordOf(lines[line]);
        if (word.starts_with('@'))
            Tell(sources.PlaceOf(path, line),
                 Concat("a row of ", TextBefore(word, " "),
                        " stands in data/scenarios; write it into an .inc there, and name that file here"));
        else if (!word.empty() && !IsInclude(word) && !FindKeyword(word))
            Tell(sources.PlaceOf(path, line), Concat("there is no keyword ", word, PerhapsKeyword(word)));
        const auto isWord = [&](std::string_view text) { return SameText(text, word); };
        if (word.empty() || IsInclude(word)) continue;
        const std::string value = ReplaceEach(TextBefore(TFileParser::ValueOfLine(lines[line]), "//"), ";", "|");
        if (value.starts_with('|') || ContainsStr(value, "||"))
            Tell(sources.PlaceOf(path, line), "a parameter without a text moves all others up; write NULL");
        const auto parameters = ParametersOf(value);
        if (std::ranges::any_of(FreeTexts, isWord)) {
            const bool isWhole = std::ranges::any_of(WholeTexts, isWord);
            if (const std::string_view text = TFileParser::ValueOfLine(lines[line]);
                ContainsStr(text, ";") && (isWhole || ContainsStr(text, "|")))
                Tell(sources.PlaceOf(path, line), "a text can't hold \";\", which parts the parameters as \"|\" does");
            for (const std::string_view text : parameters)
                if (ContainsStr(GetLocalString(text), "|"))
                    Tell(sources.PlaceOf(path, line),
                         Concat("the text ", text, " can't hold \"|\", which parts the parameters"));
            continue;
        }
        for (const auto& [keyword, least, most] : LastNumbers)
            if (const int number = StrToIntDef(value.substr(value.rfind('|') + 1), least);
                isWord(keyword) && (number < least || number > most))
                Tell(sources.PlaceOf(path, line), Concat(keyword, " is ", least, " to ", most, ", and not ", number));
        if (const std::string_view picture = ParameterOf(lines[line], 5); isWord("StartEvent") && !picture.empty() &&
                                                                          picture != NullText &&
                                                                          !SameText(ExtractFileExt(picture), ".png"))
            Tell(sources.PlaceOf(path, line),
                 Concat("\"", picture, "\" stands in the place of the picture; write NULL for none"));
        if (const std::string_view region = RegionNamedTwice(parameters); !region.empty())
            Ask(sources.PlaceOf(path, line), Concat("this line names ", region, " twice"));
        if (std::ranges::any_of(KeywordsOfDates, isWord) && !IsDate(GetField(value, 1)))
            Tell(sources.PlaceOf(path, line), Concat(word, " takes a date like 1001/04/01"));
        for (const std::string_view parameter : parameters) {
            if (LooksLikeTag(parameter) && !FactionDefs.GetByTag(parameter))
                TellOnce(sources.PlaceOf(path, line), Concat("no nation has the tag ", parameter));
            if (IsMisspeltComparison(parameter))
                Tell(sources.PlaceOf(path, line),
                     Concat("a comparison is <, <=, =, >= or >, and not \"", parameter, "\""));
        }
    }
}

int NumberOf(std::string alias) {
    TFileParser::ParseLine(alias);
    return StrToIntDef(alias, NotANumber);
}

/// "City 2 Whalehaven Harbor 2" lacks a comma, and the town would bear the harbour in its name.
void CheckNameOfTown(const TScriptLine& line) {
    constexpr int roomOnPlate = 22;
    const std::string_view name = FirstOf(line.Text);
    CheckRoom(line.Place, "this name", name, roomOnPlate);
    for (const std::string_view word : Fields(name.substr(TextBefore(name, " ").size()), ' '))
        if (StrucDefs.TryGet(NumberOf(Concat("$stc", word))))
            Ask(line.Place, Concat("is \"", name, "\" meant as a name, or is a comma missing before ", word, '?'));
}

bool LiesAtWater(int region) {
    return std::ranges::any_of(RegionDefs.GetRegionsList(region, 1),
                               [](int near) { return RegionDefs.IsWaterRegion(near); });
}

/// The game builds them without a word: up to their last level, and harbours without a coast.
void CheckStructures(const std::vector<TScriptLine>& script) {
    const ScopedValue blanksEndNames(TFileParser::NamesMayContainBlanks, false);
    const TStrucDef* structure = nullptr;
    bool isOfStructure = false;
    int region = NoUID;
    for (const TScriptLine& line : script) {
        const std::string_view word = KeywordOf(line.Text);
        if (SameText(word, "SelectRegion")) region = NumberOf(std::string(FirstOf(line.Text)));
        if (StartsWithText(word, "Create")) {
            isOfStructure = SameText(word, "CreateStruc");
            structure = nullptr;
        }
        if (!isOfStructure || !StartsWithText(word, "Set")) continue;
        if (SameText(word, "SetName")) CheckNameOfTown(line);
        std::string text = line.Text;
        TFileParser::ParseLine(text);
        const int number = StrToIntDef(FirstOf(text), NotANumber);
        if (SameText(word, "SetType")) structure = StrucDefs.TryGet(number);
        if (structure && structure->IsHarbor && RegionDefs.IsRegion(region) && !LiesAtWater(region))
            Ask(line.Place, Concat("is a ", structure->Name, " meant for ", RegionDefs.Get(region)->Name,
                                   "? There is no water beside it"));
        if (structure && SameText(word, "SetLevel") && (number < 1 || number > structure->MaxLevel))
            Tell(line.Place,
                 Concat(structure->Name, " has the levels 1 to ", structure->MaxLevel, ", and not ", number));
    }
}

/// Whose the unit or model is that the word names; empty for all others.
std::string OwnerOf(std::string_view word) {
    std::string number(word);
    if (!word.starts_with("$uni") && !word.starts_with("$mdl")) return {};
    TFileParser::ParseLine(number);
    const int uid = StrToIntDef(number, NoUID);
    if (const TUnitDef* unit = UnitDefs.TryGet(uid); unit && word.starts_with("$uni")) return unit->NationTag;
    if (const TModel* model = Models.TryGet(uid); model && word.starts_with("$mdl")) return model->NationTag;
    return {};
}

/// Troops may serve another nation, but most likely the wrong one is selected.
void CheckOwners(const std::vector<TScriptLine>& script) {
    const ScopedValue blanksEndNames(TFileParser::NamesMayContainBlanks, false);
    constexpr std::string_view ofNobody[] = {"", FactionTag::Common, "REB"};
    constexpr std::string_view ofAll = "SetTrsAssetsInfos"; // wagons and trains that only stand for a transport
    std::string selected;
    for (const TScriptLine& line : script) {
        const std::string_view keyword = KeywordOf(line.Text);
        if (SameText(keyword, "SelectFaction")) selected = FirstOf(line.Text);
        if (IsInclude(keyword)) selected.clear(); // there is none, so nobody knows whom it would select
        const auto isOwn = [&](const TUnitDef* unit) { return SameText(unit->NationTag, selected); };
        if (Contains(ofNobody, selected) || SameText(keyword, ofAll) || std::ranges::none_of(UnitDefs, isOwn)) continue;
        const std::string value = ReplaceEach(ReplaceEach(TFileParser::ValueOfLine(line.Text), ";", "|"), "|", " ");
        for (const std::string_view word : Fields(value, ' '))
            if (const std::string owner = OwnerOf(word); !Contains(ofNobody, owner) && !SameText(owner, selected))
                Ask(line.Place, Concat("is ", word.substr(4), " meant? It belongs to ", owner, ", and ", selected,
                                       " is selected here"));
    }
}

/// A nation at war with itself has forgotten to select another one.
void CheckPartners(const std::vector<TScriptLine>& script) {
    constexpr std::string_view keywords[] = {"AddDiploItem", "SetFacRelationships", "ChgFacRelationships"};
    std::string selected;
    for (const TScriptLine& line : script) {
        const std::string_view word = KeywordOf(line.Text);
        const auto isWord = [&](std::string_view text) { return SameText(text, word); };
        if (isWord("SelectFaction")) selected = FirstOf(line.Text);
        if (IsInclude(word)) selected.clear();
        if (selected.empty() || !std::ranges::any_of(keywords, isWord)) continue;
        for (const std::string_view parameter : ParametersOf(TFileParser::ValueOfLine(line.Text)))
            if (SameText(parameter, selected))
                Tell(line.Place,
                     Concat(selected, " is selected here, and can't deal with itself; is a SelectFaction missing?"));
    }
}

/// An event that may run 0 times waits until another line allows it.
void CheckCounts(const std::vector<TScriptLine>& script) {
    const auto parameter = [](const TScriptLine& line, int number) {
        return UpperCase(ParameterOf(line.Text, number));
    };
    std::set<std::string> allowed;
    for (const TScriptLine& line : script) {
        const std::string_view word = KeywordOf(line.Text);
        if (SameText(word, "OnAttack")) allowed.insert(parameter(line, 2));
        if (SameText(word, "SetEvtOccurs") || SameText(word, "ChgEvtOccurs")) allowed.insert(parameter(line, 1));
    }
    for (const TScriptLine& line : script)
        if (SameText(KeywordOf(line.Text), "StartEvent") && parameter(line, 2) == "0" &&
            !allowed.contains(parameter(line, 1)) && !IsTold(line.Place))
            Tell(line.Place,
                 Concat("the event ", FirstOf(line.Text), " may run 0 times: 1 is once, and 999 without end"));
}

} // namespace

bool IsInclude(std::string_view word) {
    return word.ends_with(".inc") || word.ends_with(".sct");
}

std::string_view ParameterOf(std::string_view line, int number) {
    const auto parameters = ParametersOf(TFileParser::ValueOfLine(line));
    return IsIndexOf(number - 1, parameters) ? parameters[number - 1] : std::string_view();
}

std::string_view FirstOf(std::string_view line) {
    return ParameterOf(line, 1);
}

std::vector<TScriptLine> ReadScript(const TSources& sources, std::string_view path) {
    std::vector<TScriptLine> script;
    AddScript(sources, path, {}, script);
    return script;
}

void CheckScripts(const TSources& sources) {
    Lines paths = TGameSim::ListGenerationScripts();
    for (std::string& path : FindFiles(JoinPath(EventsFolder, "*.sct"))) paths.push_back(std::move(path));
    for (const std::string& path : FindFiles(JoinPath(IncludesFolder, "*.*"))) CheckWords(sources, path);
    std::vector<TScriptLine> all;
    for (const std::string& path : paths) {
        CheckWords(sources, path);
        TEventReader reader;
        std::vector<TScriptLine> script = ReadScript(sources, path);
        CheckPartners(script);
        CheckOwners(script);
        for (TScriptLine& line : script) {
            reader.Read(line);
            all.push_back(std::move(line));
        }
        reader.Finish();
    }
    CheckCounts(all);
    CheckStructures(all);
    CheckQuestions(all);
    NoteExamples(all);
}
