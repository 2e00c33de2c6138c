// Who takes part in a round: the frontage holds only so many elements, and each of them gets its values for the round.
#include "combat/UBattleEngine.h"
#include "combat/plans/UBattlePlanDef.h"
#include "combat/records/UBattleRecords.h"
#include "factions/UFaction.h"
#include "forces/definitions/UModel.h"
#include "forces/groups/UGroup.h"
#include "foundation/UGuard.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/lists/URandomBag.h"
#include "foundation/maths/UNumbers.h"
#include "rules/UTerrainDef.h"
#include "settings/UInterfaceSettings.h"
#include "settings/USettings.h"
#include "world/regions/URegionRecord.h"
#include "world/views/URegion.h"

#include <unordered_map>

namespace {

// --- The order in which elements are sent forward

bool IsStaffOrTrain(const TSubUnit& element) {
    constexpr int Families[] = {Family::Leader, Family::GHQ, Family::HQDiv, Family::Goods, Family::Service};
    return Contains(Families, element.GetFamily());
}

bool IsGuardWhile(const TSubUnit& element, const TFaction& faction, TCommitState state) {
    return faction.Battle.CommitState == state && element.HasAttribute("*guard*");
}

/// Strong, fresh elements that move well on the ground tend to go first.
int WeightInDraw(const TSubUnit& element, const TFaction& faction, const TBattlePlanDef* plan, int weather) {
    int weight = 1;
    const auto scale = [&](int percent) { weight = Round(weight * percent / 100.0); };

    if (!IsStaffOrTrain(element)) {
        const TTerrainDef& ground = Need(TerrainDefs.Get(element.GetGroup()->Battle.Terrain), "battle terrain");
        const int ease = std::max(1, 20 - ground.GetDayCost(weather, element.GetModel().MoveType));
        weight = std::max(1, Round(ease * element.Hits / 10.0));
        if (rulCohesion) scale(element.GetCohesionPercent());
        weight = std::max(1, weight);
    }
    scale(200);
    if (element.Battle.BattleOut) scale(50);
    if (IsGuardWhile(element, faction, TCommitState::HeldBack)) scale(faction.Battle.GuardWeight);
    if (plan) scale(plan->ModFrontageChange);
    return std::min(weight, MaxBagWeight);
}

bool StaysInReserve(const TSubUnit& element, const TFaction& faction) {
    return IsStaffOrTrain(element) || IsGuardWhile(element, faction, TCommitState::Unchecked) ||
           element.Battle.BattleOut || element.GetEffectiveCohesion() == 0;
}

// --- The frontage

/// The percentage that a commander's abilities make of the frontage; nothing when they leave it alone.
std::optional<int> FrontagePercentOf(const TSubUnit* commander, int posture) {
    constexpr int PercentPerLevel = 5;
    if (!commander || !commander->GetGroup()->HasEntriesAt(AbilityKind::Battle)) return std::nullopt;

    std::optional<int> best;
    for (const TAbiSubU* ability : commander->GetAbilities(Appliance::Leader, AbilityKind::Battle)) {
        const int percent = ability->Def->GetParam(posture == Posture::Offensive ? BattleParam::AttackFrontage
                                                                                 : BattleParam::DefenceFrontage);
        if (percent != 0 && percent != 100)
            best = std::max(best.value_or(0), percent + PercentPerLevel * std::max(0, ability->Value - 1));
    }
    return best;
}

/// The room that the sides have in one round, for their line and for their support.
class TFrontage {
public:
    struct TUse {
        int Room = 0, Elements = 0;
    };
    struct TSide {
        TUse Line, Support;
    };

    explicit TFrontage(int weather) : Weather(weather) {}

    /// False when the element does not fit in any more.
    bool Admit(const TSubUnit& element) {
        const TGroup& group = *element.GetGroup();
        const TTerrainDef& ground = *TerrainDefs.Get(group.Battle.Terrain);
        const bool support = element.IsSupport();
        TUse& use = support ? Sides[group.FactionUID].Support : Sides[group.FactionUID].Line;

        // Wagons and leaders come up only when there are no guns to take their place.
        if (support && use.Room != 0 && (element.GetSubType() == SubType::Supply || element.IsLeader())) return false;
        int cost = element.GetLocalDayCost(ground.UID, Weather);
        if (group.Posture == Posture::Offensive)
            cost = cost * (support ? ground.GetSupportOffCost(Weather) : ground.GetCombatOffCost(Weather)) / 100;
        if (use.Room + cost > QuotaOf(group, ground, support)) return false;
        use.Room += cost;
        ++use.Elements;
        return true;
    }

