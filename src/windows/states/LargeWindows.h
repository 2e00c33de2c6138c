// What the state routines share about the windows that take most of the screen and exclude each other.
#pragma once

bool IsLargeWindowOpen();

/// What lies below the mouse tells nothing, across the new window, until the player points at it again.
void ForgetThatMouseRests();
