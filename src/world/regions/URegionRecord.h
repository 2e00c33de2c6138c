// The state of a region that belongs to no faction, and the sum of what all factions have there.
#pragma once

#include "forces/UForceTypes.h"
#include "foundation/URecords.h"
#include "foundation/display/UColors.h"
#include "world/structures/UStructures.h"

#include <algorithm>

class TFaction;
class TRegion;
class TRegionCmn;
class TRegionCmns;
class TRegionDef;

/// One faction's standing in a region, as it was when the record was last refreshed.
class TRegionInfos {
public:
    TRegionCmn* Common = nullptr;
    TFaction* Faction = nullptr;
    int RegionUID = NoUID;
    int Control = 0, Loyalty = 0;
    int ColonialCP = 0, ColonialStatus = ColonyStatus::None;
    bool HasDecision = false; ///< it has taken a regional decision here

    /// Worked out when first asked, and kept until the next refresh.
    int GetLandDetect() const;
    int GetNavalDetect() const;
    int GetSupplyUsers() const;

private:
    mutable int LandDetect = -1, NavalDetect = -1, SupplyUsers = -1;
};

enum class BorderKind { None, Coast, SameOwner, OtherOwner };

/// The stretch of outline that belongs to one entry of TRegionDef::AdjacencyList.
struct TRegionBorder {
    BorderKind Kind = BorderKind::None;
    TFaction* Faction = nullptr; ///< whose colour it shows
};

/// A picture that a script or a structure has put on the region.
struct TDynImage {
    std::string Image, AltImage;
    int Terrain = NoUID; ///< holds over the region's own
    int X = 0, Y = 0;
    std::string Tooltip; ///< empty or "NULL": none
    int Layer = 1;
};

/// What the last distribution of supply moved; each array is indexed by SupplyType.
struct TSupplyFlow {
    std::array<int, 3> LandReceived{}, LandSent{}, NavalReceived{}, NavalSent{};
};

/// What the population phases changed in the last turn; only shown.
struct TPopChanges {
    int Militancy = 0, MilitancyByPolice = 0, ContentmentByPolice = 0;
    int ContentmentByClass = 0, ContentmentByMilitancy = 0, ContentmentByReligion = 0, ContentmentByEthnic = 0;
    int ContentmentByPurchases = 0;
    int Education = 0;
};

enum class ForceRebuild : bool { No, Yes };
enum class KeyRegion : bool { No, Yes };

/// A field that has a setter is changed only through it.
class TRegionCmn {
public:
    int UID;
    std::string Name;
    TRegionCmns& Commons;

    // --- Rebuilt from the factions' views by Update.
    // Moving a group or changing a structure, control or loyalty rebuilds them: such loops walk a copy.
    TFaction* Owner = nullptr;
    TListGroups Groups;              ///< of all factions
    TStructureList Structures;       ///< of all factions
    std::vector<TRegionInfos> Infos; ///< one for each faction that has a view

    // --- Land and title
    int LegitOwnerUID = 0;          ///< below 1: nobody
    TFaction* LegitOwner = nullptr; ///< set by TRegionCmns::UpdateLegitOwners
    int VP = 0;
    int BlockState = Block::Open;
    int TransportLvl = Transport::None;
    int Development = 0; ///< 0..100
    int CivLevel = 0;
    int Forage = 0;          ///< 1: pillaged
    int Loyalty = NoLoyalty; ///< under rulSimpleLoyalty: high favours side 0, low side 1
    int CityStyle = 0;
    std::string CityName;           ///< for a city that is founded here
    TDoubleList ResourcesPotential; ///< resource to number of sites, found or not
    TDoubleList ResourcesFound;

    // --- Stocks and production
    int SupplyStock = 0, AmmoStock = 0, PowerStock = 0;
    int SupplyProd = 0, AmmoProd = 0, PowerProd = 0;
    int MoneyProd = 0, WSUProd = 0, ConsProd = 0;
    TSupplyFlow SupplyFlow;

