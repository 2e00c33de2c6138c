// The picture that fills the window while the program loads, and sometimes when it ends.
#pragma once

#include "platform/media/Canvas.h"

class TSplash {
public:
    using PictureNames = std::initializer_list<std::string_view>;

    TSplash(platform::Window& window, platform::Canvas& canvas) : Window(window), Canvas(canvas) {}

    /// The first of them that exists in the graphics folder; black without any.
    void SetPicture(PictureNames names);
    /// It comes first, for three seconds or until a key is pressed.
    void SetTimedPicture(PictureNames names);

    /// What is being loaded.
    void SetText(std::string_view text);
    /// In the other corners of the window.
    struct Labels {
        std::string Contact, Status, Version;
    };
    void SetLabels(Labels labels);
    void SetMax(int steps);
    void Step();

    /// Until a key is pressed.
    void Wait(int milliseconds);

private:
    using TPicture = std::unique_ptr<platform::Texture>;

    TPicture Load(PictureNames names) const;
    /// When the last painting is some time ago.
    void Refresh();
    void TakeKeys();
    void Draw();

    platform::Window& Window;
    platform::Canvas& Canvas;
    TPicture Picture, TimedPicture;
    std::int64_t TimedPictureEnd = 0, LastDraw = 0;
    std::string Text;
    Labels Corners;
    int Done = 0, Steps = 0;
    bool KeyPressed = false;
};
