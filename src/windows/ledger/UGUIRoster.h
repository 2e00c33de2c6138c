// What the lists of forces and of units share: their rows, the flags that pick a nation, and their leaders.
#pragma once

#include "windows/ledger/UGUITable.h"

class TGroup;
class TSubUnit;

/// The columns that the heads in the windows' sources name.
namespace RosterColumn {
enum : int { Nation = 1, Name, RegionName, LeaderName };
enum : int {
    Power = 1,
    Order,
    Region,
    Cohesion = 5,
    Supply,
    Ammo,
    Autonomy,
    Lock,
    Penalty,
    Active,
    Trench,
    Leader,
    LeaderRatings,
    Elements,
    Destination,
    LeadsStack
};
} // namespace RosterColumn

/// From these on the filters count strength and cohesion as high, and turns of supplies.
inline constexpr int HighPercent = 50, HighSupply = 3;
/// Of the force, as its kind or that of its unit needs it: ships more than troops.
bool HasMuchAmmo(const TGroup& group, int kind);

class TGUIRoster : public TGUITable {
protected:
    TGUIRoster(std::string_view form, std::string_view texts) : TGUITable(form, texts) {}

    void Init() override;
    void ForgetOrder() override;
    void ShowRow(const std::string& place, const TTableRow& row) override;
    /// Each followed by "|".
    virtual std::string GetNationTags() const = 0;
    virtual std::string DescribeLeaders(const TSubUnit& leader, const TTableRow& row) const = 0;
    virtual bool HasPromotableLeader(const TTableRow& /*row*/) const { return false; }

    /// False when another nation's flag is pressed.
    bool IsNationShown(const TFactionDef* nation) const { return !ChosenNation || nation == ChosenNation; }
    /// Where the force is, who leads it, and all else that its rows have in common.
    static void TakeGroup(TTableRow& row, const TGroup& group);
    static void TakeLeader(TTableRow& row, const TSubUnit* leader);

    static std::string DescribeLeader(const TSubUnit& leader);

    /// That it moves or stands, with the pictures of the window's source.
    void TakeMovement(TTableRow& row, const TGroup& group) const;

private:
    void BindFlags();
    void ClickFlag(TZekGraphicButton& flag, const TFactionDef* nation);
    void ShowLeader(const std::string& place, const TTableRow& row);

    const TFactionDef* ChosenNation = nullptr;
    TColor NameInk = 0; ///< as in the window's source
};
