// What a player does with a game as a whole: start it, load it, save his orders and end the turn.
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "foundation/UGuard.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/UReadingTime.h"
#include "foundation/files/UDataFaults.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UText.h"
#include "game/UGameFile.h"
#include "game/UGameSim.h"
#include "game/UOrigin.h"
#include "game/UPasswords.h"
#include "host/UHost.h"
#include "host/UOrdersFiles.h"
#include "host/UTurnDrafts.h"
#include "script/UScriptEngine.h"
#include "settings/UInterfaceSettings.h"
#include "settings/USettings.h"

namespace {

/// With a wrong password the world is emptied.
bool CheckPassword(TGameSim& game) {
    if (!game.PlayerFaction || KnowsPassword(game.PlayerFaction->Slots[Slot::GamePassword])) return true;
    ZekMessageDlg(GetLocalString("strZipWarningMessage"), DialogType::Error, {DialogButton::Ok});
    game.Flush();
    Display().Notify(GameMoment::WrongPassword);
    return false;
}

/// Who has the host file may change his own data.
void WarnOfOtherData(const TGameSim& game) {
    if (game.DataDigest.empty() || game.DataDigest == DigestOfData() || IsHostedHere()) return;
    ZekMessageDlg(GetLocalString("strHostHasOtherData"), DialogType::Warning, {DialogButton::Ok});
}

/// Without any definitions, the first of its troops would be an error that ends the program.
void NoteUndefinedTroops(LineSpan lines) {
    if (UnitDefs.IsEmpty() && !FindBlocks(lines, "Unit").empty()) NoteNothingIn(UnitsFolder);
    if (Models.IsEmpty() && !FindBlocks(lines, "SubUnit").empty()) NoteNothingIn(ModelsFolder);
}

/// A game that has lost something on the way is not opened: it would be saved without it. A maker may look at what is
/// left of his scenario.
bool ReadWhole(TGameSim& game, LineSpan lines) {
    NoteUndefinedTroops(lines);
    const bool readable = !lines.empty() && (EditorMode || DataFault().empty());
    if (readable && game.UnSerialize(lines) && DataFault().empty()) return true;
    LogMsg({"TGameSim.ReadWhole", "The game is not opened:", DataFault()}, Warning);
    if (EditorMode && !lines.empty() && game.GameLoaded) return true;
    game.Flush();
    return false;
}

/// A seat in a multiplayer game is named in the faction.
void TakeSeat(TGameSim& game) {
    game.PlayerFaction->AILevel = PlayedBy::Human;
    game.MultiplayerGame = !game.PlayerFaction->Slots[Slot::MultiplayerSeat].empty();
}

/// False when the world was emptied. Orders of the turn before are simply passed over.
bool ReadBackOrders(TGameSim& game) {
    const std::string path = THost::GetOrdersPath(*game.PlayerFaction);
    if (!FileExists(path) || game.LoadPlayerOrders(path) || !game.GameLoaded) return game.GameLoaded;
    // The next save writes over them, so he must know before.
    if (const TOrders orders = ReadWholeOrders(path, *game.PlayerFaction);
        orders.Fit == OrdersFit::Unusable || orders.Fit == OrdersFit::OtherState)
        ZekMessageDlg(FormatLocal(GetLocalString("strOwnOrdersUnusable"), {Concat(ShownPath(path), " ", orders.Fault)}),
                      DialogType::Warning, {DialogButton::Ok});
    return true;
}

void OpenMap(TGameSim& game) {
    game.GameFileKind = GameFile::Turn;
    if (!EditorMode) RememberLastPlayed(game.PlayerFaction->GetTag(), game.GameFilePath);
    HidePasswords(game.PlayerFaction->Slots[Slot::GamePassword]);
    *game.Script = {}; // its variables and aliases were another game's
    game.ForcedTurn = 0;
    game.Host->GrantedResearch.clear();
    game.GameInProgress = true;
    // When his faction was read, nobody knew yet that it is the player's.
    const auto& seat = game.PlayerFaction->Seat;
    Display().SetMapOffset({seat.ViewX, seat.ViewY});
    Display().Notify(GameMoment::MapOpened);
}

/// Somebody else has hosted it, and the new one is there.
bool IsTurnOver(const TGameSim& game) {
    return FindFileOfGame(NewestTurnFile(game.GameFilePath)) == FileOnDisk::OfAnotherTurn;
}

bool MakeGameFolder(TGameSim& game) {
    game.ScenarioName = FileNameNoExt(game.GameFilePath); // by which its events are found
    // The name that the player has typed becomes that of the folder and of the files. The next game has its own.
    const std::string name = std::exchange(game.GameName, {});
    if (!name.empty() && !game.MultiplayerGame) {
        if (!IsPlainFileName(name) || ContainsStr(name, "~")) return false;
        game.GameFilePath = JoinPath(ExtractFileDir(game.GameFilePath), Concat(name, ".", ScenarioExt));
    }
    const std::string folder =
        game.Host->CreateGameFiles(game.GameFilePath, game.PlayerFaction->Slots[Slot::MultiplayerSeat]);
    if (folder.empty()) {
        NoteLoss(GetLocalString("strSaveLocked"));
        return false;
    }
    game.GameFilePath = JoinPath(folder, THost::GetTurnFileName(game.GameFilePath, game.PlayerFaction->GetTag()));
    return true;
}

/// The first turn is played from the file as well. With the scenario still in memory it would show figures from before
/// the sides were chosen.
bool MakeGame(TGameSim& game) {
    if (!MakeGameFolder(game)) {
        LogMsg({"TGameSim.OnNewGame_FactionPicked", "Unable to get save directory"}, Error);
        return false;
    }
    game.GameFileKind = GameFile::Turn;
    if (!ReadWhole(game, ReadGameToLoad(game.GameFilePath)) || !game.PlayerFaction) return false;
    TakeSeat(game);
    return true;
}

/// A scenario in the editor, or one that the console has made.
bool HasNoTurns(const TGameSim& game) {
    return EditorMode || game.GameFileKind == GameFile::Scenario;
}

bool WriteScenario(TGameSim& game) {
    TBlockWriter out;
    game.Serialize(out);
    return WriteGameFile(JoinPath(ScensFolder, THost::GetScenarioFileName(game.GameFilePath)), out.Bytes(),
                         Wrapped::No);
}

bool WritePlayerOrders(TGameSim& game) {
    TFaction& player = Need(game.PlayerFaction, "the player's faction");
    HidePasswords(player.Slots[Slot::GamePassword]); // he may have typed another one meanwhile
    ScopedValue human(player.AILevel, PlayedBy::Human);
    return THost::WriteOrders(player);
}

} // namespace

