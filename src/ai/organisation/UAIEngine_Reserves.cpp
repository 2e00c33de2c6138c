// The guns and supply trains that were put into reserve go to the groups that need them most.
#include "ai/UAIFactionGuide.h"
#include "ai/UAIGroups.h"
#include "ai/UAIStep.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/lists/URandomBag.h"
#include "game/UGameSim.h"

namespace {

using AI = TAIEngine;

/// How one sort of reserve is handed out, and what the log says of it.
struct TReserveKind {
    int Goal;
    unsigned Worth; ///< a GroupCriterion
    int Lock;       ///< of the mission to join the receiver
    bool RelocatesFromAnywhere;
    const char *Member, *InReserve, *Found, *Moving, *Relocating, *GoingHome, *Removed;
};

constexpr TReserveKind Artillery{.Goal = Goal::ReserveArty,
                                 .Worth = pgcSubTypeUnits,
                                 .Lock = LockLevel::Weak,
                                 .RelocatesFromAnywhere = true,
                                 .Member = "_RCA_ Arty",
                                 .InReserve = "in reserve",
                                 .Found = "_RCA_ Artilleries found: ",
                                 .Moving = "_RCA_ Artillery",
                                 .Relocating = "_RCA_ Artillery",
                                 .GoingHome = "_RCA_ Artillery",
                                 .Removed = "had one RCA agenda removed."};

constexpr TReserveKind Supplies{.Goal = Goal::ReserveSupply,
                                .Worth = pgcSupplySources,
                                .Lock = LockLevel::Normal,
                                .RelocatesFromAnywhere = false,
                                .Member = "_RCS_ Supply",
                                .InReserve = "",
                                .Found = "_RCS_ Supplies found: ",
                                .Moving = "_RCS_ Resupplying:",
                                .Relocating = "_RCA_ Resupplying",
                                .GoingHome = "_RCS_ Supply",
                                .Removed = "had one RCS agenda removed."};

class TReservePool {
public:
    TReservePool(AI& engine, TFaction& faction, const TArea& theater, const TReserveKind& kind)
        : Engine(engine), Faction(faction), Theater(theater), Kind(kind) {
        for (TGroup* group : LandGroupsIn(faction, theater)) {
            if (!IsInReserve(*group)) continue;
            Reserves.push_back(group);
            AI::LogAI({kind.Member, group->GetDebugText(), kind.InReserve});
        }
        AI::LogAI({kind.Found, CountOf(Reserves), "in core Area"});
    }

    TListGroups Reserves;

    void Release(TGroup& reserve) {
        reserve.GetAgendas().RemoveKinds({Kind.Goal});
        std::erase(Reserves, &reserve);
    }

    /// `claimOf` gives a group's claim in percent of its strength.
    template <class Claim>
    void HandOut(Claim claimOf) {
        constexpr int Passes = 6;
        TListGroups receivers;
        TIntList weights;
        for (TGroup* group : LastToFirst(MobileLandGroupsIn(Faction, Theater)))
            if (const int claim = RegionDefs.IsLandRegion(group->StartSubSpace) ? claimOf(*group) : 0; claim > 0) {
                receivers.push_back(group);
                weights.push_back(MulDiv(group->GetStrength(), claim, 100));
            }
        weights.ScaleToMax(100);
        for (int pass = 0; pass < Passes && !Reserves.empty(); ++pass)
            for (int index : DrawAllByWeight(weights))
                if (!Reserves.empty() && !receivers[index]->Killed) Serve(*receivers[index]);
    }

    /// Reserves are formed anew each turn.
    void Dissolve() {
        const TRegion* home = Theater.AI.HQRegion > 0 ? Faction.Regions->Fetch(Theater.AI.HQRegion) : nullptr;
        for (TGroup* reserve : TListGroups(Reserves)) {
            if (reserve->Killed) continue;
            if (AIFullLib && home) {
                Engine.StratRedeployToRegion(*reserve, home->UID);
                AI::LogAI({Kind.GoingHome, reserve->GetDebugText(), "relocating toward", Named(*home)});
            }
            AI::LogAI({Kind.Member, reserve->GetDebugText(), Kind.Removed});
            Release(*reserve);
        }
    }

private:
    bool IsInReserve(const TGroup& group) const { return group.GetAgendas().HasKindIn({Kind.Goal}); }

    TGroup* FindReserveAround(int regionUID, TGroup& receiver) const {
        return Engine.PickGroup(Faction, {.Reference = &receiver,
                                          .Centre = regionUID,
                                          .Depth = Round(Theater.AI.LandRatio) + 1,
                                          .MaxLock = LockLevel::Normal,
                                          .Goals = {Kind.Goal},
                                          .Criteria = Kind.Worth | pgcTimeToCenter});
    }

