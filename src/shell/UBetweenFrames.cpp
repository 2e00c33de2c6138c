// What goes on between two frames: the next day of a hosted turn, messages that open by themselves, music, the wheel
// over lists, and the region under the mouse.
#include "shell/UBetweenFrames.h"

#include "commands/UNotice.h"
#include "commands/UPanelSlots.h"
#include "commands/USelection.h"
#include "commands/clicks/UButtonCommands.h"
#include "commands/forces/URegionPick.h"
#include "commands/game/UTurnCommands.h"
#include "commands/messages/UOpenMessages.h"
#include "commands/messages/UTurningPoints.h"
#include "commands/program/UMusic.h"
#include "commands/states/OpenWindows.h"
#include "commands/states/UGameStates.h"
#include "commands/states/UWindowRegistry.h"
#include "drawing/UMediaLibrarian.h"
#include "drawing/UTooltips.h"
#include "factions/messages/UBattleNews.h"
#include "foundation/UDates.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/lists/UOwnedList.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UScreenTexts.h"
#include "gui/UFrontEnd.h"
#include "gui/UZekBars.h"
#include "gui/UZekMainForm.h"
#include "host/UHost.h"
#include "platform/Clock.h"
#include "presentation/USteps.h"
#include "settings/UInterfaceSettings.h"

