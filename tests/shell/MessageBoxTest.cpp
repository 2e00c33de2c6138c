// The box that asks the player something, answered by mouse and keys.
#include "drawing/Fixture.h"
#include "shell/UMessageBox.h"

namespace {

using platform::Event;
using Kinds = Event::Kinds;

class MessageBox : public DrawingTest {
protected:
    /// What the player does, and what the box takes for his answer.
    DialogButton Answer(const std::vector<Event>& events) {
        for (auto event = events.rbegin(); event != events.rend(); ++event) Window.PutBack(*event);
        const TDialog dialog{DialogType::Confirmation,
                             "Confirm",
                             "End the game now?",
                             {{DialogButton::Yes, "Yes"}, {DialogButton::No, "No"}, {DialogButton::Cancel, "Cancel"}}};
        return TMessageBox(Window, Canvas, dialog).Ask();
    }
    static Event Key(Kinds kind, int key) { return {.Kind = kind, .Key = key}; }
    static Event Mouse(Kinds kind, int x, int y, platform::MouseButton button = platform::MouseButton::Left) {
        return {.Kind = kind, .X = x, .Y = y, .Button = button};
    }
};

TEST_F(MessageBox, TakesKeysAndClicksThatBeganInIt) {
    using namespace platform::Key;
    EXPECT_EQ(Answer({Key(Kinds::KeyDown, Enter), Key(Kinds::KeyUp, Enter)}), DialogButton::Yes);
    EXPECT_EQ(Answer({Key(Kinds::KeyDown, Escape), Key(Kinds::KeyUp, Escape)}), DialogButton::Cancel);

    // The middle button lies in the middle of the window. The key and the mouse button that opened the box are let go
    // of, and the game hears of that. Other mouse buttons choose nothing.
    const int x = Width / 2, y = 100;
    const auto right = platform::MouseButton::Right;
    EXPECT_EQ(Answer({Key(Kinds::KeyUp, Enter), Mouse(Kinds::MouseUp, x, y), Mouse(Kinds::MouseMove, x, y),
                      Mouse(Kinds::MouseDown, x - 150, y, right), Mouse(Kinds::MouseUp, x - 150, y, right),
                      Mouse(Kinds::MouseDown, x, y), Mouse(Kinds::MouseUp, x, y)}),
              DialogButton::No);
    EXPECT_EQ(Window.WaitEvent()->Kind, Kinds::KeyUp);
    EXPECT_EQ(Window.WaitEvent()->Kind, Kinds::MouseUp);
    EXPECT_EQ(Window.WaitEvent()->Kind, Kinds::MouseMove);
}

} // namespace
