// The program without a display: its start, and the hosting of a turn.
#pragma once

#include <string_view>

/// Logs, aliases, settings and texts, once the paths are set.
bool StartProgram();

/// Hosts the next turn of a game in the saves folder. True only when the new turn is on disk; otherwise the reason is
/// in the log and, as one sentence, on the error output. The program is started before, and no game root exists yet.
/// The logs may be closed afterwards.
bool BackgroundHosting(std::string_view savedGame);
/// The same from the start of the program on, once the paths are set.
bool StartAndHost(std::string_view savedGame);
