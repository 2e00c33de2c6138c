// Finding the report that the player wants to see.
#include "presentation/parts/UBattleTexts.h"

#include "commands/UScreen.h"
#include "commands/game/UReplayCommands.h"
#include "commands/states/UGameStates.h"
#include "factions/messages/UBattleNews.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UScreenTexts.h"
#include "rules/UFactionDef.h"
#include "settings/UInterfaceSettings.h"
#include "settings/USettings.h"

namespace {

/// That of its leader, unless there is none or the settings want the faction itself.
const TFactionDef* FindNation(const TSideSummary& side) {
    const bool hasLeader = side.LeaderModelUID != NoUID && !inoMainFactionInBattleReport;
    const TModel* leader = hasLeader ? Models.TryGet(side.LeaderModelUID) : nullptr;
    const TFactionDef* nation =
        leader && leader->NationTag != FactionTag::Common ? FactionDefs.GetByTag(leader->NationTag) : nullptr;
    return nation ? nation : FactionDefs.GetFactionByUID(side.FactionDefUID, TFactionDefs::LogMissing::No);
}

/// What was fought over there: "Fort Tarsk", or "Fort Tarsk held out"; after a battle in the field "outside Fort
/// Tarsk". Empty where the region has no such place.
std::string DescribePlace(const TReadReport& report) {
    const TBattleSummary& battle = report.Battle;
    const int region = battle.RegionUID;
    const std::string& place = GameSim->Regions->GetPlaceName(region);
    if (place == RegionDefs.Get(region)->Name) return "";
    if (battle.StormFailed) return place; // the title tells already that it held out
    if (report.HeldOut) return FormatLocal(GetLocalString("strBattleHeldOut"), {place});
    const bool wasDefended = battle.Own.ShelteredPercent > 0 || battle.Enemy.ShelteredPercent > 0;
    return wasDefended ? place : FormatLocal(GetLocalString("strBattleOutside"), {place});
}

/// As the planner and the messages call it, with that place: "Redferry (Fort Tarsk)".
std::string NameBattlefield(const TReadReport& report) {
    const std::string &name = RegionDefs.Get(report.Battle.RegionUID)->Name, place = DescribePlace(report);
    return place.empty() ? name : Concat(name, " (", place, ")");
}

std::optional<TReadReport> FindReport() {
    if (GameStates.IsInState(stReplay)) {
        const std::vector<TBattleSummary>& battles = ReplayPlayer.GetBattles();
        const TBattleSummary* battle = Screen.ReplayBattle;
        if (!battle && !battles.empty()) battle = &battles.front();
        if (!battle) return std::nullopt;
        return TReadReport{.Battle = *battle, .Day = ReplayPlayer.GetShot().Day};
    }
    const TGameEvent* message = Screen.Selection.Message;
    if (!message || !TellsOfBattle(*message)) return std::nullopt;
    TReadReport report{.Day = message->Day, .HeldOut = message->TownHeldOut()};
    if (!report.Battle.UnSerialize(message->Detail)) return std::nullopt;
    report.Battle.StormFailed = report.HeldOut && message->Value2 == TownBeatOffStorm;
    return report;
}

} // namespace

std::optional<TReadReport> ReadBattleReport() {
    std::optional<TReadReport> report = FindReport();
    if (!report || !RegionDefs.IsRegion(report->Battle.RegionUID)) return std::nullopt;
    // Whoever had the better of it, those who hold the walls have not been beaten.
    if (report->Battle.StormFailed) report->Battle.Result = BattleResult::Drawn;
    const TBattleSummary& battle = report->Battle;
    report->Left = FindNation(battle.Own);
    report->Right = FindNation(battle.Enemy);
    if (!report->Left || !report->Right) {
        LogMsg({"The report of a battle", "One faction was not found"}, Reporting);
        return std::nullopt;
    }
    const auto wasFought = [&](int round) {
        return battle.Log.CountRoundEntries(round, TRecordSide::Own) > 0 ||
               battle.Log.CountRoundEntries(round, TRecordSide::Enemy) > 0;
    };
    // Whoever is drawn into a battle of others may miss its first rounds.
    for (int round = cbtNbRoundsPerDay - 1; round >= 0; --round)
        if (wasFought(round)) {
            report->LastRound = std::max(report->LastRound, round);
            report->FirstRound = round;
        }
    return report;
}

std::string DescribeBattleResult(const TBattleSummary& battle) {
    if (battle.StormFailed) return GetLocalString("strResultStormFailed");
    const std::string& text = battle.Result == BattleResult::Won    ? strResultVictory
                              : battle.Result == BattleResult::Lost ? strResultDefeat
                                                                    : strResultDraw;
    const TFactionDef* nation = FindNation(battle.Own);
    return FormatLocal(text, {nation ? nation->AdjectiveF : std::string()});
}

