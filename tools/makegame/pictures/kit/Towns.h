// Towns, forts, harbours and railways, as they stand on the map.
#pragma once

#include "makegame/pictures/kit/Pen.h"

namespace paint {

struct TTownLook {
    int Size = 1; ///< 0: no houses, 3: a large city
    bool Fort = false, Depot = false, Works = false;
    std::uint32_t Seed = 0;
};

struct THouse {
    TColour Roof = Rgb(0xB4573C);
    double Pitch = 5.5, Depth = 6;
};
void DrawHouse(TPen& pen, double x, double y, double width, double height, const THouse& look = {});

/// Star-shaped walls round 0, 0.
void DrawBastions(TPen& pen, double radius);

void DrawTown(TPen& pen, double x, double y, const TTownLook& look);
void DrawHarbour(TPen& pen, double x, double y);

} // namespace paint
