// Structure definitions: harbors, forts, cities, depots, production sites and whatever else stands in a region.
#pragma once

#include "foundation/lists/ULists.h"
#include "foundation/lists/UUIDObject.h"
#include "rules/UAttributes.h"
#include "rules/UCosts.h"
#include "rules/UDefList.h"

#include <array>

namespace StrucKind {
enum : int { Harbor, Fort, City, Depot, ProdSite, Various };
}

/// Where a structure is listed and drawn.
namespace StrucSubKind {
enum : int { None = -1, Farm = 1, Mine = 2, Industry = 3, Civic = 4, Railway = 7 };
}

/// The fields are named after the keys of the file. `Kind` is a StrucKind, `Text` the description.
class TStrucDef : public TUIDObject {
public:
    /// Serviles, peasants, workers, middle class, upper class, aristocrats.
    using TByClass = std::array<int, 6>;

    /// Elements that a group spends to build the structure.
    struct TElementCost {
        int Type = -1; ///< -1: the pair is not used
        int Amount = 999;
    };

    // Kind and placement
    int SubKind = StrucSubKind::None, Family = 0;
    bool IsHarbor = false, IsCity = false, IsFort = false, IsDepot = false, IsProdSite = false, IsVarious = false;
    bool IsExclusive = true, InCityScape = false, InCountrySide = false, CanDuplicate = false;
    bool AllowEnemyPresence = false, PillagerCanCapture = false;
    int NoRazeLevel = 0, MaxLevel = 10, UpgradeTo1 = NoUID, UpgradeTo2 = NoUID, ResourceNeed = NoUID;
    TAttributes Attributes;
    std::string Generation, ScriptFileName, ScriptName;

    // Display
    std::string Bitmap, Sprite, SpriteAlone, PanelImage;
    int Layer = 1;
    bool AltPlateNameOffs = false;

    // Building it
    TCosts Cost;
    std::array<TElementCost, 3> Elements;
    int BuildLevel = 1, MinCityLvl = 0, MinCP = 0, MaxCP = 101, MinDev = 0, MaxDev = 100;
    int MinControl = 0, LoseControl = 100;
    int CostChangeCoastal = 0, CostChangeInland = 0, CostIncreaseTerrainPerc = 0;
    std::string RequireOtherAttribs, ExcludeOtherAttribs;
    std::string OnBuildRemTheseAttribsSelf, OnBuildRemTheseAttribsOther;
    std::string OnBuildRemTheseAttribsSelfArea, OnBuildRemTheseAttribsOtherArea;
    int BuildWeightLand = 0, BuildWeightAir = 0, BuildWeightNaval = 0, AIBuildCoeff = 100;

    // Staff and production
    TByClass Population{};
    TByClass Replacement{50, 50, 50, 50, 50, 50}; ///< for the middle class: the least efficiency without it
    TCosts InputAssets, OutputAssets;
    TDoubleList InputGoods, OutputGoods; ///< merchandise UID to amount
    /// From the attributes *ChangeOutput1* to *ChangeOutput6*: their first two parameters, and their third.
    TDoubleList OutputChanges;
    TIntList OutputChangeParams;

    // Supply, recovery and replacements
    int Supply = 0, SupplyProd = 0, AmmoProd = 0, PowerProd = 0, SupplyWant = 0, AmmoWant = 0, PowerWant = 0;
    int MinLevelSend = 1, MinLevelWant = 1;
    bool FillAmmo = false, FillPower = false, RecovUseLevel = false, AllowUnorganized = false;
    int RecoverRate = 0, RecovKind = 0, RplMinLevel = 99;

    // Colonies. CP are control points, RR is the revolt risk.
    bool ColonialStructure = false, ColonialCapitalOnly = false;
    int ColCPChgTurn = 0, ColCPChgCap = 100, ColRRChgTurn = 0, ColRRChgTurnMin = 0, ColRRChange = 0;
    int OnBuildColCPChgSelf = 0, OnBuildColCPChgOther = 0, OnBuildColCPChgSelfArea = 0, OnBuildColCPChgOtherArea = 0;
    int MinAvgCPColArea = 0, ColTradePost = 0, ExcludeColAreaStatusOther = -1;
    int ColonialProductionChange = 0, ColonialProductionChangeArea = 0;
    int CPLossOnStcLost = 0, OnBuildChangeColStatusTo = -1;

    // Garrison and loss
    int Garrison = 0, GarrisonLossChanceDestroy = 0, ChanceLoseLvlModPerLevel = 0;
    bool DestroyedNoFP = false;
    int VPGainOnStcBuilt = 0, VPLossOnStcLost = 0;

    // --- Reading: rules/UStrucDef_Read.cpp
    void Read(const TDefFile& file);

    // --- Queries: rules/UStrucDef.cpp
    /// Letter case is ignored here, but counts for the parameters, which are numbered from 1.
    bool HasAttribute(std::string_view name) const { return Attributes.HasTag(name); }
    std::string_view GetAttributeParam(std::string_view name, int index) const {
        return Attributes.GetParam(name, index);
    }
    int GetAttributeIntParam(std::string_view name, int index) const { return Attributes.GetIntParam(name, index); }

    /// Always active: a city, harbor or fort, or what is no depot and produces nothing.
    bool IsSpecial() const;
    bool IsFarmMineOrIndustry() const { return SubKind >= StrucSubKind::Farm && SubKind <= StrucSubKind::Industry; }
    bool IsBuildableByUnits() const;
    bool IsECC() const { return HasAttribute("*ECC*"); }
    /// The attribute of what puts a picture on the map: image, winter image, terrain, X, Y, tooltip.
    static constexpr std::string_view PictureOnMap = "*AddDynGraphic*";
    /// Some structures are only works on others, or on the region: none stands when they are finished.
    bool IsUsedUpWhenBuilt() const { return Attributes.HasAnyTag("*LevelUp*|*ConvertOther*|*Railroad1*|*Railroad2*"); }
    /// Merchandise UID to amount: the assets, then the goods, so a merchandise can stand twice.
    TDoubleList GetInputs() const;
    TDoubleList GetOutputs() const;
    /// The first call decides the text for good.
    const std::string& GetFittedName(std::string_view fontID, int width) const;

private:
    mutable std::string FittedName;
};

/// Get gives nothing for an index outside the list.
class TStrucDefs : public TDefList<TStrucDef> {
public:
    /// The special orders that build a structure.
    static constexpr int BuildFortOrder = 3, BuildDepotOrder = 4;

    TStrucDefs();
    void Load();
    void LoadFromFile(std::string_view folder);

    const TStrucDef* GetCity() const;
    /// What the special order builds; nothing, and an error, when it builds nothing.
    const TStrucDef* GetSpecOpStruc(int order) const;
    const TStrucDef* GetFirstDepot() const;
    const TStrucDef* FindByAttribute(std::string_view name) const;
};

extern TStrucDefs StrucDefs;
