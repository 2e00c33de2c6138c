// The painted sheet of the map. The pictures of the regions are cut from it.
#pragma once

#include "makegame/map/Places.h"
#include "makegame/pictures/kit/Colours.h"
#include "makegame/pictures/kit/LandMarks.h"

namespace paint {

/// The map as its painter sees it: all in pixels of the sheet.
struct TAtlas {
    struct TRegion {
        std::string Name;
        const makegame::TGround* Ground = nullptr;
        bool IsLand = false, IsNamed = true, HasTown = false;
        TPoints Outline;
        TPoint Min, Max, Middle, Town;
        TPoint Hazard;              ///< where the game puts the sign of a storm
        TPoints Springs;            ///< where a brook may rise
        makegame::TNamePlace Place; ///< of the name
        TPoints NameLine;
        int Home = -1; ///< in the list of nations
    };
    struct TBorder {
        const TRegion *A, *B;
        TPoints Line;
        TPoint Min, Max;

        bool IsCoast() const { return A->IsLand != B->IsLand; }
    };

    int Width = 0, Height = 0;
    std::vector<std::string> Title;     ///< three lines, the name of the map alone, or none
    std::vector<TColour> Homes;         ///< the colours of the nations that have land
    std::vector<TColour> HomesFromAfar; ///< and on the small maps
    std::vector<TRegion> Regions;
    std::vector<TBorder> Borders;
    std::vector<TPoints> Tracks;
    struct TRiver {
        const TRegion* Region;
        TPoints Line; ///< its middle, from the head to the mouth
    };
    std::vector<TRiver> Rivers;

    TAtlas() = default;
    TAtlas(const TAtlas&) = delete; ///< borders and rivers point at their regions
    TAtlas(TAtlas&&) = default;
};

/// All that is worked out once for both seasons.
class TSheet {
public:
    explicit TSheet(const TAtlas& atlas);
    ~TSheet();

    TPicture Paint(Season season) const;

private:
    struct TParts;
    std::unique_ptr<TParts> Parts;
};

} // namespace paint
