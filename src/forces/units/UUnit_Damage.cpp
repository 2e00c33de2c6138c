// How a unit takes hits, wears away without supply or in the field, and comes out of refit.
#include "forces/UForceRules.h"
#include "foundation/lists/URandomBag.h"
#include "foundation/maths/URepeats.h"
#include "game/UGameSim.h"
#include "host/UHost.h"

namespace {

/// By their hits; a bare commander only when no troops are left.
TSubUnit* DrawElementToHit(const TUnit& unit) {
    TRandomPntBag<TSubUnit> bag;
    for (TSubUnit* element : unit.Elements)
        if (!element->IsLeaderOnly()) bag.Add(element, element->Hits);
    if (bag.IsEmpty())
        for (TSubUnit* element : unit.Elements) bag.Add(element, element->Hits);
    return bag.IsEmpty() ? unit.GetRandomElement() : bag.Draw();
}

void Hit(TSubUnit& element, const TDamageRecord& order) {
    constexpr int ArmourHoldsAbove = 20; // percent of cohesion
    if (element.Hits <= PercentOf(element.GetModel().Hits, order.UnitDamageParam)) return;
    if (order.Attrition)
        element.ApplyWeatherHitLoss(1, WeatherShield::None);
    else if (order.Bombardment && element.HasAttribute("*ArmoredShip*") &&
             element.GetCohesionPercent() > ArmourHoldsAbove)
        element.SetCohesion(element.Cohesion - 1);
    else
        element.SetHits(element.Hits - 1);
}

/// Losses of one group in one place and from one cause make one message.
void RecordLoss(const TSubUnit& element, const TGroup& group, TFaction& faction) {
    const int cause = faction.Losses.Cause;
    if (cause == LossCause::NotRecorded) return;
    TLossList& pending = faction.Losses.Pending;
    TLoss* loss = pending.empty() ? nullptr : &pending.back();
    if (!loss || loss->GroupUID != group.UID || loss->Kind != cause || loss->RegionUID != group.StartSubSpace)
        loss = &pending.Add({.GroupUID = group.UID,
                             .GroupName = group.GetName(),
                             .RegionUID = group.StartSubSpace,
                             .Day = GameSim->Host->Day,
                             .Kind = cause});
    ++loss->LostCount;
    if (element.GetModel().VPValue < 1)
        ++loss->PlainCount;
    else
        (element.IsNavalClass() ? loss->NavalNames
         : element.IsAirClass() ? loss->AirNames
                                : loss->GroundNames)
            .push_back(element.GetName());
}

/// Percentages of the elements' base losses.
struct TWear {
    int Cohesion = 100, Hits = 100;

    void Add(int cohesion, int hits, int share = 100) {
        Cohesion += PercentOf(cohesion, share);
        Hits += PercentOf(hits, share);
    }
};

TWear WearIn(const TRegionCmn& region, const TUnit& unit, const TFaction& faction) {
    TWear wear;
    if (const TStructure* town = region.Structures.FindCityScape(); town && faction.IsAllyOf(town->Faction))
        wear.Add(cohCityScapeMod, atrCityScapeMod);
    if (region.IsPillaged()) wear.Add(cohPillagedMod, atrPillagedMod);

    wear.Add(ByHarshness(GameSim->Weather->GetFatigue(region.UID), cohHarshWeaMod, cohVHarshWeaMod),
             ByHarshness(HarshnessOfRegion(region.UID), atrHarshWeaMod, atrVHarshWeaMod));

    if (const TRegion* view = unit.GetRegion()) wear.Add(cohLoyaltyMod, atrLoyaltyMod, view->GetLoyalty());
    if (faction.IsEnemyOf(region.Owner))
        wear.Add(cohScorchedEarthMod, atrScorchedEarthMod, region.Owner->GetScorchEarthInfos().PillageChance);
    if (NumTurnsInRow == 4) wear.Add(wear.Cohesion, wear.Hits);
    return wear;
}

} // namespace

// --- Hits