std::string TGameSim::GetHostFilePath() const {
    return HostFileBeside(GameFilePath);
}

bool TGameSim::OnNewGame_FilePicked(std::string_view path) {
    TBusyCursor cursor(curLoad);
    GameInProgress = false;
    const TTextLines lines = ReadGameToLoad(path);
    LogMsg({"TGameSim.OnNewGame_FilePicked", path, "Scenario file loaded, # of entries:", lines.size()});
    GameFileKind = GameFile::Scenario;
    GameFilePath = path;
    if (!ReadWhole(*this, lines)) return false;
    Display().Notify(GameMoment::FactionWanted);
    return true;
}

bool TGameSim::OnNewGame_FactionPicked(int factionUID) {
    return Guarded({"TGameSim.OnNewGame_FactionPicked", Critical}, false, [&] {
        TBusyCursor cursor(curLoad);
        PlayerFaction = &Need(Factions->GetFactionByUID(factionUID), "the faction picked");
        const GameFile picked = GameFileKind;
        // A game that goes on may have other players at the same table.
        if (picked != GameFile::Turn)
            for (TFaction* faction : *Factions) faction->AILevel = AIDiffLevel;
        TakeSeat(*this);
        PlayerFaction->SetMPSeatTaken(true);

        if (!EditorMode && picked == GameFile::Scenario && !MakeGame(*this)) return false;
        if (!EditorMode && picked != GameFile::Scenario && !(CheckPassword(*this) && ReadBackOrders(*this)))
            return false;
        if (aiAutoTurn > 0) aiAutoTurnCount = aiAutoTurn;
        RefreshPlayerFaction();
        OpenMap(*this);
        if (EditorMode) GameFileKind = picked;
        return true;
    });
}

