// The computer's turn: which factions it plays, and what it hands in and writes down for each.
#include "ai/UAIEngine.h"

#include "ai/survey/UAITheaters.h"
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/economy/UEconomy.h"
#include "factions/messages/UNews.h"
#include "forces/groups/UGroup.h"
#include "foundation/UGuard.h"
#include "foundation/UProfiler.h"
#include "foundation/display/UDisplay.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UText.h"
#include "game/UGameFile.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "platform/FileSystem.h"
#include "settings/USettings.h"

namespace {

void PrepareLogFolders() {
    const std::string maps = JoinPath(AILogsFolder, "Maps");
    const auto isLink = [](std::string_view folder) { return platform::IsLink(folder); };
    if (std::ranges::none_of(std::array{LogsFolder, AILogsFolder, maps}, isLink)) {
        if (sysDeleteAILogs) DeleteMatchingFiles(JoinPath(AILogsFolder, "*.*"));
        DeleteMatchingFiles(JoinPath(maps, "*.*"));
    }
    CreateFolders(maps);
}

void WriteResources(const TFaction& faction, std::string_view when, AppendToFile append) {
    if (!Verbosity_AIAssets) return;
    GameSim->Economy->DumpResourceList(Concat(faction.GetName(), when), faction.GetResourcesList(), append,
                                       NonZeroOnly::Yes,
                                       JoinPath(LogsFolder, Concat("T", GameSim->CurrentTurn, "-Resources.csv")));
}

/// The player at this machine may go on without orders of his own.
bool IsPlayedHere(const TFaction& faction) {
    return &faction == GameSim->PlayerFaction && GameSim->Host->Unattended;
}

void DecideWhoPlays(TAIEngine& engine, TFaction& faction) {
    const bool isFirstTurn = GameSim->CurrentTurn == GameSim->StartTurn;
    // Where the computer doesn't play, nobody is asked for his orders, and he keeps his seat all the same.
    const bool mayBeLate = !isFirstTurn && (GameSim->SkipOrdersCheck || !AIActivated);
    const bool playerIsLate = faction.IsOpenToPlayers() && mayBeLate;
    if (!AllAI && (IsPlayedHere(faction) || THost::HasOrders(faction)))
        faction.AILevel = PlayedBy::Human;
    else if (AllAI || AIDoTakeOver || isFirstTurn || playerIsLate || !faction.IsActive()) {
        const bool hasPlayer = faction.IsOpenToPlayers() && !AllAI && !faction.IsComputerPlayer();
        if (hasPlayer && playerIsLate) engine.LatePersons.try_emplace(faction.UID, faction);
        if (hasPlayer && isFirstTurn && !sysNFS) engine.Newcomers.try_emplace(faction.UID, faction);
        faction.AILevel = AIDiffLevel;
    }
}

bool PlayFaction(TAIEngine& engine, TFaction& faction) {
    const TStopwatch stopwatch;
    TAIEngine::LogAI({"Processing ", faction.UID, faction.GetName()});
    DecideWhoPlays(engine, faction);
    if (faction.Seat.Eliminated != 0 || !AIActivated || GameSim->IsTutorial) return true;
    if (faction.IsComputerPlayer() && !faction.IsActive() && faction.IsTribal()) {
        engine.CalcTribalBehavior(faction);
        return true;
    }

    THost& host = *GameSim->Host;
    if (faction.IsComputerPlayer()) {
        Display().SetStatusText(Concat(GetLocalString("strGenAIFiles"), ' ', faction.GetName()));
        host.UpdateDisplay();
    }
    ScopedValue planning(host.Planning, {.Active = true, .Pickable = {}, .Passable = {}});
    const bool played = engine.Process(faction.UID);
    if (faction.IsComputerPlayer()) ++host.ComputedAIFactions;
    WriteResources(faction, " (after AI spending)", AppendToFile::Yes);
    TAIEngine::LogAI({"AI Process done in ", stopwatch.Milliseconds(), "ms"});
    return played;
}

} // namespace

bool TAIEngine::Execute() {
    LatePersons.clear();
    Newcomers.clear();
    if (GameSim->Host->SpeedHosting != 0) {
        // Or the next turn would wait for orders from nations that have no player.
        for (TFaction* faction : *GameSim->Factions) DecideWhoPlays(*this, *faction);
        return true;
    }
    return Guarded({"TAIEngine.Execute", Critical}, false, [&] {
        PrepareLogFolders();
        // Each faction's threat is measured against the power sums of all.
        if (AIActivated)
            for (TFaction* faction : *GameSim->Factions) faction->CalcGuidePowerSums();
        for (TFaction* faction : *GameSim->Factions) {
            if (!sysNFS) faction->CalcPowerValues();
            if (AIActivated) CalcFactionThreat(*faction);
            const bool first = faction == GameSim->Factions->Get(0);
            WriteResources(*faction, " (before AI spending)", first ? AppendToFile::No : AppendToFile::Yes);
        }
        GameSim->Economy->UpdateTradeAreaTotals();
        for (TFaction* faction : *GameSim->Factions)
            if (!PlayFaction(*this, *faction)) return false;
        return true;
    });
}

