// A question with choices is put by one event, sent by a message and answered by others. Only its name ties them
// together, and the game takes a name that it does not know for a question without an answer.
#include "makescenarios/Scripts.h"

#include "foundation/files/UFileParser.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/ULocalize.h"
#include "makegame/Nearest.h"
#include "script/UKeywords.h"

#include <map>

namespace {

constexpr std::string_view Option = "$actChoice";

struct TQuestion {
    int Choices = 0;
    std::string Place;                               ///< where it is put; empty for one that is only taken back
    std::string End;                                 ///< where it is taken back
    std::map<int, std::vector<std::string>> Answers; ///< where events ask for each
    bool HearsAll = false;                           ///< one takes it back whatever the answer is
};

using TQuestions = std::map<std::string, TQuestion, std::less<>>;

/// A blank would belong to the name.
std::vector<std::string_view> Parameters(const TScriptLine& line) {
    std::vector<std::string_view> parameters;
    for (const std::string_view field : Fields(TFileParser::ValueOfLine(line.Text))) parameters.push_back(field);
    if (parameters.empty()) parameters.emplace_back();
    return parameters;
}

std::string_view ValueOf(std::string_view identifier, const std::vector<std::string_view>& parameters) {
    for (std::size_t i = 1; i + 1 < parameters.size(); i += 2)
        if (SameText(Trim(parameters[i]), identifier)) return parameters[i + 1];
    return {};
}

/// Four lines under the button. More would run under the next one.
constexpr int LongestHint = 140;

void CheckHint(std::string_view key, std::string_view name, const std::string& place) {
    if (const int length = CountOf(GetLocalString(key)); length > LongestHint)
        Tell(place, Concat(name, " has ", length, " letters, and there is room for ", LongestHint));
}

void NoteQuestion(const TScriptLine& line, const std::vector<std::string_view>& parameters, TQuestions& questions) {
    const std::string_view name = ValueOf("SubType", parameters);
    if (name.empty()) return Tell(line.Place, "a question needs a name of its own: SubType|Silver");
    TQuestion& question = questions[std::string(name)];
    if (Trim(ValueOf("MaxUse", parameters)) == "0") {
        question.End = line.Place;
        return;
    }
    const int choices = StrToIntDef(ValueOf("MaxChoices", parameters), 0);
    int texts = 0;
    for (int choice = 1; choice <= 4; ++choice) {
        texts += !ValueOf(Concat("TextChoice", choice), parameters).empty();
        const std::string hint = Concat("ToolChoice", choice);
        CheckHint(ValueOf(hint, parameters), hint, line.Place);
    }
    if (choices != texts && !IsTold(line.Place))
        Tell(line.Place, Concat("MaxChoices is ", choices, ", but ", texts, " have a TextChoice"));
    question.Choices = std::max(choices, texts);
    question.Place = line.Place;
}

const TQuestion* Find(std::string_view name, const std::string& place, const TQuestions& questions) {
    const auto found = questions.find(name);
    if (found != questions.end() && !found->second.Place.empty()) return &found->second;
    if (!IsTold(place)) {
        std::vector<std::string_view> names;
        for (const auto& [known, question] : questions)
            if (!question.Place.empty()) names.push_back(known);
        Tell(place, Concat("no SetActorPool puts the question \"", name, "\"", makegame::Perhaps(name, names)));
    }
    return nullptr;
}

bool IsWord(const TScriptLine& line, std::string_view word) {
    return SameText(KeywordOf(line.Text), word);
}

/// Notes which events run for which answers. One that takes a question back without asking for its answer is there for
/// all that no other event has taken.
void NoteAnswers(const std::vector<TScriptLine>& lines, TQuestions& questions) {
    std::set<std::string_view> asked; ///< by the event
    for (const TScriptLine& line : lines) {
        if (IsWord(line, "StartEvent")) asked.clear();
        const auto parameters = Parameters(line);
        if (Trim(parameters[0]) != Option) continue;
        const bool isCheck = IsWord(line, "CheckOption") && parameters.size() == 4;
        const auto question = questions.find(isCheck ? parameters[1] : ValueOf("SubType", parameters));
        if (question == questions.end()) continue;
        if (isCheck) {
            asked.insert(question->first);
            question->second.Answers[StrToIntDef(parameters[3], 0)].push_back(line.Place);
            question->second.HearsAll |= parameters[2] != "=";
        } else if (Trim(ValueOf("MaxUse", parameters)) == "0")
            question->second.HearsAll |= !asked.contains(question->first);
    }
}

/// The player would give it, and nothing would happen.
void CheckAnswers(std::string_view name, const TQuestion& question, const std::vector<TScriptLine>& lines) {
    const auto isMisspelt = [&](const TScriptLine& line) {
        return IsTold(line.Place) && ContainsText(line.Text, Concat('|', name));
    };
    if (question.HearsAll || std::ranges::any_of(lines, isMisspelt)) return;
    std::string copied;
    for (const auto& [answer, places] : question.Answers)
        if (places.size() > 1) copied = Concat("; two ask for ", answer, ", the second at ", places[1]);
    for (int answer = 1; answer <= question.Choices; ++answer)
        if (!question.Answers.contains(answer))
            Tell(question.Place, Concat("no event has the condition CheckOption = ", Option, '|', name, "|=|", answer,
                                        ", so this answer does nothing", copied));
}

} // namespace

void CheckQuestions(const std::vector<TScriptLine>& lines) {
    TQuestions questions;
    std::set<std::string, std::less<>> sent;
    for (const TScriptLine& line : lines)
        if (const auto parameters = Parameters(line);
            (IsWord(line, "SetActorPool") || IsWord(line, "ChangeActorPool")) && Trim(parameters[0]) == Option)
            NoteQuestion(line, parameters, questions);
    bool areSent = true; // as far as the lines can be read
    for (const TScriptLine& line : lines) {
        const auto parameters = Parameters(line);
        if (IsWord(line, "GenMCEvent")) {
            areSent &= parameters.size() == 2 && Find(parameters[1], line.Place, questions);
            sent.emplace(parameters.back());
        } else if (IsWord(line, "CheckOption") && parameters.size() == 4 && Trim(parameters[0]) == Option) {
            const TQuestion* question = Find(parameters[1], line.Place, questions);
            const int answer = StrToIntDef(parameters[3], 0);
            if (question && (answer < 0 || answer > question->Choices))
                Tell(line.Place, Concat("the question ", parameters[1], " has the answers 1 to ", question->Choices,
                                        ", and not ", answer));
        }
    }
    const auto isMisspelt = [](const TScriptLine& line) {
        return IsTold(line.Place) && ContainsText(line.Text, "GenMC");
    };
    areSent &= std::ranges::none_of(lines, isMisspelt);
    NoteAnswers(lines, questions);
    for (const auto& [name, question] : questions)
        if (!question.Place.empty()) CheckAnswers(name, question, lines);
    for (const auto& [name, question] : questions)
        if (question.Place.empty())
            Find(name, question.End, questions);
        else if (areSent && !sent.contains(name))
            Tell(question.Place, Concat("nobody hears of this question without GenMCEvent = title|", name));
}
