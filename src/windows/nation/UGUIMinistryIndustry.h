// The page of the ledger about industry: what becomes of each good, taxes, conversions, and the switch of the
// factories.
#pragma once

#include "factions/UFaction.h"
#include "windows/ledger/ULedgerPage.h"
#include "windows/nation/UGoodsPages.h"
#include "world/structures/UStructures.h"

#include <map>

class TMerchandise;

class TGUIMinistryIndustry final : public TLedgerPage {
public:
    TGUIMinistryIndustry() : TLedgerPage("GUIMinistryIndustry") {}

protected:
    void Init() override;
    void Fill() override;

private:
    struct TFigures;

    static std::vector<const TMerchandise*> ListGoods(GoodsPage page, const TFigures& figures);
    void FillTable(const TFigures& figures);
    void WriteFigureOf(int row, std::string_view cell, int slot, std::string_view picture,
                       const std::string& text) const;
    void ClearGood(int row) const;
    void ShowGood(int row, const TMerchandise& good, const TFigures& figures);
    void BindOrders(int row, const TMerchandise& good);
    void SwitchSites(int merchUID, Activate activate);
    void ReleaseToPeople(int merchUID, int change);

    void BindTrack(std::string_view name, std::function<void(int value)> action);
    void FillTrades();
    void FillTaxes();
    void FillSwitches();
    /// After an order: this window, and those that show the same stocks.
    void Refresh(std::string_view sound);

    std::map<int, int> FirstGood; ///< of each page
    TDoubleList Released;         ///< merchandise UID -> percent of the stock that the people may buy
    bool Filling = false;         ///< setting a bar to what the game says is no order
};
