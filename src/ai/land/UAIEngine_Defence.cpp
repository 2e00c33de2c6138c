// Garrisons where the faction feels exposed: towards neighbours who may declare war, and in its capitals. And who takes
// back a town that the enemy hardly holds.
#include "ai/UAIGroups.h"
#include "ai/UAIStep.h"
#include "foundation/lists/URandomBag.h"
#include "game/UGameSim.h"

namespace {

using AI = TAIEngine;

constexpr int UrgentValue = 1000; ///< of a mission that goes before all others

void CallReinforcement(AI& engine, TFaction& faction, TRegion& region, const char* remark,
                       std::span<const int> excluded = {}) {
    constexpr int SearchRadius = 5, ValueBonus = 100, HighestValue = 500;
    TGroup* group = engine.PickGroup(faction, {.Centre = region.UID,
                                               .Depth = SearchRadius,
                                               .MaxLock = LockLevel::Normal,
                                               .Criteria = pgcRootStrength | pgcTimeToCenter,
                                               .Excluded = excluded});
    if (!group) return;
    const TAIAgenda& agenda = AI::AddAgenda(*group, {.Kind = Goal::Garrison,
                                                     .Value = std::min(HighestValue, region.AI.AISelfVal + ValueBonus),
                                                     .Region = region.UID,
                                                     .Turns = 1});
    AI::LogAI({agenda.GetDebugText()});
    Assign(*group, region);
    AI::LogAI({"_DCR_", group->GetDebugText(), remark, Named(region)});
}

/// The towns and forts on the border, weighted by the chance of war with each neighbour beyond.
TRandomBag FindThreatenedBorders(const TFaction& faction) {
    constexpr int FriendlyRelationship = 25, NegligibleChance = 5;
    TRandomBag bag;
    TDoubleList warChances;
    for (int regionUID : TIntList(faction.GetFrontRegions())) {
        const TRegion& region = faction.Regions->At(regionUID);
        if (!region.FindCity() && !region.FindFort()) continue;
        for (int beyond : RegionDefs.GetAdjLandRegionsList(regionUID)) {
            const TFaction* owner = GameSim->Regions->GetOwner(beyond);
            if (!owner || owner == &faction || owner->GetRelationship(faction) >= FriendlyRelationship ||
                owner->IsAtWarWith(faction))
                continue;
            if (!warChances.HasKey(owner->UID)) {
                const int ours = faction.GetChanceDOWAgainst(*owner);
                warChances.Add(owner->UID, std::max(ours, owner->GetChanceDOWAgainst(faction)));
            }
            if (const int chance = warChances.GetValue(owner->UID); chance > NegligibleChance)
                bag.Add(regionUID, chance);
        }
    }
    return bag;
}

/// Those that are needed where the war is.
std::vector<int> ListFieldForces(const TFaction& faction) {
    std::vector<int> forces;
    for (const TGroup* group : faction.Groups)
        if (group->GetStrength() >= aiCMN_CbtPwrBigLine) forces.push_back(group->UID);
    return forces;
}

/// Plain troops of the line: neither an army, nor raiders, nor a train of guns and generals.
bool SuitsAsGarrison(const TGroup& group) {
    const int line = group.CountLineUnits();
    return group.IsLand() && IsMobile(group) && group.IsPlainStack() && !group.HasOnlyFamilySetA() &&
           !group.HasOnlyFamilySetB() && group.CountLeaderUnits() < line && line > group.CountSupportUnits();
}

void DefendCapital(AI& engine, TFaction& faction, const TArea& theater, TRegion& capital) {
    constexpr int GarrisonPercent = 10;
    const double share = theater.AI.OwnCoreLandPower * (GarrisonPercent / 100.0);
    const double ratio = theater.AI.LandCoreRatio > 0 ? theater.AI.LandCoreRatio : 1;
    int needed = Round(share / ratio) + capital.AI.AIThreat - capital.AI.GarrisonValue;
    if (needed <= 0) return;
    for (TGroup* group : capital.Groups) {
        if (group->GetStrength() > needed || !SuitsAsGarrison(*group)) continue;
        AI::AddGarrisonAgenda(faction, *group, nullptr, LockLevel::Locked);
        needed -= group->GetStrength();
        AI::LogAI({"_DCR_", group->GetDebugText(), "will garrison capital"});
    }
    if (capital.AI.LocalRatio < 1 && capital.AI.AINeed > 0)
        CallReinforcement(engine, faction, capital, "will reinforce threatened capital");
}

/// A threatened capital or objective needs those who stand there. Who would be `beaten` no longer threatens it.
bool IsGuard(const AI& engine, const TFaction& faction, const TGroup& group, int beaten = 0) {
    return AI::IsPrize(faction, HomeOf(group)) && engine.GetDangerTo(faction, group.StartSubSpace) > beaten;
}

/// The faction's own town, or one that it wants, in the hands of an enemy.
bool IsTownToTake(const TFaction& faction, const TRegion& region) {
    const TRegionCmn& record = region.GetCmn();
    const bool isWanted = faction.IsObjectiveRegion(region.UID) || (record.LegitOwner == &faction && region.FindCity());
    return isWanted && !record.IsBlocked() && faction.IsAtWarWith(record.Owner);
}

bool HasTownNextDoor(const TFaction& faction, const TGroup& group) {
    return std::ranges::any_of(RegionDefs.GetAdjLandRegionsList(group.StartSubSpace),
                               [&](int region) { return IsTownToTake(faction, faction.Regions->At(region)); });
}

/// Land troops that can march and have no weightier mission.
bool IsAvailable(const TGroup& group, int heaviestLock) {
    return group.IsLand() && IsMobile(group) && LockOf(group) <= heaviestLock;
}

/// Whoever comes in time is called to a capital or an objective that its own troops couldn't hold.
void DefendPrize(AI& engine, TFaction& faction, const TRegion& prize) {
    constexpr int SearchRadius = 5, MostAsked = 12;
    const int danger = engine.GetDangerTo(faction, prize.UID);
    int missing = PercentOf(danger, AI::GuardPercent) - prize.AI.AIOwnPower, asked = 0;
    if (missing <= 0) return;
    const auto isFree = [&](TGroup& group) {
        return !IsGuard(engine, faction, group) && group.StartSubSpace != prize.UID &&
               engine.GetPathCost(group, prize.UID) <= DaysPerTurn;
    };
    // Two corps may hold together what neither holds alone.
    int defenders = prize.AI.AIOwnPower;
    for (TGroup* group : faction.Groups)
        if (IsAvailable(*group, LockLevel::Weak) && isFree(*group)) defenders += group->GetStrength();
    if (AI::IsLostBattle(danger, defenders)) return;
    const auto callUp = [&](TGroup& group) {
        if (isFree(group)) {
            // The rest may take that town.
            const bool isToShare = group.GetStrength() >= 2 * missing && HasTownNextDoor(faction, group);
            TGroup* part = isToShare ? SplitOffStrength(group, missing) : nullptr;
            TGroup& called = part ? *part : group;
            const TMission garrison{
                .Kind = Goal::Garrison, .Value = UrgentValue, .Region = prize.UID, .Lock = LockLevel::Locked};
            AI::AddAgenda(called, garrison);
            missing -= called.GetStrength();
            AI::LogAI({"_DPR_", called.GetDebugText(), "will defend", Named(prize)});
        }
        return missing <= 0 || ++asked >= MostAsked;
    };
    engine.PickGroup(faction,
                     {.Centre = prize.UID,
                      .Depth = SearchRadius,
                      .MaxLock = LockLevel::Weak,
                      .Criteria = pgcStrength | pgcTimeToCenter},
                     callUp);
}

/// Those next door go in together when they clearly outweigh who is there, and can stand against who may come.
void TakeTown(AI& engine, TFaction& faction, const TRegion& town) {
    const int holders = town.AI.AIOppPower, danger = engine.GetDangerTo(faction, town.UID);
    TListGroups neighbours;
    for (TGroup* group : faction.Groups)
        if (IsAvailable(*group, LockLevel::Normal) && group->CountLineUnits() > 0 &&
            RegionDefs.RegionAreLinked(group->StartSubSpace, town.UID) &&
            !IsGuard(engine, faction, *group, AI::CountFreeEnemies(town)) &&
            engine.GetPathCost(*group, town.UID) <= DaysPerTurn)
            neighbours.push_back(group);
    std::ranges::stable_sort(neighbours, std::greater(), [](const TGroup* group) { return group->GetStrength(); });

    TListGroups force;
    int strength = 0;
    const auto isEnough = [&] { return AI::IsLostBattle(strength, holders) && !AI::IsLostBattle(danger, strength); };
    for (TGroup* group : neighbours) {
        if (isEnough()) break;
        force.push_back(group);
        strength += group->GetStrength();
    }
    if (!isEnough()) return;
    // An army that stayed would take its corps back, and their mission would be forgotten.
    for (const TGroup* corps : TListGroups(force))
        if (TGroup* army = corps->GetGHQGroup(); army && army->StartSubSpace == corps->StartSubSpace &&
                                                 IsAvailable(*army, LockLevel::Normal) && !Contains(force, army))
            force.push_back(army);
    for (TGroup* group : force) {
        AI::AddAgenda(*group,
                      {.Kind = Goal::Attack, .Value = UrgentValue, .Region = town.UID, .Lock = LockLevel::Locked});
        AI::LogAI({"_TTN_", group->GetDebugText(), "will take", Named(town)});
    }
}

} // namespace

