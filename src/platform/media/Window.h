// The program's window: what the player does in it, and what the desktop offers beside it. Texts and paths are in the
// game's form.
#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct SDL_Window;
union SDL_Event;

namespace platform {

struct PixelSize {
    int Width = 0, Height = 0;
    bool operator==(const PixelSize&) const = default;
};

/// Key codes, as settings and tables of the game hold them. Letters and digits have those of their characters.
namespace Key {
inline constexpr int Backspace = 8, Tab = 9, Enter = 13, Shift = 16, Ctrl = 17, Alt = 18, Pause = 19, Escape = 27,
                     Space = 32, PageUp = 33, PageDown = 34, End = 35, Home = 36, Left = 37, Up = 38, Right = 39,
                     Down = 40, Insert = 45, Delete = 46, Numpad0 = 96, F1 = 112, Backquote = 192, Apostrophe = 222;
} // namespace Key

enum class MouseButton { Left, Right, Middle };

struct Event {
    enum class Kinds {
        KeyDown,
        KeyUp,
        Character, ///< typed, with control characters such as backspace and Ctrl+V
        MouseMove,
        MouseDown,
        MouseUp,
        MouseWheel,
        MouseLeft, ///< the window
        Activated, ///< the window has the keyboard
        Deactivated,
        CloseRequest,
        EndRequest, ///< of the system, which asks nobody; see HearEndRequests
    } Kind = Kinds::MouseMove;

    int Key = 0; ///< see platform::Key
    char Character = 0;
    int X = 0, Y = 0; ///< of the mouse, when it moved and at its buttons
    MouseButton Button = MouseButton::Left;
    int Wheel = 0; ///< above 0 away from the player
    bool Shift = false, Alt = false, Ctrl = false;
};

/// From now on the system's requests to end the program are events. To be called before all others of these functions.
void HearEndRequests();

/// False, with the reason, where no window can be opened.
bool HasDisplay(std::string* reason = nullptr);
/// Nothing without a display.
PixelSize DesktopSize();

std::string ClipboardText();

/// Prints the text, shows it in a box, and blocks until the player has chosen. Gives the place of the button, or
/// nothing where no box can be shown. The last button is for Esc.
std::optional<int> AskInBox(std::string_view title, std::string_view text, const std::vector<std::string>& buttons);

class Window {
public:
    struct Options {
        std::string Title;
        int Width = 0, Height = 0; ///< 0 is the desktop's. What leaves no room there is scaled to fit
        bool Borderless = false;
        bool FullScreen = false; ///< the picture is scaled to the desktop
    };
    /// Throws a std::runtime_error with the reason when it cannot be opened. While it lives, no screen saver starts.
    explicit Window(const Options& options);
    Window(const Window&) = delete;
    ~Window();

    PixelSize Size() const { return Extent; }
    bool IsActive() const;
    /// What the desktop shows in its lists of windows. Nothing happens without that picture.
    void SetIcon(std::string_view path);

    /// The next event, waiting for it until Milliseconds() reaches that time; a time in the past only looks.
    /// Mouse moves that follow each other are one event, with the last place.
    std::optional<Event> WaitEvent(std::int64_t until = 0);
    /// What could not be used yet: the next call gives it again.
    void PutBack(const Event& event) { Queue.push_front(event); }

    /// Cursors have numbers. 0 and what was never loaded is the desktop's arrow.
    static constexpr int WaitCursor = -11;
    bool LoadCursor(int number, std::string_view path);
    void SetCursor(int number);

    SDL_Window* Native() const { return Handle; }

private:
    void TakeEvent(const SDL_Event& event);
    void Add(const Event& event);

    SDL_Window* Handle = nullptr;
    PixelSize Extent;
    std::deque<Event> Queue;
    struct Cursors;
    std::unique_ptr<Cursors> Own;
};

} // namespace platform
