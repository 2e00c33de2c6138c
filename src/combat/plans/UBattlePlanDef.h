// Battle plans: when a commander may choose one, how likely it is to work, and what it changes in the fighting.
#pragma once

#include "foundation/lists/ULists.h"
#include "foundation/lists/UUIDObject.h"
#include "rules/UDefList.h"

#include <array>

class TSubUnit;

/// A plan without Deployments is itself a deployment, which holds for the first round; the others follow one.
/// The fields are named after the keys of the file; "Opp" is the enemy. A `Kind` of -1 is never on offer.
class TBattlePlanDef : public TUIDObject {
public:
    /// Nothing when the key is empty.
    using TSet = std::optional<TByteSet>;

    /// A change of the chance of success for a value that is low, or high.
    struct TChanceBands {
        int LowLevel = -1, LowValue = 0, HighLevel = 0, HighValue = 0;

        int ChangeFor(int value) const { return value <= LowLevel ? LowValue : value >= HighLevel ? HighValue : 0; }
    };

    TColor Background{}, Color{};
    std::string ImageSmall, ImageMedium, Attributes;

    // When it can be chosen, and whom it concerns
    TSet Deployments, OwnAllowedFamilies, AllowTerrains, ForbidTerrains;
    int MaxStrat = 99, MaxOff = 99, MaxDef = 99, MinStrat = 0, MinOff = 0, MinDef = 0;
    std::string AllowLdrAttributes, ForbidLdrAttributes, NeedThisAttribOwn, NeedThisAttribOpp;
    int NumThisAttribOwn = 0, NumThisAttribOpp = 0;
    int MinTrenchOwn = 0, MinTrenchOpp = 0, MaxTrenchOpp = 99;

    // Whether it works, and what follows
    int SuccessBase = 100;
    TChanceBands SuccessCoh{.HighLevel = 999};         ///< by the group's cohesion percentage
    TChanceBands SuccessLdr{.HighLevel = 99};          ///< by the leader's rating
    std::array<int, 3> CounterBP{NoUID, NoUID, NoUID}; ///< the plans that counter this one
    int CounterValue = 0;                              ///< what this one adds to the chance of a plan that it counters
    int OwnCohSuccess = 0, OwnCohFail = 0, OwnCohCountered = 0;
    int BranchToFailure = NoUID, BranchToCountered = NoUID;
    int BranchSmaller = NoUID; ///< for a unit that is weaker than the one it faces

    // What it changes. Frontage and signatures are percentages; to-hit, assault and damage are added percentages.
    int SwitchROE = -1, ModMTTSG = 0;
    int ModFrontageChange = 100, ModSignature = 100, ModOppSignature = 100;
    int OwnBypassSupport = 0, OppBypassSupport = 0; ///< the chance that an attack reaches the support elements
    bool BypassAlsoRanged = false;
    int ModExtraCohCbt = 0, ModOppExtraCohCbt = 0, ModIgnoreTrench = 0;
    bool ModIgnoreTQCrossing = false, ModIgnoreTQLanding = false, ModIgnoreTQSieging = false;
    bool ModIgnoreOppTQCrossing = false, ModIgnoreOppTQLanding = false, ModIgnoreOppTQSieging = false;
    int ModRangedToHit = 0, ModAssault = 0, ModProtModifier = 0, ModOppProtModifier = 0;
    /// All eight change the hits done, also those named for cohesion.
    int ModRangedCohDmg = 0, ModRangedHitDmg = 0, ModAssaultCohDmg = 0, ModAssaultHitDmg = 0;
    int ModOppRangedCohDmg = 0, ModOppRangedHitDmg = 0, ModOppAssaultCohDmg = 0, ModOppAssaultHitDmg = 0;

    // How much the computer opponent likes it
    int AIModChanceInfChunk = 0, AIModChanceCavChunk = 0, AIModChanceArtChunk = 0, AIModChanceTankChunk = 0;
    int AIModChanceLdrStr = 0, AIModChanceLdrOff = 0, AIModChanceLdrDef = 0;
    int AIModChancePostureNeu = 0, AIModChancePostureOff = 0, AIModChancePostureDef = 0, AIModChancePosturePas = 0;
    int AIModChanceHigherDifCbtPwr = 0, AIModChanceLowerDifCbtPwr = 0;

    // --- The file, and what follows from it alone: combat/plans/UBattlePlanDef.cpp
    void Read(const TDefFile& file);
    bool IsFamilyAllowed(int family) const;
    bool IsDeploymentAllowed(int deployment) const;
    bool IsTerrainAllowed(int terrainUID) const;
    int CountCounters() const;
    /// Whether that plan counters this one.
    bool IsCounterPlan(int planUID) const { return Contains(CounterBP, planUID); }
    /// Whether this plan counters that one.
    bool CountersPlan(int planUID) const;

    // --- In a battle: combat/plans/UBattlePlanDef_Availability.cpp
    bool IsLeaderAllowed(const TSubUnit& leader) const;
    /// With a deployment of -1: as a deployment. Never without a leader.
    bool IsAvailable(int regionUID, int deployment, const TSubUnit* leader) const;
};

class TBattlePlanDefs : public TDefList<TBattlePlanDef> {
public:
    TBattlePlanDefs();
    void Load();
    void LoadFromFile(std::string_view folder);

    /// What a group follows after its plan had that PlanResult.
    const TBattlePlanDef* GetBranch(const TBattlePlanDef* plan, int result) const;
};

extern TBattlePlanDefs BattlePlanDefs;
