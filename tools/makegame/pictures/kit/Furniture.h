// Panels, paper, buttons, tabs and the other things that windows are made of.
#pragma once

#include "makegame/pictures/kit/Pen.h"

#include <optional>

namespace paint {

struct TArea {
    double X = 0, Y = 0, Width = 0, Height = 0;

    double Right() const { return X + Width; }
    double Foot() const { return Y + Height; }
    TPoint Middle() const { return {X + Width / 2, Y + Height / 2}; }
    TArea Inside(double margin) const { return {X + margin, Y + margin, Width - 2 * margin, Height - 2 * margin}; }
};

/// Brass that the light falls on from above.
TPaint BrassPaint(double y, double height);
/// A soft shadow round an area.
void Shade(TPen& pen, const TArea& area, int reach = 12, double depth = .05);

enum class Corners : bool { Plain, Brass };
enum class Tone : bool { Falling, Even };
/// Dark slate with a thin brass rim. An even one can lose any of its rows below the head, and no seam shows.
void DrawPanel(TPen& pen, const TArea& area, Corners corners = Corners::Brass, Tone tone = Tone::Falling);
/// A dark hollow for lists and fields.
void DrawWell(TPen& pen, const TArea& area);
/// A sheet of paper, for whatever is read at length. An even one can lose any of its rows.
void DrawLeaf(TPen& pen, const TArea& area, Tone tone = Tone::Falling);
/// A swelling rule with a lozenge in its middle.
void DrawFlourish(TPen& pen, double x, double y, double reach, const TPaint& paint);

struct TButtonLook {
    TColour Top, Bottom, Rim, Text;
};
/// off, over, down, chosen, disabled, main or main-over; throws for any other.
const TButtonLook& ButtonLook(std::string_view state);
enum class Outline : bool { Cut, Round };
void DrawButton(TPen& pen, const TArea& area, std::string_view state, Outline outline = Outline::Cut);
/// The same with a sign in its middle.
void DrawIconButton(TPen& pen, const TArea& area, std::string_view state, std::string_view sign,
                    Outline outline = Outline::Round, double share = .56);

void DrawTab(TPen& pen, const TArea& area, bool isShown);
enum class Ground { Panel, Paper };
void DrawCheckBox(TPen& pen, const TArea& area, bool isChecked, Ground ground = Ground::Panel);
void DrawThumb(TPen& pen, const TArea& area);
void DrawGauge(TPen& pen, const TArea& area, double share, const TColour& colour, Ground ground = Ground::Panel);
/// Green, yellow or red.
TColour HealthColour(double share);

} // namespace paint
