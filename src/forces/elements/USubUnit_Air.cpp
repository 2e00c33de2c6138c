// The values of an air element, and the missions that it can still fly.
#include "forces/UForceRules.h"
#include "game/UGameSim.h"

namespace {

/// While the air war is being tested, every element is fit for it.
int AtLeastInTests(int value, int minimum) {
    return sysTestAirWar ? std::max(value, minimum) : value;
}

struct TAirRole {
    int (TSubUnit::*Value)() const;
    std::string_view Tag;
};

constexpr TAirRole AirRoles[AirMission::Count] = {
    {&TSubUnit::AirCombat, "*AirFighter*"},      {&TSubUnit::AirRecon, "*AirLandReco*"},
    {&TSubUnit::AirRecon, "*AirNavalReco*"},     {&TSubUnit::AirSpotting, "*AirSpotter*"},
    {&TSubUnit::AirBombing, "*AirStratBomber*"}, {&TSubUnit::AirBombing, "*AirLandBomber*"},
    {&TSubUnit::AirBombing, "*AirNavalBomber*"}};

bool Reaches(int value, int percent, int whole) {
    return std::int64_t{value} * 100 >= std::int64_t{percent} * whole;
}

} // namespace

int TSubUnit::GetAceBonus() const {
    return GetExperienceLevel() < airCombatAceLevel ? 0 : GetExperienceTerm(airCombatModPerAceLevelH);
}

int TSubUnit::AirCombat() const {
    return AtLeastInTests(GetModel().AirCombat + GetExperienceTerm(expGainPtsAirCbt) + GetAceBonus(), 6);
}

int TSubUnit::AirRecon() const {
    return GetModel().AirRecon + GetExperienceTerm(expGainPtsAirRec);
}

int TSubUnit::AirSpotting() const {
    return GetModel().AirSpotting + GetExperienceTerm(expGainPtsAirRec);
}

int TSubUnit::AirBombing() const {
    return AtLeastInTests(GetModel().AirBombing, 5) + GetExperienceTerm(expGainPtsAirBmb);
}

int TSubUnit::GetAirBestValue() const {
    return std::max({AirCombat(), AirRecon(), AirSpotting(), AirBombing()});
}

int TSubUnit::AirTacRange() const {
    return AtLeastInTests(GetModel().AirTacRange, 3);
}

int TSubUnit::GetAirMissionNb() const {
    return AtLeastInTests(GetModel().AirMissionNb, 4);
}

int TSubUnit::GetAvailableAirMissions() const {
    const int region = GetRegionUID();
    const int weatherPercent = region == NoUID ? 100 : GameSim->Weather->GetAirMissionPerc(region);
    const double flyable = static_cast<double>(weatherPercent) * AirMissions / 100;
    const int available = Round(GetEffectiveCohesion() * flyable / MaxCohesion());
    const bool hasNotFlown = AirMissions > 0 && AirMissions == GetAirMissionNb();
    return available == 0 && weatherPercent > 0 && hasNotFlown ? 1 : available;
}

AirSuitability TSubUnit::GetAirMissionStatus(int mission, int missionsRequired) const {
    const int available = GetAvailableAirMissions();
    if (available < missionsRequired) return AirSuitability::Unsuitable;

    const TAirRole role = IsIndexOf(mission, AirRoles) ? AirRoles[mission] : TAirRole{&TSubUnit::AirCombat, {}};
    const bool hasMissions = Reaches(available, air2ndNbMissionMinPerc, missionsRequired);
    if (sysTestAirWar || (!role.Tag.empty() && HasAttribute(role.Tag)))
        return hasMissions ? AirSuitability::Primary : AirSuitability::Secondary;

    const int value = (this->*role.Value)(), best = GetAirBestValue();
    if (hasMissions && Reaches(value, air2ndStatMinPerc, best)) return AirSuitability::Secondary;
    if (Reaches(value, air3rdStatMinPerc, best) && Reaches(available, air3rdNbMissionMinPerc, missionsRequired))
        return AirSuitability::Tertiary;
    return AirSuitability::Unsuitable;
}
