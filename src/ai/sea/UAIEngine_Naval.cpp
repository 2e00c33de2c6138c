// The missions of a theater's fleets. Each fleet is offered all that suit it; one is drawn when the agendas are
// applied.
#include "ai/sea/UAINaval.h"
#include "foundation/lists/UListQueries.h"
#include "host/UHost.h"

using namespace Navy;

namespace {

using AI = TAIEngine;

constexpr std::string_view Tag = "_AFO_";
constexpr TGoalSet Stations{Goal::NavalSuperiority, Goal::PatrolConvoyBox, Goal::PatrolBlockadeBox,
                            Goal::ConvoyTransport,  Goal::HuntConvoyFleet, Goal::BlockadeBoxRun};

/// A service in the convoy or blockade boxes.
struct TService {
    AI::TBoxNeed (*Measure)(const TFaction&);
    int Kind, Lock;
    const char* NeedText;
};

constexpr TService Shipping{AI::CalcTransportNeed, Goal::ConvoyTransport, LockLevel::Weak,
                            "% Chance Transport/Commerce Need In Naval/Convoy Box"};
constexpr TService Escorting{AI::CalcEscortNeed, Goal::PatrolConvoyBox, LockLevel::Normal,
                             "% Chance Escort Need In Naval/Convoy Box"};
constexpr TService Blockading{AI::CalcBlockaderNeed, Goal::PatrolBlockadeBox, LockLevel::Normal,
                              "% Chance Blockader Need In Blockade Box"};
constexpr TService Running{AI::CalcBlockadeRunNeed, Goal::BlockadeBoxRun, LockLevel::Normal,
                           "% Chance Blockade Run In Blockade Box"};
constexpr TService Hunting{AI::CalcConvoyHuntNeed, Goal::HuntConvoyFleet, LockLevel::Normal,
                           "% Chance Convoy Hunt In Naval/Convoy Box"};

struct TDemand : AI::TBoxNeed {
    explicit TDemand(const TService& service) : Service(service) {}

    void MeasureFor(const TFaction& faction) { static_cast<AI::TBoxNeed&>(*this) = Service.Measure(faction); }
    bool Rolls(int bonus = 0) const { return Percent > 0 && Dice(100) <= Percent + bonus; }
    std::string_view BoxName() const { return Box ? std::string_view(Box->Name) : ""; }

    const TService& Service;
};

bool IsMostlyWarships(const TGroup& fleet) {
    return fleet.CountSupportUnits() < fleet.CountLineUnits();
}

bool IsSingleSquadron(const TGroup& fleet) {
    return fleet.Count() - fleet.CountLeaderOnlyUnits() <= 1;
}

bool HasMerchants(const TGroup& fleet) {
    return fleet.CountElementsWithAttribute(CommerceShipTag) > 0;
}

template <class Draw, class Test>
TUnit* DrawUntil(int draws, Draw draw, Test suits) {
    for (; draws > 0; --draws)
        if (TUnit* unit = draw(); unit && suits(*unit)) return unit;
    return nullptr;
}

template <class Test>
TUnit* DrawAuxiliary(const TGroup& fleet, int draws, Test suits) {
    return DrawUntil(draws, [&] { return fleet.PickSupportUnit(SkipLoneLeaders::Yes, WeighByHits::No); }, suits);
}

bool IsTransport(const TUnit& unit) {
    return unit.GetTransportCapacity() > 0;
}

/// One that was built for the role, when there is any.
TUnit* DrawShip(const TGroup& fleet, int role) {
    return fleet.PickUnitByCriteria({SubType::Ship}, {role, PickCriterion::Strength, PickCriterion::NoLoneLeaders});
}

bool Evades(const TUnit& unit, int leastEvasion) {
    return unit.Count() > 0 && unit.GetSubUnit(0)->Evasion() >= leastEvasion;
}

bool CanRunBlockade(const TUnit& unit) {
    return Evades(unit, omwMinEvadeForRunner) && IsTransport(unit);
}

bool CanRaidConvoys(const TUnit& unit) {
    return Evades(unit, omwMinEvadeForRaider) &&
           (unit.GetMoveType() == MoveType::Ocean || unit.GetMoveType() == MoveType::AllWater);
}

class TAdmiralty {
public:
    TAdmiralty(AI& engine, TFaction& faction, const TArea& theater)
        : Engine(engine), Faction(faction), Theater(theater) {}

    void MeasureNeeds();
    void GiveMissions(TGroup& fleet);

private:
    bool HasUpperHand() const { return Theater.AI.NavalRatio > 1; }
    bool SendIfReachable(TGroup& fleet, int kind, int lock, const TRegion* target, int fitnessBonus = 0);

