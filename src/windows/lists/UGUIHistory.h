// The page of the ledger that shows a figure of a nation over the last ten turns.
#pragma once

#include "windows/lists/ULedgerPage.h"

class TGUIHistory final : public TLedgerPage {
public:
    TGUIHistory();
    /// The chosen figure stays; the nation is the player's again.
    void OnOpen() override;
    void Reset() override;

protected:
    void Fill() override;

private:
    const TFaction& GetNation() const;
    void FillBars(const TFaction& nation) const;
    void FillFlags();
    int GetValue(const TFaction& nation, int turn) const;

    int NationUID = NoUID, Figure;
    std::vector<int> Places; ///< of the bars, from the left
};
