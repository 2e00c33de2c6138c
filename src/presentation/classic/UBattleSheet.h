// What both battle reports of the classic interface share: the heads of the two sides, their leaders and their
// elements.
#pragma once

#include "combat/records/UBattleSummary.h"
#include "foundation/display/UFontNames.h"
#include "presentation/classic/UPanelView.h"
#include "presentation/parts/UBattleTexts.h"

/// The first is the player's.
enum Sides { Own, Enemy, BothSides };

/// Elements of both sides, by their models.
struct TUnitRow {
    TModelCounts TSideSummary::* Counts;
    int FirstIcon[BothSides]; ///< places
    const char* Title;
    const char* Compared = nullptr; ///< where both sides are compared by it
};
inline constexpr TUnitRow UnitRows[] = {
    {&TSideSummary::StartElements, {27, 30}, "strBattleInitForces"},
    {&TSideSummary::LostToFire, {28, 31}, "strBattleKillFire", "strBRLostFire"},
    {&TSideSummary::LostInAssault, {29, 32}, "strBattleKillAssault", "strBRLostAssault"},
};

class TBattleSheet {
protected:
    static constexpr std::string_view TextFont = Font::SmallBold, CountFont = Font::Small;
    static constexpr int IconHeight = 17;
    /// Texts of the panel's file. Where there are two, the second is the enemy's.
    static constexpr int TitlePlace = 0, ForcesPlace = 36, LeaderNamePlace = 55, FirstRowTitle = 57, PowerPlace = 63,
                         HitsPlace = 64, MarksPlace = 65, TerrainPlace = 72;
    static constexpr int IconLineGap = 5; ///< a number

    TBattleSheet(const TPanelView& panel, const TReadReport& report);

    static Sides Other(Sides side) { return side == Own ? Enemy : Own; }
    const TSideSummary& SideOf(Sides side) const { return side == Own ? Report.Battle.Own : Report.Battle.Enemy; }
    int CountElementsIn(const TUnitRow& row, Sides side) const { return (SideOf(side).*row.Counts).Total(); }
    bool IsNaval() const;
    /// The player's parts go to the left, those of the enemy to the right.
    static int DirectionOf(Sides side) { return side == Own ? -1 : 1; }
    int TakeMark() { return GetSlotUID(PanelSlot::ReportMark, NextMark++); }

    /// The land, and both sides' flags and portraits.
    void AddPictures(int landName) const;
    void AddSideText(std::string_view text, int place, Sides side, bool endsThere, std::string_view font = TextFont,
                     TColor color = InkColor, const std::string& hint = {}) const;
    const TModel* GetCommander(Sides side) const;
    std::string DescribeLeader(Sides side, const TModel& leader) const;
    /// All but the commander.
    void AddLeaders(Sides side);

    /// "Our forces: 19"
    std::string GetRowTitle(const TUnitRow& row, Sides side) const;
    void AddRow(const TUnitRow& row, Sides side, TPoint title, TPoint firstIcon);
    int GetIconsPerLine() const;
    void AddSign(TPoint place, const TModel& model, const std::string& picture, int uid) const;
    static std::string DescribeModel(const TModel& model);
    /// The first model of each name: nations that fight together have their own models of the same troops.
    static std::vector<const TModel*> ListKinds(const TModelCounts& counts);
    static int CountKind(const TModelCounts& counts, const TModel& kind);

    const TPanelView& Panel;
    const TReadReport& Report;
    /// The enemy's losses are only known about, and ours were counted in haste.
    struct TToll {
        int Men = 0, Horses = 0, Guns = 0;
    };
    TToll Lost[BothSides];

private:
    TToll EstimateLosses(const TSideSummary& side) const;
    bool HasFallen(Sides side, const TModel& leader) const;
    void AddLeader(Sides side, const TModel& leader, TPoint at);
    TPoint AddIcon(TPoint middle, const TModel& model, const std::string& picture, const std::string& hint);

    int NextMark = 0;
};

/// "1,457 horses, 24 guns"
std::string DescribeArms(int horses, int guns);

/// For panels without room for words: hints explain the pictures.
void DrawBattleInPictures(const TPanelView& panel, const TReadReport& report);
/// What told for and against both sides, and in what they are compared.
void DrawBattleInWords(const TPanelView& panel, const TReadReport& report);
