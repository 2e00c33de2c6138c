// A row of signs with a figure beside each, as the bars above the map have them.
#pragma once

#include "gui/UZekLabel.h"

#include <span>

struct TBarFigure {
    TZekDxComponent* Sign;
    TZekLabel* Label;
    TZekDxComponent* Button = nullptr; ///< over both
    int Ahead = 0;                     ///< how much of the sign's picture is empty at its left

    int Width() const;
    void Hide() const;
};

/// Signs are painted in squares, which some don't fill: each figure stands as near to what is seen of its sign.
void DrawTogether(std::span<TBarFigure> figures);
/// What they need without gaps.
int GetWidthOf(std::span<const TBarFigure> figures);
/// One after the other from where the first stands, however long each is.
void SetOutInRow(std::span<const TBarFigure> figures, int gap);
