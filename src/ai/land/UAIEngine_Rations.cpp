// How many troops the land feeds: where the hungry find the most, whether there is food for more, and who goes home.
#include "ai/UAIGroups.h"
#include "ai/UAIStep.h"
#include "forces/UDisbanding.h"
#include "game/UGameSim.h"

namespace {

using AI = TAIEngine;

/// What lies there for the faction, and what grows until next turn.
int FoodIn(const TFaction& faction, int regionUID) {
    const TFaction* owner = GameSim->Regions->GetOwner(regionUID);
    if (!owner || (owner != &faction && !faction.HasSupplyFrom(*owner))) return 0;
    const TRegion& region = owner->Regions->At(regionUID);
    return region.Contested ? 0 : region.GetAvailableSupply() + region.CalcSupplyProduction().Supply;
}

/// Whoever is going home eats no more.
int EatenIn(const TFaction& faction, int regionUID, const TGroup& butFor) {
    return SumOver(faction.Regions->At(regionUID).Groups, [&](const TGroup& group) {
        const bool eats = &group != &butFor && !group.HasSpecOrder(SpecialOrder::Destruct);
        return eats ? group.GetTotalSupUsage(SupplyType::General) : 0;
    });
}

/// Nobody goes home in the face of an enemy, or while he has food in his wagons.
bool MayDismiss(const AI& engine, const TGroup& group) {
    constexpr int SafeOdds = 3;
    return group.IsLand() && !group.Killed && !group.IsEmpty() && HasGoneHungry(group) && IsNearlyOutOfFood(group) &&
           IsMobile(group) && group.LinkedGroupUID == NoUID && IsOnHomeGround(group) &&
           SafeOdds * engine.GetDangerTo(OwnerOf(group), group.StartSubSpace) <= HomeOf(group).AI.AIOwnPower;
}

/// The part that finds no food; all of it when it can't be divided and doesn't leave the place empty by that.
TGroup* ChooseUnfed(TGroup& group) {
    const int need = group.GetTotalSupUsage(SupplyType::General);
    const int missing = need - AI::GetFoodFor(group, group.EndSubSpace);
    if (missing <= 0) return nullptr;
    if (TGroup* part = SplitOffStrength(group, MulDiv(group.GetStrength(), missing, need))) return part;
    const bool othersStay = AnyWhere(HomeOf(group).Groups, [&](const TGroup& other) {
        return &other != &group && other.CountLineUnits() > 0 && !other.IsMoving() &&
               !other.HasSpecOrder(SpecialOrder::Destruct);
    });
    return (othersStay || group.IsMoving()) && 2 * missing > need ? &group : nullptr;
}

void Dismiss(TGroup& group) {
    group.CancelMove(Unlink::No);
    if (HomeOf(group).FindCityScape()) group.SetInStructure(true); // there it hands in its arms
    group.SetSpecOrder(SpecialOrder::Destruct, true);
    AI::LogAI({"_DUT_", group.GetDebugText(), "goes home, as the land doesn't feed it"});
}

/// What it carries and what the place gives. Neighbours that could feed it would have filled its wagons.
int FoodAtHand(const TGroup& group) {
    const TFaction& faction = OwnerOf(group);
    const int place = group.StartSubSpace;
    return group.GetTotalCurrentSupplies(SupplyType::General) +
           std::max(0, FoodIn(faction, place) - EatenIn(faction, place, group));
}

/// A unit eats when there is enough for all of it, and a division is one unit: its brigades are fed one by one.
void TakeApartUnfedDivisions(TGroup& group) {
    constexpr int Ample = 125; // percent: harvests vary, and others draw on them too
    if (PercentOf(group.GetTotalSupUsage(SupplyType::General), Ample) <= FoodAtHand(group)) return;
    for (TUnit* unit : group.Units.Snapshot())
        while (unit->SplitCombined()) {
            unit->UpdateCombinedInfo();
            AI::LogAI({"_DUT_", Named(*unit), "is taken apart, as there isn't food for all of it"});
        }
}

} // namespace

int TAIEngine::GetFoodFor(const TGroup& group, int regionUID) {
    const TFaction& faction = OwnerOf(group);
    const auto spareIn = [&](int uid) { return FoodIn(faction, uid) - EatenIn(faction, uid, group); };
    int food = spareIn(regionUID);
    for (const int near : RegionDefs.GetAdjLandRegionsList(regionUID)) {
        const bool hasStore = GameSim->Regions->GetItem(near).GetStock(SupplyType::General) > 0;
        food += hasStore ? spareIn(near) : std::min(0, spareIn(near)); // or it has sent all that it grows to others
    }
    return std::max(0, food);
}

const TRegion* TAIEngine::FindLarder(TFaction& faction, TGroup& group) {
    constexpr int ClearlyMore = 125, LossPerTurn = 50; // percent
    const int need = group.GetTotalSupUsage(SupplyType::General);
    const auto foodIn = [&](int regionUID) { return std::min(need, GetFoodFor(group, regionUID)); };
    const int here = foodIn(group.StartSubSpace);
    if (here > 0 && here == need) return &HomeOf(group);
    const TRegion* best = nullptr;
    double most = PercentOf(here, ClearlyMore);
    for (const TRegion* region : faction.Regions->Snapshot()) {
        if (region->GetCmn().Owner != &faction || !RegionDefs.IsLandRegion(region->UID) || region->AI.AIOppPower > 0)
            continue;
        const int food = foodIn(region->UID);
        if (food <= most) continue;
        const int days = GetPathCost(group, region->UID);
        const double worth = days < Impassable ? double(ApplyTimePenalty(days, LossPerTurn, food)) : 0;
        if (worth <= most) continue;
        most = worth;
        best = region;
    }
    return best;
}

bool TAIEngine::FeedsMoreTroops(const TFaction& faction) {
    constexpr int TurnsInStore = 6;
    if (rulSupply < SupplyMode::Stocks) return true;
    int food = 0, eaten = 0;
    for (const TRegion* region : *faction.Regions) {
        eaten += region->SumGroupsSupplyUsage(SupplyType::General);
        if (region->GetCmn().Owner == &faction)
            food += region->GetAvailableSupply() / TurnsInStore + region->CalcSupplyProduction().Supply;
    }
    return eaten <= food;
}

bool TAIEngine::DismissUnfedTroops(TFaction& faction) {
    constexpr TAIStep Step{"DismissUnfedTroops", "Entering DismissUnfedTroops (_DUT_)", "Ended DismissUnfedTroops"};
    if (rulSupply < SupplyMode::Stocks) return true;
    return RunStep(Step, Pass, nullptr, [&] {
        for (TGroup* group : faction.Groups.Snapshot())
            if (TGroup* unfed = MayDismiss(*this, *group) ? ChooseUnfed(*group) : nullptr) Dismiss(*unfed);
        for (TGroup* group : faction.Groups.Snapshot())
            if (group->IsLand() && !group->Killed && !group->HasSpecOrder(SpecialOrder::Destruct))
                TakeApartUnfedDivisions(*group);
    });
}
