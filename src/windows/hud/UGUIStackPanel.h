// The panel of the selected force: its units, its posture and orders, and the other forces in the region.
#pragma once

#include "commands/states/UWindow.h"

class TGroup;
class TUnit;

class TGUIStackPanel final : public TGUIWindow {
public:
    TGUIStackPanel();

    void OnOpen() override;
    void Reset() override;
    void OnFrame() override;
    /// Frames the selected units.
    void UpdateSelectors();

protected:
    void Init() override;
    void Fill() override;

private:
    TZekGraphicButton* Button(std::string_view family, int index) const;
    void BindCommands();
    void SpreadOrders(int plates);
    int GetFreeRoom(int plates) const;
    int CountPlates() const;
    void PlaceRightArrows() const;
    void PlaceHead(std::string_view head, std::string_view buttons) const;
    void PlaceWord(std::string_view label, TZekGraphicButton& button, int room) const;
    void UpdateTitle(const TGroup& group) const;
    void UpdateArrows() const;
    void UpdateTabs(const TGroup& group);
    TColor GetTabColor(int number) const;
    void FillTab(TZekGraphicButton& tab, TZekLabel& label, const TGroup& force, bool isShown, int without);

    // --- The plates of the units: windows/hud/UGUIStackPanel_Plates.cpp
    std::vector<TZekDxComponent*> ListParts(int plate) const;
    void ClearPlates() const;
    TWidgetEvent MakeUnitEvent(const TUnit& unit, std::function<void(TUnit&)> action);
    void FillPlate(int plate, const TUnit& unit);
    void FillName(int plate, const TUnit& unit) const;
    void FillGauges(int plate, const TUnit& unit);
    void FillSign(int plate, const TUnit& unit);
    void FillExperience(int plate, const TUnit& unit) const;
    void FillAbilities(int plate, const TUnit& unit) const;
    void FillPower(int plate, const TUnit& unit);
    void FillLock(int plate, const TUnit& unit) const;
    void SetPart(std::string_view family, int plate, std::string_view picture, const TUnit& unit);
    void PickUnit(TUnit& unit);
    void MarkDescribed(int unitUID);
    void StepThroughElements(TUnit& unit, bool opens);

    // --- Posture, engagement and special orders: windows/hud/UGUIStackPanel_Orders.cpp
    enum Page { CombatPage, CommandPage, BuildingPage };
    enum Menu { NoMenu, PostureMenu, ROEMenu };
    void BindOrders();
    void LayOutMenus();
    void SpreadPages();
    void ShowWord(std::string_view family, int item, const std::string& word, bool isChosen, bool isAllowed) const;
    void UpdatePosture(const TGroup& group) const;
    void UpdateROE(const TGroup& group) const;
    void ToggleMenu(Menu menu);
    void ShowCommands() const;
    void TurnToPage(Page page);
    void UpdateSpecialOrders(const TGroup& group);

    int VisiblePlates = 0, VisibleTabs = 0;
    int LastTabUID = NoUID; ///< whom the last tab shows of all who have none of their own
    int ShownGroupUID = NoUID;
    int DescribedUID = NoUID; ///< the unit whose parts are listed
    bool HasWords = false;    ///< beside the postures and engagements
    int RoomOfWords = 0;      ///< that the buttons have made for them
    int RoomOfPages[3] = {};  ///< that each page of special orders has made for its own
    bool IsSunk = false;
    bool ShowsStrengths = false; ///< in place of names, while the mouse is on the number of a plate
    TColor TitleColor;

    Page OrderPage = CombatPage;
    bool OrdersShown = false;
    int FirstOrder = 0;     ///< the leftmost button that is in use
    Menu OpenMenu = NoMenu; ///< unless they all lie open
    std::vector<int> ROEPlaces;
};
