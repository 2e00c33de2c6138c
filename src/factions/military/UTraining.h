// How long a unit trains before it is ready.
#pragma once

#include <optional>

class TFaction;
class TUnit;
class TUnitDef;

struct TTrainingDays {
    int Soonest = 0, Latest = 0;

    void Add(int days);
};

/// In the regions where the faction can raise the unit now: people in a good mood train faster, and a dockyard helps
/// ships. Recruits are ready at the end of a turn. Nothing when it can raise none.
std::optional<TTrainingDays> ForecastTraining(const TFaction& faction, const TUnitDef& def);

/// What is left for a unit that is being raised or rebuilt; 0 for any other.
TTrainingDays ForecastTraining(const TUnit& unit);
