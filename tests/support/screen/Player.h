// Plays the real program: a campaign of the sample, with mouse and keys, and looks at what is drawn.
//
//     TEST(Road, ATurnIsEndedByItsKey) {
//         Player p({1366, 768});
//         p.Click("GUIMainMenu.btnContinue");
//         p.Drag(p.Group("First Army"), p.Region("Lockspan"));
//         p.Press("Ctrl+F9");
//         p.WaitFor("GUIBattlePlanner");
//         p.Screenshot("planner");
//     }
//
// The program runs until it has shown a frame, and waits there, so a test may read the game between its steps. What
// cannot be done throws, with the reason and a screenshot. The clock stands still but for the frames, and the dice are
// seeded. A missing picture or widget counts as a warning in the log.
#pragma once

#include "support/Support.h"

#include "foundation/display/UDisplay.h"

#include <functional>

/// The files of the game that is played, before the program starts:  game.Write("FrontEnd/Own.dfm", text)
class TGameFiles {
public:
    /// All of them are the sample's until they are changed.
    explicit TGameFiles(std::filesystem::path folder);

    std::string Read(const std::string& name) const;
    void Write(const std::string& name, std::string_view bytes);
    void Remove(const std::string& name);
    /// In The Narrows these keywords of a script run at the end of the first turn, at first for Caldrevin.
    void AddEvent(std::string_view actions);
    /// Panels and settings of the classic interface.
    void TakeClassicPanels();

private:
    void MakeOwn(const std::filesystem::path& folder) const;
    std::filesystem::path Root;
};

/// For a player who uses the classic interface:  Player p({1366, 768}, "", ClassicPanels);
inline void ClassicPanels(TGameFiles& game) {
    game.TakeClassicPanels();
}

class Player {
public:
    /// A game of The Narrows has been started for Caldrevin, and "Continue" leads to it; or one of the "Lesson1".
    /// `settings` are lines of a settings file, read after all others.
    explicit Player(TSize window = {1366, 768}, std::string_view settings = {},
                    const std::function<void(TGameFiles&)>& change = {}, std::string_view game = "Narrows");
    Player(const Player&) = delete;
    ~Player();

    // --- What can be named
    //
    //     "GUIMainMenu.btnContinue"   a widget, or a whole window
    //     "MAPMENU.ToLedger"          the button of a panel, by its command, or a whole panel
    //     p.Group("First Army")       its counter on the map
    //     p.Region("Lockspan")        a place in it where nothing else stands
    //     TPoint{400, 300}            in pixels of the window
    struct Target {
        Target(const char* name) : Name(name) {}
        Target(std::string name) : Name(std::move(name)) {}
        Target(TPoint place) : Place(place) {}
        Target(std::string name, int thingUID, int regionUID = NoUID)
            : Name(std::move(name)), ThingUID(thingUID), RegionUID(regionUID) {}

        std::string Name;
        int ThingUID = NoUID, RegionUID = NoUID;
        std::optional<TPoint> Place{};
    };
    /// Of the player, else of anybody.
    static Target Group(std::string_view name);
    static Target Region(std::string_view name);

    // --- What the player does
    enum class Button { Left, Right, Middle };
    void Point(const Target& at);
    void Click(const Target& at, Button button = Button::Left);
    void DoubleClick(const Target& at);
    void Drag(const Target& from, const Target& to);
    /// The same without letting go. Gives where the mouse is now.
    TPoint Carry(const Target& from, const Target& to);
    /// "Ctrl+F9", "Escape", "Page Up", "A"
    void Press(std::string_view key);
    void Type(std::string_view text);
    /// "Ctrl+Shift" for the clicks to come; "" lets go.
    void Hold(std::string_view modifiers);
    /// Above 0 away from the player, where the mouse is.
    void Wheel(int steps);
    /// The close box of the window.
    void Close();
    /// Scrolls the map there at once.
    void LookAt(const Target& at);

    // --- Waiting
    void Wait(int frames);
    /// Until it is drawn.
    void WaitFor(const Target& target, int frames = 500);
    void WaitUntil(std::string_view what, const std::function<bool()>& isTrue, int frames = 500);
    /// Does that as often as it takes, within reason.
    void RepeatUntil(std::string_view what, const std::function<bool()>& isTrue, const std::function<void()>& step);
    /// True when the program ended, as after "Quit", without an error.
    bool HasQuit(int frames = 100);

    // --- What he sees and hears
    bool IsDrawn(const Target& target) const;
    const class TListThings& GetThings() const;
    /// Where the mouse would hit it; throws where it cannot.
    TPoint Find(const Target& target) const;
    /// In the order in which they are drawn.
    Lines Texts(const std::string& windowOrPanel) const;
    /// Where the words stand, on whatever is drawn; nothing when they are nowhere.
    const struct TSlaveThing* FindText(std::string_view words) const;
    /// The first picture with that in its name; nothing when none is drawn.
    const struct TSlaveThing* FindPicture(std::string_view name) const;
    /// A PNG in the folder "screenshots" of the build. Gives its path.
    std::string Screenshot(std::string_view name) const;
    /// All since the last call, by alias or number.
    Lines TakeSounds();
    /// Message boxes that were not expected count as warnings.
    void ExpectBox(std::string text, DialogButton answer);
    /// Whether all those that were expected have come.
    bool HasSeenBoxes() const;

private:
    std::unique_ptr<class TPlayedProgram> Program;
};
