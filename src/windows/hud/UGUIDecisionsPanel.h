// The regional decisions that the player can take by dragging them onto the map.
#pragma once

#include "windows/hud/UCardPanel.h"

class TRgnDecisionDef;

class TGUIDecisionsPanel final : public TCardPanel {
public:
    TGUIDecisionsPanel() : TCardPanel("GUIDecisionsPanel", "Decision", {"imgRGDback_FP", "lbRGD_FP"}) {}

protected:
    void Init() override;
    void Fill() override;

private:
    std::vector<const TRgnDecisionDef*> ListDecisions();
    void FillCard(int place, const TRgnDecisionDef& decision);
    void Select(const TRgnDecisionDef& decision);

    int Filter = 0;                             ///< the chosen button of the menu
    std::vector<const TRgnDecisionDef*> Listed; ///< since the panel was opened
};
