// Setting out signs and figures in a row.
#include "windows/hud/UBarFigures.h"

#include "drawing/UMediaLibrarian.h"
#include "foundation/display/UFontHandler.h"
#include "gui/UZekButton.h"

namespace {

const std::string& GetPictureOf(const TZekDxComponent& sign) {
    if (const auto* image = dynamic_cast<const TZekImage*>(&sign)) return image->GetImage();
    static const std::string none;
    const auto* button = dynamic_cast<const TZekGraphicButton*>(&sign);
    return button ? button->GetDefaultImage() : none;
}

} // namespace

int TBarFigure::Width() const {
    return Label->Left - Sign->Left - Ahead + TextWidthByFont(Label->GetCaption(), Label->FontID);
}

void TBarFigure::Hide() const {
    for (TZekDxComponent* part : {Sign, static_cast<TZekDxComponent*>(Label), Button})
        if (part) part->Hide();
}

void DrawTogether(std::span<TBarFigure> figures) {
    constexpr int gap = 4;
    for (TBarFigure& figure : figures) {
        const TRect ink = Media ? Media->GetInk(GetPictureOf(*figure.Sign)) : TRect();
        figure.Ahead = ink.Left;
        figure.Label->Left = figure.Sign->Left + ink.Right + gap;
    }
}

int GetWidthOf(std::span<const TBarFigure> figures) {
    int width = 0;
    for (const TBarFigure& figure : figures) width += figure.Width();
    return width;
}

void SetOutInRow(std::span<const TBarFigure> figures, int gap) {
    if (figures.empty()) return;
    int left = figures.front().Sign->Left + figures.front().Ahead;
    for (const TBarFigure& figure : figures) {
        const int width = figure.Width();
        const int sign = left - figure.Ahead;
        figure.Label->Left += sign - figure.Sign->Left;
        figure.Sign->Left = sign;
        if (figure.Button) figure.Button->Left = sign;
        left += width + gap;
    }
}
