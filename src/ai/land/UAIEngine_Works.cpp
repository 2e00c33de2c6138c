// Where the computer's troops build depots and mend railways.
#include "ai/UAIGroups.h"
#include "ai/UAIStep.h"
#include "foundation/lists/URandomBag.h"
#include "game/UGameSim.h"

namespace {

using AI = TAIEngine;

/// Militia, if the group can spare any, and no leader.
TSplitOrder WorkParty(int supplyUnits) {
    return {.LineCount = 1, .LineKeep = 1, .SupplyCount = supplyUnits, .MoveLeaders = false, .OnlySubType2 = true};
}

void MergeBack(TGroup& party, TGroup& group) {
    if (&party != &group) group.AddGroup(party, FreeEmpty::Yes);
}

// --- Depots

int CountUnitsForDepot() {
    if (const TStrucDef* depot = StrucDefs.GetFirstDepot())
        for (const TStrucDef::TElementCost& cost : depot->Elements)
            if (cost.Type >= 0) return cost.Amount;
    return 0;
}

class TDepotPlanner {
public:
    /// The bonus is added to every chance.
    TDepotPlanner(AI& engine, TFaction& faction, int bonus) : Engine(engine), Faction(faction), Bonus(bonus) {}

    void PlanOnTheSpot(const TRegion& region) {
        TGroup* candidate = nullptr;
        for (TGroup* group : region.Groups) {
            if (!CanSpareSupply(*group) || !group->CanPayStruc(SpecialOrder::BuildDepot)) continue;
            Payers.push_back(group);
            if (group->CanBuildStruc(SpecialOrder::BuildDepot)) candidate = group;
        }
        if (!candidate || Served.Contains(region.UID) || !region.HasStructures()) return;
        int chance = AI::GetDepotChance(Faction, region.UID);
        if (chance != 0) chance += Bonus;
        if (Dice(100) > chance) return;

        TGroup* builder = TakeBuilder(*candidate, 1, region);
        if (!builder) return;
        TAIAgenda& agenda = Commission(*builder, region, chance, LockLevel::Normal);
        agenda.Order1 = SpecialOrder::BuildDepot;
        AI::LogAI({"_BDA_ - Build Depot", builder->GetDebugText(), "will build a depot in region", region.Name});
        AI::LogAI({agenda.GetDebugText()});
    }

    void PlanDistant(const TArea& theater) {
        constexpr int DistanceMalus = 20;
        if (Payers.empty()) return;
        AI::LogAI({"_BDA_", CountOf(Payers), "groups can build a depot in theater", theater.Name});
        TRandomBag sites = FindSites(theater);
        for (int draws = CountOf(Payers); draws > 0 && !sites.IsEmpty(); --draws) {
            const TRegion& site = Faction.Regions->At(sites.DrawOnce());
            if (Served.Contains(site.UID)) continue;
            const int chance = AI::GetDepotChance(Faction, site.UID) + Bonus - DistanceMalus;
            TGroup* payer = Dice(100) <= chance ? FindPayerFor(site) : nullptr;
            TGroup* builder = payer ? TakeBuilder(*payer, CountUnitsForDepot(), site) : nullptr;
            if (!builder) continue;
            const TAIAgenda& agenda = Commission(*builder, site, chance, LockLevel::Weak);
            AI::LogAI({"_BDA_ - Build Depot (Distant)", builder->GetDebugText(), "will seek to build a depot in region",
                       Named(site)});
            AI::LogAI({agenda.GetDebugText()});
        }
    }

private:
    static bool CanSpareSupply(const TGroup& group) {
        if (!group.IsLand() || group.HasSpecOrder(SpecialOrder::BuildDepot) ||
            group.HasSpecOrder(SpecialOrder::BuildFort))
            return false;
        const int command = group.GetCommandCapacity();
        return group.CountSupplySources() >= (command > ldrCommandMaximaRank2 ? 2 : command > ldrCommandMaximaRank1);
    }

