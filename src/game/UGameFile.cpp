// Reading and writing game files, and the tests by which the lists of games sort them.
#include "game/UGameFile.h"

#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "foundation/UDates.h"
#include "foundation/UGuard.h"
#include "foundation/files/UDataFaults.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UPaths.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "game/UOrigin.h"
#include "host/UHost.h"
#include "platform/Clock.h"
#include "platform/CodePage.h"
#include "platform/FileSystem.h"
#include "rules/UMerchandise.h"
#include "settings/USettings.h"

namespace {

constexpr std::size_t FewestLines = 101;

/// Of the text of the game that was loaded last.
std::size_t LoadedBytes = 0;
constexpr int ShortestCampaign = 12;

bool HasTypeLines(LineSpan lines) {
    return IsIndexOf(HeaderLine::Tutorial, lines);
}

int TurnsLeft(LineSpan lines) {
    return ClampToInt(std::int64_t{IntOfLine(lines, HeaderLine::LastTurn, 0)} -
                      IntOfLine(lines, HeaderLine::CurrentTurn, 0));
}

/// A campaign remains one when few turns are left of it.
int TurnsInAll(LineSpan lines) {
    const int first = IntOfLine(lines, HeaderLine::StartTurn, IntOfLine(lines, HeaderLine::CurrentTurn, 0));
    return ClampToInt(std::int64_t{IntOfLine(lines, HeaderLine::LastTurn, 0)} - first);
}

/// A file that cannot be judged is offered in every list.
bool FilePasses(std::string_view path, bool (*test)(LineSpan)) {
    const TTextLines lines = ReadGameFile(path);
    return !HasTypeLines(lines) || test(lines);
}

std::string DamagedNear(int line) {
    return FormatLocal(GetLocalString("strFileIsDamagedNear"), {line});
}

/// Orders hold one nation of the game that was loaded, and hardly more than that.
std::size_t MostOrdersBytes() {
    constexpr std::size_t OrdersPerGame = 4;
    return OrdersPerGame * LoadedBytes;
}

/// Older files don't tell.
bool AreDifferent(std::string_view first, std::string_view second) {
    return !first.empty() && !second.empty() && first != second;
}

/// The game ends with the first verdict on a nation.
bool IsDecided(LineSpan lines) {
    return std::ranges::any_of(FindBlocks(lines, "Faction"), TFaction::PeekBlockIsDecided);
}

std::map<int, int> ReadVictoryPoints(LineSpan lines) {
    std::map<int, int> points;
    for (const LineSpan faction : FindBlocks(lines, "Faction"))
        if (const auto stock = TFaction::PeekBlockStock(faction, AssetMerchandise[Asset::VP]))
            points[TFaction::PeekBlockDef(faction)] = *stock;
    return points;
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
    infos.Length = IsDecided(lines) ? 0 : TurnsLeft(lines);
    infos.StartDate = TurnDateLabel(infos.CurrentTurn, WithComma::Yes);
    infos.EndDate = TurnDateLabel(IntOfLine(lines, HeaderLine::LastTurn, 0), WithComma::Yes);
}

} // namespace

TTextLines ReadGameFile(std::string_view path) {
    auto file = LoadFromArchive(path);
    return file ? TTextLines(std::move(file->Bytes)) : TTextLines();
}

TTextLines ReadGameHeader(std::string_view path) {
    // Those of very large worlds are longer: they tell how each nation stands to each other.
    constexpr std::size_t usualBytes = 1 << 16;
    TTextLines lines(LoadHeadFromArchive(path, usualBytes));
    if (CountOf(lines) <= HeaderLine::Count) lines = ReadGameFile(path);
    return CountOf(lines) > HeaderLine::Count ? std::move(lines) : TTextLines();
}

std::string HostFileBeside(std::string_view gameFile) {
    return JoinPath(ExtractFileDir(gameFile), THost::GetHostFileName(gameFile));
}

std::string NameOfGame(std::string_view path) {
    return std::string(ExtractFileName(ExtractFileDir(path)));
}

std::string TellPeriod(const TScenInfos& infos) {
    return FormatLocal(
        GetLocalString("strNewGamePeriod"),
        {infos.StartDate, infos.EndDate, infos.Length, GetLocalString(infos.Length == 1 ? "strTurn" : "strTurns")});
}

/// A folder that is called like the scenario's file, "Narrows" or "Narrows2", tells players less than its title.
std::string TitleOfGame(std::string_view path, const TScenInfos& infos) {
    const std::string folder = NameOfGame(path), &scenario = infos.ScenarioName;
    const bool isNamedByFile = SameText(folder.substr(0, scenario.size()), scenario) &&
                               folder.find_first_not_of("0123456789", scenario.size()) == folder.npos;
    return isNamedByFile && !infos.DisplayName.empty() ? infos.DisplayName : folder;
}

