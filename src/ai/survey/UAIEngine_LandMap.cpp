// The map of a land theater: the force that each region needs, how good a target it is, and the regions that stand out.
#include "ai/UAIEngine.h"
#include "ai/survey/UAITheaters.h"
#include "factions/UFaction.h"
#include "forces/UForceRules.h"
#include "foundation/texts/UConvert.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "world/map/UArea.h"

#include <cmath>

namespace {

using AI = TAIEngine;

std::vector<TRegion*> EnemyLandOf(const TFaction& faction, const TArea& theater) {
    std::vector<TRegion*> land = LandRegionsOf(faction, theater.CoreRegions);
    std::erase_if(land, [&](const TRegion* region) { return !faction.IsAtWarWith(region->GetCmn().Owner); });
    return land;
}

/// The first of the highest score above 0.
template <class Score>
TRegion* BestLandRegion(const TFaction& faction, RegionSpan regionUIDs, Score scoreOf) {
    TRegion* best = nullptr;
    std::int64_t highest = 0;
    for (TRegion* region : LandRegionsOf(faction, regionUIDs))
        if (const std::int64_t score = scoreOf(*region); score > highest) {
            best = region;
            highest = score;
        }
    return best;
}

TRegion& RegionOfHighest(int TRegionAIValues::* figure, const TFaction& faction, RegionSpan regionUIDs) {
    TRegion* best = BestLandRegion(faction, regionUIDs, [&](const TRegion& region) { return region.AI.*figure; });
    return best ? *best : faction.Regions->At(0);
}

/// A friendly region counts by the threat to it; an enemy's as if the greatest threat of the theater were there.
int RawPickValue(const TFaction& faction, const TRegion& region, int greatestThreat) {
    constexpr double BaseThreatPercent = 30, Exponent = 1.3;
    const TFaction* owner = region.GetCmn().Owner;
    if (owner == &faction && region.AI.AINeed == 0) return 0;
    const int threat = faction.IsAtPeaceWith(owner) ? region.AI.AIThreat : greatestThreat;
    const int value = Round(std::sqrt(greatestThreat * BaseThreatPercent / 100 + threat) * region.AI.AISelfVal);
    return Trunc(std::pow(value, Exponent));
}

void LogPickValue(const TFaction& faction, const TRegion& region) {
    const char* relation = faction.IsAtPeaceWith(region.GetCmn().Owner) ? "(AtPeace)" : "(Enemy)";
    AI::LogAI({PadRight(Concat("Region: ", region.UID, ' ', region.Name, ' ', relation, ": "), 40),
               PadRight(Concat("Pick Value: ", region.AI.PickVal), 20) +
                   PadRight(Concat("Force Need:  ", region.AI.AINeed), 20),
               PadRight(Concat("Threat: ", region.AI.AIThreat), 20)});
}

const char* RelationText(const TFaction& faction, const TFaction* owner) {
    if (owner == &faction) return " (Owned)";
    if (owner && owner->IsAllyOf(faction)) return " (Friend)";
    return owner && owner->IsEnemyOf(faction) ? " (Enemy)" : " (Neutral)";
}

Lines LandMapLines(const TFaction& faction, const TArea& theater) {
    Lines lines{Concat("Theater: ", theater.UID, ' ', theater.InternalName, " Ratio: ",
                       FormatFixed(theater.AI.LandRatio, 2), " CoreRatio: ", FormatFixed(theater.AI.LandCoreRatio, 2))};
    const auto column = [](const char* label, const auto& value) { return PadRight(Concat(label, value), 15); };
    for (const TRegion* region : LandRegionsOf(faction, theater.CoreRegions)) {
        const TRegionAIValues& values = region->AI;
        lines.push_back(Concat(PadRight(Concat(region->UID, ' ', region->Name), 25),
                               column(" SelfVal:", values.AISelfVal), column(" OwnerVal:", values.AIOwnVal),
                               column(" Threat:", values.AIThreat), column(" Need:", values.AINeed),
                               column(" Pick:", values.PickVal), RelationText(faction, region->GetCmn().Owner),
                               column(" LocalRatio:", FormatFixed(values.LocalRatio, 2))));
    }
    return lines;
}

template <class Body>
bool GuardedIn(const TArea& theater, const char* operation, Body body) {
    try {
        body();
        return true;
    } catch (const std::exception& failure) {
        LogMsg({operation, theater.UID, theater.InternalName, "Exception caught:", failure.what()}, Critical);
        return false;
    }
}

} // namespace

