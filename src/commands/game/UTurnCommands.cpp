// What the screen adds to saving, ending a turn and quitting.
#include "commands/game/UTurnCommands.h"

#include "commands/UNotice.h"
#include "commands/USelection.h"
#include "commands/clicks/UDialogs.h"
#include "commands/forces/USpecialOrders.h"
#include "commands/game/UGameFolders.h"
#include "commands/game/UPickers.h"
#include "commands/game/UReplayCommands.h"
#include "commands/game/UUnsavedOrders.h"
#include "commands/messages/UTurningPoints.h"
#include "commands/states/UGameStates.h"
#include "commands/states/UWindowRegistry.h"
#include "drawing/UMediaLibrarian.h"
#include "drawing/UTooltips.h"
#include "factions/messages/UBattleNews.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/files/UDataFaults.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UPaths.h"
#include "foundation/maths/UDice.h"
#include "foundation/texts/UScreenTexts.h"
#include "game/UOrigin.h"
#include "game/UReplay.h"
#include "host/UHost.h"
#include "host/UWhoseTurn.h"
#include "platform/FileSystem.h"
#include "settings/UInterfaceSettings.h"

void (*ShowClosingPicture)() = nullptr;

namespace {

void RefreshBars() {
    for (std::string_view bar :
         {"TGUITopLeft", "TGUITopRight", "TGUIBottomLeft", "TGUITopBarUpg", "TGUIMsgBar", "TGUIMsgCat", "TGUIMsgIcons"})
        Display().RefreshWindow(bar);
}

/// With a report of its battles a turn waits for the player. It would also wait for one that he has left open before.
void MakeRoomForTheTurn() {
    GameStates.UncoverPages();
    for (const int state : {stTutorWin, stMultiChEvt, stEvtWindow, stGUIMsgDetail, stBattleReport, stGUIAITakeOver,
                            stGUIRecruitPanel, stGUIDecisionsPanel, stGUIStructuresPanel})
        GameStates.Show(state, false);
    Screen.Selection.Message = nullptr;
    if (!GameStates.IsInState(stMilitary)) GameStates.ToState(stMilitary);
    if (inoUseNewMsgWindows) GameStates.HideMessageWindows();
    GameStates.CloseOtherWindows(stArmyOutliner);
}

void ShowArmiesAnew() {
    TGUIWindow* outliner = Windows.Find(stArmyOutliner);
    if (!outliner) return;
    outliner->Reset();
    GameStates.Show(stArmyOutliner, false);
    GameStates.Show(stArmyOutliner, true);
}

void AskWhetherToHost() {
    GameStates.Show(inoUseNewWindowsCW ? stGUIAITakeOver : stYesNoDialog, true);
    GameStates.YesNoKind = Question::HostWithoutOrders;
}

struct TView {
    TPoint Centre;
    TMapOffset OfScripts; ///< the last place to which a script has led the player
};

TView GetView() {
    const TFaction* player = GameSim->PlayerFaction;
    return {{RenderInfos.CentreX, RenderInfos.CentreY},
            player ? TMapOffset{player->Seat.ViewX, player->Seat.ViewY} : TMapOffset{}};
}

TView ViewBeforeTurn;

/// The marches of the turn have led the eye all over the world. A lesson points at things where they have led it.
void LookBack() {
    if (GameSim->IsTutorial) return;
    const TMapOffset led = GetView().OfScripts, before = ViewBeforeTurn.OfScripts;
    if (led.X != before.X || led.Y != before.Y) return Display().SetMapOffset(led);
    Screen.Map.Jump = {.Middle = ViewBeforeTurn.Centre};
}

void StartWatching() {
    ViewBeforeTurn = GetView();
    if (GameStates.IsInState(stMilitary) && GameStates.IsBuildingSubMode()) GameStates.ToState(stMilitary);
    GameStates.Show(stArmyOutliner, false);
    Screen.Status = {};
    if (inoUseNewWindowsCW) GameStates.Show(stProgress, true);
    Tooltips().ClearTexts();
    Screen.Messages.NextBattle = 0;
    RefreshBars();
}

/// The main menu has opened meanwhile.
void TellWhyNotHosted() {
    GameStates.Show(stProgress, false);
    ShowFault(GetLocalString("strTurnNotHosted"));
}

std::string ShownTip;

/// While the turn is hosted, nobody else hosts it.
std::optional<platform::FolderLock> GameInWork;

bool Continuing = false;
/// Of the game that is continued; empty: the one that its file names.
std::string SideToPlay;

void PickSide() {
    const TFaction* named = GameSim->Factions->GetFactionByTag(SideToPlay);
    if (const TFaction* side = named ? named : GameSim->PlayerFaction) GameSim->OnNewGame_FactionPicked(side->UID);
}

/// A new game gets its name first, where the player's letters may stand in names of files.
void AskForSide() {
    if (Continuing) return PickSide();
    const bool isNew = GameSim->GameFileKind == GameFile::Scenario && !EditorMode;
    isNew && !LanguageLacksAccents() ? NameNewGame() : PickFaction();
}

/// How often the closing picture was shown. From 999 on it is not shown any more, and the more often, the less likely.
constexpr int TiredOfPicture = 999, RarestOneIn = 5;

bool WantsClosingPicture(int timesShown) {
    if (!ShowClosingPicture || timesShown >= TiredOfPicture) return false;
    if (timesShown != 0 && ShowDice(std::min(RarestOneIn, timesShown)) != 1) return false;
    return Media && Media->HasImage(ImgSplishScreen) && Media->GetImageWidth(ImgSplishScreen) > 10;
}

/// The player is back on his map, perhaps on another side than before.
void OpenTurn() {
    Screen.Messages.OpenImportant = true;
    Screen.Messages.OpenedByThemselves = 0;
    Screen.Messages.WereSeenBefore = GameSim->PlayerFaction && THost::HasOrders(*GameSim->PlayerFaction);
    ForgetWhatWasAsked();
    for (TRegionCmn* region : *GameSim->Regions) region->FogCache = region->ViewStatusCache = NotComputed;
    ReviewOrders();
    NoteLoadedOrders(); // with what the review has taken out
}

/// The file of the new turn can't tell which reports have opened while it was hosted.
void DismissReadBattles() {
    int shown = std::exchange(Screen.Messages.NextBattle, NoUID);
    if (!PauseAfterBattle || !GameSim->PlayerFaction) return;
    for (TGameEvent* message : *GameSim->PlayerFaction->Events)
        if (TellsOfBattle(*message) && shown-- > 0) message->Dismissed = true;
}

} // namespace

