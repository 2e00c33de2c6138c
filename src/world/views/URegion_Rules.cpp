// Groups arriving in a region, what a faction sees there, whether it is contested, and what decisions do to groups.
#include "factions/UFactions.h"
#include "factions/colonies/UColonialModule.h"
#include "foundation/UGuard.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/UGroupTests.h"
#include "world/views/URegion.h"

namespace {

/// What a faction sees without troops where it has the majority of control or loyalty.
constexpr int BaseDetection = 2, Majority = 51;
/// As a change of a combat coefficient: none.
constexpr int NoChange = 100;

/// Line troops that are ready to fight on this ground.
bool HoldsTheField(const TGroup& group, int region) {
    return !IsPassive(group) && group.GetKind() == RegionDefs.GetForceKind(region) && group.CountLineUnits() > 0;
}

int AddToHiding(const TListGroups& groups, int amount, int forScouts) {
    int changed = 0;
    for (TGroup* group : groups) {
        const int change = forScouts != 0 && group->HasOnlyFamilySetB() ? forScouts : amount;
        group->HideMod += change;
        changed += change != 0;
    }
    return changed;
}

int AddToCoefficient(const TListGroups& groups, int TGroup::* coefficient, int amount) {
    if (amount == NoChange) return 0;
    for (TGroup* group : groups) group->*coefficient = std::max(0, group->*coefficient + amount);
    return CountOf(groups);
}

TListGroups EnemyGroupsIn(const TRegion& view) {
    return GameSim->Regions->GetGroupsInRange(view.UID, AnyKind, Relation::Enemy, &view.GetFaction(), 0);
}

} // namespace

bool TRegion::SetGroupHome(TGroup& group) {
    auto refuse = [&](const char* reason, int value) {
        LogMsg({"TRegion.SetGroupHome", "Group (UID, Name):", UID, Name, reason, value}, Critical);
        return false;
    };
    return Guarded("TRegion.SetGroupHome", false, [&] {
        if (group.StartGameSpace != MainMapUID)
            return refuse("Can only handle main map as of now, GameSpace UID:", group.StartGameSpace);
        const TFaction* faction = group.GetFaction();
        if (!faction) return refuse("can't find parent faction", group.FactionUID);
        TRegion* origin = faction->Regions->Find(group.StartSubSpace);
        if (!origin) return refuse("can't find current region", group.FactionUID);

        origin->DetachGroup(group);
        {
            const ScopedValue placing(group.PositionChangeAllowed, true);
            const TPoint place = group.EndSubSpace == UID ? TPoint{group.EndX, group.EndY}
                                                          : GameSim->GetCoo(faction, UID, group.GetKind());
            group.PrevSubSpace = group.StartSubSpace;
            group.SetStartSubSpace(UID);
            group.SetStartX(place.X);
            group.SetStartY(place.Y);
        }
        // Whichever faction's view is asked, a group stands in that of its own.
        faction->Regions->At(UID).AttachGroup(group);
        group.TrimPath();
        group.ResetCaches();
        group.Update(UpdateLevel::Full);
        // What it waited for was in the region that it has left. A reserve comes back to it.
        if (group.Reserve.OriginRegion == NoUID) group.SpecOrderDays = 0;
        return true;
    });
}

void TRegion::MoveGroupInto(TGroup& group, RefreshRecords refresh) {
    const int origin = group.StartSubSpace;
    const TPoint place = GameSim->GetCoo(group.GetFaction(), UID, group.GetKind());
    group.SetDestination(UID);
    group.SetEndX(place.X);
    group.SetEndY(place.Y);
    group.Path.Clear();
    SetGroupHome(group);
    group.PrevSubSpace = NoUID;
    group.SetEntrenchment(0);
    group.SetInStructure(false);
    group.ResetUnitsMoveProgress(); // it would go on with a march that it began elsewhere
    if (refresh == RefreshRecords::No) return;
    GameSim->Regions->Update(origin);
    GameSim->Regions->Update(UID);
}

bool TRegion::UnshelterGroups() {
    bool anyLeft = false;
    for (TGroup* group : TListGroups(Groups)) {
        if (!group->IsSheltered()) continue;
        anyLeft = true;
        group->SetInStructure(false);
        group->SetEntrenchment(0);
        group->SetSpecOrder(SpecialOrder::Sortie, false);
    }
    CheckEjectFleets(AllowCapture::Yes);
    return anyLeft;
}

