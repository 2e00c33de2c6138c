// Planning a landing: which hostile coast is worth it, in which port the force gathers, and off which shore it anchors.
#include "ai/sea/UAINaval.h"

using namespace Navy;

namespace {

using AI = TAIEngine;

/// An agent's leader who stands in one of his objectives or is on his way there.
struct TAgentThrust {
    int Objective, Strength;
};

std::vector<TAgentThrust> AgentThrusts(const TFaction& faction) {
    std::vector<TAgentThrust> thrusts;
    for (const TAIAgent* agent : faction.AI.Guide->Agents) {
        if (agent->State != AgentState::Active || !agent->IsLeaderHosted(RequireHost::Yes)) continue;
        if (const TRegion* objective = agent->CurrentLeaderObj())
            thrusts.push_back({objective->UID, Need(agent->LeaderHost()->GetGroup(), "agent's group").GetStrength()});
    }
    return thrusts;
}

/// Landings are only planned in wars with nations, and these are not won among tribes.
bool IsHostileCoast(const TFaction& faction, int regionUID) {
    const TRegionCmns& regions = *GameSim->Regions;
    const TFaction* owner = regions.GetOwner(regionUID);
    const bool isTribal = owner && owner->IsTribal();
    return !isTribal && regions.GetItem(regionUID).BlockState == Block::Open && RegionDefs.IsLandRegion(regionUID) &&
           regions.IsEnemyStructureRegion(faction.UID, regionUID, TRegionCmns::JudgeBy::AnyStructure) &&
           RegionDefs.HasNeighbour(regionUID);
}

int ScoreLanding(const TRegion& coast, const std::vector<TAgentThrust>& thrusts) {
    constexpr int PerHarborLevel = 2, PerStrategicValue = 4;
    const TRegionCmns& regions = *GameSim->Regions;
    int score = coast.AI.AIOppHarbor * PerHarborLevel + regions.GetCityLevel(coast.UID) +
                regions.GetStrategicValue(coast.GetFaction(), coast.UID, ValueFor::AllFactions) * PerStrategicValue;
    score += std::min(score, coast.AI.AISelfVal);
    for (const TAgentThrust& thrust : thrusts)
        if (thrust.Objective == coast.UID) score += std::min(score, thrust.Strength);
    return score;
}

int ScoreLandingFrom(const TRegion& staging, const TRegion& landing) {
    constexpr int UnseenNeedFactor = 2, LossPerDistance = 5;
    const int atHand = std::max(0, staging.AI.AIOwnPower);
    int score = landing.AI.LandingScore;
    if (!landing.HasNoNeighbourhoodValue(ForceKind::Land)) {
        score = Round(score * landing.AI.LocalRatio);
        // No landing sails with less. A port that is still empty says nothing of the troops that may come.
        const int wanted = Sufficient * GetLaunchNeed(landing);
        if (atHand > 0 && wanted > atHand) score = Round(double(atHand) * score / wanted);
    } else if (landing.AI.AINeed > atHand) {
        score = Round(double(atHand) * score / landing.AI.AINeed / UnseenNeedFactor);
    }
    return PercentOf(score, 100 - StepsBetween(staging.UID, landing.UID) * LossPerDistance);
}

/// Where the force that gathers in the port is to land.
int AimOfForceIn(const TRegion& staging) {
    for (const TGroup* group : staging.Groups)
        if (const TAIAgenda* preparation = group->GetAgendas().BestOfKinds({Goal::PrepareAmphibious});
            preparation && preparation->LandingRegion != NoUID)
            return preparation->LandingRegion;
    return NoUID;
}

/// The strength and the shipping that stand ready in the port.
int ForcesAtHand(const TFaction& faction, const TRegion& staging) {
    constexpr struct {
        int Kind;
        Measure By;
        int Errand;
    } Forces[] = {
        {AnyKind, Measure::Strength, Goal::PrepareAmphibious},
        {AnyKind, Measure::Strength, Goal::None},
        {ForceKind::Naval, Measure::FreeTransport, Goal::PrepareAmphibious},
        {ForceKind::Naval, Measure::FreeTransport, Goal::None},
        {ForceKind::Land, Measure::Strength, Goal::WaitForEmbarkment},
        {AnyKind, Measure::Strength, Goal::KeepPosition},
    };
    int sum = 0;
    for (const auto& force : Forces)
        sum += AI::GetCommittedPower(faction, staging.UID,
                                     {.Elsewhere = false, .Kind = force.Kind, .By = force.By, .Goals = {force.Errand}});
    return sum;
}

/// Nothing when the theater cannot spare the troops, or the sea is not safe.
std::optional<int> RateStaging(AI& engine, const TFaction& faction, const TArea& theater) {
    constexpr double LeastRatio = 1.2;
    constexpr int LeastScore = 3;
    const TRegion* staging = theater.AI.StagingRegion;
    if (!theater.IsKindZero() || !staging) return std::nullopt;
    if (theater.AI.LandCoreRatio <= LeastRatio || staging->AI.LocalRatio <= LeastRatio) return std::nullopt;
    const TRegion* landing = AI::GetLandingRegion(faction, *staging);
    if (!landing || landing->AI.LandingScore < LeastScore || !engine.HasNavalSuperiority(faction, *staging) ||
        !engine.HasNavalSuperiority(faction, *landing))
        return std::nullopt;

    const int readiness = Round(ForcesAtHand(faction, *staging) / 10.0 + 100);
    const int value = ClampToInt(Round64((theater.AI.LandRatio + staging->AI.LocalRatio) * readiness / 100 / 2) *
                                 landing->AI.LandingScore);
    AI::LogAI({"_ESR_", theater.UID, theater.Name, staging->UID, staging->Name, "Staging Value:", value});
    return value;
}

void BeginStaging(AI& engine, const TFaction& faction, TArea& theater) {
    theater.AI.Staging = true;
    const TRegion& staging = *theater.AI.StagingRegion;
    TRegion& landing = Need(AI::GetLandingRegion(faction, staging), "landing region");
    AI::LogAI({"_ESR_", "Amphibious Staging Region:", staging.UID, staging.Name, "Preparing a Landing on:", landing.UID,
               landing.Name});
    engine.Pass.LandingRegions.push_back(&landing);
}

} // namespace

