// Lending forces to another faction, and taking them back.
#include "factions/UFaction.h"
#include "factions/military/ULendings.h"

#include "forces/groups/UGroup_Common.h"
#include "foundation/lists/UListQueries.h"
#include "game/UGameSim.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

/// A little more than what was asked for is still a fit.
constexpr double Tolerance = 1.25;

/// The strengths that each pass takes, as shares of what is still missing: big groups first, then smaller ones.
constexpr struct {
    double Least, Most;
} Passes[] = {{0.5, Tolerance}, {0.25, 0.75}, {0.1, 0.5}};

/// An air park has its men on the ground as well.
bool HasPlanes(const TGroup& group) {
    return AnyWhere(group.Elements(), [](const TSubUnit& element) { return element.IsAirClass(); });
}

bool HasOnlyMerchants(const TGroup& group) {
    return AllWhere(group.Units, [](const TUnit& unit) { return unit.HasElementWithAttribute(CommerceShipTag); });
}

/// Whoever lends troops keeps his planes, and whoever lends ships his trade.
bool MayBeLent(const TFaction& lender, const TGroup& group, int kind, int flags) {
    if ((kind != AnyKind && group.GetKind() != kind) || group.HasFixedUnit()) return false;
    if (kind == ForceKind::Land && HasPlanes(group)) return false;
    if (kind == ForceKind::Naval && HasOnlyMerchants(group)) return false;

    const TSubUnit* commander = group.GetCommander();
    if ((flags & LendFlag::KeepSeniorCommand) && commander && commander->GetSeniority() == 1) return false;

    const TRegion* capital = lender.Territory.CapitalRegion;
    return !((flags & LendFlag::KeepCapitalGuard) && capital && group.StartSubSpace == capital->UID);
}

TListGroups Candidates(const TFaction& lender, int kind, int flags) {
    TListGroups candidates;
    for (TGroup* group : lender.Groups)
        if (MayBeLent(lender, *group, kind, flags)) candidates.push_back(group);
    return candidates;
}

/// An admiral belongs to the ships, though he counts as a man of the land.
bool IsOfArm(const TUnit& unit, int kind) {
    if (kind == AnyKind) return true;
    return unit.IsLeaderOnly() ? unit.Elements[0]->CanCommandKind(kind) : unit.GetKind() == kind;
}

bool ServesAbroad(const TUnit& unit, const TFaction& owner, int kind) {
    return unit.GetPrevOwnerFactionUID() == owner.UID && IsOfArm(unit, kind);
}

struct THandover {
    TGroup* Group = nullptr;
    int Units = 0;
};

/// Moves the units, the last one first, into a new group of the receiver in the same region.
THandover HandOver(TGroup& source, const std::vector<TUnit*>& units, TFaction& receiver, MarkPrevOwner mark) {
    if (units.empty()) return {};
    const int regionUID = source.StartSubSpace;
    TGroup* group = receiver.CreateGroup(receiver.Regions->At(regionUID), NewUID, Posture::Defensive, Shelter::No, 0,
                                         source.GetKind(), GenName);
    if (!group) return {};

    int moved = 0;
    for (auto unit = units.rbegin(); unit != units.rend(); ++unit)
        moved += group->BorrowUnit(**unit, FreeEmpty::Yes, TakeOver::Yes, mark);
    if (moved == 0) {
        receiver.KillGroup(*group);
        return {};
    }
    if (mark == MarkPrevOwner::No) group->RecallForceName();
    group->UpdateName();
    if (!source.Killed) source.UpdateName(); // troops whose ships are gone are no squadron
    GameSim->Regions->Update(regionUID);
    return {group, moved};
}

THandover Lend(TGroup& source, TFaction& receiver, const char* logAs) {
    source.NoteForceName();
    const THandover lent = HandOver(source, source.Units.Snapshot(), receiver, MarkPrevOwner::Yes);
    if (lent.Group)
        LogMsg({logAs, lent.Group->GetName(), "was given to faction", receiver.GetName(), "in region",
                lent.Group->GetStartRegionName()});
    return lent;
}