int TRegion::GetDetectValue(int kind, WithIntel intel) const {
    if (kind != ForceKind::Land && kind != ForceKind::Naval) {
        LogMsg({"TRegion.GetDetectValue", "The fonction only handle Land and Sea groups."}, Error);
        return 0;
    }
    const bool onLand = kind == ForceKind::Land;
    const bool hasEyes = Control >= Majority || (GameSim->LoyaltyRule && GetLoyalty() >= Majority);
    int detection = onLand && hasEyes ? BaseDetection : 0;
    for (const TGroup* group : Groups)
        detection = std::max(detection, onLand ? group->GetDetectLand() : group->GetDetectSea());

    if (intel == WithIntel::Yes)
        for (const int giverUID : GetFaction().Diplomacy.IntelFrom) {
            const TFaction* giver = GameSim->Factions->GetFactionByUID(giverUID);
            if (const TRegion* view = giver ? giver->Regions->Find(UID) : nullptr)
                detection = std::max(detection, view->GetDetectValue(kind, WithIntel::No));
        }
    return detection;
}

bool TRegion::HasNoNeighbourhoodValue(int kind) const {
    return GameSim->Regions->GetNeighbourhoodValue(UID, GetFaction(), kind) == 0;
}

bool TRegion::HasWonWhole() const {
    constexpr int whole = 100, slight = 4;
    // A garrison's share alone is no victory.
    if (Control != whole || ControlGained <= std::max(slight, ctlContested)) return false;
    // During the month the shares can add up to more; at its end they are scaled.
    return GameSim->Regions->GetControlList(UID).Total <= whole;
}

bool TRegion::IsContested(TContestRules rules) const {
    const TRegionCmn& record = GetCmn();
    if (record.Groups.empty()) return false;
    const TFaction& faction = GetFaction();
    auto keepsOpen = [&](const TGroup& group) { return !group.IsSheltered() && HoldsTheField(group, UID); };
    auto contests = [&](const TGroup& group) {
        const TFaction* other = group.GetFaction();
        const bool isFoe = rules.DeclaredWars ? faction.IsFoeAtSea(other) : faction.IsAtWarWith(other);
        return isFoe && HoldsTheField(group, UID);
    };
    if (!rules.IgnoreOwnGroups && AnyWhere(Groups, keepsOpen)) return false;
    if (AnyWhere(record.Groups, contests)) return true;

    // Any friends keep it open, also those at rest: without troops of anybody it is open too.
    return rules.LowLoyaltyCounts && GameSim->LoyaltyRule && RegionDefs.IsLandRegion(UID) &&
           GetLoyalty() < popLoyaltyStratControl &&
           record.Commons.GetFriendlyGroupsNb(AnyKind, faction.UID, Tally::Wholes, 0, UID) == 0;
}

void TRegion::UpdateContested() {
    Contested = HasStructures() && IsContested();
}

int TRegion::GetOwnerControl() const {
    return GameSim->Regions->GetAlliedControl(GetFaction(), UID);
}

bool TRegion::CanUseRailMove() const {
    return GetCmn().HasRailway() && GetOwnerControl() >= trsMinCtrlForRailMv;
}

TRegion* TRegion::FindNearestFreeRegion(int kind, RegionSpan regions) const {
    const bool forFleet = kind == ForceKind::Naval;
    if (forFleet && !RegionDefs.HasAdjacentSea(UID)) return nullptr;
    TRegion* nearest = nullptr;
    for (const int region : regions) {
        TRegion* view = List.Find(region);
        if (!view || (forFleet && !view->HarborOperating) || view->GetCmn().IsBlocked() || view->IsContested())
            continue;
        if (!nearest || RegionDefs.GetDistance(UID, region) <= RegionDefs.GetDistance(UID, nearest->UID))
            nearest = view;
    }
    return nearest;
}

bool TRegion::IsObjectiveRegion() const {
    return GetFaction().IsObjectiveRegion(UID);
}

bool TRegion::IsKeyRegion() const {
    return GetFaction().Victory.KeyRegions.HasKey(UID);
}

int TRegion::GetRevoltRisk() const {
    return GameSim->Colonies->GetRevoltRisk(UID);
}

int TRegion::AddToGroupsValue1(int amount, int forScouts) {
    return AddToHiding(Groups, amount, forScouts);
}

int TRegion::AddToGroupsValue2(int amount) {
    return AddToCoefficient(Groups, &TGroup::CbtToHitCoeff, amount);
}

int TRegion::AddToGroupsValue3(int amount) {
    return AddToCoefficient(Groups, &TGroup::CbtRetPercCoeff, amount);
}

int TRegion::AddToEnemyHiding(int amount, int forScouts) {
    return AddToHiding(EnemyGroupsIn(*this), amount, forScouts);
}

int TRegion::AddToEnemyHitChance(int amount) {
    return AddToCoefficient(EnemyGroupsIn(*this), &TGroup::CbtToHitCoeff, amount);
}

int TRegion::AddToEnemyRetreatChance(int amount) {
    return AddToCoefficient(EnemyGroupsIn(*this), &TGroup::CbtRetPercCoeff, amount);
}