bool TAIEngine::DefendPrizes(TFaction& faction) {
    constexpr TAIStep Step{"DefendPrizes", "Entering DefendPrizes (_DPR_)", "Ended DefendPrizes", Gate::Enemy};
    return RunStep(Step, Pass, nullptr, [&] {
        // Troops on ships threaten many coasts, and there are seldom enough to guard them all.
        std::vector<std::pair<std::int64_t, const TRegion*>> prizes;
        for (const TRegion* region : *faction.Regions)
            if (IsPrize(faction, *region))
                prizes.emplace_back(std::int64_t{GetDangerTo(faction, region->UID)} * region->AI.AISelfVal, region);
        std::ranges::stable_sort(prizes, std::greater(), &std::pair<std::int64_t, const TRegion*>::first);
        for (const auto& [risk, prize] : prizes) DefendPrize(*this, faction, *prize);
    });
}

bool TAIEngine::TakeTownsNextDoor(TFaction& faction) {
    constexpr TAIStep Step{"TakeTownsNextDoor", "Entering TakeTownsNextDoor (_TTN_)", "Ended TakeTownsNextDoor",
                           Gate::Enemy};
    return RunStep(Step, Pass, nullptr, [&] {
        for (const TRegion* region : faction.Regions->Snapshot())
            if (IsTownToTake(faction, *region)) TakeTown(*this, faction, *region);
    });
}

