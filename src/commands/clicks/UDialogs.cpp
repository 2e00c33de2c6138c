// Answering the two small dialogs, opening messages and details, choosing overlays, and clicks on the minimap.
#include "commands/clicks/UDialogs.h"

#include "combat/records/UBattleSummary.h"
#include "commands/UAfterOrder.h"
#include "commands/UClickSounds.h"
#include "commands/USelection.h"
#include "commands/game/UGameFolders.h"
#include "commands/game/UPickers.h"
#include "commands/game/UTurnCommands.h"
#include "commands/game/UUnsavedOrders.h"
#include "commands/messages/UTurningPoints.h"
#include "commands/program/UMultiplayer.h"
#include "commands/states/UGameStates.h"
#include "commands/states/UWindowRegistry.h"
#include "drawing/UMediaLibrarian.h"
#include "factions/diplomacy/UDiploMessages.h"
#include "factions/messages/UBattleNews.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/texts/UScreenTexts.h"
#include "gui/UFrontEnd.h"
#include "host/UHost.h"
#include "platform/Clock.h"
#include "settings/UInterfaceSettings.h"

namespace {

using Input = TGameStatesHandler::Input;

void CloseWithComplaint(std::string_view complaint) {
    LogMsg({"TGameSim.OnYesNoDialogValidate", complaint}, Error);
    GameStates.Show(stYesNoDialog, false);
}

void RenameSelectedGroup() {
    TGroup* group = GetSelGroup();
    if (group && group->GetFaction() == GameSim->PlayerFaction && GameStates.InputText != group->GetName()) {
        group->CustomName = GameStates.InputText;
        group->UpdateDisplay();
        UpdateAfterOrder();
    }
    GameStates.Show(stStringEdit, false);
}

/// The saved game that the dialog was opened for; empty: the one in play.
std::string GetChosenGame() {
    const TFileList& files = Screen.Files;
    return IsIndexOf(files.Chosen, files.Rows) ? files.Rows[files.Chosen].Path : std::string();
}

/// Without a chosen game, that in play is saved again under the new name.
void NameGame() {
    const std::string game = GetChosenGame(), name = GameStates.InputText;
    GameStates.Show(stStringEdit, false);
    game.empty() ? CopyGameInPlay(name) : RenameSavedGameFolder(game, name);
    Screen.Files = {}; // to be listed anew
}

template <bool (*Command)(std::string_view)>
void DoWithChosenGame() {
    const std::string game = GetChosenGame();
    GameStates.Show(stStringEdit, false);
    if (!game.empty()) Command(game);
    Screen.Files = {};
}

struct TInputRow {
    Input For;
    void (*Confirm)();
};

constexpr TInputRow InputRows[] = {
    {Input::FindRegion, [] { GameStates.Show(stStringEdit, false); }},
    {Input::RenameGroup, RenameSelectedGroup},
    {Input::RenameGame, NameGame},
    {Input::NameGame, StartNamedGame},
    {Input::RestoreGame, DoWithChosenGame<RestoreBackupFolder>},
    {Input::DeleteGame, DoWithChosenGame<DeleteSavedGameFolder>},
};

struct TOverlayHint {
    const std::string& Text;
    int Milliseconds = 0;
};

/// In the order of MapOverlay.
const TOverlayHint OverlayHints[] = {
    {strNoOverlay},
    {strAllControlsOverlay},
    {strSupplyLevel},
    {strVPOverlay},
    {strLoyaltyLevel},
    {strStatesOverlay},
    {strGrdRegionsOverlay},
    {strWeatherZoneOverlay},
    {strWeatherStatusOverlay},
    {strEcoCollPointsOverlay},
    {strTradeAreaStatusOverlay, 10000},
    {strTradeAreaOverlay},
    {strColPenOverlay},
    {strColoniesOverlay},
    {strSOIWorthOverlay},
    {strRevoltRisksOverlay},
    {strPopEthnicsBehavOverlay},
    {strDiploStatusOverlay, 8000},
    {strMetropolOverlay, 8000},
    {strDeJureOverlay, 8000},
    {strRelationshipsOverlay, 8000},
};

// --- Messages

struct TMessageWindow {
    int FirstType, LastType;
    int State;
};

/// All other messages open as a page of text.
constexpr TMessageWindow MessageWindows[] = {
    {MessageType::Victory, MessageType::Defeat, stScoreWin},
    {MessageType::PopUpText, MessageType::PopUpText, stTutorWin},
    {MessageType::MultipleChoice, MessageType::MultipleChoice, stMultiChEvt},
    {MessageType::AirMissionReco, MessageType::AirCounterOther, stAirBattle},
    {MessageType::CrisisInitiatorPlanning, MessageType::CrisisThirdPartyPlanning, stCrisisPlan},
    {MessageType::CrisisReportNew, MessageType::CrisisReportNew, stCrisisReport},
};

/// The window of reports chooses its page by the message.
bool HasReport(const TGameEvent& message) {
    constexpr int reports[] = {MessageType::LeaderPromotable, MessageType::ArmyHierarchySummary,
                               MessageType::FMSummary};
    return inoCustomReports && Windows.Find(stGUICustomReport) && Contains(reports, message.SubType);
}

int FindWindowFor(const TGameEvent& message) {
    TFaction* player = GameSim->PlayerFaction;
    if (player && TellsOfBattle(message)) {
        if (!player->Battle.Summary->UnSerialize(message.Detail)) return stNone;
        return inoUseNewWindowsCW ? stGUIBattleSummary : stBattleReport;
    }
    if (HasReport(message)) return stGUICustomReport;
    if (TellsOf(message, News::ProposalReceived) && Windows.Find(stGUIDiplomacy)) return stGUIDiplomacy;
    for (const TMessageWindow& row : MessageWindows)
        if (message.SubType >= row.FirstType && message.SubType <= row.LastType) return row.State;
    return inoUseNewMsgWindows ? stGUIMsgDetail : stEvtWindow;
}

void PlayVoice(int sound) {
    if (sound == NoUID || !LoadSounds) return;
    if (Media && (Media->IsMusicPlaying() || Screen.MusicPausedAt != 0)) {
        Media->PauseMusic(true);
        Screen.MusicPausedAt = platform::Milliseconds();
    }
    Display().PlaySoundIndex(sound);
}

/// Opened anew, so that it shows this message and no other. It counts as read.
void ShowMessage(TGameEvent& message) {
    message.Dismissed = true;
    Display().RefreshWindow("TGUIMsgIcons");
    PlayVoice(message.SoundIndex);
    Screen.Selection.Message = &message;
    const int state = FindWindowFor(message);
    if (state == stNone) return;
    Screen.Status = {}; // the line of news would lie over its title
    if (state == stGUIDiplomacy) Screen.Selection.DiplomacyTarget = message.OtherFactionUID;
    GameStates.Show(state, false);
    GameStates.Show(state, true);
}

void ToggleModelWindow(TSubUnit* element, const TModel* model) {
    TSelection& selection = Screen.Selection;
    const bool same = selection.DetailElement == element && selection.DetailModel == model;
    const bool open = !same || !GameStates.IsInState(stModelDetail);
    GameStates.Show(stModelDetail, false);
    PlayTick();
    if (!open) return;
    selection.DetailElement = element;
    selection.DetailModel = model;
    GameStates.Show(stModelDetail, true);
}

} // namespace

