// The regional decisions that a faction has taken, and what they cost and yield.
#include "factions/UFaction.h"

#include "foundation/maths/UDice.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "rules/URegionDecisionsDef.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

/// The saved text of a taken decision is "decision&turn".
TTakenDecision Parse(const TMixedDoubleList::Pair& pair) {
    Fields values(pair.Text, '&');
    return {pair.Key, values.NextInt(NoUID), values.NextInt()};
}

bool WasTaken(const TTakenDecision& taken, TakenWhen when) {
    return when == TakenWhen::AnyTurn || (when == TakenWhen::ThisTurn) == (taken.Turn == GameSim->CurrentTurn);
}

bool HasAttribute(const TTakenDecision& taken, std::string_view attribute) {
    const TRgnDecisionDef* def = RgnDecisionDefs.TryGet(taken.DecisionUID);
    return def && def->HasAttribute(attribute);
}

/// The index of the first decision in the region that passes the test, or -1.
template <class Test>
int FindTaken(const TFaction& faction, int regionUID, Test test) {
    const auto& pairs = faction.Economy.TakenDecisions.Pairs;
    for (int index = 0; index < CountOf(pairs); ++index)
        if (pairs[index].Key == regionUID && test(Parse(pairs[index]))) return index;
    return -1;
}

TCosts AtLeastAbsolute(const TRgnDecisionInput& amounts, int relativeBase) {
    TCosts relative = amounts.Rel;
    ScaleAssets(relative, WithDays::Yes, relativeBase / 100.0);
    return MaxAssets(amounts.Abs, relative, WithDays::Yes);
}

bool IsConcerned(const TFaction& faction, const TFaction* owner, int ownKind) {
    return !owner || ownKind == OwnKind::Everyone || (ownKind == OwnKind::Enemy && faction.IsEnemyOf(owner)) ||
           (ownKind == OwnKind::Own && faction.IsAllyOf(owner));
}

/// The region itself, or those of the area that it heads.
std::vector<TRegion*> RegionsReached(const TFaction& faction, int regionUID, const TRgnDecisionDef& def,
                                     const TRgnDecisionInput& change) {
    if (!change.OnArea) return {&faction.Regions->At(regionUID)};
    const TArea* area = def.MustBeHeadOfMidHierarchy    ? Areas.GetMidAreaOfRegion(regionUID)
                        : def.MustBeHeadOfHighHierarchy ? Areas.GetGrandAreaOfRegion(regionUID)
                                                        : nullptr;
    std::vector<TRegion*> views;
    if (area)
        for (int region : *area)
            if (IsConcerned(faction, GameSim->Regions->GetOwner(region), change.OwnKind))
                views.push_back(&faction.Regions->At(region));
    return views;
}

} // namespace

void TFaction::ChangeDecisionLimit(int decisionUID, int delta) {
    Economy.DecisionLimits.SetValue(decisionUID, delta, Accumulate::Yes, DropBelowOne::Yes);
}

int TFaction::GetDecisionsLeft(int decisionUID, DecisionCount count) const {
    int left = Economy.DecisionLimits.GetValue(decisionUID);
    if (count == DecisionCount::RawLimit || left >= UnlimitedPool) return left;
    for (const auto& pair : Economy.TakenDecisions)
        if (Parse(pair).DecisionUID == decisionUID) --left;
    return left;
}

bool TFaction::AddTakenDecision(int regionUID, int decisionUID, int turn) {
    if (IsDecisionTaken(regionUID, decisionUID)) return false;
    Economy.TakenDecisions.Add(regionUID, Concat(decisionUID, '&', turn));
    return true;
}

bool TFaction::RemoveTakenDecision(int regionUID, int decisionUID) {
    const int index = IndexOfTakenDecision(regionUID, decisionUID);
    Economy.TakenDecisions.Delete(index);
    return index >= 0;
}

bool TFaction::RemoveTakenDecisionWithAttrib(int regionUID, std::string_view attribute) {
    const int index =
        FindTaken(*this, regionUID, [&](const TTakenDecision& taken) { return HasAttribute(taken, attribute); });
    Economy.TakenDecisions.Delete(index);
    return index >= 0;
}

int TFaction::IndexOfTakenDecision(int regionUID, int decisionUID) const {
    return FindTaken(*this, regionUID, [&](const TTakenDecision& taken) { return taken.DecisionUID == decisionUID; });
}

int TFaction::GetTakenDecisionTurn(int regionUID, int decisionUID) const {
    const int index = IndexOfTakenDecision(regionUID, decisionUID);
    return index < 0 ? -1 : GetTakenDecisionAt(index).Turn;
}

std::vector<int> TFaction::ListTakenDecisions(int regionUID, int kind, TakenWhen when) const {
    std::vector<int> decisions;
    for (const auto& pair : Economy.TakenDecisions) {
        if (pair.Key != regionUID) continue;
        const TTakenDecision taken = Parse(pair);
        const TRgnDecisionDef* def = RgnDecisionDefs.TryGet(taken.DecisionUID);
        if (def && (kind == AnyKind || def->Kind == kind) && WasTaken(taken, when)) decisions.push_back(def->UID);
    }
    return decisions;
}

bool TFaction::IsDecisionTaken(int regionUID, int decisionUID, TakenWhen when) const {
    const int index = IndexOfTakenDecision(regionUID, decisionUID);
    return index >= 0 && WasTaken(GetTakenDecisionAt(index), when);
}

bool TFaction::HasTakenDecisionWithAttrib(int regionUID, std::string_view attribute, TakenWhen when) const {
    auto matches = [&](const TTakenDecision& taken) { return WasTaken(taken, when) && HasAttribute(taken, attribute); };
    return FindTaken(*this, regionUID, matches) >= 0;
}

