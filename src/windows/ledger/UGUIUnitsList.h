// The page of the ledger that lists the player's units.
#pragma once

#include "windows/ledger/UGUIRoster.h"

class TUnit;

class TGUIUnitsList final : public TGUIRoster {
public:
    TGUIUnitsList() : TGUIRoster("GUIUnitsList", "strGUI_UL_") {}

protected:
    void Init() override;
    void CollectRows() override;
    std::string GetNationTags() const override;
    std::string DescribeLeaders(const TSubUnit& leader, const TTableRow& row) const override;
    bool HasPromotableLeader(const TTableRow& row) const override;

private:
    bool IsHidden(const TUnit& unit, const TGroup& group) const;
    std::string GetShownName(const TUnit& unit) const;
};
