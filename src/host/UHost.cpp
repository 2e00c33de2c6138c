// The road of a turn through the host: loading, the orders, the days, and the new turn.
#include "ai/UAIEngine.h"
#include "combat/UBattleEngine.h"
#include "factions/UFaction.h"
#include "factions/UFactionHistory.h"
#include "factions/UFactions.h"
#include "factions/messages/UGameEvent.h"
#include "forces/units/UUnit.h"
#include "foundation/UDates.h"
#include "foundation/UProfiler.h"
#include "foundation/USysInfo.h"
#include "foundation/display/UDisplay.h"
#include "foundation/files/UBlockText.h"
#include "foundation/files/UDataFaults.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFiles.h"
#include "foundation/maths/UDice.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UText.h"
#include "game/UGameFile.h"
#include "game/UGameSim.h"
#include "game/UReplay.h"
#include "host/UOrdersFiles.h"
#include "host/UPhase.h"
#include "platform/Clock.h"
#include "rules/UMerchandise.h"
#include "settings/UInterfaceSettings.h"
#include "settings/USettings.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"

namespace {

constexpr int HostingStopwatch = 14, TraceStopwatch = 15;
constexpr int BeforeTheFirstDay = -1;

void LogInBoth(LogValues values) {
    THost::Log(values);
    LogMsg(values);
}

void ShowStatus(THost& host, std::string_view text, int milliseconds = 0) {
    Display().SetStatusText(text, milliseconds);
    host.UpdateDisplay();
}

/// Replaces the player's own view of the game by the whole of it.
bool LoadWholeGame(THost& host) {
    const std::string path = GameSim->GetHostFilePath();
    GameSim->GameFilePath = path;
    GameSim->GameFileKind = GameFile::Host;
    ShowStatus(host, GetLocalString("strLoadingHostFile"));

    const int playerUID = GameSim->PlayerFaction ? GameSim->PlayerFaction->UID : NoUID;
    const TTextLines lines = ReadGameToLoad(path);
    if (lines.size() == 0 || !GameSim->UnSerialize(lines) || !DataFault().empty()) {
        LogMsg({"THost.LoadHostFile", DataFault()}, Error);
        return false;
    }
    if (TFaction* player = GameSim->Factions->GetFactionByUID(playerUID)) {
        GameSim->PlayerFaction = player;
        player->AILevel = PlayedBy::Human;
    }
    return true;
}

/// With trade areas, only their markets: a faction's zones may then be home waters, where fleets fight battles.
std::vector<int> CollectOMBRegions() {
    TIntList regions;
    if (rulCommerceMode != RuleMode::Advanced)
        for (const TFaction* faction : *GameSim->Factions)
            for (const TDoubleList* zones : {&faction->Trade.CommerceZones, &faction->Trade.BlockadeZones})
                for (const auto& zone : *zones)
                    if (GameSim->Regions->Fetch(zone.Key)) regions.AddUnique(zone.Key);
    for (const TRegionCmn* region : *GameSim->Regions)
        if (region->GetDef().IsMarket) regions.AddUnique(region->UID);
    return regions;
}

std::string AbortTextOf(const TPhaseRow& phase, std::string_view sequence) {
    return phase.AbortText ? phase.AbortText : Concat(sequence, phase.Label);
}

std::string DailyAbortTextOf(const TPhaseRow& phase, int day) {
    const std::string text = phase.AbortText ? phase.AbortText : Concat("MakeStep:", phase.Label, " ");
    return text.ends_with(' ') ? Concat(text, day) : text;
}

} // namespace

THost::THost()
    : RequestFactions(std::make_unique<TFactions>()), BattleEngine(std::make_unique<TBattleEngine>()),
      AIEngine(std::make_unique<TAIEngine>()), DebugLevel(FullDebug ? Warning : Reporting) {}

THost::~THost() = default;

// --- Before the first day

bool THost::StartProcess() {
    ProfilerStart(HostingStopwatch);
    const int turn = GameSim->CurrentTurn - GameSim->StartTurn;
    LogMsg({"Starting Hosting Phase", "Turn", turn, Concat(GetProcessMemoryUse() / 1024, " kb")});
    Log({"Starting Hosting Phase", "Turn", turn});
    LastTraceLabel.clear();
    TraceData("StartProcess");

    if (!LoadHostFile()) {
        AbortProcess("LoadHostFile");
        AbortProcess("PreHostProcess");
        return false;
    }
    if (FullDebug && aiFlushOnCalc && ComputedAIFactions > 0) {
        // Whoever tunes the computer opponent wants its orders and its log, not the turn.
        Hosting = false;
        GameSim->Flush();
        Display().Notify(GameMoment::HostingAborted);
        ShowStatus(*this, "AI computing finished", 1500);
        return true;
    }
    if (PreHostProcess()) return true;
    AbortProcess("PreHostProcess");
    return false;
}

