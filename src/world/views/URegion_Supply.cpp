// What a faction's troops can draw in a region: under simple supply from structures and countryside, else from stocks.
#include "foundation/maths/UNumbers.h"
#include "game/UGameSim.h"
#include "rules/UTerrainDef.h"
#include "settings/USettings.h"
#include "world/UGroupTests.h"
#include "world/views/URegion.h"
#include "world/weather/UWeather.h"

namespace {

constexpr int CountryPercentByTier[] = {50, 100, 200, 300};
/// How much of their usage and want the groups and structures of a region keep back.
constexpr int GroupsReservePercent = 200, StructuresReservePercent = 75;
/// Up to this share of their want, structures call for more.
constexpr int FullStockPercent = 500;
/// As RplMinLevel of a structure.
constexpr int NeverRecovers = 99;
/// Tribes need no structures to recover where they have this much control.
constexpr int TribalRecoveryControl = 25;

int PercentByAILevel(const TFaction& faction) {
    return faction.AILevel == PlayedBy::HardAI ? 120 : faction.AILevel == PlayedBy::VeryHardAI ? 150 : 100;
}

int BonusOfRoads(int level) {
    return level == Transport::MajorRoad ? 3 : level == Transport::Road ? 1 : 0;
}

bool IsCutOff(const TRegion& view) {
    return view.FindCityScape() && !view.CanHandOutSupply();
}

bool HasAccess(const TRegion& view, TRegion::Access access) {
    return access == TRegion::Access::OwnStructures ? view.HasStructures()
                                                    : GameSim->Regions->HasSupplyRight(view.GetFaction(), view.UID);
}

} // namespace

int TRegion::GetAvailableSupply() const {
    if (rulSupply == SupplyMode::Simple) return GetStructureSupply() + GetCountrySupply();
    return rulSupply >= SupplyMode::Stocks && HasStructures() ? GetCmn().SupplyStock : 0;
}

int TRegion::GetStructureSupply() const {
    if (Caches.StructureSupply == NotComputed) Caches.StructureSupply = CalcStructureSupply(EvenIfCutOff::No);
    return Caches.StructureSupply;
}

int TRegion::GetCountrySupply() const {
    if (Caches.CountrySupply == NotComputed) Caches.CountrySupply = GetSupplyLevel();
    return Caches.CountrySupply;
}

int TRegion::CalcStructureSupply(EvenIfCutOff force) const {
    WasBesieged = IsCutOff(*this);
    // A town that is cut off lives on what it has left.
    if (WasBesieged && force == EvenIfCutOff::No) return std::max(0, Caches.StructureSupply);

    int supply = FindCityScape() ? GetCmn().SupplyProd : 0;
    for (const TStructure* structure : Structures)
        if (structure->IsBuilt()) supply += structure->GetSupply() * structure->Level;
    supply = MulDiv(supply, PercentByAILevel(GetFaction()), 100);
    if (Contested) supply = PercentOf(supply, aseProdCoefLocked);
    return std::max(0, supply);
}

int TRegion::GetSupplyLevel() const {
    const TTerrainDef* terrain = GetDef().GetTerrainDef();
    if (!CountrySideSupply || !terrain || IsContested()) return 0;
    const TRegionCmn& record = GetCmn();
    double supply = terrain->GetSupply(GameSim->Weather->GetWeather(UID)) + BonusOfRoads(record.TransportLvl);
    supply = Control * supply / 100 * CountryPercentByTier[record.GetDevelopmentTier()] / 100;
    if (record.IsPillaged()) supply = supply * supPillagedMod / 100;
    if (GameSim->LoyaltyRule && GetLoyalty() <= supLowLoyaltyThresold) supply = supply * supLowLoyaltyCoeff / 100;
    return Round(supply * PercentByAILevel(GetFaction()) / 100);
}

void TRegion::RefreshSupplyCaches() {
    Caches.StructureSupply = CalcStructureSupply(EvenIfCutOff::No);
    Caches.CountrySupply = GetSupplyLevel();
}

bool TRegion::ConsumeSupply(int amount) {
    const int inStructures = GetStructureSupply(), inCountry = GetCountrySupply();
    if (inStructures >= amount) {
        Caches.StructureSupply -= amount;
        return true;
    }
    Caches.CountrySupply = std::max(0, inCountry - amount);
    if (inCountry < amount) Caches.StructureSupply = std::max(0, inStructures + inCountry - amount);
    return false;
}

bool TRegion::CanHandOutSupply() const {
    if (!FindCityScape() || (!HarborOperating && GetOwnerControl() < supMinCtrlForMoving)) return false;
    return !Contested || (HarborOperating && (rulSupply != SupplyMode::Simple || RegionDefs.HasAdjacentSea(UID)));
}

bool TRegion::HasFillAmmoStructure() const {
    return Structures.FindFirst(
        [](const TStructure& structure) { return structure.IsBuilt() && structure.GetDef().FillAmmo; });
}

bool TRegion::CanRecoverKind(int recoveryKind) const {
    if (GetFaction().GetKind() == FactionKind::Tribal && Control >= TribalRecoveryControl) return true;
    return !IsCutOff(*this) && Structures.FindFirst([&](const TStructure& structure) {
        const TStrucDef& def = structure.GetDef();
        return structure.IsBuilt() && def.RecovKind == recoveryKind && def.RplMinLevel != NeverRecovers &&
               structure.Level >= def.RplMinLevel;
    });
}

TCosts TRegion::GetStocks() const {
    if (!HasStructures()) return {};
    const TRegionCmn& record = GetCmn();
    return {.Supply = record.SupplyStock, .Ammo = record.AmmoStock, .Power = record.PowerStock};
}

int TRegion::GetNetStock(int type) const {
    const int stock = HasStructures() ? GetCmn().GetStock(type) : 0;
    return stock - Round(SumGroupsSupplyUsage(type) * (GroupsReservePercent / 100.0)) -
           Round(GameSim->Regions->GetWantCapacity(UID, type) * (StructuresReservePercent / 100.0));
}

bool TRegion::NoNetStockLeft() const {
    return GetNetStock(SupplyType::General) <= 0 && GetNetStock(SupplyType::Ammo) <= 0 &&
           GetNetStock(SupplyType::Power) <= 0;
}

int TRegion::SumNetStocks() const {
    return GetNetStock(SupplyType::General) + GetNetStock(SupplyType::Ammo) + GetNetStock(SupplyType::Power);
}

int TRegion::SumGroupsSupplyUsage(int type) const {
    return SumOver(Groups, [&](const TGroup& group) { return group.GetTotalSupUsage(type); });
}

bool TRegion::StocksBelowNeeds() const {
    int supplyNeed = 0, ammoNeed = 0;
    for (const TStructure* structure : Structures) {
        const TStrucDef& def = structure->GetDef();
        if (structure->Level < def.MinLevelWant || !structure->IsActive()) continue;
        supplyNeed += MulDiv(def.SupplyWant * structure->Level, FullStockPercent, 100);
        ammoNeed += MulDiv(def.AmmoWant * structure->Level, FullStockPercent, 100);
    }
    return GetCmn().SupplyStock < supplyNeed || GetCmn().AmmoStock < ammoNeed;
}

bool TRegion::HasStocks(Access access) const {
    return GameSim->Regions->HasStock(UID) && HasAccess(*this, access);
}

bool TRegion::HasSupplyStock(Access access) const {
    return GetCmn().SupplyStock > 0 && HasAccess(*this, access);
}
