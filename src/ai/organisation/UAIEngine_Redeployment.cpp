// Where redeployment is free, leaders, siege trains and supply that one stack can spare go at once to one in need.
#include "ai/UAIFactionGuide.h"
#include "ai/UAIGroups.h"
#include "ai/UAIStep.h"
#include "ai/survey/UAITheaters.h"
#include "foundation/lists/URandomBag.h"
#include "game/UGameSim.h"

namespace {

using AI = TAIEngine;

constexpr double HoldRatio = 1.5; ///< below it no troops can be spared

bool CarriesSupply(const TUnit& unit) {
    return unit.CountElementsOfType(Family::Supply) > 0;
}

int LineSizeOf(const TGroup& group) {
    return group.CountLineUnits(CountUnitsBy::Size);
}

bool IsColonial(int regionUID) {
    return rulColonialMode >= RuleMode::Simple && GameSim->Regions->IsColonialRegion(regionUID);
}

// --- Who may go

TIntList ChooseSources(const TFaction& faction, const TArea& theater) {
    constexpr int MostKept = 12, PerGroup = 100, SureWeight = 500;
    TIntList sources;
    for (int regionUID : theater.CoreRegions)
        if (const TRegion* region = faction.Regions->Find(regionUID);
            region && !region->Groups.empty() && RegionDefs.IsLandRegion(regionUID) &&
            !GameSim->Regions->IsAllyBesieged(faction, regionUID))
            sources.push_back(regionUID);
    for (int kept = 0; sources.Count() > (AIExtendTime ? 12 : 6) && kept < MostKept;) {
        const int index = Random(sources.Count());
        const TRegion& region = faction.Regions->At(sources[index]);
        if (region.AI.AIOwnPower + PerGroup * (CountOf(region.Groups) - 1) < Dice(SureWeight))
            sources.Delete(index);
        else
            ++kept;
    }
    for (int regionUID : {theater.AI.HQRegion, theater.AI.MaxValueRegion, theater.AI.MaxPickRegion})
        if (regionUID > 0 && !GameSim->Regions->IsAllyBesieged(faction, regionUID)) sources.AddUnique(regionUID);
    return sources;
}

/// 0 for a leader who is needed where he is.
int WeighAsLeader(const TUnit& unit, const TGroup& group) {
    const TSubUnit* leader = unit.GetLeader();
    if (!leader) return 0;
    if (unit.IsLeaderOnly() && group.IsLand() && leader->IsNavalLeader() && !leader->IsLandLeader()) return 100;
    const int rank = leader->GetLeaderRank();
    if (rulColonialMode >= RuleMode::Advanced && rank == 1 && !IsColonial(group.StartSubSpace)) return 250;
    if (!unit.IsLeaderOnly()) return 0;
    const auto ifSpare = [&](int command, int weight) {
        return group.GetLeadersCommandSurplus() >= 1.5 * command ? weight : 0;
    };
    if (rank == 1) return ifSpare(ldrCommandMaximaRank1, 100);
    return rank == 2 ? ifSpare(ldrCommandMaximaRank2, 50) : ifSpare(ldrCommandMaximaRank3, 25);
}

void WeighAsSupport(TUnit& unit, const TGroup& group, TRandomPntBag<TUnit>& bag) {
    const TUnitDef& def = unit.GetUnitDef();
    if (CarriesSupply(unit) && group.CountUnitsOfSubTypes({SubType::Supply}) >= std::min(4, LineSizeOf(group) / 4 + 1))
        bag.Add(&unit, 100);
    if (def.AISiegeAffinity > 0 &&
        5 * group.GetTotalSupUsage(SupplyType::Ammo) < group.GetTotalCurrentSupplies(SupplyType::Ammo))
        bag.Add(&unit, def.AISiegeAffinity);
    if (def.AIPowerAffinity <= 0) return;
    const int alike = group.CountUnitsOfPowerAffinity(def.AIPowerAffinity);
    if (alike > 1 || (alike == 1 && LineSizeOf(group) < 4)) bag.Add(&unit, LargeBag::Yes, 100 * alike);
}

/// Explorers belong in the colonies; the worn and the starving belong at home.
void WeighAsColonial(TUnit& unit, TRandomPntBag<TUnit>& bag) {
    if (!IsColonial(unit.StartSubSpace)) {
        if (unit.HasElementWithAttribute("*ExploreParty*")) bag.Add(&unit, 250);
        return;
    }
    const bool worn =
        unit.GetHitsPercent() < 25 || unit.GetHitsPercent(HitsAgainst::Nominal) < 40 || unit.GetCohesionPercent() < 25;
    for (bool reason :
         {CarriesSupply(unit) && unit.GetSupplyPercent() < 25,
          CarriesSupply(unit) && unit.GetSupplyPercent(SupplyType::Ammo) < 10, worn, unit.GetSupplyPercent() < 15})
        if (reason) bag.Add(&unit, 100);
}

void WeighUnitsIn(const TRegion& region, const TArea& theater, TRandomPntBag<TUnit>& bag) {
    constexpr int TooSlow = 10;
    bool leaderTaken = false;
    for (const TGroup* group : region.Groups) {
        if (group->HasFixedUnit(TooSlow) || region.GetFaction().AI.Guide->Agents.IsGroupHostingAgent(*group)) continue;
        for (TUnit* unit : group->Units) {
            const int power = unit->GetPower();
            const double restRatio =
                double(theater.AI.OwnCoreLandPower - power) / std::max(1, theater.AI.OppCoreLandPower);
            if (!unit->IsSupportUnit() && restRatio < HoldRatio) continue;
            if (const int weight = leaderTaken ? 0 : WeighAsLeader(*unit, *group); weight > 0) {
                bag.Add(unit, weight);
                leaderTaken = true;
            }
            WeighAsSupport(*unit, *group, bag);
            if (rulColonialMode >= RuleMode::Advanced) WeighAsColonial(*unit, bag);
            if (region.AI.LocalRatio < HoldRatio) continue;
            if (unit->GetKind() == ForceKind::Naval)
                bag.Add(unit, LargeBag::Yes, power - 100);
            else if (restRatio > 0)
                bag.Add(unit, LargeBag::Yes, power - Round(100 / restRatio));
        }
    }
}

// --- Where to

/// The attempt to find a unit a place in one region.
class TPlacement {
public:
    TPlacement(AI& engine, TUnit& unit, TRegion& target)
        : Engine(engine), Unit(unit), Group(*unit.GetParentGroup()), Target(target) {}