int TFaction::RandomRegionWithDecisionAttrib(std::string_view attribute, TakenWhen when) const {
    std::vector<int> regions;
    for (const TTakenDecision& taken : GetTakenDecisions())
        if (WasTaken(taken, when) && HasAttribute(taken, attribute)) regions.push_back(taken.RegionUID);
    return regions.empty() ? NoUID : regions[Dice(CountOf(regions)) - 1];
}

bool TFaction::HasTakenDecision(int regionUID) const {
    return Economy.TakenDecisions.HasKey(regionUID);
}

TTakenDecision TFaction::GetTakenDecisionAt(int index) const {
    const auto& pairs = Economy.TakenDecisions.Pairs;
    return IsIndexOf(index, pairs) ? Parse(pairs[index]) : TTakenDecision{};
}

std::vector<TTakenDecision> TFaction::GetTakenDecisions() const {
    std::vector<TTakenDecision> decisions;
    for (const auto& pair : Economy.TakenDecisions) decisions.push_back(Parse(pair));
    return decisions;
}

TCosts TFaction::GetDecisionInputCost(int regionUID, int decisionUID) const {
    const TRgnDecisionDef* def = RgnDecisionDefs.TryGet(decisionUID);
    return def ? AtLeastAbsolute(def->Input, GetDecisionRelBase(regionUID, decisionUID)) : TCosts{};
}

TCosts TFaction::GetDecisionOutputGain(int regionUID, int decisionUID) const {
    const TRgnDecisionDef* def = RgnDecisionDefs.TryGet(decisionUID);
    return def ? AtLeastAbsolute(def->Output, GetDecisionRelBase(regionUID, decisionUID)) : TCosts{};
}

int TFaction::GetDecisionRelBase(int regionUID, int decisionUID) const {
    const TRgnDecisionDef* def = RgnDecisionDefs.TryGet(decisionUID);
    if (!def) return 0;
    const TRgnDecisionOutput& rule = def->Output;
    int base = rule.RelBaseFlatValue;
    if (!RegionDefs.IsRegion(regionUID)) return base;

    const TRegionCmns& regions = *GameSim->Regions;
    const TRegion* view = Regions->Find(regionUID);
    const TRegionDef& region = *RegionDefs.Get(regionUID);
    const int areaUID = def->MustBeHeadOfHighHierarchy ? region.GrandArea : region.MidArea;

    if (rule.RelBaseOwnRgnCityLevel && view && view->FindCity()) base += view->FindCity()->Level;
    if (rule.RelBaseOwnAreaCityLevel && areaUID != NoUID)
        base += regions.SumCityLevelsOfFactionInArea(UID, areaUID, BlockedRegions::Ignored);
    if (!rule.RelBaseUseLoyCoeff) return base;

    const bool headsArea = (def->MustBeHeadOfHighHierarchy || def->MustBeHeadOfMidHierarchy) && areaUID != NoUID;
    const int loyalty = headsArea ? regions.GetLoyaltyInfos(UID, areaUID).Average : view ? view->GetLoyalty() : 100;
    return PercentOf(base, loyalty);
}

void TFaction::ApplyDecisionSpecialInputCost(int regionUID, int decisionUID) {
    const TRgnDecisionDef* def = RgnDecisionDefs.TryGet(decisionUID);
    if (!def || (def->Input.Loyalty == 0 && def->Input.Control == 0)) return;
    for (TRegion* view : RegionsReached(*this, regionUID, *def, def->Input)) {
        if (def->Input.Loyalty != 0) GameSim->Regions->ChangeLoyalty(this, view->UID, -def->Input.Loyalty);
        view->SetControl(view->Control - def->Input.Control);
        GameSim->Regions->Update(view->UID);
    }
}

void TFaction::ApplyDecisionSpecialOutputGain(int regionUID, int decisionUID) {
    const TRgnDecisionDef* def = RgnDecisionDefs.TryGet(decisionUID);
    if (!def || (def->Output.Loyalty == 0 && def->Output.Control == 0)) return;
    for (TRegion* view : RegionsReached(*this, regionUID, *def, def->Output)) {
        if (def->Output.Loyalty != 0) {
            view->SetLoyalty(view->GetLoyalty() + def->Output.Loyalty);
            if (def->Output.Loyalty > 0) GameSim->Regions->TakeLoyaltyFromRivals(*this, view->UID);
        }
        view->SetControl(view->Control + def->Output.Control);
        GameSim->Regions->Update(view->UID);
    }
}

TDoubleList TFaction::GetThisTurnDecisionCosts() const {
    TDoubleList costs;
    for (const TTakenDecision& taken : GetTakenDecisions())
        if (WasTaken(taken, TakenWhen::ThisTurn))
            AddCostRecordToResourceList(GetDecisionInputCost(taken.RegionUID, taken.DecisionUID), costs);
    return costs;
}

TDoubleList TFaction::GetDecisionGainsOfThisTurn() const {
    constexpr int certain = 100;
    TDoubleList gains;
    for (const TTakenDecision& taken : GetTakenDecisions()) {
        const TRgnDecisionDef* def = RgnDecisionDefs.TryGet(taken.DecisionUID);
        if (!def || !def->TakesEffectIn(GameSim->CurrentTurn, taken.Turn)) continue;
        if (WasTaken(taken, TakenWhen::ThisTurn) && def->GetSuccessChance() < certain) continue;
        AddCostRecordToResourceList(GetDecisionOutputGain(taken.RegionUID, taken.DecisionUID), gains);
    }
    return gains;
}
