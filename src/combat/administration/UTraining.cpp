// The forecast of how long recruits will train.
#include "combat/administration/UTraining.h"

#include "factions/UFaction.h"
#include "forces/groups/UGroup.h"
#include "foundation/UDates.h"
#include "foundation/texts/ULabels.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/regions/UPopularMood.h"
#include "world/regions/URegionCommon.h"

#include <limits>
#include <set>

namespace {

/// A stand-in, which is in nobody's ranks, trains there as the recruits will in the people's present mood.
int CountDaysIn(const TFaction& faction, const TUnitDef& def, int region) {
    TGroup camp;
    camp.Loading = true; // so that the faction takes no note of it
    camp.FactionUID = faction.UID;
    camp.StartSubSpace = region;
    auto unit = std::make_unique<TUnit>();
    unit->UnitType = def.UID;
    unit->FactionUID = faction.UID;
    for (const auto& [modelUID, quota] : faction.GetUpgradedModelList(def)) {
        if (quota < 1 || !Models.TryGet(modelUID)) continue;
        auto element = std::make_unique<TSubUnit>();
        element->ModelUID = modelUID;
        element->FactionUID = faction.UID;
        element->Refit = 1;
        element->SetCohesion(1);
        unit->AddSubUnit(std::move(element));
    }
    const TUnit* trained = camp.AddUnit(std::move(unit), UpdateLevel::None);
    return trained ? trained->GetRecoveryDays() : 0;
}

int ToWholeTurns(int days) {
    return (days + DaysPerTurn - 1) / DaysPerTurn * DaysPerTurn;
}

/// People keep their mood until the month in which all moods are drawn anew.
int CountDaysInThisMood() {
    if (!IsSocietyAlive(stcPopDynamicFreq)) return std::numeric_limits<int>::max(); // for good
    int turns = 0;
    while (TurnInYear(GameSim->CurrentTurn + turns) % stcPopDynamicFreq != 0) ++turns;
    return turns * DaysPerTurn;
}

/// For recruits who would train for so many days in the people's present mood.
std::set<int> ForecastIn(const TFaction& faction, int region, int days) {
    const int inThisMood = CountDaysInThisMood();
    std::set<int> forecast{ToWholeTurns(days)};
    const TRegionCmn& record = *GameSim->Regions->Fetch(region);
    if (days <= inThisMood || !faction.GetNationalRegions().Contains(region)) return forecast;

    const double left = double(days - inThisMood) * GetRecoveryPercent(record.PopBehaviour);
    int mood = Behaviour::Enthusiast;
    for (const int chance : GetMoodChances(record.Contentment)) {
        if (chance > 0) forecast.insert(ToWholeTurns(inThisMood + Round(left / std::max(1, GetRecoveryPercent(mood)))));
        ++mood;
    }
    return forecast;
}

} // namespace

std::optional<TTrainingDays> ForecastTraining(const TFaction& faction, const TUnitDef& def) {
    std::set<int> days;
    for (const TRegion* view : *faction.Regions)
        if (faction.CanRecruitUnitIn(view->UID, def.UID) == RecruitRefusal::None)
            days.merge(ForecastIn(faction, view->UID, CountDaysIn(faction, def, view->UID)));
    if (days.empty()) return std::nullopt;
    return TTrainingDays{*days.begin(), *days.rbegin()};
}

TTrainingDays ForecastTraining(const TUnit& unit) {
    const int daysLeft = unit.GetRecoveryDays();
    if (daysLeft == 0) return {};
    const std::set<int> days = ForecastIn(*unit.GetFaction(), unit.GetParentGroup()->StartSubSpace, daysLeft);
    return {*days.begin(), *days.rbegin()};
}
