// The state of the screen.
#include "commands/UScreen.h"

#include "foundation/display/URenderInfos.h"
#include "gui/UFrontEnd.h"
#include "host/UHost.h"
#include "platform/Clock.h"

TScreen Screen;

void TScreen::ForgetWorld() {
    Selection = {};
    RegionPick = {};
    Service = {};
    DaysLeft = {};
    Mouse = {};
    Drag = {};
    // While a turn is hosted, its new file is read before the turn ends.
    Messages = {.NextBattle = IsHosting() ? Messages.NextBattle : NoUID};
    ReplayBattle = nullptr;
    // The lists of the next world may be shorter.
    Pages.Lesson = Pages.UnitsScroll = Pages.GroupsScroll = 0;
    // Filters last from turn to turn.
    if (!IsHosting()) {
        Pages.Buildings = Pages.RecruitKind = 0;
        Pages.RecruitNation.clear();
    }
    FrontEnds.ResetScrollPositions();
}

void TMapLook::RememberView() {
    // The centre of the last frame may be that of another game.
    const TRect view = RenderInfos.GetViewRect();
    Remembered = {view.Left + (view.Right - view.Left) / 2, view.Top + (view.Bottom - view.Top) / 2, RenderInfos.Zoom};
}

void TMapLook::RestoreView() {
    Jump = {.Middle = {Remembered.CentreX, Remembered.CentreY}};
    RenderInfos.ZoomChanged = RenderInfos.ZoomChanged || RenderInfos.Zoom != Remembered.Zoom;
    RenderInfos.Zoom = Remembered.Zoom;
}

bool IsHosting() {
    return GameSim && GameSim->Host && GameSim->Host->Hosting;
}

void SetStatusMessage(std::string_view text, int milliseconds) {
    Screen.Status.Text = text;
    Screen.Status.Expiry = platform::Milliseconds() + milliseconds;
    Screen.Status.WaitsForReader = false;
}
