// All that the rules need of the screen:  Display().RefreshWindow("TGUITopBar");
// This class itself is the headless display: it shows nothing and answers at once. The shell derives the real one.
#pragma once

#include "foundation/display/UMessageDlg.h"
#include "foundation/maths/UGeometry.h"

#include <optional>

struct TZKFont;

struct TSize {
    int Width = 0, Height = 0;
};

/// How far the map is scrolled, in map units.
struct TMapOffset {
    int X = 0, Y = 0;
};

enum class MouseCursor { Default, Wait, Other };

/// Moments in the life of a game at which the screen opens, closes or refreshes its windows.
enum class GameMoment {
    WorldEmptied,  ///< forget the selection and whatever else points into the world
    WorldLoaded,   ///< draw everything anew
    FactionWanted, ///< let the player choose his side, then call TGameSim::OnNewGame_FactionPicked
    WrongPassword, ///< back to the list of games
    MapOpened,     ///< at the view that the player's faction has saved
    OrdersSaved,
    TurnEnding,    ///< close the pop-up windows
    OrdersMissing, ///< ask whether to host all the same; if so, set SkipOrdersCheck and end the turn again
    HostingStarted,
    HostingEnded,
    HostingAborted, ///< back to the main menu
};

/// The screen states that the rules open, wait for or ask about.
namespace ScreenState {
inline constexpr int None = 0;
inline constexpr int Military = 2, Economy = 3, Commercial = 4, Colonial = 5, Diplomacy = 6, Social = 7; ///< of the map
inline constexpr int BattleReport = 14, HostScale = 22, BattlePlanner = 88, BattleDetails = 89, BattleSummary = 90;

constexpr bool IsOfMap(int state) {
    return state >= Military && state <= Social;
}
} // namespace ScreenState

/// Sounds that the media library chooses among several.
enum class BattleNoise {
    Musketry,
    CloseQuarters,
    TribalCloseQuarters,
    Artillery,   ///< by the number of elements in the battle
    NavalFire,   ///< by the range of the guns
    NavalArmour, ///< by the protection of the ship
};

/// What a script can do to a widget; only buttons can be enabled and disabled.
enum class WidgetChange { Enable, Disable, Show, Hide };
enum class WidgetAnswer { Done, UnknownWidget, NotAButton };

class TDisplay {
public:
    virtual ~TDisplay() = default;

    /// The player has no group or unit selected afterwards.
    virtual void ClearSelection() {}
    /// Points are in map pixels.
    virtual void CentreMap(int /*x*/, int /*y*/) {}
    /// Returns when the marker of a bombardment has run its course.
    virtual void ShowBombardment(int /*x*/, int /*y*/) {}
    virtual void ShowPlanes(int /*x*/, int /*y*/) {}
    /// In pixels, for the name under a group's counter.
    virtual int MapLabelWidth() const { return 100; }

    /// False when nobody is watching: work that only feeds the screen can be skipped.
    virtual bool IsPresent() const { return false; }

    // --- Frames and windows

    /// Keeps the screen alive during a long computation: a frame is drawn when one is due.
    virtual void RenderFrame() {}
    /// A pause of so many frames.
    virtual void ShowFrames(int /*count*/) {}
    virtual void ProcessMessages() {}
    /// Screen states by their number.
    virtual void OpenState(int /*state*/) {}
    virtual void CloseState(int /*state*/) {}
    virtual bool IsStateOpen(int /*state*/) const { return false; }
    /// Which of the map's states is open, or None.
    virtual int GetOpenMapState() const { return ScreenState::None; }
    virtual std::string GetMainMapImage() const { return "NothingBitmap.bmp"; }
    /// The part of the map that is on the screen, in map pixels; nothing without a screen.
    virtual std::optional<TRect> GetVisibleMapArea() const { return std::nullopt; }
    /// Windows by the name of their class.
    virtual void RefreshWindow(std::string_view /*window*/) {}
    /// Widgets by the name of their window, a full stop and their own name.
    virtual WidgetAnswer AlterWidget(std::string_view /*widget*/, WidgetChange) { return WidgetAnswer::Done; }
    virtual void Notify(GameMoment) {}
    virtual void SetStatusText(std::string_view /*text*/, int /*milliseconds*/ = 0) {}
    /// By the numbers of the "cur" settings; see TBusyCursor.
    virtual void PushCursor(int /*cursor*/) {}
    virtual void PopCursor() {}
    virtual void SetProgress(int /*done*/, int /*total*/) {}
    virtual MouseCursor GetCursor() const { return MouseCursor::Default; }
    virtual void SetCursor(MouseCursor) {}
    virtual TSize DesktopSize() const { return {}; }
    /// Nothing while no map is shown.
    virtual std::optional<TMapOffset> GetMapOffset() const { return std::nullopt; }
    virtual void SetMapOffset(TMapOffset) {}

    // --- Sounds, pictures and texts

    virtual void PlaySound(std::string_view /*name*/) {}
    /// Nothing when the media library has no such image.
    virtual std::optional<TSize> ImageSize(std::string_view /*name*/) const { return std::nullopt; }
    virtual TSize MeasureText(const TZKFont&, std::string_view /*text*/) const { return {}; }
    virtual bool HasFontFace(std::string_view /*face*/) const { return false; }
    /// For this run only.
    virtual void AddFontFile(std::string_view /*path*/) {}

    // --- Battles, while the host fights them

    /// Opens ScreenState::BattlePlanner, which stays open until the player has given the battle engine its plans.
    virtual void OpenBattlePlanner(int /*factionUID*/, int /*regionUID*/) {}
    /// Both at a place on the map.
    virtual void FocusOnBattle(int /*x*/, int /*y*/) {}
    virtual void AddParticle(int /*definition*/, int /*x*/, int /*y*/, int /*level*/) {}
    virtual void PlaySoundIndex(int /*sound*/) {}
    virtual void PlayBattleNoise(BattleNoise, int /*measure*/ = 0) {}
    /// `speaker` may be empty.
    virtual void PlayCombatVoice(int /*cry*/, std::string_view /*speaker*/, bool /*firstSide*/) {}

    // --- Talking to the player

    /// Headless, the text goes to the error output and the answer is No, or else OK.
    virtual DialogButton ShowDialog(const TDialog& dialog);

    // --- Ending the program

    /// The program ends when control is back in its main loop, which reads TerminationRequested.
    virtual void RequestTermination() { TerminationRequested = true; }
    /// At once, with a failure code.
    virtual void Halt();

    bool TerminationRequested = false;
};

TDisplay& Display();
/// The caller keeps the display alive. Nothing brings back a fresh headless one.
void SetDisplay(TDisplay* display);

/// Shows a cursor until the scope ends:  TBusyCursor cursor(curLoad);
class [[nodiscard]] TBusyCursor {
public:
    explicit TBusyCursor(int cursor) { Display().PushCursor(cursor); }
    TBusyCursor(const TBusyCursor&) = delete;
    TBusyCursor& operator=(const TBusyCursor&) = delete;
    ~TBusyCursor() { Display().PopCursor(); }
};
