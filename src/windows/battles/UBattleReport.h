// What both reports of a battle show: who met whom, where, and what it cost them.
#pragma once

#include "combat/records/UBattleSummary.h"
#include "presentation/parts/UBattleTexts.h"
#include "windows/battles/UBattleWindow.h"

class TFactionDef;

/// Hits and cohesion that one side lost, and the units and elements that it sent into the fight.
struct TSideActivity {
    int Units = 0, Committed = 0, Hits = 0, Cohesion = 0;
};

/// What it did to the unit, as the colour of its sign tells: blue, red or brown.
enum class Effect { Helped, Hindered, Neither };

/// What befell a unit, as its sign and in words.
struct TFlagTexts {
    std::string Picture, Text;
    Effect Told = Effect::Helped;
};

class TBattleReportWindow : public TBattleWindow {
protected:
    using TBattleWindow::TBattleWindow;

    /// Without one the window is empty.
    bool ReadReport();
    void BindSwitch(bool summaryWanted, std::string_view hint);

    // --- What was read
    TBattleSummary Battle;
    int FirstRound = 0, LastRound = -1; ///< as in TReadReport
    static constexpr int NoRound = -1;
    bool WasFought(int round) const { return round >= FirstRound && round <= LastRound; }

    using TUnits = std::vector<TBattleLogUnitInfo>;
    /// Each once, with all that it did, and what it had lost at its lowest point.
    TUnits ListWhole(TRecordSide side) const;
    bool IsAtSea() const;
    TSideActivity CountRound(TRecordSide side, int round) const;
    TSideActivity CountWhole(TRecordSide side) const;
    const TModel* FindCommander(TRecordSide side, int round) const;

    // --- Showing it
    /// Title, place, flags, leaders and the gauge of losses. Beside the figures of a round it names who led in it. The
    /// losses are always those of the whole battle, and say so there.
    void FillHeads(int round = NoRound) const;
    void FillPostures() const;
    /// Why the side that lost less has lost the battle. Empty where nobody would ask.
    std::string DescribeVerdict() const;
    /// The men and material of both sides, and what they lost of it.
    enum class BeforeTheFight : bool { No, Yes };
    void FillEquipment(BeforeTheFight before = BeforeTheFight::No) const;
    void FillTotals(const TSideActivity& own, const TSideActivity& enemy) const;
    /// How many units each side sent into that round; -1 clears it.
    void FillCommitments(int round) const;

    /// What told for each side, with a word for each. What only one side had or lacked comes first.
    enum class Signs { None, KnownBefore, All };
    void FillSigns(Signs shown) const;
    /// What the signs of the units mean, in the row at the foot: as many of the first as it has room for up to the end
    /// of that button, by their colours. Returns how many those are.
    int NameFlags(std::vector<TFlagTexts> named, std::string_view last) const;

private:
    void FillSigns(std::string_view whose, const TSideSummary& side, const TSideSummary& other, Signs shown) const;
    void ShowContent(bool hasReport);
    void FillLeader(std::string_view side, const TSideSummary& summary, const TFactionDef& nation,
                    const TModel* leader) const;
    void FillPosture(std::string_view side, int posture, std::string_view whose) const;
    /// Of men, or of ships at sea.
    struct TToll {
        int Count = 0, Lost = 0;
    };
    TToll CountToll(const TSideSummary& side, bool atSea) const;
    void FillTolls(bool besidePart) const;
    std::string DescribeBattle() const;

    std::string Heading, Date;
    const TFactionDef *Left = nullptr, *Right = nullptr;
    std::vector<TZekDxComponent*> Hidden; ///< while there is no report
};

/// What helps those of a side on land who defend themselves: "In buildings, dug in". Empty when nothing does.
std::string TellDefences(const TSideSummary& side, bool hasGround);

inline constexpr int CombatFlagCount = 32;
inline constexpr int SmallFlag = 82; ///< in percent
TFlagTexts GetCombatFlag(int flag);
/// Good and bad luck of one unit cancel each other, and of staff and wagons only their sufferings are told.
std::uint32_t GetToldFlags(const TBattleLogUnitInfo& unit);
/// Staff and wagons, which do not fight.
bool IsTrain(const TBattleLogUnitInfo& unit);
/// Those whose bit is set, what tells most first.
std::vector<TFlagTexts> ListFlags(std::uint32_t flags);
/// The bits of the first ones of that list.
std::uint32_t KeepWeightiest(std::uint32_t flags, int count);

struct TElement {
    std::string Name;
    const TModel* Model;
};
std::vector<TElement> ListElements(const TBattleLogUnitInfo& unit);

/// All reports count elements without the generals who lead them.
int CountTroops(const TBattleLogUnitInfo& unit);
int CountCommitted(const TBattleLogUnitInfo& unit);
/// Its elements are more than the leader himself.
bool HasTroops(const TBattleLogUnitInfo& unit);
