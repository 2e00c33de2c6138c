// A replay: what one faction saw of the map on each day of a hosted turn.
#pragma once

#include "foundation/UTypes.h"
#include "world/URegionTypes.h"

#include <memory>

class TBattleSummary;
class TFaction;
class TFactionDef;
class TRegionCmn;
class TStructures;

struct TReplayInfos {
    static TReplayInfos OfThisTurn(const TFaction& faction);
    /// "1805-12-02 14:05", in the local time of its making.
    std::string GetCreationDate() const;

    double Created = 0; ///< local time, in days since 30 December 1899
    int Turn = 0;
    std::string ScenarioName;
    int FactionDefUID = NoUID;
    int OffsetX = 0, OffsetY = 0; ///< of the map, where that player left it; 0 when he has never saved
    std::string Lock;             ///< of the nation's password; empty without one
};

struct TRpRegion {
    int UID = NoUID;
    int OwnerDefUID = NoUID;
    int Weather = 0;
    std::string StructuresText; ///< their saved block
    std::string Name;
    bool ObjectiveNotHeld = false, ObjectiveHeld = false;
    bool Capital = false; ///< of the owner of its structures
    bool Known = false;
    int Development = 0, CityStyle = 0, SpriteFacing = 0;
    int WSUProd = 0, SupplyStock = 0, AmmoStock = 0, ConscriptProd = 0;

    bool Hidden = false; ///< the faction saw nothing there; not in the file

    /// Copies that belong to no faction.
    std::unique_ptr<TStructures> ReadStructures() const;
};

struct TRpGroup {
    enum class Headquarters { None, HQ, GHQ };

    int UID = NoUID;
    std::string Name;
    int X = 0, Y = 0;
    int RegionUID = NoUID;
    std::string Picture; ///< of its counter
    int StackedCount = 1;
    int Kind = 0;
    int OwnerDefUID = NoUID;
    bool InStructure = false;
    int Strength = -1; ///< -1: not seen well enough
    int HitsPercent = 0, CohesionPercent = 0, SupplyPercent = 0, CommandPenalty = 0;
    int CommanderRank = -1;
    int Entrenchment = 0, MaxRange = 0, ArtilleryUnits = 0;
    Headquarters Command = Headquarters::None;
    int OwnerUID = NoUID;
    int Bullets = 0; ///< one for five units
};

/// The snapshot of one day.
class TReplayItem {
public:
    int Day = -1;
    std::vector<TRpRegion> Regions;
    std::vector<TRpGroup> Groups;
    Lines BattleTexts; ///< summaries

    // --- Recording: game/UReplay_Shots.cpp
    /// A failure keeps what was recorded until then.
    void TakeShot(int day, const TFaction& faction);

    // --- Look-ups: game/UReplay.cpp
    const TRpRegion* FindRegion(int uid) const;
    /// Of one nation's groups; nothing unless one has a value above 0.
    const TRpGroup* FindMostEntrenchedGroup(int regionUID, int ownerDefUID, OnlySheltered only) const;
    const TRpGroup* FindLongestRangeGroup(int regionUID, int ownerDefUID, OnlySheltered only) const;
    const TRpGroup* FindGroup(int uid) const;
    std::unique_ptr<TBattleSummary> ReadBattle(int regionUID) const;

private:
    /// Whoever fought keeps his own report; others see those of all sides.
    void NoteBattles(const TRegionCmn& region, const TFaction& faction);
};

class TReplay {
public:
    TReplayInfos Infos;
    TReplayItem FirstShot; ///< before the first day
    std::vector<TReplayItem> Days;

    static std::string FileNameFor(const TFactionDef& faction);
    /// -1 without days.
    int GetLastDayIndex() const { return CountOf(Days) - 1; }

    // --- The file: game/UReplay_File.cpp
    /// Also puts each day's groups in the order in which they are drawn.
    bool Save(std::string_view path);
    /// After a failure the replay is as it was.
    bool Load(std::string_view path);
    /// Only the header.
    bool LoadInfos(std::string_view path);
};
