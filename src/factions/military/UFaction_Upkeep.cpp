// What the armed forces get and need each turn: recruits and officers, upkeep, and fuel.
#include "factions/UFaction.h"

#include "forces/definitions/UModel.h"
#include "forces/groups/UGroup.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UConvert.h"
#include "settings/USettings.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionRecord.h"
#include "world/views/URegion.h"

namespace {

// --- Conscripts and officers

int ByWarState(const TFaction& faction, int peace, int limitedWar, int fullWar) {
    return faction.IsAtPeace() ? peace : faction.IsInLimitedWar() ? limitedWar : fullWar;
}

double FactorOf(const TFaction& faction, int modifier) {
    return (100 + faction.FM_GetFacModValue(modifier)) / 100.0;
}

/// The larger the stock and the lower the morale, the more go home.
float DecayPercent(const TFaction& faction, int modifier, int rate, int stock) {
    const double percent =
        FactorOf(faction, modifier) * 100 / std::max(1, faction.GetMorale()) * (1.0 * rate * stock / 10000);
    return static_cast<float>(percent);
}

int Decay(int stock, float percent) {
    return stock - std::max(0, Round(stock * (1 - percent / 100.0)));
}

int Production(const TFaction& faction, int modifier, int rate) {
    return Round(FactorOf(faction, modifier) * std::max(1, faction.GetMorale()) / 100 * rate *
                 faction.GetRecruitablePopulation() / 100000);
}

// --- Upkeep

/// Which part of an element's price is kept up, out of what, and under which modifier.
constexpr struct {
    int TCosts::* Price;
    int TUnitUpkeep::* Total;
    int Modifier;
} UpkeepParts[] = {
    {&TCosts::Money, &TUnitUpkeep::Money, Modifier::UpkeepMoney},
    {&TCosts::Capital, &TUnitUpkeep::Money, Modifier::UpkeepMoney},
    {&TCosts::Steel, &TUnitUpkeep::Goods, Modifier::UpkeepGoods},
    {&TCosts::Coal, &TUnitUpkeep::Goods, Modifier::UpkeepGoods},
    {&TCosts::Mfg, &TUnitUpkeep::Goods, Modifier::UpkeepGoods},
    {&TCosts::Minerals, &TUnitUpkeep::Goods, Modifier::UpkeepGoods},
    {&TCosts::Rare, &TUnitUpkeep::Goods, Modifier::UpkeepGoods},
    {&TCosts::Oil, &TUnitUpkeep::Goods, Modifier::UpkeepGoods},
    {&TCosts::Conscripts, &TUnitUpkeep::Conscripts, Modifier::UpkeepConscripts},
    {&TCosts::Officers, &TUnitUpkeep::Officers, Modifier::UpkeepOfficers},
};
using TUpkeepSums = std::array<float, std::size(UpkeepParts)>;

/// In percent: less for those who have dug in.
int GetUpkeepInTrenches(const TGroup& group) {
    constexpr int least = 10;
    return std::max(least, 100 - group.Entrenchment * milTrenchReductionUpkeep);
}

void AddUpkeep(TUpkeepSums& sums, const TFaction& faction, const TModel& model, TCosts price, int entrenched) {
    price.Steel += price.WSU;
    const double share = entrenched / 100.0 * model.UpkeepCoeff / 100;
    for (std::size_t part = 0; part < sums.size(); ++part) {
        const int percent = 100 + faction.FM_GetFacModValue(UpkeepParts[part].Modifier, model.Family);
        sums[part] +=
            static_cast<float>(percent * milPercUnitUpkeep / 10000.0 * (price.*UpkeepParts[part].Price) * share);
    }
}

double SumUp(const TUpkeepSums& sums, int TUnitUpkeep::* total) {
    double sum = 0;
    for (std::size_t part = 0; part < sums.size(); ++part)
        if (UpkeepParts[part].Total == total) sum += sums[part];
    return sum * milMilitaryUnitUpkeepGobalCoeffH / 100;
}

// --- Fuel

bool CanRefuel(const TGroup& group) {
    if (!group.IsNaval()) return false;
    const TRegionDef* region = RegionDefs.Get(group.StartSubSpace);
    return region && (region->IsMarket || RegionDefs.IsLandRegion(region->UID));
}

int FleetFuel(const TFaction& faction) {
    constexpr int percentCharged = 2;
    double missing = 0;
    for (const TGroup* group : faction.Groups)
        if (CanRefuel(*group)) missing += group->GetMissingPower();
    return Round(missing * percentCharged / 100);
}

double RailwayFuel(const TFaction& faction) {
    constexpr int singleTrack = 50, doubleTrack = 90, undeveloped = 25;
    double fuel = faction.GetPowerCoefficient() * faction.GetRailInUse();
    for (const TRegion* view : *faction.Regions) {
        const TRegionCmn& region = view->GetCmn();
        if (region.Owner != &faction || !region.HasRailway()) continue;
        const int traffic = region.TransportLvl == Transport::Rail ? singleTrack : doubleTrack;
        fuel += (region.Development + undeveloped) / 100.0 * traffic / 100 * view->Control / 100 *
                FactorOf(faction, Modifier::PowerCoefficient);
    }
    return fuel;
}

double WithComputerDiscount(double fuel, int aiLevel) {
    if (aiLevel < PlayedBy::NormalAI) return fuel;
    const int percent = aiLevel == PlayedBy::NormalAI ? 75 : aiLevel == PlayedBy::HardAI ? 50 : 33;
    return Round(fuel * percent / 100);
}

void TraceFuel(const std::string& name, double ships, double rail, double total) {
    const auto trace = [](LogValues values) { LogMsg(values, Reporting, HostLog); };
    trace({"GetAllPowerUsage", name, " - ", "UnitsPowerUsage", FormatFixed(ships, 1)});
    trace({"GetAllPowerUsage information for", name});
    trace({name, " - ", "Ships Refueling Needs:", FormatFixed(ships, 2)});
    trace({name, " - ", "Railroads Transport and network Total:", FormatFixed(rail, 2)});
    trace({name, " - ", "Total:", FormatFixed(total, 2)});
}

} // namespace