bool TGameSim::OnLoadGame_FilePicked(std::string_view path) {
    return Guarded({"TGameSim.OnLoadGame_FilePicked", Critical}, false, [&] {
        TBusyCursor cursor(curWait);
        THost::FinishInterruptedTurn(path);
        // Until then the folder holds files of two turns.
        if (IsTurnPending(HostFileBeside(path))) return false;
        {
            const TTextLines lines = ReadGameToLoad(path);
            LogMsg({"TGameSim.OnLoadGame_FilePicked", path, " :Turn file loaded, # of entries:", lines.size()});
            GameFileKind = GameFile::Turn;
            GameFilePath = std::string(path);
            GameInProgress = false; // until his side is known, and its password
            if (!ReadWhole(*this, lines) || !PlayerFaction) return false;
        }
        // One file holds the game for all sides, so the player has to say which is his, and needs its password only.
        if (sysNFS && Display().IsPresent()) {
            Display().Notify(GameMoment::FactionWanted);
            return true;
        }
        if (!CheckPassword(*this)) return false;
        WarnOfOtherData(*this);
        TakeSeat(*this);
        if (!ReadBackOrders(*this)) return false;
        OpenMap(*this);
        return true;
    });
}

bool TGameSim::LoadPlayerOrders(std::string_view path) {
    if (!PlayerFaction) return false;
    const TOrders orders = ReadWholeOrders(path, *PlayerFaction);
    // Whoever tunes the computer opponent wants to see its plans.
    if (orders.Fit != OrdersFit::Good && !(aiFlushOnCalc && orders.Fit == OrdersFit::OfComputer)) return false;
    const std::string lock = PlayerFaction->Slots[Slot::GamePassword];
    if (!PlayerFaction->UnSerialize(WithoutBlankEnds(orders.Lines))) {
        Flush(); // half of the faction is gone
        return false;
    }
    // He may have ordered another one since, but that counts from the next turn on.
    if (!lock.empty()) PlayerFaction->Slots[Slot::GamePassword] = lock;
    if (!CheckPassword(*this)) return false;
    CalcRegionCommons();
    RefreshPlayerEconomy();
    BuildDecisionLookups();
    Display().Notify(GameMoment::WorldLoaded);
    return true;
}

bool TGameSim::WaitsAsItWasLeft() const {
    return GameInProgress && PlayerFaction && !aiFlushOnCalc &&
           (EditorMode || (HasFolder(GameFilePath) && !IsTurnOver(*this)));
}

bool TGameSim::ContinueGame() {
    if (WaitsAsItWasLeft()) {
        Display().Notify(GameMoment::MapOpened);
        return true;
    }
    const std::string path = FindLastPlayed();
    return !path.empty() && OnLoadGame_FilePicked(NewestTurnFile(path));
}

bool TGameSim::CanContinue() const {
    return (EditorMode && GameInProgress) || !FindLastPlayed().empty();
}

namespace {

/// It stays as long as it takes to read.
void Complain(std::string_view reason) {
    Display().SetStatusText(reason, ReadingTime(reason));
}

/// Until he does something about it, whatever he orders is in vain.
void Insist(std::string_view reason) {
    constexpr int anHour = 3'600'000;
    Display().SetStatusText(reason, anHour);
}

bool Save(TGameSim& game) {
    return Guarded({"TGameSim.OnSaveGame", Error, MainLog, "Exception caught"}, false, [&] {
        TBusyCursor cursor(curWait);
        if (EditorMode && !DataFault().empty()) {
            Complain(DataFault());
            return false;
        }
        if (game.GameFilePath.empty() || !(HasNoTurns(game) ? WriteScenario(game) : WritePlayerOrders(game))) {
            LogMsg({"TGameSim.OnSaveGame", "Unable to save beside", game.GameFilePath}, Warning);
            const std::string reason = TellWhyNotSaved(game.GameFilePath);
            HasFolder(game.GameFilePath) ? Complain(reason) : Insist(reason);
            return false;
        }
        Display().SetStatusText(FormatLocal(GetLocalString("strSaveFinish"), {ExtractFileName(game.GameFilePath)}),
                                3000);
        Display().Notify(GameMoment::OrdersSaved);
        return true;
    });
}

/// Orders for a turn that has been hosted would take the place of those for the new one.
bool SaveUnlessOver(TGameSim& game, FileOnDisk hostFile) {
    if (hostFile != FileOnDisk::OfAnotherTurn && (hostFile != FileOnDisk::Missing || !IsTurnOver(game)))
        return Save(game);
    LogMsg({"TGameSim.OnSaveGame", game.GameFilePath, "is no longer in turn", game.CurrentTurn}, Warning);
    Insist(GetLocalString("strTurnIsOver"));
    return false;
}

} // namespace

