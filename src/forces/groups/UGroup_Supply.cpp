// The supplies that a group carries: sharing, decay, totals and transfers; and what weather and hazards do to it.
#include "forces/groups/UGroup_Common.h"
#include "foundation/maths/URepeats.h"
#include "game/UGameSim.h"
#include "world/map/UArea.h"
#include "world/weather/UMapAlea.h"

namespace {

constexpr int AllTypes[] = {SupplyType::General, SupplyType::Ammo, SupplyType::Power};

void Hand(TUnit& unit, int type, int amount, int& pool) {
    unit.GetSubUnit(0)->Stock(type) += amount;
    unit.RedistributeSupplies(type);
    pool -= amount;
}

/// Offers the pool to the units, pass after pass, until nobody takes anything.
template <class Wanted>
void DealOut(const std::vector<TUnit*>& units, int type, int& pool, Wanted wanted) {
    for (bool taken = true; taken && pool > 0;) {
        taken = false;
        for (TUnit* unit : units) {
            const int amount = pool > 0 ? wanted(*unit) : 0;
            if (amount <= 0) continue;
            Hand(*unit, type, amount, pool);
            taken = true;
        }
    }
}

/// First everybody gets a turn's usage; then the troops fill up, then the wagons, and last the ships.
void ShareType(const TGroup& group, int type) {
    int pool = SumOver(group.Elements(), [&](TSubUnit& element) { return element.GiveExcess(type); });
    if (pool == 0) return;

    const std::vector<TUnit*> units = group.Units.Snapshot();
    DealOut(type == SupplyType::General ? LastToFirst(units) : units, type, pool, [&](TUnit& unit) {
        const int deficit = -unit.GetSupExcess(type, Redistribute::Yes);
        return deficit <= pool ? deficit : 0;
    });

    const auto room = [&](const TUnit& unit) { return std::min(unit.GetSupFreeStorage(type), pool); };
    DealOut(units, type, pool, [&](TUnit& unit) {
        return unit.GetSubType() == SubType::Supply || unit.GetSubType() == SubType::Ship ? 0 : room(unit);
    });
    DealOut(units, type, pool, [&](TUnit& unit) { return unit.GetKind() == ForceKind::Naval ? 0 : room(unit); });
    DealOut(units, type, pool, room);
    units.back()->GetSubUnit(0)->Stock(type) += pool;
}

int DecayElement(TSubUnit& element, int chance, int groupProtection) {
    int lost = 0;
    for (int points = Repeats(element.SupplyGen); points > 0; --points) {
        if (Dice(100) > chance || Dice(100) <= groupProtection) continue;
        const TUnit& unit = *element.GetUnit();
        const TDecayProtection protection = unit.GetSupplyDecayProtection();
        if (Dice(100) <= protection.Percent) continue;
        if (unit.GetTotalCurrentSupplies(SupplyType::General) < protection.SafeAmount) break;
        if (Dice(100) <= element.GetAttributeValue("*SupplyDecayProtect*")) continue;
        --element.SupplyGen;
        ++lost;
    }
    return lost;
}

template <class Value>
int SumOverSources(const TGroup& group, Value value) {
    return SumOver(group.Units, [&](TUnit& unit) { return unit.IsSupplySource() ? value(unit) : 0; });
}

/// What one unit can take or give, and what it is to.
struct TPortion {
    TUnit* Unit;
    int Limit;
    int Amount = 0;
};

template <class Limit>
std::vector<TPortion> ListPortions(const TGroup& group, SourcesOnly sources, Limit limit) {
    std::vector<TPortion> portions;
    for (TUnit* unit : group.Units)
        if (sources == SourcesOnly::No || unit->IsSupplySource())
            if (const int most = limit(*unit); most > 0) portions.push_back({unit, most});
    return portions;
}

std::vector<TPortion> ListRoom(const TGroup& group, int type, SourcesOnly sources) {
    return ListPortions(group, sources, [&](TUnit& unit) {
        unit.RedistributeSupplies();
        return unit.GetSupFreeStorage(type);
    });
}

std::vector<TPortion> ListStocks(const TGroup& group, int type, SourcesOnly sources) {
    return ListPortions(group, sources, [&](TUnit& unit) { return unit.GetTotalCurrentSupplies(type); });
}

/// Gives the points that are left.
int SpreadEvenly(std::vector<TPortion>& portions, int points) {
    return DealInTurn(
        portions, points, [](const TPortion& portion) { return portion.Limit - portion.Amount; },
        [](TPortion& portion, int share) { portion.Amount += share; });
}

/// Each to its limit before the next. Gives the points placed.
int FillInOrder(std::vector<TPortion>& portions, int points) {
    int placed = 0;
    for (TPortion& portion : portions) {
        portion.Amount = Clamp(points - placed, 0, portion.Limit);
        placed += portion.Amount;
    }
    return placed;
}

void Give(const std::vector<TPortion>& portions, int type) {
    for (const TPortion& portion : portions)
        if (portion.Amount > 0) portion.Unit->AddSupplies(type, portion.Amount);
}

void Take(const std::vector<TPortion>& portions, int type) {
    for (const TPortion& portion : portions)
        if (portion.Amount > 0) portion.Unit->RemoveSupplies(type, portion.Amount);
}

} // namespace