DamageResult TUnit::ApplyHitDamage(const TDamageRecord& order) {
    const int hits = order.Attrition ? ApplyPercent(order.Hits, GetWeatherAbilityBonus()) : order.Hits;
    for (int dealt = 0; dealt < Repeats(hits); ++dealt) {
        TSubUnit* element = DrawElementToHit(*this);
        if (!element) break;
        Hit(*element, order);
        if (RemoveDestroyedElements(UpdateGroup::No) != DamageResult::Survives) break;
    }
    return RemoveDestroyedElements(UpdateGroup::Yes);
}

int TUnit::GetWeatherAbilityBonus() const {
    const int harshness = HasAbilityKind(AbilityKind::Hardiness) ? HarshnessOfRegion(StartSubSpace) : Harshness::None;
    if (harshness == Harshness::None) return 0;
    return WeatherLossChange(GetApplicableAbilities(AbilityKind::Hardiness), harshness);
}

int TUnit::GetAverageProtection() const {
    if (!pParentGroup) return 0;
    TGroup& group = *pParentGroup;
    group.CollectBattleAbilities();
    const TBattleTerrain ground = group.GetBattleTerrain();
    if (!ground.Terrain) return 0;

    const TTerrainDef& terrain = *ground.Terrain;
    const int weather = WeatherOfRegion(group.StartSubSpace);
    const double sum = SumOver(Elements, [&](TSubUnit* element) {
        const int own = element->Protection() + group.GetBattleBonuses(terrain.UID, *element).Prot;
        const int subType = element->GetSubType();
        if (group.Posture == Posture::Offensive) return own + terrain.GetATKProt(weather, subType, ground.Cover);
        const int trenches =
            subType == SubType::Artillery ? group.Entrenchment : std::min(group.Entrenchment, cbtMaxEntrenchNotArt);
        return own + terrain.GetDEFProt(weather, subType, ground.Cover) + trenches;
    });
    return Round(sum / std::max(1, Count()));
}

DamageResult TUnit::RemoveDestroyedElements(UpdateGroup update) {
    TSubUnits none;
    return CheckDamages(none, update);
}

DamageResult TUnit::CheckDamages(TSubUnits& inUse, UpdateGroup update) {
    TFaction* faction = GetFaction();
    int fallenLeaders = 0;
    for (int index = Count() - 1; index >= 0; --index) {
        TSubUnit* element = Elements[index];
        if (!element->IsDestroyed()) continue;
        if (element->IsLeader()) {
            ++fallenLeaders;
            continue;
        }
        if (faction && pParentGroup) RecordLoss(*element, *pParentGroup, *faction);
        std::replace(inUse.begin(), inUse.end(), element, static_cast<TSubUnit*>(nullptr));
        RemoveSubUnit(*element);
    }

    if (Elements.IsEmpty()) return DamageResult::Destroyed;
    if (update == UpdateGroup::Yes && pParentGroup) pParentGroup->Update(UpdateLevel::Full);
    if (fallenLeaders == Count()) return DamageResult::OnlyLeadersLeft;
    // His troops carry him off the field.
    if (fallenLeaders > 0 && CountLeaders() == 1) GetLeader()->SetHits(1);
    return DamageResult::Survives;
}

bool TUnit::IsHalfOutOfBattle() const {
    return 2 * CountWhere(Elements, [](TSubUnit* element) { return element->Battle.BattleOut; }) >= Count();
}

int TUnit::GetLeaderBonusPercent() const {
    const TSubUnit* leader = GetLeader();
    if (!leader || !pParentGroup || leader == pParentGroup->GetCommander()) return 100;
    return 100 + cbtUnitLeaderBonus * leader->GetRatingFor(pParentGroup->Posture);
}

// --- Wear

