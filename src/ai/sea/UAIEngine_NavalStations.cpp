// Where a fleet goes when no box calls for it: into port, or to hold a stretch of water.
#include "ai/sea/UAINaval.h"
#include "foundation/lists/URandomBag.h"

using namespace Navy;

namespace {

using AI = TAIEngine;

// --- Ports

const TStructure* HarborOf(const TRegion& region) {
    return GameSim->Regions->GetDockableHarbor(region.GetFaction(), region.UID);
}

bool CanSupply(const TRegion& port, const TGroup& fleet) {
    if (rulSupply < SupplyMode::Stocks) return port.GetStructureSupply() >= fleet.Count();
    const bool countedAlready = fleet.StartSubSpace == port.UID;
    const auto covers = [&](int type) {
        return port.GetNetStock(type) >= (countedAlready ? 0 : fleet.GetTotalSupUsage(type));
    };
    return covers(SupplyType::General) &&
           (fleet.GetSupplyDays(SupplyType::Ammo) >= LeastSupplyTurns || covers(SupplyType::Ammo));
}

bool CanRefit(const TRegion& port, const TGroup& fleet) {
    constexpr int HeavyDamage = 50, LeastDockyard = 3;
    const TStructure* harbor = HarborOf(port);
    if (!harbor || (fleet.GetLowestSupplyDays() < LeastSupplyTurns && !CanSupply(port, fleet))) return false;
    return fleet.GetHitsPercent() >= HeavyDamage ||
           harbor->Level >= std::max(harbor->GetDef().RplMinLevel, LeastDockyard);
}

/// `guardPercent` is the share of the theater's enemy troops that its defenders must match.
bool IsSafeBerth(const TRegion& port, const TArea& theater, int guardPercent) {
    constexpr double RatioWhileStaging = 2;
    return HarborOf(port) && (!theater.AI.Staging || port.AI.LocalRatio >= RatioWhileStaging) &&
           port.AI.AIOwnPower * 100.0 >= double(theater.AI.OppCoreLandPower) * guardPercent;
}

template <class Test>
TRegion* PickPort(AI& engine, const TArea& theater, TGroup& fleet, unsigned criteria, Test suits) {
    constexpr int Tries = 5;
    TIntList refused;
    for (int attempt = 0; attempt < Tries; ++attempt) {
        TRegion* port = engine.PickRegion(*fleet.GetFaction(), theater, &fleet, criteria, &refused);
        if (!port || suits(*port)) return port;
        refused.push_back(port->UID);
    }
    return nullptr;
}

TRegion* PickRefitPort(AI& engine, const TArea& theater, TGroup& fleet, TRegion& here) {
    const auto suits = [&](const TRegion& port) { return CanRefit(port, fleet); };
    return suits(here) ? &here : PickPort(engine, theater, fleet, rpcOwnHarbor | rpcTravelTime, suits);
}

TRegion* PickBerth(AI& engine, const TArea& theater, TGroup& fleet, TRegion& here) {
    constexpr int GuardToStay = 20, GuardToCome = 10;
    if (!fleet.HasLandAndNavalUnits() && IsSafeBerth(here, theater, GuardToStay)) return &here;
    return PickPort(engine, theater, fleet, rpcOwnHarbor | rpcOwnPower | rpcTravelTime,
                    [&](const TRegion& port) { return IsSafeBerth(port, theater, GuardToCome); });
}

// --- Naval superiority

bool IsBattleFleet(const TGroup& fleet) {
    return !fleet.HasLandAndNavalUnits() && !fleet.HasOnlyFamilySetA() &&
           fleet.CountLineUnits() + fleet.CountLeaderOnlyUnits() >= fleet.CountSupportUnits();
}

bool DecidesToSail(const AI::TPass& pass, const TArea& theater, const TGroup& fleet) {
    constexpr int PerWarship = 10, PerAuxiliary = -15, PerRatio = 10, SureForLanding = 75;
    const int base = fleet.CountLineUnits(CountUnitsBy::Size) * PerWarship +
                     fleet.CountSupportUnits(CountUnitsBy::Size) * PerAuxiliary;
    const int chance = base + std::min(Round(PerRatio * theater.AI.NavalRatio), base);
    if (chance >= SureForLanding && !pass.LandingRegions.empty()) {
        AI::LogAI({"_NVS_ : Nav Supp", fleet.UID, fleet.GetName(),
                   "Auto success as amphib is planned and Probability was", chance, "%"});
        return true;
    }
    if (Dice(100) <= chance) return true;
    AI::LogAI({"_NVS_ : Nav Supp", fleet.UID, fleet.GetName(), "chance:", chance, "failed."});
    return false;
}

/// Off a coast where a landing is planned, unless the ships sent there outweigh the enemy already.
TRegion* DrawWaterToCover(AI& engine, const TFaction& faction, TGroup& fleet) {
    TRandomPntBag<TRegion> waters;
    for (const TRegion* landing : engine.Pass.LandingRegions) {
        TRegion* water = AI::GetLandingWaterRegion(faction, *landing);
        const TArea* theater = water ? FindAITheaterOfRegion(faction, water->UID) : nullptr;
        if (!theater || !AgentAllows(fleet, *water)) continue;
        const int sent =
            AI::GetCommittedPower(faction, water->UID, {.Kind = ForceKind::Naval, .Goals = {Goal::NavalSuperiority}});
        if (std::max(water->AI.AIOppPower, theater->AI.OppNavalPower / 2) >= sent &&
            engine.GetPathCost(fleet, water->UID) < Impassable)
            waters.Add(water);
    }
    return waters.Draw();
}

int WorthAsStation(const TRegion& water, const TGroup& fleet) {
    constexpr int ClearMargin = 125, CloseFightPercent = 33, EasyFightPercent = 200, StayPercent = 500;
    const int strength = fleet.GetStrength(), enemy = water.AI.AIOppPower;
    if (strength < enemy) return 0;
    const bool onStation = fleet.StartSubSpace == water.UID && HasGoal(fleet, {Goal::NavalSuperiority});
    return PercentOf(PercentOf(water.AI.AISelfNav, onStation ? StayPercent : 100),
                     strength < PercentOf(enemy, ClearMargin) ? CloseFightPercent : EasyFightPercent);
}

TRegion* PickStation(AI& engine, const TFaction& faction, const TArea& theater, TGroup& fleet) {
    constexpr int MostSearches = 5;
    TShortlist<TRegion> stations;
    for (int regionUID : theater) {
        if (!RegionDefs.IsWaterRegion(regionUID)) continue;
        TRegion& water = faction.Regions->At(regionUID);
        if (const int worth = WorthAsStation(water, fleet); worth > 0 && AgentAllows(fleet, water))
            stations.Add(water, worth);
    }
    return FirstWhere(stations.Best(MostSearches),
                      [&](const TRegion& water) { return engine.GetPathCost(fleet, water.UID) < Impassable; });
}

} // namespace