    bool Refit(TGroup& fleet);
    bool IsOnPatrol(const TGroup& fleet) const;
    bool CarryTroops(TGroup& fleet);

    bool Serve(TGroup& fleet, TDemand& demand, std::string_view added, std::string_view needText = {});
    void Detach(TGroup& fleet, TUnit* ship, TDemand& demand, std::string_view added, std::string_view needText = {});
    template <class Test>
    bool SendFreighter(TGroup& fleet, int draws, Test suits, std::string_view added, std::string_view needText);
    bool SendFreighters(TGroup& fleet);
    void SendEscorts(TGroup& fleet);
    void SendBlockaders(TGroup& fleet);
    void SendLoners(TGroup& fleet, TDemand& demand, int role, bool (*suits)(const TUnit&), std::string_view added);

    AI& Engine;
    TFaction& Faction;
    const TArea& Theater;
    TDemand Freight{Shipping}, Escorts{Escorting}, Blockaders{Blockading}, Runners{Running}, Hunters{Hunting};
    int SentToBlockade = 0; ///< strength
};

void TAdmiralty::MeasureNeeds() {
    // With markets nothing comes home from the boxes, whoever sails there.
    const bool boxesYield = rulEconomyMode < RuleMode::Advanced;
    if (boxesYield && HasUpperHand()) Freight.MeasureFor(Faction);
    Escorts.MeasureFor(Faction);
    if (!Engine.Pass.AtPeace) {
        Blockaders.MeasureFor(Faction);
        if (boxesYield) Runners.MeasureFor(Faction);
        Hunters.MeasureFor(Faction);
    }
    Blockaders.Percent = Round(Blockaders.Percent * Theater.AI.NavalRatio);

    for (TDemand* demand : {&Escorts, &Blockaders, &Runners, &Hunters})
        if (demand->Percent > 0)
            demand->Percent = RandomRound(demand->Percent / 100.0 * Faction.AI.Guide->GetInterest(demand->Box->UID));
    for (const TDemand* demand : {&Freight, &Escorts, &Blockaders, &Runners, &Hunters})
        if (demand->Percent > 0) AI::LogAI({Tag, demand->Service.NeedText, demand->Percent, "in", demand->BoxName()});
}

void TAdmiralty::GiveMissions(TGroup& fleet) {
    // Ships whose troops are ashore have done their errand, and need not lie there till its time is up.
    if (!fleet.HasLandAndNavalUnits()) fleet.GetAgendas().RemoveKinds({Goal::Transport});
    const bool refitting = Refit(fleet);
    // Or it might draw its station once more, and starve there.
    if (refitting) fleet.GetAgendas().RemoveKinds(Stations);
    // Minor nations at peace only bring home who lacks supplies or repairs.
    if (Engine.Pass.AtPeace && Faction.GetKind() != FactionKind::Major) return;
    if (HasGoal(fleet, {Goal::AmphibiousOperation})) return;
    if (!refitting && IsOnPatrol(fleet)) {
        AI::AssignNavalMission(fleet, Goal::PatrolConvoyBox, 75, LockLevel::Normal, *fleet.pStartRegion());
        return;
    }
    // The troops need all the ships that they came with.
    const bool laden = fleet.HasLandAndNavalUnits() && CarryTroops(fleet);
    if (!refitting && !laden) {
        if (fleet.HasNoShallowOrCoastalShip()) {
            if (SendFreighters(fleet)) return;
            SendEscorts(fleet);
            SendBlockaders(fleet);
        }
        SendLoners(fleet, Runners, PickCriterion::RunnerShip, CanRunBlockade, "Adding blockade runner");
        SendLoners(fleet, Hunters, PickCriterion::RaiderShip, CanRaidConvoys, "Adding raider");
        if (!Engine.Pass.AtPeace) Engine.NavalSuperiorityMission(Faction, Theater, fleet);
    }
    Engine.DockToHarbor(Theater, fleet);
}

bool TAdmiralty::SendIfReachable(TGroup& fleet, int kind, int lock, const TRegion* target, int fitnessBonus) {
    const int days = target ? Engine.GetPathCost(fleet, target->UID) : Impassable;
    if (days >= Impassable) return false;
    AI::AssignNavalMission(fleet, kind, FitnessForVoyage(days, fitnessBonus), lock, *target);
    return true;
}

// --- A fleet's own affairs

bool TAdmiralty::Refit(TGroup& fleet) {
    constexpr int RestedCohesion = 75;
    const bool supplied = fleet.GetLowestSupplyDays() >= LeastSupplyTurns;
    if (rulCohesion && supplied && fleet.IsInHarbor() && fleet.GetCohesionPercent() < RestedCohesion)
        return SendIfReachable(fleet, Goal::Resupply, LockLevel::Strong, fleet.pStartRegion());
    if (supplied && fleet.GetConditionPercent(ConditionBy::Minimum) > DamagedCondition) return false;
    const TRegion* refuge = Engine.PickFleetPort(fleet, AI::PortFor::Resupply);
    // Far waters feed whoever lies there, also a fleet that has lost its last port.
    if (!refuge && !supplied) refuge = FindNearest(Engine, fleet, GameSim->Host->OMBRegions);
    return SendIfReachable(fleet, Goal::Resupply, LockLevel::Strong, refuge);
}

/// It lies in a box that has a use for it.
bool TAdmiralty::IsOnPatrol(const TGroup& fleet) const {
    if (fleet.HasLandAndNavalUnits()) return false;
    const bool warships = IsMostlyWarships(fleet), hasRoom = fleet.GetFreeTransportCapacity() > 0;
    if (fleet.IsBlockadeZone() &&
        ((HasUpperHand() && Blockaders.Percent > 0 && warships) || (Runners.Percent > 0 && hasRoom)))
        return true;
    if (!fleet.IsCommerceZone()) return false;
    if (warships && ((HasUpperHand() && Escorts.Percent > 0) || Hunters.Percent > 0)) return true;
    if (HasUpperHand() && Freight.Percent > 0 && (hasRoom || HasMerchants(fleet))) return true;
    return rulCommerceMode == RuleMode::Advanced && HasMerchants(fleet);
}

/// True while it has troops aboard, or is putting them ashore.
bool TAdmiralty::CarryTroops(TGroup& fleet) {
    if (Engine.PrepareForDisembark(Faction, fleet)) return true;
    if (!HasGoal(fleet, {Goal::Transport})) {
        const TRegion* target = Engine.PickLandingRegion(Faction, fleet, AI::MayAttack::Yes);
        // Off a shore where they can't land just now, they would wait for months.
        if (target == fleet.pStartRegion()) target = Engine.PickLandingRegion(Faction, fleet, AI::MayAttack::No);
        SendIfReachable(fleet, Goal::Transport, LockLevel::Normal, target);
    }
    return fleet.HasLandAndNavalUnits();
}

// --- The boxes

/// Sends the whole fleet, and measures what is needed then. False when it cannot get there.
bool TAdmiralty::Serve(TGroup& fleet, TDemand& demand, std::string_view added, std::string_view needText) {
    const TService& service = demand.Service;
    fleet.UpdateName();
    if (!SendIfReachable(fleet, service.Kind, service.Lock, demand.Box, demand.Percent)) return false;
    demand.MeasureFor(Faction);
    AI::LogAI({Tag, added, fleet.UID, fleet.GetName(), Concat("New ", needText.empty() ? service.NeedText : needText),
               demand.Percent, "in", demand.BoxName()});
    return true;
}

/// Sends one ship, if one was found; it comes back when it cannot get there. The last ship takes its fleet along.
void TAdmiralty::Detach(TGroup& fleet, TUnit* ship, TDemand& demand, std::string_view added,
                        std::string_view needText) {
    if (!ship) return;
    TDetachment detachment(fleet);
    if (!IsSingleSquadron(fleet)) detachment.Take(*ship);
    if (!Serve(detachment.Fleet ? *detachment.Fleet : fleet, demand, added, needText)) detachment.Rejoin();
}

/// True when the fleet itself has gone.
template <class Test>
bool TAdmiralty::SendFreighter(TGroup& fleet, int draws, Test suits, std::string_view added,
                               std::string_view needText) {
    if (IsSingleSquadron(fleet)) return Serve(fleet, Freight, added, needText);
    Detach(fleet, DrawAuxiliary(fleet, draws, suits), Freight, added, needText);
    return false;
}

bool TAdmiralty::SendFreighters(TGroup& fleet) {
    if (rulSupply >= SupplyMode::Stocks && Freight.Rolls() && fleet.GetFreeTransportCapacity() > 0 &&
        SendFreighter(fleet, 1, IsTransport, "Adding supply transport", "% Chance Transport Need In Naval/Convoy Box"))
        return true;
    const auto isMerchant = [](const TUnit& unit) { return unit.HasElementWithAttribute(CommerceShipTag); };
    return Freight.Box && HasMerchants(fleet) && AgentAllows(fleet, *Freight.Box) &&
           SendFreighter(fleet, 2, isMerchant, "Adding commerce", "% Chance Commerce Need In Naval/Convoy Box");
}

void TAdmiralty::SendEscorts(TGroup& fleet) {
    constexpr int Tries = 3;
    for (int attempt = 0; attempt < Tries; ++attempt)
        if (IsMostlyWarships(fleet) && Escorts.Rolls() && AgentAllows(fleet, *Escorts.Box))
            Detach(fleet, DrawShip(fleet, PickCriterion::EscortShip), Escorts, "Adding escort");
}

void TAdmiralty::SendBlockaders(TGroup& fleet) {
    constexpr int WarshipsToSpareOne = 3;
    if (!Blockaders.Rolls() || !IsMostlyWarships(fleet) || !AgentAllows(fleet, *Blockaders.Box)) return;
    if (AI::GetBlockadeShortfall(Faction, *Blockaders.Box) - SentToBlockade < fleet.GetStrength()) return;

    TDetachment leftBehind(fleet);
    for (int draws = fleet.Count(); draws > 0 && !IsSingleSquadron(fleet); --draws)
        if (TUnit* transport = DrawAuxiliary(fleet, 1, IsTransport)) leftBehind.Take(*transport);
    if (leftBehind.Fleet && fleet.CountLineUnits() >= WarshipsToSpareOne)
        if (TUnit* escort = fleet.PickTroopUnit(LineUnitsOnly::Yes, WeighByHits::No)) leftBehind.Take(*escort);

    if (!Serve(fleet, Blockaders, "Adding blockader")) return leftBehind.Rejoin();
    SentToBlockade += fleet.GetStrength();
    if (leftBehind.Fleet) leftBehind.Fleet->UpdateName();
}

/// Blockade runners and raiders, which sail alone.
void TAdmiralty::SendLoners(TGroup& fleet, TDemand& demand, int role, bool (*suits)(const TUnit&),
                            std::string_view added) {
    constexpr int Tries = 3, Draws = 12, RaiderBonus = 25;
    const auto draw = [&] { return DrawShip(fleet, role); };
    for (int attempt = 1; attempt <= Tries; ++attempt)
        if (fleet.CountLineUnits() >= attempt && demand.Rolls(fleet.HasOnlyFamilySetA() ? RaiderBonus : 0) &&
            AgentAllows(fleet, *demand.Box))
            Detach(fleet, DrawUntil(Draws, draw, suits), demand, added);
}

int MissionValue(const TGroup& fleet, int kind, const TRegion& target) {
    constexpr int LeastPerUnit = 50;
    constexpr TGoalSet Carrying{Goal::Transport, Goal::NavalDocking, Goal::NavalCalling, Goal::PrepareAmphibious};
    const int strength = std::max(LeastPerUnit * fleet.Count(), fleet.GetStrength());
    if (Carrying.Has(kind)) return (2 * fleet.GetTransportCapacity() + strength) / 3;
    return kind == Goal::NavalSuperiority ? Round(strength + target.AI.AISelfNav / 10.0) : strength;
}

} // namespace

