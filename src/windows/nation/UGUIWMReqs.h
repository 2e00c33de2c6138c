// What is decided for each area of the world: its most valuable region stands for it.
#pragma once

#include "windows/lists/ULedgerPage.h"

class TArea;
struct TTakenDecision;

class TGUIWMReqs final : public TLedgerPage {
public:
    TGUIWMReqs() : TLedgerPage("GUIWMReqs") {}

    /// The areas stay until the next game.
    void OnClose() override { Pointed = nullptr; }
    void Reset() override;

protected:
    void Init() override;
    void Fill() override;

private:
    /// The outline of an area, and the sign of its decision.
    struct TPlace {
        const TArea* Area = nullptr;
        TZekGraphicButton *Outline = nullptr, *Sign = nullptr;
    };
    TPlace MakePlace(std::size_t index);
    void ShowArea(TPlace& place, const TArea& area);
    void ShowSign(const TPlace& place) const;
    void FillTexts() const;
    void TakeNextDecision(const TArea& area);

    std::vector<TPlace> Places; ///< used again by the next game
    const TArea* Pointed = nullptr;
};
