// The general supply, ammunition and power that a unit's elements carry and share.
#include "forces/UForceRules.h"

namespace {

int UsagePercent(const TUnit& unit) {
    return unit.GetParentGroup() ? unit.GetParentGroup()->GetSupUsageModifier() : 100;
}

/// Fills each element up to its level, but only when the pool covers all that it lacks.
void TopUp(const TUnit& unit, int type, int& pool, int (TSubUnit::*level)(int) const) {
    for (TSubUnit* element : unit.Elements) {
        const int lacking = (element->*level)(type)-element->Stock(type);
        if (lacking <= 0 || lacking > pool) continue;
        element->Stock(type) += lacking;
        pool -= lacking;
    }
}

} // namespace

bool CheckSupplyType(const char* operation, int type) {
    const bool known = type >= 0 && type < SupplyType::Count;
    if (!known) LogMsg({operation, "Unknown supply type", type}, Error);
    return known;
}

double GetMeal(int ration, int percent) {
    return static_cast<double>(ration) * percent / 100;
}

int TUnit::GetTotalCurrentSupplies(int type) const {
    if (!CheckSupplyType("TUnit.GetTotalCurrentSupplies", type)) return 0;
    return SumOver(Elements, [&](TSubUnit* element) { return element->Stock(type); });
}

int TUnit::GetTotalSuppliesStorage(int type) const {
    if (!CheckSupplyType("TUnit.GetTotalSuppliesStorage", type)) return 0;
    return SumOver(Elements, [&](TSubUnit* element) { return element->GetStore(type); });
}

double TUnit::GetTotalSupUsage(int type) const {
    if (!CheckSupplyType("TUnit.GetTotalSupUsage", type)) return 0;
    return SumOver(Elements, [&](TSubUnit* element) { return element->GetUsage(type); });
}

int TUnit::GetRation(int type) const {
    return Round(GetTotalSupUsage(type) * UsagePercent(*this) / 100);
}

int TUnit::GetSupplyPercent(int type) const {
    if (!CheckSupplyType("TUnit.GetSupplyPercent", type)) return 0;
    const int storage = GetTotalSuppliesStorage(type);
    return storage == 0 ? 100 : Round(GetTotalCurrentSupplies(type) * 100.0 / storage);
}

int TUnit::GetSupExcess(int type, Redistribute first) {
    if (!CheckSupplyType("TUnit.GetSupExcess", type)) return 0;
    if (first == Redistribute::Yes) RedistributeSupplies();
    return GetTotalCurrentSupplies(type) - GetRation(type);
}

int TUnit::GetSupFreeStorage(int type) const {
    if (!CheckSupplyType("TUnit.GetSupFreeStorage", type)) return 0;
    return GetTotalSuppliesStorage(type) - GetTotalCurrentSupplies(type);
}

bool TUnit::IsFullySupplied(int type, Redistribute first) {
    if (!CheckSupplyType("TUnit.IsFullySupplied", type)) return false;
    if (first == Redistribute::Yes) RedistributeSupplies();
    return !AnyWhere(Elements, [&](TSubUnit* element) { return element->Stock(type) < element->GetStore(type); });
}

bool TUnit::HasSupplyExcess() {
    return GetSupExcess(SupplyType::General, Redistribute::Yes) >= 0;
}

bool TUnit::NeedsSupplies() {
    return !IsFullySupplied(SupplyType::General, Redistribute::Yes) ||
           !IsFullySupplied(SupplyType::Ammo, Redistribute::No) ||
           !IsFullySupplied(SupplyType::Power, Redistribute::No);
}

void TUnit::AddSupplies(int type, int amount) {
    if (!CheckSupplyType("TUnit.AddSupplies", type)) return;
    DealInTurn(
        Elements, amount,
        [&](TSubUnit* element) { return std::int64_t{element->GetStore(type)} - element->Stock(type); },
        [&](TSubUnit* element, int points) { element->Stock(type) += points; });
}

void TUnit::RemoveSupplies(int type, int amount) {
    if (!CheckSupplyType("TUnit.RemoveSupplies", type)) return;
    DealInTurn(
        Elements, amount, [&](TSubUnit* element) { return element->Stock(type); },
        [&](TSubUnit* element, int points) { element->Stock(type) -= points; });
}

bool TUnit::UseSupplies(int type, int amount) {
    if (!CheckSupplyType("TUnit.UseSupplies", type) || GetSupExcess(type, Redistribute::Yes) < amount) return false;
    RemoveSupplies(type, amount);
    return true;
}

bool TUnit::ConsumeSupplies(int type, SkipRolls skipRolls) {
    if (!CheckSupplyType("TUnit.ConsumeSupplies", type)) return false;
    RedistributeSupplies();
    const int percent = UsagePercent(*this);
    bool sufficed = true;
    for (TSubUnit* element : Elements) {
        int used = element->GetUsageRounded(type);
        if (type == SupplyType::General) {
            const double meal = GetMeal(used, percent);
            used = skipRolls == SkipRolls::Yes ? Round(meal) : RandomRound(meal);
        }
        int& stock = element->Stock(type);
        sufficed &= stock >= used;
        stock = std::max(0, stock - used);
    }
    return sufficed;
}

void TUnit::RedistributeSupplies() {
    for (int type = 0; type < SupplyType::Count; ++type) RedistributeSupplies(type);
}

void TUnit::RedistributeSupplies(int type) {
    // A single element would only get its own stock back.
    if (Count() < 2) return;
    int pool = 0;
    bool allGive = true;
    for (TSubUnit* element : Elements) {
        const int excess = element->GiveExcess(type);
        pool += excess;
        allGive &= excess > 0;
    }
    if (pool == 0) return;
    if (!allGive) TopUp(*this, type, pool, &TSubUnit::GetUsageRounded); // whoever gives has kept his ration
    TopUp(*this, type, pool, &TSubUnit::GetStore);
    Elements[Count() - 1]->Stock(type) += pool;
}

bool TUnit::IsSupplySource() const {
    const int family = GetUnitFamily();
    return family == Family::Supply || family == Family::TransportShip || (rulGHQActAsSupply && IsGHQUnit()) ||
           (rulHQActAsSupply && IsHQUnit());
}

TDecayProtection TUnit::GetSupplyDecayProtection() const {
    if (!HasAbilityKind(AbilityKind::Hardiness)) return {};
    return DecayProtectionOf(GetApplicableAbilities(AbilityKind::Hardiness));
}
