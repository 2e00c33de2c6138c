// The page about recruits and replacements for games in which each arm has one pool of replacements.
#pragma once

#include "windows/nation/UProductionPage.h"

class TGUIReinforceReplace final : public TProductionPage {
public:
    TGUIReinforceReplace() : TProductionPage("GUIReinforceReplace", "GUIMilitaryProduction") {}

protected:
    void Init() override;
    void Fill() override;
    void BindReplacement(TZekGraphicButton& cell, const std::string& nation, int family) override;

private:
    void FillReplacements();
    void FillSwitches() const;

    bool FiveAtOnce = false;
};