bool THost::LoadHostFile() {
    if (!GameSim->GameLoaded) {
        LogMsg({"THost.ProcessTurn", "GameSim has yet to be loaded."}, Error);
        return false;
    }
    Hosting = true;
    BusyDepth = 0;
    TurnFilesWanted = GameSim->GameFileKind != GameFile::Scenario;
    return Guarded("THost.LoadHostFile", false, [&] {
        TBusyCursor cursor(curLoad);
        if (GameSim->GameFileKind == GameFile::Turn && !(LoadWholeGame(*this) && CanUseOrdersOfPlayer())) return false;
        if (!TurnFilesWanted) ShowStatus(*this, GetLocalString("strNotATurn"), 1000);
        StoreFactionHistory(Stat::VPAtStart, AssetMerchandise[Asset::VP]);
        LetComputerPlay();
        return true;
    });
}

void THost::LetComputerPlay() {
    KnownOrders.clear();
    for (const TFaction* faction : *GameSim->Factions) NoteOrdersFile(*faction);
    ComputedAIFactions = 0;
    ShowStatus(*this, GetLocalString("strGenAIFiles"));
    TBusyCursor cursor(curAI);
    LogInBoth({"Host: Starting AIs."});
    TraceData("Before AIs");
    const TStopwatch stopwatch;
    if (!Guarded("TAIEngine.Execute", false, [&] { return AIEngine->Execute(); }))
        LogMsg({"THost.LoadHostFile", "One or more error while generating AI files. Check the logs"}, Error);
    ReleaseRetired();
    LogInBoth({"Host: AI files done.", stopwatch.Milliseconds(), "ms"});
    TraceData("After AIs");
}

bool THost::PreHostProcess() {
    return Guarded("THost.PreHostProcess", false, [&] {
        LogFlush(MainLog);
        LastRefresh = platform::Milliseconds();
        TraceData("PreHostProcess");
        TBusyCursor cursor(curExec);
        if (!ReadOrdersFiles()) return false;
        PrepareTurn();
        TurnAtStart = GameSim->CurrentTurn;

        TraceData("PreHostProcess", 1);
        ScopedValue busy(BusyDepth, BusyDepth + 1);
        if (!RunPhases(PhasesBeforeTheDays())) return false;
        TraceData("PreHostProcess", 2);
        for (TFaction* faction : *GameSim->Factions) faction->SplitAllCombinedUnits();
        if (inoReplay) StartReplays();
        TraceData("PreHostProcess", 3);
        Day = 0;
        return true;
    });
}

void THost::PrepareTurn() {
    Day = BeforeTheFirstDay;
    GameSim->Regions->ClearHostFlags();
    for (TFaction* faction : *GameSim->Factions) faction->Events->Clear(); // they have been read
    Display().Notify(GameMoment::HostingStarted);

    OMBRegions = CollectOMBRegions();
    if (GameSim->ForcedTurn != 0) GameSim->CurrentTurn = std::exchange(GameSim->ForcedTurn, 0);
    AirReconDay = Dice(DaysPerTurn - 2) + 1;
    if (sysTestAirWar && FullDebug) {
        AirReconDay = 1;
        GameSim->AirWarTest = true;
    }
}

bool THost::RunPhases(std::span<const TPhaseRow> phases) {
    const bool daily = phases.data() == PhasesOfADay().data();
    for (const TPhaseRow& phase : phases) {
        if (phase.Gate && !phase.Gate(*this)) continue;
        TraceData(phase.Label);
        bool succeeded = false;
        QuietPhase(phase.Label, [&] { succeeded = phase.Run(*this); });
        if (!succeeded) {
            const auto sequence = Day == BeforeTheFirstDay ? "PreHostProcess: " : "PostHostProcess: ";
            AbortProcess(daily ? DailyAbortTextOf(phase, Day) : AbortTextOf(phase, sequence));
            return false;
        }
        // The days show their own frames.
        if (daily)
            Display().ProcessMessages();
        else
            UpdateDisplay();
    }
    return true;
}

// --- The days

bool THost::MakeStep() {
    if (!Hosting || Day == BeforeTheFirstDay) return true;
    const bool succeeded = Guarded("THost.MakeStep", false, [&] {
        // Guns that fire on the map are shown for many frames.
        ScopedValue busy(BusyDepth, BusyDepth + 1);
        Day = std::min(Day + 1, DaysPerTurn);
        Log({""}, Reporting, ForceFlush::Yes);
        Log({"Starting MakeStep, day", Day});
        TraceData("MakeStep", Day);
        if (SpeedHosting == 0) {
            if (!RunPhases(PhasesOfADay())) return false;
            for (TRegionCmn* region : *GameSim->Regions) region->FogCache = NotComputed;
            Log({""});
            if (inoReplay) ShootReplays();
        }
        if (Day < DaysPerTurn) return true;
        // Who has closed the program meanwhile finds his game as it was.
        if (Display().IsPresent() && Display().TerminationRequested) return true;

        UpdateDisplay(0);
        if (!PostHostProcess()) {
            AbortProcess(Concat("MakeStep:PostHostProcess ", Day));
            return false;
        }
        Hosting = false;
        Day = 0;
        Display().Notify(GameMoment::HostingEnded);
        Log({"Finished hosting"}, Reporting, ForceFlush::Yes);
        return true;
    });
    if (!succeeded && Hosting) AbortProcess(Concat("MakeStep ", Day));
    ReleaseRetired();
    return succeeded;
}

