// The forecast of how long recruits will train.
#include "factions/military/UTraining.h"

#include "factions/UFaction.h"
#include "forces/groups/UGroup.h"
#include "foundation/UDates.h"
#include "foundation/maths/UNumbers.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/regions/UPopularMood.h"
#include "world/regions/URegionCommon.h"

#include <algorithm>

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
    return days + DaysToEndOfTurn(days);
}

/// A nation at war, or in high or low spirits, may see its morale change, and with it both the bar that recruits must
/// reach and how fast they learn. In the last two months a fall lowers the bar as much as it slows them.
TTrainingDays AllowForMorale(const TFaction& faction, TTrainingDays days) {
    constexpr int stepPercent = 5;
    const bool maySway = rulNationalMorale >= 0 && (faction.IsAtWar() || faction.GetMoraleEfficiency() != 100);
    const auto sway = [&](int known, int percent) {
        return maySway && known > 2 * DaysPerTurn ? ApplyPercent(known, percent) : known;
    };
    return {sway(days.Soonest, -stepPercent), sway(days.Latest, stepPercent)};
}

/// For recruits who would train for so many days in the people's present mood.
TTrainingDays ForecastIn(const TFaction& faction, int region, int days) {
    TTrainingDays forecast{days, days};
    const std::optional<int> turns = CountTurnsToNewMoods(GameSim->CurrentTurn);
    const int inThisMood = turns ? *turns * DaysPerTurn : days;
    const TRegionCmn& record = *GameSim->Regions->Fetch(region);
    if (days > inThisMood && faction.GetNationalRegions().Contains(region)) {
        const double left = double(days - inThisMood) * GetRecoveryPercent(record.PopBehaviour);
        int mood = Behaviour::Enthusiast;
        for (const int chance : GetMoodChances(record.Contentment)) {
            if (chance > 0) forecast.Add(inThisMood + Round(left / std::max(1, GetRecoveryPercent(mood))));
            ++mood;
        }
    }
    forecast = AllowForMorale(faction, forecast);
    return {ToWholeTurns(forecast.Soonest), ToWholeTurns(forecast.Latest)};
}

} // namespace

void TTrainingDays::Add(int days) {
    Soonest = std::min(Soonest, days);
    Latest = std::max(Latest, days);
}

std::optional<TTrainingDays> ForecastTraining(const TFaction& faction, const TUnitDef& def) {
    std::optional<TTrainingDays> forecast;
    for (const TRegion* view : *faction.Regions) {
        if (faction.CanRecruitUnitIn(view->UID, def.UID) != RecruitRefusal::None) continue;
        const TTrainingDays here = ForecastIn(faction, view->UID, CountDaysIn(faction, def, view->UID));
        if (!forecast) forecast = here;
        forecast->Add(here.Soonest);
        forecast->Add(here.Latest);
    }
    return forecast;
}

TTrainingDays ForecastTraining(const TUnit& unit) {
    if (!unit.HasMarkedElement()) return {};
    // Who has reached the bar meanwhile is let go in the course of the turn.
    const int days = std::max(unit.GetRecoveryDays(), 1);
    return ForecastIn(*unit.GetFaction(), unit.GetParentGroup()->StartSubSpace, days);
}
