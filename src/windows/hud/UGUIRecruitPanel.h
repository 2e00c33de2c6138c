// The units that the player can raise: he drags them onto the map, or has them gather at a place.
#pragma once

#include "presentation/parts/URecruits.h"
#include "windows/hud/UCardPanel.h"

class TGUIRecruitPanel final : public TCardPanel {
public:
    TGUIRecruitPanel();

    /// Where new units can gather, in the order of their numbers; nothing when all names stand beside these.
    std::vector<int> ListUnnamedPlaces() const;

protected:
    void Init() override;
    void Fill() override;

private:
    void ForgetOldChoices();
    void FillCard(int place, const TRecruit& recruit);
    void ClickUnit(int unitDefUID);

    // --- Filters: by the kind of troops, and by nation or theater
    void BindFilters();
    const TTroopFilter& GetTroopFilter(int kind) const;
    void FillFilterMenus(const std::vector<TRecruit>& recruits);
    void NameFilters() const;
    std::vector<std::string> GetOrigins(const TUnitDef& def) const;
    std::string DescribeOrigin(const std::string& origin) const;
    bool Passes(const TUnitDef& def) const;

    // --- Places where new units gather
    void FillRallyPoints();
    bool IsChosenRally(int index) const;
    int GetRallyStep() const;
    int GetEndOfRallies() const;
    void ShowRallyPlaces() const;
    void ChooseRallyPoint(int index);
    void UpdateOrderHint() const;
    void OrderSelected();

    std::string Game; ///< for which the filters were chosen
    bool ByNation = false;
    int Kind = 0;       ///< the chosen button of the first menu
    std::string Origin; ///< a nation's tag or a theater's UID; empty: all
    std::vector<int> RallyRegions;
    int GathersIn = NoUID; ///< one of them: where the player wants all that he raises in this turn
    int Turn = 0;
    int LastClicked = NoUID;
    bool HasNoneLeft = false; ///< the last of the chosen kind has been raised, and no other is chosen yet
};
