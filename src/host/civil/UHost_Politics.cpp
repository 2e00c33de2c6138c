// Rulers and elections, what players ask of their allies, and the end of the game.
#include "ai/UAIEngine.h"
#include "ai/UAIFactionGuide.h"
#include "foundation/texts/ULocalize.h"
#include "host/civil/UPeoplePhase.h"
#include "rules/URulerDef.h"

namespace {

// --- Rulers

/// By the kind of faction, then by position.
constexpr std::string_view GenericRulerTags[][RulerPosition::Count] = {
    {"*GenericRulerMajor*", "*GenericPMVMajor*"},
    {"*GenericRulerMinor*", "*GenericPMMinor*"},
    {"*GenericRulerUnstable*", "*GenericPMUnstable*"},
    {"*GenericRulerTribal*", "*GenericPMTribal*"},
};

const TRulerDef* FindGenericRuler(int kind, int position) {
    const std::string_view tag =
        GenericRulerTags[IsIndexOf(kind, GenericRulerTags) ? kind : FactionKind::Tribal][position];
    for (const TRulerDef* def : LastToFirst(RulerDefs))
        if (def->HasAttribute(tag)) return def;
    return nullptr;
}

void CountDownToElection(TFaction& faction, int position) {
    // Called by a script at shorter notice than usual.
    const bool isNear = faction.Politics.ElectionCountdown[position] <= rulerElectionPreAdvise;
    if (isNear && !faction.Politics.ElectionCandidates.HasKey(position)) faction.FillCandidates(position);

    if (faction.IsElectionDue(position)) {
        faction.HoldElection(position);
        faction.ClearCandidates(position);
        faction.RestartElectionCounter(position);
    } else {
        faction.ReduceElectionCounter(position);
    }
    if (!faction.IsElectionPreAdvise(position)) return;
    faction.ClearCandidates(position); // of a vote that a script has put off
    faction.FillCandidates(position);
}

void TendPosition(TFaction& faction, int position) {
    if (faction.IsPositionEmpty(position))
        if (const TRulerDef* standIn = FindGenericRuler(faction.GetKind(), position))
            faction.AssignRuler(standIn->UID, position);

    if (faction.IsElectivePosition(position))
        CountDownToElection(faction, position);
    else if (faction.CheckRulerDeath(position))
        faction.ReplaceRuler(position);
}

// --- Victory

bool HasLost(VictoryState state) {
    return state == VictoryState::Collapse || state == VictoryState::BehindOnPoints;
}

void RemindOfOutcome(TFaction& faction) {
    const VictoryState state = faction.Victory.State;
    const char* key = HasWon(state) ? "strVictoryReminder" : HasLost(state) ? "strDefeatReminder" : "strDrawReminder";
    faction.Events->MakeScriptEventMessage({.Title = GetLocalString(key)});
}

void AccrueVictoryPoints(TFaction& faction) {
    const int before = faction.GetVP();
    faction.SetVP(before + faction.CalcVPAccrual());
    faction.History->Record(Stat::VPObjectives, faction.GetVP() - before);
}

void LogOutcome(const TFaction& faction, std::string_view outcome) {
    const int needed = faction.Victory.ObjectivesToWin;
    if (rulNationalMorale >= VictoryMode::Morale)
        THost::Log({"THost.CheckVictory", "Faction", faction.GetName(), outcome,
                    "VP or Prestige / Coeff Required:", Concat(faction.GetVP(), '/', needed)});
    else
        THost::Log({"THost.CheckVictory", "Faction", faction.GetName(), outcome,
                    "Strat Cities Held / Required:", Concat(faction.GetHeldRegionVP(), '/', needed),
                    "Obj Cities / Total:", Concat(faction.GetObjectivesHeld(), '/', faction.GetObjectivesCount())});
}

/// The winner with the most victory points, and the loser with the fewest.
struct TVerdict {
    const TFaction* Leader = nullptr;
    const TFaction* Laggard = nullptr;
};

TVerdict JudgeNations() {
    TVerdict verdict;
    for (TFaction* faction : *GameSim->Factions) {
        if (faction->IsTribal()) continue;
        faction->RecountHeldObjectives();
        faction->Victory.State = faction->CheckVictory();
        if (HasWon(faction->Victory.State)) {
            if (!verdict.Leader || faction->GetVP() > verdict.Leader->GetVP()) verdict.Leader = faction;
            LogOutcome(*faction, "qualify has being victorious");
        } else if (HasLost(faction->Victory.State)) {
            if (!verdict.Laggard || faction->GetVP() < verdict.Laggard->GetVP()) verdict.Laggard = faction;
            LogOutcome(*faction, "qualify has being defeated");
        }
    }
    return verdict;
}

/// What the verdict means for a faction that has neither won nor lost by itself.
VictoryState ShareOutcome(const TFaction& faction, const TVerdict& verdict) {
    if (verdict.Leader) return faction.IsAllyOf(verdict.Leader) ? VictoryState::AheadOnPoints : VictoryState::Collapse;
    if (!verdict.Laggard)
        return GameSim->CurrentTurn >= GameSim->LastTurn ? VictoryState::BehindOnPoints : VictoryState::Undecided;
    if (faction.IsEnemyOf(verdict.Laggard)) return VictoryState::Victory;
    return faction.IsAllyOf(verdict.Laggard) ? VictoryState::BehindOnPoints : VictoryState::AheadOnPoints;
}

void AnnounceOutcome(TFaction& faction) {
    switch (faction.Victory.State) {
    case VictoryState::Victory: return faction.Events->MakeVictoryMessage(faction.Slots[Slot::WinParams]);
    case VictoryState::AheadOnPoints: return faction.Events->MakeVictoryMessage(faction.Slots[Slot::WinParamsVP]);
    case VictoryState::Collapse: return faction.Events->MakeDefeatMessage(faction.Slots[Slot::LoseParams]);
    case VictoryState::BehindOnPoints: return faction.Events->MakeDefeatMessage(faction.Slots[Slot::LoseParamsVP]);
    case VictoryState::Undecided: return;
    }
}

} // namespace

