// The first four phases of a turn: the game's factions take over what their request factions ask for. Troops are raised
// and moved in the files of UIntake.h. Two parts of an orders file are vetted beside the rules that they follow: the
// national one in factions/UOrderChecks.cpp, and diplomacy in factions/diplomacy/UDiploOrders.cpp.
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/UOrderChecks.h"
#include "factions/messages/UNews.h"
#include "forces/UWorks.h"
#include "forces/definitions/UUnitDef.h"
#include "forces/groups/UGroup.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/lists/UUIDs.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/ULocalize.h"
#include "game/UGameSim.h"
#include "host/UIntake.h"
#include "host/UPhase.h"
#include "rules/UStrucDef.h"
#include "settings/USettings.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

#include <map>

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

void TakeSettings(const TFaction& faction, TStructure& structure, TStructure& requested) {
    structure.UpdateActiveState(requested.IsActive() ? Activate::Yes : Activate::No);
    const bool hasUpgrade = StrucDefs.TryGet(structure.GetUpgradeDefUID(requested.UpgradeOrder));
    structure.UpgradeOrder = hasUpgrade ? requested.UpgradeOrder : UpgradePath::None;
    structure.SetToBeRazed(requested.IsToBeRazed() && CanTearDown(faction, structure));
}

void StartBuilding(TFaction& faction, TRegion& region, const TStructure& requested) {
    const TStrucDef& def = requested.GetDef();
    faction.RecountStructures();
    const BuildCode refusal = faction.CanBuildStructure(region.UID, def);
    if (refusal != BuildCode{}) {
        const std::string reason = TGameSim::GetStrucBuildCondText(def, region.UID, refusal);
        LogOddity({"Faction", faction.GetName(), "Region", region.GetName(),
                   "Unable to create a structure, error message:", reason});
        return TellOfRefusal(faction, News::BuildingRefused, region.UID, def.Name, reason);
    }
    const TCosts cost = faction.GetStructureCost(def.UID, region.UID, CountNewOne::Yes);
    if (!faction.CanChangeAssets(cost)) {
        const std::string reason = GetLocalString("strNotEnoughAssetStruc");
        THost::Log({"Faction", faction.GetName(), "Region", region.GetName(), reason});
        return TellOfRefusal(faction, News::BuildingRefused, region.UID, def.Name, reason);
    }
    TStructureStruc record = InitStructureStruc(def.UID, faction.UID);
    record.Level = 1;
    record.BuiltPercent = 0;
    auto structure = TStructure::Create(&region.Structures, record);
    structure->UpdateActiveState(Activate::No);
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
                TakeSettings(faction, *known->second, *requested);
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

/// What a force has worked for: an order can give it up, but not bring it about.
struct THeldState {
    explicit THeldState(const TGroup& group)
        : Trenches(group.Entrenchment), OrderUnderWay(GetOrderUnderWay(group)), OrderDays(group.SpecOrderDays),
          IsInside(group.IsSheltered()), CameFrom{group.PrevSubSpace} {}

    /// A new force comes out of others in its region. It is held up as long as they are.
    THeldState(const TFaction& faction, const TGroup& requested)
        : OrderUnderWay(SpecialOrder::Delayed), OrderDays(requested.SpecOrderDays), CameFrom{NoUID} {
        for (const TGroup* other : faction.Regions->At(requested.StartSubSpace).Groups) {
            Trenches = std::max(Trenches, other->Entrenchment);
            IsInside |= other->IsSheltered();
            CameFrom.push_back(other->PrevSubSpace);
        }
    }

    void Bound(TGroup& group) const {
        group.SetEntrenchment(std::min(group.Entrenchment, Trenches));
        if (group.SpecOrderDays != 0) group.SpecOrderDays = GetOrderUnderWay(group) == OrderUnderWay ? OrderDays : 0;
        if (group.IsSheltered()) group.SetInStructure(IsInside || group.HasShelterAtHand());
        if (!CameFrom.Contains(group.PrevSubSpace)) group.PrevSubSpace = CameFrom.front();
    }

    int Trenches = 0, OrderUnderWay, OrderDays;
    bool IsInside = false;
    TIntList CameFrom;
};

/// By the point at which a counter is held. That of one that lies on the border may be this far outside.
bool IsPlaceIn(int regionUID, int x, int y) {
    constexpr int overlap = 300;
    const TRegionDef& region = *RegionDefs.Get(regionUID);
    return x >= region.PolyMinX - overlap && x <= region.PolyMaxX + overlap && y >= region.PolyMinY - overlap &&
           y <= region.PolyMaxY + overlap;
}

/// Everybody has to find a force where it stands.
void KeepInSight(TGroup& group) {
    constexpr int usualPlace = -1;
    if (!IsPlaceIn(group.StartSubSpace, group.StartX, group.StartY)) {
        group.SetStartX(usualPlace);
        group.SetStartY(usualPlace);
    }
    if (!IsPlaceIn(group.EndSubSpace, group.EndX, group.EndY)) group.ResetEndPosition();
}

/// Given twice, an order would outlast its end. One that there is not would never end.
void KeepToButtons(TGroup& group) {
    group.Posture = Clamp(group.Posture, Posture::Offensive, Posture::Passive);
    group.SetROE(Clamp(group.GetROE(), Engagement::AllOut, Engagement::Evasive));
    TIntList orders;
    for (const int order : group.SpecOrders)
        if (order > 0 && order <= SpecialOrder::ShuttleMove) orders.AddUnique(order);
    group.SpecOrders = orders;
}

TGroup* FormGroup(TFaction& faction, TGroup& requested) {
    TGroup* group = faction.CreateGroupFrom(requested.StartSubSpace, requested.StartSubSpace, requested);
    if (!group) return nullptr;
    for (auto field : {&TGroup::MaxUnits, &TGroup::TargetFactionUID, &TGroup::TargetGroupUID, &TGroup::Disengage})
        group->*field = NoUID; // no orders
    return group;
}

/// Gives the game's group for each requested one; those that the player has formed are made now.
std::unordered_map<const TGroup*, TGroup*> MatchGroups(TFaction& faction, const TFaction& request) {
    // All are looked up before the first is made: a new group may get the UID that another has in the file.
    std::unordered_map<const TGroup*, TGroup*> matches;
    for (const TGroup* requested : request.Groups) matches[requested] = faction.GetGroupByUID(requested->UID);

    for (TGroup* requested : request.Groups) {
        TGroup*& group = matches[requested];
        const THeldState held = group ? THeldState(*group) : THeldState(faction, *requested);
        if (!group) group = FormGroup(faction, *requested);
        if (!group) {
            THost::Log(
                {"Faction", faction.GetName(), "Group not found in GameSim", requested->UID, requested->GetName()});
            continue;
        }
        group->TakeOrdersFrom(*requested);
        group->DebugName = requested->DebugName; // troops that land and fleets that join keep a name from a script
        held.Bound(*group);
        KeepToButtons(*group);
        KeepInSight(*group);
    }
    return matches;
}

void TakeGroupOrders(TFaction& faction, TFaction& request) {
    auto partners = PairTransports(request);
    auto matches = MatchGroups(faction, request);

    for (TGroup* requested : request.Groups) {
        TGroup* group = matches[requested];
        requested->Turn.GameGroupUID = group ? group->UID : NoUID;
        if (!group) continue;
        const TGroup* partner = matches[partners[requested]];
        group->LinkedGroupUID = partner ? partner->UID : NoUID;
    }
}

// --- The state in which a turn begins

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
        if (Need(group.pStartRegion(), "region of a group").Contested && !group.IsBeingLoaded()) group.ForceToAttack();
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

    group.KeepFleetName();
    group.ApplyPostureRules();
    group.InitialPosture = group.Posture;
    const bool rested = group.GetCohesionPercent() > RestedPercent && group.GetHitsPercent() > RestedPercent;
    if (group.Sentry == SentryForOneTurn || (group.Sentry == SentryUntilRested && rested)) group.SetSentry(0);
    group.Battle.RetreatChecked = FallsBack(group);
    if (!group.Battle.RetreatChecked) group.RetreatRegion = NoUID;
    group.Battle.Routed = false;
    CheckShelter(group);

    const LinkStatus link = group.GetLinkStatus();
    if (link == LinkStatus::PartnerGone || link == LinkStatus::Idle) group.LinkedGroupUID = NoUID;
    group.CbtToHitCoeff = group.CbtRetPercCoeff = 100;
    group.HideMod = group.AttritionLosses = 0;
}

} // namespace

