// Taking units out of a group into a new one in the same region.
#include "forces/groups/UGroup_Common.h"
#include "forces/groups/UPassengers.h"
#include "foundation/lists/URandomBag.h"
#include "world/UGroupTests.h"

namespace {

constexpr int AnyPower = 9999;

/// An empty group beside the source, with its posture.
TGroup& CreateBeside(const TGroup& source, int kind, bool sheltered, int entrenchment) {
    return Need(OwnerOf(source).CreateGroup(HomeOf(source), NewUID, source.Posture, Shelter{sheltered}, entrenchment,
                                            kind, GenName),
                "new group");
}

/// Carries out a split order.
class TDetacher {
public:
    TDetacher(TGroup& source, const TSplitOrder& order) : Source(source), Order(order) {}

    void MoveTroops() {
        MoveLineUnits();
        MoveSort(
            Order.ArtilleryCount,
            [&] { return Source.CountUnitsOfSubTypes({SubType::Artillery}) > Order.ArtilleryKeep; },
            [&](const TUnit& unit) { return unit.GetSubType() == SubType::Artillery && IsEligible(unit); });
        MoveSort(
            Order.SupplyCount, [&] { return Source.CountSupplySources() > Order.SupplyKeep; },
            [](const TUnit& unit) { return unit.IsSupplySource(); });
    }

    /// The detachment gets leaders for its needs, as far as the source can spare them.
    void MoveLeaders() {
        const int rank1 = ldrCommandMaximaRank1, rank2 = ldrCommandMaximaRank2, rank3 = ldrCommandMaximaRank3;
        if (Spare() >= rank2 && Lack() > 0) {
            TUnit* unit = Source.PickLeaderUnitByCommand(
                Lack(), {.Kind = Detachment->GetKind(), .IncludeLeadersWithTroops = Order.LeaderOnlyUnitsToo});
            if (unit && unit->GetLeader()->GetCommand() <= Spare()) Move(unit);
        }
        if (Lack() > rank1 && Lack() <= rank2 && Spare() >= rank2) MoveLeaderOfRank(2);
        if (Lack() > 0 && Lack() <= rank1 && Spare() >= rank1) MoveLeaderOfRank(1);
        for (int round = 0; round < 6; ++round) {
            if (Lack() > 0 && Spare() >= rank1) MoveLeaderOfRank(1);
            if (Lack() > 0 && Spare() >= rank3) MoveLeaderOfRank(3);
            if (Lack() > 0 && Spare() >= rank2) MoveLeaderOfRank(2);
        }

        if (Spare() < rank1 || Detachment->GetCommander() || Detachment->GetCommandNeed() != 0) return;
        if ((Spare() >= rank2 && MoveLeaderOfRank(2)) || MoveLeaderOfRank(1)) return;
        if (Spare() >= rank3) Move(Source.PickLeaderUnitByCommand(rank3, JuniorLeaders()));
    }

    TGroup* Detachment = nullptr;

private:
    int Spare() const { return Source.GetCommandSurplus(); }
    int Lack() const { return -Detachment->GetCommandSurplus(); }

    bool Move(TUnit* unit) {
        if (!unit || unit->GetParentGroup() != &Source || Source.Count() < 2) return false;
        if (!Detachment) {
            HandOn = HandOnFollowers{Source.IsFollowed()};
            Detachment = &CreateBeside(Source, ForceKind::Land, Source.IsSheltered(), Source.Entrenchment);
        }
        return Detachment->AddUnit(*unit, UpdateLevel::Full, HandOn);
    }

    bool IsEligible(const TUnit& unit) const {
        if (unit.IsLeaderOnly() || (Order.MaxPower < AnyPower && unit.GetPower() > Order.MaxPower)) return false;
        int condition = unit.GetHitsPercent(Order.HitsAgainstCurrentMax ? HitsAgainst::Present : HitsAgainst::Nominal);
        if (Order.UseCohesion && rulCohesion) condition = std::min(condition, unit.GetCohesionPercent());
        return condition <= Order.MaxHitsPercent;
    }