    // --- People
    mutable int PopTotal = 0; ///< read through GetPopTotal
    TClassValues Pop{};       ///< by SocialClass
    int Education = 0, Militancy = 0, Contentment = 0;
    int PopBehaviour = Behaviour::Normal;
    TDoubleList Religions, Ethnics; ///< UID to percent
    TPopChanges PopChanges;

    // --- War
    int MaxTrench = 0; ///< the deepest entrenchment dug here
    int TrafficWeight = 0;
    /// Neighbours from which an attacker crosses no river while the region holds a main structure.
    std::array<int, 3> NoCrossing{NoUID, NoUID, NoUID};
    std::vector<int> DistantBlockadeTargets, DistantBlockaders;
    std::vector<TFaction*> AirFactions; ///< those with air units here; filled by the air phase
    std::vector<TBattleItem> BattleItems;

    // --- Working values of the host
    bool HostFlag = false;   ///< cleared when the orders are taken in
    bool Resupplied = false; ///< units drew supply here
    bool GarrisonLost = false;
    TSupplyInfos SupplyInfos; ///< where this region can send supply
    bool SupplyListBuilt = false;
    std::array<int, 3> SupplyWantSums{}; ///< by SupplyType

    // --- For the screen
    /// In a market region: the UID of the faction whose fleets lie on each display slot.
    std::array<int, 9> Berths{NoUID, NoUID, NoUID, NoUID, NoUID, NoUID, NoUID, NoUID, NoUID};
    int AirfieldMark = -1;            ///< -1 none, 0 idle, 1 active
    Lines DynGraphics;                ///< as saved
    std::vector<TDynImage> DynImages; ///< the same, taken apart
    std::vector<TRegionBorder> Borders;
    std::vector<int> OutLanes, InLanes; ///< indexes of the lanes in use
    int LaneLevel = 0, LandLaneCapacity = 0;
    int OverlayMark = 0; ///< the number of tinted layers in this frame
    TColor OverlayColour1 = 0, OverlayColour2 = 0, KeptOverlayColour = 0;
    std::string OverlayPicture1, OverlayPicture2;
    int FogCache = -1;        ///< -1 not known, else 0 or 1
    int ViewStatusCache = -1; ///< -1 not known, else 0 to 2

    // --- world/regions/URegionRecord.cpp
    TRegionCmn(int uid, TRegionCmns& commons);
    TRegionCmn(const TRegionCmn&) = delete;
    TRegionCmn& operator=(const TRegionCmn&) = delete;

    TRegionDef& GetDef() const;
    /// See Refresh. Does nothing while the list is frozen.
    void Update(int flags);
    void CalcOwner();
    /// News for both when the region has passed from one to the other without a fight or a treaty.
    void TellOfNewOwner(const TFaction* before) const;
    /// True when there was nothing to do.
    bool CalcBorders(ForceRebuild force);
    /// Takes what leaves the game out of the record at once, also while the list is frozen.
    void Forget(const TGroup& group);
    void Forget(const TStructure& structure);

    TGroup* GetGroupByUID(int factionUID, int groupUID) const;
    bool HasNoMajorStructure() const;
    int CountSupplyUsers(int factionUID) const;
    TStaffing GetStructureOutputs() const; ///< the staff of all structures together
    /// What one more would make each turn, with the people and the roads of today.
    TDoubleList ForecastOutput(const TStrucDef& structure, TFaction& builder);
    /// What it would use.
    TDoubleList ForecastInput(const TStrucDef& structure, TFaction& builder) const;

    bool IsBlocked() const { return BlockState != Block::Open; }
    bool IsPillaged() const { return Forage == 1; }
    bool HasRailway() const { return TransportLvl == Transport::Rail || TransportLvl == Transport::DoubleRail; }
    bool HasBrokenRailway() const {
        return TransportLvl == Transport::DestroyedRail || TransportLvl == Transport::DestroyedDoubleRail;
    }

