// The game's elements are put together anew, as the orders want them: combined, split, detached or redeployed.
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "forces/UForceRules.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "host/UIntake.h"
#include "settings/USettings.h"

#include <list>
#include <map>

namespace {

/// What the elements of a unit were part of when the last turn ended.
struct TOrigin {
    int UnitUID, FactionUID, GroupUID, Region, Activated, Count, AppointedLeader, Fixed;
    bool Unpaid;
    bool StaysWhole; ///< it is no division that could be parted again
    bool IsNamed;    ///< in the orders
    TMarch March;
    std::vector<int> Defs; ///< of the unit, and then of those that it had taken in
    int HomeUID = UnitUID; ///< the unit that it goes on in
};

/// The elements of the game while they have no unit.
class TMuster {
public:
    struct TPlace {
        std::unique_ptr<TSubUnit> Element; ///< until it is placed
        TOrigin* Origin = nullptr;
    };

    TMuster(const TOwnedList<TUnit>& units, const TFactions& requests) {
        for (TUnit* unit : units) {
            const TFaction* request = requests.GetFactionByUID(unit->FactionUID);
            TakeFrom(*unit, request && request->GetUnitByUID(unit->UID));
        }
    }
    ~TMuster() {
        for (auto& [uids, place] : Places)
            if (place.Element) Retire(std::move(place.Element));
    }

    /// Nothing for an element that is unknown or placed, stands elsewhere, or can't leave its unit.
    TPlace* FindWaiting(const TUnit& requested, const TSubUnit& listed) {
        const auto found = Places.find({requested.FactionUID, listed.UID});
        if (found == Places.end() || !found->second.Element) return nullptr;
        const TOrigin& origin = *found->second.Origin;
        const int region = requested.RedeployRegion != NoUID ? requested.RedeployRegion : requested.StartSubSpace;
        const bool isBound = origin.Unpaid || (origin.StaysWhole && origin.IsNamed);
        return origin.Region == region && (!isBound || origin.UnitUID == requested.UID) ? &found->second : nullptr;
    }
    TPlace* FindFirstWaiting(const TUnit& requested) {
        for (const TSubUnit* listed : requested.Elements)
            if (TPlace* place = FindWaiting(requested, *listed)) return place;
        return nullptr;
    }
    /// The unit as which a new one goes on, or a division out of which it comes. Nothing when there is none: a plain
    /// unit that the orders no longer name may have joined a division and left it again, but it does not come back as
    /// several.
    TOrigin* FindForebear(const TUnit& requested) {
        std::map<int, int> shares; // by the UID of the former unit
        TOrigin* forebear = nullptr;
        for (const TSubUnit* listed : requested.Elements) {
            const TPlace* place = FindWaiting(requested, *listed);
            if (!place) continue;
            TOrigin& origin = *place->Origin;
            if (!origin.StaysWhole) return &origin;
            const int share = ++shares[origin.UnitUID];
            if (origin.HomeUID == origin.UnitUID && (!forebear || share > shares[forebear->UnitUID]))
                forebear = &origin;
        }
        return forebear;
    }
    const TOrigin& OriginOf(const TSubUnit& element) const {
        return *Places.at({element.FactionUID, element.UID}).Origin;
    }
    bool WasFleet(int groupUID) const { return Fleets.contains(groupUID); }
    /// It has no place any more.
    void TakeBack(TUnit& unit, TSubUnit& element) {
        TPlace& place = Places.at({element.FactionUID, element.UID});
        place.Element = unit.ExtractSubUnit(element);
    }
    template <class Visit>
    void ForEachWaiting(Visit visit) {
        for (auto& [uids, place] : Places)
            if (place.Element) visit(place);
    }
    /// Whether an element of the unit has been in one of that sort.
    bool HasServedIn(const TUnit& unit, int unitDefUID) const {
        return AnyWhere(unit.Elements, [&](const TSubUnit* element) {
            const auto found = Places.find({unit.FactionUID, element->UID});
            return found != Places.end() && Contains(found->second.Origin->Defs, unitDefUID);
        });
    }

private:
    void TakeFrom(TUnit& unit, bool isNamed) {
        if (unit.GetKind() == ForceKind::Naval && !unit.IsLeaderOnly()) Fleets.insert(unit.ParentGroupUID);
        TOrigin& origin = Origins.emplace_back(TOrigin{.UnitUID = unit.UID,
                                                       .FactionUID = unit.FactionUID,
                                                       .GroupUID = unit.ParentGroupUID,
                                                       .Region = unit.StartSubSpace,
                                                       .Activated = unit.Activated,
                                                       .Count = unit.Count(),
                                                       .AppointedLeader = unit.GetAppointedLeader(),
                                                       .Fixed = unit.Fixed,
                                                       .Unpaid = unit.IsNewRecruit(),
                                                       .StaysWhole = unit.Count() > 1 && !unit.CanBeParted(),
                                                       .IsNamed = isNamed,
                                                       .March = unit.GetMarch(),
                                                       .Defs = {unit.UnitType}});
        for (const TCombinedEntry& entry : unit.GetCombinedEntries()) origin.Defs.push_back(entry.DefUID);
        for (TSubUnit* element : unit.Elements.Snapshot())
            Places[{unit.FactionUID, element->UID}] = {unit.ExtractSubUnit(*element), &origin};
    }

