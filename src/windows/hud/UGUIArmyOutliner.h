// The nation's armies beside the map: a click leads to them, and to the corps that they command.
#pragma once

#include "commands/states/UWindow.h"

class TGroup;

class TGUIArmyOutliner final : public TGUIWindow {
public:
    TGUIArmyOutliner() : TGUIWindow("GUIArmyOutliner") {}

    /// The places that the player has chosen are kept until the next turn.
    void OnClose() override {}
    /// A new turn, or another game: all armies find their places anew.
    void Reset() override { Rows.clear(); }

protected:
    void Fill() override;

private:
    enum class Place { New, Expanded, Reduced, Hidden };
    struct TRow {
        int GroupUID;
        Place Shown = Place::New;
    };

    TZekGraphicButton* Button(std::string_view family, int plate) const;
    void CollectRows();
    void FitHeight();
    std::vector<TRow*> ListRows(Place place);
    bool HasRoomForCorps();
    void MoveTo(int line, int plate, std::initializer_list<std::string_view> families) const;
    void FillPanel(int lines) const;
    void PlaceRows(int reduced);
    int Count(Place place) const;
    int CountPlates(std::string_view family) const;
    int CountCorps(const TGroup& army) const;
    void ClearPlate(int plate) const;
    void FillExpanded(int plate, TRow& row);
    int FillCorps(int plate, const TGroup& army, int line, bool named);
    void NameCorps(int plate, int corps, const TGroup& group, int top) const;
    void FillReduced(int plate, TRow& row, bool canExpand);
    void SetFolding(TZekGraphicButton* button, TRow& row, bool isExpanded);
    void MoveRow(int groupUID);
    void LeadTo(TZekGraphicButton& button, const TGroup& group);

    std::vector<TRow> Rows;
    int Expanded = 0; ///< plates that there is room for
};
