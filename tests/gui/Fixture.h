// A window whose widgets are read from a text, with a mouse and pictures but without a screen.
#pragma once

#include "drawing/UMediaLibrarian.h"
#include "foundation/Fixture.h"
#include "foundation/display/URenderInfos.h"
#include "gui/UZekBars.h"
#include "gui/UZekInputs.h"
#include "gui/UZekMainForm.h"
#include "gui/UZekTables.h"
#include "platform/media/Picture.h"

/// The letters of font 0 are 10 pixels wide and high, those of font 1 20 pixels. The window "Main" is 400 x 300 and
/// stands at 100, 50 in its state stOptions.
class GuiTest : public FoundationTest {
protected:
    static constexpr int FormX = 100, FormY = 50, FormUID = 50900;

    GuiTest();
    ~GuiTest() override;

    void Paint(std::string_view name, int width, int height);
    /// After all pictures are painted. `widgets` stand in the window: "object Btn1: TZekButtonD\n  Left = 5\nend".
    void Load(std::string_view widgets, std::string_view formData = {});
    void LoadFolder(std::string_view folder, int screenWidth = 1024);
    template <class Widget>
    Widget& Get(std::string_view name) {
        auto* widget = Widgets.Get<Widget>("Main." + std::string(name));
        if (!widget) throw std::runtime_error("No widget " + std::string(name));
        return *widget;
    }

    // --- Each of these is a frame of its own. Points count from the corner of the window "Main".
    void Frame();
    void MoveTo(int x, int y);
    void Press(bool left = true);
    void Release();
    void Click(int x, int y);

    // --- What the last frame showed
    struct Shown {
        int X, Y; ///< in the window "Main"
        int Level;
        const TSlaveThing* Slave; ///< nothing for a thing's own picture
    };
    std::optional<Shown> Find(std::string_view textOrPicture) const;
    TPoint PlaceOf(std::string_view textOrPicture) const;
    TColor ColorOf(std::string_view text) const;
    bool Shows(std::string_view textOrPicture) const { return Find(textOrPicture).has_value(); }
    /// All texts from top to bottom, those of a line joined.
    Lines Texts() const;

    std::unique_ptr<TListThings> Things;
    Lines Hints; ///< of the last frame
    std::string Clipboard;

private:
    int UIDAt(int x, int y, int& thingUID) const;

    std::unique_ptr<TMediaLibrarian> Library;
    static GuiTest* Current;
};

/// Counts how often a widget's event is raised.
struct Counter {
    explicit Counter(TWidgetEvent& event) {
        event = [this](TZekDxComponent&) { ++Count; };
    }
    Counter(const Counter&) = delete;
    int Count = 0;
};
