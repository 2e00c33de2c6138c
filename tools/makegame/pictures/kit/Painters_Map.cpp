// The table's functions for what stands on the map.
#include "makegame/pictures/kit/Painters.h"

#include "makegame/pictures/kit/Towns.h"

namespace paint {

namespace {

/// town SIZE [fort] [depot] [works] [seed=0]: from 0 for a fort without houses to 3 for a large city
void PaintTown(TPen& pen, const TArea& area, TWords& words) {
    TTownLook look;
    look.Fort = words.Has("fort");
    look.Depot = words.Has("depot");
    look.Works = words.Has("works");
    look.Seed = static_cast<std::uint32_t>(words.Number("seed", 0));
    look.Size = words.NextNumber("the size");
    DrawTown(pen, area.Middle().X, area.Y + area.Height * .6, look);
}

constexpr TPainter Table[] = {
    {"town", PaintTown},
};

} // namespace

std::span<const TPainter> MapPainters() {
    return Table;
}

} // namespace paint
