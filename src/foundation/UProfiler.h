// The log files behind ULog.h, what errors lead to, and the stopwatches.
#pragma once

#include "foundation/ULog.h"

#include <optional>

/// Opens the logs, under their start-up names beside the program. Until then lines go to the error output.
void InitLogs();
/// Gives the four logs their names in LogsFolder and deletes every file below that folder.
void MoveLogsToLogsFolder();
/// Writes what is still buffered, with an end line.
void CloseLogs();

const std::string& LogFilePath(LogChannel channel);
void LogFlush(LogChannel channel);
/// The channel's file, or all of them.
void DeleteLogFiles(std::optional<LogChannel> channel = std::nullopt);

/// On: every error shows a message box. Off: no boxes, but a critical line ends the program.
/// Until this is called, and so in headless hosting, errors are shown and end nothing.
void ApplyFullDebugToLogs(bool fullDebug);
/// A critical line, or too many errors, have asked the display to end the program.
bool EndedByError();

/// Back to the state before InitLogs; buffered lines are dropped.
void ResetLogs();

// --- Stopwatches 0 to 999

/// Measures what a measurement itself takes.
void ProfilerInit();
void ProfilerStart(int slot);
/// Microseconds since the slot was started.
std::int64_t ProfilerStop(int slot);
/// The same, and writes them to the main log under the name.
std::int64_t ProfilerStop(int slot, std::string_view name);

/// A stopwatch that needs no slot; it starts when it is made.
class TStopwatch {
public:
    TStopwatch();
    std::int64_t Microseconds() const;
    std::int64_t Milliseconds() const { return Microseconds() / 1000; }

private:
    std::int64_t Start;
};