int TUnit::ApplyUnsuppliedHitLoss(int regionUID) {
    constexpr int PercentPerHungryTurn = 5, CohesionPerHit = 5;
    const TRegionCmn* region = GameSim->Regions->Fetch(regionUID);
    const bool inPillagedLand = region && region->IsPillaged() && pParentGroup && !pParentGroup->IsSheltered();
    const int weatherPercent = 100 + ByHarshness(HarshnessOfRegion(regionUID), 25, 50);

    const int before = GetTotalHits();
    for (TSubUnit* element : Elements) {
        if (element->GetSupHitPen() == 0) continue;
        int percent = element->GetSupHitPen() + PercentPerHungryTurn * element->UnsupplyCount;
        if (inPillagedLand) percent = MulDiv(percent, 120, 100);
        percent = MulDiv(percent, weatherPercent, 100);
        element->UnsupplyCount += NumTurnsInRow;

        const int loss = std::max(1, RandomRound(static_cast<double>(percent) * element->Hits / 100));
        if (loss > 1 && weatherPercent > 100)
            element->ApplyWeatherHitLoss(loss, WeatherShield::GroupAndUnit);
        else
            element->SetHits(element->Hits - loss);
        if (rulCohesion) element->SetCohesion(element->Cohesion - CohesionPerHit * loss);
    }
    return before - GetTotalHits();
}

int TUnit::ApplyHardAttrition(int regionUID) {
    const TFaction* faction = GetFaction();
    const TRegionCmn* region = GameSim->Regions->Fetch(regionUID);
    if (!faction || !region || GetKind() == ForceKind::Naval || !SuffersHardAttrition(*faction)) return 0;

    const TWear wear = WearIn(*region, *this, *faction);
    const double days = DaysPerTurn;
    int losses = 0;
    for (TSubUnit* element : Elements) {
        const int cohesion = RandomRound(days * element->GetBaseCohLoss() * wear.Cohesion / 10000);
        const int hits = RandomRound(days * element->GetBaseAttrition() * wear.Hits * element->Hits / 1000000);
        if (cohesion > 0) element->ApplyWeatherCohesionLoss(cohesion, WeatherShield::GroupAndUnit);
        if (hits > 0 && element->ApplyWeatherHitLoss(hits, WeatherShield::GroupAndUnit)) element->SetHits(1);
        losses += (cohesion > 0) + (hits > 0);
    }
    return losses;
}

// --- Refit

bool TUnit::HasMarkedElement() const {
    return AnyWhere(Elements, [](TSubUnit* element) { return element->Refit == 1; });
}

void TUnit::SetElementsMarked(bool marked) {
    for (TSubUnit* element : Elements) element->Refit = marked;
    ClearMoveCostCache();
}

bool TUnit::EndRefit() {
    bool finished = false;
    for (TSubUnit* element : Elements) {
        if (element->Refit != 1 || element->GetCohesionPercent() < element->GetRefitPercent()) continue;
        element->Refit = element->Upgraded = 0;
        element->SetHits(element->MaxHits());
        finished = true;
    }
    if (finished) ClearMoveCostCache();
    return finished && !HasMarkedElement();
}

int TUnit::GetRecoveryDays() const {
    return MaxOver(Elements, [](TSubUnit* element) {
        if (element->Refit != 1 || element->IsLeader()) return 0;
        const int lacking = std::max(0, element->GetRefitCohesionThreshold() - element->GetEffectiveCohesion());
        return Round(lacking / std::max(element->GetDailyCohesionRecovery(), 0.1));
    });
}

int TUnit::GetFlaggedPercent() const {
    if (!HasMarkedElement()) return 100;
    // The element that has furthest to go tells how far the unit has come.
    double progress = 1;
    for (const TSubUnit* element : Elements)
        progress = std::min(progress, static_cast<double>(element->GetEffectiveCohesion()) /
                                          std::max(1, element->GetRefitCohesionThreshold()));
    return Round(100 * progress);
}

bool TUnit::CompareByRecoveryDays(const TUnit* first, const TUnit* second) {
    auto daysOf = [](const TUnit* unit) { return unit ? unit->GetRecoveryDays() : 0; };
    return daysOf(first) < daysOf(second);
}
