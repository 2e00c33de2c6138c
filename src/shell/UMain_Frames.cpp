// The frames: their pace, and those that are drawn inside of long work.
#include "commands/UScreen.h"
#include "commands/program/UThreadTimer.h"
#include "commands/states/UGameStates.h"
#include "foundation/UGuard.h"
#include "gui/UFrontEnd.h"
#include "platform/Clock.h"
#include "presentation/UExport.h"
#include "settings/USettings.h"
#include "shell/UBetweenFrames.h"
#include "shell/UMain.h"

namespace {

constexpr int SlowestRate = 10;              ///< frames a second
constexpr int FramesPerPardon = 50;          ///< one error is forgotten
constexpr int ErrorLimit = 100;              ///< then the player is asked whether to go on
constexpr int FrameTime = 1000 / NormalRate; ///< inside of long work
constexpr int TimeToRead = 10;               ///< milliseconds that a picture of the map may take

/// Nobody who has gone away needs 25 frames a second.
int RateWhenIdle() {
    const int idleSeconds = int((platform::Milliseconds() - RenderInfos.LastInputTime) / 1000);
    return std::max(NormalRate - idleSeconds, SlowestRate);
}

/// Hints and the status line come and go before anything of them is drawn.
bool HaveWindowsChanged(const TOpenStates& before) {
    for (int state = stMainMenu; state <= stGUIAllyRequest; ++state)
        if (state != stGUITooltip && state != stGUIStatusMsg && before.IsInState(state) != OpenStates.IsInState(state))
            return true;
    return false;
}

} // namespace

void TMain::WaitForFrame() {
    const bool isWorking = IsHosting() || GameStates.IsInState(stProgress);
    if (TThreadTimer::RunDue() || isWorking || !Inactive) FramesBeforeRest = NormalRate;
    // A window in the background draws nothing, once it has shown what became of its work.
    if (CPUSleepMode && FramesBeforeRest <= 0) {
        constexpr int Long = 60'000;
        CollectInput(std::min(platform::Milliseconds() + Long, TThreadTimer::GetNextCall()));
        return;
    }
    if (CPUThrottling && !IsHosting()) RenderInfos.TargetRate = RateWhenIdle();
    GlobalTimer.SetTargetRate(RenderInfos.TargetRate);
    if (GlobalTimer.IsDue())
        GlobalTimerTimer();
    else
        CollectInput(GlobalTimer.NextFrame());
}

void TMain::GlobalTimerTimer() {
    GlobalTimer.CountFrame();
    --FramesBeforeRest;
    RenderInfos.TimerRate = GlobalTimer.GetRate();
    if (RenderInfos.FrameCounter % FramesPerPardon == 0 && ErrorCount > 0) --ErrorCount;
    try {
        while (CollectInput()) {
        }
        TakeInput();
        DrawFrame();
        if (GlobalTimer.NextFrame() - platform::Milliseconds() >= TimeToRead) ReadNextRegionPicture();
    } catch (const std::exception& failure) {
        AppException(failure);
    }
    Outlived.Clear();
    if (CursorsBefore.empty() && Cursor != Screen.Cursor) ShowCursor(Screen.Cursor);
}

/// A frame can be drawn while another is being made, since the host resolves a day in the middle of one. The older one
/// is dropped then: what it shows is out of date. One in which a click has opened or closed windows has parts of both
/// the old and the new ones: the next shows them whole.
void TMain::DrawFrame() {
    const int number = RenderInfos.FrameCounter;
    const TOpenStates before = OpenStates;
    GoOnBetweenFrames();
    TListThings things;
    if (RenderInfos.FrameCounter == number) {
        // The things of this frame are looked up in its own list, and those of the outer one in that again.
        const ScopedValue inner(FrontEnds.Things, &things);
        DataParser.Step(things);
        if (Screen.Console.Open) Console.Export(things);
    }
    if (RenderInfos.FrameCounter != number) {
        // Nothing that was drawn into it counts in the next.
        ++RenderInfos.FrameCounter;
        return;
    }
    DataParser.ExportData(things);
    // Whoever handles a click may still hold a thing of the shown frame.
    Outlived.Merge(Renderer->GetThings());
    HasLeftOut = !HasLeftOut && HaveWindowsChanged(before);
    Renderer->MapCanBeDragged = Screen.Console.Edits != TConsoleSwitches::Edit::Sprites;
    Renderer->EditNote = DescribeConsoleEdits();
    Renderer->Render(std::move(things), !HasLeftOut);
    if (HasLeftOut) return;
    LastFrame = platform::Milliseconds();
    StatusChanged = false;
    OnFrameShown();
}

void TMain::AppException(const std::exception& failure) {
    if (ErrorCount >= ErrorLimit &&
        ZekMessageDlg("Main invalid call (Burst Mode)\n\rWould you like to terminate the application?",
                      DialogType::Error, {DialogButton::Yes, DialogButton::No}) == DialogButton::Yes)
        RequestTermination();
    LogMsg({"Main unexpected exception", failure.what(), "try:", ErrorCount}, Reporting, PadFirst::Yes, ForceFlush::Yes,
           MainLog);
    ++ErrorCount;
}

// --- Inside of long work

void TMain::RenderFrame() {
    if (!Renderer) return;
    ProcessMessages();
    if (!StatusChanged && platform::Milliseconds() - LastFrame < FrameTime) return;
    if (IsAnswerAwaited()) TakeInput();
    DrawFrame();
}

void TMain::ShowFrames(int count) {
    for (int frame = 0; frame < count && !TerminationRequested; ++frame) {
        while (platform::Milliseconds() - LastFrame < FrameTime) platform::Sleep(1);
        RenderFrame();
    }
}

void TMain::ProcessMessages() {
    if (!Renderer) return;
    while (CollectInput()) {
    }
    if (!IsAnswerAwaited()) DropInput();
}
