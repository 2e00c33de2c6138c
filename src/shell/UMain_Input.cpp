// The player's mouse and keys, queued so that no frame misses any of them.
#include "commands/UScreen.h"
#include "commands/states/KeyRules.h"
#include "foundation/files/UDataFaults.h"
#include "foundation/files/UPaths.h"
#include "gui/UZekDxComponents.h"
#include "platform/Clock.h"
#include "settings/UInterfaceSettings.h"
#include "settings/USettings.h"
#include "shell/UMain.h"

using platform::Event;
using Kinds = Event::Kinds;

namespace {

constexpr int KeyF4 = platform::Key::F1 + 3, KeyF6 = platform::Key::F1 + 5, KeyF12 = platform::Key::F1 + 11;

bool IsButton(const Event& event) {
    return event.Kind == Kinds::MouseDown || event.Kind == Kinds::MouseUp;
}

bool IsHeld(platform::MouseButton button) {
    switch (button) {
    case platform::MouseButton::Left: return RenderInfos.LeftDown;
    case platform::MouseButton::Right: return RenderInfos.RightDown;
    case platform::MouseButton::Middle: return RenderInfos.MiddleDown;
    }
    return false;
}

/// The same keys move through a text or a list. In the menus there is no map to move.
TRenderer::MapKeys GetMapKeys() {
    if (Screen.Console.Open || IsTyping() || GameStates.IsKeyboardListOpen()) return TRenderer::MapKeys::Ignored;
    const bool isMapShown = GameStates.IsInSubState() || GameStates.IsInState(stReplay);
    return isMapShown ? TRenderer::MapKeys::Move : TRenderer::MapKeys::Shade;
}

int ShiftOf(const Event& event) {
    return (event.Shift ? 1 : 0) | (event.Alt ? 2 : 0) | (event.Ctrl ? 4 : 0);
}

} // namespace

/// The host waits for the player in these windows; all else that he does while it is at work is not for the world that
/// he sees.
bool TMain::IsAnswerAwaited() const {
    return GameStates.IsInState(stGUIBattlePlanner) || GameStates.IsInState(stBattleReport) ||
           GameStates.IsBattleReportWindowOpen();
}

bool TMain::CollectInput(std::int64_t until) {
    const auto event = Window->WaitEvent(until);
    if (!event) return false;
    const bool moves = event->Kind == Kinds::MouseMove && !Input.empty() && Input.back().Kind == Kinds::MouseMove;
    if (moves)
        Input.back() = *event;
    else
        Input.push_back(*event);
    if (event->Kind == Kinds::Deactivated)
        Inactive = true;
    else if (event->Kind != Kinds::MouseMove && event->Kind != Kinds::MouseLeft)
        Inactive = false;
    RenderInfos.LastInputTime = platform::Milliseconds();
    return true;
}

/// Widgets look at the mouse once a frame, and see what lay under it in the frame before. So a frame takes at most one
/// change of a button or one character, and a move before it has a frame of its own. So has a key, which may have
/// removed what is under the mouse.
void TMain::TakeInput() {
    bool moved = false, struck = false;
    while (!Input.empty()) {
        const Event event = Input.front();
        if (IsButton(event) && !moved && (event.X != RenderInfos.MouseX || event.Y != RenderInfos.MouseY)) {
            Event move = event;
            move.Kind = Kinds::MouseMove;
            Renderer->MouseMove(move);
            return;
        }
        if (IsButton(event) && (moved || struck)) return;
        Input.pop_front();
        Handle(event);
        moved = moved || event.Kind == Kinds::MouseMove;
        struck = struck || event.Kind == Kinds::KeyUp;
        if (IsButton(event) || event.Kind == Kinds::Character) return;
    }
}

/// Nobody clicks an old screen in earnest. Where the mouse is and which keys are held still counts.
void TMain::DropInput() {
    std::deque<Event> kept;
    for (const Event& event : Input) {
        const bool isKey = event.Kind == Kinds::KeyDown || event.Kind == Kinds::KeyUp;
        if (isKey) Renderer->KeyUp(event);
        if (!isKey && event.Kind != Kinds::Character && event.Kind != Kinds::MouseDown &&
            event.Kind != Kinds::MouseWheel)
            kept.push_back(event);
    }
    Input = std::move(kept);
}

void TMain::Handle(const Event& event) {
    switch (event.Kind) {
    case Kinds::KeyDown: return FormKeyDown(event);
    case Kinds::KeyUp: return FormKeyUp(event);
    case Kinds::Character:
        if (Screen.Console.Open)
            Console.Type(event.Character);
        else
            GameStates.KeyPress(event.Character);
        return;
    case Kinds::MouseMove: return Renderer->MouseMove(event);
    case Kinds::MouseWheel: return Renderer->MouseWheel(event);
    case Kinds::MouseLeft:
    case Kinds::Deactivated: return Renderer->MouseLeft();
    case Kinds::Activated: return;
    case Kinds::MouseDown: return Renderer->MouseDown(event);
    case Kinds::MouseUp:
        // Its press may have been dropped.
        if (!IsHeld(event.Button)) return;
        Widgets.ClearEditFocus();
        return Renderer->MouseUp(event);
    case Kinds::CloseRequest: return FormClose();
    case Kinds::EndRequest: return RequestTermination();
    }
}

void TMain::FormKeyDown(const Event& event) {
    HeldKeys[event.Key] = ShiftOf(event);
    const bool onMap = GameStates.IsInSubState();
    if (event.Key == KeyF4 && ShiftOf(event) == 2 && onMap) {
        IgnoreNextClose = true;
        return;
    }
    if (event.Key == KeyF6 && ShiftOf(event) == 2 && onMap) GameStates.HandleKey(event.Key, ShiftOf(event));
    Renderer->KeyDown(event, GetMapKeys());
}

void TMain::FormKeyUp(const Event& event) {
    if (event.Key == KeyF4) IgnoreNextClose = false;
    // Many let go of Ctrl a moment before the letter.
    const auto pressed = HeldKeys.extract(event.Key);
    const int shift = pressed ? pressed.mapped() : ShiftOf(event);
    if (!GameStates.HandleKey(event.Key, shift)) Renderer->KeyUp(event);
    if (shift != 7) return;

    if (event.Key == platform::Key::End) LogMsg({"TMain", "Crash Test Error"}, Critical);
    if (event.Key == KeyF12)
        ZekMessageDlg(Concat("FULLDEBUG:\n\rSeveral errors have been generated and the application is stalling. Please "
                             "send the logs and the saved game that you play:\n\r",
                             WholePath(LogsFolder), "\n\r", WholePath(SavesFolder),
                             "\n\rWould you like to terminate the application?"),
                      DialogType::Confirmation, {DialogButton::Yes, DialogButton::No, DialogButton::Cancel});
}
