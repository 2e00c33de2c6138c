// The first four phases of a turn: the game's factions take over what their request factions ask for.
// Two parts of an orders file are vetted beside the rules that they follow: the national one in
// factions/UOrderChecks.cpp, and diplomacy in factions/diplomacy/UDiploOrders.cpp.
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/messages/UGameEvent.h"
#include "forces/definitions/UUnitDef.h"
#include "forces/groups/UGroup.h"
#include "foundation/lists/UUIDs.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/ULocalize.h"
#include "game/UGameSim.h"
#include "host/UPhase.h"
#include "rules/UStrucDef.h"
#include "settings/USettings.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

constexpr int SentryForOneTurn = 1, SentryUntilRested = 999, RestedPercent = 90;

/// A warning with FullDebug.
void LogOddity(LogValues values) {
    THost::Log(values, GameSim->Host->DebugLevel);
}

/// Calls `take(faction, request)` for each request faction.
template <class Take>
void ForEachRequest(Take take) {
    for (TFaction* request : *GameSim->Host->RequestFactions) {
        if (TFaction* faction = GameSim->Factions->GetFactionByUID(request->UID))
            take(*faction, *request);
        else
            LogOddity({"Faction", request->GetName(), "Unable to find faction in GameSim"});
    }
}

// --- Structures

void TakeSettings(TStructure& structure, TStructure& requested) {
    structure.Name = requested.Name;
    structure.UpdateActiveState(requested.IsActive() ? Activate::Yes : Activate::No);
    structure.UpgradeOrder = requested.UpgradeOrder;
    structure.OrderValue2 = requested.OrderValue2;
}

/// What was left out of a plan is the player's to know.
void TellOfRefusal(const TFaction& faction, const TRegion& region, const TStrucDef& def, std::string_view reason) {
    faction.Events->AddMessage(Concat(def.Name, ": ", reason), region.UID, MessageCategory::Regions);
}

void StartBuilding(TFaction& faction, TRegion& region, const TStructure& requested) {
    const TStrucDef& def = requested.GetDef();
    faction.RecountStructures();
    const BuildCode refusal = faction.CanBuildStructure(region.UID, def);
    if (refusal != BuildCode{}) {
        const std::string reason = TGameSim::GetStrucBuildCondText(static_cast<int>(refusal));
        LogOddity({"Faction", faction.GetName(), "Region", region.GetName(),
                   "Unable to create a structure, error message:", reason});
        return TellOfRefusal(faction, region, def, reason);
    }
    const TCosts cost = faction.GetStructureCost(def.UID, region.UID, CountNewOne::Yes);
    if (!faction.CanChangeAssets(cost)) {
        const std::string reason = GetLocalString("strNotEnoughAssetStruc");
        THost::Log({"Faction", faction.GetName(), "Region", region.GetName(), reason});
        return TellOfRefusal(faction, region, def, reason);
    }
    auto structure = TStructure::Clone(requested);
    structure->SetFaction(faction.UID); // whatever the file says
    structure->SetLevel(structure->Level);
    structure->BuildDaysLeft = std::max(structure->BuildDaysLeft, std::min(cost.Days, def.Cost.Days));
    if (!region.AddStructure(std::move(structure))) return;
    GameSim->Regions->Update(region.UID, Refresh::Structures);
    faction.PayAssets(cost);
    THost::Log({"Faction", faction.GetName(), ", in region", region.GetName(), "Building new structure:", def.Name});
    faction.Events->MakeStrucStartedEvent(def.Name, region.UID);
}

void TakeStructureOrders(TFaction& faction, TFaction& request) {
    std::unordered_map<int, TStructure*> standing;
    for (TStructure* structure : faction.ListStructures()) standing.emplace(structure->UID, structure);
    // One may rely on another, so they come in the order in which they were ordered.
    std::map<int, std::pair<TRegion*, TStructure*>> ordered;

    for (TRegion* requestedRegion : request.Regions->Snapshot()) {
        TRegion* region = faction.Regions->Fetch(requestedRegion->UID);
        if (!region) {
            LogOddity({"Faction", faction.GetName(), "Unable to create region", requestedRegion->UID});
            continue;
        }
        for (TStructure* requested : requestedRegion->Structures) {
            if (const auto known = standing.find(requested->UID); known != standing.end())
                TakeSettings(*known->second, *requested);
            else
                ordered.emplace(requested->UID, std::pair(region, requested));
        }
    }
    for (const auto& [uid, order] : ordered) StartBuilding(faction, *order.first, *order.second);
}