void TellOfRefusal(const TFaction& faction, const TNewsKind& kind, int region, std::string_view what,
                   std::string_view reason) {
    constexpr int most = 100;
    if (CountWhere(*faction.Events, [&](const TGameEvent& message) { return message.Title == kind.Key; }) < most)
        faction.Events->AddMessage(kind, region, {what, reason});
}

bool THost::CheckStructures() {
    return Phase("CheckStructures", [] {
        ForEachRequest(RaiseRecruits);
        ForEachRequest(TakeStructureOrders);
    });
}

bool THost::CheckRegions() {
    return Phase("CheckRegions", [] {
        // What the scenario gave is no gain, nor what was whole already.
        const bool isFirstTurn = GameSim->CurrentTurn == GameSim->StartTurn;
        for (const TFaction* faction : *GameSim->Factions)
            for (TRegion* region : *faction->Regions) {
                region->ControlBefore = -1;
                if (isFirstTurn || region->Control == 100) region->ControlGained = 0;
            }
    });
}

bool THost::CheckGroups() {
    return Phase("CheckGroups", [&] {
        PendingUnits.Clear();
        for (const TFaction* faction : *GameSim->Factions)
            for (TGroup* group : faction->Groups)
                while (!group->IsEmpty()) {
                    TUnit& unit = *PendingUnits.Add(group->ExtractUnit(*group->GetUnit(group->Count() - 1)));
                    unit.RedeployRegion = NoUID;
                    unit.ParentGroupUID = group->UID; // where it stays if the orders have no place for it
                }
        Log({"Finished limbo'ing units."});
        ForEachRequest(TakeGroupOrders);
    });
}

bool THost::CheckUnits() {
    return Phase("CheckUnits", [&] {
        // Who has headed an army until now. The price of a change is settled once everybody has his new post.
        for (TUnit* unit : PendingUnits)
            unit->SetAppointedLeader(unit->IsGHQUnit() && unit->HasLeader() ? unit->GetLeader()->UID : NoUID);
        const std::vector<int> withNewCommand = MusterUnits(PendingUnits, *RequestFactions);
        {
            ScopedValue frozen(GameSim->Regions->Frozen, true);
            Log({"Updating & cleaning groups"});
            for (TFaction* faction : *GameSim->Factions) DropEmptyGroups(*faction);
            VetCommands(withNewCommand);

            Log({"Updating Factions & units flags"});
            ForEachRequest([](TFaction& faction, const TFaction& request) { faction.TakeOverOrderSlots(request); });
            for (const TFaction* faction : *GameSim->Factions)
                for (int index = faction->Groups.Count() - 1; index >= 0; --index)
                    BeginGroupTurn(*faction->GetGroup(index));
        }
        GameSim->CalcRegionCommons();
    });
}
