// The page of the ledger that tells how the scenario came about.
#pragma once

#include "windows/ledger/ULedgerPage.h"

class TGUIBackground final : public TLedgerPage {
public:
    TGUIBackground() : TLedgerPage("GUIBackground") {}

protected:
    void Fill() override;

private:
    void StackParts();
    void NameNations() const;

    std::string FormFont; ///< of the story, unless it is long
};
