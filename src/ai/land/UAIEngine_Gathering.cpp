// Groups without a mission are drawn to their theater's headquarters, and the garrisons of one place are joined.
#include "ai/UAIFactionGuide.h"
#include "ai/UAIGroups.h"
#include "ai/UAIStep.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/lists/URandomBag.h"

namespace {

using AI = TAIEngine;

bool IsOnlyAdmirals(const TGroup& group) {
    const TSubUnit* leader = group.IsLeadersOnly() ? group.GetUnit(0)->GetLeader() : nullptr;
    return leader && leader->IsNavalLeader() && !leader->IsLandLeader();
}

/// The turns that its supplies last on the march. Who starves where he stands loses nothing by leaving.
double EnduranceOf(const TGroup& group) {
    constexpr double Unlimited = 100;
    const double turns = group.GetSupplyDays(SupplyType::General);
    return turns < 1 && HomeOf(group).GetNetStock(SupplyType::General) <= 0 ? Unlimited : turns;
}

class TGathering {
public:
    TGathering(AI& engine, TFaction& faction, const TRegion& centre)
        : Engine(engine), Faction(faction), Centre(centre), LongMarchesLeft(AIExtendTime ? 13 : 10) {}

    void Run(const TArea& theater) {
        constexpr int MostWeight = 255;
        TListGroups idle;
        for (TGroup* group : LandGroupsIn(Faction, theater))
            if (IsToBeGathered(*group)) {
                idle.push_back(group);
                AI::LogAI({"_GTU_", group->GetDebugText(),
                           group->GetAgendas().IsEmpty() ? "has no agenda for now, trying to gather"
                                                         : "is full support, going to secondary list"});
            }
        MergeNeighbours(idle);

        std::vector<int> weights;
        for (const TGroup* group : idle) {
            weights.push_back(std::min(MostWeight, group->Count() * group->Count()));
            Excluded.push_back(group->UID);
        }
        for (int index : DrawAllByWeight(weights)) Gather(*idle[index]);
    }

private:
    struct TGoal {
        const TRegion* Region = nullptr;
        TGroup* Host = nullptr; ///< to be joined there
    };

    /// Support stays where it is safe, the more readily the firmer its mission; nor is it called into danger.
    bool SupportStays(const TGroup& group) const {
        const double ratio = LocalRatioAt(group);
        const int lock = LockOf(group);
        return ratio >= 5 || (ratio >= 4 && lock >= LockLevel::Normal) || (ratio >= 3 && lock >= LockLevel::Strong) ||
               Centre.AI.LocalRatio < 2;
    }

    bool IsToBeGathered(const TGroup& group) const {
        if (group.IsEmpty() || group.GetUnit(0)->Count() == 0 || group.StartSubSpace == Centre.UID ||
            IsOnlyAdmirals(group) || LockOf(group) == LockLevel::Locked)
            return false;
        if (!IsMobile(group)) {
            AI::LogAI(
                {"_GTU_", group.GetDebugText(), "Erroneous logic, the group is fixed but is not assigned to Static"});
            return false;
        }
        if (group.IsSupportOnly() ? SupportStays(group) : !group.GetAgendas().IsEmpty()) return false;
        if (Faction.AI.Guide->Agents.IsGroupHostingAgent(group)) return false;
        const TSubUnit* commander = Centre.FindSubUnitInGroups(group.GetKind());
        return !commander || commander->GetGroup()->HasCommandNationTag(group.GetUnitNationTags());
    }

    static void MergeNeighbours(TListGroups& groups) {
        AI::LogAI({"_GTU_ Starting merge", CountOf(groups), "at start"});
        const auto isWellLed = [](const TGroup& group) {
            return !group.Killed && group.GetStackCmdPenaltyDefault() < 1;
        };
        const TListGroups lastFirst = LastToFirst(groups);
        for (TGroup* host : lastFirst)
            for (TGroup* other : lastFirst)
                if (other != host && other->StartSubSpace == host->StartSubSpace && isWellLed(*host) &&
                    isWellLed(*other))
                    host->AddGroup(*other, FreeEmpty::Yes);
        std::erase_if(groups, [](const TGroup* group) { return group->Killed; });
        for (const TGroup* group : groups) RefreshRegionOf(*group);
        AI::LogAI({"_GTU_ Finished merge", CountOf(groups), "now"});
    }

