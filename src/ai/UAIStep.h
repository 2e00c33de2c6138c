// The frame of a step of the computer opponent: its gate, its lines in the log, its timer and its failure.
//
//     bool TAIEngine::KeepPosition(TFaction& faction, TArea& theater) {
//         constexpr TAIStep Step{"KeepPosition", "Entering KeepPosition (_KPP_)", "Ended KeepPosition", Gate::Troops};
//         return RunStep(Step, Pass, &theater, [&] { ... });
//     }
#pragma once

#include "ai/UAIEngine.h"
#include "foundation/UProfiler.h"

#include <exception>

/// What a step needs, or it is passed over without a line.
enum class Gate {
    None,
    Enemy,  ///< the faction is not at peace with all
    Troops, ///< land power in the theater's core regions
    TroopsAndEnemy,
};

enum class Timed : bool { No, Yes };

struct TAIStep {
    const char* Name;  ///< a failure is logged under "TAIEngine." and this
    const char* Entry; ///< nothing: no line
    const char* End;
    Gate Needs = Gate::None;
    Timed WithTime = Timed::Yes;

    bool IsOpen(const TAIEngine::TPass& pass, const TArea* theater) const;
    void LogEnd(const TStopwatch& stopwatch) const;
    void LogFailure(const TAIEngine::TPass& pass, const std::exception& failure) const;
};

/// False when the body failed; the faction's other steps go on.
template <class Body>
bool RunStep(const TAIStep& step, const TAIEngine::TPass& pass, const TArea* theater, Body&& body) {
    if (!step.IsOpen(pass, theater)) return true;
    if (step.Entry) TAIEngine::LogAI({step.Entry});
    const TStopwatch stopwatch;
    try {
        body();
    } catch (const std::exception& failure) {
        step.LogFailure(pass, failure);
        return false;
    }
    step.LogEnd(stopwatch);
    return true;
}
