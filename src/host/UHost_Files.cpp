// The folder of a game: the names of its files, a new game, and the writing of a new turn.
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "forces/definitions/UModel.h"
#include "forces/groups/UGroup.h"
#include "foundation/UGuard.h"
#include "foundation/display/UDisplay.h"
#include "foundation/files/UBlockText.h"
#include "foundation/files/UDataFaults.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/maths/UDice.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UText.h"
#include "game/UGameFile.h"
#include "game/UGameSim.h"
#include "game/UOrigin.h"
#include "host/UHost.h"
#include "host/UTurnDrafts.h"
#include "host/economy/UEconomyPhase.h"
#include "platform/Digest.h"
#include "settings/USettings.h"
#include "world/weather/UWeather.h"

namespace {

constexpr char TagSeparator = '~';

/// Whoever hosts goes on with his nation, also when a script has closed it to all others.
bool GetsTurnFile(const TFaction& faction) {
    if (&faction == GameSim->PlayerFaction) return true;
    const bool isPlayedByHost = AIActivated && faction.IsComputerPlayer();
    return faction.IsActive() && (!rulNoTurnFileForAI || !isPlayedByHost || GameSim->MultiplayerGame);
}

std::string TurnFilePath(std::string_view folder, const TFaction& faction) {
    return JoinPath(folder, THost::GetTurnFileName(GameSim->GameFilePath, faction.GetTag()));
}

std::string WholeGameText(THost& host) {
    ScopedValue whole(host.Serializing, true);
    TBlockWriter out;
    GameSim->Serialize(out);
    return out.TakeBytes();
}

bool WriteTurnFile(THost& host, const TFaction& faction, std::string_view path) {
    ScopedValue viewer(host.CurrentFactionUID, faction.UID);
    TBlockWriter out;
    GameSim->Serialize(out, &faction);
    return WriteGameFile(path, out.Bytes(), GameSim->MultiplayerGame ? Wrapped::Yes : UsualWrapping());
}

/// Writing a large world takes some seconds, and the window answers meanwhile.
void ShowTurnGoesOn(THost& host) {
    constexpr int pause = 300;
    if (host.Hosting) host.UpdateDisplay(pause);
}

/// The mark by which the orders for this turn are known is drawn from what the nations have come to. So it stays when
/// the turn is hosted again with the same outcome.
std::string MarkedGameText(THost& host) {
    std::string& mark = GameSim->HostingID;
    mark = platform::Fingerprint(GameSim->GameID); // holds its place: nothing else in the text is like it
    std::string text = WholeGameText(host);
    const std::size_t place = text.find(mark);
    mark = platform::Fingerprint(std::string_view(text).substr(text.find("{Faction}")));
    text.replace(place, mark.size(), mark);
    return text;
}

bool WriteHostFile(THost& host, std::string_view path) {
    const std::string text = MarkedGameText(host);
    ShowTurnGoesOn(host);
    return WriteGameFile(path, text, UsualWrapping());
}

/// Forces hide and treaties hold as in the new turn, not as on the last day of the one before.
void ForgetWhatWasSeen() {
    for (TFaction* faction : *GameSim->Factions) {
        faction->UpdateRightsCaches();
        for (TGroup* group : faction->Groups) group->ResetCaches();
    }
}

bool WriteDrafts(THost& host, std::string_view folder, std::string_view hostFile) {
    if (!WriteHostFile(host, DraftOf(hostFile))) return false;
    if (sysNFS) return true;
    ForgetWhatWasSeen();
    for (const TFaction* faction : *GameSim->Factions) {
        ShowTurnGoesOn(host);
        const std::string path = TurnFilePath(folder, *faction);
        if (!(GetsTurnFile(*faction) ? WriteTurnFile(host, *faction, DraftOf(path)) : DraftRemovalOf(path)))
            return false;
    }
    return true;
}

std::string BackupTagFileName() {
    return Concat(THost::GetScenarioBaseName(GameSim->GameFilePath), " - Turn", GameSim->CurrentTurn - 1, ".tag");
}

} // namespace

// --- Names

std::string THost::GetScenarioBaseName(std::string_view path) {
    const std::string_view name = ExtractFileName(path);
    const auto separator = name.find(TagSeparator);
    return std::string(separator == name.npos ? FileNameNoExt(name) : name.substr(0, separator));
}

std::string THost::GetFactionTagFromFileName(std::string_view path) {
    const std::string_view name = ExtractFileName(path);
    const auto separator = name.find(TagSeparator);
    return std::string(separator == name.npos ? "" : name.substr(separator + 1, 3));
}

std::string THost::GetScenarioFileName(std::string_view gameFile) {
    return Concat(GetScenarioBaseName(gameFile), ".", ScenarioExt);
}

std::string THost::GetHostFileName(std::string_view gameFile) {
    return Concat(GetScenarioBaseName(gameFile), ".", HostExt);
}

std::string THost::GetTurnFileName(std::string_view gameFile, std::string_view tag) {
    return sysNFS ? GetHostFileName(gameFile) : Concat(GetScenarioBaseName(gameFile), TagSeparator, tag, ".", TurnExt);
}

std::string THost::GetOrderFileName(std::string_view gameFile, std::string_view tag) {
    return Concat(GetScenarioBaseName(gameFile), TagSeparator, tag, ".", OrdersExt);
}

// --- A new game

