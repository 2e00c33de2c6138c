// The page of the ledger that lists the player's forces.
#pragma once

#include "windows/ledger/UGUIRoster.h"

class TGUIForcesList final : public TGUIRoster {
public:
    TGUIForcesList() : TGUIRoster("GUIForcesList", "strGUIFL_") {}

protected:
    void Init() override;
    void CollectRows() override;
    std::string GetNationTags() const override;
    std::string DescribeLeaders(const TSubUnit& commander, const TTableRow& row) const override;

private:
    bool IsHidden(const TGroup& group) const;
};