TRegion* TAIEngine::PickFleetPort(TGroup& fleet, PortFor purpose) {
    constexpr int LongestVoyage = 60;
    TRegion& here = HomeOf(fleet);
    const TArea* theater = FindAITheaterOfRegion(here.GetFaction(), here.UID);
    if (!theater) return nullptr;
    if (TRegion* port = (purpose == PortFor::Resupply ? PickRefitPort : PickBerth)(*this, *theater, fleet, here))
        return port;

    TRegion* staging = theater->AI.Staging ? theater->AI.StagingRegion : nullptr;
    for (TRegion* port : {staging, here.GetFaction().Regions->Fetch(theater->AI.HQRegion)})
        if (port && HarborOf(*port) && GetPathCost(fleet, port->UID) <= LongestVoyage) return port;

    // These waters have lost their last port, or never had one: nothing is nearer than where it lies.
    if (HarborOf(here) && GetPathCost(fleet, here.UID) == 0) return &here;
    std::vector<int> ports;
    for (const TRegion* region : *here.GetFaction().Regions)
        if (HarborOf(*region)) ports.push_back(region->UID);
    return FindNearest(*this, fleet, ports);
}

void TAIEngine::DockToHarbor(const TArea& theater, TGroup& fleet) {
    if (HasGoal(fleet, {Goal::PrepareAmphibious, Goal::Transport})) return;
    const TRegion* port = PickFleetPort(fleet, PortFor::Docking);
    if (!port) return;
    const int fitness = FitnessForVoyage(GetPathCost(fleet, port->UID));
    if (theater.AI.Staging && port == theater.AI.StagingRegion && fleet.GetFreeTransportCapacity() > 0)
        AssignNavalMission(fleet, Goal::PrepareAmphibious, fitness, LockLevel::Normal, *port).EndTurn += StagingTurns;
    else
        AssignNavalMission(fleet, HasCallingGroup(*port) ? Goal::NavalCalling : Goal::NavalDocking, fitness,
                           fleet.GetTransportCapacity() > 0 ? LockLevel::Weak : LockLevel::Gathering, *port);
}

void TAIEngine::NavalSuperiorityMission(TFaction& faction, const TArea& theater, TGroup& fleet) {
    constexpr int FitToCruise = 60;
    if (!IsBattleFleet(fleet)) return;
    // It goes home to rest before the sea has worn it out.
    if (fleet.GetConditionPercent(ConditionBy::Minimum) < FitToCruise) {
        fleet.GetAgendas().RemoveKinds({Goal::NavalSuperiority});
        return;
    }
    if (!DecidesToSail(Pass, theater, fleet)) return;
    const TRegion* water = DrawWaterToCover(*this, faction, fleet);
    if (!water) water = PickStation(*this, faction, theater, fleet);
    if (water)
        AssignNavalMission(fleet, Goal::NavalSuperiority, FitnessForVoyage(GetPathCost(fleet, water->UID)),
                           LockLevel::Normal, *water);
}

void TAIEngine::SetHarbourValues(TFaction& faction, TRegion& region) {
    const TRegionCmns& regions = *GameSim->Regions;
    region.AI.AIOwnHarbor = region.AI.AIOppHarbor = 0;
    const int block = region.GetCmn().BlockState;
    if (block == Block::ByEvent || block == Block::ForGood || !regions.HasStructures(region.UID)) return;
    if (const TStructure* harbor = HarborOf(region)) region.AI.AIOwnHarbor = harbor->Level;
    region.AI.AIOppHarbor = regions.GetEnemyHarborLevel(faction.UID, region.UID);
}
