// The main attack-defense algorithm: regions are drawn by their pick value, and each gets the group that suits it best.
#include "ai/UAIFactionGuide.h"
#include "ai/UAIGroups.h"
#include "ai/UAIStep.h"
#include "ai/survey/UAITheaters.h"
#include "factions/UFaction.h"
#include "forces/UForceRules.h"
#include "foundation/lists/URandomBag.h"
#include "foundation/texts/UConvert.h"
#include "game/UGameSim.h"
#include "world/map/UArea.h"

namespace {

using AI = TAIEngine;

/// Such a group is taken without a further search, and needs no help.
constexpr int AmpleFitness = 80;

struct TCandidate {
    TGroup* Group = nullptr;
    int Fitness = 0;
};

/// An ally's land is only fought for while the enemy stands in it.
bool IsToBeHeld(const TFaction& faction, const TRegion& target) {
    const TFaction* owner = target.GetCmn().Owner;
    return owner == &faction ||
           (faction.IsAllyOf(owner) && !GameSim->Regions->HasHostileTroops(faction.UID, target.UID));
}

/// The search for the group that is to attack or to defend one region, in ever wider circles.
class TOperationCheck {
public:
    TOperationCheck(AI& engine, TFaction& faction, const TArea& theater, TRegion& target)
        : Engine(engine), Faction(faction), Theater(theater), Target(target),
          Type(IsToBeHeld(faction, target) ? Operation::Defend : Operation::Attack) {}

    TCandidate Best;

    void Run() {
        SearchIn(Target);
        if (Best.Fitness < AmpleFitness)
            for (const TRegionLink& link : Target.GetDef().Links) SearchIn(Faction.Regions->At(link.UID));
        if (Best.Fitness >= AmpleFitness) return AssignOperation(nullptr);
        if (!Best.Group && TryTwoTogether()) return;

        const std::vector<int> around = RegionDefs.GetRegionsList(Target.UID, AIExtendTime ? 8 : 6);
        for (int regionUID : around)
            if (TRegion* region = DistantRegionWithGroups(regionUID); region && Theater.ContainsRegion(regionUID))
                SearchIn(*region);
        if (!Best.Group && AIFullLib) SearchRestOfTheater(around);
        if (Best.Group) AssignOperation(nullptr);
    }

private:
    TRegion* DistantRegionWithGroups(int regionUID) const {
        TRegion* region = Faction.Regions->Find(regionUID);
        if (!region || region->Groups.empty() || region == &Target) return nullptr;
        return RegionDefs.RegionAreLinked(Target.UID, regionUID) ? nullptr : region;
    }

    void SearchRestOfTheater(const std::vector<int>& searched) {
        const auto isFree = [](const TGroup& group) { return group.IsLand() && LockOf(group) < LockLevel::Weak; };
        for (int regionUID : Theater.CoreRegions)
            if (TRegion* region = DistantRegionWithGroups(regionUID);
                region && !Contains(searched, regionUID) && AnyWhere(region->Groups, isFree))
                SearchIn(*region);
    }

    void SearchIn(TRegion& region) {
        if (const TCandidate found = FindBestGroupInRegion(region);
            found.Group && (!Best.Group || found.Fitness > Best.Fitness))
            Best = found;
    }

    bool MayBeSent(const TGroup& group) const {
        const TAIAgendas& agendas = group.GetAgendas();
        if (group.IsNaval() && RegionDefs.IsLandRegion(Target.UID)) return false;
        if (agendas.MaxLock() >= LockLevel::Locked || group.HasOnlyFamilySetA()) return false;
        // Guns and wagons attack nobody alone; an army may have its troops in its corps.
        if (Type == Operation::Attack && group.CountLineUnits() == 0 && !group.IsGHQStack()) return false;
        if (Type == Operation::Defend && (agendas.HasKindIn({Goal::Garrison}) || group.HasOnlyFamilySetB()))
            return false;
        return Faction.AI.Guide->Agents.IsRegionAllowedFor(group, Target.UID);
    }

    /// A group that several operations want already is less fit for one more.
    int FitnessOf(TGroup& group) {
        constexpr int FreeCommitments = 2, LossPerCommitment = 5;
        const int excess = std::max(0, group.GetAgendas().CountLockAtLeast(LockLevel::Normal) - FreeCommitments);
        return std::max(0,
                        Engine.GetGroupFitness(Faction, Theater, 0, group, Type, Target) - excess * LossPerCommitment);
    }