    std::map<std::pair<int, int>, TPlace> Places; ///< by the UIDs of the nation and of the element
    std::list<TOrigin> Origins;
    std::set<int> Fleets; ///< the UIDs of the groups that had ships
};

// --- Units and their elements

/// A combined unit remembers only what its elements have been.
void VetEntries(TUnit& unit, const TMuster& muster) {
    if (unit.CombinedInfo.empty()) return;
    std::vector<TCombinedEntry> entries = unit.GetCombinedEntries();
    if (std::erase_if(entries, [&](const auto& entry) { return !muster.HasServedIn(unit, entry.DefUID); }) > 0)
        unit.SetCombinedEntries(entries);
}

void TakeElements(TUnit& unit, TUnit& requested, TMuster& muster) {
    for (const TSubUnit* listed : requested.Elements) {
        TMuster::TPlace* place = muster.FindWaiting(requested, *listed);
        if (!place || unit.IsFull()) {
            THost::Log({"Unit (UID/Name)", unit.UID, unit.Name, "can't have the element", listed->UID, listed->Name},
                       GameSim->Host->DebugLevel);
            continue;
        }
        place->Element->Name = listed->Name; // one that is on its own again is called like its unit
        unit.AddSubUnit(std::move(place->Element));
    }
    unit.SortSubUnits();
    VetEntries(unit, muster);
    requested.Elements.Clear();
}

bool GetsCommand(const TUnit& unit, const TUnit& requested) {
    return (requested.CombiKind != 0 && unit.CombiKind != requested.CombiKind) ||
           (requested.IsGHQUnit() && unit.GHQText != requested.GHQText) || (requested.IsHQUnit() && !unit.IsHQUnit());
}

/// The orders and names that known units and new ones have in common.
void TakeUnitOrders(TUnit& unit, const TUnit& requested) {
    for (auto field : {&TUnit::CombiKind, &TUnit::PromotionRequest}) unit.*field = requested.*field;
    // SpareText1 is the same as ForceName, for a name from a script.
    for (auto field : {&TUnit::CombiName, &TUnit::ForceName, &TUnit::SpareText1, &TUnit::CombinedInfo, &TUnit::GHQText,
                       &TUnit::HQLink})
        unit.*field = requested.*field;
    // Who is combined with an idle leader waits with him.
    unit.Activated = std::min(unit.Activated, requested.Activated);
}

/// The group where the orders want the unit; nothing, after a log line, when it cannot go there.
TGroup* FindPlace(const TFaction& faction, const TUnit& unit, const TUnit& requested) {
    const TGroup& requestedGroup = Need(requested.GetParentGroup(), "group of a requested unit");
    TGroup* group = faction.GetGroupByUID(requestedGroup.Turn.GameGroupUID);
    const char* refusal = !group ? "can't find his putative parent group "
                          : group->StartSubSpace != unit.StartSubSpace
                              ? "can't be attached to group, not the same SubSpace"
                          : group->IsFull() ? "can't be attached to group, source group is full"
                                            : nullptr;
    if (!refusal) return group;
    THost::Log({"Faction", faction.GetName(), "Unit (UID/Name)", unit.UID, unit.Name, refusal, requestedGroup.GetName(),
                requestedGroup.UID},
               group ? Reporting : GameSim->Host->DebugLevel);
    return nullptr;
}

/// What the orders say of a unit that they can't place does not count. Gives a unit that has got a command.
TUnit* PlaceUnit(std::unique_ptr<TUnit>& unit, const TFactions& requests, TMuster& muster) {
    TFaction& faction = Need(GameSim->Factions->GetFactionByUID(unit->FactionUID), "faction of a unit");
    const TFaction* request = requests.GetFactionByUID(faction.UID);
    TUnit* requested = request ? request->GetUnitByUID(unit->UID) : nullptr;
    TGroup* group = nullptr;
    if (requested && muster.FindFirstWaiting(*requested)) {
        unit->StartSubSpace = requested->StartSubSpace;
        group = FindPlace(faction, *unit, *requested);
    } else {
        THost::Log({"Faction", faction.GetName(), "Unit (UID/Name)", unit->UID, unit->Name,
                    "not found in request file, check if created by host"});
    }
    if (!group) {
        if (requested) requested->Elements.Clear();
        faction.ForgetUnit(*unit);
        return nullptr;
    }
    TUnit& placed = *group->AddUnit(std::move(unit), UpdateLevel::None);
    const bool getsCommand = GetsCommand(placed, *requested);
    placed.Name = requested->Name;
    TakeUnitOrders(placed, *requested);
    TakeElements(placed, *requested, muster);
    return getsCommand ? &placed : nullptr;
}

// --- The parts of split units

/// Of a sort that its elements have been in, or of that which exists for its only one.
int ChooseDef(const TUnit& requested, const TMuster::TPlace& first, const TMuster& muster) {
    const TUnitDef* own = UnitDefs.FindSingleModelDef(first.Element->ModelUID);
    const int wanted = requested.UnitType;
    return muster.HasServedIn(requested, wanted) || (own && own->UID == wanted) ? wanted : first.Origin->Defs.front();
}

/// Where its elements come from, it was as ready, as far on the march and as much held in place.
TUnit* CreateOutOf(const TOrigin& origin, TGroup& group, int defUID, const std::string& name) {
    TUnit* unit = group.CreateUnit(defUID, NewUID, name);
    if (!unit) return nullptr;
    unit->Activated = origin.Activated;
    unit->SetMarch(origin.March); // the force that it marches with would wait for it
    unit->Fixed = origin.Fixed;
    return unit;
}

TUnit* CreatePart(TGroup& group, const TFaction& request, TUnit& requested, TMuster& muster) {
    const TMuster::TPlace* first = muster.FindFirstWaiting(requested);
    TOrigin* forebear = muster.FindForebear(requested);
    if (!first || !forebear) return nullptr;
    TUnit* unit = CreateOutOf(*first->Origin, group, ChooseDef(requested, *first, muster), requested.GetDisplayName());
    if (!unit) return nullptr;
    if (forebear->StaysWhole) forebear->HomeUID = unit->UID;
    // Whoever takes the place of a headquarters pays for its changes.
    unit->SetAppointedLeader(request.GetUnitByUID(first->Origin->UnitUID) ? NoUID : first->Origin->AppointedLeader);
    unit->RedeployRegion = requested.RedeployRegion;
    unit->CreationName = requested.CreationName;
    unit->ShortName = requested.GetShortName();
    unit->LeaderTitle = requested.GetLeaderTitle();
    TakeUnitOrders(*unit, requested);
    TakeElements(*unit, requested, muster);
    return unit;
}

/// Whatever in the request still has elements.
void CreateParts(TFaction& faction, TFaction& request, TMuster& muster, std::vector<int>& withNewCommand) {
    std::unordered_map<int, int> newUIDs;
    for (int groupIndex = request.Groups.Count() - 1; groupIndex >= 0; --groupIndex) {
        const TGroup& requestedGroup = *request.GetGroup(groupIndex);
        TGroup* group = faction.GetGroupByUID(requestedGroup.Turn.GameGroupUID);
        for (int index = requestedGroup.Count() - 1; group && index >= 0; --index) {
            TUnit& requested = *requestedGroup.GetUnit(index);
            if (requested.Count() == 0 || !UnitDefs.TryGet(requested.UnitType)) continue;
            const TUnit* unit = CreatePart(*group, request, requested, muster);
            if (!unit) continue;
            newUIDs[requested.UID] = unit->UID;
            if (unit->CombiKind != 0 || unit->IsHQKind()) withNewCommand.push_back(unit->UID);
        }
    }
    // Whoever was sent after one of them must know it again.
    for (TGroup* group : faction.Groups) {
        const auto target = newUIDs.find(group->InterceptUnitUID);
        if (group->InterceptFactionUID == faction.UID && target != newUIDs.end())
            group->InterceptUnitUID = target->second;
    }
}

// --- What may be combined

/// It has more elements than its nature allows, and than any of them were together before.
bool IsTooLarge(const TUnit& unit, const TMuster& muster) {
    const TUnitDef& def = unit.GetUnitDef();
    const int allowed = unit.IsCombatUnit() ? subMaxNbPerUnit : std::max(def.GetModelCount(), def.GetFamilyTotal());
    return unit.Count() > allowed && AllWhere(unit.Elements, [&](const TSubUnit* element) {
               return unit.Count() > muster.OriginOf(*element).Count;
           });
}

bool MixesHeldAndFree(const TUnit& unit, const TMuster& muster) {
    const TOrigin& first = muster.OriginOf(*unit.GetSubUnit(0));
    return AnyWhere(unit.Elements, [&](const TSubUnit* element) {
        const TOrigin& origin = muster.OriginOf(*element);
        return &origin != &first && (origin.Fixed != 0 || first.Fixed != 0);
    });
}

/// A combination that is too large for a unit of its sort, or no unit at all, gives back whom it has taken in. False
/// when it need not.
bool BreakUpMisfit(TUnit& unit, TMuster& muster) {
    if (!IsTooLarge(unit, muster) && !HoldShipsAndTroops(std::array{&unit}) && !MixesHeldAndFree(unit, muster))
        return false;
    const TSubUnit* atHome = FirstWhere(
        unit.Elements, [&](const TSubUnit* element) { return muster.OriginOf(*element).HomeUID == unit.UID; });
    const TOrigin& former = muster.OriginOf(atHome ? *atHome : *unit.GetSubUnit(0));
    const int count = unit.Count();
    for (TSubUnit* element : unit.Elements.Snapshot())
        if (&muster.OriginOf(*element) != &former) muster.TakeBack(unit, *element);
    if (unit.Count() == count) return false;
    THost::Log({"Unit (UID/Name)", unit.UID, unit.Name, "is too large or mixed, and comes apart"},
               GameSim->Host->DebugLevel);
    unit.Fixed = muster.OriginOf(*unit.GetSubUnit(0)).Fixed;
    VetEntries(unit, muster);
    return true;
}

bool BreakUpMisfits(TMuster& muster) {
    bool haveAny = false;
    for (const TFaction* faction : *GameSim->Factions)
        for (const TGroup* group : faction->Groups)
            for (TUnit* unit : group->Units.Snapshot()) haveAny |= BreakUpMisfit(*unit, muster);
    return haveAny;
}

// --- Whoever has no place in the orders

/// The group that a unit was in, or one beside it when that has gone, is full, or has become a fleet.
TGroup* FindFormerGroup(TFaction& faction, const TOrigin& origin, const TMuster& muster) {
    TGroup& group = Need(faction.GetGroupByUID(origin.GroupUID), "former group of a unit");
    const bool isTheSame = group.IsEmpty() || group.IsNaval() == muster.WasFleet(group.UID);
    return isTheSame && group.StartSubSpace == origin.Region && !group.IsFull()
               ? &group
               : faction.CreateGroupFrom(origin.Region, origin.Region, group);
}

using TUnplaced = std::vector<std::unique_ptr<TUnit>>;

/// The unit that an element was in, or another one when that has gone elsewhere.
TUnit* FindHome(TOrigin& origin, TUnplaced& unplaced, const TMuster& muster) {
    TFaction& faction = Need(GameSim->Factions->GetFactionByUID(origin.FactionUID), "faction of an element");
    if (TUnit* unit = faction.GetUnitByUID(origin.HomeUID); unit && unit->StartSubSpace == origin.Region) return unit;
    TGroup* group = FindFormerGroup(faction, origin, muster);
    if (!group) return nullptr;
    const auto own = std::ranges::find_if(unplaced, [&](const auto& unit) {
        return unit && unit->FactionUID == origin.FactionUID && unit->UID == origin.UnitUID;
    });
    TUnit* unit = own != unplaced.end() ? group->AddUnit(std::move(*own), UpdateLevel::None)
                                        : CreateOutOf(origin, *group, origin.Defs.front(), "");
    if (unit) origin.HomeUID = unit->UID;
    return unit;
}

/// Nobody leaves the game because the orders forget him, or send him where he can't be. He stays where he was.
void SendHome(TMuster& muster, TUnplaced& unplaced) {
    muster.ForEachWaiting([&](TMuster::TPlace& place) {
        TUnit* home = FindHome(*place.Origin, unplaced, muster);
        if (home && !home->IsFull()) home->AddSubUnit(std::move(place.Element));
    });
}

// --- Going aboard, and ashore

const TOrigin& OriginOf(const TUnit& unit, const TMuster& muster) {
    return muster.OriginOf(*unit.GetSubUnit(0));
}

/// The harbours where more are aboard than all the ships there can carry.
std::set<int> FindCrowdedHarbours(const TFaction& faction) {
    std::map<int, int> rooms; // by region
    for (TGroup* group : faction.Groups) {
        if (group->IsEmpty() || !group->IsNaval() || !RegionDefs.IsLandRegion(group->StartSubSpace)) continue;
        group->ResetAllCaches();
        rooms[group->StartSubSpace] += group->GetFreeTransportCapacity();
    }
    std::set<int> crowded;
    for (const auto& [region, room] : rooms)
        if (room < 0) crowded.insert(region);
    return crowded;
}

/// Whoever has gone aboard there comes back.
void KeepAshore(TFaction& faction, const TMuster& muster) {
    const std::set<int> crowded = FindCrowdedHarbours(faction);
    for (const TGroup* fleet : faction.Groups.Snapshot()) {
        if (!crowded.contains(fleet->StartSubSpace) || !fleet->IsNaval()) continue;
        for (TUnit* unit : fleet->Units.Snapshot()) {
            const TOrigin& origin = OriginOf(*unit, muster);
            if (unit->GetKind() != ForceKind::Land || muster.WasFleet(origin.GroupUID)) continue;
            if (TGroup* ashore = FindFormerGroup(faction, origin, muster)) ashore->AddUnit(*unit, UpdateLevel::None);
        }
    }
}

/// Troops can't be left at sea: those who don't go ashore from there stay aboard.
void KeepAboard(TFaction& faction, const TMuster& muster) {
    for (const TGroup* group : faction.Groups.Snapshot()) {
        const int waters = group->StartSubSpace;
        if (group->IsEmpty() || !group->IsLand() || RegionDefs.IsLandRegion(waters)) continue;
        const TGroup* carrier = group->GetLinkingGroup();
        TGroup* fleet = faction.Regions->At(waters).FindBestTransportFleet();
        if (!fleet || (carrier && carrier->StartSubSpace == waters)) continue;
        for (TUnit* unit : group->Units.Snapshot())
            if (muster.WasFleet(OriginOf(*unit, muster).GroupUID)) fleet->AddUnit(*unit, UpdateLevel::None);
    }
}

/// Whoever follows a unit that has been taken into another goes on after that one.
void FollowElements(const TMuster& muster) {
    TListGroups astray;
    for (const TFaction* faction : *GameSim->Factions)
        for (TGroup* group : faction->Groups)
            if (group->InterceptUnitUID != NoUID && !GameSim->Factions->GetUnitByUID(group->InterceptUnitUID))
                astray.push_back(group);
    if (astray.empty()) return;

    std::map<int, int> heirs; // the UIDs of the units in which the elements were, and are
    for (const TFaction* faction : *GameSim->Factions)
        for (const TGroup* group : faction->Groups)
            for (const TUnit* unit : group->Units)
                for (const TSubUnit* element : unit->Elements)
                    heirs.try_emplace(muster.OriginOf(*element).UnitUID, unit->UID);
    for (TGroup* group : astray)
        if (const auto heir = heirs.find(group->InterceptUnitUID); heir != heirs.end())
            group->InterceptUnitUID = heir->second;
}

bool MayLeadDivision(const TFaction& faction, const TSubUnit& leader, int combiKind) {
    return leader.CanCommandKind(ForceKind::Land) && !leader.HasAttribute("*NoPrivRecombine*") &&
           faction.GetCombiAllowance(combiKind) > 0 && faction.GetCombiUnitsLeft(combiKind) >= 0;
}

} // namespace

