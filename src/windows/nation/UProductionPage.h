// What the two pages about recruits and replacements share.
#pragma once

#include "windows/ledger/ULedgerPage.h"

class TSubUnit;
class TUnit;

class TProductionPage : public TLedgerPage {
public:
    void Reset() override;

protected:
    /// Both pages belong to the same state, and only one of them shows.
    TProductionPage(std::string_view form, std::string_view hiddenForm);

    void Init() override;

    /// A unit in training or on the slips, or what is said of the units that follow. Neither leaves a gap.
    struct TCard {
        const TUnit* Unit = nullptr;
        std::string Text{};
    };
    void FillCards(const std::vector<TCard>& cards);
    /// Large units take two places beside each other.
    void AddCard(std::vector<TCard>& cards, const TUnit& unit) const;
    /// Of the chosen card.
    void FillDetails();
    /// The flags of those whose replacements can be ordered.
    void FillNations();

    /// What its troops in the field lack.
    static int GetMissingHits(const std::string& nation, int family);
    void ShowReplacement(int place, const std::string& nation, int family);
    void ClearReplacement(int place) const;
    virtual void BindReplacement(TZekGraphicButton& cell, const std::string& nation, int family) = 0;
    /// As many as there is room for; below 0 that many orders are taken back.
    void OrderReplacement(const std::string& nation, int family, int change);

    int CardRows = 0, CardColumns = 0, NationPlaces = 0, ReplacementPlaces = 0;
    int FirstNation = 0;
    Lines ShownNations;      ///< their tags
    std::string Nation;      ///< the chosen one
    int SelectedUID = NoUID; ///< a recruit; he can be dismissed while the window is closed

private:
    void FillCard(int place, const TCard& card);
    void ShowMeans(bool shown) const;
    void ShowElement(int place, const TSubUnit* element) const;
};