// --- Sharing and decay

SupplyState TGroup::GetSupplyState() const {
    const int supplied = CountWhere(Units, &TUnit::IsSupplied);
    if (supplied == 0) return SupplyState::Unsupplied;
    return supplied == Count() ? SupplyState::AllSupplied : SupplyState::PartlySupplied;
}

void TGroup::ShareSupply() {
    for (TUnit* unit : Units) {
        if (unit->Count() == 0) {
            LogMsg({"TGroup.ShareSupply", "This unit", unit->UID, unit->GetDisplayName(), "has no sub units",
                    "no supply sharing done for group", GetName()},
                   Error);
            return;
        }
        unit->RedistributeSupplies();
    }
    for (int type : AllTypes) ShareType(*this, type);
}

int TGroup::ApplySupplyDecay(int chance, int type) {
    if (type != SupplyType::General) {
        LogMsg({"TGroup.ApplySupplyDecay", "Only general supply is handled for now."}, Error);
        return 0;
    }
    const int protection = GetSupplyDecayProtection();
    int lost = 0;
    bool first = true; // its supplies never decay
    for (TSubUnit* element : Elements())
        if (!std::exchange(first, false)) lost += DecayElement(*element, chance, protection);
    return lost;
}

// --- Abilities

int TGroup::GetSupUsageModifier() const {
    if (!HasEntriesAt(AbilityKind::SupplyUsage)) return 100;
    return std::max(0, 100 + SumOver(GetGroupAbilities(AbilityKind::SupplyUsage), [](const TAbiSubU& ability) {
                           return ability.Def->GetParam(SupplyUsageParam::Change);
                       }));
}

int TGroup::GetSupUsageFactor() const {
    double factor = 100;
    for (const TAbiSubU* ability : GetGroupAbilities(AbilityKind::SupplyUsage))
        if (const int percent = ability->Def->GetParam(SupplyUsageParam::Factor); percent != 0)
            factor = factor * percent / 100;
    return Round(factor);
}

int TGroup::GetHarshWeatherProtection() const {
    const int harshness = HarshnessOfRegion(StartSubSpace);
    if (harshness == Harshness::None || !HasEntriesAt(AbilityKind::Hardiness)) return 0;
    return WeatherLossChange(GetGroupAbilities(AbilityKind::Hardiness), harshness);
}

int TGroup::GetSupplyDecayProtection() const {
    return DecayProtectionOf(GetGroupAbilities(AbilityKind::Hardiness)).Percent;
}

// --- Totals

int TGroup::GetTotalCurrentSupplies(int type) const {
    return SumOver(Units, [&](const TUnit& unit) { return unit.GetTotalCurrentSupplies(type); });
}

int TGroup::GetTotalSupUsage(int type) const {
    const double raw = SumOver(Units, [&](const TUnit& unit) { return unit.GetTotalSupUsage(type); });
    return Round(GetSupUsageModifier() * raw / 100);
}

int TGroup::GetTotalSuppliesStorage(int type) const {
    return SumOver(Units, [&](const TUnit& unit) { return unit.GetTotalSuppliesStorage(type); });
}

int TGroup::GetSupplyPercent(int type) const {
    const int storage = GetTotalSuppliesStorage(type);
    // Who has no use for it never lacks it.
    return storage <= 0 ? 100 : std::min(Round(100.0 * GetTotalCurrentSupplies(type) / storage), 100);
}

