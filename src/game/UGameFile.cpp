// Reading and writing game files, and the tests by which the lists of games sort them.
#include "game/UGameFile.h"

#include "factions/UFaction.h"
#include "foundation/UDates.h"
#include "foundation/UGuard.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFileParser.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "platform/Clock.h"
#include "settings/USettings.h"

namespace {

constexpr std::size_t FewestLines = 101;
constexpr int ShortestCampaign = 12;

bool HasTypeLines(LineSpan lines) {
    return IsIndexOf(HeaderLine::Tutorial, lines);
}

int TurnsLeft(LineSpan lines) {
    return ClampToInt(std::int64_t{IntOfLine(lines, HeaderLine::LastTurn, 0)} -
                      IntOfLine(lines, HeaderLine::CurrentTurn, 0));
}

/// A file that cannot be judged is offered in every list.
bool FilePasses(std::string_view path, bool (*test)(LineSpan)) {
    const TTextLines lines = ReadGameFile(path);
    return !HasTypeLines(lines) || test(lines);
}

std::string ShownText(std::string_view line) {
    return line.starts_with(AliasIndicator) ? GetLocalString(line) : std::string(line);
}

void ReadSides(LineSpan lines, TScenInfos& infos) {
    infos.Side1 = GetField(lines[HeaderLine::Side1], 1, '&');
    infos.Side2 = GetField(lines[HeaderLine::Side2], 1, '&');
    infos.Side1Extra = GetField(lines[HeaderLine::Side1], 2, '&');
    infos.Side2Extra = GetField(lines[HeaderLine::Side2], 2, '&');
    if (infos.Side1Extra.empty()) std::swap(infos.Side1Extra, infos.Side2Extra);
    infos.Side1Goals = ShownText(lines[HeaderLine::Side1Goals]);
    infos.Side2Goals = ShownText(lines[HeaderLine::Side2Goals]);
}

void ReadDates(LineSpan lines, TScenInfos& infos) {
    // The dates are told in the file's calendar; a game in play keeps its own.
    const OnExit restore([before = TurnsPerYear] {
        if (GameSim && GameSim->GameLoaded) UseCalendar(before);
    });
    UseCalendar(IntOfLine(lines, HeaderLine::TurnsPerYear, 0));
    infos.TurnsPerYear = TurnsPerYear;
    infos.CurrentTurn = IntOfLine(lines, HeaderLine::CurrentTurn, 0);
    infos.StartTurn = IntOfLine(lines, HeaderLine::StartTurn, 0);
    infos.Length = TurnsLeft(lines);
    infos.StartDate = TurnDateLabel(infos.CurrentTurn, WithComma::No);
    infos.EndDate = TurnDateLabel(IntOfLine(lines, HeaderLine::LastTurn, 0), WithComma::No);
}

} // namespace

TTextLines ReadGameFile(std::string_view path) {
    auto file = LoadFromArchive(path);
    return file ? TTextLines(std::move(file->Bytes)) : TTextLines();
}

std::string HostFileBeside(std::string_view gameFile) {
    return JoinPath(ExtractFileDir(gameFile), THost::GetHostFileName(gameFile));
}

Wrapped UsualWrapping() {
    return UseZip && !EditorMode ? Wrapped::Yes : Wrapped::No;
}

bool WriteGameFile(std::string_view path, std::string_view bytes, Wrapped wrapped) {
    if (SaveToArchive(path, bytes, wrapped)) return true;
    platform::Sleep(1000);
    return SaveToArchive(path, bytes, wrapped);
}

OrdersFit CheckOrders(LineSpan lines, const TFaction& faction) {
    lines = WithoutBlankEnds(lines);
    const int turn = TFaction::PeekBlockTurn(lines);
    if (turn == NotANumber || Trim(lines.front()) != "{Faction}" || Trim(lines.back()) != "{/Faction}")
        return OrdersFit::Damaged;
    if (TFaction::PeekBlockUID(lines) != faction.UID) return OrdersFit::OtherFaction;
    return turn == GameSim->CurrentTurn ? OrdersFit::Good : OrdersFit::OtherTurn;
}

void UseCalendar(int turnsPerYear) {
    if (SetTurnsPerYear(turnsPerYear)) LoadTurnNames();
}

int TGameSim::GetPlayerFactionUID(LineSpan lines) {
    return IntOfLine(lines, HeaderLine::PlayerFaction);
}

bool TGameSim::IsValidGameLines(LineSpan lines) {
    return lines.size() >= FewestLines;
}

bool TGameSim::IsTutorialLines(LineSpan lines) {
    return HasTypeLines(lines) && StrToBool1(lines[HeaderLine::Tutorial]);
}

bool TGameSim::IsLongScenarioLines(LineSpan lines) {
    return HasTypeLines(lines) && TurnsLeft(lines) >= ShortestCampaign;
}

bool TGameSim::IsShortScenarioLines(LineSpan lines) {
    return HasTypeLines(lines) && TurnsLeft(lines) < ShortestCampaign;
}

bool TGameSim::IsValidGameFile(std::string_view path) {
    return IsValidGameLines(ReadGameFile(path));
}

bool TGameSim::IsTutorialScenario(std::string_view path) {
    return FilePasses(path, IsTutorialLines);
}

bool TGameSim::IsLongScenario(std::string_view path) {
    return FilePasses(path, IsLongScenarioLines);
}

bool TGameSim::IsShortScenario(std::string_view path) {
    return FilePasses(path, IsShortScenarioLines);
}

bool TGameSim::IsAiFile(std::string_view path) {
    const TTextLines lines = ReadGameFile(path);
    for (LineSpan block : FindBlocks(lines, "Faction"))
        if (TFaction::PeekBlockUID(block) == GetPlayerFactionUID(lines))
            return TFaction::PeekBlockAILevel(block) != PlayedBy::Human;
    return true;
}

TScenInfos TGameSim::ReadScenInfos(std::string_view path) {
    return ReadScenInfosFromLines(ReadGameFile(path));
}

TScenInfos TGameSim::ReadScenInfosFromLines(LineSpan lines) {
    TScenInfos infos;
    if (!IsIndexOf(HeaderLine::ImageBox, lines)) return infos;
    infos.DisplayName = ShownText(lines[HeaderLine::DisplayName]);
    infos.Description = ShownText(lines[HeaderLine::Description]);
    infos.Favored = ShownText(lines[HeaderLine::Favored]);
    infos.Tutorial = IsTutorialLines(lines);
    ReadSides(lines, infos);
    ReadDates(lines, infos);

    Fields imageBox(lines[HeaderLine::ImageBox]);
    infos.PressedImage = imageBox.Next();
    infos.HighlightedImage = imageBox.Next();
    infos.NormalImage = imageBox.Next();
    infos.Difficulty = imageBox.NextInt();
    return infos;
}
