// The logger: its lines and files, and what errors lead to.
#include "foundation/ULog.h"

#include "foundation/UBaseSettings.h"
#include "foundation/UGuard.h"
#include "foundation/UProfiler.h"
#include "foundation/display/UDisplay.h"
#include "foundation/files/UDataFaults.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UText.h"
#include "platform/Clock.h"
#include "platform/System.h"

#include <array>
#include <utility>

namespace {

constexpr int FirstColumnWidth = 50;
constexpr std::string_view LevelPrefixes[] = {"(Reporting)  ", "[Warning  ]  ", "[Error    ]  ", "[Critical ]  "};
/// By channel; the other two keep their start-up names.
constexpr std::string_view LogNames[] = {"!Main log.txt", "!HostLog.txt", "!BattleLog.txt", "!AILog.txt"};

/// More errors than this within one period raise the question whether to stop.
constexpr int ToleratedErrors = 3;
constexpr std::int64_t ErrorPeriodMilliseconds = 10'000;

struct Channel {
    std::string Path, Buffer;
    int BufferedLines = 0;
};

struct {
    std::array<Channel, 6> Channels;
    bool Open = false;
    bool ShowErrors = true, EndOnCritical = false;
    bool Ended = false; ///< the program, by an error
    bool ToldOfAccessError = false;
    int ErrorCount = 0;
    std::int64_t PeriodStart = 0;
    std::string FirstError; ///< of the period, with the file that was being read
    std::int64_t Second = -1;
    std::string TimeOfSecond;
} Logger;

LogListener Listener = nullptr;

Channel& ChannelOf(LogChannel channel) {
    return Logger.Channels.at(static_cast<int>(channel));
}

/// The game goes on without its logs: the player may have orders to save, and there may be room again by then.
void TellOfAccessError(std::string_view path) {
    if (std::exchange(Logger.ToldOfAccessError, true)) return;
    ZekShowMessage(Concat(OrEnglish(strAccessErrorPart1, "A log file cannot be written."), CRLF, CRLF, CRLF,
                          strAccessErrorPart2, CRLF, WholePath(path)));
}

void Flush(Channel& channel) {
    if (channel.Buffer.empty()) return;
    const bool written = AppendFileBytes(channel.Path, channel.Buffer);
    channel.Buffer.clear();
    channel.BufferedLines = 0;
    if (!written) TellOfAccessError(channel.Path);
}

void DeleteLogFile(const Channel& channel) {
    if (FileExists(channel.Path) && !DeleteFile(channel.Path)) TellOfAccessError(channel.Path);
}

void AppendLine(std::string& text, std::string_view prefix, LogValues values, PadFirst pad) {
    const std::size_t start = text.size();
    text += prefix;
    for (const TLogValue& value : values) {
        const bool first = &value == values.begin();
        if (!first) text += ' ';
        value.AppendTo(text);
        if (first && pad == PadFirst::Yes) text.resize(start + FirstColumnWidth, ' ');
    }
}

std::string PlainLine(LogValues values) {
    std::string line;
    AppendLine(line, {}, values, PadFirst::No);
    return line;
}

/// Thousands of lines can fall into one second.
const std::string& TimeOfLine() {
    if (const std::int64_t now = platform::Now(); std::exchange(Logger.Second, now) != now)
        Logger.TimeOfSecond = platform::TimeText(now);
    return Logger.TimeOfSecond;
}

void Write(std::string_view prefix, LogValues values, LogLevel level, PadFirst pad, ForceFlush flush,
           Channel& channel) {
    channel.Buffer.append(TimeOfLine()).append("  ");
    AppendLine(channel.Buffer, prefix, values, pad);
    channel.Buffer += CRLF;
    if (++channel.BufferedLines >= LogBatch || level > Reporting || flush == ForceFlush::Yes) Flush(channel);
}

/// Before there are log files, trouble must still reach somebody.
void ReportWithoutLogs(LogValues values, LogLevel level) {
    if (level == Reporting || Listener) return;
    platform::PrintError(PlainLine(values));
    if (level >= Error && Display().IsPresent()) ZekShowMessage(PlainLine(values));
}

/// Shows the arrow cursor while it lives.
class ArrowCursor {
public:
    ArrowCursor() { Display().SetCursor(MouseCursor::Default); }
    ~ArrowCursor() { Display().SetCursor(Before); }

private:
    const MouseCursor Before = Display().GetCursor();
};

bool Confirm(std::string_view question) {
    const ArrowCursor arrow;
    using enum DialogButton;
    return ZekMessageDlg(question, DialogType::Confirmation, {Yes, No, Cancel}) == Yes;
}

void EndProgram() {
    Logger.Ended = true;
    Display().RequestTermination();
}

/// Mostly something is gone from the game's folder, and to put it back is all that it takes.
std::string KnownReason() {
    return DataFault().empty() ? "" : Concat(DataFault(), CRLF, CRLF);
}

void ReactToCritical(const std::string& logPath) {
    constexpr std::string_view gap = "\n\r";
    const std::string_view heading = "A critical error has occurred.", question = "End the program?";
    if (Logger.EndOnCritical) {
        const ArrowCursor arrow;
        ZekShowMessage(Concat(OrEnglish(strCriticalErrorPart1, heading), CRLF, CRLF, KnownReason(),
                              strCriticalErrorPart2, CRLF, logPath, CRLF, strCriticalErrorPart3));
        EndProgram();
    } else if (Logger.ErrorCount > 1 &&
               Confirm(Concat("FULLDEBUG:", gap, OrEnglish(strCriticalErrorFDBPart1, heading), CRLF,
                              strCriticalErrorFDBPart2, gap, logPath, CRLF, strCriticalErrorFDBPart3, gap, gap,
                              OrEnglish(strCriticalErrorFDBPart4, question)))) {
        CloseLogs();
        Display().Halt();
    }
}

bool IsPeriodOver() {
    return platform::Milliseconds() - Logger.PeriodStart > ErrorPeriodMilliseconds;
}

void CountError(LogValues values) {
    ++Logger.ErrorCount;
    if (!Logger.FirstError.empty() && !IsPeriodOver()) return;
    const std::string file = FileJustRead();
    Logger.FirstError = Concat(file, file.empty() ? "" : ": ", PlainLine(values));
}

void WatchForBurstOfErrors() {
    if (IsPeriodOver()) {
        Logger.PeriodStart = platform::Milliseconds();
        Logger.ErrorCount = 0;
    }
    if (Logger.ErrorCount <= ToleratedErrors || Display().TerminationRequested) return;
    // Cleared first: frames that are drawn while the question is open may log too.
    Logger.ErrorCount = 0;
    if (Confirm(Concat(OrEnglish(strStallingErrorPart1, "Errors keep occurring."), CRLF, CRLF,
                       DataFault().empty() ? std::exchange(Logger.FirstError, {}) : DataFault(), CRLF, CRLF,
                       OrEnglish(strStallingErrorPart2, "End the program?"))))
        EndProgram();
}

} // namespace

