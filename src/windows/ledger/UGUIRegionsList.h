// The page of the ledger that lists the player's regions.
#pragma once

#include "windows/ledger/UGUITable.h"

class TRegion;

class TGUIRegionsList final : public TGUITable {
public:
    TGUIRegionsList();

protected:
    void Init() override;
    std::string GetRemark() const override;
    void CollectRows() override;
    void ShowRow(const std::string& place, const TTableRow& row) override;

private:
    bool IsHidden(const TRegion& region) const;
    void TakeRegion(TTableRow& row, const TRegion& region) const;
    bool ShowsOnlyAmmo() const { return Root->GetStorageValue(5) == "1"; }

    std::string NameFontID; ///< of our own regions
};
