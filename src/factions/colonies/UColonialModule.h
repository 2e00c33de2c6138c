// Colonial areas: their owners and statuses, upkeep, spheres of influence and revolt risks.
#pragma once

#include "foundation/lists/ULists.h"
#include "foundation/lists/UOwnedList.h"

#include <array>

class TArea;
class TFaction;
class TRegionCmn;

enum class ForceCP : bool { No, Yes };
enum class RivalDecay : bool { No, Yes };
enum class WithInfluence : bool { No, Yes };

/// From protectorate to dominion.
bool IsColonyStatus(int status);

/// Status and owner are not stored: they are those of the capital region. CP are colonial control points.
class TColonialArea {
public:
    int UID = NoUID; ///< that of its area
    std::string Name;
    const TArea* Area = nullptr; ///< never missing
    int CapitalUID = NoUID;

    /// The highest colonial status that a faction has at the capital.
    int GetStatus() const;
    TFaction* GetOwner() const;
    /// The highest status in any of its regions, at least 0.
    int GetMaxStatus() const;
    /// A faction that leads a region of that status: `preferred` when it does.
    TFaction* GetDominantFaction(const TFaction* preferred) const;
    int GetAverageCP(const TFaction& faction, int capitalWeight) const;
    int GetSOIWeight(const TFaction& faction) const;

    /// Changes the faction's CP in all regions but one, up to `cap`. Unless forced, none passes 100.
    void RaiseCP(TFaction& faction, int amount, ForceCP force, int excludedRegionUID, int cap) const;
    /// With all that the giver has built there. Without his influence, he may claim it back.
    void TransferTo(TFaction& receiver, TFaction& giver, WithInfluence influence = WithInfluence::Yes) const;
};

/// An area of a faction's sphere of influence, with the average CP of the faction and of its two strongest rivals.
struct TSOIRank {
    struct TRival {
        int FactionUID = NoUID;
        int AverageCP = 0;
    };
    int AreaUID = NoUID;
    int AverageCP = 0;
    TRival First, Second;
};

class TColonialModule {
public:
    /// Reads "ColonialAreas.ini" of the game data. Areas and region definitions must be loaded.
    TColonialModule();

    /// Replaces the colonial areas, and links the region definitions to the new ones.
    void LoadAreas(std::string_view path);

    /// In the order of the file.
    TOwnedList<TColonialArea> ColonialAreas;

    int Count() const { return ColonialAreas.Count(); }
    /// Out of range: logs, and gives the first area if there is one.
    TColonialArea* Get(int index) const;
    TColonialArea* FindArea(int areaUID) const;
    TColonialArea* GetAreaOfRegion(int regionUID) const;

    /// These give -1, nothing or false without a colonial area.
    int GetAreaCapitalUID(int areaUID) const;
    int GetRegionAreaCapital(int regionUID) const;
    int GetRegionAreaStatus(int regionUID) const;
    TFaction* GetRegionAreaOwner(int regionUID) const;
    bool IsAreaCapital(int regionUID) const;

    /// Hundredths of money by faction UID. Without a faction: of all; NoUID: in all areas.
    TDoubleList CalcColonialUpkeep(const TFaction* faction, int areaUID) const;
    /// In money.
    int GetColonialUpkeep(const TFaction& faction, int areaUID = NoUID) const;

    void CheckSOIImprovements();
    /// How many areas the faction owns at each status from 0 to 4.
    std::array<int, 5> CountAreasByStatus(const TFaction& faction) const;
    /// The most important area first.
    std::vector<TSOIRank> GetSOIRanking(const TFaction& faction) const;

    // --- factions/colonies/UColonialModule_Status.cpp

    /// Settles the statuses in the regions of an area (NoUID: of all) from the status at its capital.
    void SetColonyStatus(int areaUID, RivalDecay decay);
    /// The land is by right the owner's from now on. Whoever has held it reads so, and whose influence will fade there.
    /// False when it was his before.
    static bool GiveTitle(TRegionCmn& region, const TFaction& owner, int status);
    /// The lawful owner reads who still holds the land, and whether it will pass to him in time.
    static void TellOfLandHeldByOthers(const TRegionCmn& region, const TFaction& lawfulOwner, int status);

    // --- factions/colonies/UColonialModule_Revolts.cpp

    /// Finds for every region the faction most likely to revolt there.
    bool CheckTribalRevolts();
    /// As of the last CheckTribalRevolts: nothing and 0 where there is no risk.
    TFaction* GetRevoltCandidate(int regionUID) const;
    int GetRevoltRisk(int regionUID) const;
    /// Forgets the risks, when the game is emptied.
    void ClearRevoltRisks() { RevoltRisks.clear(); }

private:
    struct TRevoltRisk {
        int FactionUID = NoUID;
        int Risk = 0;
    };
    std::vector<TRevoltRisk> RevoltRisks; ///< by region UID
};