void OnMessageDoubleClic(TGameEvent& message) {
    if (Screen.Drag.EltUID != NoUID || GameSim->Host->BusyDepth > 0 || message.DisplayKind != MessageDisplay::PopUp)
        return;
    Guarded("TGameSim.OnMessageDoubleClic", [&] {
        KeepLesson(message);
        GameStates.Show(stTutorWin, false);
        ShowMessage(message);
    });
}

bool CloseMessage() {
    for (const int state :
         {stTutorWin, stMultiChEvt, stBattleReport, stGUIMsgDetail, stGUIAdvBattleReport, stGUIBattleSummary})
        if (GameStates.IsInState(state)) {
            GameStates.Show(state, false);
            return true;
        }
    return false;
}

void OpenMessage(TGameEvent& message) {
    if (!CloseMessage()) ShowMessage(message);
}

void ToggleUnitDetail(TSubUnit& element) {
    ToggleModelWindow(&element, nullptr);
}

void ToggleModelDetail(const TModel& model) {
    ToggleModelWindow(nullptr, &model);
}

std::string GetQuitQuestion() {
    // Nobody keeps count of what is changed in a scenario.
    const bool losesWork = EditorMode ? GameSim->GameLoaded : HasUnsavedOrders();
    return losesWork ? strDialogTitleQuitGame : GetLocalString("strDialogTitleQuitMenu");
}

