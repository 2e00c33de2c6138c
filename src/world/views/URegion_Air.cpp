// What the air phase asks of a region with an airbase: where to fly, and with which planes.
#include "foundation/maths/UDice.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/UGroupTests.h"
#include "world/views/URegion.h"
#include "world/weather/UWeather.h"

namespace {

/// How far planes fly, in the distance units of land and of water.
constexpr int ReachInUnits = 3;

bool IsWorthAFlight(const TRegion& view, int currentTurn) {
    return view.LastAirReconTurn != currentTurn && GameSim->Weather->GetAirMissionPerc(view.UID) > 0;
}

/// The next region always is, however large the regions of a map are.
bool IsWithinReach(int base, int target) {
    if (Contains(RegionDefs.GetRegionsList(base, 1), target)) return true;
    const int unit = RegionDefs.IsLandRegion(target) ? TRegionDefs::LandDistanceUnit : TRegionDefs::WaterDistanceUnit;
    return RegionDefs.GetDistance(base, target) <= ReachInUnits * unit;
}

/// A mission while it is being put together.
struct TSortie {
    TSubUnits Planes;
    int EscortValue = 0, ReconValue = 0;
    bool HasScouts = false;

    void AddEscorts(const TSubUnits& fighters, int enough) {
        for (TSubUnit* fighter : fighters) {
            if (EscortValue >= enough) return;
            EscortValue += fighter->AirCombat();
            Add(*fighter);
        }
    }
    void AddScouts(const TSubUnits& scouts, double enough) {
        for (TSubUnit* scout : scouts) {
            if (ReconValue >= enough) return;
            HasScouts = true;
            Add(*scout);
        }
    }
    void Add(TSubUnit& plane) {
        if (Contains(Planes, &plane)) return;
        Planes.push_back(&plane);
        ReconValue += plane.AirRecon();
    }
};

} // namespace

TRegion* TRegion::PickAirTarget(int currentTurn, int range) {
    const TRegionCmns& records = *GameSim->Regions;
    if (IsWorthAFlight(*this, currentTurn) && records.HasHostileGroups(UID)) return this;

    TRegion* target = nullptr;
    int highest = -1;
    for (const int region : RegionDefs.GetRegionsList(UID, range)) {
        TRegion& view = List.At(region);
        if (view.GetCmn().BlockState == Block::ForGood || !IsWithinReach(UID, region) ||
            !IsWorthAFlight(view, currentTurn))
            continue;
        const int power = records.GetEnemyPower(GetFaction(), region, CountTrenches::Yes, OnlySeen::No, AnyKind);
        if (power > highest || (power == 0 && highest == 0 && Dice(GetDef().Links.Count()) == 1)) {
            target = &view;
            highest = power;
        }
    }
    return target;
}

int TRegion::GetAirRangeClass(int target) const {
    if (target == UID) return 1;
    return GameSim->Weather->GetAirMissionPerc(target) >= 100 ? 2 : 3;
}

TSubUnits TRegion::PickAirMissionElements(int target, WithEscort escort) const {
    TAirCandidates scouts, fighters;
    for (const TGroup* group : Groups)
        group->GetReconCandidates(List.At(target), scouts, escort == WithEscort::Yes ? &fighters : nullptr);

    TSortie sortie;
    sortie.AddEscorts(fighters.Primary, std::numeric_limits<int>::max());
    sortie.AddEscorts(fighters.Secondary, airEscortSecondThreshold);
    sortie.AddEscorts(fighters.Tertiary, airEscortFirstThreshold);

    const double makeshiftGoal = airReconFirstThreshold * (airMissionPercBoost + 100.0) / 100;
    sortie.AddScouts(scouts.Primary,
                     double(airReconFirstThreshold + airReconModSecThreshold) * airMissionPercBoost / 100);
    sortie.AddScouts(scouts.Secondary, makeshiftGoal);
    sortie.AddScouts(scouts.Tertiary, makeshiftGoal);
    return !sortie.HasScouts && 3 * sortie.ReconValue < airReconFirstThreshold ? TSubUnits() : sortie.Planes;
}

void TRegion::PickAirCombatElements(TSubUnits& elements, int& value, int enemyValue) const {
    TAirCandidates fighters;
    for (const TGroup* group : Groups) group->GetAirMissionCandidates(AirMission::Fighter, 0, *this, fighters);

    auto isOutmatched = [&](int ratio) { return enemyValue > double(value) * ratio / 100; };
    auto scramble = [&](const TSubUnits& planes, int ratio) {
        for (TSubUnit* plane : planes) {
            elements.push_back(plane);
            value += plane->AirCombat();
            if (!isOutmatched(ratio)) return;
        }
    };
    scramble(fighters.Primary, airCombatRatioPrimary);
    if (isOutmatched(airCombatRatioSecondary)) scramble(fighters.Secondary, airCombatRatioSecondary);
}

bool TRegion::HasAirbase() const {
    if (!HasStructures() && RegionDefs.IsLandRegion(UID)) return false;
    return AnyWhere(Groups, [](const TGroup& group) { return group.HasElementMatching("*Airbase*"); });
}

bool TRegion::HasAirElements() const {
    return AnyWhere(Groups, [](const TGroup& group) { return group.CountElementsOfClass(ModelClass::Air) > 0; });
}