    bool AwaitsFleet(const TGroup& group) const {
        constexpr TCommitment Called{
            .Kind = ForceKind::Naval, .By = Measure::FreeTransport, .Goals = {Goal::NavalCalling}};
        return group.AI.CallingFleet &&
               AI::GetCommittedPower(Faction, group.StartSubSpace, Called) > group.GetWeight() / 2.0;
    }

    TGroup* PickHost(int radius, unsigned filter) const {
        return Engine.PickGroup(Faction, {.Centre = Centre.UID,
                                          .Depth = radius,
                                          .MaxLock = LockLevel::Strong,
                                          .Criteria = pgcStrength | pgcTimeToCenter | filter,
                                          .Excluded = Excluded});
    }

    bool HasRoom(const TGroup& host) const { return host.GetStackCmdPenaltyDefault() < Faction.GetAILimit(); }

    TGroup* FindArmy(const TGroup& group) const {
        TGroup* army = group.IsPlainStack() ? PickHost(AIExtendTime ? 5 : 3, pgcNoPlainStack) : nullptr;
        return army && LocalRatioAt(*army) >= 1 && HasRoom(*army) ? army : nullptr;
    }

    bool CanReachCentre(TGroup& group) const {
        return group.IsSupportOnly() || Engine.GetPathCost(group, Centre.UID) < Impassable;
    }

    TGroup* FindHostNearCentre(TGroup& group) {
        constexpr int Attempts = 3, Radius = 3;
        const double endurance = EnduranceOf(group) * DaysPerTurn;
        for (int attempt = 0; attempt < Attempts; ++attempt) {
            TGroup* host = PickHost(Radius, 0);
            if (!host) break;
            if (HasRoom(*host) &&
                (group.IsSupportOnly() || Engine.GetPathCost(group, host->StartSubSpace) <= endurance))
                return host;
            Excluded.push_back(host->UID);
        }
        return nullptr;
    }

    bool LastsLongMarch(TGroup& group) {
        constexpr double SupplyStretch = 1.5;
        return LongMarchesLeft-- > 0 && CanReachCentre(group) &&
               double(Engine.GetPathCost(group, Centre.UID)) / DaysPerTurn < EnduranceOf(group) * SupplyStretch;
    }

    TGoal ChooseGoal(TGroup& group) {
        constexpr int ShortDistance = 5;
        const auto log = [&](const char* plan, const TGroup* host = nullptr) {
            AI::LogAI({"_GTU_", group.GetName(), plan, host ? host->GetDebugText() : ""});
        };
        if (AwaitsFleet(group)) {
            log("A transport fleet is heading toward the group, setting it to Wait for load");
            return {&HomeOf(group)};
        }
        if (Engine.Pass.AtPeace) return {};
        if (TGroup* army = FindArmy(group)) {
            log("seeking", army);
            return {&HomeOf(*army), army};
        }
        if (StepsBetween(group.StartSubSpace, Centre.UID) <= ShortDistance && CanReachCentre(group)) {
            log("gathering toward primary region (short distance)");
            return {&Centre};
        }
        if (TGroup* host = FindHostNearCentre(group)) {
            log("gathering toward a group near primary region", host);
            return {&HomeOf(*host), host};
        }
        if (!LastsLongMarch(group)) return {};
        log("gathering toward primary region (long distance)");
        return {&Centre};
    }

    static TAIAgenda& Send(TGroup& group, int kind, const TRegion& region) {
        constexpr int GatheringValue = 10;
        const int fitness = FitnessOverDistance(group.StartSubSpace, region.UID);
        return AI::AddRegionAgenda(group, region.UID, kind, GatheringValue, LockLevel::Gathering, fitness);
    }

    // Support on its own would not live through the march, so it is spared it.

    static void Join(TGroup& group, TGroup& host) {
        if (group.IsSupportOnly()) {
            AI::LogAI({"_GTU_", "SUPPORT", group.GetDebugText(), "Seek Strong Group", Named(host),
                       "in region:", host.GetStartRegionName()});
            host.AddGroup(group, FreeEmpty::Yes);
            return;
        }
        TAIAgenda& agenda = Send(group, group.IsGHQStack() ? Goal::GatherToGHQ : Goal::Merge, HomeOf(host));
        FollowGroup(agenda, host);
        AI::LogAI({"_GTU_", agenda.GetDebugText(), "Seek Strong Group", Named(host),
                   "in region:", host.GetStartRegionName()});
    }