    TRandomBag FindSites(const TArea& theater) const {
        TRandomBag sites;
        int count = 0;
        for (int regionUID : theater) {
            const TRegion* region = Faction.Regions->Find(regionUID);
            if (!region || !region->HasStructures() || !RegionDefs.IsLandRegion(regionUID) ||
                Served.Contains(regionUID))
                continue;
            if (const TStructure* depot = region->FindDepot(); depot && depot->Level >= depot->GetDef().MaxLevel)
                continue;
            const int chance = AI::GetDepotChance(Faction, regionUID);
            sites.Add(regionUID, chance);
            count += chance > 0;
        }
        AI::LogAI({"_BDA_", count, " regions have been selected as candidates for depot buidling"});
        return sites;
    }

    TGroup* FindPayerFor(const TRegion& site) const {
        for (int radius : {4, 8}) {
            const std::vector<int> ring = RegionDefs.GetRegionsList(site.UID, radius);
            for (TGroup* payer : Payers)
                if (payer->StartSubSpace != site.UID && payer->IsInRegionList(ring) &&
                    Engine.GetPathCost(*payer, site.UID) < Impassable)
                    return payer;
        }
        return nullptr;
    }

    /// The whole group when it has just that many units, else a party of it. Nothing when that cannot build.
    TGroup* TakeBuilder(TGroup& group, int wholeAt, const TRegion& site) {
        constexpr int Spacing = 3;
        std::erase(Payers, &group);
        TGroup* builder = group.Count() == wholeAt ? &group : group.Split(WorkParty(1));
        if (!builder) return nullptr;
        if (!builder->CanBuildStruc(SpecialOrder::BuildDepot, LogRefusal::Yes)) {
            MergeBack(*builder, group);
            return nullptr;
        }
        for (int regionUID : RegionDefs.GetRegionsList(site.UID, Spacing)) Served.AddUnique(regionUID);
        return builder;
    }

    static TAIAgenda& Commission(TGroup& builder, const TRegion& site, int chance, int lock) {
        constexpr int DepotValue = 500;
        TAIAgenda& agenda = AI::AddRegionAgenda(builder, site.UID, Goal::BuildDepot, DepotValue, lock, chance);
        agenda.NewPosture = Posture::Passive;
        AI::LogAI({" "});
        return agenda;
    }

    AI& Engine;
    TFaction& Faction;
    const int Bonus;
    TListGroups Payers;
    TIntList Served; ///< near enough to a depot that has just been planned
};

// --- Railways

class TRailRepair {
public:
    TRailRepair(AI& engine, TFaction& faction, const TArea& theater, int budget)
        : Engine(engine), Faction(faction), Theater(theater), Budget(budget) {}

    void Run() {
        FindBreaks();
        for (int rounds = Breaks.Count(); rounds > 0 && HasWork(); --rounds)
            if (TRegion* region = DrawBreak()) RepairInPlace(*region);
        for (int rounds = Breaks.Count(); rounds > 0 && HasWork(); --rounds)
            if (TRegion* region = DrawBreak(); region && !RepairFromAfar(*region)) break;
    }

private:
    bool HasWork() const { return Budget > 0 && !Breaks.IsEmpty(); }

    void FindBreaks() {
        constexpr double LeastRatio = 0.5;
        for (int regionUID : Theater.CoreRegions) {
            if (!GameSim->Regions->GetItem(regionUID).HasBrokenRailway()) continue;
            TRegion& region = Faction.Regions->At(regionUID);
            const int interest = region.AI.LocalRatio >= LeastRatio ? AI::CountStructuresAround(Faction, region) : 0;
            if (interest <= 0) continue;
            Breaks.Add(&region, interest);
            AI::LogAI({"_RRN_ Region", Named(region), "Interest value: ", interest});
        }
    }

    /// Nothing when somebody has been sent there already.
    TRegion* DrawBreak() {
        TRegion* region = Breaks.Draw();
        if (!Engine.Pass.RailRepairs.Contains(region->UID)) return region;
        Breaks.Remove(region, RemoveAll::Yes);
        return nullptr;
    }