void OnSaveGame(AskForName ask) {
    if (IsHosting() || !GameSim->GameLoaded) return;
    // Whoever hosts the turn now has read the orders already.
    if (platform::FolderLock(ExtractFileDir(GameSim->GameFilePath)).IsHeldByAnother())
        return ShowNotice(GetLocalString("strHostedByAnother"));
    if (!GameSim->OnSaveGame() || ask == AskForName::No) return;
    if (inoUseNewWindowsCW) {
        GameStates.InputText = ProposeNameOfCopy();
        return GameStates.Show(stGUINameNewGame, true);
    }
    GameStates.Show(stStringEdit, true);
    GameStates.InputKind = TGameStatesHandler::Input::RenameGame;
    Screen.Files.Chosen = -1;
}

Lines TellWhatToSend() {
    Lines lines = TellWhoseTurnItIs();
    const std::string folder = ShownPath(ExtractFileDir(GameSim->GameFilePath));
    if (!lines.empty()) lines.push_back(FormatLocal(GetLocalString("strGameFilesAreIn"), {folder}));
    return lines;
}

Lines DescribeEndOfTurn() {
    const bool isDecided = FindVerdict();
    Lines lines = TellWhatToSend();
    if (GameSim->IsGameOverTurn() && !isDecided) lines.insert(lines.begin(), GetLocalString("$strPlayedOn"));
    if (!lines.empty()) lines.insert(lines.begin(), "");
    lines.insert(lines.begin(), GetLocalString(isDecided ? "$strVerdictHint" : "$NextTurn"));
    return lines;
}

void EndTurn() {
    if (IsHosting() || GameSim->MultiplayerGame || !GameSim->GameLoaded) return;
    if (ReturnToVerdict() || TurnToUnreadPage() || AskWhatIsOpen()) return;
    UnSelectGameElt();
    if (GameInWork.emplace(ExtractFileDir(GameSim->GameFilePath)).IsHeldByAnother()) {
        GameInWork.reset();
        return ShowNotice(GetLocalString("strHostedByAnother"));
    }
    const EndTurnResult result = GameSim->EndTurn();
    if (result != EndTurnResult::Hosting) GameInWork.reset();
    const bool staysOnMap = result == EndTurnResult::HandedIn || result == EndTurnResult::OrdersMissing;
    if (staysOnMap) GameStates.RestoreMessageWindows();
    if (result != EndTurnResult::HandedIn) return;
    ShowNotice(Join(TellWhatToSend(), "\xA7"));
}

