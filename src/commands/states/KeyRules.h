// How the tables of keys are written, and run.
#pragma once

#include "commands/states/UGameStates.h"
#include "platform/media/Window.h"

namespace Key = platform::Key;

enum : int { Alone = 0, WithShift = 1, WithAlt = 2, WithCtrl = 4, Anyhow = -1 };

/// 'C' is {'C'}, Ctrl+C is {'C', WithCtrl}.
struct TKey {
    int Code = 0;
    int With = Alone;

    bool Fits(TKey pressed) const { return Code == pressed.Code && (With == Anyhow || With == pressed.With); }
};

struct TKeyRule {
    TKey Key;
    bool (*When)(); ///< nullptr: always
    void (*Do)();
};

/// The first rule that fits acts. False when there is none.
bool RunKeyRule(std::span<const TKeyRule> rules, TKey pressed);
/// Its place in the row, or -1.
int IndexOfKey(std::span<const TKey> keys, TKey pressed);

inline bool IsOpen(int state) {
    return OpenStates.IsInState(state);
}
/// No dialog or panel takes the input.
bool IsInputFree();
/// Whatever is typed into a dialog is text and no command.
bool IsTyping();

// --- Each is true when the key did something
bool HandleLedgerKey(TKey pressed);  // commands/states/UGameStates_Keys_Ledger.cpp
bool HandleCyclingKey(TKey pressed); // commands/states/UGameStates_Keys_Groups.cpp
bool HandleGroupKey(TKey pressed);
/// One that chooses or commands forces when the map has the input.
bool IsForcesKey(TKey pressed);
