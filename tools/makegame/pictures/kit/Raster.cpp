// The grain of the paper.
#include "makegame/pictures/kit/Raster.h"

#include "makegame/pictures/kit/Random.h"

namespace paint {

namespace {

TPicture MakeGrain() {
    constexpr int side = 512, mask = side - 1;
    TRandom random = TRandom::Plain(3);
    std::vector<float> speck(side * side);
    for (float& value : speck) value = static_cast<float>(random.Normal());
    const auto at = [&](int x, int y) { return speck[(y & mask) * side + (x & mask)]; };
    return Raster(side, side, [&](int x, int y) {
        double fibre = 0;
        for (int down = 0; down < 2; ++down)
            for (int across = 0; across < 4; ++across) fibre += at(x - across, y - down);
        const double light = .975 + .008 * at(x, y) + .011 * fibre / 2.8;
        return TColour{light, light, light};
    });
}

} // namespace

void Grain(TPen& pen) {
    static const TPicture grain = MakeGrain();
    const auto stay = pen.At();
    cairo_set_operator(pen, CAIRO_OPERATOR_MULTIPLY);
    pen.Fill(TPaint(grain, CAIRO_EXTEND_REPEAT));
}

} // namespace paint
