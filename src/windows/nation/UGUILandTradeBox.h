// The market of one trade area: what the nation offers there and what others do, and how much changes hands.
#pragma once

#include "commands/states/UWindow.h"

class TTradeAreaInfo;
struct TEcoResourceInfos;

class TGUILandTradeBox final : public TGUIWindow {
public:
    TGUILandTradeBox() : TGUIWindow("GUILandTradeBox") {}

    /// With the market of the region under the mouse.
    void OnOpen() override;
    void Reset() override;
    /// With that of our capital, where our stocks are sold.
    static void OpenAtHome();

protected:
    void Init() override;
    void Fill() override;

private:
    struct TOffer;
    struct TOrder {
        int MerchUID, Offered;
        bool IsSale;
    };

    std::vector<TOffer> ListOffers(const TTradeAreaInfo& market) const;
    void FillHead(const TTradeAreaInfo& market) const;
    void FillHeads(const std::vector<TOffer>& offers) const;
    void FoldEmptyRows(int offers) const;
    void FillOrders(const TTradeAreaInfo& market, const std::vector<TOffer>& offers) const;
    void FillNations(const TTradeAreaInfo& market) const;
    void FillJumps(const TTradeAreaInfo& market);
    void ClearRow(int row) const;
    void FillRow(int row, const TOffer& offer);
    std::string DescribeWay(const TOffer& offer, const TEcoResourceInfos* deal) const;
    void ShowUse(int row, const TOffer& offer, const TEcoResourceInfos* deal) const;
    void ShowDeal(int row, const TOffer& offer, const TEcoResourceInfos* deal);
    void ShowGood(int row, const TOffer& offer, const TEcoResourceInfos* deal);
    /// Grey where a click would change nothing.
    void BindAmounts(int row, const TOffer& offer, int agreed);

    TEcoResourceInfos* FindDeal(int merchUID, bool isOwn) const;
    void ChangeAmount(const TOrder& order, int amount);
    /// Once, or until it is called off.
    void SwitchDuration(int merchUID, bool isOwn);
    void SwitchHighPrice(int merchUID);

    int AreaUID = NoUID;
    bool CanTrade = false, HasBuyers = false;
};