    std::unordered_map<int, TSide> Sides; ///< by faction UID

private:
    int QuotaOf(const TGroup& group, const TTerrainDef& ground, bool support) {
        int quota = support ? ground.GetSupportQuota(Weather) : ground.GetCombatQuota(Weather);
        if (const TSubUnit* commander = ground.IsOpenTerrain() ? group.GetCommander() : nullptr)
            quota += (commander->GetLeaderRank() + commander->GetRatingFor(group.Posture)) *
                     (support ? cbtQuotaBonusLeaderSupp : cbtQuotaBonusLeaderLine);
        return Round(quota * CommandersPercent(group) / 100.0);
    }

    int CommandersPercent(const TGroup& group) {
        const auto [known, isNew] = PercentByGroup.try_emplace(group.UID);
        if (isNew) {
            const TRegion* view = group.pStartRegion();
            auto percent =
                FrontagePercentOf(view ? view->FindSubUnitInGroups(group.GetKind()) : nullptr, group.Posture);
            if (!percent) percent = FrontagePercentOf(group.GetCommander(), group.Posture);
            known->second = percent.value_or(100);
        }
        return known->second;
    }

    const int Weather;
    std::unordered_map<int, int> PercentByGroup;
};

/// Others may fight a war of their own in the same region.
bool FightsBeside(const TFaction& faction, const TFaction& other, const std::vector<TFaction*>& involved) {
    return &faction == &other || AnyWhere(involved, [&](const TFaction& enemy) {
        return enemy.IsEnemyOf(faction) && enemy.IsEnemyOf(other);
    });
}

void EnterInLogs(const TSubUnit& element, const std::vector<TFaction*>& involved, int round) {
    const TUnit& unit = *element.GetUnit();
    const TFaction& owner = Need(element.GetFaction(), "faction");
    for (TFaction* faction : involved) {
        const TRecordSide side = faction->IsEnemyOf(owner) ? TRecordSide::Enemy : TRecordSide::Own;
        if (side == TRecordSide::Own && !FightsBeside(*faction, owner, involved)) continue;
        TBattleLog& log = faction->Battle.Summary->Log;
        log.AddUnitEntry(unit, round, side);
        log.AddUnitTotal(unit, round, side, TUnitTotal::ElementsCommitted, 1);
    }
}

// --- The values of the round

/// The chance, in percent, that orders do not reach an element.
int CommandPenaltyOf(const TGroup& group, const TFaction& faction) {
    int penalty = group.GetStackCmdPenaltyDefault();
    if (group.GetCommander() && !group.IsActivated() && group.Posture != Posture::Passive && !group.IsSheltered())
        penalty = std::max(penalty, 100 - faction.Regions->At(group.StartSubSpace).Control);
    return std::min(penalty, faction.GetAILimit());
}

double WithSurprise(double initiative, const TSubUnit& element, const TGroup& group) {
    if (!group.GetFightAgainstFaction()) LogMsg({"No counter surprise calculated while checking", group.GetName()});
    const int surprise = group.Battle.Surprise, alertness = group.GetTargetAlertness();

    if (surprise > alertness) {
        initiative *= 1.5;
        TBattleEngine::Trace({"Surprising/Ambushing enemy", element.GetName(), "initiative:", Round(initiative)});
    } else if (surprise < 0 && group.HasSpecOrder(SpecialOrder::Ambush)) {
        initiative *= 0.75;
        TBattleEngine::Trace({"Failed to ambush enemy", element.GetName(), "initiative:", Round(initiative)});
    } else if (surprise > 0) {
        TBattleEngine::Trace({"Not enough surprise for group", group.UID, group.GetName(), "Surprise %:", surprise,
                              "against CounterSurp of (%):", alertness});
    }
    return initiative;
}

TSUBattleInfos RollRoundValues(const TSubUnit& element, int terrainUID, int round, int range) {
    constexpr double LowestInitiative = 3, HighestInitiative = 15;
    const TGroup& group = *element.GetGroup();
    TFaction& faction = *group.GetFaction();
    const TBattleBonusAbiDesc bonuses = group.GetBattleBonuses(terrainUID, element);
    const int penalty = CommandPenaltyOf(group, faction);
    const auto ordersGoAstray = [&] { return penalty > 0 && Dice(100) <= penalty; };

    TSUBattleInfos values{.RateOfFire = element.ROF(range) + bonuses.ROF};
    if (values.RateOfFire > 1 && ordersGoAstray()) --values.RateOfFire;
    if (!element.PassesTQTest()) {
        --values.RateOfFire;
        CountFor(faction, group.GetFightAgainstFaction(), &TSideSummary::FailedQualityTests);
    }

    double initiative = element.Initiative(range) + bonuses.Init;
    if (round == 0) initiative = WithSurprise(initiative, element, group);
    if (ordersGoAstray()) initiative = (100 - penalty) * initiative / 100;
    values.Initiative = RandomRound(Clamp(initiative, LowestInitiative, HighestInitiative));

    if (FullDebug)
        TBattleEngine::Log({faction.GetTag(), element.UID, element.GetName(),
                            element.GetModel().IsSupport ? "[Support]" : "[Line]", "Round ROF:", values.RateOfFire,
                            "Round Initiative:", values.Initiative,
                            "BattleGround:", TerrainDefs.Get(group.Battle.Terrain)->Name});
    return values;
}

void ReviewGuard(TFaction& faction, int regionUID) {
    if (faction.Battle.CommitState == TCommitState::Unchecked)
        faction.Battle.CommitState = faction.CheckCommitGuard(regionUID);
    else if (faction.Battle.CommitState == TCommitState::HeldBack)
        faction.UpdateCommitGuard(regionUID, 1, ForceCommit::No);
}

} // namespace

