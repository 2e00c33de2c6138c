// How much a faction has to fear: as a whole, and in each land region.
#include "ai/UAIEngine.h"
#include "ai/UAIFactionGuide.h"
#include "ai/survey/UAITheaters.h"
#include "factions/UFaction.h"
#include "forces/UForceRules.h"
#include "game/UGameSim.h"
#include "world/map/UArea.h"

namespace {

constexpr int ThreatPercent = 50; ///< of the enemies' power

struct TWarParties {
    std::vector<const TFaction*> Enemies;
    std::vector<const TFaction*> Allies; ///< once for each of those enemies that they fight

    explicit TWarParties(const TFaction& faction) {
        for (const TFaction* other : *GameSim->Factions)
            if (other->IsEnemyOf(faction)) Enemies.push_back(other);
        for (const TFaction* other : *GameSim->Factions)
            if (faction.IsAllyOfOther(other))
                for (const TFaction* enemy : Enemies)
                    if (other->IsEnemyOf(enemy)) Allies.push_back(other);
    }
};

/// An enemy who is weaker than the faction counts for even less than his power.
int ThreatByPower(const TFaction& faction, const TWarParties& parties, int TAIFactionGuide::* power) {
    constexpr double LeastWeight = 0.2;
    constexpr int AllyPercent = 50, Highest = 500;
    const auto powerOf = [&](const TFaction& of) { return (*of.AI.Guide).*power; };
    const int own = powerOf(faction);
    const double enemies = SumOver(parties.Enemies, [&](const TFaction& enemy) {
        return Round(powerOf(enemy) * Clamp(double(powerOf(enemy)) / own, LeastWeight, 1.0));
    });
    const int allies =
        SumOver(parties.Allies, [&](const TFaction& ally) { return PercentOf(powerOf(ally), AllyPercent); });
    return std::min(Round(enemies * 100 / (own + allies)), Highest);
}

/// What the enemies within some links of the capital add to a threat.
struct TCapitalRing {
    int Radius, WhenNone, WhenFew, WhenMatched, WhenStronger;
};
constexpr TCapitalRing InnerRing{3, -20, 10, 25, 50}, OuterRing{6, -10, 5, 10, 25};

int ThreatAround(const TFaction& faction, const TRegion& capital, const TCapitalRing& ring, int kind) {
    const std::vector<int> regions = RegionDefs.GetRegionsList(capital.UID, ring.Radius);
    const int enemies = GameSim->Regions->GetEnemyPowerInRegions(regions, faction.UID, UsualFixedWeights, kind);
    if (enemies == 0) return ring.WhenNone;
    const int allies =
        std::max(1, GameSim->Regions->GetAlliedPowerInRegions(regions, faction.UID, UsualFixedWeights, kind));
    if (allies / 4.0 >= enemies) return ring.WhenFew;
    return allies < enemies ? ring.WhenStronger : ring.WhenMatched;
}

void SpreadOnce(TListRegions& regions, double percent) {
    for (const TRegion* region : regions) {
        const int share = region->AI.AIThreat > 0 ? Round(percent * region->AI.AIThreat / 100) : 0;
        if (share == 0) continue;
        for (const TRegionLink& link : region->GetDef().Links)
            if (TRegion* next = regions.Find(link.UID); next && RegionDefs.IsLandRegion(link.UID))
                next->AI.SpreadThreat += share;
    }
    for (TRegion* region : regions) region->AI.AIThreat += std::exchange(region->AI.SpreadThreat, 0);
}

/// Ships cross the world in half a turn, so that troops aboard may land on any coast; on one only, and the likelier on
/// one that is near. What they threaten doesn't add up.
class TLandingThreats {
public:
    std::map<int, int> ByCoast; ///< by region UID

    void Add(int water, int aboard) {
        constexpr int PercentPerWater = 70, FarthestWaters = 5;
        std::vector<int> reached{water};
        size_t next = 0;
        for (int waters = 0; waters <= FarthestWaters; ++waters, aboard = PercentOf(aboard, PercentPerWater))
            for (const size_t end = reached.size(); next < end; ++next) Spread(reached[next], aboard, reached);
    }

private:
    void Spread(int from, int threat, std::vector<int>& reached) {
        for (const TRegionLink& link : Need(RegionDefs.Get(from), "water").Links)
            if (RegionDefs.IsLandRegion(link.UID))
                ByCoast[link.UID] = std::max(ByCoast[link.UID], threat);
            else if (!Contains(reached, link.UID))
                reached.push_back(link.UID);
    }
};

/// Where the faction sees little or nothing it expects enemies, and more of them where it is the weaker side.
void FearTheFog(const TFaction& faction, const TArea& theater) {
    const double confidence = std::min(theater.AI.LandRatio, 1.0);
    for (TRegion* region : LandRegionsOf(faction, theater.CoreRegions)) {
        const int sight = GameSim->Regions->GetNeighbourhoodValue(region->UID, faction, ForceKind::Land);
        const int hidden = sight == 0 ? aiCTM_ThreatValInFow : sight == 1 ? aiCTM_ThreatValInFow / 2 : 0;
        region->AI.AIThreat = std::max(region->AI.AIThreat, Round(hidden / confidence));
    }
}

} // namespace

