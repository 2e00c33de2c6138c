// Opening messages and details: which window shows which message.
#include "commands/messages/UOpenMessages.h"

#include "combat/records/UBattleSummary.h"
#include "commands/UClickSounds.h"
#include "commands/UScreen.h"
#include "commands/messages/UTurningPoints.h"
#include "commands/states/UGameStates.h"
#include "commands/states/UWindowRegistry.h"
#include "drawing/UMediaLibrarian.h"
#include "factions/diplomacy/UDiploMessages.h"
#include "factions/messages/UBattleNews.h"
#include "foundation/display/UDisplay.h"
#include "host/UHost.h"
#include "platform/Clock.h"
#include "settings/UInterfaceSettings.h"

namespace {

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
    if (state == stGUIDiplomacy) {
        Screen.Selection.DiplomacyTarget = message.OtherFactionUID;
        Screen.Selection.DiplomacyOption = message.Value4;
    }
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