bool TAIEngine::GarrisonBorders(TFaction& faction) {
    constexpr TAIStep Step{"GarrisonBorders", "Entering GarrisonBorders (_GAB_)", "Ended GarrisonBorders"};
    constexpr int MostDraws = 10;
    if (rulDiplomacyMode != DiplomacyMode::ByTreaties || faction.IsThreatened() ||
        faction.GetKind() != FactionKind::Major)
        return true;
    return RunStep(Step, Pass, nullptr, [&] {
        TRandomBag borders = FindThreatenedBorders(faction);
        const std::vector<int> excluded = Pass.AtPeace ? std::vector<int>() : ListFieldForces(faction);
        for (int draw = 0; draw < MostDraws && !borders.IsEmpty(); ++draw)
            CallReinforcement(*this, faction, faction.Regions->At(borders.DrawOnce()),
                              "will reinforce threatened border", excluded);
    });
}

bool TAIEngine::DefendCapitalRegion(TFaction& faction, TArea& theater) {
    constexpr TAIStep Step{"DefendCapitalRegion", "Entering DefendCapitalRegion (_DCR_)", "Ended DefendCapitalRegion",
                           Gate::Troops};
    return RunStep(Step, Pass, &theater, [&] {
        for (int regionUID : theater.CoreRegions)
            if (faction.IsCapital(regionUID) && !faction.Regions->At(regionUID).Contested)
                DefendCapital(*this, faction, theater, faction.Regions->At(regionUID));
    });
}