std::string GetBattleTitle(const TReadReport& report) {
    return Concat(DescribeBattleResult(report.Battle), ", ",
                  FormatLocal(GetLocalString("strBattleTitle"),
                              {NameBattlefield(report), TurnDateLabel(report.Battle.Turn, WithComma::No), report.Day}));
}

std::string GetBattleOutcome(const TReadReport& report) {
    const int result = report.Battle.Result;
    const char* text = report.Battle.StormFailed      ? "strBattleStormFailedAt"
                       : result == BattleResult::Won  ? "strBattleWonAt"
                       : result == BattleResult::Lost ? "strBattleLostAt"
                                                      : "strBattleDrawnAt";
    return FormatLocal(GetLocalString(text), {RegionDefs.Get(report.Battle.RegionUID)->Name});
}

std::string GetBattlePlaceAndDate(const TReadReport& report) {
    const std::string place = DescribePlace(report);
    return place.empty() ? GetBattleDate(report) : Concat(Capitalised(place), ", ", GetBattleDate(report));
}

std::string ExplainOutcome(const TBattleSummary& battle, int ourLoss, int theirLoss) {
    const bool weLost = battle.Result == BattleResult::Lost && ourLoss < theirLoss;
    const bool theyLost = battle.Result == BattleResult::Won && theirLoss < ourLoss;
    if (!weLost && !theyLost) return "";
    const TSideSummary &loser = weLost ? battle.Own : battle.Enemy, &winner = weLost ? battle.Enemy : battle.Own;
    const bool onlyLoserLeft = loser.RetreatDecisions > 0 && winner.RetreatDecisions == 0;
    const char* why = onlyLoserLeft && loser.GroupsCornered > 0 ? "HadNoWayOut"
                      : onlyLoserLeft                           ? "SoughtRetreat"
                      : loser.MoraleChange < 0                  ? "LostMorale"
                                                                : "StoodLess";
    return GetLocalString(Concat(weLost ? "strBattleWe" : "strBattleThey", why));
}

std::string RecallBattles(const TFaction& enemy, int region) {
    constexpr int FarMore = 2;
    int lastDay = 0, ourMen = 0, theirMen = 0, ourLoss = 0, theirLoss = 0;
    for (const TGameEvent* message : *GameSim->PlayerFaction->Events) {
        TBattleSummary battle;
        if (!TellsOfBattle(*message) || message->RegionUID != region || !battle.UnSerialize(message->Detail) ||
            battle.Enemy.FactionDefUID != enemy.DefUID)
            continue;
        ourLoss += battle.Own.LossTotals.Men;
        theirLoss += battle.Enemy.LossTotals.Men;
        if (message->Day < lastDay) continue;
        lastDay = message->Day;
        ourMen = battle.Own.StartTotals.Men;
        theirMen = battle.Enemy.StartTotals.Men;
    }
    if (lastDay == 0) return "";
    return FormatLocal(GetLocalString(ourLoss > FarMore * theirLoss ? "strFoughtThereDearly" : "strFoughtThere"),
                       {theirMen, ourMen});
}

bool HasGroundToDefend(int region, int weather) {
    const TTerrainDef* terrain = RegionDefs.GetTerrainDef(region);
    for (int subType = 0; terrain && subType < TTerrainDef::SubTypeCount; ++subType)
        if (terrain->GetATKFire(weather, subType) < terrain->GetDEFFire(weather, subType) ||
            terrain->GetATKProt(weather, subType) < terrain->GetDEFProt(weather, subType) ||
            terrain->GetATKTQ(weather, subType) < terrain->GetDEFTQ(weather, subType))
            return true;
    return false;
}

int GetPercentOfBoth(int ours, int theirs) {
    constexpr double whole = 100;
    constexpr int even = 50;
    return ours + theirs > 0 ? Round(whole * ours / (ours + theirs)) : even;
}

std::string GetSharePicture(int share) {
    return Concat("PowerShare_", share, ".png");
}

std::string GetBattleHeading(const TReadReport& report) {
    return Concat(DescribeBattleResult(report.Battle), ", ", NameBattlefield(report));
}

std::string GetBattleDate(const TReadReport& report) {
    return FormatLocal(GetLocalString("strBattleWhen"), {TurnDateLabel(report.Battle.Turn, WithComma::No), report.Day});
}

TLeaderRecord FindLeaderRecord(const TSideSummary& side, const TModel& leader) {
    constexpr int fieldsOfLeader = 6;
    const int count = CountFields(side.LeadersText) / fieldsOfLeader;
    for (int index = 0; index < count; ++index) {
        const auto number = [&](int field) { return GetIntField(side.LeadersText, index * fieldsOfLeader + field); };
        if (number(1) == leader.UID) return {number(2), number(3), number(4), number(5)};
    }
    return {leader.Strategic, leader.Offensive, leader.Defensive, leader.LeaderRank};
}

std::string NameCommander(const TModel& leader, std::string_view title, std::string_view name) {
    return leader.Name == leader.Title ? std::string(title) : Concat(title, " ", name);
}
