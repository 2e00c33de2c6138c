// A group's strength and cohesion, what marching costs it, when it routs, and the order of its units.
#include "factions/UFactionHistory.h"
#include "forces/UDelays.h"
#include "forces/UWorks.h"
#include "forces/groups/UGroup_Common.h"
#include "forces/marching/UArrival.h"
#include "game/UGameSim.h"
#include "host/UHost.h"

namespace {

/// Percentages that are added to what a day's march costs an element.
struct TStrain {
    int Cohesion = 0, Attrition = 0;

    void AddToBoth(int points) {
        Cohesion += points;
        Attrition += points;
    }
};

/// What a day costs one element: points of cohesion, and hits. On average it is no whole number.
struct TWear {
    double Cohesion = 0, Hits = 0;
};

constexpr int RailWear = 10, CarriedWear = 25;
constexpr int ConscriptsReturnedPercent = 66;

int GetRoadRelief(int network) {
    using namespace Transport;
    if (network == Road || network == MajorRoad) return 30;
    return Contains(std::array{Track, Rail, DoubleRail, DestroyedRail, DestroyedDoubleRail}, network) ? 20 : 0;
}

bool IsAfloat(const TGroup& group) {
    return group.IsNaval() || group.HasSpecOrder(SpecialOrder::RiverTransport);
}

TStrain GetStrainOfMarch(const TGroup& group, int regionUID) {
    TStrain strain{ByHarshness(GameSim->Weather->GetFatigue(regionUID), cohMoveCoeffHarsh, cohMoveCoeffVHarsh),
                   ByHarshness(HarshnessOfRegion(regionUID), atrMoveCoeffHarsh, atrMoveCoeffVHarsh)};
    if (group.IsLand()) {
        const int uncontrolled = 100 - ViewOf(group, regionUID).GetOwnerControl();
        strain.Cohesion += Round(uncontrolled * cohMoveCoeffMilContr / 100.0);
        strain.Attrition += Round(uncontrolled * atrMoveCoeffMilContr / 100.0);
    }
    if (!IsAfloat(group)) {
        if (group.HasSpecOrder(SpecialOrder::ForcedMarch)) strain.AddToBoth(100);
        if (group.Posture == Posture::Offensive) strain.Cohesion += 25;
        if (group.Posture == Posture::Passive) strain.Cohesion -= 25;
        strain.AddToBoth(-GetRoadRelief(GameSim->Regions->GetItem(regionUID).TransportLvl));
    }
    if (group.CountElementsOfFamilies({Family::Supply, Family::TransportShip, Family::SubTransport}) > 0)
        strain = {Round(strain.Cohesion * 0.8), Round(strain.Attrition * 0.8)};
    return strain;
}

/// The bases are hundredths of a point of cohesion, and of a percent of its hits.
TWear GetWear(const TSubUnit& element, int cohesionBase, int attritionBase, TStrain strain) {
    return {(cohesionBase + strain.Cohesion * cohesionBase / 100.0) / 100,
            (attritionBase + strain.Attrition * attritionBase / 100.0) * element.Hits / 10000};
}

/// What a day's march into the region costs each of the group's elements.
class TWearOfMarch {
public:
    TWearOfMarch(const TGroup& group, int regionUID)
        : ByRail(group.HasSpecOrder(SpecialOrder::RailMove)), Afloat(IsAfloat(group)),
          Strain(ByRail ? TStrain{} : GetStrainOfMarch(group, regionUID)) {}

