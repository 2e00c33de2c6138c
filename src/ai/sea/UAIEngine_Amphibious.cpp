// A planned landing: troops and transports gather in the staging port, and sail when they are enough, or give up.
#include "ai/sea/UAINaval.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/lists/URandomBag.h"
#include "host/UHost.h"

using namespace Navy;

namespace {

using AI = TAIEngine;

constexpr TGoalSet Preparing{Goal::PrepareAmphibious};
constexpr TGoalSet MakingPort{Goal::NavalDocking, Goal::NavalCalling, Goal::PrepareAmphibious};

struct TPlan {
    TFaction& Faction;
    const TArea& Theater;
    const TRegion &Staging, &Landing, &Water;

    bool IsJoinedBy(const TGroup& group) const {
        const TAIAgenda* agenda = group.GetAgendas().BestOfKinds(Preparing);
        return agenda && agenda->TargetRegion == Staging.UID;
    }

    int ShippingInPort() const { return Shipping({.Elsewhere = false}); }
    int ShippingEnRoute() const { return Shipping({.Here = false}); }

private:
    int Shipping(TCommitment which) const {
        which.Kind = ForceKind::Naval, which.By = Measure::FreeTransport, which.Goals = MakingPort;
        return AI::GetCommittedPower(Faction, Staging.UID, which);
    }
};

std::optional<TPlan> FindPlan(std::string_view tag, TFaction& faction, const TArea& theater) {
    const TRegion* staging = theater.AI.StagingRegion;
    const TRegion* landing = staging ? AI::GetLandingRegion(faction, *staging) : nullptr;
    if (const TRegion* water = landing ? AI::GetLandingWaterRegion(faction, *landing) : nullptr)
        return TPlan{faction, theater, *staging, *landing, *water};
    AI::LogAI({tag, "Something wrong, no  water region adjacent to the landing - Exiting"});
    return std::nullopt;
}

void Order(TGroup& group, const TMission& mission) {
    const TAIAgenda& agenda = AI::AddAgenda(group, mission);
    AI::LogAI({group.GetDebugText(), agenda.GetDebugText()});
}

// --- Staging

void Enlist(const TPlan& plan, TGroup& group, int lock = LockLevel::Normal) {
    Order(group, {.Kind = Goal::PrepareAmphibious,
                  .Value = PercentOf(plan.Staging.AI.AISelfVal, 150),
                  .Region = plan.Staging.UID,
                  .Lock = lock,
                  .Turns = StagingTurns});
}

bool AreFreeTroops(const TGroup& group) {
    return group.IsLand() && LockOf(group) <= LockLevel::Weak;
}

void EnlistTroopsInPort(const TPlan& plan) {
    constexpr int TooSlow = 50;
    for (TGroup* group : plan.Staging.Groups) {
        if (HasGoal(*group, Preparing)) continue;
        TAIAgenda* waiting = group->GetAgendas().BestOfKinds({Goal::WaitForEmbarkment});
        if (!waiting) waiting = group->GetAgendas().BestOfKinds({Goal::KeepPosition});
        if (waiting)
            waiting->Kind = Goal::PrepareAmphibious;
        else if (AreFreeTroops(*group) && AgentAllows(*group, plan.Staging) && group->GetStrength() > 0 &&
                 group->CountLineUnits() > 0 && !group->HasFixedUnit(TooSlow))
            Enlist(plan, *group);
    }
}

bool CanMakeTheCrossing(AI& engine, const TPlan& plan, TGroup& fleet) {
    const bool fromSea = RegionDefs.HasAdjacentSea(plan.Staging.UID);
    const bool toSea = RegionDefs.HasAdjacentSea(plan.Landing.UID);
    const bool bySea = fromSea && toSea;
    if (fleet.HasOceanShip() && (!bySea || fleet.HasShallowShip())) return false;
    if (bySea ? fleet.HasNoShallowOrCoastalShip() : !fromSea && !toSea) return true;
    return engine.GetPathCost(fleet, plan.Water.UID) < Impassable;
}

void EnlistFleetsInPort(AI& engine, const TPlan& plan) {
    for (TGroup* fleet : plan.Staging.Groups)
        if (fleet->IsNaval() && !HasGoal(*fleet, Preparing) && fleet->GetFreeTransportCapacity() != 0 &&
            AgentAllows(*fleet, plan.Staging) && CanMakeTheCrossing(engine, plan, *fleet))
            Enlist(plan, *fleet);
}

struct TLandingForce {
    static constexpr int EnoughSupply = 8, EnoughHeavy = 4; ///< elements
    int Strength = 0, Supply = 0, Heavy = 0;

