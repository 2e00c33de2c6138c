// The table of keys. Letters go by what the player's keyboard has printed on them, all others by their place.
#include "platform/media/Keys.h"

#include "platform/media/Window.h"

#include <algorithm>

namespace platform {
namespace {

struct Row {
    SDL_Scancode Place;
    int Code;
};

constexpr Row Rows[] = {
    {SDL_SCANCODE_BACKSPACE, Key::Backspace},
    {SDL_SCANCODE_TAB, Key::Tab},
    {SDL_SCANCODE_RETURN, Key::Enter},
    {SDL_SCANCODE_KP_ENTER, Key::Enter},
    {SDL_SCANCODE_LSHIFT, Key::Shift},
    {SDL_SCANCODE_RSHIFT, Key::Shift},
    {SDL_SCANCODE_LCTRL, Key::Ctrl},
    {SDL_SCANCODE_RCTRL, Key::Ctrl},
    {SDL_SCANCODE_LALT, Key::Alt},
    {SDL_SCANCODE_RALT, Key::Alt},
    {SDL_SCANCODE_PAUSE, Key::Pause},
    {SDL_SCANCODE_CAPSLOCK, 20},
    {SDL_SCANCODE_ESCAPE, Key::Escape},
    {SDL_SCANCODE_SPACE, Key::Space},
    {SDL_SCANCODE_PAGEUP, Key::PageUp},
    {SDL_SCANCODE_PAGEDOWN, Key::PageDown},
    {SDL_SCANCODE_END, Key::End},
    {SDL_SCANCODE_HOME, Key::Home},
    {SDL_SCANCODE_LEFT, Key::Left},
    {SDL_SCANCODE_UP, Key::Up},
    {SDL_SCANCODE_RIGHT, Key::Right},
    {SDL_SCANCODE_DOWN, Key::Down},
    {SDL_SCANCODE_PRINTSCREEN, 44},
    {SDL_SCANCODE_INSERT, Key::Insert},
    {SDL_SCANCODE_DELETE, Key::Delete},
    {SDL_SCANCODE_KP_MULTIPLY, 106},
    {SDL_SCANCODE_KP_PLUS, 107},
    {SDL_SCANCODE_KP_MINUS, 109},
    {SDL_SCANCODE_KP_DIVIDE, 111},
    {SDL_SCANCODE_NUMLOCKCLEAR, 144},
    {SDL_SCANCODE_SCROLLLOCK, 145},
    {SDL_SCANCODE_SEMICOLON, 186},
    {SDL_SCANCODE_EQUALS, 187},
    {SDL_SCANCODE_COMMA, 188},
    {SDL_SCANCODE_MINUS, 189},
    {SDL_SCANCODE_PERIOD, 190},
    {SDL_SCANCODE_SLASH, 191},
    {SDL_SCANCODE_GRAVE, Key::Backquote},
    {SDL_SCANCODE_LEFTBRACKET, 219},
    {SDL_SCANCODE_BACKSLASH, 220},
    {SDL_SCANCODE_NONUSHASH, 220},
    {SDL_SCANCODE_RIGHTBRACKET, 221},
    {SDL_SCANCODE_APOSTROPHE, Key::Apostrophe},
    {SDL_SCANCODE_NONUSBACKSLASH, 226},
};

/// The keys of the number pad, 0 to 9 and then the point, with the lock on and off.
constexpr int LockedNumpad[] = {96, 97, 98, 99, 100, 101, 102, 103, 104, 105, 110};
constexpr int UnlockedNumpad[] = {Key::Insert, Key::End,  Key::Down, Key::PageDown, Key::Left,  12,
                                  Key::Right,  Key::Home, Key::Up,   Key::PageUp,   Key::Delete};
constexpr int NumpadPoint = 10;

/// The place within a run of neighbouring keys, or -1.
int PlaceIn(SDL_Scancode key, SDL_Scancode first, SDL_Scancode last) {
    return key >= first && key <= last ? key - first : -1;
}

} // namespace

int KeyCode(const SDL_Keysym& key) {
    if (key.sym >= SDLK_a && key.sym <= SDLK_z) return 'A' + key.sym - SDLK_a;
    // On a keyboard without Latin letters, the places of the usual ones count.
    if (const int letter = PlaceIn(key.scancode, SDL_SCANCODE_A, SDL_SCANCODE_Z); letter >= 0 && key.sym > 0x7F)
        return 'A' + letter;
    // In both rows of digits the 0 comes last.
    if (const int digit = PlaceIn(key.scancode, SDL_SCANCODE_1, SDL_SCANCODE_0); digit >= 0)
        return '0' + (digit + 1) % 10;
    if (const int function = PlaceIn(key.scancode, SDL_SCANCODE_F1, SDL_SCANCODE_F12); function >= 0)
        return Key::F1 + function;
    int numpad = PlaceIn(key.scancode, SDL_SCANCODE_KP_1, SDL_SCANCODE_KP_0);
    if (numpad >= 0) numpad = (numpad + 1) % 10;
    if (key.scancode == SDL_SCANCODE_KP_PERIOD) numpad = NumpadPoint;
    if (numpad >= 0) return key.mod & KMOD_NUM ? LockedNumpad[numpad] : UnlockedNumpad[numpad];

    const auto row = std::ranges::find(Rows, key.scancode, &Row::Place);
    return row != std::end(Rows) ? row->Code : 0;
}

} // namespace platform
