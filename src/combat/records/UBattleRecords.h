// Noting what happens in a battle: each thing goes into the records of both sides.
#pragma once

#include "combat/records/UBattleSummary.h"
#include "forces/UForceTypes.h"
#include "foundation/ULog.h"

class TFaction;

/// Adds to a value of the faction's side: as its own in its summary, as the enemy's in its opponent's.
void CountFor(TFaction& faction, TFaction* opponent, int TSideSummary::* counter, int amount = 1);

/// Adds the elements, men and material of a group to those with which its side fights.
void CountForces(TSideSummary& side, const TGroup& group);

/// The same for a group that joins a battle under way, in the summaries of friend and foe.
void CountReserve(const TGroup& group);

/// How a side that consists of these groups stands before the first shot.
TSideSummary TakeStock(const TListGroups& groups, int kind);

/// An element of the faction was destroyed.
void CountLoss(TFaction& faction, TFaction& opponent, int modelUID, int range);

/// What one of the faction's units did or suffered in a round.
void CountForUnit(TFaction& faction, const TUnit& unit, TFaction& opponent, int round, TUnitTotal kind, int value);

/// The men and material behind lost hits.
void CountMaterialLost(TFaction& faction, TFaction& opponent, const TModel& model, int hits);

/// An element of the faction gives itself up, and is lost with all the hits that it has left.
void CountSurrender(TFaction& faction, const TSubUnit& element, TFaction& victor, const TUnit& taker, int round);

/// Whether the battle may still cost the faction national morale: one battle takes no more than a tenth of it.
bool CanLoseMoreMorale(const TFaction& faction);

/// Adds a BattleEvent of the round. `subject` is the name of whom it concerns, if there is one.
void AddBattleEvent(int event, int round, const TFaction& faction, std::string_view subject = {});

/// The same, unless the round has an event of that kind already.
void AddBattleEventOnce(int event, int round, const TFaction& faction, std::string_view subject);

/// The groups that the faction has in the region, as a copy.
TListGroups GroupsOf(const TFaction& faction, int regionUID);

inline void LogBattle(LogValues values) {
    LogMsg(values, Reporting, BattleLog);
}

inline bool IsAssault(int range) {
    return range <= 0;
}
