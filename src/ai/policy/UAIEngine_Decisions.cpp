// Which regional decisions the computer takes, and where.
#include "ai/UAIStep.h"

#include "factions/UFaction.h"
#include "factions/UPolicyTurns.h"
#include "factions/colonies/UColonialModule.h"
#include "foundation/lists/URandomBag.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "rules/UFacAttribDef.h"
#include "rules/UMerchandise.h"
#include "rules/URegionDecisionsDef.h"
#include "settings/USettings.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

using AI = TAIEngine;

int LevelOf(const TFaction& faction, int asset) {
    return faction.GetResourceLevel(AssetMerchandise[asset]);
}

int FundsLevel(const TFaction& faction) {
    return (LevelOf(faction, Asset::Capital) + LevelOf(faction, Asset::Money)) / 2;
}

/// The measure of how many decisions it keeps going at once.
int Ambition(const TFaction& faction) {
    constexpr int ByFunds[] = {-2, -2, -2, 0, 2, 4, 6};
    const int projection = faction.Attributes.GetValue(FacAttrib::Projection), funds = FundsLevel(faction);
    const int standing = faction.GetKind() == FactionKind::Major ? 4 : 2;
    const int reach = projection == 1 ? 2 : projection == 2 ? 3 : 0;
    return standing + reach + ByFunds[IsIndexOf(funds, ByFunds) ? funds : 0];
}

/// A bag of regions that knows how often each lies in it.
struct TRegionOdds {
    TRandomBag Bag;
    std::vector<int> Weights = std::vector<int>(GameSim->Regions->Count());

    void Add(int regionUID, int weight) {
        const int before = Bag.Count();
        Bag.Add(regionUID, weight);
        Weights[regionUID] += Bag.Count() - before;
    }
};

/// Under the simple rule a faction has a loyalty also where it has never been.
const TRegion* ViewOf(const TFaction& faction, int regionUID) {
    return faction.Regions->Fetch(regionUID, rulSimpleLoyalty ? CreateViews::Yes : CreateViews::No);
}

// --- The simple mode: any decision goes where the faction has most at stake

TRegionOdds WeighByStake(const TFaction& faction) {
    constexpr int LeastLoyalty = 25;
    const TRegionCmns& regions = *GameSim->Regions;
    TRegionOdds odds;
    for (int uid = 0; uid < regions.Count(); ++uid) {
        if (RegionDefs.IsWaterRegion(uid)) continue;
        if (faction.GetLegitRegions().Contains(uid))
            odds.Add(uid, regions.GetRegionValue(uid) / 8 + 2);
        else if (const TRegion* view = ViewOf(faction, uid); view && view->GetLoyalty() >= LeastLoyalty)
            odds.Add(uid, regions.GetRegionValue(uid) / 20 + 2);

        if (const int influence = rulColonialMode >= RuleMode::Simple ? faction.GetRegionSOIValue(uid) : 0;
            influence > 0)
            odds.Add(uid, influence * (GameSim->Colonies->IsAreaCapital(uid) ? 8 : 2));
    }
    return odds;
}

// --- The advanced mode: the decision's own keys say what makes a region suitable

int ByLevel(int level, int perLevel, int cutOffLevel, int cutOffValue) {
    return level > cutOffLevel ? level * perLevel : cutOffValue;
}

int WeighPlace(const TFaction& faction, const TRgnDecisionDef& def, const TRegionCmn& record) {
    const TRegionCmns& regions = *GameSim->Regions;
    const int uid = record.UID;
    int weight = ByLevel(regions.GetCityLevel(uid), def.AIModChanceCitylevel, def.AIModChanceCutOffCityLevel,
                         def.AIModChanceCutOffCityValue) +
                 ByLevel(regions.GetHarborLevel(uid), def.AIModChanceHarborlevel, def.AIModChanceCutOffHarborLevel,
                         def.AIModChanceCutOffHarborValue) +
                 ByLevel(regions.GetFortLevel(uid), def.AIModChanceFortLevel, def.AIModChanceCutOffFortLevel,
                         def.AIModChanceCutOffFortValue);
    if (record.VP > 0) weight += def.AIModChanceIsStratRegion;
    if (faction.IsObjectiveRegion(uid)) weight += def.AIModChanceIsObjRegion;
    if (const TRegion* view = ViewOf(faction, uid))
        weight +=
            view->GetLoyalty() * def.AIModChanceLoyaltyChunk / 10 + view->Control * def.AIModChanceControlChunk / 10;
    return weight + (record.IsPillaged() ? def.AIModChancePillaged : def.AIModChanceNotPillaged);
}

int WeighFighting(const TFaction& faction, const TRgnDecisionDef& def, const TRegionCmn& record) {
    const TRegionCmns& regions = *GameSim->Regions;
    const int uid = record.UID;
    const TRegion* view = faction.Regions->Find(uid);
    const bool besieged = view && view->HasStructures() && view->Contested;
    int weight = besieged ? def.AIModChanceBesiegedOwn : def.AIModChanceNotBesiegedOwn;
    if (def.AIModChanceBesiegedOpp != 0 || def.AIModChanceNotBesiegedOpp != 0)
        weight += regions.IsEnemyBesieged(faction, uid) ? def.AIModChanceBesiegedOpp : def.AIModChanceNotBesiegedOpp;
    if (record.Groups.empty()) return weight;

    if (def.AIModChanceHasEnemy != 0 || def.AIModChanceNoEnemy != 0)
        weight += regions.CountGroupsSeen(AnyKind, faction, {}, Relation::Enemy, uid) > 0 ? def.AIModChanceHasEnemy
                                                                                          : def.AIModChanceNoEnemy;
    if (def.AIModChanceEnemyChunk != 0)
        weight += def.AIModChanceEnemyChunk *
                  regions.GetEnemyPower(faction, uid, CountTrenches::No, OnlySeen::No, AnyKind) / 100;
    if (def.AIModChanceFriendlyChunk != 0)
        weight += def.AIModChanceFriendlyChunk * regions.GetAlliedPower(faction, uid, AnyKind) / 100;
    return weight;
}

