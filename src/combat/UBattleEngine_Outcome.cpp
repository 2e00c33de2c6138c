// Opening the records of a battle, and closing them: who won, what it brought him, and the message that tells of it.
#include "combat/UBattleEngine.h"
#include "combat/records/UBattleRecords.h"
#include "factions/UFaction.h"
#include "factions/UFactionHistory.h"
#include "factions/UFactions.h"
#include "factions/diplomacy/UDiploObject.h"
#include "factions/messages/UBattleNews.h"
#include "factions/messages/UGameEvent.h"
#include "forces/groups/UGroup.h"
#include "foundation/display/UDisplay.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/maths/UNumbers.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"
#include "world/UGroupTests.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

using TInvolved = std::vector<TFaction*>;

bool MoraleCounts() {
    return rulNationalMorale >= 0;
}

TFaction* OpponentOf(const TFaction& faction, const TInvolved& involved) {
    for (TFaction* other : involved)
        if (faction.IsEnemyOf(other)) return other;
    return nullptr;
}

void ReportLogicError(const char* text) {
    LogMsg({"TBattleEngine.CheckBattles", text}, Critical);
}

// --- Who won

/// The walls may have kept it out of the battle.
bool HasFought(const TGroup& group) {
    return !group.IsSheltered() || HasTarget(group) || group.Battle.PrevTargetFactionUID != NoUID;
}

/// Whoever has retreated still stands in the region until the next day, or has gone into the town. Ships in its port
/// hold no field for him or for the fallen, nor do a garrison that nobody has attacked and those who wanted to get away
/// as well.
bool HasLeftTheField(const TFaction& faction, const TInvolved& involved, int regionUID, int kind) {
    const auto hasRetreated = [](const TGroup* group) {
        return group->GetDisengageState() == DisengageState::Retreated ||
               (group->Battle.FledInside && !HasTarget(*group));
    };
    const auto stays = [&](const TFaction* side) {
        return AnyWhere(GroupsOf(*side, regionUID), [&](const TGroup* group) {
            return group->GetKind() == kind && HasFought(*group) && !hasRetreated(group) &&
                   group->GetDisengageState() != DisengageState::FailedToRetreat;
        });
    };
    const bool haveAllFallen = !AnyWhere(GroupsOf(faction, regionUID), [&](const TGroup* group) {
        return group->GetKind() == kind && HasFought(*group);
    });
    return (haveAllFallen || AnyWhere(GroupsOf(faction, regionUID), hasRetreated)) && !stays(&faction) &&
           !AnyWhere(involved, [&](const TFaction* ally) { return ally->IsAllyOf(&faction) && stays(ally); });
}

/// Of whoever leaves so many more of his own on the field, nobody says that he was the stronger.
bool HasBledTooMuch(const TFaction& faction, const TInvolved& involved) {
    constexpr int TooMuch = 2;
    int lost = 0, inflicted = 0;
    for (const TFaction* other : involved)
        (faction.IsEnemyOf(other) ? inflicted : lost) += other->Battle.Summary->Own.HitsTaken();
    return lost > TooMuch * inflicted;
}

/// Than the enemies that it sees. Ships in port win no battle on land, nor does a garrison that nobody has attacked.
bool IsStronger(const TFaction& faction, int regionUID) {
    const bool onLand = RegionDefs.IsLandRegion(regionUID);
    int lead = 0;
    for (const TGroup* group : GameSim->Regions->GetItem(regionUID).Groups) {
        if (!HasFought(*group) || (onLand && group->IsNaval())) continue;
        if (StandsInRelation(*group, Relation::Allied, &faction)) lead += group->GetStrength();
        if (StandsInRelation(*group, Relation::Enemy, &faction) && group->IsSeenBy(faction))
            lead -= group->GetStrength();
    }
    return lead > 0;
}

int ScoreOf(const TFaction& faction, const TFaction& opponent, const TInvolved& involved, int regionUID, int kind) {
    constexpr int Decisive = 5;
    const TRegionCmns& regions = *GameSim->Regions;
    const auto holdsField = [&](const TFaction& side) {
        return regions.CountGroupsSeen(kind, side, {.UnderFog = true}, Relation::Self, regionUID) > 0 &&
               !HasLeftTheField(side, involved, regionUID, kind);
    };

    int score = Decisive * (holdsField(faction) - holdsField(opponent));
    if (!HasBledTooMuch(faction, involved) && IsStronger(faction, regionUID)) ++score;
    if (MoraleCounts()) {
        score += faction.Battle.Routed ? -Decisive : opponent.Battle.Routed ? Decisive : 0;
        score += faction.Battle.Summary->Own.MoraleChange;
    }
    return score;
}

/// Also without an alliance, whoever has fought the same enemy.
bool SharesVictory(const TFaction& faction, const TFaction& winner, const TInvolved& involved) {
    const TFaction* opponent = OpponentOf(faction, involved);
    return faction.IsAllyOf(winner) || (opponent && opponent->IsEnemyOf(winner) && !faction.IsEnemyOf(winner));
}