bool THost::CheckPoliticalSystem() {
    // Only the full diplomacy has rulers.
    if (GameSim->IsTutorial || rulPoliticalMode < RuleMode::Simple || rulDiplomacyMode < DiplomacyMode::ByTreaties)
        return true;
    return Phase("CheckPoliticalSystem", [] {
        for (TFaction* faction : *GameSim->Factions) {
            if (faction->IsTribal() && faction->Groups.IsEmpty()) continue;
            for (int position = 0; position < RulerPosition::Count; ++position) TendPosition(*faction, position);
        }
    });
}

bool THost::ApplyAllyAIRequests() {
    for (const TFaction* player : *GameSim->Factions) {
        if (player->IsComputerPlayer()) continue;
        for (const auto& [allyUID, text] : player->AI.Guide->AllyRequests) {
            // The requests come from an orders file, which could name an enemy as well.
            const TFaction* ally = GameSim->Factions->GetFactionByUID(allyUID);
            const int regionUID = GetIntField(text, 1, '/', NoUID);
            if (ally && ally->IsComputerPlayer() && player->IsMilitaryAllyOf(ally) && RegionDefs.IsRegion(regionUID))
                ally->AI.Guide->SetInterest(regionUID,
                                            std::min(GetIntField(text, 2, '/'), TAIFactionGuide::MostInterestAsked));
        }
        player->AI.Guide->ClearAllyRequests();
    }
    return true;
}

bool THost::CheckVictory() {
    const TFactions& factions = *GameSim->Factions;
    LogPhaseStart("CheckVictory");
    return QuietPhase("CheckVictory", [&] {
        const bool over = GameSim->IsGameOverTurn() != 0;
        for (TFaction* faction : factions)
            if (!faction->IsTribal()) over ? RemindOfOutcome(*faction) : AccrueVictoryPoints(*faction);
        if (over) return;

        const TVerdict verdict = JudgeNations();
        for (TFaction* faction : factions) {
            VictoryState& state = faction->Victory.State;
            if (state == VictoryState::Undecided) state = ShareOutcome(*faction, verdict);
            AnnounceOutcome(*faction);
        }
        LogPhaseEnd("CheckVictory");
    });
}
