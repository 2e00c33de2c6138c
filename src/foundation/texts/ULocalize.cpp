// Loading the localised texts, and looking them up.
#include "foundation/texts/ULocalize.h"

#include "foundation/UBaseSettings.h"
#include "foundation/UDates.h"
#include "foundation/UGuard.h"
#include "foundation/display/UDisplay.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/UScreenTexts.h"

#include <algorithm>
#include <optional>

#define LOCAL_TEXT(key) std::string key;
#include "foundation/texts/All.inc"
#undef LOCAL_TEXT

namespace {

constexpr int TipsAtStart = 31;
constexpr int MonthsPerYear = 12;
constexpr int NamedCalendars[] = {4, 12, 24, 48};

/// The rows after the line that holds this are aliases too.
constexpr std::string_view AliasMarker = "GAMESTRINGS";
constexpr int ShortestAlias = 4; ///< letters of its key, and the "$" before them if it is written with one

struct TTextVariable {
    std::string_view Key;
    std::string* Text;
};

constexpr TTextVariable TextVariables[] = {
#define LOCAL_TEXT(key) {#key, &key},
#include "foundation/texts/All.inc"
#undef LOCAL_TEXT
};

constexpr std::string_view GroupColumnKeys[] = {"strSortColumn0", "strSortColumn1",   "strSortColumnGL2",
                                                "strSortColumn3", "strSortColumn5",   "strSortColumn7",
                                                "strSortColumn8", "strSortColumnGL7", "strSortColumnGL8"};

/// The current file, with each row "key;English;French..." turned into "key=text" of the chosen language.
/// Empty cells do not count, so they shift the languages after them.
DataFile PrepareLocalFile() {
    Lines lines = DataFile(CurrentLocalFile).GetLines();
    for (std::string& line : lines)
        if (Contains(line, ';')) line = Concat(GetField(line, 1, ';'), "=", GetField(line, Language + 2, ';'));
    return DataFile::FromLines(std::move(lines), CurrentLocalFile);
}

void ReadText(const DataFile& file, std::string_view key, Overwrite overwrite, std::string& text) {
    if (overwrite == Overwrite::No && !text.empty()) return;
    if (const auto found = file.Find(key)) {
        text = *found;
        TFileParser::AddParseVar(key, text);
    }
}

void AddAliasRow(std::string_view line, std::string_view written, int index) {
    if (line.empty() || ContainsStr(line, "//") || CountOf(line) <= Language + 4) return;
    const std::string_view key = TFileParser::KeyOfLine(line);
    const std::string_view value = line.substr(line.find('=') + 1);
    const int indicator = written.starts_with(AliasIndicator) ? 1 : 0;
    if (CountOf(key) + indicator >= ShortestAlias) return TFileParser::AddAlias(key, value);
    LogMsg({"ULocalize.LoadLocalStrings:", "Alias too short at line", index, "need at least 3 chars (ignored):", key,
            value, "in file:", CurrentLocalFile,
            "Can be that the key parsed is already an alias by itself in alias dir! ($Cavalry = Cavalerie would be 3 = "
            "Cavalerie)"},
           Warning);
}

void AddAliasRows(const Lines& lines) {
    // Whatever is read as a data file loses its "$".
    const Lines written = ReadLines(CurrentLocalFile).value_or(lines);
    bool afterMarker = false;
    for (int index = 0; index < CountOf(lines); ++index) {
        if (afterMarker) AddAliasRow(lines[index], written[index], index);
        afterMarker = afterMarker || ContainsStr(lines[index], AliasMarker);
    }
}

/// A calendar without names of its own gives each turn the name of its month.
void ReadTurnNames(const DataFile& file) {
    if (TurnsPerYear < 1) TurnsPerYear = MonthsPerYear;
    const int calendar = Contains(NamedCalendars, TurnsPerYear) ? TurnsPerYear : MonthsPerYear;
    for (int turn = 0; turn < std::min(TurnsPerYear, CountOf(TurnNames)); ++turn)
        ReadText(file, Concat("strTurn", calendar, "_", turn * calendar / TurnsPerYear), Overwrite::Yes,
                 TurnNames[turn]);
}

/// For a variable the first file with a text wins; for tips and turn names the last.
void ReadCurrentFile() {
    const DataFile file = PrepareLocalFile();
    AddAliasRows(file.GetLines());
    for (const TTextVariable& variable : TextVariables) ReadText(file, variable.Key, Overwrite::No, *variable.Text);
    for (int column = 0; column < CountOf(strSortColumnGL); ++column)
        ReadText(file, GroupColumnKeys[column], Overwrite::No, strSortColumnGL[column]);
    for (int tip = 0; tip < CountOf(TipTexts); ++tip)
        ReadText(file, Concat("strTip_0_", tip), Overwrite::Yes, TipTexts[tip]);
    ReadTurnNames(file);
}

bool ReadAllFiles() {
    Display().SetCursor(MouseCursor::Wait);
    const OnExit closing([] {
        LogMsg({"System local strings loaded from", CurrentLocalFile});
        Display().SetCursor(MouseCursor::Default);
    });

    const Lines paths = FindFiles(LocalStringsMask);
    if (paths.empty()) LogMsg({"ULocalize.LoadLocalStrings, file not found:", LocalStringsMask}, Critical);
    for (const std::string& path : paths) {
        CurrentLocalFile = path;
        ReadCurrentFile();
    }
    return !paths.empty();
}

constexpr char PartStart = '{', PartEnd = '}';

/// The part of the text around this placeholder, which begins behind what has been filled in already.
struct TPart {
    std::size_t Start, End;
};
std::optional<TPart> FindPart(const std::string& text, std::size_t filled, std::size_t placeholder) {
    const TPart part{text.rfind(PartStart, placeholder), text.find(PartEnd, placeholder)};
    const bool isAround = part.Start != text.npos && part.Start >= filled && part.End != text.npos;
    return isAround ? std::optional(part) : std::nullopt;
}

/// A text may go on with the number that stands there: "\xA400" counts hundreds.
std::string TakeZeros(std::string& text, std::size_t placeholder, std::string_view filler) {
    const std::size_t first = placeholder + 1, end = std::min(text.find_first_not_of('0', first), text.size());
    if (end == first) return std::string(filler);
    const std::string digits = Concat(RemoveChar(filler, ','), text.substr(first, end - first));
    const int number = SafeStrToInt(digits, NotANumber);
    if (number == NotANumber) return std::string(filler);
    text.erase(first, end - first);
    return WriteFigure(number);
}

template <class Arguments, class TextOf>
std::string FillPlaceholders(std::string_view text, const Arguments& arguments, TextOf textOf) {
    std::string result(text);
    std::size_t filled = 0;
    for (const auto& argument : arguments) {
        std::size_t place = result.find(Placeholder);
        if (place == std::string::npos) break;
        const std::string filler = TakeZeros(result, place, textOf(argument));
        if (const std::optional<TPart> part = FindPart(result, filled, place)) {
            if (filler == "0" || filler.empty()) {
                result.erase(part->Start, part->End + 1 - part->Start);
                filled = part->Start;
                continue;
            }
            result.erase(part->End, 1);
            result.erase(part->Start, 1);
            --place;
        }
        result.replace(place, 1, filler);
        filled = place + filler.size();
    }
    return result;
}

} // namespace

