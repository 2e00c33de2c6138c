// A message or a question over the frame that is shown. The game stands still until it is answered.
#pragma once

#include "foundation/display/UColors.h"
#include "foundation/display/UMessageDlg.h"
#include "platform/media/Canvas.h"
#include "platform/media/Window.h"

class TMessageBox {
public:
    TMessageBox(platform::Window& window, platform::Canvas& canvas, const TDialog& dialog);

    /// Enter is for the first button, Esc for the last. Wheel and arrow keys move a text that is too long for the
    /// window.
    DialogButton Ask();

private:
    void LayOut(int width);
    void ScrollTo(int line);
    void Draw(const platform::Texture* behind) const;
    void DrawPanel() const;
    void DrawText(int y) const;
    void DrawButton(int index) const;
    /// In the middle of the row, from its top on.
    void Write(std::string_view text, std::string_view font, TColor color, platform::PixelRect row) const;
    platform::PixelRect GetButtonPlace(int index) const;
    platform::PixelRect OnScreen(platform::PixelRect place) const;
    int FindButton(int x, int y) const;
    /// The button that was chosen, or -1.
    int Take(const platform::Event& event);

    platform::Window& Window;
    platform::Canvas& Canvas;
    const TDialog& Dialog;
    int Zoom; ///< percent: it is drawn as large as a window
    Lines Text;
    int FirstLine = 0, ShownLines = 0;
    platform::PixelRect Place; ///< in its own pixels, like all that it holds
    int Hovered = -1, Pressed = -1;
    std::optional<platform::Event> LastMove;
    std::vector<int> Keys; ///< that went down here
    std::vector<platform::MouseButton> MouseButtons;
    std::vector<platform::Event> NotForBox; ///< ends of what began before
};
