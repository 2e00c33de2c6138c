// The force pool: how many units of each definition a faction may have, and how many it has.
#include "factions/UFaction.h"
#include "factions/colonies/UColonialModule.h"
#include "forces/definitions/UModel.h"
#include "forces/definitions/UUnitDef.h"
#include "forces/groups/UGroup.h"
#include "foundation/lists/URandomBag.h"
#include "foundation/maths/UNumbers.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/map/UArea.h"
#include "world/regions/URegionCommon.h"

namespace {

/// By the option rulUIExtForcePool.
constexpr int ExtendedPoolPercents[] = {0, 50, 100, 200};

bool NeedsMobilization(const TUnitDef& def) {
    return def.HasAttribute("*Mobilize*");
}

int PoolPercent(const TFaction& faction, const TUnitDef& def) {
    int percent = 100;
    if (const TModel* model = def.GetFirstModel())
        percent += faction.FM_GetFacModValue(Modifier::ForcePool, model->Family);
    if (NeedsMobilization(def)) percent += faction.FM_GetFacModValue(Modifier::MobilizationPool);
    percent += (faction.GetRulerImperialism() - rulerNoChangeValue) * rulerChangeUnitToForcePool;
    if (IsIndexOf(rulUIExtForcePool, ExtendedPoolPercents)) percent += ExtendedPoolPercents[rulUIExtForcePool];
    return percent;
}

void RepairAreas(TUnitDef& def) {
    const auto repair = [&](int& area, const char* complaint) {
        if (area >= NoUID) return;
        LogMsg({"TFaction.GetUnitsCurrentForcePool", "Unit Def", def.UID, def.Name, complaint},
               FullDebug ? Error : Reporting);
        area = NoUID;
    };
    repair(def.Area, "has an incorrect area");
    repair(def.AltArea, "has an incorrect altarea");
}

/// Troops of an area are raised by whoever owns some of it, and in a colony only by its master.
bool MayRecruitInArea(const TFaction& faction, int areaUID) {
    const TRegionCmns& regions = *GameSim->Regions;
    if (const TColonialArea* colony =
            rulColonialMode >= RuleMode::Simple ? GameSim->Colonies->FindArea(areaUID) : nullptr) {
        if (regions.GetTopColonialFaction(colony->CapitalUID) != &faction) return false;
        if (regions.GetMaxColonialStatus(colony->CapitalUID) < ColonyStatus::Protectorate) return false;
    }
    const TArea* area = Areas.Get(areaUID);
    return area && std::any_of(area->begin(), area->end(), [&](int region) {
               return regions.Fetch(region) && regions.GetOwner(region) == &faction;
           });
}

void InheritPoolRatio(TFaction& faction, int oldDefUID, int newDefUID) {
    TDoubleList& ratios = faction.AI.PoolRatios;
    ratios.SetValue(newDefUID, ratios.GetValue(oldDefUID, 100));
}

} // namespace

// --- What it has

int TFaction::RefreshUnitDefCounts() const {
    std::vector<int>& counts = Caches.UnitDefCounts;
    counts.assign(UnitDefs.Count(), 0);
    const auto count = [&](int defUID) {
        if (IsIndexOf(defUID, counts)) ++counts[defUID];
    };
    for (const TGroup* group : Groups) {
        for (const TUnit* unit : group->Units) {
            count(unit->UnitType);
            for (const TCombinedEntry& part : unit->GetCombinedEntries()) count(part.DefUID);
        }
    }
    return CountOf(counts);
}

int TFaction::GetUnitDefCounts(int unitDefUID, Rebuild rebuild) const {
    if (rebuild == Rebuild::Always || Caches.UnitDefCounts.empty()) RefreshUnitDefCounts();
    return IsIndexOf(unitDefUID, Caches.UnitDefCounts) ? Caches.UnitDefCounts[unitDefUID] : 0;
}

void TFaction::AddUnitDefCount(int unitDefUID, int delta) {
    if (IsIndexOf(unitDefUID, Caches.UnitDefCounts)) Caches.UnitDefCounts[unitDefUID] += delta;
}

// --- What it may have