    /// The workers that the unit's group gives for the region, if any.
    TGroup* TakeWorkers(const TUnit* unit, TRegion& region) {
        if (!unit || unit->GetPower() >= aiCMN_CbtPwrBigLine) return nullptr;
        TGroup& group = *unit->GetParentGroup();
        if (LockOf(group) > LockLevel::Normal) return nullptr;
        TGroup* workers = group.Count() == 1 ? &group : group.Split(WorkParty(0));
        if (!workers) return nullptr;
        Breaks.Remove(&region, RemoveAll::Yes);
        --Budget;
        Engine.Pass.RailRepairs.push_back(region.UID);
        return workers;
    }

    static const TAIAgenda& Commission(TGroup& workers, const TRegion& region, int value, int fitness) {
        TAIAgenda& agenda =
            AI::AddRegionAgenda(workers, region.UID, Goal::RepairRailroad, value, LockLevel::Weak, fitness);
        agenda.NewPosture = Posture::Defensive;
        agenda.Order1 = SpecialOrder::RebuildRail;
        AI::LogAI({" "});
        return agenda;
    }

    void RepairInPlace(TRegion& region) {
        constexpr int Value = 100;
        const TUnit* unit = nullptr;
        for (int subType : {SubType::Militia, SubType::Cavalry, SubType::Regular})
            if (!unit) unit = region.PickRandomUnit(subType, BareLeaders::Ignored);
        TGroup* workers = TakeWorkers(unit, region);
        if (!workers) return;
        const TAIAgenda& agenda = Commission(*workers, region, Value, 100);
        AI::LogAI({"_RRN_ - Repairing rail", workers->GetDebugText(), "will repair in region", region.Name,
                   " (Already in place)."});
        AI::LogAI({agenda.GetDebugText()});
    }

    /// False when no group is left to ask.
    bool RepairFromAfar(TRegion& region) {
        constexpr int Value = 500;
        TGroup* group = Engine.PickGroup(Faction, {.Centre = region.UID,
                                                   .Depth = AIExtendTime ? 8 : 6,
                                                   .MaxLock = LockLevel::Normal,
                                                   .Criteria = pgcRootStrength | pgcTimeToCenter,
                                                   .Excluded = Asked});
        if (!group) return false;
        Asked.push_back(group->UID);
        const auto pick = [&](const TCodeSet& subTypes) {
            return group->PickUnitOfSubTypes(subTypes, SkipLoneLeaders::Yes, PickCriterion::Equal);
        };
        const TUnit* unit = pick({SubType::Militia, SubType::Cavalry});
        TGroup* workers = TakeWorkers(unit ? unit : pick({SubType::Regular}), region);
        if (!workers) return true;

        if (const int fitness = Engine.GetGroupFitness(Faction, Theater, 0, *workers, Operation::Defend, region);
            fitness > 0) {
            const TAIAgenda& agenda = Commission(*workers, region, Value, fitness);
            AI::LogAI({"_RRN_ - Repairing rail", workers->GetDebugText(), "in", Named(HomeOf(*workers)),
                       "will repair rail in region", Named(region), "(Distant Mission)."});
            AI::LogAI({agenda.GetDebugText()});
        } else {
            AI::LogAI({"_RRN_", "RollBack of", workers->GetDebugText(), "Fitness 0 toward", Named(region),
                       "can be a PF problem"});
            MergeBack(*workers, *group);
        }
        return true;
    }

    AI& Engine;
    TFaction& Faction;
    const TArea& Theater;
    int Budget; ///< repairs
    TRandomPntBag<TRegion> Breaks;
    std::vector<int> Asked; ///< group UIDs
};

int GetRepairBudget(const TFaction& faction) {
    constexpr double PerRepair = 30;
    const double material = Round(std::max(faction.GetSteel(), faction.GetWSU()) / PerRepair);
    return Round(std::min(material, faction.GetRail() / PerRepair));
}

} // namespace

