// The day's marches: every group with a path takes one step along it.
#include "foundation/display/UDisplay.h"
#include "foundation/texts/ULocalize.h"
#include "host/military/UMilitaryPhase.h"
#include "platform/Clock.h"
#include "settings/UInterfaceSettings.h"

namespace {

/// The links are dear: after the first day only nations that matter and are at war get them anew, and not every day.
constexpr int DaysBetweenLinkRebuilds = 5;
constexpr int ArrivalTextMs = 1500, FrameMs = 40;

/// Ships come and go everywhere. The player looks at those that fight, off his own coast.
bool Threatens(const TGroup& fleet, const TFaction& player) {
    return fleet.Posture != Posture::Passive &&
           std::ranges::any_of(RegionDefs.GetAdjLandRegionsList(fleet.StartSubSpace),
                               [&](int region) { return GameSim->Regions->GetOwner(region) == &player; });
}

/// Tribes wander about all the time, and would lead the eye all over the world.
bool WantsFocus(const TGroup& group) {
    const TFaction *player = GameSim->PlayerFaction, *owner = group.GetFaction();
    return Display().IsPresent() && player && owner && !owner->IsTribal() && FocusDelay > (group.IsLand() ? 0 : 1) &&
           player->IsEnemyOfUID(group.FactionUID) && group.IsSeenBy(*player, group.GetWeather()) &&
           (group.IsLand() || Threatens(group, *player));
}

class TDayOfMarches {
public:
    explicit TDayOfMarches(THost& host) : Host(host), Day(host.Day) {}

    void Run() {
        for (const TFaction* faction : *GameSim->Factions) {
            faction->CalcTransportUse();
            if (Day == 1) SetOut(*faction);
            ForEachGroupOf(faction->Groups, [&](TGroup& group) { SpendDay(group); });
            for (const TGroup* group : std::exchange(Ready, {})) KeepStepWith(*group);
            ForEachGroupOf(std::exchange(Spent, {}), RemoveIfEmpty);
        }
        for (int region : Entered) GameSim->Regions->Update(region);
    }

private:
    /// Before anybody marches, those who march together learn how long to wait for the slowest.
    void SetOut(const TFaction& faction) {
        TListGroups ready;
        ForEachGroupOf(faction.Groups, [&](TGroup& group) { (HasWay(group) ? ready : Stranded).push_back(&group); });
        // Today counts, also for those who go on working.
        for (TGroup* group : ready)
            if (group->SpecOrderDays > 0) ++group->SpecOrderDays;
        for (TGroup* group : ready)
            if (!group->Killed) group->CheckSynchMoveDelay();
        for (TGroup* group : ready)
            if (group->SpecOrderDays > 0 && !group->Turn.SkipMove) group->Turn.SkipMove = --group->SpecOrderDays == 0;
    }

    /// Its works are done, and it may have to wait for others, or they for it.
    static void KeepStepWith(const TGroup& group) {
        if (group.Killed || !group.IsMoving()) return;
        const TListGroups present = ViewOf(group).Groups;
        for (TGroup* other : present) other->CheckSynchMoveDelay();
    }

    static bool HasWay(TGroup& group) {
        if (!group.IsMoving()) return true;
        if (!group.PathExists(group.EndSubSpace, ReplacePath::No, FullSearch::Yes, ForceAction::Yes) || group.Killed)
            return false;
        if (group.IsNaval() && rulEconomyMode >= RuleMode::Advanced && rulPowerUsage > 0) group.ConsumeMovePower();
        return true;
    }

    void SpendDay(TGroup& group) {
        if (Contains(Stranded, &group)) return;
        const bool rests = std::exchange(group.Turn.SkipMove, false);
        if (rests) Ready.push_back(&group);
        if (group.SpecOrderDays > 0 || rests || group.HasFixedUnit()) return;

        if (group.UpdateInterceptTarget(Day)) {
            Spent.push_back(&group);
        } else if (rulAllowStaticFire && Day == DaysPerTurn / 2) {
            if (group.StraitCrossingFire(ForceAction::Yes)) Spent.push_back(&group);
        } else if (group.IsMoving()) {
            March(group);
        }
    }

