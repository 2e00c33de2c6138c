// Objectives, towns and victory points, as the ledger and the hints tell them.
#pragma once

#include "factions/politics/UVictory.h"
#include "foundation/UTypes.h"

#include <string>
#include <vector>

class TFaction;

/// A town is better known than the region round it.
std::string NameOfPlace(int region);
/// Who holds an objective, for the player or as an ally; nobody while the player has no firm hold on one of his own.
const TFaction* FindObjectiveHolder(int region);
/// The victory points that an objective gives the nation in each turn while it holds it.
int GetPointsATurn(const TFaction& nation, int objective);
/// The victory points that the next turn brings; none once the game is over.
int ForecastVPGain(const TFaction& nation);
/// Whether more than the towns and objectives that it holds has a part in them.
bool HasOtherVPGains(const TFaction& nation);
/// Regions of its own whose victory points it doesn't get.
std::vector<int> ListUnsecuredTowns(const TFaction& nation);
/// What that sum is made of: "Towns 19, goals 6, diplomacy -1". Empty when it is 0.
std::string DescribeVPGain(const TFaction& nation);
/// What its towns must be worth for it to win; 0 where that decides nothing, or where all towns of the map are worth
/// less.
int GetTownsToWin(const TFaction& nation);
/// Its morale or points. Of the player what this turn's orders leave, as in the bar at the top.
int GetStanding(const TFaction& nation, int asset);
/// One thing that a nation needs to win, and how far it is.
struct TProgress {
    std::string Name, Figures, Hint;
    int Reached = 0, Needed = 0;
};
/// Its objectives, its towns, and its victory points beside those of whoever has most. Where the first two can win the
/// game, the names make a sentence: "Hold all goals", "and towns worth", "or lead in points".
std::vector<TProgress> ListProgress(const TFaction& nation);
/// How many objectives it holds, and how many it needs to win.
std::string DescribeObjectivesHeld(const TFaction& nation);
/// What its towns bring in each turn, and what they must bring to win.
std::string DescribeTownsHeld(const TFaction& nation);

/// Somebody has won by what he holds, however many victory points others have.
bool IsDecidedByGoals();

// --- What the end of a game compares: fields of TRanking
int GetScore(const TFaction& nation, int field);
/// Rebels have scores too, and are no nation.
bool IsRanked(const TFaction& faction);
std::vector<const TFaction*> ListRanked();
/// Who has most there among the others; nobody when none has any.
const TFaction* FindBestRival(const TFaction& nation, int field);
/// What has decided the game, and for whom: it may be an ally. Empty when no nation has won by itself.
std::string TellWhoWon();
/// Which of our goals we hold, and which not, in a sentence each.
Lines TellGoals();
/// That we have won without our capital, in a sentence; empty otherwise.
std::string TellOfLostCapital();
/// Our land and army, in a sentence; empty when hardly any is left.
std::string TellWhatWeHold();
/// "June 1001, after 2 turns"
std::string TellDateAndTurns(std::string_view between);