void RememberLastPlayed(std::string_view side, std::string_view path) {
    const std::string saves = JoinPath(SavesFolder, "");
    LastPlayedGame = Concat(side, "|", StartsWithText(path, saves) ? path.substr(saves.size()) : path);
    TFileParser::WriteValue(JoinPath(SettingsFolder, "General.opt"), "LastPlayedGame", LastPlayedGame);
}

std::string FindLastPlayed() {
    const std::string played = LastPlayedGame.substr(LastPlayedGame.find('|') + 1); // the side comes before, if at all
    if (played.empty()) return played;
    // Older options have the whole path. In a copied folder that is still the game of the original.
    const std::string path = StartsWithText(played, JoinPath(MPSavesFolder, ""))
                                 ? played
                                 : JoinPath(JoinPath(SavesFolder, NameOfGame(played)), ExtractFileName(played));
    if (FileExists(path)) return path;
    // A friend's next turn may come without the "(1)" that a browser has given to the last one.
    const std::string next = NewestTurnFile(path);
    return FileExists(next) ? next : "";
}

std::string NewestTurnFile(std::string_view turnFile) {
    const std::string tag = THost::GetFactionTagFromFileName(turnFile);
    if (tag.empty()) return std::string(turnFile);
    const std::string usual(StripLastExtension(THost::GetOrderFileName(turnFile, tag)));
    Lines files = FindFiles(JoinPath(ExtractFileDir(turnFile), Concat(usual, "*", ExtractFileExt(turnFile))));
    if (files.size() < 2) return files.empty() ? std::string(turnFile) : files.front();
    // A turn that was hosted again comes twice.
    std::ranges::stable_sort(files, std::greater{}, [](const std::string& file) {
        return std::pair(IntOfLine(ReadGameHeader(file), HeaderLine::CurrentTurn, -1), FileTime(file));
    });
    const auto sound =
        std::ranges::find_if(files, [](const std::string& file) { return ReadSoundGame(file).Fault.empty(); });
    return sound == files.end() ? files.front() : *sound;
}

Wrapped UsualWrapping() {
    return UseZip && !EditorMode ? Wrapped::Yes : Wrapped::No;
}

bool HasFolder(std::string_view gameFile) {
    return FolderExists(ExtractFileDir(gameFile));
}

std::string TellWhyNotSaved(std::string_view gameFile) {
    if (gameFile.empty()) return GetLocalString("strScenarioHasNoName");
    if (HasFolder(gameFile)) return GetLocalString("strSaveLocked");
    return FormatLocal(GetLocalString("strGameFolderGone"), {ShownPath(ExtractFileDir(gameFile))});
}

bool WriteGameFile(std::string_view path, std::string_view bytes, Wrapped wrapped) {
    if (SaveToArchive(path, bytes, wrapped)) return true;
    platform::Sleep(1000);
    return SaveToArchive(path, bytes, wrapped);
}

TSoundFile ReadSoundFile(std::string_view path, std::size_t mostBytes) {
    FileFault fault;
    std::optional<TLoadedFile> file = LoadFromArchive(path, fault, mostBytes);
    switch (fault) {
    case FileFault::Missing: return {{}, GetLocalString("strFileIsMissing")};
    case FileFault::Unreadable: return {{}, GetLocalString("strFileIsUnreadable")};
    case FileFault::BadArchive: return {{}, GetLocalString("strFileIsBadArchive")};
    case FileFault::TooLarge: return {{}, GetLocalString("strFileIsTooLarge")};
    case FileFault::None: break;
    }
    if (Trim(file->Bytes).empty()) return {{}, GetLocalString("strFileIsEmpty")};
    const std::size_t zero = file->Bytes.find('\0');
    if (zero != std::string::npos) return {{}, DamagedNear(1 + CountChar(file->Bytes.substr(0, zero), '\n'))};
    const std::size_t size = file->Bytes.size();
    TSoundFile sound{TTextLines(std::move(file->Bytes)), {}, size};
    if (const int line = FindDamage(sound.Lines)) return {{}, DamagedNear(line)};
    return sound;
}

TSoundFile ReadSoundGame(std::string_view path) {
    TSoundFile file = ReadSoundFile(path);
    const LineSpan lines = WithoutBlankEnds(file.Lines);
    const bool isGame = TGameSim::IsValidGameLines(lines) && Trim(lines.front()) == "{Gamesim}";
    return isGame || !file.Fault.empty() ? std::move(file) : TSoundFile{{}, GetLocalString("strFileIsNoGame")};
}

TTextLines ReadGameToLoad(std::string_view path) {
    TSoundFile file = ReadSoundGame(path);
    ForgetLosses();
    LoadedBytes = file.Size;
    if (!file.Fault.empty()) NoteLoss(Concat(ShownPath(path), " ", file.Fault, "."));
    return std::move(file.Lines);
}

// --- Orders

bool TOrders::AreOfPerson() const {
    return Fit == OrdersFit::Good || Fit == OrdersFit::Unusable;
}

