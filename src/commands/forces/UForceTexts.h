// What there is to say of a force while it gets its orders: its leader, its training, and what holds it in place.
#pragma once

#include "foundation/texts/ULocalize.h"

#include <string>

class TGroup;
class TSubUnit;
class TUnit;

/// A leader's ratings; the numbers may be marked up.
struct TRatingTexts {
    TLocalArgument Strategy, Attack, Defence;
};
/// "3-4-2", where a head or a hint says what they are.
std::string GetRatings(const TRatingTexts& ratings);
std::string GetRatings(const TSubUnit& leader);
/// The same in words, alone and behind a name.
std::string DescribeRatings(const TRatingTexts& ratings);
std::string DescribeRatings(const TSubUnit& leader);
std::string NameWithRatings(std::string_view name, const TRatingTexts& ratings);

/// "4 days", or "4 to 10 days" when it may be late.
std::string TellJourney(int days, int delay);
/// That its commander won't attack this month, and what the player can do about it.
std::string TellHesitation(const TGroup& group);
/// How far from its army a corps can go.
std::string TellReach(const TGroup& army);
/// Why a unit in training needs longer than was foretold when it was raised; empty when nothing is in its way.
std::string GetTrainingDelay(const TUnit& unit);
/// Why it stays where it is, and for how long; empty for a unit that can move.
std::string GetFixedText(const TUnit& unit);
/// The same of the first unit that holds the whole force in place.
std::string GetFixedText(const TGroup& group);
/// The cause alone, without what delays a unit in training.
std::string TellWhyFixed(const TUnit& unit);
/// The refusal of a force that is too heavy for the trains or boats that are left.
std::string WithWeightAndRoom(const std::string& refusal, int weight, int room);
/// How many turns at most have to be hosted until a unit that is being raised or rebuilt is ready; 0 for any other.
int GetTurnsInTraining(const TUnit& unit);
/// "2", or "2 to 3" when the people's mood or the nation's morale may change meanwhile.
std::string TellTurnsInTraining(const TUnit& unit);
