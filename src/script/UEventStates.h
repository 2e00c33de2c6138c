// How often each scripted event has run, and how often it may. Saved with the game.
#pragma once

#include "foundation/lists/UOwnedList.h"

#include <unordered_map>

struct TEventState {
    /// An event that may run this often never ends. It stops counting there.
    static constexpr int Endless = 999;

    std::string Name;
    int Occurences = 0;
    int MaxOccurs = 0;

    bool IsAsleep() const { return MaxOccurs != Endless && Occurences >= MaxOccurs; }

    void Serialize(TBlockWriter& out) const;
    bool UnSerialize(LineSpan lines);
};

/// In the order in which the events were first reached.
class TEventStates {
public:
    TEventState* Add(TEventState state);
    /// Blanks around the name and letter case do not count.
    TEventState* FindByName(std::string_view name) const;
    void Clear();

    /// Whether the scenario has a script of its own with events: then the game can't go on without it. Saved apart.
    bool HasScript = false;

    const TOwnedList<TEventState>& Items() const { return States; }

private:
    TOwnedList<TEventState> States;
    std::unordered_map<std::string, TEventState*> ByName;
};
