// What a game waits for that is played by sending files: which file goes to whom, and whose orders are there.
#pragma once

#include "foundation/UTypes.h"

/// For the player at this machine, a sentence a line. None in a game without other players. It asks the disk, so that
/// it can be read again at any time.
Lines TellWhoseTurnItIs();

/// The part of that which whoever hosts without a window has to read before: afterwards the files are gone.
Lines TellOrdersInVain();
