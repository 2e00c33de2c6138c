// What the war ministry has in hand: units in training or on the slips, replacements, and its options.
#pragma once

#include "windows/lists/ULedgerPage.h"

class TSubUnit;
class TUnit;

class TGUIMilitaryProduction final : public TLedgerPage {
public:
    TGUIMilitaryProduction() : TLedgerPage("GUIMilitaryProduction") {}

    void Reset() override;

protected:
    void Init() override;
    void Fill() override;

private:
    /// In the order of the cards, with gaps where a row ends early.
    std::vector<const TUnit*> ListCards() const;
    void FillCard(int row, int column, const TUnit* unit);
    void FillDetails();
    void ShowElement(int place, const TSubUnit* element) const;

    void FillNations();
    void FillReplacements(const std::string& nation);
    void ClearReplacement(int place) const;
    void ShowReplacement(int place, const std::string& nation, int family);
    void OrderReplacement(const std::string& nation, int family, int change);

    int CardRows = 0, CardColumns = 0, NationPlaces = 0, ReplacementPlaces = 0;
    int FirstNation = 0;
    std::string Nation;      ///< whose replacements are shown
    int SelectedUID = NoUID; ///< a recruit; he can be dismissed while the window is closed
};