/// The best score wins, and with it all who share the victory. A tie between others is a draw for all.
void DecideResults(const TInvolved& involved, int regionUID, int weather) {
    const int kind = RegionDefs.IsShipBarrier(regionUID, weather) ? ForceKind::Land : ForceKind::Naval;
    std::vector<int> scores;
    for (TFaction* faction : involved) {
        const TFaction* opponent = OpponentOf(*faction, involved);
        if (!opponent) ReportLogicError("Erroneous logic (2) while saving battle summary");
        faction->Battle.Result = BattleResult::Drawn;
        faction->Battle.OpponentTag = opponent ? opponent->GetTag() : "";
        scores.push_back(opponent ? ScoreOf(*faction, *opponent, involved, regionUID, kind) : 0);
    }

    const auto best = std::max_element(scores.begin(), scores.end());
    const TFaction& winner = *involved[best - scores.begin()];
    for (int index = 0; index < CountOf(involved); ++index)
        if (scores[index] == *best && !SharesVictory(*involved[index], winner, involved)) return;

    for (TFaction* faction : involved)
        if (OpponentOf(*faction, involved))
            faction->Battle.Result = SharesVictory(*faction, winner, involved) ? BattleResult::Won : BattleResult::Lost;
}

// --- What follows from it

/// Of what a side lost, this much falls into the winner's hands.
void ReduceToSpoils(TSideSummary& losses) {
    constexpr int SpoilsPercent = 20, PrisonersPercent = 25;
    losses.WarSupplyLost = Round(losses.WarSupplyLost * SpoilsPercent / 100.0);
    losses.ConscriptsLost = Round(losses.ConscriptsLost * PrisonersPercent / 100.0);
}

void TakeSpoils(TFaction& winner, const TFaction& loser, int regionUID) {
    TSideSummary& enemy = winner.Battle.Summary->Enemy;
    ReduceToSpoils(enemy);

    if (const int spoils = enemy.WarSupplyLost; spoils > 0) {
        if (aseWSUorSteelInDB) {
            winner.SetWSU(winner.GetWSU() + spoils);
            winner.History->Record(Stat::WSUCaptured, spoils);
        } else {
            winner.SetMoney(winner.GetMoney() + spoils);
        }
        winner.Events->MakeCaptureEquipmentsEvent(spoils, regionUID);
    }

    if (const int prisoners = enemy.ConscriptsLost; prisoners > 0) {
        winner.AddPrisonersOf(loser.GetTag(), prisoners);
        const int hundreds = Round(double(prisoners) / std::max(1, 100 / std::max(1, cbtMenPerConscriptPt)));
        if (hundreds > 0) winner.Events->MakeCapturePrisonersEvent(FromSurrender::No, hundreds, regionUID);
    }
}

void TakeHalfTheControl(TFaction& winner, TFaction& loser, int regionUID) {
    TRegion& gaining = winner.Regions->At(regionUID);
    TRegion& losing = loser.Regions->At(regionUID);
    const int half = losing.Control / 2;
    gaining.SetControl(gaining.Control + half);
    losing.SetControl(std::max(ctlContested, half));
}

void RewardWinner(TFaction& faction, TFaction& opponent, int regionUID) {
    TSideSummary& own = faction.Battle.Summary->Own;
    GameSim->DiploObjects->ChangeWarBalance(faction, opponent, own.MoraleChange);
    if (RegionDefs.IsLandRegion(regionUID)) {
        TakeSpoils(faction, opponent, regionUID);
        if (opponent.Battle.Result != BattleResult::Won) TakeHalfTheControl(faction, opponent, regionUID);
    }
    own.ConscriptsLost = own.WarSupplyLost = 0;
}

void CountTheCost(TFaction& faction, int regionUID) {
    TBattleSummary& summary = *faction.Battle.Summary;
    summary.Enemy.ConscriptsLost = summary.Enemy.WarSupplyLost = 0;
    if (faction.Battle.Result == BattleResult::Lost)
        ReduceToSpoils(summary.Own);
    else
        summary.Own.ConscriptsLost = summary.Own.WarSupplyLost = 0; // nobody gathers them from an undecided field

    if (faction.Battle.Routed)
        for (const TGroup* group : GroupsOf(faction, regionUID))
            for (TSubUnit* element : group->Elements())
                element->Turn.MeritPoints = std::min(0, element->Turn.MeritPoints);
    if (faction.Battle.Result == BattleResult::Lost && summary.Own.KillValue > 0)
        TBattleEngine::ChangeFactionValue(faction, -summary.Own.KillValue);
}

