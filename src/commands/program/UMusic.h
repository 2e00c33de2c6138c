// The music in the background.
#pragma once

/// Plays one of the pieces in place of what plays now, and may tell its name.
void StartMusic();
