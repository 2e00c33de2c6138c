// Leaders: stacks give up those that they can spare, and each free leader looks for troops, ever farther away.
#include "ai/UAIGroups.h"
#include "ai/land/UAIFieldStep.h"
#include "foundation/lists/URandomBag.h"

namespace {

/// Nothing while the theater has none, which it marks with region 0.
TRegion* LandHeadquartersOf(const TFaction& faction, const TArea& theater) {
    const int region = theater.AI.HQRegion;
    return region > 0 && RegionDefs.IsLandRegion(region) ? faction.Regions->Fetch(region) : nullptr;
}

class TLeaders : public TFieldStep {
public:
    using TFieldStep::TFieldStep;

    void PostAll() {
        ForLandGroups(Walk::LastToFirst, [&](TGroup& group) { ReleaseLeaders(group); });
        std::stable_sort(Free.begin(), Free.end(), [](TGroup* a, TGroup* b) { return ValueOf(*a) < ValueOf(*b); });
        std::erase_if(Free, [](TGroup* leader) { return UnitOf(*leader).AIMark; });

        for (int activation : {1, 0}) {
            std::vector<int> refused;
            PostBestFirst([&](TGroup& leader) {
                return UnitOf(leader).GetActivationValue() == activation && PostNearby(leader, refused);
            });
        }
        if (!Free.empty()) PostInTheater();
        if (!Free.empty() && !Theater.OverlappingAreas.empty()) SendToOtherTheaters();
        for (TGroup* leader : Free) ShelterWithStrongest(*leader);
    }

private:
    // A free leader is a group of one unit, which is a bare leader.
    static TUnit& UnitOf(const TGroup& leader) { return *leader.GetUnit(0); }
    static TSubUnit& PersonOf(const TGroup& leader) { return *UnitOf(leader).GetSubUnit(0); }
    static int KindLedBy(const TGroup& leader) {
        return PersonOf(leader).CanCommandKind(ForceKind::Land) ? ForceKind::Land : ForceKind::Naval;
    }
    static int ValueOf(const TGroup& leader) {
        constexpr int PerCommandPoint = 6;
        const TSubUnit* person = leader.GetCommander();
        return person ? person->GetCommand() * PerCommandPoint + person->StrategicRating() + person->OffensiveRating() +
                            person->DefensiveRating()
                      : 0;
    }

    // --- Setting leaders free

    void SetFree(TGroup& leader) {
        OrderTransport(leader);
        Free.push_back(&leader);
    }

    void Release(TUnit& unit, const TGroup& group, const char* segment) {
        TGroup& leader = DetachUnit(unit);
        SetFree(leader);
        Log({Concat("_CLD_ Leader (Split Segment ", segment, ")"), unit.GetDisplayName(), "in",
             leader.GetStartRegionName(), "has been detached from group", group.UID, group.GetName()});
    }

    void ReleaseLeaders(TGroup& group) {
        if (!RegionDefs.IsLandRegion(group.StartSubSpace) || !CanMarch(group) || LockOf(group) >= LockLevel::Strong ||
            HostsAgent(group) || (IsLight(group) && group.CountLeaderUnits() <= 1))
            return;
        Handling(group, "_CLD_ Split Phase ");

        while (group.Count() > 1 && AllWhere(group.Units, &TUnit::HasLeader)) {
            TUnit* unit = group.PickLeaderUnitByCommand(ldrCommandMaximaRank1, {.ExcludeCommandUnits = true});
            if (!unit) break;
            Release(*unit, group, "I");
        }
        if (IsLoneLeader(group)) {
            SetFree(group);
            Log({"_CLD_ Leader (Split Segment I: lone leader )", group.UID, group.GetName(), "selected"});
            return;
        }
        while (CanSpareIdleCommander(group)) Release(*group.GetCommanderUnit(), group, "II");
        ReleaseSurplus(group, 3, ldrCommandMaximaRank3, 1, "III");
        ReleaseSurplus(group, 2, ldrCommandMaximaRank2, 1, "IV");
        ReleaseSurplus(group, 1, ldrCommandMaximaRank1, 4, "V");
    }

