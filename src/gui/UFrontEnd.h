// The panels of the classic interface: a picture with fixed places for rows, buttons, pictures and texts.
#pragma once

#include "drawing/UThing.h"
#include "gui/UButtonDef.h"

/// UIDs of the panels, by the names of their files: FrontEndUID("MAINMAP"). NoUID until the panel is loaded. Windows of
/// widgets that took a panel's place have its name too.
int FrontEndUID(std::string_view name);
constexpr bool IsFrontEndUID(int uid) {
    return uid >= 50001 && uid <= 51000;
}

class TFrontEndDef final : public TFrontEndLayout {
public:
    int UID = NoUID, ParentUID = NoUID;
    std::string Name, Bitmap, DragDrop, Anchor, GameState;
    int X = 0, Y = 0, Z = 0;            ///< Z is its level
    int Zoom = NaturalSize;             ///< in the middle of large screens it grows; X and Y count before that
    int FoldedBy = 0;                   ///< so many pixels of it have been moved out of the window
    int Capacity = 0, BaseCapacity = 0; ///< rows shown
    int Opacity = 255, MulScrollAmount = 1;
    bool CanBeMoved = false;
    bool Visible = false;
    int ScrollPos = 0, ItemCount = 0;
    /// What to reopen when it closes, and the command that opened it.
    int ReturnUID = NoUID;
    std::string ReturnAction = std::string(NoAction);

    TListCoo ElementCoords, ButtonCoords, SlaveCoords, VariousCoords;
    std::vector<int> ButtonUIDs; ///< one for each button place; NoUID without a button
    Lines SlaveImages, StrParams;
    std::vector<int> Params;

    /// Nothing, and a line in the log, outside the list.
    const TCoo* GetCooElt(int index) const;
    const TCoo* GetCooBtn(int index) const;
    int GetParam(int index, bool log = true) const;
    std::string GetStrParam(int index) const;
    void GetVariousCoo(int index, int& x, int& y) const override;
    int GetWidth() const override;
    int GetHeight() const;
    void SetScrollPos(int row) { ScrollPos = row; }
    void SetReturnTarget(int uid, std::string_view action);
};

class TFrontEnd {
public:
    /// All panels, and the widgets of all windows. The buttons are loaded before.
    void Load(std::string_view folder, int screenWidth, int screenHeight);
    void Clear();

    TFrontEndDef* GetFEDByUID(int uid, bool log = true) const;
    /// The same by the name of its file: "MESSAGES".
    TFrontEndDef* GetFED(std::string_view name, bool log = true) const;
    /// Its thing in this frame.
    TFrontEndElt* GetFEEByUID(int uid, bool quiet = false) const;
    bool BindFrontEndVariable(std::string_view name, int uid);
    static int GetUIDByName(std::string_view name);
    void ResetScrollPositions();
    /// Panels and windows with a list.
    bool CanScrollUp(int uid) const;
    bool CanScrollDown(int uid) const;

    int HoveredFrontEnd = NoUID; ///< under the mouse
    std::string MapTexture = std::string(NoPicture), MenuBackTexture = std::string(NoPicture);
    struct MinimapPlace {
        int ButtonUID = NoUID, X = 0, Y = 0, Width = 0, Height = 0;
    } Minimap; ///< where its picture is on the screen
    std::array<std::vector<int>, 13> AnimalRegionLists;
    TListThings* Things = nullptr; ///< of the frame that is being made

    auto begin() const { return Items.begin(); }
    auto end() const { return Items.end(); }

private:
    void Take(std::unique_ptr<TFrontEndDef> panel);
    void BindButtons(TFrontEndDef& panel);
    void ReadAnimalRegions();

    std::vector<std::unique_ptr<TFrontEndDef>> Items;
};

extern TFrontEnd FrontEnds;