    static void AddTraffic(TGroup& group) {
        if (rulTraffic <= 0 || !RegionDefs.IsLandRegion(group.StartSubSpace)) return;
        TRegionCmn& region = RecordOf(group);
        const int weight = group.GetTrafficWeight();
        THost::Log({region.Name, "Adding Traffic weight", weight});
        region.TrafficWeight += weight;
        group.ApplyTrafficPenalty(region.TrafficWeight);
    }

    void March(TGroup& group) {
        AddTraffic(group);
        TFaction& faction = FactionOf(group);
        const int nextUID = group.GetNextSubSpaceUID();
        TRegion* next = faction.Regions->Fetch(nextUID);
        if (!next) {
            THost::Log(
                {"Faction", faction.GetName(), "Group", group.GetName(), "Unable to find destination region", nextUID},
                FullDebug ? Warning : Reporting);
            return;
        }
        const bool isLastLeg = nextUID == group.EndSubSpace && group.Path.Count() <= 2;
        if (!group.MoveTowardDestination(Day)) return;

        THost::Log({"Faction", faction.GetName(), "Group", group.GetName(), "has reached its waypoint:", next->Name,
                    "at day:", Day, "Destination:", group.GetEndRegionName()});
        if (isLastLeg) faction.Events->MakeGroupArrivedEvent(group.GetName(), nextUID, Day);
        // Troops that have reached their ships are aboard by now.
        if (group.Killed || group.IsEmpty())
            Spent.push_back(&group);
        else
            Arrive(group, *next);
    }

    void Arrive(TGroup& group, TRegion& region) {
        region.SetGroupHome(group);
        if (WantsFocus(group)) ShowArrival(group, region);
        group.CheckSynchMoveDelay();
        if (group.TriggerGameRulesOnArrival()) {
            Spent.push_back(&group);
            return;
        }
        TellOfInvasion(group);
        Entered.push_back(group.StartSubSpace);
        if (region.UID != group.StartSubSpace) Entered.push_back(region.UID);
    }

    /// Once a month for each region, and also when the enemy finds nobody to fight.
    void TellOfInvasion(const TGroup& group) const {
        const TRegionCmn& region = RecordOf(group);
        const TFaction& invader = FactionOf(group);
        if (!group.IsLand() || group.IsLeadersOnly() || !region.Owner || !region.Owner->IsAtWarWith(invader)) return;
        const auto tells = [&](const TGameEvent* message) {
            return message->RegionUID == region.UID && TellsOf(*message, News::EnemyEnters);
        };
        if (std::ranges::none_of(*region.Owner->Events, tells))
            region.Owner->Events->AddMessage(News::EnemyEnters, region.UID,
                                             {invader.GetName(), region.Name, Concat(Day)});
    }

    void ShowArrival(const TGroup& group, const TRegion& region) {
        Display().CentreMap(group.StartX, group.StartY);
        const std::int64_t end = platform::Milliseconds() + std::int64_t{FocusDelay} * inoFocusDelayInc;
        while (platform::Milliseconds() < end && !Display().TerminationRequested) {
            Display().SetStatusText(FormatLocal(GetLocalString("strGroupArrived"), {group.GetName(), region.Name, Day}),
                                    ArrivalTextMs);
            Host.UpdateDisplay();
            platform::Sleep(FrameMs);
        }
    }

    THost& Host;
    const int Day;
    TListGroups Stranded; ///< no way leads to their destination
    TListGroups Ready;    ///< can march from tomorrow on
    TListGroups Spent;    ///< merged into others, or destroyed
    std::vector<int> Entered;
};

} // namespace

bool THost::RebuildPathfindersNodes() {
    return Phase("RebuildPathfindersNodes", [&] {
        for (const TFaction* faction : *GameSim->Factions) {
            if (faction->Groups.IsEmpty()) continue;
            if (Day == 1 || (Day % DaysBetweenLinkRebuilds == 0 && faction->IsPlayerOrMajor() && faction->IsAtWar()))
                faction->RebuildPathfinderLinks();
        }
    });
}

bool THost::MoveGroups() {
    return Phase("MoveGroups", [&] { TDayOfMarches(*this).Run(); });
}
