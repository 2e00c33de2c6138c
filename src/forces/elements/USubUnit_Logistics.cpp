// An element's stores and usage, its price and upgrades, and the figures and picture that players see of it.
#include "forces/UForceRules.h"
#include "game/UGameSim.h"

namespace {

/// A leader who heads a GHQ or HQ stack has a train of his own.
int StoreOf(const TSubUnit& element, int store, int ghqBonus, int hqBonus, int modifier) {
    if (!element.GetFaction()) return store;
    if (element.IsLeader()) {
        if (ghqBonus > 0 && element.IsGHQCommander()) store += ghqBonus;
        if (hqBonus > 0 && element.IsHQCommander()) store += hqBonus;
    }
    return std::max(0, element.WithPercentModifier(store, modifier));
}

double Autonomy(int store, double usage) {
    return store / std::max(usage, 0.1);
}

/// Blurred a little, but the same all through a turn.
int ShownCount(const TSubUnit& element, int perHit) {
    if (perHit < 2) return perHit == 1 ? element.Hits : 0;
    LcgSeed = static_cast<int>((std::int64_t{GameSim ? GameSim->CurrentTurn : 0} + element.UID) * 10);
    const int full = MulDiv(element.Hits, perHit, 1);
    return std::max(perHit / 20 + 1, full - LcgRandom(full) / 20);
}

int ShownMaximum(const TSubUnit& element, int perHit) {
    return std::max(ShownCount(element, perHit), element.MaxHits() * perHit);
}

void FinishModelChange(TSubUnit& element, RenameElement rename) {
    if (rename == RenameElement::Yes) element.Name = element.GetModel().Name;
    element.RebuildAbilities();
}

} // namespace

int TSubUnit::SupplyStore() const {
    return StoreOf(*this, GetModel().SupplyStore, supGHQLeaderGenBonus, supHQLeaderGenBonus, Modifier::SupplyStore);
}

int TSubUnit::AmmoStore() const {
    return StoreOf(*this, GetModel().AmmoStore, supGHQLeaderAmmoBonus, supHQLeaderAmmoBonus, Modifier::AmmoStore);
}

int TSubUnit::PowerStore() const {
    return StoreOf(*this, GetModel().PowerStore, supGHQLeaderPowerBonus, supHQLeaderPowerBonus, Modifier::PowerStore);
}

double TSubUnit::GetSupplyUsage() const {
    double usage = GetModel().SupplyUsage;
    if (GetGroup()) {
        const int led = GetCicBonus(CicSlot::SupplyUsage + (GetKind() == ForceKind::Naval));
        usage = usage * (led + 100) * (GetModifier(Modifier::SupplyUsage) + 100) / 10000;
        usage = usage * GameSim->SupplyConsumptionMod / 100;
    }
    return std::max(0.0, usage);
}

double TSubUnit::GetAmmoUsage() const {
    if (rulSupply == SupplyMode::None) return 0; // nobody would ever bring any more
    return std::max(0.0, GetModel().AmmoUsage * (GetModifier(Modifier::AmmoUsage) + 100.0) / 100);
}

int TSubUnit::GetSupplyUsageRounded() const {
    return Round(GetSupplyUsage());
}

int TSubUnit::GetAmmoUsageRounded() const {
    return Round(GetAmmoUsage());
}

int TSubUnit::GetStore(int type) const {
    return type == SupplyType::General ? SupplyStore() : type == SupplyType::Ammo ? AmmoStore() : PowerStore();
}

double TSubUnit::GetUsage(int type) const {
    return type == SupplyType::General ? GetSupplyUsage() : type == SupplyType::Ammo ? GetAmmoUsage() : GetPowerUsage();
}

int TSubUnit::GetUsageRounded(int type) const {
    return Round(GetUsage(type));
}

double TSubUnit::GetSupplyAutonomy() const {
    return Autonomy(SupplyStore(), GetSupplyUsage());
}

double TSubUnit::GetAmmoAutonomy() const {
    return Autonomy(AmmoStore(), GetAmmoUsage());
}

int TSubUnit::GiveExcess(int type) {
    if (!CheckSupplyType("TSubUnit.GiveExcess", type)) return 0;
    if (Stock(type) <= 0) return 0;
    const int excess = std::max(0, Stock(type) - GetUsageRounded(type));
    Stock(type) -= excess;
    return excess;
}

int TSubUnit::GetSupHitPen() const {
    return GetModel().SupHitPen;
}

int TSubUnit::GetSupMovePen() const {
    return GetModel().SupMovePen;
}

int TSubUnit::GetSupCbtPen() const {
    return GetModel().SupCbtPen;
}