void EndTurnWithoutMissingOrders() {
    const ScopedValue once(GameSim->SkipOrdersCheck, true); // also where the turn can't be ended yet
    GameStates.Show(stGUIAITakeOver, false);
    GameStates.Show(stYesNoDialog, false);
    EndTurn();
}

void ContinueGame() {
    if (IsHosting()) return;
    Screen.Status = {}; // it was about the menu
    const std::size_t bar = LastPlayedGame.find('|');
    const ScopedValue side(SideToPlay, bar == std::string::npos ? "" : LastPlayedGame.substr(0, bar));
    const ScopedValue continuing(Continuing, true);
    const bool continued = GameSim->ContinueGame();
    if (!continued) ShowFault(GetLocalString("strNothingToContinue"));
    if (!continued || !GameSim->PlayerFaction) return;
    GameSim->MultiplayerGame = !GameSim->PlayerFaction->Slots[Slot::MultiplayerSeat].empty();
    if (GameSim->MultiplayerGame) return GameStates.Show(stMPStatusWin, true);
    OfferReplay();
}

void OfferReplay() {
    const TFaction* player = GameSim->PlayerFaction;
    if (!inoReplay || !player || IsHostedHere() || THost::HasOrders(*player)) return;
    static std::string offered; // once for each turn
    const std::string path = JoinPath(ExtractFileDir(GameSim->GameFilePath), TReplay::FileNameFor(player->GetDef()));
    if (std::string turn = Concat(path, GameSim->CurrentTurn); std::exchange(offered, turn) == turn) return;
    TReplay replay;
    if (!FileExists(path) || !replay.Load(path) || replay.Infos.Turn != GameSim->CurrentTurn - 1) return;
    using enum DialogButton;
    if (ZekMessageDlg(GetLocalString("strOfferReplay"), DialogType::Confirmation, {Yes, No}) == Yes) ShowGameReplay();
}

bool PlayGame(std::string_view path, std::string_view sideTag) {
    if (IsHosting()) return false;
    const ScopedValue side(SideToPlay, std::string(sideTag));
    const ScopedValue continuing(Continuing, true);
    const bool isScenario = SameText(ExtractFileExt(path), Concat(".", ScenarioExt));
    const bool opened = isScenario ? GameSim->OnNewGame_FilePicked(path) : GameSim->OnLoadGame_FilePicked(path);
    if (opened && GameSim->GameInProgress && GameSim->PlayerFaction) return true;
    GameSim->Flush();
    return false;
}

void ShowOtherNation() {
    Windows.UnInitDynComponents(); // they wear its colours
    OpenTurn();
    ShowArmiesAnew();
    RefreshBars();
}

void QuitWithSplash() {
    const std::string options = JoinPath(SettingsFolder, "General.opt");
    const int timesShown = StrToIntDef(TFileParser::GetValue(options, "SplishDone"), 0);
    if (WantsClosingPicture(timesShown)) {
        ShowClosingPicture();
        TFileParser::WriteValue(options, "SplishDone", std::to_string(timesShown + 1));
    }
    Display().RequestTermination();
}

void FollowTurn(GameMoment moment) {
    switch (moment) {
    case GameMoment::FactionWanted: return AskForSide();
    case GameMoment::WorldEmptied: return ForgetSavedOrders();
    case GameMoment::MapOpened: Screen.Messages.NextBattle = NoUID; return OpenTurn();
    case GameMoment::OrdersSaved: NoteSavedOrders(); return RefreshBars();
    case GameMoment::TurnEnding: PickTip(); return MakeRoomForTheTurn();
    case GameMoment::OrdersMissing: return AskWhetherToHost();
    case GameMoment::HostingStarted: return StartWatching();
    // The menus tell it, in place of a damaged file.
    case GameMoment::WrongPassword:
        if (!inoUseNewEntryMenus) PickFile(PickFor::LoadGame);
        return NoteLoss(GetLocalString("strZipWarningMessage"));
    case GameMoment::HostingAborted: GameInWork.reset(); return TellWhyNotHosted();
    case GameMoment::HostingEnded:
        GameInWork.reset();
        GameStates.Show(stProgress, false);
        DismissReadBattles();
        LookBack();
        OpenTurn();
        GameStates.RestoreMessageWindows();
        ShowArmiesAnew();
        return RefreshBars();
    default: return;
    }
}

const std::string& GetTip() {
    return ShownTip;
}

void PickTip() {
    static std::vector<std::string> left;
    if (left.empty()) left.assign(TipTexts.begin(), std::ranges::find(TipTexts, ""));
    if (left.empty()) return;
    const auto chosen = left.begin() + ShowDice(CountOf(left)) - 1;
    ShownTip = std::move(*chosen);
    left.erase(chosen);
}
