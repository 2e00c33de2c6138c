// Harbors under blockade, guns on the shore, fleets that may not stay, and shipping.
#include "factions/diplomacy/UDiploObject.h"
#include "factions/messages/UGameEvent.h"
#include "foundation/UGuard.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/UGroupTests.h"
#include "world/views/URegion.h"

namespace {

bool HasShoreGuns(const TRegion& water, Relation relation, int* strength) {
    if (rulStraitBlockOn && water.GetDef().StraitBlock == 0) return false;
    bool found = false;
    for (const int shore : RegionDefs.GetAdjLandRegionsList(water.UID)) {
        const TRegionCmn& record = GameSim->Regions->GetItem(shore);
        if (record.IsBlocked()) continue;
        if (rulStraitBlockOn && record.GetDef().StraitBlock == 0) break;
        for (const TGroup* group : record.Groups) {
            if (!StandsInRelation(*group, relation, &water.GetFaction()) || !group->CanBombard()) continue;
            if (group->IsSheltered() && !Contains(RegionDefs.GetAdjWaterRegionsList(shore), water.UID)) continue;
            found = true;
            if (strength) *strength += group->GetStrength();
        }
    }
    return found;
}

/// How the guns on the shores change the count of blockading ships.
int ShoreGunsEffect(const TRegion& water) {
    return (water.HasAlliedBombardAdjacent() ? bloAdjFriendlyFort : 0) +
           (water.HasEnemyBombardAdjacent() ? bloAdjEnemyFort : 0);
}

/// The computer opponent gets a turn to take its ships out of the harbors of a new enemy.
bool HasGrace(const TFaction& faction, const TFaction& enemy) {
    if (rulDiplomacyMode < DiplomacyMode::ByTreaties || !faction.IsComputerPlayer()) return false;
    const TDiploObject* war = faction.GetWarObject(enemy);
    return !war || war->StartTurn >= GameSim->CurrentTurn - 1;
}

bool IsHelpless(const TGroup& fleet) {
    return fleet.HasFixedUnit(0) || std::all_of(fleet.Units.begin(), fleet.Units.end(), [](const TUnit* unit) {
               return unit->GetKind() == ForceKind::Naval && (unit->IsSupportUnit() || unit->HasMarkedElement());
           });
}

/// The group of the region's owner that takes the fleet, if it can be taken.
TGroup* FindCaptor(const TRegion& view, const TGroup& fleet) {
    const TRegionCmn& record = view.GetCmn();
    const TFaction* owner = record.Owner;
    if (!owner || !owner->IsEnemyOf(view.GetFaction()) || HasGrace(view.GetFaction(), *owner) || !IsHelpless(fleet))
        return nullptr;
    return FirstWhere(record.Groups, [&](const TGroup& group) { return group.FactionUID == owner->UID; });
}

void Capture(TGroup& fleet, TGroup& captor) {
    captor.GetFaction()->Events->MakeFleetCapturedEvent(fleet.FactionUID, captor.StartSubSpace);
    fleet.GetFaction()->Events->MakeSurrenderEvent(fleet.GetName(), captor.StartSubSpace);
    for (TSubUnit* element : fleet.RebuildElementList()) element->CapturedFromFactionUID = fleet.FactionUID;
    captor.AddGroup(fleet, FreeEmpty::Yes, TakeOver::Yes);
    if (captor.HasLandAndNavalUnits()) captor.SplitNavFromLand();
}

void Scuttle(TGroup& fleet, const TRegion& view) {
    view.GetFaction().Events->MakeFleetDestroyedEvent(fleet.GetName(), view.UID);
    view.GetFaction().KillGroup(fleet, KillWhen::Always);
}

void PutToSea(TGroup& fleet, const TRegion& view, RegionSpan waters) {
    for (const int water : waters) {
        if (!fleet.CanAllUnitsMove(water, WithPartner::No)) continue;
        view.GetFaction().Regions->At(water).MoveGroupInto(fleet);
        return view.GetFaction().Events->MakeFleetDisplacedEvent(fleet.GetName(), view.UID,
                                                                 {fleet.GetStartRegionName()});
    }
    Scuttle(fleet, view);
}

bool IsInZones(const TRegion& view, TDoubleList TFaction::TTrade::* zones) {
    if (rulCommerceMode == RuleMode::Advanced) return view.GetDef().IsMarket;
    const TFaction& faction = view.GetFaction();
    const TFaction* master = faction.Diplomacy.MasterFaction;
    return (faction.Trade.*zones).HasKey(view.UID) || (master && (master->Trade.*zones).HasKey(view.UID));
}

template <class Value>
int SumOverFleets(const TRegion& view, OnlyInCommerceZone only, Value value) {
    if (only == OnlyInCommerceZone::Yes && !view.IsCommerceZone()) return 0;
    return SumOver(view.Groups, [&](const TGroup& group) { return group.IsNaval() ? value(group) : 0; });
}

} // namespace

