// A panel below the map with a row of plates that can be clicked, and mostly dragged onto the map. Its file says where
// everything stands.
#pragma once

#include "drawing/UThing.h"

class TDoubleList;
class TFrontEndDef;

class TPlateList {
public:
    /// Nothing can be shown while the panel is closed or has no file; that is logged for `operation`.
    TPlateList(TListThings& list, std::string_view panel, const char* operation);
    bool IsShown() const { return Def && Elt; }

    void SetTitle(const std::string& text);
    void SetSign(std::string_view picture);
    /// Where the plates would be.
    void ShowInsteadOfPlates(const std::string& text);

    /// Scrolls back into a list that has become shorter, and calls show(row) for each row in view.
    template <class Show>
    void ShowRows(int count, Show show) {
        for (int row = StartRows(count); row < EndOfRows(); ++row) show(row);
    }

    int CountShown() const;

    struct TPlate {
        std::string_view EltType;
        std::string Picture, Name, NamePlate;
        TColor Back = colWhite;
        bool IsSelected = false;
    };
    TGameElt& AddPlate(int row, const TPlate& plate);
    /// How many there still are.
    void AddCountBadge(TGameElt& plate, int count) const;
    /// On the same small plate.
    void AddFigure(TGameElt& plate, const std::string& text) const;
    /// What it costs, red where the nation lacks it, and how many there still are.
    void AddPrice(TGameElt& plate, const TDoubleList& cost, int count) const;
    /// The same in words, in the middle, where there is room for them.
    void AddPrice(TGameElt& plate, const Lines& price, int count) const;
    bool HasRoomFor(const TGameElt& plate, const Lines& price) const;
    /// Nothing can come of it now.
    void Dim(TGameElt& plate) const;
    static bool IsHovered(int row);

    /// One for each social class: how many people work there, and how many more could.
    struct TStaffLine {
        std::string Used, Free;
        bool IsShort = false;
    };
    static constexpr int NobodyYet = -1;
    void ShowStaff(const std::array<TStaffLine, 6>& lines, int used, int needed);

    /// From the panel's corner, or from that of a plate.
    TPoint GetPlace(int index) const;
    std::string GetText(int index) const;
    TFrontEndElt& GetPanel() const { return *Elt; }

private:
    int StartRows(int count);
    int EndOfRows() const;

    TListThings& List;
    TFrontEndDef* Def = nullptr;
    TFrontEndElt* Elt = nullptr;
    const TFrontEndDef* Layout = nullptr; ///< of all such panels
};
