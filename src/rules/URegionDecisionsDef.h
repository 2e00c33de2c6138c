// Regional decisions: what a faction can order in one region, at what price, on what terms and to what effect.
#pragma once

#include "foundation/lists/UUIDObject.h"
#include "rules/UAttributes.h"
#include "rules/UCosts.h"
#include "rules/UDefList.h"

class TFaction;

/// What a decision is about: each kind has a window of its own.
namespace DecisionKind {
enum : int { Colonial = 1, Foreign = 2, Social = 3 };
}

/// In whose regions of an area a decision changes the loyalty to the faction, or its military control.
namespace OwnKind {
enum : int { Own = 0, Enemy = 1, Everyone = 2 };
}

/// The keys Inp_Abs_, Inp_Rel_ and SpecialInputCost_.
struct TRgnDecisionInput {
    TCosts Abs;
    TCosts Rel; ///< percent of the base that the output block describes
    int Loyalty = 0, Control = 0;
    bool OnArea = false;
    int OwnKind = ::OwnKind::Own;
};

/// The keys Out_Abs_, Out_Rel_, SpecialOutputGain_ and RelBase.
struct TRgnDecisionOutput : TRgnDecisionInput {
    int RelBaseFlatValue = 0;
    bool RelBaseOwnRgnCityLevel = false, RelBaseOwnAreaCityLevel = false, RelBaseUseLoyCoeff = false;
};

/// The fields are named after the keys of the file and start with their defaults.
class TRgnDecisionDef : public TUIDObject {
public:
    /// Colonial statuses that stand for "no bound".
    static constexpr int NoLowestStatus = -6, NoHighestStatus = 7;
    /// The same for the transport network and the level of the city.
    static constexpr int BestNetwork = 4, AnyCityLevel = 999;

    std::string ShortName, ImageMap, ImagePanel, SoundsPlayed;
    int SubType = NotANumber;
    TAttributes Attributes;
    TRgnDecisionInput Input;
    TRgnDecisionOutput Output;

    // Progress
    int BaseSuccess = 100, BaseDecay = 0, Duration = 1;
    bool CanAbortPostRequest = false, Effect_IsOneShot = true, Effect_PostponeEnd = false, Effect_RemoveFromFP = false;

    // Elements that must be in the region, next to it or within range
    std::string MustHaveInThisSUAttrib, MustHaveAdjThisSUAttrib, MustHaveRngThisSUAttrib;
    std::string MustHaveInThisSUFamily, MustHaveAdjThisSUFamily, MustHaveRngThisSUFamily;
    int MustBeWithinRange = 0, MustHaveNumQualify = 1;

    // The region
    bool MustBeHeadOfMidHierarchy = false, MustBeHeadOfHighHierarchy = false;
    bool MustBeCapital = false, MustBeColCapital = false, MustBeOwnedRegion = false, MustNotBeOwnedRegion = false;
    bool MustBeLand = true, MustBeWater = false, MustNotBePillaged = false, MustBeUnderRevolt = false;
    bool OwnMustBeBesieged = false, OppMustBeBesieged = false, MustNotBeBesieged = false;
    int MinCP = 0, MaxCP = 101, MinControl = 0, MaxControl = 100, MinLoyalty = 0, MaxLoyalty = 100;
    int TrsptLevelMin = 0, TrsptLevelMax = BestNetwork, DevLevelMin = 0, DevLevelMax = 100, DevLevelCap = 100;
    int CityMinLevel = 0, CityMaxLevel = AnyCityLevel, AvgCPColonialArea = 0, OwnerMustBeThisKind = -1;
    int MinMustHaveThisColAreaSelf = NoLowestStatus, MaxMustHaveThisColAreaSelf = NoHighestStatus;
    int ExcludeThisColAreaStatusOther = NoHighestStatus;
    int MustBeThisRgnUID = NoUID, MustBeThisAreaUID = NoUID, MustBeThisTerrain = NoUID;
    std::string MustBeTheseTerrains;

    // Attributes of earlier decisions and of structures
    std::string NeedThisAttribSelf, NeedThisAttribOther, ExcludeThisAttribSelf, ExcludeThisAttribOther;
    std::string NeedThisStrucAttribAny, NeedThisStrucAttribAdjSelf, NeedThisStrucAttribAdjAny;

    // Effects
    int Effect_CPChange = 0, Effect_CPCap = 100, Effect_ResDiscoverChance = 0;
    int Effect_RevoltTriggerChance = 0, Effect_RevoltRiskMod = 0, Effect_RevoltRiskModMin = 0;
    int Effect_DevLevelMod = 0, Effect_TrsptLevelMod = 0, Effect_TrsptLevelCap = BestNetwork;
    int Effect_ChangeLocalPop = 0, Effect_ChangePopAsNat = 0, Effect_EduMod = 0, Effect_EduCap = 100;
    int Effect_StartStructure = NoUID, Effect_RiseOwnColStatusTo = -1, Effect_LowerOthColStatusTo = -1;
    int Effect_Crisis = 0;
    bool Effect_RevealUnknownRgn = false, Effect_Pillage = false, Effect_ScriptFailIsFail = true;
    std::string Effect_ScriptFileName, Effect_ScriptName, Effect_RemoveOtherThisAttrib;
    int Effect_HideModReconSelf = 0, Effect_HideModSelf = 0, Effect_HideModReconOther = 0, Effect_HideModOther = 0;
    int Effect_CbtToHitCoeffOwn = 100, Effect_CbtToHitCoeffOpp = 100;
    int Effect_CbtRetPercCoeffOwn = 100, Effect_CbtRetPercCoeffOpp = 100;