    bool Run() {
        if (Unit.GetKind() == ForceKind::Naval && !Target.FindHarbor()) return false;
        if (!Engine.CanStratRedeploy(Group, Target.UID)) return false;
        if (Unit.IsLeaderOnly()) return PlaceLeader(*Unit.GetLeader());
        return PlaceByAffinity() || (CarriesSupply(Unit) && PlaceSupply());
    }

private:
    /// The first group there of the unit's nation that passes the test gets it.
    template <class Test>
    bool Offer(const char* label, int kind, Test wants) {
        TGroup* receiver = FirstWhere(Target.Groups, [&](const TGroup& group) {
            return &group != &Group && group.GetKind() == kind && !group.IsEmpty() &&
                   group.GetUnit(0)->HasSameNationTag(Unit) && wants(group);
        });
        if (!receiver) return false;
        AI::LogAI({"_STR_", label, Named(Unit), "from", Named(HomeOf(Group)), "to", Named(Target),
                   Unit.IsLeaderOnly() ? "" : Named(*receiver)});
        TransferUnit(Unit, *receiver);
        return true;
    }

    bool PlaceLeader(const TSubUnit& leader) {
        if (leader.IsNavalLeader()) {
            if (Target.SumFleetStrength() < Dice(100)) return false;
            if (Offer("Leader SR", ForceKind::Naval, [](const TGroup& fleet) { return fleet.IsOverCommandCap(); }))
                return true;
        }
        if (!leader.IsLandLeader()) return false;
        if (rulColonialMode >= RuleMode::Advanced && leader.GetLeaderRank() == 1 && !IsColonial(Target.UID))
            return false;
        return Offer("Leader SR", ForceKind::Land, [&](const TGroup& group) {
            const int lack = -group.GetCommandSurplus();
            return lack > 0 && 2 * lack >= leader.GetCommand();
        });
    }

    bool PlaceByAffinity() {
        const TUnitDef& def = Unit.GetUnitDef();
        const auto lacksAmmo = [](const TGroup& group) {
            return IsMobile(group) &&
                   4 * group.GetTotalSupUsage(SupplyType::Ammo) > group.GetTotalCurrentSupplies(SupplyType::Ammo);
        };
        const auto lacksItsSort = [&](const TGroup& group) {
            return IsMobile(group) && group.CountUnitsOfPowerAffinity(def.AIPowerAffinity) == 0 &&
                   LineSizeOf(group) > 3;
        };
        return (def.AISiegeAffinity > 0 && Offer("Ammo affinity SR", Unit.GetKind(), lacksAmmo)) ||
               (def.AIPowerAffinity > 0 && Offer("Power affinity SR", Unit.GetKind(), lacksItsSort));
    }

    bool RunsLowOn(int type, int percent) const {
        return Unit.GetTotalSuppliesStorage(type) > 0 && Unit.GetSupplyPercent(type) < percent;
    }

    bool PlaceSupply() {
        if (RunsLowOn(SupplyType::General, 25)) return Refill(SupplyType::General);
        if (RunsLowOn(SupplyType::Ammo, 15)) return Refill(SupplyType::Ammo);
        return Unit.GetTotalSuppliesStorage(SupplyType::General) > 0 &&
               Offer("Supply toward Stack SR", ForceKind::Land, [](const TGroup& group) {
                   return group.CountSupplySources() < std::min(4, group.CountLineUnits() / 4);
               });
    }