std::string THost::GetGameDirectory(std::string_view gameFile, std::optional<std::string_view> fixedName) {
    const std::string_view name = fixedName.value_or(FileNameNoExt(gameFile));
    if (!IsPlainFileName(name)) return {};
    std::string folder = JoinPath(fixedName ? MPSavesFolder : SavesFolder, name);
    if (fixedName) {
        if (FolderExists(folder) && !DeleteFolderTree(folder)) return {};
    } else {
        for (int number = 0; FolderExists(folder); ++number) folder = JoinPath(SavesFolder, Concat(name, number));
    }
    return CreateFolders(folder) ? folder : std::string();
}

std::string THost::CreateGameFiles(std::string_view gameFile, std::string_view multiplayerName) {
    const std::string folder =
        GetGameDirectory(gameFile, GameSim->MultiplayerGame ? std::optional(multiplayerName) : std::nullopt);
    if (folder.empty() || GenerateTurnFiles(folder)) return folder;
    DeleteFolder(folder);
    return {};
}

void THost::MakeGameOfScenario() {
    RenewSimpleSupply();
    for (TFaction* faction : *GameSim->Factions)
        faction->AILevel = faction->IsPlayerOrMajor() ? PlayedBy::Human : AIDiffLevel;
    Randomize();
    GameSim->RenewGameSeed();
    GameSim->GameID.clear();
    if (rulRandomGenerals)
        for (TFaction* faction : *GameSim->Factions) faction->RerollRandomGenerals();
    CalcWeatherPatterns();
    GameSim->Weather->UpdateForcedWeather();
    // A scenario knows only the models' cohesion; leaders and modifiers have their say now.
    for (const TFaction* faction : *GameSim->Factions)
        for (const TGroup* group : faction->Groups)
            for (TSubUnit* element : group->Elements())
                element->SetCohesion(element->GetEffectiveCohesion() + element->MaxCohesion() -
                                     element->GetModel().Cohesion);
    StoreClosingStocks();
    if (!AIActivated)
        for (TFaction* faction : *GameSim->Factions) faction->AILevel = PlayedBy::Human;
}

// --- A new turn

bool THost::GenerateTurnFiles(std::string_view folder, KeepBackup backup) {
    if (!FolderExists(folder)) {
        LogMsg({"THost.GenerateTurnFiles", "Game directory doesn't exists", folder}, Error);
        NoteLoss(TellWhyNotSaved(GameSim->GameFilePath));
        return false;
    }
    if (GameSim->GameFileKind == GameFile::Turn) {
        LogMsg(
            {"THost.GenerateTurnFiles", "This data type can't be used for hosting, DataType:", GameSim->GameFileKind},
            Critical);
        return false;
    }
    if (!DataFault().empty()) {
        LogMsg({"THost.GenerateTurnFiles", "Nothing is written, since the game would lose by it:", DataFault()}, Error);
        return false;
    }
    const std::string hostFile = JoinPath(folder, GetHostFileName(GameSim->GameFilePath));
    DeleteDrafts(folder);
    const bool complete = Guarded({"THost.GenerateTurnFiles", Critical}, false, [&] {
        if (GameSim->GameFileKind == GameFile::Scenario) MakeGameOfScenario();
        if (GameSim->GameID.empty()) GameSim->GameID = NewGameID();
        GameSim->DataDigest = DigestOfData();
        if (!WriteDrafts(*this, folder, hostFile) || !SaveReplays(folder, AsDrafts::Yes)) return false;
        for (const auto& [path, digest] : KnownOrders)
            if (!DraftRemovalOf(path, digest)) return false;
        ShowTurnGoesOn(*this);
        if (backup == KeepBackup::Yes) DraftBackup(folder, BackupTagFileName());
        ShowTurnGoesOn(*this);
        return CommitDrafts(hostFile);
    });
    if (!complete) DeleteDrafts(folder);
    if (!complete || !PutPendingTurnInPlace(hostFile)) {
        LogMsg({"THost.GenerateTurnFiles", "Unable to write the game's files in", folder}, Error);
        NoteLoss(TellWhyNotSaved(hostFile));
        return false;
    }
    return true;
}

bool THost::FinishInterruptedTurn(std::string_view gameFile) {
    const std::string_view folder = ExtractFileDir(gameFile);
    const std::string hostFile = HostFileBeside(gameFile);
    if (!IsTurnPending(hostFile)) return false;
    if (!IsPendingTurnSound(hostFile)) {
        LogMsg({"THost.FinishInterruptedTurn", "A turn that is no game is left alone:", DataFault()}, Error);
        return false;
    }
    LogMsg({"THost.FinishInterruptedTurn", "Putting the last hosted turn in place in", folder});
    if (PutPendingTurnInPlace(hostFile)) return true;
    LogMsg({"THost.FinishInterruptedTurn", "Unable to write the game's files in", folder}, Error);
    return false;
}

bool THost::GenerateNewScen() {
    if (GameSim->GameFileKind != GameFile::Scenario) {
        LogMsg({"THost.GenerateNewScen", "Not a scenario file"}, Error);
        return false;
    }
    return Guarded({"THost.GenerateNewScen", Critical}, false, [&] {
        if (!WriteGameFile(GameSim->GameFilePath, WholeGameText(*this), Wrapped::No))
            throw TFault("Unable to write " + GameSim->GameFilePath);
        return true;
    });
}