    static bool CanSpareIdleCommander(const TGroup& group) {
        const TSubUnit* commander = group.GetCommander();
        if (group.Count() < 2 || !commander || commander->GetLeaderRank() >= TSubUnit::MaxLeaderRank ||
            group.IsActivated() || !group.IsPlainStack() || group.GetLeadersCommandSurplus() <= 0 ||
            !group.GetCommanderUnit()->IsLeaderOnly())
            return false;
        return commander->GetLeaderRank() != 2 ||
               HomeOf(group).CountLeaders(1, ForceKind::Land, TRegion::RankMatch::OrAbove) >= 2;
    }

    void ReleaseSurplus(TGroup& group, int rank, int commandOfRank, int most, const char* segment) {
        for (int released = 0; released < most; ++released) {
            if (group.Count() < 2 || (group.CountLeaderUnits(rank) <= 1 && group.IsActivated()) ||
                group.GetLeadersCommandSurplus() < commandOfRank / 2)
                return;
            TUnit* unit = group.PickLeaderUnit(rank, {.ExcludeCommandUnits = true, .Kind = ForceKind::Land});
            if (!unit) return;
            Release(*unit, group, segment);
        }
    }

    // --- How well a leader and a group suit each other

    static bool AwaitsGeneral(const TGroup& group) {
        return rulCommandChain == CommandChain::ByStaffUnit && group.HasElementOfFamily(Family::GHQ) &&
               group.CountLeaderUnits(TSubUnit::MaxLeaderRank) == 0;
    }

    /// By the group's want of command and its distance; high ranks are not given away lightly.
    static int RawAffinity(const TGroup& leader, const TGroup& group) {
        constexpr int PerRank = -20, PerPointNeeded = 8, PerSparePoint = -12, OnTheSpot = 30, PerDistance = -12;
        const int spare = group.GetLeadersCommandSurplus() + 2 * group.AI.PlannedCommandBonus;
        return PerRank * std::max(0, PersonOf(leader).GetLeaderRank() - 1) +
               PerPointNeeded * std::min(group.GetCommandCap(), group.GetCommandNeed()) + PerSparePoint * spare +
               (leader.StartSubSpace == group.StartSubSpace ? OnTheSpot : 0) +
               PerDistance * StepsBetween(leader.StartSubSpace, group.StartSubSpace);
    }

    static int Affinity(const TGroup& leader, const TGroup& group) {
        constexpr int NationFactor = 4, ForeignMalus = 25, LeaderlessFactor = 3;
        const TSubUnit& person = PersonOf(leader);
        if (!person.CanCommandKind(group.GetKind())) return 0;
        if (person.GetLeaderRank() >= TSubUnit::MaxLeaderRank && AwaitsGeneral(group)) return 100;

        int affinity = RawAffinity(leader, group);
        if (const int percent = affinity > 0 ? group.GetLeaderAffinity(person) : 100; percent != 100) {
            const int raw = std::exchange(affinity, PercentOf(affinity, percent));
            Log({"_CLD_ Leader Affinity", person.UID, person.GetName(), "Raw Affinity for", group.UID, group.GetName(),
                 raw, "Family Affinity:", percent, "Final Affinity:", affinity});
        }
        if (!leader.HasCommandNationTag(group.GetUnitNationTags())) affinity = affinity / NationFactor - ForeignMalus;
        if (group.HasUncommandedNationTag(leader.GetCommandNationTags())) return affinity * NationFactor;
        return group.GetCommander() ? affinity : affinity * LeaderlessFactor;
    }

    /// A group that can act, and manages as it is, will not come under a commander who cannot.
    bool Refuses(const TGroup& group, const TGroup& leader) const {
        const TSubUnit* commander = group.GetCommander();
        return UnitOf(leader).GetActivationValue() == 0 && group.IsActivated() &&
               2 * group.GetStackCmdPenalty(IncludePlanned::Yes) < Faction.GetAILimit() &&
               !(commander && commander->LeaderIsPrevalent(&PersonOf(leader), group.GetKind(), HQRule::Yes));
    }

    // --- Finding them troops

    /// Those for whom `post` is true are free no longer.
    template <class Post>
    void PostBestFirst(Post post) {
        for (int index = CountOf(Free) - 1; index >= 0; --index) {
            Handling(*Free[index], "_CLD_ Find Phase ");
            if (post(*Free[index])) Free.erase(Free.begin() + index);
        }
    }

    static std::string Whereabouts(const TGroup& group) { return Concat(Named(group), " ", Named(HomeOf(group))); }

