// What factions build in regions: cities, forts, harbors, depots, production sites; and lists of them.
#pragma once

#include "foundation/lists/ULists.h"
#include "rules/UStrucDef.h"
#include "world/URegionTypes.h"

#include <memory>

class TFaction;
class TRegion;
class TRegionCmn;
class TStructures;

/// What a structure is created from.
struct TStructureStruc {
    int UID = NewUID;
    int DefUID = NoUID;
    int FactionUID = NoUID;
    int Level = 1;
    std::string Name = "_genName"; ///< left so, the faction names it
    std::string SecondText;
    bool NotStarted = false; ///< the whole build time lies ahead
    int BuiltPercent = 100;
};

TStructureStruc InitStructureStruc(int defUID, int factionUID);

/// TStructure::UpgradeOrder.
namespace UpgradePath {
inline constexpr int None = 0, First = 1, Second = 2;
}

/// Whether amounts are those of the definition, or scaled by transport and efficiency.
enum class Amounts : bool { Actual, Flat };
/// Those that hold by the economy's rules.
Amounts GetAmountsInForce();
enum class Activate : bool { No, Yes };
enum class LogDuplicate : bool { No, Yes };
/// Whoever hands land back that he has freed for its lawful owner loses nothing by it.
enum class CostsLoser : bool { No, Yes };

class TStructure {
public:
    // --- Saved, in this order
    int UID = 0;
    int DefUID = 0;
    int Level = 0;         ///< change through SetLevel
    int BuildDaysLeft = 0; ///< 0: built
    int FactionUID = 0;    ///< 0: the player's faction. Change through SetFaction
    int Breaches = 0;
    mutable int Active = 0; ///< 1 or 0; read through IsActive
    int Supplied = 0;       ///< 1: its inputs were paid this turn
    int Style = 0;
    int FactionDefUID = 0;
    int UpgradeOrder = UpgradePath::None;
    int OrderValue2 = 0; ///< read through IsToBeRazed
    std::string Name, SecondText;

    // --- Not saved
    TStructures* Owner = nullptr; ///< the list that it stands in, or is made for
    TFaction* Faction = nullptr;  ///< only missing in a replay
    bool DestroyMark = false;     ///< lost its last level; the host removes it

    // --- Birth and identity: world/structures/UStructures.cpp
    /// Nothing, after a log line, for an unknown definition or faction. The caller adds it to a list.
    static std::unique_ptr<TStructure> Create(TStructures* owner, const TStructureStruc& record);
    /// A copy with a new UID, in no list.
    static std::unique_ptr<TStructure> Clone(const TStructure& source);

    const TStrucDef& GetDef() const;
    void SetFaction(int factionUID);
    void LinkFaction();
    TStructures* GetOwner() const { return Owner; }
    TRegion* GetRegion() const; ///< its faction's view of its region
    int GetRegionUID() const;   ///< -1 outside any region
    int GetStyle();
    /// `style` -1: the city style of its region.
    std::string GetImageName(int style = -1);
    /// The name cut to a width in pixels; the first answer is kept.
    const std::string& GetFittedName(std::string_view font, int width) const;

    // --- What its definition says
    int GetKind() const { return GetDef().Kind; }
    bool IsHarbor() const { return GetDef().IsHarbor; }
    bool IsFort() const { return GetDef().IsFort; }
    bool IsCity() const { return GetDef().IsCity; }
    bool IsDepot() const { return GetDef().IsDepot; }
    bool IsInCityScape() const { return GetDef().InCityScape; }
    bool IsInCountrySide() const { return GetDef().InCountrySide; }
    bool IsSubKind(int subKind) const { return GetDef().SubKind == subKind; } ///< 1 to 7
    bool IsExclusive() const { return GetDef().IsExclusive; }                 ///< whoever holds these owns the region
    bool CanDuplicate() const { return GetDef().CanDuplicate; }
    bool HasECC() const { return GetDef().IsECC(); }
    int GetUpgradeDefUID() const { return GetDef().UpgradeTo1; }    ///< -1 without
    int GetAltUpgradeDefUID() const { return GetDef().UpgradeTo2; } ///< -1 without
    /// Of that UpgradePath; -1 without.
    int GetUpgradeDefUID(int path) const {
        return path == UpgradePath::First    ? GetUpgradeDefUID()
               : path == UpgradePath::Second ? GetAltUpgradeDefUID()
                                             : NoUID;
    }
    int GetGarrison() const { return GetDef().Garrison; }
    int GetSupply() const { return GetDef().Supply; }
    int GetSupplyProd() const { return GetDef().SupplyProd; }
    int GetAmmoProd() const { return GetDef().AmmoProd; }
    int GetPowerProd() const { return GetDef().PowerProd; }
    std::string_view GetAttributes() const { return GetDef().Attributes.Text(); }
    bool HasAttribute(std::string_view name) const { return GetDef().HasAttribute(name); }
    /// The names are parted by "|".
    bool HasAnyAttribute(std::string_view names) const { return GetDef().Attributes.HasAnyTag(names); }
    /// The number after the attribute; 1 when it stands alone, 0 when it is absent.
    int GetAttributeValue(std::string_view name) const { return GetDef().Attributes.GetValue(name); }

    // --- State
    bool IsToBeRazed() const { return OrderValue2 == 1; } ///< by its owner's order
    void SetToBeRazed(bool razed) { OrderValue2 = razed; }
    bool IsBuilt() const { return BuildDaysLeft == 0; }
    bool IsNotStarted() const;
    bool IsUnderConstruction() const; ///< begun and not finished
    bool IsFullyBreached() const;
    bool IsBelowNoRazeLevel() const;
    bool IsSupplied() const { return Supplied == 1; }
    /// A smaller one works only for its own place.
    bool CanSendSupply() const { return Level >= GetDef().MinLevelSend; }
    void SetLevel(int level);
    /// Cities, forts, harbors and the like are always active.
    bool IsActive() const;
    void UpdateActiveState(Activate activate);

