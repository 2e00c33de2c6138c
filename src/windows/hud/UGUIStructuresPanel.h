// What stands in the region that the player looks at, whoever owns it.
#pragma once

#include "windows/hud/UCardPanel.h"

class TStructure;
class TStructureList;

class TGUIStructuresPanel final : public TCardPanel {
public:
    TGUIStructuresPanel() : TCardPanel("GUIStructuresPanel", "Structure") {}

    /// Brings the region into view.
    void OnOpen() override;

protected:
    void Fill() override;

private:
    void FillCard(int place, TStructure& structure, bool isFirst, bool isTold);
    const TStructure* FindTold(const TStructureList& structures) const;

    int Told = NoUID; ///< the one that the mouse pointed at last
};
