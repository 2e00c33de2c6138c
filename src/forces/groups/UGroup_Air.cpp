// Which of a group's air elements can fly a mission.
#include "forces/groups/UGroup_Common.h"
#include "game/UGameSim.h"

namespace {

/// Lists the element under its suitability, unless it stands under a better one already.
void Offer(TAirCandidates& candidates, TSubUnit* element, AirSuitability suitability) {
    if (suitability == AirSuitability::Unsuitable) return;
    const std::array lists{&candidates.Primary, &candidates.Secondary, &candidates.Tertiary};
    const auto own = lists.begin() + (static_cast<int>(suitability) - static_cast<int>(AirSuitability::Primary));
    if (std::any_of(lists.begin(), own + 1, [&](const TSubUnits* list) { return Contains(*list, element); })) return;
    std::for_each(own + 1, lists.end(), [&](TSubUnits* list) { std::erase(*list, element); });
    (*own)->push_back(element);
}

/// Crews in training stay on the ground: a flight would cost them the cohesion that they gather.
bool CanFly(const TSubUnit& element, int missionsNeeded) {
    return element.IsAirClass() && element.Refit != 1 && element.GetAvailableAirMissions() >= missionsNeeded;
}

} // namespace

bool TGroup::IsGroundedForAir() const {
    return !sysTestAirWar && (GameSim->Weather->GetAirMissionPerc(StartSubSpace) == 0 ||
                              HasSpecOrder(SpecialOrder::NoAirMissions) || Posture == Posture::Passive);
}

void TGroup::GetReconCandidates(const TRegion& target, TAirCandidates& recon, TAirCandidates* fighters) const {
    if (HasFixedUnit() || IsGroundedForAir()) return;
    const int needed = sysTestAirWar ? 1 : HomeOf(*this).GetAirRangeClass(target.UID);
    const int mission = RegionDefs.IsShipBarrier(target.UID, WeatherOfRegion(target.UID)) ? AirMission::LandRecon
                                                                                          : AirMission::NavalRecon;
    for (TSubUnit* element : Elements()) {
        if (!CanFly(*element, needed)) continue;
        const AirSuitability suitability = element->GetAirMissionStatus(mission, needed);
        Offer(recon, element, suitability);
        if (fighters && suitability == AirSuitability::Unsuitable)
            Offer(*fighters, element, element->GetAirMissionStatus(AirMission::Fighter, needed));
    }
}

void TGroup::GetAirMissionCandidates(int mission, int minRange, const TRegion& target,
                                     TAirCandidates& candidates) const {
    if (HasFixedUnit() || IsGroundedForAir()) return;
    const int needed = HomeOf(*this).GetAirRangeClass(target.UID);
    for (TSubUnit* element : Elements())
        if (CanFly(*element, needed) && element->AirTacRange() >= minRange)
            Offer(candidates, element, element->GetAirMissionStatus(mission, needed));
}