void TLogValue::AppendTo(std::string& line) const {
    switch (Type) {
    case Types::Text: line += Text; break;
    case Types::Integer: AppendInt(line, Integer); break;
    case Types::Real: line += FloatToStr(Real); break;
    }
}

void LogMsg(LogValues values, LogLevel level, LogChannel channel) {
    LogMsg(values, level, PadFirst::Yes, ForceFlush::No, channel);
}

void LogMsg(LogValues values, LogLevel level, PadFirst pad, ForceFlush flush, LogChannel channel) {
    if (Listener) Listener(level, channel, PlainLine(values));
    if (!Logger.Open) return ReportWithoutLogs(values, level);

    if (level >= Error && Logger.ShowErrors) ZekShowMessage(VariantsToText(values));
    Write(LevelPrefixes[static_cast<int>(level)], values, level, pad, flush, ChannelOf(channel));
    if (level >= Error) CountError(values);
    if (level == Critical) ReactToCritical(WholePath(LogFilePath(channel)));
    WatchForBurstOfErrors();
}

void LogWrite(LogValues values, LogLevel level, PadFirst pad, ForceFlush flush, LogChannel channel) {
    if (!Logger.Open) return ReportWithoutLogs(values, level);
    Write({}, values, level, pad, flush, ChannelOf(channel));
}

LogListener SetLogListener(LogListener listener) {
    return std::exchange(Listener, listener);
}

void InitLogs() {
    // A program folder that cannot be written in must not end the start-up at its first line.
    const std::string base = CanWriteIn(UserBase()) ? UserBase() : JoinPath(LogsFolder, "");
    for (int slot = 0; slot < CountOf(Logger.Channels); ++slot)
        Logger.Channels[slot] = {.Path = Concat(base, "!Profiler", slot, ".txt"), .Buffer = {}};
    Logger.Open = true;
    DeleteLogFiles();
}

void MoveLogsToLogsFolder() {
    if (LogsFolder.empty()) throw TFault("The paths are not set");
    for (int slot = 0; slot < CountOf(LogNames); ++slot)
        Logger.Channels[slot].Path = JoinPath(LogsFolder, LogNames[slot]);
    EmptyFolder(LogsFolder);
    DeleteLogFiles(); // for a folder that is a link
}

void CloseLogs() {
    for (Channel& channel : Logger.Channels)
        if (channel.BufferedLines > 0)
            Write({}, {"--- End of Log --- "}, Reporting, PadFirst::Yes, ForceFlush::Yes, channel);
    Logger.Open = false;
}

const std::string& LogFilePath(LogChannel channel) {
    return ChannelOf(channel).Path;
}

void LogFlush(LogChannel channel) {
    Flush(ChannelOf(channel));
}

void DeleteLogFiles(std::optional<LogChannel> channel) {
    if (channel) return DeleteLogFile(ChannelOf(*channel));
    for (const Channel& each : Logger.Channels) DeleteLogFile(each);
}

void ApplyFullDebugToLogs(bool fullDebug) {
    Logger.ShowErrors = fullDebug;
    Logger.EndOnCritical = !fullDebug;
}

bool EndedByError() {
    return Logger.Ended;
}

void ResetLogs() {
    Logger = {};
}