// --- Groups

/// Troops whose fleet is gone from the orders board the roomiest one in their region.
TGroup* FindTransportPartner(const TFaction& request, const TGroup& group) {
    if (TGroup* partner = request.GetGroupByUID(group.LinkedGroupUID)) return partner;
    const TRegion* region = request.Regions->Find(group.StartSubSpace);
    TGroup* fleet = region ? region->FindBestTransportFleet() : nullptr;
    return fleet == &group ? nullptr : fleet;
}

std::unordered_map<const TGroup*, TGroup*> PairTransports(const TFaction& request) {
    std::unordered_map<const TGroup*, TGroup*> partners;
    for (TGroup* group : request.Groups) {
        if (group->LinkedGroupUID == NoUID) continue;
        TGroup* partner = FindTransportPartner(request, *group);
        group->LinkedGroupUID = partner ? partner->UID : NoUID;
        if (!partner) continue;
        partner->LinkedGroupUID = group->UID;
        partners[group] = partner;
        partners[partner] = group;
    }
    return partners;
}

/// Gives the game's group for each requested one; those that the player has formed are made now.
std::unordered_map<const TGroup*, TGroup*> MatchGroups(TFaction& faction, const TFaction& request) {
    // All are looked up before the first is made: a new group may get the UID that another has in the file.
    std::unordered_map<const TGroup*, TGroup*> matches;
    for (const TGroup* requested : request.Groups) matches[requested] = faction.GetGroupByUID(requested->UID);

    for (TGroup* requested : request.Groups) {
        TGroup*& group = matches[requested];
        if (!group) group = faction.CreateGroupFrom(requested->StartSubSpace, requested->StartSubSpace, *requested);
        if (group)
            group->TakeOrdersFrom(*requested);
        else
            THost::Log(
                {"Faction", faction.GetName(), "Group not found in GameSim", requested->UID, requested->GetName()});
    }
    return matches;
}

void TakeGroupOrders(TFaction& faction, TFaction& request) {
    auto partners = PairTransports(request);
    auto matches = MatchGroups(faction, request);

    std::unordered_set<const TGroup*> wanted;
    for (TGroup* requested : request.Groups) {
        TGroup* group = matches[requested];
        requested->Turn.GameGroupUID = group ? group->UID : NoUID;
        if (!group) continue;
        const TGroup* partner = matches[partners[requested]];
        group->LinkedGroupUID = partner ? partner->UID : NoUID;
        wanted.insert(group);
    }
    for (TGroup* group : faction.Groups.Snapshot())
        if (!wanted.contains(group)) faction.KillGroup(*group);
}

// --- Units

/// Whatever the file says.
void BoundValues(TSubUnit& element, int hitsAllowed) {
    if (element.Hits > hitsAllowed) element.Hits = std::min(element.Hits, std::max(hitsAllowed, element.MaxHits()));
    for (int* amount : {&element.Hits, &element.Cohesion, &element.Experience, &element.SupplyGen, &element.SupplyAmmo,
                        &element.SupplyPower, &element.UnsupplyCount, &element.AirMissions})
        *amount = std::max(*amount, 0);
}

/// The UIDs of the elements that the game knows, each with its faction's.
using TKnownElements = std::set<std::pair<int, int>>;

TKnownElements ListElements(const TOwnedList<TUnit>& units) {
    TKnownElements known;
    for (const TUnit* unit : units)
        for (const TSubUnit* element : unit->Elements) known.emplace(element->UID, unit->FactionUID);
    return known;
}

void TakeElements(TUnit& unit, TUnit& requested, TKnownElements& unplaced) {
    // An element may stand above a maximum that has fallen.
    int mostHits = 0;
    for (const TSubUnit* element : unit.Elements) mostHits = std::max(mostHits, element->Hits);
    for (TSubUnit* element : unit.Elements.Snapshot()) unit.RemoveSubUnit(*element);
    while (requested.Count() > 0) {
        auto element = requested.ExtractSubUnit(*requested.GetSubUnit(requested.Count() - 1));
        // The player's machine has handed out new UIDs without knowing what the others took.
        if (unplaced.erase({element->UID, unit.FactionUID}) == 0 || unit.IsNewRecruit()) element->UID = MakeGameUID();
        element->FactionUID = unit.FactionUID;
        unit.AddSubUnit(std::move(element));
    }
    for (TSubUnit* element : unit.Elements) BoundValues(*element, mostHits);
    unit.SortSubUnits();
}