namespace {

constexpr int HostingRate = 100; ///< frames a second

// --- Messages that open by themselves

bool IsResultShown() {
    return platform::Milliseconds() < Screen.Messages.ResultShownUntil;
}

void ShowResult(const TGameEvent& battle) {
    constexpr int forEachStep = 2000;
    Screen.Messages.ResultShownUntil = platform::Milliseconds() + forEachStep * HostScaleDelay;
    SetStatusMessage(battle.GetDisplayText());
}

/// Counted, since messages of the turn's end are put before them.
TGameEvent* FindBattle(const TGameEvents& log, int number) {
    for (TGameEvent* message : log)
        if (TellsOfBattle(*message) && number-- == 0) return message;
    return nullptr;
}

/// The player learns who has won before the next day begins: from the report, or from a line if he does not want to
/// stop for it.
void ShowNextBattle(const TGameEvents& log) {
    int& next = Screen.Messages.NextBattle;
    // The day is still being fought, or the last one is still being read.
    if (next == NoUID || GameSim->Host->BusyDepth > 0 || IsResultShown() || IsReadingPage()) return;
    TGameEvent* battle = FindBattle(log, next);
    if (!battle) return;
    ++next;
    if (!PauseAfterBattle) return ShowResult(*battle);
    try {
        OnMessageDoubleClic(*battle);
    } catch (const std::exception&) {
        PauseAfterBattle = false; // or the turn would stop at every battle
    }
}

/// One after the other: the next waits until the player has closed the last.
void OpenImportantMessage() {
    TMessageWatch& watch = Screen.Messages;
    if (!watch.OpenImportant || IsHosting() || IsReadingPage() || Screen.Drag.EltUID != NoUID) return;
    if (!GameStates.IsInSubState()) return;                          // he has gone to the main menu
    if (GameStates.IsInState(stReplay)) return;                      // the news would tell how it ends
    if (GameStates.IsInState(stGUIAllyRequest)) return;              // whose window would lie over the news
    if (watch.OpenedByThemselves > 0 && IsLargeWindowOpen()) return; // he looks up something before he reads on
    TGameEvent* message = FindMessageToOpen(watch.OpenedByThemselves);
    if (!message) {
        watch.OpenImportant = false;
        // The pages have taken the place of that notice, unless there is another by now.
        if (watch.OpenedByThemselves > 0 && Screen.Status.Text.empty())
            if (const Lines files = TellWhatToSend(); !files.empty()) ShowNotice(Join(files, "\xA7"));
        return;
    }
    ++watch.OpenedByThemselves;
    OnMessageDoubleClic(*message);
}

void OpenMessages() {
    const TFaction* player = GameSim->PlayerFaction;
    if (!player || player->Events->IsEmpty()) return;
    ShowNextBattle(*player->Events);
    OpenImportantMessage();
}

// --- A hosted turn

/// The player looks at a battle or reads who has won it: the turn waits for him.
bool IsTurnPaused() {
    constexpr int pausing[] = {stBattleReport,     stBattleLog,          stHostScale,
                               stGUIBattlePlanner, stGUIAdvBattleReport, stGUIBattleSummary};
    return Screen.ActiveWindowUID != NoUID || IsResultShown() ||
           std::ranges::any_of(pausing, [](int state) { return GameStates.IsInState(state); });
}

/// Over a report that is read meanwhile, it would hide the flags.
void ShowProgressOfTurn() {
    const bool isReading = GameStates.IsBattleReportWindowOpen() || GameStates.IsInState(stBattleLog);
    if (inoUseNewWindowsCW && GameStates.IsInState(stProgress) == isReading) GameStates.Show(stProgress, !isReading);
}

void ShowTurnStart() {
    Lines news = TellWhatToSend();
    news.insert(news.begin(), FormatLocal(GetLocalString("strGUI_Status_TurnStart"),
                                          {TurnDateLabel(GameSim->CurrentTurn, WithComma::Yes)}));
    ShowNotice(Join(news, "\xA7"));
    if (Media && !Media->IsMusicPlaying()) Display().PlaySound("$sndPromoteOrder");
}

/// False when the hosting broke off.
bool HostNextDay() {
    constexpr int framesPerDay = 3;
    THost& host = *GameSim->Host;
    if (host.BusyDepth != 0 || !host.Hosting) return true;
    ShowProgressOfTurn();
    if (RenderInfos.FrameCounter % framesPerDay != 0 || IsTurnPaused()) return true;
    const auto showDay = [](int day) {
        SetStatusMessage(Concat(strProcessing, " ", strDay, ": ", day, "/", DaysPerTurn));
    };
    LogMsg({"Host MakeStep", host.Day});
    // Its battles are shown while it lasts.
    if (host.Day >= 0) showDay(std::min(host.Day + 1, DaysPerTurn));
    const bool goesOn = host.MakeStep();
    Screen.Map.BordersChanged = Screen.Map.LanesChanged = true;
    if (!goesOn) return false;
    if (host.Day == 0)
        ShowTurnStart();
    else
        showDay(host.Day);
    return true;
}

/// While an automatic turn lasts. Where a game asks for AllAI in its files, it stays on.
std::optional<bool> AllAIBefore;

void EndAutomaticTurn() {
    if (!AllAIBefore) return;
    AllAI = *std::exchange(AllAIBefore, std::nullopt);
    GameSim->SeeAll = false;
}

/// A debugging aid: the computer plays turn after turn.
void PlayAutomaticTurns() {
    if (!FullDebug || !IsHosting()) EndAutomaticTurn();
    if (!FullDebug) {
        AllAI = aiFlushOnCalc = false;
        aiAutoTurn = aiAutoTurnCount = 0;
        return;
    }
    if (IsHosting()) return;
    const bool isOver = GameSim->CurrentTurn > GameSim->LastTurn || GameSim->IsGameOverTurn();
    if (aiAutoTurnCount <= 0 || isOver || !GameStates.IsInSubState()) return;
    AllAIBefore = AllAI;
    AllAI = GameSim->SeeAll = true;
    --aiAutoTurnCount;
    EndTurn();
}

// --- Music

void PlayMusic() {
    constexpr int quietFrames = 2000;
    const int intervals[] = {MusicDelayLong, MusicDelaySmall, 1};
    const bool isPaused = Screen.MusicPausedAt != 0;
    if (!Media || MusicDelay < 1 || RenderInfos.FrameCounter <= quietFrames || isPaused || Media->IsMusicPlaying())
        return;
    const int interval = intervals[std::min(MusicDelay, 3) - 1];
    if (RenderInfos.FrameCounter % std::max(interval, 1) == 0) StartMusic();
}

// --- The view and the mouse

void SetMapFlags() {
    constexpr int margin = 256;
    const TGameSim::MapExtent whole{0, 0, sysGameSimWidth, sysGameSimHeight};
    const TGameSim::MapExtent& map = LimitMapScn ? GameSim->MapBounds : whole;
    const int x = RenderInfos.MapMouseX, y = RenderInfos.MapMouseY;
    const bool isShown = GameStates.IsInSubState() || GameStates.IsInState(stReplay);
    RenderInfos.MouseOverMap =
        isShown && x > map.Left - margin && x < map.Right + margin && y > map.Top - margin && y < map.Bottom + margin;
    // The map is scrolled from the table round it too, and from the panels there. A part of the map could be scrolled
    // out of sight.
    RenderInfos.MapInput = isShown && (!LimitMapScn || RenderInfos.MouseOverMap);
    RenderInfos.WheelZoom = isShown && FrontEnds.HoveredFrontEnd == FrontEndUID("MAINMAP");
}

void ScrollListByWheel() {
    const int panel = FrontEnds.HoveredFrontEnd, delta = std::exchange(RenderInfos.WheelDelta, 0);
    if (delta == 0 || panel == NoUID) return;
    if (TZekTrackBar* bar = Widgets.GetTrackBarUnderMouse()) bar->Step(delta);
    const bool up = delta > 0;
    if (!(up ? FrontEnds.CanScrollUp(panel) : FrontEnds.CanScrollDown(panel))) return;
    if (TZekMainForm* form = Widgets.GetFormByUID(panel))
        Raise(up ? form->OnScrollUp : form->OnScrollDown, *form);
    else if (const TFrontEndDef* def = FrontEnds.GetFEDByUID(panel, false))
        ScrollFrontEnd(panel, up ? -def->MulScrollAmount : def->MulScrollAmount);
}

/// A tab has the UID of its force, which may stand on the map as well.
int FindRegionUnderMouse() {
    if (IsGroupTab(RenderInfos.HoveredName)) return NoUID;
    if (FrontEnds.HoveredFrontEnd != FrontEndUID("MAINMAP") || GameSim->Regions->Count() == 0) return NoUID;
    return RegionDefs.FindRegionAt(RenderInfos.MapMouseX, RenderInfos.MapMouseY);
}

void FollowMouse() {
    TMapMouse& mouse = Screen.Mouse;
    const int region = FindRegionUnderMouse();
    mouse.HoverFrames = region == mouse.HoveredRegion ? mouse.HoverFrames + 1 : 1;
    mouse.HoveredRegion = region;
    if (Screen.RegionPick.Region == TRegionPick::Waiting && region != NoUID && mouse.LeftClicked)
        Screen.RegionPick.Region = region;
    mouse.LeftClicked = mouse.RightClicked = false;
}

void TidyUp() {
    Screen.ExportStarted = true;
    if (!IsHosting()) {
        ForgetGoneForces();
        ReleaseRetired(); // what the commands since the last frame took out of the game
    }
    if (RenderInfos.FrameCounter == 0) LogMsg({"Game Engine version:", strVersionLabel});
}

void SetFrameRate() {
    if (IsHosting())
        RenderInfos.TargetRate = HostingRate;
    else if (!CPUThrottling || RenderInfos.TargetRate > NormalRate)
        RenderInfos.TargetRate = NormalRate;
}

/// Region files that the map editor changes show up while it runs.
void ReloadEditedRegions() {
    constexpr int framesPerRound = 100;
    if (!FullDebug || !MapEditorMode) return;
    for (TRegionDef* def : RegionDefs)
        if ((def->UID + RenderInfos.FrameCounter) % framesPerRound == 0) def->ReloadDisplaySlots();
}

// --- The table

struct TStep {
    const char* Name; ///< stands in the log when it fails
    bool (*Run)();    ///< false: those below have to wait for the next frame
};

template <void (*Step)()>
bool Always() {
    Step();
    return true;
}

constexpr TStep Steps[] = {
    {"Start", Always<TidyUp>},
    {"Messages", Always<OpenMessages>},
    {"Host", HostNextDay},
    {"Frame rate", Always<SetFrameRate>},
    {"Automatic turns", Always<PlayAutomaticTurns>},
    {"Music", Always<PlayMusic>},
    {"Map flags", Always<SetMapFlags>},
    {"Script", Always<[] { Screen.Map.OpenWanted = GameSim->CheckScript() || Screen.Map.OpenWanted; }>},
    {"Mouse", Always<FollowMouse>},
    {"Region pick", Always<FinishRegionPick>},
    {"Edited regions", Always<ReloadEditedRegions>},
    {"Hints", Always<[] { Tooltips().ClearTexts(); }>},
    {"Windows", Always<[] { Windows.RefreshFrame(); }>},
    {"Wheel", Always<ScrollListByWheel>}, // unless a window has taken it for a second list
};

} // namespace

void GoOnBetweenFrames() {
    const char* step = "";
    try {
        for (const TStep& row : Steps) {
            step = row.Name;
            if (!row.Run()) return;
        }
    } catch (const std::exception& failure) {
        LogOnce({"TGameSim.PreExport", "Exception caught, ExportStep:", step, failure.what()});
    }
}