TRegionOdds WeighForDecision(const TFaction& faction, const TRgnDecisionDef& def) {
    const int everywhere = def.AIBaseChance + faction.GetEP() * def.AIModChanceEPChunk / 10 +
                           faction.GetVP() * def.AIModChanceVPChunk / 100;
    const int byMeans = def.AIModChanceMoneyLevel * FundsLevel(faction) +
                        def.AIModChanceWSULevel * (LevelOf(faction, Asset::WSU) + LevelOf(faction, Asset::Steel)) +
                        def.AIModChanceConscriptLevel * LevelOf(faction, Asset::Conscript) +
                        def.AIModChanceGoodsLevel * LevelOf(faction, Asset::Mfg) +
                        def.AIModChanceMoraleLevel * LevelOf(faction, Asset::Morale);
    TRegionOdds odds;
    for (const TRegionCmn* record : *GameSim->Regions) {
        if (def.AIMustBeSea == 1 && !RegionDefs.IsWaterRegion(record->UID)) continue;
        const int weight = everywhere + WeighPlace(faction, def, *record) + WeighFighting(faction, def, *record);
        if (weight > 0) odds.Add(record->UID, weight + byMeans);
    }
    return odds;
}

// --- Taking them

/// The others of this turn are paid from the same stocks.
bool CanPayAsWell(const TFaction& faction, int regionUID, int decisionUID) {
    TCosts bill = ResourceListToCostRecord(faction.GetThisTurnDecisionCosts());
    AddAssets(bill, faction.GetDecisionInputCost(regionUID, decisionUID));
    return faction.CanChangeAssets(bill);
}

void TryDecision(TFaction& faction, const TRgnDecisionDef& def, TRegionOdds& odds) {
    if (odds.Bag.IsEmpty()) return;
    const bool advanced = def.AIImprovedCalc != 0;
    const char* mode = advanced ? "_HRD_ Advanced Mode" : "_HRD_ Simple Mode";
    const TRegionCmn& region = GameSim->Regions->GetItem(odds.Bag.Draw());
    const int chance = odds.Weights[region.UID] * (advanced ? 1 : def.AIBaseChance);

    DecisionCode refusal =
        faction.CanTakeRegionDecision(region.UID, def.UID, GameSim->CurrentTurn, DecisionCheck::NewRequest);
    if (refusal == DecisionCode::Valid && !CanPayAsWell(faction, region.UID, def.UID))
        refusal = DecisionCode::CannotPay;
    if (refusal != DecisionCode::Valid) {
        const std::string reason = advanced ? GetLocalString(Concat("strRGDReturnCode", refusal)) : Concat(refusal);
        return AI::LogAI({mode, "Decision", def.UID, def.Name, "not played as return code is", reason, "% Chance was",
                          chance, "target region was", region.UID, region.Name});
    }
    AI::LogAI({"_HRD_", advanced ? "Advanced Mode: Decision" : "Simple Mode: Decision", def.UID, def.Name, "has",
               chance, "% to be played in", region.UID, region.Name});
    if (chance < Dice(100))
        AI::LogAI({mode, "Decision", def.UID, def.Name, advanced ? "not played." : "not played, chance failed"});
    else if (faction.AddTakenDecision(region.UID, def.UID, GameSim->CurrentTurn))
        AI::LogAI({mode, "Decision", def.UID, def.Name, "played."});
}

void TakeDecisions(TFaction& faction, int ambition) {
    TRandomBag decisions;
    for (const TRgnDecisionDef* def : RgnDecisionDefs)
        if (const int left = faction.GetDecisionsLeft(def->UID); left > 0)
            decisions.Add(def->UID, double(left) * def->AIRelativePickChance);

    // Taking a decision changes none of the weights, so each bag is filled once. The simple mode's is under NoUID.
    std::map<int, TRegionOdds> bags;
    for (int tries = rgdMaxIterMultiplier * ambition; tries > 0; --tries) {
        if (faction.Economy.TakenDecisions.Count() >= 2 * ambition || decisions.IsEmpty()) return;
        const TRgnDecisionDef& def = *RgnDecisionDefs.Get(decisions.Draw());
        if (faction.GetDecisionsLeft(def.UID) <= 0) continue;
        const int key = def.AIImprovedCalc != 0 ? def.UID : NoUID;
        if (!bags.contains(key))
            bags.emplace(key, key == NoUID ? WeighByStake(faction) : WeighForDecision(faction, def));
        TryDecision(faction, def, bags.at(key));
    }
}

} // namespace

bool TAIEngine::HandleRegionsDecisions(TFaction& faction) {
    TAIStep step{"HandleRegionsDecisions", "Entering HandleRegionsDecisions (_HRD_)", "Ended HandleRegionsDecisions"};
    if (faction.IsTribal() || !IsPolicyTurn(faction, step.Name, GameSim->CurrentTurn)) return true;
    return RunStep(step, Pass, nullptr, [&] {
        const int ambition = Ambition(faction);
        if (faction.Economy.DecisionLimits.IsEmpty() || faction.Economy.TakenDecisions.Count() >= 2 * ambition)
            step.End = nullptr;
        else
            TakeDecisions(faction, rgdMaxNumMultiplier * ambition);
    });
}
