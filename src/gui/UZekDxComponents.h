// The widgets of all windows: their base, the files that describe them, and finding them by name.
//
// A widget draws itself into each frame while the state of its form is open, and finds out about the mouse by comparing
// its UID with the hovered one. Windows look their widgets up, fill them and bind their events:
//
//     if (auto* title = Widgets.Get<TZekLabel>("GUIStackPanel.lbTitle")) title->SetCaption(group.GetName());
#pragma once

#include "drawing/UThing.h"
#include "foundation/texts/UText.h"
#include "gui/UOpenStates.h"

#include <array>
#include <functional>
#include <unordered_map>

class TZekDxComponent;
class TZekEditBox;
class TZekMainForm;
class TZekTrackBar;

using TWidgetEvent = std::function<void(TZekDxComponent& sender)>;
/// With the point where the drag began and the present one, in pixels of the window.
using TDragEvent = std::function<void(TZekDxComponent& sender, TPoint start, TPoint current)>;

/// The place from which a widget's left and top count.
enum class TAnchor {
    TopLeft,
    TopCenter,
    TopRight,
    CenterLeft,
    CenterCenter,
    CenterRight,
    DownLeft,
    DownCenter,
    DownRight
};
TAnchor StrToAnchor(std::string_view name);

/// A measure from a widget file: a damaged one is held within what any window can need.
int ReadMeasure(std::string_view value);

/// Each "|"-field that is a "$" key becomes its text.
std::string Localised(std::string_view text);

/// Of one frame of a picture; 0 without a media library.
int PictureWidth(std::string_view name);
int PictureHeight(std::string_view name);

/// Texts that widgets show by their `datasetidx`. Slot 0 binds nothing.
inline constexpr int DatasetSlots = 2048;
extern std::array<std::string, DatasetSlots> Dataset;

class TZekDxComponent {
public:
    virtual ~TZekDxComponent() = default;
    TZekDxComponent(const TZekDxComponent&) = delete;

    std::string Name;                 ///< "GUIStackPanel.lbTitle"
    TZekDxComponent* Owner = nullptr; ///< its window, or the widget that it is a part of
    TZekMainForm* Form = nullptr;     ///< its window; a form's own self
    int Layer = Level::Window;        ///< of its window
    int LevelOffset = 0;              ///< not 0: it draws a thing of its own, that many levels above the window
    int DatasetIdx = 0;
    int IndexValue = 0; ///< free for the window; buttons and images also have a Tag

    int Left = 0, Top = 0, Width = 0, Height = 0;
    TAnchor Anchor = TAnchor::TopLeft;
    int AbsoluteX = 0, AbsoluteY = 0; ///< on the screen, as last drawn, in pixels of its window
    bool Visible = true;
    bool MouseOver = false;
    bool KeepOnScreen = false; ///< counts from the screen's edge when its window begins beyond that

    std::string Hint, SecondHint;
    bool PlainHint = false; ///< the hint is ready text with colour tags: SetHint leaves it as it is

    /// The object of the game that the mouse takes hold of by it: of a number on a card, what the card shows.
    int GripOfUID = NoUID;

    TWidgetEvent OnClick, OnEnter, OnLeave;
    TDragEvent OnDrag;
    TWidgetEvent OnDragOut, OnDragEnd;

    void Show() { Visible = true; }
    void Hide() { Visible = false; }
    void Show(bool visible) { Visible = visible; }
    /// "$" keys are localised; "first|second" also sets the second hint.
    void SetHint(std::string_view text);
    void SetSecondHint(std::string_view text);
    /// Takes the owner's window and layer, and puts the window's name in front of its own.
    void SetOwner(TZekDxComponent& owner);
    void SetLayer(int layer) { Layer = layer; }
    /// Whether its window is open.
    bool IsInCurrentState() const;
    int GetFormUID() const;
    /// Percent: on large screens some windows are drawn larger. Whatever stands in them counts in their own pixels.
    int GetZoom() const;
    /// In pixels of its window.
    TPoint GetMouse() const;
    /// Where it was drawn last, in pixels of the screen.
    TRect GetPlaceOnScreen() const;

    /// One frame of it, if it is visible. Failures are logged and cost only this widget.
    void Draw(TListThings& list);
    /// The thing that it drew into in the frame that is being made; nothing when it did not.
    TThing* GetThing() const;