namespace {

TTextLines ReadHeadOfOrders(std::string_view path) {
    constexpr std::size_t headLength = 4096;
    return DetectFileKind(path) == FileKind::Plain ? TTextLines(platform::ReadFile(path, headLength).value_or(""))
                                                   : ReadSoundFile(path, MostOrdersBytes()).Lines;
}

/// Some mail programs do that to accented letters. What has been signed was another text then.
bool IsRecoded(const std::string& text) {
    return platform::TryUtf8ToWestern(text).value_or(text) != text;
}

} // namespace

int PeekOrdersTurn(std::string_view path) {
    const TTextLines lines = ReadHeadOfOrders(path);
    const LineSpan orders = WithoutBlankEnds(lines);
    return TFaction::PeekBlockAILevel(orders) == PlayedBy::Human ? TFaction::PeekBlockTurn(orders) : NotANumber;
}

bool AreOrdersOfComputer(std::string_view path) {
    const TTextLines lines = ReadHeadOfOrders(path);
    const LineSpan orders = WithoutBlankEnds(lines);
    const int level = TFaction::PeekBlockAILevel(orders);
    return TFaction::PeekBlockTurn(orders) != NotANumber && level != NotANumber && level != PlayedBy::Human;
}

TOrders ReadOrders(std::string_view path, const TFaction& faction) {
    if (!FileExists(path)) return {OrdersFit::Missing, {}, GetLocalString("strFileIsMissing")};
    TSoundFile file = ReadSoundFile(path, MostOrdersBytes());
    if (!file.Fault.empty()) return {OrdersFit::Unusable, {}, std::move(file.Fault)};

    const LineSpan lines = WithoutBlankEnds(file.Lines);
    const int turn = TFaction::PeekBlockTurn(lines);
    if (turn == NotANumber || Trim(lines.front()) != "{Faction}" || Trim(lines.back()) != "{/Faction}")
        return {OrdersFit::Unusable, {}, GetLocalString("strFileHoldsNoOrders")};
    if (!TFaction::HasAllLines(lines)) return {OrdersFit::Unusable, {}, GetLocalString("strFileIsDamaged")};
    if (TFaction::PeekBlockUID(lines) != faction.UID)
        return {OrdersFit::Unusable, {}, GetLocalString("strOrdersOfAnotherNation")};
    const TOrdersOrigin origin = ReadOrigin(lines);
    const std::string& lock = faction.Slots[Slot::GamePassword];
    if (AreDifferent(origin.GameID, GameSim->GameID))
        return {OrdersFit::Unusable, {}, GetLocalString("strOrdersOfAnotherGame")};
    // It has privileges, so nobody else may pass for it.
    if (TFaction::PeekBlockAILevel(lines) != PlayedBy::Human)
        return {AIActivated && lock.empty() ? OrdersFit::OfComputer : OrdersFit::Missing, std::move(file.Lines),
                GetLocalString("strOrdersOfComputer")};
    // Such as a nation's block that somebody has cut out of his own turn file, without the forces that he does not see.
    if (origin.GameID.empty() && !GameSim->GameID.empty())
        return {OrdersFit::Unusable, {}, GetLocalString("strOrdersNotSavedByGame")};
    if (turn != GameSim->CurrentTurn)
        return {OrdersFit::OtherTurn,
                {},
                FormatLocal(GetLocalString("strOrdersOfAnotherTurn"), {TurnDateLabel(turn, WithComma::No)})};
    if (AreDifferent(origin.HostingID, GameSim->HostingID))
        return {OrdersFit::OtherState, {}, GetLocalString("strOrdersBeforeRehosting")};
    if (!origin.IsSignedFor(lock))
        return {OrdersFit::Unusable,
                {},
                GetLocalString(IsRecoded(origin.Text) ? "strOrdersRecoded" : "strOrdersWithoutPassword")};
    // Whoever has changed his own data can go on with his game.
    if (&faction != GameSim->PlayerFaction && AreDifferent(origin.DataDigest, DigestOfData()))
        return {OrdersFit::Unusable, {}, GetLocalString("strOrdersWithOtherData")};
    return {OrdersFit::Good, std::move(file.Lines), {}};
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
    return HasTypeLines(lines) && TurnsInAll(lines) >= ShortestCampaign;
}

bool TGameSim::IsShortScenarioLines(LineSpan lines) {
    return HasTypeLines(lines) && TurnsInAll(lines) < ShortestCampaign;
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
    infos.ScenarioName = lines[HeaderLine::ScenarioName];
    infos.Description = ShownText(lines[HeaderLine::Description]);
    infos.Favored = ShownText(lines[HeaderLine::Favored]);
    infos.Tutorial = IsTutorialLines(lines);
    ReadSides(lines, infos);
    ReadDates(lines, infos);
    infos.VictoryPoints = ReadVictoryPoints(lines);

    Fields imageBox(lines[HeaderLine::ImageBox]);
    infos.PressedImage = imageBox.Next();
    infos.HighlightedImage = imageBox.Next();
    infos.NormalImage = imageBox.Next();
    infos.Difficulty = imageBox.NextInt();
    return infos;
}
