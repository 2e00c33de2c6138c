// Connecting to the desktop, its clipboard and its message boxes.
#include "platform/CodePage.h"
#include "platform/System.h"
#include "platform/media/Window.h"

#include <SDL.h>
#include <cstdlib>

namespace platform {
namespace {

/// Xlib calls exit when its display has gone, and whoever then disconnects from that waits for ever.
void EndWithDisplay() {
    using Handler = int (*)(void* display);
    void* xlib = SDL_GetCurrentVideoDriver() == std::string_view("x11") ? SDL_LoadObject("libX11.so.6") : nullptr;
    void* setter = xlib ? SDL_LoadFunction(xlib, "XSetIOErrorHandler") : nullptr;
    if (setter) reinterpret_cast<Handler (*)(Handler)>(setter)([](void*) -> int { std::_Exit(EXIT_FAILURE); });
}

bool EndRequestsAreHeard = false;

/// Connects at the first call, and disconnects when the program ends.
class Video {
public:
    Video() {
        SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, EndRequestsAreHeard ? "0" : "1");
        // The close box only asks whether to end the program.
        SDL_SetHint(SDL_HINT_QUIT_ON_LAST_WINDOW_CLOSE, "0");
        SDL_SetHint(SDL_HINT_APP_NAME, "ZEK");
        SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
        // The click that makes the window active counts like any other.
        SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");
        Open = SDL_Init(SDL_INIT_VIDEO) == 0;
        if (!Open)
            Reason = SDL_GetError();
        else if (IsHidden())
            Reason = "No display was found.";
        else
            EndWithDisplay();
    }
    Video(const Video&) = delete;
    ~Video() {
        if (Open) SDL_Quit();
    }

    bool Open;
    std::string Reason;

private:
    /// Where there is no display, drivers that show nothing step in without a word. That is right only when asked for.
    static bool IsHidden() {
        const std::string_view driver = SDL_GetCurrentVideoDriver();
        return (driver == "offscreen" || driver == "dummy" || driver == "evdev") && !std::getenv("SDL_VIDEODRIVER");
    }
};

const Video& TheVideo() {
    static const Video video;
    return video;
}

} // namespace

void HearEndRequests() {
    EndRequestsAreHeard = true;
}

bool HasDisplay(std::string* reason) {
    if (reason) *reason = TheVideo().Reason;
    return TheVideo().Reason.empty();
}

PixelSize DesktopSize() {
    SDL_DisplayMode mode;
    if (!HasDisplay() || SDL_GetDesktopDisplayMode(0, &mode) != 0) return {};
    return {mode.w, mode.h};
}

std::string ClipboardText() {
    if (!HasDisplay()) return {};
    char* text = SDL_GetClipboardText();
    const std::string western = Utf8ToWestern(text ? text : "");
    SDL_free(text);
    return western;
}

std::optional<int> AskInBox(std::string_view title, std::string_view text, const std::vector<std::string>& buttons) {
    PrintError(text);
    if (!HasDisplay()) return std::nullopt;

    std::vector<std::string> captions;
    for (const std::string& button : buttons) captions.push_back(WesternToUtf8(button));
    std::vector<SDL_MessageBoxButtonData> boxButtons;
    for (int i = 0; i < int(captions.size()); ++i) boxButtons.push_back({0, i, captions[i].c_str()});
    if (boxButtons.empty()) return std::nullopt;
    boxButtons.front().flags = SDL_MESSAGEBOX_BUTTON_RETURNKEY_DEFAULT;
    boxButtons.back().flags |= SDL_MESSAGEBOX_BUTTON_ESCAPEKEY_DEFAULT;

    const std::string utf8Title = WesternToUtf8(title);
    std::string utf8Text = WesternToUtf8(text);
    std::erase(utf8Text, '\r');
    SDL_MessageBoxData box{};
    box.flags = SDL_MESSAGEBOX_BUTTONS_LEFT_TO_RIGHT;
    box.window = SDL_GetKeyboardFocus();
    box.title = utf8Title.c_str();
    box.message = utf8Text.c_str();
    box.numbuttons = int(boxButtons.size());
    box.buttons = boxButtons.data();
    int chosen = -1;
    if (SDL_ShowMessageBox(&box, &chosen) != 0 || chosen < 0) return std::nullopt;
    return chosen;
}

} // namespace platform
