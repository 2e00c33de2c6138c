// Where a group goes that has got away from a battle.
#include "combat/records/UBattleRecords.h"
#include "forces/groups/UGroup_Common.h"
#include "game/UGameSim.h"

namespace {

constexpr int TooCostly = Impassable / 3;
/// Units of at most this move ratio are left behind when the way is too costly with them.
constexpr int SlowMoveRatio = 10;
constexpr int ScorePerDay = 5;

/// Before it forgets whom it was to join.
void TellOfMissedFriend(const TGroup& group) {
    if (group.InterceptFactionUID != group.FactionUID) return;
    const TUnit* unit = OwnerOf(group).GetUnitByUID(group.InterceptUnitUID);
    if (const TGroup* missed = unit ? unit->GetParentGroup() : nullptr; missed && missed != &group)
        OwnerOf(group).Events->AddMessage(News::RetreatsFromFriend, group.StartSubSpace,
                                          {group.GetName(), missed->GetName()});
}

void StayInRegion(TGroup& group, const char* how) {
    if (!group.IsMoving()) TellOfMissedFriend(group); // the end of a march has its own news
    group.SetPosture(Posture::Defensive);
    group.CancelMove();
    LogBattle({"Group", group.UID, group.GetName(), how, group.GetStartRegionName()});
    group.Battle.RetreatChecked = false;
    group.ClearAgendas();
}

bool FallsBackIntoTown(const TGroup& group) {
    return group.HasUnitShelteredIn(group.StartSubSpace) ||
           (group.HasSpecOrder(SpecialOrder::EnterStructure) && !HomeOf(group).Contested);
}

/// Nothing when it is too far even without its slow units; when it is near enough without them, they stay behind.
std::optional<int> GetDaysOfRetreat(TGroup& group, int regionUID) {
    const TIntList step{group.StartSubSpace, regionUID};
    int days = group.GetPathCost(TGroup::WholePath, &step);
    if (days >= TooCostly) {
        if (TGroup* slow = group.SplitOffSlowUnits(SlowMoveRatio, ShelterSplit::No, TrackedToo::No)) {
            days = group.GetPathCost(TGroup::WholePath, &step);
            if (days >= TooCostly) group.AddGroup(*slow, FreeEmpty::Yes);
        }
    }
    if (days < TooCostly) return days;
    LogBattle({"Too costly, discarded"});
    return std::nullopt;
}

bool IsOpenForRetreat(const TGroup& group, const TRegion& region) {
    if (!group.CanAllUnitsMove(region.UID, WithPartner::Yes)) {
        LogBattle({"Can't move into, discarded"});
        return false;
    }
    if (group.IsLand() && region.GetOwnerControl() < ctlAllowRetreat) {
        LogBattle({"Not enough control, discarded"});
        return false;
    }
    return OwnerOf(group).LinkExists(group.StartSubSpace, region.UID);
}

int ScoreRegion(const TGroup& group, const TRegion& region, int days) {
    const TRegionCmns& regions = *GameSim->Regions;
    const int uid = region.UID;
    int score = group.IsLand() ? region.GetOwnerControl() : 100;
    LogBattle({"Initial value from MC:", score});
    score -= ScorePerDay * days;
    LogBattle({"Value after move cost:", score});

    if (OwnerOf(group).IsAllyOf(regions.GetOwner(uid))) {
        score += regions.GetCityLevel(uid) * ctlRetreatAdjCity + regions.GetFortLevel(uid) * ctlRetreatAdjFort +
                 regions.GetDepotLevel(uid) * ctlRetreatAdjDepot;
        LogBattle({"Value after structures ownership:", score});
    }

    score -= cltRetPenaltyPerNmySU *
             regions.GetEnemyGroupsNb(group.GetKind(), group.FactionUID, Tally::Elements, UnitMask::InTheField, uid);
    LogBattle({"Value after enemy presence:", score});
    score += cltRetPenaltyPerNmySU *
             regions.GetFriendlyGroupsNb(group.GetKind(), group.FactionUID, Tally::Elements, UnitMask::InTheField, uid);
    LogBattle({"Value after friendly presence:", score});

    if (score > 0) {
        score += PercentOf(score, RegionDefs.CountAdjLandRegions(uid) * ctlRetreatLandLink);
        if (regions.GetItem(uid).HasRailway()) score += ctlRetreatRailLink;
        LogBattle({"Value after bottleneckness / Passage hub :", score});
    }

    if (uid != group.PrevSubSpace) {
        LogBattle({"Not coming from this region, no change"});
    } else if (score > 0) {
        score = PercentOf(score, ctlRetreatPrevSubSpaceCoeffH);
        LogBattle({"Value after coming from this region bonus :", score});
    } else if (score < 0) {
        LogBattle({"Coming from this region but negative value, no change"});
    }
    return score;
}

/// The first of the best neighbours, if any is open.
const TRegion* ChooseRegion(TGroup& group) {
    const TRegion* best = nullptr;
    int bestScore = 0;
    for (const TRegionLink& link : HomeOf(group).GetDef().Links) {
        const TRegion* region = OwnerOf(group).Regions->Fetch(link.UID);
        if (!region) {
            LogMsg({"TGroup.MakeRetreat", "No reference found on this region ", link.UID}, Error);
            return nullptr;
        }
        LogBattle({"Retreat Path", "Inspecting", region->UID, region->Name});
        const std::optional<int> days =
            IsOpenForRetreat(group, *region) ? GetDaysOfRetreat(group, region->UID) : std::nullopt;
        if (!days) continue;
        if (const int score = ScoreRegion(group, *region, *days); !best || score > bestScore) {
            best = region;
            bestScore = score;
            LogBattle({"---> New best region: ", region->UID, region->Name, "Value:", score});
        }
    }

    // Whoever has attacked across a river goes back the same way.
    if (best && group.GetArrivalStatus() == ArrivalStatus::OverCrossing &&
        HomeOf(group).GetOwnerControl() >= ctlNoBeachHead &&
        group.GetPrevRegion()->GetOwnerControl() >= ctlAllowRetreat) {
        best = group.GetPrevRegion();
        LogBattle({"Switching to", best->UID, best->Name, "because of crossing"});
    }
    return best;
}

void SetOut(TGroup& group, const TRegion& region) {
    TellOfMissedFriend(group);
    LogBattle({"Region picked :", region.UID, region.Name});
    group.Path = {group.StartSubSpace, region.UID};
    group.SetDestination(region.UID);
    group.ResetEndPosition();
    group.SetPosture(Posture::Passive);
    group.SetSpecOrder(SpecialOrder::Assault, false);
    group.PrevSubSpace = NoUID;
    group.RetreatRegion = region.UID;
    if (TUnit* commanding = group.GetCommanderUnit()) commanding->Activated = 1;
    group.ClearInterceptTarget();
    group.SetUnitsMoveProgress(region.UID, PercentOf(DaysPerTurn, cbtPercDayBonusForRetreat));
    if (group.LinkedGroupUID != NoUID) group.ClearBothLinking(MergeLinked::Yes);
    group.ClearAgendas();
    LogBattle({group.GetName(), "is retreating toward", region.Name});
}

void StandCornered(TGroup& group) {
    ++OwnerOf(group).Battle.Summary->Own.GroupsCornered;
    if (const TFaction* enemy = GameSim->Factions->GetFactionByUID(group.Battle.PrevTargetFactionUID))
        ++enemy->Battle.Summary->Enemy.GroupsCornered;
    group.Disengage = NoUID;
    group.Battle.RetreatChecked = false;
    group.SetPosture(Posture::Defensive);
    group.SetSpecOrder(SpecialOrder::Assault, false);
    LogBattle({group.GetName(),
               "managed a tactical retreat, but has no retreat possibilities in another region, staying "
               "in battle in Defensive posture"});
}

} // namespace

int TGroup::MakeRetreat(int mode) {
    SetSpecOrder(SpecialOrder::SynchMove, false);
    const bool hasTown = HasShelterAtHand();
    if (hasTown && FallsBackIntoTown(*this)) {
        SetInStructure(true);
        Battle.FledInside = true;
        StayInRegion(*this, "is retreating into the region structure");
        return NoUID;
    }
    if (hasTown && IsSheltered()) {
        StandCornered(*this);
        return NoUID;
    }
    if (!hasTown && static_cast<TCombatStance>(mode) == TCombatStance::AutoRetreat && Posture == Posture::Offensive) {
        StayInRegion(*this, "has called off offensive");
        return NoUID;
    }
    if (!FacesOffensiveEnemy()) {
        StayInRegion(*this, "will retreat in same region");
        return NoUID;
    }

    const TRegion* region = ChooseRegion(*this);
    if (region)
        SetOut(*this, *region);
    else
        StandCornered(*this);
    return region ? region->UID : NoUID;
}