double TGroup::GetSupplyDays(int type) const {
    const int usage = GetTotalSupUsage(type);
    return usage > 0 ? static_cast<double>(GetTotalCurrentSupplies(type)) / usage : EndlessSupplyDays;
}

double TGroup::GetLowestSupplyDays() const {
    return std::min(
        {GetSupplyDays(SupplyType::General), GetSupplyDays(SupplyType::Ammo), GetSupplyDays(SupplyType::Power)});
}

int TGroup::CountSupplyUsingUnits() const {
    return CountWhere(Units, [](const TUnit& unit) { return unit.GetTotalSupUsage(SupplyType::General) > 0; });
}

bool TGroup::HasFreeStorage(int type) const {
    return GetTotalSuppliesStorage(type) > GetTotalCurrentSupplies(type);
}

// --- Its supply sources

int TGroup::GetSourceCurrentSupplies(int type) const {
    return SumOverSources(*this, [&](const TUnit& unit) { return unit.GetTotalCurrentSupplies(type); });
}

int TGroup::GetSourceSuppliesStorage(int type) const {
    return SumOverSources(*this, [&](const TUnit& unit) { return unit.GetTotalSuppliesStorage(type); });
}

int TGroup::GetSourceFreeStorage(int type) const {
    return GetSourceSuppliesStorage(type) - GetSourceCurrentSupplies(type);
}

bool TGroup::HasSourceFreeStorage() const {
    return std::any_of(std::begin(AllTypes), std::end(AllTypes),
                       [&](int type) { return GetSourceFreeStorage(type) > 0; });
}

int TGroup::GetSourceSupplyShare(int type) const {
    return SumOverSources(*this, [&](const TUnit& unit) { return unit.GetTotalSuppliesStorage(type) / 2; });
}

// --- Moving points

int TGroup::AddSupplyPoints(int type, int count, SourcesOnly sources) {
    std::vector<TPortion> room = ListRoom(*this, type, sources);
    const int left = SpreadEvenly(room, count);
    Give(room, type);
    return left;
}

int TGroup::RemoveSupplyPoints(int type, int count, SourcesOnly sources) {
    std::vector<TPortion> stocks = ListStocks(*this, type, sources);
    const int left = SpreadEvenly(stocks, count);
    Take(stocks, type);
    return left;
}

void TGroup::TransferSupply(TGroup& target, int type, SourcesOnly sources, int count) {
    if (&target == this) return;
    std::vector<TPortion> stocks = ListStocks(*this, type, sources), room = ListRoom(target, type, SourcesOnly::No);
    const int offered = FillInOrder(stocks, count);
    const int accepted = FillInOrder(room, offered);
    FillInOrder(stocks, accepted);
    Take(stocks, type);
    Give(room, type);
}

bool TGroup::ConsumeSupplyPercent(int type, int percent) {
    bool allPaid = true;
    for (TUnit* unit : Units)
        allPaid &= unit->UseSupplies(type, Round(static_cast<float>(unit->GetTotalSupUsage(type) * percent / 100)));
    return allPaid;
}

// --- Fuel

double TGroup::GetMissingPower() const {
    return SumOver(Elements(), &TSubUnit::GetPowerMissing);
}

void TGroup::ConsumeMovePower() {
    for (TSubUnit* element : Elements()) element->ConsumePower();
}

void TGroup::RefillPower() {
    for (TSubUnit* element : Elements()) element->RefillPower();
}

// --- Weather and hazards

double TGroup::GetWeatherAttritionBase() const {
    const int harshness = HarshnessOfRegion(StartSubSpace);
    if (harshness == Harshness::None) return 0;
    const int sum =
        SumOver(Elements(), [](const TSubUnit& element) { return element.IsLeader() ? 0 : element.AtrMove(); });
    return sum * (harshness == Harshness::VeryHarsh ? 2 : 1) / 100.0;
}

void TGroup::CheckForMapAlea() {
    for (const TMapAlea* hazard : GameSim->MapAleas->Snapshot()) {
        const bool everywhere = hazard->AreaUID == TMapAlea::Everywhere;
        if (!everywhere && !Areas.IsArea(hazard->AreaUID)) {
            LogMsg({"TGroup.CheckForMapAlea", "Wrong Area UID", hazard->AreaUID}, Error);
            continue;
        }
        if (hazard->Active && (everywhere || Areas.RegionInList(hazard->AreaUID, StartSubSpace)))
            hazard->ApplyEffects(StartSubSpace, this);
        if (Killed) return;
    }
}