int TAIEngine::GetDepotChance(const TFaction& faction, int regionUID) {
    constexpr double LeastRatio = 1.25, RicherBy = 1.5;
    constexpr int DemandRadius = 2, StockRadius = 5, PerRicherRegion = 10, PerDepot = 10;
    const TRegionCmns& regions = *GameSim->Regions;
    if (faction.Regions->At(regionUID).AI.LocalRatio < LeastRatio || rulSupply < SupplyMode::Simple) return 0;
    const bool simple = rulSupply == SupplyMode::Simple;
    int chance = 0;
    for (int nearUID : RegionDefs.GetRegionsList(regionUID, simple ? DemandRadius : StockRadius)) {
        const TRegion* near = faction.Regions->Find(nearUID);
        if (near && simple && !near->Groups.empty())
            chance += regions.GetSupplyUsers(nearUID, faction) - near->GetAvailableSupply();
        if (!near || simple || !near->HasStructures()) continue;
        if (regions.GetTotalStock(nearUID) >= regions.GetTotalStock(regionUID) * RicherBy) chance += PerRicherRegion;
        if (regions.GetDepotStructure(nearUID)) chance += PerDepot;
    }
    return Clamp(chance, 0, 100);
}

int TAIEngine::CountStructuresAround(const TFaction& faction, const TRegion& region) {
    constexpr int LeastLoyalty = 40;
    int interest = 0;
    if (region.AI.LocalRatio >= 1 && region.GetLoyalty() >= LeastLoyalty)
        interest = region.GetCmn().TransportLvl == Transport::DestroyedRail ? 1 : 2;
    for (int nearUID : RegionDefs.GetRegionsList(region.UID, AIExtendTime ? 4 : 3)) {
        if (const TRegion* near = faction.Regions->Find(nearUID)) interest += near->Structures.Count();
        if (GameSim->Regions->IsEnemyStructureRegion(faction.UID, nearUID, TRegionCmns::JudgeBy::AnyStructure))
            --interest;
    }
    return interest;
}

bool TAIEngine::BuildAssets(TFaction& faction, TArea& theater) {
    constexpr TAIStep Step{"BuildAssets", "Entering Build Depots Assets", "Ended Build Depots Assets", Gate::Troops};
    constexpr int MostTroopsPerTrain = 15, TroopsPerBonusPoint = 5;
    if (faction.GetKind() != FactionKind::Major || rulEconomyMode >= RuleMode::Advanced) return true;
    return RunStep(Step, Pass, &theater, [&] {
        using namespace SubType;
        const TRegionCmns& regions = *GameSim->Regions;
        const int trains = regions.GetNumOfUnitsWithPropertyInArea(theater, faction.UID, TRegionCmns::OnlyNaval::No);
        const int troops = regions.GetNumOfUnitsSubTypesInArea(
            theater, faction.UID, {Regular, Militia, Cavalry, Artillery}, TRegionCmns::UnitsCountAs::CommandSize);
        LogAI({"_BDA_ Nb of land supply units in theater", trains,
               "Nb of CPs of Regular/Militia/Cavalry/Artillery:", troops});
        if (trains == 0 || troops >= MostTroopsPerTrain * trains) return;

        TDepotPlanner planner(*this, faction, Round(double(troops) / TroopsPerBonusPoint - trains));
        for (int regionUID : theater.CoreRegions)
            if (const TRegion* region = faction.Regions->Find(regionUID);
                region && !region->Groups.empty() && RegionDefs.IsLandRegion(regionUID) &&
                (region->HasStructures() || RegionDefs.HasNeighbour(regionUID)))
                planner.PlanOnTheSpot(*region);
        planner.PlanDistant(theater);
    });
}

bool TAIEngine::RepairRailNetwork(TFaction& faction, TArea& theater) {
    constexpr TAIStep Step{"RepairRailNetwork", "Entering Repair Rail Network", "Ended Repair Rail Network",
                           Gate::TroopsAndEnemy};
    const int budget = GetRepairBudget(faction);
    return budget <= 0 || RunStep(Step, Pass, &theater, [&] { TRailRepair(*this, faction, theater, budget).Run(); });
}
