// A question with choices is put by one event, sent by a message and answered by others. Only its name ties them
// together, and the game takes a name that it does not know for a question without an answer. So it is with the other
// options that the player can choose.
#include "makescenarios/Scripts.h"

#include "foundation/files/UFileParser.h"
#include "foundation/texts/UConvert.h"
#include "makegame/Nearest.h"
#include "script/UKeywords.h"

#include <map>

namespace {

/// The option that asks. All others wait in a ministry until the player chooses them.
constexpr std::string_view Asking = "$actChoice";

struct TAnswer {
    std::vector<std::string> Places; ///< of the events that ask for it
    bool IsLast = false;             ///< one of them takes the question back, or may run again
};

struct TQuestion {
    int Choices = 0;
    std::string Place; ///< where it is put; empty for one that is only taken back
    std::string End;   ///< where it is taken back
    std::map<int, TAnswer> Answers;
    bool HearsAll = false; ///< an event takes it back whatever the answer is
};

/// By the option and the name.
using TQuestions = std::map<std::pair<std::string, std::string>, TQuestion>;

std::vector<std::string_view> Parameters(const TScriptLine& line) {
    std::vector<std::string_view> parameters = ParametersOf(TFileParser::ValueOfLine(line.Text));
    if (parameters.empty()) parameters.emplace_back();
    return parameters;
}

std::string_view ValueOf(std::string_view identifier, const std::vector<std::string_view>& parameters) {
    for (std::size_t i = 1; i + 1 < parameters.size(); i += 2)
        if (SameText(parameters[i], identifier)) return parameters[i + 1];
    return {};
}

void NoteQuestion(const TScriptLine& line, const std::vector<std::string_view>& parameters, TQuestions& questions) {
    const std::string_view option = parameters[0], name = ValueOf("SubType", parameters);
    const bool asks = option == Asking;
    if (name.empty()) {
        if (asks) Tell(line.Place, "a question needs a name of its own: SubType|Silver");
        return;
    }
    TQuestion& question = questions[{std::string(option), std::string(name)}];
    if (ValueOf("MaxUse", parameters) == "0") {
        question.End = line.Place;
        return;
    }
    const int choices = StrToIntDef(ValueOf("MaxChoices", parameters), 0);
    int texts = 0;
    for (int choice = 1; choice <= 4; ++choice) texts += !ValueOf(Concat("TextChoice", choice), parameters).empty();
    const bool isSwitch = !asks && choices <= 1 && texts == 0;
    if (choices != texts && !isSwitch && !IsTold(line.Place))
        Tell(line.Place, Concat("MaxChoices is ", choices, ", but ", texts, " have a TextChoice"));
    question.Choices = isSwitch ? 1 : std::max(choices, texts);
    question.Place = line.Place;
}

/// Tells a name that is unknown beside those of the same option. An option without any is none to be chosen.
const TQuestion* Find(std::string_view option, std::string_view name, const std::string& place,
                      const TQuestions& questions) {
    const auto found = questions.find({std::string(option), std::string(name)});
    if (found != questions.end() && !found->second.Place.empty()) return &found->second;
    std::vector<std::string_view> names;
    for (const auto& [known, question] : questions)
        if (known.first == option && !question.Place.empty()) names.push_back(known.second);
    const bool asks = option == Asking;
    if (!IsTold(place) && (asks || !names.empty()))
        Tell(place, Concat("no SetActorPool ", asks ? "puts the question" : "offers the option", " \"", name, '"',
                           makegame::Perhaps(name, names)));
    return nullptr;
}

bool IsWord(const TScriptLine& line, std::string_view word) {
    return SameText(KeywordOf(line.Text), word);
}

/// Their second parameter is the name of an option, if they have one.
constexpr std::string_view KeywordsOfOptions[] = {"CheckOption", "PayOption", "CanPayOption", "ActorEnabled",
                                                  "ActorDisabled"};

void CheckNamesOfOptions(const TScriptLine& line, const TQuestions& questions) {
    const auto isWord = [&](std::string_view word) { return IsWord(line, word); };
    const auto parameters = Parameters(line);
    if (std::ranges::none_of(KeywordsOfOptions, isWord) || parameters.size() < 2) return;
    const TQuestion* question = Find(parameters[0], parameters[1], line.Place, questions);
    if (!question || !isWord("CheckOption") || parameters.size() != 4) return;
    const int answer = StrToIntDef(parameters[3], 0);
    if (answer < 0 || answer > question->Choices)
        Tell(line.Place,
             Concat("the question ", parameters[1], " has the answers 1 to ", question->Choices, ", and not ", answer));
}

/// Notes which events run for which answers. One that takes a question back without asking for its answer is there for
/// all that no other event has taken.
void NoteAnswers(const std::vector<TScriptLine>& lines, TQuestions& questions) {
    constexpr std::string_view runsForEver = "999";
    std::map<const TQuestion*, TAnswer*> asked; ///< by the event
    bool runsAgain = false;
    for (const TScriptLine& line : lines) {
        const auto parameters = Parameters(line);
        if (IsWord(line, "StartEvent")) {
            asked.clear();
            runsAgain = parameters.size() > 1 && parameters[1] == runsForEver;
        }
        const bool isCheck = IsWord(line, "CheckOption") && parameters.size() == 4;
        const std::string_view name = isCheck ? parameters[1] : ValueOf("SubType", parameters);
        const auto found = questions.find({std::string(parameters[0]), std::string(name)});
        if (found == questions.end()) continue;
        TQuestion& question = found->second;
        if (isCheck) {
            TAnswer& answer = question.Answers[StrToIntDef(parameters[3], 0)];
            answer.Places.push_back(line.Place);
            answer.IsLast |= runsAgain;
            asked[&question] = &answer;
            question.HearsAll |= parameters[2] != "=";
        } else if (ValueOf("MaxUse", parameters) == "0") {
            if (const auto answer = asked.find(&question); answer != asked.end())
                answer->second->IsLast = true;
            else
                question.HearsAll = true;
        }
    }
}

/// The player would give it, and nothing would happen; or he could give it again, and nothing would happen then.
void CheckAnswers(const std::pair<std::string, std::string>& key, const TQuestion& question,
                  const std::vector<TScriptLine>& lines) {
    const auto& [option, name] = key;
    const auto isMisspelt = [&, &name = name, &option = option](const TScriptLine& line) {
        const auto beginsAlike = [&](std::string_view parameter) { return StartsWithText(parameter, name); };
        return IsTold(line.Place) && (std::ranges::any_of(Parameters(line), beginsAlike) ||
                                      (IsWord(line, "CheckOption") && ContainsText(line.Text, option)));
    };
    if (question.HearsAll || std::ranges::any_of(lines, isMisspelt)) return;
    std::string copied;
    for (const auto& [number, answer] : question.Answers)
        if (answer.Places.size() > 1) copied = Concat("; two ask for ", number, ", the second at ", answer.Places[1]);
    for (int number = 1; number <= question.Choices; ++number)
        if (const auto answer = question.Answers.find(number); answer == question.Answers.end())
            Tell(question.Place, Concat("no event has the condition CheckOption = ", option, '|', name, "|=|", number,
                                        ", so this answer does nothing", copied));
        else if (!answer->second.IsLast && option == Asking)
            Ask(answer->second.Places[0], Concat("after this answer the question is still there; SetActorPool = ",
                                                 option, "|SubType|", name, "|MaxUse|0 takes it back"));
}

/// Some options need no event, as the missions do.
bool NeedsEvents(std::string_view option, const TQuestions& questions) {
    return option == Asking || std::ranges::any_of(questions, [&](const auto& question) {
               return question.first.first == option && !question.second.Answers.empty();
           });
}

} // namespace

