// Opening the window, its events and its cursors.
#include "platform/media/Window.h"

#include "platform/Clock.h"
#include "platform/CodePage.h"
#include "platform/FileSystem.h"
#include "platform/media/Keys.h"
#include "platform/media/Surface.h"

#include <SDL.h>
#include <map>
#include <stdexcept>

namespace platform {

using Kinds = Event::Kinds;

namespace {

struct FreeCursor {
    void operator()(SDL_Cursor* cursor) const { SDL_FreeCursor(cursor); }
};
using CursorPointer = std::unique_ptr<SDL_Cursor, FreeCursor>;

CursorPointer ReadCursor(std::string_view path) {
    const auto [picture, x, y] = DecodeCursor(ReadFile(path).value_or(""));
    return CursorPointer(picture ? SDL_CreateColorCursor(picture.get(), x, y) : nullptr);
}

void StoreModifiers(Event& event, int modifiers) {
    // The key for third characters counts as both.
    event.Shift = modifiers & KMOD_SHIFT;
    event.Alt = modifiers & (KMOD_ALT | KMOD_MODE);
    event.Ctrl = modifiers & (KMOD_CTRL | KMOD_MODE);
}

/// What a key types beside the letters that the system reports: control characters.
char ControlCharacter(const Event& event) {
    if (event.Ctrl && !event.Alt && event.Key >= 'A' && event.Key <= 'Z') return char(event.Key - 'A' + 1);
    for (const int key : {Key::Backspace, Key::Tab, Key::Enter, Key::Escape})
        if (event.Key == key) return char(key);
    return 0;
}

std::optional<MouseButton> ButtonOf(int button) {
    if (button == SDL_BUTTON_LEFT) return MouseButton::Left;
    if (button == SDL_BUTTON_RIGHT) return MouseButton::Right;
    if (button == SDL_BUTTON_MIDDLE) return MouseButton::Middle;
    return std::nullopt;
}

} // namespace

struct Window::Cursors {
    std::map<int, CursorPointer> ByNumber;
    int Current = 0;
};

Window::Window(const Options& options) : Own(std::make_unique<Cursors>()) {
    std::string reason;
    if (!HasDisplay(&reason)) throw std::runtime_error(reason);

    const PixelSize desktop = DesktopSize();
    Extent = {options.Width > 0 ? options.Width : desktop.Width, options.Height > 0 ? options.Height : desktop.Height};
    const PixelSize size = options.FullScreen ? desktop : Extent;
    std::uint32_t flags = options.FullScreen   ? SDL_WINDOW_FULLSCREEN_DESKTOP
                          : options.Borderless ? SDL_WINDOW_BORDERLESS
                                               : 0;
    // Its lower end would lie under a panel of the desktop, or below the screen.
    const bool leavesNoRoom = size.Width >= desktop.Width || size.Height >= desktop.Height;
    if (!options.FullScreen && leavesNoRoom) flags |= SDL_WINDOW_RESIZABLE | SDL_WINDOW_MAXIMIZED;
    Handle = SDL_CreateWindow(WesternToUtf8(options.Title).c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                              size.Width, size.Height, flags);
    if (!Handle) throw std::runtime_error(SDL_GetError());
    Own->ByNumber[WaitCursor].reset(SDL_CreateSystemCursor(SDL_SYSTEM_CURSOR_WAIT));
    SDL_DisableScreenSaver();
    SDL_StartTextInput();
}

Window::~Window() {
    SDL_EnableScreenSaver();
    Own.reset();
    SDL_DestroyWindow(Handle);
}

bool Window::IsActive() const {
    return SDL_GetWindowFlags(Handle) & SDL_WINDOW_INPUT_FOCUS;
}

void Window::SetIcon(std::string_view path) {
    if (const SurfacePointer icon = DecodeSurface(ReadFile(path).value_or(""))) SDL_SetWindowIcon(Handle, icon.get());
}

// --- Events

std::optional<Event> Window::WaitEvent(std::int64_t until) {
    SDL_Event event;
    while (true) {
        while (SDL_PollEvent(&event)) TakeEvent(event);
        if (!Queue.empty()) {
            const Event first = Queue.front();
            Queue.pop_front();
            return first;
        }
        const int left = int(std::min<std::int64_t>(until - Milliseconds(), 60'000));
        if (left <= 0) return std::nullopt;
        if (IsClockFixed())
            Sleep(left);
        else if (SDL_WaitEventTimeout(&event, left))
            TakeEvent(event);
    }
}

void Window::Add(const Event& event) {
    if (event.Kind == Kinds::MouseMove && !Queue.empty() && Queue.back().Kind == Kinds::MouseMove)
        Queue.back() = event;
    else
        Queue.push_back(event);
}

void Window::TakeEvent(const SDL_Event& from) {
    Event event;
    StoreModifiers(event, SDL_GetModState());
    switch (from.type) {
    case SDL_KEYDOWN:
    case SDL_KEYUP:
        StoreModifiers(event, from.key.keysym.mod);
        event.Kind = from.type == SDL_KEYDOWN ? Kinds::KeyDown : Kinds::KeyUp;
        event.Key = KeyCode(from.key.keysym);
        Add(event);
        if (event.Kind == Kinds::KeyDown && ControlCharacter(event)) {
            event.Character = ControlCharacter(event);
            event.Kind = Kinds::Character;
            Add(event);
        }
        break;
    case SDL_TEXTINPUT:
        // With Alt, a letter is a command.
        if (SDL_GetModState() & KMOD_LALT) break;
        event.Kind = Kinds::Character;
        for (const char c : TryUtf8ToWestern(from.text.text).value_or("")) {
            event.Character = c;
            Add(event);
        }
        break;
    case SDL_MOUSEMOTION:
        event.Kind = Kinds::MouseMove;
        event.X = from.motion.x;
        event.Y = from.motion.y;
        Add(event);
        break;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
        if (const auto button = ButtonOf(from.button.button)) {
            event.Kind = from.type == SDL_MOUSEBUTTONDOWN ? Kinds::MouseDown : Kinds::MouseUp;
            event.Button = *button;
            event.X = from.button.x;
            event.Y = from.button.y;
            Add(event);
        }
        break;
    case SDL_MOUSEWHEEL:
        event.Kind = Kinds::MouseWheel;
        event.Wheel = from.wheel.y;
        if (event.Wheel != 0) Add(event);
        break;
    case SDL_WINDOWEVENT:
        if (from.window.event == SDL_WINDOWEVENT_LEAVE)
            event.Kind = Kinds::MouseLeft;
        else if (from.window.event == SDL_WINDOWEVENT_FOCUS_GAINED)
            event.Kind = Kinds::Activated;
        else if (from.window.event == SDL_WINDOWEVENT_FOCUS_LOST)
            event.Kind = Kinds::Deactivated;
        else if (from.window.event == SDL_WINDOWEVENT_CLOSE)
            event.Kind = Kinds::CloseRequest;
        else
            break;
        Add(event);
        break;
    case SDL_QUIT:
        event.Kind = Kinds::EndRequest;
        Add(event);
        break;
    }
}

// --- Cursors

bool Window::LoadCursor(int number, std::string_view path) {
    CursorPointer cursor = ReadCursor(path);
    if (!cursor) return false;
    Own->ByNumber[number] = std::move(cursor);
    return true;
}

void Window::SetCursor(int number) {
    if (number == Own->Current) return;
    Own->Current = number;
    const auto found = Own->ByNumber.find(number);
    SDL_SetCursor(found != Own->ByNumber.end() && found->second ? found->second.get() : SDL_GetDefaultCursor());
}

} // namespace platform