TListGroups TBattleEngine::GetEngagedGroups(const TRegionCmn& region) {
    TListGroups engaged = region.Groups;
    std::erase_if(engaged, [](const TGroup* group) { return group->TargetFactionUID == NoUID; });
    return engaged;
}

void TBattleEngine::RefreshElements(const TGroup& group) {
    for (TSubUnit* element : group.Elements()) element->Battle.AmmoSpent = element->Battle.BattleOut = false;
}

TSubUnits TBattleEngine::CollectSubUnits(const TListGroups& engaged, int round) {
    TSubUnits elements;
    for (TGroup* group : engaged) {
        if (round == 0) {
            group->Battle.Routed = false;
            RefreshElements(*group);
        }
        for (TSubUnit* element : group->Elements()) {
            elements.push_back(element);
            element->Battle.AssaultDone = false;
            element->Battle.FireCount = 0;
        }
    }
    return elements;
}

TRoundList TBattleEngine::GetRoundSubList(const std::vector<TFaction*>& involved, const TSubUnits& elements,
                                          const TTerrainDef& terrain, int regionUID, int round, int weather,
                                          int range) {
    for (TFaction* faction : involved) ReviewGuard(*faction, regionUID);
    Log({"GetRound SubList", CountOf(elements), "SUs can be involved during this round."});

    std::vector<int> frontWeights(elements.size()), reserveWeights(elements.size());
    for (int place = 0; place < CountOf(elements); ++place) {
        TSubUnit& element = *elements[place];
        const TFaction& faction = Need(element.GetFaction(), "faction");
        if (inoUseNewWindowsCW) EnterInLogs(element, involved, round); // these windows also list who stood by
        element.Battle.CommittedInRound = false;
        if (element.CanAssault(terrain))
            (StaysInReserve(element, faction) ? reserveWeights : frontWeights)[place] =
                WeightInDraw(element, faction, Plans.GetFollowedPlan(round, element), weather);
    }

    // The reserve only follows others into battle.
    std::vector<int> order = DrawAllByWeight(frontWeights);
    if (!order.empty())
        for (int place : DrawAllByWeight(reserveWeights)) order.push_back(place);

    TRoundList list;
    TFrontage frontage(weather);
    for (int place : order) {
        TSubUnit& element = *elements[place];
        if (!frontage.Admit(element)) continue;
        list.Elements.push_back(&element);
        element.Battle.CommittedInRound = true;
        if (!inoUseNewWindowsCW) EnterInLogs(element, involved, round);
    }
    for (const TFaction* faction : involved) {
        const TFrontage::TSide& side = frontage.Sides[faction->UID];
        Trace({"Round:", round, faction->GetName(), "is committing", side.Line.Elements, "Lines SUs and",
               side.Support.Elements, "Supports SUs"});
    }

    for (const TSubUnit* element : list.Elements)
        list.Values.push_back(RollRoundValues(*element, terrain.UID, round, range));
    return list;
}