void TakeUnitOrders(TUnit& unit, const TUnit& requested) {
    // Who has headed an army until now. The price of a change is settled once everybody has his new post.
    unit.SetAppointedLeader(unit.IsGHQUnit() && unit.HasLeader() ? unit.GetLeader()->UID : NoUID);
    unit.Name = requested.Name;
    unit.CombiName = requested.CombiName;
    unit.ForceName = requested.ForceName;
    unit.SpareText1 = requested.SpareText1; // the same for a name from a script
    unit.CombinedInfo = requested.CombinedInfo;
    unit.GHQText = requested.GHQText;
    unit.HQLink = requested.HQLink;
    unit.CombiKind = requested.CombiKind;
    // Who is combined with an idle leader waits with him.
    unit.Activated = std::min(unit.Activated, requested.Activated);
    unit.PromotionRequest = requested.PromotionRequest;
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

/// A unit that the orders do not place leaves the game, and so does what the orders say of it.
void PlaceUnit(std::unique_ptr<TUnit> unit, const TFactions& requests, TKnownElements& unplaced) {
    TFaction& faction = Need(GameSim->Factions->GetFactionByUID(unit->FactionUID), "faction of a unit");
    const TFaction* request = requests.GetFactionByUID(faction.UID);
    TUnit* requested = request ? request->GetUnitByUID(unit->UID) : nullptr;
    TGroup* group = nullptr;
    if (requested) {
        unit->StartSubSpace = requested->StartSubSpace;
        group = FindPlace(faction, *unit, *requested);
    } else {
        THost::Log({"Faction", faction.GetName(), "Unit (UID/Name)", unit->UID, unit->Name,
                    "not found in request file, check if created by host"});
    }
    if (!group) {
        if (requested) requested->Elements.Clear();
        faction.ForgetUnit(*unit);
        return Retire(std::move(unit));
    }
    TUnit& placed = *group->AddUnit(std::move(unit), UpdateLevel::None);
    TakeUnitOrders(placed, *requested);
    TakeElements(placed, *requested, unplaced);
}

/// Recruits and the parts of split units: whatever in the request still has its elements.
void CreateNewUnits(TFaction& faction, TFaction& request, TKnownElements& unplaced) {
    std::unordered_map<int, int> newUIDs;
    for (int groupIndex = request.Groups.Count() - 1; groupIndex >= 0; --groupIndex) {
        const TGroup& requestedGroup = *request.GetGroup(groupIndex);
        TGroup* group = faction.GetGroupByUID(requestedGroup.Turn.GameGroupUID);
        for (int index = requestedGroup.Count() - 1; group && index >= 0; --index) {
            TUnit& requested = *requestedGroup.GetUnit(index);
            if (requested.Count() == 0 || !UnitDefs.TryGet(requested.UnitType)) continue;
            TUnit* unit = group->CreateUnit(requested.UnitType, NewUID, requested.GetDisplayName());
            if (!unit) continue;
            unit->CopySettingsFrom(requested);
            unit->StartSubSpace = group->StartSubSpace;
            TakeElements(*unit, requested, unplaced);
            newUIDs[requested.UID] = unit->UID;
        }
    }
    // Whoever was sent after one of them must know it again.
    for (TGroup* group : faction.Groups) {
        const auto target = newUIDs.find(group->InterceptUnitUID);
        if (group->InterceptFactionUID == faction.UID && target != newUIDs.end())
            group->InterceptUnitUID = target->second;
    }
}

void DropEmptyGroups(TFaction& faction) {
    for (TGroup* group : faction.Groups.Snapshot()) {
        if (!group->IsEmpty()) continue;
        THost::Log({"Faction", faction.UID, "Group", group->GetName(), "is empty, destroyed"});
        faction.KillGroup(*group, KillWhen::Always);
    }
    for (TGroup* group : faction.Groups) group->ResetAllCaches();
    faction.CalcTransportUse(); // by this turn's orders, against which each of them is tested now
    for (TGroup* group : faction.Groups.Snapshot()) group->Update(UpdateLevel::Full);
}

void BeginUnitTurn(TUnit& unit) {
    unit.HideOverride = 0;
    unit.UpdateCombinedInfo();
    unit.CheckLeaderConsistency();
    unit.ResetAllCaches();
    unit.StoreTurnStartCohesion();
    if (!unit.HasCombiKind() || unit.Count() == 1) unit.CombiKind = 0;
    if (unit.RedeployRegion != NoUID) unit.PromotionRequest = 0;
}

void CheckShelter(TGroup& group) {
    if (!group.IsSheltered()) return;
    if (group.IsMoving() || group.Posture == Posture::Offensive) {
        group.SetInStructure(false);
        // Whoever leaves a besieged place has to fight his way out, unless he leaves by ship.
        if (Need(group.pStartRegion(), "region of a group").Contested && !group.IsBeingLoaded())
            group.SetPosture(Posture::Offensive);
    } else if (!GameSim->Regions->HasSpecialStructure(group.StartSubSpace)) {
        group.SetInStructure(false);
    }
}

/// Whoever was still on his way out of a lost battle gets away, unless he has been told otherwise.
bool FallsBack(const TGroup& group) {
    return group.IsMoving() && group.EndSubSpace == group.RetreatRegion && group.Posture == Posture::Passive;
}

void BeginGroupTurn(TGroup& group) {
    for (TUnit* unit : group.Units.Snapshot()) BeginUnitTurn(*unit);

    group.ApplyPostureRules();
    group.InitialPosture = group.Posture;
    const bool rested = group.GetCohesionPercent() > RestedPercent && group.GetHitsPercent() > RestedPercent;
    if (group.Sentry == SentryForOneTurn || (group.Sentry == SentryUntilRested && rested)) group.SetSentry(0);
    group.Battle.RetreatChecked = FallsBack(group);
    if (!group.Battle.RetreatChecked) group.RetreatRegion = NoUID;
    group.Battle.Routed = false;
    CheckShelter(group);

    const TGroup* partner = group.GetFaction()->GetGroupByUID(group.LinkedGroupUID);
    if (!partner || partner->GetKind() == group.GetKind()) group.LinkedGroupUID = NoUID;
    group.CbtToHitCoeff = group.CbtRetPercCoeff = 100;
    group.HideMod = group.AttritionLosses = 0;
}

} // namespace