    TCandidate FindBestGroupInRegion(TRegion& region) {
        TCandidate best;
        for (TGroup* group : TListGroups(region.Groups.rbegin(), region.Groups.rend())) {
            if (group->IsEmpty()) {
                Faction.KillGroup(*group);
            } else if (MayBeSent(*group)) {
                const int fitness = FitnessOf(*group);
                Candidates.push_back({group, fitness});
                if (fitness >= best.Fitness && fitness >= GetLeastFitness(Type)) best = Candidates.back();
            }
        }
        return best;
    }

    void SortCandidates() {
        std::stable_sort(Candidates.begin(), Candidates.end(),
                         [](const TCandidate& a, const TCandidate& b) { return a.Fitness > b.Fitness; });
    }

    bool IsEnoughForTwo(int fitness) const { return fitness >= GetLeastFitness(Type) * 120 / 100.0; }

    bool TryTwoTogether() {
        if (Candidates.size() < 2) return false;
        SortCandidates();
        TGroup &main = *Candidates[0].Group, &auxiliary = *Candidates[1].Group;
        const int fitness = Engine.GetGroupFitness(Faction, Theater, auxiliary.GetStrength(), main, Type, Target);
        if (!IsEnoughForTwo(fitness) || !IsAuxiliaryAvailable(main, auxiliary)) return false;
        Best = {&main, fitness};
        AssignOperation(&auxiliary);
        return true;
    }

    bool IsAuxiliaryAvailable(const TGroup& main, TGroup& auxiliary) {
        constexpr int MostStrengthPercent = 66;
        const TAIAgendas& agendas = auxiliary.GetAgendas();
        if (agendas.MaxLock() >= LockLevel::Weak || !auxiliary.IsPlainStack() || auxiliary.IsLeadersOnly())
            return false;
        const int strength = auxiliary.GetStrength();
        if (strength == 0 || strength > main.GetStrength() * double(MostStrengthPercent) / 100) return false;
        if (agendas.HasKindIn({Goal::ReserveArty}) &&
            !GameSim->Regions->IsObjectiveHeld(Faction, Target.UID, TRegionCmns::IgnoreOwner::Yes))
            return false;
        const auto isNear = [&](int regionUID) { return Engine.GetPathCost(auxiliary, regionUID) * 2 <= DaysPerTurn; };
        return isNear(main.StartSubSpace) || isNear(Target.UID);
    }

    TGroup* FindAuxiliary() {
        SortCandidates();
        for (const auto& [group, fitness] : Candidates)
            if (group != Best.Group && IsEnoughForTwo(fitness + Best.Fitness) &&
                IsAuxiliaryAvailable(*Best.Group, *group))
                return group;
        return nullptr;
    }

    void AssignOperation(TGroup* auxiliary) {
        constexpr int HighestValue = 500;
        TAIAgenda agenda = AgendaDefs.InitAIADesc(Type == Operation::Defend ? "Defend_Region" : "Attack_Region");
        agenda.OwnerUID = Best.Group->UID;
        agenda.Value = std::min(HighestValue, Target.AI.AISelfVal);
        agenda.TargetRegion = Target.UID;
        agenda.Fitness = Best.Fitness;
        Best.Group->GetAgendas().Add(agenda);
        AI::LogAI({"CheckRegionForOperation", Best.Group->GetDebugText(), "Fitness", agenda.Fitness, "PickVal",
                   Target.AI.PickVal, "SelfVal", Target.AI.AISelfVal, "AINeed", Target.AI.AINeed});
        AI::LogAI({agenda.GetDebugText()});

        if (!auxiliary && Best.Fitness < AmpleFitness) auxiliary = FindAuxiliary();
        if (auxiliary) AddAuxiliaryAgenda(*auxiliary);
    }

    void AddAuxiliaryAgenda(TGroup& auxiliary) const {
        AI::LogAI({"Mobilizing auxiliary group", auxiliary.UID, auxiliary.GetName()});
        if (TAIAgenda* merge = AI::AddGroupAgenda(auxiliary, *Best.Group, Goal::Merge, Target.AI.AISelfVal,
                                                  LockLevel::Strong, Best.Fitness))
            merge->TargetGroup = auxiliary.UID;
    }

