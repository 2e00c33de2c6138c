// What the war ministry has in hand: units in training or on the slips, replacements, and its options.
#pragma once

#include "windows/nation/UProductionPage.h"

class TGUIMilitaryProduction final : public TProductionPage {
public:
    TGUIMilitaryProduction() : TProductionPage("GUIMilitaryProduction", "GUIReinforceReplace") {}

protected:
    void Init() override;
    void Fill() override;
    void BindReplacement(TZekGraphicButton& cell, const std::string& nation, int family) override;

private:
    /// In the order of the cards, with gaps where a row ends early.
    std::vector<TCard> ListCards() const;
    void FillReplacements();
};
