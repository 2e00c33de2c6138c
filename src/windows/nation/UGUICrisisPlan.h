// What the player's diplomats will do in a crisis: the cards that he has, those that he chose, in order, and what they
// would come to.
#pragma once

#include "factions/diplomacy/UCrisisHands.h"
#include "windows/ledger/ULedgerPage.h"

class TDiploObject;

class TGUICrisisPlan final : public TLedgerPage {
public:
    TGUICrisisPlan() : TLedgerPage("GUICrisisPlan") {}

    void Reset() override;
    /// What lies on the table becomes the player's orders.
    void OnClose() override;

protected:
    /// From the message that was opened last.
    void Init() override;
    void Fill() override;

private:
    /// The one that the player takes part in; nothing when there is none.
    const TDiploObject* FindCrisis();
    const TDiploObject* GetCrisis() const;

    void ShowCrisis(const TDiploObject& crisis) const;
    void ReadOrders(const TDiploObject& crisis);
    void BindOrders();
    void BindAdvice(const TDiploObject& crisis);

    void FillCards();
    struct TSpacing {
        int Columns, Step, TextWidth, NameHeight;
        std::string_view NameFont, TextFont;
    };
    static constexpr int FewCards = 6;
    TSpacing GetSpacing() const;
    /// The room of a card with its text.
    TRect GetCell(int place) const;
    void PlaceCard(int place) const;
    void PlaceLesson(int cards) const;
    void ShowCard(std::string_view place, int number, int card, std::function<void()> action);
    /// What may come of the chosen moves; none without a move.
    using TGames = std::vector<TCrisisRounds>;
    void FillFigures(const TDiploObject& crisis, const TGames& games) const;
    std::string TellOfMoves(const TDiploObject* crisis, const TGames& games) const;
    void AlignFigures() const;
    void ShowOrders(TZekGraphicButton& button) const;
    TCrisisRounds Foresee(const TDiploObject& crisis) const;
    TCrisisHand GetMoves() const;

    int GetMostMoves() const { return AgendaSize(Role); }
    void Choose(int card);
    void TakeAdvice(int strategy);
    void FreeEmptyPlaces();
    void GiveOrders();
    /// After a change that the diplomats have not been told of.
    void Change();

    int InitiatorUID = NoUID; ///< NoUID: there is no crisis to plan
    CrisisRole Role = CrisisRole::MainParty;
    int Side = CrisisSide::Initiator; ///< whose figures are shown; a friend sees those of the nation that began
    std::vector<int> Cards, Chosen;   ///< UIDs of diplomatic options
    int FirstCard = 0;                ///< the first that is shown
    bool AreOrdersGiven = true;
};