bool TGameSim::OnSaveGame() {
    if (!GameLoaded) return false;
    if (EditorMode && GameFileKind == GameFile::None) {
        Complain(GetLocalString("strMustBeScnOrHst"));
        return false;
    }
    return HasNoTurns(*this) ? Save(*this) : SaveUnlessOver(*this, FindFileOfGame(GetHostFilePath()));
}

EndTurnResult TGameSim::EndTurn() {
    if (HasNoTurns(*this)) {
        Complain(GetLocalString("strCantEndTurn"));
        return EndTurnResult::NotSaved;
    }
    if (!GameLoaded) return EndTurnResult::NotSaved;
    const FileOnDisk hostFile = FindFileOfGame(GetHostFilePath());
    if (!SaveUnlessOver(*this, hostFile)) return EndTurnResult::NotSaved;
    Display().Notify(GameMoment::TurnEnding);
    if (hostFile == FileOnDisk::Missing) return EndTurnResult::HandedIn;

    if (const TLateOrders late = FindLateOrders(); !late.Reason.empty()) {
        LogMsg({"TGameSim.EndTurn", late.Reason}, Display().IsPresent() ? Reporting : Error);
        Complain(late.Reason);
        // The computer may play for who is late, but not in the place of somebody's orders.
        if (!late.Unusable) Display().Notify(GameMoment::OrdersMissing);
        return EndTurnResult::OrdersMissing;
    }
    const OnExit askAgainNextTurn([this] { SkipOrdersCheck = false; });
    return Host->StartProcess() ? EndTurnResult::Hosting : EndTurnResult::HostingFailed;
}

namespace {

/// One file holds the game for all sides, and names who hosted it last. Here sits the one who played it last.
TFaction* FindPlayerHere(const TGameSim& game) {
    if (!SameText(FindLastPlayed(), game.GameFilePath)) return nullptr;
    return game.Factions->GetFactionByTag(LastPlayedGame.substr(0, LastPlayedGame.find('|')));
}

} // namespace

bool LoadGameToHost(std::string_view path) {
    const auto refuse = [&](std::string_view fault) {
        NoteLoss(Concat(ShownPath(path), " ", fault, "."));
        return false;
    };
    const std::string_view extension = ExtractFileExt(path);
    const bool isHostFile = SameText(extension, Concat('.', HostExt));
    if (!isHostFile && !SameText(extension, Concat('.', TurnExt))) return refuse(GetLocalString("strFileIsOfNoTurn"));
    int playerUID = NoUID;
    if (!isHostFile) {
        const TSoundFile turn = ReadSoundFile(path);
        if (!turn.Fault.empty()) return refuse(turn.Fault);
        playerUID = TGameSim::GetPlayerFactionUID(turn.Lines);
    }

    TGameSim& game = *GameSim;
    game.GameFilePath = HostFileBeside(path);
    game.GameFileKind = GameFile::Host;
    if (!ReadWhole(game, ReadGameToLoad(game.GameFilePath))) return false;
    TFaction* player = isHostFile ? FindPlayerHere(game) : game.Factions->GetFactionByUID(playerUID);
    if (player) game.PlayerFaction = player;
    if (!game.PlayerFaction) return refuse(GetLocalString("strFileNamesNoPlayer"));
    if (!CheckPassword(game)) return refuse(GetLocalString("strFileHasOtherPassword"));
    TakeSeat(game);
    game.Host->Unattended = true;
    return true;
}
