// How well a group sees, hides and slips past patrols, and whether another faction sees it.
#include "forces/groups/UGroup_Common.h"
#include "foundation/maths/URepeats.h"
#include "game/UGameSim.h"
#include "world/map/UArea.h"

namespace {

constexpr int Unlimited = std::numeric_limits<int>::max();
constexpr int AlwaysSeen = 255;
constexpr int RegionWeather = -1;
/// Four elements of this family keep a large army from being noticed sooner.
constexpr int ScreeningFamily = 3;

bool AllUnitsHaveLeaders(const TGroup& group) {
    return AllWhere(group.Units, &TUnit::HasLeader);
}

int AtLeastOne(std::int64_t value) {
    return std::max(1, ClampToInt(value));
}

int GetGroundHideBonus(const TGroup& group, int weather) {
    return RegionDefs.GetHideBonus(group.StartSubSpace, weather == RegionWeather ? group.GetWeather() : weather);
}

int CalcHideValue(const TGroup& group, int weather, int hideMod) {
    const bool leadersOnly = group.IsLeadersOnly(), passive = group.Posture == Posture::Passive;
    if (group.IsSheltered() && !leadersOnly) return 1;

    std::int64_t value = Unlimited;
    for (const TUnit* unit : group.Units) value = std::min<std::int64_t>(value, unit->GetHideValue());
    if (!group.IsSheltered()) value += GetGroundHideBonus(group, weather) + hideMod;
    if (AllUnitsHaveLeaders(group)) ++value;

    const int size = std::max(group.GetCommandNeed(), group.CountTroopUnits());
    if (size <= ldrCommandMaximaRank1 || passive) ++value;
    if (size > ldrCommandMaximaRank3 && group.CountElementsOfFamilies({ScreeningFamily}) < 4) --value;
    if (group.IsLand() && !RegionDefs.IsLandRegion(group.StartSubSpace)) --value;
    return AtLeastOne(value);
}

/// Whoever stands near structures can't hide well.
int LimitNearStructures(const TGroup& group, int value) {
    constexpr int mostNearStructures = 2;
    const bool isNearStructures = value > mostNearStructures && group.Posture != Posture::Passive &&
                                  GameSim->Regions->HasStructures(group.StartSubSpace) && !group.IsLeadersOnly();
    return isNearStructures ? mostNearStructures : value;
}

/// Most forces hide no better than the lowest hide value, below which informers could not bring them. So their work
/// counts in full against whoever sees as far as the region.
int GetHidingFrom(int detection, const TGroup& group, int weather) {
    const int value = group.GetHideValue(weather);
    if (detection <= 0 || group.HideMod >= 0) return value;
    return std::min(value, LimitNearStructures(group, CalcHideValue(group, weather, 0)) + group.HideMod);
}

int CalcEvasionValue(const TGroup& group) {
    if (group.IsSheltered()) return 1;
    std::int64_t value = group.HasSpecOrder(SpecialOrder::RiverTransport) ? 1 : group.GetUnitsEvasion();
    if (group.HasUnitShelteredIn(group.StartSubSpace)) value -= 3;
    value += 5 * group.GetTerrainHideBonus(RegionWeather);
    if (AllUnitsHaveLeaders(group)) value += 3;
    const int troops = group.CountTroopUnits();
    if (troops <= ldrCommandMaximaRank1) value += 3;
    if (troops > ldrCommandMaximaRank3) value -= 3;
    return AtLeastOne(value);
}

int CalcPatrolValue(const TGroup& group) {
    int value = SumOver(group.Elements(),
                        [](const TSubUnit& element) { return element.Patrol() * element.GetCohesionPercent() / 100; });
    for (int level = 0; level < Repeats(group.Entrenchment); ++level)
        value = Round(100.0 * value / std::max(1, cbtProtCoef));
    return value;
}

template <class Calc>
int Cached(int& cache, Calc calc) {
    if (cache == NotComputed) cache = calc();
    return cache;
}

int GetDetection(const TFaction& observer, const TGroup& group) {
    return GameSim->Regions->GetNeighbourhoodValue(group.StartSubSpace, observer, group.GetKind());
}

/// What the observer's spymasters add to the group's hide value. Nothing, after the complaint, outside all theaters.
std::optional<int> GetIntelligenceMod(const TFaction& observer, const TGroup& group, const char* complaint) {
    const TArea* theater = Theaters.GetTheaterOfRegion(group.StartSubSpace);
    if (!theater) {
        LogMsg({"TGroup.IsSeenBy", complaint, group.UID, group.GetName()}, Error);
        return std::nullopt;
    }
    const int index = Theaters.IndexOf(theater);
    if (const int subType = group.GetDominantSubType(WholeGroup::Yes); subType != -1)
        return observer.GetTheaterIntelMod(index, subType);
    int lowest = 0;
    for (int subType = 0; subType < SubType::Count; ++subType)
        lowest = std::min(lowest, observer.GetTheaterIntelMod(index, subType));
    return lowest;
}

} // namespace