    void GoTo(TGroup& group, const TRegion& region) {
        if (group.IsSupportOnly()) {
            Engine.StratRedeployToRegion(group, region.UID);
            return AI::LogAI({"_GTU_", "SUPPORT", group.GetDebugText(), "Gather to region:", Named(region)});
        }
        const TAIAgenda& agenda =
            Send(group, region.GetCmn().Owner == &Faction ? Goal::GatherToGHQ : Goal::Attack, region);
        AI::LogAI({"_GTU_", agenda.GetDebugText(), "Gather to region:", Named(region)});
    }

    void Gather(TGroup& group) {
        constexpr int WaitingValue = 50, WaitingTurns = 3;
        if (!group.IsSupportOnly()) OrderTransport(group);
        const TGoal goal = ChooseGoal(group);
        if (!goal.Region) {
            AI::LogAI({"_GTU_", group.GetDebugText(), "no gathering goal found, will be iddle this turn."});
            group.SetSpecOrder(SpecialOrder::RailMove, false);
            group.SetSpecOrder(SpecialOrder::RiverTransport, false);
        } else if (goal.Region->UID == group.StartSubSpace) {
            const TAIAgenda& agenda = AI::AddAgenda(group, {.Kind = Goal::WaitForEmbarkment,
                                                            .Value = WaitingValue,
                                                            .Region = group.StartSubSpace,
                                                            .Lock = LockLevel::Weak,
                                                            .Turns = WaitingTurns});
            AI::LogAI({"_GTU_", "Wait for Load", agenda.GetDebugText()});
        } else if (goal.Host) {
            Join(group, *goal.Host);
        } else {
            GoTo(group, *goal.Region);
        }
    }

    AI& Engine;
    TFaction& Faction;
    const TRegion& Centre;
    std::vector<int> Excluded; ///< groups that nobody is to join
    int LongMarchesLeft;
};

void JoinGarrisons(const TRegion& region) {
    TGroup* first = nullptr;
    for (TGroup* group : TListGroups(region.Groups)) {
        const TAIAgenda* duty = group->GetAgendas().BestOfKinds({Goal::Garrison});
        // With a unit that can't move for a while, the whole would be tied to the place.
        if (!duty || duty->TargetRegion != region.UID || !group->IsLand() || AI::HasSlowUnit(*group) ||
            group->HasFixedUnit())
            continue;
        if (!first) first = group;
        if (group == first || !group->IsPlainStack()) continue;
        AI::LogAI({"_GTG_", first->GetDebugText(), "is garrisoning", Named(region), "and will absorb", Named(*group)});
        first->SetEntrenchment(std::max(first->Entrenchment, group->Entrenchment));
        first->AddGroup(*group, FreeEmpty::Yes);
    }
}

} // namespace

bool TAIEngine::GatherUnits(TFaction& faction, TArea& theater) {
    if (!theater.IsKindZero()) return true;
    const bool hasCentre = theater.AI.HQRegion > 0;
    const TAIStep step{"GatherUnits", " ", hasCentre ? "Ended AI Gather Units" : "End of AI Gather Units", Gate::Troops,
                       Timed{hasCentre}};
    return RunStep(step, Pass, &theater, [&] {
        LogAI({"Evaluating Gather Units (_GTU_)"});
        if (!hasCentre) return;
        const TRegion& centre = faction.Regions->At(theater.AI.HQRegion);
        LogAI({"_GTU_ Gathering Region", Named(centre), "in theater", theater.UID, theater.Name});
        TGathering(*this, faction, centre).Run(theater);
    });
}

bool TAIEngine::GatherGarrisons(TFaction& faction, TArea& theater) {
    constexpr TAIStep Step{"GatherGarrisons", "Entering GatherGarrisons (_GTG_)", "Ended GatherGarrisons",
                           Gate::Troops};
    return RunStep(Step, Pass, &theater, [&] {
        for (int regionUID : theater.CoreRegions)
            if (const TRegion* region = faction.Regions->Find(regionUID); region && region->Groups.size() > 1)
                JoinGarrisons(*region);
    });
}