void CheckQuestions(const std::vector<TScriptLine>& lines) {
    TQuestions questions;
    std::set<std::string, std::less<>> sent;
    for (const TScriptLine& line : lines)
        if (IsWord(line, "SetActorPool") || IsWord(line, "ChangeActorPool"))
            NoteQuestion(line, Parameters(line), questions);
    bool areSent = true; // as far as the lines can be read
    for (const TScriptLine& line : lines) {
        CheckNamesOfOptions(line, questions);
        if (!IsWord(line, "GenMCEvent")) continue;
        const auto parameters = Parameters(line);
        areSent &= parameters.size() == 2 && Find(Asking, parameters[1], line.Place, questions);
        sent.emplace(parameters.back());
    }
    const auto isMisspelt = [](const TScriptLine& line) {
        return IsTold(line.Place) && ContainsText(line.Text, "GenMC");
    };
    areSent &= std::ranges::none_of(lines, isMisspelt);
    NoteAnswers(lines, questions);
    for (const auto& [key, question] : questions)
        if (!question.Place.empty() && NeedsEvents(key.first, questions)) CheckAnswers(key, question, lines);
    for (const auto& [key, question] : questions)
        if (question.Place.empty())
            Find(key.first, key.second, question.End, questions);
        else if (key.first == Asking && areSent && !sent.contains(key.second))
            Tell(question.Place, Concat("nobody hears of this question without GenMCEvent = title|", key.second));
}