    // --- Reading it from its file
    /// `key` is in lower case. Keys that this kind of widget does not have are ignored.
    virtual void ReadKey(std::string_view key, std::string_view value);
    /// After its last key.
    virtual void FinishReading() {}

protected:
    TZekDxComponent() = default;
    virtual void Export(TListThings& list) = 0;

    // --- Where and into what it draws
    /// From left, top and anchor within the owner or the window.
    void CalcAbsolutePos();
    void SetThing(TThing& thing);
    /// The owner's thing, unless this widget draws one of its own.
    TThing* GetOwnersThing() const;
    /// That one, or else a new empty one.
    TThing& TakeThing(TListThings& list);
    /// A new one at its own place and level in the window.
    TGameElt& AddOwnThing(TListThings& list, TGameEltStruc look) const;
    /// For the parts of a composite widget; their places count from its corner.
    void DrawPart(TZekDxComponent& part, TListThings& list);

    // --- The mouse and the keys
    /// Within its rectangle, as last drawn.
    bool IsMouseInside() const;
    /// Raises OnEnter and OnLeave when that changes.
    void SetMouseOver(bool over);
    /// Delayed until the mouse has rested.
    void ShowHint(TListThings& list, std::string_view text) const;
    /// The slot that the widget is bound to, or nothing.
    std::string* GetDatasetText() const;

private:
    TThing* Thing = nullptr;
    int ThingFrame = 0;
};

/// Raises an event when somebody listens.
inline void Raise(const TWidgetEvent& event, TZekDxComponent& sender) {
    // A copy, since a handler may bind another one.
    if (const TWidgetEvent handler = event) handler(sender);
}

enum class Missing : bool { Report, Ignore };

class TZekDxComponentList {
public:
    /// Every "dfm" file of the folder. A file "Name@1280.dfm" replaces "Name.dfm" in windows of that class. In
    /// gui/UWidgetFiles.cpp.
    void Load(std::string_view folder, int screenWidth);
    void Clear();

    /// By full name, in any letter case.
    TZekDxComponent* GetComponentByName(std::string_view name, Missing missing = Missing::Report) const;
    /// Nothing, too, when it is of another kind.
    template <class Widget = TZekDxComponent>
    Widget* Get(std::string_view name, Missing missing = Missing::Report) const {
        return dynamic_cast<Widget*>(GetComponentByName(name, missing));
    }
    TZekMainForm* GetFormByUID(int uid) const;
    TZekTrackBar* GetTrackBarUnderMouse() const;
    TZekEditBox* GetFocusedEditBox() const;
    /// What is dragged by the button or picture with that UID: mostly the thing of that UID itself.
    int FindHeldBy(int uid) const;
    /// The right button was released over the thing of that UID. False when no button makes something of it.
    bool RightClick(int uid) const;
    void ClearEditFocus();

    /// Makes a widget by code:  auto& stamp = Widgets.Add<TZekImage>(*Root, "Img7");
    /// It is found by its name at once, and drawn from the next frame on. It stays: hide it when it is not needed.
    template <class Widget>
    Widget& Add(TZekMainForm& form, std::string_view name) {
        auto widget = std::make_unique<Widget>();
        Widget& added = *widget;
        added.Name = name;
        Join(std::move(widget), form);
        return added;
    }

    /// Draws the widgets of all open windows.
    void Export(TListThings& list);

    int Count() const { return CountOf(Items); }
    TZekDxComponent* Get(int index) const { return Items.at(index).get(); }

private:
    friend class TWidgetFileReader;
    void SortByName();
    void Join(std::unique_ptr<TZekDxComponent> widget, TZekMainForm& form);
    void TakeNewcomers();

    std::vector<std::unique_ptr<TZekDxComponent>> Items;
    std::unordered_map<std::string, TZekDxComponent*, TextHash, TextEqual> ByName;
    std::vector<TZekMainForm*> Forms; ///< by name
    std::vector<TZekDxComponent*> Newcomers;
};

extern TZekDxComponentList Widgets;

// --- What widgets ask of the rest of the program, which sets these when it makes the windows

struct TWidgetHooks {
    /// Shows the lines once the mouse has rested; `plain` lines are ready and go to the tooltip window.
    void (*ShowDelayedToolTip)(TListThings& list, const Lines& lines, bool plain) = nullptr;
    void (*CloseState)(int state) = nullptr;
    /// Binds the name of a form to its UID, as those of panels are.
    bool (*BindFrontEndVariable)(std::string_view name, int uid) = nullptr;
    std::string (*ClipboardText)() = nullptr;
};
extern TWidgetHooks WidgetHooks;