    bool Refill(int type) {
        constexpr int LoadsInStock = 6;
        if (Target.GetCmn().GetStock(type) < LoadsInStock * Unit.GetTotalSuppliesStorage(type)) return false;
        MoveUnitSR("Supply resplenish SR");
        return true;
    }

    void MoveUnitSR(const char* label) {
        AI::LogAI({"_STR_", label, Named(Unit), "from", Named(HomeOf(Group)), "to", Named(Target)});
        if (Group.Count() == 1) return Engine.StratRedeployToRegion(Group, Target.UID);
        TGroup& own = Need(
            OwnerOf(Group).CreateGroup(Target, NewUID, Posture::Defensive, Shelter::No, 0, Group.GetKind(), GenName),
            "new group");
        own.AddUnit(Unit, UpdateLevel::Full);
        own.UpdateName();
    }

    AI& Engine;
    TUnit& Unit;
    TGroup& Group;
    TRegion& Target;
};

TIntList ChooseTargets(const TFaction& faction, const TArea& theater, int sourceUID, int radius) {
    constexpr int Handful = 8;
    const TArea* home = FindAITheaterOfRegion(faction, sourceUID);
    TIntList targets;
    for (int regionUID : RegionDefs.GetRegionsList(sourceUID, radius))
        if (const TRegion* region = faction.Regions->Find(regionUID); region && !region->Groups.empty() && home &&
                                                                      home->ContainsRegion(regionUID) &&
                                                                      region->AI.AIOwnPower >= Dice(100))
            targets.push_back(regionUID);
    if (const int count = targets.Count(); count > Handful)
        for (int index = count - 1; index >= 0; --index)
            if (faction.Regions->At(targets[index]).AI.AIOwnPower < Dice(Handful * count + 100)) targets.Delete(index);
    targets.push_back(theater.AI.HQRegion);
    return targets;
}

bool Redeploy(AI& engine, TFaction& faction, const TArea& theater, TUnit& unit) {
    constexpr int Attempts = 4;
    const int radius = &theater == engine.Pass.Theaters.front().Area ? 5 : 4;
    TIntList targets = ChooseTargets(faction, theater, unit.StartSubSpace, radius);
    for (int attempt = 0; attempt < Attempts && !targets.empty(); ++attempt) {
        const int index = Random(targets.Count());
        TRegion& target = faction.Regions->At(targets[index]);
        targets.Delete(index);
        if (TPlacement(engine, unit, target).Run()) return true;
    }
    return false;
}

} // namespace

bool TAIEngine::PrepStratRedeployment(TFaction& faction, TArea& theater) {
    constexpr TAIStep Step{"PrepStratRedeployment", " ", "Ended Prepare Strategic Redeployment", Gate::Troops};
    constexpr int Draws = 10;
    if (rulStratRedeploy != RedeployMode::ByRail || !theater.IsKindZero()) return true;
    return RunStep(Step, Pass, &theater, [&] {
        LogAI({"Evaluating Prepare Strategic Redeployment (_PSR_)", theater.UID, theater.Name});
        TRandomPntBag<TUnit> bag;
        for (int regionUID : ChooseSources(faction, theater))
            WeighUnitsIn(faction.Regions->At(regionUID), theater, bag);
        for (int draw = 0; draw < Draws && !bag.IsEmpty(); ++draw) {
            const TUnit& unit = *bag.DrawOnce();
            const TGroup& group = *unit.GetParentGroup();
            Pass.RedeployCandidates.push_back(unit.UID);
            LogAI({"_PSR_", theater.UID, theater.Name, Named(unit), "is candidate for SR in", Named(HomeOf(group)),
                   "taken from", Named(group)});
        }
    });
}

bool TAIEngine::ExecStratRedeployment(TFaction& faction, TArea& theater) {
    constexpr TAIStep Step{"ExecStratRedeployment", " ", "Ended Execute Strategic Redeployment"};
    constexpr int DrawsPerCandidate = 4;
    const TRegion* headquarters = theater.AI.HQRegion > 0 ? faction.Regions->Find(theater.AI.HQRegion) : nullptr;
    if (rulStratRedeploy != RedeployMode::ByRail || !theater.IsKindZero() || !headquarters ||
        !headquarters->HasStructures() || Pass.RedeployCandidates.empty())
        return true;
    return RunStep(Step, Pass, &theater, [&] {
        LogAI({"Evaluating Execute Strategic Redeployment (_STR_)", theater.UID, theater.Name});
        TIntList candidates = std::exchange(Pass.RedeployCandidates, {});
        for (int drawn = 0; drawn < DrawsPerCandidate * candidates.Count(); ++drawn) {
            const int index = Random(candidates.Count());
            TUnit* unit = faction.GetUnitByUID(candidates[index]);
            if (!unit || Redeploy(*this, faction, theater, *unit)) candidates.Delete(index);
        }
    });
}
