// Areas are named sets of regions; those of the top level are the theaters.
#pragma once

#include "foundation/display/UColors.h"
#include "foundation/lists/ULists.h"
#include "foundation/lists/UOwnedList.h"
#include "world/URegionTypes.h"

class TRegion;
class TTradeAreaInfo;

/// What the computer opponent works out for its own copy of a theater.
/// "Core" figures cover the theater's own regions, the others its surroundings too.
struct TTheaterFigures {
    int OwnLandPower = 0, OwnNavalPower = 0, OppLandPower = 0, OppNavalPower = 0;
    int OwnCoreLandPower = 0, OwnCoreNavalPower = 0, OppCoreLandPower = 0, OppCoreNavalPower = 0;
    int OwnCoreTotalPower = 0; ///< land power without fixed units
    int Leaders = 0, CombatElements = 0, SupportElements = 0;
    int TransportPoints = 0, CorePowerPerElement = 0;
    double LandRatio = 1, NavalRatio = 1, LandCoreRatio = 1, NavalCoreRatio = 1;
    int OwnStrategicValue = 0, GeneralStrategicValue = 0;
    int InitialThreat = 0;
    int MaxNeedRegion = 0, MaxValueRegion = 0, MaxPickRegion = 0, HQRegion = 0;
    TRegion* StagingRegion = nullptr; ///< the port where fleets and landing troops gather
    bool Staging = false;
};

/// Its items are region UIDs:  for (int region : area)
class TArea : public TIntList {
public:
    int UID = NoUID;
    std::string Name;
    std::string InternalName; ///< what the weather patterns call it
    int Hierarchy = -1;       ///< see AreaLevel
    int Kind = AreaKind::Undecided;
    int OverallHarshness = 0;
    bool Southern = false; ///< its seasons are the other way round
    bool AllWater = false; ///< theaters only
    std::string ListText;  ///< the regions as text, aliases and sub-areas resolved
    TIntList SubAreas;
    std::vector<TArea*> AdjacentAreas; ///< theaters only
    TTradeAreaInfo* TradeArea = nullptr;

    // --- For the screen
    TColor Color = 0;
    std::string OutlineImg, SmlOutlineImg, MedOutlineImg;
    int CooX = 0, CooY = 0, Coo3X = 0, Coo3Y = 0;
    int CachePriority = 0; ///< above 0: the pictures of its regions are loaded at the start

    // --- In a faction's copy of a theater
    TTheaterFigures AI;
    TIntList CoreRegions; ///< the theater's own regions, while the items may be widened
    std::vector<TArea*> OverlappingAreas;

    int GetCount() const { return CountOf(*this); }
    bool ContainsRegion(int region) const;
    bool IsCoreRegion(int region) const;
    bool IsKindZero() const { return Kind == AreaKind::Land; }
    bool IsTheater() const { return Hierarchy == AreaLevel::Grand; }
    int CountLandRegions(OnlyCore core = OnlyCore::No) const;
    int GetMostValuableRegion() const; ///< -1 when empty
    double GetPowerRatio() const { return AllWater ? AI.NavalRatio : AI.LandRatio; }
    void ResetAIFigures();

    /// Copies the regions and what describes the area, but no pictures and no figures.
    void AssignInts(const TArea& source);
    using TIntList::AssignInts;

    enum class RebuildText : bool { No, Yes };
    /// Widens the items as TRegionDefs::ExtendRegionsList does, from the first region.
    void ExpandByLinks(int depth, RebuildText rebuild, RegionSpan excluded = {});
    void RebuildListText();
};

/// The areas of the map, by UID; also a faction's own copies of theaters, where index and UID differ.
class TAreas {
public:
    // --- Reading: world/map/UArea_Load.cpp
    /// Reads the two area files of the game folder.
    void Load();
    void LoadFromFile(std::string_view areasPath, std::string_view extendedInfosPath);
    void LoadExtendedInfos(std::string_view path);

    // --- world/map/UArea.cpp
    int Count() const { return Items.Count(); }
    bool IsArea(int uid) const { return uid >= 0 && uid < Count(); }
    TArea* const* begin() const { return Items.begin(); }
    TArea* const* end() const { return Items.end(); }
    TArea* Add(std::unique_ptr<TArea> area) { return Items.Add(std::move(area)); }
    void Clear();

    /// By index. Nothing, after an error line, outside the list.
    TArea* Get(int uid) const;
    TArea* GetByUID(int uid) const;
    bool RegionInList(int area, int region) const;
    TArea* GetGrandAreaOfRegion(int region) const;
    TArea* GetMidAreaOfRegion(int region) const; ///< logs when it has none

    int GetRegionCachePriority(int region) const;
    void SetRegionCachePriority(int region, int priority);

    /// The other areas of this list and of the same level that share a region with it.
    std::vector<TArea*> GetOverlappingAreas(const TArea& area) const;
    /// The other areas of this list and of the same level with a region linked to one of its regions.
    std::vector<TArea*> GetAdjacentAreas(const TArea& area, int hierarchy = AreaLevel::Any) const;
    std::vector<TArea*> GetAdjacentAreasAmong(const TArea& area, std::span<const int> candidates,
                                              int hierarchy = AreaLevel::Any) const;
    /// Gives every theater its AdjacentAreas. The regions must be loaded.
    void FindAdjacentTheaters();

private:
    void ResolveSubAreas();
    void FillRegionCachePriorities();

    TOwnedList<TArea> Items;
    std::vector<int> RegionCachePriority;
};

class TTheaters {
public:
    /// Empties the list and takes the areas of the top level.
    void Fill(const TAreas& areas);

    int Count() const { return CountOf(Items); }
    auto begin() const { return Items.begin(); }
    auto end() const { return Items.end(); }
    TArea* Get(int index) const { return Items.at(index); }
    int IndexOf(const TArea* theater) const;
    TArea* GetTheaterOfRegion(int region) const;

private:
    std::vector<TArea*> Items;
};

extern TAreas Areas;
extern TTheaters Theaters;
