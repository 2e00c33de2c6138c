// All silhouettes, with the room that each takes.
#pragma once

#include "makegame/pictures/kit/Figures.h"

#include <span>

namespace paint {

struct TFigure {
    std::string_view Name;
    void (*Draw)(TPen& pen);
    double Width, Height;
    enum { Land, Water, Air, House } Element = Land;
    double Size = 1;                       ///< how much larger than drawn it is, beside men
    void (*DrawPale)(TPen& pen) = nullptr; ///< what of it is white, such as a flag of truce
};

std::span<const TFigure> FootFigures();    // Figures_Foot.cpp
std::span<const TFigure> MountedFigures(); // Figures_Mounted.cpp: horses, guns, wagons and trains
std::span<const TFigure> ShipFigures();    // Figures_Ships.cpp
std::span<const TFigure> PlaneFigures();   // Figures_Planes.cpp
std::span<const TFigure> PlaceFigures();   // Figures_Places.cpp: buildings and what stands in them

// --- Men, who stand among the horses and guns too

enum class Hat { Shako, Bicorne, Bearskin, Kepi, Pith, Slouch, Cap, Crest, Feathers, Sailor, TopHat, None };
enum class Legs { Marching, Standing, Striding, Kneeling };
/// What the arms do.
enum class Arms {
    Shouldered,
    Pole,
    Grounded,
    Firing,
    Charging,
    Spear,
    Spade,
    Torch,
    Standard,
    Telescope,
    Sword,
    Carrying,
    Cheering,
    Scythe,
    Truce,
    Pointing,
    None
};

struct TMan {
    Hat Hat = Hat::Shako;
    Legs Legs = Legs::Marching;
    Arms Arms = Arms::Shouldered;
};
void DrawMan(TPen& pen, const TMan& man, double x = 0, double scale = 1);
/// From the neck to the hips, without limbs; hips at y -40.
void DrawTorso(TPen& pen, Hat hat);

} // namespace paint