bool TAIEngine::PlaysForGood(const TFaction& faction) const {
    return faction.IsComputerPlayer() && !LatePersons.contains(faction.UID);
}

bool TAIEngine::StandsIn(const TFaction& faction) const {
    return LatePersons.contains(faction.UID) || Newcomers.contains(faction.UID);
}

void TAIEngine::GiveSeatsBack() {
    const auto handOver = [](TFaction& faction, const TLastingOrders& own) {
        if (AIActivated) own.PutBack(faction);
        faction.Events->AddMessage(AIActivated ? News::OrdersByComputer : News::OrdersStood, NoUID);
    };
    for (const auto& [uid, own] : std::exchange(Newcomers, {}))
        if (TFaction* faction = GameSim->Factions->GetFactionByUID(uid)) handOver(*faction, own);
    for (const auto& [uid, own] : std::exchange(LatePersons, {}))
        if (TFaction* faction = GameSim->Factions->GetFactionByUID(uid)) {
            faction->AILevel = PlayedBy::Human;
            handOver(*faction, own);
        }
}

bool TAIEngine::Process(int factionUID) {
    TFaction* faction = GameSim->Factions->GetFactionByUID(factionUID);
    if (!faction) {
        LogAI({"TAIEngine.Process, faction not found", factionUID}, ErrorLogLevel());
        return false;
    }
    return Guarded({"TAIEngine.Process - Main", Critical}, false, [&] {
        LogAI({""});
        ScopedValue fresh(Pass, {});
        Pass.Faction = faction;
        Pass.AtPeace = faction->IsAtPeace();
        Pass.AtPeaceWithAll = faction->IsAtPeaceWithTribes() && !FacesRebels(*faction);
        Pass.Dormant = faction->IsDormant();
        SetProgress(1);
        if (!Pass.Dormant) faction->RebuildPathfinderLinks();
        LogAI({"*** Starting Process on", faction->GetName(), "AILevel", faction->AILevel, "Kind:", faction->GetKind(),
               "Dormant", Pass.Dormant ? "YES" : "NO", "Turn:", GameSim->CurrentTurn - GameSim->StartTurn,
               GameSim->GameFilePath, "***"});

        if (faction->IsComputerPlayer() || aiAllDumps) {
            if (aiUsesFronts) CreateFrontsLists(*faction);
            InitAndDumpData(*faction);
        }
        if (!faction->IsComputerPlayer()) return true;
        if (!RunSteps(*faction)) return false;

        SetProgress(98);
        if ((!rulNoOrderFileForAI || aiFlushOnCalc) && !GameSim->Host->WriteComputerOrders(*faction))
            LogMsg({"TAIEngine.Process", "Unable to write", THost::GetOrdersPath(*faction)},
                   Warning); // the host does without
        SetProgress(100);
        return true;
    });
}

std::string TAIEngine::ReportFileName(const TFaction& faction, std::string_view name) {
    return Concat(faction.GetTag(), GameSim->CurrentTurn, '_', name);
}

void TAIEngine::LogAI(LogValues values, LogLevel level) {
    LogMsg(values, level, PadFirst::No, ForceFlush::No, AILog);
}

LogLevel TAIEngine::ErrorLogLevel() {
    return FullDebug ? Warning : Reporting;
}

void TAIEngine::AddProgress(int step, int cap) {
    SetProgress(std::min(Pass.Progress + step, cap));
}

void TAIEngine::SetProgress(int percent) {
    Pass.Progress = percent;
    Display().SetProgress(percent, 100);
    if (!Pass.Dormant) GameSim->Host->UpdateDisplay();
}

void TAIEngine::DumpAgendas(std::string_view label, const TFaction& faction) {
    Guarded("TAIEngine.DumpAgendas", [&] {
        Lines dump{" ", " ", std::string(label), std::string(50, '*')};
        for (const TGroup* group : faction.Groups) {
            if (group->GetAgendas().IsEmpty()) continue;
            dump.emplace_back(50, '-');
            dump.push_back(group->GetDebugText());
            group->GetAgendas().DumpTo(dump);
        }
        const std::string path = JoinPath(AILogsFolder, ReportFileName(faction, "AgendasDump.txt"));
        if (!AppendFileBytes(path, JoinLines(dump))) throw TFault("Unable to write " + path);
    });
}
