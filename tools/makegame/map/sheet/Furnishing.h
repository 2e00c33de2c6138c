// What fills the open sea: the compass rose, the title and two ships. Each stands where the map leaves room for it.
#pragma once

#include "makegame/map/sheet/Washes.h"

#include <optional>

namespace paint {

class TFurnishing {
public:
    TFurnishing(const TAtlas& atlas, const TWashes& washes);

    void Draw(TPen& pen) const;
    /// Where the rays of the sea meet.
    TPoint RoseMiddle() const;

private:
    std::optional<TPoint> FindRoom(TPoint wanted, TPoint half, const TWashes& washes);
    void DrawRose(TPen& pen, TPoint middle) const;
    void DrawTitle(TPen& pen, TPoint middle) const;

    const TAtlas& Atlas;
    struct TBox {
        TPoint Min, Max;
    };
    std::vector<TBox> Taken;
    std::optional<TPoint> Rose, Title, Frigate, Ironclad;
};

} // namespace paint
