// Playing a recorded turn back on the map.
#pragma once

void ReplayRestart();
void ReplayPlay();
void ReplayPause();
void ReplayStop();
/// Plays from the start when the replay has not begun or is over; otherwise plays or pauses.
void ReplayToggle();
/// Shows or hides the groups that shelter in structures.
void ReplayToggleSheltered();
/// The recorded days go when the replay closes.
void ForgetReplay();