    // --- The "{Structure}" block: world/structures/UStructures_Save.cpp
    /// Nothing, after a log line, for a damaged block or an unknown definition.
    static std::unique_ptr<TStructure> CreateFromBlock(TStructures* owner, LineSpan lines);
    void Serialize(TBlockWriter& out) const;
    bool UnSerialize(LineSpan lines);

    // --- Inputs, outputs and efficiency, all factors in percent: world/structures/UStructures_Output.cpp
    /// Merchandise UID to amount for each turn.
    TDoubleList BuildInputList(Amounts amounts = Amounts::Actual) const;
    TDoubleList BuildOutputList(Amounts amounts = Amounts::Actual) const;
    int GetOutput(int merchandise) const;
    bool HasInputs() const;
    bool HasOutputs() const;
    bool CanPayInputs() const;
    bool PayInputs();
    TClassValues GetPopNeeds() const;
    int GetPopNeedsTotal() const;
    TStaffing CalcStaffing() const;
    int GetStaffingEfficiency() const;
    int GetOutputEfficiency() const;
    int GetTransportCoeff() const;      ///< in its own faction's view
    int GetOwnerTransportCoeff() const; ///< in the view of the region's owner
    int GetRulerFactor() const;
    int GetPopBehaviourProdCoeff() const;
    int GetResourceNeedFactor() const;
    int GetInputModifier() const;
    int GetBuildWeight(int kind) const;

    // --- When it is finished or lost: world/structures/UStructures_Effects.cpp
    /// What its owner loses with it. Only who takes a fort takes something from him for its strength.
    int GetVPLost(const TFaction* newOwner) const;
    int GetVPWon() const;
    /// Before it changes hands, or, without a new owner, before it is removed.
    void OnLost(TFaction* newOwner, CostsLoser cost = CostsLoser::Yes);
    void OnBuilt();
    void TriggerScript(std::string_view scriptFile, std::string_view eventName, int region, TFaction& faction) const;

private:
    TRegionCmn& GetRecord() const;

    mutable std::string FittedName;
};

/// Structures that belong to others, and the questions asked of any list. "First" is by list order.
/// A loop that can add or remove structures walks Snapshot().
class TStructureList {
public:
    int Count() const { return CountOf(Items); }
    bool IsEmpty() const { return Items.empty(); }
    auto begin() const { return Items.begin(); }
    auto end() const { return Items.end(); }
    std::vector<TStructure*> Snapshot() const { return Items; }
    TStructure* GetStructure(int index) const { return Items.at(index); }
    bool Contains(const TStructure& structure) const;

    TStructure* GetStrucByUID(int uid) const; ///< a miss is critical
    TStructure* FindByUID(int uid) const;     ///< a miss is silent
    TStructure* FindByDef(int defUID) const;
    TStructure* FindHarbor() const;
    TStructure* FindFort() const;
    TStructure* FindCity() const;
    TStructure* FindDepot() const;
    /// What the order to raze a depot is for: the depot if it can be razed, else the city if that can.
    TStructure* FindRazeableDepot() const;
    TStructure* FindCityScape() const;
    TStructure* FindExclusive() const;
    TStructure* FindTopSubKind4() const; ///< the one with the highest definition UID
    /// The first fort, else city, else depot, else the first of all.
    TStructure* GetMainStructure() const;

    bool HasKind(int kind) const;
    bool HasAttribute(std::string_view name, OnlyBuilt built) const;
    bool HasAnyAttribute(std::string_view names, OnlyBuilt built) const;
    int GetMaxAttribute(std::string_view name, OnlyBuilt built) const; ///< NotANumber without a structure
    /// From the last to the first.
    std::vector<TStructure*> ListWithAttribute(std::string_view name, OnlyBuilt built) const;
    std::vector<TStructure*> ListWithAnyAttribute(std::string_view names, OnlyBuilt built) const;
    int CountInCountrySide() const;
    int CountSubKind(int subKind) const;

    template <class Test>
    TStructure* FindFirst(Test test) const {
        for (TStructure* structure : Items)
            if (test(*structure)) return structure;
        return nullptr;
    }
    template <class Test>
    int CountIf(Test test) const {
        int count = 0;
        for (const TStructure* structure : Items) count += test(*structure);
        return count;
    }

protected:
    friend class TRegionCmn;
    std::vector<TStructure*> Items;
};

/// The structures of one faction in one region. It owns them.
class TStructures : public TStructureList {
public:
    int RegionUID; ///< -1 for a list outside any region

    explicit TStructures(int region = NoUID) : RegionUID(region) {}
    TStructures(const TStructures&) = delete;
    TStructures& operator=(const TStructures&) = delete;
    ~TStructures();

    /// The duplicate rule: one structure of a definition, unless that allows more.
    bool Accepts(const TStructure& structure, LogDuplicate log = LogDuplicate::No) const;
    /// Adds it and refreshes the region's record. A refused structure is retired, and the answer is nothing.
    TStructure* AddStruc(std::unique_ptr<TStructure> structure, LogDuplicate log = LogDuplicate::Yes);
    /// Appends without a test and without a refresh.
    TStructure* Add(std::unique_ptr<TStructure> structure);
    /// Takes it out of this list and of the region's record, without a refresh. Nothing when it is not here.
    std::unique_ptr<TStructure> Extract(const TStructure& structure);
    void Clear();

    // --- The "{StrucList}" block: world/structures/UStructures_Save.cpp
    void Serialize(TBlockWriter& out) const;
    /// Adds to what the list holds.
    bool UnSerialize(LineSpan lines);
};
