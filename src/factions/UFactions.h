// The table of a game's factions, and the questions that span them all.
#pragma once

#include "factions/UFactionTypes.h"
#include "foundation/lists/UOwnedList.h"

#include <unordered_map>

class TDoubleList;
class TFaction;
class TFactionDef;
class TGroup;
class TUnit;

/// The tags of the factions that rules know by name.
namespace FactionTag {
inline constexpr std::string_view Neutral = "NON", Rebels = "REB", Slaves = "SLV", Common = "CMN";
}

///     for (TFaction* faction : *GameSim->Factions)
/// The order is that of creation; a faction's index is not its UID. Of two with the same key, the earlier is found.
class TFactions {
public:
    TFactions();
    ~TFactions();

    int Count() const { return Items.Count(); }
    TFaction* const* begin() const { return Items.begin(); }
    TFaction* const* end() const { return Items.end(); }
    /// Throws for an index outside the table.
    TFaction* Get(int index) const { return Items[index]; }
    int IndexOf(const TFaction* faction) const { return Items.IndexOf(faction); }

    // --- Filling and emptying
    TFaction* Add(std::unique_ptr<TFaction> faction);
    /// Adds a faction for a block to be read into.
    TFaction* CreateEmpty(int uid = NewUID);
    TFaction* CreateFromDef(int defUID);
    void Delete(int index);
    void Clear();

    // --- Look-ups
    TFaction* GetFactionByUID(int uid, IfMissing ifMissing = IfMissing::Silent) const;
    /// Letter case counts.
    TFaction* GetFactionByTag(std::string_view tag, IfMissing ifMissing = IfMissing::Silent) const;
    /// Letter case does not count.
    TFaction* GetFactionByName(std::string_view name, IfMissing ifMissing = IfMissing::Silent) const;
    TFaction* GetFactionByDef(const TFactionDef& def) const;
    TFaction* GetRebelFaction() const;
    TGroup* GetGroupByUID(int uid) const;
    TUnit* GetUnitByUID(int uid) const;
    /// A faction tells its table of every group and unit that it gets.
    void NoteHolder(int uid, TFaction& holder) { Holders[uid] = &holder; }

    // --- By kind, in table order, as RebuildKindLists last found them
    std::vector<TFaction*> OtherKindFactions; ///< the majors, and any unknown kind
    std::vector<TFaction*> MinorFactions, UnstableFactions, TribalFactions;
    void RebuildKindLists();

    // --- Questions about all
    /// Reads every faction's power back from its saved totals.
    void RestorePowerTotals();
    enum class Relation { Any = 0, Ally = 1, Neutral = 2, Enemy = 3 };
    /// Adds the first `limit` factions in that relation to `reference` as (table index, power), and sorts the whole
    /// list, strongest first. Those without power are left out.
    void FindStrongests(TDoubleList& ranked, Relation relation, const TFaction& reference, int strengthKind,
                        int limit) const;
    /// The tradable merchandise of which the nations hold least; -1 when they hold none.
    int GetRarestTradedMerchandise() const;
    bool HasAtMostOneHuman() const;

private:
    TOwnedList<TFaction> Items;
    /// Group or unit UID -> the faction that got it last. Checked on use.
    std::unordered_map<int, TFaction*> Holders;
};
