// A panel below the map with a row of cards, as those of units, structures and decisions. Its widgets are named after
// the thing on its cards: btnUnit0, btnUnitPlate0 and lbUnit0, on btnBack0 and under imgSelector00.
#pragma once

#include "commands/states/UWindow.h"

class TCardPanel : public TGUIWindow {
protected:
    /// `ownParts` are the families of widgets that only this panel has on its cards.
    TCardPanel(std::string_view rootName, std::string_view thing, Lines ownParts = {});

    void Init() override;

    struct TCard {
        std::string Picture, Plate, Name, Hint;
        std::string Note; ///< its price, or how far it is
        TColor Back = colWhite;
        bool IsSelected = false;
        bool IsSpent = false; ///< pale: there is none left, and the card only keeps its place
    };
    void ShowCard(int place, const TCard& card, std::function<void()> click);
    /// When the mouse comes to its picture, unless it carries another card over it.
    void OnHover(int place, std::function<void()> choose);
    /// In place of its plain hint, for one that takes long to work out.
    void SetLateHint(int place, const std::function<std::string()>& write) const;
    /// The player drags it to the map, by whatever part of the card he takes hold of.
    void BindToThing(int place, int uid, std::string_view eltType) const;
    void ClearCard(int place) const;

    TZekGraphicButton* Button(std::string_view family, int index) const;
    TZekGraphicButton* GetPicture(int place) const { return Button("btn" + Thing, place); }
    /// What the chosen one of so many is, if the cards leave room; an empty name clears it. Its story goes first,
    /// with as many sentences as fit; the hint has them all.
    void TellBesideCards(int count, const std::string& name, std::string story, Lines text) const;
    /// "Units (12)".
    void SetTitle(std::string_view label, const std::string& text, int count) const;
    /// Where there are more cards.
    void AllowArrows(int cards) const;

    // --- A menu of filters: a button that unfolds others and looks like the chosen one
    void BindMenu(std::string_view menu, std::string_view family);
    void ShowMenu(std::string_view family, bool shown) const;
    /// The pictures of that name ending in "_off.png", "_hl.png" and "_on.png".
    static void SetLooks(TZekGraphicButton& button, std::string_view picture);
    /// Of the button that unfolds the family: pressed while it is open, and while not all is shown.
    void SetMenuLooks(std::string_view menu, std::string_view family, std::string_view picture, bool isFiltering,
                      std::string_view hint) const;

    /// The selected entry follows when the list scrolls away from it. -1 for an empty list.
    int KeepInView(int entry, int count) const;

    int VisibleCards = 0;

private:
    std::vector<TZekDxComponent*> ListParts(int place) const;
    int GetFirstShown(int count) const;
    void ScrollBy(int cards);

    const std::string Thing;
    const Lines OwnParts;
    Lines Menus; ///< their families; one is open at a time
};
