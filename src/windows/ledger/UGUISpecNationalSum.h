// The page of the ledger about the nation: its rulers, its character, its missions and the policies of its government.
#pragma once

#include "windows/ledger/ULedgerPage.h"

class TGUISpecNationalSum final : public TLedgerPage {
public:
    TGUISpecNationalSum() : TLedgerPage("GUINationalSum") {}

protected:
    void Init() override;
    void Fill() override;

private:
    void FillRulers() const;
    void FillMissions();
    void FillAttributes() const;

    static constexpr TOptionRow Policies{"img_Faction_opt", "btnFacOptLeft", "btnFacOptRight"};
};
