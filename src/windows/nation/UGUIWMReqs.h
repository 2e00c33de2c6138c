// What is decided for each area of the world: its most valuable region stands for it.
#pragma once

#include "windows/ledger/ULedgerPage.h"
#include "windows/nation/UMapShapes.h"

class TArea;

class TGUIWMReqs final : public TLedgerPage {
public:
    TGUIWMReqs() : TLedgerPage("GUIWMReqs") {}

    /// The areas stay until the next game.
    void OnClose() override { Pointed = Chosen = nullptr; }
    void Reset() override;

protected:
    void Init() override;
    void Fill() override;

private:
    /// The outline of an area, and the sign of its decision.
    struct TPlace {
        const TArea* Area = nullptr;
        TZekGraphicButton *Outline = nullptr, *Sign = nullptr;
        TZekImage* Border = nullptr;
    };
    TPlace MakePlace(std::size_t index);
    void ShowArea(TPlace& place, const TArea& area);
    void ShowSign(const TPlace& place) const;
    void ShowTints();
    void ShowRing(const TArea* told);
    void FillTexts();
    /// A decision that can be taken, with its price and what it brings.
    struct TChoice {
        int UID;
        std::string Text;
        int Height; ///< of its entry
    };
    TChoice DescribeChoice(int region, int uid, int mostHeight) const;
    void ShowChoices(const TArea* area, int region, const std::vector<int>& decisions, int top);
    void MoveChoice(int place, int top) const;
    void ShowChoice(int place, const TArea* area, int region, const TChoice* choice);
    void ClickArea(const TArea& area);
    void TakeNextDecision(const TArea& area);
    /// `choose` is asked when the price of the one before can be spent again. NoUID leaves the area alone.
    void Order(const TArea& area, const std::function<int(int region, int before)>& choose);
    const TArea* FindHome() const;

    std::vector<TPlace> Places; ///< used again by the next game
    THeldLandLayer Land;
    TGoldenRing Ring;                                  ///< round the area that the texts are about
    const TArea *Pointed = nullptr, *Chosen = nullptr; ///< the chosen one is told about while the mouse is elsewhere
};