bool TAIEngine::AssignFleetsOperations(TFaction& faction, TArea& theater) {
    if (theater.AI.OwnCoreNavalPower <= 0) return true;
    LogAI({"Start of AssignFleetsOperations (_AFO_)", theater.UID, theater.Name});
    return RunStep({"AssignFleetsOperations", nullptr, "Ended AssignFleetsOperations"}, Pass, &theater, [&] {
        TAdmiralty admiralty(*this, faction, theater);
        admiralty.MeasureNeeds();
        for (TGroup* fleet : LastToFirst(faction.Groups))
            if (!fleet->Killed && !fleet->IsEmpty() && fleet->IsNaval() && theater.IsCoreRegion(fleet->StartSubSpace) &&
                LockOf(*fleet) < LockLevel::Locked)
                admiralty.GiveMissions(*fleet);
    });
}

TAIAgenda& TAIEngine::AssignNavalMission(TGroup& fleet, int kind, int fitness, int lock, const TRegion& target) {
    TAIAgenda& agenda = AddAgenda(fleet, {.Kind = kind,
                                          .Value = MissionValue(fleet, kind, target),
                                          .Region = target.UID,
                                          .Fitness = fitness,
                                          .Lock = lock,
                                          .Turns = 2});
    LogAI({"_AFA_", fleet.UID, fleet.GetName(), "has been given the mission", agenda.GetDebugText()});
    return agenda;
}

bool TAIEngine::BlockadeHarbors(TFaction&, TArea&) {
    return true;
}
