// A panel of the classic interface in the frame that is being made: where its parts stand, and putting them there.
#pragma once

#include "commands/UPanelSlots.h"
#include "drawing/UPalette.h"
#include "gui/UFrontEnd.h"
#include "gui/UShareBar.h"
#include "presentation/UPoints.h"

#include <optional>

class TPanelView {
public:
    /// Nothing while the panel is closed, or when the game folder has none of that name.
    static std::optional<TPanelView> Find(TListThings& list, std::string_view name);

    TListThings& List;
    TFrontEndElt& Thing;
    TFrontEndDef& Def;

    // --- Places. The panel counts from its corner.
    TPoint Place(int text) const;
    /// Whether the panel's file gives that place.
    bool HasPlace(int text) const;
    /// Of row `slot`; nothing beyond the last.
    std::optional<TPoint> Row(int slot) const;
    /// How many of its rows of plates the panel of a unit's details leaves to be seen, which may stand on its end.
    int CountFreeRows() const;
    TPoint OnScreen(TPoint place) const { return {Thing.X + place.X, Thing.Y + place.Y}; }

    // --- Parts
    /// A picture that the mouse can hit when it has a UID.
    TSlaveThing& AddPicture(std::string_view picture, TPoint at, int uid = NoUID) const;
    TSlaveThing& AddPicture(std::string_view picture, int place, int uid = NoUID) const {
        return AddPicture(picture, Place(place), uid);
    }
    /// A bar, from its corner.
    void AddBoxes(const std::vector<TPaintedBox>& boxes, TPoint at) const;
    void AddText(std::string_view text, std::string_view fontID, TPoint at, TColor color,
                 const TThing::TextLook& look = {}) const {
        Thing.AddFormattedText(text, fontID, at.X, at.Y, color, look);
    }
    /// The name of a button beside it, which can be clicked as well.
    void AddClickedText(std::string_view text, std::string_view fontID, TPoint at, TColor color, int uid) const;
    /// As high as a line of text, and invisible.
    void AddClickedPlace(TPoint at, int width, int uid) const;
    /// Between that place and `width` pixels further right; 0 is the panel's whole width.
    void AddCentredText(std::string_view text, std::string_view fontID, int place, TColor color, int width = 0) const;
    /// Wrapped, one level above the panel.
    TTextBlock AddBlock(const Lines& lines, std::string_view fontID, TPoint at, TColor color, int width) const;
    /// For so many letters, which the panel's file gives.
    int GetLineWidth(int number, std::string_view fontID) const;
    /// Shown while the mouse rests on the part.
    void AddHint(int uid, const Lines& lines) const;
};

/// From the left edge of a picture to where the text begins that stands in its middle.
TPoint ToMiddleOf(std::string_view picture, std::string_view text, std::string_view fontID);

/// Tells the panel how long its list is, and scrolls back into one that has become shorter. Gives the first row in
/// view.
int StartList(TFrontEndDef& panel, int count);

/// A row of a list as a thing of its own, so that a click or a drag knows it. The place counts from the panel's corner.
TGameElt& AddPanelRow(TListThings& list, const TFrontEndElt& panel, const TCoo& place, int uid,
                      std::string_view picture, std::string_view eltType);
