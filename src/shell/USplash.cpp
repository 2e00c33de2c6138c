// Showing pictures, texts and the progress while there are no frames yet.
#include "shell/USplash.h"

#include "drawing/UTextDrawer.h"
#include "foundation/display/UFontNames.h"
#include "foundation/display/UFrontEndVars.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UText.h"
#include "platform/Clock.h"
#include "settings/USettings.h"

namespace {

constexpr int TimedPictureTime = 3000;
constexpr int RefreshPause = 100; ///< since painting takes time from the loading
constexpr int Margin = 16, BarHeight = 4;
constexpr int KeyF9 = platform::Key::F1 + 8, KeyF10 = platform::Key::F1 + 9;

TColor LabelColor() {
    return MakeRGBA(colSplashFont_R, colSplashFont_G, colSplashFont_B, 255);
}

} // namespace

TSplash::TPicture TSplash::Load(PictureNames names) const {
    for (std::string_view name : names) {
        const std::string path = JoinPath(GraphicsFolder, name);
        if (!FileExists(path)) continue;
        if (auto picture = platform::Picture::Read(path)) return Canvas.MakeTexture(std::move(*picture));
        ZekShowMessage("Error when loading Splash picture !");
        return nullptr;
    }
    return nullptr;
}

void TSplash::SetPicture(PictureNames names) {
    Picture = Load(names);
    Draw();
}

void TSplash::SetTimedPicture(PictureNames names) {
    TimedPicture = Load(names);
    TimedPictureEnd = platform::Milliseconds() + TimedPictureTime;
    if (TimedPicture) Draw();
}

void TSplash::SetText(std::string_view text) {
    Text = text;
    Refresh();
}

void TSplash::SetLabels(Labels labels) {
    Corners = std::move(labels);
    Refresh();
}

void TSplash::SetMax(int steps) {
    Steps = steps;
    Done = 0;
    Refresh();
}

void TSplash::Step() {
    Done = std::min(Done + 1, Steps);
    Refresh();
}

void TSplash::Wait(int milliseconds) {
    constexpr int Interval = 40;
    const std::int64_t end = platform::Milliseconds() + milliseconds;
    for (KeyPressed = false; !KeyPressed && platform::Milliseconds() < end; platform::Sleep(Interval)) Refresh();
}

void TSplash::Refresh() {
    if (platform::Milliseconds() < LastDraw + RefreshPause) return;
    TakeKeys();
    if (KeyPressed || platform::Milliseconds() >= TimedPictureEnd) TimedPicture.reset();
    Draw();
}

void TSplash::TakeKeys() {
    const auto toggle = [this](auto& mode, std::string_view name) {
        mode = !mode;
        Corners.Status = Concat(name, mode ? " ON" : " OFF");
    };
    while (const auto event = Window.WaitEvent()) {
        using enum platform::Event::Kinds;
        if (event->Kind == CloseRequest || event->Kind == EndRequest) Display().RequestTermination();
        if (event->Kind != KeyDown) continue;
        KeyPressed = true;
        if (event->Key == KeyF9) toggle(EditorMode, "Edit Mode");
        if (event->Key == KeyF10) toggle(MapEditorMode, "Map Edit Mode");
    }
}

void TSplash::Draw() {
    LastDraw = platform::Milliseconds();
    Canvas.Clear(colBlack);
    const int width = Canvas.Size().Width, height = Canvas.Size().Height;
    const platform::Texture* picture = TimedPicture ? TimedPicture.get() : Picture.get();
    if (picture) {
        // It fills the window; what does not fit is cut off on the right or below, since its title stands top left.
        const platform::PixelRect whole{0, 0, picture->Width(), picture->Height()};
        const double scale = std::max(double(width) / whole.Width, double(height) / whole.Height);
        Canvas.Draw(*picture, whole, {0, 0, Round(whole.Width * scale), Round(whole.Height * scale)},
                    {.Filtered = true});
    }
    if (!TimedPicture) {
        const int bottom = height - Margin - BarHeight - FontHeightById(Font::Text);
        const auto label = [&](std::string_view text, bool right, int y) {
            const int x = right ? width - Margin - TextWidthByFont(text, Font::Text) : Margin;
            DrawTextByFont(Canvas, x, y, Font::Text, LabelColor(), text);
        };
        label(Corners.Contact, false, Margin);
        label(Corners.Status, true, Margin);
        label(Text, false, bottom);
        label(Corners.Version, true, bottom);
        if (Steps > 0) Canvas.FillRectangle({0, height - BarHeight, width * Done / Steps, BarHeight}, LabelColor());
    }
    Canvas.Present();
}