    AI& Engine;
    TFaction& Faction;
    const TArea& Theater;
    TRegion& Target;
    const Operation Type;
    std::vector<TCandidate> Candidates; ///< every group that was weighed
};

void LogTheater(const TFaction& faction, const TArea& theater) {
    const TRegionCmns& regions = *GameSim->Regions;
    constexpr auto Support = TRegionCmns::SupportGroups::Ignored;
    AI::LogAI({" "});
    AI::LogAI({"*** Starting process on extended theater", theater.UID, theater.Name,
               "Owned armies (extended):", regions.GetNumOfOwnedGroupsInArea(theater, faction.UID, AnyKind, Support),
               "Enemy armies:", regions.GetNumOfEnemyGroupsInArea(theater, faction.UID, AnyKind, Support),
               "Land Ratio:", FormatFixed(theater.AI.LandRatio, 2),
               "Land Core Ratio:", FormatFixed(theater.AI.LandCoreRatio, 2), " ***"});
    const Lines idle = ListIdleLandGroups(faction, theater, ForceKind::Land);
    AI::LogAI({"List of idle, non-fixed groups in extended theater: ", idle.empty() ? "<None>" : ""});
    for (const std::string& line : idle) AI::LogAI({line});
    AI::LogAI({" "});
}

TRandomBag BagOfTargets(const TFaction& faction, const TArea& theater) {
    constexpr int OutskirtsPercent = 35, FrontBonus = 50;
    TRandomBag bag;
    for (const TRegion* region : LandRegionsOf(faction, theater)) {
        int weight = region->AI.PickVal;
        if (weight != 0 && !theater.IsCoreRegion(region->UID)) weight = weight * OutskirtsPercent / 100;
        if (AI::IsFrontRegion(faction, region->UID)) weight += FrontBonus;
        bag.Add(region->UID, weight);
    }
    return bag;
}

/// What the log calls a friendly region that needs no more troops; nothing when it may need some.
const char* WellGarrisoned(const TArea& theater, const TRegion& region) {
    constexpr int PrimaryPick = 50;
    const TRegionAIValues& values = region.AI;
    const bool core = theater.IsCoreRegion(region.UID);
    if (values.PickVal >= PrimaryPick && (core || values.PickVal == 100) && values.AINeed == 0) return "Primary Region";
    if ((values.PickVal < PrimaryPick || core) && values.GarrisonValue >= values.AIThreat / theater.AI.LandRatio)
        return "Secondary Region";
    return nullptr;
}

void ConsiderTarget(AI& engine, TFaction& faction, const TArea& theater, TRegion& region) {
    const TRegionAIValues& values = region.AI;
    const char* safe = faction.IsAtPeaceWith(region.GetCmn().Owner) ? WellGarrisoned(theater, region) : nullptr;
    if (safe)
        AI::LogAI({safe, region.UID, region.Name, "Pick", values.PickVal,
                   Concat("has enough garrison (Value: ", values.GarrisonValue, ") - evaluation skipped")});
    else if (!engine.CheckRegionForOperation(faction, theater, region))
        AI::LogAI({"Region", region.UID, region.Name, "Pick", values.PickVal, "SelfVal", values.AISelfVal, "Need",
                   values.AINeed, " no group candidate found"});
}

} // namespace

TGroup* TAIEngine::CheckRegionForOperation(TFaction& faction, const TArea& theater, TRegion& target) {
    TOperationCheck check(*this, faction, theater, target);
    Guarded("TAIEngine.CheckRegionForOperation", [&] { check.Run(); });
    return check.Best.Group;
}

bool TAIEngine::AttackAndDefend(TFaction& faction) {
    constexpr TAIStep Step{"AttackAndDefend", "Start of Main Attack-Defense Algorithm (_MAD_)",
                           "Ended Main Attack-Defense Algorithm (_MAD_)"};
    constexpr int DrawsPerGroup = 3;
    DumpAgendas("_MAD_ start", faction);
    const bool done = RunStep(Step, Pass, nullptr, [&] {
        for (const auto& entry : Pass.Theaters) {
            const TArea& theater = *entry.Area;
            if (theater.AllWater || theater.AI.OwnLandPower == 0) continue;
            LogTheater(faction, theater);
            AddProgress(1, 95);
            TRandomBag targets = BagOfTargets(faction, theater);
            for (int draws = DrawsPerGroup * CountIdleLandGroups(faction, theater, ForceKind::Land) + 1;
                 draws > 0 && !targets.IsEmpty(); --draws)
                ConsiderTarget(*this, faction, theater, faction.Regions->At(targets.DrawOnce()));
        }
    });
    DumpAgendas("_MAD_ end", faction);
    return done;
}
