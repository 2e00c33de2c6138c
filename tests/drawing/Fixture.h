// A small window without a server, and pictures that the tests paint.
#pragma once

#include "drawing/UMediaLibrarian.h"
#include "drawing/URenderer.h"
#include "drawing/UTextDrawer.h"
#include "platform/media/Canvas.h"
#include "settings/UInterfaceSettings.h"
#include "settings/USettings.h"
#include "support/Support.h"

struct DrawingDisplay : TDisplay {
    TSize MeasureText(const TZKFont& font, std::string_view text) const override {
        return MeasureDrawnText(font, text);
    }
};

class DrawingTest : public testing::Test {
protected:
    static constexpr int Width = 200, Height = 150;

    DrawingTest() {
        RenderInfos = {};
        RenderInfos.OffsetX = RenderInfos.OffsetY = 0;
        SetDisplay(&Screen);
        Fonts.Clear();
        Fonts.Add({.Face = "DejaVu Sans"});
    }
    ~DrawingTest() override {
        Media = nullptr;
        RenderInfos = {};
    }

    /// Writes a PNG, or a BMP by its name, in one colour.
    void Paint(std::string_view name, int width, int height, TColor color) {
        Save(name, platform::Picture(width, height, color));
    }
    void Save(std::string_view name, const platform::Picture& picture) {
        Temp.Write(name, "");
        ASSERT_TRUE(name.ends_with(".bmp") ? picture.WriteBmp(Temp.GamePath(name))
                                           : picture.WritePng(Temp.GamePath(name)));
    }
    /// After all pictures are there.
    void LoadMedia() {
        Library = std::make_unique<TMediaLibrarian>(&Canvas, Temp.GamePath());
        Media = Library.get();
    }

    TColor ColorAt(int x, int y) { return Canvas.ReadPixels().At(x, y); }

    TempFolder Temp;
    DrawingDisplay Screen;
    platform::Window Window{OpenHidden()};
    platform::Canvas Canvas{Window};
    std::unique_ptr<TMediaLibrarian> Library;

private:
    static platform::Window::Options OpenHidden() {
        setenv("SDL_VIDEODRIVER", "dummy", 1);
        setenv("SDL_RENDER_DRIVER", "software", 1);
        return {.Title = "Test", .Width = Width, .Height = Height};
    }
};
