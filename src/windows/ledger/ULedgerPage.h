// What all pages of the ledger share: their tabs, and the nations that they compare.
#pragma once

#include "commands/states/UWindow.h"

class TFaction;
class TRegionCmn;

/// A row of buttons for what the nation may do, their names (lbOption1 ...), and the arrows beside them, which lead to
/// the others.
struct TOptionRow {
    std::string_view Buttons = "img_ProdOption"; ///< counted from 1
    std::string_view Back = "btnProdOptionLeft", On = "btnProdOptionRight";
};

class TLedgerPage : public TGUIWindow {
protected:
    /// With the tabs that lead to the other pages.
    explicit TLedgerPage(std::string_view form);

    /// Of families whose names count from 1.
    template <class Widget>
    std::vector<Widget*> FindFamily(std::string_view name) const {
        std::vector<Widget*> family;
        while (auto* widget = Find<Widget>(Concat(name, family.size() + 1), Missing::Ignore)) family.push_back(widget);
        return family;
    }

    /// With the arrow imgSort, if the window has one: its table is sorted by that column, or by none.
    void MarkHead(const TZekDxComponent* head, bool ascending) const;

    /// For a row that shows a part of a list, from `first` on.
    void BindArrows(std::string_view back, std::string_view on, int& first);
    /// With what the nation may do by that actor.
    void FillOptionRow(int actorUID, const TOptionRow& row = {});
    int FirstOption = 0;

    /// The map goes there and the window closes; the force is selected, if it is the player's.
    void GoTo(int regionUID, int groupUID) const;

    /// The level of transport there. A broken railway counts as what it was.
    static int GetNetwork(const TRegionCmn& region);
    /// All but the player's, the strongest first.
    static std::vector<TFaction*> FindOtherNations();
    /// "Empire of Mervanth, relations -20"
    static std::string DescribeRelations(const TFaction& nation);
};
