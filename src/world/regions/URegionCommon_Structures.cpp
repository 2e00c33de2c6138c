// Questions about the structures of all factions in a region: whose they are, who may use them, sieges, duplicates.
#include "factions/UFactions.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/UGroupTests.h"
#include "world/views/URegion.h"

namespace {

int LevelOf(const TStructure* structure) {
    return structure ? structure->Level : 0;
}

template <class Test>
bool HasUnfinished(const TRegionCmn& record, Test test) {
    return record.Structures.FindFirst(
        [&](const TStructure& structure) { return structure.BuildDaysLeft > 0 && test(structure); });
}

template <class Test>
bool IsHeldBy(const TRegionCmn& record, TRegionCmns::JudgeBy judge, Test test) {
    if (judge == TRegionCmns::JudgeBy::AnyStructure)
        return record.Structures.FindFirst([&](const TStructure& structure) { return test(*structure.Faction); });
    const TFaction* owner = record.Commons.GetStructureOwner(record.UID);
    return owner && test(*owner);
}

/// The owner of the exclusive structures, while hostile groups meet in the region.
const TFaction* FindThreatenedOwner(const TRegionCmns& records, int region) {
    const TFaction* owner = records.GetStructureOwner(region);
    return owner && records.HasHostileGroups(region) ? owner : nullptr;
}

const TFaction* FindBesiegedOwner(const TRegionCmns& records, int region) {
    const TFaction* owner = FindThreatenedOwner(records, region);
    return owner && owner->Regions->At(region).IsContested() ? owner : nullptr;
}

} // namespace

TStructure* TRegionCmns::GetCityStructure(int region) const {
    return GetItem(region).Structures.FindCity();
}

TStructure* TRegionCmns::GetFortStructure(int region) const {
    return GetItem(region).Structures.FindFort();
}

TStructure* TRegionCmns::GetDepotStructure(int region) const {
    return GetItem(region).Structures.FindDepot();
}

TStructure* TRegionCmns::GetHarborStructure(int region) const {
    return GetItem(region).Structures.FindHarbor();
}

int TRegionCmns::GetCityLevel(int region) const {
    return LevelOf(GetCityStructure(region));
}

int TRegionCmns::GetFortLevel(int region) const {
    return LevelOf(GetFortStructure(region));
}

int TRegionCmns::GetDepotLevel(int region) const {
    return LevelOf(GetDepotStructure(region));
}

int TRegionCmns::GetHarborLevel(int region) const {
    return LevelOf(GetHarborStructure(region));
}

TStructure* TRegionCmns::GetSubKind7Structure(int region) const {
    return GetItem(region).Structures.FindFirst(
        [](const TStructure& structure) { return structure.IsSubKind(StrucSubKind::Railway); });
}

TFaction* TRegionCmns::GetStructureOwner(int region) const {
    TFaction* owner = nullptr;
    for (const TStructure* structure : GetItem(region).Structures)
        if (structure->IsExclusive()) owner = structure->Faction;
    return owner;
}

TStructure* TRegionCmns::GetMainStructure(int region) const {
    const TFaction* owner = GetStructureOwner(region);
    return owner ? owner->Regions->At(region).Structures.GetMainStructure() : nullptr;
}

const std::string& TRegionCmns::GetPlaceName(int region) const {
    const TStructure* main = GetMainStructure(region);
    return main && !main->IsHarbor() ? main->Name : GetItem(region).GetDef().Name;
}

TFaction* TRegionCmns::GetCityOwner(int region) const {
    const TStructure* city = GetCityStructure(region);
    return city ? city->Faction : nullptr;
}

bool TRegionCmns::HasStructures(int region) const {
    return !GetItem(region).Structures.IsEmpty();
}

bool TRegionCmns::HasSpecialStructure(int region) const {
    return GetItem(region).Structures.FindFirst(
        [](const TStructure& structure) { return structure.IsInCityScape() && !structure.IsHarbor(); });
}

int TRegionCmns::CountCityScapeStructures(int region) const {
    return GetItem(region).Structures.CountIf([](const TStructure& structure) { return structure.IsInCityScape(); });
}

int TRegionCmns::CountCountrySideStructures(int region) const {
    return GetItem(region).Structures.CountInCountrySide();
}