bool TAIEngine::CalcFactionThreat(TFaction& faction) {
    TAIFactionGuide& guide = *faction.AI.Guide;
    const TWarParties parties(faction);
    guide.LandThreat = ThreatByPower(faction, parties, &TAIFactionGuide::LandPower);
    guide.NavalThreat = ThreatByPower(faction, parties, &TAIFactionGuide::NavalPower);

    const bool watchful =
        faction.GetKind() == FactionKind::Major || (faction.GetKind() == FactionKind::Minor && AIExtendTime);
    if (const TRegion* capital = watchful ? faction.GetCapitalRegion() : nullptr) {
        const int onLand = ThreatAround(faction, *capital, InnerRing, ForceKind::Land) +
                           ThreatAround(faction, *capital, OuterRing, ForceKind::Land);
        guide.LandThreat = std::max(0, guide.LandThreat + onLand);
        guide.NavalThreat =
            std::max(0, guide.NavalThreat + ThreatAround(faction, *capital, OuterRing, ForceKind::Naval));
    }
    return true;
}

int TAIEngine::GetEnemyPowerInRegion(const TFaction& faction, const TRegion& region) const {
    const TRegionCmn& record = region.GetCmn();
    if (Pass.AtPeaceWithAll || record.IsBlocked()) return 0;
    return SumOver(record.Groups, [&](const TGroup& group) {
        if (faction.IsAtPeaceWith(group.GetFaction()) || (FoWActivated && !group.IsSeenBy(faction))) return 0;
        const int power = SumOver(
            group.Units, [](const TUnit& unit) { return unit.GetKind() == ForceKind::Land ? unit.GetPower() : 0; });
        const TSubUnit* commander = group.GetCommander();
        return commander ? PercentOf(power, commander->GetLeaderValue()) : power;
    });
}

void TAIEngine::CalcBaseThreats(TFaction& faction) {
    for (TRegion* region : faction.Regions->Snapshot())
        if (RegionDefs.IsLandRegion(region->UID))
            region->AI.AIBaseThreat = PercentOf(GetEnemyPowerInRegion(faction, *region), ThreatPercent);
}

void TAIEngine::SpreadThreats(TFaction& faction) {
    constexpr int Rounds = 4, SpreadPercent = 40;
    for (TRegion* region : *faction.Regions) {
        region->AI.AIThreat = region->AI.AIBaseThreat;
        region->AI.SpreadThreat = 0;
    }
    if (Pass.AtPeaceWithAll) return;
    double percent = 100;
    for (int round = 0; round < Rounds; ++round) SpreadOnce(*faction.Regions, percent = percent * SpreadPercent / 100);
    TLandingThreats landings;
    for (const TRegion* region : *faction.Regions)
        if (const int aboard = RegionDefs.IsLandRegion(region->UID) ? 0 : GetEnemyPowerInRegion(faction, *region))
            landings.Add(region->UID, aboard);
    Pass.LandingThreats = std::move(landings.ByCoast);
    for (const auto& [coast, threat] : Pass.LandingThreats) {
        int& feared = faction.Regions->At(coast).AI.AIThreat;
        feared = std::max(feared, PercentOf(threat, ThreatPercent));
    }
    for (const auto& theater : Pass.Theaters) FearTheFog(faction, *theater.Area);
}

int TAIEngine::GetLandingThreat(int regionUID) const {
    const auto found = Pass.LandingThreats.find(regionUID);
    return found == Pass.LandingThreats.end() ? 0 : found->second;
}

int TAIEngine::CalcWeightedThreat(const TFaction& faction, const TArea& theater) {
    std::int64_t sum = 0;
    for (int regionUID : theater.CoreRegions) {
        const TRegionAIValues& values = faction.Regions->At(regionUID).AI;
        sum += PercentOf(values.AIThreat, values.AISelfVal);
    }
    return ClampToInt(sum);
}