float TFaction::GetConscriptDecayPercent(int conscripts) const {
    if (!rulUnitMaintainance) return 0;
    const int rate =
        ByWarState(*this, milConscriptBasePeaceDecay, milConscriptBaseLimitedWarDecay, milConscriptBaseFullWarDecay);
    return DecayPercent(*this, Modifier::ConscriptDecay, rate, conscripts);
}

float TFaction::GetOfficerDecayPercent() const {
    if (!rulUnitMaintainance) return 0;
    const int rate =
        ByWarState(*this, milOfficerBasePeaceDecay, milOfficerBaseLimitedWarDecay, milOfficerBaseFullWarDecay);
    return DecayPercent(*this, Modifier::OfficerDecay, rate, GetOfficers());
}

int TFaction::GetConscriptDecay(int conscripts) const {
    return Decay(conscripts, GetConscriptDecayPercent(conscripts));
}

int TFaction::GetOfficerDecay() const {
    return Decay(GetOfficers(), GetOfficerDecayPercent());
}

int TFaction::GetConscriptProduction() const {
    if (!rulUnitMaintainance) return 0;
    const int rate = ByWarState(*this, milConscriptBasePeaceProduction, milConscriptBaseLimitedWarProduction,
                                milConscriptBaseFullWarProduction);
    return Production(*this, Modifier::ConscriptProduction, rate);
}

int TFaction::GetOfficerProduction() const {
    if (!rulUnitMaintainance) return 0;
    const int rate = ByWarState(*this, milOfficerBasePeaceProduction, milOfficerBaseLimitedWarProduction,
                                milOfficerBaseFullWarProduction);
    return Production(*this, Modifier::OfficerProduction, rate);
}

TUnitUpkeep TFaction::GetUnitUpkeep() const {
    if (!rulUnitMaintainance || GameSim->IsTutorial) return {};
    TUpkeepSums sums{};
    for (const TGroup* group : Groups)
        for (const TSubUnit* element : group->Elements())
            AddUpkeep(sums, *this, element->GetModel(), element->GetCosts(), GetUpkeepInTrenches(*group));

    TUnitUpkeep upkeep;
    for (auto total : {&TUnitUpkeep::Money, &TUnitUpkeep::Goods, &TUnitUpkeep::Conscripts, &TUnitUpkeep::Officers})
        upkeep.*total = Round(SumUp(sums, total));
    if (rulEconomyMode != RuleMode::Advanced) upkeep.Money += std::exchange(upkeep.Goods, 0);
    return upkeep;
}

double TFaction::GetMoneyUpkeep(const TModel& model, const TCosts& price, const TGroup* group) const {
    if (!rulUnitMaintainance || GameSim->IsTutorial) return 0;
    TUpkeepSums sums{};
    AddUpkeep(sums, *this, model, price, group ? GetUpkeepInTrenches(*group) : 100);
    const double goods = rulEconomyMode != RuleMode::Advanced ? SumUp(sums, &TUnitUpkeep::Goods) : 0;
    return SumUp(sums, &TUnitUpkeep::Money) + goods;
}

int TFaction::ApplyUpkeepShock(const TUpkeepShock& shock) {
    if (!rulUnitMaintainance) return 0;
    LogMsg({GetName(), "Cohesion Coefficient ", shock.CohesionShare, ", Magnitude", shock.CohesionLoss}, Reporting,
           HostLog);
    LogMsg({GetName(), "Hit Coefficient ", shock.HitsShare, ", Magnitude", shock.HitsLoss}, Reporting, HostLog);

    const std::vector<TUnit*> units = GetAllUnits();
    int affected = 0;
    for (TUnit* unit : units) {
        const double place = 100.0 * (affected + 1) / CountOf(units);
        const bool tires = place < shock.CohesionShare && shock.CohesionLoss > 0;
        const bool shrinks = place < shock.HitsShare && shock.HitsLoss > 0;
        if (!tires && !shrinks) break;
        ++affected;
        for (TSubUnit* element : unit->Elements) {
            if (tires) element->SetCohesion(std::max(1, element->GetEffectiveCohesion() - shock.CohesionLoss));
            if (shrinks) element->SetHits(std::max(1, element->Hits - shock.HitsLoss));
        }
    }
    return affected;
}

float TFaction::GetPowerCoefficient() const {
    constexpr int percentOfRailInUse = 5;
    if (!rulUnitMaintainance) return 0;
    return static_cast<float>(std::max(0.0, FactorOf(*this, Modifier::PowerCoefficient) * percentOfRailInUse / 100));
}

int TFaction::GetAllPowerUsage() const {
    if (!rulUnitMaintainance || !rulPowerUsage || rulEconomyMode != RuleMode::Advanced || IsTribal()) return 0;
    const int ships = FleetFuel(*this);
    const double rail = RailwayFuel(*this);
    const double total = WithComputerDiscount(ships + rail, AILevel);
    if (Verbosity_Econ) TraceFuel(GetName(), ships, rail, total);
    return Round(total);
}

void TFaction::RefuelFleetsInPort() {
    for (TGroup* group : Groups)
        if (CanRefuel(*group)) group->RefillPower();
}
