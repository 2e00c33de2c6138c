// Laying out the box, drawing it, and waiting for the answer.
#include "shell/UMessageBox.h"

#include "drawing/UMediaLibrarian.h"
#include "drawing/UPalette.h"
#include "drawing/UTextDrawer.h"
#include "foundation/display/UFontNames.h"
#include "foundation/texts/UText.h"
#include "gui/UScreenVariants.h"
#include "gui/UZekLabel.h"
#include "platform/Clock.h"

#include <algorithm>

namespace {

using platform::Event;
using platform::PixelRect;
using Kinds = Event::Kinds;

constexpr int Widths[] = {560, 760, 960}; ///< long texts get a wider box
constexpr int Margin = 28, TitleHeight = 34, Gap = 20;
constexpr int ButtonWidth = 128, ButtonHeight = 34, ButtonGap = 12;
constexpr TColor Slate = MakeRGBA(29, 39, 45, 255);

Lines WrapText(std::string_view text, int width) {
    TZekLabel label;
    label.FontID = Font::Large;
    label.Width = width;
    label.MultiLines = label.NoHighlight = true;
    // Some texts end their lines with both characters in the wrong order.
    label.SetCaption(Trim(ReplaceEach(text, "\n\r", "\n")));
    return label.GetShownLines();
}

/// Painted for that size, where there is one.
const platform::Texture* FindPicture(std::string_view name, int zoom) {
    for (const std::string& picture : {Concat(name, '@', zoom, ".png"), Concat(name, ".png")})
        if (Media && Media->HasImage(picture)) return Media->GetTexture(picture);
    return nullptr;
}

} // namespace

TMessageBox::TMessageBox(platform::Window& window, platform::Canvas& canvas, const TDialog& dialog)
    : Window(window), Canvas(canvas), Dialog(dialog),
      Zoom(GetWindowZoom({canvas.Size().Width, canvas.Size().Height}, {Widths[0], Widths[0]})) {
    for (const int width : Widths) {
        LayOut(width);
        if (ShownLines == CountOf(Text)) break;
    }
}

void TMessageBox::LayOut(int width) {
    constexpr int aroundText = 2 * Margin + TitleHeight + Gap + ButtonHeight;
    const ScopedValue zoom(TextZoom, Zoom);
    const TSize window{MulDiv(Canvas.Size().Width, NaturalSize, Zoom), MulDiv(Canvas.Size().Height, NaturalSize, Zoom)};
    const int step = LineStepById(Font::Large), room = window.Height - 2 * Margin - aroundText;
    Place.Width = std::min(width, window.Width);
    Text = WrapText(Dialog.Text, Place.Width - 2 * Margin);
    ShownLines = std::clamp(step > 0 ? room / step : 0, 1, std::max(1, CountOf(Text)));
    Place.Height = aroundText + ShownLines * step;
    Place.X = (window.Width - Place.Width) / 2;
    Place.Y = (window.Height - Place.Height) / 2;
}

void TMessageBox::ScrollTo(int line) {
    FirstLine = std::clamp(line, 0, std::max(0, CountOf(Text) - ShownLines));
}

DialogButton TMessageBox::Ask() {
    constexpr int shortWait = 500;
    const auto behind = Canvas.MakeTexture(Canvas.ReadPixels());
    const int last = CountOf(Dialog.Buttons) - 1;
    int chosen = -1;
    while (chosen < 0) {
        Draw(behind.get());
        if (const auto event = Window.WaitEvent(platform::Milliseconds() + shortWait)) chosen = Take(*event);
        if (Display().TerminationRequested) chosen = last;
    }
    if (LastMove) Window.PutBack(*LastMove);
    for (auto event = NotForBox.rbegin(); event != NotForBox.rend(); ++event) Window.PutBack(*event);
    return Dialog.Buttons.at(chosen).Result;
}

// --- The answer

int TMessageBox::Take(const Event& event) {
    constexpr int linesPerNotch = 3;
    const int last = CountOf(Dialog.Buttons) - 1;
    switch (event.Kind) {
    case Kinds::MouseMove:
        LastMove = event;
        Hovered = FindButton(event.X, event.Y);
        return -1;
    case Kinds::MouseWheel: ScrollTo(FirstLine - linesPerNotch * event.Wheel); return -1;
    case Kinds::MouseDown:
        MouseButtons.push_back(event.Button);
        if (event.Button == platform::MouseButton::Left) Hovered = Pressed = FindButton(event.X, event.Y);
        return -1;
    case Kinds::MouseUp:
        if (std::erase(MouseButtons, event.Button) == 0) {
            NotForBox.push_back(event);
            return -1;
        }
        if (event.Button != platform::MouseButton::Left) return -1;
        return std::exchange(Pressed, -1) == FindButton(event.X, event.Y) ? Hovered : -1;
    case Kinds::KeyDown:
        Keys.push_back(event.Key);
        if (event.Key == platform::Key::Up) ScrollTo(FirstLine - 1);
        if (event.Key == platform::Key::Down) ScrollTo(FirstLine + 1);
        if (event.Key == platform::Key::PageUp) ScrollTo(FirstLine - ShownLines);
        if (event.Key == platform::Key::PageDown) ScrollTo(FirstLine + ShownLines);
        return -1;
    case Kinds::KeyUp:
        if (std::erase(Keys, event.Key) == 0) {
            NotForBox.push_back(event);
            return -1;
        }
        return event.Key == platform::Key::Enter ? 0 : event.Key == platform::Key::Escape ? last : -1;
    case Kinds::EndRequest: Display().RequestTermination(); return last;
    case Kinds::CloseRequest: return last;
    case Kinds::Activated:
    case Kinds::Deactivated: NotForBox.push_back(event); return -1;
    default: return -1;
    }
}

