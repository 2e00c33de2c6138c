// What a test reads of the windows, and of the news that they show.
#pragma once

#include "foundation/UGuard.h"
#include "gui/UZekLabel.h"

#include <functional>

class TGameEvent;

/// A widget of any window, open or not, by its full name. Throws when there is none of that kind.
template <class Widget>
Widget& Get(const std::string& name) {
    return Need(Widgets.Get<Widget>(name), name.c_str());
}

inline std::string TextOf(const std::string& label) {
    return Get<TZekLabel>(label).GetCaption();
}

// --- The first message of the player's log that is of that kind, or holds that text. Nothing when there is none.

TGameEvent* FindNews(const std::function<bool(const TGameEvent&)>& isWanted);
TGameEvent* FindNews(int subType);
TGameEvent* FindNews(int firstSubType, int lastSubType);
TGameEvent* FindNews(std::string_view text);
/// Won, lost or drawn.
TGameEvent* FindBattle();