bool TAIEngine::PrepareLandTheater(TFaction& faction, TArea& theater) {
    return GuardedIn(theater, "TAIEngine.PrepareLandTheater", [&] {
        constexpr int DiscardPercent = 15;
        LogAI({"Making Land Theater Map:", theater.InternalName, "Overall power(self):", theater.AI.OwnLandPower,
               "Overall power (enemies):", theater.AI.OppLandPower, "Ratio:", FormatFixed(theater.AI.LandRatio, 2)});
        const std::vector<TRegion*> land = LandRegionsOf(faction, theater.CoreRegions);
        for (TRegion* region : land) {
            const TRegionWorth worth = CalcLandRegionValues(theater, faction, *region);
            SetHarbourValues(faction, *region);
            region->AI.AISelfVal = Trunc(worth.ToSelf);
            region->AI.AIOwnVal = Trunc(worth.ToOwner);
        }
        theater.AI.InitialThreat = CalcWeightedThreat(faction, theater);
        LogAI({"Initial Overall Threat(weighted by all SelfVals) ", theater.AI.InitialThreat});

        const int enemyOwnerVal = SumEnemyOwnerVal(faction, theater, DiscardPercent);
        for (TRegion* region : land)
            region->AI.AINeed = std::max(1, CalcRegionNeed(faction, theater, enemyOwnerVal, *region));
        CalcLandPickValues(faction, theater);
    });
}

int TAIEngine::GetAvgEnemyOwnerVal(const TFaction& faction, const TArea& theater) {
    const std::vector<TRegion*> land = EnemyLandOf(faction, theater);
    return SumOver(land, [](const TRegion& region) { return std::int64_t{region.AI.AIOwnVal}; }) /
           std::max(1, CountOf(land));
}

int TAIEngine::SumEnemyOwnerVal(const TFaction& faction, const TArea& theater, int discardPercent) {
    const int average = std::max(1, GetAvgEnemyOwnerVal(faction, theater));
    const int sum = ClampToInt(SumOver(EnemyLandOf(faction, theater), [&](const TRegion& region) -> std::int64_t {
        return region.AI.AIOwnVal > double(average) * discardPercent / 100 ? region.AI.AIOwnVal : 0;
    }));
    if (FullDebug)
        LogAI({theater.Name, "Avg EnemyOwnerVal:", average, "Total EnemyOwnerVal:", sum, "Discard %:", discardPercent});
    return sum;
}

int TAIEngine::CalcRegionNeed(const TFaction& faction, const TArea& theater, int enemyOwnerVal, const TRegion& region) {
    constexpr int NeedAtPeace = 60, PercentPerFortLevel = 20, ThreatPercent = 135;
    const TRegionCmns& regions = *GameSim->Regions;
    // The enemy is expected to share out his forces by what his regions are worth to him.
    double need = faction.IsAtPeaceWith(region.GetCmn().Owner)
                      ? NeedAtPeace
                      : double(theater.AI.OppCoreLandPower) / std::max(1, enemyOwnerVal) * region.AI.AIOwnVal;
    if (regions.HasHostileTroops(faction.UID, region.UID) ||
        faction.IsAtWarWith(regions.GetDominantHostileFaction(region.UID)))
        need += need * PercentPerFortLevel * regions.GetEnemyFortLevel(faction.UID, region.UID) / 100;
    return std::max(PercentOf(region.AI.AIThreat, ThreatPercent), Round(need));
}

