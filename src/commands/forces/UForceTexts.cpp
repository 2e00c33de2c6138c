// The sentences on leaders, training, and what holds a force in place.
#include "commands/forces/UForceTexts.h"

#include "factions/military/UTraining.h"
#include "foundation/UDates.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UScreenTexts.h"

namespace {

/// Without an open harbour nobody and nothing comes into a besieged town.
bool IsCutOff(const TGroup& group) {
    const TRegion* view = group.pStartRegion();
    return group.IsBesieged() && view && !view->HarborOperating;
}

} // namespace

std::string GetRatings(const TRatingTexts& ratings) {
    return Concat(ratings.Strategy.Text, "-", ratings.Attack.Text, "-", ratings.Defence.Text);
}

std::string GetRatings(const TSubUnit& leader) {
    return GetRatings({leader.StrategicRating(), leader.OffensiveRating(), leader.DefensiveRating()});
}

std::string DescribeRatings(const TRatingTexts& ratings) {
    return FormatLocal(GetLocalString("strInspectorRatings"), {ratings.Strategy, ratings.Attack, ratings.Defence});
}

std::string DescribeRatings(const TSubUnit& leader) {
    return DescribeRatings({leader.StrategicRating(), leader.OffensiveRating(), leader.DefensiveRating()});
}

std::string NameWithRatings(std::string_view name, const TRatingTexts& ratings) {
    return FormatLocal(GetLocalString("strNameWithRatings"), {name, ratings.Strategy, ratings.Attack, ratings.Defence});
}

std::string TellJourney(int days, int delay) {
    if (delay > 0) return FormatLocal(GetLocalString("strDaysFromTo"), {days, days + delay});
    // Next month the weather will be another, and so will the troops.
    if (days > DaysPerTurn) return FormatLocal(GetLocalString("strAboutDays"), {days});
    return Concat(days, " ", days > 1 ? strDays : strDay);
}

std::string TellHesitation(const TGroup& group) {
    return FormatLocal(strUnActivated, {MarkNumber(group.GetCommandCapacity()), MarkNumber(group.GetCommandNeed())});
}

std::string TellReach(const TGroup& army) {
    const int reach = std::min(army.GetGHQBonus(GHQRangeFor::Actions), army.GetGHQBonus(GHQRangeFor::Stacks));
    return FormatLocal(GetLocalString("strReachOfArmy"), {reach});
}

std::string GetTrainingDelay(const TUnit& unit) {
    const TGroup* group = unit.GetParentGroup();
    if (!rulCohesion || !group || !unit.HasMarkedElement()) return "";
    if (!unit.IsSupplied()) return GetLocalString("strTrainingHungry");
    if (unit.IsNewRecruit() && IsCutOff(*group)) return GetLocalString("strTrainingRests");
    return group->IsLand() && group->IsBesieged() ? GetLocalString("strTrainingSlowed") : "";
}

std::string TellWhyFixed(const TUnit& unit) {
    const std::string name = unit.GetDisplayName();
    if (unit.Fixed == -FixedForGood) return FormatLocal(strFixedFriend, {name});
    if (unit.Fixed == FixedForGood) return FormatLocal(strFixedPermanent, {name});
    if (unit.Fixed < 0) return FormatLocal(strFixedTurnsAndFriend, {name, MarkNumber(-unit.Fixed)});
    if (unit.Fixed > 0) return FormatLocal(strFixedTurns, {name, MarkNumber(unit.Fixed)});
    if (unit.GetMinMoveRatio() > 0) return "";
    return GetTurnsInTraining(unit) > 0
               ? FormatLocal(GetLocalString("strUnitInTraining"), {name, TellTurnsInTraining(unit)})
               : FormatLocal(strStaticUnit, {name});
}

std::string GetFixedText(const TUnit& unit) {
    const std::string reason = TellWhyFixed(unit), delay = reason.empty() ? "" : GetTrainingDelay(unit);
    return delay.empty() ? reason : Concat(reason, " ", delay);
}

std::string GetFixedText(const TGroup& group) {
    for (const TUnit* unit : group.Units)
        if (const std::string reason = GetFixedText(*unit); !reason.empty()) return reason;
    return "";
}

std::string WithWeightAndRoom(const std::string& refusal, int weight, int room) {
    return Concat(
        refusal, " ",
        FormatLocal(GetLocalString("strGUI_WeightAndRoom"), {MarkNumber(weight), MarkNumber(std::max(room, 0))}));
}

int GetTurnsInTraining(const TUnit& unit) {
    return ForecastTraining(unit).Latest / DaysPerTurn;
}

std::string TellTurnsInTraining(const TUnit& unit) {
    const TTrainingDays days = ForecastTraining(unit);
    return WriteSpan(days.Soonest / DaysPerTurn, days.Latest / DaysPerTurn);
}
