// Groups that are too weak where they stand close up with others; those whose supplies will not last go to refill.
#include "ai/UAIFactionGuide.h"
#include "ai/UAIGroups.h"
#include "ai/UAIStep.h"
#include "game/UGameSim.h"

namespace {

using AI = TAIEngine;

// --- Concentration

bool WantsCompany(const TGroup& group, const TArea& theater) {
    constexpr double SafeLocalRatio = 3, SafeTheaterRatio = 4;
    return LocalRatioAt(group) < SafeLocalRatio && theater.AI.LandRatio < SafeTheaterRatio && !group.IsLeadersOnly() &&
           LockOf(group) < LockLevel::Strong && !group.GetAgendas().HasKindIn(PressingGoals) &&
           !group.HasOnlyFamilySetA() && !group.HasOnlyFamilySetB() && !group.IsBesieged() &&
           group.LinkedGroupUID == NoUID;
}

TGroup* FindCompany(AI& engine, TFaction& faction, TGroup& group) {
    constexpr int DesperateCondition = 30, LeastStrengthPercent = 30;
    if (group.IsHQStack()) group.LinkToGHQ(RefreshChildren::No);
    if (TGroup* ghq = group.GetGHQGroup();
        ghq && engine.GetPathCost(group, ghq->StartSubSpace) <= GetFlockingDays(group, *ghq))
        return ghq;

    const bool desperate = group.GetConditionPercent(ConditionBy::Minimum) <= DesperateCondition;
    return engine.PickGroup(faction,
                            {.Reference = &group,
                             .Centre = group.StartSubSpace,
                             .Depth = AIExtendTime ? 9 : 6,
                             .MaxLock = desperate ? LockLevel::Locked : LockLevel::Strong,
                             .Criteria = pgcStrength | pgcThreatCap | pgcTimeFromRef},
                            [&](const TGroup& other) {
                                return other.GetStrength() * 100 >= group.GetStrength() * LeastStrengthPercent ||
                                       other.GetStackCmdPenaltyDefault() < faction.GetAILimit();
                            });
}

int UrgencyAt(double localRatio) {
    if (localRatio >= 2) return LockLevel::Gathering;
    if (localRatio <= 0.5) return LockLevel::Strong;
    return localRatio <= 0.75 ? LockLevel::Normal : LockLevel::Weak;
}

void Concentrate(TGroup& group, const TGroup& target) {
    const int fitness = FitnessOverDistance(group.StartSubSpace, target.StartSubSpace);
    TAIAgenda& agenda = AI::AddRegionAgenda(group, target.StartSubSpace, Goal::Concentrate, group.GetStrength(),
                                            UrgencyAt(LocalRatioAt(group)), fitness);
    // An army goes there, but is not merged into what it finds.
    if (!group.IsGHQStack()) FollowGroup(agenda, target);
    AI::LogAI({" "});
    AI::LogAI({"_CSS_", agenda.GetDebugText()});
    AI::LogAI({"_CSS_", group.GetDebugText(), "will target", target.GetName(), "currently in region",
               target.GetStartRegionName()});
}

// --- Resupply

/// Whoever is in a siege sits it out or breaks it: if he left for food, the town would be lost.
bool EndsSiegeFirst(const TGroup& group) {
    return group.IsBesieged() || group.GetAgendas().HasKindIn({Goal::BreakSiege});
}

bool IsWellOff(const TGroup& group, const TAITuning& tuning) {
    const TRegion& region = HomeOf(group);
    return group.GetSupplyPercent(SupplyType::General) >= tuning.aiCLR_SupplyPerc &&
           group.GetCohesionPercent() > tuning.aiCLR_SupplyPerc &&
           region.GetCurrentLoyalty() >= tuning.aiCLR_LoyMCPerc && region.GetOwnerControl() >= tuning.aiCLR_LoyMCPerc;
}

bool CanResupplyOnTheSpot(const TGroup& group, const TAITuning& tuning) {
    const TRegion& region = HomeOf(group);
    if (HasGoneHungry(group)) return false;
    if (rulSupply != SupplyMode::Simple && region.GetNetStock(SupplyType::General) <= 0) return false;
    for (int type : {SupplyType::General, SupplyType::Ammo})
        if (region.GetNetStock(type) > 2 * group.GetTotalSupUsage(type)) return true;
    const TStructure* city = region.FindCity();
    if (region.FindDepot() || (city && city->Level >= tuning.aiCLR_BigCity)) return true;
    return region.FindCityScape() && GameSim->Regions->GetOwnedUnitsNb(ForceKind::Land, group.FactionUID, Tally::Wholes,
                                                                       UnitMask::NoLeaders | UnitMask::NoSupplySources,
                                                                       region.UID) <= ldrCommandMaximaRank1;
}

enum class SourceNearby : bool { No, Yes };

/// The turns of supply that the group should have in hand.
double GetWantedAutonomy(const TGroup& group, const TArea& theater, const TAITuning& tuning, SourceNearby nearby) {
    constexpr double NeverEnough = 1000;
    const int regionUID = group.StartSubSpace, turn = GameSim->CurrentTurn;
    const int harshness = HarshnessOfRegion(regionUID);
    if (harshness >= Harshness::Harsh && tuning.aiCLR_WinterQuarters == 1) return NeverEnough;

    double turns = (tuning.aiCLR_AutonomyStd + theater.OverallHarshness) / 100.0;
    if (group.GetSupplyPercent(SupplyType::General) == 100)
        turns = std::min(turns, group.GetSupplyDays(SupplyType::General));
    int extra = 0;
    if (harshness == Harshness::VeryHarsh) extra += tuning.aiCLR_AutonomyVHarsh;
    if (harshness == Harshness::Harsh) extra += tuning.aiCLR_AutonomyHarsh;
    if (GameSim->Weather->IsNoGrowthTurn(regionUID, turn) || GameSim->Weather->GetNoGrowthWindow(regionUID, turn))
        extra += tuning.aiCLR_AutonomyNoGrowth;
    if (harshness >= Harshness::Harsh && group.CountSupplySources() == 0) extra += tuning.aiCLR_AutonomyNoSupply;
    if (nearby == SourceNearby::No) extra += tuning.aiCLR_AutonomyNoCloseGoal;
    return turns + extra / 100.0;
}

/// Nothing when the group has enough, or nowhere to go.
const TRegion* ChooseResupplyRegion(AI& engine, TFaction& faction, const TArea& theater, TGroup& group) {
    constexpr unsigned Criteria = rpcSupply | rpcTravelTime;
    const TAITuning& tuning = faction.AI.Guide->Tuning;
    TIntList useless;
    if (MustGoForFood(group))
        if (const TRegion* larder = engine.FindLarder(faction, group)) return larder;
    if (HasGoneHungry(group)) useless.push_back(group.StartSubSpace);
    const auto within = [&](int links) {
        return engine.PickRegionNear(faction, group.StartSubSpace, links, &group, Criteria, &useless);
    };
    const auto hasEnough = [&](SourceNearby nearby) {
        return group.GetLowestSupplyDays() >= GetWantedAutonomy(group, theater, tuning, nearby);
    };
    // A group that has enough either way is spared the search.
    if (IsWellOff(group, tuning) || (hasEnough(SourceNearby::No) && hasEnough(SourceNearby::Yes))) return nullptr;

    const bool onTheSpot = CanResupplyOnTheSpot(group, tuning);
    // Whoever has full wagons doesn't leave his town open for more.
    if (!onTheSpot && HomeOf(group).FindCityScape() &&
        group.GetSupplyPercent(SupplyType::General) >= tuning.aiCLR_SupplyPerc)
        return nullptr;
    const TRegion* source = onTheSpot ? &HomeOf(group) : within(tuning.aiCLR_LocalDistance);
    if (hasEnough(SourceNearby{source != nullptr})) return nullptr;
    if (!source) source = within(tuning.aiCLR_StdDistance);
    if (!source && group.CountLineUnits(CountUnitsBy::Size) >= tuning.aiCLR_BigGroup)
        source = engine.PickRegion(faction, theater.CoreRegions, &group, Criteria, &useless);
    return source;
}

bool FeedsHalfOf(const TGroup& group, const TRegion* source) {
    return source &&
           (!LacksFood(group) || 2 * AI::GetFoodFor(group, source->UID) >= group.GetTotalSupUsage(SupplyType::General));
}

/// Whoever has nothing left, and no friend in reach who could feed him, takes the best that he can hope to win: by next
/// month he will be weaker.
const TRegion* ChooseForage(AI& engine, const TFaction& faction, TGroup& group) {
    const bool attacks = group.GetAgendas().HasKindIn({Goal::Attack});
    if (attacks || group.CountLineUnits() == 0 || !LacksFood(group)) return nullptr;
    constexpr int MostEnemies = 80; // percent of his strength
    const int beatable = PercentOf(group.GetStrength(), MostEnemies);
    const TRegion* best = nullptr;
    for (int regionUID : RegionDefs.GetAdjLandRegionsList(group.StartSubSpace)) {
        const TRegion& region = faction.Regions->At(regionUID);
        if (region.AI.AIOppPower <= beatable && faction.IsAtWarWith(region.GetCmn().Owner) &&
            (!best || region.AI.AIOwnVal > best->AI.AIOwnVal) && engine.GetPathCost(group, regionUID) < Impassable)
            best = &region;
    }
    return best;
}

} // namespace

