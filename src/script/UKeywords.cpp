// The table of all keywords, gathered from their topics, and the frame of their handlers.
#include "script/UKeywords.h"

#include "foundation/UDates.h"
#include "foundation/UGuard.h"
#include "foundation/files/UFileParser.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/UText.h"

#define TOPIC(name) std::span<const TKeyword> name##Keywords();
#include "script/Topics.inc"
#undef TOPIC

namespace {

// Old scripts hold these; they do nothing.
constexpr TKeyword IdleKeywords[] = {{"GenName", Nowhere, nullptr},         {"ObjectUID", Nowhere, nullptr},
                                     {"DescEvent", Nowhere, nullptr},       {"ChgDevelopment", Nowhere, nullptr},
                                     {"EvalDIAttribute", Nowhere, nullptr}, {"AddDIToAllFac", Nowhere, nullptr},
                                     {"EvalDiploItem", Nowhere, nullptr}};

constexpr std::size_t MostOptionValues = 128;

int NumberOf(std::string_view text) {
    const std::string_view word = Trim(text);
    if (word.empty() || word == NullText) return 0;
    const int value = ReadNumber(word, NotANumber);
    if (value == NotANumber) throw TNoNumber{std::string(word)};
    return value;
}

} // namespace

int ReadNumber(std::string_view text, int fallback) {
    text = Trim(text);
    const bool hasPlus = text.starts_with('+') && !text.starts_with("+-");
    return SafeStrToInt(text.substr(hasPlus ? 1 : 0), fallback);
}

std::vector<const TKeyword*> AllKeywords() {
    const std::span<const TKeyword> topics[] = {
#define TOPIC(name) name##Keywords(),
#include "script/Topics.inc"
#undef TOPIC
        IdleKeywords};
    std::vector<const TKeyword*> keywords;
    for (const auto topic : topics)
        for (const TKeyword& keyword : topic) keywords.push_back(&keyword);
    return keywords;
}

std::vector<std::string_view> ParametersOf(std::string_view value) {
    std::vector<std::string_view> params;
    for (value = Trim(value); !value.empty() && CountOf(params) < MaxSplitFields;) {
        const std::string_view param = value.substr(0, value.find_first_of(";|")), text = Trim(param);
        if (!param.empty()) params.push_back(text.empty() ? param : text);
        value.remove_prefix(std::min(param.size() + 1, value.size()));
    }
    return params;
}

std::string_view KeywordOf(std::string_view line) {
    constexpr std::string_view commentMarks = "#(/{";
    const std::string_view key = TFileParser::KeyOfLine(line), word = key.empty() ? Trim(line) : key;
    const bool saysNothing =
        word.empty() || Contains(commentMarks, word.front()) || word == NullText || SameText(word, "SCRIPTNAME");
    return saysNothing ? std::string_view() : word;
}

const TKeyword* FindKeyword(std::string_view name) {
    static const auto byName = [] {
        std::unordered_map<std::string_view, const TKeyword*, TextHash, TextEqual> index;
        for (const TKeyword* keyword : AllKeywords()) index.emplace(keyword->Name, keyword);
        return index;
    }();
    const auto found = byName.find(Trim(name));
    return found == byName.end() ? nullptr : found->second;
}

std::optional<bool> Compare(double left, std::string_view comparator, double right) {
    if (comparator == "<") return left < right;
    if (comparator == "<=") return left <= right;
    if (comparator == "=") return left == right;
    if (comparator == ">=") return left >= right;
    if (comparator == ">") return left > right;
    return std::nullopt;
}

TOption::TOption(std::string_view text) : Text(text) {
    Fields words(Text, ' ');
    words.Next();
    while (!words.AtEnd() && Values.size() < MostOptionValues) Values.push_back(words.Next());
}

int TOption::Int(int index) const {
    return NumberOf(Word(index));
}

int TOption::Int(int index, int fallback) const {
    return ReadNumber(Word(index), fallback);
}

TCall::TCall(TScriptEngine& engine, std::string_view keyword, std::string_view value)
    : Engine(engine), Keyword(keyword), Params(ParametersOf(value)) {}

int TCall::Int(int index) const {
    return NumberOf(Text(index));
}

int TCall::Int(int index, int fallback) const {
    // Saved games could not tell the lowest int from a damaged number.
    const int value = ReadNumber(Text(index), fallback);
    return value == NotANumber ? fallback : value;
}

int TCall::StrictInt(int index) const {
    return StrToIntDef(Text(index));
}

int TCall::IntOrVar(int index) const {
    return TScriptEngine::IsExposedVar(Text(index)) ? Engine.GetExposedVar(Text(index)) : Int(index);
}

int TCall::Turn(int index) const {
    return DateToTurn(NormalizeDate(Text(index)));
}

const std::vector<std::string_view>& TCall::All() const {
    for (const std::string_view param : Params) Seen(param);
    return Params;
}

TOption TCall::FindOption(std::string_view word) const {
    for (std::string_view param : Params)
        if (ContainsText(param, word)) return TOption(Seen(param));
    return TOption();
}

bool TCall::Has(std::string_view word) const {
    return static_cast<bool>(FindOption(word));
}

std::string TCall::PackedParams() const {
    std::string packed;
    for (std::string_view param : All()) packed += Concat(param, '|');
    return packed;
}

void TCall::Error(LogValues values) {
    ++Errors;
    Report(values);
}

bool TCall::Check(bool holds, LogValues error) {
    if (!holds) Error(error);
    return holds;
}

bool TCall::NeedCount(int least, int most, std::string_view name) {
    if (Count() >= least && Count() <= most) return true;
    Error({"=>", name, "command, erroneous number of params", Count()});
    return false;
}

bool TCall::NeedSyntax(int least, int most, std::string_view name, std::string_view syntax) {
    return Check(Count() >= least && Count() <= most,
                 {"=>", name, "command, erroneous number of params, Syntax is:", syntax, Count()});
}

bool TCall::NeedFaction(std::string_view name) {
    return Check(Engine.CurFaction, {"=>", name, "command, no faction selected"});
}

bool TCall::NeedRegion(std::string_view name) {
    return Check(Engine.CurRegion, {"=>", name, "command, no region selected"});
}

TFaction& TCall::Faction() const {
    return Need(Engine.CurFaction, "selected faction");
}

TRegion& TCall::Region() const {
    return Need(Engine.CurRegion, "selected region");
}

void TCall::ReportPassedOver() {
    for (const std::string_view param : Params)
        if (!Contains(SeenParams, param.data()) && param != NullText) Report({"[WARNING]", Keyword, PassedOver, param});
}

void TCall::Require(bool holds) {
    if (!holds) Engine.Event.State = CondState::Failed;
}