void ApplyResult(TFaction& faction, TFaction& opponent, int regionUID) {
    // No winner loses morale, and nobody else gains any.
    const bool won = faction.Battle.Result == BattleResult::Won;
    int& morale = faction.Battle.Summary->Own.MoraleChange;
    morale = won ? std::max(0, morale) : std::min(0, morale);
    opponent.Battle.Summary->Enemy.MoraleChange = morale;
    faction.SetMorale(faction.GetMorale() + morale);
    TBattleEngine::StoreHistoryStat(faction, morale);

    if (won)
        RewardWinner(faction, opponent, regionUID);
    else
        CountTheCost(faction, regionUID);
    faction.Victory.TurnBattleValues.push_back(morale);
}

// --- Telling of it

void CompleteSummary(TFaction& faction, const TFaction* opponent, int regionUID) {
    TBattleSummary& summary = *faction.Battle.Summary;
    summary.Result = faction.Battle.Result;
    summary.RegionUID = regionUID;
    summary.Turn = GameSim->CurrentTurn;
    summary.Own.FactionDefUID = faction.DefUID;
    summary.Enemy.FactionDefUID = opponent ? opponent->DefUID : NoUID;
    const TMapOffset view = Display().GetMapOffset().value_or(TMapOffset{});
    summary.ViewX = view.X;
    summary.ViewY = view.Y;
}

void PostReport(TFaction& faction, const TFaction& opponent, int regionUID, int day) {
    TBattleSummary& summary = *faction.Battle.Summary;
    const std::string text = summary.GetText();
    TBattleMessage message{regionUID, opponent.UID, day, GameSim->CurrentTurn, text};
    if (summary.Result == BattleResult::Drawn) return faction.Events->MakeBattleDrawEvent(message);

    if (MoraleCounts()) message.Morale = summary.Own.MoraleChange;
    if (summary.Result == BattleResult::Won)
        faction.Events->MakeBattleWonEvent(message);
    else
        faction.Events->MakeBattleLostEvent(message);
    // For the replay, which has no messages to ask.
    summary.StormFailed = faction.Events->Get(faction.Events->Count() - 1)->Value2 == TownBeatOffStorm;
}

bool TellsWhoMeets(const TGameEvent& message) {
    return message.SubType == MessageType::StartingFight || message.SubType == MessageType::JoiningFight;
}

/// Who won is told after who has met, and before what each of them lost.
void PutReportFirst(TFaction& faction, int newsBefore) {
    TGameEvents& log = *faction.Events;
    while (newsBefore < log.Count() && TellsWhoMeets(*log.Get(newsBefore))) ++newsBefore;
    if (newsBefore < log.Count()) log.Insert(newsBefore, log.ExtractAt(log.Count() - 1));
}

void ForgetLastBattle(TFaction& faction) {
    TFaction::TBattle& battle = faction.Battle;
    battle.Summary->Reset();
    battle.Result = BattleResult::Drawn;
    battle.OpponentTag.clear();
    battle.CommitState = TCommitState::Unchecked;
    battle.RoundsHeld = battle.CohesionMod = 0;
    battle.GuardWeight = 100;
    battle.Routed = false;
}

} // namespace

std::vector<TFaction*> TBattleEngine::ResetBattleSummaries(int regionUID) {
    const TRegionCmns& regions = *GameSim->Regions;
    TInvolved present;
    for (int uid : regions.GetFactionWithUnitsList(AnyKind, regionUID, PassiveGroups::Ignored))
        if (TFaction* faction = GameSim->Factions->GetFactionByUID(uid)) present.push_back(faction);
    // A faction that is attacked with nothing but passive groups needs a clean record too.
    for (TFaction* faction : regions.GetFactionsWithTargets(regionUID))
        if (!Contains(present, faction)) present.push_back(faction);

    for (TFaction* faction : present) ForgetLastBattle(*faction);
    for (TFaction* faction : present) faction->StoreInitialCombatInfos(regionUID);
    return present;
}

void TBattleEngine::OpenRecord(TFaction& faction, int regionUID) {
    ForgetLastBattle(faction);
    faction.StoreInitialCombatInfos(regionUID);
}

void TBattleEngine::ConcludeBattle(int regionUID, int weather, int day, const std::vector<TFaction*>& involved) {
    if (CountOf(involved) < 2)
        ReportLogicError("Erroneous logic while saving battle summary");
    else
        DecideResults(involved, regionUID, weather);

    for (TFaction* faction : involved)
        if (TFaction* opponent = OpponentOf(*faction, involved)) ApplyResult(*faction, *opponent, regionUID);

    for (TFaction* faction : involved) {
        const TFaction* opponent = OpponentOf(*faction, involved);
        CompleteSummary(*faction, opponent, regionUID);
        faction->Battle.Summary->PlansText = Plans.Serialize();
        if (!opponent) continue;
        PostReport(*faction, *opponent, regionUID, day);
        for (const auto& [reader, before] : Battle.NewsBefore)
            if (reader == faction) PutReportFirst(*faction, before);
    }
    ShowBattleEnd(regionUID);
}