bool TAIEngine::CalcPlannedLandingRegions(TFaction& faction) {
    return RunStep({"CalcPlannedLandingRegions", nullptr, nullptr}, Pass, nullptr, [&] {
        constexpr int PerTheater = 3;
        const TAreas& theaters = Need(faction.AI.Theaters.get(), "theaters");
        const std::vector<TAgentThrust> thrusts = AgentThrusts(faction);
        TShortlist<TRegion> coasts;
        for (const TArea* theater : theaters)
            for (int regionUID : theater->CoreRegions) {
                if (!IsHostileCoast(faction, regionUID)) continue;
                TRegion& coast = faction.Regions->At(regionUID);
                coast.AI.LandingScore = ScoreLanding(coast, thrusts);
                coasts.Add(coast, coast.AI.LandingScore);
            }
        std::vector<int>& planned = faction.AI.Guide->LandingOps.PlannedRegions;
        planned.clear();
        for (const TRegion* coast : coasts.Best(theaters.Count() * PerTheater)) planned.push_back(coast->UID);
    });
}

TRegion* TAIEngine::GetStagingRegion(TFaction& faction, TArea& theater) {
    constexpr int InlandPercent = 33;
    const std::vector<TAgentThrust> thrusts = AgentThrusts(faction);
    TRegion* best = nullptr;
    int bestValue = -1;
    for (TRegion* port : LandRegionsOf(faction, theater.CoreRegions)) {
        if (!port->IsPort() || port->HasBlockadedHarbor()) continue;
        int value = port->AI.AISelfVal + port->AI.AIOwnPower;
        if (!RegionDefs.HasAdjacentSea(port->UID)) value = PercentOf(value, InlandPercent);
        if (std::any_of(thrusts.begin(), thrusts.end(), [&](auto thrust) { return thrust.Objective == port->UID; }))
            for (const TAgentThrust& thrust : thrusts) value += thrust.Strength;
        if (value > bestValue) best = port, bestValue = value;
    }
    return best;
}

TRegion* TAIEngine::GetLandingRegion(const TFaction& faction, const TRegion& staging) {
    constexpr int SameAimPercent = 150; // only for a clearly better one is a plan given up
    const bool overOpenWater = RegionDefs.HasAdjacentSea(staging.UID);
    const int aim = AimOfForceIn(staging);
    TRegion* best = nullptr;
    int bestScore = 0;
    for (int regionUID : faction.AI.Guide->LandingOps.PlannedRegions) {
        TRegion& landing = faction.Regions->At(regionUID);
        if (RegionDefs.HasAdjacentSea(regionUID) != overOpenWater) continue;
        const int score = PercentOf(ScoreLandingFrom(staging, landing), regionUID == aim ? SameAimPercent : 100);
        if (score > bestScore) best = &landing, bestScore = score;
    }
    return best;
}

TRegion* TAIEngine::GetLandingWaterRegion(const TFaction& faction, const TRegion& landing) {
    std::vector<int> waters = RegionDefs.GetAdjWaterRegionsList(landing.UID, Ships::OceanGoing);
    if (waters.empty()) waters = RegionDefs.GetAdjWaterRegionsList(landing.UID);
    const auto bustle = [](const TRegion& water) { return water.AI.AIOppPower + water.AI.AISelfNav; };
    TRegion* quietest = nullptr;
    for (int regionUID : waters)
        if (TRegion& water = faction.Regions->At(regionUID); !quietest || bustle(water) < bustle(*quietest))
            quietest = &water;
    return quietest;
}

bool TAIEngine::EnableStagingRegions(TFaction& faction) {
    if (Pass.AtPeace) return true;
    constexpr TAIStep Step{"EnableStagingRegions", "Entering EnableStagingRegions (_ESR_)",
                           "Ended EnableStagingRegions (_ESR_)"};
    return RunStep(Step, Pass, nullptr, [&] {
        constexpr int MostOperations = 1;
        TShortlist<TArea> ranking;
        for (TArea* theater : Need(faction.AI.Theaters.get(), "theaters")) {
            theater->AI.Staging = false;
            if (const std::optional<int> value = RateStaging(*this, faction, *theater)) ranking.Add(*theater, *value);
        }
        const std::vector<TArea*> chosen = ranking.Best(MostOperations);
        if (chosen.empty()) LogAI({"_ESR_", "No theater can have a staging region."});
        for (TArea* theater : chosen) BeginStaging(*this, faction, *theater);

        for (TGroup* group : faction.Groups)
            if (const TArea* theater = group->GetFactionArea(); theater && !theater->AI.Staging)
                group->GetAgendas().RemoveKinds({Goal::PrepareAmphibious});
    });
}
