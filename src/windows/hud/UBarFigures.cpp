// Setting out signs and figures in a row.
#include "windows/hud/UBarFigures.h"

#include "foundation/display/UFontHandler.h"

int TBarFigure::Width() const {
    return Label->Left - Sign->Left + TextWidthByFont(Label->GetCaption(), Label->FontID);
}

void TBarFigure::Hide() const {
    for (TZekDxComponent* part : {Sign, static_cast<TZekDxComponent*>(Label), Button})
        if (part) part->Hide();
}

int GetWidthOf(std::span<const TBarFigure> figures) {
    int width = 0;
    for (const TBarFigure& figure : figures) width += figure.Width();
    return width;
}

void SetOutInRow(std::span<const TBarFigure> figures, int gap) {
    if (figures.empty()) return;
    int left = figures.front().Sign->Left;
    for (const TBarFigure& figure : figures) {
        const int width = figure.Width();
        figure.Label->Left += left - figure.Sign->Left;
        figure.Sign->Left = left;
        if (figure.Button) figure.Button->Left = left;
        left += width + gap;
    }
}