    // Stocks and these productions never fall below 0.
    int GetStock(int type) const;
    void SetStock(int type, int amount);
    void SetSupplyStock(int amount) { SupplyStock = std::max(0, amount); }
    void SetAmmoStock(int amount) { AmmoStock = std::max(0, amount); }
    void SetPowerStock(int amount) { PowerStock = std::max(0, amount); }
    void SetMoneyProd(int amount) { MoneyProd = std::max(0, amount); }
    void SetWSUProd(int amount) { WSUProd = std::max(0, amount); }
    void SetConsProd(int amount) { ConsProd = std::max(0, amount); }

    int GetLoyalty() const;
    void SetLoyalty(int loyalty);
    void SetForage(int forage) { Forage = forage; }
    void SetCivLevel(int level); ///< 0 to 3; sets the development too
    void SetDevelopment(int development);
    int GetDevelopmentTier() const; ///< 0 wild, 1 cleared, 2 developed, 3 civilized
    int GetDevMoveSpeed() const;    ///< percent

    // --- The "{GlobalRegionData}" block: world/regions/URegionRecord_Save.cpp
    void Serialize(TBlockWriter& out) const;
    bool UnSerialize(LineSpan lines);

    // --- Dynamic images: world/regions/URegionRecord_Images.cpp
    /// X and Y are map coordinates, or codes for places in the region (-999, -999: its centre).
    void AddDynGraphic(const TDynImage& image);
    /// Removes every image whose entry holds the text anywhere.
    void RemoveDynGraphics(std::string_view text);
    std::string GetDynGraphicsText() const;
    void SetDynGraphicsText(std::string_view packed);
    void BuildDynGraphics();

    // --- Population: world/regions/URegionRecord_Population.cpp
    /// Under the advanced rules of society the sum of the classes.
    int GetPopTotal() const;
    int GetPopTotalRaw() const { return PopTotal; }
    void SetPopTotalRaw(int people);
    void ResetPopulation();
    void SetPop(int socialClass, int people);
    int GetClassPerc(int socialClass) const;
    void SetMilitancy(int percent);
    void SetContentment(int percent);
    void SetEducation(int percent);
    /// The people whom the owner commands whatever its control: mostly townsfolk.
    int GetWeightedPopulation() const;
    int GetNonWeightedPopulation() const;
    static int GetOwnerWeight(int socialClass); ///< percent

    /// Spreads a gain or a loss over the classes by chance. False when not all of it could be applied.
    bool ChangePop(int change, TClassSet classes = AllClasses);
    /// The people who come or go are of this ethnic group and religion; -1 for none.
    void ChangePopWithShares(int change, int ethnic, int religion);
    /// Each class's change counts by its share of the people.
    void ChangeMilitancyByClass(const TClassValues& changes, MoodScale scale);
    void ChangeContentmentByClass(const TClassValues& changes, MoodScale scale);
    void ChangeEducationByClass(const TClassValues& changes, MoodScale scale);
    /// The changes are in hundredths of a point and count by the group's share.
    void ChangeByEthnic(int ethnic, int contentment, int education, int militancy);
    void ChangeByReligion(int religion, int contentment, int education, int militancy);

    /// The people that all structures here can employ.
    int GetClassNeeds(int socialClass) const;
    /// The structure needs peasants or workers, and the region has neither.
    bool LacksLabourFor(const TStrucDef& def) const {
        return def.Population[SocialClass::Peasants] + def.Population[SocialClass::Workers] > 0 &&
               Pop[SocialClass::Peasants] == 0 && Pop[SocialClass::Workers] == 0;
    }
    int GetMiddleNeeds() const { return GetClassNeeds(SocialClass::Middle); }
    int GetWorkersNeeds() const { return GetClassNeeds(SocialClass::Workers); }
    int GetPeasantsNeeds() const { return GetClassNeeds(SocialClass::Peasants); }
    int GetUpperMobilityCap(KeyRegion key) const; ///< may be negative

private:
    friend class TRegionCmns;
    void GatherViews();
    void Rebuild();
};

/// The group of that UID; nothing, and a critical line in the name of `asker`, when it is another faction's.
TGroup* FindGroupOfFaction(const TListGroups& groups, int factionUID, int groupUID, const char* asker, int region);
