// Towns, forts and harbours, as they stand on the map.
#pragma once

#include "makegame/pictures/kit/Pen.h"

namespace paint {

struct TTownLook {
    int Size = 1; ///< 0: no houses, 3: a large city, 4: the largest
    int Fort = 0; ///< its level, up to 3
    bool Depot = false, Works = false;
    int Style = 0; ///< the colours of the roofs, from country to country
    std::uint32_t Seed = 0;
};

struct THouse {
    TColour Roof = Rgb(0xB4573C);
    double Pitch = 5.5, Depth = 6;
};
void DrawHouse(TPen& pen, double x, double y, double width, double height, const THouse& look = {});

/// Star-shaped walls round 0, 0; the higher levels have works before their walls.
void DrawBastions(TPen& pen, double radius, int level = 1);

void DrawTown(TPen& pen, double x, double y, const TTownLook& look);
void DrawHarbour(TPen& pen, double x, double y);

} // namespace paint
