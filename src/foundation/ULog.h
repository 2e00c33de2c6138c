// Writing to the logs:  LogMsg({"TGroup.Update", "Unknown region:", uid}, Warning, HostLog);
#pragma once

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>

enum class LogLevel { Reporting, Warning, Error, Critical };
enum class LogChannel { MainLog, HostLog, BattleLog, AILog, ProfilerLog4, ProfilerLog5 };
using enum LogLevel;
using enum LogChannel;

/// Whether the first value is cut or filled to the width of the first column.
enum class PadFirst : bool { No, Yes };
enum class ForceFlush : bool { No, Yes };

/// One value of a log line. It only refers to texts, and becomes text itself when the line is written.
class TLogValue {
public:
    TLogValue(std::string_view text) : Type(Types::Text), Text(text) {}
    TLogValue(const char* text) : TLogValue(std::string_view(text)) {}
    TLogValue(const std::string& text) : TLogValue(std::string_view(text)) {}
    TLogValue(double real) : Type(Types::Real), Real(real) {}
    template <std::same_as<bool> Flag>
    TLogValue(Flag flag) : TLogValue(flag ? "True" : "False") {}
    template <class Number>
        requires(std::is_enum_v<Number> || (std::integral<Number> && !std::same_as<Number, bool>))
    TLogValue(Number number) : Type(Types::Integer), Integer(static_cast<std::int64_t>(number)) {}

    void AppendTo(std::string& line) const;

private:
    enum class Types { Text, Integer, Real } Type;
    std::string_view Text;
    std::int64_t Integer = 0;
    double Real = 0;
};

using LogValues = std::initializer_list<TLogValue>;

/// Logs a line with the time and its level. The first value names the operation that speaks.
[[gnu::cold]] void LogMsg(LogValues values, LogLevel level = Reporting, LogChannel channel = MainLog);
[[gnu::cold]] void LogMsg(LogValues values, LogLevel level, PadFirst pad, ForceFlush flush, LogChannel channel);

/// Writes a plain line: no level in front, and nothing is counted or shown.
void LogWrite(LogValues values, LogLevel level, PadFirst pad, ForceFlush flush, LogChannel channel);

/// Hears every line of LogMsg, its values joined by blanks. One listener at a time; the one before is returned.
using LogListener = void (*)(LogLevel level, LogChannel channel, std::string_view line);
LogListener SetLogListener(LogListener listener);