    void Join(TGroup& leader, TGroup& group, const std::string& report) const {
        if (leader.StartSubSpace == group.StartSubSpace) {
            Log({report});
            group.AddGroup(leader, FreeEmpty::Yes);
        } else {
            Engine.StratRedeployToGroup(leader, group);
            Log({report, "Relocating"});
        }
    }

    TGroup* BestWithin(int range, TGroup& leader, std::vector<int>& refused) const {
        TGroup* best = nullptr;
        int bestAffinity = std::numeric_limits<int>::min();
        for (TGroup* group :
             Regions.GetGroupsInRange(leader.StartSubSpace, KindLedBy(leader), Relation::Self, &Faction, range)) {
            if (Contains(refused, group->UID) || group->GetStrength() == 0 || group->IsLeadersOnly() ||
                (group->Count() == 1 && group->GetUnit(0)->IsSupportUnit()))
                continue;
            const int affinity = Affinity(leader, *group);
            if (affinity < Dice(100) || affinity < bestAffinity ||
                Engine.GetPathCost(leader, group->StartSubSpace) >= Impassable || Refuses(*group, leader)) {
                refused.push_back(group->UID);
            } else {
                best = group;
                bestAffinity = affinity;
            }
        }
        return best;
    }

    bool PostNearby(TGroup& leader, std::vector<int>& refused) const {
        for (int range : {4, 8, AIExtendTime ? 14 : 12}) {
            TGroup* group = BestWithin(range, leader, refused);
            if (!group) continue;
            Join(leader, *group,
                 Concat("_CLD_ Find Phase, Max Dist =", range, ", ", Whereabouts(leader), " toward ",
                        group->GetDebugText()));
            return true;
        }
        return false;
    }

    /// One that has leaders enough takes only a higher rank, and only when it is big.
    bool WouldTake(const TGroup& group, const TGroup& leader) const {
        constexpr int BigNeed = 4;
        if (group.GetKind() != KindLedBy(leader) || (Refuses(group, leader) && group.CountLineUnits() > 0))
            return false;
        const TSubUnit* commander = group.GetCommander();
        return group.GetLeadersCommandSurplus() <= 0 ||
               (commander && PersonOf(leader).GetLeaderRank() > commander->GetLeaderRank() &&
                group.GetCommandNeed() >= BigNeed);
    }

    void PostInTheater() {
        constexpr int LeastAffinity = 35;
        TListGroups groups = Faction.Groups.Snapshot();
        std::erase_if(groups, [&](TGroup* group) {
            return !group->IsInArea(Theater) || !IsMobile(*group) || group->AI.PlannedCommandBonus != 0 ||
                   group->IsLeadersOnly();
        });
        std::stable_sort(groups.begin(), groups.end(),
                         [](TGroup* a, TGroup* b) { return a->GetStrength() > b->GetStrength(); });

        Log({"_CLD_ (Theater-Wide Search Segment)", CountOf(Free), "leaders to check"});
        PostBestFirst([&](TGroup& leader) {
            for (TGroup* group : groups) {
                const int affinity = WouldTake(*group, leader) ? Affinity(leader, *group) : 0;
                if (affinity < LeastAffinity) continue;
                Join(leader, *group,
                     Concat("_CLD_ Find Phase, Theater-wide, ", Whereabouts(leader), " toward ", Whereabouts(*group),
                            " Affinity ", affinity));
                return true;
            }
            return false;
        });
    }

    // --- Those that nobody here wants

    struct TOtherTheater {
        const TArea* Area;
        TListGroups Groups{};
        int LeadersSent = 0;
    };

    /// By the troops that each of its leaders has to lead.
    static int WantOfLeaders(const TArea& theater) {
        constexpr int LeastRegions = 4, LeastLeaders = 4;
        if (theater.CountLandRegions(OnlyCore::Yes) < LeastRegions) return 0;
        return Round(double(theater.AI.OwnLandPower) / std::max(LeastLeaders, theater.AI.Leaders));
    }