PixelRect TMessageBox::GetButtonPlace(int index) const {
    const int count = CountOf(Dialog.Buttons), row = count * ButtonWidth + (count - 1) * ButtonGap;
    return {Place.X + (Place.Width - row) / 2 + index * (ButtonWidth + ButtonGap),
            Place.Y + Place.Height - Margin - ButtonHeight, ButtonWidth, ButtonHeight};
}

int TMessageBox::FindButton(int x, int y) const {
    for (int index = 0; index < CountOf(Dialog.Buttons); ++index) {
        const PixelRect place = OnScreen(GetButtonPlace(index));
        if (x >= place.X && x < place.X + place.Width && y >= place.Y && y < place.Y + place.Height) return index;
    }
    return -1;
}

// --- Drawing

PixelRect TMessageBox::OnScreen(PixelRect place) const {
    const auto onScreen = [this](int length) { return MulDiv(length, Zoom, NaturalSize); };
    const int x = onScreen(place.X), y = onScreen(place.Y);
    return {x, y, onScreen(place.X + place.Width) - x, onScreen(place.Y + place.Height) - y};
}

void TMessageBox::Write(std::string_view text, std::string_view font, TColor color, PixelRect row) const {
    const int x = row.X + (row.Width - TextWidthByFont(text, font)) / 2;
    const PixelRect place = OnScreen({x, row.Y, row.Width, row.Height});
    DrawTextByFont(Canvas, place.X, place.Y, font, color, text, Zoom);
}

void TMessageBox::Draw(const platform::Texture* behind) const {
    constexpr TColor dusk = MakeRGBA(0, 0, 0, 90);
    const ScopedValue zoom(TextZoom, Zoom);
    const auto [width, height] = Canvas.Size();
    Canvas.Clear(colBlack);
    if (behind) Canvas.Draw(*behind, {0, 0, width, height}, {0, 0, width, height});
    Canvas.FillRectangle({0, 0, width, height}, dusk);
    DrawPanel();

    Write(Dialog.Caption, Font::Name, GiltColor, {Place.X, Place.Y + Margin, Place.Width, TitleHeight});
    DrawText(Place.Y + Margin + TitleHeight);
    for (int index = 0; index < CountOf(Dialog.Buttons); ++index) DrawButton(index);
    Canvas.Present();
}

/// With a bar beside it where there is more of it.
void TMessageBox::DrawText(int y) const {
    const int step = LineStepById(Font::Large), count = CountOf(Text);
    for (int row = 0; row < ShownLines && FirstLine + row < count; ++row)
        Write(Text[FirstLine + row], Font::Large, PanelTextColor, {Place.X, y + row * step, Place.Width, step});
    if (ShownLines >= count) return;
    constexpr int thickness = 4;
    const int x = Place.X + Place.Width - Margin / 2 - thickness, height = ShownLines * step;
    Canvas.FillRectangle(OnScreen({x, y, thickness, height}), colBlack);
    Canvas.FillRectangle(OnScreen({x, y + height * FirstLine / count, thickness, height * ShownLines / count}),
                         GiltColor);
}

/// The corners of the picture keep their size, and what lies between them becomes as long as the box.
void TMessageBox::DrawPanel() const {
    const PixelRect place = OnScreen(Place);
    const platform::Texture* picture = FindPicture("MessageBox_Back", Zoom);
    if (!picture) return Canvas.FillRectangle(place, Slate);
    const int corner = MulDiv(24, Zoom, NaturalSize);
    struct TPiece {
        int From, Length, To, NewLength;
    };
    const auto cut = [corner](int whole, int start, int length) {
        return std::array{TPiece{0, corner, start, corner},
                          TPiece{corner, whole - 2 * corner, start + corner, length - 2 * corner},
                          TPiece{whole - corner, corner, start + length - corner, corner}};
    };
    for (const TPiece& across : cut(picture->Width(), place.X, place.Width))
        for (const TPiece& down : cut(picture->Height(), place.Y, place.Height))
            Canvas.Draw(*picture, {across.From, down.From, across.Length, down.Length},
                        {across.To, down.To, across.NewLength, down.NewLength});
}

void TMessageBox::DrawButton(int index) const {
    const PixelRect place = GetButtonPlace(index);
    const std::string_view state = index != Hovered ? "OFF" : index == Pressed ? "ON" : "HL";
    if (const platform::Texture* picture = FindPicture(Concat("MessageBox_Button_", state), Zoom))
        Canvas.Draw(*picture, {0, 0, picture->Width(), picture->Height()}, OnScreen(place));
    else
        Canvas.DrawRectangle(OnScreen(place), PanelTextColor);
    const int down = (place.Height - FontHeightById(Font::Button)) / 2;
    Write(Dialog.Buttons[index].Caption, Font::Button, PanelTextColor,
          {place.X, place.Y + down, place.Width, place.Height});
}
