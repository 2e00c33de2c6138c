// What a combined unit is made of, while the mouse is on its staff sign.
#pragma once

#include "commands/states/UWindow.h"

class TSubUnit;
class TUnit;
class TUnitDef;

class TGUICombiUnits final : public TGUIWindow {
public:
    TGUICombiUnits() : TGUIWindow("GUICombiUnits") {}

    void ShowUnit(const TUnit& unit);

protected:
    void Fill() override;

private:
    void ClearPlates() const;
    void FitWindow(int plates) const;
    void FillPlate(int plate, std::string_view name, const TUnitDef& def) const;
    /// The power and condition of the elements that belong to it.
    void FillFigures(int plate, const std::vector<const TSubUnit*>& elements) const;

    const int LeftOfForm = Root->Left; ///< where the window stands unless it is too wide
    const TUnit* Unit = nullptr;       ///< only while its plates are filled
};
