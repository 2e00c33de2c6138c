// Orders that are settled before the first day or after the last: forced marches, ambushes, activation, release.
#include "forces/UDelays.h"
#include "forces/UFoundWay.h"
#include "host/military/UMilitaryPhase.h"
#include "rules/UMapAleaDef.h"

namespace {

constexpr int ForcedMarchHitsPerElement = 1;
constexpr int PillagerRailBonus = 25, LoyaltyForSalvage = 51, SalvagedWSU = 2;

// --- Special orders

void ForceMarch(TGroup& group) {
    TFaction& faction = FactionOf(group);
    const int chance = group.GetSpecOrderChance();
    ForcedMarchResult result = ForcedMarchResult::Success;
    if (chance < Dice(100)) {
        group.SetSpecOrder(SpecialOrder::ForcedMarch, false);
        result = ForcedMarchResult::Failure;
    } else if (chance < Dice(100)) {
        result = ForcedMarchResult::SuccessWithDamage;
    }
    if (result != ForcedMarchResult::Success) {
        TLossScope losses(faction, LossCause::ForcedMarch);
        TDamageRecord stragglers{.Hits = group.GetSubUnitCount() * ForcedMarchHitsPerElement * NumTurnsInRow,
                                 .Attrition = true};
        if (faction.DamageGroup(group, stragglers)) return;
    }
    faction.Events->MakeSpecForcedEvent(result, group.GetName(), group.StartSubSpace);
}

void LayAmbush(TGroup& group) {
    group.Battle.Surprise = group.GetAmbushChance() + 1 - Dice(100); // above 0 in so many of a hundred
    const bool laid = group.Battle.Surprise > 0;
    if (laid) group.SetPosture(Posture::Offensive);
    FactionOf(group).Events->MakeSpecAmbushEvent(laid ? AmbushResult::Success : AmbushResult::Failure, group.GetName(),
                                                 group.StartSubSpace);
    group.MarkUnitsReserved();
}

/// Also whoever owns the land.
void TellOfTornRails(TFaction& faction, const TRegionCmn& region) {
    TFaction* owner = GameSim->Regions->GetOwner(region.UID);
    for (TFaction* told : {&faction, owner != &faction ? owner : nullptr})
        if (told) told->Events->AddMessage(News::RailsTornUp, region.UID, {region.GetDef().Name});
}

void ForgetRailways() {
    for (const TFaction* faction : *GameSim->Factions) faction->Caches.Connectivity.clear();
    ForEachGroup([](TGroup& group) {
        for (TUnit* unit : group.Units) unit->ClearMoveCostCache();
    });
}

int ForecastArrival(TGroup& group) {
    group.CalcPathCosts();
    return GetDaysOnWay(group, group.Path.Count() - 1);
}

/// Whoever was to pass there by train has to walk, in this month already.
void StopTrains(TRegionCmn& region) {
    struct TPassing {
        TGroup& Group;
        TFoundWay Way;
        int DaysByRail;
    };
    std::vector<TPassing> passing;
    ForEachGroup([&](TGroup& group) {
        if (group.HasSpecOrder(SpecialOrder::RailMove) && group.IsMoving() && Contains(group.Path, region.UID))
            passing.push_back({group, TFoundWay(group), ForecastArrival(group)});
    });
    region.TransportLvl += Transport::Destroyed;
    ForgetRailways();
    for (const auto& [group, way, daysByRail] : passing) {
        way.FindAgain();
        if (const int days = ForecastArrival(group); days > daysByRail && days < Impassable)
            FactionOf(group).Events->AddMessage(
                News::TrainsStopped, group.StartSubSpace,
                {group.GetName(), region.GetDef().Name, group.GetEndRegionName(), Concat(days)});
    }
}

void TearUpRails(TGroup& group) {
    group.SetSpecOrder(SpecialOrder::DestroyRail, false);
    TRegionCmn& region = RecordOf(group);
    if (!group.CanUseSpecOrder(SpecialOrder::DestroyRail) || !region.HasRailway()) return;
    int chance = group.GetStrength();
    for (std::string_view skill : {"*pillage*", "*fullpillage*"})
        if (group.HasElementMatching(skill)) chance += PillagerRailBonus;

    TFaction& faction = FactionOf(group);
    if (chance < Dice(100)) {
        faction.Events->AddMessage(News::RailsHeld, region.UID, {group.GetName(), region.GetDef().Name});
        return;
    }
    StopTrains(region);
    TellOfTornRails(faction, region);
    if (ViewOf(group).GetCurrentLoyalty() >= LoyaltyForSalvage) faction.SetWSU(faction.GetWSU() + SalvagedWSU);
}

/// Its general will not carry out what he was told.
bool IsHeldBack(const TGroup& group) {
    return rulActivationLevel != 0 && !GameSim->IsTutorial && !group.IsActivated();
}

void SettleSpecialOrders(TGroup& group) {
    group.EndVainAmbush(); // or he would fight worse for its failure, and slip away like one who has struck
    // A march may have been taken back; whoever waits for others, and follows them later in the month, takes his time.
    if (group.IsLeadersOnly() || !group.IsMoving()) group.SetSpecOrder(SpecialOrder::ForcedMarch, false);
    if (!IsHeldBack(group)) { // else it is about to lose them, and to be told so
        if (group.HasSpecOrder(SpecialOrder::ForcedMarch)) ForceMarch(group);
        if (group.Killed) return;
        if (group.HasSpecOrder(SpecialOrder::Ambush)) LayAmbush(group);
    }
    if (group.HasSpecOrder(SpecialOrder::DestroyRail)) TearUpRails(group);
}

// --- Activation

bool HasNoTroops(const TGroup& group) {
    return group.CountLeaderUnits() == group.Count() &&
           !AnyWhere(group.Units, [](TUnit* unit) { return unit->HasTroopsWithLeader(); });
}

/// That nobody storms is told with the attack.
void DropHeldOrders(TGroup& group) {
    using namespace SpecialOrder;
    const TIntList given = group.SpecOrders;
    group.SetOrderList({EnterStructure, Entrench,      BuildFort,     BuildDepot,     Sortie,
                        Delayed,        SynchMove,     DistantUnload, CreateGHQ,      DismissGHQ,
                        AttachToGHQ,    DetachFromGHQ, RailMove,      RiverTransport, RebuildRail,
                        CombineUnits,   PromoteLeader, DestroyRail,   Recruit,        StrategicRedeploy});
    const auto isDropped = [&](int order) { return order != Assault && !group.HasSpecOrder(order); };
    if (std::ranges::any_of(given, isDropped))
        FactionOf(group).Events->AddMessage(News::OrdersHeldBack, group.StartSubSpace,
                                            {group.GetName(), group.GetStartRegionName()});
}

void HoldBack(TGroup& group) {
    const bool offensive = group.Posture == Posture::Offensive;
    if (!offensive && !group.HasAnySpecOrder() && !group.IsMoving()) return;
    DropHeldOrders(group);
    if (offensive) {
        const std::optional<TStance> own = group.Turn.OwnStance;
        const int engagement = group.GetROE();
        group.SetPosture(Posture::Defensive);
        group.ApplyPostureRules();
        group.Turn.OwnStance = own;
        // Who meant to attack anyway goes on with that.
        if (!own && group.Posture == Posture::Offensive) group.Turn.OwnStance = {Posture::Offensive, engagement};
        const TSubUnit* commander = group.GetCommander();
        if (group.Posture == Posture::Defensive)
            FactionOf(group).Events->MakeOffClearedEvent(group.GetName(), commander ? commander->GetName() : "",
                                                         group.StartSubSpace);
    }
    THost::Log({group.GetName(), "is not activable, posture and SpecOrders reset"});
}

void WeighAnchor(TGroup& fleet) {
    const int days = GetDepartureDelay(fleet, Dice(DepartureDie));
    if (days == 0) return;
    fleet.SetSpecOrder(SpecialOrder::Delayed, true);
    fleet.SpecOrderDays += days;
    FactionOf(fleet).Events->MakeOrderDelayedEvent(fleet.GetName(), fleet.StartSubSpace, days);
    THost::Log({fleet.GetName(), "has been delayed", days, "days"});
}

/// To tell its player in the end what has become of them.
void RememberOrders(TGroup& group) {
    group.Turn.WasToStorm = group.HasSpecOrder(SpecialOrder::Assault);
    group.Turn.WasInArmy = !group.IsPlainStack();
}

void ApplyActivation(TGroup& group) {
    RememberOrders(group);
    if (HasNoTroops(group)) return;
    if (group.IsActivated()) {
        if (group.Posture == Posture::Offensive) group.MarkUnitsReserved();
    } else if (IsHeldBack(group)) {
        HoldBack(group);
    }
    if (group.IsNaval() && group.IsMoving() && group.IsInHarbor()) WeighAnchor(group);
}

// --- Gathering and release

bool FindWay(TGroup& group, int regionUID) {
    const auto leads = [&] { return group.PathExists(regionUID) && !group.Path.empty(); }; // none to a closed region
    if (leads()) return true;
    if (!group.CanUseSpecOrder(SpecialOrder::RiverTransport)) return false;
    group.SetSpecOrder(SpecialOrder::RiverTransport, true);
    if (leads()) return true;
    group.SetSpecOrder(SpecialOrder::RiverTransport, false);
    return false;
}

void SendToGatheringPlace(TGroup& group) {
    if (group.DelayedMoveTarget <= 0 || AnyWhere(group.Units, &TUnit::IsHeldInPlace)) return;
    const int target = std::exchange(group.DelayedMoveTarget, NoUID);
    TFaction& faction = FactionOf(group);
    const int enemies = GameSim->Regions->CountGroups(AnyKind, &faction, Tally::Wholes, 0, WallSide::Any,
                                                      Relation::Enemy, group.StartSubSpace);
    if (target == group.StartSubSpace) return; // a retreat may have led there
    const bool leaves = enemies == 0 && FindWay(group, target);
    if (leaves) {
        group.SetDestination(target);
        group.ResetCounterPositions();
    }
    faction.Events->AddMessage(leaves ? News::LeavesToGather : News::GatheringGivenUp,
                               leaves ? target : group.StartSubSpace,
                               {group.GetName(), group.GetStartRegionName(), RegionDefs.Get(target)->Name});
}

bool IsRelieved(const TUnit& unit, const TRegion& region) {
    return AnyWhere(region.Groups, [&](TGroup* group) {
        const TUnit* strongest = group->GetStrongestUnit(SkipFixed::Yes);
        return strongest && strongest->GetPower() > unit.GetPower();
    });
}

/// True when it can move again.
bool CountDownFixation(TUnit& unit, const TRegion& region) {
    if (std::abs(unit.Fixed) < FixedForGood) unit.Fixed += unit.Fixed > 0 ? -1 : 1;
    if (unit.Fixed < 0 && IsRelieved(unit, region)) unit.Fixed = 0;
    return !unit.IsFixed();
}

/// What held the force up in this month only, as a quarantine does, has been told of already.
bool WasHeldUpByHazard(const TGroup& group) {
    return AnyWhere(*FactionOf(group).Events, [&](const TGameEvent& message) {
        const auto isOf = [&](const TMapAleaDef& hazard) {
            return hazard.Effect_LockDuration > 0 && hazard.Effect_UnitDesc == message.Title;
        };
        return message.RegionUID == group.StartSubSpace && message.Arg1 == group.GetName() &&
               AnyWhere(MapAleaDefs, isOf);
    });
}

/// Units of one force that are released together are told of in one line.
void CountDownFixations(TGroup& group) {
    std::vector<const TUnit*> released;
    for (TUnit* unit : group.Units)
        if (unit->IsFixed() && CountDownFixation(*unit, ViewOf(group))) released.push_back(unit);
    if (released.empty()) return;
    group.ClearSpecOrderCache();
    if (WasHeldUpByHazard(group)) return;
    const std::string name = released.size() == 1 ? released.front()->GetDisplayName() : group.GetName();
    FactionOf(group).Events->MakeSubtype57Event(name, group.StartSubSpace);
}

} // namespace

bool THost::CheckSpecOrders() {
    return Phase("CheckSpecOrders", [] { ForEachGroup(SettleSpecialOrders); });
}

bool THost::CheckActivation() {
    return Phase("CheckActivation", [] { ForEachGroup(ApplyActivation); });
}

bool THost::CheckUnFixation() {
    return Phase("CheckUnFixation", [] {
        ForEachGroup([](TGroup& group) {
            CountDownFixations(group);
            SendToGatheringPlace(group);
        });
    });
}
