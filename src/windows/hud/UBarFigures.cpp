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

struct TSpan {
    int Left, Right;
};

/// The columns of a picture in which anything is seen.
TSpan FindInk(const std::string& picture) {
    const int width = Media ? Media->GetImageWidth(picture) : 0, height = Media ? Media->GetImageHeight(picture) : 0;
    const auto isEmpty = [&](int x) {
        for (int y = 0; y < height; ++y)
            if (!Media->IsTransparentAt(picture, x, y, 0, 0)) return false;
        return true;
    };
    TSpan ink{0, width};
    while (ink.Left < width && isEmpty(ink.Left)) ++ink.Left;
    while (ink.Right > ink.Left && isEmpty(ink.Right - 1)) --ink.Right;
    return ink.Left < ink.Right ? ink : TSpan{0, width};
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
    static std::map<std::string, TSpan, std::less<>> known;
    for (TBarFigure& figure : figures) {
        const std::string& picture = GetPictureOf(*figure.Sign);
        auto ink = known.find(picture);
        if (ink == known.end()) ink = known.emplace(picture, FindInk(picture)).first;
        figure.Ahead = ink->second.Left;
        figure.Label->Left = figure.Sign->Left + ink->second.Right + gap;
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