    // Messages; an empty text sends none
    std::string Effect_Str_CPChange, Effect_Str_RevealUnknown, Effect_Str_RevoltTrigger, Effect_Str_ResDiscover;
    std::string Effect_Str_DevLevelChg, Effect_Str_TrsptLevelChg, Effect_Str_LocalPopChg, Effect_Str_PopAsNatChg;
    std::string Effect_Str_StartStructure, Effect_Str_RiseOwnStatus, Effect_Str_LowerOthStatus, Effect_Str_Crisis;
    std::string Effect_Str_Initiate, Effect_Str_Success, Effect_Str_Ongoing;
    std::string Effect_Str_HideModSelf, Effect_Str_HideModOther;

    // How readily the computer opponent picks it
    int AIRelativePickChance = 1, AIImprovedCalc = 0, AIBaseChance = 5, AIMustBeSea = 0;
    int AIModChanceMoneyLevel = 0, AIModChanceWSULevel = 0, AIModChanceConscriptLevel = 0, AIModChanceGoodsLevel = 0;
    int AIModChanceMoraleLevel = 0, AIModChanceEPChunk = 0, AIModChanceVPChunk = 0;
    int AIModChanceIsStratRegion = 0, AIModChanceIsObjRegion = 0;
    int AIModChanceCitylevel = 0, AIModChanceCutOffCityLevel = 0, AIModChanceCutOffCityValue = 0;
    int AIModChanceHarborlevel = 0, AIModChanceCutOffHarborLevel = 0, AIModChanceCutOffHarborValue = 0;
    int AIModChanceBesiegedOwn = 0, AIModChanceNotBesiegedOwn = 0;
    int AIModChanceBesiegedOpp = 0, AIModChanceNotBesiegedOpp = 0;
    int AIModChanceFortLevel = 0, AIModChanceCutOffFortLevel = 0, AIModChanceCutOffFortValue = 0;
    int AIModChanceLoyaltyChunk = 0, AIModChanceControlChunk = 0, AIModChanceNoAdjEnemy = 0, AIModChanceAdjEnemy = 0;
    int AIModChancePillaged = 0, AIModChanceNotPillaged = 0, AIModChanceHasEnemy = 0, AIModChanceNoEnemy = 0;
    int AIModChanceEnemyChunk = 0, AIModChanceFriendlyChunk = 0;

    // --- rules/URegionDecisionsDef.cpp
    void Read(const TDefFile& file);
    bool HasAttribute(std::string_view text) const { return Attributes.ContainsExactly(text); }
    /// Rolls a die when there are several.
    std::string GetRandomSound() const;
    const std::string& GetImagePanel() const { return ImagePanel; }
    const std::string& GetImageMap() const { return ImageMap; }
    std::string GetLargePanelImage() const;

    // --- In a game: world/URegionDecisionsDef_Game.cpp
    /// In a tutorial every decision succeeds, and within one turn.
    int GetSuccessChance() const;
    int GetDuration() const;
    /// Whether it yields in that turn.
    bool TakesEffectIn(int turn, int startTurn) const;
    /// Of a town; nothing where its yield is no whole amount for each of its levels.
    TCosts GetYieldPerLevel() const;
    /// What it yields and changes, a line for each.
    std::string GetEffectText() const;
    /// A short line on how often hostile tribes end it; empty when they don't.
    std::string GetTribesRisk() const;
    /// Costs, effects and constraints in the player's language.
    std::string GetDescription() const;
    /// The same, a line for each part.
    Lines GetSummary() const;
    /// True when the event's actions ran. In world/UTriggeredScript.cpp.
    bool TriggerScript(std::string_view scriptFile, std::string_view eventName, int regionUID, TFaction& faction) const;
};

/// The attribute of the decision by which a nation contests what another has in a colony.
inline constexpr std::string_view ContestStake = "*ContestStake*";

class TRgnDecisionDefs : public TDefList<TRgnDecisionDef> {
public:
    TRgnDecisionDefs();
    void Load();
    void LoadFromFile(std::string_view folder) { LoadFiles(folder); }

    /// The indexes of the decisions of that kind.
    std::vector<int> ListOfKind(int kind) const;
    /// The first decision with that attribute; nothing when there is none.
    const TRgnDecisionDef* FindByAttribute(std::string_view text) const;
};

extern TRgnDecisionDefs RgnDecisionDefs;
