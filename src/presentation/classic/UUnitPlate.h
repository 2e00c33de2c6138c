// The plate of a unit in the panels of the classic interface: a card that can be picked and dragged.
#pragma once

#include "presentation/classic/UPanelView.h"

class TUnit;
class TUnitDef;

struct TUIUnitInfos {
    const TPanelView& Panel; ///< STACKWIN, whose places lay the plate out
    const TUnit& Unit;
    int Index = 0; ///< in its group
    TPoint Place;  ///< from the panel's corner
    bool MayBeDouble = false;
};
void ExportUnit(const TUIUnitInfos& plate);

/// The small plate of a unit that has been combined into another.
void ExportCombinedUnit(const TPanelView& panel, TPoint place, const TUnitDef& def, std::string_view name);