bool THost::CheckStructures() {
    return Phase("CheckStructures", [] { ForEachRequest(TakeStructureOrders); });
}

bool THost::CheckRegions() {
    return Phase("CheckRegions", [] {
        for (const TFaction* faction : *GameSim->Factions)
            for (TRegion* region : *faction->Regions) region->ControlBefore = -1;
    });
}

bool THost::CheckGroups() {
    return Phase("CheckGroups", [&] {
        PendingUnits.Clear();
        for (const TFaction* faction : *GameSim->Factions)
            for (TGroup* group : faction->Groups)
                while (!group->IsEmpty())
                    PendingUnits.Add(group->ExtractUnit(*group->GetUnit(group->Count() - 1)))->RedeployRegion = NoUID;
        Log({"Finished limbo'ing units."});
        ForEachRequest(TakeGroupOrders);
    });
}

bool THost::CheckUnits() {
    return Phase("CheckUnits", [&] {
        TKnownElements unplaced = ListElements(PendingUnits);
        for (auto& unit : PendingUnits.ExtractAll()) PlaceUnit(std::move(unit), *RequestFactions, unplaced);
        Log({"Cleaning units"});
        {
            ScopedValue frozen(GameSim->Regions->Frozen, true);
            ForEachRequest([&](TFaction& faction, TFaction& request) { CreateNewUnits(faction, request, unplaced); });
            Log({"Updating & cleaning groups"});
            for (TFaction* faction : *GameSim->Factions) DropEmptyGroups(*faction);

            Log({"Updating Factions & units flags"});
            ForEachRequest([](TFaction& faction, const TFaction& request) { faction.TakeOverOrderSlots(request); });
            for (const TFaction* faction : *GameSim->Factions)
                for (int index = faction->Groups.Count() - 1; index >= 0; --index)
                    BeginGroupTurn(*faction->GetGroup(index));
        }
        GameSim->CalcRegionCommons();
    });
}
