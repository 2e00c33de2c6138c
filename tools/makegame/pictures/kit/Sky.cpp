// The light of a painted scene.
#include "makegame/pictures/kit/Sky.h"

#include "makegame/pictures/kit/Noise.h"
#include "makegame/pictures/kit/Random.h"
#include "makegame/pictures/kit/Raster.h"

#include <algorithm>
#include <cmath>

namespace paint {

const TLight DuskLight{"dusk",        {Rgb(0x16242E), Rgb(0x2F4A55), Rgb(0x7E8375), Rgb(0xDDA968), Rgb(0xF3D493)},
                       Rgb(0xFFE2A0), Rgb(0x27303A),
                       Rgb(0xF6C784), Rgb(0x223A44),
                       Rgb(0xFFE9B0), Rgb(0x6A6048),
                       Rgb(0x0E1316)};

namespace {

TColour SkyColour(const TLight& light, double up) {
    constexpr double heights[] = {0, 230, 430, 600, 700};
    if (up <= 0) return light.Sky[0];
    for (int i = 1; i < 5; ++i)
        if (up < heights[i])
            return Mix(light.Sky[i - 1], light.Sky[i], (up - heights[i - 1]) / (heights[i] - heights[i - 1]));
    return light.Sky[4];
}

} // namespace

TColour Blend(const TColour& a, const TColour& b, double share) {
    return Mix(a, b, std::clamp(share, 0., 1.));
}

void Reflect(TPen& pen, double waterline, const std::function<void()>& draw) {
    const auto stay = pen.At(0, waterline);
    cairo_scale(pen, 1, -.4);
    draw();
}

double Along(std::span<const TTurn> turns, double at) {
    if (at <= turns.front().At) return turns.front().Value;
    for (std::size_t i = 1; i < turns.size(); ++i)
        if (at < turns[i].At) {
            const auto& [from, low] = turns[i - 1];
            const auto& [to, high] = turns[i];
            return low + (high - low) * (at - from) / (to - from);
        }
    return turns.back().Value;
}

TPicture PaintSky(int width, int height, const TLight& light, TPoint sun, const TView& view) {
    const TFractal clouds(520, 20, 6, .56), ripples(60, 30, 3);
    const bool hasDisc = light.Disc != TLight::None;
    const double glow = hasDisc ? 1 : .4, radius = light.Disc == TLight::Moon ? 30 : 42;
    return Raster(width, height, [&](int column, int row) {
        const double x = view.Left + column * view.Step, y = view.Top + row * view.Step;
        const double up = y < SkyLine ? y : SkyLine - (y - SkyLine) * 1.7;
        const double away = std::hypot(x - sun.X, (up - sun.Y) * 1.5);
        TColour sky = Blend(SkyColour(light, up), light.Glow, std::exp(-away / 330) * .85 * glow);

        if (const double fade = std::clamp((SkyLine - 70 - y) / 180, 0., 1.); fade > 0) {
            const double depth = 260000. / (980 - std::min(y, 760.));
            const double cloud = clouds.At(x + y * .5, depth * 4.2), below = clouds.At(x + y * .5, (depth + 7) * 4.2);
            const TColour lit =
                Blend(Blend(sky, light.Cloud, .55), light.LitCloud, (cloud - below) * 5 * std::exp(-away / 800));
            sky = Blend(sky, lit, std::clamp((cloud - .08) * 2.6, 0., 1.) * fade * .9);
        }
        if (hasDisc) {
            const double disc = std::hypot(x - sun.X, y - sun.Y);
            sky = Blend(Blend(sky, light.Glitter, std::exp(-disc / 90) * 1.1), Rgb(0xFFFBE2), (radius - disc) / 5);
        }
        if (y < SkyLine) return sky;

        const double distance = std::abs(y - SkyLine);
        const double ripple = ripples.At((x - sun.X) / (.4 + distance / 260), y * 16);
        const double path = (x - sun.X) / (50 + distance * .5);
        return Blend(Blend(sky, light.Water, .42 + ripple * .13), light.Glitter,
                     (ripple + .25) * std::exp(-path * path) * glow);
    });
}

void DrawRidge(TPen& pen, const std::vector<double>& line, double foot, const TColour& top, const TColour& bottom) {
    const double width = static_cast<double>(line.size() - 1) * RidgeStep;
    TPoints points{{0, foot}};
    for (std::size_t i = 0; i < line.size(); ++i) points.push_back({i * RidgeStep, std::min(line[i], foot)});
    points.push_back({width, foot});
    pen.Poly(points, Close::Yes);
    pen.Fill(Ramp({0, *std::min_element(line.begin(), line.end())}, {0, foot}, {{0, top}, {1, bottom}}));
}

void DrawMountains(TPen& pen, double width, std::span<const TRange> ranges, std::span<const TTurn> rise, double from) {
    for (int k = 0; k < static_cast<int>(ranges.size()); ++k) {
        const auto& [tall, top, bottom] = ranges[k];
        std::vector<double> line(static_cast<std::size_t>(width / RidgeStep) + 1);
        for (std::size_t i = 0; i < line.size(); ++i) {
            double crags = 0;
            for (int n = 0; n < 6; ++n)
                crags += (1 - std::abs(TNoise(260. / (1 << n), 3 + k * 6 + n).At(from + i * RidgeStep, 0))) *
                         std::pow(.48, n);
            line[i] = SkyLine + k * 7 - tall * crags / 1.6 * Along(rise, i * RidgeStep);
        }
        DrawRidge(pen, line, SkyLine + k * 7 + 2, top, bottom);
    }
}

void DrawGrass(TPen& pen, const std::vector<double>& line, const TColour& colour) {
    TRandom random(2);
    for (std::size_t i = 0; i < line.size(); ++i) {
        const double x = i * RidgeStep, lean = random.Between(-4, 6), tall = random.Between(2, 11);
        pen.Taper({{x, line[i] + 3}, {x + 1, line[i] - 2}, {x + lean, line[i] - tall}}, 1.6, .2, colour);
    }
}

} // namespace paint
