// Words and signs in the game's three fonts.
#pragma once

#include "makegame/pictures/kit/Pen.h"

#include <optional>

namespace paint {

enum class Face { Text, Bold, Italic, Map, Title, Water, Sign };

/// Throws when the font is not installed, naming its Debian package.
void UseFace(TPen& pen, Face face, double size);

/// The width of words in UTF-8, in whole pixels.
double WidthOf(TPen& pen, std::string_view words, double size, Face face = Face::Text);

struct TWriting {
    double Size = 15;
    TPaint Paint = Ivory;
    paint::Face Face = paint::Face::Text;
    double Align = 0; ///< 0: x is the left end; .5: the middle; 1: the right end
    double Space = 0; ///< between the letters
    double Alpha = 1;
    bool Shadow = false;
};

/// Writes on the line at y, and returns the x where the words end.
double Write(TPen& pen, std::string_view words, double x, double y, const TWriting& how = {});

struct TArc {
    double Size = 20;
    paint::Face Face = paint::Face::Map;
    TPaint Paint = Ink;
    double Space = 3;
    double Turn = 0;
    double Bend = 0; ///< 1 / radius
    std::optional<TColour> Halo;
    std::optional<TColour> Band; ///< behind the whole name: a line between two letters would read as one of them
};

/// Spaced letters on an arc, centred on x, y.
void WriteOnArc(TPen& pen, std::string_view words, double x, double y, const TArc& how);

/// Adds the outline of a sign of the Symbola font to the path, centred and fitted into a square.
void AddSign(TPen& pen, char32_t sign, double x, double y, double size);

/// Whether that font has it.
bool HasSign(char32_t sign);

/// Fills each contour of the current path alone, which makes a line drawing solid.
void FillContoursAndKeep(TPen& pen, const TPaint& paint);

} // namespace paint
