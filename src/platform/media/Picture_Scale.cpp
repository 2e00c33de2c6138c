// Reducing and mirroring pictures.
#include "platform/media/Picture.h"

#include <algorithm>

namespace platform {
namespace {

/// Which pixels of a side a pixel of the reduced side stands for, and how much of the first and the last one.
struct Span {
    int First = 0, Last = 0;
    float FirstShare = 1, LastShare = 1;
};

std::vector<Span> SpansOf(int from, int to) {
    std::vector<Span> spans(to);
    const double step = double(from) / to;
    for (int i = 0; i < to; ++i) {
        const double start = i * step, end = std::min((i + 1) * step, double(from));
        Span& span = spans[i];
        span.First = int(start);
        span.Last = std::clamp(int(end), span.First, from - 1);
        span.FirstShare = float(std::min(span.First + 1.0, end) - start);
        span.LastShare = float(std::clamp(end - span.Last, 0.0, 1.0));
    }
    return spans;
}

/// Red, green and blue multiplied by alpha, so that clear pixels do not tint their neighbours; then alpha. All four are
/// reckoned at once.
using Light = float __attribute__((vector_size(16)));

Light LightOf(Color color) {
    const Light channels{float(color & 0xFF), float(color >> 8 & 0xFF), float(color >> 16 & 0xFF), 1};
    return channels * float(color >> 24);
}

Color ColorOf(const Light& light, float area) {
    const float alpha = light[3];
    if (alpha <= 0) return 0;
    auto channel = [&](float value) { return Color(std::min(value + 0.5F, 255.F)); };
    return channel(light[0] / alpha) | channel(light[1] / alpha) << 8 | channel(light[2] / alpha) << 16 |
           channel(alpha / area) << 24;
}

void AddRow(std::vector<Light>& sums, const Color* row, const std::vector<Span>& columns, float share) {
    for (std::size_t x = 0; x < columns.size(); ++x) {
        const Span& span = columns[x];
        Light sum = LightOf(row[span.First]) * span.FirstShare;
        for (int i = span.First + 1; i < span.Last; ++i) sum += LightOf(row[i]);
        if (span.Last > span.First) sum += LightOf(row[span.Last]) * span.LastShare;
        sums[x] += sum * share;
    }
}

} // namespace

Picture Picture::Reduced(PixelRect part, PixelSize size) const {
    Picture reduced(size.Width, size.Height);
    const std::vector<Span> columns = SpansOf(part.Width, size.Width), rows = SpansOf(part.Height, size.Height);
    const float area = float(part.Width) / size.Width * part.Height / size.Height;
    std::vector<Light> sums;
    for (int y = 0; y < size.Height; ++y) {
        sums.assign(size.Width, Light{});
        for (int row = rows[y].First; row <= rows[y].Last; ++row) {
            const float share = row == rows[y].First ? rows[y].FirstShare : row == rows[y].Last ? rows[y].LastShare : 1;
            AddRow(sums, &Pixels[(part.Y + row) * Width + part.X], columns, share);
        }
        for (int x = 0; x < size.Width; ++x) reduced.At(x, y) = ColorOf(sums[x], area);
    }
    return reduced;
}

Picture Picture::Mirrored() const {
    Picture mirrored = *this;
    for (int y = 0; y < Height; ++y) {
        const auto row = mirrored.Pixels.begin() + y * Width;
        std::reverse(row, row + Width);
    }
    return mirrored;
}

} // namespace platform