    void Serve(TGroup& receiver) {
        TGroup* reserve = FindReserveAround(receiver.EndSubSpace, receiver);
        if (!reserve && receiver.StartSubSpace != receiver.EndSubSpace)
            reserve = FindReserveAround(receiver.StartSubSpace, receiver);
        if (!reserve) return;
        const bool exposed =
            StepsBetween(reserve->StartSubSpace, receiver.StartSubSpace) >= 2 && LocalRatioAt(*reserve) < 1;
        if (exposed && !(AIFullLib && Kind.RelocatesFromAnywhere)) return;

        Release(*reserve);
        if (AIFullLib) {
            AI::LogAI({Kind.Relocating, reserve->GetDebugText(), "relocating toward", receiver.GetDebugText()});
            return Engine.StratRedeployToGroup(*reserve, receiver);
        }
        FollowGroup(AI::AddAgenda(*reserve, {.Kind = Goal::Merge,
                                             .Value = receiver.GetStrength(),
                                             .Region = receiver.StartSubSpace,
                                             .Lock = Kind.Lock,
                                             .Turns = 2}),
                    receiver);
        OrderTransport(*reserve);
        AI::LogAI({Kind.Moving, reserve->GetDebugText(), "moving toward", receiver.GetDebugText()});
    }

    AI& Engine;
    TFaction& Faction;
    const TArea& Theater;
    const TReserveKind& Kind;
};

int ClaimToGuns(const TGroup& group) {
    using namespace Goal;
    constexpr int AgainstFort = 300, ForPosition = 200, Usual = 100, InPursuit = 75, Entrenched = 3;
    if (group.CountLineUnits() == 0 && !group.IsGHQStack()) return 0;
    const TAIAgenda* agenda =
        group.GetAgendas().BestOfKinds({Attack, Defend, Intercept, Garrison, KeepPosition, WaitForEmbarkment});
    if (!agenda) return 0;
    if (agenda->Kind == Intercept) return InPursuit;
    if (agenda->TargetRegion == NoUID) return Usual;
    const TRegionCmns& regions = *GameSim->Regions;
    if (agenda->Kind == Attack)
        return regions.GetEnemyFortLevel(group.FactionUID, agenda->TargetRegion) >= 1 ? AgainstFort : Usual;
    const bool worthHolding = regions.GetStrategicValue(OwnerOf(group), agenda->TargetRegion, ValueFor::Faction) > 0 ||
                              (!group.IsMoving() && group.Entrenchment >= Entrenched);
    return worthHolding ? ForPosition : Usual;
}

int ClaimToSupplies(const TGroup& group) {
    constexpr double CriticalTurns = 0.75, LowTurns = 1.5;
    const auto shortage = [&](int type, int ifCritical, int ifLow) {
        const double turns = group.GetSupplyDays(type);
        return turns <= CriticalTurns ? ifCritical : turns <= LowTurns ? ifLow : 0;
    };
    const bool lacksTrain =
        group.Count() - group.CountLeaderOnlyUnits() >= ldrCommandMaximaRank1 && group.CountSupplySources() == 0;
    return 100 + shortage(SupplyType::General, 500, 150) + shortage(SupplyType::Ammo, 350, 100) +
           (lacksTrain ? 100 : 0);
}

const TRegion* FindSafeRefill(AI& engine, TFaction& faction, TGroup& train) {
    constexpr int WideRadius = 10;
    const auto within = [&](int links) -> const TRegion* {
        const TRegion* region =
            engine.PickRegionNear(faction, train.StartSubSpace, links, &train, rpcSupply | rpcTravelTime);
        return region && region->AI.LocalRatio >= 1 ? region : nullptr;
    };
    return within(faction.AI.Guide->Tuning.aiCLR_StdDistance) ? within(WideRadius) : nullptr;
}

void SendEmptyTrainsToRefill(AI& engine, TFaction& faction, TReservePool& pool) {
    constexpr int DepletedPercent = 20;
    for (TGroup* train : LastToFirst(pool.Reserves)) {
        if (train->GetSupplyPercent(SupplyType::General) > DepletedPercent || LocalRatioAt(*train) < 1) continue;
        const TRegion* source = FindSafeRefill(engine, faction, *train);
        if (!source) continue;
        pool.Release(*train);
        if (AIFullLib) {
            AI::LogAI({"_RCS_ Receive Supplies", train->GetDebugText(), "relocating toward", Named(*source)});
            engine.StratRedeployToRegion(*train, source->UID);
            continue;
        }
        AI::AddAgenda(*train, {.Kind = Goal::Resupply, .Region = source->UID, .Turns = 2});
        OrderTransport(*train);
        AI::LogAI({"_RCS_ Receive Supplies", train->GetName(), "is depleted and will instead resupply, in region",
                   source->Name});
    }
}

} // namespace

bool TAIEngine::ReceiveArties(TFaction& faction, TArea& theater) {
    constexpr TAIStep Step{"ReceiveSupports", " ", "Ended Receive Arties", Gate::TroopsAndEnemy, Timed::No};
    return RunStep(Step, Pass, &theater, [&] {
        LogAI({"Evaluating Receive Arties (_RCA_)"});
        TReservePool pool(*this, faction, theater, Artillery);
        if (pool.Reserves.empty()) return;
        pool.HandOut(ClaimToGuns);
        pool.Dissolve();
    });
}

bool TAIEngine::ReceiveSupplies(TFaction& faction, TArea& theater) {
    constexpr TAIStep Step{"ReceiveSupports", " ", "Ended Receive Supplies", Gate::Troops, Timed::No};
    return RunStep(Step, Pass, &theater, [&] {
        LogAI({"Evaluating Receive Supplies (_RCS_)"});
        TReservePool pool(*this, faction, theater, Supplies);
        SendEmptyTrainsToRefill(*this, faction, pool);
        if (pool.Reserves.empty()) return;
        pool.HandOut(ClaimToSupplies);
        pool.Dissolve();
    });
}