    template <class EnoughStay, class Test>
    void MoveSort(int count, EnoughStay enoughStay, Test isCandidate) {
        TRandomPntBag<TUnit> bag;
        for (TUnit* unit : Source.Units)
            if (count > 0 && isCandidate(*unit)) bag.Add(unit);
        for (; count > 0 && !bag.IsEmpty() && Source.Count() >= 2 && enoughStay(); --count) Move(bag.DrawOnce());
    }

    void MoveLineUnits() {
        using namespace SubType;
        TCodeSet line = Order.OnlySubType1   ? TCodeSet{Irregular}
                        : Order.OnlySubType2 ? TCodeSet{Militia}
                                             : TCodeSet{Regular, Irregular, Militia, Cavalry};
        if (Order.ZeroSubTypeLimit > 0) line.Add(Regular);
        int regularsLeft = Order.ZeroSubTypeLimit > 0 ? Order.ZeroSubTypeLimit : Source.Count();
        MoveSort(
            Order.LineCount, [&] { return Source.CountUnitsOfSubTypes(line) > Order.LineKeep; },
            [&](const TUnit& unit) {
                return line.Has(unit.GetSubType()) && IsEligible(unit) &&
                       (unit.GetSubType() != Regular || regularsLeft-- > 0);
            });
    }

    TLeaderPick JuniorLeaders() const {
        return {.ExcludeStackHQUnits = true,
                .Kind = Detachment->GetKind(),
                .IncludeLeadersWithTroops = Order.LeaderOnlyUnitsToo};
    }

    bool MoveLeaderOfRank(int rank) { return Move(Source.PickLeaderUnit(rank, JuniorLeaders())); }

    TGroup& Source;
    const TSplitOrder& Order;
    HandOnFollowers HandOn = HandOnFollowers::No;
};

TGroup& CreateLandingParty(const TGroup& fleet) {
    const bool afloat = RegionDefs.IsWaterRegion(fleet.StartSubSpace);
    const bool sheltered = !afloat && fleet.HasShelterAtHand();
    TGroup& party = CreateBeside(fleet, ForceKind::Land, sheltered, afloat ? 0 : fleet.Entrenchment);
    if (sheltered) {
        party.SetPosture(Posture::Defensive);
    } else {
        if (fleet.HasSpecOrder(SpecialOrder::Assault)) party.SetSpecOrder(SpecialOrder::Assault, true);
        party.SetROE(fleet.GetROE());
    }
    return party;
}

/// From now on its name from a script is that of a group of this size in this place.
void RenewRecord(TGroup& group, int units) {
    const std::string record = group.DebugName;
    group.DebugName = Concat(GetField(record, 1), '|', GetField(record, 2), '|', group.StartSubSpace, '|', units, '|');
}

/// Whoever lands ahead of the commander of his force, or of most of it where nobody commands, is another force.
template <class TNoted>
bool KeepsNameOfForce(const TGroup& party, const TNoted& noted, const std::string& name) {
    TSubUnit* commander = nullptr;
    int landed = 0, aboard = 0;
    for (TUnit* unit : OwnerOf(party).GetAllUnits()) {
        const TGroup* group = unit->GetParentGroup();
        if (noted(*unit) != name || ServesAbroad(*unit) || !group || (group != &party && !group->IsNaval())) continue;
        ++(group == &party ? landed : aboard);
        TSubUnit* leader = unit->GetLeader();
        if (leader && leader->CanCommandKind(party.GetKind()) &&
            (!commander || TakesCommandOf(*leader, *commander, party.GetKind(), HQRule::Yes)))
            commander = leader;
    }
    if (!commander) return landed >= aboard;
    return AnyWhere(party.Units, [&](const TUnit* unit) { return unit->GetLeader() == commander; });
}

void LogNewGroup(const char* label, const TGroup& group, LogChannel channel) {
    LogMsg({label, group.GetName(), "created in region", group.GetStartRegionName()}, Reporting, channel);
}

} // namespace

TGroup* TGroup::Split(TSplitOrder order) {
    if (Count() < 2) return nullptr;
    TDetacher detacher(*this, order);
    Guarded("TGroup.Split", [&] {
        detacher.MoveTroops();
        if (order.MoveLeaders && detacher.Detachment) detacher.MoveLeaders();
    });
    return detacher.Detachment;
}