double TSubUnit::GetPowerMissing() const {
    const int store = GetModel().PowerStore;
    return store > 0 ? store - SupplyPower : 0;
}

void TSubUnit::ConsumePower() {
    const TModel& model = GetModel();
    if (model.PowerStore > 0) SupplyPower = std::max(0, SupplyPower - model.PowerUsage);
}

void TSubUnit::RefillPower() {
    if (const int store = GetModel().PowerStore; store > 0) SupplyPower = std::max(SupplyPower, store);
}

TCosts TSubUnit::GetCosts() const {
    const TFaction* faction = GetFaction();
    return faction ? faction->GetModelCost(GetModel()) : GetModel().Cost;
}

double TSubUnit::GetBuildRate() const {
    if (const int rate = GetModel().RateOverride) return rate;
    return DaysPerTurn * 100.0 / std::max(1, GetCosts().Days);
}

void TSubUnit::ChangeModelType(int modelUID, RenameElement rename) {
    if (!Models.TryGet(modelUID)) {
        LogMsg({"TSubUnit.ChangeModelType", "Erroneous model type when altering SubUnit", UID, GetName(),
                "parameter:", modelUID},
               Error);
        return;
    }
    SetModelUID(modelUID);
    FinishModelChange(*this, rename);
}

void TSubUnit::DoTechUpgradeUntilNotObsolete(RenameElement rename) {
    const TFaction* faction = GetFaction();
    if (!faction) {
        LogMsg({"TSubUnit.DoTechUpgradeUntilNotObsolete", "No parent faction when altering SubUnit", UID, GetName()},
               Error);
        return;
    }
    if (const TModel* next = Models.TryGet(GetModel().TechUpg)) SetModelUID(next->UID);
    SetModelUID(faction->GetUpgradedModel(GetModel()).UID);
    FinishModelChange(*this, rename);
}

const std::string& TSubUnit::GetNationTag(NationTagAs form) const {
    const std::string& tag = GetModel().NationTag;
    const TFaction* faction = form == NationTagAs::Resolved && tag == FactionTag::Common ? GetFaction() : nullptr;
    return faction ? faction->GetTag() : tag;
}

std::string GetGeneralSymbol(bool landLeader, int rank) {
    return Concat(landLeader ? "symbol_general_" : "symbol_admiral_", rank >= 2 && rank <= 5 ? rank : 1, ".png");
}

std::string TSubUnit::GetCounterImage() const {
    if (pUnit && GetSubType() == SubType::Militia && pUnit->GetSubType() == SubType::Militia)
        if (const TUnitDef& def = pUnit->GetUnitDef(); def.AutoRaise != -1 && !def.SymbolID.empty())
            return def.SymbolID;
    return Promotions != 0 ? GetGeneralSymbol(IsLandLeader(), GetLeaderRank()) : GetModel().ImageID;
}

int TSubUnit::GetMenCount() const {
    return ShownCount(*this, GetModel().MenPerHit);
}

int TSubUnit::GetMaxMenCount() const {
    return ShownMaximum(*this, GetModel().MenPerHit);
}

int TSubUnit::GetGunsCount() const {
    return ShownCount(*this, GetModel().GunsPerHit);
}

int TSubUnit::GetMaxGunsCount() const {
    return ShownMaximum(*this, GetModel().GunsPerHit);
}

int TSubUnit::GetHorsesCount() const {
    return ShownCount(*this, GetModel().HorsesPerHit);
}

int TSubUnit::GetMaxHorsesCount() const {
    return ShownMaximum(*this, GetModel().HorsesPerHit);
}

int TSubUnit::GetPlanesCount() const {
    return ShownCount(*this, GetModel().PlanesPerHit);
}

int TSubUnit::GetMaxPlanesCount() const {
    return ShownMaximum(*this, GetModel().PlanesPerHit);
}

int TSubUnit::GetArmouredCount() const {
    return ShownCount(*this, GetModel().ArmouredPerHit);
}

int TSubUnit::GetMaxArmouredCount() const {
    return ShownMaximum(*this, GetModel().ArmouredPerHit);
}

int TSubUnit::GetVehiclesCount() const {
    return ShownCount(*this, GetModel().VehiclesPerHit);
}

int TSubUnit::GetMaxVehiclesCount() const {
    return ShownMaximum(*this, GetModel().VehiclesPerHit);
}

int TSubUnit::GetShipCount() const {
    const int hitsPerShip = GetModel().HitsPerShip;
    return hitsPerShip == 0 ? 0 : std::max(1, Round(static_cast<double>(Hits) / hitsPerShip));
}

int TSubUnit::GetMaxShipCount() const {
    return GetModel().GetShips();
}