bool TAIEngine::ConcentrateStacks(TFaction& faction, TArea& theater) {
    constexpr TAIStep Step{"Concentrate Stacks", "Evaluating Concentrate Stacks (_CSS_)", "Ended Concentrate Stacks",
                           Gate::Troops};
    if (Pass.AtPeace) return true;
    return RunStep(Step, Pass, &theater, [&] {
        for (TGroup* group : MobileLandGroupsIn(faction, theater))
            if (const TGroup* target = WantsCompany(*group, theater) ? FindCompany(*this, faction, *group) : nullptr)
                Concentrate(*group, *target);
    });
}

bool TAIEngine::CheckForLandResupply(TFaction& faction, TArea& theater) {
    constexpr int ResupplyValue = 500;
    const TAIStep step{"CheckForLandResupply", "Start of AI Check for Land Resupply",
                       rulSupply > SupplyMode::None ? "Ended CheckForLandResupply" : nullptr, Gate::Troops};
    return RunStep(step, Pass, &theater, [&] {
        if (rulSupply <= SupplyMode::None) return;
        for (TGroup* group : MobileLandGroupsIn(faction, theater)) {
            if (LockOf(*group) == LockLevel::Locked || group->IsLeadersOnly() || EndsSiegeFirst(*group)) continue;
            const TRegion* source = ChooseResupplyRegion(*this, faction, theater, *group);
            const TRegion* booty = FeedsHalfOf(*group, source) ? nullptr : ChooseForage(*this, faction, *group);
            if (source && !booty) {
                AddAgenda(*group, {.Kind = Goal::Resupply,
                                   .Value = ResupplyValue,
                                   .Region = source->UID,
                                   .Lock = LockLevel::Strong,
                                   .Turns = 2});
                LogAI({"CheckForLandResupply", group->GetName(), "will resupply, in region", Named(*source)});
            } else if (booty) {
                AddAgenda(
                    *group,
                    {.Kind = Goal::Attack, .Value = ResupplyValue, .Region = booty->UID, .Lock = LockLevel::Strong});
                LogAI({"CheckForLandResupply", group->GetName(), "will live on the enemy, in region", Named(*booty)});
            }
        }
    });
}