std::array<std::string, 9> strSortColumnGL;
std::vector<std::string> TipTexts;
int TipCount = TipsAtStart;
std::array<std::string, 48> TurnNames;
std::string strVersionLabel;
std::string CurrentLocalFile;

void LoadLocalStrings() {
    TipTexts.resize(TipCount);
    if (!ReadAllFiles()) return;

    strVersionLabel = GameAcronym + " " + (GameVersion.empty() ? "1.03  release candidate 2" : GameVersion);
    if (strVersionUpd.empty()) strVersionUpd = "0.7.5.0";
    ReplaceChar(strMailSend, BlockDelimiter, '\r');
}

void LoadTurnNames() {
    if (CurrentLocalFile.empty()) return; // nobody has asked for texts
    for (const std::string& path : FindFiles(LocalStringsMask)) {
        CurrentLocalFile = path;
        ReadTurnNames(PrepareLocalFile());
    }
}

void ClearLocalStrings() {
    for (const TTextVariable& variable : TextVariables) variable.Text->clear();
    strSortColumnGL = {};
    TipTexts.clear();
    TipCount = TipsAtStart;
    TurnNames = {};
    strVersionLabel.clear();
    CurrentLocalFile.clear();
}

std::string GetLocalString(std::string_view key) {
    if (key.empty()) return {};
    // An unknown key comes back with a "$" in front, like a text that names an alias.
    std::string text = TFileParser::GetParseVar(key);
    if (!Contains(text, AliasIndicator)) return text;
    const std::string* alias = TFileParser::FindAlias(text);
    return alias && !Contains(*alias, AliasIndicator) ? *alias : std::string(key);
}

TLocalArgument::TLocalArgument(std::int64_t number) : Text(WriteFigure(number)) {}

std::string FormatLocal(std::string_view text, std::initializer_list<TLocalArgument> arguments) {
    return FillPlaceholders(text, arguments,
                            [](const TLocalArgument& argument) { return std::string_view(argument.Text); });
}

std::string FormatLocal(std::string_view text, std::span<const std::string> arguments) {
    return FillPlaceholders(text, arguments, [](std::string_view argument) { return argument; });
}

bool LanguageLacksAccents() {
    return Language == LanguageId::Cyrillic || Language == LanguageId::EastEuropean;
}

std::string OrEnglish(std::string_view localised, std::string_view english) {
    return std::string(localised.empty() ? english : localised);
}