    /// Its headquarters, unless leaders are first missed somewhere else in it.
    TRegion* PlaceIn(TOtherTheater& other, int kind) const {
        constexpr int MostLeaders = 2;
        if (other.LeadersSent >= MostLeaders) return nullptr;
        if (other.Groups.empty())
            other.Groups =
                Regions.GetMostPowOwnedGroup(Faction.Groups.Count(), *other.Area, Faction, kind, FixedForces::Ignored);
        const TGroup* wanting = FirstWhere(other.Groups, [&](const TGroup& group) {
            return HomeOf(group).CountLeaders(1, kind, TRegion::RankMatch::OrAbove) < CountOf(HomeOf(group).Groups);
        });
        TRegion* headquarters = LandHeadquartersOf(Faction, *other.Area);
        if (!headquarters || (wanting && wanting->StartSubSpace != headquarters->UID)) return nullptr;
        ++other.LeadersSent;
        return headquarters;
    }

    void SendToOtherTheaters() {
        Log({"_CLD_ (Pan-Theater Redeploy Segment)", CountOf(Free), "leaders to check"});
        std::vector<TOtherTheater> others;
        TIntList weights;
        for (const TArea* area : Theater.OverlappingAreas) {
            others.push_back({area});
            weights.push_back(WantOfLeaders(*area));
        }
        weights.ScaleToMax(100);
        TRandomBag bag;
        for (int index = 0; index < CountOf(others); ++index) bag.Add(index, weights[index]);

        while (!Free.empty() && !bag.IsEmpty()) {
            TGroup& leader = *Free.front();
            Handling(leader, "_CLD_ Checking for redeployment to another theater ");
            TOtherTheater& other = others[bag.Draw(RemoveDrawn::Yes)];
            const TRegion* place = PlaceIn(other, KindLedBy(leader));
            if (!place || place->UID == Theater.AI.HQRegion) continue;

            Engine.StratRedeployToRegion(leader, place->UID);
            if (leader.StartSubSpace != place->UID) return; // the rules allow no such move
            Free.erase(Free.begin());
            if (place->FindCityScape()) leader.SetInStructure(true);
            Log({"_CLD_ Leader", UnitOf(leader).GetDisplayName(), "redeployed to theater", other.Area->UID,
                 other.Area->Name, "region", place->Name});
        }
    }

    void ShelterWithStrongest(TGroup& leader) const {
        TGroup* strongest = Regions.GetStrongestAlliedGroup(Faction, leader.StartSubSpace, KindLedBy(leader));
        if (!strongest || strongest == &leader) return;
        Log({"_CLD_ Idle Leader", UnitOf(leader).GetDisplayName(), "in", leader.GetStartRegionName(), "merged into",
             strongest->GetName()});
        strongest->AddGroup(leader, FreeEmpty::Yes);
    }

    TListGroups Free; ///< the least valuable first
};

/// Where the idle leaders of the group wait for a command; nothing for any other group.
const TRegion* GatheringPlaceOf(const TFaction& faction, const TGroup& group) {
    if (!group.IsLand() || !group.IsLeadersOnly() || !group.GetCommander() || !IsMobile(group) ||
        !RegionDefs.IsLandRegion(group.StartSubSpace) || LockOf(group) >= LockLevel::Weak)
        return nullptr;
    const TArea* theater = group.GetFactionArea();
    if (!theater) return nullptr;
    return group.GetCommander()->IsLandLeader() ? LandHeadquartersOf(faction, *theater) : theater->AI.StagingRegion;
}

} // namespace

bool TAIEngine::CheckLeaders(TFaction& faction, TArea& theater) {
    constexpr TAIStep Step{"CheckLeaders", "Entering Checking Leaders (_CLD_)", "Ended Check Leaders"};
    if (theater.AI.Leaders == 0) return true;
    TLeaders leaders(*this, faction, theater);
    return leaders.Run(Step, [&] { leaders.PostAll(); });
}

bool TAIEngine::CollectLeaders(TFaction& faction) {
    constexpr TAIStep Step{"CheckLeaders", "Entering Collect Leaders (_COD_)", "Ended Collect Leaders"};
    return RunStep(Step, Pass, nullptr, [&] {
        for (int index = faction.Groups.Count() - 1; index >= 0; --index) {
            TGroup& group = *faction.GetGroup(index);
            const TRegion* place = GatheringPlaceOf(faction, group);
            if (!place) continue;
            LogAI({"Leader", group.UID, group.GetName(), "relocated to", place->UID, place->Name});
            StratRedeployToRegion(group, place->UID);
        }
    });
}
