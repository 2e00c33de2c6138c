// The battle of one region on one day, from its first round to the clearing of the field.
#pragma once

#include "combat/UBattleEngine.h"

class TDayBattle {
public:
    /// Throws for a UID that is no region.
    TDayBattle(TBattleEngine& engine, int regionUID, int day);

    // --- Rounds: combat/UDayBattle.cpp
    void Fight();
    /// Also after a failure of Fight.
    void End();

    std::vector<TFaction*> Involved;

private:
    /// One of the two elements of an action, and all that it belonged to when the action began.
    struct TParty;

    /// How far a committed element can act, whatever happens in the round.
    struct TReach {
        int Fire = -1; ///< the longest range; 0 or less: it does not fire
        bool Assaults = false;
    };

    void PrepareGroups();
    bool FightRound();
    void FindTargets();
    bool PlayerWillFight() const;
    void AdmitLatecomers();
    void RenewRecords();
    void CallAirSupport(TSubUnits& elements);
    void TrainTroopsAndTrampleFields(const TSubUnits& elements);
    void AnnounceRound();
    void CommitElements(const TSubUnits& elements);
    void EndRound();
    void RemoveRazedStructures();

    // --- Closing the range: combat/UDayBattle_Ranges.cpp
    void FightAllRanges();
    TReach ReachOf(const TSubUnit& element) const;
    void BeginRangeStep();
    bool CanAct(int place) const;
    TSubUnit* DrawActor();
    int NextRange();
    bool FleetsCloseIn();

    // --- One element's action: combat/UDayBattle_Action.cpp
    void Act(TSubUnit& element);
    void NoteRangeOfFire(const TGroup& group);
    TUnit* FindTargetUnit(TUnit& unit, TGroup& group);
    TUnit* DrawTargetUnit(const TGroup& target) const;
    void ContestRegion(const TParty& attacker, TFaction& defender);
    bool TryCapture(const TParty& attacker, TUnit& prize);
    void Exchange(TParty& attacker, TParty& defender);
    void SettleLosses(const TParty& party, const TParty& opponent, InStructure inStructure);
    void BookFallenLeader(const TParty& party, const TParty& opponent);

    TBattleEngine& Engine;
    TRegionCmn& Region;
    const int RegionUID, Day, Weather;
    const bool OnLand;
    const bool Navigable; ///< water that ships can sail today

    std::vector<TFaction*> Recorded; ///< whose records of this battle are open
    // Of the round being fought
    int Round = 0;
    int Range = 7; ///< what a pursuit before the first round starts from
    const TTerrainDef* Terrain = nullptr;
    int MaxRange = 0, RangeMod = 0;
    int GarrisonStrength = 0;
    TRoundList Committed;
    std::vector<TReach> Reaches; ///< one for each committed element
    TListGroups Engaged;
    bool FleetsKeptApart = false;
    std::vector<int> DrawWeights; ///< one for each committed element
    int DrawsLeft = 0;
};
