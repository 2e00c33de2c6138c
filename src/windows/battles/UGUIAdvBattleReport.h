// A battle unit by unit: as it began, round by round, and how it ended.
#pragma once

#include "combat/plans/UBattlePlans.h"
#include "windows/battles/UBattleReport.h"

#include <map>

class TGUIAdvBattleReport final : public TBattleReportWindow {
public:
    TGUIAdvBattleReport() : TBattleReportWindow("GUIAdvBattleReport") {}
    void Reset() override;

protected:
    void Init() override;
    void Fill() override;

private:
    enum class View { Start, Round, Outcome };

    void Choose(int view);
    void ShowHeads() const;
    void FillSums() const;
    void ShowStrength(std::string_view kind, TRecordSide side) const;

    int GetLedRound() const;
    TUnits ListUnits(TRecordSide side) const;
    TUnits ListTroops(const TUnits& all) const;
    void FillSide(TRecordSide side, const TUnits& units) const;
    void FillLeaders(int row, TUnits units) const;
    void FillUnit(int row, const TBattleLogUnitInfo& unit) const;
    bool HasJoinedLater(const TBattleLogUnitInfo& unit) const;
    /// With the round, if it joined later.
    std::string TellJoining(const TBattleLogUnitInfo& unit, std::string_view key, const std::string& told) const;
    int GetRoomBelowName() const;
    static std::string DescribeParts(const TBattleLogUnitInfo& unit);
    void FillElements(int row, const TBattleLogUnitInfo& unit) const;
    /// One picture for all that are described at it.
    void ShowFigure(int row, const std::string& picture, const Lines& described) const;
    void FillFlags(int row, const TBattleLogUnitInfo& unit, bool destroyed) const;
    std::uint32_t GatherFlags(const TUnits& inView) const;
    std::string NameSigns(const TUnits& own, const TUnits& enemy);
    void ClearRow(int row) const;
    struct TDeed {
        int Flag, Count;
    };
    std::vector<TDeed> ListDeeds(const TUnits& units) const;
    /// The head, which tells how many were sent, leads over to them.
    void FillDeeds(std::string_view whose, std::string_view head, const TUnits& units) const;
    /// Before the battle: the kinds of their elements with their staff signs, as many as there is room for.
    void FillTroops(std::string_view whose, const TUnits& units) const;
    void SpreadGroups() const;
    void FillCourse(std::string_view label, const TSideSummary& side, int captured, bool isShown) const;
    /// Whether there are any.
    bool FillPlans();
    struct TPlanSpan {
        int First, Last; ///< rounds
    };
    std::vector<TPlanSpan> ListPlanSpans(const TBattlePlans& plans, TPlanSide side) const;
    void NamePlan(const TBattlePlans& plans, TPlanSpan span, TPlanSide side, const std::string& label) const;
    static int FindFailure(const TBattlePlans& plans, int round, TPlanSide side);
    static std::string TellFallback(int failure);
    static std::string TellPlan(const TBattlePlans& plans, int round, TPlanSide side);
    std::vector<TFlagTexts> ListPlanSigns() const;
    void FillPlan(const TBattlePlans& plans, TPlanSpan span, TPlanSide side, int place);

    View Shown = View::Outcome;
    int Round = -1;                ///< of the view of one round
    int Chosen = 0;                ///< the number of the button that chose the view
    std::uint32_t Explained = ~0U; ///< the flags whose signs can stand in the rows
    std::map<const TZekDxComponent*, int> TopsInForm;
};
