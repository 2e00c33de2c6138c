// What the military phases have in common: the world that they work on, and their walks over its groups.
#pragma once

#include "factions/UFactionHistory.h"
#include "factions/messages/UNews.h"
#include "forces/UForceRules.h"
#include "foundation/lists/URandomBag.h"
#include "game/UGameSim.h"
#include "host/UPhase.h"

inline void LogDebug(LogValues values) {
    if (FullDebug) THost::Log(values);
}

/// From the last to the first, passing over those that leave the game meanwhile. A failure is passed on with the
/// faction and the group in its text, so that the log tells where to look.
template <class List, class Visit>
void ForEachGroupOf(const List& groups, Visit visit) {
    for (TGroup* group : LastToFirst(groups)) {
        if (group->Killed) continue;
        try {
            visit(*group);
        } catch (const std::exception& failure) {
            throw TFault(Concat(failure.what(), ' ', group->GetFactionName(), ' ', group->UID, ' ', group->GetName()));
        }
    }
}

/// The same for every faction in turn.
template <class Visit>
void ForEachGroup(Visit visit) {
    for (const TFaction* faction : *GameSim->Factions) ForEachGroupOf(faction->Groups, visit);
}

inline TFaction& FactionOf(const TGroup& group) {
    return Need(group.GetFaction(), "faction of the group");
}

/// Its faction's view of the region where it stands.
inline TRegion& ViewOf(const TGroup& group) {
    return FactionOf(group).Regions->At(group.StartSubSpace);
}

/// The shared record of the region where it stands.
inline TRegionCmn& RecordOf(const TGroup& group) {
    return GameSim->Regions->GetItem(group.StartSubSpace);
}

/// True when the group is gone.
inline bool RemoveIfEmpty(TGroup& group) {
    return group.Killed || (group.IsEmpty() && FactionOf(group).KillGroup(group));
}

/// An empty group in a faction's view of a region.
TGroup& RaiseGroup(TRegion& view, int kind, Shelter shelter = Shelter::No, int entrenchment = 0);
/// At full strength and free of cost.
TUnit& RaiseUnit(TGroup& group, int unitDefUID);

/// Takes the unit out of the game, and its group too when it was the last.
void DismissUnit(TUnit& unit);

/// His pull with those who hand out men: his rank, doubled when he is senior. 0 without a commander.
int InfluenceOfCommander(const TGroup& group);

/// A garrison that waits to sally comes out when friends attack from the field.
void JoinSortie(TGroup& group);

/// False when the region has no broken railway.
bool RepairRailway(TRegionCmn& region);

/// Books the elements destroyed in its scope under a LossCause, and tells the faction of them when the scope ends.
class [[nodiscard]] TLossScope {
public:
    TLossScope(TFaction& faction, int cause) : Faction(faction) { Faction.Losses.Cause = cause; }
    TLossScope(const TLossScope&) = delete;
    TLossScope& operator=(const TLossScope&) = delete;
    ~TLossScope() {
        Faction.Losses.Cause = LossCause::NotRecorded;
        Guarded("TFaction.FlushLossEvents", [&] { Faction.FlushLossEvents(); });
    }

private:
    TFaction& Faction;
};

/// Changes a faction's victory points and morale, and notes both in its history.
void ChangeStanding(TFaction& faction, int victoryPoints, int vpStat, int morale, int moraleStat);

/// Notes every stock with that sign under `firstStat` + merchandise. Taken off before something happens and added
/// after it, the stocks leave in the history what it cost.
void BookStocks(TFaction& faction, int firstStat, int sign);

/// Units that have appeared without an order, for the one message about them.
class TArrivals {
public:
    void Add(const TUnit& unit, int regionUID);
    void TellOwner(TFaction& faction) const;

private:
    std::vector<int> Regions;
    Lines Units;
};

// --- In the files of their phases: host/military/UHost_Sieges.cpp, UHost_Control.cpp, UHost_Supply.cpp,
// UHost_UnitSupply.cpp

/// What only a siege that goes on makes true, where it has ended within the turn.
void TakeBackNewsOfSieges(const TFaction& faction);

/// News for whoever has won a region whole since then, or lost it; false when there are none.
bool TellOfControl(TRegion& view);

/// Whether wagons come to the region, and the stores around it can spare so much.
bool CanWagonsBring(int lacking, const TRegion& view);

/// After the days, when it has reached a depot or not. All eat before anybody marches, so that only who hears it a turn
/// before the last can still get to one.
void WarnOfHunger(TGroup& group);
