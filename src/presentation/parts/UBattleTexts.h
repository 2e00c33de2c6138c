// The report of a battle as both interfaces read it.
#pragma once

#include "combat/records/UBattleSummary.h"

#include <optional>

class TFaction;
class TFactionDef;
class TModel;

struct TReadReport {
    TBattleSummary Battle;
    int Day = 0;
    bool HeldOut = false;                                ///< the battle has not taken the town
    const TFactionDef *Left = nullptr, *Right = nullptr; ///< the nations of the two sides
    int FirstRound = 0, LastRound = -1;                  ///< that his side fought, from 0; a last one of -1: none
};
/// Of the message that the player has opened, or of the battle in a replay. Nothing when that is no battle, or its
/// report is damaged.
std::optional<TReadReport> ReadBattleReport();

/// A leader as he was in the battle, who may have learnt much before it and since.
struct TLeaderRecord {
    int Strategic, Offensive, Defensive, Rank;
};
TLeaderRecord FindLeaderRecord(const TSideSummary& side, const TModel& leader);
/// "Marshal Edric Thornevale". The model of a common general is only called after his rank, which is said once.
std::string NameCommander(const TModel& leader, std::string_view title, std::string_view name);

/// "Caldrevine victory"
std::string DescribeBattleResult(const TBattleSummary& battle);
/// "Caldrevine victory, Aldmill, 1001 May, day 12"
std::string GetBattleTitle(const TReadReport& report);
/// Its two halves: who won where, and when.
std::string GetBattleHeading(const TReadReport& report);
std::string GetBattleDate(const TReadReport& report);
/// "Victory at Redferry", and "Fort Tarsk, May 1001, day 10"
std::string GetBattleOutcome(const TReadReport& report);
std::string GetBattlePlaceAndDate(const TReadReport& report);

/// Why the side that lost less has lost the battle. Empty where nobody would ask.
std::string ExplainOutcome(const TBattleSummary& battle, int ourLoss, int theirLoss);

/// Of last month's battles there between the player and that nation: how many men both led in the last one, and whether
/// they cost him far more than them. Empty without any.
std::string RecallBattles(const TFaction& enemy, int region);

/// Whether the land is of use to those who defend it: open country is not.
bool HasGroundToDefend(int region, int weather);

/// How much of both there is on our side, in percent; half when there is nothing on either.
int GetPercentOfBoth(int ours, int theirs);
/// The balance that shows it.
std::string GetSharePicture(int share);