TGroup* TGroup::SplitLandFromNav(LogChannel channel) {
    if (!HasUnitOfKind(ForceKind::Naval, SkipLoneLeaders::Yes)) return nullptr;
    TGroup* party = nullptr;
    Guarded({"TGroup.SplitLandFromNav", Critical}, [&] {
        const std::vector<TUnit*> passengers = ListPassengers(*this);
        if (passengers.empty()) return;
        KeepFleetName();
        party = &CreateLandingParty(*this);
        LogNewGroup("Disembark:", *party, channel);
        for (TUnit* unit : passengers) party->AddUnit(*unit, UpdateLevel::Full);
        party->RecallForceName();
        party->UpdateName();
        UpdateName();
    });
    return party;
}

void TGroup::RecallForceName() {
    const auto recall = [this](const auto& noted, std::string& name) {
        TUnit* named = FirstWhere(Units, [&](TUnit* unit) { return !noted(*unit).empty() && !ServesAbroad(*unit); });
        if (!named) return;
        const std::string force = noted(*named);
        if (!KeepsNameOfForce(*this, noted, force)) {
            for (TUnit* unit : Units)
                if (!ServesAbroad(*unit)) noted(*unit).clear();
            return;
        }
        name = force;
        // Those who land later are another force.
        for (TUnit* unit : OwnerOf(*this).GetAllUnits())
            if (noted(*unit) == force && !ServesAbroad(*unit)) noted(*unit).clear();
    };
    recall([](TUnit& unit) -> std::string& { return unit.ForceName; }, CustomName);
    recall(ForceRecordOf, DebugName);
    // However far the ships have come, it keeps its name on this coast.
    if (!DebugName.empty()) RenewRecord(*this, GetIntField(DebugName, 4));
}

void TGroup::NoteForceName() {
    // Troops aboard have the name of the force that they were.
    const std::vector<TUnit*> passengers = IsNaval() ? ListPassengers(*this) : std::vector<TUnit*>{};
    for (TUnit* unit : Units) {
        if (Contains(passengers, unit)) continue;
        unit->ForceName = CustomName;
        ForceRecordOf(*unit) = DebugName;
    }
}

void KeepScriptedName(TGroup& group) {
    if (!group.DebugName.empty() && GetField(group.DebugName, 1) == group.Name)
        RenewRecord(group, CountWithoutPassengers(group));
}

void TGroup::KeepFleetName() {
    if (IsNaval()) KeepScriptedName(*this);
}

TGroup* TGroup::SplitNavFromLand(LogChannel channel) {
    if (!HasLandAndNavalUnits()) return nullptr;
    TGroup* fleet = nullptr;
    Guarded({"TGroup.SplitNavFromLand", Critical}, [&] {
        fleet = &CreateBeside(*this, ForceKind::Naval, false, 0);
        LogNewGroup("SplitNavFromLand:", *fleet, channel);
        for (TUnit* unit : LastToFirst(Units))
            if (unit->GetKind() == ForceKind::Naval) fleet->AddUnit(*unit, UpdateLevel::Full);
        fleet->UpdateName();
        UpdateName();
    });
    return fleet;
}

TGroup* TGroup::SplitOffSlowUnits(int threshold, ShelterSplit shelter, TrackedToo tracked) {
    TGroup* slow = nullptr;
    for (TUnit* unit : LastToFirst(Units)) {
        if (Count() < 2) break;
        const bool railBound = tracked == TrackedToo::Yes && unit->GetMoveType() == MoveType::RailBound;
        if (unit->GetMinMoveRatio() > threshold && !railBound) continue;
        if (!slow) slow = &CreateBeside(*this, GetKind(), IsSheltered(), Entrenchment);
        slow->AddUnit(*unit, UpdateLevel::Full);
    }
    if (!slow) return nullptr;
    if (shelter == ShelterSplit::Yes && HasShelterAtHand()) slow->SetInStructure(true);
    slow->UpdateName();
    return slow;
}