bool TRegion::IsPort() const {
    return GameSim->Regions->GetDockableHarbor(GetFaction(), UID);
}

void TRegion::CalcOperatingHarbor() {
    HarborOperating = HarborWithoutWater = false;
    Guarded({"TRegion.CalcOperatingHarbor", Critical}, [&] {
        if (!HasStructures() || !IsPort()) return;
        const std::vector<int> waters = RegionDefs.GetAdjWaterRegionsList(UID);
        HarborWithoutWater = waters.empty();
        if (GameSim->Regions->IsDistantlyBlockaded(UID)) return;
        HarborOperating = std::any_of(waters.begin(), waters.end(), [&](int water) {
            return GameSim->Regions->GetEnemyNavalSurplus(GetFaction().UID, water) + ShoreGunsEffect(List.At(water)) <
                   bloMinSUToBlockade;
        });
    });
}

bool TRegion::HasBlockadedHarbor() const {
    const TStructure* harbor = HarborOperating ? nullptr : FindHarbor();
    return harbor && harbor->IsBuilt();
}

int TRegion::GetBlockadeNeed() const {
    return bloMinSUToBlockade + GameSim->Regions->GetEnemyNavalSurplus(GetFaction().UID, UID) + ShoreGunsEffect(*this);
}

bool TRegion::HasEnemyBombardAdjacent(int* strength) const {
    return HasShoreGuns(*this, Relation::Enemy, strength);
}

bool TRegion::HasAlliedBombardAdjacent(int* strength) const {
    return HasShoreGuns(*this, Relation::Allied, strength);
}

bool TRegion::CheckEjectFleets(AllowCapture capture) {
    const TRegionCmns& records = *GameSim->Regions;
    if (!HasFleet() || !records.HasStructures(UID) || IsPort() || records.HasCanal(UID)) return false;

    const std::vector<int> waters = RegionDefs.GetAdjWaterRegionsList(UID);
    for (TGroup* fleet : LastToFirst(Groups)) {
        if (fleet->Killed || !fleet->IsNaval()) continue;
        if (fleet->IsEmpty()) {
            GetFaction().KillGroup(*fleet, KillWhen::Always);
        } else if (waters.empty()) {
            if (FullDebug)
                LogMsg({"TRegion.CheckEjectFleets", "Faction", GetFaction().GetName(),
                        "Fleet in landlocked region, check region adjacencies in:", UID, Name, fleet->GetName(),
                        "destroyed"});
            Scuttle(*fleet, *this);
        } else if (TGroup* captor = capture == AllowCapture::Yes ? FindCaptor(*this, *fleet) : nullptr) {
            Capture(*fleet, *captor);
        } else {
            PutToSea(*fleet, *this, waters);
        }
    }
    return true;
}

bool TRegion::IsCommerceZone() const {
    return IsInZones(*this, &TFaction::TTrade::CommerceZones);
}

bool TRegion::IsBlockadeZone() const {
    return IsInZones(*this, &TFaction::TTrade::BlockadeZones);
}

int TRegion::SumTransportCapacity(OnlyInCommerceZone only) const {
    return SumOverFleets(*this, only, [](const TGroup& fleet) { return fleet.GetTransportCapacity(); });
}

int TRegion::SumCommerceShips(OnlyInCommerceZone only) const {
    return SumOverFleets(*this, only,
                         [](const TGroup& fleet) { return fleet.CountElementsWithAttribute(CommerceShipTag); });
}

int TRegion::GetShippingCapacity(OnlyInCommerceZone only) const {
    const int merchants = SumCommerceShips(only);
    return rulSupply <= SupplyMode::Simple ? merchants : std::max(merchants, SumTransportCapacity(only));
}
