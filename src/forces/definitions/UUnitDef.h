// Unit definitions: the models that a unit is raised with, where it may be raised, and how it is named and drawn.
#pragma once

#include "forces/UForceTypes.h"
#include "foundation/UAssets.h"
#include "foundation/lists/ULists.h"
#include "rules/UAttributes.h"
#include "rules/UDefList.h"

/// So many elements of one model, or of one family.
struct TElementQuota {
    int Key = 0;
    int Count = 0;
};

class TUnitDef {
public:
    int UID = NoUID;
    std::string Name, ShortName, Text;
    std::string Bitmap, SymbolID;
    TColor Color = 0xFFFFFFFF;
    bool DoubleLength = false; ///< Takes two places in the recruitment lists.
    std::string NationTag, OverrideTag;
    std::string ArmyNames;
    TMixedDoubleList CustomNames; ///< Names for its units; the key is an area, or -1 for anywhere.
    TAttributes Attributes, BuildAttributes;

    std::vector<TElementQuota> Models;   ///< By model UID, in file order.
    std::vector<TElementQuota> Families; ///< By family: what the unit may absorb.
    int Reserved = -1;                   ///< The most elements of a unit; -1: no limit.
    int CmdCost = 1, Pillage = 0;

    int ForcePool = -1, AutoRaise = -1, RaiseRule = 0, BuildWeight = 0;
    std::string PoolGeneration;
    int Area = NoUID, AltArea = NoUID, HomeArea = NoUID;
    int TechAutoUpg = NoUID, TrainAutoUpg = NoUID, TechUpgAlt = NoUID;
    int AIColAffinity = 0, AISiegeAffinity = 0, AIPowerAffinity = 0;

    // --- Composition and values: forces/definitions/UUnitDef.cpp. Models that do not exist are passed over.
    bool HasModel(int modelUID) const;
    /// The elements of a full unit.
    int GetModelCount() const;
    /// `count` less that of the first entry of the model.
    int GetCountDifference(int modelUID, int count) const;
    bool HasFamily(int family) const;
    int GetFamilyCount(int family) const;
    int GetFamilyTotal() const;
    /// Logs a definition without models.
    const TModel* GetFirstModel() const;
    /// The first when there is only one.
    const TModel* GetSecondModel() const;
    bool HasNonSupportModel() const;
    bool IsSupportOnly() const { return !HasNonSupportModel(); }
    int GetKind() const;
    int GetClass() const;
    /// One of eight request slots: the land sub types, 6 for inshore ships, 7 for other ships; -1 when unknown.
    int GetSubType() const;
    int GetPowerValue() const;
    /// The models' costs, the money changed by that percentage.
    TCosts GetCost(int moneyPercent = 0) const;
    /// Letter case counts.
    bool HasAttribute(std::string_view text) const;
    /// The number behind the name, 1 when it stands alone, 0 when it is absent.
    int GetBuildAttribute(std::string_view name) const;

    // Picture names of counters
    const std::string& GetNameSuffix() const;
    std::string GetUnitName() const;
    std::string GetArmyOrFleetName() const;

    // --- Loading: forces/definitions/UUnitDef_Files.cpp. The text is "key|count".
    void AddModelText(std::string_view text);
    void AddFamilyText(std::string_view text);

private:
    std::string ComputeNameSuffix() const;

    mutable std::string NameSuffix;
};

class TListUnitDefs : public TDefList<TUnitDef> {
public:
    TListUnitDefs();

    /// From the folder's definition files, or from its cache file. Needs the models and areas.
    /// False when the UIDs do not run from 0 without gaps: the program cannot go on.
    bool Load();
    bool LoadFromFile(std::string_view folder);

    /// The last definition that lists this model and no other.
    const TUnitDef* FindSingleModelDef(int modelUID) const;
    /// How many of the definitions, from index `start` on, fit into that many places of a recruitment list.
    int CountFitting(std::span<const int> uids, int start, int places) const;
    bool CheckDatas() const;

    // --- Files and cache file: forces/definitions/UUnitDef_Files.cpp
    Lines WriteCache() const;
    /// False when the lines are damaged; the list is then empty.
    bool ReadCache(const Lines& lines);

private:
    bool LoadCache(std::string_view path);
    bool ReadDefinitionFiles(std::string_view folder);
};

extern TListUnitDefs UnitDefs;

/// Of the models with the most elements, the lowest UID that is no support model, else the lowest of all.
const TModel* FindLeadingModel(std::span<const TElementQuota> models);