bool TRegionCmns::HasCityScapeWork(int region) const {
    return HasUnfinished(GetItem(region), [](const TStructure& structure) {
        return structure.IsInCityScape() && !structure.IsSubKind(StrucSubKind::Railway);
    });
}

bool TRegionCmns::HasSubKindWork(int region, int subKind) const {
    return HasUnfinished(GetItem(region), [&](const TStructure& structure) { return structure.IsSubKind(subKind); });
}

bool TRegionCmns::HasHarborWork(int region) const {
    return HasUnfinished(GetItem(region), [](const TStructure& structure) { return structure.IsHarbor(); });
}

bool TRegionCmns::IsAlliedStructureRegion(int factionUID, int region, JudgeBy judge) const {
    return IsHeldBy(GetItem(region), judge, [&](const TFaction& owner) { return owner.IsAllyOfUID(factionUID); });
}

bool TRegionCmns::IsEnemyStructureRegion(int factionUID, int region, JudgeBy judge) const {
    return IsHeldBy(GetItem(region), judge, [&](const TFaction& owner) { return owner.IsEnemyOfUID(factionUID); });
}

TStructure* TRegionCmns::FindEnemyStructure(int factionUID, int region) const {
    const auto isHostile = [&](const TStructure& structure) { return structure.Faction->IsEnemyOfUID(factionUID); };
    const auto& structures = GetItem(region).Structures;
    // Whoever holds the town defends the works of others with it.
    TStructure* town = structures.FindFirst(
        [&](const TStructure& structure) { return structure.IsExclusive() && isHostile(structure); });
    return town ? town : structures.FindFirst(isHostile);
}

int TRegionCmns::GetEnemyFortLevel(int factionUID, int region) const {
    const TStructure* fort = GetFortStructure(region);
    return fort && fort->Faction->IsEnemyOfUID(factionUID) ? fort->Level : 0;
}

int TRegionCmns::GetEnemyHarborLevel(int factionUID, int region) const {
    if (!FetchOrReport("TRegionCmns.GetEnemyHarborLevel", region) || !RegionDefs.IsLandRegion(region)) return 0;
    const TStructure* harbor = GetHarborStructure(region);
    return harbor && harbor->Faction->IsEnemyOfUID(factionUID) ? harbor->Level : 0;
}

bool TRegionCmns::HasPassageRight(const TFaction& faction, int region) const {
    const TFaction* owner = GetStructureOwner(region);
    return owner && (owner == &faction || faction.HasPassageFrom(*owner));
}

bool TRegionCmns::HasSupplyRight(const TFaction& faction, int region) const {
    const TFaction* owner = GetStructureOwner(region);
    return owner && (owner == &faction || owner->GivesSupplyTo(faction));
}

TStructure* TRegionCmns::GetDockableHarbor(const TFaction& faction, int region) const {
    if (!FetchOrReport("TRegionCmns.GetDockableHarbor", region)) return nullptr;
    TStructure* harbor = GetHarborStructure(region);
    if (!harbor || !harbor->IsBuilt() || !RegionDefs.IsLandRegion(region)) return nullptr;
    const TFaction& owner = *harbor->Faction;
    return &owner == &faction || owner.GivesPassageTo(faction) || owner.GivesSupplyTo(faction) ? harbor : nullptr;
}

bool TRegionCmns::HasCanal(int region) const {
    return RegionDefs.IsLandRegion(region) && HasStructureAttribute(region, "*Is_Canal*");
}

TSiegeParties TRegionCmns::GetSiegeParties(int region) const {
    const TFaction* owner = FindThreatenedOwner(*this, region);
    if (!owner) return {};
    TSiegeParties parties;
    for (TGroup* group : GetItem(region).Groups) {
        // Behind walls the passive count too: they keep the place.
        if (!group->IsLand() || group->IsLeadersOnly() || (IsPassive(*group) && !group->IsSheltered())) continue;
        if (owner->IsAllyOfUID(group->FactionUID)) {
            if (!group->IsSheltered()) return {};
            parties.Defenders.push_back(group);
        } else if (owner->IsEnemyOfUID(group->FactionUID) && !group->IsMoving()) {
            parties.Besiegers.push_back(group);
        }
    }
    return parties.Besiegers.empty() || parties.Defenders.empty() ? TSiegeParties() : parties;
}

