// The pictures of pie charts.
#pragma once

#include "drawing/UThing.h"
#include "platform/media/Canvas.h"

/// As wide and high as two radii. The first slice begins at the left, and they follow each other clockwise.
platform::Picture PaintPie(const TDrawPie& pie);

/// Keeps the charts of the last frames.
class TPieCharts {
public:
    void Draw(platform::Canvas& canvas, TPoint centre, const TDrawPie& pie, int brightness);

private:
    struct Painted {
        TDrawPie Pie;
        std::unique_ptr<platform::Texture> Picture;
    };
    std::deque<Painted> Recent;
};
