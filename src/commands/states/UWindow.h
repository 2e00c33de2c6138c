// What all windows share. A window object finds its widgets by name, fills them from the game and binds their events.
// It is drawn while its state is open; it never creates its layout, and filling it changes nothing in the game.
//
//     class TGUIThing : public TGUIWindow {
//     public:
//         TGUIThing() : TGUIWindow("GUIThing") {}
//
//     protected:
//         void Init() override;  // events, static captions, the layout for this width
//         void Fill() override;  // everything that the game decides
//     };
//
// Its row in windows/Windows.cpp makes it at the start of the program, if the settings want it. Other windows reach it
// with  if (auto* thing = Window<TGUIThing>) thing->Update();
#pragma once

#include "gui/UZekBars.h"
#include "gui/UZekInputs.h"
#include "gui/UZekMainForm.h"
#include "gui/UZekTables.h"

/// While a turn is hosted a click does nothing, unless its handler may answer then.
enum class WhileHosting : bool { Ignore, Answer };

class TGUIWindow {
public:
    /// Throws when the widgets lack the form: there is no such window then, and its state cannot be opened. The empty
    /// name is for windows without widgets.
    explicit TGUIWindow(std::string_view rootName);
    TGUIWindow(const TGUIWindow&) = delete;
    virtual ~TGUIWindow() = default;

    /// Lays out if need be, and fills the window. Failures end in the log, under "TGUIThing.Update".
    void Update();
    /// The next Update lays out again. Also called between games: forget what the window knows of the last one.
    virtual void Reset() { Initialised = false; }

    /// The state routines call these: the window has just been opened or closed.
    virtual void OnOpen() { Update(); }
    virtual void OnClose() { Reset(); }
    /// In every frame while it is open; for the few windows that follow the mouse or the clock.
    virtual void OnFrame() {}
    /// The map was clicked while it is open. True when the click means nothing else.
    virtual bool ClickRegion(int /*region*/, bool /*isLeft*/) { return false; }
    /// Enter was pressed in a dialog that takes a text, or among the games: as a click on its button.
    virtual void Accept() {}
    /// Esc was pressed among the games. True when a menu was open there, which closes before the window.
    virtual bool CloseMenu() { return false; }
    /// Asked of the main menu: its buttons wait while one of its dialogs is open.
    virtual void LockButtons(bool /*locked*/) {}

    /// Moves the list of the window, keeps it within its bounds and shows it.
    void Scroll(int rows);

    TZekMainForm* GetRoot() const { return Root; }

protected:
    static constexpr int EndOfBars = 88; ///< above the map, on the screen

    virtual void Init() {}
    virtual void Fill() {}
    /// For entry points other than Update.
    void InitOnce();
    /// For Init, of a window in the middle of the screen: on a small one it stands beside the small map, which shows
    /// the places that it speaks of. The shadow that it throws is a part of its size.
    void StandBesideMinimap(int shadow = 12) const;

    /// "lbTitle" is the widget GUIThing.lbTitle. Nothing when it is missing or of another kind.
    template <class Widget = TZekDxComponent>
    Widget* Find(std::string_view name, Missing missing = Missing::Report) const {
        return Widgets.Get<Widget>(FullName(name), missing);
    }
    /// Calls body(widget, index) for name0, name1 and so on, up to the first that does not exist. Gives their number.
    template <class Widget, class Body>
    int ForEach(std::string_view name, Body&& body) const {
        for (int index = 0;; ++index) {
            auto* widget = Find<Widget>(std::string(name) + std::to_string(index), Missing::Ignore);
            if (!widget) return index;
            body(*widget, index);
        }
    }
    int CountFamily(std::string_view name) const {
        return ForEach<TZekDxComponent>(name, [](TZekDxComponent&, int) {});
    }
    /// name + "03": the fourth row, where names have two digits.
    static std::string RowName(std::string_view name, int row);
    /// name + "03_2": the third of the fourth row.
    static std::string CellName(std::string_view name, int row, int column);

    // --- The usual widgets in one line each; a missing one is logged and skipped
    void SetText(std::string_view label, std::string_view text) const;
    void SetImage(std::string_view image, std::string_view picture) const;
    void SetHint(std::string_view widget, std::string_view hint) const;
    void SetVisible(std::string_view widget, bool visible) const;

    // --- Events. What a handler throws ends in the log, and the window stays usable.
    void OnClick(std::string_view widget, std::function<void()> action, WhileHosting hosting = WhileHosting::Ignore);
    void OnClick(TZekDxComponent& widget, std::function<void()> action, WhileHosting hosting = WhileHosting::Ignore);
    /// Of what chooses what the window shows: a click ticks, does the action and fills the window anew.
    void OnChoice(std::string_view widget, std::function<void()> action, WhileHosting hosting = WhileHosting::Ignore);
    void OnChoice(TZekDxComponent& widget, std::function<void()> action, WhileHosting hosting = WhileHosting::Ignore);
    struct TCommand {
        std::string_view Button, Hint;
        std::function<void()> Run;
    };
    /// Of buttons that always stand for the same. The sound follows their action.
    void Bind(std::initializer_list<TCommand> commands, std::string_view sound = {});
    /// As OnClick for the other events:  button.OnRightClick = MakeEvent([this] { ShowNext(); });
    TWidgetEvent MakeEvent(std::function<void()> action, WhileHosting hosting = WhileHosting::Ignore);
    /// A row without data: no picture, text, hint, tag or click.
    static void Clear(TZekDxComponent& widget);

    // --- A list that is longer than the window
    /// For Init: the wheel and the scroll bar move the list and show it anew.
    void BindScrolling(int rowsPerStep = 1);
    void SetListSize(int visibleRows, int entryCount) const;
    /// Calls body(row, entry) for every row of the window, from the scroll position on. In rows beyond the list `entry`
    /// is -1: clear them.
    template <class Body>
    void FillRows(int visibleRows, int entryCount, Body&& body) const {
        SetListSize(visibleRows, entryCount);
        for (int row = 0; row < visibleRows; ++row) {
            const int entry = Root->ScrollPos + row;
            body(row, entry < entryCount ? entry : -1);
        }
    }

    /// The form's storage value for this width: its field 1 below 1280 pixels, up to 5 from 1920 on.
    int GetStorageForWidth(int index) const;

    TZekMainForm* Root = nullptr;
    bool Initialised = false;

private:
    std::string FullName(std::string_view name) const { return RootName + "." + std::string(name); }
    template <class Body>
    void RunLogged(std::string_view routine, Body&& body) const;

    std::string RootName;
};

/// 1 from 1024 pixels on, 2 from 1280, 3 from 1440, 4 from 1600, 5 from 1920.
int GetScreenSizeClass();

/// The window of that class, or nothing when the settings leave it out.
template <class W>
inline W* Window = nullptr;
