// What the windows of a battle share: the ground, the leaders and the cards of the plans.
#pragma once

#include "commands/states/UWindow.h"
#include "factions/military/UMilitaryTypes.h"

class TBattlePlanDef;
class TModel;

/// A plan as one side sees it.
struct TPlanCard {
    const TBattlePlanDef* Plan = nullptr; ///< without one it is the enemy's, and unknown
    TColor Rim = colWhite;
    std::string Hint;
    std::function<void()> Action = {};
    std::string Name = {};            ///< what stands on its card, in place of the plan's name
    std::string_view RimPicture = {}; ///< in place of the window's own, which the rim's colour tints
};

class TBattleWindow : public TGUIWindow {
protected:
    using TGUIWindow::TGUIWindow;

    enum class CardSize { Small, Medium };
    enum class CardSide { Left, Right };

    void FillPlace(int region, int weather) const;
    /// False when the window has no such card. "btnOwnBP1" has a rim, "btnOwnBP_back1".
    bool FillPlanCard(std::string_view family, int index, CardSide side, CardSize size, const TPlanCard& card);
    void HidePlanCards(std::string_view family, int first) const;

private:
    void CentrePlace() const;
};

/// Those who fight: no leaders, staff or wagons. Tanks count as mounted too.
void AddToArms(TArmCounts& arms, int family);
/// "12 infantry", "3 cavalry", and the same with signs in place of words.
struct TToldArms {
    Lines Words, Signs;
};
TToldArms TellArms(const TArmCounts& arms);

/// The small picture of its kind, as in the rows of units.
std::string GetSmallPortrait(const TModel& model);
