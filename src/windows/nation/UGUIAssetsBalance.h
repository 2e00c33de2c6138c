// The nation's stocks at a glance: where each is heading, what is lacking, and where it can be bought.
#pragma once

#include "commands/states/UWindow.h"

class TMerchandise;
struct TBalance;

class TGUIAssetsBalance final : public TGUIWindow {
public:
    TGUIAssetsBalance() : TGUIWindow("GUIAssetsBalance") {}

protected:
    void Init() override;
    void Fill() override;

private:
    void FillSummary() const;
    std::vector<const TMerchandise*> SortGoods(const TBalance& withStocks) const;
    void FillHeads(const std::vector<const TMerchandise*>& goods) const;
    void ShowGood(int place, const TMerchandise* good, const TBalance& balance, const TBalance& withStocks);
    void ShowPrice(int place, const TMerchandise* good, int ordered, bool isForSale);
    void Trade(int merchUID, int quantity);

    /// Worked out when the window opens; it would be slow at every click.
    std::string Advice;
    int Places = 0;
    bool IsAnyForSale = false;
};