    TWear Of(const TSubUnit& element) const {
        if (ByRail || element.GetModel().MoveType == MoveType::RailBound)
            return GetWear(element, RailWear, RailWear, {});
        if (Afloat && element.GetKind() == ForceKind::Land) return GetWear(element, CarriedWear, CarriedWear, Strain);
        return GetWear(element, element.CohMove(), element.AtrMove(), Strain);
    }

private:
    bool ByRail, Afloat;
    TStrain Strain;
};

/// Most of those who fall out on the march come back to the depots.
void ReturnStragglers(TFaction& faction, const TModel& model, int lostHits) {
    const double perHit = double(model.Cost.Conscripts) / std::max(1, model.Hits);
    const int returned = Round(lostHits * perHit * ConscriptsReturnedPercent / 100);
    faction.SetConscripts(faction.GetConscripts() + returned);
    faction.History->Record(Stat::ConscriptsTrickleBack, returned);
}

int GetTrafficWeightOf(const TSubUnit& element) {
    using namespace Family;
    constexpr std::array Heavy{
        HeavyVehicle, SuperHeavyVehicle, MediumArtillery, HeavyArtillery, SuperHeavyArtillery, Supply, Goods};
    constexpr std::array Light{Skirmisher, Raider, LightVehicle};
    return Contains(Heavy, element.GetFamily()) ? 3 : Contains(Light, element.GetFamily()) ? 1 : 2;
}

std::int64_t GetSortKey(const TUnit& unit, const TSubUnit* commander) {
    if (unit.Count() == 0) return -1;
    if (const TSubUnit* leader = unit.GetLeader())
        return (leader->GetLeaderRank() * std::int64_t{100'000'000} + 10'000 - leader->GetSeniority()) *
               (leader == commander ? 5 : 1);

    const int mainClass = unit.GetMainClass();
    if (mainClass == ModelClass::Air) return 0;
    if (mainClass == ModelClass::Ground)
        return (unit.IsLineUnit() ? 1'000'000 : 500'000) + 10'000 * unit.GetSize() + unit.GetPower();

    using namespace Family;
    constexpr std::array Precedence{Carrier,          HeavyWarship, HeavyCoastalShip, LightWarship,
                                    LightCoastalShip, RaiderShip,   Submarine,        SubTransport};
    const auto place = std::find(Precedence.begin(), Precedence.end(), unit.GetMainFamily());
    return (Precedence.end() - place + 1) * 10'000'000 + 1000 * unit.GetSubUnit(0)->Protection() + unit.GetPower();
}

/// The fewer they are, the fewer fall out.
void Wear(TGroup& copy, int regionUID, int days) {
    const TWearOfMarch march(copy, regionUID);
    for (TSubUnit* element : copy.Elements()) {
        const TWear wear = march.Of(*element);
        element->ChangeCohesion(-Round(days * wear.Cohesion));
        const double keepsDaily = 1 - wear.Hits / std::max(1, element->Hits);
        element->SetHits(std::max(1, Round(element->Hits * std::pow(keepsDaily, days))));
    }
}

} // namespace

// --- Strength and range

int TGroup::GetStrength() const {
    if (Caches.Strength == NotComputed) CalcStrength();
    return Caches.Strength;
}

void TGroup::CalcStrength() const {
    Caches.Strength = Caches.StrengthRankKey = 0;
    int leaderValue = 100;
    double power = 0;
    for (const TSubUnit* element : Elements()) {
        const bool leader = element->IsLeader();
        if (!leader && element->GetKind() != GetKind()) continue;
        if (element == GetCommander()) leaderValue = element->GetLeaderValue();
        if (!leader || element->Hits > 1) power += element->GetPower();
        if (const int rank = element->GetLeaderRank(); leader)
            Caches.StrengthRankKey += rank < 2 ? 100 : rank == 2 ? 1000 : 10000;
    }
    Caches.Strength = Round((100 - GetStackCmdPenaltyDefault()) * (power * leaderValue / 100) / 100);
    Caches.StrengthRankKey += Caches.Strength;
}

int TGroup::GetMaxRange() const {
    if (Caches.MaxRange == NotComputed) CalcMaxRange();
    return Caches.MaxRange;
}

void TGroup::CalcMaxRange() const {
    Caches.MaxRange = MaxOver(Elements(), [&](const TSubUnit& element) {
        if (IsNaval() && element.GetKind() == ForceKind::Land) return 0;
        return std::max(element.Range(RangeBand::Long), element.Range(RangeBand::Medium));
    });
}

// --- Cohesion and wear

int TGroup::GetCohesionPercent() const {
    const int troops = CountTroopUnits();
    if (!rulCohesion || troops == 0) return 100;
    const int sum =
        SumOver(Units, [](const TUnit& unit) { return unit.IsLeaderOnly() ? 0 : unit.GetCohesionPercent(); });
    return Round(double(sum) / troops);
}

void TGroup::AddCohesion(int points) {
    for (TSubUnit* element : Elements()) element->ChangeCohesion(points);
    for (TUnit* unit : Units) unit->ResetValueCaches();
}

void TGroup::ChangeCohesionPercent(int percent) {
    if (!rulCohesion) return;
    for (TUnit* unit : Units) {
        unit->ChangeCohesionPercent(percent, ElementsOf::TroopsAndLeaders);
        unit->ResetValueCaches();
    }
}

void RestCopy(TGroup& copy, const TGroup& group, int regionUID, int days) {
    copy.ResetAllCaches();
    for (TSubUnit* element : copy.Elements()) {
        const int maximum = element->MaxCohesion(), cohesion = element->GetEffectiveCohesion();
        if (cohesion >= maximum) continue;
        const int recovered = Round(days * element->ForecastDailyRecovery(group, regionUID));
        element->SetCohesion(std::min(maximum, cohesion + recovered));
    }
    copy.ResetAllCaches();
}

void TGroup::ApplyMoveAttrition() {
    if (!rulCohesion) return;
    const int regionUID = IsMoving() ? GetNextSubSpaceUID() : StartSubSpace;
    TFaction& faction = OwnerOf(*this);
    const TWearOfMarch march(*this, regionUID);
    const bool stragglersReturn = IsLand() && !IsBesieged();

    int lostHits = 0;
    for (TSubUnit* element : Elements()) {
        const TWear mean = march.Of(*element);
        int cohesion = RandomRound(mean.Cohesion), hits = RandomRound(mean.Hits);
        if (faction.AILevel > PlayedBy::EasyAI) {
            cohesion = RandomRound((hits + cohesion) / 2.0);
            hits = 0;
        }

        if (cohesion > 0) element->ChangeCohesion(-cohesion);
        const int lost = std::min(hits, element->Hits - 1);
        if (lost <= 0) continue;
        element->SetHits(element->Hits - lost);
        if (stragglersReturn && !element->IsSupport()) ReturnStragglers(faction, element->GetModel(), lost);
        lostHits += lost;
    }
    for (TUnit* unit : Units) unit->ResetValueCaches();
    AttritionLosses += lostHits;
}

int ForecastLossOnMarch(const TGroup& group) {
    if (!rulCohesion || group.GetStrength() <= 0) return 0;
    const std::unique_ptr<TGroup> copy = CopyAfterWorks(group);
    const int before = std::max(1, copy->GetStrength());
    int day = GetDaysOfWorks(group); // on which it does not march
    for (int leg = 1; leg < group.Path.Count(); ++leg) {
        const int arrival = GetDaysOnWay(group, leg);
        Wear(*copy, group.Path[leg], arrival - std::exchange(day, arrival));
    }
    copy->CalcStrength();
    return std::max(0, 100 - MulDiv(copy->GetStrength(), 100, before));
}

// --- Routing

bool TGroup::KeepsFighting() const {
    const int lineUnits = CountLineUnits();
    if (lineUnits == 0) return true;
    const int broken =
        CountWhere(Units, [](const TUnit& unit) { return unit.IsLineUnit() && unit.IsHalfOutOfBattle(); });
    const double brokenPercent = 100.0 * broken / lineUnits;
    if (brokenPercent < 30) return true;

    const TSubUnit* commander = GetCommander();
    const int rating = commander ? commander->GetRatingFor(Posture) : 0;
    if (brokenPercent > 50 + 3 * rating) {
        LogMsg({"Stack:", UID, GetName(), "is routing automatically."}, Reporting, BattleLog);
        return false;
    }
    const int holdsUpTo = 3 + (rating > 2 ? Round((rating - 2) / 2.0) + 2 : rating);
    const int roll = Dice(10);
    if (roll <= holdsUpTo) return true;
    LogMsg({"Stack:", UID, GetName(), "is routing, Dice rolled:", roll, "Against:", holdsUpTo}, Reporting, BattleLog);
    return false;
}

// --- Traffic

int TGroup::GetTrafficWeight() const {
    return SumOver(Elements(), GetTrafficWeightOf);
}

void TGroup::ApplyTrafficPenalty(int regionTraffic) {
    if (rulTraffic <= 0 || regionTraffic <= 0) return;
    const int penalty =
        std::min(traMaxMRPercLoss, RandomRound(double(regionTraffic) * rulTraffic * traMRPercThousand / 1000));
    if (penalty <= 0) return;
    for (TSubUnit* element : Elements())
        if (element->GetKind() != ForceKind::Naval) element->Turn.TrafficPenalty += penalty;
    for (TUnit* unit : Units) unit->ClearMoveCostCache();

    if (penalty > 2 && GameSim->Host->Day % 4 == 0 && GetCommanderRank() > 0)
        OwnerOf(*this).Events->AddMessage(News::RoadsAreCrowded, StartSubSpace, {GetName(), GetStartRegionName()});
}

// --- Order

void TGroup::SortUnits() {
    if (Count() < 2) return;
    std::vector<std::pair<const TUnit*, std::int64_t>> keys;
    keys.reserve(Units.size());
    for (const TUnit* unit : Units) keys.emplace_back(unit, GetSortKey(*unit, GetCommander()));
    const auto worth = [](const auto& key) { return key.second; };
    if (std::ranges::is_sorted(keys, std::greater(), worth)) return;
    const auto keyOf = [&](const TUnit* unit) {
        return std::find_if(keys.begin(), keys.end(), [&](const auto& key) { return key.first == unit; })->second;
    };
    Units.Sort([&](const TUnit* first, const TUnit* second) { return keyOf(first) > keyOf(second); });
}

bool TGroup::CompareForDisplay(const TGroup* first, const TGroup* second) {
    const auto key = [](const TGroup& group) {
        group.GetStrength();
        return std::array{group.StartY, -group.StartX, group.InStructure, group.Caches.StrengthRankKey, group.UID};
    };
    return key(*first) > key(*second);
}
