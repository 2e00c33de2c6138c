// The music in the background.
#pragma once

/// One of the pieces, in place of what plays, and a line with its name.
void StartMusic();
