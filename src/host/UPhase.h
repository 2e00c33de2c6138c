// The frame of a phase of the host, and the row that gives it its place in a turn.
#pragma once

#include "foundation/UGuard.h"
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

/// The same between a "Starting" and an "Ending" line in the host log:
///     bool THost::CheckSiege() { return Phase("CheckSiege", [&] { ... }); }
template <class Body>
bool Phase(std::string_view name, Body&& body) {
    LogPhaseStart(name);
    if (!QuietPhase(name, body)) return false;
    LogPhaseEnd(name);
    return true;
}
