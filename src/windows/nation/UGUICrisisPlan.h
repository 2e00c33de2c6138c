// What the player's diplomats will do in a crisis: the cards that he has, and those that he chose, in order.
#pragma once

#include "factions/diplomacy/UDiplomacyTypes.h"
#include "windows/lists/ULedgerPage.h"

class TDiploObject;
class TDiplomacyDef;

class TGUICrisisPlan final : public TLedgerPage {
public:
    TGUICrisisPlan() : TLedgerPage("GUICrisisPlan") {}

    void Reset() override;

protected:
    /// From the message that was opened last.
    void Init() override;
    void Fill() override;

private:
    const TDiploObject* FindCrisis();
    void ShowCrisis(const TDiploObject& crisis);
    void ReadOrders(const TDiploObject& crisis);
    void BindOrders();
    void ShowCard(std::string_view place, int number, int card, std::function<void()> action);

    int GetMostMoves() const;
    void Choose(int card);
    void TakeAdvice(int strategy);
    void FreeEmptyPlaces();
    void GiveOrders();
    /// After a change that the diplomats have not been told of.
    void Change();

    int InitiatorUID = NoUID; ///< NoUID: there is no crisis to plan
    CrisisRole Role = CrisisRole::MainParty;
    std::vector<int> Cards, Chosen; ///< UIDs of diplomatic options
    bool AreOrdersGiven = true;
};