bool TAIEngine::CalcLandPickValues(TFaction& faction, const TArea& theater) {
    return Guarded("TAIEngine.CalcLandPickValues", false, [&] {
        std::vector<TRegion*> land = LandRegionsOf(faction, theater.CoreRegions);
        std::erase_if(land, [](const TRegion* region) { return region->GetCmn().IsBlocked(); });
        const int greatestThreat = MaxOver(land, [](const TRegion& region) { return region.AI.AIThreat; });
        for (TRegion* region : land)
            if (IsPickable(region->UID))
                region->AI.PickVal = RawPickValue(faction, *region, greatestThreat == 0 ? 100 : greatestThreat);

        const int largest = MaxOver(land, [](const TRegion& region) { return region.AI.PickVal; });
        for (TRegion* region : land) {
            const int value = std::min(region->AI.AISelfVal, MulDiv(region->AI.PickVal, 100, largest));
            region->AI.PickVal = value > 1 ? value : 0;
            if (FullDebug && value > 1) LogPickValue(faction, *region);
        }
        return true;
    });
}

bool TAIEngine::IsPickable(int regionUID) {
    const std::vector<bool>& pickable = GameSim->Host->Planning.Pickable;
    return !IsIndexOf(regionUID, pickable) || pickable[regionUID];
}

// --- The special regions

TRegion& TAIEngine::GetMaxNeedRegion(const TFaction& faction, const TArea& theater) {
    return RegionOfHighest(&TRegionAIValues::AINeed, faction, theater);
}

TRegion& TAIEngine::GetMaxValueRegion(const TFaction& faction, const TArea& theater) {
    return RegionOfHighest(&TRegionAIValues::AISelfVal, faction, theater);
}

TRegion& TAIEngine::GetMaxPickRegion(const TFaction& faction, const TArea& theater) {
    return RegionOfHighest(&TRegionAIValues::PickVal, faction, theater.CoreRegions);
}

TRegion& TAIEngine::PickHQRegion(const TFaction& faction, const TArea& theater, SearchNeighbours search) {
    const TFaction::TCapital capital = faction.FindCapitalRegion(NeedCity::Yes, NotContested::Yes);
    TRegion* best = BestLandRegion(faction, theater.CoreRegions, [&](const TRegion& region) -> std::int64_t {
        if (region.UID == 0 || !faction.IsAllyOf(region.GetCmn().Owner) || !IsPickable(region.UID)) return 0;
        const TRegionAIValues& values = region.AI;
        const std::int64_t score =
            std::min(values.AIThreat, values.AIOwnPower) + Round64(std::sqrt(values.AIThreat) * values.PickVal);
        return &region == capital.Region ? score * capital.Priority : score;
    });
    if (best) return *best;
    for (TRegion* fallback : {&GetMaxPickRegion(faction, theater), &GetMaxValueRegion(faction, theater)})
        if (!fallback->IsContested()) return *fallback;
    if (search == SearchNeighbours::No || theater.OverlappingAreas.empty()) return faction.Regions->At(0);
    return PickHQRegion(faction, *theater.OverlappingAreas.front(), SearchNeighbours::No);
}

bool TAIEngine::CalcMaxRegionsAndDump(TFaction& faction, TArea& theater) {
    return GuardedIn(theater, "TAIEngine.CalcMaxRegionsAndDump", [&] {
        const TRegion& need = GetMaxNeedRegion(faction, theater);
        const TRegion& value = GetMaxValueRegion(faction, theater);
        const TRegion& pick = GetMaxPickRegion(faction, theater);
        const TRegion& hq = PickHQRegion(faction, theater, SearchNeighbours::Yes);
        theater.AI.MaxNeedRegion = need.UID;
        theater.AI.MaxValueRegion = value.UID;
        theater.AI.MaxPickRegion = pick.UID;
        theater.AI.HQRegion = hq.UID;
        const TRegion* port = theater.AI.StagingRegion = GetStagingRegion(faction, theater);
        LogAI({"Theater", theater.UID, theater.InternalName, "HQReg:", hq.UID, hq.Name, "Max pick:", pick.Name,
               "Max need:", need.Name, "Max Val:", value.Name,
               "Naval Gathering:", port ? Concat(port->UID, ' ', port->Name) : "<None>"});
        if (FullDebug) WriteTheaterMap(faction, theater, "_Evaluation", LandMapLines(faction, theater));
    });
}
