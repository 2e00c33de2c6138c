// A window: the root of its widgets.
#pragma once

#include "foundation/lists/ULists.h"
#include "gui/UZekDxComponents.h"

class TZekMainForm : public TZekDxComponent {
public:
    TZekMainForm() { Form = this; }

    int UID = NoUID;
    int GameState = stNone; ///< the window is shown while it is open
    int HoverTag = -1;      ///< the tag of the button under the mouse in this frame

    // --- A list in the window. Its scroll bar and the wheel change the position and raise the events.
    int ScrollPos = 0, RowCount = 0, VisibleRows = 0;
    TWidgetEvent OnScrollUp, OnScrollDown, OnUpdate;
    /// The caller keeps it within 0 .. RowCount - VisibleRows.
    void SetScrollPos(int row) { ScrollPos = row; }

    std::string BackImage = std::string(NoPicture);
    std::string CurrentPicture; ///< the one shown last; a form is as large as its picture
    /// Leaves out the rows of a list that has no more to show. What stands below them moves up.
    void SetFold(TFold fold);
    /// Takes the size of the picture for this width of the screen: the next frame does, and who lays out before it.
    void FitPicture();
    const TFold& GetFold() const { return Fold; }
    int OffsetX = 0, OffsetY = 0;
    int DragShiftX = 0, DragShiftY = 0;
    TIntList LinkedForms; ///< UIDs of those that move along
    /// When set, widgets with an anchor on the right or below keep their distance to that edge if the form grows.
    int DesignWidth = 0, DesignHeight = 0;
    /// Windows in the middle of the screen grow with it; panels at its edges do not.
    int GetWindowZoom() const;

    /// A coloured box in place of the picture.
    bool PlainBox = false;
    TColor BoxRim = 0, BoxFill = 0;

    /// What the window object keeps in the file: `index` from 1 to 16.
    const std::string& GetStorageValue(int index) const { return StorageValues.at(index - 1); }
    /// A "|"-separated field of it, from 1; 0 when it is no number.
    int GetStorageInt(int index, int field = 1) const { return GetIntField(GetStorageValue(index), field); }

    /// By name. Those that a handler adds come to them with the next frame.
    const std::vector<TZekDxComponent*>& GetWidgets() const { return Items; }

    void ReadKey(std::string_view key, std::string_view value) override;
    /// Keys of the block that ends the form's description.
    void ReadDataKey(std::string_view key, std::string_view value);

protected:
    void Export(TListThings& list) override;

private:
    friend class TZekDxComponentList;
    bool GrowsWithScreen = false;
    void AddWidget(TZekDxComponent& widget);
    std::string_view ChoosePicture() const;
    void TakePicture(std::string_view picture);

    TFold Fold;
    std::vector<TZekDxComponent*> Items;   ///< by name
    std::array<std::string, 6> BackImages; ///< for 1024, 1280, 1366, 1440, 1600 and 1920 pixels and up
    std::array<std::string, 16> StorageValues;
};
