// The turn host: it reads everybody's orders, resolves the turn day by day and writes the next one.
#pragma once

#include "foundation/ULog.h"
#include "foundation/UOwnedList.h"
#include "foundation/UTypes.h"

class TAIEngine;
class TBattleEngine;
class TFaction;
class TFactions;
class TUnit;

/// How many turns one hosting resolves: 1, 2 or 4.
inline constexpr int NumTurnsInRow = 1;

class THost {
public:
    THost();
    ~THost();

    std::unique_ptr<TFactions> RequestFactions; ///< the factions as their orders files describe them
    std::unique_ptr<TBattleEngine> BattleEngine;

    bool Hosting = false; ///< from the loading of the host file to the end of the last day
    int Day = 0;          ///< -1 during the phases before the first day, then 1 to DaysPerTurn
    int TurnAtStart = 0;
    int AirReconDay = 0;
    int ComputedAIFactions = 0;
    int SpeedHosting = 0; ///< a debugging aid: 1 skips supply and the days, 2 the events too
    int BusyDepth = 0;    ///< above 0 the frame loop starts no day
    LogLevel DebugLevel = Reporting;
    std::vector<int> OMBRegions; ///< the sea boxes where commerce is fought over

    /// The faction whose turn file is being written, or whose state stands in for missing orders.
    int CurrentFactionUID = NoUID;
    /// The whole game is being written for the host file.
    bool Serializing = false;

    // --- The pipeline: host/UHost.cpp
    /// Loads the host file, lets the computer play, reads the orders and runs the phases before the first day.
    bool StartProcess();
    /// Resolves one day; after the last, ends the turn and writes the new one. False when hosting broke off.
    bool MakeStep();
    void AbortProcess(std::string_view step);

    /// A line of the host log.
    static void Log(LogValues values, LogLevel level = Reporting, ForceFlush flush = ForceFlush::No);
    /// Draws a frame when the interval has passed since the last one; -1 draws now.
    bool UpdateDisplay(int intervalMs = -1);
    void SetBusyDepth(int depth) { BusyDepth = depth; }
    /// Whether something that happens every `period` turns is due.
    static bool FrequencyIsRight(int period);
    static int DivByTurnsInRow(int quantity);

    // --- Names of a game's files, without folder: host/UHost_Files.cpp
    static std::string GetScenarioFileName(std::string_view gameFile);
    static std::string GetHostFileName(std::string_view gameFile);
    static std::string GetTurnFileName(std::string_view gameFile, std::string_view tag);
    static std::string GetOrderFileName(std::string_view gameFile, std::string_view tag);
    static std::string GetScenarioBaseName(std::string_view path);
    static std::string GetFactionTagFromFileName(std::string_view path);
};