void AskWhetherToQuit() {
    constexpr int onlyQuitDialog = 2;
    if (inoNewYesNoDialog == onlyQuitDialog) return GameStates.Show(stGUIQuitDialog, true);
    Screen.Question = GetQuitQuestion();
    GameStates.Show(stYesNoDialog, true);
    GameStates.YesNoKind = Question::Quit;
}

void OnYesNoDialogValidate() {
    switch (GameStates.YesNoKind) {
    case Question::NotAsked: return CloseWithComplaint("YesNo Dialog visible, but in uninvoked state");
    case Question::Unknown: return CloseWithComplaint("YesNo Dialog visible, but in unknown state");
    case Question::Quit: return QuitWithSplash();
    case Question::HostWithoutOrders: return EndTurnWithoutMissingOrders();
    case Question::Logout: return LogOut();
    default: return;
    }
}

void OnStringEditValidate() {
    const auto row = std::ranges::find(InputRows, GameStates.InputKind, &TInputRow::For);
    if (row != std::end(InputRows)) row->Confirm();
}

void SelectOverlay(std::string_view buttonText) {
    const int wanted = FirstIntInString(buttonText);
    wanted >= 1 && wanted <= inoOVLNumber ? SwitchOverlay(wanted) : ShowOverlayHint();
}

void SwitchOverlay(int wanted) {
    int& overlay = Screen.Map.Overlay;
    const int reached = std::min(wanted, inoOVLNumber); // there are more keys than overlays
    overlay = overlay == reached ? MapOverlay::None : reached;
    if (overlay == MapOverlay::Loyalty && !GameSim->LoyaltyRule) overlay = MapOverlay::None;
    ShowOverlayHint();
}

void ShowOverlayHint() {
    if (!IsIndexOf(Screen.Map.Overlay, OverlayHints)) return;
    // The card that explains the colours has the same title, unless it is about what the player plans.
    const bool isTold =
        Screen.Map.Overlay != MapOverlay::None && GameStates.GetPlanning() == TGameStatesHandler::Planning::Nothing;
    const TOverlayHint& hint = OverlayHints[Screen.Map.Overlay];
    SetStatusMessage(isTold ? "" : hint.Text, hint.Milliseconds);
}

const std::string& GetOverlayName(int overlay) {
    return OverlayHints[overlay].Text;
}

void SelectMapFilter(std::string_view buttonText) {
    const std::string* const hints[] = {&strMapFilter0Hint, &strMapFilter1Hint, &strMapFilter2Hint, &strMapFilter3Hint};
    int& filter = Screen.Map.Filter;
    if (const int wanted = FirstIntInString(buttonText) - 1; IsIndexOf(wanted, hints))
        filter = filter == wanted ? -1 : wanted;
    SetStatusMessage(IsIndexOf(filter, hints) ? *hints[filter] : "");
}

void OnMinimapClick() {
    const TFrontEndDef* panel = FrontEnds.GetFED("MINIMAP", false);
    const TFrontEnd::MinimapPlace& place = FrontEnds.Minimap;
    const int x = RenderInfos.MouseX - place.X, y = RenderInfos.MouseY - place.Y;
    if (!panel || !panel->Visible || x < 0 || y < 0 || x >= place.Width || y >= place.Height) return;

    const TGameSim::Minimap& minimap = GameSim->CustomMinimap;
    const int scale = std::max(minimap.Scale / 100, 1);
    TPoint target{int(double(sysGameSimWidth) * x / place.Width / scale) + minimap.OriginX,
                  int(double(sysGameSimHeight) * y / place.Height / scale) + minimap.OriginY};
    if (LimitMapScn) {
        const TGameSim::MapExtent& bounds = GameSim->MapBounds;
        const TPoint inside{std::clamp(target.X, bounds.Left, std::max(bounds.Left, bounds.Right)),
                            std::clamp(target.Y, bounds.Top, std::max(bounds.Top, bounds.Bottom))};
        if (inside != target) SetStatusMessage(strMapJumpBounded);
        target = inside;
    }
    Screen.Map.Jump = {.Middle = target};
}