int TGroup::GetDetectLand() const {
    return Cached(Caches.DetectLand, [&] { return MaxOver(Units, &TUnit::GetMaxDetectLand); });
}

int TGroup::GetDetectSea() const {
    return Cached(Caches.DetectSea, [&] { return MaxOver(Units, &TUnit::GetMaxDetectSea); });
}

int TGroup::GetHideValue(int weather) const {
    const int value = Cached(Caches.HideValue, [&] { return CalcHideValue(*this, weather, HideMod); });
    // Not cached, as others may build or destroy them at any time.
    return LimitNearStructures(*this, value);
}

int TGroup::GetTerrainHideBonus(int weather) const {
    return GetGroundHideBonus(*this, weather) + HideMod;
}

int TGroup::GetUnitsEvasion() const {
    int lowest = Unlimited;
    for (const TUnit* unit : Units)
        if (!unit->IsLeaderOnly()) lowest = std::min(lowest, unit->GetAverageEvasion());
    return std::max(1, lowest);
}

int TGroup::GetEvasionValue() const {
    return Cached(Caches.Evasion, [&] { return CalcEvasionValue(*this); });
}

int TGroup::GetPatrolValue() const {
    return Cached(Caches.Patrol, [&] { return CalcPatrolValue(*this); });
}

int TGroup::GetFriendlyPatrol() const {
    return Cached(Caches.FriendlyPatrol,
                  [&] { return GameSim->Regions->GetFriendlyPatrolValue(FactionUID, StartSubSpace); });
}

int TGroup::GetEnemyPatrol() const {
    return Cached(Caches.EnemyPatrol,
                  [&] { return GameSim->Regions->GetEnemyInterceptValue(FactionUID, StartSubSpace); });
}

int TGroup::GetOpMobilityNeed() const {
    return GetOpMobilityNeedAgainst(GetEnemyPatrol());
}

int TGroup::GetOpMobilityNeedAgainst(int patrol) const {
    if (patrol <= 0) return 0; // as almost everywhere
    const int evasion = GetEvasionValue();
    const int pressure = std::min(Round(double(patrol) / evasion), 90);
    return std::max(0, ClampToInt(pressure - std::int64_t{2} * evasion));
}

bool TGroup::HasOpMobility(int regionUID) const {
    if (!RegionDefs.IsLandRegion(regionUID)) return true;
    const int need = GetOpMobilityNeed();
    return need == 0 || ViewOf(*this, regionUID).GetOwnerControl() >= need;
}

int TGroup::GetSeenLevel(const TFaction& observer, int weather) const {
    if (!FoWActivated || observer.UID == FactionUID) return AlwaysSeen;
    const int sight = GetDetection(observer, *this);
    const int detection = sight + (observer.IsComputerPlayer() ? AIDetectBonus : 0);
    const std::int64_t hiding = GetHidingFrom(sight, *this, weather);
    const std::optional<int> mod = GetIntelligenceMod(observer, *this, "Unable to find the Theater of group");
    return mod ? ClampToInt(detection - hiding - *mod) : 0;
}

bool TGroup::IsSeenBy(const TFaction& observer, int weather) const {
    if (!FoWActivated) return true;
    if (StartGameSpace != MainMapUID) return false;
    if (observer.UID == FactionUID) return true;

    int detection = GetDetection(observer, *this);
    const std::int64_t hiding = GetHidingFrom(detection, *this, weather);
    if (detection >= hiding) return true;
    if (detection > 0 && observer.IsComputerPlayer()) detection += AIDetectBonus;
    if (detection >= hiding) return true;
    const std::optional<int> mod = GetIntelligenceMod(observer, *this, "Unable to find the theater of group");
    return mod && detection >= hiding + *mod;
}
