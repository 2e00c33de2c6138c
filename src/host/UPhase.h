// The frame of a phase of the host, and the row that gives it its place in a turn.
#pragma once

#include "foundation/UGuard.h"
#include "foundation/UProfiler.h"
#include "foundation/maths/UDice.h"
#include "foundation/texts/UText.h"
#include "host/UHost.h"

struct TPhaseRow {
    const char* Label;
    bool (*Run)(THost&);
    /// What the log says when it fails, where that is not the name of its sequence and its label.
    const char* AbortText = nullptr;
    /// Whether it takes place; without a gate it always does.
    bool (*Gate)(const THost&) = nullptr;
};

void LogPhaseStart(std::string_view name);
void LogPhaseEnd(std::string_view name);
void LogPhaseFailure(std::string_view name, const std::exception& failure);

/// A failure of the body is logged under "THost." and the name, and gives false.
template <class Body>
bool QuietPhase(std::string_view name, Body&& body) {
    try {
        body();
        return true;
    } catch (const std::exception& failure) {
        LogPhaseFailure(name, failure);
        return false;
    }
}

/// The lines and the name of a phase whose log does not simply call it by its name.
struct TPhaseNames {
    std::string_view Method, Starting, Ending = Starting;
};

template <class Body>
bool NamedPhase(const TPhaseNames& names, Body&& body) {
    LogPhaseStart(names.Starting);
    if (!QuietPhase(names.Method, body)) return false;
    LogPhaseEnd(names.Ending);
    return true;
}

/// Between a "Starting" and an "Ending" line in the host log:
///     bool THost::CheckSiege() { return Phase("CheckSiege", [&] { ... }); }
template <class Body>
bool Phase(std::string_view name, Body&& body) {
    return NamedPhase({name, name}, body);
}

/// A phase whose last line in the host log says how long it took.
template <class Body>
bool TimedPhase(std::string_view name, Body&& body) {
    const TStopwatch stopwatch;
    LogPhaseStart(name);
    if (!QuietPhase(name, body)) return false;
    THost::Log({Concat("Ended ", name), stopwatch.Milliseconds(), "ms"});
    return true;
}

/// One roll of 100.
inline bool RollChance(double percent) {
    return Dice(100) <= percent;
}

/// Whether the turn of the year is a multiple of the period. A period of 0 never comes round.
bool IsTurnOfPeriod(int period);
/// Whether supply is produced, moved and eaten in this turn.
bool IsSupplyTurn();

/// A line of a faction's history, and the asset that it is about.
struct TAssetBook {
    int Stat, Asset;
};
/// Notes those stocks with that sign. Taken off before something happens and added after it, they leave what it cost.
void BookAssets(TFaction& faction, std::span<const TAssetBook> books, int sign);
