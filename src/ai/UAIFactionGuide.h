// The standing guidance of the computer opponent for one faction: what scripts and allies have asked of it.
#pragma once

#include "ai/UAIAgent.h"

/// The faction's planned landings. Working data of the turn: only the count is saved.
struct TAILandingOps {
    int OperationCount = 0;
    std::vector<int> PlannedRegions;

    void Clear() { *this = {}; }
    /// Also forgets the planned regions.
    std::string Serialize();
    void UnSerialize(std::string_view text);
};

/// The weights of the valuation of land regions (aiLRV_) and of the resupply check (aiCLR_). Scripts set them by name.
struct TAITuning {
#define TUNING(name, value) int name = value;
#include "ai/Tuning.inc"
#undef TUNING

    /// In any letter case; nothing for an unknown name.
    int* Find(std::string_view name);
};

/// How far a request to an ally reaches from the region that the player has clicked.
enum class RequestScope { Region = 1, Neighbours, MidArea };
enum class RecalcHosts : bool { No, Yes };

class TAIFactionGuide {
public:
    explicit TAIFactionGuide(TFaction& faction);

    // --- Saved
    TAITuning Tuning;
    TAILandingOps LandingOps;
    TAIAgents Agents;
    int LandBuildShare = 50, NavalBuildShare = 50; ///< percent
    TDoubleList TheaterAggressivity;               ///< theater UID -> percent
    TDoubleList TheaterPrevalence;                 ///< theater UID -> percent
    TDoubleList LocalInterests;                    ///< region UID -> percent; changed through SetInterest
    TMixedDoubleList FactionBiases;                ///< percent -> faction tag
    TMixedDoubleList DiploItemBiases;              ///< percent -> "tag attribute"
    TMixedDoubleList AllyRequests;                 ///< ally UID -> "region/level"

    std::string Serialize();
    void UnSerialize(std::string_view text);

    // --- Worked out for all factions before the first is played. The sums are those of the mobile groups.
    int LandPower = 1, LandWeight = 0, NavalPower = 1, NavalTransportCapacity = 0;
    int LandThreat = 0, NavalThreat = 0; ///< the enemies' power in percent of its own and its allies'

    // --- Fronts: ai/survey/UAIFactionGuide_Fronts.cpp
    /// Lists of region UIDs along the borders with its enemies. Also marks the faction's views of the regions.
    std::vector<std::vector<int>> CreateFrontsLists() const;
    /// What a region is worth as the heart of a front; -1 without a city.
    int GetAnchorValue(const TRegion& region) const;
    enum class Strict : bool { No, Yes };     ///< open country is worth nothing
    enum class RequireWar : bool { No, Yes }; ///< an enemy must be next to it
    /// Above 0 for a region that may be part of a front.
    int GetSecondaryAnchorValue(const TRegion& region, Strict strict, RequireWar requireWar) const;

    // --- Percentages; 100 where nothing was set
    int GetInterest(int regionUID) const;
    /// With no more interest, the computer opponent's troops keep out of a region under aiLocalInterestMoveCost.
    static constexpr int ForbiddenInterest = 1;
    /// As high as an ally can be asked for.
    static constexpr int MostInterestAsked = 900;
    void SetInterest(int regionUID, int value);
    void ChgInterest(int regionUID, int delta);
    void ResetInterestCache() const;
    /// The aggressivity in a theater.
    int GetRegionFactor(int theaterUID) const;
    void SetRegionFactor(int theaterUID, int value);
    void ChgRegionFactor(int theaterUID, int delta);
    /// The bias of its relationship with the other.
    int GetFactionFactor(const TFaction& other) const;
    void SetFactionFactor(const TFaction& other, int value);
    /// Counts from 0, not from 100, where nothing was set.
    void ChgFactionFactor(const TFaction& other, int delta);
    int GetDiploItemBias(const TFaction& other, std::string_view attribute) const;
    void SetDiploItemBias(const TFaction& other, std::string_view attribute, int value);

    // --- What the faction's player asks of his computer-played allies
    /// The level of interest asked for; 0 when none.
    int GetEntryValue(int allyUID, int regionUID) const;
    void SetAllyRequest(int allyUID, int regionUID, int level);
    void PaintAllyRequest(int allyUID, int regionUID, int level, RequestScope scope);
    void CopyAllyRequests(int fromAllyUID, int toAllyUID);
    bool RemoveAllyRequest(int allyUID, int regionUID);
    bool ClearAllyRequestsOf(int allyUID);
    void ClearAllyRequests() { AllyRequests.Clear(); }

    // --- Agents
    bool CanHostAgent(const TSubUnit* leader, int defIndex) const;
    TAIAgent* AddLeaderAgent(const TSubUnit* leader, int defIndex);
    bool RemAgent(const TSubUnit& leader, int defIndex, RecalcHosts recalc);

private:
    int IndexOfAllyRequest(int allyUID, int regionUID) const;
    int IndexOfDiploItemBias(const TFaction& other, std::string_view attribute) const;
    void ForgetInterest(int regionUID);

    TFaction* Faction;
    mutable std::vector<int> InterestCache; ///< by region UID; 0 until it is asked for
};