int TFaction::GetForcePoolAvailable(int unitDefUID, IgnorePeace ignorePeace) const {
    const TUnitDef* def = UnitDefs.TryGet(unitDefUID);
    if (!def || !Military.ForcePool.HasKey(unitDefUID)) return 0;
    if (ignorePeace == IgnorePeace::No && !IsComputerPlayer() && NeedsMobilization(*def) && IsAtPeaceAndSafe())
        return 0;
    const double entry = Military.ForcePool.GetValue(unitDefUID);
    return Clamp(Round(entry * PoolPercent(*this, *def) / 100), 0, UnlimitedForcePool);
}

TDoubleList TFaction::GetUnitsCurrentForcePool(IgnorePeace ignorePeace) const {
    TDoubleList raisable;
    for (const auto& entry : Military.ForcePool) {
        int left = GetForcePoolAvailable(entry.Key, ignorePeace);
        if (left != UnlimitedForcePool) left -= GetUnitDefCounts(entry.Key);
        if (left <= 0) continue;

        TUnitDef& def = UnitDefs.Edit(entry.Key);
        RepairAreas(def);
        if (def.Area == NoUID || MayRecruitInArea(*this, def.Area)) raisable.Add(entry.Key, left);
    }
    return raisable;
}

TPoolFillRatios TFaction::GetForcePoolFillRatios() const {
    struct TMean {
        double Sum = 0;
        int Count = 0;
        int Percent() const { return Round(100 * Sum / std::max(1, Count)); }
    } land, naval;

    for (const auto& [defUID, left] : GetUnitsCurrentForcePool()) {
        const TUnitDef& def = *UnitDefs.Get(defUID);
        if (left == UnlimitedForcePool || def.IsSupportOnly()) continue;
        TMean& mean = def.GetKind() == ForceKind::Land ? land : naval;
        mean.Sum += double(GetUnitDefCounts(defUID)) / std::max(1, left);
        ++mean.Count;
    }
    return {land.Percent(), naval.Percent()};
}

// --- Changing the pool

void TFaction::AddToForcePool(int unitDefUID, int amount) {
    Military.ForcePool.SetValue(unitDefUID, amount, Accumulate::Yes, DropBelowOne::Yes);
}

void TFaction::SetForcePool(int unitDefUID, int amount) {
    Military.ForcePool.SetValue(unitDefUID, amount, Accumulate::No, DropBelowOne::Yes);
}

void TFaction::CompactForcePool() {
    for (const auto& entry : std::exchange(Military.ForcePool, {})) AddToForcePool(entry.Key, entry.Value);
}

const TUnitDef* TFaction::DrawPoolUnitDefByAttribute(std::string_view attribute) const {
    TRandomBag bag;
    for (const auto& entry : Military.ForcePool) {
        const TUnitDef* def = UnitDefs.TryGet(entry.Key);
        if (!def) continue;
        const TModel* model = def->GetFirstModel();
        if (def->HasAttribute(attribute) || (model && model->HasAttribute(attribute))) bag.Add(def->UID, entry.Value);
    }
    return UnitDefs.TryGet(bag.Draw());
}

bool TFaction::TransferForcePool(int oldDefUID, int newDefUID, int amount) {
    const int held = Military.ForcePool.GetValue(oldDefUID);
    const int moved = amount == -1 ? held : std::min(amount, held);
    if (moved > 0) {
        AddToForcePool(oldDefUID, -moved);
        AddToForcePool(newDefUID, moved);
    }
    InheritPoolRatio(*this, oldDefUID, newDefUID);
    return moved > 0;
}

bool TFaction::UpgradeForcePoolGeneration(std::string_view generation, PoolUpgrade upgrade) {
    bool found = false;
    for (auto& entry : Military.ForcePool) {
        const TUnitDef* def = UnitDefs.TryGet(entry.Key);
        if (!def || def->PoolGeneration != generation) continue;
        found = true;
        const int successor = upgrade == PoolUpgrade::Main ? def->TechAutoUpg : def->TechUpgAlt;
        if (!UnitDefs.TryGet(successor)) continue;
        InheritPoolRatio(*this, entry.Key, successor);
        entry.Key = successor;
    }
    if (found) CompactForcePool();
    return found;
}
