// Failures end in the log, under the name of the operation that failed, and the caller gets a neutral result.
#pragma once

#include "foundation/ULog.h"

#include <stdexcept>

/// Something that an operation counts on does not hold.
class TFault : public std::runtime_error {
public:
    using runtime_error::runtime_error;
};

[[noreturn]] void ThrowMissing(const char* what);

/// The object, or a TFault for the nearest guard:  TFaction& owner = Need(factions.Find(uid), "owner");
template <class T>
T& Need(T* object, const char* what) {
    if (!object) ThrowMissing(what);
    return *object;
}

/// Who reports a failure, and how loudly. A bare name reports an error in the main log.
struct TGuard {
    TGuard(const char* operation, LogLevel level = Error, LogChannel channel = MainLog,
           const char* text = "Exception caught:")
        : Operation(operation), Level(level), Channel(channel), Text(text) {}

    void Report(const std::exception& failure) const;

    const char* Operation;
    LogLevel Level;
    LogChannel Channel;
    const char* Text;
};

///     return Guarded("TGroup.Split", nullptr, [&]() -> TGroup* { ... });
///     return Guarded({"THost.Sieges", Critical, HostLog}, false, [&] { ... });
template <class Body, class Result = std::invoke_result_t<Body&>>
Result Guarded(const TGuard& guard, std::type_identity_t<Result> neutral, Body&& body) {
    try {
        return body();
    } catch (const std::exception& failure) {
        guard.Report(failure);
        return neutral;
    }
}

template <class Body>
void Guarded(const TGuard& guard, Body&& body) {
    try {
        body();
    } catch (const std::exception& failure) {
        guard.Report(failure);
    }
}

/// Runs its action on every way out of the scope.
template <class Action>
class [[nodiscard]] OnExit {
public:
    explicit OnExit(Action action) : Run(std::move(action)) {}
    OnExit(const OnExit&) = delete;
    OnExit& operator=(const OnExit&) = delete;
    ~OnExit() { Run(); }

private:
    Action Run;
};

/// Gives a variable another value until the scope ends.
template <class T>
class [[nodiscard]] ScopedValue {
public:
    ScopedValue(T& variable, std::type_identity_t<T> value) : Variable(variable), Before(std::move(variable)) {
        Variable = std::move(value);
    }
    ScopedValue(const ScopedValue&) = delete;
    ScopedValue& operator=(const ScopedValue&) = delete;
    ~ScopedValue() { Variable = std::move(Before); }

private:
    T& Variable;
    T Before;
};
