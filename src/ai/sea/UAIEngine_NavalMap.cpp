// The naval map of a theater: waters are worth what lies on their shores, the faction's own while it is the weaker at
// sea, the enemy's once it is the stronger.
#include "ai/UAIEngine.h"
#include "ai/UAIFactionGuide.h"
#include "factions/UFaction.h"
#include "forces/UForceRules.h"
#include "foundation/texts/UConvert.h"
#include "game/UGameSim.h"
#include "world/map/UArea.h"

namespace {

void LogMapStep(const char* step, const TArea& theater) {
    TAIEngine::LogAI({step, theater.UID, theater.Name, theater.IsKindZero() ? "LAND" : "NAV", "Overall power(self):",
                      theater.AI.OwnNavalPower, "Overall power (enemies):", theater.AI.OppNavalPower,
                      "Nav Ratio:", FormatFixed(theater.AI.NavalRatio, 2)});
}

int OwnNavalValue(const TFaction& faction, const TRegion& region, double ratio) {
    constexpr int SuperiorPercent = 120, PowerDivisor = 5, AllSeeingLevel = 2;
    const TRegionCmns& regions = *GameSim->Regions;
    if (ratio * 100 < SuperiorPercent)
        return Round(region.AI.AIOwnHarbor * 50 / ratio) +
               regions.GetAlliedPower(faction, region.UID, ForceKind::Land) / PowerDivisor;

    const OnlySeen seen = faction.AILevel < AllSeeingLevel ? OnlySeen::Yes : OnlySeen::No;
    int value = Round(region.AI.AIOwnHarbor * 25 / ratio + region.AI.AIOppHarbor * 50 * ratio);
    for (int kind : {ForceKind::Land, ForceKind::Naval})
        value += regions.GetEnemyPower(faction, region.UID, CountTrenches::No, seen, kind) / PowerDivisor;
    return value;
}

/// Water with many ways out is a good place to wait.
int ValueAsCrossroads(const TRegion& water) {
    int value = 0;
    for (const TRegionLink& link : water.GetDef().Links) value += RegionDefs.IsWaterRegion(link.UID) ? 17 : 8;
    return value;
}

} // namespace

void TAIEngine::MakeNavalValuesMap(TFaction& faction, TArea& theater) {
    LogMapStep("Making Naval Values Map:", theater);
    const TListRegions& views = *faction.Regions;
    for (int regionUID : theater.CoreRegions) {
        TRegion& region = views.At(regionUID);
        SetHarbourValues(faction, region);
        region.AI.AISelfNav = OwnNavalValue(faction, region, theater.AI.NavalRatio);
        if (region.AI.AISelfNav > 0)
            for (int water : RegionDefs.GetAdjWaterRegionsList(regionUID))
                views.At(water).AI.SpreadNavalValue += region.AI.AISelfNav;
    }
    for (int regionUID : theater)
        if (RegionDefs.IsWaterRegion(regionUID))
            views.At(regionUID).AI.SpreadNavalValue += ValueAsCrossroads(views.At(regionUID));
}

void TAIEngine::CommitNavalValuesMap(TFaction& faction, TArea& theater) {
    LogMapStep("Commiting Naval Values Map:", theater);
    Lines dump{Concat("Theater: ", theater.UID, ' ', theater.InternalName,
                      " Nav Ratio: ", FormatFixed(theater.AI.NavalRatio, 2))};
    for (int regionUID : theater.CoreRegions) {
        TRegion& region = faction.Regions->At(regionUID);
        const int received = std::exchange(region.AI.SpreadNavalValue, 0);
        region.AI.AISelfNav = 0;
        if (received <= 0 || !(RegionDefs.IsWaterRegion(regionUID) || GameSim->Regions->GetHarborStructure(regionUID)))
            continue;
        region.AI.AISelfNav = Round(double(faction.AI.Guide->GetInterest(regionUID)) * received / 1000);
        if (FullDebug)
            dump.push_back(PadRight(Concat(regionUID, ' ', region.Name), 25) +
                           PadRight(Concat(" NavalVal:", region.AI.AISelfNav), 15));
    }

    if (!theater.IsKindZero() && !theater.IsEmpty()) {
        const auto valueOf = [&](int regionUID) { return faction.Regions->At(regionUID).AI.AISelfNav; };
        const int best =
            *std::max_element(theater.begin(), theater.end(), [&](int a, int b) { return valueOf(a) < valueOf(b); });
        theater.AI.HQRegion = best;
        dump.push_back(Concat("Max/Gather Region ", best, ' ', faction.Regions->At(best).Name));
    }
    if (FullDebug) WriteTheaterMap(faction, theater, "_NavalEvaluation", dump);
}