SiegeState TRegionCmns::GetSiegeState(int region) const {
    const TStructure* main = FindBesiegedOwner(*this, region) ? GetMainStructure(region) : nullptr;
    if (!main) return SiegeState::None;
    if (main->IsFullyBreached()) return SiegeState::Breached;
    return main->Breaches > 0 ? SiegeState::PartlyBreached : SiegeState::Besieged;
}

bool TRegionCmns::IsEnemyBesieged(const TFaction& faction, int region) const {
    return faction.IsEnemyOf(FindBesiegedOwner(*this, region));
}

bool TRegionCmns::IsAllyBesieged(const TFaction& faction, int region) const {
    return faction.IsAllyOf(FindBesiegedOwner(*this, region));
}

int TRegionCmns::GetStructureAttribute(int region, std::string_view name, const TFaction* faction,
                                       Relation relation) const {
    int sum = 0;
    for (const TStructure* structure : GetItem(region).Structures)
        if (const int value = structure->GetAttributeValue(name);
            value != 0 && StandsInRelation(*structure->Faction, relation, faction))
            sum += value;
    return sum;
}

bool TRegionCmns::HasStructureAttribute(int region, std::string_view name, const TFaction* faction,
                                        Relation relation) const {
    return GetStructureAttribute(region, name, faction, relation) > 0;
}

int TRegionCmns::GetStructureAttributeInRange(int region, std::string_view name, const TFaction* faction,
                                              Relation relation, int range) const {
    int sum = 0;
    for (const int near : RegionDefs.GetRegionsList(region, range))
        sum += GetStructureAttribute(near, name, faction, relation);
    return sum;
}

void TRegionCmns::UnshelterIfNoCityScape(int region) {
    if (HasSpecialStructure(region)) return;
    for (TGroup* group : GetItem(region).Groups) group->SetInStructure(false);
}

bool TRegionCmns::UnshelterGroups(TFaction& faction, int region, WithPassageGranters others) {
    bool anyLeft = faction.Regions->At(region).UnshelterGroups();
    if (others == WithPassageGranters::No) return anyLeft;
    faction.UpdateRightsCaches();
    for (const int granterUID : std::vector(faction.Diplomacy.PassageFrom))
        if (const TFaction* granter = GameSim->Factions->GetFactionByUID(granterUID))
            anyLeft = granter->Regions->At(region).UnshelterGroups() || anyLeft;
    return anyLeft;
}

bool TRegionCmns::StrucHasDuplicate(int region, const TStructure& structure) const {
    constexpr const char* Operation = "TRegionCmns.StrucHasDuplicate";
    const TStrucDef& added = structure.GetDef();
    return GetItem(region).Structures.FindFirst([&](const TStructure& other) {
        if (&other == &structure) return false;
        if (!added.IsExclusive) return other.DefUID == structure.DefUID && other.FactionUID == structure.FactionUID;

        const TStrucDef& existing = other.GetDef();
        if (existing.Family > 0 ? existing.Family != added.Family : existing.Kind != added.Kind) return false;
        if (existing.Family > 0)
            LogMsg({Operation, "Families (existing, added):", existing.Family, added.Family});
        else
            LogMsg({Operation, "Kinds (existing, added):", existing.Kind, added.Kind});
        return true;
    });
}

bool TRegionCmns::HasSimilarStructure(int region, const TStrucDef& def) const {
    return GetItem(region).Structures.FindFirst([&](const TStructure& other) {
        const TStrucDef& existing = other.GetDef();
        if (!def.IsExclusive) return existing.UID == def.UID;
        return existing.Kind == def.Kind || (existing.Family > 0 && existing.Family == def.Family);
    });
}

TStructure* TRegionCmns::FindSimilarStructure(int region, const TStrucDef& def, const TStructure* except) const {
    // Family 0 is none: a town and a fort that both lack one are not alike for that.
    const bool byFamily = rulEconomyMode == RuleMode::Advanced && def.Family > 0;
    return GetItem(region).Structures.FindFirst([&](const TStructure& other) {
        return &other != except && (byFamily ? other.GetDef().Family == def.Family : other.GetKind() == def.Kind);
    });
}

TStructure* TRegionCmns::FindSameDefStructure(int region, int defUID, const TStructure* except) const {
    return GetItem(region).Structures.FindFirst(
        [&](const TStructure& other) { return &other != except && other.DefUID == defUID; });
}