std::vector<int> MusterUnits(TOwnedList<TUnit>& pending, TFactions& requests) {
    std::vector<int> withNewCommand;
    TMuster muster(pending, requests);
    TUnplaced units = pending.ExtractAll();
    for (auto& unit : units)
        if (const TUnit* placed = PlaceUnit(unit, requests, muster)) withNewCommand.push_back(placed->UID);

    THost::Log({"Cleaning units"});
    const ScopedValue frozen(GameSim->Regions->Frozen, true);
    for (TFaction* request : requests)
        if (TFaction* faction = GameSim->Factions->GetFactionByUID(request->UID))
            CreateParts(*faction, *request, muster, withNewCommand);
    do SendHome(muster, units);
    while (BreakUpMisfits(muster));
    for (TFaction* faction : *GameSim->Factions) {
        KeepAshore(*faction, muster);
        KeepAboard(*faction, muster);
    }
    FollowElements(muster);
    for (auto& unit : units) Retire(std::move(unit));
    return withNewCommand;
}

void VetCommands(const std::vector<int>& unitUIDs) {
    for (const int uid : unitUIDs) {
        TUnit* unit = GameSim->Factions->GetUnitByUID(uid);
        if (!unit) continue;
        const TFaction& faction = *unit->GetFaction();
        const TSubUnit* leader = unit->GetLeader();
        const bool leadsDivision = leader && MayLeadDivision(faction, *leader, unit->CombiKind);
        const bool leadsArmy =
            leader && leader->GetModel().CanBeGHQStack && faction.GetHQStacksLeft(CommandLevel::GHQ) >= 0;
        const bool leadsCorps =
            leader && leader->GetModel().CanBeHQStack && faction.GetHQStacksLeft(CommandLevel::HQ) >= 0;
        if (unit->CombiKind != 0 && !leadsDivision) unit->CombiKind = 0;
        if (unit->IsGHQUnit() && !leadsArmy) unit->DropGHQStatus();
        if (unit->IsHQUnit() && !(leadsCorps && unit->GetParentGroup()->IsHQStack())) unit->HQLink.clear();
        unit->GetParentGroup()->Update(UpdateLevel::Full);
    }
}