/// What the ally has merged comes home as the forces that were lent.
std::vector<std::vector<TUnit*>> ListForces(const std::vector<TUnit*>& units) {
    std::vector<std::vector<TUnit*>> forces;
    for (TUnit* unit : units) {
        const auto isOfIt = [&](const std::vector<TUnit*>& force) {
            return force[0]->ForceName == unit->ForceName && ForceRecordOf(*force[0]) == ForceRecordOf(*unit);
        };
        const auto force = std::ranges::find_if(forces, isOfIt);
        (force == forces.end() ? forces.emplace_back() : *force).push_back(unit);
    }
    return forces;
}

} // namespace

TFaction::TLease TFaction::LeaseGroups(TFaction& receiver, int strength, int flags, int kind, DryRun dryRun) {
    const TListGroups candidates = Candidates(*this, kind, flags);
    TLease lease;
    int missing = strength;

    for (const auto& pass : Passes) {
        for (auto next = candidates.rbegin(); next != candidates.rend() && missing > 0; ++next) {
            TGroup& group = **next;
            // In a dry run it is still there for the next pass.
            if (group.Killed || group.IsEmpty() || Contains(lease.Groups, &group)) continue;
            const int groupStrength = group.GetStrength();
            if (groupStrength < pass.Least * missing || groupStrength > pass.Most * missing) continue;

            missing -= groupStrength;
            const THandover lent =
                dryRun == DryRun::Yes ? THandover{&group} : Lend(group, receiver, "Lease (some) Groups");
            if (lent.Group) lease.Groups.push_back(lent.Group);
            lease.UnitsMoved += lent.Units;
        }
    }
    return lease;
}

bool TFaction::CanLendForces(TFaction& receiver, int kind, int strength, int minimum, int flags) {
    int found = 0;
    for (const TGroup* group : LeaseGroups(receiver, strength, flags, kind, DryRun::Yes).Groups)
        found += group->GetStrength();
    return found >= minimum && found <= Tolerance * strength;
}

int TFaction::LeaseUnits(TFaction& receiver, int kind, int flags) {
    int moved = 0;
    for (TGroup* group : Candidates(*this, kind, flags)) moved += Lend(*group, receiver, "Lease Units").Units;
    return moved;
}

int TFaction::GetBackUnits(TFaction& holder, int kind) {
    int moved = 0;
    for (TGroup* group : holder.Groups.Snapshot()) {
        std::vector<TUnit*> own = group->Units.Snapshot();
        std::erase_if(own, [&](const TUnit* unit) { return !ServesAbroad(*unit, *this, kind); });
        if (own.empty()) continue;
        // Troops aboard stay with their ships, or they would be left in the water.
        const bool isLoaded = group->HasLandAndNavalUnits();
        const auto forces = isLoaded ? std::vector<std::vector<TUnit*>>{own} : ListForces(own);
        for (const std::vector<TUnit*>& force : forces) {
            const THandover back = HandOver(*group, force, *this, MarkPrevOwner::No);
            if (back.Group)
                LogMsg({"GetBack Units", back.Group->GetName(), "was taken back from faction", holder.GetName(),
                        "in region", back.Group->GetStartRegionName()});
            moved += back.Units;
        }
    }
    return moved;
}

int TFaction::GetLentPower(const TFaction& owner, int kind) const {
    int power = 0;
    for (const TGroup* group : Groups)
        for (const TUnit* unit : group->Units)
            if (ServesAbroad(*unit, owner, kind)) power += unit->GetPower();
    return power;
}

bool HasForcesOf(const TFaction& holder, const TFaction& owner, int kind) {
    return AnyWhere(holder.GetAllUnits(), [&](const TUnit& unit) { return ServesAbroad(unit, owner, kind); });
}