    void Add(const TGroup& group) {
        using namespace Family;
        Strength += group.GetStrength();
        Supply += group.CountElementsOfFamilies({Family::Supply});
        Heavy += group.CountElementsOfFamilies({LightVehicle, MediumVehicle, HeavyVehicle, SuperHeavyVehicle,
                                                LightArtillery, MediumArtillery, HeavyArtillery});
    }
};

TLandingForce CountEnlisted(const TPlan& plan) {
    TLandingForce force;
    for (const TGroup* group : plan.Faction.Groups)
        if (group->IsLand() && plan.IsJoinedBy(*group) && group->IsInRegionList(plan.Theater)) force.Add(*group);
    return force;
}

/// Its strength, less for what the force has enough of already.
int WorthTo(const TLandingForce& force, const TGroup& group) {
    constexpr int LossPerElement = 10;
    TLandingForce own;
    own.Add(group);
    int worth = own.Strength;
    if (force.Supply > TLandingForce::EnoughSupply) worth = PercentOf(worth, 100 - own.Supply * LossPerElement);
    if (worth >= 0 && force.Heavy > TLandingForce::EnoughHeavy)
        worth = PercentOf(worth, 100 - own.Heavy * LossPerElement);
    return worth;
}

TRandomPntBag<TGroup> BagOfVolunteers(AI& engine, const TPlan& plan, const TLandingForce& force) {
    constexpr int Radius = 8, WorthPerEntry = 10;
    TIntList area = RegionDefs.GetRegionsList(plan.Staging.UID, Radius);
    area.AddUnique(plan.Theater.AI.HQRegion);
    TRandomPntBag<TGroup> bag;
    for (int regionUID : area) {
        const TRegion* region = plan.Faction.Regions->Find(regionUID);
        if (!region) continue;
        for (TGroup* group : region->Groups) {
            const int worth = AreFreeTroops(*group) ? WorthTo(force, *group) : -1;
            if (worth < 0) continue;
            engine.CheckMoveOrders(*group, plan.Staging.UID);
            const int days = engine.GetPathCost(*group, plan.Staging.UID);
            // Nobody marches home from the front in order to sail there.
            if (engine.GetPathCost(*group, plan.Landing.UID) <= days) continue;
            bag.Add(group, PercentOf(worth, 100 - days) / WorthPerEntry);
        }
    }
    return bag;
}

void CallUpTroops(AI& engine, const TPlan& plan, TLandingForce force, int need, int shipping) {
    constexpr int MostGroups = 6, LoadsPerShip = 2;
    const TAIFactionGuide& guide = *plan.Faction.AI.Guide;
    const int allowed = Round(double(shipping) * LoadsPerShip * guide.LandPower / NonZero(guide.LandWeight));
    AI::LogAI({"_AMS_", "Transport pts in or going to staging:", shipping, "Allowed Land strength:", allowed});

    TRandomPntBag<TGroup> volunteers;
    if (shipping > 0) volunteers = BagOfVolunteers(engine, plan, force);
    for (int taken = 0; !volunteers.IsEmpty() && taken < MostGroups && allowed >= force.Strength;) {
        TGroup& group = *volunteers.DrawOnce();
        if (force.Strength + group.GetStrength() > std::min(need * Overwhelming, allowed)) continue;
        force.Strength += group.GetStrength();
        Enlist(plan, group, LockLevel::Strong);
        ++taken;
    }
    AI::LogAI({"_AMS_", "Also Gathering:", force.Strength, "additional cbt pts"});
}

/// So that the landing keeps its aim next turn.
void TellWhereToLand(const TPlan& plan) {
    for (const TGroup* group : plan.Staging.Groups)
        if (TAIAgenda* preparation = group->GetAgendas().BestOfKinds(Preparing))
            preparation->LandingRegion = plan.Landing.UID;
}

void Stage(AI& engine, const TPlan& plan) {
    EnlistTroopsInPort(plan);
    EnlistFleetsInPort(engine, plan);
    TellWhereToLand(plan);

    const TLandingForce force = CountEnlisted(plan);
    const int inPort = plan.ShippingInPort(), enRoute = plan.ShippingEnRoute();
    AI::LogAI({"_AMS_", "Staging region", plan.Staging.UID, plan.Staging.Name, " - Landing Region:", plan.Landing.UID,
               plan.Landing.Name, "Base AINeed (x1):", plan.Landing.AI.AINeed});
    AI::LogAI({"_AMS_", "Already Gathered/ en route:", force.Strength, "cbt pts", "Supply Elts:", force.Supply,
               "Hvy Elts:", force.Heavy});
    AI::LogAI({"_AMS_", "Transports points gathered:", inPort, "and en route:", enRoute});

    // Far less than the launch asks for: troops are only fetched from afar against an enemy that has been seen.
    const int need = GetLandingNeed(plan.Landing, Round(plan.Landing.AI.AINeed / 200.0));
    if (force.Strength <= need * Overwhelming &&
        (force.Strength <= need * Ample || force.Supply < TLandingForce::EnoughSupply))
        CallUpTroops(engine, plan, force, need, inPort + enRoute);
    else
        AI::LogAI({"_AMS_", "Sufficient land forces gathered, exiting AmpibiousStaging"});
}

// --- The launch

/// What stands ready in the port.
struct TMuster {
    TListGroups Troops, Fleets;
    int Strength = 0, Weight = 0, Capacity = 0;
    int TurnsWaited = 0;
};

TMuster Muster(const TRegion& port) {
    TMuster muster;
    for (TGroup* group : port.Groups) {
        const TAIAgenda* agenda = group->GetAgendas().BestOfKinds(Preparing);
        if (!agenda) continue;
        muster.TurnsWaited = std::max(muster.TurnsWaited, GameSim->CurrentTurn - agenda->StartTurn);
        if (group->IsLand()) muster.Troops.push_back(group);
        if (group->IsNaval() && IsMobile(*group)) muster.Fleets.push_back(group); // others are still being built
    }
    muster.Strength = SumOver(muster.Troops, &TGroup::GetStrength);
    muster.Weight = SumOver(muster.Troops, &TGroup::GetWeight);
    muster.Capacity = SumOver(muster.Fleets, &TGroup::GetTransportCapacity);
    return muster;
}

/// There are hardly more ships to wait for, and those at hand can carry a force that suffices.
bool HasAllItsShips(const TPlan& plan, const TMuster& muster, int need) {
    constexpr double MostShips = 0.8;
    return muster.Capacity >= plan.Theater.AI.TransportPoints * MostShips && muster.Weight != 0 &&
           muster.Strength != 0 && muster.Capacity >= double(need) * Sufficient * muster.Weight / muster.Strength;
}

/// The longer it has waited, the less it asks. Guns and wagons don't sail alone.
bool IsReady(const TPlan& plan, const TMuster& muster) {
    if (!AnyWhere(muster.Troops, [](const TGroup& troops) { return troops.CountLineUnits() > 0; })) return false;
    const int need = GetLaunchNeed(plan.Landing);
    const auto has = [&](int multiple, int turns) {
        return muster.Strength >= need * multiple && muster.TurnsWaited >= turns;
    };
    return has(Overwhelming, 0) || has(Ample, StagingTurns / 2) || has(Sufficient, StagingTurns) ||
           (has(Sufficient, StagingTurns / 3) && HasAllItsShips(plan, muster, need));
}

void Abort(const TPlan& plan) {
    AI::LogAI({"_AML_", "Insufficient forces gathered in due time, Operation aborted"});
    for (TGroup* group : plan.Faction.Groups) {
        if (!plan.IsJoinedBy(*group)) continue;
        group->GetAgendas().RemoveKinds(Preparing);
        AI::LogAI({"_AML_", group->UID, group->GetName(), "Mission aborted"});
    }
}

void RefreshFleet(TGroup& fleet) {
    GameSim->Regions->Update(fleet.StartSubSpace);
    fleet.UpdateName();
}

/// Of those that can reach the beach; nothing when none can.
TGroup* UniteFleets(AI& engine, const TPlan& plan, TListGroups fleets) {
    {
        ScopedValue planning(GameSim->Host->Planning.PlanningTransport, true);
        std::erase_if(fleets, [&](TGroup* fleet) { return engine.GetPathCost(*fleet, plan.Water.UID) >= Impassable; });
    }
    if (fleets.empty()) return nullptr;
    TGroup& armada = *fleets.front();
    for (TGroup* fleet : std::span(fleets).subspan(1)) armada.AddGroup(*fleet, FreeEmpty::Yes);
    RefreshFleet(armada);
    AI::LogAI({"_AML_", "All fleets gathered into", armada.GetDebugText()});
    return &armada;
}

/// An army that fits into no ship would send a lone battalion. Then all stay ashore.
bool CarriesEnough(const TPlan& plan, TGroup& armada) {
    TGroup* party = armada.SplitLandFromNav(AILog);
    return party && party->GetStrength() >= GetLaunchNeed(plan.Landing) * Sufficient &&
           armada.AddGroup(*party, FreeEmpty::Yes);
}

void Launch(AI& engine, const TPlan& plan, const TMuster& muster) {
    TGroup* armada = UniteFleets(engine, plan, muster.Fleets);
    if (!armada) return AI::LogAI({"_AML_", "No fleets can reach the water region adjacent to landing - Exiting"});

    bool loaded = false;
    for (TGroup* troops : LastToFirst(muster.Troops)) loaded |= AI::LoadIntoFleet(*troops, *armada);
    if (!loaded) return AI::LogAI({"_AML_", "No land force can be loaded into the fleet - Exiting"});
    if (!CarriesEnough(plan, *armada)) return AI::LogAI({"_AML_", "Too few troops fit into the fleet - Exiting"});

    RefreshFleet(*armada);
    armada->GetAgendas().RemoveKinds(Preparing);
    AI::LogAI({"_AML_", "Invasion force gathered into", armada->GetDebugText()});
    if (engine.GetPathCost(*armada, plan.Water.UID) >= Impassable)
        return AI::LogAI({"_AML_", "The loaded fleet can no longuer reach the target region- Exiting"});
    Order(*armada, {.Kind = Goal::AmphibiousOperation,
                    .Value = PercentOf(plan.Landing.AI.AISelfVal, 200),
                    .Region = plan.Water.UID,
                    .Lock = LockLevel::Strong,
                    .Turns = 4});
}

void LaunchWhenReady(AI& engine, const TPlan& plan) {
    constexpr std::string_view Gathering = "Still gathering forces for operation, Strength in Staging Region:";
    const TMuster muster = Muster(plan.Staging);
    AI::LogAI({"_AML_", "Staging region", plan.Staging.UID, plan.Staging.Name, " - Landing Region:", plan.Landing.UID,
               plan.Landing.Name, "Base AINeed (x1):", plan.Landing.AI.AINeed, "Gathered", muster.Strength});
    AI::LogAI({"_AML_", "Transports points gathered:", muster.Capacity, "and en route:", plan.ShippingEnRoute()});
    if (muster.Capacity == 0) {
        AI::LogAI({"_AML_", Gathering, muster.Strength, "but no transport capacity."});
        // The troops don't wait for ships that aren't coming.
        if (plan.ShippingEnRoute() == 0) Abort(plan);
        return;
    }

    const bool ready = IsReady(plan, muster);
    if (!ready && muster.TurnsWaited > StagingTurns)
        Abort(plan);
    else if (!ready || muster.Strength == 0)
        AI::LogAI({"_AML_", Gathering, muster.Strength, "Capacity:", muster.Capacity});
    else
        Launch(engine, plan, muster);
}

} // namespace

bool TAIEngine::AmpibiousStaging(TFaction& faction, TArea& theater) {
    if (Pass.AtPeace || !theater.AI.Staging) return true;
    constexpr TAIStep Step{"AmpibiousStaging", "Entering AmpibiousStaging (_AMS_)", "Ended AmpibiousStaging",
                           Gate::Troops};
    return RunStep(Step, Pass, &theater, [&] {
        if (const std::optional<TPlan> plan = FindPlan("_AMS_", faction, theater)) Stage(*this, *plan);
    });
}

bool TAIEngine::AmphibiousLaunching(TFaction& faction, TArea& theater) {
    if (Pass.AtPeace || !theater.AI.Staging) return true;
    constexpr TAIStep Step{"AmphibiousLaunching", "Entering AmphibiousLaunching (_AML_)", "Ended AmphibiousLaunching",
                           Gate::Troops};
    return RunStep(Step, Pass, &theater, [&] {
        if (const std::optional<TPlan> plan = FindPlan("_AML_", faction, theater)) LaunchWhenReady(*this, *plan);
    });
}