// --- After the last day

bool THost::PostHostProcess() {
    return Guarded("THost.PostHostProcess", false, [&] {
        Log({""});
        Log({"Starting PostHostProcess"});
        TBusyCursor cursor(curExec);
        ShowStatus(*this,
                   Concat(GetLocalString("strProcessing"), " ", GetLocalString("strDay"), ": ", Day, "/", DaysPerTurn));
        if (!RunPhases(PhasesAfterTheDays())) return false;
        if (!WriteNewTurn()) return false;

        TraceData("After New Turn reload");
        Display().ProcessMessages();
        RequestFactions->Clear();
        KnownOrders.clear();
        TraceData("After Clearing requests");
        GameSim->CalcRegionCommons();
        TraceData("After CalcRegionCommons");
        if (!TurnFilesWanted) SaveReplays(ExtractFileDir(GameSim->GameFilePath)); // else they came with the turn
        TraceData("After Save Replay");
        LogInBoth({"Ended Hosting Phase", ProfilerStop(HostingStopwatch) / 1000, "ms"});
        TraceData("Hosting ended");
        TraceData("Closing in");
        return true;
    });
}

bool THost::WriteNewTurn() {
    TBusyCursor cursor(curLoad);
    TraceData("Before backups1");
    if (!TurnFilesWanted) return GenerateNewScen();

    const std::string folder(ExtractFileDir(GameSim->GameFilePath));
    if (GameSim->MultiplayerGame) ShowStatus(*this, "#LOC Creating Game Data...");
    TraceData("Before Turn Files");
    if (!GenerateTurnFiles(folder, KeepBackup::Yes)) return false;
    TraceData("After Turn Files");
    UpdateDisplay();
    TraceData("Before LoadTurn");
    return ReloadNewTurn();
}

bool THost::ReloadNewTurn() {
    if (Unattended) return true;
    if (!sysNFS && GameSim->PlayerFaction) {
        // The player goes on with exactly the file that the others get.
        const std::string path = JoinPath(ExtractFileDir(GameSim->GameFilePath),
                                          GetTurnFileName(GameSim->GameFilePath, GameSim->PlayerFaction->GetTag()));
        if (FileExists(path)) {
            GameSim->GameFilePath = path;
            GameSim->GameFileKind = GameFile::Turn;
            return GameSim->UnSerialize(ReadGameFile(path));
        }
    }
    // One file holds the game for all. What the turn has left in memory would show old values here and there.
    if (!LoadWholeGame(*this)) return false;
    // What the player does from here on are orders: the next hosting must start from the file again.
    GameSim->GameFileKind = GameFile::Turn;
    return true;
}

void THost::AbortProcess(std::string_view step) {
    Hosting = false;
    PendingUnits.Clear();
    Replays.Clear();
    RequestFactions->Clear();
    DeleteComputerOrders();
    GameSim->Flush();
    Display().Notify(GameMoment::HostingAborted);
    LogMsg({"THost.AbortProcess", "Hosting aborted while performing", step}, Error);
}

// --- Services to the phases

void THost::Log(LogValues values, LogLevel level, ForceFlush flush) {
    LogMsg(values, level, PadFirst::No, flush, HostLog);
}

bool THost::UpdateDisplay(int intervalMs) {
    const std::int64_t now = platform::Milliseconds();
    if (intervalMs != -1 && now < LastRefresh + intervalMs) return false;
    LastRefresh = now;
    ScopedValue busy(BusyDepth, BusyDepth + 1);
    Display().RenderFrame();
    return true;
}

void THost::TraceData(std::string_view label, int number) {
    if (!FullDebug) return;
    if (sysMemoryUsage) LogMsg({Concat(label, number), "MemoryUsed", GetProcessMemoryUse()});
    if (!sysPerfCounterHosting) return;
    if (!LastTraceLabel.empty())
        Log({"Time from", Concat(LastTraceLabel, " to ", label, " :"), ProfilerStop(TraceStopwatch) / 1000, "ms"});
    ProfilerStart(TraceStopwatch);
    LastTraceLabel = label;
}

bool THost::FrequencyIsRight(int period) {
    static_assert(NumTurnsInRow == 1 || NumTurnsInRow == 2 || NumTurnsInRow == 4, "NumTurnsInRow should be 1, 2, or 4");
    for (int ahead = 0; ahead < NumTurnsInRow; ++ahead)
        if ((GameSim->CurrentTurn + ahead) % NonZero(period) == 0) return true;
    return false;
}

int THost::DivByTurnsInRow(int quantity) {
    return std::max(1, quantity / NumTurnsInRow);
}

void THost::StoreFactionHistory(int stat, int merchandiseUID) {
    for (TFaction* faction : *GameSim->Factions)
        if (!faction->IsTribal()) faction->History->Record(stat, faction->GetResource(merchandiseUID));
}
